#pragma once

// The engine's own names for render states and kinds of data. Models and materials store these numbers;
// TranslationTables.h turns them into those of Direct3D.

#include <cstdint>

namespace Zyphra {

enum ZyphraEnableEnums : int32_t {
    EnableBlend = 0,
    EnableAlphaTest = 1,
    EnableFog = 2,
    EnableCulling = 3,
    EnableTexture2D = 4,
    EnableLighting = 5,
    EnableVertexProgram = 9,
    EnableStencilTest = 10,
    EnableDepthTest = 11,
    EnableTextureCubeMap = 12,
    EnableNormalize = 13,
    FogStart = 14,
    FogEnd = 15,
    FogDensity = 16,
    FogColor = 17,
};

enum ZyphraBlendModes : int32_t {
    BlendSrcAlpha = 0,
    BlendInvSrcAlpha = 1,
    BlendOne = 2,
    BlendZero = 3,
    BlendSrcColor = 4,
    BlendDestColor = 5,
    BlendInvDestAlpha = 6,
    BlendDestAlpha = 7,
};

enum ZyphraCompareFunctions : int32_t {
    CompareNever = 0,
    CompareLess = 1,
    CompareEqual = 2,
    CompareLessEqual = 3,
    CompareGreater = 4,
    CompareNotEqual = 5,
    CompareGreaterEqual = 6,
    CompareAlways = 7,
};

enum ZyphraCullModes : int32_t { CullCounterClockwise = 0, CullClockwise = 1 };

enum ZyphraStencilOperations : int32_t {
    StencilKeep = 0,
    StencilZero = 1,
    StencilReplace = 2,
    StencilIncrement = 3,
    StencilDecrement = 4,
    StencilInvert = 5,
};

enum ZyphraFillModes : int32_t { FillPoint = 0, FillWireframe = 1, FillSolid = 2 };

enum ZyphraFogModes : int32_t { FogLinear = 0, FogExponential = 1, FogExponentialSquared = 2 };

enum ZyphraPrimitiveTypes : int32_t {
    PrimitivePoints = 0,
    PrimitiveLines = 1,
    PrimitiveLineStrip = 2,
    PrimitiveTriangles = 3,
    PrimitiveTriangleStrip = 4,
    PrimitiveTriangleFan = 5,
    PrimitiveQuads = 6,
    PrimitiveQuadStrip = 7,
    PrimitivePolygon = 8,
    PrimitiveLineLoop = 9,
};

// The matrix stacks.
enum ZyphraTransStates : int32_t {
    TransformProjection = 0,
    TransformView = 1,
    TransformWorld = 2,
    TransformTexture = 3,
};

enum ZyphraTexParamTargets : int32_t {
    TexAddressU = 0,
    TexAddressV = 1,
    TexMagFilter = 2,
    TexMinFilter = 3,
    TexAddressW = 4,
};

enum ZyphraTexParamModes : int32_t {
    TexClamp = 1,
    TexClampToEdge = 2,
    TexRepeat = 3,
    TexNearest = 4,
    TexLinear = 5,
    TexLinearMipmap = 6,
    TexNearestMipmap = 7,
    TexNoFilter = 8,
};

enum ZyphraTexCoordMappingModes : int32_t { TexCoordsFromVertices = 0 };

enum ZyphraTextureFormats : int32_t {
    FormatARGB = 0,
    FormatRGB = 1,
    FormatLuminanceAlpha = 2,
    FormatAlpha = 3,
    FormatABGR = 4,
    FormatLuminance = 5,
    FormatTwoChannels = 6,
    FormatDXT1 = 7,
    FormatDXT5 = 8,
    FormatARGB4444 = 9,
};

// The vertex arrays. Texture coordinates are those of the current stage.
enum ZyphraClientStates : int32_t {
    ClientTexCoords = 0,
    ClientNormals = 1,
    ClientColors = 2,
    ClientPositions = 3,
};

// The attributes of an immediate-mode vertex.
enum ZyphraStreamMode : int32_t {
    StreamPosition = 0,
    StreamTexCoord0 = 1,
    StreamColor = 2,
    StreamNormal = 3,
    StreamTexCoord1 = 4,
    StreamTexCoord2 = 5,
    StreamTexCoord3 = 6,
};

enum ZyphraBufferRequestType : int32_t { VertexPool = 0, IndexPool = 1 };

// Flags that say how a pool is used.
enum ZyphraBufferUsage : uint32_t {
    UsageDynamic = 0x02,
    UsagePatches = 0x08,
    UsageWriteOnly = 0x40,
    UsageMemoryOnly = 0x80, // The pool gets no device buffer.
    UsageScratch = 0x200,   // The device isn't told of this one.
    UsageDynamicWriteOnly = UsageDynamic | UsageWriteOnly,
};

// Flags that say what a vertex holds, and the usual combinations.
enum ZyphraVertexFormat : uint32_t {
    VertexColor = 0x0001,
    VertexNormal = 0x0002,
    VertexSpecular = 0x0008,
    VertexPosition = 0x0010,
    VertexTexCoord0 = 0x1000,
    VertexTexCoord1 = 0x2000,
    VertexTexCoord2 = 0x4000,
    VertexTexCoord3 = 0x8000,

    VertexFormatVC = VertexPosition | VertexColor,
    VertexFormatVT = VertexPosition | VertexTexCoord0,
    VertexFormatVTC = VertexFormatVT | VertexColor,
    VertexFormatVT2 = VertexFormatVT | VertexTexCoord1,
    VertexFormatVT3 = VertexFormatVT2 | VertexTexCoord2,
    VertexFormatVT4 = VertexFormatVT3 | VertexTexCoord3,
};

// The bits of D3DRender::cm_nRenderBits. The texture coordinates of stages 1 to 3 follow those of stage 0.
enum ZyphraRenderBits : uint16_t {
    RenderPositions = 0x01,
    RenderNormals = 0x02,
    RenderColors = 0x04,
    RenderTexCoords0 = 0x08,
};

} // namespace Zyphra

// The id of no buffer pool.
inline constexpr uint32_t NoPool = 0xFFFFFFFF;
