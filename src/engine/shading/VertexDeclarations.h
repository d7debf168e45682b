/*
 * Tells Direct3D 9 where a vertex shader finds its inputs in the vertex streams. Small constants
 * stand for single inputs, and a declaration is a list of them that MakeDeclaration turns into a
 * finished array. The arrays are writable globals: the program manager hands them to the
 * VertexProgram constructor, which has AdjustDeclaration rewrite them in place before the back end
 * gets them with the shader code. A change to one reaches the programs that share it.
 */
#pragma once

// The vertex declarations of the engine's programs. Several programs may share one.
//
// They start with the sizes of plain floats. AdjustDeclaration fits one to the packed formats in which the
// model loader stores weights, bone indices and tangents on the current device.

#include "direct3d/d3d9.h"
#include "engine/models/VertexLayout.h"

#include <array>
#include <initializer_list>

// Room for the longest declaration and its end.
using VertexDeclarationElements = std::array<D3DVERTEXELEMENT9, 10>;

// Works in place on a shared array. The VertexProgram constructor calls it, so a declaration named
// by two rows of the program table, such as cOceanPlaneVPDeclaration, passes through twice, and
// again when the programs are made anew. It has to cope with an array that it has already fitted.
void AdjustDeclaration(D3DVERTEXELEMENT9* declaration);

// The offsets follow from the order within each stream.
VertexDeclarationElements MakeDeclaration(std::initializer_list<D3DVERTEXELEMENT9> elements);

