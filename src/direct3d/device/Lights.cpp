/*
 * Hands out the light slots and finds the matrix of a transform state. Enable and Disable keep two
 * tables in step: a slot names its light, and the light names its slot. Both hold complements
 * while the light is off.
 */
#include "direct3d/device/Lights.h"

#include <algorithm>

bool Lights::Enable(int light) {
    int& place = lights[light].slot;
    if (place >= 0)
        return true;
    // With light 5 off in slot 2, the slot holds -6 and the light -3. The complement makes even 0
    // negative.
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

D3DMATRIX* Transforms::Find(D3DTRANSFORMSTATETYPE state) {
    switch (state) {
    case D3DTS_VIEW:
        return &view;
    case D3DTS_PROJECTION:
        return &projection;
    case D3DTS_WORLD:
        return &world;
    default:
        break;
    }
    if (state >= D3DTS_TEXTURE0 && state <= D3DTS_TEXTURE7)
        return &textures[state - D3DTS_TEXTURE0];
    if (state > D3DTS_WORLD && state - D3DTS_WORLD < worldMatrices.size())
        return &worldMatrices[state - D3DTS_WORLD];
    return nullptr;
}
