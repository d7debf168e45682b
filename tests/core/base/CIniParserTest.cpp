/*
 * Checks how settings are found in a text of sections and entries, loaded from a file or from the
 * resource manager. A parser keeps one text, and lookups without a file name use it until another
 * is loaded. The tests fix what happens with names in other case, missing entries, long values and
 * damaged texts. The last one goes through CExoIni, which hands back a string.
 */
#include "core/base/CExoIni.h"
#include "core/resources/CResHelper.h"
#include "support/BaseLibrary.h"
#include "support/DamagedFiles.h"

#include <gtest/gtest.h>

// Looks in the text that is already loaded, as no file is named. An entry that isn't found gives
// "none", which none of the texts here has as a value.
static std::string Value(CIniParser& ini, const char* section, const char* key, int keepCase = 0) {
    char value[CIniParser::ValueSize];
    const int found = ini.ReadIniEntry(value, nullptr, section, key, keepCase, 0);
    return found ? value : "none";
}

TEST(CIniParser, FindsEntriesInTheirSection) {
    BaseLibrary library;
    // The order matters: the commented "width" must be passed over, and "ScreenWidth" stands
    // before "Width", so the search for "width" stops there.
    const std::string text = "[Render]\n"
                             "; width=1\n"
                             "ScreenWidth=1024\n"
                             "Width=640\n"
                             "height =  480 ; lines\n"
                             "Name=Hello World\n"
                             "\n"
                             "[Sound]\n"
                             "Volume=5\n\n";
    std::string windowsText;
    // The same text with Windows line ends, which must not leave a carriage return in the values.
    for (const char c : text)
        windowsText += c == '\n' ? "\r\n" : std::string(1, c);

    for (const std::string& form : {text, windowsText}) {
        library.data.Write("settings.ini", form);
        CIniParser ini;
        ASSERT_TRUE(ini.LoadFile("HD0:settings"));
        EXPECT_EQ(Value(ini, "RENDER", "width"), "1024"); // a part of the name is enough
        // Spaces around the value go, but a semicolon after it begins no comment.
        EXPECT_EQ(Value(ini, "render", "height"), "480 ; lines");
        EXPECT_EQ(Value(ini, "render", "name"), "hello world");
        EXPECT_EQ(Value(ini, "render", "name", 1), "Hello World");
        // The entry exists, but in the next section, so the search has to stop at that header.
        EXPECT_EQ(Value(ini, "render", "volume"), "none");
        EXPECT_EQ(Value(ini, "sound", "volume"), "5");
        EXPECT_EQ(Value(ini, "video", "volume"), "none");
        EXPECT_EQ(ini.CountSectionHeaders(nullptr, 0), 2);
    }
}

TEST(CIniParser, WalksSectionHeaders) {
    BaseLibrary library;
    struct Step {
        const char* name;
        int next;
    };
    struct Case {
        const char* text;
        std::vector<Step> steps;
    };
    for (const auto& [text, steps] : {Case{"[a]\nk=1\n[B]\n", {{"a", 1}, {"B", 3}, {"", 3}}},
                                      Case{"x=1\r\n[\r\n[]", {{"", 2}, {"", 3}, {"", 3}}},
                                      Case{"\r\n\r\n", {{"", 1}}}, Case{"", {{"", 1}}}}) {
        CIniParser ini;
        ASSERT_TRUE(ini.LoadFile(library.data.Write("menu.ini", text).c_str()));
        int line = 0;
        for (const auto& [name, next] : steps) {
            char header[CIniParser::ValueSize];
            line = ini.GetNextSectionHeader(header, nullptr, line, 0);
            EXPECT_STREQ(header, name);
            EXPECT_EQ(line, next);
        }
    }
}

TEST(CIniParser, CutsLongValuesAndForgetsAMissingFile) {
    BaseLibrary library;
    library.data.Write("long.ini", "[a]\nk=" + std::string(1000, 'x'));
    CIniParser ini;
    char value[CIniParser::ValueSize];
    EXPECT_EQ(ini.ReadIniEntry(value, "HD0:long", "a", "k", 0, 1), 1);
    // The 1000 characters are cut to 255, which leaves room for the terminator.
    EXPECT_EQ(value, std::string(255, 'x'));

    ini.LoadFile("HD0:long");
    EXPECT_TRUE(ini.LoadFile("HD0:missing")); // the text from before
    // With a file name the old text isn't used: the lookup fails and empties the buffer.
    EXPECT_EQ(ini.ReadIniEntry(value, "HD0:missing", "a", "k", 0, 1), 0);
    EXPECT_STREQ(value, "");
}

// Another holder of the same resource must not leave the parser without its text.
TEST(CIniParser, ReadsAResourceThatIsInUse) {
    BaseLibrary library;
    CExoResMan manager;
    g_pExoResMan = &manager;
    library.data.Write("override/scene.art", "[Scene]\nFog=2\n");
    ASSERT_TRUE(manager.AddResourceDirectory("OVERRIDE4:"));
    {
        // The inner block ends the holder and the parser while the manager is still there and
        // g_pExoResMan still points to it.
        CResHelper<CRes, RESTYPE_ART> holder;
        holder.SetResRef("scene");
        CIniParser ini;
        ASSERT_TRUE(ini.LoadResource("scene", RESTYPE_ART));
        EXPECT_EQ(Value(ini, "scene", "fog"), "2");
        EXPECT_FALSE(ini.LoadResource("nowhere", RESTYPE_ART));
        // A load that failed leaves the text from before.
        EXPECT_EQ(Value(ini, "scene", "fog"), "2");
    }
    g_pExoResMan = nullptr;
}

TEST(CIniParser, SurvivesDamagedTexts) {
    BaseLibrary library;
    const std::string text = "[a]\r\n;b\r\nKey = 1\r\n[]\r\nc=2\r\n";
    int copies = 0;
    ForEachDamagedCopy(std::as_bytes(std::span(text)), [&](std::span<const std::byte> bytes) {
        // Takes the copies numbered 0, 8, 16 and so on, as writing all of them would be slow.
        if (copies++ % 8) // each goes through the disk
            return;
        CIniParser ini;
        ini.LoadFile(library.data.Write("damaged.ini", bytes).c_str());
        char value[CIniParser::ValueSize];
        int line = 0;
        // Ends when the line no longer moves, so a parser that kept advancing past the end would
        // hang here.
        while (const int next = ini.GetNextSectionHeader(value, nullptr, line, 0) - line)
            line += next;
        // The results don't matter. Looking up entries in a broken text just has to come back.
        Value(ini, "a", "key");
        Value(ini, "", "c", 1);
    });
}

TEST(CExoIni, LeavesTheTextWithoutAnEntry) {
    BaseLibrary library;
    const CExoString path = library.data.Write("plain.ini", "[a]\nk=Text\nempty=\n").c_str();
    CExoString value("before");
    EXPECT_EQ(CExoIni::ReadIniEntry(value, path, "a", "missing"), 0);
    // An entry without a value counts as missing, and the string keeps what it held.
    EXPECT_EQ(CExoIni::ReadIniEntry(value, path, "a", "empty"), 0);
    EXPECT_STREQ(value.CStr(), "before");
    EXPECT_EQ(CExoIni::ReadIniEntry(value, path, "A", "K"), 1);
    EXPECT_STREQ(value.CStr(), "Text");
}
