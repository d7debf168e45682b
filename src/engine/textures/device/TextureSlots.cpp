// The slots of the back end's textures, their sampler records, and binding.

#include "engine/textures/device/TextureSlots.h"

#include "direct3d/d3dx9.h"
#include "engine/backend/D3DRender.h"
#include "engine/backend/PlayerFiles.h"
#include "engine/backend/RenderSystem.h"
#include "engine/textures/CZypTexture.h"
#include "engine/textures/TextureSettings.h"
#include "platform/win32/windows.h"

#include <bit>
#include <string>

using namespace Zyphra;

namespace {

// Slot 0 is never handed out; as a TID it means that there is no texture.
bool IsSlot(uint32_t tid) {
    return tid > 0 && tid < static_cast<uint32_t>(D3DRender::cm_listTextureInfo.count);
}

IDirect3DBaseTexture9* TextureInSlot(uint32_t tid) {
    return IsSlot(tid) ? D3DRender::cm_listTextureList[tid] : nullptr;
}

// The device is asked, because some callers set a stage without recording its TID.
void TakeOffAllStages(IDirect3DBaseTexture9* texture) {
    for (uint32_t stage = 0; stage < D3DRender::TextureStageCount; ++stage) {
        Held<IDirect3DBaseTexture9> bound;
        // Direct3D adds a reference for the pointer it returns, so each one is held and given back
        // within the turn.
        D3DRender::cm_lpd3dDevice->GetTexture(stage, Into(bound));
        if (bound.get() == texture)
            D3DRender::ClearStage(stage);
    }
}

D3DTEXTUREFILTERTYPE DeviceMipFilter(TextureInfo::MipFilter filter) {
    return filter == TextureInfo::MipFilter::Point    ? D3DTEXF_POINT
           : filter == TextureInfo::MipFilter::Linear ? D3DTEXF_LINEAR
                                                      : D3DTEXF_NONE;
}

void ApplySampler(const TextureInfo& info, uint32_t stage) {
    // A cube map is clamped whatever its record says, since the faces would otherwise wrap at
    // their edges.
    D3DRender::SetTextureParameteri(TexAddressU, info.m_cube ? TexClamp : info.m_addressU);
    D3DRender::SetTextureParameteri(TexAddressV, info.m_cube ? TexClamp : info.m_addressV);
    D3DRender::SetTextureParameteri(TexAddressW, info.m_cube ? TexClamp : info.m_addressW);
    D3DRender::SetTextureParameteri(TexMinFilter, info.m_minification);
    D3DRender::SetTextureParameteri(TexMagFilter, info.m_magnification);
    Dx9State::SetSamplerState(stage, D3DSAMP_MIPFILTER, DeviceMipFilter(info.m_mipFilter));
}

} // namespace

uint32_t D3DRender::TakeTextureSlot() {
    // The search goes by the records and not by the textures, because a slot is taken before its
    // texture exists.
    int tid = 1;
    while (tid < cm_listTextureInfo.count && cm_listTextureInfo[tid])
        ++tid;
    // Both lists grow together, so that a TID is valid in either. On empty lists this adds two
    // entries, the unused 0 and the new 1.
    while (tid >= cm_listTextureInfo.count) {
        cm_listTextureInfo.Add(nullptr);
        cm_listTextureList.Add(nullptr);
    }
    // The record marks the slot as taken until ReleaseTextureSlot clears it.
    cm_listTextureInfo[tid] = new TextureInfo;
    return tid;
}

void D3DRender::ReleaseTextureSlot(uint32_t tid) {
    if (!IsSlot(tid))
        return;
    // The lists are emptied at once, but texture and record live until the function returns. The
    // comparisons below therefore still work with live objects, and no stage or current pointer is
    // left referring to them afterwards.
    const Held<IDirect3DBaseTexture9> texture(std::exchange(cm_listTextureList[tid], nullptr));
    const std::unique_ptr<TextureInfo> info(std::exchange(cm_listTextureInfo[tid], nullptr));
    if (texture && cm_lpd3dDevice)
        TakeOffAllStages(texture.get());
    std::ranges::replace(cm_nD3DCurrentTID, tid, 0u);
    if (cm_pCurrentProcessingTexture == texture.get())
        cm_pCurrentProcessingTexture = nullptr;
    if (cm_pCurrentProcessingTextureInfo == info.get())
        cm_pCurrentProcessingTextureInfo = nullptr;
}

// Needs a valid current index, which BindTexture sets. Whatever the slot held is released together
// with its record, so earlier pointers to that record are dead, and callers must go on with the
// returned one.
TextureInfo& StoreInCurrentSlot(Held<IDirect3DBaseTexture9> texture) {
    const int tid = D3DRender::cm_nCurrentProcessingTextureIndex;
    D3DRender::ReleaseTextureSlot(tid);
    // Ownership passes to the list as a raw pointer, and ReleaseTextureSlot takes it back. The
    // current pointer is only a second view of the same texture.
    D3DRender::cm_pCurrentProcessingTexture = D3DRender::cm_listTextureList[tid] = texture.release();
    D3DRender::cm_pCurrentProcessingTextureInfo = D3DRender::cm_listTextureInfo[tid] = new TextureInfo;
    return *D3DRender::cm_pCurrentProcessingTextureInfo;
}

