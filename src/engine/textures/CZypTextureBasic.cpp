/*
 * Keeps textures in their global lists and handles their format, current cell and binding. A
 * texture takes part in the lists and in RefreshTextures only between AddToOrderedLists and
 * RemoveFromOrderedLists, and m_listed records this.
 */
#include "engine/textures/CZypTextureBasic.h"

#include "engine/backend/D3DRender.h"
#include "engine/textures/controllers/TextureController.h"
#include "engine/textures/device/StoredLevels.h"
#include "platform/text/Ascii.h"

// Textures of equal hash stay in the order of their insertion.
static void InsertTexture(List<CZypTextureBasic*>& list, CZypTextureBasic* texture) {
    const auto place = std::ranges::upper_bound(list, texture->GetHash(), {}, &CZypTextureBasic::GetHash);
    list.Insert(texture, static_cast<int>(place - list.begin()));
}

// Multiplies the lower-case character codes modulo 65101: "ab" gives 97 * 98 = 9506. The order of
// the letters doesn't count, so "ba" collides with it, and an equal hash doesn't prove an equal
// name.
uint16_t ZypTextureCalculateHashID(std::string_view name) {
    constexpr int32_t modulus = 65101;
    int32_t hash = name.empty() ? 0 : 1;
    for (const char character : name)
        hash = hash * static_cast<signed char>(AsciiLower(character)) % modulus;
    return static_cast<uint16_t>(hash);
}

CZypTextureBasic::CZypTextureBasic(std::string name, bool special)
    : m_name(std::move(name))
    , m_hash(ZypTextureCalculateHashID(m_name))
    , m_special(special)
    , m_dynamic(g_bModeIsDynamic) {}

CZypTextureBasic::~CZypTextureBasic() {
    ReleaseDeviceTextures();
    RemoveFromOrderedLists();
}

void CZypTextureBasic::AddToOrderedLists() {
    InsertTexture(m_OrderedTextureList, this);
    KindList().Add(this);
    m_listed = true;
}

void CZypTextureBasic::RemoveFromOrderedLists() {
    if (!std::exchange(m_listed, false))
        return;
    m_OrderedTextureList.Remove(this);
    KindList().Remove(this);
    RefreshTextures.Remove(this);
}

void CZypTextureBasic::Queue() {
    if (m_listed)
        RefreshTextures.AddUnique(this);
}

void CZypTextureBasic::SetIsDynamic(bool dynamic) {
    if (!m_listed)
        return;
    // KindList chooses by m_dynamic, so the texture must leave its old list before the flag
    // changes.
    KindList().Remove(this);
    m_dynamic = dynamic;
    KindList().Add(this);
    m_bKindListsChanged = true;
}

void CZypTextureBasic::SetIsEnvironmentMapped(bool mapped) {
    Set(m_settings.environmentMapped, mapped);
    if (mapped)
        Queue();
}

Zyphra::ZyphraTextureFormats CZypTextureBasic::GetTextureFormat() {
    // An uncompressed picture can't be DXT1, so the format is derived from the bytes per pixel and
    // stored.
    if (!m_compressedSize && m_format == Zyphra::FormatDXT1)
        m_format = FormatOfPixels(m_bytesPerPixel, false);
    return m_format;
}

void CZypTextureBasic::SetTextureFormat(Zyphra::ZyphraTextureFormats format) {
    if (!m_compressedSize)
        Set(m_format, format);
}

// 0 stands for the first cell and also for a current TID that isn't in the grid.
int CZypTextureBasic::GetTIDIndex() const {
    const auto found = std::ranges::find(m_tids, m_currentTid);
    return found == m_tids.end() ? 0 : static_cast<int>(found - m_tids.begin());
}

void CZypTextureBasic::SetTIDIndex(int cell) {
    if (cell >= 0 && cell < std::ssize(m_tids))
        m_currentTid = m_tids[cell];
}

void CZypTextureBasic::Bind() {
    // When the TID is already current, the controller isn't run and the mark stays as it was.
    if (m_currentTid != 0 && m_currentTid == D3DRender::GetCurrentTID())
        return;
    ZypTextureBindTID(m_currentTid, IsCubeMap());
    if (m_controller)
        m_controller->Control();
    m_boundMark = true;
}

void CZypTextureBasic::ForceControllerUpdate() {
    if (!m_boundMark || !m_controller)
        return;
    Bind();
    // Cleared after Bind, which may set it.
    m_boundMark = false;
}
