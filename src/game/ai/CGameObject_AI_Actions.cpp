// The actions that any object can run. ActionId.h lists their parameters.

#include "core/script/CVirtualMachine.h"
#include "engine/animation/AnimRun.h"
#include "game/Game.h"
#include "game/ai/CAIMaster.h"
#include "game/ai/CGameObject_AI.h"
#include "game/animation/CAnimBase.h"
#include "game/animation/CAnimation.h"
#include "game/app/CWorldTimer.h"
#include "game/commands/CScriptEvent.h"
#include "game/creatures/CCreature.h"
#include "game/world/CFSM.h"
#include "game/world/CRules.h"
#include "game/world/things/CArtPlaceable.h"
#include "sound/CExoSound.h"

namespace {

namespace AnimationParameter {
// The order must match the values given to AddAction. AIActionOpenDoor, for one, passes the id,
// speed 1, 0 seconds and first frame 1, and leaves out the last two, so the blend time falls back
// to -1.
enum { Id, Speed, Seconds, FirstFrame, Blend, Flags };
}

CArtPlaceable* FindPlaceable(CObjectId id) {
    CGameObject* object = FindObject(id);
    return object ? object->AsCArtPlaceable() : nullptr;
}

// The parameter holds the seconds that are left, so that a saved action goes on where it was.
int CountDown(CAIActionNode& node, int parameter, float elapsed) {
    // With 2 seconds left and 0.5 elapsed, 1.5 is stored and the action goes on. An elapsed time
    // of 0 just tests the value, so a duration of 0 or less completes at once.
    const float left = node.GetFloat(parameter) - elapsed;
    node.SetFloat(parameter, left);
    return left > 0 ? ACTION_IN_PROGRESS : ACTION_COMPLETE;
}

int MoveItem(const CExoString& name, CGameObject* giver, CGameObject* taker) {
    CGameObject_Inventory* from = giver ? giver->GetCGameObject_Inventory() : nullptr;
    CGameObject_Inventory* to = taker ? taker->GetCGameObject_Inventory() : nullptr;
    const int item = CGameObject_Inventory::GetItemId(name);
    if (!from || !to || item == CGameObject_Inventory::NoItem || from->Count(item) == 0)
        return ACTION_FAILED;
    from->MoveItemTo(to, item, 1);
    return ACTION_COMPLETE;
}

} // namespace

int CGameObject_AI::AIActionPlayAnimation(CAIActionNode& node) {
    using namespace AnimationParameter;
    if (m_pObject->GetDead())
        return ACTION_FAILED;
    // Set only until the first turn. Clearing it keeps a saved and loaded action from starting the
    // animation again; from then on Seconds holds the time left.
    if (node.GetInteger(FirstFrame)) {
        node.SetInteger(FirstFrame, 0);
        node.SetFloat(Seconds, StartAnimation(node));
        // A start that failed gives 0, and a loop that is to outlast the action gives a negative
        // time; both complete here, before the return to the pause below.
        return CountDown(node, Seconds, 0);
    }
    CCreature* creature = m_pObject->AsCCreature();
    const float pace = creature ? creature->m_fTimeFactor : 1;
    // A creature with a time factor of 0.5 takes 4 seconds to get through 2.
    const int result = CountDown(node, Seconds, WorldTimer().GetElapsedSeconds() * pace);
    // Any other animation returns to the pause by itself.
    if (result == ACTION_COMPLETE && creature && !creature->HasFlag(GameObjectFlag::AnimationHold) &&
        g_pRules->m_animations.GetLooping(AnimationIdOf(node.GetInteger(Id)), creature))
        creature->SetPauseAnimation();
    return result;
}

