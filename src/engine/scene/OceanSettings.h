#pragma once

// What a scene keeps about its ocean: the shape of the water, and the strip that it is drawn with.

#include "core/math/Vector.h"

#include <array>
#include <cstdint>
#include <memory>

class CBaseMaterial;

struct OceanSettings {
    // One value for each of the four waves that are summed.
    using Waves = std::array<float, 4>;

    bool enabled = false;
    Waves waveHeights{0, 0, 0, 0};
    Waves waveOffsets{0, 0.2f, 0, 0};
    Waves waveFrequencies{0.2f, 0.15f, 0.4f, 0.4f};
    Waves waveDirectionsX{0.25f, 0.4f, -0.7f, -0.8f};
    Waves waveDirectionsY{0.1f, -0.25f, -0.7f, 0.1f};
    std::array<float, 2> textureScroll{0.8f, 0.7f};
    float scrollSpeed = 0.3f;

    // The waves flatten out between these distances from the camera.
    float clipNear = 20;
    float clipFar = 40;

    float planeHeight = 0;
    float fresnel = 1;
    float tiling = 0.25f;
    Vector boundsMin{-1000000, -1000000, -1000000};
    Vector boundsMax{1000000, 1000000, 1000000};
    std::unique_ptr<CBaseMaterial> material;

    int32_t gridRows = 130;
    int32_t gridColumns = 40;
    uint32_t vertexPool = 0; // The scene deletes a pool other than 0 when it dies.
    int32_t vertexCount = 0;
    bool verticesDirty = true;
};
