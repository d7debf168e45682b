#include "engine/scene/Camera.h"

#include "engine/FrameGlobals.h"
#include "engine/backend/D3DRender.h"
#include "engine/backend/RenderSystem.h"
#include "engine/scene/Scene.h"
#include "engine/shading/VertexPrograms.h"

using namespace Zyphra;

namespace {

constexpr float OrthographicUnitsPerPixel = 0.01f;

void SelectStack(ZyphraTransStates stack) {
    D3DRender::cm_dwCurrentTransformState = stack;
}

bool IsOffScreen(const Camera::Viewport& viewport) {
    return viewport.x >= g_nScreenWidth || viewport.x + viewport.width < 0 || viewport.y >= g_nScreenHeight ||
           viewport.y + viewport.height < 0;
}

// How much the view must be stretched when the screen cuts a viewport short.
float ViewportShift(int start, int length, int screenLength) {
    const int shown = screenLength - start;
    return length > shown && shown > 0 ? static_cast<float>(length) / shown : 1;
}

// A viewport that doesn't begin in the screen's corner lies relative to the one that was set before it.
void SetNestedViewport(const Camera::Viewport& wanted, IDirect3DDevice9& device) {
    D3DRender::cm_fViewPortXShift = ViewportShift(wanted.x, wanted.width, g_nScreenWidth);
    D3DRender::cm_fViewPortYShift = ViewportShift(wanted.y, wanted.height, g_nScreenHeight);

    List<D3DVIEWPORT9>& stack = D3DRender::cm_listViewPortStack;
    if (wanted.x == 0 && wanted.y == 0)
        stack.count = 0;
    const D3DVIEWPORT9 outer = stack.count > 0 ? stack[stack.count - 1] : D3DVIEWPORT9{};
    const int left = wanted.x + static_cast<int>(outer.X);
    const int bottom = wanted.y + static_cast<int>(outer.Y);
    const int width = std::max(std::min(wanted.width, g_nScreenWidth - left), 0);
    const int height = std::max(std::min(wanted.height, g_nScreenHeight - bottom), 0);
    const int top = g_nScreenHeight - bottom - height;

    const D3DVIEWPORT9 viewport{DWORD(left), DWORD(top), DWORD(width), DWORD(height), 0, 1};
    stack.Add(viewport);
    device.SetViewport(&viewport);
    D3DRender::OnViewportChanged();
}

} // namespace

Camera::Viewport Camera::Viewport::OfDevice() {
    D3DVIEWPORT9 viewport{0, 0, DWORD(g_nScreenWidth), DWORD(g_nScreenHeight), 0, 1};
    if (IDirect3DDevice9* device = RenderSystem::Device())
        device->GetViewport(&viewport);
    const int height = static_cast<int>(viewport.Height);
    return {static_cast<int>(viewport.X), g_nScreenHeight - static_cast<int>(viewport.Y) - height,
            static_cast<int>(viewport.Width), height};
}

int Camera::SetupRenderTransforms() {
    if (HasOwnViewport() && IsOffScreen(m_viewport))
        return 0;
    Dx9State::SetRenderState(D3DRS_FILLMODE, D3DFILL_SOLID);
    for (const ZyphraTransStates stack : {TransformWorld, TransformView, TransformProjection}) {
        SelectStack(stack);
        D3DRender::PushCurrentMatrix();
        if (stack != TransformView)
            D3DRender::LoadIdentity();
    }

    m_savedViewport = Viewport::OfDevice();
    if (HasOwnViewport() && RenderSystem::Device())
        SetNestedViewport(m_viewport, *RenderSystem::Device());
    const Viewport& viewport = HasOwnViewport() ? m_viewport : m_savedViewport;
    const float aspect = static_cast<float>(viewport.width) / std::max(viewport.height, 1);
    m_fOrthographicScale = viewport.height * OrthographicUnitsPerPixel;

    SetupProjection(aspect);
    D3DRender::SetViewTransform(m_position, m_orientation);
    SetupViewVolume(aspect);
    SelectStack(TransformWorld);
    return 1;
}

// Direct3D's depths begin at 0 and OpenGL's at -1, so that a perspective picture begins at half the distance that its
// projection names.
void Camera::SetupProjection(float aspect) {
    if (IsOrthographic())
        D3DRender::SetOrthoTransform(0, aspect * m_fOrthographicScale, 0, m_fOrthographicScale, m_fNearClip,
                                     m_fFarClip);
    else
        D3DRender::SetPerspectiveTransform(m_fViewAngle, aspect, 2 * m_fNearClip, m_fFarClip);
}

