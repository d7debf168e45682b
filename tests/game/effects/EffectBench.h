/*
 * Starts a game in the test yard with an extra creature whose scripts log what happens to it, and
 * builds effects from table rows looked up by name. A bench must exist before RowNamed or Effect
 * is called, since both read the running game: its rules, and its player as creator of the effect.
 * The dummies of a bench write to one global variable, so the digits of several run together in
 * the order of their events until TakeLog clears them.
 */
#pragma once

// The game in the test yard, and effects by the names of their rows.

#include "core/formats/C2DA.h"
#include "game/ai/CGameObject_AI.h"
#include "game/campaign/CCampaign.h"
#include "game/effects/CGameEffect.h"
#include "game/effects/CGameObject_Effects.h"
#include "game/player/CPlayerCreature.h"
#include "game/support/GameBench.h"
#include "game/support/Spawning.h"
#include "game/world/CRules.h"

#include <gtest/gtest.h>

// An unknown name fails the test without stopping it, so the negative row still goes to the
// caller.
inline int RowNamed(RulesTable table, const char* name) {
    const int row = g_pRules->GetTable(table)->GetRowIndex(name);
    EXPECT_GE(row, 0) << name;
    return row;
}

inline std::unique_ptr<CGameEffect> Effect(const char* name, int value = 0, float seconds = 0) {
    auto effect = CCampaign::Create2DAEffect(RowNamed(RulesTable::Effects, name), value);
    effect->m_fDuration = seconds;
    effect->SetCreator(Player()->GetId());
    return effect;
}

class EffectBench : public GameBench {
public:
    // Must agree with the health line in the dummy's source below.
    static constexpr int Health = 100;

    explicit EffectBench(std::vector<BenchSource> sources = {})
        : GameBench(WithDummy(std::move(sources))) {
        NewGame("testyard");
    }

    // A dummy writes a digit into the log for each script that it runs: 1 damaged, 2 dying, 3 user-defined.
    CCreature& Dummy(const Vector& position, const char* name = "dummy") {
        CCreature& dummy = SpawnCreature(name, position);
        Step(2);
        return dummy;
    }

    // The digits since the last call.
    static int TakeLog() {
        // A script multiplies the log by ten before it adds its digit, so two blows and a death
        // read 112.
        const int log = Campaign()->m_varTable.GetInt(LogIndex, 0);
        Campaign()->m_varTable.SetInt(LogIndex, 0, 0);
        return log;
    }

    // A failed assertion leaves this function alone, and the calling test goes on.
    void SaveAndLoad() {
        ASSERT_EQ(Save("effects"), SaveResult::Ok);
        ASSERT_TRUE(Load("effects"));
    }

private:
    static constexpr uint32_t LogIndex = 0;

    static std::vector<BenchSource> WithDummy(std::vector<BenchSource> sources) {
        std::string dummy =
            "creature dummy\n    appearance wader\n    health 100\n    chi 50\n    focus 50\n";
        // Log has index 0, which LogIndex repeats. Flag and OtherFlag have 33 and 1, equal modulo
        // 32, so an index that wrapped at 32 would mix them up.
        sources.push_back({"globals.table", "columns Index\ndefines global\n0 Log 0\n1 Runs 1\n"
                                            "2 Place 2\n3 Flag 33\n4 OtherFlag 1\n"});
        int digit = 0;
        for (const std::string event : {"damaged", "death", "user"}) {
            dummy += "    on " + event + " note_" + event + "\n";
            sources.push_back(
                {"note_" + event + ".script", "void main() { SetIntVar(\"Log\", GetIntVar(\"Log\") * 10 + " +
                                                  std::to_string(++digit) + "); }"});
        }
        sources.push_back(
            {"dummies.objects",
             dummy + "creature hostile_dummy from dummy\n    faction hostile\n    experience 25\n"});
        return sources;
    }
};
