#pragma once

// A thing in the 3D world, as the game sees it: a creature, a door, a weapon, an effect.
//
// NewCZypObject makes one from a model, and the caller deletes it, at any time: also from one of its own
// callbacks. Whoever keeps an object that others may delete holds it in a SafePointer. Positions are in
// metres, times in seconds; names are compared without case. A call that names a part or a model which
// doesn't exist returns false or null. Everything runs on the main thread.

#include "core/base/List.h"
#include "core/base/SafePointer.h"
#include "core/math/Quaternion.h"
#include "engine/animation/ZyphraEvent.h"
#include "engine/objects/ObjectFlags.h"

#include <cstdint>
#include <cstdio>

class AnimRun;
class CHitInfo;
class CZypBehavior;
class CZypCamera;
class CZypObject;
class CZypPart;
class CZypScene;
class CZypString;
class Camera;

class CZypObject : public SafePointerList<CZypObject> {
public:
    virtual ~CZypObject() = default;

    // What it is
    virtual const char* GetName() const = 0;
    virtual const char* GetModelName() const = 0; // null without a model
    virtual CZypCamera* AsCZypCamera() { return nullptr; }
    virtual Camera* AsCamera() { return nullptr; }
    virtual CZypObject* AsCZypObject() { return this; }
    virtual CZypString* AsString() { return nullptr; }

    // Marks the model, and so every object made from it.
    virtual void SetAsCharacter() = 0;

    // Flags (ObjectFlag). GetObjectFlags tells whether any of the bits is set.
    virtual void ClearObjectFlags(unsigned flags) = 0;
    virtual void SetObjectFlags(unsigned flags) = 0;
    virtual bool GetObjectFlags(unsigned flags) const = 0;
    virtual void SetForceAnimate(bool on) = 0;
    virtual void ForceSingleFrameAnimate() = 0;
    virtual void SetIgnoreHitCheck(bool on) = 0;
    virtual void SetLODFadingEnabled(bool on) = 0;
    virtual bool GetLODFadingEnabled() const = 0;
    virtual void EnableDistortion() = 0;
    virtual void DisableDistortion() = 0;
    virtual void EnableAlwaysRender() = 0;
    virtual void DisableAlwaysRender() = 0;
    virtual void EnableInCutscene() = 0;
    virtual void DisableInCutscene() = 0;
    virtual bool IsInViewVolume() const = 0;

    // The game's own data, which the engine only keeps.
    virtual void* GetExternalData() const = 0;
    virtual void SetExternalData(void* data) = 0;
    virtual int GetExternalDataType() const = 0;
    virtual void SetExternalDataType(int type) = 0;
    virtual void InheritExternal(CZypObject* other) = 0;
    virtual void SetPersonalSpace(float radius) = 0;

    // Placement. The "far" setters are for jumps: cloth and trails come along without being dragged.
    virtual void SetPosition(Vector position) = 0;
    virtual void SetOrientation(Quaternion orientation) = 0;
    virtual void SetPositionFar(Vector position) = 0;
    virtual void SetOrientationFar(Quaternion orientation) = 0;
    virtual Vector GetPosition() = 0;
    virtual Quaternion GetOrientation() = 0;
    virtual Vector GetPreviousPosition() = 0; // where it was last drawn

    // The scale is a base times a factor; this sets one of the two. Attached objects follow.
    virtual bool SetObjectScale(float scale, bool isBase) = 0;

    // Scenes, attachments (AttachKind, AttachFlag) and behaviours
    virtual int AttachToScene(CZypScene* scene, int flags) = 0;
    virtual CZypScene* GetScene() = 0;
    virtual CZypBehavior* AttachToObject(CZypObject* target, const char* partName, int kind, int flags) = 0;
    virtual CZypBehavior* AttachToPart(CZypObject* target, CZypPart* part, int kind, int flags) = 0;

    // Moves the reattachable reference objects to the target's part, or home for null, and points at them.
    virtual void ReattachReference(CZypObject* target, const char* partName) = 0;

    virtual void SetBehavior(CZypBehavior* behavior, bool owned) = 0;
    virtual CZypBehavior* GetBehavior(int type) = 0;
    virtual void BehaviorMessage(const char* text) = 0;

