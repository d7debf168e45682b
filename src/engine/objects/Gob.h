#pragma once

// The scene object behind CZypObject: a model, a tree of parts made from it, and a place in the world.
//
// The interface says what the calls mean. The rest of the engine uses this class and its members directly, and
// so does the part of the game that looks into poses and parts. Each topic below has a source file of its own,
// Gob_Topic.cpp.
//
// Whatever fires an event may delete the object. Code that goes on after one holds a SafePointer and looks.

#include "engine/backend/Zyphra.h"
#include "engine/objects/CZypObject.h"
#include "engine/objects/ISortedRenderable.h"
#include "engine/objects/Pose.h"

#include <array>
#include <memory>
#include <string>
#include <utility>

class CShadowGraft;
class CZypObjectLightContainer;
class CZypTexture;
class LightManager;
class LookAtAnimation;
class Model;
class Part;
class PartCloth;
class PartCollision;
class PartDanglyBone;
class PartGob;
class PartLight;
struct Plane;
enum class ModelFlag : uint16_t;

// A model that lends its animations to an object. The object holds one reference on it.
struct AddInAnimData {
    Model* model = nullptr;
    int32_t priority = 0;
};

class Gob : public CZypObject, public ISortedRenderable {
public:
    // The object has no model yet. It is registered under the name, made unique and cut to 31 characters.
    explicit Gob(const char* name);
    Gob(const Gob&) = delete;
    Gob& operator=(const Gob&) = delete;
    ~Gob() override;

    // An object that is being destroyed still fires events, but must not be deleted again.
    bool IsBeingDestroyed() const { return m_beingDestroyed; }

    // What it is
    const char* GetName() const override { return m_name.c_str(); }
    const char* GetModelName() const override;
    void SetAsCharacter() override;
    bool HasModelFlag(ModelFlag flag) const; // false without a model
    bool IsSelector() const;
    virtual bool IsNonShadowedRoomGob();
    virtual bool IsShadowedRoomGob();

    // Flags
    void ClearObjectFlags(unsigned flags) override { m_flags &= ~flags; }
    void SetObjectFlags(unsigned flags) override { m_flags |= flags; }
    bool GetObjectFlags(unsigned flags) const override { return (m_flags & flags) != 0; }
    void SwitchObjectFlags(unsigned flags, bool on) { m_flags = on ? m_flags | flags : m_flags & ~flags; }
    void SetForceAnimate(bool on) override { SwitchObjectFlags(ObjectFlag::ForceAnimate, on); }
    void ForceSingleFrameAnimate() override { SetObjectFlags(ObjectFlag::SingleFrameAnimate); }
    void SetIgnoreHitCheck(bool on) override { SwitchObjectFlags(ObjectFlag::IgnoreHitCheck, on); }
    void SetLODFadingEnabled(bool on) override { SwitchObjectFlags(ObjectFlag::LODFading, on); }
    bool GetLODFadingEnabled() const override { return GetObjectFlags(ObjectFlag::LODFading); }
    void EnableDistortion() override { SetObjectFlags(ObjectFlag::Distortion); }
    void DisableDistortion() override { ClearObjectFlags(ObjectFlag::Distortion); }
    void EnableAlwaysRender() override { SetObjectFlags(ObjectFlag::AlwaysRender); }
    void DisableAlwaysRender() override { ClearObjectFlags(ObjectFlag::AlwaysRender); }
    void EnableInCutscene() override { SetObjectFlags(ObjectFlag::InCutscene); }
    void DisableInCutscene() override { ClearObjectFlags(ObjectFlag::InCutscene); }
    bool IsInViewVolume() const override { return GetObjectFlags(ObjectFlag::InViewVolume); }
    virtual bool IsAlwaysRendering() const { return GetObjectFlags(ObjectFlag::AlwaysRender); }
    bool IsInCutscene() const {
        return GetObjectFlags(ObjectFlag::InCutscene | ObjectFlag::InDesignerCutscene);
    }

    // The view volume. An attached object that comes into view pulls its carrier along.
    virtual void EnableInViewVolume();
    virtual void DisableInViewVolume() { ClearObjectFlags(ObjectFlag::InViewVolume); }
    virtual void EnableInConservativeViewVolume() { SetObjectFlags(ObjectFlag::InConservativeViewVolume); }
    virtual void DisableInConservativeViewVolume() { ClearObjectFlags(ObjectFlag::InConservativeViewVolume); }

