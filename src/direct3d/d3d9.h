/*
 * Declares the abstract interfaces of Direct3D 9, so that code written for that API can call them
 * while derived classes do the work. Control runs from IDirect3D9, which answers questions about
 * adapters and creates the device, to IDirect3DDevice9, which creates resources, holds the current
 * state and draws with it. A typical frame sets targets, shaders, streams and states, draws
 * between BeginScene and EndScene, and ends with Present. Textures, surfaces and buffers share
 * IDirect3DResource9, and their contents are reached by pairs of lock and unlock calls.
 */
#pragma once

// Direct3D 9, the interface through which the engine draws.
//
// Direct3DCreate9 returns the object from which everything else is made. Objects are reference-counted:
// whoever gets one from a Create or Get method calls Release when done. All calls must come from the thread
// that holds the OpenGL context.

#include "direct3d/d3d9caps.h"
#include "direct3d/d3d9types.h"
#include "platform/win32/IUnknown_Mac.h"

// The interfaces refer to each other in both directions, as a device creates textures and a
// texture returns its device, so the names must be known before the first definition.
struct IDirect3D9;
struct IDirect3DDevice9;
struct IDirect3DResource9;
struct IDirect3DBaseTexture9;
struct IDirect3DTexture9;
struct IDirect3DCubeTexture9;
// Volume textures are only declared in this header. With it alone, pointers to them can be passed
// on, but nothing can be called on them, and they don't convert to IDirect3DBaseTexture9.
struct IDirect3DVolumeTexture9;
struct IDirect3DSurface9;
struct IDirect3DVertexBuffer9;
struct IDirect3DIndexBuffer9;
struct IDirect3DVertexDeclaration9;
struct IDirect3DVertexShader9;
struct IDirect3DPixelShader9;
struct IDirect3DStateBlock9;
struct IDirect3DQuery9;
struct IDirect3DSwapChain9;

// Null for any version but D3D_SDK_VERSION.
IDirect3D9* Direct3DCreate9(UINT SDKVersion);

// These questions can be asked before there is a device. Adapters are numbered from 0 up to
// GetAdapterCount() - 1.
struct IDirect3D9 : IUnknown {
    virtual HRESULT RegisterSoftwareDevice(void* initializeFunction) = 0;
    virtual UINT GetAdapterCount() = 0;
    virtual HRESULT GetAdapterIdentifier(UINT adapter, DWORD flags, D3DADAPTER_IDENTIFIER9* identifier) = 0;
    // Gives the bound for EnumAdapterModes with the same format: a count of 3 means indices 0, 1
    // and 2.
    virtual UINT GetAdapterModeCount(UINT adapter, D3DFORMAT format) = 0;
    virtual HRESULT EnumAdapterModes(UINT adapter, D3DFORMAT format, UINT index, D3DDISPLAYMODE* mode) = 0;
    virtual HRESULT GetAdapterDisplayMode(UINT adapter, D3DDISPLAYMODE* mode) = 0;
    virtual HRESULT CheckDeviceType(UINT adapter, D3DDEVTYPE type, D3DFORMAT adapterFormat,
                                    D3DFORMAT backBufferFormat, BOOL windowed) = 0;
    // The usage and the resource type are part of the question, as a format that can be sampled
    // from a texture may still be refused as a render target.
    virtual HRESULT CheckDeviceFormat(UINT adapter, D3DDEVTYPE type, D3DFORMAT adapterFormat, DWORD usage,
                                      D3DRESOURCETYPE resourceType, D3DFORMAT checkFormat) = 0;
    // The number of levels bounds the quality that may be asked for later: with 4 levels, 0 to 3
    // are valid.
    virtual HRESULT CheckDeviceMultiSampleType(UINT adapter, D3DDEVTYPE type, D3DFORMAT surfaceFormat,
                                               BOOL windowed, D3DMULTISAMPLE_TYPE multiSample,
                                               DWORD* qualityLevels) = 0;
    // A depth format can be supported by itself and still not work together with a given render
    // target, so the pair needs its own check.
    virtual HRESULT CheckDepthStencilMatch(UINT adapter, D3DDEVTYPE type, D3DFORMAT adapterFormat,
                                           D3DFORMAT renderTargetFormat, D3DFORMAT depthStencilFormat) = 0;
    virtual HRESULT CheckDeviceFormatConversion(UINT adapter, D3DDEVTYPE type, D3DFORMAT source,
                                                D3DFORMAT target) = 0;
    virtual HRESULT GetDeviceCaps(UINT adapter, D3DDEVTYPE type, D3DCAPS9* caps) = 0;
    virtual HMONITOR GetAdapterMonitor(UINT adapter) = 0;
    // Fills in what is 0 in the parameters: the size of the back buffer, its format and count.
    virtual HRESULT CreateDevice(UINT adapter, D3DDEVTYPE type, HWND focusWindow, DWORD behaviorFlags,
                                 D3DPRESENT_PARAMETERS* parameters, IDirect3DDevice9** device) = 0;
};

