/*
 * Holds the lights for drawing as three parallel lists, of light, weight and switch, and hands
 * them to the vertex programs. SetupRenderLights fills the lists, either through an object's
 * container, whose weights fade, or straight from the sorted lights. After that, lights can be
 * switched off and on without losing their place. The constants are loaded from the enabled lights
 * alone, so SetupVertexProgramLightShaderConstants has to run after the setup and any switching.
 */
#include "engine/scene/LightManager.h"

#include "engine/objects/PartLight.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Scene.h"
#include "engine/shading/VertexPrograms.h"

namespace {

// At the distance d, 1 / (1 + falloff * d * d) is left of a light.
float Falloff(const PartLight& light) {
    constexpr float FalloffAtRadius = 4.5f;
    constexpr float LeastSquaredRadius = 1e-12f;
    // A radius of 3 gives 4.5 / 9 = 0.5, and at the radius itself 1 / (1 + 4.5), about 0.18, is
    // left. The lower bound avoids a division by zero.
    return FalloffAtRadius / std::max(light.m_radius * light.m_radius, LeastSquaredRadius);
}

// As it stands, it describes a place without a light.
struct LightConstants {
    void Load(int index) const {
        // The registers run downwards: light 0 starts at FirstLight, and each further light
        // RegistersPerLight below the last.
        const unsigned first = VertexRegister::FirstLight - VertexRegister::RegistersPerLight * index;
        SetVertexConstant(first, position, 0);
        SetVertexConstant(first - 1, ambient, 1);
        SetVertexConstant(first - 2, diffuse, 1);
        SetVertexConstant(first - 3, Vector{}, 1);
        SetVertexConstant(first - 4, attenuation, 1);
    }

    Vector position{};
    Vector ambient{};
    Vector diffuse{};
    Vector attenuation{1, 1, 1};
};

} // namespace

void LightManager::SetupRenderLights(const Vector& position, float radius, float time, int maxLights,
                                     int affectKind, CZypObjectLightContainer* container) {
    SetupVolumeAffectingLights(position, radius);
    SortAndPrioritizeLights(position);
    // Without a container there are no earlier weights to fade from: the lights get weight 1, and
    // affectKind isn't looked at.
    if (container) {
        FadeIlluminationLightsInOut(time, maxLights, affectKind, container);
        SetupRenderLights(container);
        return;
    }
    ClearRenderLights();
    for (int i = 0; i < std::min(maxLights, m_illuminationLights.count); ++i)
        AddRenderLight(m_illuminationLights[i], 1);
    RefreshRenderLights();
}

void LightManager::SetupRenderLights(CZypObjectLightContainer* container) {
    SetupRenderLights(container->m_lights.data(), container->m_weights.data(), container->m_count);
}

void LightManager::SetupRenderLights(const SafePointer<PartLight>* lights, const float* weights, int count) {
    ClearRenderLights();
    // A watched light may have gone since it was stored, so null entries are skipped. Without
    // weights each light counts fully.
    for (int i = 0; i < count; ++i)
        if (lights[i])
            AddRenderLight(lights[i], weights ? weights[i] : 1);
    RefreshRenderLights();
}

void LightManager::ClearRenderLights() {
    m_bChanged = true;
    // Just the counts are reset; AddRenderLight still compares the old pointers in the slots.
    m_renderLights.count = m_renderWeights.count = m_renderEnabled.count = 0;
}

void LightManager::AddRenderLight(PartLight* light, float weight) {
    // Objects that are drawn in a row mostly share their lights, so the slot often watches this one already.
    m_renderLights.EnsureCapacity(m_renderLights.count + 1);
    if (SafePointer<PartLight>& slot = m_renderLights[m_renderLights.count++]; slot != light)
        slot = light;
    m_renderWeights.Add(weight);
    m_renderEnabled.Add(true);
}

void LightManager::RefreshRenderLights() {
    if (!currentscene)
        return;
    Vector color = m_sceneAmbientColor;
    for (const PartLight* light : m_ambientLights)
        color += light->m_color * light->m_ambientFade;
    // The ambient lights are those of the last sort, so this colour belongs to the position set up
    // last. The cap works on each component: 0.8 and 0.5 give 1, not 1.3.
    currentscene->m_vAmbientColor = VectorMin(color, {1, 1, 1});
}

bool LightManager::GetAndSetIsChanged() {
    // Reading also clears the flag, so a second call returns false until the lights are set up
    // again.
    return std::exchange(m_bChanged, false);
}

void LightManager::SwitchRenderLight(PartLight* light, bool on) {
    if (const int index = m_renderLights.IndexOf(light); index >= 0)
        m_renderEnabled[index] = on;
}

void LightManager::EnableThisLight(PartLight* light) {
    SwitchRenderLight(light, true);
}

void LightManager::DisableThisLight(PartLight* light) {
    SwitchRenderLight(light, false);
}

void LightManager::EnableBumpMapLights() {
    for (PartLight* light : m_bumpMapLights)
        EnableThisLight(light);
    RefreshRenderLights();
}

void LightManager::DisableBumpMapLights() {
    for (PartLight* light : m_bumpMapLights)
        DisableThisLight(light);
    RefreshRenderLights();
}

// The visit gets a running index, the light and its weighted colour. Returns the number of visits.
template <class Visit>
int LightManager::ForEachEnabledLight(int limit, Visit visit) const {
    // The limit counts visits, not slots. With slots 0 to 3 and slot 1 switched off, slots 0, 2
    // and 3 get the indices 0, 1 and 2.
    int visited = 0;
    for (int i = 0; i < m_renderLights.count && visited < limit; ++i)
        if (const PartLight* light = m_renderLights[i]; light && m_renderEnabled[i])
            visit(visited++, *light, light->m_color * m_renderWeights[i]);
    return visited;
}

Vector LightManager::GetAmbientLightAtPosition(const Vector& position, int count) const {
    Vector sum{};
    ForEachEnabledLight(count, [&](int, const PartLight& light, const Vector& color) {
        if (light.m_ambientOnly)
            sum += color / (1 + Falloff(light) * magnitudesqr(position - light.m_position));
    });
    return sum;
}

void LightManager::GetDiffuseLightColors(int count, Vector* colors) const {
    std::fill_n(colors, count, Vector{});
    ForEachEnabledLight(count, [&](int index, const PartLight& light, const Vector& color) {
        // An ambient light leaves black at its index, so that the colours keep the same numbering
        // as the loaded constants.
        if (!light.m_ambientOnly)
            colors[index] = color;
    });
}

void LightManager::SetupVertexProgramLightShaderConstants(int count, bool, bool eyeSpace) const {
    if (!CurrentCamera)
        return;
    CurrentCamera->SetCameraToWorldConstants();
    SetVertexConstant(VertexRegister::ColorLimits, 1, 1, 1, 0);
    SetVertexConstant(VertexRegister::CameraPosition, CurrentCamera->m_position, 1);

    const int loaded =
        ForEachEnabledLight(count, [&](int index, const PartLight& light, const Vector& color) {
            LightConstants constants;
            constants.position =
                eyeSpace ? CurrentCamera->ToEyeSpace(light.m_worldPosition) : light.m_worldPosition;
            (light.m_ambientOnly ? constants.ambient : constants.diffuse) = color;
            constants.attenuation = {1, 0, Falloff(light)};
            constants.Load(index);
        });
    // The rest is filled with dark lights, or those of an earlier drawing would stay in the
    // registers: with count 8 and 3 loaded, these are indices 3 to 7.
    for (int index = loaded; index < count; ++index)
        LightConstants{}.Load(index);
}