    // The game's data
    void* GetExternalData() const override { return m_externalData; }
    void SetExternalData(void* data) override { m_externalData = data; }
    int GetExternalDataType() const override { return m_externalDataType; }
    void SetExternalDataType(int type) override { m_externalDataType = type; }
    void SetPersonalSpace(float radius) override { m_personalSpace = radius; }
    void InheritExternal(CZypObject* other) override;

    // Placement
    void SetPosition(Vector position) override { m_position = position; }
    void SetOrientation(Quaternion orientation) override { m_orientation = orientation; }
    Vector GetPosition() override { return m_position; }
    Quaternion GetOrientation() override { return m_orientation; }
    Vector GetPreviousPosition() override { return m_previousPosition; }
    void SetPositionFar(Vector position) override;
    void SetOrientationFar(Quaternion orientation) override;
    bool SetObjectScale(float scale, bool isBase) override;
    Pose WorldPose() const { return {m_position, m_orientation}; }
    void BillBoard(Camera* camera);

    // Scenes, attachments and behaviours. A scene has two lists of objects, which are its buckets 0 and 1.
    int AttachToScene(CZypScene* scene, int flags) override;
    CZypScene* GetScene() override;
    void SetScene(Scene* scene, int bucket, int flags);
    int GetSceneBucket();
    CZypBehavior* AttachToObject(CZypObject* target, const char* partName, int kind, int flags) override;
    CZypBehavior* AttachToPart(CZypObject* target, CZypPart* part, int kind, int flags) override;
    void ReattachReference(CZypObject* target, const char* partName) override;
    void SetBehavior(CZypBehavior* behavior, bool owned) override;
    CZypBehavior* GetBehavior(int type) override;
    void BehaviorMessage(const char* text) override;
    void AddAttachment(Gob* attached) { m_attachments.AddUnique(attached); }
    void RemoveAttachment(Gob* attached) { m_attachments.Remove(attached); }
    Gob* Carrier() const; // the object that this one is attached to, or null

    // Parts
    Part* PartNamed(const char* name) const;
    CZypPart* GetPart(const char* name) override;
    void EnumParts(int (*accept)(CZypPart*), List<CZypPart*>* parts) override;
    void EnumParts(Part* root, int (*accept)(CZypPart*), List<CZypPart*>* parts);
    bool SetPartPosition(const char* name, Vector position, Quaternion orientation) override;
    bool GetPartPosition(const char* name, Vector* position, Quaternion* orientation) override;
    bool SetPartLocalPosition(const char* name, Vector position, Quaternion orientation) override;
    bool GetPartLocalPosition(const char* name, Vector* position, Quaternion* orientation) override;
    bool EnableControllingFrom(const char* name, bool enable) override;
    bool GetAnimatedGobPositionOffset(Vector* offset) override;
    bool SetAnimatedGobPositionOffset(const Vector& offset) override;
    bool GetAnimatedGobOrientationOffset(Quaternion* offset) override;
    bool SetAnimatedGobOrientationOffset(const Quaternion& offset) override;
    bool Append(const char* modelName, const char* partName) override;
    bool Amputate(const char* partName) override;
    static PartGob* FindPartGob(Part* root);
    void ResetPartGob();
    void ProcessClothHookups();
    void ProcessDanglyBones();
    void ProcessGob();

    // The update of each frame
    virtual void Animate(float dt);
    bool NeedToAnimate(float dt, bool& pose, bool& advance, bool& runBehavior, bool& updateCollision);
    void UpdateWind();
    void AnimateExternal(float dt) override;
    void SetNeedsSpecialAnimReset() override;
    bool IsForceAnimated() override;
    void ResetPhysicalStates() override;
    void SetWind(bool on, float amount, float radius, float displacement) override;
    void SetAnimationSpeed(float speed) override;
    void SetBaseAnimationSpeed(float speed, bool notify) override;
    float GetAnimationSpeed() const override { return m_animationSpeed; }
    float GetBaseAnimationSpeed() const override { return m_baseAnimationSpeed; }

