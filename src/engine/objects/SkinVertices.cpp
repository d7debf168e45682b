/*
 * Blends skin vertices on the processor. The constructor finds where each component lies in the
 * skin's streams and keeps it as a column, with flags for how weights and bone indices are
 * encoded. Blend then reads through the columns and sums the vertex under its bones, so g_vbones
 * must hold the skin's matrices by then.
 */
#include "engine/objects/SkinVertices.h"

#include "engine/backend/BufferPools.h"
#include "engine/objects/PartSkin.h"
#include "engine/shading/VertexPrograms.h"

#include <cstring>

// Copies bytes because a component may be unaligned for its type. Vertex 2, element 1 of a float
// column with stride 32 is read 68 bytes after the start. The caller keeps both indices in range.
template <class T>
T SkinVertices::Column::At(int vertex, int element) const {
    T value{};
    if (first)
        std::memcpy(&value, first + vertex * stride + element * sizeof value, sizeof value);
    return value;
}

SkinVertices::Column SkinVertices::ColumnOf(const MdlNodeSkin& skin, int stream, int offset) {
    const MeshStream place = skin.GetStream(stream);
    const std::span<const std::byte> pool = ZypDirectX::RequestPoolManager::GetRef().GetContents(place.pool);
    if (pool.empty() || place.vertexSize == 0 || offset < 0)
        return {};
    return {pool.data() + place.offset + offset, place.vertexSize};
}

SkinVertices::SkinVertices(const MdlNodeSkin& skin)
    : m_count(skin.m_vertexCount)
    , m_positions(ColumnOf(skin, PositionStream, skin.m_offsets.position)) {
    const bool converted = skin.m_streamLayout.has_value();
    if (skin.HasComponent(VertexComponent::Normal))
        m_normals = ColumnOf(skin, PositionStream, skin.m_offsets.normal);
    if (skin.HasComponent(VertexComponent::TexCoord0))
        m_texCoords =
            ColumnOf(skin, converted ? TexCoordStream : PositionStream, skin.m_offsets.texCoords[0]);

    // An unconverted skin holds everything in the position stream. A converted one keeps weights
    // and bones in a stream of their own, whose format depends on where that stream lives.
    if (!converted) {
        m_weights = ColumnOf(skin, PositionStream, skin.m_weightsOffset);
        m_bones = ColumnOf(skin, PositionStream, skin.m_boneIndexOffset);
    } else if (skin.GetStream(SkinStream).usage == StreamUsage::MainMemory) {
        m_weights = ColumnOf(skin, SkinStream, offsetof(SoftwareSkinVertex, weights));
        m_bones = ColumnOf(skin, SkinStream, offsetof(SoftwareSkinVertex, rows));
    } else {
        m_weights = ColumnOf(skin, SkinStream, 0);
        m_bones = ColumnOf(skin, SkinStream, PcComponentSize(VertexComponent::BoneWeights));
        m_shortWeights = HasShortBoneWeights();
        m_byteBones = HasByteBoneIndices();
        m_bonesAreRegisters = true;
    }
}

// Short weights are fractions of 32767, so 16384 reads as about 0.5.
float SkinVertices::WeightOf(int vertex, int bone) const {
    return m_shortWeights ? m_weights.At<int16_t>(vertex, bone) / float{INT16_MAX}
                          : m_weights.At<float>(vertex, bone);
}

int SkinVertices::PaletteRowOf(int vertex, int bone) const {
    constexpr int Low = VertexRegister::BonesLow, High = VertexRegister::BonesHigh;
    constexpr int LastBoneRow = VertexProgram::GetStartingConstantForBone(MdlNodeSkin::PaletteSize - 1);

    int row = m_byteBones ? m_bones.At<uint8_t>(vertex, bone) : m_bones.At<int16_t>(vertex, bone);
    // The registers lie in two blocks: High + 3 becomes row LowBoneRows + 3.
    if (m_bonesAreRegisters)
        row = row >= High ? row - High + LowBoneRows : row - Low;
    // Blend reads three rows from here, so the limit is the first row of the last bone.
    return std::clamp(row, 0, LastBoneRow);
}

// The weights are used as they are, without scaling their sum to 1. A vertex at x = 1 under bones
// that shift x by 4 and 8, with weights 0.75 and 0.25, lands at 3.75 + 2.25 = 6.
SkinVertices::Vertex SkinVertices::Blend(int vertex, int bones) const {
    const auto position = m_positions.At<Vector>(vertex), normal = m_normals.At<Vector>(vertex);
    Vertex blended;
    for (int bone = 0; bone < bones; bone++) {
        const float weight = WeightOf(vertex, bone);
        if (weight == 0)
            continue;
        const BoneRow* rows = &g_vbones[PaletteRowOf(vertex, bone)];
        const auto turn = [&](const Vector& v) {
            const auto along = [&](const BoneRow& row) { return dot({row[0], row[1], row[2]}, v); };
            return Vector{along(rows[0]), along(rows[1]), along(rows[2])};
        };
        blended.position += (turn(position) + Vector{rows[0][3], rows[1][3], rows[2][3]}) * weight;
        blended.normal += turn(normal) * weight;
    }
    return blended;
}

TexCoord SkinVertices::FirstTexCoord(int vertex) const {
    return m_texCoords.At<TexCoord>(vertex);
}
