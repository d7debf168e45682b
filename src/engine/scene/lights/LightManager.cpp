/*
 * Narrows the lights of a scene step by step: first those that can shine at all, then those near a
 * volume, then lists sorted for one position. UpdateOncePerSceneLights does the work for the whole
 * scene and blends its ambient light. For a single object, SetupVolumeAffectingLights must run
 * before SortAndPrioritizeLights, which reads its result. The lists made for a position and the
 * lights' m_sortKey are shared and overwritten, so they hold only for the position given last.
 */
#include "engine/scene/LightManager.h"

#include "engine/backend/CZyphra.h"
#include "engine/models/MdlNodeKinds.h"
#include "engine/objects/PartLight.h"

#include <tuple>

namespace {

// A priority of 0 on the light means that the model node's value counts.
int Priority(const PartLight& light) {
    return light.m_lightPriority != 0 ? light.m_lightPriority : light.LightNode()->lightpriority;
}

uintptr_t Identity(const PartLight* light) {
    return reinterpret_cast<uintptr_t>(light);
}

// Whether `a` comes before `b`.
bool lightcmp(const PartLight* a, const PartLight* b) {
    const auto rank = [](const PartLight* light) {
        // Smaller ranks come first, so priority 1 at key 0.9 beats priority 2 at key 0.1. The
        // address settles ties, which gives the sort a strict order.
        return std::tuple(Priority(*light), light->m_affectType, light->m_sortKey, Identity(light));
    };
    return rank(a) < rank(b);
}

// The lights that don't reach the position come last, and among them only the distance counts.
bool ambientlightcmp(const PartLight* a, const PartLight* b) {
    const auto rank = [](const PartLight* light) {
        const bool outOfReach = light->m_sortKey > 1;
        // Out of reach the priority is replaced by 0, so priority 5 at key 1.2 beats priority 1 at
        // key 1.5.
        return std::tuple(outOfReach, outOfReach ? 0 : Priority(*light), light->m_sortKey, Identity(light));
    };
    return rank(a) < rank(b);
}

// The key is the horizontal distance in radii. An animation may have taken the radius away during the frame.
void UpdateSortKey(PartLight& light, const Vector& position) {
    const Vector offset = light.m_worldPosition - position;
    // An offset of 3 and 4 with radius 10 gives 0.5. Without a radius the key is the largest
    // float, which avoids a division by zero and counts as out of reach.
    light.m_sortKey = light.m_radius > 0
                          ? std::sqrt(offset.x * offset.x + offset.y * offset.y) / light.m_radius
                          : std::numeric_limits<float>::max();
}

} // namespace

CZypObjectLightContainer::CZypObjectLightContainer() = default;
CZypObjectLightContainer::~CZypObjectLightContainer() = default;

void LightManager::SetSceneLocalLights(const List<PartLight*>& lights) {
    m_sceneLocalLights.count = m_flareLights.count = 0;
    for (PartLight* light : lights) {
        m_sceneLocalLights.Add(light);
        // The flare list is filled before the dark lights are filtered out, and the filter leaves
        // it alone.
        if (light->LightNode()->flarecolorshifts.count > 0)
            m_flareLights.Add(light);
    }
}

void LightManager::FilterSceneLocalLights() {
    const auto isDark = [](const PartLight* light) {
        return !(light->m_radius > 0) || light->m_color == Vector{} || light->m_affectType == 0;
    };
    m_sceneLocalLights.count -= static_cast<int>(std::ranges::remove_if(m_sceneLocalLights, isDark).size());
}

void LightManager::UpdateOncePerSceneLights(const Vector& focus, float radius, float time) {
    FilterSceneLocalLights();
    SetupVolumeAffectingLights(focus, radius);

    float weight = m_sceneAmbientLight ? m_sceneAmbientLight->m_ambientFade : 0;
    FadeSceneAmbientInOut(&m_sceneAmbientLight, &weight, ChooseSceneAmbientLight(focus), time, LightFadeRate);
    // The fade may have switched to another light or to none, so the weight goes to the light that
    // is current now.
    if (m_sceneAmbientLight)
        m_sceneAmbientLight->m_ambientFade = weight;

    if (CZypInternal::m_nHeadLightEnabled == 1)
        EnableHeadLight();
    else
        ZypDisableHeadLight();
}

PartLight* LightManager::ChooseSceneAmbientLight(const Vector& focus) const {
    PartLight* best = nullptr;
    for (PartLight* light : m_volumeAffectingLights) {
        if (!light->m_sceneAmbientOnly)
            continue;
        UpdateSortKey(*light, focus);
        if (!best || ambientlightcmp(light, best))
            best = light;
    }
    return best;
}

void LightManager::EnableHeadLight() {
    ZypEnableHeadLight();
}

void LightManager::RemoveLight(PartLight* light, Scene*) {
    for (List<PartLight*>* lights : {&m_sceneLocalLights, &m_volumeAffectingLights, &m_illuminationLights,
                                     &m_ambientLights, &m_bumpMapLights, &m_flareLights})
        lights->Remove(light);
    // Light, weight and switch share one index, so all three must go together.
    if (const int index = m_renderLights.IndexOf(light); index >= 0) {
        m_renderLights.DelIndex(index);
        m_renderWeights.DelIndex(index);
        m_renderEnabled.DelIndex(index);
    }
    if (m_sceneAmbientLight == light)
        m_sceneAmbientLight = nullptr;
}

void LightManager::SetupVolumeAffectingLights(const Vector& position, float radius) {
    m_volumeAffectingLights.count = 0;
    for (PartLight* light : m_sceneLocalLights) {
        const Vector offset = light->m_worldPosition - position;
        // The test is a box on the floor plan, without height: with radius 5 and a light of radius
        // 10, an offset of up to 20 along each axis passes.
        if (std::abs(offset.x) - light->m_radius <= 2 * radius &&
            std::abs(offset.y) - light->m_radius <= 2 * radius)
            m_volumeAffectingLights.Add(light);
    }
}

void LightManager::SortAndPrioritizeLights(const Vector& position) {
    m_illuminationLights.count = m_ambientLights.count = m_bumpMapLights.count = 0;
    for (PartLight* light : m_volumeAffectingLights) {
        UpdateSortKey(*light, position);
        if (!light->m_sceneAmbientOnly)
            (light->m_ambientOnly ? m_ambientLights : m_illuminationLights).Add(light);
    }
    std::ranges::sort(m_illuminationLights, lightcmp);
    std::ranges::sort(m_ambientLights, ambientlightcmp);

    // At most one light is taken for bump maps: the first dynamic one among those an object can
    // hold.
    for (int i = 0; i < std::min(m_illuminationLights.count, MaxLightsPerObject); ++i)
        if (m_illuminationLights[i]->m_affectType & LightAffects_Dynamic) {
            m_bumpMapLights.Add(m_illuminationLights[i]);
            break;
        }
}
