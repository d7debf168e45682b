// The shadow pass of a frame: who casts, their volumes, and the darkening of what lies inside.

#include "engine/FrameGlobals.h"
#include "engine/backend/RenderSettings.h"
#include "engine/models/Model.h"
#include "engine/objects/PartLight.h"
#include "engine/scene/CZypObjectLightContainer.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Shadows.h"
#include "engine/scene/shadows/ShadowStates.h"
#include "engine/shading/PixelEffects.h"
#include "engine/shading/ScreenDrawing.h"
#include "engine/shading/VertexPrograms.h"

#include <algorithm>

namespace {

// A lower light would throw the shadow of a figure's head to the horizon.
constexpr float LeastLightHeight = 1.75f;
// Alphas up to this count as invisible, so an object that has faded out casts nothing.
constexpr float LeastCasterAlpha = 0.000001f;

// Holds when no component of the point lies below min or above max. Points on the border are
// inside.
bool IsWithin(const Vector& point, const Vector& min, const Vector& max) {
    return VectorMin(point, min) == min && VectorMax(point, max) == max;
}

// One shot of the campaign is drawn without shadows. It is known by its camera and its light.
bool IsShotWithoutShadows(const PartLight& light) {
    constexpr float viewAngle = 60;
    return CurrentCamera && CurrentCamera->GetViewAngle() == viewAngle &&
           IsWithin(CurrentCamera->GetPosition(), {-10.8f, 2.4f, 18}, {-10.5f, 2.8f, 18.4f}) &&
           IsWithin(light.m_worldPosition, {283.6f, -483.5f, 552.2f}, {283.7f, -483.4f, 552.3f});
}

bool CastsShadow(const Gob& object) {
    if (object.m_shadowMode == ShadowMode::Off || !object.GetObjectFlags(ObjectFlag::HasGeometry) ||
        !object.HasModelFlag(ModelFlag::Character) || object.GetModAlpha() <= LeastCasterAlpha)
        return false;
    // In a cutscene neither the distance nor the fading of the level of detail takes the shadow
    // away.
    return object.IsInCutscene() || (object.GetLODDistance() <= shadowlodfar && object.GetLODAlpha() > LeastCasterAlpha);
}

// The object's box is stretched to hold its shadow on the level of its feet.
bool ShadowIsInView(Gob& object, const Vector& light, const Camera& camera) {
    Vector min, max;
    object.GetLooseBoundingBox(min, max);
    // The top is taken to be at least 1 below the light, which keeps the divisor negative and the
    // growth at 1 or more, even for a light beside or under the object.
    const float top = std::min(max.z - light.z, -1.0f);
    // With the light at height 10 and a box from 0 to 2, top is -8 and growth is -10 / -8 = 1.25.
    // A corner 4 to the side of the light then moves out to 5, where the shadow of the box's upper
    // edge meets the ground.
    const float growth = std::min(min.z - light.z, top) / top;
    const Vector stretchedMin = light + (min - light) * growth;
    const Vector stretchedMax = light + (max - light) * growth;
    // The original box stays included, and the heights remain its own, since only the sideways
    // extent grows.
    min = VectorMin(min, {stretchedMin.x, stretchedMin.y, min.z});
    max = VectorMax(max, {stretchedMax.x, stretchedMax.y, max.z});
    return std::ranges::none_of(camera.m_viewVolume, [&](const Plane& plane) { return BoxAbovePlane(min, max, plane) > 0; });
}

void BeginShadowPass(int stencilBits) {
    D3DRender::ClearStage(D3DRender::cm_uiCurrentStage);
    Dx9State::SetRenderState(D3DRS_ALPHATESTENABLE, FALSE);
    Dx9State::SetRenderState(D3DRS_LIGHTING, FALSE);
    Dx9State::SetRenderState(D3DRS_STENCILENABLE, TRUE);
    // The volumes and the darkening must leave the depth of the scene as it is.
    Dx9State::SetRenderState(D3DRS_ZWRITEENABLE, FALSE);
    D3DRender::DisableClientState(Zyphra::ClientNormals);
    D3DRender::DisableClientState(Zyphra::ClientTexCoords);
    D3DRender::SetBlendMode(Zyphra::BlendSrcAlpha, Zyphra::BlendInvSrcAlpha);
    // Has to be in place before RenderShadows clears the stencil. EndShadowPass sets it back to 0.
    D3DRender::cm_dwClearStencil = UnshadowedStencilValue(stencilBits);
}

void EndShadowPass() {
    constexpr DWORD lowStencilBits = 15;
    D3DRender::EnableClientState(Zyphra::ClientNormals);
    D3DRender::EnableClientState(Zyphra::ClientTexCoords);
    // These are fixed values and not the ones from before the pass, so a caller that needs others
    // must set them afterwards.
    for (const auto state : {D3DRS_ZWRITEENABLE, D3DRS_LIGHTING, D3DRS_ALPHATESTENABLE, D3DRS_ZENABLE})
        Dx9State::SetRenderState(state, TRUE);
    Dx9State::SetRenderState(D3DRS_STENCILENABLE, FALSE);
    // The 0 comes before the clearing, so that whatever uses the stencil next doesn't start from
    // the value of the shadow pass.
    D3DRender::cm_dwClearStencil = 0;
    ClearStencilBuffer();
    Dx9State::SetRenderState(D3DRS_STENCILFUNC, D3DCMP_ALWAYS);
    Dx9State::SetRenderState(D3DRS_STENCILREF, 0);
    Dx9State::SetRenderState(D3DRS_STENCILMASK, lowStencilBits);
    D3DRender::SetStencilOperations(D3DSTENCILOP_ZERO, D3DSTENCILOP_ZERO, D3DSTENCILOP_ZERO);
}

// The corners span -1 to 1, which covers the viewport only inside the screen space that
// RenderFullScreenShadows sets up.
void FillViewport(uint32_t color) {
    const RenderVertexVC corners[] = {{{-1, -1, 0}, color}, {{1, -1, 0}, color}, {{-1, 1, 0}, color}, {{1, 1, 0}, color}};
    DrawColoredVertices(D3DPT_TRIANGLESTRIP, corners);
}

// Lays the mask in the frame-buffer texture over the viewport, with four taps around each pixel.
void DrawBlurredMask(const Vector& color, const TextureWindow& viewport) {
    constexpr float tapWeight = 0.35f, tapPixels = 2;
    // In texture coordinates: for a full viewport on a screen 1000 pixels wide this is 2 / 1000 =
    // 0.002, or two pixels across.
    const float distance = tapPixels / (viewport.width * g_nScreenWidth);
    std::array<TextureWindow, D3DRender::TextureStageCount> taps;
    for (unsigned stage = 0; stage < taps.size(); ++stage) {
        SetScreenTexture(stage, D3DRender::cm_FrameBufTargetTexture);
        taps[stage] = viewport;
        // Stages 0 to 3 go to (-, -), (+, -), (-, +) and (+, +), the four diagonal directions.
        taps[stage].u += stage % 2 ? distance : -distance;
        taps[stage].v += stage / 2 ? distance : -distance;
    }
    // The shape of the shadows is already in the mask, and the stencil would cut off the blurred
    // edge outside it.
    Dx9State::SetRenderState(D3DRS_STENCILENABLE, FALSE);
    D3DRender::EnableStandardVertexShader(Zyphra::VertexFormatVT4);
    D3DRender::EnablePixelShaders(PixelEffect::FullScreenShadow, true);
    SetPixelConstant(0, tapWeight, tapWeight, tapWeight, tapWeight);
    SetPixelConstant(1, color, 1);
    DrawScreenQuad(taps);
    D3DRender::EnablePixelShaders(PixelEffect::FullScreenShadow, false);
    ClearTextureStages();
}

} // namespace

