/*
 * Turns the bytes of a serviced resource into what the getters hand out. CResBytes keeps pointer
 * and size until the resource is freed; CResTXB decodes its fixed header into attributes, and
 * stores them only once the announced pixels are found to fit. Until then its getters answer null
 * and 0.
 */
#include "engine/resources/ResourceClasses.h"

#include "core/base/CExoDebug.h"
#include "platform/ByteReader.h"

namespace {

struct TxbHeader {
    uint32_t pixelDataSize;
    float alphaMean;
    uint16_t width;
    uint16_t height;
    uint8_t formatBits;
    uint8_t mipMaps;
    uint8_t frames;
    uint8_t compressed;
    float byteMean;
    uint8_t unused[108];
};
static_assert(sizeof(TxbHeader) == CResTXB::HeaderSize);

enum FormatBit : uint8_t { OneByte = 1, ThreeBytes = 2, FourBytes = 4 };

int32_t BytesPerPixel(uint8_t bits) {
    // The lowest known bit wins, so 6 gives 3. No known bit gives 0, which
    // CZyphraProcessedTexture::LoadTexture refuses.
    return bits & OneByte ? 1 : bits & ThreeBytes ? 3 : bits & FourBytes ? 4 : 0;
}

} // namespace

int CResBytes::OnResourceServiced() {
    m_bytes = GetData();
    m_byteCount = m_bytes ? GetSize() : 0;
    return m_bytes != nullptr;
}

int CResBytes::OnResourceFreed() {
    m_bytes = nullptr;
    m_byteCount = 0;
    return 1;
}

std::optional<RasterAttributes> CResTXB::ReadHeader(ByteReader file) {
    const auto header = file.Read<TxbHeader>();
    if (!file.Ok())
        return std::nullopt;
    return RasterAttributes{.width = header.width,
                            .height = header.height,
                            .bytesPerPixel = BytesPerPixel(header.formatBits),
                            .compressedSize = header.compressed ? header.pixelDataSize : 0,
                            .size = header.compressed ? 0 : header.pixelDataSize,
                            .frames = header.frames,
                            .alphaMean = header.alphaMean,
                            .byteMean = header.byteMean,
                            .mipMaps = header.mipMaps};
}

int CResTXB::OnResourceServiced() {
    std::optional<RasterAttributes> attributes = ReadHeader(ByteReader(GetData(), GetData() ? GetSize() : 0));
    // The header test must come first, since under 128 bytes the subtraction would wrap around. Of
    // 1000 bytes, 872 remain for pixels and settings.
    if (!attributes || attributes->StoredSize() > GetSize() - HeaderSize)
        return 0;
    // Only a warning: the resource still loads, and all bytes behind the header count as settings.
    if (attributes->StoredSize() == 0)
        CExoDebug::Warning(__LINE__, __FILE__, "Bad binary texture format!");
    attributes->txiSize = static_cast<int32_t>(GetSize() - HeaderSize - attributes->StoredSize());
    m_attributes = attributes;
    return 1;
}

int CResTXB::OnResourceFreed() {
    m_attributes.reset();
    return 1;
}

int CResTXB::GetTXBAttrib(RasterAttributes* attributes) const {
    if (m_attributes)
        *attributes = *m_attributes;
    return m_attributes.has_value();
}
