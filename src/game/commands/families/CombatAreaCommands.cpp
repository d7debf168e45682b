// Combat areas and their rewards, and the timer and the counter of a fight.

#include "game/Game.h"
#include "game/app/CWorldTimer.h"
#include "game/combat/Fighters.h"
#include "game/commands/families/Families.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelCombatHealth.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CRules.h"
#include "game/world/triggers/CCombatAreaInfo.h"
#include "game/world/triggers/CTrigger.h"
#include "game/world/triggers/CTriggerList.h"

namespace {

// Gives scripts control over combat areas, the rewards tied to triggers, and the timer and counter
// shown during a fight. Areas and rewards are both reached through a trigger, and a trigger
// without one makes the setters do nothing and the readers return a default. Questions about a
// single creature go through its own trigger list instead. The timer and the counter live in a
// panel of the interface, which is looked up anew for each command and may be missing.
CCombatAreaInfo* CombatAreaOf(const CTrigger* trigger) {
    return trigger ? trigger->GetCombatAreaInfo() : nullptr;
}

// --- State

void ExecuteCommandSetCombatAreaActive(CTrigger* trigger, int32_t state) {
    // The state is passed on as a whole number, not reduced to on or off, though the question
    // below is answered with a plain yes or no.
    if (CCombatAreaInfo* area = CombatAreaOf(trigger))
        area->SetActive(state);
}

bool ExecuteCommandGetIsCombatAreaActive(CTrigger* trigger) {
    return CombatAreaOf(trigger) && CombatAreaOf(trigger)->IsActive();
}

void ExecuteCommandSetCombatAreaCombatOverride(CTrigger* trigger, bool on) {
    if (CCombatAreaInfo* area = CombatAreaOf(trigger))
        area->SetCombatOverride(on);
}

void ExecuteCommandSetCombatAreaCutsceneMode(CTrigger* trigger, bool on) {
    if (CCombatAreaInfo* area = CombatAreaOf(trigger))
        area->m_bCutsceneMode = on;
}

void ExecuteCommandSetCombatAreaEnterable(CTrigger* trigger, bool on) {
    // A plain field, while leaving goes through a method of the area. Keep to that method there,
    // and don't set a field directly.
    if (CCombatAreaInfo* area = CombatAreaOf(trigger))
        area->m_bEnterable = on;
}

void ExecuteCommandSetCombatAreaExitable(CTrigger* trigger, bool on) {
    if (CCombatAreaInfo* area = CombatAreaOf(trigger))
        area->SetExitable(on);
}

void ExecuteCommandSetCombatAreaInvulnerable(CTrigger* trigger, bool on) {
    if (CCombatAreaInfo* area = CombatAreaOf(trigger))
        area->m_bInvulnerable = on;
}

void ExecuteCommandSubCombatEnd(CTrigger* trigger) {
    if (CCombatAreaInfo* area = CombatAreaOf(trigger))
        area->StopSubCombat();
}

// --- Participants

void ExecuteCommandAddCombatAreaParticipant(CTrigger* trigger, CGameObject* participant) {
    // Adding needs an object that exists, because its id is read from it. Removing takes the bare
    // id, so it still works for an object that is gone.
    if (CCombatAreaInfo* area = CombatAreaOf(trigger); area && participant)
        area->AddParticipant(participant->GetId());
}

void ExecuteCommandRemoveCombatAreaParticipant(CTrigger* trigger, CObjectId participant) {
    if (CCombatAreaInfo* area = CombatAreaOf(trigger))
        area->RemoveParticipant(participant);
}

void ExecuteCommandRemoveFromAllCombatAreas(CCreature* creature) {
    // Takes the creature out through its own trigger list, so the script needn't know which areas
    // it is in.
    if (creature)
        creature->m_pTriggerList->RemoveFromCombatAreas(false);
}

int32_t ExecuteCommandGetCombatAreaTotalParticipants(CTrigger* trigger) {
    const CCombatAreaInfo* area = CombatAreaOf(trigger);
    return area ? static_cast<int32_t>(area->GetParticipants().size()) : 0;
}

CObjectId ExecuteCommandGetCombatAreaParticipantByIndex(CTrigger* trigger, int32_t index) {
    // The index isn't tested here but left to the area. No combat area gives an empty id.
    return CombatAreaOf(trigger) ? CombatAreaOf(trigger)->GetParticipant(index) : CObjectId();
}

const CGameObject* ExecuteCommandGetCombatAreaParticipantByTag(CTrigger* trigger, const CExoString& tag) {
    if (const CCombatAreaInfo* area = CombatAreaOf(trigger))
        for (const CCreature* creature : area->GetCreatures())
            if (creature->GetTag() == tag.LowerCase())
                return creature;
    return nullptr;
}

const CGameObject* ExecuteCommandGetCurrentCombatArea(CCreature* creature, int32_t index, bool activeOnly) {
    return creature ? creature->m_pTriggerList->GetCombatArea(index, activeOnly) : nullptr;
}

bool ExecuteCommandGetIsObjectInCombatArea(CCreature* creature) {
    return creature && creature->m_pTriggerList->IsInCombatArea(false);
}

bool ExecuteCommandGetIsLastParticipantInCombatArea(CCreature* creature) {
    CPlayerCreature* player = Player();
    // True when the area counts no hostile for the player any more, yet this creature belongs to
    // an enemy faction and shares the player's combat area. The player itself is ruled out first.
    // The pointers have to be tested before the rest, which uses both.
    return creature && player && creature != player && player->GetNumberOfHostilesInCombatArea() < 1 &&
           g_pRules->m_factions.GetReputation(FactionOf(*creature), FactionOf(*player)) == Reputation::Enemy &&
           creature->SameCombatArea(player);
}

// Whoever walked into a combat area meanwhile joins it afterwards.
void ExecuteCommandSetDoNotEnterCombatAreas(CCreature* creature, bool on) {
    const bool wasOn = creature && creature->GetStatus(Status::DoNotEnterCombatAreas);
    // Stopping when nothing changes means that areas are joined only on a real switch from on to
    // off, and not each time a script repeats the command.
    if (!creature || on == wasOn)
        return;
    // The status is changed first, so that the creature is no longer barred when it is added to
    // the areas below.
    creature->SetStatus(Status::DoNotEnterCombatAreas, on);
    if (!on)
        creature->m_pTriggerList->AddToCombatAreas(false);
}

// Factions alone tell who fights whom.
void ExecuteCommandAddCombatAreaTeam() {}
// Both take no arguments and do nothing, but they keep a handler in the table for 877 and 878.
void ExecuteCommandRemoveCombatAreaTeam() {}

// --- Rewards

CRandomRewards* RewardsOf(const CTrigger* trigger) {
    return trigger ? trigger->GetRandomRewards() : nullptr;
}

// The type with which the field is declared. Reaching a member through a reference yields a
// reference type, so that part is stripped off again.
template <auto Field>
using TypeOfReward = std::remove_reference_t<decltype(std::declval<CRandomRewards&>().*Field)>;

template <auto Field>
TypeOfReward<Field> ExecuteCommandGetRandomReward(CTrigger* trigger) {
    // Without rewards the result is an empty value of the field's own type: 0 for a number, false
    // for a flag.
    return RewardsOf(trigger) ? RewardsOf(trigger)->*Field : TypeOfReward<Field>{};
}

template <auto Field>
void ExecuteCommandSetRandomReward(CTrigger* trigger, TypeOfReward<Field> value) {
    // The script's argument has exactly the type of the field, so nothing is converted and no
    // range is tested.
    if (CRandomRewards* rewards = RewardsOf(trigger))
        rewards->*Field = value;
}

template <auto Field>
void AddRewardField(CommandTable& table, int get, int set) {
    // Registers a reader and a writer for one field. A new field needs only one more line in the
    // table.
    table.Add(get, ExecuteCommandGetRandomReward<Field>);
    table.Add(set, ExecuteCommandSetRandomReward<Field>);
}

void ExecuteCommandCreateRandomReward(CTrigger* trigger, int32_t passes) {
    if (CRandomRewards* rewards = RewardsOf(trigger))
        rewards->DoRewardPass(trigger, passes);
}

void ExecuteCommandCreateRandomRewardOfRow(CGameObject* object, int32_t passes, const CExoString& label) {
    // The area is required because the reward table comes from it, whereas the command above uses
    // rewards that a trigger already has.
    if (!object || !object->GetArea() || !object->GetCGameObject_Positional())
        return;
    // A temporary set, filled from the row with this label and gone once the passes are done. No
    // trigger's rewards are changed by it.
    CRandomRewards rewards;
    rewards.Load(object->GetArea()->GetRewardTable(), label);
    rewards.m_nWeight = 1; // Nobody else gets a share of it.
    rewards.DoRewardPass(object, passes);
}

// --- The timer and the counter

using TimerState = CPanelCombatHealth::TimerState;

CPanelCombatHealth* Hud() {
    return Gui().Find<CPanelCombatHealth>();
}

void SetClock(int& minutes, double& seconds, int32_t total) {
    // Splits a total into whole minutes and the rest: 125 becomes 2 minutes and 5 seconds. The
    // seconds field is a double, but gets a whole number here.
    const auto time = static_cast<uint32_t>(total);
    minutes = static_cast<int>(time / CWorldTimer::SECONDS_IN_MINUTE);
    seconds = time % CWorldTimer::SECONDS_IN_MINUTE;
}

void ExecuteCommandSetCombatTimerOn(bool on, std::optional<CResRef> finishScript) {
    if (CPanelCombatHealth* hud = Hud()) {
        hud->m_nTimerState = on ? TimerState::SwitchedOn : TimerState::Off;
        // Replaces the script in every case. Switching off, or switching on without a script,
        // clears the one from before, so it can't run at the end of a later timer.
        hud->m_sTimerFinishScript = on && finishScript ? *finishScript : CResRef();
    }
}

bool ExecuteCommandGetCombatTimerOn() {
    // Any state but Off counts as on, not only the one that the command above sets.
    return Hud() && Hud()->m_nTimerState != TimerState::Off;
}

void ExecuteCommandSetCombatTimerCurrent(int32_t seconds) {
    // Sets the time shown without starting the timer. The state is left as it is, and the same
    // goes for the finish time.
    if (CPanelCombatHealth* hud = Hud())
        SetClock(hud->m_nTimerMinutes, hud->m_fTimerSeconds, seconds);
}

void ExecuteCommandSetCombatTimerFinish(int32_t seconds) {
    if (CPanelCombatHealth* hud = Hud())
        SetClock(hud->m_nTimerFinishMinutes, hud->m_fTimerFinishSeconds, seconds);
}

int32_t ExecuteCommandGetCombatTimerCurrent() {
    const CPanelCombatHealth* hud = Hud();
    if (!hud)
        return -1;
    // The reverse of SetClock, but the seconds may have a fraction by now: 2 minutes and 5.5
    // seconds make 125.5 before the conversion to a whole number.
    return FloatToInt(static_cast<double>(hud->m_nTimerMinutes) * CWorldTimer::SECONDS_IN_MINUTE +
                      hud->m_fTimerSeconds);
}

void ExecuteCommandSetCombatCounter(int32_t value) {
    if (CPanelCombatHealth* hud = Hud()) {
        // Setting a value also brings up the label, so a script needn't switch the counter on
        // first.
        hud->m_lCounter.m_nFlags.visible = true;
        hud->m_nCounter = value;
    }
}

void ExecuteCommandSetCombatCounterOn(int32_t on) {
    if (CPanelCombatHealth* hud = Hud())
        hud->m_lCounter.m_nFlags.visible = on & 1;
}

int32_t ExecuteCommandGetCombatCounter() {
    // A counter that was set to -1 looks the same as a missing panel.
    return Hud() ? Hud()->m_nCounter : -1;
}

} // namespace

