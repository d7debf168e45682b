/*
 * Checks how the language, texts, assets and preferences are found from environment variables and
 * JSON files. The fixture points the bundle at a temporary folder, and a test writes its files and
 * sets its locale there before the first lookup. Texts and assets are searched through the
 * player's languages and then the global folder. Broken or unsuitable entries must lead to the
 * next source or to the caller's default, not to a failure.
 */
#include "platform/app/Application.h"
#include "platform/app/Folders.h"
#include "platform/app/Preferences.h"
#include "platform/app/Strings.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <cstdlib>

using namespace PLX;

namespace {
class PlatformTexts : public testing::Test {
protected:
    void SetUp() override { setenv("BRELVANDOR_BUNDLE", folder.Path().c_str(), 1); }

    TemporaryFolder folder;
};
} // namespace

TEST_F(PlatformTexts, PreferTheLanguageOfThePlayer) {
    folder.Write("tovanassets/de/string/app.json", R"({"Yes": "Ja", "Empty": "", "Number": 7, "List": [1]})");
    folder.Write("tovanassets/en/string/app.json", R"({"Yes": "Yes", "No": "No"})");
    folder.Write("tovanassets/global/string/plx.json", R"({"No": "-", "OK": "OK", "Empty": "not any more"})");
    // No folder exists for Portuguese, so German leads the list, and English follows.
    setenv("LANGUAGE", "pt_BR:de_AT", 1);
    setenv("LANG", "en_GB.UTF-8", 1);
    const auto& languages = Tovan::Tovan_AppIOS::Inst().Languages();
    EXPECT_EQ(languages, (std::vector{PLX_LANGUAGE_GERMAN, PLX_LANGUAGE_ENGLISH}));
    // A lookup goes through German, English and then global. "No" is found in English before
    // global's "-" is reached, and an empty text counts as missing, so "Empty" comes from global.
    // A number is turned into text, but a list isn't, which leaves the default.
    EXPECT_EQ(PLX_GetAssetStr("Yes"), "Ja");
    EXPECT_EQ(PLX_GetAssetStr("No"), "No");
    EXPECT_EQ(PLX_GetAssetStr("OK"), "OK");
    EXPECT_EQ(PLX_GetAssetStr("Number"), "7");
    EXPECT_EQ(PLX_GetAssetStr("Empty"), "not any more");
    EXPECT_EQ(PLX_GetAssetStr("List", "default"), "default");
}

TEST_F(PlatformTexts, FollowTheLocaleThatOverridesAllOthers) {
    folder.Write("tovanassets/de/string/app.json", "{}");
    // LANGUAGE may be set where the tests run and would have a say in the choice, so it is removed
    // to leave LC_ALL against LANG.
    unsetenv("LANGUAGE");
    setenv("LC_ALL", "de_DE.UTF-8", 1);
    setenv("LANG", "en_GB.UTF-8", 1);
    EXPECT_EQ(Tovan::Tovan_AppIOS::Inst().Languages().front(), PLX_LANGUAGE_GERMAN);
}

