#pragma once

// The grass of one kind in one cell of a room's floor. A bin belongs to its room.
//
// It keeps its faces while the room is loaded, and its blades only while the camera is near. Each face seeds
// the shared random generator from its corners, so the same blades come back every time. A blade is an
// upright square that takes its light from the lightmap under it: without a lightmap no grass is drawn.

#include "core/base/List.h"
#include "engine/backend/ZyphraEnums.h"
#include "engine/models/MdlNodeTriMesh.h"

#include <array>
#include <span>
#include <vector>

class CZypTexture;
class PartAABB;
class Scene;

struct CZypTriangleListElem {
    std::array<Vector, 3> corners; // In the world.
    MaxFace face;
    int blades;
};

class CZypTriangleBin {
public:
    // The vertices of a blade: two triangles.
    enum BladeVertex {
        BottomLeft,
        BottomRight,
        TopRight,
        SecondBottomLeft,
        SecondTopRight,
        TopLeft,
        BladeVertices
    };

    // The default distances of the fade. Within the first the blades sway; the second grows with the kinds.
    static inline float m_fNearRadiusSquared = 15 * 15;
    static inline float m_fFarRadiusSquared = 30 * 30;

    explicit CZypTriangleBin(PartAABB* walkMesh);
    ~CZypTriangleBin();
    CZypTriangleBin(const CZypTriangleBin&) = delete;
    CZypTriangleBin& operator=(const CZypTriangleBin&) = delete;

    // The face's material must be in use as grass. A face too small for one blade is left out.
    void AddTriangle(const MaxFace& face, const Vector& a, const Vector& b, const Vector& c);
    void FinishGeometry();

    void BuildGrassPolys();
    void DestroyGrassPolys();

    // The bins are drawn between the two static calls. The distance is that from the camera to the sphere.
    static void SetupGrassRender();
    static void UnSetupGrassRender();
    void SetMinDistanceSquared(float distance) { m_fMinDistanceSquared = distance; }
    void RenderGrassPolys(const Vector& cameraPosition, Scene* scene);
    void UpdateGrassForWind(Scene* scene);

    int GetMaterial() const { return m_nMaterial; }
    int GetBladeCount() const { return m_nBlades; }
    const Vector& GetCentre() const { return m_vCentre; }
    float GetRadius() const { return m_fRadius; }

    // By BladeVertex for each blade, and empty while the blades aren't built.
    std::span<const Vector> GetBladeVertices() const { return m_pBasePositions; }

private:
    static constexpr int NoMaterial = -1;

    bool IsBuilt() const { return !m_pBasePositions.empty(); }
    int AttributeSize() const { return m_nVertexSize - static_cast<int>(sizeof(Vector)); }
    void CreateArrays();
    float Fade() const;

    PartAABB* m_pAABB;
    bool m_bLightMapped;
    uint16_t m_nVertexSize;
    int m_nMaterial = NoMaterial;
    CZypTexture* m_pTexture = nullptr;
    List<CZypTriangleListElem> m_triangles;
    int m_nBlades = 0;

    Vector m_vMin{};
    Vector m_vMax{};
    Vector m_vCentre{};
    float m_fRadius = 0;
    float m_fMinDistanceSquared = 0;

    uint32_t m_nVertexPool = NoPool;
    uint32_t m_nAttributePool = NoPool; // The coordinates in the atlas, then those in the lightmap.
    std::vector<Vector> m_pBasePositions;
};
