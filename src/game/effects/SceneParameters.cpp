/*
 * Reads and writes the settings of a scene by number, with floats and vectors kept apart. Numbers
 * of ocean waves are turned into a table entry and a wave by arithmetic, and the others go through
 * a switch. ReadSceneValues collects the settings through the same getters that serve single
 * reads, and SetSceneValues plays such a collection back through the matching setters. Bloom, wind
 * and the accumulation ratio aren't held by the scene that is passed in, so a change to them
 * reaches beyond it.
 */
#include "game/effects/SceneParameters.h"

#include "core/base/CExoDebug.h"
#include "engine/animation/WindManager.h"
#include "engine/scene/CZypRenderOptions.h"
#include "engine/scene/CZypScene.h"
#include "game/effects/Fades.h"

#include <array>

namespace {

constexpr int Waves = 4;
using PerWave = std::array<float, Waves>;

// The scene hands over a wave setting for all four waves at once, so a single wave can only be
// changed by reading four values and writing four back.
struct WaveSetting {
    PerWave Get(CZypScene& scene) const {
        PerWave values{};
        (scene.*get)(values[0], values[1], values[2], values[3]);
        return values;
    }

    void (CZypScene::*get)(float&, float&, float&, float&);
    void (CZypScene::*set)(float, float, float, float);
};

// In the order of their numbers.
constexpr WaveSetting WaveSettings[] = {
    {&CZypScene::GetOceanWaveHeights, &CZypScene::SetOceanWaveHeights},
    {&CZypScene::GetOceanWaveOffsets, &CZypScene::SetOceanWaveOffsets},
    {&CZypScene::GetOceanWaveFreqs, &CZypScene::SetOceanWaveFreqs},
    {&CZypScene::GetOceanWaveDirX, &CZypScene::SetOceanWaveDirX},
    {&CZypScene::GetOceanWaveDirY, &CZypScene::SetOceanWaveDirY},
};

// Covers five groups of four numbers, in the order of the table. The groups must follow each other
// without gaps, or the division in SettingOf picks the wrong entry or leaves the table.
bool IsWaveParameter(uint16_t parameter) {
    return parameter >= Scene_WaveHeight && parameter < Scene_WaveDirectionY + Waves;
}

// Call this only after IsWaveParameter has agreed. For Scene_WaveHeight + 6, 6 / 4 gives entry 1,
// the offsets, and WaveOf gives 6 % 4 = 2, the third wave.
const WaveSetting& SettingOf(uint16_t parameter) {
    return WaveSettings[(parameter - Scene_WaveHeight) / Waves];
}

int WaveOf(uint16_t parameter) {
    return (parameter - Scene_WaveHeight) % Waves;
}

void WarnOfUnknownFloat() {
    CExoDebug::Warning(__LINE__, __FILE__, "Possible invalid Float Identifier in CAnimateFloat!");
}

void WarnOfUnknownVector() {
    CExoDebug::Warning(__LINE__, __FILE__, "Possible invalid Float Identifier in CAnimateVector!");
}

} // namespace

float GetTheFloat(CZypScene& scene, uint16_t parameter) {
    if (IsWaveParameter(parameter))
        return SettingOf(parameter).Get(scene)[WaveOf(parameter)];

    // Both fog distances come from one call, so they are read ahead of the switch.
    float fogNear = 0, fogFar = 0;
    scene.GetFogRange(fogNear, fogFar);
    switch (parameter) {
    case Scene_AccumulationRatio:
        return CZypRenderOptions::GetAccumulationRatio();
    case Scene_FogNear:
        return fogNear;
    case Scene_FogFar:
        return fogFar;
    case Scene_OceanFresnel:
        return scene.GetOceanFresnel();
    case Scene_OceanHeight:
        return scene.GetOceanPlaneHeight();
    case Scene_PixelFlareCutoff:
        return PixelFlare::Current().cutoff;
    }
    // An unknown number gives a warning and 0, which a caller can't tell from a setting that is 0.
    WarnOfUnknownFloat();
    return 0;
}

void SetTheFloat(CZypScene& scene, uint16_t parameter, float value) {
    if (IsWaveParameter(parameter)) {
        const WaveSetting& setting = SettingOf(parameter);
        PerWave values = setting.Get(scene);
        values[WaveOf(parameter)] = value;
        return (scene.*setting.set)(values[0], values[1], values[2], values[3]);
    }

    switch (parameter) {
    case Scene_AccumulationRatio:
        return CZypRenderOptions::SetAccumulationRatio(value);
    case Scene_FogNear:
        return FadeFogNear(value, &scene);
    case Scene_FogFar:
        return FadeFogFar(value, &scene);
    case Scene_OceanFresnel:
        return scene.SetOceanFresnel(value);
    case Scene_OceanHeight:
        return scene.SetOceanPlaneHeight(value);
    case Scene_PixelFlareCutoff:
        return FadePixelFlareCutoff(value, &scene);
    }
    WarnOfUnknownFloat();
}

Vector GetTheVector(CZypScene& scene, uint16_t parameter) {
    // The clip has only two parts, so z stays 0.
    Vector clip{};
    scene.GetOceanClip(clip.x, clip.y);
    switch (parameter) {
    case Scene_FogColor:
        return scene.GetFogColor();
    case Scene_OceanClip:
        return clip;
    case Scene_PixelFlareColor:
        return PixelFlare::Current().color;
    case Scene_Wind:
        return ZypGetGlobalWind();
    case Scene_WindVariation:
        return ZypGetGlobalWindVariation();
    }
    WarnOfUnknownVector();
    return {};
}

void SetTheVector(CZypScene& scene, uint16_t parameter, const Vector& value) {
    switch (parameter) {
    case Scene_FogColor:
        // Goes straight to the scene and not through FadeFogColor, which would write the clear
        // colour as well.
        scene.SetFogColor(value);
        break;
    case Scene_OceanClip:
        scene.SetOceanClip(value.x, value.y);
        break;
    case Scene_PixelFlareColor:
        FadePixelFlareColor(value, &scene);
        break;
    case Scene_Wind:
        ZypSetGlobalWind(value);
        break;
    case Scene_WindVariation:
        // Takes two parts, as the ocean clip does; z is ignored.
        ZypSetGlobalWindVariation(value.x, value.y);
        break;
    default:
        WarnOfUnknownVector();
    }
}

SceneValues ReadSceneValues(CZypScene& scene) {
    SceneValues values;
    // Each number between the two ends must be one that GetTheFloat knows, since a gap would give
    // a warning and be stored as 0. The loop over the vectors depends on the same.
    for (uint16_t id = Scene_AccumulationRatio; id <= Scene_PixelFlareCutoff; ++id)
        values.floats[id] = GetTheFloat(scene, id);
    for (uint16_t id = Scene_FogColor; id <= Scene_WindVariation; ++id)
        values.vectors[id] = GetTheVector(scene, id);
    return values;
}

void SetSceneValues(CZypScene& scene, const SceneValues& values) {
    // Only settings with an entry are touched. The fog distances, and the colour and cutoff of
    // bloom, arrive one by one, which works because each setter keeps the parts it isn't given.
    for (const auto& [id, value] : values.floats)
        SetTheFloat(scene, id, value);
    for (const auto& [id, value] : values.vectors)
        SetTheVector(scene, id, value);
}
