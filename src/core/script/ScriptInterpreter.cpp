/*
 * Runs a script by alternating between translated steps and single instructions. Execute lets the
 * steps run first and has Step decode and dispatch what they leave over; under a debugger every
 * instruction goes through Step. The handlers share the stack and the run's return addresses, and
 * report errors as numbers that end the loop. The place is passed by reference, so that jumps,
 * calls and returns work by changing it.
 */
#include "core/script/ScriptInterpreter.h"

#include "core/script/CVirtualMachineCmdImplementer.h"
#include "core/script/CVirtualMachineDebuggingContext.h"

#include <algorithm>
#include <bit>
#include <utility>

int ScriptInterpreter::Execute(int& place, CVirtualMachineDebuggingContext* context) {
    m_debugged = context != nullptr;
    if (context)
        context->Start(place, m_run.returnCount);
    while (place != ScriptRun::End) {
        // Asked before the instruction runs, so the place still points to it when execution is
        // resumed.
        if (context && context->MustStop(place, m_run.returnCount))
            return ScriptError::None;
        // A debugger must be able to stop between any two instructions, which fused steps don't
        // allow.
        const ScriptStep* step = context ? nullptr : m_code.Find(place);
        if (step && step->operation != ScriptOperation::Interpret)
            RunSteps(step, place);
        // Stopped serves just to leave the loop from within a command; the caller sees success.
        if (const int error = Step(place); error != ScriptError::None)
            return error == Stopped ? ScriptError::None : error;
    }
    return ScriptError::None;
}

int ScriptInterpreter::Step(int& place) {
    ScriptInstruction instruction;
    const int error = ReadInstruction(m_code.GetBytes(), place, instruction);
    // The end of the code isn't counted as an instruction. Other decoding errors are, so the limit
    // below is reported before them.
    if (error == ScriptError::EndOfCode)
        return error;
    // Compares the count before it grows, so exactly MaximumInstructions can be counted before the
    // error.
    if (m_run.instructionCounter++ >= ScriptRun::MaximumInstructions)
        return ScriptError::TooManyInstructions;
    return error != ScriptError::None ? error : Dispatch(instruction, place);
}

// Moves on to the next instruction before it runs this one, which may jump elsewhere.
int ScriptInterpreter::Dispatch(const ScriptInstruction& instruction, int& place) {
    // 64 bits keep the sums with offsets from the byte code from overflowing.
    const int64_t top = m_stack.GetStackPointer(), base = m_stack.GetBasePointer();
    const int first = instruction.parameters[0];
    const int types = instruction.qualifier;
    place = instruction.End();
    switch (instruction.opcode) {
    case ScriptOpcode::CopyDownSp:
        return CopyDown(top + instruction.Cells(0), instruction.Cells(1));
    case ScriptOpcode::CopyDownBp:
        return CopyDown(base + instruction.Cells(0), instruction.Cells(1));
    case ScriptOpcode::CopyTopSp:
        return CopyTop(top + instruction.Cells(0), instruction.Cells(1));
    case ScriptOpcode::CopyTopBp:
        return CopyTop(base + instruction.Cells(0), instruction.Cells(1));
    case ScriptOpcode::DecSpInt:
        return AddToInteger(instruction, top + instruction.Cells(0), -1);
    case ScriptOpcode::IncSpInt:
        return AddToInteger(instruction, top + instruction.Cells(0), 1);
    case ScriptOpcode::DecBpInt:
        return AddToInteger(instruction, base + instruction.Cells(0), -1);
    case ScriptOpcode::IncBpInt:
        return AddToInteger(instruction, base + instruction.Cells(0), 1);
    case ScriptOpcode::MoveSp:
        return MoveSp(instruction);
    case ScriptOpcode::DiscardKeep:
        return DiscardKeep(instruction);
    case ScriptOpcode::Reserve:
        return Reserve(types);
    case ScriptOpcode::Const:
        return Constant(instruction);
    case ScriptOpcode::Command:
        return Command(instruction, place);
    case ScriptOpcode::Jump:
        place = instruction.Target();
        return ScriptError::None;
    case ScriptOpcode::Call:
        return Call(instruction.Target(), instruction.End(), place);
    case ScriptOpcode::JumpIfZero:
        return JumpIf(true, instruction.Target(), place);
    case ScriptOpcode::JumpIfNotZero:
        return JumpIf(false, instruction.Target(), place);
    case ScriptOpcode::Return:
        return Return(place);
    case ScriptOpcode::SaveStateAll:
        // The qualifier isn't a type here but the distance from this instruction to the resume
        // address: at place 100, a qualifier of 16 gives 116.
        return SaveState(instruction.place + types, 0, 0);
    case ScriptOpcode::SaveState:
        return SaveState(instruction.place + types, first, instruction.parameters[1]);
    case ScriptOpcode::SaveBp:
        return SaveBase();
    case ScriptOpcode::RestoreBp:
        return RestoreBase();
    case ScriptOpcode::Nop:
        return ScriptError::None;
    case ScriptOpcode::Equal:
        return Equal(instruction, true);
    case ScriptOpcode::NotEqual:
        return Equal(instruction, false);
    // What remains takes its operands from the stack: arithmetic, comparisons, logic and the
    // operators with one operand.
    default:
        return Calculate(instruction.opcode, types);
    }
}

