#pragma once

// What the core library asks of the code above it. Each service starts with a harmless default, so that a
// program without a game (a test, a tool) runs; whoever stands above sets its own at start-up, on the main
// thread.

#include <cstdint>

struct CoreHooks {
    // Takes one finished line of the game's log.
    void (*log)(char const* line);

    // Every text fetched from the talk table may be an achievement.
    void (*evaluateAchievement)(uint32_t stringReference);

    // The folder of the player's language: a language code such as "fr", with a script code where it has one.
    char const* (*localizationFolderName)();
};

extern CoreHooks g_coreHooks;

// 1 when the game runs from its finished data: tables then never come from workbooks.
inline int gUsingDVD = 1;

// 1 while the expert control scheme is chosen.
inline int g_InputExpert = 0;
