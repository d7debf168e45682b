/*
 * Turns the stored records of meshes into mesh nodes. The reader for MdlNodeTriMesh runs first in
 * those of skins, walk meshes, weapon trails and cloths, which then go on in the same record
 * behind the shared fields. A mesh with vertices is queued in m_meshes with its raw vertices and
 * its indices, in the form that FillPools takes. Numbers from the record that serve as subscripts,
 * such as faces, indices, bone slots and cloth tables, are held against the counts they refer to.
 * A mismatch is reported through Require on the image, and reading often goes on after it.
 */
#include "engine/models/binary/PointerMap.h"

#include "engine/models/ModelDiagnostics.h"

namespace {

constexpr size_t FaceSize = 28;
constexpr size_t BoxSize = 40;
constexpr size_t ConstraintSize = 12;
constexpr size_t AttachmentSize = 48;
constexpr size_t TextureNameSize = 16;
constexpr size_t ComponentOffsetsSize = 48;

// The components of the skin stream go with the kind of node, and so aren't taken from the file.
constexpr uint32_t StoredComponents = ComponentBit(VertexComponent::BoneWeights) - 1;

// Where a mesh's record says that its indices are.
struct StoredIndices {
    // Also caps what is taken from the draw commands.
    int32_t count = 0;
    int32_t offset = 0;
    uint32_t token = NoModelPool; // Without one they are in the draw commands.
    int32_t pushBufferOffset = 0;
    int32_t pushBufferSize = 0;
};

bool IsBelow(int index, int count) {
    return index >= 0 && index < count;
}

// An empty range passes, so a list without entries is no fault.
template <class Range>
bool AllBelow(const Range& indices, int count) {
    return std::ranges::all_of(indices, [count](int index) { return IsBelow(index, count); });
}

bool FacesFit(const MdlNodeTriMesh& mesh, int vertexCount) {
    return std::ranges::all_of(mesh.m_faces,
                               [&](const MaxFace& face) { return AllBelow(face.vertices, vertexCount); });
}

// Faces are most of a model's records, so they are copied in one piece and checked afterwards.
void ReadFaces(ModelImage& image, StoredRecord::Place place, List<MaxFace>& faces) {
    // The copy below writes raw bytes over MaxFace objects, so a native face must have the very
    // size of a stored one.
    static_assert(sizeof(MaxFace) == FaceSize);
    const ModelImage::Bytes bytes = image.Array(place.offset, place.count, FaceSize);
    // The length comes from the bytes that were handed out, not from the stored count, so the copy
    // can't run past the allocation.
    faces.allocate(static_cast<int>(bytes.size() / FaceSize));
    faces.count = faces.capacity;
    std::ranges::copy(bytes, reinterpret_cast<std::byte*>(faces.items));
    // A NaN or an infinity in one of the four numbers carries through to the sum, so one test
    // covers them. A face that fails keeps its surface and vertices, and its other members fall
    // back to their defaults.
    for (MaxFace& face : faces)
        if (!std::isfinite(face.normal.x + face.normal.y + face.normal.z + face.distance))
            face = {.surface = face.surface, .vertices = face.vertices};
}

void Append(std::vector<uint16_t>& indices, ModelImage::Bytes bytes) {
    const size_t first = indices.size();
    // The pointer below is taken after this resize, which may move the storage.
    indices.resize(first + bytes.size() / sizeof(uint16_t));
    std::ranges::copy(bytes, reinterpret_cast<std::byte*>(indices.data() + first));
}

// The console's draw commands: the end marker, a word without meaning, then packets until the marker recurs.
std::vector<uint16_t> extractIndicesFromPushBuffer(ModelImage& image, int64_t position, size_t maximum) {
    const auto wordAt = [&](int64_t offset) {
        return ByteReader(image.VertexArray(offset, 1, sizeof(uint32_t))).Read<uint32_t>();
    };
    const uint32_t endMarker = wordAt(position);
    position += 2 * sizeof(uint32_t);

    std::vector<uint16_t> indices;
    // Enough indices, the marker or a fault of the image ends the loop. Each turn moves on by at
    // least the 4 bytes of a header, so packets without indices can't hold it in place.
    while (indices.size() < maximum) {
        const uint32_t header = wordAt(position);
        if (header == endMarker || !image.Ok())
            break;
        position += sizeof header;
        // The header gives the length in 4-byte words from bit 18 up. A word holds two indices, so
        // a shift by one bit less gives the number of indices: 0x000C0000 means 6 indices and a
        // step of 3 words, 12 bytes. The minimum cuts the last packet to the room that is left.
        const size_t count = std::min<size_t>(header >> 17 & 0xFFF, maximum - indices.size());
        Append(indices, image.VertexArray(position, count, sizeof(uint16_t)));
        position += (header >> 18 & 0x7FF) * sizeof(uint32_t);
    }
    return indices;
}

std::vector<uint16_t> ReadIndices(ModelImage& image, const StoredIndices& stored) {
    std::vector<uint16_t> indices;
    // A negative count must stop here, as it would become a huge maximum when converted to size_t.
    if (stored.count <= 0)
        return indices;
    // A mesh that has neither source is reported and stays without indices, but the image isn't
    // marked as faulty for it.
    if (stored.token != NoModelPool)
        Append(indices, image.Array(stored.offset, stored.count, sizeof(uint16_t)));
    else if (stored.pushBufferSize > 0)
        indices = extractIndicesFromPushBuffer(image, stored.pushBufferOffset, stored.count);
    else
        ModelDiagnostic("!!!!! Invalid index token and NO push buffer either !!!!!\n");
    return indices;
}

// The size of a stored vertex is worked out from the component mask, not from the stride in the
// record, so the mask must have its final value before the call. The vertices stay in the
// console's layout here.
StoredMesh ReadGeometry(ModelImage& image, MdlNodeTriMesh& mesh, int64_t vertexOffset,
                        const StoredIndices& indices) {
    StoredMesh stored{&mesh, image.VertexArray(vertexOffset, mesh.m_vertexCount, GetXbSize(mesh)),
                      ReadIndices(image, indices)};

    // Rigid meshes may come without normals; skins and cloths may not.
    const bool deforms = mesh.IsMdlNodeSkin() || mesh.IsMdlNodeCloth();
    image.Require(mesh.HasComponent(VertexComponent::Position) &&
                      (!deforms || mesh.HasComponent(VertexComponent::Normal)),
                  "A mesh lacks positions or normals.");
    // The test for emptiness must come first, since max has no result for an empty range. With 4
    // vertices, 3 is the highest index that passes.
    image.Require(stored.indices.empty() || std::ranges::max(stored.indices) < mesh.m_vertexCount,
                  "An index names no vertex.");
    return stored;
}

// The ends a and b are taken as they come; TablesFit checks them once the whole cloth is read.
template <class Constraint>
void ReadConstraints(StoredRecord& in, List<Constraint>& constraints) {
    in.ReadList(constraints, ConstraintSize, [](StoredRecord& stored, Constraint& link) {
        stored.Read(link.a, link.b, link.restDistance);
    });
}

// Holds the vertex numbers in the tables against the vertex count, and the face numbers against
// m_faces. There must be one list of faces per vertex, even if it is empty. The centre must name a
// vertex, which a cloth of 0 vertices could never satisfy, so the reader returns early for such a
// cloth.
bool TablesFit(const MdlNodeCloth& cloth) {
    const int count = cloth.m_vertexCount;
    const auto endsFit = [&](const MdlNodeCloth::ClothConstraint& link) {
        return IsBelow(link.a, count) && IsBelow(link.b, count);
    };
    return std::ranges::all_of(cloth.movableconstraints, endsFit) &&
           std::ranges::all_of(cloth.fixedconstraints, endsFit) &&
           std::ranges::all_of(cloth.attachments,
                               [&](const auto& pin) { return IsBelow(pin.vertex, count); }) &&
           std::ranges::all_of(cloth.m_normalTriples,
                               [&](const auto& triple) { return AllBelow(triple.vertices, count); }) &&
           std::ranges::all_of(cloth.m_facesOfVertex,
                               [&](const auto& faces) { return AllBelow(faces, cloth.m_faces.count); }) &&
           cloth.m_facesOfVertex.count == count && AllBelow(cloth.m_uniqueVertices, count) &&
           IsBelow(cloth.m_centerVertex, count);
}

} // namespace

