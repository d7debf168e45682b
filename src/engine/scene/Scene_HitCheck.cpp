/*
 * Finds what a line segment hits in a scene. HitCheck first asks the scene manager about the rooms
 * and then searches either all objects or those in the sorted render buckets. An object that is
 * hit replaces the room's result, without a comparison of distances. The query carries both the
 * caller's settings and the results, so the results are saved and written back around the search.
 */
#include "engine/scene/Scene.h"

#include "engine/models/Model.h"
#include "engine/objects/CHitInfo.h"
#include "engine/scene/SceneManager.h"

namespace {

// Each hit shortens the segment, so the object that is hit last is the nearest.
class NearestObjectSearch {
public:
    NearestObjectSearch(const Vector& start, const Vector& end, CHitInfo& query)
        : m_start(start)
        , m_end(end)
        , m_query(query) {}

    void Test(Gob& object) {
        // m_end goes in as the end and comes back as the hit point. On a segment from 0 to 10, a
        // hit at 6 leaves 0 to 6, and an object at 8 is then missed.
        if (!IsSkipped(object) && object.HitCheck(m_start, m_end, &m_end, &m_query))
            m_pNearest = &object;
    }

    Gob* Result(Vector* hitPoint) const {
        // Without a hit the caller's point keeps its value.
        if (m_pNearest && hitPoint)
            *hitPoint = m_end;
        return m_pNearest;
    }

private:
    // Objects are ruled out before their test, so they neither shorten the segment nor disturb the
    // query.
    bool IsSkipped(Gob& object) const {
        return object.HasModelFlag(ModelFlag::Effect) || object.GetObjectFlags(ObjectFlag::Distortion) ||
               object.HasModelFlag(ModelFlag::NotHitByScene) ||
               object.HasModelFlag(ModelFlag::AlsoNotHitByScene) ||
               (m_query.m_skipCharacters && object.HasModelFlag(ModelFlag::Character)) ||
               m_query.m_ignoredObjects.IndexOf(&object) >= 0;
    }

    Vector m_start;
    Vector m_end;
    CHitInfo& m_query;
    Gob* m_pNearest = nullptr;
};

} // namespace

int Scene::HitCheck(Vector start, Vector end, Vector* hitPoint, CHitInfo* info) {
    CHitInfo& query = QueryOrDefault(info);
    if (!query.m_skipStaticGeometry)
        m_pSceneManager->StaticGeometryHitCheck(start, end, &query.m_node, hitPoint, query);
    query.m_object = nullptr;
    if (query.m_staticOnly)
        return query.m_result;

    // The tests of an object's parts clear the results, and may do so even when they miss.
    const HitResults ofRooms = query;
    Vector point{};
    Gob* object = query.m_visibleObjectsOnly ? HitCheckVisibleGob(start, end, &point, &query)
                                             : HitCheckGob(start, end, &point, &query);
    if (!object) {
        // Only the result part of the query is assigned, which leaves the caller's settings alone.
        // hitPoint still holds what the room test wrote.
        static_cast<HitResults&>(query) = ofRooms;
        return query.m_result;
    }

    // The fields are written again here, because objects tested after the nearest one may have
    // cleared them.
    query.m_result = SceneHit_Object;
    query.m_point = point;
    query.m_object = object;
    // The room found by the first test is kept, even though an object is the result.
    query.m_node = ofRooms.m_node;
    if (hitPoint)
        *hitPoint = point;
    return SceneHit_Object;
}

Gob* Scene::HitCheckGob(Vector start, Vector end, Vector* hitPoint, CHitInfo* info) {
    NearestObjectSearch search(start, end, QueryOrDefault(info));
    for (const List<Gob*>& objects : m_objects)
        for (Gob* object : objects)
            search.Test(*object);
    return search.Result(hitPoint);
}

Gob* Scene::HitCheckVisibleGob(Vector start, Vector end, Vector* hitPoint, CHitInfo* info) {
    NearestObjectSearch search(start, end, QueryOrDefault(info));
    // These buckets also hold renderables that are not objects, hence the ISRIsGob test before the
    // cast.
    for (const List<ISortedRenderable*>& bucket : g_sortedrenderbuckets)
        for (ISortedRenderable* element : bucket) {
            // The latest frame may have been that of another scene.
            Gob* object = element && element->ISRIsGob() ? static_cast<Gob*>(element) : nullptr;
            if (object && object->m_scene == this)
                search.Test(*object);
        }
    return search.Result(hitPoint);
}