void Scene::RenderShadows() {
    g_bShadowBlurThisFrame = enableshadowblur && D3DRender::GetFrameBufferTexturesLoaded();
    const int stencilBits = ZypGetAvailableStencilBits();
    const CZypObjectLightContainer* lights = m_focusObject.m_lightContainer.get();
    PartLight* const light = lights ? static_cast<PartLight*>(lights->m_shadowLight) : nullptr;
    // Leaves before BeginShadowPass, so there are no states to put back.
    if (light && IsShotWithoutShadows(*light))
        return;

    BeginShadowPass(stencilBits);
    List<Gob*> full, other;
    // For a focus at height 10 the light must be above 11.75. Without a suitable light the list
    // stays empty, and so the light is not dereferenced below.
    if (light && light->m_worldPosition.z > m_vFocus.z + LeastLightHeight)
        GetShadowGobsForThisLight(*light, full, other);
    if (full.count > 0) {
        // Cleared once for all casters. Their volumes gather in one stencil buffer that is
        // darkened in a single step, so overlapping shadows don't add up.
        ClearStencilBuffer();
        for (Gob* object : full) {
            BeginShadowVolumes(*light, 0);
            ProjectDynamicShadow(object, light);
        }
        D3DVIEWPORT9 viewport;
        D3DRender::cm_lpd3dDevice->GetViewport(&viewport);
        // Maps 0, 400 and 800 of 800 pixels to -1, 0 and 1. Sizes go through the same formula as
        // corners, which RenderFullScreenShadows undoes. The float factor prevents an integer
        // division.
        const auto across = [](DWORD pixels, int screen) { return 2.0f * pixels / screen - 1; };
        RenderFullScreenShadows(light, across(viewport.X, g_nScreenWidth), across(viewport.Y, g_nScreenHeight),
                                across(viewport.Width, g_nScreenWidth), across(viewport.Height, g_nScreenHeight), stencilBits);
    }
    // Also needed when nothing casts, because BeginShadowPass has changed the states in any case.
    EndShadowPass();
}

