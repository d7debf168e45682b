/*
 * Turns script instructions, one at a time, into the steps of a trace, working on a model of the
 * stack instead of the real one. Translate picks a handler, which checks cells, types and room and
 * then pushes, pops or emits steps. A modelled cell is a constant, a register of its own or a copy
 * of another cell, so constants and copies cost no step until an operation needs them in a
 * register. False means that the instruction can't go into the trace; the checks come before the
 * first step, push or pop, so a refusal leaves no half of an instruction behind.
 */
#include "core/script/ScriptTraceBuilder.h"

#include <bit>
#include <limits>

bool ScriptTraceBuilder::Translate(const ScriptInstruction& instruction) {
    const int cells = instruction.Cells(0);
    const int type = instruction.qualifier;
    switch (instruction.opcode) {
    case ScriptOpcode::Reserve:
        return Reserve(type);
    case ScriptOpcode::Const:
        return Constant(instruction);
    case ScriptOpcode::MoveSp:
        return MoveSp(instruction);
    case ScriptOpcode::CopyTopSp:
        return CopyTop(cells, instruction.Cells(1));
    case ScriptOpcode::CopyDownSp:
        return CopyDown(cells, instruction.Cells(1));
    // Below the base pointer just one cell at a time is handled; longer copies are refused.
    case ScriptOpcode::CopyTopBp:
        return instruction.Cells(1) == 1 && CopyTopBase(cells);
    case ScriptOpcode::CopyDownBp:
        return instruction.Cells(1) == 1 && CopyDownBase(cells);
    case ScriptOpcode::IncSpInt:
        return type == ScriptType::Integer && AddToInteger(cells, 1);
    case ScriptOpcode::DecSpInt:
        return type == ScriptType::Integer && AddToInteger(cells, -1);
    case ScriptOpcode::IncBpInt:
        return type == ScriptType::Integer && AddToBaseInteger(cells, 1);
    case ScriptOpcode::DecBpInt:
        return type == ScriptType::Integer && AddToBaseInteger(cells, -1);
    case ScriptOpcode::Nop:
        return true;
    default:
        return Calculate(instruction.opcode, type);
    }
}

// --- Cells

bool ScriptTraceBuilder::Reserve(int type) {
    if (!ScriptType::IsPlain(type) || !HasRoom(1))
        return false;
    // No step is emitted: the new cell is a constant in the model. The 0 serves integers and
    // floats alike, as its bits are also those of 0.0.
    const int value = type == ScriptType::Object ? static_cast<int>(CVirtualMachineStack::NoObject) : 0;
    Push({Value::Constant, static_cast<uint8_t>(type), value});
    return true;
}

bool ScriptTraceBuilder::Constant(const ScriptInstruction& instruction) {
    const uint8_t type = instruction.qualifier;
    if ((type != ScriptType::Integer && type != ScriptType::Float) || !HasRoom(1))
        return false;
    // The parameter is kept as raw bits, so a float goes through here without any conversion.
    Push({Value::Constant, type, instruction.parameters[0]});
    return true;
}

bool ScriptTraceBuilder::MoveSp(const ScriptInstruction& instruction) {
    // The parameter is a negative number of bytes: -8 gives 8 >> 2, so 2 cells are dropped.
    // Negating in 64 bits keeps the lowest integer from overflowing.
    const int64_t cells = -int64_t{instruction.parameters[0]} >> 2;
    if (cells > m_top + Below)
        return false;
    // All cells are checked before the first one is popped, because a failure halfway would leave
    // the model with a wrong top.
    for (int i = 1; i <= cells; ++i) {
        if (!Use(m_top - i))
            return false;
    }
    for (int i = 1; i <= cells; ++i)
        Pop();
    return true;
}

// Whether a trace can handle some cells in a row, of which there is at least one.
bool ScriptTraceBuilder::UseAll(int position, int cells) {
    if (cells < 1 || cells > Above)
        return false;
    for (int i = 0; i < cells; ++i) {
        if (!Use(position + i))
            return false;
    }
    return true;
}