// The device is one large set of current state. Draw calls take few arguments, and the rest comes
// from what was set before, so the order of set and draw calls matters.
struct IDirect3DDevice9 : IUnknown {
    // Tells a lost device that can't be restored yet from one that is ready for Reset, by
    // different error codes. A render loop asks this before it tries to recover.
    virtual HRESULT TestCooperativeLevel() = 0;
    virtual UINT GetAvailableTextureMem() = 0;
    virtual HRESULT EvictManagedResources() = 0;
    // Like the other Get methods that hand out an interface, this adds a reference, and the caller
    // has to release it.
    virtual HRESULT GetDirect3D(IDirect3D9** direct3D) = 0;
    virtual HRESULT GetDeviceCaps(D3DCAPS9* caps) = 0;
    virtual HRESULT GetDisplayMode(UINT swapChain, D3DDISPLAYMODE* mode) = 0;
    virtual HRESULT GetCreationParameters(D3DDEVICE_CREATION_PARAMETERS* parameters) = 0;
    virtual HRESULT SetCursorProperties(UINT hotSpotX, UINT hotSpotY, IDirect3DSurface9* bitmap) = 0;
    virtual void SetCursorPosition(int x, int y, DWORD flags) = 0;
    virtual BOOL ShowCursor(BOOL show) = 0;
    virtual HRESULT CreateAdditionalSwapChain(D3DPRESENT_PARAMETERS* parameters,
                                              IDirect3DSwapChain9** swapChain) = 0;
    virtual HRESULT GetSwapChain(UINT index, IDirect3DSwapChain9** swapChain) = 0;
    virtual UINT GetNumberOfSwapChains() = 0;
    // In Direct3D 9 the resources in the default pool have to be released first, or the call
    // fails; managed ones survive. Render states go back to their defaults, so they must be set
    // again.
    virtual HRESULT Reset(D3DPRESENT_PARAMETERS* parameters) = 0;
    // Null rectangles stand for the whole area, and a null window for the one that the device was
    // set up with. With the discard swap effect, the back buffer's contents can't be relied on
    // afterwards.
    virtual HRESULT Present(const RECT* sourceRect, const RECT* destRect, HWND destWindow,
                            const RGNDATA* dirty) = 0;
    virtual HRESULT GetBackBuffer(UINT swapChain, UINT index, D3DBACKBUFFER_TYPE type,
                                  IDirect3DSurface9** surface) = 0;
    virtual HRESULT GetRasterStatus(UINT swapChain, D3DRASTER_STATUS* status) = 0;
    virtual HRESULT SetDialogBoxMode(BOOL enable) = 0;
    virtual void SetGammaRamp(UINT swapChain, DWORD flags, const D3DGAMMARAMP* ramp) = 0;
    virtual void GetGammaRamp(UINT swapChain, D3DGAMMARAMP* ramp) = 0;

    // With 0 levels the whole mipmap chain is made, down to 1 by 1: a texture of 256 by 64 gets 9
    // levels, since the longer side decides.
    virtual HRESULT CreateTexture(UINT width, UINT height, UINT levels, DWORD usage, D3DFORMAT format,
                                  D3DPOOL pool, IDirect3DTexture9** texture, HANDLE* shared) = 0;
    virtual HRESULT CreateVolumeTexture(UINT width, UINT height, UINT depth, UINT levels, DWORD usage,
                                        D3DFORMAT format, D3DPOOL pool, IDirect3DVolumeTexture9** texture,
                                        HANDLE* shared) = 0;
    // One length is enough, because the six faces are square and of equal size.
    virtual HRESULT CreateCubeTexture(UINT edgeLength, UINT levels, DWORD usage, D3DFORMAT format,
                                      D3DPOOL pool, IDirect3DCubeTexture9** texture, HANDLE* shared) = 0;
    // The length is in bytes, not in vertices. An fvf of 0 is used when the layout comes from a
    // vertex declaration instead.
    virtual HRESULT CreateVertexBuffer(UINT length, DWORD usage, DWORD fvf, D3DPOOL pool,
                                       IDirect3DVertexBuffer9** buffer, HANDLE* shared) = 0;
    // The format sets the width of an index, while the length stays in bytes: 300 indices of 16
    // bits need 600.
    virtual HRESULT CreateIndexBuffer(UINT length, DWORD usage, D3DFORMAT format, D3DPOOL pool,
                                      IDirect3DIndexBuffer9** buffer, HANDLE* shared) = 0;
    // The sample type and quality must match those of the depth buffer that is used together with
    // this target.
    virtual HRESULT CreateRenderTarget(UINT width, UINT height, D3DFORMAT format,
                                       D3DMULTISAMPLE_TYPE multiSample, DWORD multisampleQuality,
                                       BOOL lockable, IDirect3DSurface9** surface, HANDLE* shared) = 0;
    virtual HRESULT CreateDepthStencilSurface(UINT width, UINT height, D3DFORMAT format,
                                              D3DMULTISAMPLE_TYPE multiSample, DWORD multisampleQuality,
                                              BOOL discard, IDirect3DSurface9** surface, HANDLE* shared) = 0;

