#pragma once

// The device: it owns the OpenGL context and the back buffer, keeps the whole state of Direct3D, and turns it
// into OpenGL ES calls.
//
// States with a counterpart in OpenGL reach it when they are set. Shaders, textures, samplers, render targets
// and vertices are only remembered, and applied by the next draw or clear. While a state block records, the
// public setters feed the block and change nothing; the device and its objects therefore use the internal
// Apply calls, which never record.
//
// The device holds no reference on what is bound. An object that dies tells it with one of the Forget calls.
// Every living object holds a reference on the device, except those that the device made for itself.
//
// The methods stand in one source file for each of the groups below.

#include <array>
#include <optional>
#include <set>
#include <span>
#include <vector>

#include "direct3d/d3d9.h"
#include "direct3d/device/Lights.h"
#include "direct3d/device/ShaderConstants.h"
#include "direct3d/programs/ShaderPairs.h"
#include "direct3d/resources/Formats.h"
#include "platform/opengl/Blitter.h"
#include "platform/opengl/DisplayDevices.h"
#include "platform/opengl/StateDefaults.h"

class IDirect3D_Mac;
class IDirect3DBaseTexture_Mac;
class IDirect3DDeviceDependent_PLX;
class IDirect3DIndexBuffer_Mac;
class IDirect3DPixelShader_Mac;
class IDirect3DResource_Mac;
class IDirect3DStateBlock_Mac;
class IDirect3DSurface_Mac;
class IDirect3DSwapChain_Mac;
class IDirect3DVertexBuffer_Mac;
class IDirect3DVertexDeclaration_Mac;
class IDirect3DVertexShader_Mac;

class IDirect3DDevice_Mac final : public IDirect3DDevice9 {
public:
    static constexpr int StreamCount = 4;
    static constexpr int StageCount = 8;
    static constexpr int MaximumUnits = 16;
    // Samplers 0 to 15 have the slots of their numbers, D3DDMAPSAMPLER and the four of vertex shaders the
    // next ones.
    static constexpr int SamplerSlotCount = 21;
    static constexpr int RenderTargetStackDepth = 4;

    // -1 for numbers that name no sampler.
    static constexpr int SamplerSlot(DWORD sampler) {
        if (sampler < MaximumUnits)
            return static_cast<int>(sampler);
        if (sampler >= D3DDMAPSAMPLER && sampler <= D3DVERTEXTEXTURESAMPLER3)
            return static_cast<int>(sampler - D3DDMAPSAMPLER) + MaximumUnits;
        return -1;
    }

    // Device.cpp: creation, reset and fixed answers.
    IDirect3DDevice_Mac();
    ~IDirect3DDevice_Mac() override;
    // Fills in what is 0 in the parameters.
    HRESULT PLXCreate(IDirect3D_Mac* parent, UINT adapter, D3DDEVTYPE type, HWND focusWindow,
                      DWORD behaviorFlags, D3DPRESENT_PARAMETERS* parameters, const PLXDisplay_t& display);
    HRESULT QueryInterface(REFIID iid, void** out) override;
    HRESULT TestCooperativeLevel() override { return S_OK; }
    UINT GetAvailableTextureMem() override;
    HRESULT EvictManagedResources() override { return S_OK; }
    HRESULT GetDirect3D(IDirect3D9** direct3D) override;
    HRESULT GetDeviceCaps(D3DCAPS9* caps) override;
    HRESULT GetDisplayMode(UINT swapChain, D3DDISPLAYMODE* mode) override;
    HRESULT GetCreationParameters(D3DDEVICE_CREATION_PARAMETERS* parameters) override;
    HRESULT CreateAdditionalSwapChain(D3DPRESENT_PARAMETERS*, IDirect3DSwapChain9**) override {
        return D3DERR_INVALIDCALL;
    }
    HRESULT GetSwapChain(UINT index, IDirect3DSwapChain9** swapChain) override;
    UINT GetNumberOfSwapChains() override { return 1; }
    HRESULT Reset(D3DPRESENT_PARAMETERS* parameters) override;
    HRESULT GetRasterStatus(UINT, D3DRASTER_STATUS*) override { return S_OK; }
    HRESULT SetDialogBoxMode(BOOL) override { return S_OK; }
    HRESULT ValidateDevice(DWORD*) override { return S_OK; }
    HRESULT SetClipStatus(const D3DCLIPSTATUS9*) override { return S_OK; }
    HRESULT GetClipStatus(D3DCLIPSTATUS9*) override { return S_OK; }
    HRESULT ProcessVertices(UINT, UINT, UINT, IDirect3DVertexBuffer9*, IDirect3DVertexDeclaration9*,
                            DWORD) override {
        return S_OK;
    }
    HRESULT DrawRectPatch(UINT, const float*, const D3DRECTPATCH_INFO*) override { return S_OK; }
    HRESULT DrawTriPatch(UINT, const float*, const D3DTRIPATCH_INFO*) override { return S_OK; }
    HRESULT DeletePatch(UINT) override { return S_OK; }
    HRESULT UpdateTexture(IDirect3DBaseTexture9*, IDirect3DBaseTexture9*) override {
        return D3DERR_INVALIDCALL;
    }

