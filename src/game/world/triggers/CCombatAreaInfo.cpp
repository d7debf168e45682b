/*
 * Runs the fight that belongs to a trigger, from the first foes to the rewards and the end. The
 * area must be active, m_bHasFight says that a fight is due or under way, and m_bSubCombatRunning
 * that it has really started. AddParticipant, the player's delayed event and Update lead to
 * ActivateSubCombatStart, while a lack of foes leads through SetActive to ActivateSubCombatEnd and
 * on to FinishFight. If the trigger has a script for the start or end, the fighters are held still
 * until StopSubCombat carries on.
 */
#include "game/world/triggers/CCombatAreaInfo.h"

#include "game/Game.h"
#include "game/ai/CAIMaster.h"
#include "game/app/CAppBase.h"
#include "game/combat/CCombat.h"
#include "game/combat/moves/CCutsceneMoveSystem.h"
#include "game/commands/CScriptEvent.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "game/world/CRules.h"
#include "game/world/SavedFields.h"
#include "game/world/triggers/CTrigger.h"
#include "game/world/triggers/CTriggerList.h"

#include <algorithm>

namespace {

// In milliseconds. The player walks a few steps into the area before the fight begins.
constexpr uint32_t PlayerStartDelay = 500;
// The end of a fight waits for a player who is changing his form, and longer for one who has yet to begin.
constexpr uint32_t EndDelayWhileChanging = 3000;
constexpr uint32_t EndDelayWhileTransformed = 4500;

// Looks in one direction only: how the first faction regards the second.
bool IsHostile(int faction, int toward) {
    return g_pRules->m_factions.GetReputation(faction, toward) < Reputation::Indifferent;
}

// A player whom a confusion has turned against his friends still has his foes.
int SideOf(const CCreature& creature) {
    return creature.IsPlayer() ? int{Faction::Player} : creature.m_pAI->m_nFaction;
}

bool IsPlayersFoe(const CCreature& creature) {
    return IsHostile(SideOf(creature), Faction::Player);
}

bool IsInTalkOrScene() {
    return IsCutsceneRunning() || (Player() && Player()->m_pAI->IsInConversation());
}

} // namespace

void CCombatAreaInfo::Save(SavedFields& fields) const {
    const int state = m_bHeld     ? CombatAreaState::Held
                      : m_bActive ? CombatAreaState::Active
                                  : CombatAreaState::Inactive;
    fields.Write("CombatActive", static_cast<uint8_t>(state));
    fields.Write("InitialCamAngle", m_fInitialCameraAngle, UsualCameraAngle);
    fields.Write("CombatMusicState", m_nCombatMusicState);
    m_cRandomRewards.SaveFields(fields);
}

// Nobody takes part yet, so the state starts nothing.
void CCombatAreaInfo::Load(const SavedFields& fields) {
    const auto state = fields.Value<uint8_t>("CombatActive");
    // Set directly and not through SetActive, which could run the scripts for the start or end of
    // combat.
    m_bActive = state == CombatAreaState::Active;
    m_bHeld = state == CombatAreaState::Held;
    SetExitable(true);
    fields.Read("InitialCamAngle", m_fInitialCameraAngle, UsualCameraAngle);
    fields.Read("CombatMusicState", m_nCombatMusicState);
    m_cRandomRewards.LoadFields(fields);
}

CObjectId CCombatAreaInfo::GetTriggerId() const {
    return m_trigger.GetId();
}

void CCombatAreaInfo::SetActive(int state) {
    // Held and active exclude each other. An active area that is put on hold therefore counts as
    // no longer active, and goes through the end of combat below.
    const bool wasHeld = std::exchange(m_bHeld, state == CombatAreaState::Held);
    const bool wasActive = std::exchange(m_bActive, state == CombatAreaState::Active);
    if (m_bHeld || wasHeld)
        SetExitable(!m_bSubCombatRunning);
    // Either script may set the state again, and has then done the rest.
    if (m_bActive && !wasActive && ShouldFight()) {
        m_trigger.RunScript(ScriptSlot::OnCombatStart);
        if (m_bActive)
            ActivateSubCombatStart();
    } else if (!m_bActive && wasActive) {
        m_trigger.RunScript(ScriptSlot::OnCombatEnd);
        if (!m_bActive)
            ActivateSubCombatEnd();
    }
}

