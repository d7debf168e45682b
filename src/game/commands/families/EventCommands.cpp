// Work that runs later or elsewhere, and events.

#include "core/script/CVirtualMachine.h"
#include "game/Game.h"
#include "game/ai/CAIMaster.h"
#include "game/ai/CGameObject_AI.h"
#include "game/app/CWorldTimer.h"
#include "game/commands/CScriptEvent.h"
#include "game/commands/families/Families.h"
#include "game/world/things/CArtPlaceable.h"
#include "game/world/triggers/CTrigger.h"

namespace {

// The AI master refuses a delay of a day or more, and a negative one looks like that to it.
void ExecuteCommandDelayCommand(CommandCall& call, float seconds, Situation work) {
    // 1.5 seconds become 1500. A delay of -1 second becomes -1000 and, as an unsigned number,
    // 4294966296, far above the 86400000 milliseconds of a day.
    const auto milliseconds = static_cast<uint32_t>(FloatToInt(seconds * CWorldTimer::MILLISECONDS_IN_SECOND));
    // The script's object is both sender and receiver, so without one there is nobody to run the
    // work and it is dropped.
    if (call.Self())
        AIMaster().AddEventDeltaTime(0, milliseconds, call.SelfId(), call.SelfId(), EVENT_TIMED_EVENT,
                                     CAIVariantData(std::move(work)));
}

// The same event as for a delay, but with no delay and the target as receiver. The work goes
// through the AI master and isn't run here.
void ExecuteCommandAssignCommand(CommandCall& call, CGameObject* target, Situation work) {
    if (target)
        AIMaster().AddEventDeltaTime(0, 0, call.SelfId(), target->GetId(), EVENT_TIMED_EVENT,
                                     CAIVariantData(std::move(work)));
}

// The work waits among the object's actions, in a group of its own, and not among the timed
// events.
void ExecuteCommandActionDoCommand(CommandCall& call, Situation work) {
    if (CGameObject_AI* ai = call.CommandableAI())
        ai->AddAction(ActionId::DoCommand, NewActionGroup, std::move(work));
}

void ExecuteCommandClearDelayCommands(CObjectId target) {
    AIMaster().ClearTimedEvents(target);
}

void ExecuteCommandExecuteScript(CommandCall& call, CObjectId target, CExoString script) {
    // A script without an object of its own can't hand one on: the target is replaced by an unset
    // id, and the last flag tells RunScript() so.
    Scripts().RunScript(&script, call.HasSelf() ? target : CObjectId(), call.HasSelf());
}

// Only makes the event. Nothing happens until the script passes it to ExecuteCommandSignalEvent().
CScriptEvent ExecuteCommandEventUserDefined(int32_t number) {
    CScriptEvent event(ScriptEventType::UserDefined);
    event.SetInteger(0, number);
    return event;
}

CScriptEvent ExecuteCommandEventConversation() {
    return CScriptEvent(ScriptEventType::Conversation);
}

// Integers and objects have separate slots, so the spell and the caster can both be number 0. A
// flag that is left out counts as 1.
CScriptEvent ExecuteCommandEventSpellCastAt(CObjectId caster, int32_t spell, std::optional<int32_t> flag) {
    CScriptEvent event(ScriptEventType::SpellCastAt);
    event.SetInteger(0, spell);
    event.SetInteger(1, flag.value_or(1));
    event.SetObjectID(0, caster);
    return event;
}

void ExecuteCommandSignalEvent(CommandCall& call, CGameObject* target, CScriptEvent event) {
    // The sender may be missing, and then the event goes out with an unset id. The target may not.
    if (target)
        AIMaster().SignalEvent(call.Self() ? call.SelfId() : CObjectId(), target->GetId(), std::move(event));
}

int32_t ExecuteCommandGetUserDefinedEventNumber(CommandCall& call) {
    const CGameObject_AI* ai = call.SelfAI();
    // -1 means that the script's object has no AI.
    return ai ? ai->m_nUserDefinedEventNumber : -1;
}

void ExecuteCommandSetUserDefinedEventNumber(CGameObject_AI* target, int32_t number) {
    if (target)
        target->m_nUserDefinedEventNumber = number;
}

void ExecuteCommandSignalWait(CGameObject_AI* target, int32_t count) {
    // The count stops at 0: 3 less 5 gives 0, and 3 less 1 gives 2. A negative count raises it.
    // The subtraction is done in double because it could overflow an int, as with 1 less
    // -2147483648.
    if (target)
        target->m_nWaitSignalCount = std::max(FloatToInt(static_cast<double>(target->m_nWaitSignalCount) - count), 0);
}

CObjectId ExecuteCommandGetEnteringObject(CommandCall& call) {
    CGameObject* self = call.Self();
    // Triggers and placeables each keep their own record of who enters. Any other object, or none,
    // gives an unset id.
    if (self && self->AsCTrigger())
        return self->AsCTrigger()->m_oidLastEntered;
    return self && self->AsCArtPlaceable() ? self->AsCArtPlaceable()->m_oidEntering : CObjectId();
}

// Only triggers answer here. A placeable gives an unset id, although it has an entering object.
CObjectId ExecuteCommandGetExitingObject(CommandCall& call) {
    CGameObject* self = call.Self();
    return self && self->AsCTrigger() ? self->AsCTrigger()->m_oidLastExited : CObjectId();
}

} // namespace

void AddEventCommands(CommandTable& table) {
    table.Add(7, ExecuteCommandDelayCommand);
    table.Add(6, ExecuteCommandAssignCommand);
    table.Add(294, ExecuteCommandActionDoCommand);
    table.Add(94, ExecuteCommandClearDelayCommands);
    table.Add(8, ExecuteCommandExecuteScript);

    table.Add(132, ExecuteCommandEventUserDefined);
    table.Add(295, ExecuteCommandEventConversation);
    table.Add(244, ExecuteCommandEventSpellCastAt);
    table.Add(131, ExecuteCommandSignalEvent);
    table.Add(247, ExecuteCommandGetUserDefinedEventNumber);
    table.Add(212, ExecuteCommandSetUserDefinedEventNumber);
    table.Add(110, ExecuteCommandSignalWait);
    table.Add(25, ExecuteCommandGetEnteringObject);
    table.Add(26, ExecuteCommandGetExitingObject);
}
