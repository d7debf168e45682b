/*
 * Unites two devices' states: buttons are joined, drag and wheel are summed, and each stick comes
 * whole from one device.
 */
#include "input/PadState.h"

#include <cmath>

static Stick Farther(const Stick& a, const Stick& b) {
    return std::hypot(a.x, a.y) >= std::hypot(b.x, b.y) ? a : b;
}

void PadState::Merge(const PadState& other) {
    buttons |= other.buttons;
    left = Farther(left, other.left);
    right = Farther(right, other.right);
    drag = {drag.x + other.drag.x, drag.y + other.drag.y};
    wheel += other.wheel;
}