// The numbers of related commands are often not adjacent, so look for a command by its handler.
void AddCombatAreaCommands(CommandTable& table) {
    table.Add(872, ExecuteCommandSetCombatAreaActive);
    table.Add(883, ExecuteCommandGetIsCombatAreaActive);
    table.Add(875, ExecuteCommandAddCombatAreaParticipant);
    table.Add(876, ExecuteCommandRemoveCombatAreaParticipant);
    table.Add(921, ExecuteCommandRemoveFromAllCombatAreas);
    table.Add(882, ExecuteCommandGetCombatAreaTotalParticipants);
    table.Add(881, ExecuteCommandGetCombatAreaParticipantByIndex);
    table.Add(885, ExecuteCommandGetCombatAreaParticipantByTag);
    table.Add(939, ExecuteCommandGetCurrentCombatArea);
    table.Add(884, ExecuteCommandGetIsObjectInCombatArea);
    table.Add(892, ExecuteCommandGetIsLastParticipantInCombatArea);
    table.Add(890, ExecuteCommandSetCombatAreaCombatOverride);
    table.Add(880, ExecuteCommandSetCombatAreaCutsceneMode);
    table.Add(873, ExecuteCommandSetCombatAreaEnterable);
    table.Add(874, ExecuteCommandSetCombatAreaExitable);
    table.Add(879, ExecuteCommandSetCombatAreaInvulnerable);
    table.Add(1001, ExecuteCommandSubCombatEnd);
    table.Add(1052, ExecuteCommandSetDoNotEnterCombatAreas);
    table.Add(877, ExecuteCommandAddCombatAreaTeam);
    table.Add(878, ExecuteCommandRemoveCombatAreaTeam);

    // The first number reads the field and the second writes it. Swapping them would still
    // compile.
    AddRewardField<&CRandomRewards::m_nExperience>(table, 959, 969);
    AddRewardField<&CRandomRewards::m_nSilver>(table, 960, 970);
    AddRewardField<&CRandomRewards::m_nTreasure>(table, 961, 971);
    AddRewardField<&CRandomRewards::m_nTreasureCap>(table, 962, 972);
    AddRewardField<&CRandomRewards::m_sPowerUpClass>(table, 963, 973);
    AddRewardField<&CRandomRewards::m_nPowerUpChance>(table, 964, 974);
    AddRewardField<&CRandomRewards::m_nWeight>(table, 965, 975);
    AddRewardField<&CRandomRewards::m_bRefresh>(table, 966, 976);
    AddRewardField<&CRandomRewards::m_bWeightOverride>(table, 967, 977);
    AddRewardField<&CRandomRewards::m_bActive>(table, 968, 978);
    table.Add(981, ExecuteCommandCreateRandomReward);
    table.Add(982, ExecuteCommandCreateRandomRewardOfRow);

    table.Add(763, ExecuteCommandSetCombatTimerOn);
    table.Add(765, ExecuteCommandGetCombatTimerOn);
    table.Add(761, ExecuteCommandSetCombatTimerCurrent);
    table.Add(762, ExecuteCommandSetCombatTimerFinish);
    table.Add(764, ExecuteCommandGetCombatTimerCurrent);
    table.Add(759, ExecuteCommandSetCombatCounter);
    table.Add(869, ExecuteCommandSetCombatCounterOn);
    table.Add(760, ExecuteCommandGetCombatCounter);
}