    // Every object of the device calls these when it is made and when it dies. They count references of the
    // device.
    void PLXTrackResource(IDirect3DResource_Mac* resource, bool add);
    void PLXTrackData(IDirect3DDeviceDependent_PLX* object, bool add);
    // Objects that the device creates for itself must not keep it alive. So it drops the references that
    // their registration took, and takes them again before it releases them.
    void PLXAdopt(ULONG registrations) { m_references -= registrations; }
    void PLXDisown(ULONG registrations) { m_references += registrations; }
    // Waits until everything is drawn, and counts as the end of a frame.
    void PLXForceFinishRendering();

    // Device_Context.cpp
    HRESULT createGLContextMac();
    void destroyGLContext();

    // Device_Factories.cpp
    HRESULT CreateTexture(UINT width, UINT height, UINT levels, DWORD usage, D3DFORMAT format, D3DPOOL pool,
                          IDirect3DTexture9** texture, HANDLE* shared) override;
    HRESULT CreateVolumeTexture(UINT width, UINT height, UINT depth, UINT levels, DWORD usage,
                                D3DFORMAT format, D3DPOOL pool, IDirect3DVolumeTexture9** texture,
                                HANDLE* shared) override;
    HRESULT CreateCubeTexture(UINT edgeLength, UINT levels, DWORD usage, D3DFORMAT format, D3DPOOL pool,
                              IDirect3DCubeTexture9** texture, HANDLE* shared) override;
    HRESULT CreateVertexBuffer(UINT length, DWORD usage, DWORD fvf, D3DPOOL pool,
                               IDirect3DVertexBuffer9** buffer, HANDLE* shared) override;
    HRESULT CreateIndexBuffer(UINT length, DWORD usage, D3DFORMAT format, D3DPOOL pool,
                              IDirect3DIndexBuffer9** buffer, HANDLE* shared) override;
    HRESULT CreateRenderTarget(UINT width, UINT height, D3DFORMAT format, D3DMULTISAMPLE_TYPE multiSample,
                               DWORD multisampleQuality, BOOL lockable, IDirect3DSurface9** surface,
                               HANDLE* shared) override;
    HRESULT CreateDepthStencilSurface(UINT width, UINT height, D3DFORMAT format,
                                      D3DMULTISAMPLE_TYPE multiSample, DWORD multisampleQuality, BOOL discard,
                                      IDirect3DSurface9** surface, HANDLE* shared) override;
    HRESULT CreateOffscreenPlainSurface(UINT width, UINT height, D3DFORMAT format, D3DPOOL pool,
                                        IDirect3DSurface9** surface, HANDLE* shared) override;
    HRESULT CreateStateBlock(D3DSTATEBLOCKTYPE type, IDirect3DStateBlock9** block) override;
    HRESULT BeginStateBlock() override;
    HRESULT EndStateBlock(IDirect3DStateBlock9** block) override;
    HRESULT CreateQuery(D3DQUERYTYPE type, IDirect3DQuery9** query) override;
    HRESULT CreateVertexDeclaration(const D3DVERTEXELEMENT9* elements,
                                    IDirect3DVertexDeclaration9** declaration) override;
    // The device's own back buffer and depth buffer; null on failure.
    IDirect3DSurface_Mac* PLX_CreateDeviceRenderTarget(UINT width, UINT height, D3DFORMAT format,
                                                       D3DMULTISAMPLE_TYPE multiSample);
    IDirect3DSurface_Mac* PLX_CreateDeviceDepthStencilSurface(UINT width, UINT height, D3DFORMAT format,
                                                              D3DMULTISAMPLE_TYPE multiSample);

