/*
 * Loads resources for the holders and refuses textures whose pixels the engine can't use. A
 * texture load demands the resource first, because the attributes can be asked for only while it
 * is loaded, and unloads it again when a check fails. The header readers go through ReadRaw
 * instead and leave m_loaded alone.
 */
#include "engine/resources/ResourceHolders.h"

#include "core/base/CExoDebug.h"
#include "engine/resources/TgaHeader.h"
#include "platform/ByteReader.h"

#include <array>

static bool IsSupportedPixelSize(int32_t bytes) {
    return bytes == 1 || bytes == 3 || bytes == 4;
}

int BinaryDataResource::LoadBytes() {
    // Only the call that loads checks the count, which should be 1 with its own demand. The data
    // stays loaded either way.
    if (!m_loaded && Load() && m_resource->GetDemands() != 1)
        CExoDebug::Assert(__LINE__, __FILE__, "A binary data resource is demanded more than once.");
    return m_loaded;
}

int CZyphraProcessedTexture::LoadTexture() {
    RasterAttributes attributes;
    if (Load() && !(GetProcessedTextureAttrib(&attributes) && IsSupportedPixelSize(attributes.bytesPerPixel)))
        Unload();
    return m_loaded;
}

int CZyphraProcessedTexture::ReadProcessedTextureHeader(RasterAttributes* attributes) {
    // The buffer holds a whole header, so the result of ReadHeader can be dereferenced unchecked.
    std::array<char, CResTXB::HeaderSize> header{};
    if (!m_resource || !m_resource->ReadRaw(header.size(), header.data()))
        return 0;
    *attributes = *CResTXB::ReadHeader(ByteReader(header.data(), header.size()));
    return 1;
}

int CZyphraProcessedTexture::GetProcessedTextureAttrib(RasterAttributes* attributes) const {
    return m_loaded && m_resource->GetTXBAttrib(attributes);
}

int CZyphraTexture::LoadTexture() {
    uint32_t width = 0;
    uint32_t height = 0;
    uint8_t bits = 0;
    // The remainder is tested because 15 / 8 would pass as 1 byte. The product is formed in 64
    // bits, as 65535 x 65535 x 4 overflows 32.
    const bool usable = Load() && m_resource->GetTGAAttrib(&width, &height, &bits) && bits % 8 == 0 &&
                        IsSupportedPixelSize(bits / 8) &&
                        uint64_t{width} * height * (bits / 8) <= GetTextureDataSize();
    if (!usable)
        Unload();
    return m_loaded;
}

int CZyphraTexture::ReadTextureHeader(int32_t* width, int32_t* height, int32_t* bytesPerPixel) {
    TgaFileHeader header;
    if (!m_resource || !m_resource->ReadRaw(sizeof(header), reinterpret_cast<char*>(&header)))
        return 0;
    header.GetMeasures(width, height, bytesPerPixel);
    return 1;
}

int CZyphraTexture::GetTextureAttrib(int32_t* width, int32_t* height, int32_t* bytesPerPixel) const {
    uint32_t across = 0;
    uint32_t down = 0;
    uint8_t bits = 0;
    if (!m_loaded || !m_resource->GetTGAAttrib(&across, &down, &bits))
        return 0;
    *width = static_cast<int32_t>(across);
    *height = static_cast<int32_t>(down);
    *bytesPerPixel = bits / 8;
    return 1;
}
