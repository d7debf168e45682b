/*
 * Brings a Direct3D 9 device to life on top of an OpenGL context, resets it, answers queries about
 * it and takes it apart. PLXCreate has to follow the constructor before anything else works: it
 * completes the parameters, sets up the window, makes the context, then the buffers, and only then
 * sends the first state and clears. Reset goes through the window and buffer steps again on the
 * same context. The thread through all of it is m_present, the completed parameters, and the
 * device's reference count, which is corrected whenever the device makes or releases an object of
 * its own.
 */
#include "direct3d/device/Device.h"

#include <algorithm>
#include <utility>

#include "direct3d/device/Direct3D.h"
#include "direct3d/resources/BaseTexture.h"
#include "direct3d/resources/IndexBuffer.h"
#include "direct3d/resources/Surface.h"
#include "direct3d/resources/SwapChain.h"
#include "direct3d/resources/VertexBuffer.h"
#include "direct3d/shaders/ShaderTranslation.h"
#include "direct3d/shaders/TranslatorSwitches.h"
#include "platform/app/Application.h"
#include "platform/app/Displays.h"
#include "platform/app/Preferences.h"
#include "platform/opengl/DesktopOnly.h"
#include "platform/opengl/OpenGLES.h"
#include "platform/win32/window/Window.h"

namespace {

// The windowed flag of the device that was created or reset last.
bool theRequestedWindowed = false;
int theCreatedDevices = 0;

// The back buffer is a texture with one surface.
constexpr ULONG BackBufferRegistrations = 2;

// Width and height count as one setting: if either is 0, both come from the window. A request for
// 0 by 600 in a window of 1024 by 768 gives 1024 by 768, not 1024 by 600.
void Complete(D3DPRESENT_PARAMETERS& parameters, const HWND_Mac& window) {
    if (!parameters.BackBufferWidth || !parameters.BackBufferHeight) {
        parameters.BackBufferWidth = window.logicalWidth;
        parameters.BackBufferHeight = window.logicalHeight;
    }
    if (!parameters.BackBufferFormat)
        parameters.BackBufferFormat = D3DFMT_A8R8G8B8;
    if (!parameters.BackBufferCount)
        parameters.BackBufferCount = 1;
}

// Reset passes the caller's parameters before they are completed, so a size or format of 0 counts
// as a difference from the completed m_present and leads to new buffers.
bool AskForSameBuffers(const D3DPRESENT_PARAMETERS& a, const D3DPRESENT_PARAMETERS& b) {
    return a.BackBufferWidth == b.BackBufferWidth && a.BackBufferHeight == b.BackBufferHeight &&
           a.BackBufferFormat == b.BackBufferFormat &&
           a.FullScreen_RefreshRateInHz == b.FullScreen_RefreshRateInHz &&
           a.PresentationInterval == b.PresentationInterval && a.MultiSampleType == b.MultiSampleType &&
           a.Windowed == b.Windowed;
}

// The major version is in the second lowest byte: 0xFFFF0300 gives 3 and so 224 constants. A
// version of 0, for no pixel shaders, leaves no usable constants.
UINT CountPixelConstants(DWORD pixelShaderVersion) {
    switch (D3DSHADER_VERSION_MAJOR(pixelShaderVersion)) {
    case 1:
        return 8;
    case 2:
        return 32;
    case 3:
        return 224;
    default:
        return 0;
    }
}

// Sets the workarounds that the display's driver needs, unless the player's preferences override them.
void SetTranslatorSwitches(const PLXDisplay_t& display) {
    using namespace GLSLTranslator;
    using PLX::PLX_GetPrefBool;
    const bool preventDivisionByZero = display.needsAllMathWorkarounds || display.needsDBZWorkaround;
    const bool allowSoftware = PLX_GetPrefBool("PLXAllowGLSoftwareFallback", false);

    SetPreventDivideByZero(PLX_GetPrefBool("PLXGLSLPreventDBZ", preventDivisionByZero));
    SetPreventDivideByZeroInverseSqrt(PLX_GetPrefBool("PLXGLSLPreventRSqrtDBZ", false));
    SetZeroLengthVectorWorkaround(PLX_GetPrefBool(
        "PLXGLSLZeroLengthVecFix", preventDivisionByZero || display.needsZeroLengthVecWorkaround));
    SetWorkAroundFacingBug(
        PLX_GetPrefBool("PLXGLSLFacingFix", display.needsFacingFix && !Is_SLGU_Or_Later()));
    // The display's need counts only while the software fallback is off; a stored preference
    // decides in either case.
    SetAvoidFacing(PLX_GetPrefBool("PLXGLSLAvoidFacing", display.needsAvoidFacing && !allowSoftware));
    SetAvoidFogFragCoord(PLX_GetPrefBool("PLXGLSLAvoidFogFragCoord", display.needsAvoidFacing));
    SetUseAlternateCMPImpl(PLX_GetPrefBool("PLXGLSLUseAlternateCMPImpl", false));
    // A D3DCOLOR lies in memory as blue, green, red, alpha. Without vertex arrays in that order,
    // the shader has to swap the channels itself. No preference overrides this one.
    if (!display.glCaps.hasVertexArrayBGRA)
        D3DShader_SetSwizzleD3DCOLOR(true);
}

} // namespace

