// Which formats and kinds of device the adapters offer.

#include <algorithm>

#include "direct3d/device/Direct3D.h"
#include "direct3d/resources/Formats.h"
#include "platform/opengl/DisplayDevices.h"

namespace {

// The adapter isn't checked here, so callers must have done that.
const GLCaps& CapsOf(UINT adapter) {
    return CPLXDisplayDeviceList::Instance().GetDisplay(adapter).glCaps;
}

bool IsOneOf(D3DFORMAT format, std::initializer_list<D3DFORMAT> formats) {
    return std::ranges::find(formats, format) != formats.end();
}

bool IsColorOf32Bits(D3DFORMAT format) {
    return IsOneOf(format, {D3DFMT_A8R8G8B8, D3DFMT_X8R8G8B8});
}

bool IsColorOf16Bits(D3DFORMAT format) {
    return IsOneOf(format, {D3DFMT_R5G6B5, D3DFMT_X1R5G5B5, D3DFMT_A1R5G5B5});
}

// A4R4G4B4 can be rendered to, but it isn't in IsColorOf16Bits. The checks for multisampling and
// for matching depth formats therefore refuse it.
bool IsRenderTargetFormat(D3DFORMAT format) {
    return IsColorOf32Bits(format) || IsColorOf16Bits(format) || format == D3DFMT_A4R4G4B4;
}

HRESULT Available(bool available) {
    return available ? S_OK : D3DERR_NOTAVAILABLE;
}

} // namespace

// The formats and the windowed flag play no part: only the reference device is turned down.
HRESULT IDirect3D_Mac::CheckDeviceType(UINT adapter, D3DDEVTYPE type, D3DFORMAT, D3DFORMAT, BOOL) {
    if (adapter >= GetAdapterCount())
        return D3DERR_INVALIDCALL;
    return Available(type != D3DDEVTYPE_REF);
}

HRESULT IDirect3D_Mac::CheckDepthFormat(UINT adapter, D3DFORMAT format) {
    // These are offered without asking the driver, while the formats below depend on the display's
    // record.
    if (IsOneOf(format, {D3DFMT_D32, D3DFMT_D15S1, D3DFMT_D24S8, D3DFMT_D24X8, D3DFMT_D16}))
        return S_OK;
    if (format == D3DFMT_D24FS8)
        return Available(CapsOf(adapter).hasDepthBufferFloat);
    if (format == FormatDF16 || format == FormatDF24)
        return Available(CPLXDisplayDeviceList::Instance().GetDisplay(adapter).isATI);
    return D3DERR_NOTAVAILABLE;
}

HRESULT IDirect3D_Mac::CheckDeviceFormat(UINT adapter, D3DDEVTYPE, D3DFORMAT adapterFormat, DWORD usage,
                                         D3DRESOURCETYPE resourceType, D3DFORMAT checkFormat) {
    if (adapter >= GetAdapterCount())
        return D3DERR_INVALIDCALL;
    // The usage is compared as a whole below, so the query flags must go first. Otherwise a render
    // target asked for together with D3DUSAGE_QUERY_FILTER wouldn't equal D3DUSAGE_RENDERTARGET.
    usage &= ~(D3DUSAGE_QUERY_FILTER | D3DUSAGE_QUERY_POSTPIXELSHADER_BLENDING);

    // Surfaces are answered without looking at the adapter's format. They must be depth buffers or
    // render targets, and only here do the two floating-point formats count as targets.
    if (resourceType == D3DRTYPE_SURFACE) {
        if (usage == D3DUSAGE_DEPTHSTENCIL)
            return CheckDepthFormat(adapter, checkFormat);
        return Available(usage == D3DUSAGE_RENDERTARGET &&
                         (IsRenderTargetFormat(checkFormat) ||
                          IsOneOf(checkFormat, {D3DFMT_A16B16G16R16F, D3DFMT_A32B32G32R32F})));
    }

    // Textures and other resources need one of these adapter formats, and a format that has a
    // counterpart in OpenGL.
    if (!IsOneOf(adapterFormat, {D3DFMT_A8R8G8B8, D3DFMT_X8R8G8B8, D3DFMT_A1R5G5B5}) ||
        !D3DUtils::GetGLFormatFromD3DFORMAT(checkFormat, nullptr, nullptr, nullptr, CapsOf(adapter).isGL3))
        return D3DERR_NOTAVAILABLE;
    if (usage == D3DUSAGE_DEPTHSTENCIL)
        return CheckDepthFormat(adapter, checkFormat);
    // For usages other than a render target, such as 0, the counterpart found above is enough.
    return Available(usage != D3DUSAGE_RENDERTARGET || IsRenderTargetFormat(checkFormat));
}

HRESULT IDirect3D_Mac::CheckDeviceMultiSampleType(UINT adapter, D3DDEVTYPE type, D3DFORMAT surfaceFormat,
                                                  BOOL, D3DMULTISAMPLE_TYPE multiSample,
                                                  DWORD* qualityLevels) {
    if (adapter >= GetAdapterCount())
        return D3DERR_INVALIDCALL;
    if (type != D3DDEVTYPE_HAL)
        return D3DERR_NOTAVAILABLE;
    // No multisampling works with each format, so this comes before the format and the driver are
    // looked at.
    if (multiSample == D3DMULTISAMPLE_NONE)
        return S_OK;
    if ((!IsColorOf32Bits(surfaceFormat) && !IsColorOf16Bits(surfaceFormat) &&
         surfaceFormat != D3DFMT_D24S8) ||
        !CapsOf(adapter).hasFramebufferMultisample)
        return D3DERR_NOTAVAILABLE;

    const DWORD maximum = CPLXDisplayDeviceList::Instance().GetDisplay(adapter).maxMultisampleSamples;
    if (qualityLevels) {
        const bool anyLevel = maximum && multiSample == D3DMULTISAMPLE_NONMASKABLE;
        *qualityLevels = !maximum ? 0 : anyLevel ? 3 : 1;
        // NONMASKABLE has the value 1 and would fail the range check below, so it is accepted
        // here.
        if (anyLevel)
            return S_OK;
    }
    // The value of each type is its number of samples. With a maximum of 4,
    // D3DMULTISAMPLE_4_SAMPLES passes and D3DMULTISAMPLE_8_SAMPLES doesn't.
    return Available(multiSample >= D3DMULTISAMPLE_2_SAMPLES && multiSample <= D3DMULTISAMPLE_16_SAMPLES &&
                     multiSample <= maximum);
}

HRESULT IDirect3D_Mac::CheckDepthStencilMatch(UINT adapter, D3DDEVTYPE type, D3DFORMAT,
                                              D3DFORMAT renderTargetFormat, D3DFORMAT depthStencilFormat) {
    if (type != D3DDEVTYPE_HAL || adapter >= GetAdapterCount())
        return D3DERR_INVALIDCALL;
    // Color and depth must have the same size: X8R8G8B8 goes with D24S8 but not with D16, and
    // R5G6B5 the other way round.
    if (IsColorOf32Bits(renderTargetFormat)) {
        return Available(IsOneOf(depthStencilFormat, {D3DFMT_D32, D3DFMT_D24S8, D3DFMT_D24X8}) ||
                         (depthStencilFormat == D3DFMT_D24FS8 && CapsOf(adapter).hasDepthBufferFloat));
    }
    if (IsColorOf16Bits(renderTargetFormat))
        return Available(IsOneOf(depthStencilFormat, {D3DFMT_D15S1, D3DFMT_D16}));
    // Other target formats make the call itself invalid, rather than the pair unavailable.
    return D3DERR_INVALIDCALL;
}
