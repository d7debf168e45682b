#pragma once

// The fixed-function transforms and lights, as the device stores them.

#include <array>

#include "direct3d/d3dx9.h"

struct Transforms {
    static constexpr D3DMATRIX Identity{{{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}}};

    Transforms() {
        worldMatrices.fill(Identity);
        textures.fill(Identity);
    }

    // Where the matrix of a state is kept; null for states that have none.
    D3DMATRIX* Find(D3DTRANSFORMSTATETYPE state);

    D3DMATRIX view = Identity;
    D3DMATRIX projection = Identity;
    D3DMATRIX world = Identity;
    std::array<D3DMATRIX, 32> worldMatrices; // The first isn't used.
    std::array<D3DMATRIX, 8> textures;
};

// Lights that are on hold one of a few slots each. One that is switched off remembers its slot, and gets it
// back unless another light took it.
struct Lights {
    static constexpr int Count = 192;
    static constexpr int SlotCount = 8;
    static constexpr int None = -1000;

    struct Light {
        D3DLIGHT9 values{}; // Type 0 until it is set.
        int slot = None;    // The complement of its last slot while it is off.
    };

    // False when no slot is free.
    bool Enable(int light);
    void Disable(int light);

    std::array<Light, Count> lights;
    std::array<int, SlotCount> slots{None, None, None, None, None, None, None, None};
    int maximumActive = SlotCount;
};