    // Copies from system memory to the default pool, without stretching or converting, so both
    // surfaces need the same format.
    virtual HRESULT UpdateSurface(IDirect3DSurface9* source, const RECT* sourceRect,
                                  IDirect3DSurface9* destination, const POINT* destPoint) = 0;
    // Transfers the parts of the source that are marked as dirty, which is why changes made past
    // the usual locks have to be reported through AddDirtyRect.
    virtual HRESULT UpdateTexture(IDirect3DBaseTexture9* source, IDirect3DBaseTexture9* destination) = 0;
    // The destination lies in system memory and has the size and format of the target. Reading
    // back waits for the drawing to finish, so it is slow within a frame.
    virtual HRESULT GetRenderTargetData(IDirect3DSurface9* renderTarget, IDirect3DSurface9* destination) = 0;
    virtual HRESULT GetFrontBufferData(UINT swapChain, IDirect3DSurface9* destination) = 0;
    // Null rectangles take the whole surfaces. The filter matters when the two areas differ in
    // size.
    virtual HRESULT StretchRect(IDirect3DSurface9* source, const RECT* sourceRect,
                                IDirect3DSurface9* destination, const RECT* destRect,
                                D3DTEXTUREFILTERTYPE filter) = 0;
    virtual HRESULT ColorFill(IDirect3DSurface9* surface, const RECT* rect, D3DCOLOR color) = 0;
    virtual HRESULT CreateOffscreenPlainSurface(UINT width, UINT height, D3DFORMAT format, D3DPOOL pool,
                                                IDirect3DSurface9** surface, HANDLE* shared) = 0;

    // Setting target 0 also resets the viewport to the full size of the new target, so a smaller
    // viewport must be set after this call. Null switches off a target other than 0.
    virtual HRESULT SetRenderTarget(DWORD index, IDirect3DSurface9* renderTarget) = 0;
    virtual HRESULT GetRenderTarget(DWORD index, IDirect3DSurface9** renderTarget) = 0;
    virtual HRESULT SetDepthStencilSurface(IDirect3DSurface9* depthStencil) = 0;
    // There may be no depth buffer at all, which is reported as an error code, so the result has
    // to be checked before the surface is used.
    virtual HRESULT GetDepthStencilSurface(IDirect3DSurface9** depthStencil) = 0;
    // Has to be paired with EndScene; scenes can't be nested.
    virtual HRESULT BeginScene() = 0;
    virtual HRESULT EndScene() = 0;
    // A count of 0 with null rectangles clears the whole viewport, not the whole target. The flags
    // choose which of color, depth and stencil are touched; the other values are ignored.
    virtual HRESULT Clear(DWORD count, const D3DRECT* rects, DWORD flags, D3DCOLOR color, float z,
                          DWORD stencil) = 0;