bool ScriptTraceBuilder::CopyTop(int offset, int cells) {
    if (!IsOffset(offset) || !UseAll(m_top + offset, cells) || !HasRoom(cells))
        return false;
    for (int i = 0; i < cells; ++i) {
        // Each Push raises m_top, so the same offset moves on to the next source cell. With m_top
        // 5, offset -3 and 2 cells, cell 2 is copied to 5 and then cell 3 to 6.
        const int position = m_top + offset;
        const Value& value = At(position).value;
        // A copy of a register only remembers where the original is. Constants and copies are
        // pushed as they are, so a copy never points to another copy.
        Push(value.kind == Value::Own ? Value{Value::Copy, value.type, position} : value);
    }
    return true;
}

bool ScriptTraceBuilder::CopyDown(int offset, int cells) {
    if (!IsOffset(offset) || !UseAll(m_top + offset, cells) || !UseAll(m_top - cells, cells))
        return false;
    for (int i = 0; i < cells; ++i)
        Copy(m_top - cells + i, m_top + offset + i);
    return true;
}

// Adds to a cell in place. A known constant is changed while translating; anything else needs a
// step and ends up in the cell's own register.
bool ScriptTraceBuilder::AddToInteger(int offset, int change) {
    if (!IsOffset(offset) || !Use(m_top + offset, ScriptType::Integer))
        return false;
    const int position = m_top + offset;
    Value& value = At(position).value;
    if (value.kind == Value::Constant) {
        value.data = ScriptArithmetic::Wrap(int64_t{value.data} + change);
        return true;
    }
    // Other cells may still refer to this register for its old value, so they must be freed before
    // the step overwrites it.
    FreeCopiesOf(position);
    // The source is value.data, not the position: if cell 5 is a copy of cell 2, this computes
    // cell 5 from cell 2 and leaves cell 2 alone.
    Emit(TraceOperation::AddConstant, position, value.data, change);
    value = {Value::Own, ScriptType::Integer, position};
    return true;
}

// --- Cells below the base pointer: globals

bool ScriptTraceBuilder::UseBase(int offset, int type) {
    // Checks a cell below the base pointer against the real stack as it is now, and notes its type
    // under its offset. The sum is made in 64 bits so that no offset can overflow it.
    const int64_t position = int64_t{m_run.stack.GetBasePointer()} + offset;
    if (offset >= 0 || position < 0 || position >= m_run.stack.GetStackPointer() ||
        m_run.stack.GetType(static_cast<int>(position)) != type)
        return false;
    m_baseTypes[offset] = static_cast<uint8_t>(type);
    return true;
}

int ScriptTraceBuilder::GetBaseType(int offset) const {
    const int64_t position = int64_t{m_run.stack.GetBasePointer()} + offset;
    // An offset outside the stack gives 0 instead of a read out of bounds. UseBase tests the range
    // again.
    const bool inside = position >= 0 && position < m_run.stack.GetStackPointer();
    return inside ? m_run.stack.GetType(static_cast<int>(position)) : 0;
}

bool ScriptTraceBuilder::CopyTopBase(int offset) {
    const int type = GetBaseType(offset);
    if (!ScriptType::IsPlain(type) || !HasRoom(1) || !UseBase(offset, type))
        return false;
    // The value is loaded into a register of its own at once, so a later store to the same global
    // doesn't change what was pushed. The step names m_top before PushResult claims that cell.
    Emit(TraceOperation::LoadBase, m_top, 0, offset);
    PushResult(static_cast<uint8_t>(type));
    return true;
}

bool ScriptTraceBuilder::CopyDownBase(int offset) {
    if (!Use(m_top - 1) || !UseBase(offset, At(m_top - 1).value.type))
        return false;
    Value& value = At(m_top - 1).value;
    // StoreBase can only read a register, so a constant has to be loaded first. The model keeps
    // the result, and later uses of the cell find it in the register.
    value = InRegister(value, m_top - 1);
    Emit(TraceOperation::StoreBase, 0, value.data, offset);
    return true;
}