    // Device_RenderState.cpp, Device_Stencil.cpp
    HRESULT SetRenderState(D3DRENDERSTATETYPE state, DWORD value) override;
    HRESULT GetRenderState(D3DRENDERSTATETYPE state, DWORD* value) override;
    void ApplyRenderState(D3DRENDERSTATETYPE state, DWORD value);
    void MacSetSeparateStencilOp(GLenum face, GLenum fail, GLenum depthFail, GLenum pass);
    void MacSetSeparateStencilFunc(GLenum face, GLenum function, GLuint reference, GLuint mask);
    void MacSetSeparateStencilWriteMask(GLuint mask);
    void SetPolygonOffset(bool enable, float units, float factor);
    void PLXUpdateDepthMask();

    // Device_RenderTargets.cpp
    HRESULT SetRenderTarget(DWORD index, IDirect3DSurface9* renderTarget) override;
    HRESULT GetRenderTarget(DWORD index, IDirect3DSurface9** renderTarget) override;
    HRESULT SetDepthStencilSurface(IDirect3DSurface9* depthStencil) override;
    HRESULT GetDepthStencilSurface(IDirect3DSurface9** depthStencil) override;
    HRESULT GetBackBuffer(UINT swapChain, UINT index, D3DBACKBUFFER_TYPE type,
                          IDirect3DSurface9** surface) override;
    HRESULT BeginScene() override;
    HRESULT EndScene() override { return S_OK; }
    HRESULT SetViewport(const D3DVIEWPORT9* viewport) override;
    HRESULT GetViewport(D3DVIEWPORT9* viewport) override;
    HRESULT SetScissorRect(const RECT* rect) override;
    HRESULT GetScissorRect(RECT* rect) override;
    // Sets the viewport without recording it. OpenGL's boxes are computed from the height of the current
    // target.
    void ApplyViewport(const D3DVIEWPORT9& viewport);
    void ApplyScissor(const RECT& rect);
    void ApplyRenderTarget(IDirect3DSurface_Mac* surface); // Null for none; viewport and scissor then stay.
    void ApplyDepthStencil(IDirect3DSurface_Mac* surface);
    void ForgetSurface(IDirect3DSurface_Mac* surface);
    // For drawing into another surface for a while. Popping restores the viewport and the scissor too.
    HRESULT PLXPushRenderTarget(IDirect3DSurface_Mac* surface);
    HRESULT PLXPopRenderTarget();
    void PLXBindFBO();
    void PLXUnbindFBO();
    // Attaches the current targets if they changed. Fails when there is none, or when OpenGL can't draw into
    // it.
    HRESULT PLXSyncRenderTargets();

    // Device_Clear.cpp
    HRESULT Clear(DWORD count, const D3DRECT* rects, DWORD flags, D3DCOLOR color, float z,
                  DWORD stencil) override;
    HRESULT ColorFill(IDirect3DSurface9* surface, const RECT* rect, D3DCOLOR color) override;

