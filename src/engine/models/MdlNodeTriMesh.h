#pragma once

// Triangle meshes: the base of skins, walk meshes, weapon trails and cloth.
//
// The vertices lie in pools of the model. A mesh from a file has them in up to four streams (VertexLayout.h);
// a mesh from text has them interleaved in stream 0, and its other streams are views into that one. GetStream
// and MeshVertices.h serve both.
//
// The view of the extra stream suits the vertex programs only when the mesh has either colours and alphas or
// further texture coordinates, and no tangents. Any other mesh from text must be compiled to be drawn right.

#include "engine/models/MdlNode.h"
#include "engine/models/VertexLayout.h"

#include <array>
#include <memory>
#include <optional>
#include <span>
#include <string>

class CNodeMaterial;
struct MdlNodeTriMesh_PostProcess;

struct MaxFace {
    Vector normal{};
    float distance = 0; // normal · p + distance = 0
    int32_t surface = 0;
    std::array<uint16_t, 3> vertices{};
};

struct TexCoord {
    float u, v;
};

// As Zyphra::ZyphraPrimitiveTypes. Meshes of points, lines, fans and quads are drawn, but never hit.
enum class MeshPrimitive : int32_t { TriangleList = 3, TriangleStrip = 4 };

// The vertices of one mesh in one stream.
struct MeshStream {
    uint32_t pool = NoModelPool;
    uint32_t offset = 0; // In bytes from the start of the pool.
    uint32_t vertexSize = 0;
    uint32_t byteCount = 0;
    StreamUsage usage = StreamUsage::Absent;
};
using MeshStreamLayout = std::array<MeshStream, ModelStreamCount>;

// Bytes from the start of a vertex in the component's stream. An absent component has -1 in a mesh from text
// and 0 in one from a file: ask HasComponent.
struct MeshComponentOffsets {
    int32_t position = -1;
    int32_t normal = -1;
    int32_t color = -1;
    std::array<int32_t, 4> texCoords{-1, -1, -1, -1};
    int32_t tangentBasis = -1;
    int32_t alpha = -1;
};

class MdlNodeTriMesh : public MdlNode {
public:
    static constexpr int32_t ConvertedStride = -22222;
    static constexpr int32_t NoMaterial = -1;

    explicit MdlNodeTriMesh(uint32_t typeId = MDLNODE_TRIMESH_ID);
    ~MdlNodeTriMesh() override;

    bool HasUVAnimInfo() const { return m_flags & UVAnimation; }
    bool IsLightMapped() const { return m_flags & LightMapped; }
    bool IsBackgroundGeometry() const { return m_flags & BackgroundGeometry; }
    bool IsBeaming() const { return m_flags & Beaming; }
    bool IsMarkedRenderable() const { return m_flags & Renderable; }
    void SetHasUVAnimInfo(bool on) { SetFlag(UVAnimation, on); }
    void SetIsLightMapped(bool on) { SetFlag(LightMapped, on); }
    void SetIsBackgroundGeometry(bool on) { SetFlag(BackgroundGeometry, on); }
    void SetIsBeaming(bool on) { SetFlag(Beaming, on); }
    void SetIsMarkedRenderable(bool on) { SetFlag(Renderable, on); }

    bool HasComponent(VertexComponent component) const { return m_componentMask & ComponentBit(component); }
    bool HasTangentBases() const { return HasComponent(VertexComponent::TangentBasis); }

    // Its vertex size is 0 when the mesh has nothing in that stream.
    MeshStream GetStream(int stream) const;

    // Puts the indices into a pool of the mesh's own. False when the pool can't be had.
    bool SetIndices(std::span<const uint16_t> indices);

    Part* InternalCreateInstance();

    // The model text (text/) and its post-processing (processing/).
    void InternalParseField(char* line);
    static void InternalParseControl(char* line, ControllerStores stores);
    void InternalPostProcess(int pass, MdlNode* roomObject);
    bool VerifyValidTriMeshDataDispatch();
    bool InternalVerifyValidTriMeshData();
    void PostProcessAsciiVertices();
    void MergeAsciiVertices();
    bool AsciiPositionsEqualDispatch(int a, int b);
    bool InternalAsciiPositionsEqual(int a, int b);
    void CreateMergedAsciiPositionsDispatch(const List<int>& groups);
    void InternalCreateMergedAsciiPositions(const List<int>& groups);
    void UpdateIndicesForMergedAsciiPositionsDispatch(const List<int>& groups);
    void InternalUpdateIndicesForMergedAsciiPositions(const List<int>& groups);
    void AddShadowFins();
    void CreateProcessedVerticesDispatch();
    void InternalCreateProcessedVertices();
    void BuildIndexArrays();
    void OptimizeFacesForTriLists();
    void CalculatePlaneValues();
    void CreateInterleavedData();
    void CalculateTangentSpaceBasis();
    void RemoveTemporaryArraysDispatch();
    void InternalRemoveTemporaryArrays();

    List<MaxFace> m_faces; // A mesh without them is never hit.
    Vector m_boxMin{};
    Vector m_boxMax{};
    float m_radius = 0; // About the average.
    Vector m_average{};
    int32_t transparencyhint = 0;
    uint16_t m_flags = Renderable;
    uint8_t shadow = 0;   // The shadow modes in which it casts: 1 full, 2 half, 3 both.
    std::string texture1; // The lightmap.
    std::string m_secondTextureName;

    // Every index is below the vertex count. The count is 0 when there is no pool.
    int32_t m_indexCount = 0;
    uint32_t m_indexPool = NoModelPool;
    MeshPrimitive m_primitive = MeshPrimitive::TriangleList;

    std::unique_ptr<MdlNodeTriMesh_PostProcess> m_textRecord; // Only while the mesh is read from text.
    TexCoord uvdirection{};
    int32_t m_vertexStride = -1; // ConvertedStride in a mesh from a file.
    uint32_t m_componentMask = 0;
    MeshComponentOffsets m_offsets;
    int16_t m_vertexCount = 0;
    int16_t m_textureSetCount = 0;
    uint32_t m_vertexDataOffset = 0; // Of the vertices of stream 0 in their pool.

    CNodeMaterial* m_material = nullptr; // One use of the library's material.
    int32_t materialID = NoMaterial;
    int32_t m_nMaterialGroupID = 0;
    Vector selfillumcolor{};
    float alpha = 1;
    float m_fTextureWCoord = 0;

    std::optional<MeshStreamLayout> m_streamLayout; // Only in a mesh from a file that has vertices.

private:
    static constexpr uint16_t UVAnimation = 0x01;
    static constexpr uint16_t LightMapped = 0x02;
    static constexpr uint16_t BackgroundGeometry = 0x04;
    static constexpr uint16_t Beaming = 0x08;
    static constexpr uint16_t Renderable = 0x10;

    void SetFlag(uint16_t flag, bool on) { m_flags = on ? m_flags | flag : m_flags & ~flag; }
};
