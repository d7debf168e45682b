/*
 * Bakes small tables from text and checks the answers that CRules and CFactions draw from them,
 * above all for rows, cells and factions that don't exist. CRules must be loaded before its tables
 * count. CFactions is filled by Reset or by Load, and the last test carries it through a save into
 * a second object.
 */
#include "game/world/CRules.h"

#include "core/formats/CResGFF.h"

#include "game/BakedResources.h"

#include <climits>
#include <set>

using Rules = BakedResources;

TEST_F(Rules, AnswerFromTheirTables) {
    Bake({{"2das.table", "columns File\ngaps levels\n7 - effects\n149 - none\n150 - levels"},
          {"none.table", "columns XP"},
          {"levels.table", "columns XP\n0 - 0\n1 - 250\n2 - -"},
          {"animations.table", "columns Label Name\n0 - - walk"},
          {"effects.table", "columns Model\n0 - a\n1 spark b"}});
    CRules rules;
    EXPECT_EQ(rules.GetXpNeededForLevel(1), 0);
    ASSERT_TRUE(rules.Load());
    // Level 1 has its 250, level 2 has an empty cell and needs 0, and level 3 lies past the last
    // row, where INT_MAX puts it out of reach.
    for (const auto& [level, experience] : {std::pair{1, 250}, {2, 0}, {3, INT_MAX}})
        EXPECT_EQ(rules.GetXpNeededForLevel(level), experience);
    for (const auto& [id, row] : {std::pair{0, 0}, {1, 1}, {2, -1}, {-1, -1}})
        EXPECT_EQ(rules.GetVisualEffectRowIndex(id), row);
}

TEST_F(Rules, RollEverySumOfTheDice) {
    // A fixed seed makes the 200 rolls the same on each run. The rarest sums, 2 and 6, each have a
    // chance of one in nine.
    g_pExoBase->m_nRandomSeed = 1;
    std::set<int> sums;
    for (int roll = 0; roll < 200; ++roll)
        sums.insert(CRules::RollDice(2, 3));
    EXPECT_EQ(sums, (std::set{2, 3, 4, 5, 6}));
    EXPECT_EQ(CRules::RollDice(3, 0), 0);
}

TEST_F(Rules, KeepReputationsOverASave) {
    Bake({{"factions.table", "columns Player One\n1 - 0 -"}});
    CFactions factions;
    factions.Reset();
    int changes = 0;
    factions.AddListener([&](int, int) { ++changes; });
    // 120 is held to 100, as the loaded copy shows further down. The next call, toward faction 9,
    // must not reach the listener.
    factions.SetReputation(2, 3, 120);
    factions.SetReputation(2, 9, 0);
    EXPECT_EQ(changes, 1);

    CResGFF save;
    CResStruct top;
    save.CreateGFFFile(&top, "SAV ");
    ASSERT_TRUE(factions.Save(&save, &top));
    CFactions loaded;
    ASSERT_TRUE(loaded.Load(&save, &top));
    // Reputation has a direction: 2 toward 3 was changed, while 3 toward 2 stays at 50. The 0 of
    // faction 1 comes from the table, and numbers out of range, such as 50 and -1, get the neutral
    // 50.
    for (const auto& [faction, toward, reputation] : {std::tuple{2, 3, 100},
                                                      {3, 2, 50},
                                                      {1, 0, 0},
                                                      {1, 1, 100},
                                                      {Faction::Hostile, Faction::Player, 0},
                                                      {Faction::Followers, Faction::Player, 100},
                                                      {Faction::Neutral, Faction::Hostile, 50},
                                                      {50, Faction::Hostile, 50},
                                                      {-1, 0, 50}})
        EXPECT_EQ(loaded.GetReputation(faction, toward), reputation) << faction << " toward " << toward;
}
