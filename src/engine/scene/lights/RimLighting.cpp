// The rim light of an object is a light behind it, which outlines it for the camera.

#include "engine/FrameGlobals.h"
#include "engine/objects/PartLight.h"
#include "engine/scene/Camera.h"
#include "engine/scene/LightManager.h"

#include <tuple>

namespace {

// A rim light must be nearer than this share of its radius.
constexpr float RimLightReach = 0.5625f;

// The light is chosen for a point at this share of the object's height.
constexpr float RimPointHeight = 0.9f;

bool CanOutline(const PartLight& light, const Vector& point, const Vector& eye) {
    return light.m_rimLightColor != Vector{} && (light.m_affectType & LightAffects_Dynamic) &&
           light.m_sortKey < RimLightReach && dot(point - eye, point - light.m_worldPosition) < 0;
}

// Whether `b` makes the better rim light of two that can outline.
bool rimlightcmp(const PartLight* a, const PartLight* b) {
    const auto rank = [](const PartLight* light) {
        return std::tuple(light->m_radius, light->m_sortKey, reinterpret_cast<uintptr_t>(light));
    };
    return rank(a) < rank(b);
}

} // namespace

void ZypSetRimLightFadeEnabled(bool enabled) {
    g_bRimLightFadeEnabled = enabled;
}

PartLight* LightManager::DetermineRimLightForThisPosition(const Vector& position) {
    if (!enablerimlighting || !CurrentCamera)
        return nullptr;
    PartLight* best = nullptr;
    for (PartLight* light : m_illuminationLights)
        if (CanOutline(*light, position, CurrentCamera->m_position) && (!best || rimlightcmp(best, light)))
            best = light;
    return best;
}

void Gob::SetupRimLighting(LightManager* manager) {
    if (!enablerimlighting) {
        m_rimColor = {};
        return;
    }
    Vector min, max;
    GetLooseBoundingBox(min, max);
    const Vector point = m_position + zaxis * (RimPointHeight * (max.z - min.z));

    Vector color{};
    Vector position = m_rimLightPosition;
    bool jumps = !g_bRimLightFadeEnabled;
    if (const PartLight* light = manager->DetermineRimLightForThisPosition(point)) {
        position = light->m_worldPosition;
        const float squaredRadius = light->m_radius * light->m_radius;
        color = light->m_rimLightColor * (1 - std::min(magnitudesqr(point - position) / squaredRadius, 1.f));
        jumps |= !GetObjectFlags(ObjectFlag::RimLightSet);
        SetObjectFlags(ObjectFlag::RimLightSet);
    }

    const float share = jumps ? 1 : std::min(DeltaT, 1.f);
    m_rimColor = color * share + m_rimColor * (1 - share);
    m_rimLightPosition = position * share + m_rimLightPosition * (1 - share);
}
