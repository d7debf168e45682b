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
        if (!IsSkipped(object) && object.HitCheck(m_start, m_end, &m_end, &m_query))
            m_pNearest = &object;
    }

    Gob* Result(Vector* hitPoint) const {
        if (m_pNearest && hitPoint)
            *hitPoint = m_end;
        return m_pNearest;
    }

private:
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
    Vector point{};
    const auto record = [&](SceneHit kind) {
        query.m_result = kind;
        query.m_point = point;
        if (hitPoint)
            *hitPoint = point;
    };

    if (!query.m_skipStaticGeometry &&
        m_pSceneManager->StaticGeometryHitCheck(start, end, &query.m_node, &point, query))
        record(SceneHit_Static);

    Gob* object = nullptr;
    if (!query.m_staticOnly)
        object = query.m_visibleObjectsOnly ? HitCheckVisibleGob(start, end, &point, &query)
                                            : HitCheckGob(start, end, &point, &query);
    if (object)
        record(SceneHit_Object);
    query.m_object = object;
    return query.m_result;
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
    for (const List<ISortedRenderable*>& bucket : g_sortedrenderbuckets)
        for (ISortedRenderable* element : bucket) {
            // The latest frame may have been that of another scene.
            Gob* object = element && element->ISRIsGob() ? static_cast<Gob*>(element) : nullptr;
            if (object && object->m_scene == this)
                search.Test(*object);
        }
    return search.Result(hitPoint);
}