void CCombatAreaInfo::SetCombatOverride(bool on) {
    // Only an override that was on until now can end the fight here, and only if nothing else
    // keeps it going.
    if (std::exchange(m_bCombatOverride, on) && m_bActive && !ShouldFight())
        SetActive(CombatAreaState::Inactive);
}

void CCombatAreaInfo::SetPlayerHasFallen(bool fallen) {
    if (std::exchange(m_bPlayerHasFallen, fallen) != fallen)
        Reconsider();
}

void CCombatAreaInfo::Update() {
    if (IsInTalkOrScene())
        return;
    LetGoOfPlayerOutside();
    // Whoever has just come or risen again joins by an event of the next frame.
    if (m_bReconsider && AIMaster().HasEvent(GetTriggerId(), ScriptEventType::JoinCombatArea))
        return;
    // The request is used up even if the area is inactive. During a talk or while somebody is
    // about to join, the returns above leave it for a later frame.
    if (!std::exchange(m_bReconsider, false) || !m_bActive)
        return;
    if (m_bHasFight)
        EndWithoutFoes();
    else if (IsHostileInCombatArea())
        ActivateSubCombatStart();
}

void CCombatAreaInfo::EndWithoutFoes() {
    if (m_bActive && m_bHasFight && !ShouldFight())
        SetActive(CombatAreaState::Inactive);
}

// A script may have put him out of a closed area. He could never take a step there.
void CCombatAreaInfo::LetGoOfPlayerOutside() const {
    CPlayerCreature* player = Player();
    if (player && IsParticipant(player->GetId()) && player->m_pTriggerList->Contains(GetTriggerId()) &&
        !player->IsDeadOrDying() && !m_trigger.GetGeometry().InTrigger(player->GetPosition()))
        player->UpdateSubareasOnJumpPosition(player->GetPosition(), m_trigger.GetArea()->GetId());
}

void CCombatAreaInfo::AddParticipant(CObjectId object) {
    // Each object is listed once, so a second entry doesn't start anything again.
    if (IsParticipant(object))
        return;
    m_participants.push_back(object);
    const CCreature* creature = FindCreature(object);
    if (creature && creature->IsPlayer())
        m_bCutsceneMode = false;
    // A newcomer matters if there are foes, or if a fight is already running which he must join.
    if (!creature || !m_bActive || !(IsHostileInCombatArea() || m_bSubCombatRunning))
        return;

    // A follower who is ahead of the player waits for him, and may still turn back.
    const CPlayerCreature* player = Player();
    if (player && creature->GetIsSelectedHenchman() && !player->IsInCombatMode() &&
        !IsParticipant(player->GetId()) && !m_bSubCombatRunning)
        return;

    // The area closes at once, so the player can't walk out again during the delay before his
    // fight.
    SetExitable(false);
    m_bHasFight = true;
    if (creature->IsPlayer() && !creature->IsInCombatMode()) {
        // Until his event arrives, others who join only enter the list. The fight then begins for
        // all of them together.
        m_bPlayerIsComing = true;
        m_trigger.PostScriptEvent(ScriptEventType::PlayerStartsFight, object, PlayerStartDelay);
    } else if (!m_bPlayerIsComing) {
        ActivateSubCombatStart();
    }
}

void CCombatAreaInfo::OnPlayerStartsFight() {
    m_bPlayerIsComing = false;
    // The foes may have died or left during the half second, so this is asked again.
    if (m_bActive && ShouldFight())
        ActivateSubCombatStart();
}

