/*
 * Shows one follower's portrait, health bar and list of ailments. SetCurrentSelectedHenchman sets
 * the picture and the fades when the selection changes, while Update reads the follower afresh on
 * each call. When the follower's id differs from m_oidFollower, Update gathers the list anew from
 * the effects; between such changes SetHenchmanStatus adds or takes away single lines. Both ways
 * edit m_statuses and then have RebuildStatusList make the rows from it.
 */
#include "game/hud/CPanelCurrentSelectedHenchman.h"

#include "core/math/Scalars.h"
#include "game/Game.h"
#include "game/creatures/Surroundings.h"
#include "game/effects/CGameEffect.h"
#include "game/effects/CGameObject_Effects.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/floaties/CFloatyManager.h"
#include "game/hud/floaties/CFloatyStorage.h"
#include "game/player/CPlayerCreature.h"

CPanelCurrentSelectedHenchman::CPanelCurrentSelectedHenchman(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("wqk_curselhench");
    InitControl(m_lPortrait, "LabelCurSelHench");
    InitControl(m_lBack, "LabelBack");
    InitControl(m_pbHealth, "PBHealth");
    InitControl(m_lDead, "lDead");
    InitControl(m_lbStatus, "lbStatus");
    StopLoadFromLayout();

    m_pbHealth.m_Progress.m_Params.m_bRoundTilesX = false;
    UnstretchObject(Centred, m_lPortrait);
    UnstretchObject(Centred, m_lBack);
    UnstretchObject(Centred, m_pbHealth);
    UnstretchObject(FromLeft, *this);
    // Must come after the portrait is narrowed, or this label would be wider than the picture it
    // covers.
    m_lDead.SetExtent(m_lPortrait.m_Extent);
    m_lDead.m_nFlags.visible = false;
    m_lBack.m_Text.m_Params.SetText("");
    m_fAlpha = 0;
}

void CPanelCurrentSelectedHenchman::SetCurrentSelectedHenchman(unsigned char slot, unsigned char subId) {
    constexpr float Step = 0.025f, Seconds = 2, Delay = 1;
    if (!Player())
        return SetVisible(false);
    if (slot == CPlayerCreature::NoHenchman)
        return m_EventScheduler.AddEventFade(m_fAlpha, 0, Step, Seconds, Delay, GuiEventType::Replace);

    // Drops what is still pending, such as a fade-out begun by an empty slot, so that the fade
    // appended below starts from zero. A slot without a base resref gets no such fade and stays at
    // zero.
    SetAlphaAtOnce(m_EventScheduler, 0);
    if (!CPlayerCreature::GetHenchmanBaseResref(slot).IsEmpty())
        m_EventScheduler.AddEventFade(0, 1, Step, Seconds, Delay, GuiEventType::Append);
    m_lPortrait.m_Border.m_Params.SetFillImage(Player()->GetHenchmanPortrait(slot, subId));
}

void CPanelCurrentSelectedHenchman::Update(float dt) {
    CGuiPanel::Update(dt);
    const CCreature* follower = SelectedFollower();
    const CObjectId id = follower ? follower->GetId() : CObjectId();
    // The new id is stored even when there is no follower. The same one coming back then counts as
    // a change, and her list is read again.
    const bool hasChanged = std::exchange(m_oidFollower, id) != id;
    if (!follower)
        return;
    if (hasChanged)
        ListAilmentsOf(*follower);
    // The bar and the label of death share this whole number, so the label shows exactly when the
    // bar is given 0 or less.
    const int health = FloatToInt(follower->m_fHealth);
    m_pbHealth.SetMaxValue(static_cast<int>(follower->GetHealthBase()));
    m_pbHealth.SetCurValue(health);
    m_lDead.m_nFlags.visible = health < 1;
}

// What ails one follower doesn't ail the next, and who comes back may still have what she left with. What she got
// while another was selected stands over her head.
void CPanelCurrentSelectedHenchman::ListAilmentsOf(const CCreature& follower) {
    const CFloatyStorageElement* overhead = CFloatyManager::GetElementManaged(follower.GetId());
    m_statuses.clear();
    for (const CGameEffect* effect : follower.m_pEffects->GetEffects()) {
        const uint32_t text = effect->m_nManagedFloatyID;
        // Zero means that the effect has no text. Effects with the texts 5, 0, 5 and 9, where 9 is
        // overhead, leave only 5 in the list.
        if (text != 0 && !std::ranges::count(m_statuses, text) &&
            !(overhead && overhead->CheckForDuplicateID(text)))
            m_statuses.push_back(text);
    }
    RebuildStatusList();
}

void CPanelCurrentSelectedHenchman::SetHenchmanStatus(uint32_t strRef, bool add) {
    const auto found = std::ranges::find(m_statuses, strRef);
    // Adding a text that is listed or removing one that isn't changes nothing, so the rows aren't
    // rebuilt. This also keeps each text single and the iterator below valid for erase.
    if (add == (found != m_statuses.end()))
        return;
    if (add)
        m_statuses.push_back(strRef);
    else
        m_statuses.erase(found);
    RebuildStatusList();
}

void CPanelCurrentSelectedHenchman::RebuildStatusList() {
    const auto* prototype = m_lbStatus.GetProtoItem<CGuiLabel>();
    if (!prototype)
        return;
    std::vector<CGuiControl*> rows;
    for (const uint32_t strRef : m_statuses) {
        auto* row = new CGuiLabel;
        row->Initialize(prototype->m_Extent, prototype);
        row->m_Text.m_Params.SetStrRef(strRef);
        // The height can be measured only once the text is set; the width stays as it is, so a
        // long text makes a taller row.
        Resize(*row, row->m_Extent.width, HeightOfText(row->m_Text));
        rows.push_back(row);
    }
    m_lbStatus.AddControls(rows, {.prune = true});
}
