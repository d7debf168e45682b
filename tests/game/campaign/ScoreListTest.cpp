/*
 * Follows a score board from the game's own data through adding, saving, ranking and clearing, and
 * back to that data once the working folder has been emptied.
 */
#include "game/campaign/CScoreList.h"

#include "game/campaign/saves/SaveStore.h"

#include "game/BakedResources.h"
#include "kit/formats/Gff.h"

class ScoreBoards : public BakedResources {
protected:
    // Loads a fresh list, so the result shows what is stored and not what a test holds in memory.
    static std::string Listed(int ascending) {
        CScoreList list;
        list.Load("darts", ascending);
        std::string listed;
        for (const CScoreEntry& entry : list.GetEntries())
            listed += entry.m_sName.GetString(0).CStr() + std::to_string(entry.m_nScore);
        return listed;
    }
};

TEST_F(ScoreBoards, StartFromTheGamesDataAndGoOnInTheWorkingFolder) {
    const auto entry = [](const char* name, int score) {
        return kit::GffStruct(0).Localized("Name", name).Int("Score", score);
    };
    const auto shipped = kit::GffStruct().List("ScoreBoard", {entry("b", 30), entry("a", 10)});
    Bake({{"darts.gff", kit::ToText(kit::WriteGff("GFF ", shipped))}});

    CScoreList list, descending;
    EXPECT_FALSE(list.Load("missing", 1));
    ASSERT_TRUE(list.Load("darts", 1));
    list.Add({CExoLocString("c"), 20});
    EXPECT_FALSE(list.Save("..\\darts"));
    EXPECT_FALSE(list.Save("no archive\tholds this"));
    ASSERT_TRUE(list.Save("darts"));
    EXPECT_EQ(Listed(1), "a10c20b30");
    EXPECT_EQ(Listed(0), "b30c20a10");

    list.Clear();
    list.Load("darts", 1);
    descending.Load("darts", 0);
    // A score takes the place of the lowest entry that isn't below it. 11 falls to c20, which is
    // at 1 in either order, and 31 is above them all and gets -1.
    for (const auto& [score, up, down] : {std::tuple{10, 0, 2}, {11, 1, 1}, {30, 2, 0}, {31, -1, -1}})
        EXPECT_EQ(std::pair(list.GetPosition(score), descending.GetPosition(score)), std::pair(up, down));

    list.Clear();
    ASSERT_TRUE(list.Save("darts"));
    // An empty board that was saved still hides the game's own one.
    EXPECT_EQ(Listed(1), "");
    ASSERT_EQ(ClearWorkingFolder(), SaveResult::Ok);
    EXPECT_EQ(Listed(1), "a10b30");
}