namespace VertexDeclarations {

// The offset stays 0 here because it depends on the neighbours in the list; MakeDeclaration fills
// it in. The casts are needed, since braces refuse to narrow an enum parameter to a BYTE.
constexpr D3DVERTEXELEMENT9 Element(WORD stream, D3DDECLTYPE type, D3DDECLUSAGE usage, BYTE index = 0) {
    return {stream, 0, static_cast<BYTE>(type), D3DDECLMETHOD_DEFAULT, static_cast<BYTE>(usage), index};
}

// Models keep their vertices in four streams.
constexpr auto Position = Element(PositionStream, D3DDECLTYPE_FLOAT3, D3DDECLUSAGE_POSITION);
constexpr auto Normal = Element(PositionStream, D3DDECLTYPE_FLOAT3, D3DDECLUSAGE_NORMAL);
constexpr auto Weights = Element(SkinStream, D3DDECLTYPE_FLOAT4, D3DDECLUSAGE_BLENDWEIGHT);
// With plain sizes the weights take bytes 0 to 15 and the four shorts follow at 16, before
// AdjustDeclaration fits both to the device.
constexpr auto Bones = Element(SkinStream, D3DDECLTYPE_SHORT4, D3DDECLUSAGE_BLENDINDICES);
constexpr auto UV = Element(TexCoordStream, D3DDECLTYPE_FLOAT2, D3DDECLUSAGE_TEXCOORD);
constexpr auto SecondUV = Element(ExtraStream, D3DDECLTYPE_FLOAT2, D3DDECLUSAGE_TEXCOORD, 1);
constexpr auto ThirdUV = Element(ExtraStream, D3DDECLTYPE_FLOAT2, D3DDECLUSAGE_TEXCOORD, 2);
// Has the same usage and index as SecondUV, and Direct3D wants such a pair only once in a
// declaration, so a list can hold one or the other.
constexpr auto Alpha = Element(ExtraStream, D3DDECLTYPE_FLOAT1, D3DDECLUSAGE_TEXCOORD, 1);
constexpr auto Color = Element(ExtraStream, D3DDECLTYPE_D3DCOLOR, D3DDECLUSAGE_COLOR);
// The three vectors of the tangent basis share one usage and differ in the index, 0 to 2. This
// keeps BumpNormal apart from Normal, so both fit in one declaration.
constexpr auto Tangent = Element(ExtraStream, D3DDECLTYPE_FLOAT3, D3DDECLUSAGE_TANGENT);
constexpr auto Binormal = Element(ExtraStream, D3DDECLTYPE_FLOAT3, D3DDECLUSAGE_TANGENT, 1);
constexpr auto BumpNormal = Element(ExtraStream, D3DDECLTYPE_FLOAT3, D3DDECLUSAGE_TANGENT, 2);

// Everything else has one stream, except that grass keeps its moving positions apart.
constexpr auto PlainColor = Element(0, D3DDECLTYPE_D3DCOLOR, D3DDECLUSAGE_COLOR);
constexpr auto PlainUV0 = Element(0, D3DDECLTYPE_FLOAT2, D3DDECLUSAGE_TEXCOORD);
constexpr auto PlainUV1 = Element(0, D3DDECLTYPE_FLOAT2, D3DDECLUSAGE_TEXCOORD, 1);
constexpr auto PlainUV2 = Element(0, D3DDECLTYPE_FLOAT2, D3DDECLUSAGE_TEXCOORD, 2);
constexpr auto PlainUV3 = Element(0, D3DDECLTYPE_FLOAT2, D3DDECLUSAGE_TEXCOORD, 3);
// Four floats, with w from the vertex. The usage is POSITION and not POSITIONT, so these vertices
// still pass through a vertex shader.
constexpr auto ScreenPosition = Element(0, D3DDECLTYPE_FLOAT4, D3DDECLUSAGE_POSITION);
constexpr auto GrassLightmapUV = Element(1, D3DDECLTYPE_FLOAT2, D3DDECLUSAGE_TEXCOORD, 1);
constexpr auto GrassUV = Element(1, D3DDECLTYPE_FLOAT2, D3DDECLUSAGE_TEXCOORD);

// Not const, because AdjustDeclaration writes to it; inline, so that the files that include this
// header share one array and see it adjusted.
inline auto cStandardVPDeclaration = MakeDeclaration({Position, Normal, UV});
inline auto cStandardColorVPDeclaration = MakeDeclaration({Position, Normal, UV, Color});
inline auto cStandardVP2Declaration = MakeDeclaration({Position, Normal, UV, SecondUV});
inline auto cStandardColorVP2Declaration = MakeDeclaration({Position, Normal, UV, SecondUV, Color});
inline auto cStandardVP3Declaration = MakeDeclaration({Position, Normal, UV, SecondUV, ThirdUV});
inline auto cDoubleSidedShadowVPDeclaration = MakeDeclaration({Position});
inline auto cOceanPlaneVPDeclaration = MakeDeclaration({Position});
inline auto cFabricVPDeclaration = MakeDeclaration({Position, Normal, UV});
inline auto cFabricVertexAlphaVPDeclaration = MakeDeclaration({Position, Normal, UV, Alpha});
inline auto cFabricLightVPDeclaration = MakeDeclaration({Position, Normal, UV, SecondUV});
inline auto cFabricColorVPDeclaration = MakeDeclaration({Position, Normal, UV, Color});
inline auto cFresnelLightVPDeclaration = MakeDeclaration({Position, Normal, UV, SecondUV});
inline auto cFresnelColorVPDeclaration = MakeDeclaration({Position, Normal, UV, Color});
inline auto cSkinVP0TexDeclaration = MakeDeclaration({Position, Normal, Weights, Bones});
inline auto cSkinVP1TexDeclaration = MakeDeclaration({Position, Normal, Weights, Bones, UV});
inline auto cSkinVP2TexDeclaration = MakeDeclaration({Position, Normal, Weights, Bones, UV, SecondUV});
inline auto cSkinFabricVPDeclaration = MakeDeclaration({Position, Normal, Weights, Bones, UV});
inline auto cSkinFabricVertexAlphaVPDeclaration = MakeDeclaration({Position, Normal, Weights, Bones, UV, Alpha});
inline auto cGlazeSkinVPDeclaration = MakeDeclaration({Position, Normal, Weights, Bones, UV, Tangent, Binormal, BumpNormal});
// The longest one: nine elements and the end fill the ten places of the array. In the extra stream
// the second UV starts at 0, and the tangent, binormal and bump normal at 8, 20 and 32 in plain
// sizes.
inline auto cGlazeSkinLightVPDeclaration = MakeDeclaration({Position, Normal, Weights, Bones, UV, SecondUV, Tangent, Binormal, BumpNormal});
inline auto cGlazeVPDeclaration = MakeDeclaration({Position, Normal, UV, Tangent, Binormal, BumpNormal});
inline auto cGlazeLightVPDeclaration = MakeDeclaration({Position, Normal, UV, SecondUV, Tangent, Binormal, BumpNormal});
inline auto cGlazeColorVPDeclaration = MakeDeclaration({Position, Normal, UV, Color, Tangent, Binormal, BumpNormal});
inline auto cBumpedIrradianceVPDeclaration = MakeDeclaration({Position, Normal, UV, Tangent, Binormal, BumpNormal});
inline auto cIrradianceSphereMapVPDeclaration = MakeDeclaration({Position, Normal, UV});
inline auto cIrradianceVertexAlphaVPDeclaration = MakeDeclaration({Position, Normal, UV, Alpha});
inline auto cIrradianceSphereMapLightVPDeclaration = MakeDeclaration({Position, Normal, UV, SecondUV});
inline auto cIrradianceSphereMapColorVPDeclaration = MakeDeclaration({Position, Normal, UV, Color});
inline auto cSkinBumpedIrradianceVPDeclaration = MakeDeclaration({Position, Normal, Weights, Bones, UV, Tangent, Binormal, BumpNormal});
inline auto cSkinSphereMapVPDeclaration = MakeDeclaration({Position, Normal, Weights, Bones, UV});
inline auto cSkinSphereMapVertexAlphaVPDeclaration = MakeDeclaration({Position, Normal, Weights, Bones, UV, Alpha});
inline auto cSkinSphereMapLightVPDeclaration = MakeDeclaration({Position, Normal, Weights, Bones, UV, SecondUV});
inline auto cDoubleSidedGPUShadowsVPDeclaration = MakeDeclaration({Position, Normal});
inline auto cSkinShadowXboxVPDeclaration = MakeDeclaration({Position, Normal, Weights, Bones});
// In stream 1 the order of this list counts, not that of the constants above: GrassUV starts at 0
// and GrassLightmapUV at 8.
inline auto cLightmapGrassVPDeclaration = MakeDeclaration({Position, GrassUV, GrassLightmapUV});
inline auto cFFVPDeclaration = MakeDeclaration({Position});
inline auto cFFTex1VPDeclaration = MakeDeclaration({Position, PlainUV0});
inline auto cFFTex2VPDeclaration = MakeDeclaration({Position, PlainUV0, PlainUV1});
inline auto cFFTex3VPDeclaration = MakeDeclaration({Position, PlainUV0, PlainUV1, PlainUV2});
inline auto cFFTex4VPDeclaration = MakeDeclaration({Position, PlainUV0, PlainUV1, PlainUV2, PlainUV3});
inline auto cFFDiffuseVPDeclaration = MakeDeclaration({Position, PlainColor});
inline auto cFFDiffuseTex1VPDeclaration = MakeDeclaration({Position, PlainColor, PlainUV0});
inline auto cFFDiffuseTex2VPDeclaration = MakeDeclaration({Position, PlainColor, PlainUV0, PlainUV1});
inline auto cFFDiffuseTex3VPDeclaration = MakeDeclaration({Position, PlainColor, PlainUV0, PlainUV1, PlainUV2});
inline auto cFFDiffuseTex4VPDeclaration = MakeDeclaration({Position, PlainColor, PlainUV0, PlainUV1, PlainUV2, PlainUV3});
inline auto cFFLitVPDeclaration = MakeDeclaration({Position, Normal});
inline auto cHeatDistortionDeclaration = MakeDeclaration({Position, PlainUV0, PlainUV1});
// Everything is in stream 0: the position takes 16 bytes, the colour starts at 16 and the UV at
// 20, which makes 28 bytes a vertex.
inline auto cXformedLitTex0VPDeclaration = MakeDeclaration({ScreenPosition, PlainColor, PlainUV0});

} // namespace VertexDeclarations
