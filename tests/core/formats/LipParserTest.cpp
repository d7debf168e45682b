/*
 * Feeds the text and the binary form of lip sync data to CLipParser from memory. ReadText and
 * ReadBinary turn a view into the two pointers that the parser wants, and OneFrame supplies the
 * text that several tests vary. The parser keeps nine bytes and seven floats for each frame, one
 * frame after the other. Broken data must make a load return 0.
 */
#include "core/formats/CLipParser.h"

#include "kit/formats/LipSync.h"
#include "support/DamagedFiles.h"

#include <gtest/gtest.h>

namespace {

// The end pointer is the only limit: the text needs no NUL behind it and may have some inside.
int ReadText(CLipParser& parser, std::string_view text) {
    return parser.LoadRawLipFile(text.data(), text.data() + text.size());
}

int ReadBinary(CLipParser& parser, std::span<const std::byte> bytes) {
    const auto* data = reinterpret_cast<const char*>(bytes.data());
    return parser.LoadBinaryLipFile(data, data + bytes.size());
}

// One frame whose strongest shapes are 3, then 1 and 7 with equal weights.
std::string OneFrame() {
    kit::LipFrame frame{};
    frame[3] = 0.9f;
    frame[1] = frame[7] = 0.5f;
    frame[15] = 0.25f;
    frame[17] = 1;
    // Each of these values is its own index, which makes a change of order visible in the result.
    for (int i = 19; i < 26; ++i)
        frame[i] = static_cast<float>(i);
    return kit::ToText(kit::WriteLip({.milliseconds = 2500, .headerValue = 4, .firstFrame = 10}, {frame}));
}

} // namespace

TEST(LipParser, ReadsTextHoweverItIsLaidOut) {
    const std::string plain = OneFrame();
    std::string loose = plain;
    // The step of 6 skips what was just put in. That text has line ends of its own, so a smaller
    // step would find them and never finish. The length is given because the text ends with a NUL.
    for (size_t at = 0; (at = loose.find('\n', at)) != std::string::npos; at += 6)
        loose.replace(at, 1, std::string("\r\n\n \t\0", 6));
    for (const auto& [name, text] : {
             std::pair("plain", plain),
             std::pair("blank lines, leading blanks and NULs", loose),
             std::pair("no line end after the last line", plain.substr(0, plain.size() - 1)),
         }) {
        SCOPED_TRACE(name);
        CLipParser parser;
        ASSERT_EQ(ReadText(parser, text), 1);
        EXPECT_EQ(parser.m_fDuration, 2500);
        EXPECT_EQ(parser.m_nHeaderValue, 4);
        EXPECT_EQ(parser.m_aFrameBytes, (std::vector<uint8_t>{95, 229, 74, 127, 138, 127, 63, 0, 127}));
        // The parser reorders these columns: the value from place 21 comes first, and 23 and 24
        // change places.
        EXPECT_EQ(parser.m_aExtraValues, (std::vector<float>{21, 19, 20, 22, 24, 23, 25}));
    }
}

TEST(LipParser, ReadsTheBinaryForm) {
    CLipParser parser;
    // The second frame sets only the first value of each group, which is enough to find where it
    // begins.
    const kit::BipFrame first{{1, 2, 3, 4, 5, 6, 7, 8, 9}, {1, 2, 3, 4, 5, 6, 7}}, second{{10}, {-1}};
    ASSERT_EQ(ReadBinary(parser, kit::WriteBip({.milliseconds = 100, .firstFrame = 3}, {first, second})), 1);
    EXPECT_EQ(parser.GetFrameCount(), 2);
    // Bytes 8 and 9 lie on both sides of the border between the frames, as do the floats 6 and 7
    // below.
    EXPECT_EQ(parser.m_aFrameBytes[8], 9);
    EXPECT_EQ(parser.m_aFrameBytes[9], 10);
    EXPECT_EQ(parser.m_aExtraValues[6], 7);
    EXPECT_EQ(parser.m_aExtraValues[7], -1);

    CLipParser empty;
    // No frames at all is valid, even when the first frame isn't 0.
    EXPECT_EQ(ReadBinary(empty, kit::WriteBip({.firstFrame = 10}, {})), 1);
    EXPECT_EQ(empty.GetFrameCount(), 0);
}

TEST(LipParser, RefusesDataThatEndsTooEarly) {
    const std::string text = OneFrame();
    // An empty file like this one is accepted, so only the changed byte can be the reason for the
    // refusal.
    auto backwards = kit::WriteBip({.firstFrame = 3}, {});
    backwards[12] = std::byte(2); // the last frame before the first
    auto cut = kit::WriteBip({}, {kit::BipFrame{}});
    cut.pop_back();
    CLipParser parser;
    // Cutting at the last blank takes away the last value of the frame's line.
    EXPECT_EQ(ReadText(parser, text.substr(0, text.rfind(' '))), 0) << "a value is missing";
    // The frame's line starts with its number 10 and a weight of 0, so this keeps just the lines
    // before it.
    EXPECT_EQ(ReadText(parser, text.substr(0, text.find("10 0"))), 0) << "the frame is missing";
    EXPECT_EQ(ReadBinary(parser, backwards), 0);
    EXPECT_EQ(ReadBinary(parser, cut), 0);
}

TEST(LipParser, SurvivesDamagedFiles) {
    // The results don't matter here: damaged text may still be readable. Each copy gets a new
    // parser, so nothing carries over.
    ForEachDamagedCopy(kit::ToBytes(OneFrame()), [](std::span<const std::byte> bytes) {
        CLipParser parser;
        ReadText(parser, {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
    });
    ForEachDamagedCopy(kit::WriteBip({}, {kit::BipFrame{}, kit::BipFrame{}}),
                       [](std::span<const std::byte> bytes) {
                           CLipParser parser;
                           ReadBinary(parser, bytes);
                       });
}
