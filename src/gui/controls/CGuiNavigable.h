#pragma once

// A control from which the four directions lead the focus to its neighbours. Hidden neighbours are passed
// over.

#include "gui/controls/CGuiControl.h"

#include <array>
#include <optional>
#include <span>

class CGuiNavigable : public CGuiControl {
public:
    using CGuiControl::Load;
    void Load(CResGFF* layout, CResStruct& fields) override;
    // Turns the layout's IDs of the neighbours into the controls at those places, once.
    void ConnectMoves(std::span<CGuiControl* const> controls);

    void SetMoveToControl(GuiDirection direction, CGuiControl* control);
    CGuiControl* GetMoveToControl(GuiDirection direction) const;
    CGuiControl* GetNextValidControl(GuiDirection direction) override;

    void HandleInputEvent(GuiEvent id, long value) override;
    CGuiNavigable* AsNavigable() override { return this; }

private:
    static constexpr size_t DirectionCount = 4;

    std::array<SafePointer<CGuiControl>, DirectionCount> m_pMoveTo;
    std::array<std::optional<int32_t>, DirectionCount> m_moveIds; // until they are connected
};
