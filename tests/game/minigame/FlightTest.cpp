/*
 * Flies short runs of the minigame on a test bench and checks what becomes of the ship, its foes,
 * the score and the screens around the flight. A test builds a bench from a bare level whose
 * timeline it writes itself, starts a flight through CCampaign::ActivateMiniGame, and then steps
 * the game or runs it until a condition holds. The flight lives behind the global g_pMiniGame, and
 * Ship() reads through it, so a flight must be running before Ship() is called. The helpers below
 * bring about a loss and wait for the way back to the mission list.
 */
#include "Flights.h"

#include "engine/scene/CZypCamera.h"
#include "game/app/AppTexts.h"
#include "game/app/CGameOptions.h"
#include "game/hud/overlays/Prompts.h"
#include "tests/game/campaign/RunningGame.h"
#include "tests/game/support/ScreenDriver.h"

#include <SDL_events.h>

namespace {

constexpr SDL_Scancode FireKey = SDL_SCANCODE_COMMA, SpecialKey = SDL_SCANCODE_PERIOD;

// Rows of the sample's weapon table.
constexpr int Urchin = 22; // a mine
constexpr int Elver = 25;  // a homing shot

// Drops an enemy mine on the ship in one step after another until the death count rises above its
// value at the start. The count is checked before the next mine is laid, so none follows the
// death. A failed ASSERT leaves only this function, and the calling test goes on.
void LoseShip(GameBench& game) {
    const int deaths = Ship().m_nDeaths;
    ASSERT_TRUE(game.RunUntil([&] {
        if (Ship().m_nDeaths > deaths)
            return true;
        g_pMiniGame->SpawnWeapon(Urchin, Ship().GetPosition(), MGSide::Enemy, CMGElement::None);
        return false;
    }));
}

// Gives false when the mission list hasn't come up within 8 seconds, so callers have to check the
// result.
bool Leaves(GameBench& game) {
    constexpr float Seconds = 8; // for the last words and the fade
    return game.RunUntil(IsAtMissionList, Seconds);
}

TEST(Flight, IsTheSameAtAnyFrameRateAndInEachRun) {
    GameBench game(BareLevel("0.5 ebm 1\n5 se TURRET 1 0 120 20 0\n12 eol\n"));
    std::vector<std::vector<Vector>> paths;
    // The three runs at 20 frames a second become paths[2] to paths[4] and can be compared point
    // by point. Those at 60 and 30 have other numbers of points, so they share only the checks on
    // duration, kills and score.
    for (const int rate : {60, 30, 20, 20, 20}) {
        SCOPED_TRACE(rate);
        game.SetFrameRate(rate);
        CCampaign::ActivateMiniGame(0, true, NoRow, NoRow, NoRow);
        game.Step();
        game.Key(FireKey, true);
        std::vector<Vector>& path = paths.emplace_back();
        int kills = 0, score = 0;
        ASSERT_TRUE(game.RunUntil(
            [&] {
                // The flight is gone once it has ended, and Ship() would then go through a null
                // pointer. For the same reason kills and score are copied out in each step while
                // it still exists.
                if (!g_pMiniGame)
                    return true;
                path.push_back(Ship().GetPosition());
                kills = Ship().m_nKills;
                score = Ship().m_nScore;
                return false;
            },
            20));
        game.Key(FireKey, false);
        // One point is stored per frame, so points divided by rate give seconds: 17 seconds are
        // about 340 points at 20 frames a second and 1020 at 60.
        EXPECT_NEAR(static_cast<double>(path.size()) / rate, 17, 0.2);
        EXPECT_EQ(kills, 1);
        EXPECT_EQ(score, 50);
        EXPECT_TRUE(IsAtMissionList());
    }
    // The comparison is exact and has no tolerance. A single differing coordinate, or one frame
    // more or less, fails it.
    EXPECT_TRUE(paths[2] == paths[3] && paths[3] == paths[4]);
    // Reading the options back from disk shows that the score was saved and not just kept in
    // memory.
    Options().LoadFromDisk();
    EXPECT_EQ(Options().GetMGHighScore(0), 50);
}

TEST(Flight, GoesOnWithASpareLifeAndEndsInTheDeathPanelWithout) {
    GameBench game(BareLevel("14 eol\n"));
    FlyFromMenu(game);
    // Two lives are added and one must be left after the loss below. The weapon level raised here
    // must be back at 0 by then.
    Ship().PowerUp(MGPowerUpType::Life);
    Ship().PowerUp(MGPowerUpType::Life);
    Ship().PowerUp(MGPowerUpType::Weapon);
    EXPECT_FALSE(ScreenDriver::Control("LabelShip0").m_nFlags.visible);
    LoseShip(game);
    ASSERT_TRUE(game.RunUntil([] { return Ship().IsInvulnerable(); }, 3));
    EXPECT_EQ(Ship().m_nLives, 1);
    EXPECT_TRUE(ScreenDriver::Control("LabelShip0").m_nFlags.visible);
    EXPECT_EQ(Ship().m_nWeaponLevel, 0);
    // The two waits bracket a protection of about two seconds: it must still refuse deadly damage
    // after 1.9 and be over after 2.1.
    game.Run(1.9f);
    EXPECT_FALSE(Ship().TakeDamage(KillDamage));
    game.Run(0.2f);
    EXPECT_FALSE(Ship().IsInvulnerable());
    // 600 is the BaseArmor of the level's ship, so the refused damage has taken nothing off.
    EXPECT_EQ(Ship().GetHealth(), 600);
    ASSERT_TRUE(game.RunUntil(IsAtMissionList, 20));

    for (const Device device : AllDevices) {
        SCOPED_TRACE(static_cast<int>(device));
        ScreenDriver player(game, device);
        // Retry leaves a flight running for the next device, while Return ends it. A new one is
        // therefore started only when none is there.
        if (!g_pMiniGame)
            FlyFromMenu(game, {Charm::Ward, NoRow, NoRow});
        LoseShip(game);
        ASSERT_TRUE(game.RunUntil([] { return Gui().GetPanel(Panel::MGDeath); }, 6));
        game.Step();
        if (device == Device::Keys || device == Device::Mouse) {
            player.Press("ButtonRetry");
            WaitForControls(game);
            // A retry counts deaths from 0 again but keeps the charms chosen for the first
            // attempt.
            EXPECT_EQ(Ship().m_nDeaths, 0);
            EXPECT_EQ(Ship().m_aSpecials[0], Charm::Ward);
        } else {
            player.Press("ButtonReturn");
            EXPECT_TRUE(game.RunUntil(IsAtMissionList, 1));
        }
        EXPECT_FALSE(Gui().GetPanel(Panel::MGDeath));
        EXPECT_FALSE(App().m_bGamePaused);
    }
}

TEST(Flight, LeavesTheSecondShipAtItsHeightWhenTheFirstReturns) {
    GameBench game(BareLevel("99 eol\n"));
    CCampaign::ActivateMiniGame(0, "", "", true, 0, true, NoRow, NoRow, NoRow);
    game.Step();
    WaitForControls(game);
    // With a life to spare, the first ship comes back after Kill() and the flight goes on.
    // HasControls looks at the first ship alone, so the wait ends when that one is on screen
    // again.
    Ship().m_nLives = 1;
    Ship().Kill();
    ASSERT_TRUE(game.RunUntil(HasControls));
    EXPECT_EQ(g_pMiniGame->Ships()[1]->GetPosition().z, Ship().GetPosition().z);
}

TEST(Flight, EndsWithTheSecondShipsLastLifeWhateverTheLevelHadStillToSay) {
    GameBench game(BareLevel("8 popup 910052 0 1 BLOCKING\n99 eol\n"));
    CCampaign::ActivateMiniGame(0, "", "", true, 0, true, NoRow, NoRow, NoRow);
    game.Step();
    WaitForControls(game);
    CMGPlayerShip& second = *g_pMiniGame->Ships()[1];
    // Moves the second ship 20 to the side, so that the mines laid on it don't take the first one
    // along, which must still be alive at the end.
    second.SetPosition(second.GetPosition() + xaxis * 20);
    // LoseShip counts the deaths of the first ship only, so this loop lays its own mines and
    // watches for the end of the flight instead.
    ASSERT_TRUE(game.RunUntil([&] {
        g_pMiniGame->SpawnWeapon(Urchin, second.GetPosition(), MGSide::Enemy, CMGElement::None);
        return g_pMiniGame->m_bEnding;
    }));
    EXPECT_TRUE(Ship().IsAlive());
    EXPECT_TRUE(game.RunUntil([] { return Gui().GetPanel(Panel::MGDeath); }, 6));
}

// The wall hides the second room from the ground of the first.
TEST(Flight, ShowsEveryRoomOnItsWay) {
    std::vector<BenchSource> sources = BareLevel("0 sss 60\n99 eol\n");
    // Replaces only the text of the place, the first source of the bare level. The near floor runs
    // from y -100 to 200, the wall stands at 199, and the floor beyond runs from 210 to 910.
    sources[0].text = R"(
room near
    sheet floor=stone hidden=1 point=(u-0.5)*400,v*300-100,0
    block material=ashlar size=900,2,500 detail=0.01 at=0,199,0
room beyond
    sheet floor=stone hidden=1 point=(u-0.5)*400,v*700+210,0
)";
    GameBench game(sources);
    FlyFromMenu(game);
    const Picture start = game.Look();
    // At y 400 the ship is well past the wall at 199 and over the second floor. At a scroll speed
    // of 60 it gets there soon.
    ASSERT_TRUE(game.RunUntil([] { return Ship().GetPosition().y > 400; }));
    const Picture end = game.Look();
    // Looks down the middle column through the last quarter of the rows and returns the highest
    // red value. One bright pixel is enough, so the check doesn't depend on the exact place of
    // what is drawn there.
    const auto brightest = [](const Picture& picture) {
        int most = 0;
        for (int y = picture.height * 3 / 4; y < picture.height; ++y)
            most = std::max<int>(most, picture.At(picture.width / 2, y).r);
        return most;
    };
    EXPECT_GT(brightest(start), 100);
    EXPECT_GT(brightest(end), 100) << "The ship is gone.";
}

