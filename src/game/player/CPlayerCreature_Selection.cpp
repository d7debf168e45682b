/*
 * Picks the object that the player's attention rests on while he explores, highlights it, shows
 * its name, and sends it a click when the explore button is pressed. DoPassiveSelection does its
 * work on every second call: it looks up the last selection, updates the transition caption, lets
 * ChooseSelection pick by nearness, and keeps the result in m_oidSelected. OnExploreButtonAction
 * acts on that stored id. The cycle index and the pending flag carry a wish for another object
 * from one call to the next.
 */
#include "game/Game.h"
#include "game/ai/CAIMaster.h"
#include "game/app/CAppBase.h"
#include "game/combat/Fighters.h"
#include "game/commands/CScriptEvent.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelCurrentSelectedObject.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/things/CArtPlaceable.h"
#include "game/world/triggers/CTrigger.h"

namespace {

constexpr float CaptionRange = 9;
constexpr float SelectionRange = 6;
// The cosine of about 20 degrees.
constexpr float StraightAhead = 0.94f;

void ShowName(CGameObject* object) {
    if (CPanelCurrentSelectedObject* panel = Gui().m_pSelectedObject)
        panel->SetCurrentSelectedObject(object);
}

// Looks at the nearest trigger alone, so one without a text hides a farther one that has it. A
// selected placeable that is itself a transition also keeps the panel open.
void UpdateTransitionCaption(const CPlayerCreature& player, CGameObject* selected) {
    CGameObject* nearest =
        FindObject(ActiveArea()->GetNearest(player.GetPosition(), ObjectType::Trigger, CaptionRange, 0));
    if (nearest && !nearest->AsCTrigger()->GetTransitionText()->GetString(player.m_nGender).IsEmpty())
        nearest->Hilite();
    else if (!selected || !selected->AsCArtPlaceable() || !selected->AsCArtPlaceable()->IsAreaTransition())
        Gui().DeletePanel(Panel::AreaTransition);
}

// The index counts on from the nearest one, and comes round after the farthest.
CGameObject* FindSelectable(const CPlayerCreature& player, int& index) {
    return FindObject(ActiveArea()->GetNearestSelectable(player.GetPosition(), SelectionRange, index,
                                                         StandingHeightOf(player), player.GetId()));
}

// With the player facing along x, an object at (3, 1) gives 3 / 3.16 = 0.95 and passes, while (2,
// 1) gives 0.89 and fails. Height isn't taken out, so an object far above or below counts as less
// straight ahead.
bool IsStraightAhead(const CPlayerCreature& player, const CGameObject& object) {
    const Vector direction = normalize(object.GetPosition() - player.GetPosition());
    return dot(direction, player.GetOrientation()) >= StraightAhead;
}

// The follower is always near, and is only selected when the player turns to her or asks for her. Otherwise the
// next one is, as long as she stands before it.
CGameObject* ChooseSelection(CPlayerCreature& player, const CGameObject* selected) {
    // A reference, so that a step made for a cycle request stays with the player.
    int& index = player.m_nSelectionCycleIndex;
    CGameObject* found = FindSelectable(player, index);
    // The index moves on only while it still leads to the selected object. If another has taken
    // that place, it is chosen first without a step.
    if (player.m_bCyclePending)
        return found && found == selected ? FindSelectable(player, ++index) : found;
    if (!found || found == selected || !player.IsCurrentlySelectedHenchman(found->AsCCreature()) ||
        (!selected && IsStraightAhead(player, *found)))
        return found;
    // A copy, since looking past the follower must not move the stored index. If the search comes
    // round to her again, there is nobody else and nothing is selected.
    int next = index + 1;
    CGameObject* other = FindSelectable(player, next);
    return other != found ? other : nullptr;
}

} // namespace

void CPlayerCreature::DoPassiveSelection() {
    m_bSelectsThisFrame = !m_bSelectsThisFrame;
    if (App().IsPlayerInCombatState() || IsCutsceneRunning()) {
        // A request made during a fight or cutscene is dropped, or it would take effect once
        // exploring goes on.
        m_bCyclePending = false;
        return;
    }
    if (!m_bSelectsThisFrame)
        return;

    CGameObject* selected = FindObject(m_oidSelected);
    UpdateTransitionCaption(*this, selected);
    CGameObject* chosen = ChooseSelection(*this, selected);
    // Cleared only after ChooseSelection has read it, so a request outlasts the skipped call but
    // is used once.
    m_bCyclePending = false;
    if (!chosen) {
        m_nSelectionCycleIndex = 0;
        ClearPassiveSelection(true);
        return;
    }

    if (selected && selected != chosen)
        selected->Unhilite();
    // An inactive object is still stored below, but without highlight or name.
    if (chosen->IsActive()) {
        chosen->Hilite();
        ShowName(chosen);
    }
    m_oidSelected = chosen->GetId();
}

// The id is emptied in either case. Without showPanel the highlight and the shown name stay as
// they are.
void CPlayerCreature::ClearPassiveSelection(bool showPanel) {
    CGameObject* selected = FindObject(std::exchange(m_oidSelected, {}));
    if (!showPanel)
        return;
    if (selected)
        selected->Unhilite();
    ShowName(nullptr);
}

void CPlayerCreature::OnExploreButtonAction() {
    if (GetStatus(Status::Stealth) || !FindObject(m_oidSelected))
        return;
    CScriptEvent click(ScriptEventType::Clicked);
    click.SetObjectID(0, GetId());
    AIMaster().SignalEvent(GetId(), m_oidSelected, std::move(click));
}
