/*
 * Draws the lens flares of the lights in m_flareLights as textured quads that add light to the
 * picture. Each light must be in reach and near the view axis. A hit test from the eye then moves
 * its m_flareWeight towards 0 or 1, and a weight above 0 is drawn. The weight is kept in the
 * light, so a flare can fade over several frames. Render states change only once a flare is really
 * drawn, and all quads share one vertex pool.
 */
#include "engine/scene/Scene.h"

#include "engine/FrameGlobals.h"
#include "engine/backend/D3DRender.h"
#include "engine/backend/Zyphra.h"
#include "engine/models/MdlNodeKinds.h"
#include "engine/objects/CHitInfo.h"
#include "engine/objects/PartLight.h"
#include "engine/scene/Camera.h"
#include "engine/scene/LightManager.h"
#include "engine/shading/PixelEffects.h"
#include "engine/textures/CZypTexture.h"

#include <cstring>
#include <optional>

using namespace Zyphra;

namespace {

// A light has no flare when it lies farther off the view axis than the angle of this cosine.
constexpr float LeastFacing = 0.7f;

// The quads lie on a plane this far in front of the eye.
constexpr float FlarePlaneDistance = 2;
// An element of size 3 at full falloff gets a half side of 0.3, which is a quad 0.6 wide on the
// flare plane.
constexpr float HalfSideOfUnitFlare = 0.1f;

using FlareQuad = std::array<RenderVertexVTC, 4>;

// Holds the states and matrices for drawing added light in eye space.
class FlareStates {
public:
    explicit FlareStates(bool sceneHasFog) {
        D3DRender::Disable(EnableLighting);
        // Depth plays no part in the drawing, so whether something covers the light is decided by
        // IsHidden alone.
        D3DRender::Disable(EnableDepthTest);
        D3DRender::SetBlendMode(BlendOne, BlendOne);
        // Fog would mix its colour into the quads and so add light even where their texture is
        // black.
        if (sceneHasFog)
            m_fogOff.emplace(D3DRS_FOGENABLE, FALSE);

        // With both matrices reset, coordinates are those of the eye. The world stack must come
        // last: it stays selected, and the Translate below and the pushes in DrawQuad act on it.
        for (const ZyphraTransStates stack : {TransformView, TransformWorld}) {
            D3DRender::cm_dwCurrentTransformState = stack;
            D3DRender::PushCurrentMatrix();
            D3DRender::LoadIdentity();
        }
        // The eye looks along negative z.
        D3DRender::Translate({0, 0, -FlarePlaneDistance});
        EnableDecalShader();
    }

