/*
 * Tests what Direct3D reports about the adapter. The AdapterCaps tests pass PLXGetCaps a display
 * made by hand, so their numbers follow from the fields set here and from the preferences. The
 * Adapter fixture starts SDL and then the displays before it creates the Direct3D object, and its
 * tests ask that object about modes and formats. As the modes depend on the machine, their sizes
 * are just checked to be positive.
 */
#include <gtest/gtest.h>

#include "direct3d/device/Direct3D.h"
#include "platform/app/Displays.h"
#include "platform/app/Sdl.h"
#include "platform/opengl/DisplayDevices.h"
#include "support/Preferences.h"

namespace {

PLXDisplay_t MakeDisplay() {
    // All other fields are zero, so a capability that is not set here counts as missing.
    PLXDisplay_t display = {};
    display.glCaps.hasGLSL = display.glCaps.hasNonPowerOfTwo = true;
    display.glCaps.maxTextureSize = 4096;
    display.glCaps.maxVertexUniformComponents = 3072;
    display.glCaps.maxAnisotropy = 8.5F;
    return display;
}

} // namespace

TEST(AdapterCaps, TellWhatTheDisplayCan) {
    PLXDisplay_t display = MakeDisplay();
    const D3DCAPS9 plain = PLXGetCaps(1, display);
    EXPECT_EQ(plain.AdapterOrdinal, 1u);
    EXPECT_EQ(plain.DevCaps, 0x19A600u);
    EXPECT_EQ(plain.PrimitiveMiscCaps, 0x8F2u);
    EXPECT_EQ(plain.MaxTextureWidth, 4096u);
    EXPECT_EQ(plain.MaxTextureAspectRatio, 2048u);
    // The display's 8.5 is cut to a whole number.
    EXPECT_EQ(plain.MaxAnisotropy, 8u);
    EXPECT_EQ(plain.VertexShaderVersion, D3DVS_VERSION(3, 0));
    EXPECT_EQ(plain.PixelShaderVersion, D3DPS_VERSION(3, 0));
    // A constant register has four components, so 3072 / 4 = 768.
    EXPECT_EQ(plain.MaxVertexShaderConst, 768u);

    display.glCaps.hasAnisotropic = display.glCaps.hasMirrorClamp = display.glCaps.hasBlendFuncSeparate =
        true;
    display.glCaps.hasStencilTwoSide = display.glCaps.hasCoreLODBias = true;
    display.glCaps.hasNonPowerOfTwo = false;
    display.glCaps.maxVertexUniformComponents = 16384;
    const D3DCAPS9 rich = PLXGetCaps(0, display);
    // This is 0x20000 more than for the plain display, which is Direct3D's bit for separate alpha
    // blending.
    EXPECT_EQ(rich.PrimitiveMiscCaps, 0x208F2u);
    EXPECT_EQ(rich.RasterCaps, 0x7022080u);
    EXPECT_EQ(rich.TextureCaps, 0x1EC07u);
    EXPECT_EQ(rich.TextureFilterCaps, 0x3030700u);
    EXPECT_EQ(rich.TextureAddressCaps, 0x1Fu);
    EXPECT_EQ(rich.StencilCaps, 0x1FFu);
    // 16384 / 4 would be 4096, but the number of constants stops at 1024.
    EXPECT_EQ(rich.MaxVertexShaderConst, 1024u);
}

TEST(AdapterCaps, ShadersCanBeForcedOff) {
    // The preferences must be written before PLXGetCaps is called.
    WritePreferences(R"({"PLXForceVSOff": true, "PLXPSMajor": 2})");

    const D3DCAPS9 caps = PLXGetCaps(0, MakeDisplay());
    // This is version 0.0, and the constants drop to 0 with it although the display has 3072
    // components. The pixel shader version is merely lowered from 3.0 to 2.0.
    EXPECT_EQ(caps.VertexShaderVersion, 0xFFFE0000);
    EXPECT_EQ(caps.MaxVertexShaderConst, 0u);
    EXPECT_EQ(caps.PixelShaderVersion, D3DPS_VERSION(2, 0));
}

class Adapter : public testing::Test {
protected:
    Adapter() {
        PLX::SDL::Init();
        PLX::PLX_Display::Init();
        m_direct3D = Direct3DCreate9(D3D_SDK_VERSION);
    }
    // Release returns the number of references left, so a test that leaves one behind fails here.
    ~Adapter() override { EXPECT_EQ(m_direct3D->Release(), 0u); }

    IDirect3D9* m_direct3D;
};

TEST_F(Adapter, ListsItsModes) {
    EXPECT_EQ(Direct3DCreate9(31), nullptr);
    const UINT count = m_direct3D->GetAdapterModeCount(0, D3DFMT_X8R8G8B8);
    ASSERT_GE(count, 1u);
    EXPECT_EQ(m_direct3D->GetAdapterModeCount(0, D3DFMT_A8R8G8B8), count);
    EXPECT_EQ(m_direct3D->GetAdapterModeCount(0, D3DFMT_A2R10G10B10), 0u);
    // The method returns a plain UINT, so the refusal of adapter 1 arrives as the number of
    // D3DERR_INVALIDCALL. A caller must not take it for a count.
    EXPECT_EQ(m_direct3D->GetAdapterModeCount(1, D3DFMT_X8R8G8B8), 0x8876086C);

    D3DDISPLAYMODE mode;
    // Indexes run from 0 to count - 1. The ASSERT_GE above matters for the next call, as count - 1
    // would wrap round to a huge index if there were no modes.
    EXPECT_EQ(m_direct3D->EnumAdapterModes(0, D3DFMT_X8R8G8B8, count, &mode), D3DERR_INVALIDCALL);
    ASSERT_EQ(m_direct3D->EnumAdapterModes(0, D3DFMT_X8R8G8B8, count - 1, &mode), S_OK);
    EXPECT_GT(mode.Width, 0u);
    EXPECT_GT(mode.Height, 0u);
    EXPECT_EQ(mode.Format, D3DFMT_X8R8G8B8);

    D3DADAPTER_IDENTIFIER9 identifier;
    ASSERT_EQ(m_direct3D->GetAdapterIdentifier(0, 0, &identifier), S_OK);
    EXPECT_STREQ(identifier.DeviceName, "\\\\.\\DISPLAY0");
    EXPECT_STREQ(identifier.Driver, identifier.Description);
}

