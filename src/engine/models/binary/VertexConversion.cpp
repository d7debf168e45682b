/*
 * Converts vertices from the console's single interleaved layout to separate streams in vertex
 * pools. FillPools keeps a fixed order: the meshes get their places, the pools are requested at
 * the sizes that came out, the vertices are converted into the locked pools, and the indices are
 * set. ComponentsOf decides for these steps which components a mesh has, so its answer must not
 * change between reading a mesh and converting it. The kind of mesh, its UV animation and the
 * skinning mode choose the usage of a stream.
 */
#include "engine/models/binary/VertexConversion.h"

#include "engine/backend/D3DRender.h"
#include "engine/models/ModelNodes.h"
#include "engine/models/binary/ModelImage.h"

#include <cstring>

namespace {

using enum VertexComponent;

// Indexed by StreamUsage, so the entries must stand in the order of its enumerators.
constexpr uint32_t UsageCodes[StreamUsageCount] = {Zyphra::UsageWriteOnly, Zyphra::UsageDynamicWriteOnly,
                                                   Zyphra::UsageMemoryOnly};

// A skin gets weights and indices whatever its mask says, and PackedSkin under software skinning.
// The console and PC layouts are both built from this result, so reading and writing agree on what
// is there.
uint32_t ComponentsOf(const MdlNodeTriMesh& mesh) {
    if (!mesh.IsMdlNodeSkin())
        return mesh.m_componentMask;
    return mesh.m_componentMask | ComponentBit(BoneWeights) | ComponentBit(BoneIndices) |
           (IsSoftwareSkinning() ? ComponentBit(PackedSkin) : 0);
}

// Vertex bytes have no guaranteed alignment for T, so values go through memcpy instead of a cast
// pointer.
template <class T>
T Load(const std::byte* from) {
    T value;
    std::memcpy(&value, from, sizeof value);
    return value;
}

template <class T>
void Store(std::byte* to, const T& value) {
    std::memcpy(to, &value, sizeof value);
}

// Each float is checked on its way, and one that isn't finite becomes 0.
template <size_t count>
constexpr auto CopyFloats = [](const std::byte* from, std::byte* to) {
    for (size_t at = 0; at < count * sizeof(float); at += sizeof(float))
        Store(to + at, FiniteOrZero(Load<float>(from + at)));
};

// The fraction is cut off: 0.5 gives 16383. The clamp is needed because the lowest 11-bit field,
// -1024, unpacks to about -1.001, which would scale to -32799 and not fit.
int16_t ToShort(float unit) {
    return static_cast<int16_t>(std::clamp(unit, -1.f, 1.f) * INT16_MAX);
}

// Signed fields of 11, 11 and 10 bits.
Vector Unpack(uint32_t word) {
    // The left shift drops the bits above the field, and the signed right shift brings it down
    // while spreading its sign. Bits 11 to 21 go left by 10 and right by 21, so 0x7FF there gives
    // -1. The factors are about 1/1023 and 1/511, which takes the highest positive field to 1.
    const auto field = [word](int first, int bits) {
        return static_cast<float>(static_cast<int32_t>(word << (32 - first - bits)) >> (32 - bits));
    };
    return {field(0, 11) * 0.0009775171f, field(11, 11) * 0.0009775171f, field(22, 10) * 0.0019569471f};
}

// Three packed axes, 12 bytes in all, become three groups of four shorts with a 0 at the end, or
// three Vectors. The step of the target must match the form that was stored.
void ConvertTangents(const std::byte* from, std::byte* to, bool asShorts) {
    for (const uint32_t word : Load<std::array<uint32_t, 3>>(from)) {
        const Vector axis = Unpack(word);
        if (asShorts)
            Store(to, std::array<int16_t, 4>{ToShort(axis.x), ToShort(axis.y), ToShort(axis.z), 0});
        else
            Store(to, axis);
        to += asShorts ? sizeof(int16_t[4]) : sizeof(Vector);
    }
}

// The palette's rows lie in two runs of constant registers. The console numbers the second run from below 0.
constexpr int FirstLowRegister = 18;
// Rows 0 to 50 lie in registers 18 to 68. Row 51 starts the second run, at 96 here and at -94 on
// the console.
constexpr int LowRows = 51;
constexpr int FirstHighRegister = 96;
constexpr int FirstHighConsoleRegister = -94;
// A bone takes three rows and is named by its first, so a greater number would reach past the
// palette.
constexpr int LastBoneRow = 3 * (MdlNodeSkin::PaletteSize - 1);

// Register 21 is row 3, and -91 is row 54. A number that leaves its own run is refused: 69 would
// be row 51, and -95 would be row 50.
std::optional<int> RowOfConsoleRegister(int index) {
    const bool high = index < 0;
    const int row = high ? index - FirstHighConsoleRegister + LowRows : index - FirstLowRegister;
    const bool inside = high ? row >= LowRows && row <= LastBoneRow : row >= 0 && row < LowRows;
    return inside ? std::optional(row) : std::nullopt;
}

// Row 50 gives register 68, and row 54 gives 99.
int RegisterOfRow(int row) {
    return row < LowRows ? FirstLowRegister + row : FirstHighRegister + row - LowRows;
}

constexpr size_t BonesPerVertex = SkinVertexWeight::MaxBones;

// The defaults describe a bone without effect. Row 0 is still a real row, so such a bone can be
// looked up like the others.
struct StoredBone {
    float weight = 0;
    int row = 0;
};

// A bone that lies outside the palette gets no weight.
StoredBone ReadBone(const std::byte* vertex, size_t bone) {
    // The weights of all bones come first, as floats, and the 16-bit registers follow them.
    const auto weight = Load<float>(vertex + bone * sizeof(float));
    const auto index = Load<int16_t>(vertex + BonesPerVertex * sizeof(float) + bone * sizeof(int16_t));
    const std::optional<int> row = RowOfConsoleRegister(index);
    // Weights are clamped one by one and not rescaled to a sum of 1.
    return row ? StoredBone{std::clamp(FiniteOrZero(weight), 0.f, 1.f), *row} : StoredBone{};
}

// Keeps palette rows, not registers, and writes both weights and rows twice, the second time as
// bytes. A weight of 0.5 becomes 127 there.
void ConvertBonesForSoftware(const std::byte* from, std::byte* to) {
    SoftwareSkinVertex bones;
    for (size_t bone = 0; bone < BonesPerVertex; ++bone) {
        const auto [weight, row] = ReadBone(from, bone);
        bones.weights[bone] = weight;
        bones.rows[bone] = static_cast<int16_t>(row);
        bones.packedRows[bone] = static_cast<uint8_t>(row);
        bones.packedWeights[bone] = static_cast<uint8_t>(weight * UINT8_MAX);
    }
    Store(to, bones);
}

// Integer weights are scaled by 32767, so 0.25 becomes 8191, while float weights pass unscaled.
// The registers start right behind the last weight.
template <class Weight, class Index>
void ConvertBones(const std::byte* from, std::byte* to) {
    std::byte* const registers = to + BonesPerVertex * sizeof(Weight);
    for (size_t bone = 0; bone < BonesPerVertex; ++bone) {
        const auto [weight, row] = ReadBone(from, bone);
        Store(to + bone * sizeof(Weight),
              static_cast<Weight>(std::is_integral_v<Weight> ? weight * INT16_MAX : weight));
        Store(registers + bone * sizeof(Index), static_cast<Index>(RegisterOfRow(row)));
    }
}

using Converter = void (*)(const std::byte* from, std::byte* to);

// It writes a whole vertex of the skin stream.
Converter BoneConverter() {
    // The choice must agree with PcVertexLayout, whose stride sets the distance between the
    // vertices written. Software skinning goes first, as its struct doesn't depend on the two
    // other settings.
    if (IsSoftwareSkinning())
        return ConvertBonesForSoftware;
    if (HasShortBoneWeights())
        return HasByteBoneIndices() ? ConvertBones<int16_t, uint8_t> : ConvertBones<int16_t, int16_t>;
    return HasByteBoneIndices() ? ConvertBones<float, uint8_t> : ConvertBones<float, int16_t>;
}

// Replaces the mesh's offsets with those of the converted layout, each counted from the start of a
// vertex in its own stream. PlaceStreams must have run, since the place of the positions comes
// from there.
void SetComponentOffsets(MdlNodeTriMesh& mesh, const PcVertexLayout& pc) {
    mesh.m_vertexStride = MdlNodeTriMesh::ConvertedStride;
    mesh.m_vertexDataOffset = mesh.GetStream(PositionStream).offset;
    mesh.m_offsets = {
        pc.OffsetOf(Position),
        pc.OffsetOf(Normal),
        pc.OffsetOf(Color),
        {pc.OffsetOf(TexCoord0), pc.OffsetOf(TexCoord1), pc.OffsetOf(TexCoord2), pc.OffsetOf(TexCoord3)},
        pc.OffsetOf(TangentBasis),
        pc.OffsetOf(Alpha)};
    if (MdlNodeSkin* skin = mesh.AsMdlNodeSkin()) {
        skin->m_weightsOffset = pc.OffsetOf(BoneWeights);
        skin->m_boneIndexOffset = pc.OffsetOf(BoneIndices);
    }
}

void GenericVertexConv(const StoredMesh& stored, const PerStreamAndUsage<std::byte*>& pools) {
    MdlNodeTriMesh& mesh = *stored.node;
    const uint32_t components = ComponentsOf(mesh);
    const ConsoleVertexLayout console(components);
    const PcVertexLayout pc(components);

    // Makes one pass over the vertices per component, with source and target advancing by
    // different strides: vertex 2 lies 2 * console.stride into the source and 2 *
    // stream.vertexSize into the mesh's part of the pool. A component that the mesh lacks is
    // passed over.
    const auto convert = [&](VertexComponent component, auto convertOne) {
        if (!(components & ComponentBit(component)))
            return;
        const int streamIndex = StreamOfComponent(component);
        const MeshStream stream = mesh.GetStream(streamIndex);
        const std::byte* from = stored.vertices.data() + console.OffsetOf(component);
        std::byte* to =
            pools[streamIndex][static_cast<int>(stream.usage)] + stream.offset + pc.OffsetOf(component);
        for (size_t vertex = 0, count = mesh.m_vertexCount; vertex < count; ++vertex)
            convertOne(from + vertex * console.stride, to + vertex * stream.vertexSize);
    };
    convert(Position, CopyFloats<3>);
    convert(Normal, [](const std::byte* from, std::byte* to) { Store(to, Unpack(Load<uint32_t>(from))); });
    convert(Color, [](const std::byte* from, std::byte* to) { Store(to, Load<uint32_t>(from)); });
    convert(Alpha, CopyFloats<1>);
    for (const VertexComponent set : {TexCoord0, TexCoord1, TexCoord2, TexCoord3})
        convert(set, CopyFloats<2>);
    convert(TangentBasis, [asShorts = HasShortTangents()](const std::byte* from, std::byte* to) {
        ConvertTangents(from, to, asShorts);
    });
    // One call serves the whole skin stream, so the indices and the packed values have no pass of
    // their own.
    convert(BoneWeights, BoneConverter());
    SetComponentOffsets(mesh, pc);
}

// Gives the mesh its place in each of its pools, whose sizes grow by it.
void PlaceStreams(MdlNodeTriMesh& mesh, PerStreamAndUsage<uint32_t>& poolSizes) {
    // A stream of size 0 stays as emplace made it, and the later steps pass over it as absent.
    MeshStreamLayout& layout = mesh.m_streamLayout.emplace();
    for (int stream = 0; stream < ModelStreamCount; ++stream) {
        const uint32_t size = GetPcSize(mesh, stream);
        if (size == 0)
            continue;
        const StreamUsage usage = GetStreamUsage(mesh, stream);
        uint32_t& end = poolSizes[stream][static_cast<int>(usage)];
        // The offset is rounded up to a multiple of the vertex size: with 100 bytes taken and
        // vertices of 12 bytes, (100 + 11) / 12 * 12 gives 108. The pool doesn't exist yet, and is
        // entered when the vertices are written.
        layout[stream] = {NoModelPool, (end + size - 1) / size * size, size, size * mesh.m_vertexCount,
                          usage};
        end = layout[stream].offset + layout[stream].byteCount;

        // Texture coordinates may be scrolled two vertices at a time.
        if (stream == TexCoordStream && usage == StreamUsage::Dynamic && mesh.m_vertexCount % 2 == 1)
            end += size;
    }
}

// A stream and usage that no mesh needs gets no pool. Each pool goes on the model's list as soon
// as it is made, so an early return leaves none of them off it.
bool RequestVertexPools(Model& model, const PerStreamAndUsage<uint32_t>& sizes) {
    for (int stream = 0; stream < ModelStreamCount; ++stream)
        for (int usage = 0; usage < StreamUsageCount; ++usage) {
            if (sizes[stream][usage] == 0)
                continue;
            uint32_t& pool = model.m_pools[stream][usage];
            D3DRender::RequestPool(Zyphra::VertexPool, sizes[stream][usage], UsageCodes[usage], 0, &pool);
            if (pool == NoModelPool)
                return false;
            model.AddToFreeTokenList(pool);
            // If positions lie in pools of several usages, the last one requested stays here.
            if (stream == PositionStream)
                model.m_vertexPool = pool;
        }
    return true;
}

// Meshes share the pools, so each pool is locked once before the first mesh and unlocked after the
// last.
void writePcModelVertexData(Model& model, std::span<const StoredMesh> meshes) {
    PerStreamAndUsage<std::byte*> contents{};
    for (int stream = 0; stream < ModelStreamCount; ++stream)
        for (int usage = 0; usage < StreamUsageCount; ++usage)
            if (const uint32_t pool = model.m_pools[stream][usage]; pool != NoModelPool)
                contents[stream][usage] = static_cast<std::byte*>(D3DRender::LockPool(pool, 0, 0, 0));

    for (const StoredMesh& stored : meshes) {
        MeshStreamLayout& layout = *stored.node->m_streamLayout;
        for (int stream = 0; stream < ModelStreamCount; ++stream)
            if (layout[stream].usage != StreamUsage::Absent)
                layout[stream].pool = model.GetPool(stream, layout[stream].usage);
        GenericVertexConv(stored, contents);
    }

    for (const auto& pools : model.m_pools)
        for (const uint32_t pool : pools)
            if (pool != NoModelPool)
                D3DRender::UnlockPool(pool);
}

} // namespace