// There is no OpenGL context yet, so this only fills the device's records. ApplyFirstState later
// sends those that OpenGL has to know from the start.
IDirect3DDevice_Mac::IDirect3DDevice_Mac() {
    D3DUtils::GetDefaultD3DRenderState(m_renderStates.data());
    for (int stage = 0; stage < StageCount; ++stage)
        D3DUtils::GetDefaultD3DStageState(stage, m_stageStates[stage].data());
    for (auto& states : m_samplerStates)
        D3DUtils::GetDefaultDX9SamplerState(states.data());
}

IDirect3DDevice_Mac::~IDirect3DDevice_Mac() {
    // The repainter captured this device's address in CreateBuffers and must not be called once
    // the device is gone.
    if (m_window)
        Tovan::Tovan_AppIOS::Inst().SetRepainter(nullptr);
    // PLXDisconnectFromDevice must not lead back into PLXTrackResource, because erasing the
    // current element would break this loop. The same holds for the dependents and PLXTrackData.
    for (IDirect3DResource_Mac* resource : m_resources)
        resource->PLXDisconnectFromDevice();
    for (IDirect3DDeviceDependent_PLX* object : m_dependents)
        object->PLXDisconnectFromDevice();

    ReleaseBuffers();
    for (IUnknown* object :
         std::initializer_list<IUnknown*>{m_swapChain, m_scratchVertices, m_scratchIndices}) {
        if (object)
            object->Release();
    }
    // Deleting OpenGL objects needs a living context, so the context goes last. It is null if
    // creation failed before it was made.
    if (m_context) {
        PLXUnbindFBO();
        glDeleteFramebuffers(1, &m_framebuffer);
        m_blitter.FreeResources();
        destroyGLContext();
    }
    // The translator was given the address of m_display, which dies with this object.
    GLSLTranslator::SetCurrentDisplayInfo(nullptr);
    if (m_parent)
        m_parent->Release();
}

// A failure returns at once and undoes nothing. What was made so far stays in the members, and the
// destructor's null checks cope with a half-built device.
HRESULT IDirect3DDevice_Mac::PLXCreate(IDirect3D_Mac* parent, UINT adapter, D3DDEVTYPE type, HWND focusWindow,
                                       DWORD behaviorFlags, D3DPRESENT_PARAMETERS* parameters,
                                       const PLXDisplay_t& display) {
    m_parent = parent;
    m_parent->AddRef();
    m_adapter = adapter;
    m_parent->GetAdapterIdentifier(adapter, 0, &m_identifier);
    m_creation = {adapter, type, focusWindow, behaviorFlags};
    m_display = display;
    GLSLTranslator::SetCurrentDisplayInfo(&m_display);

    m_window = parameters->hDeviceWindow ? parameters->hDeviceWindow : focusWindow;
    // The list is asked first, so that a handle that is no known window is never dereferenced.
    if (!HWND_Mac::IsListed(m_window) || !m_window->window)
        return D3DERR_INVALIDCALL;
    Complete(*parameters, *m_window);
    m_present = *parameters;
    // The first device sets the flag before ConfigureWindow compares it, so its own windowed
    // setting doesn't overwrite the stored full-screen preference. A later device that asks for
    // the other mode does change it.
    if (theCreatedDevices++ == 0)
        theRequestedWindowed = m_present.Windowed;
    ConfigureWindow();

    if (const HRESULT result = createGLContextMac(); FAILED(result))
        return result;
    if (const HRESULT result = CreateBuffers(); FAILED(result))
        return result;

    m_parent->GetDeviceCaps(adapter, D3DDEVTYPE_HAL, &m_caps);
    m_lights.maximumActive = std::min<int>(m_caps.MaxActiveLights, Lights::SlotCount);
    m_vertexConstants.usableFloats = std::min(m_caps.MaxVertexShaderConst, ShaderConstants::FloatCount);
    m_pixelConstants.usableFloats = CountPixelConstants(m_caps.PixelShaderVersion);
    if (m_display.glCaps.hasGLSL) {
        // Stays 0 if the query fails, and the device then has no attributes to use.
        GLint attributes = 0;
        glGetIntegerv(GL_MAX_VERTEX_ATTRIBS, &attributes);
        m_maxAttributes = std::clamp(attributes, 0, OpenGLState::AttributeCount);
    }
    m_unitCount = std::min(m_display.glCaps.maxTextureImageUnits, MaximumUnits);

    PLXSetIntelDeleteRBWorkaroundEnabled(m_display.isIntel);
    SetTranslatorSwitches(m_display);
    m_packedDepthStencilClearFix = PLX::PLX_GetPrefBool("PLXPackedDepthStencilClearFix", false);
    ApplyFirstState();
    return Clear(0, nullptr, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER | D3DCLEAR_STENCIL, 0, 1, 0);
}

