#pragma once

// A camera as the game sees it: it turns a scene into a picture, and points of the screen back into the
// world.
//
// A camera looks along its own -z, with +y up and +x to the right. The view angle is the vertical field of
// view in degrees; 0 or less makes the view orthographic. Points of the screen are pixels from its lower left
// corner. A camera is also an object of its scene, and belongs to whoever made it.

#include "core/math/Plane.h"

class CHitInfo;
class CZypBehavior;
class CZypObject;
class CZypPart;
class CZypScene;

// The planes of the view volume. Their normals point outward. An orthographic view swaps the last two.
enum ViewPlane : int {
    ViewPlane_Near = 0,
    ViewPlane_Far = 1,
    ViewPlane_Left = 2,
    ViewPlane_Right = 3,
    ViewPlane_Top = 4,
    ViewPlane_Bottom = 5,
    ViewPlaneCount
};

enum ViewAngleEasing : int { Easing_Linear = 0, Easing_InAndOut = 1, Easing_In = 2, Easing_Out = 3 };

class CZypCamera {
public:
    virtual ~CZypCamera() = default;

    virtual CZypObject* AsCZypObject() = 0;
    virtual CZypCamera* AsZypCamera() { return this; }

    // A frame is one call of RenderScene, or the stages 0, 1 and 2 (RenderStageId). Whoever gives a frame up
    // between its stages calls FinishMultistageRender.
    virtual void RenderScene() = 0;
    virtual void RenderSceneStage(int stage) = 0;
    virtual void FinishMultistageRender() = 0;
    virtual void DrawSphere(float radius, Vector centre, Vector color, bool wire) = 0;

    // As for any object (CZypObject.h). A camera plays no animations.
    virtual void AnimateExternal(float dt) = 0;
    virtual int PlayAnimation(const char* name, float speed, int flags, float startTime) = 0;
    virtual int AttachToScene(CZypScene* scene, int flags) = 0;
    virtual CZypBehavior* AttachToObject(CZypObject* target, const char* partName, int kind, int flags) = 0;
    virtual CZypBehavior* AttachToPart(CZypObject* target, CZypPart* part, int kind, int flags) = 0;
    virtual void SetBehavior(CZypBehavior* behavior, bool owned) = 0;
    virtual CZypBehavior* GetBehavior(int type) = 0;
    virtual void BehaviorMessage(const char* message) = 0;
    virtual void SetPosition(Vector position) = 0;
    virtual void SetOrientation(Quaternion orientation) = 0;
    virtual Vector GetPosition() = 0;
    virtual Quaternion GetOrientation() = 0;

    virtual Vector GetLookDir() = 0;
    virtual Vector GetUpDir() = 0;
    static Quaternion GetLookAtOrientation(const Vector& direction, const Vector& up);

    // A camera without a viewport of its own uses the device's.
    virtual void SetViewPort(int x, int y, int width, int height) = 0;
    virtual int GetViewPortHeight() = 0;
    virtual void GetClipDist(float* clipNear, float* clipFar) = 0;
    virtual void SetClipDist(float clipNear, float clipFar) = 0;
    virtual void SetViewAngle(float degrees) = 0;
    virtual float GetViewAngle() = 0;

    // The angle keeps the value of the last step within the duration, so it may stop short of the target.
    virtual void BeginViewAngleAnimation(float target, float duration, int easing) = 0;
    virtual void EndViewAngleAnimation(bool reset) = 0;

    // A normalized position runs from 0 to 1, from the upper left corner. Points behind the camera map too.
    virtual Vector MapToScreen(Vector point, bool normalized) = 0;

    // The unit direction of the ray through a pixel, and the scene's hit check along it (a SceneHit).
    virtual Vector MouseDir(int x, int y) = 0;
    virtual int HitCheck(int x, int y, Vector* hitPoint, CHitInfo* info) = 0;

    // The view volume is that of the latest render, in the world.
    virtual int ViewVolumeSet() = 0;
    virtual Plane GetViewVolume(int plane) = 0;

    // The least depth at which the line through a and b crosses a side of the view volume, else the far clip
    // distance. `offset` gets the crossing relative to the camera; `found` may be null.
    virtual float HitCheckViewVolumeNearest(Vector a, Vector b, Vector* offset, int* found) = 0;

    // 1 when the view of the ground (z = 0) reaches past the boundary along a and b. `point` then gets a
    // place to look at instead.
    virtual int SceneBoundaryCheck(Vector a, Vector b, Plane boundary, Vector* point) = 0;

    // Follows an object, or stops for null. The three values are 0 while the camera doesn't follow.
    virtual void SetFollow(CZypObject* object) = 0;
    virtual float GetYaw() = 0;
    virtual float GetPitch() = 0;
    virtual float GetDist() = 0;
};

CZypCamera* NewCZypCamera(const char* name);
