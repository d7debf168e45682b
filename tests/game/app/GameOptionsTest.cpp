/*
 * These tests change game options, load them into a fresh object and compare what has come back,
 * so that a value passes just when it has gone through the settings file. Loaded reads the options
 * anew, while Stored looks at a single setting in the file without the options class between. The
 * tests write raw settings as well, to see which ranges and fallbacks loading applies. Settings
 * and baked tables have to be in place before Loaded is called, since the checks look at what that
 * load made of them.
 */
#include "game/app/CGameOptions.h"

#include "core/base/SettingsSerializer.h"
#include "game/app/Editions.h"

#include "game/BakedResources.h"
#include "kit/formats/TalkTable.h"

class GameOptions : public BakedResources {
protected:
    static CGameOptions Loaded() {
        CGameOptions options;
        options.LoadFromDisk();
        return options;
    }
    static int Stored(const char* section, const char* key) {
        return SettingsSerializer::GetSetting(section, key, -99, false, true);
    }
};

TEST_F(GameOptions, OutliveTheProgramButForThoseOfOneRun) {
    CGameOptions options = Loaded();
    options.m_nMusicVolume = 35;
    options.m_eSubtitles = SubtitleMode::NoMovies;
    options.m_bShowTutorials = false;
    options.m_bSaveGameSortAscending = true;
    options.SetActionForButton(1, 0, 4);
    options.SetCombatDifficulty(Difficulty::Hard);
    // Master holds in the running object, but a load brings back Hard, the last difficulty before
    // it.
    options.SetCombatDifficulty(Difficulty::Master);
    // The second 6 adds no entry: the list is stored as 6, 2 and then -1 in its free places.
    for (const int weapon : {6, 2, 6})
        options.AddMGWeapon(weapon);
    // Nobody has called SaveToDisk, so AddMGWeapon itself must have written the list.
    EXPECT_EQ(Loaded().m_aUnlockedWeapons[1], 2);
    // A chapter reached earlier doesn't lower the mark: 3 and then 2 leaves 3.
    for (const int chapter : {3, 2})
        options.ReachChapter(chapter);
    EXPECT_EQ(options.SetMGLastMission(31), 1);
    EXPECT_EQ(options.SetMGLastMission(32), 0);
    // A lower score doesn't replace a higher one, so level 19 keeps 500 after 400.
    for (const auto& [level, score] : {std::pair{19, 500}, {19, 400}, {20, 1}})
        options.SetMGHighScore(level, score);
    EXPECT_EQ(options.GetCombatDifficulty(), Difficulty::Master);

    const CGameOptions again = Loaded();
    EXPECT_EQ(Stored("Sound", "MusicVolume"), 35);
    EXPECT_EQ(Stored("Minigame", "HighScore19"), 500);
    EXPECT_EQ(again.m_nMusicVolume, 35);
    EXPECT_EQ(again.m_eSubtitles, SubtitleMode::NoMovies);
    EXPECT_FALSE(again.m_bShowTutorials);
    EXPECT_EQ(again.GetCombatDifficulty(), Difficulty::Hard);
    EXPECT_EQ(again.m_aUnlockedWeapons, (std::array{6, 2, -1, -1, -1, -1, -1, -1, -1, -1}));
    EXPECT_EQ(again.m_nShellChapter, 3);
    EXPECT_TRUE(again.GetMGUnlocked(31));
    EXPECT_FALSE(again.GetMGUnlocked(0));
    EXPECT_EQ(again.GetMGHighScore(19), 500);
    EXPECT_FALSE(again.m_bSaveGameSortAscending);
    EXPECT_EQ(again.GetActionForButton(1, 0), 0);

    // A score made while Kiosk is set doesn't reach the file. The flag is global and has to be
    // cleared again for the tests that follow.
    Kiosk = 1;
    options.SetMGHighScore(19, 900);
    Kiosk = 0;
    EXPECT_EQ(Stored("Minigame", "HighScore19"), 500);
}

TEST_F(GameOptions, TameAnEditedFile) {
    // Combat 77 ends at row 4, whose 3 is the damage to the player and whose dash comes out as 1.
    // The minigame factor is 0.5 from row 1, so it doesn't follow the combat difficulty.
    Bake({{"diffmodify.table", "columns DamageToPC DamageFromPC Minigame\n1 normal 1 1 0.5\n4 last 3 - 1"}});
    SettingsSerializer::WriteSetting("Sound", "VoiceVolume", 900);
    SettingsSerializer::WriteSetting("Sound", "NoSound", 1);
    SettingsSerializer::WriteSetting("Difficulty", "Combat", 77);
    SettingsSerializer::WriteSetting("Game", "ShellChapter", -4);
    SettingsSerializer::WriteSetting("Debug", "MiniGamesUnlocked", 1);
    const CGameOptions options = Loaded();
    EXPECT_EQ(options.m_nVoiceVolume, 100);
    EXPECT_EQ(options.m_eSubtitles, SubtitleMode::All);
    EXPECT_EQ(options.m_nShellChapter, 1);
    EXPECT_TRUE(options.GetMGUnlocked(40));
    EXPECT_EQ(std::tuple(options.GetDamageToPC(), options.GetDamageFromPC(), options.GetMinigameDamage()),
              std::tuple(3.0f, 1.0f, 0.5f));

    // Brightness is held to 0 to 100 and bends at 50. Below, gamma is 3 - b / 25, so 25 gives 2;
    // above, it is 1 - (b - 50) * 0.018, so 75 gives 0.55.
    for (const auto& [brightness, gamma] : {std::pair{-5, 3.0f}, {25, 2}, {50, 1}, {75, 0.55f}, {400, 0.1f}}) {
        SettingsSerializer::WriteSetting("Render", "Brightness", brightness);
        EXPECT_NEAR(Loaded().m_fGamma, gamma, 1e-5) << brightness;
    }
}

TEST_F(GameOptions, HaveNoGoreInOtherLanguages) {
    Bake({});
    data.Write("other.tlk", kit::WriteTalkTable({{0, {"Ja"}}}, 2));
    ASSERT_TRUE(talkTable.OpenFile("HD0:other"));
    SettingsSerializer::WriteSetting("Feedback", "Gore", 1);
    const CGameOptions options = Loaded();
    EXPECT_FALSE(options.m_bGore);
    // The language switches gore off in memory alone; saving must leave the player's own choice of
    // 1 in the file.
    options.SaveToDisk();
    EXPECT_EQ(Stored("Feedback", "Gore"), 1);
}

TEST_F(GameOptions, BindButtonsToTheActionsOfTheirMode) {
    CGameOptions options;
    options.SetActionForButton(0, 4, 9);
    options.SetActionForButton(1, 4, 9);
    // Button 10 and mode 2 must leave the bindings as they are: action 0 of mode 1 is still found
    // on button 0.
    options.SetActionForButton(1, 10, 0);
    options.SetActionForButton(2, 0, 0);
    EXPECT_EQ(options.GetActionForButton(0, 4), 9);
    EXPECT_EQ(options.GetButtonForAction(0, 9), 4);
    EXPECT_EQ(options.GetActionForButton(1, 4), -1);
    EXPECT_EQ(options.GetButtonForAction(1, 4), -1);
    EXPECT_EQ(options.GetButtonForAction(1, 0), 0);
}
