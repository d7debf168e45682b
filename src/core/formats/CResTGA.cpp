/*
 * Parses a TGA's header, finds where its pixels start and expands run-length packets into a
 * separate buffer. Servicing the resource does this once and keeps the result until the resource
 * is freed; the accessors answer from that result. Pixels that weren't packed aren't copied: only
 * their offset is kept, so a pointer to them is good only while the resource's data stays in
 * place.
 */
#include "core/formats/CResTGA.h"

#include "platform/ByteReader.h"

namespace {

#pragma pack(push, 1)
// Read straight from the file's bytes, so the members must keep this order and have no padding
// between them.
struct TgaHeader {
    uint8_t idLength;
    uint8_t reserved1;
    uint8_t imageType;
    uint16_t reserved2;
    uint16_t colourMapLength;
    uint8_t colourMapBits;
    uint32_t reserved3;
    uint16_t width;
    uint16_t height;
    uint8_t bitsPerPixel;
    uint8_t descriptor;
};
#pragma pack(pop)
static_assert(sizeof(TgaHeader) == 18);

enum ImageType : uint8_t {
    ColourMapped = 1,
    TrueColour = 2,
    Grey = 3,
    PackedColourMapped = 9,
    PackedTrueColour = 10,
};

// In pixels, from the header's seven bits plus one. No byte of input can therefore expand to more
// than 128 bytes.
constexpr size_t LongestPacket = 128;

// Decodes run-length packets until `wanted` bytes are there. The last packet may run past that.
std::optional<std::vector<std::byte>> Unpack(ByteReader in, uint64_t wanted, size_t pixelSize) {
    // Refuses sizes that the file's data can't expand to, before allocating for them.
    if (wanted > in.Left() * LongestPacket)
        return std::nullopt;
    std::vector<std::byte> out;
    out.reserve(wanted);
    while (out.size() < wanted) {
        const auto header = in.Read<uint8_t>();
        // 0x82 is a run: one pixel follows and is repeated 3 times. 0x02 means that 3 separate
        // pixels follow.
        const size_t size = ((header & 0x7F) + 1) * pixelSize;
        const bool isRun = header & 0x80;
        const auto pixels = in.Bytes(isRun ? pixelSize : size);
        if (!in.Ok())
            return std::nullopt;
        // Cuts off what the last packet has beyond the wanted size.
        const size_t end = std::min<uint64_t>(out.size() + size, wanted);
        // Goes round once for separate pixels, and once for each repetition in a run.
        while (out.size() < end)
            out.insert(out.end(), pixels.begin(), pixels.begin() + std::min(pixels.size(), end - out.size()));
    }
    return out;
}

} // namespace

std::optional<TgaImage> ReadTga(ByteReader file) {
    const auto header = file.Read<TgaHeader>();
    // The image's id and then the colour map lie between header and pixels: 256 entries of 24 bits
    // are 768 bytes to skip.
    file.Skip(header.idLength);
    file.Skip(uint64_t(header.colourMapBits / 8) * header.colourMapLength);
    if (!file.Ok())
        return std::nullopt;

    TgaImage image{header.width,
                   header.height,
                   header.bitsPerPixel,
                   static_cast<uint32_t>(file.Position()),
                   static_cast<uint32_t>(file.Left()),
                   {}};
    const size_t bytesPerPixel = header.bitsPerPixel / 8;
    switch (header.imageType) {
    case ColourMapped:
    case TrueColour:
    case Grey:
        return image;
    case PackedTrueColour:
        if (header.bitsPerPixel != 24 && header.bitsPerPixel != 32)
            return std::nullopt;
        break;
    case PackedColourMapped:
        break;
    default:
        return std::nullopt;
    }
    auto unpacked = Unpack(file, uint64_t(header.width) * header.height * bytesPerPixel,
                           header.imageType == PackedTrueColour ? bytesPerPixel : 1);
    if (!unpacked)
        return std::nullopt;
    image.unpacked = std::move(*unpacked);
    image.pixelSize = static_cast<uint32_t>(image.unpacked.size());
    return image;
}

int CResTGA::GetTGAAttrib(uint32_t* width, uint32_t* height, uint8_t* bitsPerPixel) const {
    if (!m_image)
        return 0;
    *width = m_image->width;
    *height = m_image->height;
    *bitsPerPixel = m_image->bitsPerPixel;
    return 1;
}

uint8_t* CResTGA::GetTGADataPtr() {
    if (!m_image)
        return nullptr;
    // An empty buffer means that the pixels are used where they lie in the resource's data.
    return m_image->unpacked.empty() ? static_cast<uint8_t*>(GetData()) + m_image->pixelOffset
                                     : reinterpret_cast<uint8_t*>(m_image->unpacked.data());
}

int CResTGA::OnResourceFreed() {
    // Has to go along with the data, because pixelOffset refers to it.
    m_image.reset();
    return 1;
}

int CResTGA::OnResourceServiced() {
    // A failed parse leaves the image empty, so the next call tries again.
    if (!m_image && GetData())
        m_image = ReadTga(ByteReader(GetData(), GetSize()));
    return m_image.has_value();
}