    virtual HRESULT SetTransform(D3DTRANSFORMSTATETYPE state, const D3DMATRIX* matrix) = 0;
    virtual HRESULT GetTransform(D3DTRANSFORMSTATETYPE state, D3DMATRIX* matrix) = 0;
    // Combines the matrix with the current one instead of replacing it, so calling it twice has a
    // double effect.
    virtual HRESULT MultiplyTransform(D3DTRANSFORMSTATETYPE state, const D3DMATRIX* matrix) = 0;
    virtual HRESULT SetViewport(const D3DVIEWPORT9* viewport) = 0;
    virtual HRESULT GetViewport(D3DVIEWPORT9* viewport) = 0;
    virtual HRESULT SetMaterial(const D3DMATERIAL9* material) = 0;
    virtual HRESULT GetMaterial(D3DMATERIAL9* material) = 0;
    // Describes a light without switching it on; that takes LightEnable.
    virtual HRESULT SetLight(DWORD index, const D3DLIGHT9* light) = 0;
    virtual HRESULT GetLight(DWORD index, D3DLIGHT9* light) = 0;
    virtual HRESULT LightEnable(DWORD index, BOOL enable) = 0;
    virtual HRESULT GetLightEnable(DWORD index, BOOL* enable) = 0;
    // A plane is four floats, and points with a negative distance are cut off. For 0, 0, 1, -5 a
    // point at z 7 gives 2 and stays, while one at z 3 gives -2 and goes. Planes must also be
    // enabled by a render state.
    virtual HRESULT SetClipPlane(DWORD index, const float* plane) = 0;
    virtual HRESULT GetClipPlane(DWORD index, float* plane) = 0;

    // Values of every kind travel as a DWORD. A state that is a float takes its bits, so 1.0 is
    // passed as 0x3F800000 and not as 1.
    virtual HRESULT SetRenderState(D3DRENDERSTATETYPE state, DWORD value) = 0;
    virtual HRESULT GetRenderState(D3DRENDERSTATETYPE state, DWORD* value) = 0;
    virtual HRESULT CreateStateBlock(D3DSTATEBLOCKTYPE type, IDirect3DStateBlock9** block) = 0;
    // Until EndStateBlock the state calls are recorded into the block instead of taking effect on
    // the device.
    virtual HRESULT BeginStateBlock() = 0;
    virtual HRESULT EndStateBlock(IDirect3DStateBlock9** block) = 0;
    virtual HRESULT SetClipStatus(const D3DCLIPSTATUS9* status) = 0;
    virtual HRESULT GetClipStatus(D3DCLIPSTATUS9* status) = 0;
    // Adds a reference to the texture found. Code that saves and restores a binding must release
    // it after setting it back.
    virtual HRESULT GetTexture(DWORD sampler, IDirect3DBaseTexture9** texture) = 0;
    // Null clears the sampler. A texture that is set is still held by the device, so releasing
    // one's own reference doesn't free it while it is bound.
    virtual HRESULT SetTexture(DWORD sampler, IDirect3DBaseTexture9* texture) = 0;
    // Stage states control how the fixed pipeline combines colors. Filtering and addressing belong
    // to the sampler states, which apply with pixel shaders too.
    virtual HRESULT GetTextureStageState(DWORD stage, D3DTEXTURESTAGESTATETYPE type, DWORD* value) = 0;
    virtual HRESULT SetTextureStageState(DWORD stage, D3DTEXTURESTAGESTATETYPE type, DWORD value) = 0;
    virtual HRESULT GetSamplerState(DWORD sampler, D3DSAMPLERSTATETYPE type, DWORD* value) = 0;
    virtual HRESULT SetSamplerState(DWORD sampler, D3DSAMPLERSTATETYPE type, DWORD value) = 0;
    virtual HRESULT ValidateDevice(DWORD* passes) = 0;
    virtual HRESULT SetPaletteEntries(UINT palette, const PALETTEENTRY* entries) = 0;
    virtual HRESULT GetPaletteEntries(UINT palette, PALETTEENTRY* entries) = 0;
    virtual HRESULT SetCurrentTexturePalette(UINT palette) = 0;
    virtual HRESULT GetCurrentTexturePalette(UINT* palette) = 0;
    // The rectangle has no effect until the scissor test is enabled by its render state.
    virtual HRESULT SetScissorRect(const RECT* rect) = 0;
    virtual HRESULT GetScissorRect(RECT* rect) = 0;
    virtual HRESULT SetSoftwareVertexProcessing(BOOL software) = 0;
    virtual BOOL GetSoftwareVertexProcessing() = 0;
    virtual HRESULT SetNPatchMode(float segments) = 0;
    virtual float GetNPatchMode() = 0;