    // Device_Present.cpp: presenting, copies and read-back; gamma and cursor.
    HRESULT Present(const RECT* sourceRect, const RECT* destRect, HWND destWindow,
                    const RGNDATA* dirty) override;
    HRESULT StretchRect(IDirect3DSurface9* source, const RECT* sourceRect, IDirect3DSurface9* destination,
                        const RECT* destRect, D3DTEXTUREFILTERTYPE filter) override;
    HRESULT GetRenderTargetData(IDirect3DSurface9* renderTarget, IDirect3DSurface9* destination) override;
    HRESULT GetFrontBufferData(UINT swapChain, IDirect3DSurface9* destination) override;
    HRESULT UpdateSurface(IDirect3DSurface9* source, const RECT* sourceRect, IDirect3DSurface9* destination,
                          const POINT* destPoint) override;
    void SetGammaRamp(UINT swapChain, DWORD flags, const D3DGAMMARAMP* ramp) override;
    void GetGammaRamp(UINT swapChain, D3DGAMMARAMP* ramp) override;
    HRESULT SetCursorProperties(UINT, UINT, IDirect3DSurface9*) override { return D3DERR_INVALIDCALL; }
    void SetCursorPosition(int, int, DWORD) override {}
    BOOL ShowCursor(BOOL show) override;
    // Draws the back buffer into the window and shows it.
    HRESULT PLXResolveColorBuffer();
    HRESULT PLXStretchRectFBOBlit(IDirect3DSurface_Mac* source, IDirect3DSurface_Mac* destination,
                                  const RECT& sourceRect, const RECT& destRect);
    // What the blitter has to put back, from the device's own records.
    PLX::PLX_GLBlitter::RestoreState GetBlitterState() const;

    // Device_VertexInput.cpp
    HRESULT SetStreamSource(UINT stream, IDirect3DVertexBuffer9* buffer, UINT offset, UINT stride) override;
    HRESULT GetStreamSource(UINT stream, IDirect3DVertexBuffer9** buffer, UINT* offset,
                            UINT* stride) override;
    HRESULT SetStreamSourceFreq(UINT stream, UINT setting) override;
    HRESULT GetStreamSourceFreq(UINT stream, UINT* setting) override;
    HRESULT SetIndices(IDirect3DIndexBuffer9* buffer) override;
    HRESULT GetIndices(IDirect3DIndexBuffer9** buffer) override;
    HRESULT SetVertexDeclaration(IDirect3DVertexDeclaration9* declaration) override;
    HRESULT GetVertexDeclaration(IDirect3DVertexDeclaration9** declaration) override;
    HRESULT SetFVF(DWORD fvf) override;
    HRESULT GetFVF(DWORD* fvf) override;
    HRESULT SetSoftwareVertexProcessing(BOOL software) override;
    BOOL GetSoftwareVertexProcessing() override;
    HRESULT SetNPatchMode(float segments) override;
    float GetNPatchMode() override { return 0; }
    // These bind a buffer unless the cached state shows that it is bound already.
    void BindArrayBuffer(GLuint name);
    void BindElementArrayBuffer(GLuint name);
    void ForgetBuffer(IDirect3DVertexBuffer_Mac* buffer);
    void ForgetBuffer(IDirect3DIndexBuffer_Mac* buffer);
    void ForgetDeclaration(IDirect3DVertexDeclaration_Mac* declaration);

    // Device_VertexArrays.cpp
    HRESULT MacEnableArrays(INT baseVertex);
    void MacSetVertexAttribArrayEnabled(UINT index, bool enable);

    // Device_Drawing.cpp
    HRESULT DrawPrimitive(D3DPRIMITIVETYPE type, UINT startVertex, UINT primitiveCount) override;
    HRESULT DrawIndexedPrimitive(D3DPRIMITIVETYPE type, INT baseVertex, UINT minVertexIndex, UINT vertexCount,
                                 UINT startIndex, UINT primitiveCount) override;
    HRESULT DrawPrimitiveUP(D3DPRIMITIVETYPE type, UINT primitiveCount, const void* vertices,
                            UINT stride) override;
    HRESULT DrawIndexedPrimitiveUP(D3DPRIMITIVETYPE type, UINT minVertexIndex, UINT vertexCount,
                                   UINT primitiveCount, const void* indices, D3DFORMAT indexFormat,
                                   const void* vertices, UINT stride) override;

