#pragma once

#include <list>

#include "platform/win32/WindowsTypes.h"

// Registers from first up to, but without, last.
struct RegisterRange {
    UINT first;
    UINT last;
};

// Adds the range, merged with those that it overlaps or touches, at the front.
void MacAddDirtyRange(std::list<RegisterRange>& ranges, UINT first, UINT last);
