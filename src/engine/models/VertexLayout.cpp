/*
 * Works out how large each vertex component is and where it lies, once for the record of a model
 * file and once for the renderer's streams. InitVertexConv sets two flags from the device's
 * capabilities; PcComponentSize combines them with the software skinning setting, and
 * PcVertexLayout adds up the results. Layouts made before and after a change of these settings can
 * disagree, so the flags must be set first.
 */
#include "engine/models/VertexLayout.h"

#include "engine/backend/RenderSystem.h"

bool g_bUseVertexOpts = true;

namespace {

using enum VertexComponent;

struct ComponentFacts {
    int consoleSize;
    int pcSize; // In the unpacked format.
    int stream;
};

// By component. Numbers 8 to 10 stand in neither order below, so they take no room.
constexpr ComponentFacts Components[VertexComponentCount] = {
    {12, 12, PositionStream}, {8, 8, TexCoordStream},  {8, 8, ExtraStream}, {8, 8, ExtraStream},
    {8, 8, ExtraStream},      {4, 12, PositionStream}, {4, 4, ExtraStream}, {12, 36, ExtraStream},
    {4, 12, ExtraStream},     {4, 12, ExtraStream},    {4, 4, ExtraStream}, {4, 4, ExtraStream},
    {16, 16, SkinStream},     {8, 8, SkinStream},      {0, 8, SkinStream},
};

// The layouts add up sizes in this order, so moving an entry shifts the offsets of those behind
// it, and files would be misread.
constexpr VertexComponent ConsoleOrder[] = {Position,     Normal,      Color,       Alpha,
                                            TexCoord0,    TexCoord1,   TexCoord2,   TexCoord3,
                                            TangentBasis, BoneWeights, BoneIndices, PackedSkin};
// With software skinning the skin stream must match SoftwareSkinVertex: weights at 0, indices at
// 16 and PackedSkin at 24, 32 bytes in all.
constexpr VertexComponent PcOrder[] = {Position,  Normal,    BoneWeights,  BoneIndices,
                                       TexCoord0, TexCoord1, TexCoord2,    TexCoord3,
                                       Color,     Alpha,     TangentBasis, PackedSkin};

bool g_deviceTakesBytes = false;
bool g_deviceTakesShorts = false;

const ComponentFacts& FactsOf(VertexComponent component) {
    return Components[static_cast<int>(component)];
}

} // namespace

void InitVertexConv() {
    // With the option off no capability counts, and both flags become false.
    const DWORD types = g_bUseVertexOpts ? RenderSystem::Caps().DeclTypes : 0;
    g_deviceTakesBytes = types & (D3DDTCAPS_UBYTE4 | D3DDTCAPS_SHORT2N);
    g_deviceTakesShorts = types & (D3DDTCAPS_UBYTE4N | D3DDTCAPS_SHORT4N);
}

bool HasShortBoneWeights() {
    return g_deviceTakesShorts && !IsSoftwareSkinning();
}

bool HasByteBoneIndices() {
    return g_deviceTakesBytes && !IsSoftwareSkinning();
}

// Unlike the two above, this doesn't depend on software skinning, which changes only the skin
// stream.
bool HasShortTangents() {
    return g_deviceTakesShorts;
}

bool IsSoftwareSkinning() {
    return RenderSystem::r_settings.m_bSoftwareSkinning;
}

int PcComponentSize(VertexComponent component) {
    if (component == BoneWeights && HasShortBoneWeights())
        return sizeof(int16_t[4]);
    if (component == BoneIndices && HasByteBoneIndices())
        return sizeof(uint8_t[4]);
    if (component == TangentBasis && HasShortTangents())
        return sizeof(int16_t[3][4]);
    return FactsOf(component).pcSize;
}

int StreamOfComponent(VertexComponent component) {
    return FactsOf(component).stream;
}

PcVertexLayout::PcVertexLayout(uint32_t componentMask) {
    for (const VertexComponent component : PcOrder)
        if (componentMask & ComponentBit(component)) {
            // Each stream has its own running stride. Position and normal alone give offsets 0 and
            // 12 and a stride of 24 in their stream.
            int& stride = strides[StreamOfComponent(component)];
            offsets[static_cast<int>(component)] = stride;
            stride += PcComponentSize(component);
        }
}

ConsoleVertexLayout::ConsoleVertexLayout(uint32_t componentMask) {
    for (const VertexComponent component : ConsoleOrder)
        if (componentMask & ComponentBit(component)) {
            // All components share one stride here: position, normal and TexCoord0 lie at 0, 12
            // and 16, and the record takes 24 bytes.
            offsets[static_cast<int>(component)] = stride;
            stride += FactsOf(component).consoleSize;
        }
}
