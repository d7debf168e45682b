/*
 * Runs scripts by nesting level: RunScript loads the code into the next level, tells the
 * implementer which object is running, executes from offset 0, leaves the level and takes the
 * script's result off the stack. The levels share one ScriptRun, so RunScriptFile puts the base
 * pointer and saved state back after a run, and the stack height and return count too when it
 * failed. m_recursionLevel is -1 while nothing runs and otherwise indexes m_levels.
 */
#include "core/script/CVirtualMachine.h"

#include "core/script/CVirtualMachineCmdImplementer.h"
#include "core/script/ScriptFiles.h"
#include "core/script/ScriptInterpreter.h"

CVirtualMachine::CVirtualMachine()
    : m_run(this)
    , m_cache(std::make_unique<CVirtualMachineCache>()) {}

CVirtualMachine::~CVirtualMachine() = default;

void CVirtualMachine::SetCommandImplementer(CVirtualMachineCmdImplementer* implementer) {
    m_implementer = implementer;
    if (m_implementer)
        m_implementer->InitializeCommands();
}

// --- Levels

int CVirtualMachine::ReadScriptFile(const CExoString* name) {
    // Tests the level about to be entered: with nothing running, -1 + 1 gives index 0.
    if (m_recursionLevel + 1 >= ScriptRun::MaximumLevels)
        return ScriptError::TooManyLevels;
    CVirtualMachineScript& script = m_levels[m_recursionLevel + 1].script;
    script.Clear();
    script.m_name = name ? *name : CExoString();
    // The level goes up only once the code has been read, so after a failure the caller is still
    // the current script and RunScript must not call LeaveLevel.
    const int error = m_cache->ReadCode(script.m_name, script.m_code);
    if (error == ScriptError::None)
        m_recursionLevel++;
    return error;
}

int CVirtualMachine::DeleteScript(CVirtualMachineScript* script) {
    script->Clear();
    return 1;
}

void CVirtualMachine::SetRunningObject(uint32_t objectId, int objectValid) {
    Level& level = m_levels[m_recursionLevel];
    level.objectId = objectId;
    level.objectValid = objectValid;
    TellRunningObject();
}

// Leaves the current nesting level, and makes the outer script's object the running one again.
void CVirtualMachine::LeaveLevel() {
    DeleteScript(&CurrentScript());
    m_recursionLevel--;
    TellRunningObject();
}

void CVirtualMachine::TellRunningObject() {
    // After the outermost script has left, the level is -1 and there is no entry to read.
    if (!m_implementer || m_recursionLevel < 0)
        return;
    m_implementer->m_bRunningObjectValid = m_levels[m_recursionLevel].objectValid;
    m_implementer->m_oidRunningObject = m_levels[m_recursionLevel].objectId;
}

uint32_t CVirtualMachine::GetRunningObject() const {
    const Level& level = m_levels[m_recursionLevel];
    return level.objectValid == 1 ? level.objectId : CVirtualMachineStack::NoObject;
}

// --- Running

int CVirtualMachine::RunScript(CExoString* name, uint32_t objectId, int objectValid) {
    // Only an outermost run starts afresh. A nested one must keep its caller's values and return
    // places, and goes on counting instructions where the caller stands.
    if (m_recursionLevel < 0) {
        m_run.stack.Empty();
        m_run.instructionCounter = 0;
        m_run.returnCount = 0;
    }
    if (ReadScriptFile(name) != ScriptError::None)
        return 0;
    if (m_implementer) {
        CExoString running = CurrentScript().m_name;
        m_implementer->RunScriptCallback(running);
    }
    SetRunningObject(objectId, objectValid);
    // Taken before the run, to tell the script's result from the caller's values: 5 before and 6
    // after means that one value was left.
    const int height = m_run.stack.GetStackPointer();
    const int error = RunScriptFile(0);
    LeaveLevel();
    // After an error TakeReturnValue is skipped, as RunScriptFile has already restored the height.
    const int result = error == ScriptError::None && TakeReturnValue(height);
    if (m_recursionLevel < 0)
        m_run.stack.Empty();
    return result;
}

// A script leaves one value or none. False when it left the stack at any other height.
bool CVirtualMachine::TakeReturnValue(int startHeight) {
    const int left = m_run.stack.GetStackPointer() - startHeight;
    int32_t value;
    // A single value that is no integer still counts as success. RestoreHeight drops it, and
    // m_returnValueType stays at the 0 that RunScriptFile set.
    if (left == 1 && m_run.stack.PopInteger(value)) {
        m_returnValueType = ScriptType::Integer;
        m_returnValue = value;
    }
    m_run.stack.RestoreHeight(startHeight);
    return left == 0 || left == 1;
}

int CVirtualMachine::GetRunScriptReturnValue(int* type, void** value) {
    if (m_returnValueType != ScriptType::Integer)
        return 0;
    *type = m_returnValueType;
    *value = reinterpret_cast<void*>(static_cast<intptr_t>(m_returnValue));
    return 1;
}

int CVirtualMachine::RunScriptFile(int startOffset) {
    const int height = m_run.stack.GetStackPointer(), base = m_run.stack.GetBasePointer();
    const int returnCount = m_run.returnCount;
    const ScriptRun::SavedState state = m_run.savedState;

    m_run.returns[m_run.returnCount++] = ScriptRun::End;
    CVirtualMachineScript& script = CurrentScript();
    int place = startOffset;
    const int error = ExecuteCode(&place, nullptr);
    // The scripts that this one ran may have left values of their own.
    m_returnValueType = 0;
    m_returnValue = 0;
    // A run that ended properly has used up the End pushed above, so the return count is back at
    // its value on entry.
    if (error != ScriptError::None || m_run.returnCount != returnCount) {
        if (m_implementer) {
            CExoString name = script.m_name;
            // Errors are negative inside the machine and positive for the implementer: -105 is
            // reported as 105.
            m_implementer->ReportError(name, -error);
        }
        m_run.stack.RestoreHeight(height);
        m_run.returnCount = returnCount;
    }
    // Restores the caller's base pointer and saved state, which it may still need.
    m_run.stack.SetBasePointer(base);
    m_run.savedState = state;
    return error;
}

int CVirtualMachine::ExecuteCode(int* instructionPointer, CVirtualMachineDebuggingContext* context) {
    return ScriptInterpreter(*this, *CurrentScript().m_code).Execute(*instructionPointer, context);
}
