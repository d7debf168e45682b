// The sample's crossing, and the screens around it.

#include "Flights.h"

#include "game/app/CGameOptions.h"
#include "game/minigame/panels/CPanelMGSpecialSelect.h"
#include "game/player/CPlayerCreature.h"
#include "game/screens/maps/CPanelWorldMap.h"
#include "game/world/CArea.h"
#include "tests/game/support/ScreenDriver.h"

namespace {

// Stays at the bottom edge, holds the trigger, and steers under the nearest gift or foe. It never dodges.
void Pilot(GameBench& game) {
    // Called once for each frame and starts from nothing each time, so the target can change from
    // one frame to the next.
    const Vector ship = Ship().GetPosition();
    const CMGObject* target = nullptr;
    // Keeps the candidate with the smallest distance ahead, measured along y alone. Of two gifts
    // 10 and 12 ahead the first is taken; one that is 20 ahead is beyond a reach of 15, and
    // anything level with the ship or behind it doesn't count.
    const auto consider = [&](const CMGObject* object, float reach) {
        const float ahead = object->GetPosition().y - ship.y;
        if (object->IsOnScreen() && ahead > 0 && ahead < reach &&
            (!target || object->GetPosition().y < target->GetPosition().y))
            target = object;
    };
    for (const CMGPowerUp* gift : Living<CMGPowerUp>())
        consider(gift, 15);
    // Foes matter only when no gift is within reach, so a gift close by draws the ship away from a
    // fight.
    if (!target)
        for (const CMGEnemy* foe : Living<CMGEnemy>())
            if (!foe->IsFriendly())
                consider(foe, 200);
    // Steers in proportion to the sideways distance: 3 to the right gives half a push, 6 or more a
    // full one. Without a target the ship returns to x = 0.
    game.PadAxis(SDL_CONTROLLER_AXIS_LEFTX,
                 std::clamp(((target ? target->GetPosition().x : 0) - ship.x) / 6, -1.0f, 1.0f));
    game.PadButton(SDL_CONTROLLER_BUTTON_A, true);
    // Pressed at every twentieth update and released between, so that each time counts as a new
    // press.
    game.PadButton(SDL_CONTROLLER_BUTTON_B, g_nCurrentUpdate % 20 == 0);
    const auto wisps = Living<CMGSpiritBossBall>();
    game.PadButton(SDL_CONTROLLER_BUTTON_X, !wisps.empty() && wisps[0]->IsInOrbit() && g_nCurrentUpdate % 2);
}

TEST(Crossing, LeadsFromTheStepsToTheBeacon) {
    constexpr int FrameRate = 15;
    GameBench game;
    ScreenDriver player(game, Device::Mouse);
    game.NewGame("steps", "from_beacon");
    // The two items given here are expected as the ship's first two specials once the crossing has
    // begun.
    game.RunScript("void main() { AddItem(self, items.flare); AddItem(self, items.ward); }");
    ASSERT_TRUE(game.RunUntil([] { return Gui().GetPanel(Panel::Reward); }));
    LookAtScreen(game);
    player.Give(Push::Accept);
    game.RunScript(R"(void main() { ShowWorldMap("beacon"); })");
    ASSERT_TRUE(game.RunUntil([] { return Gui().Find<CPanelWorldMap>(); }));
    player.WaitForFade();
    game.Run(1);
    player.Press(Gui().Find<CPanelWorldMap>()->m_Areas.front());
    player.Press("ButtonOk");
    WaitForControls(game);
    EXPECT_EQ(Ship().m_aSpecials, (MGSpecialRows{Charm::Flare, Charm::Ward, NoRow}));

    game.SetFrameRate(FrameRate);
    int frames = 0, damage = 0, framesOfBell = 0, framesOfEel = 0;
    // The crossing ends by itself when g_pMiniGame is gone. The limit of 180 seconds, 2700 frames
    // at this rate, stops a pilot who gets nowhere, and the check of the duration then fails.
    for (; g_pMiniGame && frames < 180 * FrameRate; ++frames) {
        Pilot(game);
        // Taking the damage and setting it to zero in one step keeps it from being counted twice.
        // It also keeps it from adding up on the ship, so a pilot who is hit so often can reach
        // the end.
        damage += std::exchange(Ship().m_nDamageTaken, 0);
        for (const CMGEndBoss* boss : Living<CMGEndBoss>())
            if (boss->IsOnScreen())
                ++(dynamic_cast<const CMGSpiritBoss*>(boss) ? framesOfBell : framesOfEel);
        // Every 330 frames, which are 22 seconds, a photograph takes the place of the plain step.
        // The pictures are named by the second: crossing_0, crossing_22, crossing_44.
        if (frames % (22 * FrameRate) == 0)
            game.Photograph("crossing_" + std::to_string(frames / FrameRate));
        else
            game.Step();
    }
    game.PadButton(SDL_CONTROLLER_BUTTON_A, false);
    game.Run(1);

    // Frames are turned into whole seconds, so 2100 of them make 140. Anything from 125 to 155
    // passes.
    EXPECT_NEAR(frames / FrameRate, 140, 15);
    EXPECT_NEAR(framesOfBell / FrameRate, 12, 5);
    EXPECT_NEAR(framesOfEel / FrameRate, 30, 7);
    EXPECT_GT(damage, 200) << "A pilot who never dodges must be hit.";
    ASSERT_TRUE(ActiveArea());
    EXPECT_EQ(ActiveArea()->GetTag(), "beacon");
    EXPECT_GT(App().m_miniGameResult.m_nScore, 3000);
    EXPECT_TRUE(Options().GetMGUnlocked(0));
    EXPECT_EQ(Options().m_aUnlockedWeapons[4], Charm::Wick);
}

void UnlockAll() {
    Options().SetMGLastMission(0);
    // Counts through the values from Flare to Wick, so a charm added between them is unlocked too,
    // and one outside them isn't.
    for (int charm = Charm::Flare; charm <= Charm::Wick; ++charm)
        Options().AddMGWeapon(charm);
}

void OpenChoice(GameBench& game, ScreenDriver& player) {
    // The flag has to be set before the request is handed over, hence the function that builds it
    // first.
    App().SetRebootInfo([] {
        auto request = std::make_unique<CRebootInfo>(RebootKind::FrontEnd);
        request->m_bReturnToMiniGameMenu = true;
        return request;
    }());
    game.Run(0.5f);
    player.HasPointer() ? player.Press("ButtonSelect") : player.Give(Push::Accept);
    ASSERT_TRUE(Gui().Find<CPanelMGSpecialSelect>());
    LookAtScreen(game);
}

TEST(Crossing, StartsFromTheMenuWithTheChosenWeapons) {
    GameBench game(BareLevel("60 eol\n"));
    UnlockAll();
    for (const Device device : AllDevices) {
        SCOPED_TRACE(static_cast<int>(device));
        ScreenDriver player(game, device);
        // Set again for each device, because starting a flight writes the choice back to the
        // options and the next pass would begin with the last one's result.
        Options().m_aSpecials = {Charm::Flare, Charm::Slack, NoRow};
        OpenChoice(game, player);
        // Two presses in a row move a charm. The pauses around them keep a press from being paired
        // with one that belongs to the move before or after.
        const auto move = [&](CGuiControl& control) {
            game.Run(0.5f);
            player.Press(control);
            player.Press(control);
            game.Run(0.5f);
        };

        // The Shutter goes on board, a fourth is refused, and the Flare goes ashore.
        if (player.HasPointer()) {
            move(player.Row("ListAvailable", "Shutter"));
            move(player.Row("ListAvailable", "Ward"));
            player.Press("ButtonOk");
            move(player.Control("BtnSpecial0"));
            player.Press("ButtonStart");
        } else {
            // The first Accept takes the Shutter on board. The second, with the focus still in the
            // list, tries a fourth charm and is refused. The pushes after the message take the
            // Flare ashore and then reach the start button.
            for (const Push push : {Push::Down, Push::Accept, Push::Accept})
                player.Give(push);
            player.Press("ButtonOk");
            for (const Push push : {Push::Right, Push::Accept, Push::Right, Push::Right, Push::Accept})
                player.Give(push);
        }
        WaitForControls(game);
        // From Flare, Slack and Shutter the Flare has gone, and the other two have moved up,
        // leaving the empty place at the end.
        EXPECT_EQ(Ship().m_aSpecials, (MGSpecialRows{Charm::Slack, Charm::Shutter, NoRow}));
        EXPECT_EQ(Options().m_aSpecials, Ship().m_aSpecials);
    }
}

// The list has an order of its own, so the place of a flight in it isn't its row.
TEST(Crossing, StartsFromTheMenuOnlyOnceItHasBeenMade) {
    std::vector<BenchSource> sources = BareLevel("60 eol\n");
    // The slots run against the order of the table: the flight that isn't made has slot 0 and
    // heads the list, while the finished one has slot 1. Mixing up row and slot would start the
    // wrong flight.
    sources.push_back({"mggroups.table", R"(
        columns  Group:int  TitleStrRef:text  DescStrRef:text        GUISlot:int
        0  made    0  flight_crossing  flight_crossing_about  1
        1  unmade  1  flight_crossing  flight_crossing_about  0
        2  end    -1  flight_crossing  flight_crossing_about  2)"});
    GameBench game(sources);
    Options().SetMGLastMission(0);
    for (const Device device : AllDevices) {
        SCOPED_TRACE(static_cast<int>(device));
        ScreenDriver player(game, device);
        player.Press(player.Row("ListBoxButtons", "Flights"));
        ASSERT_TRUE(game.RunUntil(IsAtMissionList));
        // The top row is selected on arrival, so this tries the unmade flight, and the list must
        // stay open.
        player.Press("ButtonSelect");
        ASSERT_TRUE(IsAtMissionList()) << "The first flight hasn't been made.";
        player.HasPointer() ? player.Press(player.Row("ListBoxMiniGames", 1)) : player.Give(Push::Down);
        player.Press("ButtonSelect");
        WaitForControls(game);

        // Leaving the flight leads back to the list and from there to the main menu, where the
        // next device begins.
        player.Give(Push::Menu);
        player.Press(player.Row("OptionsListBox", "Leave this game"));
        player.Press("ButtonOk");
        ASSERT_TRUE(game.RunUntil(IsAtMissionList));
        player.Press("ButtonBack");
    }
}

TEST(FlightScreens, ShowWhatTheyName) {
    GameBench game;
    ScreenDriver player(game, Device::Keys);
    UnlockAll();
    Options().SetMGHighScore(0, 8420);
    Options().m_aSpecials = {Charm::Flare, Charm::Ward, NoRow};
    OpenChoice(game, player);
    InspectScreen(game, "flight_choice");
    player.Give(Push::Back);
    game.Run(1);
    InspectScreen(game, "flight_list");

    FlyFromMenu(game, {Charm::Ward, Charm::Flare, Charm::Slack});
    // One gift is put 30 ahead of the ship, to be seen in the picture, and the effect of another
    // is given to the ship directly.
    g_pMiniGame->m_ObjManager.AddPowerUp(Ship().GetPosition() + yaxis * 30, MGPowerUpType::Life);
    Ship().PowerUp(MGPowerUpType::Life);
    game.PressKey(SDL_SCANCODE_PERIOD);
    game.PressKey(SDL_SCANCODE_TAB);
    game.HoldKey(SDL_SCANCODE_COMMA, 3.5f);
    game.Run(0.5f);
    InspectScreen(game, "flight");
    EXPECT_EQ(player.TextOf("LabelAreaTrans"), "Gulls! To fire, hold: Left button.");

    player.Give(Push::Menu);
    game.Run(0.5f);
    InspectScreen(game, "flight_options");
    player.Give(Push::Back);
    game.Step();
    ASSERT_TRUE(HasControls());

    // Ends the flight from outside, so the screen for a lost one can be looked at without waiting
    // for the ship to be shot down.
    g_pMiniGame->StopGracefully();
    ASSERT_TRUE(game.RunUntil([] { return Gui().GetPanel(Panel::MGDeath); }));
    InspectScreen(game, "flight_lost");
}

} // namespace
