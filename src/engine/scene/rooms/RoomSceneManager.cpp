/*
 * Keeps track of what a world of rooms contains and tests lines against it. Parts fixed in a room
 * are listed by the room, while emitters, lights and cloth of scene objects are listed here as
 * their objects come and go. Questions about the whole scene join the two. SetScene must come
 * before anything that needs the scene, and ClearAll leaves the manager without one but still
 * usable.
 */
#include "engine/scene/rooms/RoomSceneManager.h"

#include "core/math/Geometry.h"
#include "engine/objects/CHitInfo.h"
#include "engine/objects/PartSkin.h"
#include "engine/objects/PartTree.h"
#include "engine/objects/PartTrigger.h"
#include "engine/scene/CZypRoom.h"
#include "engine/scene/LightManager.h"
#include "engine/scene/Scene.h"

namespace {

template <class Kind>
void Collect(const List<CZypRoom*>& rooms, List<Kind*> SceneNode::*ofRoom, const List<Kind*>& dynamic,
             List<Kind*>& all) {
    // The caller's list is emptied first, so its old entries don't survive. The rooms' parts come
    // before the dynamic ones.
    all.count = 0;
    for (const CZypRoom* room : rooms)
        for (Kind* part : room->*ofRoom)
            all.Add(part);
    for (Kind* part : dynamic)
        all.Add(part);
}

} // namespace

std::unique_ptr<SceneManager> CreateSceneManager() {
    return std::make_unique<RoomSceneManager>();
}

RoomSceneManager::~RoomSceneManager() {
    ClearAll();
}

void RoomSceneManager::SetScene(Scene* scene) {
    // Must run while m_pScene and m_pRooms still belong to the old scene, whose rooms it unloads.
    ClearAll();
    m_pScene = scene;
    // Points to the scene's own list, so rooms that are loaded or unloaded later show up here
    // without a further call.
    m_pRooms = &scene->m_rooms;
    for (const List<Gob*>& objects : scene->m_objects)
        for (Gob* object : objects)
            AddGob(object);
}

void RoomSceneManager::ClearAll() {
    // The buckets go first, because they may point to parts that disappear with the rooms.
    FreeRenderBuckets();
    m_dynamicLights = {};
    m_dynamicEmitters = {};
    m_dynamicCloths = {};
    m_localRooms = {};
    m_neighbourRooms = {};
    m_pCurrentNode = nullptr;

    // The loop runs over a copy, as unloading may change the scene's list. Without a scene the
    // list is empty, and m_pScene isn't touched.
    for (CZypRoom* room : Rooms(*m_pRooms))
        m_pScene->UnloadRoom(room);
    // An empty list instead of null lets the other methods loop over the rooms without a test.
    m_pRooms = &cm_lstRoomsEmpty;
    m_pScene = nullptr;

    g_qbones = {};
    g_tbones = {};
}

void RoomSceneManager::AddGob(Gob* object) {
    ForEachPart(object->m_root, [this](Part* part) { AddSpecialDynamicPart(part); });
}

void RoomSceneManager::RemoveGob(Gob* object) {
    ForEachPart(object->m_root, [this](Part* part) { RemoveSpecialDynamicPart(part); });
}

void RoomSceneManager::AddSpecialDynamicPart(Part* part) {
    // Adding the same object twice leaves one entry for each part. Parts of other kinds aren't
    // listed, as they are drawn through their object.
    if (PartEmitter* emitter = part->AsPartEmitter())
        m_dynamicEmitters.AddUnique(emitter);
    else if (PartLight* light = part->AsPartLight())
        m_dynamicLights.AddUnique(light);
    else if (PartCloth* cloth = part->AsPartCloth())
        m_dynamicCloths.AddUnique(cloth);
}

void RoomSceneManager::RemoveSpecialDynamicPart(Part* part) {
    if (PartEmitter* emitter = part->AsPartEmitter()) {
        m_dynamicEmitters.Remove(emitter);
        // A part may go between the filling of the buckets and the drawing, so it is taken out of
        // these too, or they would keep a dangling pointer.
        RemoveFromRenderBuckets(emitter);
    } else if (PartLight* light = part->AsPartLight()) {
        m_dynamicLights.Remove(light);
        g_lightbucket.Remove(light);
        if (m_pScene)
            m_pScene->m_pLightManager->RemoveLight(light, nullptr);
    } else if (PartCloth* cloth = part->AsPartCloth()) {
        m_dynamicCloths.Remove(cloth);
        g_clothbucket.Remove(cloth);
    }
}

void RoomSceneManager::AddStaticPart(Part* part) {
    PartTrigger* trigger = part->AsPartTrigger();
    if (!trigger)
        return;
    // The centre decides, not the overlap. A trigger from x = 8 to 12 has its centre at 10 and
    // joins both of two rooms that meet there, because the border counts as inside.
    const Vector centre = (trigger->m_boxMin + trigger->m_boxMax) / 2;
    for (CZypRoom* room : *m_pRooms)
        if (room->ContainsPoint(centre))
            room->m_triggers.AddUnique(trigger);
}

void RoomSceneManager::RemoveStaticPart(Part* part) {
    PartTrigger* trigger = part->AsPartTrigger();
    for (CZypRoom* room : *m_pRooms)
        room->m_triggers.Remove(trigger);
    g_triggerbucket.Remove(trigger);
}

void RoomSceneManager::GetAllEmitters(List<PartEmitter*>& emitters) {
    Collect(*m_pRooms, &SceneNode::m_emitters, m_dynamicEmitters, emitters);
}

void RoomSceneManager::GetAllLights(List<PartLight*>& lights) {
    Collect(*m_pRooms, &SceneNode::m_lights, m_dynamicLights, lights);
}

void RoomSceneManager::GetAllCloths(List<PartCloth*>& cloths) {
    Collect(*m_pRooms, &SceneNode::m_cloths, m_dynamicCloths, cloths);
}

int RoomSceneManager::StaticGeometryHitCheck(const Vector& start, const Vector& end, SceneNode** node,
                                             Vector* hitPoint, CHitInfo& info) {
    // The first room in the list with a hit ends the search; hits in different rooms aren't
    // compared by distance.
    for (CZypRoom* room : *m_pRooms) {
        Vector point{};
        // The room's box is the cheap test that spares most rooms the test of their faces.
        if (!BoxIntersect(start, end, room->m_vMin, room->m_vMax) ||
            !HitPartOnSceneNode(room, start, end, point, info))
            continue;
        info.m_result = SceneHit_Static;
        info.m_point = point;
        if (hitPoint)
            *hitPoint = point;
        if (node)
            *node = room;
        return 1;
    }
    return 0;
}

int HitPartOnSceneNode(SceneNode* node, Vector start, Vector end, Vector& hitPoint, CHitInfo& info) {
    const auto hits = [&](Part* part) { return part->HitCheck(start, end, &hitPoint, &info, 1) != nullptr; };
    // A hit on the walk mesh wins even when a trigger lies nearer to the start, since the triggers
    // are then not tested.
    if (node->m_pWalkMesh && hits(node->m_pWalkMesh))
        return 1;
    return !info.m_walkMeshOnly && std::ranges::any_of(node->m_triggers, [&](PartTrigger* trigger) {
        return BoxIntersect(start, end, trigger->m_boxMin, trigger->m_boxMax) && hits(trigger);
    });
}
