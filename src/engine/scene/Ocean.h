#pragma once

// A scene's ocean: a level plane of water within bounds, moved by four waves.
//
// It is drawn as one strip of view directions, which the vertex program turns into points on the water, so
// the strip depends on nothing but the shape of the screen. Lengths are world units, times seconds.

#include <array>

#include "core/math/Vector.h"
#include "engine/backend/ZyphraEnums.h"

struct OceanParameters {
    using PerWave = std::array<float, 4>;

    bool enabled = false;
    PerWave waveHeights{0, 0, 0, 0};
    PerWave waveOffsets{0, 0.2F, 0, 0};
    PerWave waveFrequencies{0.2F, 0.15F, 0.4F, 0.4F};
    PerWave waveDirectionsX{0.25F, 0.4F, -0.7F, -0.8F};
    PerWave waveDirectionsY{0.1F, -0.25F, -0.7F, 0.1F};
    std::array<float, 2> textureScroll{0.8F, 0.7F};
    float clipNear = 20; // The waves flatten out between these distances from the camera.
    float clipFar = 40;
    float planeHeight = 0;
    float fresnel = 1; // How much of what lies below shows when one looks straight down.
    float tiling = 0.25F;
    float scrollSpeed = 0.3F;
    Vector boundsMin{-1000000, -1000000, -1000000};
    Vector boundsMax{1000000, 1000000, 1000000};
    int rows = 130;
    int columns = 40;
};

// The strip in its vertex pool, which the scene deletes.
struct OceanStrip {
    uint32_t pool = NoPool;
    int vertexCount = 0;
    bool needsRebuilding = true;
};

// Goes on once a frame, however often the ocean is drawn in it.
inline float fTimeElapsed = 0;
