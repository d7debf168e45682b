// The functions that keep all textures: finding, counting, building and ordering them.

#include "engine/backend/D3DRender.h"
#include "engine/backend/Zyphra.h"
#include "engine/text/ConsoleText.h"
#include "engine/textures/CZypTextureBasic.h"
#include "engine/textures/controllers/TextureController.h"
#include "platform/text/Ascii.h"

namespace {

List<int> TextureIndices;
// The highest id among the static textures, worked out together with TextureIndices by
// OrderStaticTextures.
uint32_t maxtexid = 0;

// The textures that ZypTextureFreeAll has forgotten and somebody still holds. The list is never destroyed,
// because a static object may let go of its texture at any point of the program's exit.
List<CZypTextureBasic*>& ForgottenTextures() {
    static auto* const textures = new List<CZypTextureBasic*>;
    return *textures;
}

// Names are cut the same way for searching and for creating, so a name that is too long finds the
// texture it made earlier. Null counts as the empty name.
std::string_view StoredName(const char* name) {
    return std::string_view(name ? name : "").substr(0, CZypTextureBasic::LongestName);
}

// The list must be in the order of the hashes. Different names may share a hash, so the names
// within the equal range are compared too.
CZypTextureBasic* BinaryFindTexture(std::string_view name) {
    for (CZypTextureBasic* texture :
         std::ranges::equal_range(CZypTextureBasic::m_OrderedTextureList, ZypTextureCalculateHashID(name), {},
                                  &CZypTextureBasic::GetHash)) {
        if (EqualsIgnoringCase(texture->GetName(), name))
            return texture;
    }
    return nullptr;
}

// The most opaque first. The list is nearly in order from the last time, and a mean that is no number does no
// harm.
void InsertionSortTexture(List<CZypTextureBasic*>& list) {
    for (int next = 1; next < list.count; ++next) {
        // Means of 0.2, 1 and 0.5 become 1, 0.2, 0.5 and then 1, 0.5, 0.2. Equal means aren't
        // swapped and keep their order.
        for (int i = next; i > 0 && list[i]->GetAlphaMean() > list[i - 1]->GetAlphaMean(); --i)
            std::swap(list[i], list[i - 1]);
    }
}

void OrderStaticTextures() {
    // ZypTextureMakeCurrent looks at this flag, so clearing it here keeps the lists from being
    // ordered again until they change.
    CZypTextureBasic::m_bKindListsChanged = false;
    InsertionSortTexture(CZypTextureBasic::m_StaticTextureList);
    TextureIndices.count = 0;
    maxtexid = 0;
    for (const CZypTextureBasic* texture : CZypTextureBasic::m_StaticTextureList) {
        // A texture of several cells adds an id for each of its slots, and they stay together in
        // the order.
        for (const uint32_t tid : texture->GetTIDs()) {
            TextureIndices.Add(static_cast<int>(tid));
            maxtexid = std::max(maxtexid, tid);
        }
    }
}

CZypTextureBasic* NamedTexture(CZypTexture* texture) {
    // The null texture is turned away, so callers can't give it settings.
    return texture && !texture->IsNull() ? texture->AsCZypTextureBasic() : nullptr;
}

} // namespace

CZypTexture* ZypTextureGet(const char* name) {
    return ZypTextureGetImpl(name, false);
}

CZypTexture* ZypTextureGetImpl(const char* name, bool special) {
    CZypTextureBasic* texture = BinaryFindTexture(StoredName(name));
    if (!texture) {
        texture = new CZypTextureBasic(std::string(StoredName(name)), special);
        texture->AddToOrderedLists();
        texture->Init(texture->GetName());
        // The texture is only queued here. Its device textures are made by the next
        // ZypTextureBuildAndStoreAll that finds a device.
        RefreshTextures.Add(texture);
    }
    // A texture that was found gets a reference as well, so each call has to be matched by a
    // ZypTextureRelease.
    return ZypTextureAddRef(texture);
}

// It holds no resource, and lives as long as the program.
CZypTexture* ZypTextureGetNULL() {
    if (!CZypTextureBasic::cm_pNullTexture) {
        CZypTextureBasic::cm_pNullTexture = new CZypTextureBasic("", false);
        CZypTextureBasic::cm_pNullTexture->m_referenceCount = 1;
    }
    return CZypTextureBasic::cm_pNullTexture;
}

CZypTexture* ZypTextureGetNormalizationCubeMap() {
    return ZypCubeMapAvailable() ? ZypTextureGetImpl(CZypTextureBasic::NormalizationCubeMapName, true)
                                 : nullptr;
}

CZypTexture* ZypTextureAddRef(CZypTexture* texture) {
    if (texture)
        texture->AsCZypTextureBasic()->m_referenceCount++;
    return texture;
}

void ZypTextureRelease(CZypTexture* texture) {
    // The count is lowered before the null texture is told apart, so that one may drop to zero or
    // below and still isn't deleted.
    if (!texture || --texture->AsCZypTextureBasic()->m_referenceCount > 0 || texture->IsNull())
        return;
    // A texture that ZypTextureFreeAll has forgotten must leave that list before it is deleted, or
    // the list would keep a dangling pointer.
    ForgottenTextures().Remove(texture->AsCZypTextureBasic());
    delete texture;
}