TEST(Flight, AnswersToEachDevice) {
    using Hold = std::function<void(bool)>;
    // A Hold is called with true to press a control and with false to let it go, which lets one
    // sequence of checks serve quite different devices.
    struct Controls {
        const char* name;
        Hold right, fire, bomb, special, pause;
    };
    GameBench game(BareLevel("60 eol\n"));
    const auto key = [&](SDL_Scancode code) -> Hold {
        // The code is captured by value because the parameter is gone by the time the returned
        // function is called. The game outlives these functions and can be held by reference.
        return [&, code](bool down) { game.Key(code, down); };
    };
    const auto mouse = [&](int button) -> Hold {
        return [&, button](bool down) { game.MouseButton(button, down); };
    };
    const auto pad = [&](SDL_GameControllerButton button) -> Hold {
        return [&, button](bool down) { game.PadButton(button, down); };
    };
    const auto touch = [&](float x, float y) -> Hold {
        return [&, x, y](bool down) { down ? game.FingerDown(x, y) : game.FingerUp(x, y); };
    };
    const Hold stick = [&](bool down) { game.PadAxis(SDL_CONTROLLER_AXIS_LEFTX, down); };
    // Steering by touch takes a drag: the finger lands at 0.12, a step lets the game see it there,
    // and then it moves to 0.3. It is lifted at the place where the drag ended.
    const Hold slide = [&](bool down) {
        if (!down)
            return game.FingerUp(0.3f, 0.75f);
        game.FingerDown(0.12f, 0.75f);
        game.Step();
        game.FingerMove(0.3f, 0.75f);
    };
    // Moving the mouse brings out its pointer, and two buttons for it.
    const Hold pointAtPause = [&](bool down) {
        if (down) {
            // These are the same fractions of the screen, 0.71 and 0.06, at which the touch row
            // below presses pause. The step after the movement gives the button time to appear
            // before the click.
            game.MoveMouse(static_cast<int>(0.71f * static_cast<float>(GameBench::Width)),
                           static_cast<int>(0.06f * GameBench::Height));
            game.TurnMouse(1, 0);
            game.Step();
        }
        game.MouseButton(SDL_BUTTON_LEFT, down);
    };
    // The mouse has buttons for the three weapons, and leaves the steering to the keys.
    const Controls devices[] = {
        {"keys", key(SDL_SCANCODE_RIGHT), key(FireKey), key(SDL_SCANCODE_SPACE), key(SpecialKey),
         key(SDL_SCANCODE_ESCAPE)},
        {"mouse", key(SDL_SCANCODE_D), mouse(SDL_BUTTON_LEFT), mouse(SDL_BUTTON_MIDDLE),
         mouse(SDL_BUTTON_RIGHT), pointAtPause},
        {"pad", stick, pad(SDL_CONTROLLER_BUTTON_A), pad(SDL_CONTROLLER_BUTTON_B),
         pad(SDL_CONTROLLER_BUTTON_X), pad(SDL_CONTROLLER_BUTTON_START)},
        {"touch", slide, touch(0.9f, 0.83f), touch(0.76f, 0.88f), touch(0.79f, 0.68f), touch(0.71f, 0.06f)},
    };
    // Holds a control for the given time and lets it go. The three steps afterwards let the
    // release take effect before anything is checked.
    const auto use = [&](const Hold& control, float seconds = 0.1f) {
        control(true);
        game.Run(seconds);
        control(false);
        game.Step(3);
    };
    for (const Controls& device : devices) {
        SCOPED_TRACE(device.name);
        // The flight of the device before is still running here, so this also starts a new flight
        // over an old one.
        FlyFromMenu(game, {Charm::Ward, NoRow, NoRow});
        // Three seconds to the right are enough to reach the edge. The ship must have moved past x
        // 40 and yet be in view as a whole, but for 0.1 of its radius.
        use(device.right, 3);
        EXPECT_GT(Ship().GetPosition().x, 40);
        EXPECT_TRUE(g_pMiniGame->FullyInScreen(Ship().GetPosition(), Ship().GetRadius() - 0.1f));
        use(device.fire, 0.8f);
        EXPECT_GE(Ship().m_nShots, 3);
        use(device.bomb);
        EXPECT_EQ(Living<CMGBomb>().size(), 1u);
        use(device.special);
        EXPECT_TRUE(Ship().m_pShield);

        // The same control pauses and resumes, so it is used twice. In between, five steps must
        // not move the ship at all; afterwards the scrolling alone has to carry it forward.
        use(device.pause);
        const Vector paused = Ship().GetPosition();
        game.Step(5);
        EXPECT_TRUE(Ship().GetPosition() == paused);
        use(device.pause);
        EXPECT_GT(Ship().GetPosition().y, paused.y);
    }

    ScreenDriver player(game, Device::Pad);
    player.Give(Push::Menu);
    player.Press(player.Row("OptionsListBox", "Leave"));
    player.Press("ButtonOk");
    EXPECT_TRUE(game.RunUntil(IsAtMissionList, 1));
}

