// The names and the defaults of the states.

#include "engine/backend/Dx9State.h"

#include <bit>
#include <span>

namespace {

// One row of the tables below. Number, name and default stand together, so that the tables made
// from them cannot disagree. Every row needs a name, because a null name marks a number that is no
// state.
struct State {
    DWORD id;
    char const* name;
    // Held as the device takes it: a plain number, an enumerator, a colour or the bit pattern of a
    // float, depending on the state.
    DWORD value;
};

// Serves as a mask that lets every bit through, and as opaque white where the state is a colour,
// as in the texture factor and the blend factor.
constexpr DWORD AllBits = 0xFFFFFFFF;
// Red is 1, green 2, blue 4 and alpha 8, which together make 15.
constexpr DWORD AllChannels = 0xF;

// Some states are floats that travel in a DWORD. Bits(1) is 0x3F800000 and Bits(64) is 0x42800000;
// a plain conversion would give the integer 1, which the device would read as a float of almost
// zero. Zero has the same bits in both forms, so a plain 0 also works for a float state.
constexpr DWORD Bits(float value) {
    return std::bit_cast<DWORD>(value);
}

// The order of the rows is free, since each is filed under its number. A state without a row is
// left alone by ApplyDefaults and keeps what the device has. Several values differ from Direct3D's
// own defaults: blending is on and weighs by source alpha, so that an alpha of 0.25 mixes a
// quarter of the new colour with three quarters of the old, and clockwise faces are culled. Code
// that expects the usual Direct3D start must set these itself.
constexpr State OfRendering[] = {
    {D3DRS_ZENABLE, "ZEnable", TRUE},
    {D3DRS_FILLMODE, "FillMode", D3DFILL_SOLID},
    {D3DRS_SHADEMODE, "ShadeMode", D3DSHADE_GOURAUD},
    {D3DRS_ZWRITEENABLE, "ZWriteEnable", TRUE},
    {D3DRS_ALPHATESTENABLE, "AlphaTestEnable", FALSE},
    {D3DRS_LASTPIXEL, "LastPixel", TRUE},
    {D3DRS_SRCBLEND, "SrcBlend", D3DBLEND_SRCALPHA},
    {D3DRS_DESTBLEND, "DestBlend", D3DBLEND_INVSRCALPHA},
    {D3DRS_CULLMODE, "CullMode", D3DCULL_CW},
    {D3DRS_ZFUNC, "ZFunc", D3DCMP_LESSEQUAL},
    {D3DRS_ALPHAREF, "AlphaRef", 2},
    {D3DRS_ALPHAFUNC, "AlphaFunc", D3DCMP_ALWAYS},
    {D3DRS_DITHERENABLE, "DitherEnable", FALSE},
    {D3DRS_ALPHABLENDENABLE, "AlphaBlendEnable", TRUE},
    {D3DRS_FOGENABLE, "FogEnable", FALSE},
    {D3DRS_SPECULARENABLE, "SpecularEnable", FALSE},
    {D3DRS_FOGCOLOR, "FogColor", 0},
    {D3DRS_FOGTABLEMODE, "FogTableMode", D3DFOG_NONE},
    {D3DRS_FOGSTART, "FogStart", Bits(0)},
    {D3DRS_FOGEND, "FogEnd", Bits(1)},
    {D3DRS_FOGDENSITY, "FogDensity", Bits(0)},
    {D3DRS_RANGEFOGENABLE, "RangeFogEnable", FALSE},
    {D3DRS_STENCILENABLE, "StencilEnable", FALSE},
    {D3DRS_STENCILFAIL, "StencilFail", D3DSTENCILOP_KEEP},
    {D3DRS_STENCILZFAIL, "StencilZFail", D3DSTENCILOP_KEEP},
    {D3DRS_STENCILPASS, "StencilPass", D3DSTENCILOP_KEEP},
    {D3DRS_STENCILFUNC, "StencilFunc", D3DCMP_ALWAYS},
    {D3DRS_STENCILREF, "StencilRef", 0},
    {D3DRS_STENCILMASK, "StencilMask", AllBits},
    {D3DRS_STENCILWRITEMASK, "StencilWriteMask", AllBits},
    {D3DRS_TEXTUREFACTOR, "TextureFactor", AllBits},
    {D3DRS_WRAP0, "Wrap0", 0},
    {D3DRS_WRAP1, "Wrap1", 0},
    {D3DRS_WRAP2, "Wrap2", 0},
    {D3DRS_WRAP3, "Wrap3", 0},
    {D3DRS_WRAP4, "Wrap4", 0},
    {D3DRS_WRAP5, "Wrap5", 0},
    {D3DRS_WRAP6, "Wrap6", 0},
    {D3DRS_WRAP7, "Wrap7", 0},
    {D3DRS_CLIPPING, "Clipping", TRUE},
    {D3DRS_LIGHTING, "Lighting", TRUE},
    {D3DRS_AMBIENT, "Ambient", 0},
    {D3DRS_FOGVERTEXMODE, "FogVertexMode", D3DFOG_NONE},
    {D3DRS_COLORVERTEX, "ColorVertex", TRUE},
    {D3DRS_LOCALVIEWER, "LocalViewer", TRUE},
    {D3DRS_NORMALIZENORMALS, "NormalizeNormals", FALSE},
    {D3DRS_DIFFUSEMATERIALSOURCE, "DiffuseMaterialSource", D3DMCS_COLOR1},
    {D3DRS_SPECULARMATERIALSOURCE, "SpecularMaterialSource", D3DMCS_COLOR2},
    {D3DRS_AMBIENTMATERIALSOURCE, "AmbientMaterialSource", D3DMCS_MATERIAL},
    {D3DRS_EMISSIVEMATERIALSOURCE, "EmissiveMaterialSource", D3DMCS_MATERIAL},
    {D3DRS_VERTEXBLEND, "VertexBlend", 0},
    {D3DRS_CLIPPLANEENABLE, "ClipPlaneEnable", 0},
    {D3DRS_POINTSIZE, "PointSize", Bits(1)},
    {D3DRS_POINTSIZE_MIN, "PointSize_Min", Bits(1)},
    {D3DRS_POINTSPRITEENABLE, "PointSpriteEnable", FALSE},
    {D3DRS_POINTSCALEENABLE, "PointScaleEnable", FALSE},
    {D3DRS_POINTSCALE_A, "PointScale_A", Bits(1)},
    {D3DRS_POINTSCALE_B, "PointScale_B", Bits(0)},
    {D3DRS_POINTSCALE_C, "PointScale_C", Bits(0)},
    {D3DRS_MULTISAMPLEANTIALIAS, "MultiSampleAntialias", TRUE},
    {D3DRS_MULTISAMPLEMASK, "MultiSampleMask", AllBits},
    {D3DRS_PATCHEDGESTYLE, "PatchedEdgeStyle", 0},
    {D3DRS_DEBUGMONITORTOKEN, "DebugMonitorToken", 0},
    {D3DRS_POINTSIZE_MAX, "PointSize_Max", Bits(64)},
    {D3DRS_INDEXEDVERTEXBLENDENABLE, "IndexedVertexBlendEnable", FALSE},
    {D3DRS_COLORWRITEENABLE, "ColorWriteEnable", AllChannels},
    {D3DRS_TWEENFACTOR, "TweenFactor", Bits(0)},
    {D3DRS_BLENDOP, "BlendOp", D3DBLENDOP_ADD},
    {D3DRS_POSITIONDEGREE, "PositionDegree", 3},
    {D3DRS_NORMALDEGREE, "NormalDegree", 1},
    {D3DRS_SCISSORTESTENABLE, "ScissorTestEnable", FALSE},
    {D3DRS_ANTIALIASEDLINEENABLE, "AntialiasedLineEnable", FALSE},
    {D3DRS_MINTESSELLATIONLEVEL, "MinTessellationLevel", Bits(1)},
    {D3DRS_MAXTESSELLATIONLEVEL, "MaxTessellationLevel", Bits(1)},
    {D3DRS_ADAPTIVETESS_X, "AdaptiveTess_X", Bits(0)},
    {D3DRS_ADAPTIVETESS_Y, "AdaptiveTess_Y", Bits(0)},
    {D3DRS_ADAPTIVETESS_Z, "AdaptiveTess_Z", Bits(1)},
    {D3DRS_ADAPTIVETESS_W, "AdaptiveTess_W", Bits(0)},
    {D3DRS_ENABLEADAPTIVETESSELLATION, "EnableAdaptiveTessellation", FALSE},
    {D3DRS_TWOSIDEDSTENCILMODE, "TwoSidedStencilMode", FALSE},
    {D3DRS_CCW_STENCILFAIL, "CCW_StencilFail", D3DSTENCILOP_KEEP},
    {D3DRS_CCW_STENCILZFAIL, "CCW_StencilZFail", D3DSTENCILOP_KEEP},
    {D3DRS_CCW_STENCILPASS, "CCW_StencilPass", D3DSTENCILOP_KEEP},
    {D3DRS_CCW_STENCILFUNC, "CCW_StencilFunc", D3DCMP_ALWAYS},
    {D3DRS_COLORWRITEENABLE1, "ColorWriteEnable1", AllChannels},
    {D3DRS_COLORWRITEENABLE2, "ColorWriteEnable2", AllChannels},
    {D3DRS_COLORWRITEENABLE3, "ColorWriteEnable3", AllChannels},
    {D3DRS_BLENDFACTOR, "BlendFactor", AllBits},
    {D3DRS_SRGBWRITEENABLE, "SRGBWriteEnable", FALSE},
    {D3DRS_DEPTHBIAS, "DepthBias", 0},
    {D3DRS_WRAP8, "Wrap8", 0},
    {D3DRS_WRAP9, "Wrap9", 0},
    {D3DRS_WRAP10, "Wrap10", 0},
    {D3DRS_WRAP11, "Wrap11", 0},
    {D3DRS_WRAP12, "Wrap12", 0},
    {D3DRS_WRAP13, "Wrap13", 0},
    {D3DRS_WRAP14, "Wrap14", 0},
    {D3DRS_WRAP15, "Wrap15", 0},
    {D3DRS_SEPARATEALPHABLENDENABLE, "SeparateAlphaBlendEnable", FALSE},
    {D3DRS_SRCBLENDALPHA, "SrcBlendAlpha", D3DBLEND_ONE},
    {D3DRS_DESTBLENDALPHA, "DestBlendAlpha", D3DBLEND_ZERO},
    {D3DRS_BLENDOPALPHA, "BlendOpAlpha", D3DBLENDOP_ADD},
};

// These rows hold for every stage, and both operations are disabled in them. ApplyStageDefaults
// then switches stage 0 on and gives each stage its own coordinate index, so the values here for
// those states are not the final ones. Transform flags of 0 mean that a texture matrix has no
// effect until they are set.
constexpr State OfStages[] = {
    {D3DTSS_COLOROP, "ColorOp", D3DTOP_DISABLE},
    {D3DTSS_COLORARG1, "ColorArg1", D3DTA_TEXTURE},
    {D3DTSS_COLORARG2, "ColorArg2", D3DTA_CURRENT},
    {D3DTSS_ALPHAOP, "AlphaOp", D3DTOP_DISABLE},
    {D3DTSS_ALPHAARG1, "AlphaArg1", D3DTA_TEXTURE},
    {D3DTSS_ALPHAARG2, "AlphaArg2", D3DTA_CURRENT},
    {D3DTSS_BUMPENVMAT00, "BumpEnvMat00", 0},
    {D3DTSS_BUMPENVMAT01, "BumpEnvMat01", 0},
    {D3DTSS_BUMPENVMAT10, "BumpEnvMat10", 0},
    {D3DTSS_BUMPENVMAT11, "BumpEnvMat11", 0},
    {D3DTSS_TEXCOORDINDEX, "TexCoordIndex", 0},
    {D3DTSS_BUMPENVLSCALE, "BumpEnvLScale", 0},
    {D3DTSS_BUMPENVLOFFSET, "BumpEnvLOffset", 0},
    {D3DTSS_TEXTURETRANSFORMFLAGS, "TextureTransformFlags", 0},
    {D3DTSS_COLORARG0, "ColorArg0", D3DTA_CURRENT},
    {D3DTSS_ALPHAARG0, "AlphaArg0", D3DTA_CURRENT},
    {D3DTSS_RESULTARG, "ResultArg", D3DTA_CURRENT},
    {D3DTSS_CONSTANT, "Constant", 0},
};

// Applied to each stage the device offers, up to eight. Textures repeat, are sampled without
// smoothing, and only their top level is read, because the mip filter is off. Whoever wants linear
// filtering or mipmaps has to set the filters.
constexpr State OfSamplers[] = {
    {D3DSAMP_ADDRESSU, "AddressU", D3DTADDRESS_WRAP},
    {D3DSAMP_ADDRESSV, "AddressV", D3DTADDRESS_WRAP},
    {D3DSAMP_ADDRESSW, "AddressW", D3DTADDRESS_WRAP},
    {D3DSAMP_BORDERCOLOR, "BorderColor", 0},
    {D3DSAMP_MAGFILTER, "MagFilter", D3DTEXF_POINT},
    {D3DSAMP_MINFILTER, "MinFilter", D3DTEXF_POINT},
    {D3DSAMP_MIPFILTER, "MipFilter", D3DTEXF_NONE},
    {D3DSAMP_MIPMAPLODBIAS, "MipMapLodBias", 0},
    {D3DSAMP_MAXMIPLEVEL, "MaxMipLevel", 0},
    {D3DSAMP_MAXANISOTROPY, "MaxAnisotropy", 1},
    {D3DSAMP_SRGBTEXTURE, "SRGBTexture", FALSE},
    {D3DSAMP_ELEMENTINDEX, "ElementIndex", 0},
    {D3DSAMP_DMAPOFFSET, "DMapOffset", 0},
};

// Turns a list of rows into a table that is indexed by state number. The column is a pointer to a
// member, so that one function can pull out the names or the values from the same rows.
template <size_t Count, class Value>
constexpr std::array<Value, Count> ById(std::span<const State> states, Value State::*column) {
    // The empty braces matter: they leave null or 0 in each slot that no row fills, and
    // ApplyDefaults recognises such slots by the null name.
    std::array<Value, Count> table{};
    // Every number must be below Count, as it is used as an index unchecked. The highest ones here
    // fit: 209 of 256 for rendering, 32 of 36 for stages and 13 of 16 for samplers. If a number
    // appeared twice, the later row would win.
    for (const State& state : states)
        table[state.id] = state.*column;
    return table;
}

} // namespace

