/*
 * Runs SettingsSerializer against an ini file in the data folder. Each test puts a file in place,
 * calls Init to read it, asks for values, and checks what comes back or what the file then says. A
 * further Init stands for the next run of the game, so values that are read after it must have
 * passed through the file.
 */
#include "core/base/SettingsSerializer.h"
#include "platform/files/Paths.h"
#include "support/BaseLibrary.h"

#include <gtest/gtest.h>

namespace {

class Settings : public testing::Test, protected BaseLibrary {
protected:
    void Start(std::string_view text) {
        data.Write("Brelvandor.ini", text);
        ASSERT_EQ(SettingsSerializer::Init(data.Path().c_str()), 1);
    }
    std::string File() const { return ReadWholeFile(data / "Brelvandor.ini"); }
};

TEST_F(Settings, ReadingWritesBackWhatTheFileLacks) {
    // Every case asks for Key with 7 as the default. 4294967297 is 2^32 + 1, which 32 bits would
    // cut to 1; it is held at INT32_MAX instead. The debugging case also gets 7, but its section
    // doesn't gain the key although writing back is allowed.
    const struct {
        char const *name, *before, *section;
        bool noWriteBack;
        int value;
        char const* after;
    } cases[] = {
        {"present", "[game]\nkey=-3\n", "Game", false, -3, "[game]\nkey=-3\n"},
        {"missing", "[Game]\nOther=1\n", "Game", false, 7, "[Game]\nOther=1\nKey=7\n"},
        {"no number", "[Game]\nKey=yes\n", "Game", false, 7, "[Game]\nKey=7\n"},
        {"too large", "[Game]\nKey=4294967297\n", "Game", true, INT32_MAX, "[Game]\nKey=4294967297\n"},
        {"read only", "[Game]\n", "Game", true, 7, "[Game]\n"},
        {"debugging", "[Debug]\n", "DEBUG", false, 7, "[Debug]\n"},
    };
    for (const auto& [name, before, section, noWriteBack, value, after] : cases) {
        SCOPED_TRACE(name);
        Start(before);
        EXPECT_EQ(SettingsSerializer::GetSetting(section, "Key", 7, false, noWriteBack), value);
        EXPECT_EQ(File(), after);
    }
}

TEST_F(Settings, WhatWasWrittenIsReadInTheNextRun) {
    Start("");
    SettingsSerializer::WriteSetting("Debug", "ShowFPS", 1);
    SettingsSerializer::WriteSettingText("Config1", "Jump", "Left Shift");
    // An empty text counts as set: it must come back as such and not as the default Space.
    SettingsSerializer::WriteSettingText("Config1", "Unbound", "");

    Start(File());
    EXPECT_EQ(SettingsSerializer::GetSetting("Debug", "ShowFPS", 0), 1);
    EXPECT_EQ(SettingsSerializer::GetSettingText("Config1", "Jump", "Space"), "Left Shift");
    EXPECT_EQ(SettingsSerializer::GetSettingText("Config1", "Unbound", "Space"), "");
}

TEST_F(Settings, OnlyTheFirstRunCopiesTheSettingsOfTheGame) {
    EXPECT_EQ(SettingsSerializer::Init(), 0);

    const std::string_view shipped = "[Sound]\nMusicVolume=60\n";
    PLX::PLX_CreateDir("C:\\Emu\\AppAssets");
    ASSERT_TRUE(PLX::PLX_WriteFile("C:\\Emu\\AppAssets\\Brelvandor.ini", shipped.data(), shipped.size()));
    EXPECT_EQ(SettingsSerializer::Init(), 1);
    EXPECT_TRUE(g_IsFirstRun);
    EXPECT_EQ(SettingsSerializer::GetSetting("Sound", "MusicVolume", 80), 60);
    // 10 differs from the shipped 60 and from the default 80, so the value read next tells its
    // source.
    SettingsSerializer::WriteSetting("Sound", "MusicVolume", 10);

    EXPECT_EQ(SettingsSerializer::Init(), 1);
    EXPECT_FALSE(g_IsFirstRun);
    EXPECT_EQ(SettingsSerializer::GetSetting("Sound", "MusicVolume", 80), 10);

    const ShippedSettings defaults;
    EXPECT_EQ(SettingsSerializer::GetSetting("Sound", "MusicVolume", 80), 60);
}

} // namespace
