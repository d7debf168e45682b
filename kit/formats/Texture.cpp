/*
 * Turns pictures of equal size into one processed texture: a header of 128 bytes, the pixels with
 * their mip levels, and the lines of settings. The input is checked first, since the later steps
 * index and divide without further tests. The body is built before the header, which needs its
 * size and the mean of its channels. Each picture is unpacked into texels once, then written and
 * halved in turn until its levels are done.
 */
#include "kit/formats/Texture.h"

#include "kit/formats/TextureBlocks.h"

#include <algorithm>
#include <bit>
#include <stdexcept>

namespace kit {
namespace {

constexpr size_t TextureHeaderSize = 128;
constexpr size_t CellAlignment = 128;
constexpr size_t CubeFaces = 6;
constexpr size_t Green = 1;

enum FormatBit : uint8_t { OneByte = 1, ThreeBytes = 2, FourBytes = 4 };

// One mip level of one picture.
class Level {
public:
    // Needs 24 or 32 bits per pixel. A picture of 24 bits leaves the fourth channel at 255, so it
    // counts as opaque in every format.
    explicit Level(const Image& image)
        : m_width(image.width)
        , m_height(image.height) {
        const size_t size = image.bits / 8;
        for (size_t at = 0; at < image.pixels.size(); at += size) {
            Texel& texel = m_texels.emplace_back(Texel{0, 0, 0, 255});
            for (size_t channel = 0; channel < size; ++channel)
                texel[channel] = std::to_integer<int>(image.pixels[at + channel]);
        }
    }

    // Each new texel is the rounded mean of a 2 x 2 square: 0, 0, 1, 1 give (2 + 2) / 4 = 1. A
    // side of 1 stays 1, and the square then takes the same row or column twice. With an odd side
    // above 1 the last row or column is left out: 5 becomes 2, which reads columns 0 to 3.
    void Halve() {
        const size_t width = std::max<size_t>(m_width / 2, 1), height = std::max<size_t>(m_height / 2, 1);
        std::vector<Texel> halved(width * height);
        for (size_t i = 0; i < halved.size(); ++i) {
            const size_t x = i % width * 2, y = i / width * 2;
            for (size_t c = 0; c <= ALPHA; ++c)
                halved[i][c] =
                    (At(x, y)[c] + At(x + 1, y)[c] + At(x, y + 1)[c] + At(x + 1, y + 1)[c] + 2) / 4;
        }
        // The old measures must last until here, because At finds the texels by them.
        m_width = width;
        m_height = height;
        m_texels = std::move(halved);
    }

    // Grey and ColourAlpha are stored in Morton order and Colour row by row. The compressed
    // formats go block by block instead.
    void Write(ByteWriter& out, TextureFormat format) const {
        if (format == TextureFormat::Dxt1 || format == TextureFormat::Dxt5)
            return WriteBlocks(out, format == TextureFormat::Dxt5);
        for (size_t i = 0; i < m_texels.size(); ++i) {
            const Texel& texel = format == TextureFormat::Colour ? m_texels[i] : InMortonOrder(i);
            if (format == TextureFormat::Grey)
                out.U8(texel[Green]);
            else
                out.U8(texel[0]).U8(texel[1]).U8(texel[2]);
            if (format == TextureFormat::ColourAlpha)
                out.U8(texel[ALPHA]);
        }
    }

    // From 0 to 1.
    double Mean(size_t channel) const {
        double sum = 0;
        for (const Texel& texel : m_texels)
            sum += texel[channel];
        return sum / 255 / m_texels.size();
    }

private:
    // The last row and column go on beyond the edges.
    const Texel& At(size_t x, size_t y) const {
        return m_texels[std::min(y, m_height - 1) * m_width + std::min(x, m_width - 1)];
    }

    // Squares of the shorter side follow one another. Within each, the even bits of the index are x, the odd
    // ones y.
    const Texel& InMortonOrder(size_t index) const {
        // In a level of 8 x 4 the side is 4, so index 22 lies in square 1, which starts at x = 4.
        // Its remaining bits, 0110, add 2 to x and 1 to y, giving (6, 1). The loop ends before it
        // reaches the bits that number the square. This needs sides that are powers of two.
        const size_t side = std::min(m_width, m_height), square = index / (side * side);
        size_t x = m_width > m_height ? square * side : 0, y = m_width > m_height ? 0 : square * side;
        for (size_t bit = 1; bit < side; bit *= 2, index /= 4) {
            x += index & 1 ? bit : 0;
            y += index & 2 ? bit : 0;
        }
        return At(x, y);
    }

    // A level of 2 x 2 still fills a whole block, its last row and column being repeated.
    void WriteBlocks(ByteWriter& out, bool withAlpha) const {
        for (size_t y = 0; y < m_height; y += 4)
            for (size_t x = 0; x < m_width; x += 4) {
                TexelBlock block;
                for (size_t i = 0; i < block.size(); ++i)
                    block[i] = At(x + i % 4, y + i / 4);
                if (withAlpha)
                    WriteAlphaBlock(out, block);
                WriteColourBlock(out, block);
            }
    }

