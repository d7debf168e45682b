// The queue of actions, and which handler runs which of them.

#include "core/base/CExoDebug.h"
#include "game/ai/CGameObject_AI.h"
#include "game/player/CPlayerCreature.h"

#include <algorithm>

namespace {

// Ties an action to the creature method that runs it. RunCreatureAction searches the table; an
// action with its own case in RunAction doesn't get that far.
struct CreatureHandler {
    ActionId action;
    ActionResult (CCreature::*run)(CAIActionNode&);
};

constexpr CreatureHandler CreatureHandlers[] = {
    {ActionId::JumpToPoint, &CCreature::AIActionJumpToPoint},
    {ActionId::CheckMoveAwayFromObject, &CCreature::AIActionCheckMoveAwayFromObject},
    {ActionId::MoveToPoint, &CCreature::AIActionMoveToPoint},
    {ActionId::CheckMoveToObjectRadius, &CCreature::AIActionCheckMoveToObjectRadius},
    {ActionId::SetFacing, &CCreature::AIActionSetFacing},
    {ActionId::CheckMoveAwayFromLocation, &CCreature::AIActionCheckMoveAwayFromLocation},
    {ActionId::RandomWalk, &CCreature::AIActionRandomWalk},
    {ActionId::JumpToObject, &CCreature::AIActionJumpToObject},
    {ActionId::ChangeFacingPoint, &CCreature::AIActionChangeFacingPoint},
    {ActionId::CastSpell, &CCreature::AIActionCastSpell},
    {ActionId::FollowCreature, &CCreature::AIActionFollowCreature},
    {ActionId::CheckFollowCreature, &CCreature::AIActionCheckFollowCreature},
    {ActionId::PushbackToPoint, &CCreature::AIActionPushbackToPoint},
};

// The stick steers the player only while this action runs. Letting go of the stick clears it.
int Drive(CPlayerCreature* player) {
    if (!player)
        return ACTION_FAILED;
    player->m_nScriptedMove = ScriptedMove::Running;
    return ACTION_IN_PROGRESS;
}

} // namespace

void CGameObject_AI::AddAction(CAIActionNode node) {
    // A refused node is dropped without a word to the caller.
    if (Admit(node))
        m_lstActions.push_back(std::move(node));
}

void CGameObject_AI::AddActionToFront(CAIActionNode node) {
    if (Admit(node))
        m_lstActions.push_front(std::move(node));
}

// An order that was given before the object stopped taking any may still add the steps that it needs.
bool CGameObject_AI::Admit(CAIActionNode& node) {
    // DoCommand doesn't count, because it runs a script, and what the script orders is new rather
    // than a step of the action.
    const bool isOwnStep = m_pRunningAction && m_pRunningAction->m_nActionId != ActionId::DoCommand;
    if (!m_bCommandable && !isOwnStep)
        return false;
    // A new group is remembered, so that later actions can join it through LastActionGroup. Any
    // other number is kept as given.
    if (node.m_nGroupId == NewActionGroup)
        node.m_nGroupId = m_nLastGroup = NewGroup();
    else if (node.m_nGroupId == LastActionGroup)
        node.m_nGroupId = m_nLastGroup;
    return true;
}

// The counter wraps, so a long order may still hold the number that comes next.
uint16_t CGameObject_AI::NewGroup() {
    const auto isTaken = [this](uint16_t group) {
        // The running action isn't in the list and must be looked at on its own.
        return (m_pRunningAction && m_pRunningAction->m_nGroupId == group) ||
               std::ranges::count(m_lstActions, group, &CAIActionNode::m_nGroupId) > 0;
    };
    // Group numbers stay below LastActionGroup, which has a meaning of its own. With 7 next and 7
    // and 8 taken, 9 is given out and 10 comes next. The tries are bounded, so if they run out, a
    // number that is still in use is given again.
    uint16_t group = m_nNextGroup % LastActionGroup;
    for (int tries = 1; tries < LastActionGroup && isTaken(group); ++tries)
        group = (group + 1) % LastActionGroup;
    m_nNextGroup = (group + 1) % LastActionGroup;
    return group;
}