    // Counts primitives and not vertices: 10 triangles take 30 vertices as a list, but 12 as a
    // strip.
    virtual HRESULT DrawPrimitive(D3DPRIMITIVETYPE type, UINT startVertex, UINT primitiveCount) = 0;
    // The base is added to each index that is read: with a base of 100, index 5 fetches vertex
    // 105. The smallest index and the vertex count describe the range used, before the base is
    // added.
    virtual HRESULT DrawIndexedPrimitive(D3DPRIMITIVETYPE type, INT baseVertex, UINT minVertexIndex,
                                         UINT vertexCount, UINT startIndex, UINT primitiveCount) = 0;
    // Reads the vertices straight from the caller's memory. Stream 0 is left unset afterwards, so
    // a buffer bound there must be set again before the next ordinary draw.
    virtual HRESULT DrawPrimitiveUP(D3DPRIMITIVETYPE type, UINT primitiveCount, const void* vertices,
                                    UINT stride) = 0;
    // Leaves the index buffer unset as well as stream 0.
    virtual HRESULT DrawIndexedPrimitiveUP(D3DPRIMITIVETYPE type, UINT minVertexIndex, UINT vertexCount,
                                           UINT primitiveCount, const void* indices, D3DFORMAT indexFormat,
                                           const void* vertices, UINT stride) = 0;
    virtual HRESULT ProcessVertices(UINT sourceStart, UINT destIndex, UINT vertexCount,
                                    IDirect3DVertexBuffer9* destination,
                                    IDirect3DVertexDeclaration9* declaration, DWORD flags) = 0;

    // The array carries no length: it has to end with the D3DDECL_END element.
    virtual HRESULT CreateVertexDeclaration(const D3DVERTEXELEMENT9* elements,
                                            IDirect3DVertexDeclaration9** declaration) = 0;
    virtual HRESULT SetVertexDeclaration(IDirect3DVertexDeclaration9* declaration) = 0;
    virtual HRESULT GetVertexDeclaration(IDirect3DVertexDeclaration9** declaration) = 0;
    // Another way to set the vertex layout: it takes the place of the current declaration, and
    // SetVertexDeclaration in turn replaces it, so the later call wins.
    virtual HRESULT SetFVF(DWORD fvf) = 0;
    virtual HRESULT GetFVF(DWORD* fvf) = 0;

    // Constants are given in registers: four floats, four integers, or one boolean each.
    virtual HRESULT CreateVertexShader(const DWORD* function, IDirect3DVertexShader9** shader) = 0;
    // Null goes back to the fixed pipeline for vertices, which uses the transforms, lights and
    // material set above.
    virtual HRESULT SetVertexShader(IDirect3DVertexShader9* shader) = 0;
    virtual HRESULT GetVertexShader(IDirect3DVertexShader9** shader) = 0;
    // Start and count are in registers, so a start of 4 and a count of 2 read 8 floats and fill
    // registers 4 and 5.
    virtual HRESULT SetVertexShaderConstantF(UINT start, const float* data, UINT count) = 0;
    virtual HRESULT GetVertexShaderConstantF(UINT start, float* data, UINT count) = 0;
    virtual HRESULT SetVertexShaderConstantI(UINT start, const int* data, UINT count) = 0;
    virtual HRESULT GetVertexShaderConstantI(UINT start, int* data, UINT count) = 0;
    virtual HRESULT SetVertexShaderConstantB(UINT start, const BOOL* data, UINT count) = 0;
    virtual HRESULT GetVertexShaderConstantB(UINT start, BOOL* data, UINT count) = 0;

    // Offset and stride are in bytes. With offset 64 and stride 32, vertex 3 begins at 64 + 3 * 32
    // = 160.
    virtual HRESULT SetStreamSource(UINT stream, IDirect3DVertexBuffer9* buffer, UINT offset,
                                    UINT stride) = 0;
    virtual HRESULT GetStreamSource(UINT stream, IDirect3DVertexBuffer9** buffer, UINT* offset,
                                    UINT* stride) = 0;
    // Used for instancing: one setting repeats the indexed geometry, another advances a stream
    // once per instance. It stays in force, so it must be set back to 1 for ordinary draws.
    virtual HRESULT SetStreamSourceFreq(UINT stream, UINT setting) = 0;
    virtual HRESULT GetStreamSourceFreq(UINT stream, UINT* setting) = 0;
    virtual HRESULT SetIndices(IDirect3DIndexBuffer9* buffer) = 0;
    virtual HRESULT GetIndices(IDirect3DIndexBuffer9** buffer) = 0;

    virtual HRESULT CreatePixelShader(const DWORD* function, IDirect3DPixelShader9** shader) = 0;
    // Null returns to the texture stages for computing the color. Vertex and pixel shaders are set
    // independently of each other.
    virtual HRESULT SetPixelShader(IDirect3DPixelShader9* shader) = 0;
    virtual HRESULT GetPixelShader(IDirect3DPixelShader9** shader) = 0;
    virtual HRESULT SetPixelShaderConstantF(UINT start, const float* data, UINT count) = 0;
    virtual HRESULT GetPixelShaderConstantF(UINT start, float* data, UINT count) = 0;
    virtual HRESULT SetPixelShaderConstantI(UINT start, const int* data, UINT count) = 0;
    virtual HRESULT GetPixelShaderConstantI(UINT start, int* data, UINT count) = 0;
    virtual HRESULT SetPixelShaderConstantB(UINT start, const BOOL* data, UINT count) = 0;
    virtual HRESULT GetPixelShaderConstantB(UINT start, BOOL* data, UINT count) = 0;

