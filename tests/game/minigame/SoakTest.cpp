/*
 * Plays a crowded level ten times with random keys and checks that positions stay finite and that
 * the objects end when nothing keeps them going. The runs vary the charms, the number of ships and
 * the weapon levels. The kinds of object met on the way are gathered over the runs and compared at
 * the end with those the object manager holds.
 */
#include "Flights.h"

#include <random>
#include <set>
#include <typeindex>

namespace {

// Every kind of enemy, with lines that name rows which aren't there, speeds of 0 and paths without a length.
constexpr const char* Everything = R"(
0   ebm 1
0   se SPIRITBOSS 6 TC IC 30 LIFE
0   se ENDBOSS 7 TL ITL 30 BOMB
0   se ENDBOSS 2 TR TR 0
3   se TURRET 3 20 70 20 0
3   se TURRET 4 -20 70 3 900
3   se TURRET 50 0 60 20 0
3   se TURRET 9999 0 60 20 0
3   se KAMIKAZE -1 TC 1 30
3   se KAMIKAZE 0 TC 1 0
3   se KAMIKAZE 0 TL 1 30 WEAPON
3   se KAMIKAZE 0 nowhere 0 30
3   se WAYPOINT 1 C 3 LT IC RT 0
3   se WAYPOINT 1 C 1 IC 20
3   se WAYPOINT 1 B 3 IC IC IC 20
3   se WAYPOINT 1 C 4 LT IC IRC RB 40 HEALTH
3   se WAYPOINT 2 B 3 TR ITC LT 12
3   se WAYPOINT 5 B 2 BC TC 20
3   se MINE 22 0.5
3   se MINE 9999 0.5
4   spu 0.5 NOPOWERUP
4   spu 0.4 BOMB
4   popup 910052 2 0.5 NONBLOCKING
6   sch 150
7   sfph 15
8   sss 14
99  eol
)";

bool IsFinite(const Vector& v) {
    return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z);
}

TEST(Soak, LeavesNothingBehind) {
    constexpr SDL_Scancode Keys[] = {SDL_SCANCODE_W,     SDL_SCANCODE_A,      SDL_SCANCODE_S,
                                     SDL_SCANCODE_D,     SDL_SCANCODE_COMMA,  SDL_SCANCODE_SPACE,
                                     SDL_SCANCODE_TAB,   SDL_SCANCODE_PERIOD, SDL_SCANCODE_Q};
    // At 10 frames a second, 130 frames are 13 seconds, enough to get past the timeline's last
    // event before its end, at 8.
    constexpr int Runs = 10, Frames = 130, CharmCount = 5;
    GameBench game(BareLevel(Everything));
    game.SetFrameRate(10);
    // The fixed seed gives the same key presses in each execution, so a failure can be repeated.
    std::mt19937 random(1);
    std::set<std::type_index> kindsSeen;

    for (int run = 0; run < Runs; ++run) {
        SCOPED_TRACE(run);
        // Run 4 gets 16, 12 and 13: the remainder wraps round after the fifth charm.
        const auto charm = [&](int slot) { return Charm::Flare + (run + slot) % CharmCount; };
        const bool twoPlayers = run % 2;
        CCampaign::ActivateMiniGame(0, "", "", twoPlayers, 0, true, charm(0), charm(1), charm(2));
        game.Step();
        WaitForControls(game);
        ASSERT_EQ(g_pMiniGame->Ships().size(), twoPlayers ? 2u : 1u);
        // As many lives as frames, so that the random flight doesn't end early for lack of them.
        for (const auto& ship : g_pMiniGame->Ships())
            ship->m_nLives = Frames;
        Ship().m_nWeaponLevel = Ship().m_nBombLevel = run % 3;
        for (int frame = 0; frame < Frames; ++frame) {
            // Press and release are drawn separately from the key, so keys stay down over several
            // frames and overlap.
            game.Key(Keys[random() % std::size(Keys)], random() % 2);
            game.Step();
            ASSERT_TRUE(IsFinite(Ship().GetPosition()));
            for (CMGObject* object : Living<CMGObject>()) {
                ASSERT_TRUE(IsFinite(object->GetPosition())) << object->GetModelName().GetResRefStr();
                kindsSeen.insert(typeid(*object));
            }
        }
        for (const SDL_Scancode key : Keys)
            game.Key(key, false);

        // Once the craft and the shield are gone, all else must end by itself.
        const auto isOver = [] {
            // Repeated at each check, because the timeline is still running and may send new
            // enemies.
            for (CMGEnemy* enemy : Living<CMGEnemy>())
                enemy->Kill();
            if (Ship().m_pShield)
                Ship().m_pShield->Kill();
            return std::ranges::all_of(g_pMiniGame->m_ObjManager.Objects(),
                                       [](CMGObject* object) { return object->m_eState == MGSTATE_INACTIVE; });
        };
        EXPECT_TRUE(game.RunUntil(isOver, 30));
        for (CMGObject* object : Living<CMGObject>())
            ADD_FAILURE() << object->GetModelName().GetResRefStr() << " is left.";
    }

    std::set<std::type_index> kinds;
    // The manager's list includes inactive objects, so it names kinds that never came to life. A
    // kind added there needs something in the level or the keys that brings it out, or this test
    // fails.
    for (CMGObject* object : g_pMiniGame->m_ObjManager.Objects())
        kinds.insert(typeid(*object));
    for (const std::type_index kind : kinds)
        EXPECT_TRUE(kindsSeen.contains(kind)) << kind.name();
}

} // namespace
