#pragma once

// How the world looks from inside one room: fog, sea, bloom, wind and colour curves. The defaults are those
// of a room that the art settings don't mention.

#include "core/resources/CResRef.h"
#include "engine/scene/Ocean.h"
#include "game/effects/Fades.h"

#include <optional>

class CZypScene;

struct RoomSettings {
    // Gives the scene this room's sea, switched on or off whatever the room says.
    void ApplyOcean(CZypScene& scene, bool enabled) const;
    void ApplyWind(CZypScene& scene) const;

    bool fogOn = false;
    Vector fogColor{};
    float fogNear = 0;
    float fogFar = 100;

    OceanParameters ocean;
    CResRef oceanBumpMap, oceanEnvironmentMap;

    PixelFlare pixelFlare{{0.92f, 0.85f, 0.85f}, 2};

    Vector windDirection{};
    Vector windVariation{}; // two angles in degrees, as x and y
    float windInterval = 3; // seconds between gusts, about

    CResRef amp;
    std::optional<float> farClip; // Without it the camera keeps the distance that it has.
};