// Gives the seconds for which the action lasts. With a negative duration the animation outlasts it.
float CGameObject_AI::StartAnimation(const CAIActionNode& node) {
    using namespace AnimationParameter;
    constexpr float TablesBlend = -1;
    const AnimationId id = AnimationIdOf(node.GetInteger(Id));
    const float speed = node.GetFloat(Speed, 1);
    const float seconds = node.GetFloat(Seconds);
    const int flags = node.GetInteger(Flags) | AnimFlag::GameMark;
    CAnimBase* body = m_pObject->GetAnimBase();
    if (!body || id == AnimationId::None || !std::isfinite(speed))
        return 0;

    CCreature* creature = m_pObject->AsCCreature();
    const bool loops = g_pRules->m_animations.GetLooping(id, creature);
    // Lifted before the attempt, so an animation that can't start leaves no hold of an earlier one
    // behind.
    m_pObject->SetFlag(GameObjectFlag::AnimationHold, false);
    CAnimation pattern(id, m_pObject->GetId());
    pattern.m_fBlendTime = node.GetFloat(Blend, TablesBlend);
    const bool plays = creature ? creature->SetAnimation(id, speed, flags, 0, &pattern)
                                : body->SetAnimation(id, speed, loops ? flags : flags | AnimFlag::PlayOnce);
    if (!plays)
        return 0;
    m_pObject->SetFlag(GameObjectFlag::AnimationHold, seconds < 0);
    // A loop lasts as long as it was asked to. A loop of 0 seconds, or an animation that doesn't
    // loop, lasts for one pass instead: 2000 milliseconds at speed 2 or -2 give 1 second.
    if (loops && seconds != 0)
        return seconds;
    const float length = body->GetAnimationLength(id) / CWorldTimer::MILLISECONDS_IN_SECOND;
    return speed != 0 ? length / std::abs(speed) : 0;
}

int CGameObject_AI::AIActionWait(CAIActionNode& node) {
    enum { Seconds, Signals };
    constexpr int32_t Started = 0;
    const int32_t signals = node.GetInteger(Signals, Started);
    // The first turn moves the signal count from the node to the object and leaves 0 as the mark
    // that the wait has begun. A wait of 2 seconds for 3 signals then goes on until the time is
    // over or the object's count is 0.
    if (signals != Started) {
        m_nWaitSignalCount = signals;
        node.SetInteger(Signals, Started);
        return CountDown(node, Seconds, 0);
    }
    // A wait given without a signal count must not end just because the object's count is 0.
    if (node.GetParameterCount() > Signals && m_nWaitSignalCount == 0)
        return ACTION_COMPLETE;
    return CountDown(node, Seconds, WorldTimer().GetElapsedSeconds());
}

int CGameObject_AI::AIActionDoCommand(CAIActionNode& node) {
    // The situation leaves the node for good, so the command can run once; if the checks below
    // fail, it is freed on return.
    std::unique_ptr<CVirtualMachineScript> situation = node.ReleaseSituation(0);
    if (!situation || m_pObject->GetDead())
        return ACTION_FAILED;
    Scripts().RunScriptSituation(situation.release(), m_pObject->GetId(), 1);
    return ACTION_COMPLETE;
}

int CGameObject_AI::AIActionPlaySound(CAIActionNode& node) {
    enum { Cue, Place };
    const CExoString cue = node.GetString(Cue);
    if (!g_pExoSound)
        return ACTION_FAILED;
    // The type of the parameter chooses the sound: none plays it without a place, a number begins
    // a position, and anything else is taken as the object that it comes from.
    if (node.GetType(Place) == CAIActionNode::ParameterType::None) {
        g_pExoSound->Play2DOneShotCue(cue);
    } else if (node.GetType(Place) == CAIActionNode::ParameterType::Float) {
        g_pExoSound->Play3DOneShotCue(cue, node.GetVector(Place));
    } else {
        CGameObject* source = FindObject(node.GetObjectID(Place));
        if (!source || !source->GetCGameObject_SoundSource())
            return ACTION_FAILED;
        source->SoundSource_PlayOneShotCue(cue);
    }
    return ACTION_COMPLETE;
}

// A creature that is out of reach walks first, and then tries the action again. The player only does so in cut-scenes.
std::optional<int> CGameObject_AI::Approach(CAIActionNode& node, CObjectId target, float range,
                                            bool testSight) {
    constexpr int MostApproaches = 5;
    CCreature* creature = m_pObject->AsCCreature();
    if (!creature || creature->GetIsInUseRange(target, range, !testSight))
        return std::nullopt;
    Vector point;
    float distance = 0;
    // The count travels with the node through the queue. Starting from 0, five walks are allowed
    // and the sixth try fails, so a target that can't be reached doesn't keep the creature walking
    // forever.
    if (!creature->TakesMoveOrders() || ++node.m_nApproaches > MostApproaches ||
        !creature->GetUseRange(target, point, distance))
        return ACTION_FAILED;

    // Read before the node is moved away. The walk is pushed last and so runs first, and as it
    // shares the group, CancelAction removes both.
    const uint16_t group = node.m_nGroupId;
    const MoveMode gait = creature->IsPlayer() ? MoveMode::Run : MoveMode::Walk;
    AddActionToFront(std::move(node));
    creature->AddMoveToPointActionToFront(group, point, target, gait, distance);
    // The action already waits in the queue again. ACTION_IN_PROGRESS would make RunActions put
    // the emptied node back as well. Callers must not use the node after this.
    return ACTION_COMPLETE;
}