TEST(Flight, HasSpecialWeaponsThatCostChi) {
    GameBench game(BareLevel("60 eol\n"));
    constexpr int Jelly = 2;
    // Puts the charm into the second slot behind Ward, and Tab moves the choice on to it. The
    // check of the chi proves that this charm was fired, since its own cost must be missing from
    // the full 1000. The boss covers the 10 from 60 to 50 ahead at speed 20, which takes the half
    // second run here.
    const auto setUp = [&](int charm) {
        FlyFromMenu(game, {Charm::Ward, charm, NoRow});
        g_pMiniGame->m_ObjManager.AddEndBoss(Jelly, Ship().GetPosition() + yaxis * 60,
                                             Ship().GetPosition() + yaxis * 50, 20, MGPowerUpType::None);
        game.PressKey(SDL_SCANCODE_TAB);
        game.Run(0.5f);
        game.PressKey(SpecialKey);
        EXPECT_EQ(Ship().m_nChi, 1000 - g_pMiniGame->m_ObjManager.WeaponRow(charm)->m_nChiCost);
    };

    setUp(Charm::Flare);
    game.PressKey(SpecialKey);
    EXPECT_EQ(Living<CMGDamageOverTimeAttack>().size(), 1u) << "There is no chi for a second.";
    game.Run(0.1f);
    const auto& chi = static_cast<CGuiProgressBar&>(ScreenDriver::Control("ProgBarPlayerChi"));
    EXPECT_LT(chi.m_Progress.m_Params.m_fAlpha, 0.8f) << "The bar answers at once.";
    game.Run(2.5f);
    EXPECT_TRUE(Living<CMGEnemy>().empty());

    setUp(Charm::Wick);
    // The charm has dealt 700 damage and healed 70, a tenth of it: 600 and 70 make 670, well below
    // the ship's MaxArmor of 1000.
    EXPECT_EQ(Ship().GetHealth(), 670);
    EXPECT_EQ(Living<CMGEnemy>().at(0)->m_nDamageTaken, 700);

    setUp(Charm::Shutter);
    EXPECT_FALSE(Ship().TakeDamage(KillDamage));
    game.Run(5.5f);
    EXPECT_TRUE(Living<CMGBarrel>().empty()) << "The foe has found nobody to aim at.";
    game.Run(0.6f);
    EXPECT_FALSE(Ship().IsInvulnerable());

    setUp(Charm::Slack);
    game.Run(2.5f);
    const Vector before = Ship().GetPosition();
    game.HoldKey(SDL_SCANCODE_D, 0.5f);
    // Moving 20 in half a second is 40 a second sideways. In the same time the level's scroll
    // speed of 10 would carry the ship 5 forward, so a gain below 0.2 shows that the scrolling has
    // all but stopped while the steering hasn't.
    EXPECT_NEAR(Ship().GetPosition().x - before.x, 20, 1.5);
    EXPECT_LT(Ship().GetPosition().y - before.y, 0.2f);
    game.Run(3.1f);
    EXPECT_FALSE(g_pMiniGame->IsSaturated());
}

