/*
 * Checks text conversion between code pages, UTF-8, UTF-16 and wide strings, first through StrCopy
 * and StrValid, then through the Windows-style calls. The remaining tests cover reading a file and
 * evening out its line ends, replacing text and formatting. Char-to-char cases mostly go through
 * Convert, and the code page test needs its language folder and locale in place before it asks for
 * the language.
 */
#include <gtest/gtest.h>

#include <cstdlib>

#include "platform/app/Languages.h"
#include "platform/files/Data.h"
#include "platform/files/GameFolders.h"
#include "platform/text/Encodings.h"
#include "platform/win32/Handles.h"
#include "platform/win32/threads/Threads.h"

using PLX::StrEnc;

namespace {

// The target starts out as "old", so a conversion that appends or leaves its target untouched
// shows up in the result. A null text must therefore give an empty string, not "old".
std::string Convert(const char* text, StrEnc source, StrEnc target) {
    std::string out = "old";
    PLX::StrCopy<char, char>(out, text, {source, target});
    return out;
}

} // namespace

TEST(Encodings, ConvertsBetweenCodePagesAndUtf8) {
    const struct {
        StrEnc encoding;
        const char* text;
        const char* utf8;
    } cases[] = {
        {StrEnc::Cp1251, "\xCF\xF0\xE8", "При"}, {StrEnc::Cp1252, "\x80 caf\xE9", "€ café"},
        {StrEnc::Cp1250, "\xB3", "ł"},           {StrEnc::Cp932, "\x83\x41", "ア"},
        {StrEnc::Cp949, "\xB0\xA1", "가"},       {StrEnc::Cp936, "\xD6\xD0", "中"},
        {StrEnc::Cp950, "\xA4\xA4", "中"},       {StrEnc::MacRoman, "\x8E", "é"},
        {StrEnc::Iso8859_1, "\xE9", "é"},        {StrEnc::Utf8Mac, "é", "é"},
    };
    // Both directions are checked with the same row, so a row may only hold text that survives the
    // round trip byte for byte.
    for (const auto& [encoding, text, utf8] : cases) {
        SCOPED_TRACE(utf8);
        EXPECT_EQ(Convert(text, encoding, StrEnc::Utf8), utf8);
        EXPECT_EQ(Convert(utf8, StrEnc::Utf8, encoding), text);
    }
    EXPECT_EQ(Convert(nullptr, StrEnc::Cp1252, StrEnc::Utf8), "");
}

TEST(Encodings, ConvertsTextsOfAnyLengthToWideAndBack) {
    std::string text;
    // One round is 1+2+3+4 = 10 bytes of UTF-8 but four wide characters, as wchar_t holds the
    // emoji in a single unit. 3000 rounds make 30000 bytes and 12000 wide characters.
    for (int i = 0; i < 3000; ++i)
        text += "aé中😀";
    std::wstring wide;
    PLX::StrCopy(wide, text, PLX::Utf8ToWide);
    EXPECT_EQ(wide.size(), 12000u);
    EXPECT_EQ(wide.substr(0, 4), L"aé中😀");
    std::string back;
    PLX::StrCopy(back, wide, PLX::WideToUtf8);
    EXPECT_EQ(back, text);
    std::u16string units;
    PLX::StrCopy(units, "a😀", PLX::Utf8ToUtf16);
    EXPECT_EQ(units, u"a😀");
}

TEST(Encodings, LeavesOutWhatCantBeRead) {
    // The literal is split because a hex escape takes in every hex digit that follows, and b is
    // one. The final \xC3 opens a two-byte character that the end of the text cuts off.
    EXPECT_EQ(Convert("a\xFF\xFE"
                      "b\xC3",
                      StrEnc::Utf8, StrEnc::Cp1252),
              "ab");
    std::wstring wide;
    PLX::StrCopy(wide, "\xFFx\x80\x80y", PLX::Utf8ToWide);
    EXPECT_EQ(wide, L"xy");
}

TEST(Encodings, CutsToTheBufferAndTerminates) {
    char buffer[4] = "zzz";
    PLX::StrCopy(buffer, sizeof buffer, "0123456789");
    EXPECT_STREQ(buffer, "012");
    PLX::StrCopy(buffer, sizeof buffer, "0123456789", {StrEnc::Cp1252, StrEnc::Utf8});
    EXPECT_STREQ(buffer, "012");
    // Each é takes two bytes in UTF-8. Three bytes are free beside the terminator, so the second é
    // would fit only by half and is dropped whole.
    PLX::StrCopy(buffer, sizeof buffer, "\xE9\xE9", {StrEnc::Cp1252, StrEnc::Utf8}); // never half a character
    EXPECT_STREQ(buffer, "é");
    wchar_t wide[3] = L"zz";
    PLX::StrCopy(wide, std::size(wide), std::string("éèà"), PLX::Utf8ToWide);
    EXPECT_STREQ(wide, L"éè");
    // A null source still empties the buffer, which held "é" until now.
    PLX::StrCopy(buffer, sizeof buffer, static_cast<const char*>(nullptr));
    EXPECT_STREQ(buffer, "");
}

