/*
 * Serialises lip-sync frames into memory, WriteLip as lines of text and WriteBip as packed binary.
 * Both put the range first and work out its end from the number of frames.
 */
#include "kit/formats/LipSync.h"

#include <cstdio>

namespace kit {

namespace {

std::string ShortestText(float value) {
    char text[32];
    std::snprintf(text, sizeof(text), "%.9g", value);
    return text;
}

} // namespace

Bytes WriteLip(const LipRange& range, const std::vector<LipFrame>& frames, std::string_view lineEnd) {
    ByteWriter out;
    const auto line = [&](const std::string& text) { out.Text(text).Text(lineEnd); };
    const auto firstFrame = std::to_string(range.firstFrame);
    // One past the index of the last row: a first frame of 10 and three frames give "10 13" above
    // rows 10, 11 and 12.
    const auto lastFrame = std::to_string(range.firstFrame + static_cast<int64_t>(frames.size()));
    line("duration");
    line(ShortestText(range.milliseconds));
    line("version");
    line("1");
    line("values");
    line(std::to_string(LipFrame().size()));
    line("range");
    line(std::to_string(range.headerValue) + " " + firstFrame + " " + lastFrame);
    for (size_t i = 0; i < frames.size(); ++i) {
        std::string text = std::to_string(range.firstFrame + static_cast<int64_t>(i));
        for (const float value : frames[i])
            text += " " + ShortestText(value);
        line(text);
    }
    return out.Take();
}

Bytes WriteBip(const LipRange& range, const std::vector<BipFrame>& frames) {
    ByteWriter out;
    out.F32(range.milliseconds).Number(range.headerValue).Number(range.firstFrame);
    out.Number(static_cast<int32_t>(range.firstFrame + frames.size()));
    // The shapes of all frames come before the extra values of all frames, so the two loops can't
    // be merged.
    for (const auto& frame : frames)
        for (const auto byte : frame.shapes)
            out.U8(byte);
    for (const auto& frame : frames)
        for (const float value : frame.extraValues)
            out.F32(value);
    return out.Take();
}

} // namespace kit
