/*
 * Captures a running script as a situation, resumes it, and moves it to and from a saved game.
 * StackPopCommand_Internal copies the part of the running stack that m_run.savedState names, along
 * with the resume address. RunScriptSituation sets the current run aside, copies the captured
 * cells into a fresh one, lets SetUpScriptSituation make the script the current one, runs it and
 * puts the old run back. Saving stores the byte code beside the stack, so that a loaded situation
 * can bring its own code.
 */
#include "core/script/CVirtualMachine.h"

#include "core/base/CExoDebug.h"
#include "core/formats/CResGFF.h"
#include "core/script/ScriptCode.h"
#include "core/script/ScriptFiles.h"

#include <utility>

int CVirtualMachine::StackPopCommand_Internal(CVirtualMachineScript** situation) {
    const CVirtualMachineScript& script = CurrentScript();
    auto captured = std::make_unique<CVirtualMachineScript>();
    if (script.m_codeTravels)
        captured->m_code = script.m_code;
    captured->m_codeTravels = script.m_codeTravels;
    captured->m_name = script.m_name;
    captured->m_instructionPointer = m_run.savedState.resumeAddress;
    // The height of the whole running stack, which can exceed that of the copy: of 10 cells,
    // perhaps 3 are captured.
    captured->m_stackSize = m_run.stack.GetStackPointer();
    // The copy needs the machine, or structure cells would be left out.
    captured->m_stack = std::make_unique<CVirtualMachineStack>(this);
    captured->m_stack->CopyFromStack(&m_run.stack, m_run.savedState.locals, m_run.savedState.globals);
    *situation = captured.release();
    return 1;
}

// Takes ownership: the situation is freed whether it runs or fails, so the caller must not use it
// again.
int CVirtualMachine::RunScriptSituation(CVirtualMachineScript* situation, uint32_t objectId,
                                        int objectValid) {
    if (!situation)
        return 0;
    const std::unique_ptr<CVirtualMachineScript> owned(situation);
    // A script that is already running gets its stack, return addresses and instruction count back
    // afterwards.
    ScriptRun outer = std::exchange(m_run, ScriptRun(this));
    if (situation->m_stack)
        m_run.stack.CopyFromStack(situation->m_stack.get(), 0, 0);
    situation->m_stack.reset();

    int error = SetUpScriptSituation(situation);
    // LeaveLevel is skipped after a failed setup, so the setup must not raise the level when it
    // refuses.
    if (error == ScriptError::None) {
        SetRunningObject(objectId, objectValid);
        error = RunScriptFile(CurrentScript().m_instructionPointer);
        LeaveLevel();
    }
    m_run = std::move(outer);
    return error == ScriptError::None;
}

int CVirtualMachine::SetUpScriptSituation(CVirtualMachineScript* situation) {
    if (!situation->m_code) {
        if (const int error = ReadScriptFile(&situation->m_name); error != ScriptError::None)
            return error;
        // The code joins the situation because the whole record, with its name and resume address,
        // replaces the current script below.
        situation->m_code = std::move(CurrentScript().m_code);
        situation->m_codeTravels = 0;
    } else if (m_recursionLevel + 1 < ScriptRun::MaximumLevels) {
        // ReadScriptFile isn't called on this path, so the level is raised here. Otherwise the
        // assignment below would overwrite the outer script.
        m_recursionLevel++;
    } else {
        return ScriptError::TooManyLevels;
    }
    CurrentScript() = std::exchange(*situation, {});
    return ScriptError::None;
}

// The cast gives delete the real type, so the captured stack and the code are released.
void CVirtualMachine::DeleteScriptSituation(void* situation) {
    delete static_cast<CVirtualMachineScript*>(situation);
}

// --- As fields of a struct in a saved game. Those that are 0 or empty aren't written: they read as that.

int CVirtualMachine::SaveScriptSituation_Internal(CVirtualMachineScript* situation, CResGFF* file,
                                                  CResStruct* owner) {
    auto code = situation->m_code;
    // A situation captured without its code gets it by name. If that fails, it is saved without
    // code, and RunScriptSituation has to find the script by name after loading.
    if (!code && m_cache->ReadCode(situation->m_name, code) != ScriptError::None) {
        CExoString message;
        message.Format("The script \"%s\" could not be saved.", situation->m_name.CStr());
        CExoDebug::Assert(__LINE__, __FILE__, message.CStr());
    }
    const auto bytes = code ? code->GetBytes() : std::span<const char>();
    const int codeSize = static_cast<int>(bytes.size());
    const auto writeInteger = [&](int value, const char* label) {
        if (value != 0)
            file->WriteFieldINT(owner, value, label);
    };
    writeInteger(codeSize, "CodeSize");
    if (codeSize != 0)
        file->WriteFieldVOID(owner, bytes.data(), codeSize, "Code");
    writeInteger(situation->m_instructionPointer, "InstructionPtr");
    writeInteger(situation->m_secondaryPointer, "SecondaryPtr");
    if (!situation->m_name.IsEmpty())
        file->WriteFieldCExoString(owner, situation->m_name, "Name");
    writeInteger(situation->m_stackSize, "StackSize");
    CResStruct stack;
    file->AddStructToStruct(&stack, owner, "Stack", 0);
    return situation->m_stack ? situation->m_stack->SaveStack(file, &stack) : 1;
}

int CVirtualMachine::LoadScriptSituation_Internal(CVirtualMachineScript** situation, CResGFF* file,
                                                  CResStruct* owner) {
    *situation = nullptr;
    int found;
    auto loaded = std::make_unique<CVirtualMachineScript>();
    const int codeSize = file->ReadFieldINT(owner, "CodeSize", found, 0);
    // A negative size is refused before the cast. The match keeps the buffer below as large as the
    // stored field.
    if (codeSize < 0 || static_cast<uint32_t>(codeSize) != file->GetFieldVOIDSize(owner, "Code"))
        return 0;
    if (codeSize > 0) {
        std::vector<char> bytes(codeSize);
        file->ReadFieldVOID(owner, bytes.data(), codeSize, "Code", found, nullptr);
        loaded->m_code = std::make_shared<ScriptCode>(bytes);
    }
    loaded->m_codeTravels = 1;
    loaded->m_instructionPointer = file->ReadFieldINT(owner, "InstructionPtr", found, 0);
    loaded->m_secondaryPointer = file->ReadFieldINT(owner, "SecondaryPtr", found, 0);
    loaded->m_name = file->ReadFieldCExoString(owner, "Name", found, CExoString());
    loaded->m_stackSize = file->ReadFieldINT(owner, "StackSize", found, 0);
    CResStruct stack;
    file->GetStructFromStruct(&stack, owner, "Stack");
    loaded->m_stack = std::make_unique<CVirtualMachineStack>(this);
    if (!loaded->m_stack->LoadStack(file, &stack))
        return 0;
    *situation = loaded.release();
    return 1;
}
