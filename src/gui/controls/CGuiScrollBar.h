#pragma once

// The scroll bar of a list: an arrow at each end, and a thumb whose length shows how much of the list is in
// view.
//
// It tells its parent what the pointer does: Up and Down while an arrow is held, PageUp and PageDown for a
// click beside the thumb, and ValueChanged while the thumb is dragged. Its extent has the coordinates of the
// list's own.

#include "gui/controls/CGuiControl.h"
#include "gui/drawables/CGuiBorder.h"
#include "gui/drawables/CGuiImage.h"

#include <optional>

class CGuiScrollBar : public CGuiControl {
public:
    CGuiScrollBar() { m_nFlags.activatesOnHover = false; }

    // The arrow's picture points up or to the left.
    void Initialize(const CGuiExtent& extent, const CGuiBorderParams& trough, const CResRef& arrow,
                    const CResRef& thumb);
    void Initialize(const CGuiExtent& extent, const CGuiScrollBar* other);
    using CGuiControl::Load;
    void Load(CResGFF* layout, CResStruct& fields) override;

    void SetCurValue(int value);
    void SetVisibleValue(int count);
    // The value at which the thumb begins at that position.
    int GetValueFromPosition(int position) const;

    void SetExtent(const CGuiExtent& extent) override;
    void HandleInputEvent(GuiEvent id, long value) override;
    void Draw(float dt) override;
    CGuiScrollBar* AsScrollBar() override { return this; }

    int32_t m_nMaxValue = 0;
    int32_t m_nCurValue = 0;
    int32_t m_nVisibleValue = 0;
    int32_t m_nTopValue = 0;    // what the list shows first
    bool m_bArrowsOnly = false; // and those only where there is more to see
    CGuiBorder m_Border;
    CGuiImage m_Thumb;
    CGuiImage m_Arrow;

private:
    enum class End { Near, Far };

    // Nothing for an arrow that isn't shown.
    std::optional<CGuiExtent> ArrowAt(End end) const;
    bool IsOverArrow(End end, GuiPoint point) const;
    void PlaceThumb();
    void HandleDrag(GuiEvent id, GuiPoint pointer);
    void HandleClick(GuiPoint pointer);

    CGuiExtent m_nearArrow;
    std::optional<int32_t> m_nDragOffset; // from the start of the thumb to the pointer
    int32_t m_nDragStartValue = 0;
    bool m_swallowsClick = false; // the one that ends a drag
};
