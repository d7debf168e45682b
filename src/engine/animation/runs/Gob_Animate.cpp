// The update of an object in each frame: how much of it is needed, and in which order it runs.

#include "engine/animation/CZypBehavior.h"
#include "engine/animation/LookAtAnimation.h"
#include "engine/animation/PartCloth.h"
#include "engine/animation/PartDanglyBone.h"
#include "engine/animation/WindManager.h"
#include "engine/animation/runs/RunList.h"
#include "engine/animation/runs/ScrollingTextures.h"
#include "engine/models/Model.h"
#include "engine/objects/PartCollision.h"
#include "engine/scene/Scene.h"

#include <utility>

namespace {

// Updates an object once per frame, doing only as much as its visibility calls for. Animate keeps
// out nested calls, and Update asks NeedToAnimate which parts of the work are due. The behavior
// runs first, then the look-at, moving textures and animation runs, and last whatever follows the
// finished pose, such as trails, wind, collision volumes and physics. Callbacks along the way can
// delete the object, so it is held by a safe pointer and tested again before further use.
constexpr float LeastVisibleAlpha = 1e-6f;
constexpr int ClothSettlingSteps = 10;

bool IsSeenWithin(const Gob& object, float distance) {
    return object.GetLODDistance() < distance && object.GetLODAlpha() > LeastVisibleAlpha;
}

bool IsAlwaysPosed(Gob& object) {
    constexpr ModelFlag Kinds[] = {ModelFlag::Effect, ModelFlag::AlwaysAnimated, ModelFlag::AlwaysProcessed,
                                   ModelFlag::Selector};
    // An object without a model counts as always posed, and testing this first keeps the model
    // flags from being read through a null pointer.
    return !object.m_model || object.IsForceAnimated() || object.GetObjectFlags(ObjectFlag::AlwaysRender) ||
           object.m_hasEffectParts ||
           std::ranges::any_of(Kinds, [&](ModelFlag kind) { return object.m_model->HasFlag(kind); });
}

Pose ParentPoseOf(const Part& part, const Gob& object) {
    Pose pose = object.WorldPose();
    if (part.m_parent)
        part.m_parent->GetWorld(pose.position, pose.orientation);
    return pose;
}

// False when the "done" event of a finished look-at has deleted the object.
bool UpdateLookAt(Gob& object) {
    LookAtAnimation* lookAt = object.m_lookAt;
    if (!lookAt)
        return true;
    if (lookAt->IsActive()) {
        lookAt->Control();
        return true;
    }
    // A finished look-at that has a run goes by way of that run, whose deletion can call back.
    // Without a run it is deleted directly, after its pointer has been cleared.
    if (lookAt->m_pRun)
        return DeleteRunAt(object, object.m_animRuns.IndexOf(lookAt->m_pRun));
    delete std::exchange(object.m_lookAt, nullptr);
    return true;
}

void UpdatePhysics(Gob& object, float step) {
    if (object.GetObjectFlags(ObjectFlag::NeedsPhysicalReset)) {
        object.ResetPhysicalStates();
        for (PartCloth* cloth : object.m_clothParts) {
            if (!cloth->m_bInSimulation)
                continue;
            // After a reset the cloth is first moved to its part and then simulated for ten steps
            // within this frame, so that it has time to settle.
            cloth->MoveToPart();
            for (int i = 0; i < ClothSettlingSteps; i++)
                cloth->AnimateFromBucket(step);
        }
        object.ClearObjectFlags(ObjectFlag::NeedsPhysicalReset);
    }

    // The distance test comes after the reset, so a requested reset is carried out for distant
    // objects too.
    if (!IsSeenWithin(object, danglybonelodfar))
        return;
    for (PartDanglyBone* bone : object.m_danglyBones) {
        const Pose parent = ParentPoseOf(*bone, object);
        PartDanglyBone::AnimateDanglyBones(bone, parent.position, parent.orientation);
    }
}

// Everything that follows from the new pose. None of it runs a callback.
void FollowPose(Gob& object, float step, bool pose, bool updateCollision) {
    if (pose) {
        for (Part* trail : object.m_weaponTrails)
            trail->Animate(step);
        if (IsSeenWithin(object, windupdatelodfar))
            object.UpdateWind();
    }
    // The volumes follow the parts, so they can be moved only after the runs have posed the
    // object.
    if (updateCollision) {
        for (PartCollision* volume : object.m_collisionParts)
            volume->UpdatePos();
    }
    if (pose) {
        UpdatePhysics(object, step);
        object.SetObjectFlags(ObjectFlag::LooseBoxStale);
    }
}

void Update(const SafePointer<Gob>& object, float dt) {
    bool pose, advance, runBehavior, updateCollision;
    if (!object->NeedToAnimate(dt, pose, advance, runBehavior, updateCollision))
        return;

    // The speeds are read before the behavior runs, so a change it makes counts from the next
    // update. Speeds of 2 and 1.5 turn a dt of 0.02 into a step of 0.06, while the behavior itself
    // gets the plain dt.
    const float step = object->GetAnimationSpeed() * dt * object->GetBaseAnimationSpeed();
    if (runBehavior)
        object->m_behavior->Control(dt);
    if (!object || !(pose || advance))
        return;

    if (pose && !UpdateLookAt(*object))
        return;
    if (pose && object->m_model && object->m_model->m_hasAnimatedUVs)
        ProceduralAnimateHierarchy(object->m_root, step);
    // When only advance is set, the clocks and events go on but no part is posed.
    object->AnimateAnimRuns(step, pose, advance);
    if (!object)
        return;

    FollowPose(*object, step, pose, updateCollision);
    // NeedToAnimate compares this stamp to turn down a second update in the same frame. An object
    // without a scene has no frame counter and is updated at each call.
    if (object->m_scene)
        object->m_lastAnimatedFrame = object->m_scene->m_nFrameCounter;
}

} // namespace

