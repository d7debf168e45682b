#pragma once

// The player's achievements: what in the game earns them, and the service that keeps and shows them.
//
// Names are "achievement_2"; the service knows them with the bundle identifier in front. Called on the main
// thread. The game is never told about failures, they are only logged.

#include <cstdint>

// Signs the player in and loads what was earned before.
void PLX_AuthenticateLocalPlayer();
// Shows the earned achievements and waits until the player closes the view.
void PLX_ShowAchievements();
bool IsGameCenterOverlayOpen();

int PLX_LoadAchievements();
int PLX_UnlockAchievement(const char* name);
// False until the achievements are loaded.
bool PLX_IsAchievementUnlocked(const char* name);

class Achievements {
public:
    using AchievementId = int;

    static void UnlockAchievement(AchievementId id);
    static bool IsUnlocked(AchievementId id);

    // Some lines of the talk table mark progress in the story. Fits CoreHooks::evaluateAchievement.
    static void EvaluateAchievement(uint32_t stringReference);

    // To be called before each movie. The flag adds an achievement to every ending.
    static void EvaluateAchievementMovie(const char* movie, bool flag);
};

inline void Achievements_UnlockAchievement(int id) {
    Achievements::UnlockAchievement(id);
}