TEST(Flight, HasEnemiesThatKeepToTheirWays) {
    constexpr int Gull = 0, Jelly = 2, RaftWhelk = 4, Bell = 6;
    GameBench game(BareLevel("5 popup 910052 0 1 BLOCKING\n99 eol\n"));
    FlyFromMenu(game);
    CMGObjManager& objects = g_pMiniGame->m_ObjManager;
    // The box due at 5 seconds halts the game. It is awaited and closed first, so that it can't
    // interrupt the timed checks that follow.
    ASSERT_TRUE(game.RunUntil([] { return App().m_bGamePaused; }, 2));
    game.Step();
    ScreenDriver(game, Device::Keys).Press("ButtonOk");
    WaitForControls(game);

    // One kind of curve passes through its middle waypoint, and the other only near it.
    for (const MGCurve curve : {MGCurve::CatmullRom, MGCurve::BSpline}) {
        objects.AddWayPointEnemy(Gull, std::array{MGPlace::TL, MGPlace::IC, MGPlace::TR}, curve, 40, {});
        // Starts far above the limit of 1, so a flyer that was never seen can't count as having
        // passed the waypoint. The waypoint is worked out again in each step because the view
        // scrolls on.
        float nearest = 100;
        ASSERT_TRUE(game.RunUntil([&] {
            const auto flyers = Living<CMGEnemy>();
            for (const CMGEnemy* flyer : flyers)
                nearest = std::min(
                    nearest, magnitude(flyer->GetPosition() - CMGTimeLine::GeneratePosition(MGPlace::IC, 0)));
            return flyers.empty();
        }));
        // One comparison checks both ways: the Catmull-Rom curve must come nearer than 1, and the
        // B-spline must not.
        EXPECT_EQ(nearest < 1, curve == MGCurve::CatmullRom) << nearest;
    }

    // The gun fires over a turret on the ground, and a bomb hits what the reticle covers.
    const Vector camera = MainCamera()->GetPosition(), reticle = Ship().GetReticlePosition();
    // Extends the line from the camera through the reticle down to the ground at z 0. With the
    // camera at 120 and a reticle at 20 the factor is 120 / 100 = 1.2, and 120 - 100 * 1.2 = 0.
    objects.AddTurret(RaftWhelk, camera + (reticle - camera) * (camera.z / (camera.z - reticle.z)), 0);
    Ship().FireAir();
    Ship().FireGround();
    game.Run(1);
    EXPECT_EQ(Ship().m_nScore, objects.EnemyRow(RaftWhelk)->m_nScore);

    // The spirit boss is safe while a ball lives, and calls one back after two seconds.
    g_pMiniGame->m_fTargetScrollSpeed = 0;
    const Vector middle = CMGTimeLine::GeneratePosition(MGPlace::IC, 0);
    objects.AddSpiritBoss(Bell, middle, middle - yaxis, 30, {});
    CMGEnemy& boss = *Living<CMGSpiritBoss>().at(0);
    EXPECT_FALSE(boss.TakeDamage(KillDamage));
    for (CMGEnemy* ball : Living<CMGSpiritBossBall>())
        ball->Kill();
    game.Run(2.2f);
    // Exactly one ball is back after 2.2 seconds, and that one is enough to make the boss refuse
    // damage again.
    ASSERT_EQ(Living<CMGSpiritBossBall>().size(), 1u);
    EXPECT_FALSE(boss.TakeDamage(KillDamage));

    // Its death over a screen that stands still wins the level.
    objects.AddTurret(Jelly, middle + yaxis * 200, 0);
    Living<CMGSpiritBossBall>()[0]->Kill();
    // The damage has to come right after the last ball's death, before the boss can call the next
    // one.
    EXPECT_TRUE(boss.TakeDamage(KillDamage));
    EXPECT_TRUE(Leaves(game));
}

