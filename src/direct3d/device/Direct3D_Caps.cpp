// The capabilities that a display's adapter reports.

#include <algorithm>

#include "direct3d/device/Direct3D.h"
#include "direct3d/device/Options.h"
#include "platform/app/Preferences.h"
#include "platform/opengl/DisplayDevices.h"

namespace {

constexpr DWORD DeviceCaps = D3DDEVCAPS_TEXTUREVIDEOMEMORY | D3DDEVCAPS_DRAWPRIMTLVERTEX |
                             D3DDEVCAPS_DRAWPRIMITIVES2 | D3DDEVCAPS_DRAWPRIMITIVES2EX |
                             D3DDEVCAPS_HWTRANSFORMANDLIGHT | D3DDEVCAPS_HWRASTERIZATION;
constexpr DWORD PrimitiveCaps = D3DPMISCCAPS_MASKZ | D3DPMISCCAPS_CULLNONE | D3DPMISCCAPS_CULLCW |
                                D3DPMISCCAPS_CULLCCW | D3DPMISCCAPS_COLORWRITEENABLE | D3DPMISCCAPS_BLENDOP;
// Anisotropy and the bias of mipmap levels are missing here because they depend on the driver.
// PLXGetCaps adds them.
constexpr DWORD RasterCaps = D3DPRASTERCAPS_FOGVERTEX | D3DPRASTERCAPS_SCISSORTEST |
                             D3DPRASTERCAPS_SLOPESCALEDEPTHBIAS | D3DPRASTERCAPS_DEPTHBIAS;
constexpr DWORD ShadeCaps =
    D3DPSHADECAPS_COLORGOURAUDRGB | D3DPSHADECAPS_SPECULARGOURAUDRGB | D3DPSHADECAPS_ALPHAGOURAUDBLEND;
constexpr DWORD TextureCaps = D3DPTEXTURECAPS_PERSPECTIVE | D3DPTEXTURECAPS_ALPHA |
                              D3DPTEXTURECAPS_PROJECTED | D3DPTEXTURECAPS_CUBEMAP |
                              D3DPTEXTURECAPS_VOLUMEMAP | D3DPTEXTURECAPS_MIPMAP |
                              D3DPTEXTURECAPS_MIPVOLUMEMAP | D3DPTEXTURECAPS_MIPCUBEMAP;
constexpr DWORD FilterCaps = D3DPTFILTERCAPS_MINFPOINT | D3DPTFILTERCAPS_MINFLINEAR |
                             D3DPTFILTERCAPS_MIPFPOINT | D3DPTFILTERCAPS_MIPFLINEAR |
                             D3DPTFILTERCAPS_MAGFPOINT | D3DPTFILTERCAPS_MAGFLINEAR;
constexpr DWORD AddressCaps = D3DPTADDRESSCAPS_WRAP | D3DPTADDRESSCAPS_MIRROR | D3DPTADDRESSCAPS_CLAMP |
                              D3DPTADDRESSCAPS_BORDER | D3DPTADDRESSCAPS_INDEPENDENTUV;
constexpr DWORD BlendCaps = D3DPBLENDCAPS_BOTHSRCALPHA - 1; // Every factor up to SRCALPHASAT.
constexpr DWORD CompareCaps = 0xFF;                         // Every function.
// The two-sided flag is 0x100, so subtracting 1 sets the eight bits below it. PLXGetCaps adds the
// flag itself where the driver can do it.
constexpr DWORD StencilCaps = D3DSTENCILCAPS_TWOSIDED - 1;  // Every operation.
// The subtraction gives all operations below BLENDTEXTUREALPHAPM except ADDSMOOTH: 0x4000 - 1 -
// 0x400 = 0x3BFF. The three flags that follow bring it to 0x180BBFF.
constexpr DWORD TextureOpCaps = (D3DTEXOPCAPS_BLENDTEXTUREALPHAPM - 1 - D3DTEXOPCAPS_ADDSMOOTH) |
                                D3DTEXOPCAPS_BLENDCURRENTALPHA | D3DTEXOPCAPS_DOTPRODUCT3 |
                                D3DTEXOPCAPS_MULTIPLYADD;
constexpr DWORD VertexCaps = D3DVTXPCAPS_TEXGEN | D3DVTXPCAPS_DIRECTIONALLIGHTS |
                             D3DVTXPCAPS_POSITIONALLIGHTS | D3DVTXPCAPS_LOCALVIEWER;
// The packed types UDEC3 and DEC3N, bits 0x40 and 0x80, are left out, which makes the mask 0x33F
// and not 0x3FF.
constexpr DWORD DeclarationCaps = D3DDTCAPS_UBYTE4 | D3DDTCAPS_UBYTE4N | D3DDTCAPS_SHORT2N |
                                  D3DDTCAPS_SHORT4N | D3DDTCAPS_USHORT2N | D3DDTCAPS_USHORT4N |
                                  D3DDTCAPS_FLOAT16_2 | D3DDTCAPS_FLOAT16_4;
constexpr DWORD PixelShader20Caps = D3DPS20CAPS_ARBITRARYSWIZZLE | D3DPS20CAPS_GRADIENTINSTRUCTIONS |
                                    D3DPS20CAPS_PREDICATION | D3DPS20CAPS_NODEPENDENTREADLIMIT |
                                    D3DPS20CAPS_NOTEXINSTRUCTIONLIMIT;
// This equals ShaderConstants::FloatCount, so programs aren't told of more registers than the
// device stores.
constexpr DWORD MaximumFloatConstants = 1024;

// Programs compare these masks as numbers.
static_assert(DeviceCaps == 0x9A600 && PrimitiveCaps == 0x8F2 && RasterCaps == 0x7000080 &&
              ShadeCaps == 0x4208);
static_assert(TextureCaps == 0x1EC05 && FilterCaps == 0x3030300 && BlendCaps == 0x7FF &&
              TextureOpCaps == 0x180BBFF);
static_assert(VertexCaps == 0x39 && DeclarationCaps == 0x33F && AddressCaps == 0x1F && StencilCaps == 0xFF);

// The major version goes into the second byte and the minor into the lowest. With the defaults 3
// and 0 the result is 0x300, and a minor version above 255 would spill into the major one.
DWORD PreferredVersion(const char* major, const char* minor) {
    return static_cast<DWORD>(PLX::PLX_GetPrefInt(major, 3) << 8 | PLX::PLX_GetPrefInt(minor, 0));
}

// PLXGetCaps must set DevCaps before it calls this, because a flag is added to them here.
void SetShaderCaps(D3DCAPS9& caps, const GLCaps& gl) {
    // GLSL needs both the driver and the option. Without it, shaders depend on the driver's ARB
    // programs.
    const bool glsl = gl.hasGLSL && PLXGetGenerateGLSL();

    // Version 0.0 means no vertex shaders, yet the upper half still marks the kind: 0xFFFE0000.
    // Adding version 3.0 gives 0xFFFE0300.
    caps.VertexShaderVersion = D3DVS_VERSION(0, 0);
    if (!PLX::PLX_GetPrefBool("PLXForceVSOff", false) && (glsl || gl.hasARBVertexProgram)) {
        caps.VertexShaderVersion |= PreferredVersion("PLXVSMajor", "PLXVSMinor");
        // The driver counts single floats, and a register takes four of them: 1024 components make
        // 256 registers, and anything from 4096 up is held at 1024. The ARB path reports the
        // maximum without asking the driver.
        caps.MaxVertexShaderConst =
            glsl ? std::min<DWORD>(gl.maxVertexUniformComponents / 4, MaximumFloatConstants)
                 : MaximumFloatConstants;
    }
    caps.PixelShaderVersion = D3DPS_VERSION(0, 0);
    if (!PLX::PLX_GetPrefBool("PLXForcePSOff", false) && (glsl || gl.hasARBFragmentProgram))
        caps.PixelShaderVersion |= PreferredVersion("PLXPSMajor", "PLXPSMinor");
    // The finished version is tested, not the conditions above, so a preferred major version of 0
    // also counts as having no pixel shaders.
    const bool hasPixelShaders = D3DSHADER_VERSION_MAJOR(caps.PixelShaderVersion) != 0;
    caps.PixelShader1xMaxValue = hasPixelShaders ? 8.0F : 0.0F;
    if (hasPixelShaders)
        caps.DevCaps |= D3DDEVCAPS_PUREDEVICE;

    // These are the values without GLSL: no optional features, no flow control and 32 temporary
    // registers. The 512 is the number of instruction slots.
    caps.VS20Caps = {0, 0, 32, 0};
    caps.PS20Caps = {0, 0, 32, 0, 512};
    // This depends on GLSL alone, so the larger limits are reported even if a preference has
    // switched a kind of shader off.
    if (glsl) {
        caps.VS20Caps = {D3DVS20CAPS_PREDICATION, 24, 32, 4};
        caps.PS20Caps = {PixelShader20Caps, 24, 32, 4, 512};
        caps.MaxVShaderInstructionsExecuted = caps.MaxPShaderInstructionsExecuted = 0xFFFF;
        caps.MaxVertexShader30InstructionSlots = caps.MaxPixelShader30InstructionSlots = 4096;
    }
}

} // namespace