bool ScriptTraceBuilder::AddToBaseInteger(int offset, int change) {
    if (!HasRoom(1) || !UseBase(offset, ScriptType::Integer))
        return false;
    // Works through a temporary cell on top: load, add, store, drop. The results of the inner
    // calls can be ignored, as the room, the global and the integer type are settled by then.
    Emit(TraceOperation::LoadBase, m_top, 0, offset);
    PushResult(ScriptType::Integer);
    AddToInteger(-1, change);
    CopyDownBase(offset);
    Pop();
    return true;
}

// --- Values

bool ScriptTraceBuilder::Calculate(ScriptOpcode opcode, int types) {
    using enum TraceOperation;
    switch (opcode) {
    case ScriptOpcode::Add:
        return Numbers(Add, FloatAdd, types);
    case ScriptOpcode::Sub:
        return Numbers(Sub, FloatSub, types);
    case ScriptOpcode::Mul:
        return Numbers(Mul, FloatMul, types);
    case ScriptOpcode::Div:
        return Numbers(Div, FloatDiv, types);
    case ScriptOpcode::Mod:
        return Integers(Mod, types);
    case ScriptOpcode::Equal:
        return Equality(TraceOperation::Equal, types);
    case ScriptOpcode::NotEqual:
        return Equality(TraceOperation::NotEqual, types);
    case ScriptOpcode::GreaterEqual:
        return Compare(GreaterEqual, FloatGreaterEqual, types);
    case ScriptOpcode::Greater:
        return Compare(Greater, FloatGreater, types);
    case ScriptOpcode::Less:
        return Compare(Less, FloatLess, types);
    case ScriptOpcode::LessEqual:
        return Compare(LessEqual, FloatLessEqual, types);
    case ScriptOpcode::LogicalAnd:
        return Integers(LogicalAnd, types);
    case ScriptOpcode::LogicalOr:
        return Integers(LogicalOr, types);
    case ScriptOpcode::BitOr:
        return Integers(BitOr, types);
    case ScriptOpcode::BitXor:
        return Integers(BitXor, types);
    case ScriptOpcode::BitAnd:
        return Integers(BitAnd, types);
    case ScriptOpcode::ShiftLeft:
        return Integers(ShiftLeft, types);
    case ScriptOpcode::ShiftRight:
        return Integers(ShiftRight, types);
    case ScriptOpcode::ShiftRightArith:
        return Integers(ShiftRightArith, types);
    // The operations with one operand are expressed as ones with a constant: a logical not is a
    // comparison with 0, and a complement flips all bits by a xor with -1.
    case ScriptOpcode::Not:
        return types == ScriptType::Integer && Unary(EqualConstant, 0, types);
    case ScriptOpcode::Complement:
        return types == ScriptType::Integer && Unary(BitXorConstant, -1, types);
    case ScriptOpcode::Neg:
        // The lowest integer has just the top bit set, which is the sign of a float. Flipping it
        // also turns 0.0 into -0.0, which a subtraction from 0 would not.
        if (types == ScriptType::Float)
            return Unary(BitXorConstant, std::numeric_limits<int32_t>::min(), types);
        return types == ScriptType::Integer && Unary(MulConstant, -1, types);
    default:
        return false;
    }
}

bool ScriptTraceBuilder::Numbers(TraceOperation integers, TraceOperation floats, int types) {
    if (types == ScriptPair::Integers)
        return Integers(integers, types);
    // Without this test an unknown pair of types would pass for two floats below.
    const bool isPair =
        types == ScriptPair::Floats || types == ScriptPair::IntegerFloat || types == ScriptPair::FloatInteger;
    const int first = types == ScriptPair::IntegerFloat ? ScriptType::Integer : ScriptType::Float;
    const int second = types == ScriptPair::FloatInteger ? ScriptType::Integer : ScriptType::Float;
    return isPair && Operate(floats, first, second, ScriptType::Float);
}