    // Parts. "root" names the root, whatever it is called. A part placed by hand is no longer animated.
    virtual CZypPart* GetPart(const char* name) = 0;
    virtual void EnumParts(int (*accept)(CZypPart*), List<CZypPart*>* parts) = 0;
    virtual bool SetPartPosition(const char* name, Vector position, Quaternion orientation) = 0;
    virtual bool GetPartPosition(const char* name, Vector* position, Quaternion* orientation) = 0;
    virtual bool SetPartLocalPosition(const char* name, Vector position, Quaternion orientation) = 0;
    virtual bool GetPartLocalPosition(const char* name, Vector* position, Quaternion* orientation) = 0;
    virtual bool EnableControllingFrom(const char* name, bool enable) = 0;
    virtual bool GetAnimatedGobPositionOffset(Vector* offset) = 0;
    virtual bool SetAnimatedGobPositionOffset(const Vector& offset) = 0;
    virtual bool GetAnimatedGobOrientationOffset(Quaternion* offset) = 0;
    virtual bool SetAnimatedGobOrientationOffset(const Quaternion& offset) = 0;

    // Append hangs the parts of another model below a part; Amputate deletes a part with its subtree.
    virtual bool Append(const char* modelName, const char* partName) = 0;
    virtual bool Amputate(const char* partName) = 0;

    // Animation. A transition of -1 selects the animation's own, and a null name stops everything.
    virtual void AnimateExternal(float dt) = 0;
    virtual int PlayAnimation(const char* name, float speed, int flags, float start, float transition,
                              int* failure) = 0;
    virtual bool GetAnimationInfo(const char* name, float* length, const char** ownerName) = 0;
    virtual void SetAnimationFlag(const char* name, int flags, bool on) = 0;
    virtual void AddAnimationFlag(int flags) = 0;
    virtual void RemoveAnimationFlag(int flags) = 0;
    virtual AnimRun* GetAnimation(const char* name, float* time, float* length) = 0;
    virtual int GetNumberAnimations() = 0;
    virtual AnimRun* GetAnimationState(int index, const char** name, float* time, float* length, int* flags,
                                       float* speed) = 0;
    virtual AnimRun* GetCurrentAnimationState(const char** name, float* time, float* length, int* flags,
                                              float* speed) = 0;
    virtual bool LoadAddInAnimations(const char* modelName, int priority) = 0;
    virtual bool RemoveAddInAnimations(const char* modelName) = 0;
    virtual bool IsAddInAnimationLoaded(const char* modelName) = 0;
    virtual void SetNeedsSpecialAnimReset() = 0;
    virtual bool IsForceAnimated() = 0;
    virtual bool IsPlayingAnimatedGob() = 0;
    virtual void ResetPhysicalStates() = 0;
    virtual float GetAnimationScale() const = 0;
    virtual void SetOverrideAnimScale(float scale) = 0;
    virtual void SetAnimationSpeed(float speed) = 0;
    virtual float GetAnimationSpeed() const = 0;
    virtual void SetBaseAnimationSpeed(float speed, bool notify) = 0;
    virtual float GetBaseAnimationSpeed() const = 0;
    virtual void SetWind(bool on, float amount, float radius, float displacement) = 0;

    // Looking and speaking
    virtual void BeginLookAtAnimate(CZypObject* target, const char* targetPart, const char* ownPart,
                                    float yawLimit, float pitchLimit, float easeTime, float maxDistance) = 0;
    virtual void EndLookAtAnimate() = 0;
    virtual void PlayOutOfOrderAnimation(const char* name, const float* keyFractions,
                                         const float* animationFractions, int count, float duration) = 0;
    virtual void StopOutOfOrderAnimation(const char* name) = 0;
    virtual void PlayWeightedOutOfOrderAnimation(const char* name, const float* keyFractions,
                                                 const uint8_t* visemes, const float* angles, int count,
                                                 float duration, int visemeBytes) = 0;
    virtual void SetEmotionalState(int state) = 0;
    virtual int GetEmotionalState() const = 0;

    // Callbacks. A registration lasts until it is taken back or the object dies.
    virtual StringCallBack* RegisterStringCallBack(StringEventFunction function, const char* event,
                                                   void* userData, float value, bool flag) = 0;
    virtual void DeregisterStringCallback(StringCallBack* handle) = 0;
    virtual IDCallBack* RegisterIDCallBack(IDEventFunction function, ZyphraEvent event, void* userData,
                                           float value, bool flag) = 0;
    virtual void DeregisterIDCallback(IDCallBack* handle) = 0;

