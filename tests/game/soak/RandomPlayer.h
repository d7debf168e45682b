#pragma once

// A player without a plan. Every few seconds he takes up something else: he walks to somebody or something
// and strikes or uses it, presses whatever there is, works a menu, saves, loads or stands still. He acts only
// through the events of keys, mouse and controller, and the seed decides all that he does.

#include "tests/game/support/GameBench.h"

#include <random>
#include <set>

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
    enum class Whim { Seek, SeekAndFumble, Fumble, Menu, Save, Load, Stand, Unplug };

    void Follow(Whim whim, int frames);
    void ChooseGoal();
    void Seek();
    void Fight();
    void Fumble();
    void WorkScreen();
    void PressSomethingThatLeaves();
    bool HeroWalks();

    void Step(int frames = 1);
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
    CObjectId m_goal;
    int m_frames = 0;
    int m_deaths = 0;
};