bool Gob::IsForceAnimated() {
    // ForceOneFrame and SingleFrameAnimate last only until a run has posed the object, when
    // RunWalk clears them.
    return GetObjectFlags(ObjectFlag::ForceAnimate | ObjectFlag::ForceOneFrame |
                          ObjectFlag::SingleFrameAnimate) ||
           IsInCutscene() ||
           std::ranges::any_of(m_animRuns, [](const AnimRun* run) { return run->Has(AnimFlag::Layer); });
}

bool Gob::NeedToAnimate(float, bool& pose, bool& advance, bool& runBehavior, bool& updateCollision) {
    // The four results are not written on this path, so the caller must not read them after a
    // false return. A camera is updated even while its scene stands still.
    if (m_scene &&
        (m_lastAnimatedFrame == m_scene->m_nFrameCounter || (!AsCamera() && !m_scene->IsAnimating())))
        return false;

    runBehavior = m_behavior != nullptr;
    pose = updateCollision =
        IsAlwaysPosed(*this) ||
        (IsInViewVolume() && GetLODDistance() <= animatehierarchylodfar && GetLODAlpha() > LeastVisibleAlpha);
    // An object that fades by distance keeps its clocks running while it isn't posed.
    advance = pose || GetLODFadingEnabled();
    return true;
}

void Gob::Animate(float dt) {
    // Objects that are attached to each other animate each other first.
    if (std::exchange(m_beingAnimated, true))
        return;
    const SafePointer<Gob> alive = this;
    Update(alive, dt);
    // The object may have been deleted during the update, and then its flag must not be written.
    if (alive)
        m_beingAnimated = false;
}

void Gob::AnimateExternal(float dt) {
    if (!m_scene) {
        Animate(dt);
        return;
    }

    const SafePointer<Gob> alive = this;
    const SafePointer<Scene> outerScene = std::exchange(currentscene, m_scene);
    // A stamp one frame back keeps NeedToAnimate from treating the object as done. Putting the old
    // one back afterwards leaves the scene's own update of this frame unaffected: at frame 120 the
    // stamp is 119 during the call, whatever it was before.
    const int32_t stamp = std::exchange(m_lastAnimatedFrame, m_scene->m_nFrameCounter - 1);
    Animate(dt);
    currentscene = outerScene;
    if (alive)
        m_lastAnimatedFrame = stamp;
}

void Gob::SetNeedsSpecialAnimReset() {
    // This only leaves a mark, which the next UpdatePhysics acts on and clears.
    SetObjectFlags(ObjectFlag::NeedsPhysicalReset);
}

void Gob::ResetPhysicalStates() {
    for (PartDanglyBone* bone : m_danglyBones) {
        const Pose parent = ParentPoseOf(*bone, *this);
        bone->SetToDefaultPosition(parent.position, parent.orientation);
    }
}

void Gob::UpdateWind() {
    constexpr float DefaultRadius = 1.2f;
    constexpr float ShortestGust = 1.0f / 30;
    if (!GetObjectFlags(ObjectFlag::EmitsWind) || !m_scene || !m_scene->m_pWindManager)
        return;

    // The distance moved since the previous position serves as the lifetime unless a displacement
    // is set. A move of 0.02 stays under 1/30 and makes no gust, while 0.05 makes one.
    const float lifetime =
        m_windDisplacement != 0 ? m_windDisplacement : magnitude(m_position - m_previousPosition);
    if (lifetime > ShortestGust)
        m_scene->m_pWindManager->AddPointSourceWind(
            m_position, m_windRadius != 0 ? m_windRadius : DefaultRadius, lifetime, m_windAmount);
}