    virtual HRESULT DrawRectPatch(UINT handle, const float* segments, const D3DRECTPATCH_INFO* info) = 0;
    virtual HRESULT DrawTriPatch(UINT handle, const float* segments, const D3DTRIPATCH_INFO* info) = 0;
    virtual HRESULT DeletePatch(UINT handle) = 0;
    // With a null query only tells whether the type is supported.
    virtual HRESULT CreateQuery(D3DQUERYTYPE type, IDirect3DQuery9** query) = 0;
};

// What textures, surfaces and buffers have in common. Shaders, declarations, state blocks, queries
// and swap chains derive from IUnknown directly, so they can't be passed as resources.
struct IDirect3DResource9 : IUnknown {
    virtual HRESULT GetDevice(IDirect3DDevice9** device) = 0;
    virtual HRESULT SetPrivateData(REFGUID guid, const void* data, DWORD size, DWORD flags) = 0;
    // The size goes both ways: it brings the room in the caller's buffer and returns the size of
    // the data.
    virtual HRESULT GetPrivateData(REFGUID guid, void* data, DWORD* size) = 0;
    virtual HRESULT FreePrivateData(REFGUID guid) = 0;
    // Returns the previous priority, so a caller can restore it.
    virtual DWORD SetPriority(DWORD priority) = 0;
    virtual DWORD GetPriority() = 0;
    virtual void PreLoad() = 0;
    virtual D3DRESOURCETYPE GetType() = 0;
};

// The common type lets SetTexture take flat and cube textures alike. GetType tells them apart
// before a cast.
struct IDirect3DBaseTexture9 : IDirect3DResource9 {
    // Level 0 is the largest, so a higher number leaves out the finest levels. The previous value
    // is returned.
    virtual DWORD SetLOD(DWORD lod) = 0;
    virtual DWORD GetLOD() = 0;
    virtual DWORD GetLevelCount() = 0;
    virtual HRESULT SetAutoGenFilterType(D3DTEXTUREFILTERTYPE type) = 0;
    virtual D3DTEXTUREFILTERTYPE GetAutoGenFilterType() = 0;
    virtual void GenerateMipSubLevels() = 0;
};

struct IDirect3DTexture9 : IDirect3DBaseTexture9 {
    virtual HRESULT GetLevelDesc(UINT level, D3DSURFACE_DESC* desc) = 0;
    // The surface is a view of the level and not a copy: what is drawn or written to it shows in
    // the texture. It comes with a reference of its own.
    virtual HRESULT GetSurfaceLevel(UINT level, IDirect3DSurface9** surface) = 0;
    // A null rectangle locks the whole level. Rows are reached by the pitch that is returned,
    // which can be larger than the width times the size of a pixel. Each lock needs an UnlockRect
    // for the same level before the texture is drawn with.
    virtual HRESULT LockRect(UINT level, D3DLOCKED_RECT* locked, const RECT* rect, DWORD flags) = 0;
    virtual HRESULT UnlockRect(UINT level) = 0;
    virtual HRESULT AddDirtyRect(const RECT* rect) = 0;
};

struct IDirect3DCubeTexture9 : IDirect3DBaseTexture9 {
    virtual HRESULT GetLevelDesc(UINT level, D3DSURFACE_DESC* desc) = 0;
    // A face and a level together name one surface, so a cube with 3 levels has 18 of them.
    virtual HRESULT GetCubeMapSurface(D3DCUBEMAP_FACES face, UINT level, IDirect3DSurface9** surface) = 0;
    virtual HRESULT LockRect(D3DCUBEMAP_FACES face, UINT level, D3DLOCKED_RECT* locked, const RECT* rect,
                             DWORD flags) = 0;
    virtual HRESULT UnlockRect(D3DCUBEMAP_FACES face, UINT level) = 0;
    virtual HRESULT AddDirtyRect(D3DCUBEMAP_FACES face, const RECT* rect) = 0;
};