TEST(Encodings, JudgesTexts) {
    EXPECT_TRUE(PLX::StrValid("é", -1, PLX::Utf8ToWide));
    EXPECT_FALSE(PLX::StrValid("a\xE9z", -1, PLX::Utf8ToWide));
    // Utf16LE doesn't fit the element type of either text: char is too narrow for it and wchar_t,
    // at one unit per character, too wide. Both are judged invalid, although the letter itself is
    // harmless.
    EXPECT_FALSE(PLX::StrValid("a", -1, {StrEnc::Utf16LE, StrEnc::Utf8}));
    EXPECT_TRUE(PLX::StrValid(L"", -1, PLX::WideToUtf8));
    EXPECT_FALSE(PLX::StrValid(L"a", -1, {StrEnc::Utf16LE, StrEnc::Utf8}));
    EXPECT_FALSE(PLX::StrValid(L"中", -1, {StrEnc::Wide, StrEnc::Cp1252}));
}

TEST(Encodings, AnswersLikeTheWindowsCalls) {
    PLX::PrepareMainThread();
    const char* russian = "\xCF\xF0\xE8";
    wchar_t wide[8];
    // With length -1 the terminator is converted and counted too: three letters plus one make 4.
    // Without a target the call only measures.
    EXPECT_EQ(MultiByteToWideChar(1251, 0, russian, -1, nullptr, 0), 4);
    EXPECT_EQ(MultiByteToWideChar(1251, 0, russian, -1, wide, 8), 4);
    EXPECT_STREQ(wide, L"При");
    // An explicit length of 2 covers just the two bytes of é, so the result is one character and
    // no terminator is counted.
    EXPECT_EQ(MultiByteToWideChar(CP_UTF8, 0, "é!", 2, wide, 8), 1);
    EXPECT_EQ(MultiByteToWideChar(CP_UTF8, MB_ERR_INVALID_CHARS, "\xFF", -1, wide, 8), 0);

    SetLastError(0);
    char narrow[5] = "....";
    BOOL usedDefault = TRUE;
    // Too little room fails with 0, yet the three characters that fit are written. No terminator
    // is added, so the dot after "123" is left from the initial fill.
    EXPECT_EQ(WideCharToMultiByte(CP_UTF8, 0, L"12345", 5, narrow, 3, nullptr, nullptr), 0);
    EXPECT_EQ(GetLastError(), ERROR_INSUFFICIENT_BUFFER);
    EXPECT_STREQ(narrow, "123.");
    // usedDefault starts as TRUE, so the later check proves that the call cleared it.
    EXPECT_EQ(WideCharToMultiByte(1251, 0, L"При", -1, narrow, 5, nullptr, &usedDefault), 4);
    EXPECT_STREQ(narrow, russian);
    EXPECT_FALSE(usedDefault);
}

TEST(Encodings, TakeTheCodePageOfThePlayersLanguage) {
    GameFolders game;
    // The ru folder has to exist before the language is asked for, because a locale counts only if
    // the assets support it. CP_ACP then follows that language to code page 1251.
    game.folder.Write("bundle/tovanassets/ru/string/app.json", "{}");
    setenv("LANG", "ru_RU.UTF-8", 1);
    ASSERT_EQ(PLX_GetLanguage(), PLX::PLX_LANGUAGE_RUSSIAN);
    EXPECT_EQ(PLX::WinCodePageToStrEnc(CP_ACP), StrEnc::Cp1251);
    wchar_t wide[8];
    EXPECT_EQ(MultiByteToWideChar(CP_ACP, 0, "\xCF\xF0\xE8", -1, wide, 8), 4);
    EXPECT_STREQ(wide, L"При");
}

TEST(Data, ReadsWholeFilesAndEvensOutTheirLines) {
    TemporaryFolder folder;
    PLX::PLX_Data data;
    // CR LF counts as one line end, while a lone CR or LF is one by itself. The tail LF, CR, CR LF
    // thus gives three. The result has 8 characters, and Size reports 9 with the terminator.
    ASSERT_TRUE(data.ReadFile(folder.Write("text", "a\r\nb\rc\n\r\r\n").c_str(), true));
    data.ConvertNewlines();
    EXPECT_STREQ(data.Data(), "a\nb\nc\n\n\n");
    EXPECT_EQ(data.Size(), 9u);
    EXPECT_FALSE(data.ReadFile((folder / "missing").c_str(), true));
    EXPECT_TRUE(data.Empty());
}

TEST(Text, ReplacesAndAlwaysEnds) {
    // Rescanning looks at replaced text again: "a....b" shrinks to "a...b", "a..b" and then "a.b",
    // where a single pass stops at "a..b". A replacement that contains the searched text, or an
    // empty search, must still come to an end.
    const struct {
        const char *text, *find, *replacement;
        bool rescan;
        const char* result;
    } cases[] = {
        {"aaa", "a", "b", false, "bbb"},      {"aaa", "a", "aa", false, "aaaaaa"},
        {"aaa", "a", "aa", true, "aaaaaa"},   {"a....b", "..", ".", true, "a.b"},
        {"a....b", "..", ".", false, "a..b"}, {"abc", "", "x", true, "abc"},
    };
    for (const auto& [text, find, replacement, rescan, result] : cases) {
        std::string changed = text;
        PLX::Replace<char>(changed, find, replacement, rescan);
        EXPECT_EQ(changed, result);
    }
}

TEST(Text, FormatsUpToItsLimit) {
    EXPECT_EQ(PLX::StringF("%s-%d", "a", 7), "a-7");
    EXPECT_EQ(PLX::StringF("%05000d", 1).size(), 4095u);
}
