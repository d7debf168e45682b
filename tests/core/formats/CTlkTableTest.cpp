/*
 * Puts talk tables and a table of string tokens on disk and fetches numbered texts from them
 * through CTlkTable. GameTexts supplies the token values that the base class asks for, and is
 * registered as the global talk table, where CExoLocString finds it. A test that wants texts must
 * call OpenFile once its files are written; Fetch then returns the text and leaves result and
 * sound in members. Overlay files for mobile, touch and expert play can replace texts of the
 * table.
 */
#include "core/formats/CTlkFile.h"

#include "core/base/CExoLocString.h"
#include "core/base/Hooks.h"
#include "kit/formats/Table.h"
#include "kit/formats/TalkTable.h"
#include "support/DamagedFiles.h"
#include "support/ResourceLibrary.h"

#include <gtest/gtest.h>

namespace {

const kit::TalkEntries Male{{0, {"a<Hide>b<Twins>c<Show>d"}},
                            {1, {"Late, lad.", 17}},
                            {2, {"a << b > c"}},
                            {3, {"<City> has <CUSTOM7> lamps"}},
                            {4, {"a<Hide>b<City>c<Show>d"}},
                            {5, {"<><CUSTOM7x><CUSTOM8><city>"}},
                            {6, {"open <City"}},
                            {7, {"plain"}},
                            {8, {""}}};

// Knows a city and its twin, and hides the text between two tokens.
class GameTexts : public CTlkTable {
public:
    using CTlkTable::CTlkTable;

private:
    // Action 2 switches suppression by argument 4, the column E: 1 for Hide, 0 for Show. The value
    // is then parsed in its turn, which resolves the City token inside the value of Twins.
    void GetTokenValue(const CTlkTableToken& token, CExoString& value) override {
        value = token.m_nActionCode == 1 ? "Brelvandor" : token.m_nActionCode == 3 ? "<City> and Sael" : "";
        if (token.m_nActionCode == 2)
            m_bSuppress = token.m_aArguments[4];
        ParseStrInternal(value);
    }
};

class TalkTable : public testing::Test, protected ResourceLibrary {
protected:
    TalkTable() {
        data.Write("tables/stringtokens.2da",
                   kit::WriteTableText({.columns = {"Name", "Action", "A", "B", "C", "D", "E"},
                                        .rows = {{"0", {"City", "1"}},
                                                 {"1", {"Hide", "2", "", "", "", "", "1"}},
                                                 {"2", {"Show", "2", "", "", "", "", "0"}},
                                                 {"3", {"Twins", "3"}}}}));
        resources.AddResourceDirectory("HD0:tables");
        data.Write("dialog.tlk", kit::WriteTalkTable(Male, 3));
        g_pExoBase->m_pTalkTable = &texts;
    }

    std::string Fetch(uint32_t reference, uint8_t gender = 0) {
        texts.m_nGender = gender;
        STR_RES out;
        m_result = texts.FetchInternal(reference, out, 1, 1);
        m_sound = out.m_nSound;
        return out.m_sText.CStr();
    }

    // ini is declared before texts because texts is built from it.
    CIniParser ini;
    GameTexts texts{ini};
    int m_result = -1, m_sound = 0;
};

} // namespace

TEST_F(TalkTable, FetchesTextsAndSoundsByGender) {
    EXPECT_EQ(Fetch(1), "");
    EXPECT_EQ(m_result, 0) << "no file is open";

    data.Write("dialogf.tlk", kit::WriteTalkTable({{1, {"Late, lass.", 18}}}));
    ASSERT_EQ(texts.OpenFile("HD0:dialog"), 1);
    EXPECT_EQ(texts.GetLanguageId(), 3u);
    // The second round asks again for what was fetched before, so a text kept from one gender
    // can't pass for the other.
    for (int round = 0; round < 2; ++round) {
        EXPECT_EQ(Fetch(1), "Late, lad.");
        EXPECT_EQ(m_sound, 17);
        EXPECT_EQ(Fetch(1, 1), "Late, lass.") << "one text must not show for the other";
        EXPECT_EQ(m_sound, 18);
    }
    EXPECT_EQ(Fetch(7, 1), "plain") << "only the male file has it";
    for (const uint32_t reference : {8u, 0xFFFFFFFFu}) {
        EXPECT_EQ(Fetch(reference), "");
        EXPECT_EQ(m_result, 1);
        EXPECT_EQ(m_sound, -1);
    }
    // Numbers that are too large, also when ten bytes for each of them would wrap around.
    for (const uint32_t reference : {9u, 1000u, 429496730u, 0xFFFFFFFEu}) {
        // 429496730 * 10 is 4294967300, which wraps to 4 in 32 bits and would seem to lie inside
        // the file.
        EXPECT_EQ(Fetch(reference, 1), "") << reference;
        EXPECT_EQ(m_result, 0);
    }

    const CExoLocString late(1);
    EXPECT_STREQ(late.GetString(1).CStr(), "Late, lass.");
    EXPECT_STREQ(late.GetSound(0).CStr(), "000017");
    EXPECT_STREQ(CExoLocString(7).GetSound(0).CStr(), "");
}

