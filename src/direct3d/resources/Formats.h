#pragma once

// Tables from Direct3D to OpenGL, and the defaults of Direct3D's states. Everything here is a pure function.

#include <vector>

#include "direct3d/d3dx9.h"
#include "platform/opengl/OpenGLConstants.h"
#include "platform/opengl/OpenGLTypes.h"

// Formats that are known by four characters only.
inline constexpr D3DFORMAT FormatPVR0 = static_cast<D3DFORMAT>(MAKEFOURCC('P', 'V', 'R', '0'));
inline constexpr D3DFORMAT FormatPVR1 = static_cast<D3DFORMAT>(MAKEFOURCC('P', 'V', 'R', '1'));
inline constexpr D3DFORMAT FormatPVR2 = static_cast<D3DFORMAT>(MAKEFOURCC('P', 'V', 'R', '2'));
inline constexpr D3DFORMAT FormatPVR3 = static_cast<D3DFORMAT>(MAKEFOURCC('P', 'V', 'R', '3'));
inline constexpr D3DFORMAT FormatDF16 = static_cast<D3DFORMAT>(MAKEFOURCC('D', 'F', '1', '6'));
inline constexpr D3DFORMAT FormatDF24 = static_cast<D3DFORMAT>(MAKEFOURCC('D', 'F', '2', '4'));
inline constexpr D3DFORMAT FormatINTZ = static_cast<D3DFORMAT>(MAKEFOURCC('I', 'N', 'T', 'Z'));
inline constexpr D3DFORMAT FormatRAWZ = static_cast<D3DFORMAT>(MAKEFOURCC('R', 'A', 'W', 'Z'));

// One register of shader constants.
struct D3D_SHADER_VECTOR {
    float x;
    float y;
    float z;
    float w;
};
struct D3D_SHADER_VECTOR_INT {
    int32_t x;
    int32_t y;
    int32_t z;
    int32_t w;
};
static_assert(sizeof(D3D_SHADER_VECTOR) == 16 && sizeof(D3D_SHADER_VECTOR_INT) == 16);

namespace D3DUtils {

// Sizes of the arrays that hold one value for each number of a state.
inline constexpr int RenderStateCount = D3DRS_BLENDOPALPHA + 1;
inline constexpr int StageStateCount = D3DTSS_CONSTANT + 1;
inline constexpr int SamplerStateCount = D3DSAMP_DMAPOFFSET + 1;

// DXT1 to DXT5 and PVR0 to PVR3.
bool IsCompressed(D3DFORMAT format);

// 0 for compressed and unknown formats.
unsigned GetD3DFORMATBytesPerPixel(D3DFORMAT format);

// The bytes of an image, 0 for formats that can't be stored. With height and depth 1: the bytes of a row, or
// of a row of blocks.
unsigned GetD3DFORMATSize(D3DFORMAT format, unsigned width, unsigned height, unsigned depth);

// What OpenGL calls the format; modern is for versions above 2. False when it has no counterpart. Some depth
// formats give true and leave the outputs as they were. OpenGL ES takes some of these only after a
// conversion.
bool GetGLFormatFromD3DFORMAT(D3DFORMAT format, GLenum* internalFormat, GLenum* pixelFormat, GLenum* type,
                              bool modern);

// False, with both widths 0, for formats without depth.
bool GetDepthFormatBits(D3DFORMAT format, int* depthBits, int* stencilBits);

// Which channels a sample is rebuilt from: an index into the table of the textures, 0 for none.
int GetTexSwizzleForD3DFORMAT(D3DFORMAT format);

// Each fills an array that is indexed by the state's number. Numbers without a state are left alone.
void GetDefaultD3DRenderState(DWORD* states);
void GetDefaultD3DStageState(int stage, DWORD* states);
void GetDefaultDX9SamplerState(DWORD* states);

GLenum D3DToGL_StencilOp(DWORD operation);
// For D3DCMP_NEVER to D3DCMP_ALWAYS, which OpenGL has in the same order.
constexpr GLenum D3DToGL_Comparison(DWORD comparison) {
    return comparison + (GL_NEVER - D3DCMP_NEVER);
}
// Sets the flag for the anisotropic filter and leaves it for the others.
GLenum D3DToGL_TexFilter(DWORD filter, bool* anisotropic);
GLenum D3DToGL_TexWrap(DWORD address, bool mirroredRepeat, bool mirrorOnce);

// Each channel from 0 to 1.
constexpr D3DCOLORVALUE ToColorValue(D3DCOLOR color) {
    const auto channel = [color](int shift) { return static_cast<float>(color >> shift & 0xFF) / 255; };
    return {channel(16), channel(8), channel(0), channel(24)};
}

// With the end marker.
std::vector<D3DVERTEXELEMENT9> ConvertFVFToDeclaration(DWORD fvf);

// Denormals and infinities aren't handled.
float HalfToFloat(uint16_t half);

// Copies registers and tells whether any bit changed.
bool CopyVectorsAndCheckForDiff(D3D_SHADER_VECTOR* destination, const D3D_SHADER_VECTOR* source, int count);
bool CopyVectorsAndCheckForDiff(D3D_SHADER_VECTOR_INT* destination, const D3D_SHADER_VECTOR_INT* source,
                                int count);

const char* D3DXREGISTER_SETtoString(D3DXREGISTER_SET set);
const char* D3DXPARAMETER_CLASStoString(D3DXPARAMETER_CLASS parameterClass);
const char* D3DXPARAMETER_TYPEtoString(D3DXPARAMETER_TYPE type);

} // namespace D3DUtils
