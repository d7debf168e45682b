#pragma once

// The fixed-function transforms and lights, as the device stores them.

#include <array>

#include "direct3d/d3dx9.h"

struct Transforms {
    static constexpr D3DMATRIX Identity{{{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}}};

    D3DMATRIX view = Identity;
    D3DMATRIX projection = Identity;
    D3DMATRIX world = Identity;
    std::array<D3DMATRIX, 32> worldMatrices{}; // The first isn't used.
    std::array<D3DMATRIX, 8> textures{};

    // From the pixels of a viewport to the screen, and the viewport that it was made for.
    D3DMATRIX projection2D = Identity;
    D3DVIEWPORT9 viewport2D{};
};

struct Lights {
    static constexpr int Count = 192;
    static constexpr int SlotCount = 8;
    static constexpr int None = -1000;

    struct Light {
        D3DLIGHT9 values{}; // Type 0 until it is set.
        int slot = None;    // The complement of its last slot while it is disabled.
    };
    struct Slot {
        int light = None; // The complement of the light that was disabled here.
        bool dirty = true;
    };
    std::array<Light, Count> lights;
    std::array<Slot, SlotCount> slots;
    int maximumActive = SlotCount;
};
