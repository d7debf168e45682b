#pragma once

// The components of a model's vertices, and where they lie in the four streams that the renderer draws from.
//
// Model files hold one packed record for each vertex (the console layout). The loader spreads it over the
// streams (the PC layout), and the vertex declarations must describe the same sizes: both ask this header.

#include <array>
#include <cstdint>

enum class VertexComponent : uint8_t {
    Position = 0,
    TexCoord0 = 1,
    TexCoord1 = 2,
    TexCoord2 = 3,
    TexCoord3 = 4,
    Normal = 5,
    Color = 6,
    TangentBasis = 7,
    Alpha = 11,
    BoneWeights = 12,
    BoneIndices = 13,
    PackedSkin = 14,
};
inline constexpr int VertexComponentCount = 15;

constexpr uint32_t ComponentBit(VertexComponent component) {
    return 1u << static_cast<int>(component);
}

inline constexpr int PositionStream = 0; // Position and normal.
inline constexpr int SkinStream = 1;
inline constexpr int TexCoordStream = 2; // The first texture coordinates.
inline constexpr int ExtraStream = 3;    // Further texture coordinates, colour, alpha and tangent basis.
inline constexpr int ModelStreamCount = 4;

// Which of a model's pools holds a stream of a mesh.
enum class StreamUsage : int8_t {
    Absent = -1,
    Static = 0,
    Dynamic = 1,   // The positions of cloth, and texture coordinates that scroll.
    MainMemory = 2 // What software skinning reads.
};
inline constexpr int StreamUsageCount = 3;

template <class T>
using PerStreamAndUsage = std::array<std::array<T, StreamUsageCount>, ModelStreamCount>;

inline constexpr uint32_t NoModelPool = 0xFFFFFFFF;

// Whether vertices may use the device's packed formats. It takes effect in InitVertexConv.
extern bool g_bUseVertexOpts;

// Chooses the packed formats from the device's capabilities. The device's start-up calls it, before any model
// is read or vertex declaration is made.
void InitVertexConv();

// Four normalised 16-bit values instead of four floats.
bool HasShortBoneWeights();

// Four bytes instead of four 16-bit values. Either way an index is the first constant register of its bone.
bool HasByteBoneIndices();

// Three times four normalised 16-bit values instead of three times three floats.
bool HasShortTangents();

// With software skinning a vertex of the skin stream is a SoftwareSkinVertex, whatever the device can do.
bool IsSoftwareSkinning();

struct SoftwareSkinVertex {
    float weights[4];
    int16_t rows[4]; // Three times the bone's palette slot.
    uint8_t packedRows[4];
    uint8_t packedWeights[4];
};
static_assert(sizeof(SoftwareSkinVertex) == 32);

// Where the components of a mask lie in the streams.
struct PcVertexLayout {
    explicit PcVertexLayout(uint32_t componentMask);

    // From the start of the vertex in the component's stream; 0 for one that is absent.
    int OffsetOf(VertexComponent component) const { return offsets[static_cast<int>(component)]; }

    std::array<int, ModelStreamCount> strides{};
    std::array<int, VertexComponentCount> offsets{};
};

// Where they lie in the one record of a model file.
struct ConsoleVertexLayout {
    explicit ConsoleVertexLayout(uint32_t componentMask);

    int OffsetOf(VertexComponent component) const { return offsets[static_cast<int>(component)]; }

    int stride = 0;
    std::array<int, VertexComponentCount> offsets{};
};

int PcComponentSize(VertexComponent component);
int StreamOfComponent(VertexComponent component);
