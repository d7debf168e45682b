#include "game/Game.h"
#include "game/ai/CAIMaster.h"
#include "game/ai/CGameObject_AI.h"
#include "game/animation/CCreatureAppearance.h"
#include "game/app/CAppBase.h"
#include "game/commands/CScriptEvent.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelCurrentSelectedObject.h"
#include "game/hud/floaties/CFloatyManager.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/things/CArtPlaceable.h"
#include "game/world/triggers/CTrigger.h"

namespace {

constexpr float CAPTION_RANGE = 9;
constexpr float SELECTION_RANGE = 6;
// The cosine of about 20 degrees.
constexpr float STRAIGHT_AHEAD = 0.94f;

void ShowName(CGameObject* object) {
    if (CPanelCurrentSelectedObject* panel = Gui().m_pSelectedObject)
        panel->SetCurrentSelectedObject(object);
}

void UpdateTransitionCaption(const CPlayerCreature& player, CGameObject* selected) {
    CGameObject* nearest =
        FindObject(ActiveArea()->GetNearest(player.GetPosition(), ObjectType::Trigger, CAPTION_RANGE, 0));
    if (nearest && !nearest->AsCTrigger()->GetTransitionText()->GetString(player.m_nGender).IsEmpty())
        nearest->Hilite();
    else if (!selected || !selected->AsCArtPlaceable() || !selected->AsCArtPlaceable()->IsAreaTransition())
        Gui().DeletePanel(Panel::AreaTransition);
}

CGameObject* FindSelectable(CPlayerCreature& player) {
    const float eyeHeight = player.m_pAppearance ? player.m_pAppearance->GetHeadHeightOffset() : 0;
    return FindObject(ActiveArea()->GetNearestSelectable(
        player.GetPosition(), SELECTION_RANGE, player.m_nSelectionCycleIndex, eyeHeight, player.GetId(), 0));
}

// What the player has gone on to stays selected until the hero takes a step, whatever is nearer.
bool StaysSelected(const CPlayerCreature& player, const CGameObject* selected) {
    return selected && player.m_nSelectionCycleIndex != 0 && !player.m_bCyclePending &&
           selected->IsActive() && !selected->GetDead() && !selected->HasFlag(GameObjectFlag::Unselectable) &&
           magnitude(selected->GetPosition() - player.GetPosition()) <= SELECTION_RANGE;
}

// The follower is always near, and is only selected when the player turns to it or asks for it.
CGameObject* ChooseSelection(CPlayerCreature& player, CGameObject* selected) {
    if (StaysSelected(player, selected))
        return selected;
    CGameObject* found = FindSelectable(player);
    // Who asks for the next one never gets the same one again.
    if (found && found == selected && player.m_bCyclePending) {
        ++player.m_nSelectionCycleIndex;
        return FindSelectable(player);
    }
    if (!found || found == selected || player.m_bCyclePending ||
        !player.IsCurrentlySelectedHenchman(found->AsCCreature()))
        return found;
    // The next search begins where this one did, since she may stand elsewhere among the others by then.
    if (selected) {
        const int index = player.m_nSelectionCycleIndex++;
        found = FindSelectable(player);
        player.m_nSelectionCycleIndex = index;
        return found;
    }
    const Vector direction = normalize(found->GetPosition() - player.GetPosition());
    return dot(direction, player.GetOrientation()) >= STRAIGHT_AHEAD ? found : nullptr;
}

// A placeable without a point to walk to may stand where nobody can get at it, and is used from anywhere.
bool MustWalkUp(const CPlayerCreature& player, CGameObject& object) {
    const CArtPlaceable* placeable = object.AsCArtPlaceable();
    return (!placeable || placeable->GetNearestWalkTo(player.GetPosition())) &&
           !player.GetIsInUseRange(object.GetId());
}

} // namespace

void CPlayerCreature::DoPassiveSelection() {
    m_bSelectsThisFrame = !m_bSelectsThisFrame;
    if (App().IsPlayerInCombatState() || IsCutsceneRunning()) {
        m_bCyclePending = false;
        return;
    }
    if (!m_bSelectsThisFrame)
        return;

    CGameObject* selected = FindObject(m_oidSelected);
    UpdateTransitionCaption(*this, selected);
    CGameObject* chosen = ChooseSelection(*this, selected);
    m_bCyclePending = false;
    if (!chosen) {
        m_nSelectionCycleIndex = 0;
        ClearPassiveSelection(true);
        return;
    }

    if (selected && selected != chosen)
        selected->Unhilite();
    if (chosen->IsActive()) {
        chosen->Hilite();
        ShowName(chosen);
    }
    m_oidSelected = chosen->GetId();
}

void CPlayerCreature::ClearPassiveSelection(bool showPanel) {
    if (!m_oidSelected.IsValid() && m_nPassiveSelectionMarker != NO_MARKER)
        CFloatyManager::KillElementManaged(std::exchange(m_nPassiveSelectionMarker, NO_MARKER), {});
    CGameObject* selected = FindObject(std::exchange(m_oidSelected, {}));
    m_oidToUse = {};
    if (!showPanel)
        return;
    if (selected)
        selected->Unhilite();
    ShowName(nullptr);
}

void CPlayerCreature::OnExploreButtonAction() {
    CGameObject* selected = FindObject(m_oidSelected);
    if (GetStatus(Status::Stealth) || !selected)
        return;
    // The action sends the click when he has arrived.
    if (MustWalkUp(*this, *selected)) {
        m_pAI->ClearAllActions();
        return m_pAI->AddAction(ActionId::InteractObject, ACTION_GROUP_NEW, m_oidSelected);
    }
    TurnTowards(*selected);
    CScriptEvent click(ScriptEventType::Clicked);
    click.SetObjectID(0, GetId());
    AIMaster().SignalEvent(GetId(), m_oidSelected, std::move(click));
}
