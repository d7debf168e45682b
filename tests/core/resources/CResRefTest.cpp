/*
 * Checks how resource names are built from texts, strings and fixed fields, and how they compare.
 * Each name is stored in upper case and cut to sixteen characters. The same checks run on every
 * case in the table, whichever way its name was built.
 */
#include "core/resources/CResRef.h"

#include <gtest/gtest.h>

namespace {

// Unsigned characters select the overloads for fixed fields, which may lack a closing zero.
const unsigned char* Field(const char* text) {
    return reinterpret_cast<const unsigned char*>(text);
}

} // namespace

TEST(CResRef, KeepsSixteenUpperCaseCharacters) {
    CResRef sum("My");
    sum += "_tex";
    CResRef field;
    field = Field("ab\0garbage......");
    const struct {
        const char* what;
        CResRef name;
        const char* expected;
    } cases[] = {
        {"lower case", CResRef("hero01"), "HERO01"},
        {"umlauts stay", CResRef("\xE4z"), "\xE4Z"},
        {"full length", CResRef("abcdefghijklmnop"), "ABCDEFGHIJKLMNOP"},
        {"too long", CResRef("abcdefghijklmnopq"), "ABCDEFGHIJKLMNOP"},
        {"too long string", CResRef(CExoString("abcdefghijklmnopq")), "ABCDEFGHIJKLMNOP"},
        {"null", CResRef(static_cast<const char*>(nullptr)), ""},
        {"field", field, "AB"},
        {"short field without an end", CResRef(Field("abc"), 2), "AB"},
        {"sum", sum, "MY_TEX"},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.what);
        EXPECT_STREQ(test.name.GetResRefStr(), test.expected);
        EXPECT_EQ(test.name.GetLength(), static_cast<int>(strlen(test.expected)));
        // What follows the zero in a field must not count: "ab" with garbage behind it equals a
        // plain "AB".
        EXPECT_EQ(test.name, CResRef(test.expected));
        EXPECT_EQ(test.name.IsValid(), *test.expected != '\0');
    }
}

TEST(CResRef, ComparesWithTextsIgnoringCaseButNotWithStrings) {
    const CResRef name("Foo");
    EXPECT_TRUE(name == "foo");
    EXPECT_FALSE(name == "fo");
    EXPECT_FALSE(name == "fool");
    EXPECT_FALSE(name == "");
    EXPECT_TRUE(CResRef() == "");
    // A string is compared as it stands with the upper-case name, so just "FOO" matches.
    EXPECT_FALSE(name == CExoString("foo"));
    EXPECT_TRUE(name == CExoString("FOO"));
    EXPECT_TRUE(CResRef("abcdefghijklmnop") == "abcdefghijklmnop");
}
