// Two ways of darkening that fade with the distance, which the frame itself doesn't use: a patch on the ground
// for each object, and a disc for the light.

#include "engine/objects/PartLight.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Shadows.h"
#include "engine/scene/shadows/ShadowStates.h"
#include "engine/shading/ScreenDrawing.h"

#include <algorithm>

namespace {

constexpr float Darkness = 0.65f;
// A light that reaches farther than this counts as the sun, whose shadows don't fade with the distance from it.
constexpr float LongestReach = 45;

// The radius of the circle that the light reaches on the level of the focus.
float ReachOnGround(const PartLight& light, const Vector& focus) {
    const float height = light.m_worldPosition.z - focus.z;
    return std::sqrt(std::max(ShadowReach(light) * ShadowReach(light) - height * height, 0.0f));
}

Vector Level(const Vector& vector) {
    return {vector.x, vector.y, 0};
}

// The patch begins behind the object and fades out at its sides and toward the shadow's end.
void DrawPatch(Gob& object, const PartLight& light, float darkness, float falloff) {
    const Vector away = Level(object.m_position - light.m_worldPosition);
    const Vector direction = normalize(away);
    Vector min, max;
    object.GetLooseBoundingBox(min, max);
    const float width = magnitude(Level(max - min));
    const Vector side = Vector{direction.y, -direction.x, 0} * width;

    const float height = object.m_boundingBoxMax.z - object.m_boundingBoxMin.z;
    const float lightAboveHead = light.m_worldPosition.z - object.m_position.z - height;
    const float length = lightAboveHead > 0 ? height * magnitude(away) / lightAboveHead : ShadowReach(light);
    const float near = -width / 2, middle = length * light.m_shadowFadeStart, far = length * light.m_shadowFadeEnd;
    const float alpha = std::clamp(darkness - falloff * (std::max(magnitude(away) - width, 0.0f) + near), 0.0f, 1.0f);

    constexpr float outer = 0.75f, inner = 0.5f;
    std::vector<RenderVertexVC> strip;
    const auto add = [&](float row, float column, bool dark) {
        strip.push_back({object.m_position + direction * row + side * column,
                         PackColor(light.m_shadowColor, dark && std::abs(column) == inner ? alpha : 0)});
    };
    for (const float column : {outer, inner, -inner, -outer}) {
        add(near, column, true);
        add(middle, column, true);
    }
    for (const float column : {-outer, -inner, inner, outer}) {
        add(middle, column, true);
        add(far, column, false);
    }
    const ScopedRenderState bothSides(D3DRS_CULLMODE, D3DCULL_NONE);
    DrawColoredVertices(D3DPT_TRIANGLESTRIP, strip);
}

} // namespace

void Scene::ProjectAndDrawPerGobShadows(PartLight& light, float alpha, int stencilBits, List<Gob*>& objects) {
    constexpr float volumeOffset = 0.5f;
    if (ShadowReach(light) == 0)
        return;
    const float radius = ReachOnGround(light, m_vFocus);
    const float falloff = ShadowReach(light) <= LongestReach && radius > 0 ? Darkness * alpha / radius : 0;
    for (Gob* object : objects) {
        SetShadowStencilBuffer();
        BeginShadowVolumes(light, volumeOffset);
        ProjectDynamicShadow(object, &light);
        BeginDarkening(stencilBits);
        DrawPatch(*object, light, Darkness * alpha, falloff);
    }
}

void Scene::RenderStencilShadowsForThisLight(PartLight& light, float alpha, int stencilBits) {
    constexpr int sides = 9;
    if (ShadowReach(light) == 0)
        return;
    const bool isSun = ShadowReach(light) > LongestReach;
    const Vector centre = isSun ? m_vFocus : Vector{light.m_worldPosition.x, light.m_worldPosition.y, m_vFocus.z};
    const float radius = isSun ? LongestReach : ReachOnGround(light, m_vFocus);

    std::vector<RenderVertexVC> fan{{centre, PackColor(light.m_shadowColor, Darkness * alpha)}};
    for (int corner = 0; corner <= sides; ++corner) {
        const float angle = corner * 2 * HalfTurn / sides;
        fan.push_back({centre + Vector{std::cos(angle), std::sin(angle), 0} * radius, PackColor(light.m_shadowColor, 0)});
    }
    BeginDarkening(stencilBits);
    DrawColoredVertices(D3DPT_TRIANGLEFAN, fan);
    Dx9State::SetRenderState(D3DRS_ZENABLE, TRUE);
}
