#pragma once

// The long side of a slider or bar, so that one piece of code serves both directions. Value 0 lies at the top
// or left.

#include "gui/CGuiExtent.h"

class GuiAxis {
public:
    explicit GuiAxis(const CGuiExtent& control)
        : m_vertical(control.IsVertical()) {}

    int32_t Start(const CGuiExtent& extent) const { return m_vertical ? extent.top : extent.left; }
    int32_t Length(const CGuiExtent& extent) const { return m_vertical ? extent.height : extent.width; }
    int32_t End(const CGuiExtent& extent) const { return Start(extent) + Length(extent); }
    int32_t Along(GuiPoint point) const { return m_vertical ? point.y : point.x; }

    // The part of an extent that begins that far along it.
    CGuiExtent Slice(const CGuiExtent& extent, int32_t offset, int32_t length) const {
        return m_vertical ? CGuiExtent{extent.left, extent.top + offset, extent.width, length}
                          : CGuiExtent{extent.left + offset, extent.top, length, extent.height};
    }

    // The share of an amount that `part` has of `whole`, from none to all. It is none of a whole below 1.
    static int32_t Share(int32_t amount, int64_t part, int64_t whole) {
        if (whole < 1 || part < 1)
            return 0;
        return part >= whole ? amount : static_cast<int32_t>(amount * part / whole);
    }

private:
    bool m_vertical;
};