D3DCAPS9 PLXGetCaps(UINT adapter, const PLXDisplay_t& display) {
    const GLCaps& gl = display.glCaps;
    // Turns something the driver can do into its flag, or into 0, which changes nothing when
    // combined with a mask.
    const auto when = [](bool condition, DWORD flag) { return condition ? flag : 0; };

    // Everything starts at zero, so a field that isn't set below reports that the feature is
    // missing.
    D3DCAPS9 caps = {};
    caps.DeviceType = D3DDEVTYPE_HAL;
    caps.AdapterOrdinal = adapter;
    caps.Caps2 = D3DCAPS2_DYNAMICTEXTURES | D3DCAPS2_FULLSCREENGAMMA;
    caps.Caps3 = D3DCAPS3_ALPHA_FULLSCREEN_FLIP_OR_DISCARD;
    caps.PresentationIntervals = D3DPRESENT_INTERVAL_ONE;
    caps.CursorCaps = D3DCURSORCAPS_COLOR;
    caps.DevCaps = DeviceCaps;
    caps.DevCaps2 = D3DDEVCAPS2_STREAMOFFSET | D3DDEVCAPS2_VERTEXELEMENTSCANSHARESTREAMOFFSET;

    caps.PrimitiveMiscCaps = PrimitiveCaps | when(gl.hasBlendFuncSeparate, D3DPMISCCAPS_SEPARATEALPHABLEND);
    // The bias may come from an extension or from the core of OpenGL, and either is enough.
    caps.RasterCaps = RasterCaps |
                      when(gl.hasTextureLODBias || gl.hasCoreLODBias, D3DPRASTERCAPS_MIPMAPLODBIAS) |
                      when(gl.hasAnisotropic, D3DPRASTERCAPS_ANISOTROPY);
    caps.ZCmpCaps = caps.AlphaCmpCaps = CompareCaps;
    caps.SrcBlendCaps = caps.DestBlendCaps = BlendCaps;
    // Any one of the three ways to set the two faces apart will do.
    caps.StencilCaps =
        StencilCaps | when(gl.hasSeparateStencil || gl.hasStencilTwoSide || gl.hasATISeparateStencil,
                           D3DSTENCILCAPS_TWOSIDED);
    caps.ShadeCaps = ShadeCaps;

    // POW2 is a restriction and not an ability, hence the negation: it is set when the driver
    // lacks textures of other sizes.
    caps.TextureCaps = TextureCaps | when(!gl.hasNonPowerOfTwo, D3DPTEXTURECAPS_POW2);
    caps.TextureFilterCaps = caps.CubeTextureFilterCaps =
        FilterCaps | when(gl.hasAnisotropic, D3DPTFILTERCAPS_MINFANISOTROPIC);
    // Mirror-once addressing isn't among them: drivers that name its extension may still refuse it.
    caps.TextureAddressCaps = caps.VolumeTextureAddressCaps = AddressCaps;
    caps.MaxTextureWidth = caps.MaxTextureHeight = gl.maxTextureSize;
    caps.MaxVolumeExtent = gl.maxVolumeExtent;
    // Both limits derive from the largest texture: 4096 gives a repeat of 8192 and an aspect ratio
    // of 2048.
    caps.MaxTextureRepeat = gl.maxTextureSize * 2;
    caps.MaxTextureAspectRatio = gl.maxTextureSize / 2;
    caps.MaxAnisotropy = static_cast<DWORD>(gl.maxAnisotropy);
    caps.TextureOpCaps = TextureOpCaps;
    caps.MaxTextureBlendStages = caps.MaxSimultaneousTextures = 8;

    caps.MaxVertexW = caps.MaxPointSize = 1;
    // The low bits of this field hold the number of texture coordinate sets, here two.
    caps.FVFCaps = 2;
    caps.VertexProcessingCaps = VertexCaps;
    // The same number as Lights::SlotCount. Reporting more would promise lights that
    // Lights::Enable can't place.
    caps.MaxActiveLights = 8;
    caps.MaxPrimitiveCount = 0x8000;
    // This is the highest index that fits into 16 bits, which tells programs not to use 32-bit
    // indices.
    caps.MaxVertexIndex = 0xFFFF;
    caps.MaxStreams = 16;
    caps.MaxStreamStride = 255;
    caps.DeclTypes = DeclarationCaps;
    caps.NumSimultaneousRTs = 1;
    // This comes last because it adds to DevCaps, and an assignment after it would lose the flag.
    SetShaderCaps(caps, gl);
    return caps;
}