HRESULT IDirect3DDevice_Mac::Reset(D3DPRESENT_PARAMETERS* parameters) {
    if (!parameters)
        return D3DERR_INVALIDCALL;
    // The reset before may have failed, and left the device without some of its buffers.
    const bool complete = m_backBuffer && (m_autoDepthStencil || !m_present.EnableAutoDepthStencil);
    // Has to be worked out before m_present is overwritten in the next step.
    const bool unchanged = complete && AskForSameBuffers(*parameters, m_present);
    m_present = *parameters;
    // Complete would do this too, but the format is handed back to the caller before it runs.
    if (!m_present.BackBufferFormat)
        m_present.BackBufferFormat = D3DFMT_A8R8G8B8;
    // The caller's structure comes back with size and count at 0. If it is passed to Reset again
    // as it is, the back buffer takes the window's size.
    parameters->BackBufferWidth = parameters->BackBufferHeight = parameters->BackBufferCount = 0;
    parameters->BackBufferFormat = m_present.Windowed ? D3DFMT_UNKNOWN : m_present.BackBufferFormat;
    if (unchanged)
        return S_OK;

    Complete(m_present, *m_window);
    ConfigureWindow();
    ApplySwapInterval();
    // The old buffers go before the new ones are made. If that fails, m_backBuffer or
    // m_autoDepthStencil stays null, which makes the next Reset build them again even for equal
    // parameters.
    ReleaseBuffers();
    return CreateBuffers();
}

void IDirect3DDevice_Mac::ConfigureWindow() {
    // The preference is written only when the requested mode changes. What the window gets below
    // is the preference, which can differ from the flag in the parameters.
    if (theRequestedWindowed != static_cast<bool>(m_present.Windowed))
        PLX::PLX_Display::SetFullScreenPref(!m_present.Windowed);
    theRequestedWindowed = m_present.Windowed;

    // A windowed device leaves the window as it is: 640 by 480 in a window of 1024 by 768 changes
    // only the back buffer. In full screen the logical size becomes 640 by 480.
    const bool keepSize = m_present.Windowed;
    m_window->ConfigureLogical(
        PLX::PLX_Display::GetFullScreenPref(), keepSize ? m_window->logicalWidth : m_present.BackBufferWidth,
        keepSize ? m_window->logicalHeight : m_present.BackBufferHeight, m_display.displayIndex);
}

HRESULT IDirect3DDevice_Mac::CreateBuffers() {
    const UINT width = m_present.BackBufferWidth;
    const UINT height = m_present.BackBufferHeight;
    m_backBuffer =
        PLX_CreateDeviceRenderTarget(width, height, m_present.BackBufferFormat, m_present.MultiSampleType);
    if (!m_backBuffer)
        return D3DERR_NOTAVAILABLE;
    // Making the texture and its surface took two references on the device. They are given back
    // here, or the device could never reach zero.
    PLXAdopt(BackBufferRegistrations);
    m_window->backBufferWidth = width;
    m_window->backBufferHeight = height;
    m_window->UpdateGlBackBufferSize();
    Tovan::Tovan_AppIOS::Inst().SetRepainter([this] { PLXResolveColorBuffer(); });
    ApplyRenderTarget(m_backBuffer);

    // Drops the earlier depth buffer first, so that none is bound if the parameters ask for none
    // or making one fails.
    ApplyDepthStencil(nullptr);
    if (m_present.EnableAutoDepthStencil) {
        m_autoDepthStencil = PLX_CreateDeviceDepthStencilSurface(
            width, height, m_present.AutoDepthStencilFormat, m_present.MultiSampleType);
        if (!m_autoDepthStencil)
            return D3DERR_NOTAVAILABLE;
        PLXAdopt(1);
        ApplyDepthStencil(m_autoDepthStencil);
    }
    return S_OK;
}

