// Fog, ocean, wind and the other parameters of the scene. Most have three commands, which get, set and
// animate them. Without an active area the first gives zero, and the others do nothing.

#include "core/base/CExoDebug.h"
#include "core/base/FormatText.h"
#include "engine/backend/Zyphra.h"
#include "engine/scene/Scene.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/commands/families/Families.h"
#include "game/effects/CInterpManager.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/rooms/CRoom.h"

namespace {

CZypScene* ActiveScene() {
    // Null stands for a missing area as well as for a missing scene, so callers test just this one
    // result.
    return ActiveArea() ? ActiveArea()->GetScene() : nullptr;
}

// The type of the target picks the kind of animation: a Vector gets CAnimateVector, and anything
// else CAnimateFloat. The active area takes ownership of it and keeps it with its other engine
// animations, where Set can cancel it by its parameter.
template <class Value>
void Animate(uint16_t parameter, const Value& target, float seconds, int blend) {
    using Animation = std::conditional_t<std::is_same_v<Value, Vector>, CAnimateVector, CAnimateFloat>;
    if (CZypScene* scene = ActiveScene())
        ActiveArea()->m_engineAnimations.Add(std::make_unique<Animation>(AnimatedScene{*scene, WorldTimer()},
                                                                         parameter, target, seconds, blend));
}

// What is set at once stays, also if an animation was on its way to another value.
template <class Value>
void Set(uint16_t parameter, const Value& value) {
    CZypScene* scene = ActiveScene();
    if (!scene)
        return;
    // The cancelling comes before the write, so that no animation of this parameter is left to
    // overwrite the value.
    ActiveArea()->m_engineAnimations.Cancel(parameter);
    // The choice is made at compile time, so the branch for the other type isn't compiled with a
    // value that it couldn't take.
    if constexpr (std::is_same_v<Value, Vector>)
        SetTheVector(*scene, parameter, value);
    else
        SetTheFloat(*scene, parameter, value);
}

// --- Numbers

template <SceneParameter Parameter>
float ExecuteCommandGetFloat() {
    return ActiveScene() ? GetTheFloat(*ActiveScene(), Parameter) : 0;
}

// The parameter is a template argument, so each instantiation is a plain function whose arguments
// are just what the script passes.
template <SceneParameter Parameter>
void ExecuteCommandSetFloat(float value) {
    Set(Parameter, value);
}

template <SceneParameter Parameter>
void ExecuteCommandAnimateFloat(float target, float seconds, int32_t blend) {
    Animate(Parameter, target, seconds, blend);
}

// --- Vectors and pairs

template <SceneParameter Parameter>
Vector ExecuteCommandGetVector() {
    return ActiveScene() ? GetTheVector(*ActiveScene(), Parameter) : Vector{};
}

template <SceneParameter Parameter>
void ExecuteCommandSetVector(const Vector& value) {
    Set(Parameter, value);
}

// Scripts pass the target as three numbers here, while the setter above takes one vector.
template <SceneParameter Parameter>
void ExecuteCommandAnimateVector(float x, float y, float z, float seconds, int32_t blend) {
    Animate(Parameter, Vector{x, y, z}, seconds, blend);
}

// A pair travels in x and y of a vector whose z is 0, so the getter for vectors serves pairs too.
template <SceneParameter Parameter>
void ExecuteCommandAnimatePair(float first, float second, float seconds, int32_t blend) {
    Animate(Parameter, Vector{first, second, 0}, seconds, blend);
}

void ExecuteCommandSetOceanWaveClip(float first, float second) {
    ExecuteCommandSetVector<Scene_OceanClip>({first, second, 0});
}

// Scripts give the two angles to this command in the opposite order.
void ExecuteCommandSetWindVariation(float second, float first) {
    // A call with 30 and 10 arrives as second = 30 and first = 10 and stores {10, 30, 0}. The
    // animating command for the same parameter takes them in the stored order, so the swap belongs
    // here alone.
    ExecuteCommandSetVector<Scene_WindVariation>({first, second, 0});
}

void ExecuteCommandAnimatePixelFlareThreshold(float red, float green, float blue, float maxScale,
                                              float seconds, int32_t blend) {
    // Colour and cutoff are separate parameters, so one command starts two animations with the
    // same time and blend.
    Animate(Scene_PixelFlareColor, Vector{red, green, blue}, seconds, blend);
    Animate(Scene_PixelFlareCutoff, maxScale, seconds, blend);
}

// --- The four waves

struct WaveSetting {
    // The parameters of the four waves must follow one another from this one, because
    // ParameterOfWave adds the wave's number to it.
    SceneParameter firstWave;
    const char* getter; // These two are names for warnings.
    const char* setter;
};

constexpr int WaveCount = 4;
// These constants are passed to the templates below by reference, which needs objects with static
// storage, as they have here.
constexpr WaveSetting WaveHeight{Scene_WaveHeight, "GetOceanWaveHeight", "SetOceanWaveHeight"};
constexpr WaveSetting WaveOffset{Scene_WaveOffset, "GetOceanWaveOffsets", "SetOceanWaveOffset"};
constexpr WaveSetting WaveFrequency{Scene_WaveFrequency, "GetOceanWaveFreqs", "SetOceanWaveFreq"};
constexpr WaveSetting WaveDirectionX{Scene_WaveDirectionX, "GetOceanWaveDirX", "SetOceanWaveDirX"};
constexpr WaveSetting WaveDirectionY{Scene_WaveDirectionY, "GetOceanWaveDirY", "SetOceanWaveDirY"};

bool IsWave(int wave, const char* command) {
    // Wave 3 is the last that passes. Wave 4 is refused with a warning that names the command, and
    // a negative wave is refused silently.
    if (wave >= WaveCount)
        CExoDebug::Warning(__LINE__, __FILE__,
                           FormatText("Invalid wave passed in to %s scripting command", command).CStr());
    return wave >= 0 && wave < WaveCount;
}

// There is no range check here, so callers either ask IsWave first or count from 0 to 3
// themselves. Wave 2 of WaveHeight is Scene_WaveHeight + 2.
uint16_t ParameterOfWave(const WaveSetting& setting, int wave) {
    return static_cast<uint16_t>(setting.firstWave + wave);
}

template <const WaveSetting& Setting>
float ExecuteCommandGetOceanWave(int32_t wave) {
    CZypScene* scene = ActiveScene();
    // The scene is tested first, so without an active area a wrong wave causes no warning.
    return scene && IsWave(wave, Setting.getter) ? GetTheFloat(*scene, ParameterOfWave(Setting, wave)) : 0;
}

template <const WaveSetting& Setting>
void ExecuteCommandSetOceanWave(int32_t wave, float value) {
    if (ActiveScene() && IsWave(wave, Setting.setter))
        Set(ParameterOfWave(Setting, wave), value);
}

template <const WaveSetting& Setting>
void ExecuteCommandAnimateOceanWave(float first, float second, float third, float fourth, float seconds,
                                    int32_t blend) {
    int wave = 0;
    // The script gives targets for all the waves at once, so there is no wave number to check. The
    // counter moves on with each target, which sends the first to wave 0 and the fourth to wave 3.
    for (const float target : {first, second, third, fourth})
        Animate(ParameterOfWave(Setting, wave++), target, seconds, blend);
}

// --- Saturation

// The plain picture has no tint.
void FadeSaturation(float amount, void*) {
    Vector tint;
    float previous;
    // The tint is read back because the setter wants both values. The previous amount comes along
    // with it and isn't used.
    App().GetGlobalSaturation(tint, previous);
    // While a fade runs from 0.5 to 1, each step below 1 keeps the tint, and the step that reaches
    // exactly 1 makes it white.
    App().SetGlobalSaturation(amount == 1 ? Vector{1, 1, 1} : tint, amount);
}

void ExecuteCommandSetSaturation(const Vector& tint, float amount) {
    if (!ActiveArea())
        return;
    // A running fade would overwrite the new amount. It is found by its setter and its null
    // object, so both must match what AnimateSaturation passes.
    App().m_pInterpManager->Cancel(reinterpret_cast<CInterpNodeBase::AnySetter>(FadeSaturation), nullptr);
    App().SetGlobalSaturation(tint, amount);
}

void ExecuteCommandAnimateSaturation(float amount, float seconds) {
    if (!ActiveArea())
        return;
    Vector tint;
    float present;
    // The fade starts from the amount that the engine reports now. The tint is fetched along with
    // it but not needed, since FadeSaturation reads it anew.
    ZypGetSaturationParams(&tint, &present);
    // AddOrReplace lets a second fade take the place of a running one. The object is null because
    // FadeSaturation works on the global saturation.
    App().m_pInterpManager->AddOrReplace(
        std::make_unique<CInterpNode<float, void>>(present, amount, seconds, FadeSaturation, nullptr));
}

// --- The whole scene

void ExecuteCommandStoreFXStates() {
    if (ActiveArea())
        Campaign()->StoreFXStates();
}

void ExecuteCommandRestoreFXStates(float seconds, int32_t blend) {
    if (ActiveArea())
        Campaign()->RestoreFXStates(seconds, blend);
}

// Null while the player stands in no room.
const RoomSettings* SettingsOfPlayersRoom() {
    // Null too when there is no active area or no player. The settings stay the property of the
    // room, so the pointer mustn't outlive it.
    const CRoom* room = ActiveArea() && Player() ? ActiveArea()->GetRoom(Player()->GetPosition()) : nullptr;
    return room ? &room->m_settings : nullptr;
}

void ExecuteCommandAnimateRestoreRoomDefaults(float seconds, int32_t blend) {
    const RoomSettings* room = SettingsOfPlayersRoom();
    if (!room)
        return;
    // Parameters that already have exactly the room's value get no animation. The scene is the
    // active one, since a room was found in the active area.
    const auto restoreFloat = [&](uint16_t parameter, float value) {
        if (GetTheFloat(*ActiveScene(), parameter) != value)
            Animate(parameter, value, seconds, blend);
    };
    const auto restoreVector = [&](uint16_t parameter, const Vector& value) {
        if (GetTheVector(*ActiveScene(), parameter) != value)
            Animate(parameter, value, seconds, blend);
    };

    restoreVector(Scene_FogColor, room->fogColor);
    restoreFloat(Scene_FogNear, room->fogNear);
    restoreFloat(Scene_FogFar, room->fogFar);
    const OceanParameters& ocean = room->ocean;
    restoreFloat(Scene_OceanFresnel, ocean.fresnel);
    restoreFloat(Scene_OceanHeight, ocean.planeHeight);
    // Near goes into x and far into y, the same layout that SetOceanWaveClip writes.
    restoreVector(Scene_OceanClip, {ocean.clipNear, ocean.clipFar, 0});
    // Each of the room's wave lists is read by the same number that picks the parameter, so it
    // must hold WaveCount values.
    for (int wave = 0; wave < WaveCount; ++wave) {
        restoreFloat(ParameterOfWave(WaveHeight, wave), ocean.waveHeights[wave]);
        restoreFloat(ParameterOfWave(WaveOffset, wave), ocean.waveOffsets[wave]);
        restoreFloat(ParameterOfWave(WaveFrequency, wave), ocean.waveFrequencies[wave]);
        restoreFloat(ParameterOfWave(WaveDirectionX, wave), ocean.waveDirectionsX[wave]);
        restoreFloat(ParameterOfWave(WaveDirectionY, wave), ocean.waveDirectionsY[wave]);
    }
    restoreVector(Scene_PixelFlareColor, room->pixelFlare.color);
    restoreFloat(Scene_PixelFlareCutoff, room->pixelFlare.cutoff);
    restoreVector(Scene_Wind, room->windDirection);
    // Saturation and the accumulation ratio aren't among the values restored here.
    restoreVector(Scene_WindVariation, room->windVariation);
}

void ExecuteCommandOceanEnable(int32_t enable) {
    CZypScene* scene = ActiveScene();
    if (!scene)
        return;
    // In a room its ocean settings are applied together with the switch; elsewhere just the switch
    // changes. In both cases only 1 turns the ocean on.
    if (const RoomSettings* room = SettingsOfPlayersRoom())
        room->ApplyOcean(*scene, enable == 1);
    else
        static_cast<Scene*>(scene)->m_ocean.enabled = enable == 1;
    // Set whichever way the switch went, so that the area knows of the script's choice even when
    // it turned the ocean off.
    ActiveArea()->m_bOceanOverride = true;
}

// An area keeps its fog in its scene, until the player enters another room.
void ExecuteCommandSetAreaFogColor(CGameObject* object, float red, float green, float blue) {
    // The fog belongs to the area that the script names, which needn't be the active one. That is
    // why this doesn't go through Set, but cancels the animation and writes the colour on that
    // area itself.
    if (CArea* area = object ? object->AsCArea() : nullptr) {
        area->m_engineAnimations.Cancel(Scene_FogColor);
        SetTheVector(*area->GetScene(), Scene_FogColor, {red, green, blue});
    }
}

// --- Scripts can't read the saturation, nor do anything with distortion and noise. Those that try run on.

float ExecuteCommandGetNothing() {
    return 0;
}

void ExecuteCommandSetNothing() {}

// The numbers of a parameter's three commands lie this far apart.
constexpr int SetterOffset = 19, AnimatorOffset = 38;

// The functions come in as auto, so each keeps its own signature on the way to the table.
void AddThree(CommandTable& table, int getter, auto get, auto set, auto animate) {
    table.Add(getter, get);
    table.Add(getter + SetterOffset, set);
    table.Add(getter + AnimatorOffset, animate);
}

template <SceneParameter Parameter>
void AddFloat(CommandTable& table, int getter) {
    AddThree(table, getter, ExecuteCommandGetFloat<Parameter>, ExecuteCommandSetFloat<Parameter>,
             ExecuteCommandAnimateFloat<Parameter>);
}

// The setting picks the wave parameters and the names in the warnings, so one line per setting
// registers its three commands.
template <const WaveSetting& Setting>
void AddWaves(CommandTable& table, int getter) {
    AddThree(table, getter, ExecuteCommandGetOceanWave<Setting>, ExecuteCommandSetOceanWave<Setting>,
             ExecuteCommandAnimateOceanWave<Setting>);
}

} // namespace

