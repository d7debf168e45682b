/*
 * Writes the fields that mesh nodes begin with, and the complete content of plain meshes, skins
 * and weapon trails. WriteMeshFields checks its own copy of the mesh, fills in what is lacking and
 * writes faces, bounds, indices and vertices; callers then append the fields of their kind to the
 * same record, so the order of the calls is the layout. Vertices and draw commands go to one
 * vertex data buffer that the nodes of a model share, and each offset into it is its size just
 * before writing.
 */
#include "kit/formats/model/Meshes.h"

#include <numeric>
#include <stdexcept>

namespace kit::model {

namespace {

// Texture sets after the first take the next bits, 0x4, 0x8 and 0x10, so no other component can
// use those.
enum Component : uint32_t {
    Positions = 0x1,
    FirstTexCoords = 0x2,
    Normals = 0x20,
    Colors = 0x40,
    Tangents = 0x80,
    Alphas = 0x800
};
enum MeshFlag : uint16_t {
    Scrolls = 0x1,
    LightMapped = 0x2,
    Background = 0x4,
    Beaming = 0x8,
    Rendered = 0x10
};
enum Primitive : uint32_t { TriangleList = 3, TriangleStrip = 4 };

constexpr size_t PaletteSize = 48;
constexpr int ComponentOffsetCount = 12;

// Packs a direction into 32 bits: 11 for x, 11 for y and 10 for z, each a signed whole number in
// two's complement. The mask cuts off the upper sign bits: x = -1 gives -1023, stored as 1025, and
// (0, 0, 1) gives 511 << 22.
uint32_t Packed(Vec3 direction) {
    const Vec3 unit = Normalized(direction);
    const auto field = [](float value, uint32_t largest) {
        return static_cast<uint32_t>(std::lround(value * largest)) & (2 * largest + 1);
    };
    return field(unit.x, 1023) | field(unit.y, 1023) << 11 | field(unit.z, 511) << 22;
}

// Where the vertices lie in the vertex data, and what each holds.
struct StoredVertices {
    size_t offset = 0;
    size_t stride = 0;
    uint32_t components = 0;
    int textureSets = 0;
};

StoredVertices WriteVertices(Record& data, const ModelMesh& mesh, const std::vector<SkinnedVertex>& skin) {
    StoredVertices stored{.offset = data.Size()};
    // These bits tell which parts a vertex has. Skin weights have no bit here, though they
    // lengthen the stride.
    stored.components = Positions | Normals | (mesh.colors.empty() ? 0u : Colors) |
                        (mesh.alphas.empty() ? 0u : Alphas) | (mesh.tangents ? Tangents : 0u);
    for (size_t set = 0; set < mesh.texCoords.size(); ++set)
        if (!mesh.texCoords[set].empty()) {
            stored.components |= FirstTexCoords << set;
            ++stored.textureSets;
        }

    const auto bases = mesh.tangents ? TangentBases(mesh) : std::vector<std::array<Vec3, 3>>();
    // The parts of one vertex lie together, and absent ones take no room. Position, normal and one
    // texture set make 12 + 4 + 8 = 24 bytes; a skin adds 24 for four weights and four registers.
    for (size_t vertex = 0; vertex < mesh.positions.size(); ++vertex) {
        data.Vector(mesh.positions[vertex]).U32(Packed(mesh.normals[vertex]));
        if (!mesh.colors.empty())
            data.U32(mesh.colors[vertex]);
        if (!mesh.alphas.empty())
            data.F32(mesh.alphas[vertex]);
        for (const std::vector<Vec2>& coords : mesh.texCoords)
            if (!coords.empty())
                data.F32(coords[vertex].x).F32(coords[vertex].y);
        if (mesh.tangents)
            for (const Vec3 axis : bases[vertex])
                data.U32(Packed(axis));
        if (!skin.empty())
            data.Append(std::as_bytes(std::span(&skin[vertex], 1)));
    }
    // Each vertex writes the same number of bytes, so the stride is the average. Without vertices
    // there is nothing to divide by.
    stored.stride = mesh.positions.empty() ? 0 : (data.Size() - stored.offset) / mesh.positions.size();
    return stored;
}

// Packets of indices between two end marks. A packet's header holds twice the count of its words.
void WriteDrawCommands(Record& data, std::span<const uint16_t> indices) {
    constexpr uint32_t EndMark = 0x417FC;
    constexpr uint32_t IndexCommand = 0x1800;
    constexpr size_t IndicesPerPacket = 1024;
    data.U32(EndMark).U32(0);
    while (!indices.empty()) {
        const auto packet = indices.first(std::min(indices.size(), IndicesPerPacket));
        // Five indices fill three words with the padding, so the header is 3 << 18 | 0x1800. Only
        // the last packet can be odd, as a full one has 1024 indices. That is no multiple of
        // three, so a triangle may straddle two packets.
        data.U32((packet.size() + 1) / 2 << 18 | IndexCommand)
            .Append(std::as_bytes(packet))
            .Zeros(packet.size() % 2 * 2);
        indices = indices.subspan(packet.size());
    }
    data.U32(EndMark);
}

void WriteFaces(NodeOutput& out, const ModelMesh& mesh, const std::vector<int32_t>& surfaces) {
    const std::vector<Triangle> triangles = mesh.hittable ? TrianglesOf(mesh) : std::vector<Triangle>();
    // A mesh that can't be hit has no faces here and passes with the single default surface.
    if (surfaces.size() != 1 && surfaces.size() != triangles.size())
        throw std::invalid_argument("a walk mesh needs one surface, or one for each face");
    Record faces;
    for (size_t face = 0; face < triangles.size(); ++face) {
        const auto& [a, b, c] = triangles[face];
        const Vec3 normal = Normalized(AreaNormal(mesh.positions, triangles[face]));
        // The normal and the number after it form the plane of the face: a face at z = 2 that
        // looks up gets -2. The modulo picks surface 0 for every face if there is only one.
        faces.Vector(normal).F32(-Dot(normal, mesh.positions[a])).U32(surfaces[face % surfaces.size()]);
        faces.U16(a).U16(b).U16(c).U16(0);
    }
    Image::List(out.fields, out.image.Array(faces.Take()), triangles.size());
}

void WriteBounds(Record& fields, const std::vector<Vec3>& positions, std::optional<float> radius) {
    // Without points the box is written as zeros rather than in the state from which Add starts.
    // The radius is measured from the average of the points, not from the middle of the box.
    Bounds bounds = positions.empty() ? Bounds{{}, {}} : Bounds{};
    for (const Vec3 position : positions)
        bounds.Add(position);
    const Vec3 average = AverageOf(positions);
    fields.Vector(bounds.min).Vector(bounds.max).F32(radius.value_or(RadiusAround(average, positions)));
    fields.Vector(average);
}

uint16_t FlagsOf(const ModelMesh& mesh) {
    return (mesh.scroll.x != 0 || mesh.scroll.y != 0 ? Scrolls : 0) |
           (mesh.lightmap.empty() ? 0 : LightMapped) | (mesh.background ? Background : 0) |
           (mesh.beaming ? Beaming : 0) | (mesh.render ? Rendered : 0);
}

// The first constant register of a palette slot, as the console counts them.
int16_t RegisterOf(size_t slot) {
    // A slot takes three registers. Slots 0 to 16 start at 18 to 66; slot 17 jumps to -94 and slot
    // 47 reaches -4, so the number has to stay signed.
    return static_cast<int16_t>(slot <= 16 ? 18 + 3 * slot : 3 * slot - 145);
}

// Bones get their slots in the order in which the vertices first use them.
SkinnedVertex BindVertex(const NodeTree& tree, std::vector<BoneWeight> bones, std::vector<int>& palette) {
    std::erase_if(bones, [](const BoneWeight& bone) { return bone.weight <= 0; });
    if (bones.empty())
        throw std::invalid_argument("a vertex of a skin has no bone");
    // Only the four heaviest bones stay, and their weights are scaled to add up to 1 again. Of
    // 0.5, 0.3, 0.1, 0.05 and 0.05 the last goes, and the first becomes 0.5 / 0.95, about 0.53.
    // Bones dropped here take no slot in the palette.
    std::ranges::stable_sort(bones, std::greater(), &BoneWeight::weight);
    bones.resize(std::min<size_t>(bones.size(), 4));
    const float sum = std::transform_reduce(bones.begin(), bones.end(), 0.f, std::plus(),
                                            [](const BoneWeight& bone) { return bone.weight; });

    SkinnedVertex vertex;
    // Places without a bone keep weight 0 but still name a register that belongs to a slot.
    vertex.registers.fill(RegisterOf(0));
    for (size_t place = 0; place < bones.size(); ++place) {
        const int node = tree.IndexOf(bones[place].bone);
        const size_t slot = std::ranges::find(palette, node) - palette.begin();
        if (slot == palette.size())
            palette.push_back(node);
        vertex.weights[place] = bones[place].weight / sum;
        vertex.registers[place] = RegisterOf(slot);
    }
    return vertex;
}

void WriteSkin(NodeOutput& out, const ModelMesh& mesh) {
    std::vector<int> palette;
    MeshExtras extras;
    for (const std::vector<BoneWeight>& bones : mesh.weights)
        extras.skin.push_back(BindVertex(out.tree, bones, palette));
    // This limit also keeps the writes to boneOfSlot below within its bounds.
    if (palette.size() > PaletteSize)
        throw std::invalid_argument("a skin has more than 48 bones");
    WriteMeshFields(out, mesh, extras);

    std::vector<int16_t> boneMap;
    std::vector<Quat> orientations;
    std::vector<Vec3> positions;
    std::array<int16_t, PaletteSize> boneOfSlot;
    boneOfSlot.fill(-1);
    // Builds the map both ways: boneMap gives the slot of each skeleton node, boneOfSlot the place
    // of a slot's node in the skeleton. With palette {7, 3} and skeleton 3, 5, 7 boneMap is {1,
    // -1, 0} and boneOfSlot starts with 2, 0. -1 marks those without a counterpart.
    for (const int node : out.tree.SkeletonOf(out.index)) {
        const size_t slot = std::ranges::find(palette, node) - palette.begin();
        if (slot < palette.size())
            boneOfSlot[slot] = static_cast<int16_t>(boneMap.size());
        boneMap.push_back(slot < palette.size() ? static_cast<int16_t>(slot) : -1);
        // Takes a point from the frame of the skin to that of the bone, for every node of the
        // skeleton, used by a vertex or not.
        const Placement skinToBone = Inverse(out.tree[node].world) * out.tree[out.index].world;
        orientations.push_back(skinToBone.orientation);
        positions.push_back(skinToBone.position);
    }

    Image::EmptyList(out.fields);
    out.fields.U32(-1).U32(-1).U32(out.image.Array(boneMap)).U32(boneMap.size());
    out.image.List(out.fields, orientations);
    out.image.List(out.fields, positions);
    Image::EmptyList(out.fields);
    out.fields.Append(std::as_bytes(std::span(boneOfSlot)));
}

} // namespace

void WriteMeshFields(NodeOutput& out, ModelMesh mesh, const MeshExtras& extras) {
    CheckMesh(mesh);
    if (mesh.normals.empty())
        mesh.normals = SmoothNormals(mesh);
    // A mesh without a first texture set gets one of zeros, which TangentBases and the stored
    // vertices then use. A filled one already has this length.
    mesh.texCoords[0].resize(mesh.positions.size());

    Record& fields = out.fields;
    // Has to come before the indices are cleared below, as a mesh that isn't drawn can still have
    // faces to hit.
    WriteFaces(out, mesh, extras.surfaces);
    WriteBounds(fields, mesh.positions, extras.radius);
    fields.U32(mesh.transparencyHint).U16(FlagsOf(mesh)).U16(static_cast<uint8_t>(mesh.shadow));
    fields.Name(mesh.lightmap, 16).Name("", 16);

    if (!extras.drawn)
        mesh.indices.clear();
    const bool indicesInImage = !mesh.indices.empty() && !mesh.indicesAsDrawCommands;
    fields.U32(mesh.indices.size())
        .U32(indicesInImage ? out.image.Array(mesh.indices) : 0)
        .U32(indicesInImage ? 0 : -1);
    fields.U32(mesh.strip ? TriangleStrip : TriangleList).U32(0).F32(mesh.scroll.x).F32(mesh.scroll.y);

    // Shared with the nodes written before, so it needn't be empty here.
    Record& data = out.image.vertexData;
    const StoredVertices vertices = extras.drawn ? WriteVertices(data, mesh, extras.skin) : StoredVertices{};
    fields.U32(vertices.stride).U32(vertices.components);
    for (int component = 0; component < ComponentOffsetCount; ++component)
        fields.U32(-1);
    fields.U16(extras.drawn ? mesh.positions.size() : extras.vertexCountWhenNotDrawn)
        .U16(vertices.textureSets);
    fields.U32(vertices.offset).U32(0).U32(mesh.material).U32(mesh.materialGroup);
    fields.Vector(mesh.selfIllumination).F32(mesh.alpha).F32(mesh.textureW).U32(0);

    const size_t commands = data.Size();
    if (mesh.indicesAsDrawCommands)
        WriteDrawCommands(data, mesh.indices);
    fields.U32(mesh.indicesAsDrawCommands ? commands : 0).U32(data.Size() - commands);
}

NodeType WriteContent(NodeOutput& out, const ModelMesh& mesh) {
    CheckMesh(mesh);
    const bool isSkin = !mesh.weights.empty();
    // A skin that is itself drawn keeps its vertices as they are; a skin that only casts a shadow
    // gets fins, and its corners take their bone weights along.
    const bool hasFins = mesh.shadow != Shadow::None && !(isSkin && mesh.render);
    const ModelMesh stored = hasFins ? WithShadowFins(mesh) : mesh;
    isSkin ? WriteSkin(out, stored) : WriteMeshFields(out, stored);
    return isSkin ? NodeType::Skin : NodeType::Mesh;
}

NodeType WriteContent(NodeOutput& out, const WeaponTrail& trail) {
    // The outline has no indices, so it adds bounds and a vertex count to the common fields, but
    // no faces and no vertex data.
    const ModelMesh outline{.positions = {trail.points.begin(), trail.points.end()},
                            .material = trail.material};
    WriteMeshFields(out, outline, {.drawn = false, .vertexCountWhenNotDrawn = trail.points.size()});

    // One normal, from the first three points, serves for all of them.
    const std::vector<Vec3> normals(trail.points.size(),
                                    Normalized(AreaNormal(outline.positions, {0, 2, 1})));
    out.fields.U32(out.image.Array(trail.points))
        .U32(out.image.Array(trail.texCoords))
        .U32(out.image.Array(normals));
    // Two flags in one number: additive is bit 0 and splines bit 1, so both together give 3.
    out.fields.U32(trail.additive | trail.splines << 1);
    out.fields.F32(trail.taper).F32(trail.segmentInterval).F32(trail.segmentLife).F32(trail.minDeltaT);
    return NodeType::WeaponTrail;
}

} // namespace kit::model