// D3DRS_ZENABLE is number 7, so slot 7 holds "ZEnable" here and TRUE in RenderStateDefaults.
const std::array<char const*, Dx9State::RenderStateCount> Dx9State::RenderStateNames =
    ById<RenderStateCount>(OfRendering, &State::name);
// The stage states begin at 1, which leaves slot 0 without a name.
const std::array<char const*, Dx9State::TextureStateCount> Dx9State::TextureStateNames =
    ById<TextureStateCount>(OfStages, &State::name);
const std::array<char const*, Dx9State::SamplerStateCount> Dx9State::SamplerStateNames =
    ById<SamplerStateCount>(OfSamplers, &State::name);
// A 0 in this table may be a real default or an empty slot, so look at the name before using it.
// The tables are computed from constants, and are therefore ready before any constructor of a
// static object runs.
const std::array<DWORD, Dx9State::RenderStateCount> Dx9State::RenderStateDefaults =
    ById<RenderStateCount>(OfRendering, &State::value);
// Also copied as a whole into the cache of every stage by ApplyDefaults, before the single states
// are set.
const std::array<DWORD, Dx9State::TextureStateCount> Dx9State::TextureStateDefaults =
    ById<TextureStateCount>(OfStages, &State::value);
const std::array<DWORD, Dx9State::SamplerStateCount> Dx9State::SamplerStateDefaults =
    ById<SamplerStateCount>(OfSamplers, &State::value);