TEST(Flight, HasFriendsWhoFireAtFoesAlone) {
    constexpr int Jelly = 2, Whelk = 3;
    GameBench game(BareLevel("99 eol\n"));
    FlyFromMenu(game);
    const CMGObjManager& objects = g_pMiniGame->m_ObjManager;
    // A copy of the row, so that changing the allegiance leaves the table as it is for other
    // enemies.
    CMGEnemyParams armedFriend = *objects.EnemyRow(Whelk);
    armedFriend.m_nAllegiance = -1;
    // This turret isn't one of the manager's objects, so the test updates it by hand and Living()
    // doesn't list it.
    CMGTurret ally;
    ASSERT_TRUE(ally.Spawn(armedFriend, Ship().GetPosition() + xaxis * 20, 0));
    const float enoughForAShot = objects.WeaponRow(armedFriend.m_nPrimaryWeapon)->m_fFireDelay;
    // A whole fire delay passes at once, so a shot is due and only the lack of a target can hold
    // it back. The same call after a foe has been added must fire.
    ally.Update(enoughForAShot);
    EXPECT_TRUE(Living<CMGAirRocket>().empty()) << "There is no foe.";

    g_pMiniGame->m_ObjManager.AddTurret(Jelly, ally.GetPosition() + yaxis * 40, 0);
    ally.Update(enoughForAShot);
    ASSERT_EQ(Living<CMGAirRocket>().size(), 1u);
    const CMGAirRocket& shot = *Living<CMGAirRocket>()[0];
    EXPECT_EQ(shot.m_eSide, MGSide::Player);
    EXPECT_GT(shot.m_vDirection.y, 0.9f);
    ally.Deactivate();

    const int damage = Ship().m_nDamageTaken;
    g_pMiniGame->m_ObjManager.AddShockWave(Ship().GetPosition(), MGSide::Player, CMGElement::None);
    game.Run(0.3f);
    EXPECT_EQ(Ship().m_nDamageTaken, damage) << "A friend's blast spares the skiff.";
}

