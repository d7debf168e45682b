/*
 * Drives the hero through simulated keys, pad buttons and pad axes and checks what he selects,
 * uses and does in answer. Each test builds its own bench, which runs the game, and reads the
 * outcome through globals such as Player(), Gui(), App() and Campaign(). Input is answered over
 * the frames that the bench steps, so a test places the hero, presses something, lets time pass
 * and then looks. Several tests first check the selected object, since the press for use acts on
 * it.
 */
#include "game/app/CAppBase.h"
#include "game/combat/CFocus.h"
#include "game/effects/EffectBench.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/overlays/CPanelFloatingText.h"
#include "game/world/ground/FlatGeometry.h"
#include "game/world/things/CArtPlaceable.h"
#include "input/InputSettings.h"

namespace {

// The four frames let the selection follow the new place and facing, so callers can read
// GetSelectedObjectId straight afterwards.
void Stand(GameBench& game, const Vector& position, const Vector& facing) {
    Player()->SetPositionFar(position, true);
    Player()->SetOrientationFar(facing);
    game.Step(4);
}

TEST(HeroControls, TheNearestThingIsSelectedAndUsedOnce) {
    EffectBench game;
    Stand(game, {10, 2, 0}, {0, 1, 0});
    EXPECT_FALSE(Player()->GetSelectedObjectId().IsValid());

    Stand(game, {4.3f, 12, 0}, {-1, 0, 0});
    CArtPlaceable& chest = *game.Object("chest").AsCArtPlaceable();
    EXPECT_EQ(Player()->GetSelectedObjectId(), chest.GetId());
    // Pulling the trigger and letting it go counts as one press, which moves the selection on from
    // the chest to the talker and takes the highlight off the chest.
    game.PadAxis(SDL_CONTROLLER_AXIS_TRIGGERRIGHT, 1);
    game.Step(2);
    game.PadAxis(SDL_CONTROLLER_AXIS_TRIGGERRIGHT, 0);
    game.Step(4);
    EXPECT_EQ(Player()->GetSelectedObjectId(), game.Object("talker").GetId());
    EXPECT_FALSE(chest.m_bHilited);

    // A shift of 0.1 m, from x 4.3 to 4.2, is enough to bring the selection back to the nearest
    // thing.
    Player()->SetPosition({4.2f, 12, 0});
    game.Step(4);
    ASSERT_EQ(Player()->GetSelectedObjectId(), chest.GetId()) << "a step forgets the cycling";
    game.PadButton(SDL_CONTROLLER_BUTTON_A, true);
    game.Run(0.5f);
    game.PadButton(SDL_CONTROLLER_BUTTON_A, false);
    game.Run(2);
    EXPECT_TRUE(chest.IsOpen());
    EXPECT_TRUE(Player()->m_cInventory.FindItem(RowNamed(RulesTable::Items, "gate_key")));
}

TEST(HeroControls, ThePressForTheNextReachesAlsoWhoeverIsBehindTheCamera) {
    EffectBench game;
    CCreature& talker = *game.Object("talker").AsCCreature();
    Stand(game, {4.3f, 11, 0}, yaxis);
    // He looks along +y from y 11, so the talker at y 5.5 is 5.5 m behind his back.
    talker.SetPositionFar({4.3f, 5.5f, 0}, true);
    game.Run(0.5f);
    const CObjectId chest = game.Object("chest").GetId();
    ASSERT_EQ(Player()->GetSelectedObjectId(), chest);
    // The second press wraps round from the talker to the chest.
    for (const CObjectId next : {talker.GetId(), chest}) {
        game.PressKey(SDL_SCANCODE_TAB);
        game.Run(0.3f);
        EXPECT_EQ(Player()->GetSelectedObjectId(), next);
    }
}

TEST(HeroControls, APressOnlyEndsARemarkThatIsShown) {
    EffectBench game;
    const CArtPlaceable& chest = *game.Object("chest").AsCArtPlaceable();
    Stand(game, {4.3f, 12, 0}, {-1, 0, 0});
    // The panel is opened directly, so the first press has a remark to end and must leave the
    // chest shut.
    Gui().Open<CPanelFloatingText>()->SetText(game.Object("talker").GetId(), CExoLocString(), {}, 0, false);
    game.PressKey(SDL_SCANCODE_COMMA);
    game.Run(0.5f);
    EXPECT_FALSE(Gui().GetPanel(Panel::FloatingText));
    EXPECT_FALSE(chest.IsOpen());
    game.PressKey(SDL_SCANCODE_COMMA);
    game.Run(0.5f);
    EXPECT_TRUE(chest.IsOpen());
}

TEST(HeroControls, APressIsHeardWithinReachWhereverTheHeroLooks) {
    EffectBench game;
    const CArtPlaceable& chest = *game.Object("chest").AsCArtPlaceable();
    // The chest is selected from both places, but only the nearer one is within reach for use. The
    // far place comes first because both rounds share one chest, which must still be shut there.
    for (const auto& [place, opens] : {std::pair{Vector{7.5f, 12, 0}, false}, {{4.3f, 12, 0}, true}}) {
        Stand(game, place, xaxis);
        ASSERT_EQ(Player()->GetSelectedObjectId(), chest.GetId());
        game.PressKey(SDL_SCANCODE_COMMA);
        game.Run(1);
        EXPECT_EQ(chest.IsOpen(), opens);
        EXPECT_EQ(Player()->GetOrientation(), xaxis);
        EXPECT_LT(FlatDistance(Player()->GetPosition(), place), 0.01f);
    }
}

TEST(HeroControls, APressIsHeardAsSoonAsALeapIsOver) {
    EffectBench game;
    const CArtPlaceable& chest = *game.Object("chest").AsCArtPlaceable();
    Stand(game, {7, 12, 0}, -xaxis);
    // Two short pushes with a frame of release between them make a double tap, which starts the
    // leap.
    for (int push = 0; push < 2; ++push) {
        game.HoldKey(SDL_SCANCODE_W, 0.05f);
        game.Step();
    }
    ASSERT_TRUE(Player()->GetStatus(Status::Evading));
    ASSERT_TRUE(game.RunUntil([] { return !Player()->GetStatus(Status::Evading); }, 1));
    game.PressKey(SDL_SCANCODE_COMMA);
    // Two frames must be enough, so nothing may hold the press back once the leap has ended.
    game.Step(2);
    EXPECT_TRUE(chest.IsOpen());
}

// The hero goes up to each of them from several sides.
TEST(HeroControls, WhoeverStandsNearestUnderTheLastLampIsNamedAndAnswers) {
    constexpr Vector Lamp{30.9f, 36.3f, 0};
    GameBench game;
    game.NewGame("quay");
    for (const char* tag : {"neighbour", "fisherman", "goodwife", "dockhand"}) {
        const CGameObject& person = game.Object(tag);
        for (const float angle : {-70.0f, 0.0f, 70.0f}) {
            SCOPED_TRACE(testing::Message() << tag << " from " << angle);
            // The hero's place is found from the line between lamp and person, turned by the angle
            // about the vertical axis. At 0 he stands 1.5 m beyond the person on that line and
            // looks back along it.
            const Vector outwards = FlatDirection(person.GetPosition() - Lamp);
            const Vector side = Quaternion(zaxis, DegToRad(angle)) * outwards;
            // A remark left from the round before would satisfy the wait below at once.
            Gui().DeletePanel(Panel::FloatingText);
            Stand(game, person.GetPosition() + side * 1.5f, -side);
            game.Run(0.5f); // A click is heard so long after another.
            ASSERT_EQ(Player()->GetSelectedObjectId(), person.GetId());
            game.PressKey(SDL_SCANCODE_COMMA);
            EXPECT_TRUE(game.RunUntil([] { return Gui().Find<CPanelFloatingText>() != nullptr; }, 1));
        }
    }
}

TEST(HeroControls, ButtonsHealFocusEvadeAndLook) {
    EffectBench game;
    CPlayerCreature& hero = *Player();
    hero.SetHealth(20);
    game.PadButton(SDL_CONTROLLER_BUTTON_LEFTSHOULDER, true);
    game.Run(1);
    game.PadButton(SDL_CONTROLLER_BUTTON_LEFTSHOULDER, false);
    game.Step(2);
    EXPECT_GT(hero.m_fHealth, 20);
    EXPECT_FALSE(hero.GetStatus(Status::HealingWithChi));

    // With only 0.2 of focus left the mode ends by itself within the wait, and the depth of field
    // lets go of the hero with it.
    hero.m_cFocus->SetStatCur(0.2f);
    game.PressPadButton(SDL_CONTROLLER_BUTTON_Y);
    EXPECT_TRUE(hero.GetStatus(Status::FocusMode));
    EXPECT_EQ(App().m_oidDepthOfFieldFocus, hero.GetId());
    ASSERT_TRUE(game.RunUntil([&] { return !hero.GetStatus(Status::FocusMode); }, 2)) << "it runs out";
    EXPECT_FALSE(App().m_oidDepthOfFieldFocus.IsValid());

    // The double tap scheme comes first, because the button must do nothing under it and a leap
    // already begun would hide that.
    for (const EvadeScheme scheme : {EVADE_BY_DOUBLE_TAP, EVADE_BY_BUTTON}) {
        App().m_pInputSettings->SetOption(InputOption::Evade, scheme);
        game.PressPadButton(SDL_CONTROLLER_BUTTON_B);
        EXPECT_EQ(hero.GetStatus(Status::Evading), scheme == EVADE_BY_BUTTON);
    }
    ASSERT_TRUE(game.RunUntil([&] { return !hero.GetStatus(Status::Evading); }));

    for (const CameraType camera : {CameraType::FirstPerson, CameraType::Exploration}) {
        game.PressPadButton(SDL_CONTROLLER_BUTTON_RIGHTSTICK);
        game.Run(1.5f);
        EXPECT_EQ(CurrentCameraType(), camera);
    }
}

TEST(HeroControls, AKeyPressedWhileTheGameSavesIsKept) {
    EffectBench game;
    Campaign()->m_bAutoSaveRequest = true;
    game.Step();
    EXPECT_FALSE(Campaign()->m_bAutoSaveRequest);
    game.PressKey(SDL_SCANCODE_P);
    game.Step();
    EXPECT_TRUE(Gui().GetPanel(Panel::InGameLoop));
}

TEST(HeroControls, AStuckHeroIsFreedAfterASecond) {
    EffectBench game;
    const Vector inWall{13, 12, 0};
    Player()->SetPositionFar(inWall, false);
    // No frames are stepped in these loops, so only the calls themselves count. Thirty in a row
    // must leave him in place, and at most 210 more must move him.
    for (int frame = 0; frame < 30; ++frame)
        Player()->SetStuckThisFrame(true);
    EXPECT_EQ(Player()->GetPosition(), inWall);
    for (int frame = 0; frame < 210 && Player()->GetPosition() == inWall; ++frame)
        Player()->SetStuckThisFrame(true);
    EXPECT_GT(std::abs(Player()->GetPosition().x - inWall.x), Player()->GetPersonalSpace());
}

} // namespace
