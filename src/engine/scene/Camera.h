#pragma once

// The engine's side of a camera: an object that sets the device's transforms and viewport around the render
// of its scene, and builds the view volume that the scene culls against.

#include "core/base/List.h"
#include "engine/objects/Gob.h"
#include "engine/scene/CZypCamera.h"

#include <array>
#include <optional>

class Camera final : public CZypCamera, public Gob {
public:
    static constexpr float DefaultViewAngle = 45;

    // In pixels, with y from the bottom of the screen.
    struct Viewport {
        static Viewport OfDevice();

        int x = 0, y = 0, width = 0, height = 0;
    };

    explicit Camera(const char* name);
    ~Camera() override;

    // The camera as an object (Camera.cpp).
    CZypObject* AsCZypObject() override { return this; }
    CZypCamera* AsCZypCamera() override { return this; }
    Camera* AsCamera() override { return this; }
    void Render() override;
    void Animate(float dt) override;
    void AnimateExternal(float dt) override;
    using Gob::PlayAnimation;
    int PlayAnimation(const char*, float, int, float) override { return 0; }
    int AttachToScene(CZypScene* scene, int flags) override;
    CZypBehavior* AttachToObject(CZypObject* target, const char* partName, int kind, int flags) override;
    CZypBehavior* AttachToPart(CZypObject* target, CZypPart* part, int kind, int flags) override;
    void SetBehavior(CZypBehavior* behavior, bool owned) override;
    CZypBehavior* GetBehavior(int type) override;
    void BehaviorMessage(const char* message) override;
    void SetPosition(Vector position) override;
    void SetOrientation(Quaternion orientation) override;
    Vector GetPosition() override;
    Quaternion GetOrientation() override;
    using Gob::GetMinimumBoundingBox;
    void GetMinimumBoundingBox(Vector&, Vector&) override {}
    using Gob::HitCheck;
    CZypObject* HitCheck(Vector start, Vector end, Vector* hitPoint);
    void SetFollow(CZypObject* object) override;
    float GetYaw() override;
    float GetPitch() override;
    float GetDist() override;

    // The lens (Camera.cpp).
    void SetViewPort(int x, int y, int width, int height) override;
    int GetViewPortHeight() override { return m_viewport.height; }
    void GetClipDist(float* clipNear, float* clipFar) override;
    void SetClipDist(float clipNear, float clipFar) override;
    void SetViewAngle(float degrees) override { m_fViewAngle = degrees; }
    float GetViewAngle() override { return m_fViewAngle; }
    void BeginViewAngleAnimation(float target, float duration, int easing) override;
    void EndViewAngleAnimation(bool reset) override;
    void SetFadePlanes(const Plane& a, const Plane& b) { m_fadePlanes = {a, b}; }

    // Rendering (Camera_Render.cpp). The set-up answers 0 and changes nothing when the viewport is off the
    // screen; it must not be undone then.
    void RenderScene() override;
    void RenderSceneStage(int stage) override;
    void FinishMultistageRender() override;
    void DrawSphere(float radius, Vector centre, Vector color, bool wire) override;
    int SetupRenderTransforms();
    void UnSetupRenderTransforms();
    void SetCameraToWorldConstants() const;
    int ViewVolumeSet() override { return m_bViewVolumeSet; }
    Plane GetViewVolume(int plane) override { return m_viewVolume[plane]; }

    // Between the world and the screen (Camera_Picking.cpp).
    Vector GetLookDir() override;
    Vector GetUpDir() override;
    Vector MapToScreen(Vector point, bool normalized) override;
    Vector MouseDir(int x, int y) override;
    int HitCheck(int x, int y, Vector* hitPoint, CHitInfo* info) override;
    float HitCheckViewVolumeNearest(Vector a, Vector b, Vector* offset, int* found) override;
    int SceneBoundaryCheck(Vector a, Vector b, Plane boundary, Vector* point) override;

    // A point of the world in the camera's own axes.
    Vector ToEyeSpace(const Vector& point) const { return WorldPose().ApplyInverse(point); }

    float m_fNearClip = 0.1f;
    float m_fFarClip = 100;
    List<Plane> m_viewVolume; // By ViewPlane.

private:
    struct ViewAngleAnimation {
        float duration, elapsed, start, target;
        int easing;
    };

    struct View {
        Vector position;
        Quaternion orientation;
        float angle;
    };

    View GetView() const { return {m_position, m_orientation, m_fViewAngle}; }
    void SetView(const View& view);
    void AdvanceViewAngle(float dt);
    bool IsOrthographic() const { return m_fViewAngle <= 0; }
    bool HasOwnViewport() const { return m_viewport.width != 0 || m_viewport.height != 0; }
    Viewport ViewportInUse() const;
    float HalfAngleTangent() const;
    void SetupProjection(float aspect);
    void SetupViewVolume(float aspect);
    bool BeginFrame();
    template <class Step>
    bool RunAsCurrentCamera(Step step);
    template <class Step>
    bool RunFromFrameView(Step step);

    float m_fViewAngle = DefaultViewAngle;
    std::optional<ViewAngleAnimation> m_viewAngleAnimation;
    float m_fOrthographicScale = 1; // The height of the orthographic view in the world.
    Viewport m_viewport;
    Viewport m_savedViewport;
    std::array<Plane, 2> m_fadePlanes{};
    bool m_bViewVolumeSet = false;
    bool m_bInFrame = false;          // A frame has set the transforms up and not yet undone them.
    SafePointer<Scene> m_pFrameScene; // The scene that this frame draws.
    View m_frameView{};               // From where it does so.
};

// The camera whose render is running, else null.
inline Camera* CurrentCamera = nullptr;

// The camera that last began a frame in stages, for as long as it lives.
inline Camera* g_pLastCamera = nullptr;