    // Colour and alpha. With `notify`, attached objects follow.
    virtual void SetColorShifting(Vector color, float alpha, int notify) = 0;
    virtual void SetIllumination(Vector color, int notify) = 0;
    virtual void SetModAlpha(float alpha) = 0;
    virtual float GetModAlpha() const = 0;
    virtual float GetLODAlpha() const = 0;
    virtual void DisableFog() = 0;
    virtual void EnableFog() = 0;

    // Textures and materials. Changes go to local copies, so other objects of the model keep their looks.
    // The two replacing calls always return 0.
    virtual int ReplaceTexture(const char* oldName, const char* newName) = 0;
    virtual int ReplaceAllTextures(const char* name) = 0;
    virtual bool RestoreTexture() = 0;
    virtual int SetCanDownSample(char canDownSample) = 0;
    virtual bool SetTextureAttributes(const char* name, const char* settings) = 0;
    virtual bool SetEnvironmentMap(const char* name) = 0;
    virtual void SetLocalMaterialProperty(int property, float value) = 0;
    virtual void SetLocalMaterialProperty(int property, const Vector& value) = 0;
    virtual void DeleteLocalMaterial() = 0;
    virtual void GetMaterialsList(List<unsigned>& ids) = 0;
    virtual bool SetLocalMaterial(const char* name) = 0;
    virtual bool SetLocalMaterial(unsigned id) = 0;
    virtual bool SetPartLocalMaterial(const char* partName, const char* name) = 0;
    virtual bool SetPartLocalMaterial(const char* partName, unsigned id) = 0;

    // The first chooses meshes by the id of their material, the second by their material group.
    virtual void SetLocalMaterials(const List<unsigned>& ids, const List<const char*>& names) = 0;
    virtual bool SetOverrideMaterials(const List<unsigned>& groups, const List<const char*>& names) = 0;

    // Lights and shadows. A grafted model casts the shadow in the object's place.
    virtual void SetLightPriority(int priority) = 0;
    virtual float GetMaximumLightRadius() = 0;
    virtual void TurnOffShadows() = 0;
    virtual void TurnOnFullShadows() = 0;
    virtual void TurnOnHalfShadows() = 0;
    virtual void GraftShadowModel(const char* modelName) = 0;
    virtual void SetShadowScale(float scale) = 0;

    // Bounds. The loose box is cheap and in world space. The other two are relative to the position: the box
    // recorded at creation, and the exact one, which reads every vertex and replaces the recorded one.
    virtual void GetLooseBoundingBox(Vector& min, Vector& max) = 0;
    virtual void GetBoundingBox(Vector& min, Vector& max) = 0;
    virtual void GetMinimumBoundingBox(Vector& min, Vector& max) = 0;

    // Whether the object would be in the camera's view if it stood at the position.
    virtual bool CheckPositionInView(const Vector& position, CZypCamera* camera) = 0;

    // Hit tests, in world space. They return the object or null; `hit` and `query` may be null.
    virtual CZypObject* HitCheck(Vector start, Vector end, Vector* hit, CHitInfo* query) = 0;
    virtual CZypObject* HitCheckHack(Vector start, Vector end, Vector* hit) = 0;
    virtual CZypObject* HitCheckPart(CZypPart* part, Vector start, Vector end, Vector* hit,
                                     CHitInfo* query) = 0;

    // Drawing, which the scene asks for. The last four have no effect in this renderer.
    virtual void Render() = 0;
    virtual void RenderBlur() = 0;
    virtual void EnableRenderGobBBox(const Vector& /*color*/) {}
    virtual void DisableRenderGobBBox() {}
    virtual void EnableRenderBumpedOut(const char* /*texture*/, float /*distance*/) {}
    virtual void DisableRenderBumpedOut() {}
};

// Null when the model can't be had. The model is read from the files when `mdl` is given, else found by name.
// The object takes the model's name when it gets none, with a number behind it if that name is taken.
CZypObject* NewCZypObject(const char* modelName, const char* objectName, FILE* mdl = nullptr,
                          FILE* mdx = nullptr, FILE* extra = nullptr);

// Shows or hides the streaks of the object's weapon trails.
void ZypSetWeaponStreakEnabled(CZypObject* object, bool enabled);
