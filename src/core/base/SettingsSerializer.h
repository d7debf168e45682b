#pragma once

// The game's settings file, which lies among the player's data. Sections and keys ignore case, and every
// change is written at once. Main thread only.

#include <string>

class SettingsSerializer {
public:
    static constexpr char const* PlayerFolder = "C:\\Emu\\AppData";

    // Copies the settings that come with the game when the player has none yet. 1 when the player has a file
    // afterwards.
    static int Init(char const* folder = PlayerFolder);

    // What is read is written back, so that the file shows every setting with its default. Nothing is written
    // with noWriteBack, or in the section "Debug".
    static int GetSetting(char const* section, char const* key, int fallback, bool = false,
                          bool noWriteBack = false);
    static std::string GetSettingText(char const* section, char const* key, char const* fallback,
                                      bool noWriteBack = false);

    // Both leave the file alone when it has that value already.
    static void WriteSetting(char const* section, char const* key, int value, bool = false);
    static void WriteSettingText(char const* section, char const* key, char const* value);
};

// While it lives, the settings that are read are those that come with the game, and nothing is written back.
class ShippedSettings {
public:
    ShippedSettings() { s_inUse = true; }
    ~ShippedSettings() { s_inUse = false; }
    static inline bool s_inUse = false;
};

// SettingsSerializer::Init found no settings of the player.
inline bool g_IsFirstRun = false;