// Reads and skips follow the order of the record, so leaving one out would shift all that come
// behind it. The derived readers go on from where this one stops, which is why the shared part is
// read to its end before the early return.
void PointerMap::ReadFields(StoredRecord& in, MdlNodeTriMesh& mesh) {
    StoredIndices indices;
    ReadFaces(m_image, in.ListPlace(), mesh.m_faces);
    in.Read(mesh.m_boxMin, mesh.m_boxMax, mesh.m_radius, mesh.m_average, mesh.transparencyhint, mesh.m_flags,
            mesh.shadow);
    in.Skip(1);
    mesh.texture1 = in.Name(TextureNameSize);
    mesh.m_secondTextureName = in.Name(TextureNameSize);
    in.Read(indices.count, indices.offset, indices.token, mesh.m_primitive);
    in.Skip(sizeof(int32_t)); // The text record.
    in.Read(mesh.uvdirection, mesh.m_vertexStride, mesh.m_componentMask);
    in.Skip(ComponentOffsetsSize);
    in.Read(mesh.m_vertexCount, mesh.m_textureSetCount);
    const auto vertexOffset = in.Get<int32_t>();
    in.Skip(sizeof(int32_t)); // The loaded material.
    in.Read(mesh.materialID, mesh.m_nMaterialGroupID, mesh.selfillumcolor, mesh.alpha, mesh.m_fTextureWCoord);
    in.Skip(sizeof(int32_t)); // The stream layout.
    in.Read(indices.pushBufferOffset, indices.pushBufferSize);

    mesh.m_componentMask &= StoredComponents;
    // A negative count becomes 0, and one above the room in m_offsets.texCoords is cut to it.
    mesh.m_textureSetCount =
        std::clamp<int16_t>(mesh.m_textureSetCount, 0, std::ssize(mesh.m_offsets.texCoords));
    // A mesh needs both vertices and a stride to be queued for the pools. The two offsets are
    // added in 64 bits, where they can't overflow. Otherwise the count falls to 0, except that a
    // weapon trail keeps a count that isn't negative, because its own reader tests it before
    // following the offsets of its points.
    if (mesh.m_vertexCount > 0 && mesh.m_vertexStride > 0)
        m_meshes.push_back(ReadGeometry(m_image, mesh, int64_t{m_vertexDataOffset} + vertexOffset, indices));
    else if (!mesh.IsMdlNodeWeaponTrail() || mesh.m_vertexCount < 0)
        mesh.m_vertexCount = 0;

    // A walk mesh has positions of its own for its faces.
    if (mesh.IsMdlNodeAABB())
        return;
    // A weapon trail may arrive here with a count but no stride, hence both tests. The faces are
    // dropped because FacesFit would otherwise turn down a model for a mesh that merely has no
    // vertices.
    if (mesh.m_vertexCount == 0 || mesh.m_vertexStride <= 0)
        mesh.m_faces = {};
    m_image.Require(FacesFit(mesh, mesh.m_vertexCount), "A face names no vertex.");
}