// Under software skinning the positions and skin data of a skin go to main memory. Its other
// streams fall through to the tests below, so its texture coordinates may still be dynamic.
StreamUsage GetStreamUsage(const MdlNodeTriMesh& mesh, int stream) {
    if ((stream == PositionStream || stream == SkinStream) && mesh.IsMdlNodeSkin() && IsSoftwareSkinning())
        return StreamUsage::MainMemory;
    if ((stream == PositionStream && mesh.IsMdlNodeCloth()) ||
        (stream == TexCoordStream && mesh.HasUVAnimInfo()))
        return StreamUsage::Dynamic;
    return StreamUsage::Static;
}

// Gives the bytes per vertex in one stream. PlaceStreams takes 0 to mean that the mesh has no such
// stream.
int GetPcSize(const MdlNodeTriMesh& mesh, int stream) {
    return PcVertexLayout(ComponentsOf(mesh)).strides[stream];
}

// Covers a whole vertex, since the console keeps the components together. ReadGeometry fetches its
// bytes by this size.
int GetXbSize(const MdlNodeTriMesh& mesh) {
    return ConsoleVertexLayout(ComponentsOf(mesh)).stride;
}

// The sizes must be complete before a pool is requested, as each mesh may add to them. Without
// meshes no pool is requested, and the result is true.
bool FillPools(Model& model, std::span<const StoredMesh> meshes) {
    PerStreamAndUsage<uint32_t> sizes{};
    for (const StoredMesh& stored : meshes)
        PlaceStreams(*stored.node, sizes);
    if (!RequestVertexPools(model, sizes))
        return false;
    writePcModelVertexData(model, meshes);
    // Stops at the first mesh whose indices can't be set; the pools made so far stay with the
    // model.
    return std::ranges::all_of(
        meshes, [](const StoredMesh& stored) { return stored.node->SetIndices(stored.indices); });
}
