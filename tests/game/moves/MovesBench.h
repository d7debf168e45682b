#pragma once

// The hero in the test yard's arena, a step away from a sturdy foe who does nothing by himself.

#include "game/Game.h"
#include "game/combat/CCombat.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/moves/CCombatStyles.h"
#include "game/player/CPlayerCreature.h"
#include "game/support/GameBench.h"

#include <gtest/gtest.h>

class MovesBench {
public:
    static constexpr SDL_Scancode Strike = SDL_SCANCODE_COMMA, Heavy = SDL_SCANCODE_PERIOD;
    static constexpr SDL_Scancode Block = SDL_SCANCODE_SPACE;
    static constexpr int Quayside = 0, LampPole = 1;
    static constexpr float FoeHealth = 500;
    using Names = std::vector<std::string>;

    explicit MovesBench(const std::vector<BenchSource>& sources = {})
        : game(sources) {
        game.NewGame("testyard", "before_arena");
        Foe().DisableCreatureCombatAIFromScripting(true);
        Foe().SetHealthBase(static_cast<uint32_t>(FoeHealth));
        Foe().SetHealth(FoeHealth, true);
        game.Key(SDL_SCANCODE_W, true);
        EXPECT_TRUE(game.RunUntil([] { return Hero().IsInCombatMode(); }));
        game.Key(SDL_SCANCODE_W, false);
        EXPECT_TRUE(game.RunUntil([] { return !Hero().GetStatus(Status::CombatCameraTransition); }));
        game.Run(2);
        FaceOff();
    }

    static CPlayerCreature& Hero() { return *Player(); }
    static CCombatAnimation& Animations() { return *Hero().m_pCombatAnimation; }
    CCreature& Foe() { return game.Creature("foe"); }

    // Waits for both to stand, and puts them so far apart in the middle of the arena.
    void FaceOff(float distance = 1.4f) {
        EXPECT_TRUE(game.RunUntil([&] {
            return !Animations().IsAnimationPlaying() && !Foe().m_pCombatAnimation->IsAnimationPlaying();
        }));
        Hero().SetPositionFar({10, 32, 0}, true);
        Hero().SetOrientationFar({0, 1, 0});
        Foe().SetPositionFar({10, 32 + distance, 0}, true);
        Foe().SetOrientationFar({0, -1, 0});
        Run(0.3f);
        TakePlayed();
    }

    // These run the game as the bench's do, and note what the hero plays.
    void Run(float seconds) {
        for (float time = GameBench::FrameSeconds / 2; time < seconds; time += GameBench::FrameSeconds) {
            game.Step();
            const std::string name = Playing(Hero());
            if (!name.empty() && name != m_last)
                m_played.push_back(name);
            m_last = name;
        }
    }
    void Press(SDL_Scancode key, float thenWait = 0.1f) {
        game.Key(key, true);
        Run(2 * GameBench::FrameSeconds);
        game.Key(key, false);
        Run(thenWait);
    }
    Names TakePlayed() { return std::exchange(m_played, {}); }

    // The head of the creature's queue, or nothing.
    static std::string Playing(const CCreature& creature) {
        const CCombatAnimationElement& head = creature.m_pCombatAnimation->m_cQueue.Head();
        if (!head.IsLive() || head.IsMeta())
            return "";
        const std::string name = StyleAnimation(head.m_nStyle, head.m_nAnimation).m_sAnimName.CStr();
        return head.m_bTransition ? name + "tran" : name;
    }

    // A table whose columns are called c0, c1 and so on. Each row names its cells, as in "c1 m1 c5 10".
    static BenchSource Table(const std::string& name, int columns, const Names& rows) {
        std::string text = "columns";
        for (int column = 0; column < columns; ++column)
            text += " c" + std::to_string(column);
        for (size_t row = 0; row < rows.size(); ++row) {
            text += "\n" + std::to_string(row) + " -";
            std::istringstream cells(rows[row]);
            for (std::string column, value; cells >> column >> value;)
                text += "\n    " + column + " " + value;
        }
        return {name + ".table", text + "\n"};
    }

    GameBench game;

private:
    Names m_played;
    std::string m_last;
};