int CGameObject_AI::AIActionOpenDoor(CAIActionNode& node) {
    enum { Door, ReachFirst };
    CArtPlaceable* door = FindPlaceable(node.GetObjectID(Door));
    if (!door || m_pObject->GetDead())
        return ACTION_FAILED;
    if (const auto result = Approach(node, door->GetId()))
        return *result;
    // The mark is cleared before the door action is queued again behind the animation; otherwise
    // the creature would reach for the door over and over.
    if (node.GetInteger(ReachFirst) == 1 && m_pObject->AsCCreature()) {
        const uint16_t group = node.m_nGroupId;
        node.SetInteger(ReachFirst, 0);
        AddActionToFront(std::move(node));
        AddActionToFront(ActionId::PlayAnimation, group, RowOf(AnimationId::Use), 1.0f, 0.0f, 1);
        return ACTION_COMPLETE;
    }
    if (door->m_nLocked) {
        door->PostScriptEvent(ScriptEventType::LockedDoorUsed, m_pObject->GetId());
        return ACTION_FAILED;
    }
    return door->Use(DoorAction::Open, m_pObject->GetId()) ? ACTION_COMPLETE : ACTION_FAILED;
}

int CGameObject_AI::AIActionCloseDoor(CAIActionNode& node) {
    CArtPlaceable* door = FindPlaceable(node.GetObjectID(0));
    if (!door || m_pObject->GetDead())
        return ACTION_FAILED;
    if (const auto result = Approach(node, door->GetId()))
        return *result;
    return door->Use(DoorAction::Close, m_pObject->GetId()) ? ACTION_COMPLETE : ACTION_FAILED;
}

// A lock that has a key needs it.
int CGameObject_AI::ChangeLock(CAIActionNode& node, bool locked) {
    CArtPlaceable* placeable = FindPlaceable(node.GetObjectID(0));
    if (!placeable || m_pObject->GetDead())
        return ACTION_FAILED;
    if (const auto result = Approach(node, placeable->GetId()))
        return *result;
    if (placeable->m_nKeyName != CGameObject_Inventory::NoItem && !placeable->HasKey(m_pObject))
        return ACTION_FAILED;
    placeable->m_nLocked = locked;
    // Posted even when the lock already was in this state.
    placeable->PostScriptEvent(locked ? ScriptEventType::Locked : ScriptEventType::Unlocked,
                               m_pObject->GetId());
    return ACTION_COMPLETE;
}

int CGameObject_AI::AIActionInteractObject(CAIActionNode& node) {
    const CObjectId target = node.GetObjectID(0);
    if (!FindObject(target) || m_pObject->GetDead())
        return ACTION_FAILED;
    if (const auto result = Approach(node, target))
        return *result;
    // The target isn't changed here: it is only told of the click, with the clicking object as
    // parameter 0.
    CScriptEvent click(ScriptEventType::Clicked);
    click.SetObjectID(0, m_pObject->GetId());
    AIMaster().SignalEvent(m_pObject->GetId(), target, std::move(click));
    return ACTION_COMPLETE;
}

int CGameObject_AI::AIActionGiveItem(CAIActionNode& node) {
    enum { Item, Taker };
    if (const auto result = Approach(node, node.GetObjectID(Taker)))
        return *result;
    return MoveItem(node.GetString(Item), m_pObject, FindObject(node.GetObjectID(Taker)));
}

int CGameObject_AI::AIActionTakeItem(CAIActionNode& node) {
    enum { Item, Giver };
    return MoveItem(node.GetString(Item), FindObject(node.GetObjectID(Giver)), m_pObject);
}