uint32_t ZypTextureGetTID(CZypTexture* texture) {
    return texture ? texture->AsCZypTextureBasic()->GetTID() : 0;
}

void ZypTextureBindTID(uint32_t tid, bool cube) {
    D3DRender::BindTexture(
        cube && ZypCubeMapAvailable() ? Zyphra::EnableTextureCubeMap : Zyphra::EnableTexture2D, tid);
}

int ZypTextureSetAttributes(CZypTexture* texture, const char* name) {
    CZypTextureBasic* named = NamedTexture(texture);
    if (!named || !name)
        return 0;
    // The name may differ from the texture's own, which gives it the settings of another resource.
    named->Init(name);
    named->Queue();
    return 1;
}

int ZypTextureMessage(CZypTexture* texture, const char* line) {
    CZypTextureBasic* named = NamedTexture(texture);
    if (!named || !line)
        return 0;
    named->ParseText(line);
    named->Queue();
    return 1;
}

// No reference is added, so the caller must not release the result. With 8 cells, cell 10 becomes
// 2 in Wrap mode and 7 in Clamp mode; other modes pass it on unchanged.
CZypTexture* ZypTextureSetFrame(const char* name, int cell, int mode) {
    CZypTexture* texture = BinaryFindTexture(StoredName(name));
    if (!texture)
        return nullptr;
    const int cells = texture->GetNumX() * texture->GetNumY();
    if (mode == TextureFrameMode::Wrap)
        cell %= cells;
    else if (mode == TextureFrameMode::Clamp)
        cell = std::clamp(cell, 0, cells - 1);
    texture->SetTIDIndex(cell);
    return texture;
}

void ZypTextureMakeCurrent() {
    if (RefreshTextures.count > 0 || CZypTextureBasic::m_bKindListsChanged)
        ZypTextureBuildAndStoreAll();
}

void ZypTextureBuildAndStoreAll() {
    // Without a device the queue is left as it is, and its textures are built by a later call.
    if (!D3DRender::cm_lpd3dDevice)
        return;
    // The count drops before the build starts, so the entry is already off the queue while its
    // texture is being built.
    while (RefreshTextures.count > 0)
        RefreshTextures[--RefreshTextures.count]->BuildAndStoreTexture();
    // Building changes the sampler states of the current stage, and Bind passes over a texture that is bound
    // there.
    if (const uint32_t bound = D3DRender::GetCurrentTID())
        ZypTextureBindTID(bound, false);
    OrderStaticTextures();
}

int ZypTextureSetMem(int) {
    // All textures give up their slots before the first one is built again.
    for (CZypTextureBasic* texture : CZypTextureBasic::m_OrderedTextureList)
        texture->Reset();
    // The whole list replaces the queue, so a texture that was already waiting isn't queued twice.
    RefreshTextures = CZypTextureBasic::m_OrderedTextureList;
    ZypTextureBuildAndStoreAll();
    return 1;
}

void ZypTextureRefreshAll() {
    if (IsConsoleFontLoaded()) {
        ZypFreeFont();
        ZypInitFont();
    }
    ZypTextureSetMem();
}

void ZypTextureFreeAll() {
    List<CZypTextureBasic*>& all = CZypTextureBasic::m_OrderedTextureList;
    // The device textures go in either case. Without g_DeleteBasicTextures the objects stay in the
    // lists and can be built again.
    for (CZypTextureBasic* texture : all)
        texture->ReleaseDeviceTextures();
    if (!g_DeleteBasicTextures)
        return;
    // The delayed release holds a texture for two updates.
    ZypUpdateDelayFreedTextures();
    ZypUpdateDelayFreedTextures();
    while (all.count > 0) {
        // The texture is noted as forgotten before it leaves the ordered lists, so it is on one of
        // them throughout. Taking it out must shorten the list, because the loop runs until that
        // is empty.
        ForgottenTextures().Add(all[0]);
        all[0]->RemoveFromOrderedLists();
    }
    // The ids gathered earlier belong to slots that were released above, so they are collected
    // anew.
    OrderStaticTextures();
}

// The reference is to the list itself, so a caller that keeps it sees the next ordering.
const List<int>& ZypTextureGetOrdering() {
    return TextureIndices;
}

// This is 0 while the static textures have no ids.
uint32_t ZypTextureGetMaxTexID() {
    return maxtexid;
}

void ZypTextureSetModeStatic() {
    g_bModeIsDynamic = false;
}

void ZypTextureSetModeDynamic() {
    g_bModeIsDynamic = true;
}

bool ZypTextureEnvMapDisabled() {
    return CZypTextureBasic::m_bLowEndEnvMapEnabled;
}

void ZypTextureUpdateCurrentFrame() {
    texcurrentframe++;
}

void ZypTextureForceControllerUpdate() {
    for (CZypTextureBasic* texture : CZypTextureBasic::m_OrderedTextureList)
        texture->ForceControllerUpdate();
}
