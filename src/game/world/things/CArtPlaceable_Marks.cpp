// How a placeable shows that it is the player's selection.

#include "game/hud/floaties/CFloatyManager.h"
#include "game/hud/floaties/CFloatyObject.h"
#include "game/hud/floaties/CFloatyStorage.h"
#include "game/world/TransitionCaption.h"
#include "game/world/things/CResPlaceable.h"

namespace {

constexpr int MarkSize = 32;
// The mark floats a little above the placeable, but no higher than the camera shows.
constexpr float MarkGap = 0.6f;
constexpr float HighestMark = 2.5f;

// The returned handle is the only way for RemoveMarks and LabelCanActivate to name this mark
// later.
uint32_t AddMark(CObjectId placeable, const char* image, float height) {
    CFloatyImage mark;
    mark.m_oidObject = placeable;
    mark.m_Image = image;
    mark.m_nWidth = mark.m_nHeight = MarkSize;
    mark.m_fStartHeight = mark.m_fEndHeight = height;
    return CFloatyManager::AddElementManaged(mark);
}

} // namespace

void CArtPlaceable::Hilite() {
    ShowTransitionCaption(Template().m_transitionText);
    // A second call shows the caption again but adds no marks, so no handle is overwritten and
    // lost.
    if (m_nFarMark != NoMark || !GetBodyModel())
        return;
    // A mesh that rises 1 above the position puts the mark at 1.6, one of 3 is cut to 2.5, and
    // without a mesh it is 1.2.
    const float top = m_walkMesh.GetNumTriangles() > 0 ? m_walkMesh.GetMax().z - GetPosition().z : MarkGap;
    const float height = std::min(top + MarkGap, HighestMark);
    m_nFarMark = AddMark(GetId(), "ui_select_a", height);
    m_nNearMark = AddMark(GetId(), "ui_select_ad", height);
    // Both marks exist from the start at the same height, and this leaves just the far one
    // visible.
    LabelCanActivate(0);
}

void CArtPlaceable::Unhilite() {
    RemoveTransitionCaption(Template().m_transitionText);
    RemoveMarks();
}

void CArtPlaceable::RemoveMarks() {
    // Each handle is reset as its mark goes, so a repeated call does nothing and Hilite can add
    // new marks.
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
