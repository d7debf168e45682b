/*
 * Holds what the texture controllers share: creation by name, common settings, buffers, frame
 * timing and the way from heights to pixels. Prepare records the texture's size and allocates the
 * output, and IsPrepared later tells whether these still fit. Show takes one height per pixel and
 * either shifts the saved picture or fills the colour channels, then uploads the result. Both ways
 * first build a table with an entry for each of the 256 heights, so the work per pixel is a lookup
 * and a copy.
 */
#include "engine/textures/controllers/TextureController.h"

#include "engine/FrameGlobals.h"
#include "engine/resources/Parse.h"
#include "engine/textures/CZypTexture.h"
#include "engine/textures/controllers/PatternControllers.h"
#include "engine/textures/controllers/QuickAngles.h"
#include "engine/textures/controllers/RippleControllers.h"

namespace {

constexpr size_t ChannelCount = 4;
constexpr size_t HeightCount = 256;

// Gives each constructor the same signature, so that the table can hold plain function pointers.
template <class Kind>
std::unique_ptr<TextureController> Make(CZypTexture& texture) {
    return std::make_unique<Kind>(texture);
}

struct Procedure {
    std::string_view type;
    std::unique_ptr<TextureController> (*make)(CZypTexture&);
};

constexpr Procedure Procedures[] = {
    {"water", Make<WaterTextureController>},   {"life", Make<LifeTextureController>},
    {"perlin", Make<PerlinTextureController>}, {"vindel", Make<VindelTextureController>},
    {"wave", Make<WaveTextureController>},     {"cycle", Make<CycleTIDTextureController>},
    {"random", Make<RandomTextureController>}, {"ringtexdistort", Make<RingDistortTextureController>},
};

// The keyword alone is followed by the whole list; with a channel's number behind it, by that channel's
// value.
void ParseChannels(char* line, const std::string& keyword, std::vector<float>& values, float usual) {
    ParseKeyword(line, keyword, values);
    for (size_t channel = 0; channel < ChannelCount; ++channel) {
        // The -1 tells whether the line held this keyword, so a negative value for a single
        // channel is ignored. On an empty scale list, a 0.5 for channel 2 gives 1, 1, 0.5, 1.
        float value = -1;
        ParseKeyword(line, keyword + std::to_string(channel), value);
        if (value >= 0) {
            values.resize(std::max(values.size(), ChannelCount), usual);
            values[channel] = value;
        }
    }
}

// A distance as the step forward that leads to the same place on a ring.
int Forward(int distance, int size) {
    // The remainder of a negative number is negative in C++: -3 on a ring of 64 becomes 61. The
    // size must be positive.
    return (distance % size + size) % size;
}

} // namespace

std::unique_ptr<TextureController> TextureController::Create(std::string_view procedureType,
                                                             CZypTexture& texture) {
    // The name must match exactly. An unknown one gives a null pointer, which the caller has to
    // expect.
    const auto procedure = std::ranges::find(Procedures, procedureType, &Procedure::type);
    return procedure == std::end(Procedures) ? nullptr : procedure->make(texture);
}

void TextureController::ParseField(char* line) {
    ParseKeyword(line, "distort", m_distort);
    ParseKeyword(line, "distortangle", m_distortAngle);
    ParseKeyword(line, "distortionamplitude", m_distortionAmplitude);
    ParseKeyword(line, "speed", m_speed);
    ParseChannels(line, "channelscale", m_channelScales, 1);
    ParseChannels(line, "channeltranslate", m_channelOffsets, 0);
}

// The order counts: PixelCount needs the new size, and SetImage copies as many bytes as m_output
// has. Clearing the picture keeps one of an earlier size from being distorted.
void TextureController::Prepare() {
    m_width = m_texture.GetWidth();
    m_height = m_texture.GetHeight();
    m_bytesPerPixel = m_texture.GetBPP();
    m_output.assign(PixelCount() * m_bytesPerPixel, 0);
    m_picture.clear();
    if (m_distort)
        SetImage();
}

// Distort reads from this copy each time, so shifts don't pile up from frame to frame. The
// texture's image must hold at least m_output.size() bytes.
void TextureController::SetImage() {
    m_picture.assign(m_texture.GetImage(), m_texture.GetImage() + m_output.size());
}