    size_t m_width;
    size_t m_height;
    std::vector<Texel> m_texels;
};

void Require(bool condition, const char* complaint) {
    if (!condition)
        throw std::invalid_argument(complaint);
}

// The order counts: the first test makes pictures[0] usable, and the test of across precedes the
// divisions by it in the header and the settings.
void Check(const Texture& texture) {
    Require(!texture.pictures.empty() && !texture.pictures[0].pixels.empty(), "a texture needs a picture");
    const Image& first = texture.pictures[0];
    for (const Image& picture : texture.pictures) {
        Require(picture.width == first.width && picture.height == first.height,
                "the pictures of a texture differ in size");
        Require((picture.bits == 24 || picture.bits == 32) &&
                    picture.pixels.size() == size_t{picture.width} * picture.height * picture.bits / 8,
                "the image's measures and its pixels don't agree");
    }
    Require(texture.format == TextureFormat::Colour ||
                (std::has_single_bit(first.width) && std::has_single_bit(first.height)),
            "the sides of a texture must be powers of two");
    Require(texture.across > 0 && texture.pictures.size() % texture.across == 0,
            "the last row of the sheet isn't full");
    Require(texture.across == 1 || texture.layout == Texture::Layout::Sheet,
            "only a sheet has cells side by side");
    Require(texture.layout != Texture::Layout::Cube ||
                (texture.pictures.size() == CubeFaces && first.width == first.height),
            "a cube needs six square faces");
    Require(texture.layout != Texture::Layout::Volume ||
                (texture.levels == 1 && texture.pictures.size() <= UINT8_MAX),
            "a volume has one level and at most 255 slices");
}

int LevelCount(const Texture& texture) {
    // The bit width is the number of halvings down to 1 plus one: 256 gives 9 levels, 5 gives 3
    // (5, 2, 1). A larger request is cut to that.
    const int all = std::bit_width(std::max(texture.pictures[0].width, texture.pictures[0].height));
    return texture.levels > 0 ? std::min(texture.levels, all) : all;
}

struct Body {
    Bytes pixels;
    std::array<double, 4> channelMeans{};
};

// The levels of one picture follow one another directly, and the next picture comes after all of
// them.
Body WriteBody(const Texture& texture) {
    Body body;
    ByteWriter out;
    for (const Image& picture : texture.pictures) {
        // The negated unsigned size leaves just the missing bytes: after 200 bytes come 56 zeros,
        // to reach 256, and after 256 none. The slices of a volume stay packed.
        if (texture.layout != Texture::Layout::Volume)
            out.Zeros(-out.Size() % CellAlignment);
        Level level(picture);
        // The means come from the full size, before any halving. Dividing by the number of
        // pictures makes the sum an average over all of them.
        for (size_t channel = 0; channel <= ALPHA; ++channel)
            body.channelMeans[channel] += level.Mean(channel) / texture.pictures.size();
        for (int i = 0; i < LevelCount(texture); ++i) {
            if (i > 0)
                level.Halve();
            level.Write(out, texture.format);
        }
    }
    body.pixels = out.Take();
    return body;
}

// Writes exactly 128 bytes, the unused rest as zeros. For a sheet or a cube the measures span all
// cells, so six faces with across = 1 give six times the height; a volume has the measures of one
// slice and states its depth separately.
void WriteHeader(ByteWriter& out, const Texture& texture, const Body& body) {
    using enum TextureFormat;
    const TextureFormat format = texture.format;
    const bool hasAlpha = format == ColourAlpha || format == Dxt5;
    const bool isVolume = texture.layout == Texture::Layout::Volume;
    const size_t width = size_t{texture.pictures[0].width} * texture.across;
    const size_t height =
        texture.pictures[0].height * (isVolume ? 1 : texture.pictures.size() / texture.across);
    Require(std::max(width, height) <= UINT16_MAX, "the texture is too large");
    // The names follow the order of the channels in a texel, blue first.
    const auto [blue, green, red, alpha] = body.channelMeans;

    out.U32(body.pixels.size()).F32(hasAlpha ? alpha : 1).U16(width).U16(height);
    out.U8(format == Grey ? OneByte : hasAlpha ? FourBytes : ThreeBytes).U8(LevelCount(texture));
    out.U8(isVolume ? texture.pictures.size() : 0).U8(format == Dxt1 || format == Dxt5);
    out.F32(format == Grey ? green : hasAlpha ? (blue + green + red + alpha) / 4 : (blue + green + red) / 3);
    out.Zeros(TextureHeaderSize - out.Size());
}

std::string SettingsOfLayout(const Texture& texture) {
    if (texture.layout == Texture::Layout::Cube)
        return "cube 1\n";
    if (texture.layout == Texture::Layout::Volume)
        return "m_bIs3DTexture 1\n";
    if (texture.pictures.size() == 1)
        return {};
    // Six pictures with across = 3 give "numx 3" and "numy 2".
    return "numx " + std::to_string(texture.across) + "\nnumy " +
           std::to_string(texture.pictures.size() / texture.across) + "\n";
}

} // namespace

Bytes WriteTexture(const Texture& texture) {
    Check(texture);
    const Body body = WriteBody(texture);
    ByteWriter out;
    WriteHeader(out, texture, body);
    return out.Append(body.pixels).Text(SettingsOfLayout(texture)).Text(texture.settings).Take();
}

// The lowest byte of a texel has to come first, so that 0xAARRGGBB is stored as blue, green, red,
// alpha, the order of the channels in a texel.
Image ImageOf(uint16_t width, uint16_t height, const std::vector<uint32_t>& texels) {
    ByteWriter out;
    for (const uint32_t texel : texels)
        out.U32(texel);
    return {width, height, 32, out.Take()};
}

Image PlainImage(uint16_t width, uint16_t height, uint32_t colour) {
    return ImageOf(width, height, std::vector<uint32_t>(size_t{width} * height, colour));
}

} // namespace kit