    // Device_Shaders.cpp: binding, keys, and the cache of linked programs.
    HRESULT CreateVertexShader(const DWORD* function, IDirect3DVertexShader9** shader) override;
    HRESULT CreatePixelShader(const DWORD* function, IDirect3DPixelShader9** shader) override;
    HRESULT SetVertexShader(IDirect3DVertexShader9* shader) override;
    HRESULT GetVertexShader(IDirect3DVertexShader9** shader) override;
    HRESULT SetPixelShader(IDirect3DPixelShader9* shader) override;
    HRESULT GetPixelShader(IDirect3DPixelShader9** shader) override;
    HRESULT PLXCreateVertexShader(const DWORD* function, IDirect3DVertexShader9** shader,
                                  const char* nameHint, const char* effectName);
    HRESULT PLXCreatePixelShader(const DWORD* function, IDirect3DPixelShader9** shader, const char* nameHint,
                                 const char* effectName);
    void ForgetShader(IDirect3DVertexShader_Mac* shader);
    void ForgetShader(IDirect3DPixelShader_Mac* shader);
    // Chooses the variants for what is bound, makes their program the current one (m_program) and gives it
    // the constants. Fails when the pair can't draw.
    HRESULT PLXSyncShaders();
    // Another program in use means that the vertex arrays have to be set up again.
    void UseProgram(GLuint program);
    // Deletes the programs made with a shader.
    void PLXPurgeShaderFromCache(GLuint shader);

    // Device_Constants.cpp
    HRESULT SetVertexShaderConstantF(UINT start, const float* data, UINT count) override;
    HRESULT GetVertexShaderConstantF(UINT, float*, UINT) override { return S_OK; }
    HRESULT SetVertexShaderConstantI(UINT start, const int* data, UINT count) override;
    HRESULT GetVertexShaderConstantI(UINT, int*, UINT) override { return S_OK; }
    HRESULT SetVertexShaderConstantB(UINT start, const BOOL* data, UINT count) override;
    HRESULT GetVertexShaderConstantB(UINT, BOOL*, UINT) override { return S_OK; }
    HRESULT SetPixelShaderConstantF(UINT start, const float* data, UINT count) override;
    HRESULT GetPixelShaderConstantF(UINT start, float* data, UINT count) override;
    HRESULT SetPixelShaderConstantI(UINT start, const int* data, UINT count) override;
    HRESULT GetPixelShaderConstantI(UINT, int*, UINT) override { return S_OK; }
    HRESULT SetPixelShaderConstantB(UINT start, const BOOL* data, UINT count) override;
    HRESULT GetPixelShaderConstantB(UINT, BOOL*, UINT) override { return S_OK; }
    void PLXSetSpecialUniforms(std::span<UniformMapping> uniforms);

    // Device_FixedFunction.cpp: transforms, lights, material, palettes.
    HRESULT SetTransform(D3DTRANSFORMSTATETYPE state, const D3DMATRIX* matrix) override;
    HRESULT GetTransform(D3DTRANSFORMSTATETYPE state, D3DMATRIX* matrix) override;
    HRESULT MultiplyTransform(D3DTRANSFORMSTATETYPE state, const D3DMATRIX* matrix) override;
    HRESULT SetMaterial(const D3DMATERIAL9* material) override;
    HRESULT GetMaterial(D3DMATERIAL9* material) override;
    HRESULT SetLight(DWORD index, const D3DLIGHT9* light) override;
    HRESULT GetLight(DWORD index, D3DLIGHT9* light) override;
    HRESULT LightEnable(DWORD index, BOOL enable) override;
    HRESULT GetLightEnable(DWORD index, BOOL* enable) override;
    HRESULT SetClipPlane(DWORD index, const float* plane) override;
    HRESULT GetClipPlane(DWORD, float*) override { return S_OK; }
    HRESULT SetPaletteEntries(UINT palette, const PALETTEENTRY* entries) override;
    HRESULT GetPaletteEntries(UINT palette, PALETTEENTRY* entries) override;
    HRESULT SetCurrentTexturePalette(UINT palette) override;
    HRESULT GetCurrentTexturePalette(UINT* palette) override;