struct IDirect3DSurface9 : IDirect3DResource9 {
    // Leads back from a surface to what it is part of, such as its texture, if that has the
    // interface asked for. The container comes with a reference.
    virtual HRESULT GetContainer(REFIID iid, void** container) = 0;
    virtual HRESULT GetDesc(D3DSURFACE_DESC* desc) = 0;
    virtual HRESULT LockRect(D3DLOCKED_RECT* locked, const RECT* rect, DWORD flags) = 0;
    virtual HRESULT UnlockRect() = 0;
    // The context must be handed back through ReleaseDC before the surface is used for anything
    // else.
    virtual HRESULT GetDC(HDC* context) = 0;
    virtual HRESULT ReleaseDC(HDC context) = 0;
};

struct IDirect3DVertexBuffer9 : IDirect3DResource9 {
    // Offset 0 with size 0 locks the whole buffer.
    virtual HRESULT Lock(UINT offset, UINT size, void** data, DWORD flags) = 0;
    // The pointer from Lock is no longer valid after this, and the buffer has to be unlocked
    // before it is drawn from.
    virtual HRESULT Unlock() = 0;
    virtual HRESULT GetDesc(D3DVERTEXBUFFER_DESC* desc) = 0;
};

struct IDirect3DIndexBuffer9 : IDirect3DResource9 {
    // For dynamic buffers the flags decide about waiting: discard gives up the old contents, and
    // no-overwrite promises to leave alone what is still being drawn.
    virtual HRESULT Lock(UINT offset, UINT size, void** data, DWORD flags) = 0;
    virtual HRESULT Unlock() = 0;
    virtual HRESULT GetDesc(D3DINDEXBUFFER_DESC* desc) = 0;
};

struct IDirect3DVertexDeclaration9 : IUnknown {
    virtual HRESULT GetDevice(IDirect3DDevice9** device) = 0;
    // With null elements only the count is returned, which includes the closing element, so an
    // array can be allocated before a second call.
    virtual HRESULT GetDeclaration(D3DVERTEXELEMENT9* elements, UINT* count) = 0;
};

struct IDirect3DVertexShader9 : IUnknown {
    virtual HRESULT GetDevice(IDirect3DDevice9** device) = 0;
    // Null data asks for the size in bytes alone. The usual order is one call for the size and one
    // for the code.
    virtual HRESULT GetFunction(void* data, UINT* size) = 0;
};

struct IDirect3DPixelShader9 : IUnknown {
    virtual HRESULT GetDevice(IDirect3DDevice9** device) = 0;
    virtual HRESULT GetFunction(void* data, UINT* size) = 0;
};

// Capture reads the device's present values into the block, but just for the states that the block
// already covers. Apply writes them back to the device, so the pair saves and restores state
// around foreign drawing code.
struct IDirect3DStateBlock9 : IUnknown {
    virtual HRESULT GetDevice(IDirect3DDevice9** device) = 0;
    virtual HRESULT Capture() = 0;
    virtual HRESULT Apply() = 0;
};

// A query is issued, and its result is fetched later with GetData. Kinds that measure a range,
// such as occlusion, are issued at its beginning and at its end.
struct IDirect3DQuery9 : IUnknown {
    virtual HRESULT GetDevice(IDirect3DDevice9** device) = 0;
    virtual D3DQUERYTYPE GetType() = 0;
    virtual DWORD GetDataSize() = 0;
    virtual HRESULT Issue(DWORD flags) = 0;
    // Returns S_FALSE while the result isn't ready, which is not a failure code, so a test with
    // SUCCEEDED alone would take unfinished data for valid.
    virtual HRESULT GetData(void* data, DWORD size, DWORD flags) = 0;
};

// A device starts with one swap chain, and the device's own Present and GetBackBuffer work on it
// or take an index. Further chains allow drawing to several windows with a single device.
struct IDirect3DSwapChain9 : IUnknown {
    virtual HRESULT Present(const RECT* sourceRect, const RECT* destRect, HWND destWindow,
                            const RGNDATA* dirty, DWORD flags) = 0;
    virtual HRESULT GetFrontBufferData(IDirect3DSurface9* destination) = 0;
    virtual HRESULT GetBackBuffer(UINT index, D3DBACKBUFFER_TYPE type, IDirect3DSurface9** surface) = 0;
    virtual HRESULT GetRasterStatus(D3DRASTER_STATUS* status) = 0;
    virtual HRESULT GetDisplayMode(D3DDISPLAYMODE* mode) = 0;
    virtual HRESULT GetDevice(IDirect3DDevice9** device) = 0;
    virtual HRESULT GetPresentParameters(D3DPRESENT_PARAMETERS* parameters) = 0;
};