// Copies the topmost cells to a deeper position and leaves the originals in place. With a height
// of 10, two cells and position 5, cell 8 goes to 5 and cell 9 to 6.
int ScriptInterpreter::CopyDown(int64_t position, int cells) {
    const int64_t height = m_stack.GetStackPointer();
    if (position < 0 || position > height)
        return ScriptError::BadStack;
    for (int i = 0; i < cells; ++i) {
        if (!m_stack.AssignLocationToLocation(static_cast<int>(height - cells + i),
                                              static_cast<int>(position + i)))
            return ScriptError::BadStack;
    }
    return ScriptError::None;
}

int ScriptInterpreter::CopyTop(int64_t position, int cells) {
    if (position < 0 || position > m_stack.GetStackPointer())
        return ScriptError::BadStack;
    for (int i = 0; i < cells; ++i) {
        // The stack pointer is read anew for each cell, so that each copy goes on top of the one
        // before.
        if (!m_stack.AssignLocationToLocation(static_cast<int>(position + i), m_stack.GetStackPointer()))
            return ScriptError::BadStack;
    }
    return ScriptError::None;
}

int ScriptInterpreter::AddToInteger(const ScriptInstruction& instruction, int64_t position, int change) {
    // With another qualifier the instruction does nothing and still succeeds.
    if (instruction.qualifier != ScriptType::Integer)
        return ScriptError::None;
    const bool inside = position >= 0 && position < m_stack.GetStackPointer() &&
                        m_stack.AddToInteger(static_cast<int>(position), change);
    return inside ? ScriptError::None : ScriptError::BadStack;
}

int ScriptInterpreter::MoveSp(const ScriptInstruction& instruction) {
    // The parameter is a negative number of bytes, so -8 pops 2 cells. A count that isn't positive
    // or exceeds the stack is ignored without an error.
    const int64_t cells = instruction.PoppedCells();
    if (cells > 0 && cells <= m_stack.GetStackPointer())
        m_stack.SetStackPointer(static_cast<int>(m_stack.GetStackPointer() - cells));
    return ScriptError::None;
}

// Removes a block from the top but keeps a part of it. With a height of 10, 5 cells removed,
// offset 1 and 2 kept, the two cells above the part go first, leaving 8. Cells 6 and 7 then move
// down to 5 and 6, and the stack ends with a height of 7.
int ScriptInterpreter::DiscardKeep(const ScriptInstruction& instruction) {
    const int removed = instruction.Cells(0), offset = instruction.Cells(1), kept = instruction.Cells(2);
    const int above = std::max(removed - offset - kept, 0);
    const int height = m_stack.GetStackPointer() - above;
    if (offset < 0 || kept < 0 || offset + kept > height)
        return ScriptError::BadStack;
    m_stack.SetStackPointer(height);
    // Goes upward because the ranges may overlap: each cell is read before a later copy overwrites
    // it.
    for (int i = height - kept; i < height; ++i) {
        if (!m_stack.AssignLocationToLocation(i, i - offset))
            return ScriptError::BadStack;
    }
    m_stack.SetStackPointer(height - offset);
    return ScriptError::None;
}