    ~FlareStates() {
        // This sets ordinary alpha blending, whatever mode was in use before the flares.
        D3DRender::SetBlendMode(BlendSrcAlpha, BlendInvSrcAlpha);
        D3DRender::Enable(EnableDepthTest);
        D3DRender::Enable(EnableLighting);
        for (const ZyphraTransStates stack : {TransformWorld, TransformView}) {
            D3DRender::cm_dwCurrentTransformState = stack;
            D3DRender::PopCurrentMatrix();
        }
        D3DRender::EnablePixelShaders(PixelEffect::Decal, false);
    }

private:
    std::optional<ScopedRenderState> m_fogOff;
};

// The four lists run in parallel, so the shortest decides: lengths 3, 3, 2 and 3 give two
// elements.
int CountElements(const MdlNodeLight& node) {
    return std::min({node.m_textures.count, node.flaresizes.count, node.flarepositions.count,
                     node.flarecolorshifts.count});
}

bool IsInReachAndAhead(const PartLight& light, Camera& camera) {
    const Vector toLight = light.m_worldPosition - camera.m_position;
    const float distance = magnitude(toLight);
    // A cosine of 0.7 allows about 45 degrees off the axis. DrawFlare depends on both conditions:
    // they keep its falloff from going negative and the light in front of the eye.
    return distance <= light.LightNode()->flareradius &&
           dot(toLight / distance, camera.GetLookDir()) >= LeastFacing;
}

bool IsHidden(const PartLight& light, Scene& scene, const Vector& eye) {
    CHitInfo query;
    query.m_visibleObjectsOnly = true;
    query.m_useCollisionParts = true;
    query.m_testMeshes = false;
    query.SetMaterialRequirement(FaceBlocksFlares, true);
    // A room hides the light as well as an object does, since every result but SceneHit_Nothing
    // counts.
    return scene.HitCheck(eye, light.m_worldPosition, nullptr, &query) != SceneHit_Nothing;
}

void UpdateWeight(PartLight& light, Scene& scene, const Vector& eye) {
    if (light.LightNode()->flarehitcheck != 1) {
        light.m_flareWeight = 1;
        return;
    }
    // Without fading the step is 1, so the weight jumps straight to 0 or 1. With a step of 0.1 a
    // full change takes ten frames.
    const float step = g_bRimLightFadeEnabled ? LightFadeRate * DeltaT : 1;
    const float change = IsHidden(light, scene, eye) ? -step : step;
    light.m_flareWeight = std::clamp(light.m_flareWeight + change, 0.f, 1.f);
}

uint32_t OpaqueColor(const Vector& color) {
    const auto channel = [](float value) {
        // Clamping keeps a channel from spilling into its neighbours, as colour shifts can push
        // the sum outside 0 to 1. A value of 0.5 gives 127.5 and rounds to 128.
        return static_cast<uint32_t>(FloatToInt(std::round(std::clamp(value, 0.f, 1.f) * 255)));
    };
    return D3DCOLOR_XRGB(channel(color.x), channel(color.y), channel(color.z));
}

void DrawQuad(uint32_t pool, const Vector& centre, float half, uint32_t color) {
    const FlareQuad quad{{{{-half, -half, 0}, color, 0, 0},
                          {{half, -half, 0}, color, 1, 0},
                          {{half, half, 0}, color, 1, 1},
                          {{-half, half, 0}, color, 0, 1}}};
    // Discarding hands out fresh memory, so the previous quad can still be waiting to be drawn
    // although the pool is the same. If the lock fails, this element is left out.
    void* vertices = D3DRender::LockPool(pool, 0, 0, D3DLOCK_DISCARD);
    if (!vertices)
        return;
    std::memcpy(vertices, quad.data(), sizeof quad);
    D3DRender::UnlockPool(pool);

    // The push keeps the shift to the flare plane intact for the next element.
    D3DRender::PushCurrentMatrix();
    D3DRender::Translate(centre);
    D3DRender::RenderObjectsVTCQuad(pool, quad.size());
    D3DRender::PopCurrentMatrix();
}

// The elements lie along the line from the centre of the view through the light.
void DrawFlare(const PartLight& light, const Camera& camera, uint32_t pool) {
    const MdlNodeLight& node = *light.LightNode();
    const Vector inEyeSpace = camera.ToEyeSpace(light.m_worldPosition);
    const float distance = magnitude(inEyeSpace);
    // Projects the light onto the flare plane: (3, 0, -6) is scaled by 2/6 and lands at (1, 0). An
    // element at position 1 then covers the light, 0 is the centre of the view, and -1 the
    // mirrored point.
    const Vector onPlane = Vector{inEyeSpace.x, inEyeSpace.y, 0} * (FlarePlaneDistance / -inEyeSpace.z);
    const float facing = -inEyeSpace.z / distance;
    // Falls from 1 at the eye to 0 at the radius, and shrinks the quads as well as dimming them.
    // Radius 100 and distance 25 give 0.75.
    const float falloff = (node.flareradius - distance) / node.flareradius;
    const float brightness = facing * facing * light.m_flareWeight * falloff;

    for (int i = 0; i < CountElements(node); ++i) {
        node.m_textures[i]->Bind();
        DrawQuad(pool, node.flarepositions[i] * onPlane, node.flaresizes[i] * falloff * HalfSideOfUnitFlare,
                 OpaqueColor(brightness * (light.m_color + node.flarecolorshifts[i])));
    }
}

} // namespace

void Scene::RenderLensFlares() {
    std::optional<FlareStates> states;
    for (PartLight* light : m_pLightManager->m_flareLights) {
        // A light skipped here keeps its weight, so one that left the view at 0.4 goes on from 0.4
        // when it returns.
        if (CountElements(*light->LightNode()) == 0 || !IsInReachAndAhead(*light, *CurrentCamera))
            continue;
        // The update has to precede the test for zero, or a hidden light could never regain its
        // flare.
        UpdateWeight(*light, *this, CurrentCamera->m_position);
        if (light->m_flareWeight <= 0)
            continue;

        if (renderListToken == NoPool)
            D3DRender::RequestPool(VertexPool, sizeof(FlareQuad), UsageDynamicWriteOnly, VertexFormatVTC,
                                   &renderListToken);
        // The states are set for the first flare only and are undone when the function returns.
        if (!states)
            states.emplace(m_fog.on != 0);
        DrawFlare(*light, *CurrentCamera, renderListToken);
    }
}
