#pragma once

// The game in the test yard, with creatures made from the templates of tests/game/data/probes. They write a
// digit into a log for each of their scripts that runs.

#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/campaign/CCampaign.h"
#include "game/effects/CGameEffect.h"
#include "game/effects/CGameObject_Effects.h"
#include "game/player/CPlayerCreature.h"
#include "game/support/GameBench.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "game/world/ground/FlatGeometry.h"

#include <gtest/gtest.h>

class CreatureBench {
public:
    static constexpr int Wader = 20, Ysolt = 11; // rows of the table of appearances
    static constexpr Vector North{0, 1, 0};

    explicit CreatureBench(const std::vector<BenchSource>& sources = {})
        : game(sources) {
        game.NewGame("testyard");
        Objects().DeleteGameObject(game.Object("talker").GetId());
    }

    CCreature& Spawn(Vector position, Vector facing = North, const char* name = "probe") {
        CCreature& creature =
            *Objects().CreateDynamicGameObject(CResRef(name), ObjectType::Creature)->AsCCreature();
        creature.SetPositionFar(position, true);
        creature.SetOrientationFar(facing);
        creature.Activate();
        game.Step(2);
        return creature;
    }

    // The digits since the last call: 1 damaged, 2 dying, 3 dead, 4 user-defined, 5 clicked, 6 blocked.
    static std::string TakeLog() {
        const uint32_t owner = LocalVariableOwner(Player()->GetId(), Player()->GetId().GetArea());
        const int log = Campaign()->m_varTable.GetInt(owner, 0);
        Campaign()->m_varTable.SetInt(owner, 0, 0);
        return log == 0 ? "" : std::to_string(log);
    }

    bool RunActions(const CCreature& creature, float seconds) {
        return game.RunUntil([&] { return creature.m_pAI->GetCurrentActionId() == ActionId::None; }, seconds);
    }

    static std::unique_ptr<CGameEffect> Effect(int row, int value, float seconds = 0) {
        auto effect = CCampaign::Create2DAEffect(row, value);
        effect->m_fDuration = seconds;
        effect->SetCreator(Player()->GetId());
        return effect;
    }

    GameBench game;
};