int ScriptInterpreter::Reserve(int type) {
    // A structure is pushed without a value to copy, hence the null.
    if (ScriptType::IsStructure(type)) {
        const bool pushed = m_stack.PushStructure(type - ScriptType::Structure, nullptr);
        return pushed ? ScriptError::None : ScriptError::TooDeep;
    }
    if (!ScriptType::IsPlain(type) && type != ScriptType::String)
        return ScriptError::BadQualifier;
    return m_stack.AddToTopOfStack(type) ? ScriptError::None : ScriptError::BadStack;
}

int ScriptInterpreter::Constant(const ScriptInstruction& instruction) {
    const int value = instruction.parameters[0];
    bool pushed = false;
    switch (instruction.qualifier) {
    case ScriptType::Integer:
        pushed = m_stack.PushInteger(value);
        break;
    case ScriptType::Float:
        pushed = m_stack.PushFloat(std::bit_cast<float>(value));
        break;
    case ScriptType::String:
        // The text is a view into the byte code without a terminator, so its length must be passed
        // along.
        pushed = m_stack.PushString(
            CExoString(instruction.text.data(), static_cast<int>(instruction.text.size())));
        break;
    case ScriptType::Object:
        pushed =
            m_stack.PushObject(value == 0 ? m_machine.GetRunningObject() : CVirtualMachineStack::NoObject);
        break;
    }
    return pushed ? ScriptError::None : ScriptError::BadStack;
}

int ScriptInterpreter::Command(const ScriptInstruction& instruction, int& place) {
    CVirtualMachineCmdImplementer* implementer = m_machine.GetCommandImplementer();
    if (!implementer)
        return ScriptError::NoImplementer;
    const int result = implementer->ExecuteCommand(instruction.parameters[0], instruction.parameters[1]);
    // Negative results are errors of the command and end the run unchanged.
    if (result < 0)
        return result;
    // Reading the request also clears it, so that it takes effect just once.
    if (std::exchange(m_machine.m_debuggerRequest, 0) != 1)
        return ScriptError::None;
    // A debugger is already in control, so Execute returns to it. The place is already that of the
    // next instruction.
    if (m_debugged)
        return Stopped;
    // The debugger gets the address of the place and so can change where the run goes on.
    return m_machine.Debugger(&place);
}

int ScriptInterpreter::Call(int target, int returnAddress, int& place) {
    // Checked before the write, which would otherwise run past the array of return addresses.
    if (m_run.returnCount >= ScriptRun::MaximumCalls)
        return ScriptError::TooDeep;
    m_run.returns[m_run.returnCount++] = returnAddress;
    place = target;
    return ScriptError::None;
}

int ScriptInterpreter::Return(int& place) {
    if (m_run.returnCount <= 0) {
        m_run.returnCount = 0;
        return ScriptError::BadStack;
    }
    // Popping ScriptRun::End ends the loop in Execute, and with it the script.
    place = m_run.returns[--m_run.returnCount];
    return ScriptError::None;
}

int ScriptInterpreter::JumpIf(bool zero, int target, int& place) {
    int32_t condition;
    // The condition is popped whether or not the jump is taken.
    if (!m_stack.PopInteger(condition))
        return ScriptError::BadStack;
    // With zero false, a condition of 5 compares false with false and jumps, while 0 goes on to
    // the next instruction.
    if ((condition == 0) == zero)
        place = target;
    return ScriptError::None;
}

int ScriptInterpreter::SaveState(int resumeAddress, int globals, int locals) {
    // Just records where and with how much of the stack to resume later; a newer state replaces
    // the older one.
    m_run.savedState = {resumeAddress, globals, locals};
    return ScriptError::None;
}

int ScriptInterpreter::SaveBase() {
    // Taken before the push, so the new base is the cell that holds the old one. With a height of
    // 7 and base 2, the 2 goes into cell 7 and the base becomes 7.
    const int height = m_stack.GetStackPointer();
    if (!m_stack.PushInteger(m_stack.GetBasePointer()))
        return ScriptError::BadStack;
    m_stack.SetBasePointer(height);
    return ScriptError::None;
}

// Undoes SaveBase, which needs the saved base to be on top again: whatever was pushed since must
// be gone.
int ScriptInterpreter::RestoreBase() {
    int32_t base;
    if (!m_stack.PopInteger(base))
        return ScriptError::BadStack;
    m_stack.SetBasePointer(base);
    return ScriptError::None;
}