TEST_F(PlatformTexts, ExpandReferencesWithoutEnd) {
    folder.Write(
        "tovanassets/global/string/app.json",
        R"({"1": "x{2}", "2": "y{3}", "3": "z", "Open": "{1", "Unknown": "{?}{3}", "Self": "a{Self}"})");
    // Expansion repeats inside what was inserted: "x{2}" becomes "xy{3}" and then "xyz". An
    // unclosed or unknown reference stays as written and doesn't stop a later one from expanding.
    EXPECT_EQ(PLX_GetAssetStr("1"), "xyz");
    EXPECT_EQ(PLX_GetAssetStr("Open"), "{1");
    EXPECT_EQ(PLX_GetAssetStr("Unknown"), "{?}z");
    // This text refers to itself, so expansion has to be cut off somewhere. Only the start is
    // checked, which leaves the depth open.
    EXPECT_TRUE(PLX_GetAssetStr("Self").starts_with("aa"));
}

TEST_F(PlatformTexts, SurviveAFileThatIsNestedTooDeeply) {
    // A parser that recurses for each bracket could run out of stack here. The file counts as
    // having no texts, while the one beside it is still read.
    folder.Write("tovanassets/global/string/app.json", R"({"List": )" + std::string(2000, '['));
    folder.Write("tovanassets/global/string/plx.json", R"({"OK": "OK"})");
    EXPECT_EQ(PLX_GetAssetStr("List", "default"), "default");
    EXPECT_EQ(PLX_GetAssetStr("OK"), "OK");
}

TEST_F(PlatformTexts, FindTheFileOfAScriptBeforeThatOfTheLanguage) {
    folder.Write("tovanassets/zh/font", "");
    const std::string simplified = folder.Write("tovanassets/zh-hans/font", "");
    const std::string shared = folder.Write("tovanassets/global/shared", "");
    setenv("LANGUAGE", "zh_CN", 1);
    EXPECT_EQ(PLX_GetLanguage(), PLX_LANGUAGE_CHINESE_SIMPLIFIED);
    // Both zh and zh-hans have this file, and the more specific folder wins. An asset without a
    // language version comes from global, and an unknown one gives an empty path.
    EXPECT_EQ(PLX_FindAsset("font"), simplified);
    EXPECT_EQ(PLX_FindAsset("shared"), shared);
    EXPECT_EQ(PLX_FindAsset("nothing"), "");
}

TEST(Languages, FollowThePlayerAsFarAsTheAssetsGo) {
    const std::vector supported{PLX_LANGUAGE_ENGLISH, PLX_LANGUAGE_CHINESE_SIMPLIFIED, PLX_LANGUAGE_GERMAN};
    struct Case {
        std::vector<std::string> preferred;
        std::vector<PLX_Language> expected;
    };
    // Case and the separators in a locale name don't matter, and "DE_at" and "de" together yield
    // German once. English is added at the end where the player didn't ask for it, and stands
    // alone for an empty list.
    for (const auto& [preferred, expected] :
         {Case{{}, {PLX_LANGUAGE_ENGLISH}},
          {{"zh-Hans_CN", "de"},
           {PLX_LANGUAGE_CHINESE_SIMPLIFIED, PLX_LANGUAGE_GERMAN, PLX_LANGUAGE_ENGLISH}},
          {{"pt_BR", "DE_at", "de"}, {PLX_LANGUAGE_ENGLISH, PLX_LANGUAGE_GERMAN}},
          {{"fr"}, {PLX_LANGUAGE_ENGLISH}}})
        EXPECT_EQ(Internal::PLX_ChooseLanguages(preferred, supported), expected);
    EXPECT_EQ(Internal::PLX_ChooseLanguages({"en_GB"}, {PLX_LANGUAGE_RUSSIAN}).front(), PLX_LANGUAGE_RUSSIAN)
        << "There is nothing else to read.";
}

TEST(Preferences, SurviveAFileThatIsNestedTooDeeply) {
    const TemporaryFolder folder;
    folder.Write("brelvandor/preferences.json", std::string(2000, '['));
    setenv("XDG_CONFIG_HOME", folder.Path().c_str(), 1);
    EXPECT_EQ(PLX_GetPrefInt("Seven", 1), 1);
}

TEST(Preferences, GiveTheDefaultForValuesOfAnotherKind) {
    const TemporaryFolder folder;
    folder.Write("brelvandor/preferences.json",
                 R"({"Seven": 7, "Text": "7", "On": true, "Huge": 1e300, "List": []})");
    setenv("XDG_CONFIG_HOME", folder.Path().c_str(), 1);
    EXPECT_EQ(PLX_GetPrefInt("Seven", 1), 7);
    // Captures only this one lookup, so the message can be compared exactly. The text "7" isn't
    // converted to a number.
    testing::internal::CaptureStderr();
    EXPECT_EQ(PLX_GetPrefInt("Text", 1), 1);
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "The preference Text must be a whole number, and is ignored.\n");
    // 1e300 is a number but lies far outside the range of an int, so it gets the default as well.
    EXPECT_EQ(PLX_GetPrefInt("Huge", 1), 1);
    EXPECT_EQ(PLX_GetPrefInt("Absent", 1), 1);
    // The defaults are chosen to differ from a wrong answer: On must come from the file to be
    // true, and List must fall back to be true.
    EXPECT_TRUE(PLX_GetPrefBool("On", false));
    EXPECT_TRUE(PLX_GetPrefBool("List", true));
    EXPECT_EQ(PLX_GetPrefString("Text", ""), "7");
}
