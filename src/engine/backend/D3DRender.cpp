// The life cycle of the back end.

#include "engine/backend/D3DRender.h"

#include "direct3d/Held.h"
#include "direct3d/d3dx9.h"
#include "engine/backend/BufferPools.h"
#include "engine/backend/RenderSystem.h"
#include "engine/models/binary/IODispatcher.h"
#include "engine/scene/grass/CZypGrassInfo.h"
#include "engine/shading/VertexPrograms.h"
#include "engine/text/FCString.h"
#include "engine/textures/TextureInfo.h"

// Defined here because the header only forward-declares the class, which isn't enough for an
// inline static member.
VertexProgramManager D3DRender::cm_VertexProgramManager;

namespace {

constexpr int FirstSlotCount = 16;
constexpr uint32_t FirstSkinVertices = 8192;

constexpr ID3DXMatrixStack** MatrixStacks[] = {&D3DRender::cm_pWorldStack, &D3DRender::cm_pViewStack,
                                               &D3DRender::cm_pProjectionStack, &D3DRender::cm_pTextureStack};

constexpr struct {
    ImmRender* renderer;
    uint32_t capacity;
} ImmediateRenderers[] = {
    {&D3DRender::m_irVT, ImmRender::DefaultCapacity},
    {&D3DRender::m_irVTC, 65536},
    {&D3DRender::m_irVT2, 4},
    {&D3DRender::m_irVT3, 4},
    {&D3DRender::m_irVT4, 24},
};

// The skin buffer starts at 8192 * 24 = 196608 bytes, and is back at that size whenever the
// buffers are remade.
constexpr struct {
    IDirect3DVertexBuffer9** buffer;
    uint32_t size;
} SharedBuffers[] = {
    {&D3DRender::lpVbVTC, D3DRender::SharedBufferVertices * sizeof(RenderVertexVTC)},
    {&D3DRender::lpVbVT, D3DRender::SharedBufferVertices * sizeof(RenderVertexVT)},
    {&D3DRender::lpVbSkin, FirstSkinVertices* D3DRender::SkinVertexSize},
};

void DestroyDynamicBuffers() {
    for (const auto& [renderer, capacity] : ImmediateRenderers)
        renderer->Destroy();
    for (const auto& [buffer, size] : SharedBuffers)
        ReleaseAndClear(*buffer);
}

// Dynamic buffers can't be in the managed pool, and a device can't be reset while buffers of the
// default pool exist. So ShutdownForDevice destroys them and they are made anew here. A failure is
// logged, and the next buffer is still tried.
void CreateDynamicBuffers() {
    DestroyDynamicBuffers();
    for (const auto& [renderer, capacity] : ImmediateRenderers)
        renderer->Init(capacity);
    for (const auto& [buffer, size] : SharedBuffers) {
        const HRESULT result = D3DRender::cm_lpd3dDevice->CreateVertexBuffer(
            size, D3DUSAGE_DYNAMIC | D3DUSAGE_WRITEONLY, 0, D3DPOOL_DEFAULT, buffer, nullptr);
        RenderSystem::LogError(result, __FILE__, __LINE__);
    }
}

// Slot 0 stays empty: it means no texture, or no program.
void ReserveSlots() {
    // Only tops a list up to 16 entries, so a second call, or one after a reset with 40 slots in
    // use, changes nothing and the ids stay valid.
    const auto reserve = [](auto& slots) {
        while (slots.count < FirstSlotCount)
            slots.Add(nullptr);
    };
    reserve(D3DRender::cm_listTextureInfo);
    reserve(D3DRender::cm_listTextureList);
    reserve(D3DRender::cm_listShaderObjects);
}

void DestroySlots() {
    for (IDirect3DBaseTexture9*& texture : D3DRender::cm_listTextureList)
        ReleaseAndClear(texture);
    for (TextureInfo* info : D3DRender::cm_listTextureInfo)
        delete info;
    for (ZyphraShaderObject* object : D3DRender::cm_listShaderObjects)
        delete object;
    // Emptying the lists matters as much as the deletes: Shutdown comes here again after
    // ShutdownForDevice, and would otherwise delete the same objects twice.
    D3DRender::cm_listTextureList = {};
    D3DRender::cm_listTextureInfo = {};
    D3DRender::cm_listShaderObjects = {};
    D3DRender::cm_nCurrentProcessingTextureIndex = 0;
    D3DRender::cm_pCurrentProcessingTexture = nullptr;
    D3DRender::cm_pCurrentProcessingTextureInfo = nullptr;
}

// The device holds a reference to whatever is bound, so this goes before the shaders, buffers and
// textures are released; otherwise they would outlive their release.
void UnbindEverything(IDirect3DDevice9& device) {
    device.SetPixelShader(nullptr);
    device.SetVertexShader(nullptr);
    device.SetVertexDeclaration(nullptr);
    Dx9State::SetStreamSource(0, nullptr, 0, 0);
    Dx9State::SetStreamSource(1, nullptr, 0, 0);
    device.SetIndices(nullptr);
    for (uint32_t stage = 0; stage < D3DRender::TextureStageCount; stage++)
        D3DRender::ClearStage(stage);
}

// The next device starts with the default states, so what was set last must not be taken as still set.
void ForgetStates() {
    // No real pair matches NoBlendMode, so the next SetBlendMode reaches the device. KEEP is
    // Direct3D's own default for the stencil operations.
    D3DRender::nCurrentSrcBlendMode = D3DRender::nCurrentDstBlendMode = D3DRender::NoBlendMode;
    D3DRender::cm_eStencilFailState = D3DSTENCILOP_KEEP;
    D3DRender::cm_eStencilZFailState = D3DSTENCILOP_KEEP;
    D3DRender::cm_eStencilPassState = D3DSTENCILOP_KEEP;
    D3DRender::cm_bProgramLoaded = 0;
}

} // namespace

