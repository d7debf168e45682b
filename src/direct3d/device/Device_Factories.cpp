// The device makes its objects.

#include "direct3d/device/Device.h"
#include "direct3d/device/StateBlock.h"
#include "direct3d/resources/CubeTexture.h"
#include "direct3d/resources/IndexBuffer.h"
#include "direct3d/resources/Query.h"
#include "direct3d/resources/Surface.h"
#include "direct3d/resources/Texture.h"
#include "direct3d/resources/VertexBuffer.h"
#include "direct3d/resources/VertexDeclaration.h"

namespace {

// Hands a new object out, or releases it when making it failed.
template <class Object, class Interface>
HRESULT HandOut(Object* object, HRESULT result, Interface** out) {
    if (FAILED(result)) {
        // Objects are reference counted, so a failed one is given back with Release and not
        // deleted. Clearing the pointer then makes the caller's output null, and nobody is left
        // with a dead object.
        object->Release();
        object = nullptr;
    }
    *out = object;
    return result;
}

// The surface factories that take an output pointer share this. Render targets, depth buffers and
// plain surfaces differ here only in usage, pool and multisampling.
HRESULT CreateSurface(IDirect3DDevice_Mac* device, DWORD usage, UINT width, UINT height, D3DFORMAT format,
                      D3DPOOL pool, D3DMULTISAMPLE_TYPE multiSample, IDirect3DSurface9** surface) {
    // Checked before anything is allocated: the early return has nothing to release, and HandOut
    // can write through the pointer without a test of its own.
    if (!surface)
        return D3DERR_INVALIDCALL;
    auto* created = new IDirect3DSurface_Mac(device, usage, format, pool);
    // Construction and PLXCreate are separate steps because a constructor can't return an HRESULT.
    // PLXCreate runs while the arguments are evaluated, so HandOut sees its finished result.
    return HandOut(created,
                   created->PLXCreate(nullptr, D3DRTYPE_SURFACE, 0, width, height, 0, multiSample, false),
                   surface);
}

} // namespace

HRESULT IDirect3DDevice_Mac::CreateTexture(UINT width, UINT height, UINT levels, DWORD usage,
                                           D3DFORMAT format, D3DPOOL pool, IDirect3DTexture9** texture,
                                           HANDLE*) {
    if (!texture)
        return D3DERR_INVALIDCALL;
    auto* created = new IDirect3DTexture_Mac(this, usage, format, pool);
    return HandOut(created, created->PLXCreate(width, height, levels, false), texture);
}

// Volume textures aren't offered, whatever the arguments are. The output is still cleared, so a
// caller that ignores the result finds null and not a stale pointer.
HRESULT IDirect3DDevice_Mac::CreateVolumeTexture(UINT, UINT, UINT, UINT, DWORD, D3DFORMAT, D3DPOOL,
                                                 IDirect3DVolumeTexture9** texture, HANDLE*) {
    if (texture)
        *texture = nullptr;
    return D3DERR_INVALIDCALL;
}

// Cube faces are square, so one edge length replaces width and height. The shared handle is
// ignored, as in the other factories.
HRESULT IDirect3DDevice_Mac::CreateCubeTexture(UINT edgeLength, UINT levels, DWORD usage, D3DFORMAT format,
                                               D3DPOOL pool, IDirect3DCubeTexture9** texture, HANDLE*) {
    if (!texture)
        return D3DERR_INVALIDCALL;
    auto* created = new IDirect3DCubeTexture_Mac(this, usage, format, pool);
    return HandOut(created, created->PLXCreate(edgeLength, levels), texture);
}

HRESULT IDirect3DDevice_Mac::CreateVertexBuffer(UINT length, DWORD usage, DWORD fvf, D3DPOOL pool,
                                                IDirect3DVertexBuffer9** buffer, HANDLE*) {
    if (!buffer)
        return D3DERR_INVALIDCALL;
    auto* created = new IDirect3DVertexBuffer_Mac(this, usage, pool);
    return HandOut(created, created->PLXCreate(length, fvf), buffer);
}

HRESULT IDirect3DDevice_Mac::CreateIndexBuffer(UINT length, DWORD usage, D3DFORMAT format, D3DPOOL pool,
                                               IDirect3DIndexBuffer9** buffer, HANDLE*) {
    if (!buffer)
        return D3DERR_INVALIDCALL;
    auto* created = new IDirect3DIndexBuffer_Mac(this, usage, format, pool);
    return HandOut(created, created->PLXCreate(length), buffer);
}

// The multisample quality, the lockable flag and the shared handle are ignored. The interface has
// no pool parameter, so the default pool is fixed here.
HRESULT IDirect3DDevice_Mac::CreateRenderTarget(UINT width, UINT height, D3DFORMAT format,
                                                D3DMULTISAMPLE_TYPE multiSample, DWORD, BOOL,
                                                IDirect3DSurface9** surface, HANDLE*) {
    return CreateSurface(this, D3DUSAGE_RENDERTARGET, width, height, format, D3DPOOL_DEFAULT, multiSample,
                         surface);
}

// The quality, the discard flag and the shared handle are ignored, so asking for discard changes
// nothing.
HRESULT IDirect3DDevice_Mac::CreateDepthStencilSurface(UINT width, UINT height, D3DFORMAT format,
                                                       D3DMULTISAMPLE_TYPE multiSample, DWORD, BOOL,
                                                       IDirect3DSurface9** surface, HANDLE*) {
    return CreateSurface(this, D3DUSAGE_DEPTHSTENCIL, width, height, format, D3DPOOL_DEFAULT, multiSample,
                         surface);
}