    // Device_Textures.cpp
    HRESULT SetTexture(DWORD sampler, IDirect3DBaseTexture9* texture) override;
    HRESULT GetTexture(DWORD sampler, IDirect3DBaseTexture9** texture) override;
    HRESULT SetSamplerState(DWORD sampler, D3DSAMPLERSTATETYPE type, DWORD value) override;
    HRESULT GetSamplerState(DWORD sampler, D3DSAMPLERSTATETYPE type, DWORD* value) override;
    HRESULT SetTextureStageState(DWORD stage, D3DTEXTURESTAGESTATETYPE type, DWORD value) override;
    HRESULT GetTextureStageState(DWORD stage, D3DTEXTURESTAGESTATETYPE type, DWORD* value) override;
    void ApplyTexture(int slot, IDirect3DBaseTexture_Mac* texture); // Null for none.
    void ForgetTexture(IDirect3DBaseTexture_Mac* texture);
    void MacSelectTextureUnit(int unit);
    void MacBindTexture(GLenum target, GLuint name, bool force);
    void PLXUpdateTextureBind(GLenum target, GLuint name);
    void MacDeleteTexture(GLuint name);
    void MacSetTextureFilter(IDirect3DBaseTexture_Mac* texture, GLenum mag, GLenum min, float anisotropy);
    void MacSetTextureWrap(IDirect3DBaseTexture_Mac* texture, GLenum s, GLenum t, GLenum r);
    void MacSetTextureBorderColor(IDirect3DBaseTexture_Mac* texture, D3DCOLOR color);
    GLenum PLXGetSRGBFormat(GLenum format) const;

    // Device_Sync.cpp: applies what draws and clears need. Called by every draw, after the shaders. Fails
    // when there is nothing to draw into.
    HRESULT SyncGLState();
    void ApplySampler(int unit, IDirect3DBaseTexture_Mac* texture);

    // The state. Objects of the device and state blocks read it; only the device's methods write it.

    IDirect3D_Mac* m_parent = nullptr;
    UINT m_adapter = 0xFFFFFFFF;
    D3DADAPTER_IDENTIFIER9 m_identifier{};
    D3DDEVICE_CREATION_PARAMETERS m_creation{};
    D3DPRESENT_PARAMETERS m_present{};
    D3DCAPS9 m_caps{};
    PLXDisplay_t m_display{};
    HWND m_window = nullptr;
    void* m_context = nullptr;
    // Grows with every Present. Surfaces note the frame in which they were last used.
    uint32_t m_frameSerial = 0;

    std::set<IDirect3DResource_Mac*> m_resources;
    std::set<IDirect3DDeviceDependent_PLX*> m_dependents;
    IDirect3DSwapChain_Mac* m_swapChain = nullptr;

    // The cached OpenGL state.
    OpenGLState m_gl;
    std::array<GLStageState, MaximumUnits> m_units;
    int m_unitCount = 0;

    std::array<DWORD, D3DUtils::RenderStateCount> m_renderStates{};
    IDirect3DStateBlock_Mac* m_recording = nullptr; // The block that the public setters feed.
    bool m_packedDepthStencilClearFix = false;

    // Render targets. Any of the surfaces may be null.
    IDirect3DSurface_Mac* m_backBuffer = nullptr;
    IDirect3DSurface_Mac* m_renderTarget = nullptr;
    IDirect3DSurface_Mac* m_autoDepthStencil = nullptr;
    IDirect3DSurface_Mac* m_depthStencil = nullptr;
    bool m_renderTargetChanged = false;
    GLuint m_framebuffer = 0; // Ours, with the targets attached. The window's is number 0.
    GLuint m_boundFramebuffer = 0;
    struct SavedRenderTarget {
        IDirect3DSurface_Mac* surface;
        D3DVIEWPORT9 viewport;
        RECT scissor;
    };
    std::vector<SavedRenderTarget> m_renderTargetStack;
    D3DVIEWPORT9 m_viewport{};
    RECT m_scissorRect{};
    PLX::PLX_GLBlitter m_blitter;
    std::optional<D3DGAMMARAMP> m_gammaRamp;