void PointerMap::ReadFields(StoredRecord& in, MdlNodeSkin& skin) {
    ReadFields(in, static_cast<MdlNodeTriMesh&>(skin));
    in.Skip(StoredRecord::ListSize +
            2 * sizeof(int32_t)); // The weights of the text, and two component offsets.
    in.ReadArray(in.ArrayPlace(), skin.m_boneMap);
    in.Read(skin.m_referenceOrientations, skin.m_referencePositions, skin.boneconstantindices,
            skin.m_bonePalette);

    // The bone map sets the length: both lists of the bind pose must reach at least as far, and
    // what they hold beyond it is cut off, so that one index serves all three.
    const int count = skin.m_boneMap.count;
    if (!m_image.Require(skin.m_referenceOrientations.count >= count &&
                             skin.m_referencePositions.count >= count,
                         "A skin lacks the bind pose of a bone."))
        return;
    skin.m_referenceOrientations.count = skin.m_referencePositions.count = count;

    // The map leads from node to slot, and the palette back from slot to node. A map of {-1, 0, 2}
    // sets slot 0 to node 1 and slot 2 to node 2, while node 0 has no slot. If two nodes name one
    // slot, the later one stays. Slots that no node names keep what was read from the record.
    for (int node = 0; node < count; ++node) {
        const int slot = skin.m_boneMap[node];
        if (slot != -1 &&
            m_image.Require(IsBelow(slot, MdlNodeSkin::PaletteSize), "A bone lies outside the palette."))
            skin.m_bonePalette[slot] = static_cast<int16_t>(node);
    }
}

void PointerMap::ReadFields(StoredRecord& in, MdlNodeAABB& mesh) {
    ReadFields(in, static_cast<MdlNodeTriMesh&>(mesh));
    // An offset of 0 means a walk mesh without boxes. That is allowed at the root alone, as
    // CreateAABB takes 0 for a fault.
    if (const auto rootBox = in.Get<int32_t>())
        mesh.aabb = CreateAABB(rootBox, 0);
    in.Read(mesh.m_positions, mesh.m_lightmapCoords, mesh.puddlefaces);

    // The faces refer to m_positions, not to the vertices for the pools, so their check has to
    // wait for that list. Lightmap coordinates are either missing or one per position.
    m_image.Require(
        FacesFit(mesh, mesh.m_positions.count) &&
            (mesh.m_lightmapCoords.count == 0 || mesh.m_lightmapCoords.count == mesh.m_positions.count),
        "The lists of a walk mesh don't fit together.");
}