TEST(Flight, IsWonByTheLastBossAlone) {
    GameBench game(BareLevel("0 sss 0\n"
                             "6 se SPIRITBOSS 6 ITC IC 40\n"
                             "10 se ENDBOSS 7 TC ITC 40\n"));
    game.SetFrameRate(20);
    for (const bool breaksFirst : {true, false}) {
        SCOPED_TRACE(breaksFirst);
        FlyFromMenu(game);
        ASSERT_TRUE(game.RunUntil([] { return !Living<CMGSpiritBoss>().empty(); }));
        ASSERT_EQ(g_pMiniGame->m_fScrollSpeed, 0);
        if (breaksFirst) {
            for (CMGEnemy* ball : Living<CMGSpiritBossBall>())
                ball->Kill();
            Living<CMGSpiritBoss>().at(0)->Kill();
        }
        // A spirit boss is counted as a CMGEndBoss too, since Living() casts to the base class. If
        // it was left alive, the arrival of the second boss makes two, otherwise one.
        const auto hasCome = [&] { return Living<CMGEndBoss>().size() == (breaksFirst ? 1u : 2u); };
        ASSERT_TRUE(game.RunUntil(hasCome, 8));
        Living<CMGEndBoss>().at(0)->Kill();
        EXPECT_TRUE(Living<CMGEnemy>().empty()) << "A victory takes the other foes along.";
        // With one hit point left, a hit by the homing shot would be deadly, so this would show a
        // victory that can still be lost.
        Ship().m_nDamageTaken = Ship().m_nHitPoints - 1;
        g_pMiniGame->SpawnWeapon(Elver, Ship().GetPosition(), MGSide::Enemy, CMGElement::None);
        EXPECT_TRUE(Leaves(game)) << "What is still in the air takes no victory back.";
    }

    FlyFromMenu(game);
    ASSERT_TRUE(game.RunUntil([] { return Living<CMGEndBoss>().size() == 2; }, 15));
    // Here the order is turned round: the ship is lost first and a boss dies one step later.
    LoseShip(game);
    game.Step();
    Living<CMGEndBoss>().at(0)->Kill();
    EXPECT_FALSE(g_pMiniGame->m_bWon) << "Nor does it turn a defeat into a victory.";
}

