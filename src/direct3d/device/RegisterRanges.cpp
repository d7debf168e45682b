/*
 * Keeps ranges of registers apart in a list by merging each new one with those it meets.
 */
#include "direct3d/device/RegisterRanges.h"

#include <algorithm>

void MacAddDirtyRange(std::list<RegisterRange>& ranges, UINT first, UINT last) {
    RegisterRange merged{first, last};
    const auto touches = [&](const RegisterRange& range) {
        // Since last is exclusive, 0 to 4 and 4 to 8 touch and become 0 to 8.
        return range.first <= merged.last && merged.first <= range.last;
    };
    // The merged range may now touch other ranges.
    for (auto range = std::ranges::find_if(ranges, touches); range != ranges.end();
         range = std::ranges::find_if(ranges, touches)) {
        merged = {std::min(merged.first, range->first), std::max(merged.last, range->last)};
        ranges.erase(range);
    }
    ranges.push_front(merged);
}