void CCombatAreaInfo::RemoveParticipant(CObjectId object) {
    // Whoever wasn't in the list changes nothing by leaving.
    if (!std::erase(m_participants, object))
        return;
    // When an area is taken down, everybody leaves, and no fight has been won by that.
    if (const CArea* area = m_trigger.GetArea(); !area || area->m_bLeaving || App().IsRebooting())
        return;
    CCreature* creature = FindCreature(object);
    // A follower who is being swapped leaves only for the exchange, which must not end the fight.
    // A creature that no longer exists does count as gone.
    if (!creature || !creature->GetStatus(Status::SwappingFollower))
        EndWithoutFoes();
    if (!creature)
        return;
    // He is already off the list, so FinishFight wouldn't reach him.
    LeaveCombatMode(*creature);
    if (creature->IsPlayer())
        m_bCutsceneMode = true;
}

bool CCombatAreaInfo::IsParticipant(CObjectId object) const {
    return std::ranges::count(m_participants, object) > 0;
}

CObjectId CCombatAreaInfo::GetParticipant(int index) const {
    return index >= 0 && index < std::ssize(m_participants) ? m_participants[index] : CObjectId();
}

// Ids whose creature is gone are passed over, so the result can be shorter than the list and its
// indices don't match GetParticipant.
std::vector<CCreature*> CCombatAreaInfo::GetCreatures() const {
    std::vector<CCreature*> creatures;
    for (const CObjectId id : m_participants)
        if (CCreature* creature = FindCreature(id))
            creatures.push_back(creature);
    return creatures;
}

bool CCombatAreaInfo::IsHostileInCombatArea() const {
    std::vector<CCreature*> living = GetCreatures();
    std::erase_if(living,
                  [](const CCreature* creature) { return creature->GetDead() || !creature->IsActive(); });
    // Each pair is tried both ways round, as hostility may be one-sided. One foe on either side is
    // enough.
    for (const CCreature* one : living)
        for (const CCreature* other : living)
            if (one != other && IsHostile(SideOf(*one), SideOf(*other)))
                return true;
    return false;
}

bool CCombatAreaInfo::HasScript(ScriptSlot slot) const {
    return m_trigger.GetScript(slot) != nullptr;
}

void CCombatAreaInfo::EnableFighters(bool enable) const {
    for (CCreature* creature : GetCreatures()) {
        creature->DisableCreatureCombatAI(!enable);
        if (creature->IsPlayer())
            App().EnableCombatInput(enable);
    }
}

// Areas may overlap. A creature that still has a fight in another one must keep its combat mode
// when this one ends.
bool CCombatAreaInfo::FightsElsewhere(const CCreature& creature) const {
    return std::ranges::any_of(creature.m_pTriggerList->GetCombatAreas(1), [&](const CTrigger* trigger) {
        const CCombatAreaInfo& other = *trigger->GetCombatAreaInfo();
        return &other != this && other.IsParticipant(creature.GetId()) && other.ShouldFight();
    });
}

void CCombatAreaInfo::LeaveCombatMode(CCreature& creature) const {
    if (!FightsElsewhere(creature))
        creature.EndCombatMode(true);
}

void CCombatAreaInfo::ActivateSubCombatStart() {
    m_bHasFight = true;
    // This is also called for those who join later, so it comes before the check below. The rest
    // happens once for each fight.
    for (CCreature* creature : GetCreatures())
        creature->StartCombatMode();
    if (std::exchange(m_bSubCombatRunning, true))
        return;
    SetExitable(false);
    // Who is still changing his form after a fight hasn't left it yet.
    if (Player() && IsParticipant(Player()->GetId()) && Player()->IsInCombatMode())
        App().ActivateCombatGUI();
    // Without a script the rewards are worked out now. With one, that waits for StopSubCombat, and
    // nobody fights until then.
    if (!HasScript(ScriptSlot::OnSubCombatStart))
        return CalculateCombatAreaRewards();
    EnableFighters(false);
    m_trigger.RunScript(ScriptSlot::OnSubCombatStart);
}

