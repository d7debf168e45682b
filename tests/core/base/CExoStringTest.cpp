/*
 * Checks the string class at its edges: empty and null texts, positions outside the text, and
 * operations whose source is the string itself. The last test covers FormatText, which takes its
 * format from data and must compare it with the arguments before using it.
 */
#include "core/base/CExoString.h"
#include "core/base/FormatText.h"

#include <gtest/gtest.h>
#include <string>

// A buffer with an empty text is not the same as no buffer when the case is ignored; stored files rely on it.
TEST(CExoString, KnowsTwoWaysOfBeingEmpty) {
    const CExoString none, fromNull(nullptr), fromEmpty("");
    CExoString formatted;
    // Formatting leaves a buffer that holds just the terminator, while the three strings above
    // have none.
    formatted.Format("%s", "");
    EXPECT_TRUE(none == fromNull && fromNull == fromEmpty && formatted == none && formatted == "");
    EXPECT_TRUE(none.CompareNoCase(fromNull) && none.CompareNoCase(fromEmpty));
    EXPECT_FALSE(none.CompareNoCase(formatted) || formatted.CompareNoCase(none));
    EXPECT_EQ(none.Find(formatted), -1);
    EXPECT_EQ(CExoString("x").Find(formatted), 0);
}

TEST(CExoString, ComparesBytesOrIgnoresCase) {
    const CExoString abc("abc");
    EXPECT_TRUE(abc != "ABC" && abc.CompareNoCase("ABC") && !abc.CompareNoCase("ABCD"));
    // Only the first two characters count in the first call. In the second, "AB" ends before the
    // third one and doesn't match.
    EXPECT_TRUE(abc.ComparePrefixNoCase("ABX", 2) && !abc.ComparePrefixNoCase("AB", 3));
    EXPECT_TRUE(abc < "abd" && CExoString() < abc && abc > nullptr && abc >= "abc");
    // Bytes compare as unsigned: 0xE9 is 233 and "z" is 122. As a signed char it would be -23 and
    // come first.
    EXPECT_TRUE(CExoString("\xE9") > "z");
}

TEST(CExoString, CutsParts) {
    const CExoString text("abcdef");
    struct Case {
        CExoString part;
        const char* expected;
    };
    // A length of -1 takes the rest, and one that is too long is cut. A start at the end or before
    // the beginning gives an empty text.
    for (const auto& [part, expected] :
         {Case{text.SubString(2, -1), "cdef"}, Case{text.SubString(2, 100), "cdef"},
          Case{text.SubString(1, 2), "bc"}, Case{text.SubString(6, 1), ""}, Case{text.SubString(-1, 1), ""},
          Case{text.Left(10), "abcdef"}, Case{text.Left(-1), ""}, Case{text.Right(2), "ef"},
          Case{CExoString("abc", 2), "ab"}, Case{CExoString("abc", 9), "abc"}, Case{CExoString(-7), "-7"},
          Case{"x" + text.Left(1) + "y", "xay"}})
        EXPECT_STREQ(part.CStr(), expected);
    EXPECT_EQ(text[5], 'f');
    EXPECT_EQ(text[6], 0);
    EXPECT_EQ(text[-1], 0);
}

TEST(CExoString, InsertsOnlyBeforeACharacter) {
    // Position 3 is the end of "abc", and nothing is inserted there, so this can't be used to
    // append.
    for (const auto& [position, expected] : {std::pair{0, "XYabc"}, {2, "abXYc"}, {3, "abc"}, {-1, "abc"}}) {
        CExoString text("abc");
        text.Insert("XY", position);
        EXPECT_STREQ(text.CStr(), expected);
    }
}

TEST(CExoString, FormatsAnyLengthAndItsOwnText) {
    for (const size_t length : {255, 256, 1000}) {
        const std::string expected(length, 'x');
        CExoString text;
        text.Format("%s", expected.c_str());
        EXPECT_EQ(text.CStr(), expected);
        // The argument is the buffer that gets replaced, so it has to be read to its end before it
        // is overwritten or freed.
        text.Format("%s%d", text.CStr(), 5);
        EXPECT_EQ(text.CStr(), expected + "5");
    }
}

TEST(CExoString, TakesAPartOfItself) {
    CExoString text("some longer text");
    // The source points into the string's own buffer, which must not be freed before the copy is
    // made.
    text = text.CStr() + 5;
    EXPECT_STREQ(text.CStr(), "longer text");
    text = "x";
    text += text;
    EXPECT_STREQ(text.CStr(), "xx");
}

// A translator's slip must not read wild memory.
TEST(FormatText, FollowsOnlyConversionsThatMatch) {
    const CExoString name("Ilva");
    // The arguments are a number and a name. Leaving one unused is fine, but one conversion that
    // doesn't fit keeps the whole format as it stands: "%d %s %s" doesn't even get its 7.
    for (const auto& [text, expected] : {std::pair{"%d gold for %s", "7 gold for Ilva"},
                                         {"%03i%% to %.2s", "007% to Il"},
                                         {"only %d", "only 7"},
                                         {"%s first", "%s first"},
                                         {"%d %s %s", "%d %s %s"},
                                         {"%d %n", "%d %n"},
                                         {"%*d", "%*d"},
                                         {"100 %", "100 %"}})
        EXPECT_STREQ(FormatText(text, 7, name).CStr(), expected);
    // 2.25 is exact in binary and lies halfway, so it is rounded to the even digit: 2.2.
    EXPECT_STREQ(FormatText("%.1f%c", 2.25f, 'x').CStr(), "2.2x");
}
