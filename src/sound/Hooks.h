#pragma once

// What the sound engine asks of the game above it. Each hook starts with a harmless default, so that a
// program without a game runs; the game sets its own at start-up, on the main thread.

#include "core/math/Vector.h"
#include "platform/win32/runtime/Runtime.h"

#include <cstdint>
#include <optional>

class CBIP;
class CCreature;
class CExoString;
class CLIP;
class CSoundSource;

// The object id that stands for no creature.
inline constexpr uint32_t NoSpeaker = 0xFFFFFFFF;

struct SoundHooks {
    // --- The player. Without a player creature these give nothing, null, 0 or false.
    std::optional<Vector> (*playerPosition)() = [] { return std::optional<Vector>(); };
    CSoundSource* (*playerSource)() = []() -> CSoundSource* { return nullptr; };
    int (*playerGender)() = [] { return 0; }; // 1 is female
    bool (*playerInConversation)() = [] { return false; };
    bool (*playerInCombat)() = [] { return false; };

    // True for the player, the player's main combat target and large creatures: the limiter lets them pass.
    bool (*isAlwaysHeard)(CCreature* creature) = [](CCreature*) { return false; };

    // --- The area.
    // The value of the first environment trigger that holds the point and whose value isn't 0, or else 0.
    // Nothing while there is no active area or it has no current room.
    std::optional<int> (*environmentAt)(Vector point) = [](Vector) { return std::optional<int>(); };
    // The player has entered another sound environment: the area changes its music, reverb and ambience.
    void (*changeSoundEnvironment)(int value) = [](int) {};
    // A playing instance is being destroyed: the active area, if there is one, drops its references to it.
    void (*cueDeleted)(void* instance) = [](void*) {};

    // --- Speech. Creatures are named by their object ids.
    bool (*isCreature)(uint32_t id) = [](uint32_t) { return false; };
    // Looks in the active area. NoSpeaker when no creature has the tag.
    uint32_t (*creatureByTag)(const CExoString& tag) = [](const CExoString&) { return NoSpeaker; };
    // Starts the creature's lip movement. Either form of the data may be null, and both stay the caller's.
    void (*lipSync)(uint32_t creature, CLIP* text, CBIP* binary) = [](uint32_t, CLIP*, CBIP*) {};
    // The running cut-scene need not wait for its audio any longer.
    void (*cutsceneSoundReady)() = [] {};

    // --- The minigame.
    bool (*minigameRunning)() = [] { return false; };
    std::optional<Vector> (*minigameShip)() = [] { return std::optional<Vector>(); };

    // --- Options and clocks.
    int (*musicVolumeOption)() = [] { return 100; }; // 0 to 100
    // The world's clock in milliseconds, days included. It paces the ramps of slow mode.
    uint64_t (*worldTime)() = [] { return uint64_t{GetTickCount()}; };
    // Real time in milliseconds, for fades and repeats. Only a program that renders sound by hand changes it.
    uint32_t (*tickCount)() = [] { return uint32_t{GetTickCount()}; };
};

inline SoundHooks g_soundHooks;