    // Animation runs
    int PlayAnimation(const char* name, float speed, int flags, float start, float transition,
                      int* failure) override;
    bool GetAnimationInfo(const char* name, float* length, const char** ownerName) override;
    void SetAnimationFlag(const char* name, int flags, bool on) override;
    void AddAnimationFlag(int flags) override;
    void RemoveAnimationFlag(int flags) override;
    AnimRun* GetAnimation(const char* name, float* time, float* length) override;
    int GetNumberAnimations() override;
    AnimRun* GetAnimationState(int index, const char** name, float* time, float* length, int* flags,
                               float* speed) override;
    AnimRun* GetCurrentAnimationState(const char** name, float* time, float* length, int* flags,
                                      float* speed) override;
    bool IsPlayingAnimatedGob() override;
    float GetAnimationScale() const override;
    void SetOverrideAnimScale(float scale) override;
    void StartAnimRun(AnimRun* run);
    void DeleteAnimRun(AnimRun* run, bool endLookAt);
    void AnimateAnimRuns(float dt, bool pose, bool fireEvents);

    // Add-in animations
    bool LoadAddInAnimations(const char* modelName, int priority) override;
    bool RemoveAddInAnimations(const char* modelName) override;
    bool IsAddInAnimationLoaded(const char* modelName) override;
    virtual void GetAddInAnimations(List<Model*>& models);
    int GetAddInAnimationIndex(const char* modelName);
    void RemoveAddInAnimationModel(int index);

    // Looking and speaking
    void BeginLookAtAnimate(CZypObject* target, const char* targetPart, const char* ownPart, float yawLimit,
                            float pitchLimit, float easeTime, float maxDistance) override;
    void EndLookAtAnimate() override;
    void PlayOutOfOrderAnimation(const char* name, const float* keyFractions, const float* animationFractions,
                                 int count, float duration) override;
    void StopOutOfOrderAnimation(const char* name) override;
    void PlayWeightedOutOfOrderAnimation(const char* name, const float* keyFractions, const uint8_t* visemes,
                                         const float* angles, int count, float duration,
                                         int visemeBytes) override;
    void SetEmotionalState(int state) override;
    int GetEmotionalState() const override { return m_emotionalState; }

    // Events
    StringCallBack* RegisterStringCallBack(StringEventFunction function, const char* event, void* userData,
                                           float value, bool flag) override;
    void DeregisterStringCallback(StringCallBack* handle) override;
    IDCallBack* RegisterIDCallBack(IDEventFunction function, ZyphraEvent event, void* userData, float value,
                                   bool flag) override;
    void DeregisterIDCallback(IDCallBack* handle) override;
    virtual void DoStringEvent(const char* event, void* data);
    virtual void DoIDEvent(ZyphraEvent event, void* data);

    // Colour, textures and materials
    void SetColorShifting(Vector color, float alpha, int notify) override;
    void SetIllumination(Vector color, int notify) override;
    void SetModAlpha(float alpha) override;
    float GetModAlpha() const override { return m_modAlpha; }
    virtual float GetTotalAlpha() const { return m_colorAlpha * m_modAlpha * m_lodAlpha; }
    void DisableFog() override;
    void EnableFog() override;
    int ReplaceTexture(const char* oldName, const char* newName) override;
    int ReplaceAllTextures(const char* name) override;
    bool RestoreTexture() override;
    int SetCanDownSample(char canDownSample) override;
    bool SetTextureAttributes(const char* name, const char* settings) override;
    bool SetEnvironmentMap(const char* name) override;
    void SetLocalMaterialProperty(int property, float value) override;
    void SetLocalMaterialProperty(int property, const Vector& value) override;
    void DeleteLocalMaterial() override;
    void GetMaterialsList(List<unsigned>& ids) override;
    bool SetLocalMaterial(const char* name) override;
    bool SetLocalMaterial(unsigned id) override;
    bool SetPartLocalMaterial(const char* partName, const char* name) override;
    bool SetPartLocalMaterial(const char* partName, unsigned id) override;
    void SetLocalMaterials(const List<unsigned>& ids, const List<const char*>& names) override;
    bool SetOverrideMaterials(const List<unsigned>& groups, const List<const char*>& names) override;

