/*
 * Turns the numbers of ZyphraEnums.h into Direct3D values by plain array lookup. An entry's place
 * is the value of its enumerator, so a change of order or a new value there must be matched here.
 * The tables don't check an index; that is up to whoever reads them.
 */
#pragma once

// The Direct3D values of the engine's enumerations, indexed by them.

#include "direct3d/d3d9types.h"

// Marks the switches that have no render state.
inline constexpr auto NoRenderState = static_cast<D3DRENDERSTATETYPE>(0x7FFFFFFF);

// EnableStencilTest is 10 and finds D3DRS_STENCILENABLE. Entries 14 to 17 are fog values rather
// than switches. NoRenderState must be sorted out before a device call.
inline constexpr D3DRENDERSTATETYPE enableTranslationTable[19] = {
    D3DRS_ALPHABLENDENABLE, D3DRS_ALPHATESTENABLE, D3DRS_FOGENABLE, NoRenderState,          NoRenderState,
    D3DRS_LIGHTING,         NoRenderState,         NoRenderState,   NoRenderState,          NoRenderState,
    D3DRS_STENCILENABLE,    D3DRS_ZENABLE,         NoRenderState,   D3DRS_NORMALIZENORMALS, D3DRS_FOGSTART,
    D3DRS_FOGEND,           D3DRS_FOGDENSITY,      D3DRS_FOGCOLOR,  NoRenderState,
};

inline constexpr D3DBLEND blendTranslationTable[] = {
    D3DBLEND_SRCALPHA, D3DBLEND_INVSRCALPHA, D3DBLEND_ONE,          D3DBLEND_ZERO,
    D3DBLEND_SRCCOLOR, D3DBLEND_DESTCOLOR,   D3DBLEND_INVDESTALPHA, D3DBLEND_DESTALPHA,
};

// Direct3D counts these from 1 and the engine from 0, so the numbers can't be passed on directly.
inline constexpr D3DCMPFUNC cmpTranslationTable[] = {
    D3DCMP_NEVER,   D3DCMP_LESS,     D3DCMP_EQUAL,        D3DCMP_LESSEQUAL,
    D3DCMP_GREATER, D3DCMP_NOTEQUAL, D3DCMP_GREATEREQUAL, D3DCMP_ALWAYS,
};

// Direct3D names the winding that is dropped, not the one that is drawn.
inline constexpr D3DCULL cullTranslationTable[] = {D3DCULL_CCW, D3DCULL_CW};

// The SAT operations stop at the ends of the range instead of wrapping round.
inline constexpr D3DSTENCILOP stencilOpTranslationTable[] = {
    D3DSTENCILOP_KEEP,    D3DSTENCILOP_ZERO,    D3DSTENCILOP_REPLACE,
    D3DSTENCILOP_INCRSAT, D3DSTENCILOP_DECRSAT, D3DSTENCILOP_INVERT,
};

inline constexpr D3DFILLMODE fillTranslationTable[] = {D3DFILL_POINT, D3DFILL_WIREFRAME, D3DFILL_SOLID};

// Quads, quad strips and polygons are drawn as triangles, and a line loop as a strip.
inline constexpr D3DPRIMITIVETYPE primTypeTranslationTable[] = {
    D3DPT_POINTLIST,   D3DPT_LINELIST,     D3DPT_LINESTRIP,     D3DPT_TRIANGLELIST, D3DPT_TRIANGLESTRIP,
    D3DPT_TRIANGLEFAN, D3DPT_TRIANGLELIST, D3DPT_TRIANGLESTRIP, D3DPT_TRIANGLEFAN,  D3DPT_LINESTRIP,
};

inline constexpr D3DSAMPLERSTATETYPE texParamTranslationTable[] = {
    D3DSAMP_ADDRESSU, D3DSAMP_ADDRESSV, D3DSAMP_MAGFILTER, D3DSAMP_MINFILTER, D3DSAMP_ADDRESSW,
};

// Entries repeat, for example 2 and 6, so a Direct3D format can't be turned back into a single
// engine format.
inline constexpr D3DFORMAT textureFormatTranslationTable[] = {
    D3DFMT_A8R8G8B8, D3DFMT_X8R8G8B8, D3DFMT_A8L8, D3DFMT_A8B8G8R8, D3DFMT_A8B8G8R8,
    D3DFMT_L8,       D3DFMT_A8L8,     D3DFMT_DXT1, D3DFMT_DXT5,     D3DFMT_A4R4G4B4,
};