// A buffer that somebody else still holds lives on as an ordinary object, with its references on the device.
void IDirect3DDevice_Mac::ReleaseBuffers() {
    // The member is cleared before the release, so nothing that runs during it finds the old
    // buffer there.
    if (IDirect3DSurface_Mac* backBuffer = std::exchange(m_backBuffer, nullptr)) {
        // With 3 references the count goes to 5, and returns to 3 when texture and surface die.
        // Without this step their deaths would take references that belong to others.
        PLXDisown(BackBufferRegistrations);
        // The surface is part of a texture, so it is the texture's reference that is given up.
        backBuffer->m_container->GetInterface()->Release();
    }
    if (IDirect3DSurface_Mac* depthStencil = std::exchange(m_autoDepthStencil, nullptr)) {
        PLXDisown(1);
        depthStencil->Release();
    }
}

// Applies the states in which Direct3D's defaults differ from OpenGL's.
void IDirect3DDevice_Mac::ApplyFirstState() {
    m_gl.polygonOffsetFactor = -1;
    glPolygonOffset(m_gl.polygonOffsetFactor, m_gl.polygonOffsetUnits);
    // Direct3D starts with the depth test off when there is no automatic depth buffer. This must
    // come before the loop, which reads the recorded states.
    if (!m_present.EnableAutoDepthStencil)
        ApplyRenderState(D3DRS_ZENABLE, FALSE);
    for (const D3DRENDERSTATETYPE state : {D3DRS_ZENABLE, D3DRS_ZFUNC, D3DRS_CULLMODE, D3DRS_DITHERENABLE})
        ApplyRenderState(state, m_renderStates[state]);
    // OpenGL starts with counterclockwise front faces. The cached value is set along with the real
    // one here, since later changes rely on the cache.
    m_gl.frontFace = GL_CW;
    glFrontFace(GL_CW);
    m_gl.blendColor = 0xFFFFFFFF;
    glBlendColor(1, 1, 1, 1);
}

HRESULT IDirect3DDevice_Mac::QueryInterface(REFIID iid, void** out) {
    return GiveInterface(this, {IID_IUnknown, IID_IDirect3DDevice9}, iid, out);
}

UINT IDirect3DDevice_Mac::GetAvailableTextureMem() {
    return m_display.availableTextureMemory;
}

HRESULT IDirect3DDevice_Mac::GetDirect3D(IDirect3D9** direct3D) {
    if (!direct3D)
        return D3DERR_INVALIDCALL;
    // The caller gets a reference of its own and has to release it.
    m_parent->AddRef();
    *direct3D = m_parent;
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::GetDeviceCaps(D3DCAPS9* caps) {
    if (!caps)
        return D3DERR_INVALIDCALL;
    *caps = m_caps;
    return S_OK;
}

// Describes the back buffer rather than the screen, and ignores the swap chain number. The refresh
// rate is the requested one, so it may be 0.
HRESULT IDirect3DDevice_Mac::GetDisplayMode(UINT, D3DDISPLAYMODE* mode) {
    if (!mode)
        return D3DERR_INVALIDCALL;
    *mode = {m_present.BackBufferWidth, m_present.BackBufferHeight, m_present.FullScreen_RefreshRateInHz,
             m_present.BackBufferFormat};
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::GetCreationParameters(D3DDEVICE_CREATION_PARAMETERS* parameters) {
    if (!parameters)
        return D3DERR_INVALIDCALL;
    *parameters = m_creation;
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::GetSwapChain(UINT index, IDirect3DSwapChain9** swapChain) {
    if (index != 0 || !swapChain)
        return D3DERR_INVALIDCALL;
    // Made on first request and then kept. The device holds the reference from creation until its
    // destructor, and each caller gets another one.
    if (!m_swapChain) {
        m_swapChain = new IDirect3DSwapChain_Mac(this);
        PLXAdopt(1);
    }
    m_swapChain->AddRef();
    *swapChain = m_swapChain;
    return S_OK;
}

void IDirect3DDevice_Mac::PLXTrackResource(IDirect3DResource_Mac* resource, bool add) {
    if (add) {
        m_resources.insert(resource);
        AddRef();
    } else {
        // The order matters: Release may drop the last reference and destroy the device together
        // with this set.
        m_resources.erase(resource);
        Release();
    }
}

void IDirect3DDevice_Mac::PLXTrackData(IDirect3DDeviceDependent_PLX* object, bool add) {
    if (add) {
        m_dependents.insert(object);
        AddRef();
    } else {
        m_dependents.erase(object);
        Release();
    }
}

void IDirect3DDevice_Mac::PLXForceFinishRendering() {
    glFinish();
    ++m_frameSerial;
}