void Camera::SetupViewVolume(float aspect) {
    m_viewVolume[ViewPlane_Near] = {zaxis, m_fNearClip};
    m_viewVolume[ViewPlane_Far] = {-zaxis, -m_fFarClip};
    if (IsOrthographic()) {
        m_viewVolume[ViewPlane_Left] = {-xaxis, 0};
        m_viewVolume[ViewPlane_Right] = {xaxis, -aspect * m_fOrthographicScale};
        m_viewVolume[ViewPlane_Top] = {-yaxis, 0};
        m_viewVolume[ViewPlane_Bottom] = {yaxis, -m_fOrthographicScale};
    } else {
        const float halfHeight = HalfAngleTangent();
        const float halfWidth = aspect * halfHeight;
        m_viewVolume[ViewPlane_Left] = {normalize(Vector{-1, 0, halfWidth}), 0};
        m_viewVolume[ViewPlane_Right] = {normalize(Vector{1, 0, halfWidth}), 0};
        m_viewVolume[ViewPlane_Top] = {normalize(Vector{0, 1, halfHeight}), 0};
        m_viewVolume[ViewPlane_Bottom] = {normalize(Vector{0, -1, halfHeight}), 0};
    }

    for (Plane& plane : m_viewVolume) {
        plane.normal = m_orientation * plane.normal;
        plane.d -= dot(plane.normal, m_position);
    }
    m_bViewVolumeSet = true;
}

void Camera::UnSetupRenderTransforms() {
    for (const ZyphraTransStates stack : {TransformProjection, TransformView, TransformWorld}) {
        SelectStack(stack);
        D3DRender::PopCurrentMatrix();
    }
    if (HasOwnViewport() && RenderSystem::Device()) {
        // The saved viewport is measured from the screen's corner, not from this camera's viewport.
        D3DRender::cm_listViewPortStack.count = 0;
        SetNestedViewport(m_savedViewport, *RenderSystem::Device());
    }
}

void Camera::SetCameraToWorldConstants() const {
    const Matrix rotation = m_orientation.getmatrix();
    const float* m = rotation.m;
    SetVertexConstant(VertexRegister::CameraRow0, m[0], m[3], m[6], m_position.x);
    SetVertexConstant(VertexRegister::CameraRow1, m[1], m[4], m[7], m_position.y);
    SetVertexConstant(VertexRegister::CameraRow2, m[2], m[5], m[8], m_position.z);
    SetVertexConstant(VertexRegister::CameraRow3, 0, 0, 0, 1);
}

// False when there is nothing to draw. A frame that lies off the screen still counts for the scene.
bool Camera::BeginFrame() {
    FinishMultistageRender();
    if (!m_scene)
        return false;
    m_bInFrame = SetupRenderTransforms();
    if (m_bInFrame) {
        m_pFrameScene = m_scene;
        m_frameView = GetView();
    } else {
        ++m_scene->m_nFrameCounter;
    }
    return m_bInFrame;
}

void Camera::SetView(const View& view) {
    m_position = view.position;
    m_orientation = view.orientation;
    m_fViewAngle = view.angle;
}

// False when a callback has deleted the camera.
template <class Step>
bool Camera::RunAsCurrentCamera(Step step) {
    const SafePointer<Camera> self = this;
    CurrentCamera = this;
    step(*m_scene);
    CurrentCamera = nullptr;
    return self != nullptr;
}

// The update may have moved the camera since the frame began. The picture is finished from where it was
// begun, or the sea, which is laid out for the view, would miss a part of it, and particles would stand askew.
template <class Step>
bool Camera::RunFromFrameView(Step step) {
    const View next = GetView();
    SetView(m_frameView);
    if (!RunAsCurrentCamera(step))
        return false;
    SetView(next);
    return true;
}

void Camera::RenderScene() {
    if (BeginFrame() && RunAsCurrentCamera([](Scene& scene) { scene.Render(); }))
        FinishMultistageRender();
}

void Camera::RenderSceneStage(int stage) {
    const auto runStage = [stage](Scene& scene) { scene.RenderStage(stage); };
    if (stage == RenderStage_Static) {
        if (BeginFrame())
            RunAsCurrentCamera(runStage);
    } else if (stage == RenderStage_Dynamic) {
        // Since the stage before, the scene may have died or the camera may have moved to another.
        if (m_scene && m_scene == m_pFrameScene && !RunFromFrameView(runStage))
            return;
        FinishMultistageRender();
    } else if (m_scene) {
        if (stage == RenderStage_Counters)
            g_pLastCamera = this;
        RunAsCurrentCamera(runStage);
    }
}

void Camera::FinishMultistageRender() {
    if (!std::exchange(m_bInFrame, false))
        return;
    UnSetupRenderTransforms();
    if (CurrentCamera == this)
        CurrentCamera = nullptr;
    if (Scene* scene = std::exchange(m_pFrameScene, nullptr))
        scene->FinishMultistageRender(RenderStage_Dynamic);
}

void Camera::DrawSphere(float radius, Vector centre, Vector color, bool wire) {
    const auto wereSolid = std::exchange(rendervolumesassolids, !wire);
    CurrentCamera = this;
    D3DRender::DrawSphere(radius, centre, color, FillSolid);
    CurrentCamera = nullptr;
    rendervolumesassolids = wereSolid;
}