    // Lights and shadows
    void SetLightPriority(int priority) override;
    float GetMaximumLightRadius() override;
    void CollectLights(List<PartLight*>& lights);
    virtual void SetupRimLighting(LightManager* manager);
    void TurnOffShadows() override { m_shadowMode = ShadowMode::Off; }
    void TurnOnFullShadows() override { m_shadowMode = ShadowMode::Full; }
    void TurnOnHalfShadows() override { m_shadowMode = ShadowMode::Half; }
    void SetShadowScale(float scale) override { m_shadowScale = scale; }
    void GraftShadowModel(const char* modelName) override;
    void SetupShadowGraftBones();
    void PartVolumeProject(Part* part, Vector lightPosition, float radius, Plane plane);

    // Bounds. The loose sphere comes from the loose box as last computed, and is twice as wide as it need be.
    void GetLooseBoundingBox(Vector& min, Vector& max) override;
    void GetBoundingBox(Vector& min, Vector& max) override;
    void GetMinimumBoundingBox(Vector& min, Vector& max) override;
    bool CheckPositionInView(const Vector& position, CZypCamera* camera) override;
    virtual void GetMinimumBoundingBox();
    virtual void GetLooseBoundingSphere(Vector& centre, float& radius);

    // Hit tests. Of the collision parts the first one touched answers, not the nearest.
    CZypObject* HitCheck(Vector start, Vector end, Vector* hit, CHitInfo* query) override;
    CZypObject* HitCheckHack(Vector start, Vector end, Vector* hit) override;
    CZypObject* HitCheckPart(CZypPart* part, Vector start, Vector end, Vector* hit, CHitInfo* query) override;
    bool HitCheckCollisions(Vector start, Vector end, Vector* hit, bool markedOnly, CHitInfo* query);

    // Level of detail. Attached objects take their carrier's.
    virtual void CalculateDistance(Camera* camera);
    virtual void CalculateLOD();
    virtual float GetLODDistance() const { return m_lodDistance; }
    float GetLODAlpha() const override { return m_lodAlpha; }
    virtual void SetLODAlpha(float alpha) { m_lodAlpha = alpha; }
    // How much of it and of the effects on it is left where it would hide something from the camera. It comes on
    // top of every other fading.
    void SetNearAlpha(float alpha, float ofEffects) {
        m_nearAlpha = alpha;
        m_nearAlphaOfEffects = ofEffects;
    }
    virtual void SetUpImposters(int count, const float* distances);

    // Drawing
    void Render() override;
    void RenderBlur() override;
    void PartDraw(Part* part, bool blurPass, bool unused = false);
    void SetMotionTrail(int on);
    virtual void OnAddedToRenderBucket() {}
    bool ShouldWeCheckVisibilityHACK() const;
    void ISRDoPreRendering(Scene* scene, float dt) override;
    bool ISRShouldTestVisibility() override;
    void ISRGetBoundingBox(Vector& min, Vector& max) override { GetLooseBoundingBox(min, max); }
    void ISRRender(Scene* scene) override;
    void ISRDoPostRendering() override {}
    bool ISRIsEffect() override;
    bool ISRIsTransparent() override;
    float ISRGetDistance() override;
    bool ISRIsGob() override { return true; }

    uint32_t m_flags = ObjectFlag::AtConstruction;
    Scene* m_scene = nullptr;

    // The object holds one reference on each of its models, and owns the tree. The other lists point into it.
    Model* m_model = nullptr;
    Part* m_root = nullptr;
    List<Model*> m_appendedModels;
    List<Part*> m_appendedTrees;
    List<Part*> m_weaponTrails;
    List<PartCollision*> m_collisionParts;
    List<PartCloth*> m_clothParts;
    List<PartDanglyBone*> m_danglyBones; // the first bone of each chain
    PartGob* m_partGob = nullptr;
    bool m_hasEffectParts = false; // lights and emitters set it

    Vector m_position{};
    Quaternion m_orientation;
    Vector m_previousPosition{}; // as last drawn
    Quaternion m_previousOrientation;
    float m_scale = 1; // the base scale times the factor
    float m_baseScale = 1;

    CZypBehavior* m_behavior = nullptr;
    bool m_ownsBehavior = false;
    List<Gob*> m_attachments;