bool TextureController::IsPrepared() const {
    // After a change of size the buffers no longer fit, and drawing must wait for another Prepare.
    // Sheets, compressed textures and textures without an ID are refused as well.
    return m_width == m_texture.GetWidth() && m_height == m_texture.GetHeight() &&
           m_bytesPerPixel == m_texture.GetBPP() && m_texture.GetNumX() * m_texture.GetNumY() == 1 &&
           !m_texture.GetCompressedSize() && ZypTextureGetTID(&m_texture) != 0;
}

bool TextureController::BeginFrame() {
    // The frame number is stored even when the answer is false, so a second call within a frame
    // returns false.
    return std::exchange(m_lastFrame, texcurrentframe) != texcurrentframe;
}

float TextureController::Elapsed(float longestFrame) {
    // The limit applies before the speed: a frame of 0.1 seconds with a limit of 0.04 gives 0.04
    // times externalspeed.
    return std::min(DeltaT, longestFrame) * externalspeed;
}

void TextureController::Show(std::span<const uint8_t> heights) {
    if (m_distort && !m_picture.empty())
        Distort(heights);
    else
        Height2Channel(heights);
    Upload(m_output);
}

void TextureController::Upload(PixelBytes& pixels) {
    m_texture.glImage(true, pixels.data());
}

// A height stands either for a direction, or for a distance along the diagonal.
void TextureController::Distort(std::span<const uint8_t> heights) {
    struct Shift {
        int down, across;
    };
    std::array<Shift, HeightCount> shifts;
    for (size_t height = 0; height < HeightCount; ++height) {
        // Eight heights share a direction: 64 gives 8, a quarter turn. Heights near 255 round up
        // to 32, and the remainder takes them back to 0.
        const int direction = RoundToInt(height * float{DirectionCount} / HeightCount) % DirectionCount;
        const float diagonal = (static_cast<float>(height) - RestHeight) / 128;
        const auto distance = [this](float share) {
            // Taking off a half before rounding rounds down: 2.7 gives 2, and -2.7 gives -3.
            return RoundToInt(m_distortionAmplitude * share - 0.5f);
        };
        // Forward makes both shifts positive, so the plain remainders below can't give an index
        // before the picture.
        shifts[height] = {Forward(distance(m_distortAngle ? cosLookUpTable[direction] : diagonal), m_height),
                          Forward(distance(m_distortAngle ? sinLookUpTable[direction] : diagonal), m_width)};
    }
    uint8_t* out = m_output.data();
    for (int row = 0; row < m_height; ++row) {
        for (int column = 0; column < m_width; ++column) {
            const Shift shift = shifts[heights[row * m_width + column]];
            const size_t source = (row + shift.down) % m_height * m_width + (column + shift.across) % m_width;
            out = std::copy_n(&m_picture[source * m_bytesPerPixel], m_bytesPerPixel, out);
        }
    }
}

// What is too much for the channel wraps around.
int TextureController::ChannelValue(size_t channel, int height, int fullValue) const {
    const float scale = channel < m_channelScales.size() ? m_channelScales[channel] : 1;
    const float offset = channel < m_channelOffsets.size() ? m_channelOffsets[channel] : 0;
    // A factor of 0 or less adds nothing. The mask works because fullValue is all ones in binary:
    // height 200 with an offset of 0.4 gives 200 + 102 = 302, which wraps to 46.
    const auto share = [](float factor, int value) -> unsigned {
        return factor > 0 ? FloatToInt(factor * value) : 0;
    };
    return (share(scale, height) + share(offset, fullValue)) & fullValue;
}

// A pixel of less than four bytes has two channels of four bits in each.
void TextureController::Height2Channel(std::span<const uint8_t> heights) {
    std::array<std::array<uint8_t, ChannelCount>, HeightCount> pixels;
    for (size_t height = 0; height < HeightCount; ++height) {
        for (size_t k = 0; k < ChannelCount; ++k) {
            // In the small format, byte k holds channel 2k in its low bits and 2k + 1 in its high
            // bits. Height 200 becomes 12 of 15, and with the usual scales the byte is 12 + 12 *
            // 16 = 204.
            pixels[height][k] =
                m_bytesPerPixel == ChannelCount
                    ? ChannelValue(k, height, 0xFF)
                    : ChannelValue(2 * k, height / 16, 0xF) | ChannelValue(2 * k + 1, height / 16, 0xF) << 4;
        }
    }
    uint8_t* out = m_output.data();
    // Each height writes one pixel, so there must not be more heights than m_output has pixels.
    for (const uint8_t height : heights)
        out = std::copy_n(pixels[height].data(), m_bytesPerPixel, out);
}
