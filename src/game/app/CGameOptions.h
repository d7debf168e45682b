#pragma once

// What the player has chosen on the options screens, and what the minigame remembers between games.
//
// A new object has the defaults. The application loads its own once the talk table and the resources are
// there. Changes last until the program ends, unless somebody calls SaveToDisk.

#include "core/base/CExoString.h"

#include <array>

namespace Difficulty {
// Master belongs to one campaign, so the settings file never takes it.
enum : uint32_t { Easy = 0, Normal = 1, Hard = 2, Master = 3, Count = 5 };
} // namespace Difficulty

// Each mode also leaves out what those before it leave out.
enum class SubtitleMode { All = 0, NoMovies = 1, NoFloatingSpeech = 2, NoReplies = 3 };
// Above whom damage and other labels float.
enum class FloatyMode { Off = 0, Player = 1, PlayerAndFollower = 2, CombatArea = 3 };
enum class MiniMapMode { Off = 0, Small = 1, Large = 2 };

class CGameOptions {
public:
    static constexpr int None = -1;
    static constexpr int DefaultVolume = 80;
    static constexpr int DefaultBrightness = 50;
    static constexpr int ButtonCount = 10;
    static constexpr int ControlModeCount = 2;

    CGameOptions();

    void SetDefaults();
    // Reads the settings file, where values outside their range count as the nearest one inside, and the
    // table "diffmodify". The button maps go back to their defaults.
    void LoadFromDisk();
    void SaveToDisk() const;

    // --- Difficulty.

    uint32_t GetCombatDifficulty() const { return m_combat.inForce; }
    uint32_t GetMinigameDifficulty() const { return m_minigame.inForce; }
    uint32_t GetFurtherDifficulty() const { return Difficulty::Normal; }
    void SetCombatDifficulty(uint32_t level) { m_combat.Set(level); }
    void SetMinigameDifficulty(uint32_t level) { m_minigame.Set(level); }
    // Goes back to the levels that the player had chosen before.
    void LeaveMasterDifficulty() {
        m_combat.inForce = m_combat.saved;
        m_minigame.inForce = m_minigame.saved;
    }
    // Factors of damage at the present difficulty.
    float GetDamageToPC() const { return m_aFactors[m_combat.inForce].toPlayer; }
    float GetDamageFromPC() const { return m_aFactors[m_combat.inForce].fromPlayer; }
    float GetMinigameDamage() const { return m_aFactors[m_minigame.inForce].minigame; }

    // --- Picture.

    // Only the edition in the talk table's first language has gore.
    static bool IsGoreAllowed();
    static float GammaOfBrightness(int brightness);

    // --- What the player has reached. The setters save the options.

    // Keeps the furthest chapter.
    void ReachChapter(int chapter);
    // Marks a mission from 0 to 31 as finished; 0 for any other.
    int SetMGLastMission(int mission);
    int GetMGUnlocked(int group) const;
    // -1 for a level without a score.
    int GetMGHighScore(int level) const;
    // Keeps the higher score.
    void SetMGHighScore(int level, int score);
    // Unlocks a special weapon, while there is room.
    void AddMGWeapon(int weapon);

    // --- Controller.

    void SetControllerType(int type);
    // -1 for a button that does nothing.
    int GetActionForButton(int mode, int button) const;
    // An action that the mode doesn't have unbinds the button.
    void SetActionForButton(int mode, int button, int action);
    // The button that got this action last and still has it, or -1.
    int GetButtonForAction(int mode, int action) const;
    // Empty for a button without a picture.
    static CExoString GetImageForButton(int button);

    // From 0 to 100.
    int m_nSoundFXVolume = DefaultVolume;
    int m_nMusicVolume = DefaultVolume;
    int m_nMovieVolume = DefaultVolume;
    int m_nVoiceVolume = DefaultVolume;

    SubtitleMode m_eSubtitles = SubtitleMode::NoFloatingSpeech;
    FloatyMode m_eFloatyMode = FloatyMode::CombatArea;
    MiniMapMode m_eMiniMapMode = MiniMapMode::Small;
    bool m_bGore = IsGoreAllowed();
    bool m_bShowTutorials = true;
    bool m_bRumble = true;   // of controllers; only the settings file switches it off
    int m_nShellChapter = 1; // the furthest chapter reached, which chooses the room behind the menu

    std::array<int, 10> m_aUnlockedWeapons; // filled from the front
    std::array<int, 3> m_aSpecials;         // the weapons of the last flight

    // SaveToDisk writes none of the rest. The brightness is written by its screen.
    float m_fGamma = GammaOfBrightness(DefaultBrightness);
    bool m_bSaveGameSortAscending = false;
    int m_nTechnicalHint = 0; // the next one for the loading screen
    int m_nControllerStyle = 0;
    CExoString m_sControllerImage;
    std::array<int, ControlModeCount> m_aChosenLayout = {}; // 0 the default one, 1 the alternate

private:
    struct Level {
        void Set(uint32_t level);

        uint32_t inForce = Difficulty::Normal;
        uint32_t saved = Difficulty::Normal;
    };
    struct Factors {
        float toPlayer = 1;
        float fromPlayer = 1;
        float minigame = 1;
    };
    struct ButtonMap {
        std::array<int, ButtonCount> actions;
        std::array<int, ButtonCount> buttons; // by action
    };

    void LoadFactors();
    void ResetButtonMaps();

    Level m_combat;
    Level m_minigame;
    std::array<Factors, Difficulty::Count> m_aFactors;
    uint32_t m_nFinishedMissions = 0; // a bit for each
    std::array<int, 20> m_aHighScores;
    std::array<ButtonMap, ControlModeCount> m_aButtonMaps;
};
