#pragma once

// The settings of a scene's look that scripts and visual effects name by number.
//
// A number that names no setting of the right kind gives a warning; it reads as zero and changes nothing.

#include "core/math/Vector.h"

#include <cstdint>
#include <map>

class CZypScene;

enum SceneParameter : uint16_t {
    // Numbers.
    Scene_AccumulationRatio = 0,
    Scene_FogNear = 1,
    Scene_FogFar = 2,
    Scene_OceanFresnel = 3,
    Scene_OceanHeight = 4,
    // Each of these five is the first of four, one for each of the ocean's waves.
    Scene_WaveHeight = 5,
    Scene_WaveOffset = 9,
    Scene_WaveFrequency = 13,
    Scene_WaveDirectionX = 17,
    Scene_WaveDirectionY = 21,
    Scene_PixelFlareCutoff = 25,

    // Vectors.
    Scene_FogColor = 100,
    Scene_OceanClip = 101, // near and far, as x and y
    Scene_PixelFlareColor = 102,
    Scene_Wind = 103,
    Scene_WindVariation = 104, // two angles in degrees, as x and y
};

float GetTheFloat(CZypScene& scene, uint16_t parameter);
void SetTheFloat(CZypScene& scene, uint16_t parameter, float value);

Vector GetTheVector(CZypScene& scene, uint16_t parameter);
void SetTheVector(CZypScene& scene, uint16_t parameter, const Vector& value);

// Values of a scene, by their SceneParameter.
struct SceneValues {
    std::map<uint16_t, float> floats;
    std::map<uint16_t, Vector> vectors;
};

SceneValues ReadSceneValues(CZypScene& scene);
void SetSceneValues(CZypScene& scene, const SceneValues& values);