bool CGameObject_AI::CancelAction(uint16_t group) {
    // The running node isn't in the queue, so it is marked, and RunActions drops it when its
    // handler returns. `|=` keeps an earlier cancellation.
    m_bRunningActionCancelled |= m_pRunningAction && m_pRunningAction->m_nGroupId == group;
    return m_lstActions.remove_if([group](const CAIActionNode& node) { return node.m_nGroupId == group; }) > 0;
}

void CGameObject_AI::ClearAllActions() {
    // With nothing running this has no effect, since RunActions resets the flag before the next
    // action.
    m_bRunningActionCancelled = true;
    m_lstActions.clear();
    // He stands until the stick has been let go.
    CPlayerCreature* player = m_pObject ? m_pObject->AsCPlayerCreature() : nullptr;
    if (player && player->m_nScriptedMove == ScriptedMove::Running)
        player->m_nScriptedMove = ScriptedMove::Cleared;
}

ActionId CGameObject_AI::GetCurrentActionId() const {
    if (m_pRunningAction)
        return m_pRunningAction->m_nActionId;
    return m_lstActions.empty() ? ActionId::None : m_lstActions.front().m_nActionId;
}

ActionId CGameObject_AI::GetCurrentOrderId() const {
    ActionId last = ActionId::None;
    // Approach puts a walk before the action in the same group, so the last one is what was
    // ordered: a walk and OpenDoor in group 4, then a Wait in group 5, give OpenDoor.
    for (const CAIActionNode& node : m_lstActions) {
        if (node.m_nGroupId != m_lstActions.front().m_nGroupId)
            break;
        last = node.m_nActionId;
    }
    return last;
}

void CGameObject_AI::RunActions() {
    // If a handler leads back here, no second action starts inside the first.
    if (m_pRunningAction || m_lstActions.empty())
        return;
    std::list<CAIActionNode> running;
    // Splicing moves the node without copying it, so its address holds, and a script that clears
    // the queue can't destroy the action that is running.
    running.splice(running.begin(), m_lstActions, m_lstActions.begin());
    m_pRunningAction = &running.front();
    m_bRunningActionCancelled = false;
    const int result = RunAction(running.front());
    m_pRunningAction = nullptr;
    // Finished and failed actions both end with the local list; a failure doesn't cancel the rest
    // of the group. An unfinished one goes ahead of anything that its handler put at the front.
    if (result == ACTION_IN_PROGRESS && !m_bRunningActionCancelled)
        m_lstActions.splice(m_lstActions.begin(), running);
}

int CGameObject_AI::RunAction(CAIActionNode& node) {
    switch (node.m_nActionId) {
    case ActionId::PlayAnimation: return AIActionPlayAnimation(node);
    case ActionId::OpenDoor: return AIActionOpenDoor(node);
    case ActionId::CloseDoor: return AIActionCloseDoor(node);
    case ActionId::PlaySound: return AIActionPlaySound(node);
    case ActionId::StartConversation: return AIActionStartConversation(node);
    case ActionId::Wait: return AIActionWait(node);
    case ActionId::PauseConversation:
    case ActionId::ResumeConversation: return AIActionHoldConversation(node);
    case ActionId::SpeakStrRef: return AIActionSpeakStrRef(node);
    case ActionId::GiveItem: return AIActionGiveItem(node);
    case ActionId::TakeItem: return AIActionTakeItem(node);
    case ActionId::DoCommand: return AIActionDoCommand(node);
    case ActionId::OpenLock: return AIActionOpenLock(node);
    case ActionId::Lock: return AIActionLock(node);
    case ActionId::InteractObject: return AIActionInteractObject(node);
    case ActionId::PlayerDrive: return Drive(m_pObject->AsCPlayerCreature());
    default: return RunCreatureAction(node);
    }
}

int CGameObject_AI::RunCreatureAction(CAIActionNode& node) {
    const auto* handler = std::ranges::find(CreatureHandlers, node.m_nActionId, &CreatureHandler::action);
    // An action without a handler is dropped as complete, while a known one on an object that
    // isn't a creature gives a warning and fails.
    if (handler == std::end(CreatureHandlers))
        return ACTION_COMPLETE;
    if (CCreature* creature = m_pObject->AsCCreature())
        return (creature->*handler->run)(node);
    const CExoString action(static_cast<int>(node.m_nActionId));
    CExoDebug::Warning(__LINE__, __FILE__, ("Only a creature can run the action " + action).CStr());
    return ACTION_FAILED;
}