TEST_F(TalkTable, ReplacesTokens) {
    ASSERT_EQ(texts.OpenFile("HD0:dialog"), 1);
    const std::string unknown = "<UNRECOGNIZED TOKEN>";
    EXPECT_EQ(Fetch(3), "Brelvandor has " + unknown + " lamps");
    texts.SetCustomToken(7, "3");
    texts.SetCustomToken(-1, "nothing");
    EXPECT_EQ(Fetch(3), "Brelvandor has 3 lamps");
    EXPECT_EQ(Fetch(2), "a < b > c");
    EXPECT_EQ(Fetch(4), "aBrelvandord") << "values show in hidden text";
    EXPECT_EQ(Fetch(0), "aBrelvandor and Saeld") << "the rest stays hidden after a value with a token";
    // None of the four is known: an empty name, a number with a letter behind it, a custom token
    // never set, and City in lower case.
    EXPECT_EQ(Fetch(5), unknown + unknown + unknown + unknown);
    EXPECT_EQ(Fetch(6), "open " + unknown);
    EXPECT_STREQ(texts.GetSimpleString(3, 1, 0).CStr(), "<City> has <CUSTOM7> lamps");
}

TEST_F(TalkTable, ShowsTheTextsForThePlayersControls) {
    data.Write("dialog.tlk_mobile", "\xEF\xBB\xBF"
                                    "1,\"mobile\"\r\n7,\"one&two\"\n900,\"new\"\nnone\n8,unquoted\n");
    data.Write("dialog.tlk_touch", "1,\"touch\"\n1,\"later\"\n");
    data.Write("dialog.tlk_expert", "1,\"Expert.&\"\n");
    kit::TalkEntries entries = Male;
    entries.insert({{95746, {"evade"}}, {130677, {"tap"}}, {130678, {"hold"}}, {130679, {"swipe"}}});
    data.Write("dialog.tlk", kit::WriteTalkTable(entries));
    ASSERT_EQ(texts.OpenFile("HD0:dialog"), 1);

    // Touch is in force before any SetDevice, and of the two touch lines for text 1 the first
    // counts.
    EXPECT_EQ(Fetch(1), "touch");
    texts.SetDevice(CTlkTable::INPUTDEVICE_CONTROLLER);
    // The expert texts need touch as well as this switch, so a controller still gets the mobile
    // one.
    g_InputExpert = 1;
    EXPECT_EQ(Fetch(1), "mobile");
    texts.SetDevice(CTlkTable::INPUTDEVICE_TOUCH);
    EXPECT_EQ(Fetch(1), "Expert.\n");
    g_InputExpert = 0;

    // The touch file has no 7, 8 or 900, so these come from the mobile one, where & stands for a
    // line break.
    EXPECT_EQ(Fetch(7), "one\ntwo");
    EXPECT_EQ(Fetch(8), "unquoted");
    EXPECT_EQ(Fetch(900), "new");
    EXPECT_EQ(Fetch(920000), "Auto-Run On");
    EXPECT_EQ(m_result, 1);

    // The evade setting answers 95746 with another entry: 130679 at first, 130677 for 1 and 130678
    // for 2.
    EXPECT_EQ(Fetch(95746, 1), "swipe");
    texts.SetEvade(1);
    EXPECT_EQ(Fetch(95746), "tap");
    texts.SetEvade(2);
    EXPECT_EQ(Fetch(95746), "hold");
}

TEST_F(TalkTable, TellsTheAchievementsOfEveryText) {
    // Static, so that the lambda can reach it without a capture. No file is open when Fetch is
    // called, and the hook must still be told.
    static std::vector<uint32_t> seen;
    g_coreHooks.evaluateAchievement = [](uint32_t reference) { seen.push_back(reference); };
    Fetch(12);
    EXPECT_EQ(seen, std::vector<uint32_t>{12});
}

TEST_F(TalkTable, SurvivesDamagedFiles) {
    const ExpectedAssertions assertions;
    ForEachDamagedCopy(kit::WriteTalkTable(Male), [&](std::span<const std::byte> bytes) {
        data.Write("dialog.tlk", bytes);
        CTlkFile file("HD0:dialog");
        STR_RES out;
        // The intact table ends at 8, so 9 to 11 also ask past its end.
        if (file.ReadHeader())
            for (uint32_t reference = 0; reference < 12; ++reference)
                file.Read(reference, out);
    });
}
