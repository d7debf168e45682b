#include "gui/CGuiExtent.h"

#include "gui/LayoutFields.h"

#include <algorithm>

void CGuiExtent::Load(CResGFF* layout, CResStruct& owner) {
    if (const auto fields = LayoutFields(layout, owner).Struct("EXTENT"))
        *this = {fields->Units("LEFT"), fields->Units("TOP"), fields->Units("WIDTH"),
                 fields->Units("HEIGHT")};
}

CGuiExtent CGuiExtent::Intersection(const CGuiExtent& a, const CGuiExtent& b) {
    const int32_t left = std::max(a.left, b.left);
    const int32_t top = std::max(a.top, b.top);
    return {left, top, std::min(a.Right(), b.Right()) - left, std::min(a.Bottom(), b.Bottom()) - top};
}
