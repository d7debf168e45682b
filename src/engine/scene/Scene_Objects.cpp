/*
 * Keeps track of the objects of a scene and applies changes to them as a group. ChildAdd and
 * ChildRemove keep the object lists, the camera list, the scene manager and the render buckets in
 * agreement. Animation walks these lists while objects may vanish and the scene itself may die, so
 * it rechecks both at each step. The speed functions also remember the new speed for objects that
 * join later.
 */
#include "engine/scene/Scene.h"

#include "engine/models/Model.h"
#include "engine/scene/FrameWatch.h"
#include "engine/scene/SceneManager.h"
#include "platform/text/Ascii.h"

namespace {

// The list belongs to the scene. It may shrink during the walk, and the scene may die.
void AnimateFromLastToFirst(const SafePointer<Scene>& scene, const List<Gob*>& objects, float dt) {
    // Going backwards, the removal of the current object or a later one does not shift those still
    // to come. If five objects shrink to two during the first call, indices 3 and 2 are passed
    // over and the walk goes on at 1. The scene is tested first because the list dies with it.
    for (int i = objects.count - 1; scene && i >= 0; --i)
        if (i < objects.count)
            objects[i]->Animate(dt);
}

// `allObjects` also takes in the objects that are in no scene.
template <class NewSpeed>
void ChangeBaseSpeeds(Scene& scene, bool allObjects, NewSpeed newSpeed) {
    // The walk takes the global list, as objects without a scene are in none of the scene's lists.
    // Objects of other scenes are left alone.
    for (Gob* object : gobs)
        if (object->m_scene == &scene || (allObjects && !object->m_scene))
            object->SetBaseAnimationSpeed(newSpeed(object->GetBaseAnimationSpeed()), false);
}

} // namespace

int Gob::AttachToScene(CZypScene* scene, int flags) {
    SetScene(static_cast<Scene*>(scene), ObjectList_Ordinary, flags);
    return 1;
}

void Scene::AddObject(CZypObject* object) {
    AsGob(object)->SetScene(this, ObjectList_Ordinary, AttachFlag::All);
}

void Scene::ChildAdd(Gob* object, int list, int flags) {
    // ChildRemove makes the same test, so an object must not gain or lose its model in between
    // without telling the manager.
    if (object->m_model)
        m_pSceneManager->AddGob(object);
    m_objects[list].Add(object);
    // A camera does not take on the scene's speed, even when the flag is set.
    if (object->AsCamera())
        m_cameras.Add(object);
    else if (flags & AttachFlag::AnimationSpeeds)
        object->SetBaseAnimationSpeed(m_fSceneSpeed, true);
}

void Scene::ChildRemove(Gob* object) {
    if (object->m_model)
        m_pSceneManager->RemoveGob(object);
    // The caller does not say which list holds the object, so it is taken out of all of them.
    for (List<Gob*>& objects : m_objects)
        objects.Remove(object);
    // A camera that is being destroyed no longer answers AsCamera.
    m_cameras.Remove(object);
    // The buckets can still hold the object from the latest frame, and HitCheckVisibleGob would
    // follow the pointer after its death.
    RemoveFromRenderBuckets(object);
}

CZypObject* Scene::GetObjectA(const char* name) {
    for (const List<Gob*>& objects : m_objects)
        for (Gob* object : objects)
            if (EqualsIgnoringCase(object->GetName(), name))
                return object;
    return nullptr;
}

int Scene::GetObjectCount() {
    return m_objects[ObjectList_Shadowed].count + m_objects[ObjectList_Ordinary].count;
}

void Scene::SetObjectScale(CZypObject* object, float scale) {
    object->SetObjectScale(scale, true);
}

float Scene::GetObjectScale(CZypObject* object) {
    return AsGob(object)->m_scale;
}

void Scene::EnableDesignerCutScene(bool on) {
    for (const List<Gob*>& objects : m_objects)
        for (Gob* object : objects)
            if (object->HasModelFlag(ModelFlag::Character))
                object->SwitchObjectFlags(ObjectFlag::InDesignerCutscene, on);
}

CZypObject* Scene::GetClosestVisibleObjectToObject(CZypObject* target) {
    const auto isCandidate = [this](Gob* object) {
        return object->m_model && !object->AsCamera() && object != &m_focusObject &&
               !object->HasModelFlag(ModelFlag::Room) &&
               !object->HasModelFlag(ModelFlag::LitAsShadowedRoomObject);
    };
    const Vector position = target->GetPosition();
    Gob* closest = nullptr;
    float leastDistance = 0;
    for (const List<Gob*>& objects : m_objects)
        for (Gob* object : objects) {
            // Squared distances are enough for a comparison and save the root.
            const float distance = magnitudesqr(object->m_position - position);
            // The test for null lets the first candidate in although leastDistance starts at 0. Of
            // equally distant objects the first one found stays.
            if (isCandidate(object) && (!closest || distance < leastDistance)) {
                closest = object;
                leastDistance = distance;
            }
        }
    return closest;
}

void Scene::AnimateCameras(float dt) {
    m_bRendered = false;
    const CurrentSceneScope scope(this);
    AnimateFromLastToFirst(this, m_cameras, dt);
}

void Scene::Animate(float dt, bool animateCameras) {
    // Animating the cameras can destroy the scene, so from there on only this pointer tells
    // whether members may be used.
    const SafePointer<Scene> self = this;
    m_advancedMeshes.count = 0;
    if (animateCameras)
        AnimateCameras(dt);

    const CurrentSceneScope scope(self);
    for (int list = 0; self && list < ObjectListCount; ++list)
        AnimateFromLastToFirst(self, m_objects[list], dt);
}

void Scene::SetSceneSpeed(float speed, int which, bool allObjects) {
    if (which & SceneSpeed_Environment)
        SetEnvironmentSpeed(speed);
    if (which & SceneSpeed_Objects) {
        // ChildAdd gives this speed to objects that are attached later with
        // AttachFlag::AnimationSpeeds.
        m_fSceneSpeed = speed;
        ChangeBaseSpeeds(*this, allObjects, [speed](float) { return speed; });
    }
}

void Scene::MultiplySceneSpeed(float factor, int which, bool allObjects) {
    if (which & SceneSpeed_Environment)
        SetEnvironmentSpeed(m_fEnvironmentSpeed * factor);
    if (which & SceneSpeed_Objects) {
        m_fSceneSpeed *= factor;
        // Each object's own speed is scaled, which keeps their ratios: 1 and 2 become 0.5 and 1
        // with a factor of 0.5. A factor of 0 loses them, and no later factor brings them back.
        ChangeBaseSpeeds(*this, allObjects, [factor](float speed) { return speed * factor; });
    }
}