void AddSceneCommands(CommandTable& table) {
    AddFloat<Scene_AccumulationRatio>(table, 800);
    AddThree(table, 801, ExecuteCommandGetVector<Scene_FogColor>, ExecuteCommandSetVector<Scene_FogColor>,
             ExecuteCommandAnimateVector<Scene_FogColor>);
    AddFloat<Scene_FogNear>(table, 802);
    AddFloat<Scene_FogFar>(table, 803);
    AddFloat<Scene_OceanFresnel>(table, 806);
    AddFloat<Scene_OceanHeight>(table, 807);
    AddThree(table, 808, ExecuteCommandGetVector<Scene_OceanClip>, ExecuteCommandSetOceanWaveClip,
             ExecuteCommandAnimatePair<Scene_OceanClip>);
    AddWaves<WaveHeight>(table, 809);
    AddWaves<WaveOffset>(table, 810);
    AddWaves<WaveFrequency>(table, 811);
    AddWaves<WaveDirectionX>(table, 812);
    AddWaves<WaveDirectionY>(table, 813);

    // From here the numbers are given by hand, because the fixed distances no longer hold. Colour
    // and cutoff have two getters and two setters but share the animator 852, so the animators
    // after it lie 37 above their getters instead of 38.
    table.Add(814, ExecuteCommandGetVector<Scene_PixelFlareColor>);
    table.Add(833, ExecuteCommandSetVector<Scene_PixelFlareColor>);
    table.Add(815, ExecuteCommandGetFloat<Scene_PixelFlareCutoff>);
    table.Add(834, ExecuteCommandSetFloat<Scene_PixelFlareCutoff>);
    table.Add(852, ExecuteCommandAnimatePixelFlareThreshold);
    table.Add(835, ExecuteCommandSetSaturation);
    table.Add(853, ExecuteCommandAnimateSaturation);

    table.Add(817, ExecuteCommandGetVector<Scene_Wind>);
    table.Add(836, ExecuteCommandSetVector<Scene_Wind>);
    // 817 + 37 = 854, where AddThree would have taken 855, the number that animates the wind
    // variation.
    table.Add(854, ExecuteCommandAnimateVector<Scene_Wind>);
    table.Add(818, ExecuteCommandGetVector<Scene_WindVariation>);
    table.Add(837, ExecuteCommandSetWindVariation);
    table.Add(855, ExecuteCommandAnimatePair<Scene_WindVariation>);

    table.Add(107, ExecuteCommandStoreFXStates);
    table.Add(108, ExecuteCommandRestoreFXStates);
    table.Add(856, ExecuteCommandAnimateRestoreRoomDefaults);
    table.Add(1002, ExecuteCommandOceanEnable);
    table.Add(750, ExecuteCommandSetAreaFogColor);

    // 804 and 805 are getters, with setters at 823 and 824 and animators at 842 and 843. 816 is
    // the getter that belongs to the saturation setter 835.
    table.Add({804, 805, 816}, ExecuteCommandGetNothing);
    table.Add({823, 824, 842, 843}, ExecuteCommandSetNothing);
}
