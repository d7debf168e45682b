/*
 * Reads rectangles from layouts, shrinks them where the screen's shape would distort them, and
 * intersects them.
 */
#include "gui/CGuiExtent.h"

#include "engine/gui/ZypGUI.h"
#include "gui/LayoutFields.h"

#include <algorithm>
#include <cmath>

namespace {

int32_t Shrink(int32_t length, float scale) {
    return static_cast<int32_t>(std::lround(static_cast<float>(length) * scale));
}

CGuiExtent KeepShape(const CGuiExtent& extent, GuiPoint middle) {
    const float narrowness = ScreenNarrowness();
    const float across = std::min(narrowness, 1.0f), down = std::min(1 / narrowness, 1.0f);
    return {middle.x + Shrink(extent.left - middle.x, across), middle.y + Shrink(extent.top - middle.y, down),
            Shrink(extent.width, across), Shrink(extent.height, down)};
}

} // namespace

float ScreenNarrowness() {
    constexpr float UnstretchAtSixteenToNine = 0.75f;
    return GetFontUnstretchWidth() / UnstretchAtSixteenToNine;
}

void CGuiExtent::Load(CResGFF* layout, CResStruct& owner) {
    const auto fields = LayoutFields(layout, owner).Struct("EXTENT");
    if (!fields)
        return;
    *this = {fields->Units("LEFT"), fields->Units("TOP"), fields->Units("WIDTH"), fields->Units("HEIGHT")};
    // INT32_MIN stands for a missing field. MIDDLEX alone decides, so a layout needs to give both.
    if (fields->Int("MIDDLEX", INT32_MIN) != INT32_MIN)
        *this = KeepShape(*this, {fields->Units("MIDDLEX"), fields->Units("MIDDLEY")});
}

CGuiExtent CGuiExtent::Intersection(const CGuiExtent& a, const CGuiExtent& b) {
    const int32_t left = std::max(a.left, b.left);
    const int32_t top = std::max(a.top, b.top);
    return {left, top, std::min(a.Right(), b.Right()) - left, std::min(a.Bottom(), b.Bottom()) - top};
}
