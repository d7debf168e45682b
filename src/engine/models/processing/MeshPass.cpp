// The first pass of a mesh from top to bottom: the checks, the order of the steps, and where the vertices go.

#include "engine/backend/BufferPools.h"
#include "engine/backend/D3DRender.h"
#include "engine/materials/Material.h"
#include "engine/models/MeshVertices.h"
#include "engine/models/ModelDiagnostics.h"
#include "engine/models/processing/PostProcess.h"
#include "engine/models/processing/TextMesh.h"

namespace {

// A mesh is checked, its raw vertices become processed ones, and its data then goes one of three
// ways. A walk mesh keeps plain lists for the CPU, a weapon trail keeps only its outline points,
// and other meshes get an index list and interleaved vertices in the model's pool. Later steps
// index the text lists without further tests, so the checks must come first. The text record is
// dropped at the end whether or not the checks passed, and the vertex count left behind tells
// later passes that the work is done.
VertexComponent TexCoordComponent(int set) {
    return static_cast<VertexComponent>(static_cast<int>(VertexComponent::TexCoord0) + set);
}

uint32_t PackedColor(const Vector& color) {
    const auto channel = [](float value) {
        // The inner fmax also turns a NaN into 0. The colour (1, 0.5, 0) gives 255, 128 and 0,
        // packed as 0xFFFF8000 with full alpha.
        return static_cast<uint32_t>(std::lround(std::fmin(std::fmax(value, 0.f), 1.f) * UINT8_MAX));
    };
    return 0xFF000000 | channel(color.x) << 16 | channel(color.y) << 8 | channel(color.z);
}

// The components follow one another in this order, all in one stream.
void LayOutVertex(MdlNodeTriMesh& mesh) {
    const MdlNodeTriMesh_PostProcess& lists = *mesh.m_textRecord;
    MeshComponentOffsets& offsets = mesh.m_offsets;
    int32_t end = 0;
    // Returns the old end and moves it on by the size. If a Vector takes 12 bytes, the position
    // lands at 0, the normal at 12 and the next component at 24.
    const auto place = [&](size_t size) { return std::exchange(end, end + static_cast<int32_t>(size)); };
    const auto add = [&](VertexComponent component, size_t size) {
        mesh.m_componentMask |= ComponentBit(component);
        return place(size);
    };

    offsets.position = add(VertexComponent::Position, sizeof(Vector));
    offsets.normal = add(VertexComponent::Normal, sizeof(Vector));
    if (!lists.colors.empty())
        offsets.color = add(VertexComponent::Color, sizeof(uint32_t));
    if (!lists.alphas.empty())
        offsets.alpha = add(VertexComponent::Alpha, sizeof(float));
    for (int set = 0; set < TextureSetCount; ++set)
        if (lists.vertices.front().HasTexCoords(set)) {
            offsets.texCoords[set] = add(TexCoordComponent(set), sizeof(TexCoord));
            ++mesh.m_textureSetCount;
        }
    if (mesh.m_material && mesh.m_material->HasBumpMap())
        offsets.tangentBasis = add(VertexComponent::TangentBasis, sizeof(Vector[3]));
    if (MdlNodeSkin* skin = mesh.AsMdlNodeSkin()) {
        // These two use place rather than add: they take room in the vertex but have no bit in the
        // component mask, and their offsets are kept on the skin.
        skin->m_weightsOffset = place(sizeof(float[SkinVertexWeight::MaxBones]));
        skin->m_boneIndexOffset = place(sizeof(int16_t[SkinVertexWeight::MaxBones]));
    }
    mesh.m_vertexStride = end;
}

// The model's pool grows by the mesh's vertices.
bool ReserveVertices(MdlNodeTriMesh& mesh) {
    const Model* model = mesh.GetModel();
    if (!model)
        return false;
    const uint32_t used = ZypDirectX::RequestPoolManager::GetRef().GetPoolSize(model->m_vertexPool);
    const auto stride = static_cast<uint32_t>(mesh.m_vertexStride);
    // Rounded up so that the offset is a whole number of this mesh's vertices: 100 bytes used and
    // a stride of 32 give (100 + 31) / 32 = 4 vertices, or 128. A pool of EmptyPoolSize holds no
    // mesh yet, so its size doesn't count.
    mesh.m_vertexDataOffset = used == Model::EmptyPoolSize ? 0 : (used + stride - 1) / stride * stride;
    return D3DRender::ResizePool(model->m_vertexPool, mesh.m_vertexDataOffset + stride * mesh.m_vertexCount);
}

// Uses the offsets of LayOutVertex and the room made by ReserveVertices, so both come first.
// Tangent bases are left to CalculateTangentSpaceBasis, which needs the faces as well.
void WriteVertices(MdlNodeTriMesh& mesh) {
    MeshVertices out(mesh, MeshVertices::Access::Write);
    const MeshComponentOffsets& offsets = mesh.m_offsets;
    for (int index = 0; index < out.Count(); ++index) {
        const VertexData& vertex = mesh.m_textRecord->vertices[index];
        out.Set(index, offsets.position, vertex.m_position);
        out.Set(index, offsets.normal, vertex.m_normal);
        // The offset was only assigned if the mesh has the component.
        if (mesh.HasComponent(VertexComponent::Color))
            out.Set(index, offsets.color, PackedColor(vertex.m_color));
        if (mesh.HasComponent(VertexComponent::Alpha))
            out.Set(index, offsets.alpha, vertex.m_alpha);
        for (int set = 0; set < TextureSetCount; ++set)
            if (vertex.HasTexCoords(set))
                out.Set(index, offsets.texCoords[set],
                        TexCoord{vertex.m_texCoords[set].x, vertex.m_texCoords[set].y});
    }
}

// The raw vertex that has the number of a weapon trail's point in the red channel of its colour, or -1.
int RawVertexOfPoint(const MdlNodeTriMesh_PostProcess& lists, int point) {
    const auto found = std::ranges::find_if(lists.colors, [point](const Vector& color) {
        // Adding a half before cutting off rounds to the nearest number, so an inexact decimal
        // still matches: point 3 is stored as about 0.01176, which gives 2.999 + 0.5 and is cut to
        // 3. The first match wins.
        return std::trunc(color.x * UINT8_MAX + 0.5f) == point;
    });
    return found == lists.colors.end() ? -1 : static_cast<int>(found - lists.colors.begin());
}

void TakeOutline(MdlNodeWeaponTrail& trail) {
    const MdlNodeTriMesh_PostProcess& lists = *trail.m_textRecord;
    for (int point = 0; point < MdlNodeWeaponTrail::PointCount; ++point) {
        // Never -1 here, because the trail's check has already looked up each point.
        const int raw = RawVertexOfPoint(lists, point);
        // The place comes from the raw list, so a point without a processed vertex still gets one;
        // only its texture coordinates need the processed vertex.
        trail.m_points[point] = lists.positions[raw];
        if (const int vertex = lists.ProcessedVertexOf(raw); vertex != MdlNodeTriMesh_PostProcess::Unused)
            trail.m_texCoords[point] = {lists.vertices[vertex].m_texCoords[0].x,
                                        lists.vertices[vertex].m_texCoords[0].y};
    }
    trail.m_normals.fill(NormalOf(trail.m_points[0], trail.m_points[2], trail.m_points[1]));
    // A count above zero keeps later passes from doing this again. The stride is 0 because a trail
    // puts no vertices in the pool.
    trail.m_vertexCount = MdlNodeWeaponTrail::PointCount;
    trail.m_vertexStride = 0;
    ++trail.m_textureSetCount;
}

} // namespace