void CCombatAreaInfo::ActivateSubCombatEnd() {
    m_bHasFight = false;
    // A fight that was due but never started, as when the player was still on his way, only has to
    // open the area again. No end script runs for it.
    if (!std::exchange(m_bSubCombatRunning, false))
        return SetExitable(true);
    CPlayerCreature* player = Player();
    if (!player || !IsParticipant(player->GetId()) ||
        !(player->GetStatus(Status::Transforming) || player->GetStatus(Status::Transformed) ||
          player->GetStatus(Status::SubCombatEnding)))
        return RunEndOfFight();

    // Kept in a variable because clearing the effects may alter the status, and the delay below
    // still depends on it. A player who is already ending his form isn't made to do so twice.
    const bool mustChangeBack =
        player->GetStatus(Status::Transformed) && !player->GetStatus(Status::SubCombatEnding);
    if (mustChangeBack)
        player->ClearAllEffects();
    if (!FightsElsewhere(*player))
        App().DeactivateCombatGUI();
    CScriptEvent event(ScriptEventType::SubCombatEnded);
    // FinishFight posts an event of the same type. This number tells the delayed end apart from
    // the one that reports a finished fight.
    event.SetInteger(0, EndWasPutOff);
    AIMaster().SignalEvent(GetTriggerId(), GetTriggerId(), std::move(event),
                           mustChangeBack ? EndDelayWhileTransformed : EndDelayWhileChanging);
}

void CCombatAreaInfo::OnDelayedEnd() {
    // A new fight may have started during the wait, and the old end must not break it off.
    if (!m_bSubCombatRunning)
        RunEndOfFight();
}

void CCombatAreaInfo::RunEndOfFight() {
    if (!HasScript(ScriptSlot::OnSubCombatEnd))
        return FinishFight();
    // The script's scene plays with the fighters held still. FinishFight then comes from
    // StopSubCombat.
    EnableFighters(false);
    m_trigger.RunScript(ScriptSlot::OnSubCombatEnd);
}

void CCombatAreaInfo::FinishFight() {
    // The staged moves of all fighters go first: as one of them left, the next would begin his.
    Combat().m_pCutsceneMoveSystem->RemoveMovesOf(m_participants);
    // Whoever also fights in another area stays in combat mode.
    for (CCreature* creature : GetCreatures())
        LeaveCombatMode(*creature);
    SetExitable(true);
    m_trigger.PostScriptEvent(ScriptEventType::SubCombatEnded, GetTriggerId());
}

void CCombatAreaInfo::StopSubCombat() {
    // The running flag tells which of the two scenes is over: set means the start, cleared means
    // the end. The fighters were held still only if that script exists, so only then are they let
    // go.
    if (HasScript(m_bSubCombatRunning ? ScriptSlot::OnSubCombatStart : ScriptSlot::OnSubCombatEnd))
        EnableFighters(true);
    if (m_bSubCombatRunning)
        return CalculateCombatAreaRewards();
    CCutsceneMoveSystem& moves = *Combat().m_pCutsceneMoveSystem;
    // Goes backwards, since each removal shortens the list and would shift the moves still to
    // come.
    for (int index = moves.GetCount() - 1; index >= 0; --index)
        moves.RemoveCutsceneMove(index, true, false);
    FinishFight();
}

void CCombatAreaInfo::CalculateCombatAreaRewards() {
    // Unless a weight was set by hand, it is the number of the player's foes in the list: three
    // foes and one henchman give 3. The dead still count while they are listed.
    if (!m_cRandomRewards.m_bWeightOverride)
        m_cRandomRewards.m_nWeight = static_cast<int>(std::ranges::count_if(
            GetCreatures(), [](const CCreature* creature) { return IsPlayersFoe(*creature); }));
    m_cRandomRewards.Load(&m_trigger);
}

std::vector<CCombatAreaInfo*> AllCombatAreas() {
    std::vector<CCombatAreaInfo*> areas;
    // Most of the work is left to the null check, as a trigger need not have a combat area.
    for (CGameObject* trigger : Objects().GetAll(ObjectType::Trigger))
        if (CCombatAreaInfo* area = trigger->AsCTrigger()->GetCombatAreaInfo())
            areas.push_back(area);
    return areas;
}

void ReconsiderFights(CObjectId participant) {
    // An invalid id stands for everybody, so that every area is looked at again. Otherwise only
    // those in which the participant is listed are.
    for (CCombatAreaInfo* area : AllCombatAreas())
        if (!participant.IsValid() || area->IsParticipant(participant))
            area->Reconsider();
}
