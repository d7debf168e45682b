#include "direct3d/device/Lights.h"

#include <algorithm>

bool Lights::Enable(int light) {
    int& place = lights[light].slot;
    if (place >= 0)
        return true;
    if (place != None && slots[~place] == ~light) {
        place = ~place;
        slots[place] = light;
        return true;
    }
    const auto end = slots.begin() + maximumActive;
    const auto free = std::find_if(slots.begin(), end, [](int holder) { return holder < 0; });
    if (free == end)
        return false;
    *free = light;
    place = static_cast<int>(free - slots.begin());
    return true;
}

void Lights::Disable(int light) {
    int& place = lights[light].slot;
    if (place < 0)
        return;
    slots[place] = ~light;
    place = ~place;
}
