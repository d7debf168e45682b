#pragma once

// The kinds of node that build on a triangle mesh: skins, walk meshes, weapon trails and cloth.

#include "engine/models/MdlNodeKinds.h"
#include "engine/models/MdlNodeTriMesh.h"

// The bones of one vertex, as the model text names them.
struct SkinVertexWeight {
    static constexpr int MaxBones = 4;

    std::array<std::string, MaxBones> names;
    std::array<float, MaxBones> weights{};
    int32_t count = 0;
};

class MdlNodeSkin : public MdlNodeTriMesh {
public:
    static constexpr int PaletteSize = 48;

    MdlNodeSkin()
        : MdlNodeTriMesh(MDLNODE_SKIN_ID) {}

    // False for a skin that was loaded for software skinning or built from text: its bones are in a form that
    // only the processor reads.
    bool IsSkinnedByDevice() const { return GetStream(SkinStream).usage == StreamUsage::Static; }

    Part* InternalCreateInstance();
    void InternalParseField(char* line);
    void InternalPostProcess(int pass, MdlNode* roomObject);
    bool InternalVerifyValidTriMeshData();
    bool InternalAsciiPositionsEqual(int a, int b);
    void InternalCreateMergedAsciiPositions(const List<int>& groups);
    void InternalCreateProcessedVertices();
    void PostProcessBones(MdlNode* roomObject);

    List<SkinVertexWeight> weights; // Only while the skin is read from text.
    int32_t m_weightsOffset = -1;
    int32_t m_boneIndexOffset = -1;

    // These three are equally long, with an entry for each node of the model, depth first, or for fewer.
    // (Below a room object the nodes are the root and that object's subtree.) The map gives a palette slot or
    // -1, and the other two give the inverse of the node's bind pose relative to the skin.
    List<int16_t> m_boneMap;
    List<Quaternion> m_referenceOrientations;
    List<Vector> m_referencePositions;

    List<int32_t> boneconstantindices;
    std::array<int16_t, PaletteSize> m_bonePalette{}; // An index of the bone map for each slot that it uses.
};

// A box of a walk mesh's tree: a leaf names a face, an inner box has both children. A leaf whose face is missing is
// never hit.
struct AABB {
    static constexpr int32_t Inner = -1;
    static constexpr int MaxDepth = 1024;

    // In which direction the right child lies from the left one.
    enum Split : uint32_t { PlusX = 1, PlusY = 2, PlusZ = 4, MinusX = 8, MinusY = 16, MinusZ = 32 };

    Vector min{};
    Vector max{};
    std::unique_ptr<AABB> left;
    std::unique_ptr<AABB> right;
    int32_t faceIndex = Inner;
    uint32_t splitFlags = 0;
};

// The directions (AABB::Split) of the current query, which decide the child that is searched first.
extern uint32_t aabb_direction_heuristic;

// A walk mesh. Its faces index m_positions, and it needs no vertices in the pools.
class MdlNodeAABB : public MdlNodeTriMesh {
public:
    MdlNodeAABB()
        : MdlNodeTriMesh(MDLNODE_AABB_ID) {
        SetIsMarkedRenderable(false);
    }

    // Appends the faces whose boxes the capsule meets. The result is 0 when it meets none.
    int GetTrianglesInCapsule(const AABB* box, const Vector& a, const Vector& b, const Vector& axis,
                              float radius, List<int>& faces) const;

    void InternalParseField(char* line);
    void CreateCPUData();

    std::unique_ptr<AABB> aabb; // May be null.
    List<Vector> m_positions;
    List<TexCoord> m_lightmapCoords; // Empty, or one for each position.
    List<int32_t> puddlefaces;
};

class MdlNodeWeaponTrail : public MdlNodeTriMesh {
public:
    static constexpr int PointCount = 4;

    MdlNodeWeaponTrail()
        : MdlNodeTriMesh(MDLNODE_WEAPONTRAIL_ID) {}

    bool IsAdditiveBlend() const { return m_bAdditiveBlend; }
    bool IsSplines() const { return m_bSplines; }
    void EnableAdditiveBlend(bool on) { m_bAdditiveBlend = on; }
    void EnableSplines(bool on) { m_bSplines = on; }

    Part* InternalCreateInstance();
    void InternalParseField(char* line);
    void InternalPostProcess(int pass, MdlNode* roomObject);
    bool InternalVerifyValidTriMeshData();

    // The outline of the blade: 0 to 1 is its inner edge, 2 to 3 its outer one.
    std::array<Vector, PointCount> m_points{};
    std::array<TexCoord, PointCount> m_texCoords{};
    std::array<Vector, PointCount> m_normals{};

    bool m_bAdditiveBlend = false;
    bool m_bSplines = true;
    float m_fTaper = 0.4f;
    float m_fSegmentInterval = 0.007f;
    float m_fSegmentLife = 0.2f;
    float m_fMinDeltaT = 0.01f;
};

class MdlNodeCloth : public MdlNodeTriMesh {
public:
    static constexpr float cm_fBBoxOverflow = 0.2f;

    // Both ends move.
    struct ClothConstraint {
        int32_t a = 0;
        int32_t b = 0;
        float restDistance = 0;
    };

    // Only the second end moves.
    struct SemiHardConstraint : ClothConstraint {};

    // Holds a vertex at an offset in the frame of the named node.
    struct tmpHardConstraint {
        int32_t vertex = 0;
        Vector offset{};
        std::string nodeName;
    };

    // A vertex and the next two of a face that holds it.
    struct NormalCalc {
        std::array<int32_t, 3> vertices{};

        bool operator==(const NormalCalc& other) const { return vertices[0] == other.vertices[0]; }
    };

    MdlNodeCloth()
        : MdlNodeTriMesh(MDLNODE_CLOTH_ID) {}

    // Where a cloth part writes its vertices of stream 0: the first part gets the model's pool, every further
    // one a copy of its own.
    void GetVertexBuffer(uint32_t& pool, uint32_t& offset);
    void ReleaseVertexBuffer(uint32_t pool);

    Part* InternalCreateInstance();
    void InternalParseField(char* line);
    void InternalPostProcess(int pass, MdlNode* roomObject);
    void InternalUpdateIndicesForMergedAsciiPositions(const List<int>& groups);
    void InternalCreateProcessedVertices();

    float friction = 0;
    Vector gravity{};
    List<ClothConstraint> movableconstraints;
    List<tmpHardConstraint> attachments;
    List<SemiHardConstraint> fixedconstraints;
    List<tmpCollider> collisionvolumes;
    int32_t accuracy = 0;
    float windmultiplier = 1;

    // The mesh's radius bounds the cloth around this vertex. A cloth may have no vertices at all.
    int32_t m_centerVertex = 0;
    List<NormalCalc> m_normalTriples;
    List<int32_t> m_uniqueVertices; // Those that span the bounds.

    // One entry for each vertex.
    List<List<int32_t>> m_facesOfVertex;
    List<Vector> m_restPositions;
    List<Vector> m_vertexForces; // The simulation's to fill.

private:
    bool m_vertexBufferTaken = false;
};
