/*
 * Fills the same two arrays from either form of lip-sync data: nine bytes and seven floats for
 * each frame. The text form holds 26 raw values per frame, which AddFrame reduces with the help of
 * GetTopWeights; the binary form holds the reduced values already. Both loaders read the frame
 * range first, since GetFrameCount decides how much follows.
 */
#include "core/formats/CLipParser.h"

#include "core/formats/TextLines.h"
#include "core/math/Scalars.h"
#include "platform/ByteReader.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

namespace {

constexpr int ValuesPerFrame = 26;
constexpr int TopWeights = 3;

// Where the values of a frame lie, after the weights of the visemes.
constexpr int MouthValues = 15;
// The order is that of m_aExtraValues: value 21 comes first, then 19. Values 15 to 18 are the
// mouth's, so weights, mouth and extras make up all 26.
constexpr int ExtraValues[] = {21, 19, 20, 22, 24, 23, 25};

// The clamp keeps values outside the range from wrapping: 300 becomes 255, not 44.
uint8_t ToByte(float value) {
    return static_cast<uint8_t>(std::clamp(FloatToInt(value), 0, 255));
}

// Spreads the indices evenly: 0 gives 6 * 255 / 24 = 63.75 and 14 gives 212.5, before ToByte makes
// them whole.
uint8_t VisemeCode(int viseme) {
    return ToByte(static_cast<float>(viseme + 6) * 255.0f / 24.0f);
}

} // namespace

int CLipParser::LoadRawLipFile(const char* text, const char* end) {
    // What stands in the header's lines; the others hold headings or numbers that nobody needs.
    constexpr int durationLine = 2, rangeLine = 8;
    // NULs count as blanks.
    TextLines lines({text, end}, {" \t\n\r\0", 5}, {"\n\r\0", 3});
    std::string line;
    for (int number = 1; number <= rangeLine; ++number) {
        if (!lines.Next(line))
            return 0;
        if (number == durationLine && std::sscanf(line.c_str(), "%f", &m_fDuration) != 1)
            return 0;
        if (number == rangeLine &&
            std::sscanf(line.c_str(), "%d %d %d", &m_nHeaderValue, &m_nFirstFrame, &m_nLastFrame) != 3)
            return 0;
    }
    // Nothing is reserved for the announced count, so a count that is far too high just ends at
    // the first missing line.
    for (int64_t frame = 0; frame < GetFrameCount(); ++frame)
        if (!lines.Next(line) || !AddFrame(line.c_str()))
            return 0;
    // A negative count skips the loop and is a failure; a count of zero is a success.
    return GetFrameCount() >= 0;
}

// A frame's number, which nobody needs, then its 26 values.
bool CLipParser::AddFrame(const char* line) {
    float values[ValuesPerFrame];
    char* rest;
    std::strtol(line, &rest, 10);
    for (float& value : values) {
        const char* before = rest;
        value = std::strtof(before, &rest);
        // strtof doesn't move when it finds no number. This is checked before anything is stored,
        // so a bad line adds no part of a frame.
        if (rest == before)
            return false;
    }

    unsigned char top[TopWeights];
    GetTopWeights(values, top);
    for (const int viseme : top) {
        m_aFrameBytes.push_back(VisemeCode(viseme));
        m_aFrameBytes.push_back(ToByte(values[viseme] * 255.0f));
    }
    // Of the four mouth values, the last two count as one.
    const float* mouth = values + MouthValues;
    for (const float value : {mouth[0], mouth[1], (mouth[2] + mouth[3]) * 0.5f})
        m_aFrameBytes.push_back(ToByte(value * 255.0f));
    for (const int index : ExtraValues)
        m_aExtraValues.push_back(values[index]);
    return true;
}

int CLipParser::LoadBinaryLipFile(const char* data, const char* end) {
    ByteReader in(data, end - data);
    m_fDuration = in.Read<float>();
    m_nHeaderValue = in.Read<int32_t>();
    m_nFirstFrame = in.Read<int32_t>();
    m_nLastFrame = in.Read<int32_t>();
    const int64_t count = GetFrameCount();
    constexpr size_t extraBytes = ExtraValuesPerFrame * sizeof(float);
    // A frame takes 9 + 28 = 37 bytes, so 370 bytes left allow at most 10 frames. Dividing avoids
    // a product that could overflow, and the check has to come before the arrays are sized by the
    // count.
    if (!in.Ok() || count < 0 || uint64_t(count) > in.Left() / (BytesPerFrame + extraBytes))
        return 0;

    // The bytes of all frames come first, then the extra values of all frames.
    const auto frames = in.Text(count * BytesPerFrame);
    m_aFrameBytes.assign(frames.begin(), frames.end());
    m_aExtraValues.resize(count * ExtraValuesPerFrame);
    for (float& value : m_aExtraValues)
        value = in.Read<float>();
    return 1;
}

void CLipParser::GetTopWeights(const float* weights, unsigned char* top) {
    bool taken[VisemeCount] = {};
    for (int place = 0; place < TopWeights; ++place) {
        int best = -1;
        // Only a larger weight replaces the best one, so with weights 0.1, 0.5, 0.5 and zeros the
        // places go to 1, 2 and 0.
        for (int i = 0; i < VisemeCount; ++i)
            if (!taken[i] && (best < 0 || weights[i] > weights[best]))
                best = i;
        taken[best] = true;
        top[place] = static_cast<unsigned char>(best);
    }
}