bool ScriptTraceBuilder::Integers(TraceOperation operation, int types) {
    return types == ScriptPair::Integers &&
           Operate(operation, ScriptType::Integer, ScriptType::Integer, ScriptType::Integer);
}

bool ScriptTraceBuilder::Compare(TraceOperation integers, TraceOperation floats, int types) {
    // Mixed pairs are not converted here: they fall through to Integers, which refuses them.
    if (types == ScriptPair::Floats)
        return Operate(floats, ScriptType::Float, ScriptType::Float, ScriptType::Integer);
    return Integers(integers, types);
}

// The same bits are equal, whatever they stand for.
bool ScriptTraceBuilder::Equality(TraceOperation operation, int types) {
    const bool isPair =
        types == ScriptPair::Integers || types == ScriptPair::Floats || types == ScriptPair::Objects;
    // The types come from the cells themselves, so Operate's check can't fail on them. UseAll must
    // go first, as it makes sure that the cells can be looked at.
    return isPair && UseAll(m_top - 2, 2) &&
           Operate(operation, At(m_top - 2).value.type, At(m_top - 1).value.type, ScriptType::Integer);
}

bool ScriptTraceBuilder::Operate(TraceOperation operation, int first, int second, uint8_t result) {
    if (!Use(m_top - 1, second) || !Use(m_top - 2, first))
        return false;
    const bool divides = operation == TraceOperation::Div || operation == TraceOperation::Mod ||
                         operation == TraceOperation::FloatDiv;
    const Value& divisor = At(m_top - 1).value;
    // The shift drops the sign bit, so that -0.0 counts as zero too. A constant divisor that
    // passes needs no check when the trace runs.
    if (divides && divisor.kind == Value::Constant && (divisor.data << 1) == 0)
        return false;
    // The second operand lies on top, so it is popped first.
    Value b = Pop(), a = Pop();
    if (first != second && result == ScriptType::Float) {
        // After both pops m_top and m_top + 1 are the old cells of the operands. If m_top was 5,
        // the first is converted in cell 3 and the second in cell 4, above everything still in
        // use.
        a = AsFloat(a, m_top);
        b = AsFloat(b, m_top + 1);
    }
    // Only the second operand of a step can be a constant.
    a = InRegister(a, m_top);
    if (divides && b.kind != Value::Constant)
        FailIfZero(b);
    const bool constant = b.kind == Value::Constant;
    Emit(constant ? WithConstant(operation) : operation, m_top, a.data, b.data);
    PushResult(result);
    return true;
}

void ScriptTraceBuilder::FailIfZero(const Value& divisor) {
    const bool isFloat = divisor.type == ScriptType::Float;
    // The exit records the index of the step that is emitted next, so it must be added before
    // Emit.
    m_exits.push_back(
        {m_steps.size(),
         {{TraceOperation::Fail, 0, static_cast<int16_t>(m_instructions), ScriptError::DivisionByZero}}});
    // The step jumps to the exit when the comparison is false, that is, when the divisor is zero.
    // Floats need their own comparison, as the bits of -0.0 are not 0.
    Emit(isFloat ? TraceOperation::UnlessFloatNotEqualConstant : TraceOperation::UnlessNotEqualConstant, 0,
         divisor.data, 0);
}

bool ScriptTraceBuilder::Unary(TraceOperation operation, int32_t constant, int type) {
    if (!Use(m_top - 1, type))
        return false;
    const Value value = Pop();
    // A constant operand is loaded while the arguments are worked out, so its load comes before
    // the operation. The result takes the operand's old cell.
    Emit(operation, m_top, InRegister(value, m_top).data, constant);
    PushResult(static_cast<uint8_t>(type));
    return true;
}