// The caller picks the pool here, unlike for the two kinds above. The interface offers no
// multisampling for plain surfaces, hence the fixed D3DMULTISAMPLE_NONE.
HRESULT IDirect3DDevice_Mac::CreateOffscreenPlainSurface(UINT width, UINT height, D3DFORMAT format,
                                                         D3DPOOL pool, IDirect3DSurface9** surface, HANDLE*) {
    return CreateSurface(this, 0, width, height, format, pool, D3DMULTISAMPLE_NONE, surface);
}

// Passes true to PLXCreate where BeginStateBlock passes false: this block is complete when it is
// handed out, while the other one is still to be filled by recording.
HRESULT IDirect3DDevice_Mac::CreateStateBlock(D3DSTATEBLOCKTYPE type, IDirect3DStateBlock9** block) {
    if (!block)
        return D3DERR_INVALIDCALL;
    auto* created = new IDirect3DStateBlock_Mac(this);
    return HandOut(created, created->PLXCreate(type, true), block);
}

// There is no output pointer, so on success the new block stays behind for EndStateBlock, which
// finds it in m_recording. Until then setters such as SetTransform and SetRenderState send their
// values to the block and leave the device as it is.
HRESULT IDirect3DDevice_Mac::BeginStateBlock() {
    auto* block = new IDirect3DStateBlock_Mac(this);
    HRESULT result = block->PLXCreate(D3DSBT_ALL, false);
    // Recording starts only on a block that was created. A failure of either step ends in the same
    // Release below, so no half-made block is left.
    if (SUCCEEDED(result))
        result = block->StartRecording();
    if (FAILED(result))
        block->Release();
    return result;
}

HRESULT IDirect3DDevice_Mac::EndStateBlock(IDirect3DStateBlock9** block) {
    if (!block)
        return D3DERR_INVALIDCALL;
    *block = nullptr;
    // The pointer is copied before StopRecording, so the block is still at hand whatever that call
    // does to the member. With no recording under way the call fails, and the output is already
    // null.
    IDirect3DStateBlock_Mac* recorded = m_recording;
    if (!recorded)
        return D3DERR_INVALIDCALL;
    // No AddRef follows: the reference that came with the new object in BeginStateBlock passes to
    // the caller here.
    recorded->StopRecording();
    *block = recorded;
    return S_OK;
}

// With a null output this only tells whether the type is supported.
HRESULT IDirect3DDevice_Mac::CreateQuery(D3DQUERYTYPE type, IDirect3DQuery9** query) {
    // The object is made even when there is no output, because PLXCreate is what decides about the
    // type. Asking and creating therefore can't give different answers.
    auto* created = new IDirect3DQuery9_Mac(this);
    const HRESULT result = created->PLXCreate(type);
    if (query)
        return HandOut(created, result, query);
    // Nobody receives the object on this path, so it is released whether or not PLXCreate
    // succeeded.
    created->Release();
    return result;
}

HRESULT IDirect3DDevice_Mac::CreateVertexDeclaration(const D3DVERTEXELEMENT9* elements,
                                                     IDirect3DVertexDeclaration9** declaration) {
    if (!elements || !declaration)
        return D3DERR_INVALIDCALL;
    auto* created = new IDirect3DVertexDeclaration_Mac(this);
    return HandOut(created, created->PLXCreate(elements), declaration);
}

// The target is level 0 of a texture made for it, not a surface standing alone. The multisample
// type is ignored. The result is a plain pointer, null on failure, and not an HRESULT.
IDirect3DSurface_Mac* IDirect3DDevice_Mac::PLX_CreateDeviceRenderTarget(UINT width, UINT height,
                                                                        D3DFORMAT format,
                                                                        D3DMULTISAMPLE_TYPE) {
    auto* texture = new IDirect3DTexture_Mac(this, D3DUSAGE_RENDERTARGET, format, D3DPOOL_DEFAULT);
    IDirect3DSurface9* surface = nullptr;
    // The order matters: the level is asked for only when the texture was created. One level is
    // requested, and the last argument is true where CreateTexture passes false.
    if (FAILED(texture->PLXCreate(width, height, 1, true)) || FAILED(texture->GetSurfaceLevel(0, &surface))) {
        texture->Release();
        return nullptr;
    }
    // GetSurfaceLevel added a reference for its caller, and this drops it again. The texture isn't
    // released on this path, because the returned surface lives only as long as the texture does.
    surface->Release(); // The texture holds it.
    return static_cast<IDirect3DSurface_Mac*>(surface);
}

// Unlike the render target above, this is a surface of its own with no texture behind it. The
// caller gets the reference that came with the new object. True is the last argument to PLXCreate,
// where CreateSurface passes false.
IDirect3DSurface_Mac*
IDirect3DDevice_Mac::PLX_CreateDeviceDepthStencilSurface(UINT width, UINT height, D3DFORMAT format,
                                                         D3DMULTISAMPLE_TYPE multiSample) {
    auto* surface = new IDirect3DSurface_Mac(this, D3DUSAGE_DEPTHSTENCIL, format, D3DPOOL_DEFAULT);
    if (FAILED(surface->PLXCreate(nullptr, D3DRTYPE_SURFACE, 0, width, height, 0, multiSample, true))) {
        surface->Release();
        return nullptr;
    }
    return surface;
}