TEST(Flight, EndsWhenEnoughFoesOrFriendsHaveFallen) {
    constexpr int Gull = 0, Friend = 5;
    // The box would halt the closing fade.
    GameBench game(
        BareLevel("8 popup 910052 0 1 BLOCKING\n99 eol\n", "INT EnemiesToEnd 2\nINT FriendliesToEnd 2"));
    game.SetFrameRate(10);
    for (const int row : {Gull, Friend}) {
        SCOPED_TRACE(row);
        FlyFromMenu(game);
        CMGObjManager& objects = g_pMiniGame->m_ObjManager;
        ASSERT_EQ(objects.EnemyRow(row)->m_nAllegiance, row == Gull ? 1 : -1);
        for (int count = 0; count < 3; ++count)
            objects.AddTurret(row,
                              Ship().GetPosition() + Vector{20.0f * static_cast<float>(count - 1), 50, 0}, 0);
        // Both limits are 2, so the first kill must not start the fade and the second must.
        for (const bool ends : {false, true}) {
            Living<CMGEnemy>().at(0)->Kill();
            game.Step(2);
            EXPECT_EQ(g_pMiniGame->IsFadingOut(), ends);
        }
        // Of three turrets two are killed. The third goes along when foes have fallen, because
        // that wins, but stays when friends have fallen.
        EXPECT_EQ(Living<CMGEnemy>().size(), row == Gull ? 0u : 1u)
            << "A victory takes the other foes along.";
        // The freeze of 10 seconds is longer than the 8 that Leaves() waits, so a fade that ran at
        // the slowed pace could miss the limit.
        g_pMiniGame->SetFreezeDuration(10);
        EXPECT_TRUE(Leaves(game)) << "The fade takes no longer in slow motion.";
    }
}

