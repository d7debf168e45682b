#pragma once

// A player without a plan. Every few seconds he takes up something else: he walks to somebody or something
// and strikes or uses it, presses or touches whatever there is, works a menu, saves, loads, turns to another
// window or stands still. When he had better wait he is at his most impatient. He acts only through the
// events of devices and of the window, and the seed decides all that he does.

#include "tests/game/support/GameBench.h"

#include <optional>
#include <random>
#include <set>

class CArea;

class RandomPlayer {
public:
    RandomPlayer(GameBench& game, unsigned seed)
        : m_game(game)
        , m_random(seed) {}

    // Ends early in the main menu, and when the program has been told to end.
    void Play(float seconds);
    // Presses Back, Accept, Pause and the directions until the hero walks, a flight is under way or the main
    // menu is up. False when none of that comes about.
    bool FindWayOut();

    static bool IsInMainMenu();
    // The game time that he has played.
    float Seconds() const { return static_cast<float>(m_frames) * GameBench::FrameSeconds; }
    int Deaths() const { return m_deaths; }

private:
    enum class Whim { Seek, SeekAndFumble, Fumble, Menu, Save, Load, Stand, Unplug, Touch, Window };

    void Follow(Whim whim, int frames);
    void ChooseGoal();
    void Seek();
    void Fight();
    void Fumble();
    void Touch();
    void HandleWindow();
    void WorkScreen();
    void PressSomethingThatLeaves();
    bool HeroWalks();

    void Step(int frames = 1);
    void BeImpatient();
    void Key(SDL_Scancode key, bool down);
    void Toggle(SDL_Scancode key) { Key(key, !m_heldKeys.contains(key)); }
    void Press(SDL_Scancode key);
    void PointSomewhere();
    void LetGo();

    int Below(size_t limit) { return static_cast<int>(m_random() % limit); }
    bool OneIn(int chances) { return Below(chances) == 0; }
    auto AnyOf(const auto& choices) { return choices[Below(std::size(choices))]; }

    GameBench& m_game;
    std::mt19937 m_random;
    std::set<SDL_Scancode> m_heldKeys;
    std::array<std::optional<SDL_FPoint>, 2> m_fingers;
    CObjectId m_goal;
    SDL_Scancode m_impatientKey = SDL_SCANCODE_UNKNOWN;
    const CArea* m_area = nullptr;
    int m_framesInArea = 0;
    int m_frames = 0;
    int m_deaths = 0;
};
