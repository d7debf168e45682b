#pragma once

// A hit query and its answer: what a segment may hit, and what it hit first.
//
// A record can be used again and again. A query that hits nothing leaves the results as they were, so call
// ClearOutput before each. Hit tests run on the main thread only.

#include "core/base/List.h"
#include "core/base/SafePointer.h"
#include "engine/objects/CZypObject.h"

#include <cstdint>

class SceneNode;
enum ZyphraFaceMaterialProperty : int32_t;

struct HitOptions {
    int32_t m_staticOnly = 0;   // the scene tests no objects
    int32_t m_boxMode = 0;      // meshes answer with their boxes instead of their triangles
    int32_t m_insideCounts = 0; // in box mode, a segment that starts inside a box hits it
    bool m_skipCharacters = false;
    bool m_walkMeshOnly = false; // the triggers of rooms are skipped
    bool m_skipFaded = true;     // objects with a colour alpha of 0.25 or less are skipped
    bool m_skipIgnored = false;  // objects marked by SetIgnoreHitCheck are skipped
    bool m_skipStaticGeometry = false;
    bool m_visibleObjectsOnly = false; // only the objects that the last frame drew are tested
    bool m_testWalkMeshes = true;
    bool m_testMeshes = true;
    bool m_useCollisionParts = false; // objects answer with their collision parts instead of their meshes
};

struct HitResults {
    int32_t m_result = 0; // a SceneHit
    Vector m_point{};
    Vector m_localPoint{}; // in the space of the part that was hit
    int32_t m_material = 0;
    SafePointer<CZypObject> m_object;
    int32_t m_face = -1; // of a walk mesh
    Vector m_normal{};
    const char* m_partName = nullptr; // lives as long as the part's model
    void* m_triggerData = nullptr;
    SceneNode* m_node = nullptr; // the room whose static geometry was hit
};

class CHitInfo : public HitOptions, public HitResults {
public:
    explicit CHitInfo(int staticOnly = 0, int boxMode = 0) { Reset(staticOnly, boxMode); }

    // Makes the record as new.
    void Reset(int staticOnly, int boxMode);
    void ClearOutput();

    // Faces must have every required property and none of the excluded ones.
    void ClearMaterialRequirements();
    void SetMaterialRequirement(ZyphraFaceMaterialProperty property, bool required);
    bool MatchesMaterialRequirements(int material) const;

    List<CZypObject*> m_ignoredObjects;

private:
    // One bit for each property, so that no number of requirements overflows.
    uint32_t m_requiredProperties = 0;
    uint32_t m_excludedProperties = 0;
};

// The caller's query, or else DefaultHitInfo, freshly reset.
CHitInfo& QueryOrDefault(CHitInfo* query);