TEST_F(Adapter, JudgesFormats) {
    const auto surface = [&](DWORD usage, D3DFORMAT format) {
        return m_direct3D->CheckDeviceFormat(0, D3DDEVTYPE_HAL, D3DFMT_X8R8G8B8, usage, D3DRTYPE_SURFACE,
                                             format);
    };
    EXPECT_EQ(surface(D3DUSAGE_RENDERTARGET, D3DFMT_A16B16G16R16F), S_OK);
    EXPECT_EQ(surface(D3DUSAGE_RENDERTARGET | D3DUSAGE_QUERY_FILTER, D3DFMT_R5G6B5), S_OK);
    EXPECT_EQ(surface(D3DUSAGE_RENDERTARGET, D3DFMT_R8G8B8), D3DERR_NOTAVAILABLE);
    // Without a usage a surface is refused even in the format of the screen.
    EXPECT_EQ(surface(0, D3DFMT_X8R8G8B8), D3DERR_NOTAVAILABLE);
    EXPECT_EQ(surface(D3DUSAGE_DEPTHSTENCIL, D3DFMT_D24S8), S_OK);
    EXPECT_EQ(surface(D3DUSAGE_DEPTHSTENCIL, D3DFMT_D24X4S4), D3DERR_NOTAVAILABLE);
    EXPECT_EQ(surface(D3DUSAGE_DEPTHSTENCIL, static_cast<D3DFORMAT>(MAKEFOURCC('D', 'F', '2', '4'))),
              D3DERR_NOTAVAILABLE);

    const auto texture = [&](DWORD usage, D3DFORMAT format, D3DFORMAT screen = D3DFMT_X8R8G8B8) {
        return m_direct3D->CheckDeviceFormat(0, D3DDEVTYPE_HAL, screen, usage, D3DRTYPE_TEXTURE, format);
    };
    EXPECT_EQ(texture(0, D3DFMT_DXT5), S_OK);
    EXPECT_EQ(texture(D3DUSAGE_QUERY_FILTER, D3DFMT_A8L8), S_OK);
    EXPECT_EQ(texture(0, D3DFMT_P8), D3DERR_NOTAVAILABLE);
    // The screen's format counts too: DXT5 is accepted with X8R8G8B8 but not with R5G6B5.
    EXPECT_EQ(texture(0, D3DFMT_DXT5, D3DFMT_R5G6B5), D3DERR_NOTAVAILABLE);
    EXPECT_EQ(texture(D3DUSAGE_RENDERTARGET, D3DFMT_A4R4G4B4), S_OK);
    EXPECT_EQ(texture(D3DUSAGE_RENDERTARGET, D3DFMT_DXT5), D3DERR_NOTAVAILABLE);
    EXPECT_EQ(texture(D3DUSAGE_DEPTHSTENCIL, D3DFMT_D24X8), S_OK);

    const auto match = [&](D3DFORMAT target, D3DFORMAT depth) {
        return m_direct3D->CheckDepthStencilMatch(0, D3DDEVTYPE_HAL, D3DFMT_X8R8G8B8, target, depth);
    };
    // Color and depth must have equally many bits: 32 and 32 for D24S8, 16 and 16 for D15S1, but
    // not 32 and 16. A4R4G4B4 has 16 bits like D16 and still gets D3DERR_INVALIDCALL, a different
    // answer from that for a mere mismatch.
    EXPECT_EQ(match(D3DFMT_A8R8G8B8, D3DFMT_D24S8), S_OK);
    EXPECT_EQ(match(D3DFMT_A8R8G8B8, D3DFMT_D16), D3DERR_NOTAVAILABLE);
    EXPECT_EQ(match(D3DFMT_R5G6B5, D3DFMT_D15S1), S_OK);
    EXPECT_EQ(match(D3DFMT_A4R4G4B4, D3DFMT_D16), D3DERR_INVALIDCALL);

    // OpenGL ES has no samples for framebuffers.
    const auto samples = [&](D3DFORMAT format, D3DMULTISAMPLE_TYPE type) {
        return m_direct3D->CheckDeviceMultiSampleType(0, D3DDEVTYPE_HAL, format, TRUE, type, nullptr);
    };
    // Asking for no multisampling succeeds even with a compressed format.
    EXPECT_EQ(samples(D3DFMT_DXT1, D3DMULTISAMPLE_NONE), S_OK);
    EXPECT_EQ(samples(D3DFMT_X8R8G8B8, D3DMULTISAMPLE_4_SAMPLES), D3DERR_NOTAVAILABLE);
}
