/*
 * Tests the readers that turn resource text into typed values and lists. Parsed hands over a start
 * value, so a failed reading shows as that value unchanged. ReadList also tells where the line
 * reader stands afterwards, which shows whether a list took too few lines or too many.
 */
#include "engine/resources/Parse.h"

#include "core/math/Quaternion.h"
#include "engine/resources/ZypResources.h"
#include "kit/Bytes.h"

#include <gtest/gtest.h>

namespace {

template <class T>
T Parsed(const char* text, T value) {
    Parse(text, value);
    return value;
}

// Reads the list of the first line, and gives the line at which the reading has stopped.
template <class T>
std::string ReadList(std::string_view text, std::vector<T>& list) {
    const ScopedResource resource(ZypResOpenText(text));
    // The first line is copied because ParseKeyword draws more lines from the same reader; the
    // copy lasts until the call has ended.
    EXPECT_TRUE(ParseKeyword(std::string(ZypResGetNextLine()).data(), "list", list));
    const char* next = ZypResGetNextLine();
    return next ? next : "";
}

} // namespace

TEST(Parse, LeavesTheTargetAloneAsFarAsItFindsNoValue) {
    for (const auto& [text, value] : {std::pair{" 2 3", 2},
                                      {"\t-7x", -7},
                                      {" tRue", 1},
                                      {" FALSE\r\n", 0},
                                      {" yes", 9},
                                      {"", 9},
                                      {" 99999999999", INT32_MAX}})
        EXPECT_EQ(Parsed(text, 9), value) << text;
    // Both start values are tried, as with one alone an untouched bool couldn't be told from one
    // that was set.
    for (const bool before : {false, true}) {
        for (const auto& [text, value] : {std::pair{" True", true},
                                          {" 1\n", true},
                                          {" false", false},
                                          {" 0", false},
                                          {" yes", before},
                                          {" 2", before},
                                          {"", before}})
            EXPECT_EQ(Parsed(text, before), value) << text;
    }
    // A short keeps the low 16 bits, 65537 - 65536 = 1, where an int stops at its limit.
    EXPECT_EQ(Parsed<short>(" 65537", 9), 1);
    EXPECT_EQ(Parsed<short>(" true", 9), 9);
    EXPECT_EQ(Parsed(" x", 9.0f), 9);
    EXPECT_EQ(Parsed(" 0.5 1e1 x", Vector{7, 8, 9}), (Vector{0.5f, 10, 9}));
}

TEST(Parse, ReadsAnOrientationAsAxisAndAngle) {
    const Quaternion turned = Parsed(" 0 0 1 1.5707963", Quaternion(1, 0, 0, 0));
    // w is the cosine of half the angle, cos(0.785) = 0.7071.
    EXPECT_NEAR(turned.w, 0.7071, 1e-4);
    EXPECT_NEAR(turned.z, 0.7071, 1e-4);
    EXPECT_EQ(Parsed(" 0 0 0 1.5", turned).w, 1);
}

TEST(Parse, WordsOfAnyLengthDoNoHarm) {
    const std::string word(8000, 'w');
    EXPECT_EQ(firstword((word + "\tmore").c_str()), word);
    EXPECT_STREQ(firstword(nullptr), "");
    char name[4] = "old";
    Parse("  \r\n", name);
    EXPECT_STREQ(name, "old");
    Parse(word.c_str(), name);
    // Four chars hold three letters and the closing zero.
    EXPECT_STREQ(name, "www");
    EXPECT_EQ(ValueOf("scale2 1", "scale"), nullptr);
}

TEST(Parse, ReadsTheThreeFormsOfAList) {
    // The second number contains the byte of a line break, so reading raw data by lines would cut
    // it short.
    const std::string raw = kit::ToText(kit::ByteWriter().U32(1).U32('\n').Take());
    const struct {
        std::string text;
        std::vector<int> list;
        std::string next;
    } cases[] = {
        {"list 2\n1\n2\nnext", {1, 2}, "next"}, {"LIST\r\n1\r\n \tendlist\r\nnext", {1, 8, 9}, "next"},
        {"list\n1\n2\n3\n4", {1, 2, 3, 4}, ""}, {"list 2 b\n" + raw + "next", {1, '\n'}, "next"},
        {"list 2000000000\n1\n", {1}, ""},      {"list 500000000 b\n" + raw, {}, ""},
        {"list -3\nnext", {}, "next"},
    };
    for (const auto& [text, expected, next] : cases) {
        SCOPED_TRACE(text);
        // The old contents matter: a list without a count overwrites from the front, leaving 8 and
        // 9 behind a single value, whereas one with a count ends up with just the values read.
        std::vector<int> list{7, 8, 9};
        EXPECT_EQ(ReadList(text, list), next);
        EXPECT_EQ(list, expected);
    }
    std::vector<std::string> words;
    ReadList("list 2 b\n one two\nthree\n", words);
    EXPECT_EQ(words, (std::vector<std::string>{"one", "three"}));
}