// Builds a box with its subtree, left side first. The depth limit bounds the recursion when
// offsets lead back to a box that was already read.
std::unique_ptr<AABB> PointerMap::CreateAABB(int32_t offset, int depth) {
    if (!m_image.Require(offset > 0 && depth < AABB::MaxDepth, "The boxes of a walk mesh make no tree."))
        return nullptr;
    auto box = std::make_unique<AABB>();
    int32_t left, right;
    StoredRecord(m_image, offset, BoxSize)
        .Read(box->min, box->max, left, right, box->faceIndex, box->splitFlags);
    // The two offsets of a leaf are ignored. An inner box needs both children, because an offset
    // of 0 is a fault.
    if (box->faceIndex == AABB::Inner) {
        box->left = CreateAABB(left, depth + 1);
        box->right = CreateAABB(right, depth + 1);
    }
    return box;
}

void PointerMap::ReadFields(StoredRecord& in, MdlNodeWeaponTrail& trail) {
    constexpr uint32_t AdditiveBit = 1, SplinesBit = 2;
    ReadFields(in, static_cast<MdlNodeTriMesh&>(trail));
    int32_t points, texCoords, normals;
    uint32_t flags;
    in.Read(points, texCoords, normals, flags, trail.m_fTaper, trail.m_fSegmentInterval, trail.m_fSegmentLife,
            trail.m_fMinDeltaT);
    trail.EnableAdditiveBlend(flags & AdditiveBit);
    trail.EnableSplines(flags & SplinesBit);

    // With fewer vertices than PointCount the three offsets aren't followed, and the arrays stay
    // as they were when the node was made.
    if (trail.m_vertexCount < MdlNodeWeaponTrail::PointCount)
        return;
    // Each offset leads to an array outside the node's record, as long as the native member it
    // fills.
    StoredRecord(m_image, points, sizeof trail.m_points).Read(trail.m_points);
    StoredRecord(m_image, texCoords, sizeof trail.m_texCoords).Read(trail.m_texCoords);
    StoredRecord(m_image, normals, sizeof trail.m_normals).Read(trail.m_normals);
}

void PointerMap::ReadFields(StoredRecord& in, MdlNodeCloth& cloth) {
    ReadFields(in, static_cast<MdlNodeTriMesh&>(cloth));
    in.Read(cloth.friction, cloth.gravity);
    // The constraints of a cloth that was left without vertices have nothing to hold.
    if (cloth.m_vertexCount == 0)
        return;

    ReadConstraints(in, cloth.movableconstraints);
    in.ReadList(cloth.attachments, AttachmentSize,
                [](StoredRecord& stored, auto& pin) { stored.Read(pin.vertex, pin.offset, pin.nodeName); });
    ReadConstraints(in, cloth.fixedconstraints);
    ReadColliders(in, cloth.collisionvolumes);
    // Each entry is a list record of its own, so this reads a list of lists.
    in.ReadList(cloth.m_facesOfVertex, StoredRecord::ListSize,
                [](StoredRecord& stored, List<int32_t>& faces) { stored.Read(faces); });
    in.Read(cloth.accuracy, cloth.windmultiplier, cloth.m_centerVertex);
    in.ReadList(cloth.m_normalTriples, sizeof(MdlNodeCloth::NormalCalc),
                [](StoredRecord& stored, auto& triple) { stored.Read(triple.vertices); });
    in.Skip(StoredRecord::ListSize); // The simulation's room, which is made below.
    // The record holds just the offset of this array; its length is the mesh's vertex count.
    in.ReadArray({in.Get<int32_t>(), cloth.m_vertexCount}, cloth.m_restPositions);
    in.Read(cloth.m_uniqueVertices);

    // The room is sized by the rest positions that were really read. allocate doesn't stand in for
    // the count, which is set separately.
    cloth.m_vertexForces.allocate(cloth.m_restPositions.count);
    cloth.m_vertexForces.count = cloth.m_restPositions.count;
    // This comes last because it needs all the tables, as well as the faces from the mesh part.
    m_image.Require(TablesFit(cloth), "The tables of a cloth don't fit its mesh.");
}
