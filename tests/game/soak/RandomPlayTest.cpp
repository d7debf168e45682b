// The sample under random input. The environment can ask for longer runs than the usual short ones:
//
//     SOAK_SEED=7 SOAK_SECONDS=1800 SOAK_AREA_CHANGES=50 build/test/tests/game_soak_tests
//
// With SOAK_TRACE set, the game's state is printed before each search for a way out. With SOAK_SAVES set to a
// folder of saves, such as the build's "chapter", the games go on from those.

#include "core/resources/MemoryUsed.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/hud/CManagerVorlings.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "tests/game/soak/RandomPlayer.h"

#include <gtest/gtest.h>

// Null without the address sanitiser, whose heap the C library doesn't know.
extern "C" __attribute__((weak)) size_t __sanitizer_get_current_allocated_bytes();

namespace fs = std::filesystem;

namespace {

int Setting(const char* name, int usual) {
    const char* text = std::getenv(name);
    return text ? std::stoi(text) : usual;
}

struct Start {
    const char* name;
    const char* area;
    std::optional<Vector> place = {};
};

const Start Starts[] = {
    {"quay", "quay"},
    {"first landing", "steps", Vector{40, 18.5f, 2.4f}},
    {"second landing", "steps", Vector{40, 41, 5.4f}},
    {"third landing", "steps", Vector{12, 50.5f, 10.8f}},
    {"beacon", "beacon", Vector{0, -9, 0}},
};

// A frail hero dies at all sorts of moments, and an immortal one gets to see what comes after the fights.
enum Health { Usual, Immortal, Frail, HealthCount };

void BeginFromSave(GameBench& game, const Start& start, Health health) {
    game.NewGame(start.area);
    if (health == Immortal)
        Player()->m_nMinimumHealth = 1;
    if (health == Frail)
        Player()->SetHealth(1);
    if (start.place)
        Player()->SetPosition(*start.place);
    ASSERT_EQ(game.Save(start.name), SaveResult::Ok);
    ASSERT_TRUE(game.Load(start.name));
}

// The saves of the environment's folder, in the order of their names.
std::vector<fs::path> GivenSaves() {
    std::vector<fs::path> saves;
    if (const char* folder = std::getenv("SOAK_SAVES"))
        std::ranges::copy(fs::directory_iterator(folder), std::back_inserter(saves));
    std::ranges::sort(saves);
    return saves;
}

void GoOnFrom(GameBench& game, const fs::path& save, Health health) {
    fs::copy(save, game.Home() / "saves" / save.filename(), fs::copy_options::recursive);
    ASSERT_TRUE(game.Load(save.filename().string()));
    if (health == Immortal)
        Player()->m_nMinimumHealth = 1;
    if (health == Frail)
        Player()->SetHealth(1);
}

std::string DescribeState() {
    std::ostringstream text;
    text << "input class " << static_cast<int>(App().m_eInputClass) << (App().m_bPaused ? ", paused" : "")
         << (IsCutsceneRunning() ? ", cut-scene" : "");
    if (Player() && ActiveArea())
        text << ", hero at " << Player()->GetPosition().x << " " << Player()->GetPosition().y << " in "
             << ActiveArea()->GetTag().CStr() << (Player()->GetDead() ? ", dead" : "")
             << (Player()->IsInCombatMode() ? ", fighting" : "");
    for (CGuiPanel* panel : Gui().m_ModalStack)
        text << ", modal " << typeid(*panel).name();
    return text.str();
}

TEST(RandomPlay, NeverCrashesOrGetsStuck) {
    constexpr float LongestGame = 150, BetweenChecks = 15;
    const int seed = Setting("SOAK_SEED", 1);
    const auto seconds = static_cast<float>(Setting("SOAK_SECONDS", 60));
    const std::vector<fs::path> saves = GivenSaves();
    const float secondsPerGame = std::min(seconds / std::size(Starts), LongestGame);

    // Each game has a seed of its own, so that SOAK_SEED can start again from the middle of a long run.
    float played = 0;
    for (int gameSeed = seed; played < seconds; ++gameSeed) {
        const auto health = static_cast<Health>(gameSeed % HealthCount);
        const Start& start = Starts[gameSeed % std::size(Starts)];
        const std::string name =
            saves.empty() ? start.name : saves[gameSeed % saves.size()].filename().string();
        GameBench game{GameBench::AsShipped()};
        if (saves.empty())
            ASSERT_NO_FATAL_FAILURE(BeginFromSave(game, start, health));
        else
            ASSERT_NO_FATAL_FAILURE(GoOnFrom(game, saves[gameSeed % saves.size()], health));
        RandomPlayer player(game, gameSeed);
        while (player.Seconds() < secondsPerGame && !game.HasEnded() && !player.IsInMainMenu()) {
            player.Play(std::min(BetweenChecks, secondsPerGame));
            if (std::getenv("SOAK_TRACE"))
                std::cout << "  " << player.Seconds() << " s: " << DescribeState() << std::endl;
            if (!player.FindWayOut()) {
                game.Photograph("soak_stuck_" + std::to_string(gameSeed));
                FAIL() << "Seed " << gameSeed << " is stuck: " << DescribeState();
            }
        }
        played += player.Seconds();
        std::cout << "Seed " << gameSeed << ", " << name << ": " << player.Seconds() << " s, "
                  << player.Deaths() << " deaths, " << played << " s in all" << std::endl;
    }
}

int64_t HeapInUse() {
    return static_cast<int64_t>(__sanitizer_get_current_allocated_bytes
                                    ? __sanitizer_get_current_allocated_bytes()
                                    : uint64_t{MemoryUsed()});
}

// The heap goes up and down by a few megabytes from visit to visit. A small leak shows all the
// same, since it makes the heap grow from nearly every visit of an area to the next.
TEST(RandomPlay, AreaChangesLeaveNoMemoryBehind) {
    constexpr std::array Areas = {"quay", "steps", "beacon"};
    constexpr int Round = Areas.size(), FirstChanges = 5;
    constexpr int64_t Fluctuation = 16 << 20, MostGrowthPerRound = 32 << 10;
    const int changes = Setting("SOAK_AREA_CHANGES", 11);
    ASSERT_TRUE(changes > FirstChanges && (changes - FirstChanges) % Round == 0)
        << "Both measurements must be taken in the same area.";

    GameBench game{GameBench::AsShipped()};
    game.NewGame("beacon");
    // What is loaded once, in the first seconds of play, is no leak.
    game.Run(4);
    std::vector<int64_t> heap{HeapInUse()}, growth;
    for (int change = 1; change <= changes; ++change) {
        const char* area = Areas[(change - 1) % Round];
        game.ChangeArea(area, "start");
        game.Run(0.5f);
        ASSERT_STRCASEEQ(ActiveArea()->GetTag().CStr(), area);
        heap.push_back(HeapInUse());
        if (change > FirstChanges)
            growth.push_back(heap[change] - heap[change - Round]);
    }

    std::cout << heap[FirstChanges] << " bytes after " << FirstChanges << " changes, " << heap.back()
              << " after " << changes << std::endl;
    EXPECT_LT(heap.back(), heap[FirstChanges] + Fluctuation);
    std::ranges::sort(growth);
    EXPECT_LT(growth[growth.size() / 4], MostGrowthPerRound) << testing::PrintToString(heap);
}

} // namespace