void D3DRender::BindTexture(ZyphraEnableEnums, uint32_t tid) {
    // TID 0 is the usual way to unbind. The current index stays as it was, so a later creation
    // would still go to the slot bound before.
    if (!IsSlot(tid)) {
        ClearStage(cm_uiCurrentStage);
        return;
    }
    // Set before the test for a texture, because a new slot is bound while it is still empty, and
    // the creating functions then fill the current slot. The stage keeps what it had in that case.
    cm_nCurrentProcessingTextureIndex = static_cast<int32_t>(tid);
    cm_pCurrentProcessingTexture = cm_listTextureList[tid];
    if (!cm_pCurrentProcessingTexture)
        return;
    ApplySampler(*cm_listTextureInfo[tid], cm_uiCurrentStage);
    cm_lpd3dDevice->SetTexture(cm_uiCurrentStage, cm_pCurrentProcessingTexture);
    // Recorded so that ReleaseTextureSlot can clear the entry when the slot goes.
    cm_nD3DCurrentTID[cm_uiCurrentStage] = tid;
}

void SetFilters(TextureInfo& info, const CZypTexture& texture, bool mipMapped) {
    using MipFilter = TextureInfo::MipFilter;
    // A filter setting other than Point and Linear still smooths within a level, but doesn't use
    // the device's mip filter.
    const bool point = texture.GetFilter() == TextureSettings::Point;
    info.m_mipFilter = point                                            ? MipFilter::Point
                       : texture.GetFilter() == TextureSettings::Linear ? MipFilter::Linear
                                                                        : MipFilter::None;
    info.m_magnification = point ? TexNearest : TexLinear;
    // Without mip maps the minification must not name a mipmap mode, so it repeats the
    // magnification.
    info.m_minification = !mipMapped ? info.m_magnification : point ? TexNearestMipmap : TexLinearMipmap;
}

void D3DRender::InitializeTextureInfo(TextureInfo* info, const CZypTexture* texture, bool clamp,
                                      ZyphraTexParamTargets) {
    // Only the lowest bit of the clamp setting is looked at, and it governs both directions. The
    // clamp argument overrules it for textures that can't repeat.
    info->m_addressU = info->m_addressV = clamp || (texture->GetClamp() & 1) ? TexClampToEdge : TexRepeat;
    SetFilters(*info, *texture, texture->GetMipMap());
    // The record alone would take effect only at the next BindTexture, so the values are also set
    // right away.
    SetTextureParameteri(TexAddressU, info->m_addressU);
    SetTextureParameteri(TexAddressV, info->m_addressV);
    SetTextureParameteri(TexMagFilter, info->m_magnification);
    SetTextureParameteri(TexMinFilter, info->m_minification);
}

int WantedLevels(const CZypTexture& texture) {
    // Callers compare the result with 1 to decide whether to allocate a chain.
    return texture.GetMipMap() ? texture.GetNumMipMaps() : 1;
}

int MipLevelCap(int width, int height) {
    // One less than the number of levels that the shorter side has: 256 x 64 gives 7 - 1 = 6. A
    // side of 1 gives 0, so callers that need a level must raise it.
    return std::bit_width(static_cast<unsigned>(std::min(width, height))) - 1;
}

bool HasPowerOfTwoSides(const CZypTexture& texture) {
    // Zero has no bit set, so a texture without measures fails this test too.
    return std::has_single_bit<unsigned>(texture.GetWidth()) &&
           std::has_single_bit<unsigned>(texture.GetHeight());
}

int D3DRender::SaveTextureToFile(CZypTexture* texture) {
    if (!texture || !texture->AsCZypTextureBasic())
        return 0;
    // Null for an invalid TID as well as for a slot that has no texture yet; both are logged as a
    // missing texture.
    IDirect3DBaseTexture9* deviceTexture = TextureInSlot(ZypTextureGetTID(texture));
    if (!deviceTexture) {
        RenderSystem::Log("SaveTextureToFile(): No device texture for %s!\n", texture->GetName());
        return 0;
    }
    // A texture's name comes from the game's data, and must not lead out of the folder.
    std::string name = texture->GetName();
    std::ranges::replace_if(
        name, [](char c) { return c == '/' || c == '\\' || c == ':'; }, '_');
    // The result isn't looked at, because the call also fails when the folder is already there. If
    // it is really missing, the save below fails and 0 is returned.
    CreateDirectoryA(PlayerFile("TexSave").c_str(), nullptr);
    return SUCCEEDED(D3DXSaveTextureToFileA(PlayerFile("TexSave\\" + name + ".dds").c_str(), D3DXIFF_DDS,
                                            deviceTexture, nullptr));
}