void Scene::GetShadowGobsForThisLight(PartLight& light, List<Gob*>& full, List<Gob*>& other) {
    // Compares squares to save the root. The limit itself is outside: an offset of (3, 4, 0) gives
    // 25, which is not less than 5 * 5.
    const auto isWithin = [](float distance, const Vector& offset) { return magnitudesqr(offset) < distance * distance; };
    for (const List<Gob*>& objects : m_objects) {
        for (int i = objects.count - 1; i >= 0; --i) {
            Gob& object = *objects[i];
            if (!CastsShadow(object) || !isWithin(ShadowReach(light), object.m_position - light.m_worldPosition))
                continue;
            // Objects beyond the end of the fog are left out, as are those whose stretched box is
            // out of view. Without a camera neither test applies.
            if (CurrentCamera && (!isWithin(m_fog.end, object.m_position - CurrentCamera->GetPosition()) ||
                                  !ShadowIsInView(object, light.m_worldPosition, *CurrentCamera)))
                continue;
            (object.m_shadowMode == ShadowMode::Full ? full : other).Add(&object);
        }
    }
}

// (x0, y0) is the viewport's corner and (x1, y1) its size, where -1 stands for no pixels and 1 for the screen's.
void Scene::RenderFullScreenShadows(PartLight* light, float x0, float y0, float x1, float y1, int stencilBits) {
    const ScopedScreenSpace screenSpace;
    BeginDarkening(stencilBits);
    Dx9State::SetRenderState(D3DRS_ALPHATESTENABLE, TRUE);
    const CZypObjectLightContainer* lights = m_focusObject.m_lightContainer.get();
    // Without a light container the alpha is 0, and blending by source alpha then leaves the
    // picture unchanged.
    const uint32_t color = PackColor(light->m_shadowColor, lights ? lights->m_shadowWeight : 0);

    if (g_bShadowBlurThisFrame) {
        {
            // The inner block ends the use of the texture as a target before DrawBlurredMask reads
            // from it.
            const ScopedRenderTarget target;
            target.SetColorOnly(D3DRender::cm_FrameBufTargetTexture);
            // Only the colour is cleared. The stencil that the volumes have left is still needed
            // by the fill.
            D3DRender::cm_lpd3dDevice->Clear(0, nullptr, D3DCLEAR_TARGET, 0, 1, 0);
            FillViewport(color);
        }
        // Back from -1..1 to fractions of the screen: a corner at -1 becomes 0, and a size of 0
        // becomes 0.5, half the screen.
        DrawBlurredMask(light->m_shadowColor, {(x0 + 1) / 2, (y0 + 1) / 2, (x1 + 1) / 2, (y1 + 1) / 2});
    } else {
        FillViewport(color);
    }
    Dx9State::SetRenderState(D3DRS_ZENABLE, TRUE);
    Dx9State::SetRenderState(D3DRS_ALPHATESTENABLE, FALSE);
    // DrawBlurredMask has switched the stencil off, so both branches end in the same state.
    Dx9State::SetRenderState(D3DRS_STENCILENABLE, TRUE);
}