void MdlNodeTriMesh::InternalPostProcess(int pass, MdlNode* roomObject) {
    MdlNode::InternalPostProcess(pass, roomObject);
    MdlNodeAABB* walkMesh = AsMdlNodeAABB();
    // CreateCPUData sets the vertex count of a walk mesh back to 0, so its positions have to show
    // that it is done.
    if (pass != NodePass || m_vertexCount > 0 || (walkMesh && walkMesh->m_positions.count > 0))
        return;

    if (VerifyValidTriMeshDataDispatch()) {
        PostProcessAsciiVertices();
        CreateProcessedVerticesDispatch();
        CalculatePlaneValues();
        if (walkMesh) {
            walkMesh->CreateCPUData();
        } else {
            // The order matters. BuildIndexArrays may reorder the faces and their smoothing
            // groups, which the tangent bases then read together. CreateInterleavedData clears
            // faces and indices if it fails, so the indices must be set before it, and the bases
            // need the vertices it has laid out.
            BuildIndexArrays();
            CreateInterleavedData();
            if (HasTangentBases())
                CalculateTangentSpaceBasis();
        }
    }
    RemoveTemporaryArraysDispatch();
}

void MdlNodeWeaponTrail::InternalPostProcess(int pass, MdlNode* roomObject) {
    // Calls the version of MdlNode and passes over that of MdlNodeTriMesh, so a trail gets no
    // index list and no room in the pool.
    MdlNode::InternalPostProcess(pass, roomObject);
    if (pass != NodePass || m_vertexCount > 0)
        return;
    if (VerifyValidTriMeshDataDispatch()) {
        PostProcessAsciiVertices();
        CreateProcessedVerticesDispatch();
        TakeOutline(*this);
    }
    RemoveTemporaryArraysDispatch();
}

bool MdlNodeTriMesh::VerifyValidTriMeshDataDispatch() {
    if (MdlNodeSkin* skin = AsMdlNodeSkin())
        return skin->InternalVerifyValidTriMeshData();
    if (MdlNodeWeaponTrail* trail = AsMdlNodeWeaponTrail())
        return trail->InternalVerifyValidTriMeshData();
    return InternalVerifyValidTriMeshData();
}

