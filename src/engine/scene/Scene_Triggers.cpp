/*
 * Draws the triggers of the trigger bucket. DoTriggerBucket draws the plain ones, and
 * DoHighlightTriggers tints the scene inside the highlighted ones, taking those whose
 * m_lateHighlight matches its argument. For each of these MarkVolumeInStencil first marks the
 * pixels, and TintMarkedPixels then blends a quad over the view where the marks are. The two share
 * the stencil buffer and the render states, so they must run as a pair, one trigger at a time.
 */
#include "engine/scene/Scene.h"

#include "engine/FrameGlobals.h"
#include "engine/backend/D3DRender.h"
#include "engine/objects/PartTrigger.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Shadows.h"

using namespace Zyphra;

namespace {

constexpr DWORD AllColorChannels = 0x0F;
constexpr DWORD WholeStencilByte = 0xFF;
constexpr DWORD AllStencilBits = 0xFFFFFFFF;

// The test always passes while a volume is drawn, so this reference and mask decide nothing.
constexpr DWORD VolumeStencilReference = 15;

void SetStencilTest(D3DCMPFUNC function, DWORD reference, DWORD mask) {
    Dx9State::SetRenderState(D3DRS_STENCILFUNC, function);
    Dx9State::SetRenderState(D3DRS_STENCILREF, reference);
    Dx9State::SetRenderState(D3DRS_STENCILMASK, mask);
}

// Raises the stencil value of the pixels whose geometry lies inside the trigger's volume.
void MarkVolumeInStencil(PartTrigger& trigger) {
    // Refilling the buffer removes the marks of the trigger before. With 8 bits the fill is 127.
    SetShadowStencilBuffer();
    D3DRender::Disable(EnableBlend);
    Dx9State::SetRenderState(D3DRS_STENCILWRITEMASK, WholeStencilByte);
    D3DRender::Enable(EnableStencilTest);
    Dx9State::SetRenderState(D3DRS_ZWRITEENABLE, FALSE);
    Dx9State::SetRenderState(D3DRS_COLORWRITEENABLE, 0);
    SetStencilTest(D3DCMP_ALWAYS, VolumeStencilReference, VolumeStencilReference);

    // Far faces behind the scene's geometry add 1, and near faces behind it take 1 away. Geometry
    // inside the volume hides only the far face and ends at 128. In front of the volume it hides
    // both, and beyond it neither, so 127 remains. Counting hidden faces also works with the
    // camera inside the volume.
    D3DRender::SetStencilOperations(D3DSTENCILOP_KEEP, D3DSTENCILOP_INCRSAT, D3DSTENCILOP_KEEP);
    Dx9State::SetRenderState(D3DRS_CULLMODE, D3DCULL_CCW);
    trigger.DrawVolume();
    D3DRender::SetStencilOperations(D3DSTENCILOP_KEEP, D3DSTENCILOP_DECRSAT, D3DSTENCILOP_KEEP);
    Dx9State::SetRenderState(D3DRS_CULLMODE, D3DCULL_CW);
    trigger.DrawVolume();

    Dx9State::SetRenderState(D3DRS_COLORWRITEENABLE, AllColorChannels);
}

// The corners lie on the four edges of the view volume, one unit from the camera.
void DrawQuadOverView(const Camera& camera) {
    // Two neighbouring planes meet in an edge of the view, which is at right angles to both
    // normals. The order of the planes gives the direction its sign, so swapping them would put
    // the corner behind the camera.
    const auto edge = [&](ViewPlane a, ViewPlane b) {
        return normalize(cross(camera.m_viewVolume[a].normal, camera.m_viewVolume[b].normal));
    };
    List<Vector> corners;
    corners.Add(edge(ViewPlane_Bottom, ViewPlane_Left));
    corners.Add(edge(ViewPlane_Right, ViewPlane_Bottom));
    corners.Add(edge(ViewPlane_Top, ViewPlane_Right));
    corners.Add(edge(ViewPlane_Left, ViewPlane_Top));

    D3DRender::PushCurrentMatrix();
    D3DRender::Translate(camera.m_position);
    D3DRender::DrawFromVerts(PrimitivePolygon, corners);
    D3DRender::PopCurrentMatrix();
}

void TintMarkedPixels(const PartTrigger& trigger, float phase) {
    D3DRender::Enable(EnableBlend);
    D3DRender::SetBlendMode(BlendSrcAlpha, BlendInvSrcAlpha);
    // Passes where the reference is at most the stored value. With 8 bits the reference is 128, so
    // marked pixels pass and those left at 127 don't.
    SetStencilTest(D3DCMP_LESSEQUAL, 1 << (ZypGetAvailableStencilBits() - 1), AllStencilBits);
    D3DRender::SetStencilOperations(D3DSTENCILOP_KEEP, D3DSTENCILOP_KEEP, D3DSTENCILOP_KEEP);

    // The sine is moved from -1..1 to 0..1, so a pulsing highlight fades out fully and returns to
    // its whole alpha.
    const float pulse = trigger.m_pulse ? 0.5f * (std::sin(trigger.m_pulseRate * phase) + 1) : 1;
    const Vector& color = trigger.m_highlightColor;
    D3DRender::SetColor4f(color.x, color.y, color.z, trigger.m_highlightAlpha * pulse);
    DrawQuadOverView(*CurrentCamera);

    D3DRender::Disable(EnableStencilTest);
    Dx9State::SetRenderState(D3DRS_ZWRITEENABLE, TRUE);
}

} // namespace

void Scene::DoTriggerBucket() {
    D3DRender::Disable(EnableBlend);
    D3DRender::Disable(EnableTexture2D);
    D3DRender::Disable(EnableLighting);
    for (PartTrigger* trigger : g_triggerbucket)
        if (!trigger->m_highlighted)
            trigger->Draw(false);
    D3DRender::Enable(EnableBlend);
    D3DRender::Enable(EnableLighting);
}

void Scene::DoHighlightTriggers(bool which) {
    // Without stencil bits nothing can be marked, and the shift in TintMarkedPixels would be by
    // -1.
    if (ZypGetAvailableStencilBits() == 0)
        return;
    m_fHighlightPhase += DeltaT * 2 * HalfTurn;

    D3DRender::Disable(EnableTexture2D);
    D3DRender::Disable(EnableLighting);
    D3DRender::Disable(EnableAlphaTest);
    for (PartTrigger* trigger : g_triggerbucket)
        if (trigger->m_highlighted && trigger->m_lateHighlight == which) {
            MarkVolumeInStencil(*trigger);
            TintMarkedPixels(*trigger, m_fHighlightPhase);
        }
    D3DRender::Enable(EnableAlphaTest);
    D3DRender::Enable(EnableLighting);
}
