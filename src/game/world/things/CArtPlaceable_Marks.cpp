// How a placeable shows that it is the player's selection.

#include "game/hud/floaties/CFloatyManager.h"
#include "game/hud/floaties/CFloatyObject.h"
#include "game/hud/floaties/CFloatyStorage.h"
#include "game/world/TransitionCaption.h"
#include "game/world/things/CResPlaceable.h"

namespace {

constexpr int MarkSize = 32;
constexpr float MarkHeight = 0.5f;

uint32_t AddMark(CObjectId placeable, const char* image) {
    CFloatyImage mark;
    mark.m_oidObject = placeable;
    mark.m_Image = image;
    mark.m_nWidth = mark.m_nHeight = MarkSize;
    mark.m_fStartHeight = mark.m_fEndHeight = MarkHeight;
    return CFloatyManager::AddElementManaged(mark);
}

} // namespace

void CArtPlaceable::Hilite() {
    ShowTransitionCaption(Template().m_transitionText);
    if (m_nFarMark != NoMark || !GetBodyModel())
        return;
    m_nFarMark = AddMark(GetId(), "ui_select_a");
    m_nNearMark = AddMark(GetId(), "ui_select_ad");
    LabelCanActivate(0);
}

void CArtPlaceable::Unhilite() {
    RemoveTransitionCaption(Template().m_transitionText);
    RemoveMarks();
}

void CArtPlaceable::RemoveMarks() {
    for (uint32_t* mark : {&m_nFarMark, &m_nNearMark})
        if (*mark != NoMark)
            CFloatyManager::KillElementManaged(std::exchange(*mark, NoMark), GetId());
}

void CArtPlaceable::LabelCanActivate(int inReach) {
    CFloatyStorageElement* floaties = CFloatyManager::GetElementManaged(GetId());
    if (!floaties)
        return;
    floaties->m_bPreventOverlaps = false;
    if (CFloatyObject* mark = floaties->Find(m_nFarMark))
        mark->SetVisible(!inReach);
    if (CFloatyObject* mark = floaties->Find(m_nNearMark))
        mark->SetVisible(inReach);
}