bool MdlNodeTriMesh::InternalVerifyValidTriMeshData() {
    const NodeNames names(*this);
    const auto fail = [&](const std::string& fault) {
        ModelDiagnostic("Trimesh %s on model %s %s", names.node, names.model, fault.c_str());
        return false;
    };
    // Comes first, as it also covers a missing text record, which the lines below would
    // dereference.
    if (!m_textRecord || m_textRecord->faces.empty())
        return fail("has no faces.");

    const MdlNodeTriMesh_PostProcess& lists = *m_textRecord;
    // An empty list was not given and fits: with 10 faces, 0 or 10 entries pass and 9 fail.
    const auto misfits = [](const auto& list, size_t size) { return !list.empty() && list.size() != size; };
    for (int set = 1; set < TextureSetCount; ++set)
        if (misfits(lists.texIndices[set], lists.faces.size()))
            return fail("does not have the same number of texture" + std::to_string(set) +
                        " indices as the number of faces.");
    // A weapon trail needs its colours, so its own check demands the exact number and reports it
    // in other words.
    if (!IsMdlNodeWeaponTrail() && misfits(lists.colors, lists.positions.size()))
        return fail("does not have the same number of colors as the number of verts.");
    if (misfits(lists.alphas, lists.positions.size()))
        return fail("does not have the same number of vertex alphas as the number of verts.");
    // Lets the later steps use a corner as an index into the positions and the lists that run
    // parallel to them.
    for (const MaxFace_PostProcess& face : lists.faces)
        if (std::ranges::min(face.vertices) < 0 ||
            std::ranges::max(face.vertices) >= std::ssize(lists.positions))
            return fail("has a face with a vertex that does not exist.");
    return true;
}

bool MdlNodeSkin::InternalVerifyValidTriMeshData() {
    if (!MdlNodeTriMesh::InternalVerifyValidTriMeshData())
        return false;
    // Unlike the optional lists, weights may not be left out: a mesh that got this far has faces
    // and so positions.
    if (weights.count == std::ssize(m_textRecord->positions))
        return true;
    const NodeNames names(*this);
    ModelDiagnostic("Skin %s on model %s does not have the same number of weights as the number of verts.",
                    names.node, names.model);
    return false;
}

bool MdlNodeWeaponTrail::InternalVerifyValidTriMeshData() {
    if (!MdlNodeTriMesh::InternalVerifyValidTriMeshData())
        return false;
    const NodeNames names(*this);
    const MdlNodeTriMesh_PostProcess& lists = *m_textRecord;
    if (lists.positions.size() < PointCount) {
        ModelDiagnostic("Weaponblur %s on model %s does not have enough verts (need %d)", names.node,
                        names.model, PointCount);
        return false;
    }
    if (lists.colors.size() != lists.positions.size()) {
        ModelDiagnostic("Weaponblur %s on model %s has number of colors != number of verts.", names.node,
                        names.model);
        return false;
    }
    // TakeOutline indexes the positions with the result for each of these points, so each must be
    // found.
    for (int point = 0; point < PointCount; ++point)
        if (RawVertexOfPoint(lists, point) < 0) {
            ModelDiagnostic("Weaponblur %s on model %s does not have an ascii vertex for render vertex %d "
                            "(%d should be in the red channel of one of the vertex colors, as a float).",
                            names.node, names.model, point, point);
            return false;
        }
    return true;
}

void MdlNodeTriMesh::CreateInterleavedData() {
    if (m_vertexCount == 0)
        return;
    LayOutVertex(*this);
    if (ReserveVertices(*this)) {
        WriteVertices(*this);
        return;
    }
    // Without room in the pool the mesh is emptied, so that no index or face refers to vertices
    // that were never written. The zero count also makes a cloth drop its constraints.
    m_vertexCount = 0;
    m_faces = {};
    SetIndices({});
}

// The second set of texture coordinates holds those of the lightmap. The count and stride end at 0
// because nothing of a walk mesh goes to the pool.
void MdlNodeAABB::CreateCPUData() {
    for (const VertexData& vertex : m_textRecord->vertices) {
        m_positions.Add(vertex.m_position);
        if (vertex.HasTexCoords(1))
            m_lightmapCoords.Add({vertex.m_texCoords[1].x, vertex.m_texCoords[1].y});
    }
    m_vertexCount = 0;
    m_vertexStride = 0;
}

// Faces serve shadows, walk meshes and cloth; drawing needs only the indices.
void MdlNodeTriMesh::RemoveTemporaryArraysDispatch() {
    InternalRemoveTemporaryArrays();
    // A trail loses its faces even if it has a shadow, since TakeOutline has already taken what it
    // keeps.
    if (IsMdlNodeWeaponTrail() || !(shadow || IsMdlNodeAABB() || IsMdlNodeCloth()))
        m_faces = {};
}

void MdlNodeTriMesh::InternalRemoveTemporaryArrays() {
    // Nothing may read the text lists after this; the mesh check treats a missing record as a mesh
    // without faces.
    m_textRecord.reset();
}
