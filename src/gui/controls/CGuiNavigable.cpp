/*
 * Moves the focus from a control to its neighbour in one of four directions. Load keeps the
 * neighbours as indices, ConnectMoves later exchanges them for pointers, and HandleInputEvent
 * follows those and has the parent activate the control it finds.
 */
#include "gui/controls/CGuiNavigable.h"

#include "gui/LayoutFields.h"

#include <set>

namespace {

struct Move {
    GuiDirection direction;
    GuiEvent event;
    const char* field;
};

constexpr Move Moves[] = {
    {GuiDirection::Up, GuiEvent::Up, "UP"},
    {GuiDirection::Left, GuiEvent::Left, "LEFT"},
    {GuiDirection::Down, GuiEvent::Down, "DOWN"},
    {GuiDirection::Right, GuiEvent::Right, "RIGHT"},
};

} // namespace

void CGuiNavigable::Load(CResGFF* layout, CResStruct& fields) {
    // Without a MOVETO struct each index is 0, which ConnectMoves resolves to the first control.
    const auto moves = LayoutFields(layout, fields).Struct("MOVETO");
    for (const Move& move : Moves)
        m_moveIds[static_cast<size_t>(move.direction)] = moves ? moves->Int(move.field) : 0;
    CGuiControl::Load(layout, fields);
}

void CGuiNavigable::ConnectMoves(std::span<CGuiControl* const> controls) {
    // Tests whether an index is stored, not its value, since 0 is a valid place. An index out of
    // range clears the neighbour.
    for (const Move& move : Moves)
        if (const auto id = m_moveIds[static_cast<size_t>(move.direction)])
            SetMoveToControl(move.direction,
                             *id >= 0 && *id < std::ssize(controls) ? controls[*id] : nullptr);
}

void CGuiNavigable::SetMoveToControl(GuiDirection direction, CGuiControl* control) {
    if (const auto index = static_cast<size_t>(direction); index < DirectionCount) {
        m_pMoveTo[index] = control;
        // Dropping the index keeps a later ConnectMoves from overwriting this neighbour.
        m_moveIds[index].reset();
    }
}

CGuiControl* CGuiNavigable::GetMoveToControl(GuiDirection direction) const {
    const auto index = static_cast<size_t>(direction);
    return index < DirectionCount ? m_pMoveTo[index].Get() : nullptr;
}

CGuiControl* CGuiNavigable::GetNextValidControl(GuiDirection direction) {
    std::set<CGuiControl*> passed;
    CGuiControl* next = GetMoveToControl(direction);
    while (next && next != this && !next->m_nFlags.visible) {
        // Hidden controls may lead in a circle.
        if (!passed.insert(next).second)
            return nullptr;
        // Takes a single step, so that this loop's set sees each navigable control on the way.
        next = next->AsNavigable() ? next->AsNavigable()->GetMoveToControl(direction)
                                   : next->GetNextValidControl(direction);
    }
    return next;
}

void CGuiNavigable::HandleInputEvent(GuiEvent id, long value) {
    // The change of focus may end this control's life, so the base handler runs only if it is
    // still there.
    const SafePointer<CGuiControl> self = this;
    for (const Move& move : Moves)
        if (move.event == id && IsStep(value) && m_pParent)
            if (CGuiControl* next = GetNextValidControl(move.direction))
                m_pParent->SetActiveControl(next, WithSound);
    if (self)
        CGuiControl::HandleInputEvent(id, value);
}