    // Vertex input.
    struct StreamSource {
        IDirect3DVertexBuffer_Mac* buffer = nullptr;
        UINT stride = 0;
        UINT offset = 0;
        UINT frequency = 1;
    };
    std::array<StreamSource, StreamCount> m_streams;
    IDirect3DIndexBuffer_Mac* m_indexBuffer = nullptr;
    IDirect3DVertexDeclaration_Mac* m_declaration = nullptr;
    DWORD m_fvf = 0;
    INT m_lastBaseVertex = 0;
    bool m_vertexArraysDirty = true;
    bool m_softwareVertexProcessing = false;
    UINT m_maxAttributes = 0;
    // The buffers that DrawIndexedPrimitiveUP draws from.
    IDirect3DVertexBuffer_Mac* m_scratchVertices = nullptr;
    IDirect3DIndexBuffer_Mac* m_scratchIndices = nullptr;

    // Shaders.
    IDirect3DVertexShader_Mac* m_vertexShader = nullptr;
    IDirect3DPixelShader_Mac* m_pixelShader = nullptr;
    ShaderPairs m_programs;
    ShaderPair* m_program = nullptr; // Of the last draw.
    ShaderConstants m_vertexConstants;
    ShaderConstants m_pixelConstants;
    uint64_t m_constantTime = 1; // Grows with every upload.

    // Textures and samplers, by slot.
    std::array<IDirect3DBaseTexture_Mac*, SamplerSlotCount> m_textures{};
    std::array<std::array<DWORD, D3DUtils::SamplerStateCount>, SamplerSlotCount> m_samplerStates{};
    std::array<std::array<DWORD, D3DUtils::StageStateCount>, StageCount> m_stageStates{};

    // Fixed-function state. OpenGL ES has none, so it is only kept for the Get methods and state blocks.
    static constexpr UINT NoPalette = 0xFFFF;
    Transforms m_transforms;
    D3DMATERIAL9 m_material{};
    Lights m_lights;
    std::vector<std::array<PALETTEENTRY, 256>> m_palettes;
    UINT m_currentPalette = NoPalette;

private:
    // Give the window the logical size that the parameters ask for, and the device its targets of that size.
    void ConfigureWindow();
    HRESULT CreateBuffers();
    void ReleaseBuffers();
    void ApplySwapInterval();
    void ApplyFirstState();

    void ApplyStencilState(D3DRENDERSTATETYPE state, DWORD value);
    void ApplyStencil();
    void SetStencilOp(GLenum fail, GLenum depthFail, GLenum pass);
    void SetStencilFunc(GLenum function, GLuint reference, GLuint mask);

    OpenGLState::Box ToOpenGL(const RECT& rect) const;
    bool AttachTargets();
    void ClearRects(std::span<const D3DRECT> rects, GLbitfield buffers);
    HRESULT ReadBack(IDirect3DSurface_Mac* source, IDirect3DSurface9* destination);
    bool DrawsClockwise() const;

    void ApplyStreamSource(UINT stream, IDirect3DVertexBuffer_Mac* buffer, UINT offset, UINT stride);
    bool SetAttribute(GLuint location, const D3DVERTEXELEMENT9& element, INT baseVertex);
    HRESULT PrepareDraw(INT baseVertex);

    std::array<PALETTEENTRY, 256>* FindPalette(UINT palette);

    bool m_canDraw = false; // Of the targets that are attached.

    // The number of vertices that all enabled arrays can supply, counted from the start of the streams; and
    // the same for the arrays in client memory, where reading past the end can crash.
    int64_t m_vertexLimit = 0;
    std::optional<int64_t> m_memoryVertexLimit;
};