// Needs no device. Clearing hasShutdown lets Shutdown do its work again after this start.
void D3DRender::InitRenderSystem() {
    hasShutdown = false;
    for (ID3DXMatrixStack** stack : MatrixStacks) {
        ReleaseAndClear(*stack);
        if (FAILED(D3DXCreateMatrixStack(0, stack)))
            return;
        (*stack)->LoadIdentity();
    }
    cm_dwCurrentTransformState = Zyphra::TransformWorld;
    SetColor4f(0.8f, 0.8f, 0.8f, 1);
    DestroySlots();
    ReserveSlots();
}

// The old device is still the current one during ShutdownForDevice, which unbinds everything from
// it. Null only tears down.
void D3DRender::SetD3DDevice(IDirect3DDevice9* device) {
    if (cm_lpd3dDevice)
        ShutdownForDevice();
    cm_lpd3dDevice = device;
    if (device)
        InitRenderSystemForDevice();
}

void D3DRender::InitRenderSystemForDevice() {
    ReserveSlots();
    InitBrightenCurves(!g_bDeviceResetting);
    AllocateClassTextures();
    LoadPixelShaders();
    CreateDynamicBuffers();
    // Closes the pair that BackUpGraphics opened in ShutdownForDevice, so g_bDeviceResetting must
    // keep its value from that call to this one.
    if (g_bDeviceResetting)
        RestoreGraphics();
    cm_bPixelFlareThreshholdDirty = 1;
    cm_VertexProgramManager.Initialize();
}

void D3DRender::ShutdownForDevice() {
    if (cm_lpd3dDevice)
        UnbindEverything(*cm_lpd3dDevice);
    ForgetStates();
    cm_VertexProgramManager.DestroyShaders();
    ReleasePixelShaders();
    DestroyDynamicBuffers();
    FCString_Clean();
    // Textures live in the managed pool, which outlasts a reset.
    if (g_bDeviceResetting) {
        BackUpGraphics();
    } else {
        DestroySlots();
        cm_listViewPortStack = {};
    }
    DestroyClassTextures();
}

void D3DRender::InitExtensions() {
    if (cm_lpd3dDevice)
        cm_lpd3dDevice->GetDeviceCaps(&cm_deviceCaps);
}

void D3DRender::Shutdown(int flag) {
    if (!flag || hasShutdown)
        return;
    hasShutdown = true;
    // A reset that was still due is dropped.
    g_bDeviceResetting = false;
    EndScene();

    ZypGrassCleanInfo();
    IODispatcher::Clean();
    // With the reset flag cleared, this destroys the slots instead of backing up the pools. The
    // DestroySlots below covers the case without a device.
    if (cm_lpd3dDevice)
        ShutdownForDevice();
    for (ID3DXMatrixStack** stack : MatrixStacks)
        ReleaseAndClear(*stack);
    ShutdownPool();
    DestroySlots();
    // Both pointers are dropped without a release, as they came from RenderSystem, which shuts
    // down last.
    cm_lpd3dDevice = nullptr;
    cm_lpd3d = nullptr;
    RenderSystem::Shutdown();
}

void D3DRender::BackUpGraphics() {
    // Counts even without a device, so that pairs stay balanced. Two nested pairs take the guard
    // through 0, 1, 2, 1, 0: the buffers are backed up on leaving 0 and restored on the return to
    // it.
    if (g_bBackUpGuard++ == 0 && cm_lpd3dDevice)
        ZypDirectX::RequestPoolManager::GetRef().BackUpBuffers();
}

void D3DRender::RestoreGraphics() {
    if (g_bBackUpGuard-- == 1 && cm_lpd3dDevice)
        ZypDirectX::RequestPoolManager::GetRef().RestoreBuffers();
}