TEST(Flight, FromTheCampaignCanBeRetriedGivenUpAndLeft) {
    GameBench game(BareLevel("99 eol\n"));
    ScreenDriver player(game, Device::Keys);
    game.NewGame("testyard");
    game.SetFrameRate(10);
    // Saves the journey and then starts the flight with false where flights from the mission list
    // pass true. After it the player returns to the campaign and not to that list.
    const auto takeOff = [&] {
        ASSERT_EQ(Campaign()->SaveForJourney({"testyard", "start"}), SaveResult::Ok);
        CCampaign::ActivateMiniGame(0, false, NoRow, NoRow, NoRow);
        WaitForControls(game);
    };
    const auto loseAndPress = [&](const char* button) {
        LoseShip(game);
        ASSERT_TRUE(game.RunUntil([] { return Gui().GetPanel(Panel::MGDeath); }, 6));
        game.Step();
        player.Press(button);
    };
    takeOff();
    game.PressKey(SDL_SCANCODE_F5);
    EXPECT_TRUE(TakeMessage(game, AppText::CannotSaveNow));
    SDL_Event quit{.type = SDL_QUIT};
    SDL_PushEvent(&quit);
    game.Step();
    EXPECT_TRUE(TakeMessage(game, AppText::QuitQuestion));
    ASSERT_FALSE(game.HasEnded());
    loseAndPress("ButtonRetry");
    WaitForControls(game);
    loseAndPress("ButtonReturn");
    ASSERT_TRUE(game.RunUntil([] { return Player() && App().m_eInputClass == InputClass::Exploration; }));
    // Two ships were lost, but the retry in between began a new count, so only the last death is
    // reported.
    EXPECT_EQ(App().m_miniGameResult.m_nDeaths, 1);
    EXPECT_FALSE(App().m_bGamePaused);

    // The flight stands still under the options and their screens, and goes on after them.
    takeOff();
    player.Give(Push::Menu);
    game.Step(2); // What is down in the first frame of a new kind of input is ignored.
    const Vector halted = Ship().GetPosition();
    player.Press(player.Row("OptionsListBox", "Sound"));
    player.Press("ButtonAccept");
    EXPECT_TRUE(Ship().GetPosition() == halted);
    player.Give(Push::Back);
    WaitForControls(game);
    EXPECT_GT(Ship().GetPosition().y, halted.y);

    player.Give(Push::Menu);
    game.Step(2);
    player.Press(player.Row("OptionsListBox", "Leave"));
    player.Press("ButtonOk");
    game.Step(3);
    // Leaving through the options gives up the campaign as well and ends in the main menu, unlike
    // Return in the death panel, which leads back to exploration.
    EXPECT_FALSE(Campaign());
    EXPECT_TRUE(Gui().GetPanel(Panel::Menu));
    EXPECT_FALSE(App().m_bGamePaused || Gui().GetPanel(Panel::MGDeath));
}

TEST(Flight, ReturnsAtOnceFromALevelThatCannotBeLoaded) {
    GameBench game(BareLevel(""));
    // Level 1 names a timeline that isn't among the sources, and level 2 lies beyond the two
    // entries of the list. Neither may leave a high score, which stays at -1.
    for (const int level : {1, 2}) {
        CCampaign::ActivateMiniGame(level, true, NoRow, NoRow, NoRow);
        game.Step(3);
        EXPECT_TRUE(IsAtMissionList());
        EXPECT_EQ(Options().GetMGHighScore(level), -1);
    }

    game.NewGame("testyard");
    ASSERT_EQ(Campaign()->SaveForJourney({"testyard", "start"}), SaveResult::Ok);
    CCampaign::ActivateMiniGame(1, false, NoRow, NoRow, NoRow);
    game.Step(3);
    EXPECT_TRUE(Player());
    // The campaign gets -1 as the score, which sets a flight that didn't take place apart from one
    // that earned 0.
    EXPECT_EQ(App().m_miniGameResult.m_nScore, -1);
}

} // namespace