    // Animation. The object owns its runs, its look-at animation and its callback records.
    List<AnimRun*> m_animRuns;
    List<AddInAnimData> m_addInAnimations;
    LookAtAnimation* m_lookAt = nullptr;
    List<StringCallBack*> m_stringCallBacks;
    List<IDCallBack*> m_idCallBacks;
    float m_animationSpeed = 1;
    float m_baseAnimationSpeed = 1;
    float m_overrideAnimScale = 0;
    int32_t m_lastAnimatedFrame = -1;
    int32_t m_emotionalState = 0;
    int32_t m_previousEmotionalState = 0;
    SafePointer<Part> m_headPart; // speech finds these three at first use
    SafePointer<Part> m_leftEyePart;
    SafePointer<Part> m_rightEyePart;
    float m_windAmount = 0;
    float m_windRadius = 0;
    float m_windDisplacement = 0;

    bool m_colorShiftOn = false;
    Vector m_colorShift{1, 1, 1};
    float m_colorAlpha = 1;
    float m_modAlpha = 1;
    bool m_illuminationOn = false;
    Vector m_illumination{};
    CZypTexture* m_environmentMap = nullptr;

    std::unique_ptr<CZypObjectLightContainer> m_lightContainer;
    Vector m_rimColor{};
    Vector m_rimLightPosition{};
    ShadowMode m_shadowMode = ShadowMode::Off;
    float m_shadowScale = 1;
    CShadowGraft* m_shadowGraft = nullptr;

    // Both boxes are relative to the position. The loose one is scaled, and holds for m_boundsOrientation.
    Vector m_boundingBoxMin{};
    Vector m_boundingBoxMax{};
    Vector m_looseBoxMin{-1e10f, -1e10f, -1e10f};
    Vector m_looseBoxMax{1e10f, 1e10f, 1e10f};
    Quaternion m_boundsOrientation;
    float m_boundingRadius = 1; // of the loose sphere at the last HitCheck

    float m_cameraDistance = 0;
    float m_lodDistance = 0;
    float m_lodAlpha = 1, m_lodAlphaOfEffects = 1;
    float m_nearAlpha = 1, m_nearAlphaOfEffects = 1;
    bool m_isVeil = false; // its near alpha, or its carrier's, lets one see what lies behind it
    int32_t m_imposterIndex = 0;
    int32_t m_imposterCount = 0;

    // The ghosts of the focus trail, nearest first. The count is the index of the last ghost, 0 for none.
    static constexpr int32_t TrailOff = -1;
    std::array<Pose, 4> m_trailPoses;
    int32_t m_trailCount = TrailOff;

    float m_personalSpace = 0;
    CZypPathInfo m_pathInfo;

private:
    void Unregister();
    void DeleteTree();
    static void DeleteParts(Part* subtree);
    void ForgetParts(Part* subtree);
    void OnTreeChanged();
    void ComputeLooseBox();
    bool MayBeHit(const CHitInfo& query) const;
    CZypObject* HitCheckTree(CZypPart& part, const Vector& start, const Vector& end, Vector* hit,
                             CHitInfo& query, float scale);
    void UpdateTrailPoses();
    bool DrawGhosts();
    void RememberPose();
    void DrawAt(const Pose& pose, bool blurPass);

    // Runs the pass, unless this object is inside such a pass already. Objects may be attached to each other.
    template <class Pass>
    void OncePerChain(Pass pass) {
        if (std::exchange(m_inAttachmentPass, true))
            return;
        pass();
        m_inAttachmentPass = false;
    }

    std::string m_name;
    void* m_externalData = nullptr;
    int32_t m_externalDataType = 0;
    char m_canDownSample = 1;
    bool m_beingDestroyed = false;
    bool m_beingAnimated = false;
    bool m_inAttachmentPass = false;
};

// Every CZypObject is a Gob.
inline Gob* AsGob(CZypObject* object) {
    return static_cast<Gob*>(object);
}

// All objects, sorted by name without case. FindGobIdx gives the place of a name, or where it would go.
inline List<Gob*> gobs;
Gob* FindGob(const char* name);
int FindGobIdx(const char* name);

// Objects belong to those who made them, so the registry has nothing to clean.
inline void CleanGobs() {}

// The objects alive, and those ever made.
inline int g_nCountOfGobs = 0, g_nSpawnedGobs = 0;

// Finishes an object whose model and tree are set.
void PostProcessGob(Gob* object);

// Makes the tree the object's. Only with `full` are its trails, cloth, bones and volumes simulated.
void PostProcessPartTree(Part* tree, Gob* object, bool full);
void CreateReferenceObjects(Gob* object, Part* tree);
