// The application's share in a fight: its input, its screens and focus mode.

#include "game/app/CAppBase.h"

#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/animation/CPlayerControl.h"
#include "game/cameras/CameraType.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/CCombat.h"
#include "game/combat/CFocus.h"
#include "game/hud/CManagerVorlings.h"
#include "game/player/CPlayerCreature.h"
#include "game/screens/maps/CPanelAreaMiniMap.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "sound/CExoSound.h"

#include <algorithm>

namespace {

// Less than this couldn't be undone by a division.
constexpr float SlowestFocus = 0.01f;

// Focus mode begins with its factor and ends with the reciprocal, such as 0.25 and then 4. A
// creature must therefore get each of the two just once. Ids whose creature can no longer be found
// are skipped.
void ScaleTime(const std::vector<CObjectId>& creatures, float factor) {
    for (const CObjectId id : creatures) {
        if (CCreature* creature = FindCreature(id)) {
            creature->SetTimeFactorOverall(factor);
            creature->SetTimeFactorProjectiles(factor);
        }
    }
}

std::vector<CObjectId> AllCreaturesBut(CObjectId spared) {
    std::vector<CObjectId> creatures;
    for (const CGameObject* object : Objects().GetAll(ObjectType::Creature))
        creatures.push_back(object->GetId());
    if (Player())
        creatures.push_back(Player()->GetId());
    // The player is added apart from the stored creatures, so the spared one is taken out last,
    // wherever it came from.
    std::erase(creatures, spared);
    return creatures;
}

// Those who are slowed already stay as they are.
void SlowOthers(std::vector<CObjectId>& slowed, CObjectId spared, float factor) {
    std::vector<CObjectId> others = AllCreaturesBut(spared);
    // Without this, a creature slowed twice by 0.5 would run at 0.25, and the single factor of 2
    // at the end would bring it back only to 0.5.
    std::erase_if(others, [&](CObjectId id) { return std::ranges::count(slowed, id) > 0; });
    ScaleTime(others, factor);
    slowed.insert(slowed.end(), others.begin(), others.end());
}

// Serves both the start and the end of focus mode. The creature may be null at the end, when it
// has gone in the meantime; the camera and the colours are still brought up to date.
void ShowFocus(CCreature* creature, bool on) {
    if (creature)
        for (Gob* model : creature->GetModels())
            model->SetMotionTrail(on);
    if (Player())
        Player()->SetCombatCameraBehavior(CombatCameraBehavior::Default);
    App().UpdateGlobalSaturationSetting();
}

} // namespace

bool CAppBase::IsPlayerInCombatState() const {
    return Player() && Player()->IsInCombatMode();
}

int CAppBase::GetCombatState() const {
    return m_pCombat ? static_cast<int>(m_pCombat->GetCombatState()) : 0;
}

void CAppBase::EnableCombatInput(bool on) {
    // Input can be switched on only while the player is in combat mode, but once on it stays on
    // until a call with false.
    m_bCombatInput = on && (m_bCombatInput || IsPlayerInCombatState());
    ChooseInputClass();
}

void CAppBase::ActivateCombatGUI() {
    m_pGuiManager->ShowAllInGameGUIs(false, HudHiding::CombatGui);
}

void CAppBase::DeactivateCombatGUI() {
    m_pGuiManager->ShowAllInGameGUIs(true, HudHiding::CombatGui);
    if (ActiveArea() && !m_pGuiManager->GetPanel(Panel::MiniMap)) {
        auto* map = m_pGuiManager->Open<CPanelAreaMiniMap>();
        map->SetArea(ActiveArea()->GetTag());
        map->SetMapMode(m_pOptions->m_eMiniMapMode);
    }
}

void CAppBase::DeactivatePlayerCombatAreas() {
    m_pCombat->DeactivatePlayerCombatAreas(false);
}

void CAppBase::ActivateFocusMode(CObjectId id) {
    CCreature* creature = FindCreature(id);
    if (!creature || creature->m_cFocus->m_fStatCur <= 0)
        return;
    // A repeated call for the same creature only slows newcomers, by the factor already in force.
    if (id == m_oidFocusCreature) // Somebody may have come since.
        return SlowOthers(m_slowedCreatures, id, m_fFocusFactor);
    // Gives the creatures of an earlier focus their speed back before the list and the factor are
    // replaced. The slow sound goes on, as it gets its new factor below.
    DeactivateFocusMode(false);
    m_oidFocusCreature = id;
    m_fFocusFactor = std::max(creature->m_cFocus->m_fFocusTimeFactor, SlowestFocus);
    SlowOthers(m_slowedCreatures, id, m_fFocusFactor);

    m_pSound->ActivateSlowMode(m_fFocusFactor, 1, 1);
    ShowFocus(creature, true);
    if (creature->IsPlayer() && m_pCampaign->m_nChapter <= 1)
        m_pGuiManager->NewPanel(Panel::FocusMode);
}

void CAppBase::DeactivateFocusMode(bool endSlowSound, bool) {
    if (!IsInFocusMode())
        return;
    // The id, the list and the factor are reset as they are read, so IsInFocusMode is already
    // false when ShowFocus updates the colours.
    CCreature* creature = FindCreature(std::exchange(m_oidFocusCreature, {}));
    ScaleTime(std::exchange(m_slowedCreatures, {}), 1 / std::exchange(m_fFocusFactor, 1));

    if (endSlowSound)
        m_pSound->DeactivateSlowMode(1, 1);
    ShowFocus(creature, false);
    m_pGuiManager->DeletePanel(Panel::FocusMode);
}

void CAppBase::AttachPlayerCreatureToArea(CZypCamera* camera) {
    CPlayerCreature* player = Player();
    if (!player)
        return;
    // The camera counts only when a control is made; an existing one is merely enabled again.
    if (!player->m_pPlayerControl)
        player->m_pPlayerControl = std::make_unique<CPlayerControlCamRelative>(player->GetId(), camera);
    player->m_pPlayerControl->SetEnabled(true);
}