using LPDIRECT3D9 = IDirect3D9*;
using LPDIRECT3DDEVICE9 = IDirect3DDevice9*;
using LPDIRECT3DBASETEXTURE9 = IDirect3DBaseTexture9*;
using LPDIRECT3DTEXTURE9 = IDirect3DTexture9*;
using LPDIRECT3DCUBETEXTURE9 = IDirect3DCubeTexture9*;
using LPDIRECT3DSURFACE9 = IDirect3DSurface9*;
using LPDIRECT3DVERTEXBUFFER9 = IDirect3DVertexBuffer9*;
using LPDIRECT3DINDEXBUFFER9 = IDirect3DIndexBuffer9*;
using LPDIRECT3DVERTEXDECLARATION9 = IDirect3DVertexDeclaration9*;
using LPDIRECT3DVERTEXSHADER9 = IDirect3DVertexShader9*;
using LPDIRECT3DPIXELSHADER9 = IDirect3DPixelShader9*;

// Identifiers for QueryInterface.
inline constexpr GUID IID_IDirect3D9{
    0x81BDCBCA, 0x64D4, 0x426D, {0xAE, 0x8D, 0xAD, 0x01, 0x47, 0xF4, 0x27, 0x5C}};
// QueryInterface recognizes an interface by these bytes, so they must stay exactly as they are.
// Being inline, each is one object in the whole program, however many sources include the header.
inline constexpr GUID IID_IDirect3DDevice9{
    0xD0223B96, 0xBF7A, 0x43FD, {0x92, 0xBD, 0xA4, 0x3B, 0x0D, 0x82, 0xB9, 0xEB}};
inline constexpr GUID IID_IDirect3DResource9{
    0x05EEC05D, 0x8F7D, 0x4362, {0xB9, 0x99, 0xD1, 0xBA, 0xF3, 0x57, 0xC7, 0x04}};
inline constexpr GUID IID_IDirect3DBaseTexture9{
    0x580CA87E, 0x1D3C, 0x4D54, {0x99, 0x1D, 0xB7, 0xD3, 0xE3, 0xC2, 0x98, 0xCE}};
inline constexpr GUID IID_IDirect3DTexture9{
    0x85C31227, 0x3DE5, 0x4F00, {0x9B, 0x3A, 0xF1, 0x1A, 0xC3, 0x8C, 0x18, 0xB5}};
inline constexpr GUID IID_IDirect3DCubeTexture9{
    0xFFF32F81, 0xD953, 0x473A, {0x92, 0x23, 0x93, 0xD6, 0x52, 0xAB, 0xA9, 0x3F}};
inline constexpr GUID IID_IDirect3DSurface9{
    0x0CFBAF3A, 0x9FF6, 0x429A, {0x99, 0xB3, 0xA2, 0x79, 0x6A, 0xF8, 0xB8, 0x9B}};
inline constexpr GUID IID_IDirect3DVertexBuffer9{
    0xB64BB1B5, 0xFD70, 0x4DF6, {0xBF, 0x91, 0x19, 0xD0, 0xA1, 0x24, 0x55, 0xE3}};
inline constexpr GUID IID_IDirect3DIndexBuffer9{
    0x7C9DD65E, 0xD3F7, 0x4529, {0xAC, 0xEE, 0x78, 0x58, 0x30, 0xAC, 0xDE, 0x35}};
inline constexpr GUID IID_IDirect3DVertexDeclaration9{
    0xDD13C59C, 0x36FA, 0x4098, {0xA8, 0xFB, 0xC7, 0xED, 0x39, 0xDC, 0x85, 0x46}};
inline constexpr GUID IID_IDirect3DVertexShader9{
    0xEFC5557E, 0x6265, 0x4613, {0x8A, 0x94, 0x43, 0x85, 0x78, 0x89, 0xEB, 0x36}};
inline constexpr GUID IID_IDirect3DPixelShader9{
    0x6D3BDBDC, 0x5B02, 0x4415, {0xB8, 0x52, 0xCE, 0x5E, 0x8B, 0xCC, 0xB2, 0x89}};
inline constexpr GUID IID_IDirect3DStateBlock9{
    0xB07C4FE5, 0x310D, 0x4BA8, {0xA2, 0x3C, 0x4F, 0x0F, 0x20, 0x6F, 0x21, 0x8B}};
inline constexpr GUID IID_IDirect3DQuery9{
    0xD9771460, 0xA695, 0x4F26, {0xBB, 0xD3, 0x27, 0xB8, 0x40, 0xB5, 0x41, 0xCC}};
inline constexpr GUID IID_IDirect3DSwapChain9{
    0x794950F2, 0xADFC, 0x458A, {0x90, 0x5E, 0x10, 0xA1, 0x0B, 0x0B, 0x50, 0x3B}};
