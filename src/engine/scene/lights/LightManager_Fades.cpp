/*
 * Moves light weights by a step of rate times elapsed time, so that lights whose node allows
 * fading come and go smoothly. An object's container carries the weights from one call to the
 * next: the new choice is worked out from it in a LightChoice and then stored back. A shadow light
 * takes over only after the old one has run out, while the scene's ambient light blends both
 * colours meanwhile.
 */
#include "engine/scene/LightManager.h"

#include "engine/models/MdlNodeKinds.h"
#include "engine/objects/PartLight.h"

namespace {

bool Fades(const PartLight& light) {
    return light.LightNode()->fadingLight != 0;
}

float FadedIn(const PartLight& light, float weight, float step, float fullWeight) {
    return Fades(light) ? std::min(weight + step, fullWeight) : fullWeight;
}

// The result can fall below 0, and a light that doesn't fade is gone at once.
float FadedOut(const PartLight& light, float weight, float step) {
    return Fades(light) ? weight - step : 0;
}

// Changing a weak pointer searches the light's watchers, and every lit object is among those.
void Watch(SafePointer<PartLight>& pointer, PartLight* light) {
    if (pointer != light)
        pointer = light;
}

float WeightIn(const CZypObjectLightContainer& container, const PartLight* light) {
    for (int i = 0; i < container.m_count; ++i)
        if (container.m_lights[i] == light)
            return container.m_weights[i];
    // A light that is new to the container starts its fade from 0.
    return 0;
}

// The next content of a container.
class LightChoice {
public:
    explicit LightChoice(int limit)
        : m_limit(std::min(limit, MaxLightsPerObject)) {}

    bool IsFull() const { return m_count >= m_limit; }
    bool Has(const PartLight* light) const { return std::ranges::find(m_lights, light) != m_lights.end(); }

    void Add(PartLight* light, float weight) {
        m_lights[m_count] = light;
        m_weights[m_count++] = weight;
    }

    PartLight* FirstShadowLight() const {
        for (PartLight* light : m_lights)
            if (light && light->m_shadow)
                return light;
        return nullptr;
    }

    void StoreIn(CZypObjectLightContainer& container) const {
        // The loop runs over all places, so that those past the count let go of their old lights.
        for (int i = 0; i < MaxLightsPerObject; ++i)
            Watch(container.m_lights[i], m_lights[i]);
        container.m_weights = m_weights;
        container.m_count = m_count;
    }

private:
    std::array<PartLight*, MaxLightsPerObject> m_lights{};
    std::array<float, MaxLightsPerObject> m_weights{};
    int m_count = 0;
    int m_limit;
};

} // namespace

void LightManager::FadeIlluminationLightsInOut(float time, int maxLights, int affectKind,
                                               CZypObjectLightContainer* container) {
    const float step = LightFadeRate * time;
    LightChoice choice(maxLights);
    // The list is sorted, so when places run short the first in rank win. Every bit of affectKind
    // must be set in the light.
    for (PartLight* light : m_illuminationLights)
        if (!choice.IsFull() && (light->m_affectType & affectKind) == affectKind)
            choice.Add(light, FadedIn(*light, WeightIn(*container, light), step, 1));

    // A light that is no longer chosen fades out only while there is a place to spare.
    for (int i = 0; i < container->m_count && !choice.IsFull(); ++i) {
        PartLight* light = container->m_lights[i];
        if (!light || choice.Has(light))
            continue;
        if (const float weight = FadedOut(*light, container->m_weights[i], step); weight > 0)
            choice.Add(light, weight);
    }
    // Storing has to wait until here, because both loops still read the old lights and weights.
    choice.StoreIn(*container);

    PartLight* shadowLight = container->m_shadowLight;
    FadeLightInOut(&shadowLight, &container->m_shadowWeight, choice.FirstShadowLight(), time, LightFadeRate);
    Watch(container->m_shadowLight, shadowLight);
}

void LightManager::FadeLightInOut(PartLight** current, float* weight, PartLight* wanted, float time,
                                  float rate) {
    const float step = time * rate;
    if (wanted && wanted == *current) {
        *weight = std::min(*weight + step, wanted->m_shadowAlpha);
        return;
    }
    // The old light must run out before the new one shows. If it fades, weight 0.5 and step 0.2
    // take three calls, and the third already gives the new one its first step.
    if (*current) {
        *weight = FadedOut(**current, *weight, step);
        if (*weight > 0)
            return;
    }
    *current = wanted;
    if (wanted)
        *weight = FadedIn(*wanted, 0, step, wanted->m_shadowAlpha);
}

void LightManager::FadeSceneAmbientInOut(PartLight** current, float* weight, PartLight* wanted, float time,
                                         float rate) {
    const float step = time * rate;
    if (wanted && !*current) {
        *current = wanted;
        *weight = FadedIn(*wanted, 0, step, 1);
        m_sceneAmbientColor = *weight * wanted->m_color;
        return;
    }

    // If the two differ here, the current light can't be null, as that case returned above.
    if (wanted == *current) {
        *weight = std::min(*weight + step, 1.f);
    } else {
        *weight = FadedOut(**current, *weight, step);
        if (*weight <= 0)
            *current = wanted;
    }
    const auto colorOf = [](const PartLight* light) { return light ? light->m_color : Vector{}; };
    // At weight 0.25 a quarter of the old colour mixes with three quarters of the wanted one.
    // After the handover both are the same light, so its full colour stays while the weight climbs
    // from about 0.
    m_sceneAmbientColor = *weight * colorOf(*current) + (1 - *weight) * colorOf(wanted);
}
