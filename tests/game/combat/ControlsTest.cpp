// The controls of a fight besides blows and blocks, and those who stand in a fight without taking part.

#include "engine/scene/CZypCamera.h"
#include "game/animation/CPlayerControl.h"
#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/CCombat.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/moves/CCombatStyles.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/creatures/CreatureCrust.h"
#include "game/hud/CManagerVorlings.h"
#include "game/support/Soles.h"
#include "game/world/ground/FlatGeometry.h"
#include "input/HelpScreens.h"
#include "input/InputSettings.h"
#include "tests/game/combat/Arena.h"

#include <SDL_keyboard.h>
#include <gtest/gtest.h>

namespace {

constexpr SDL_Scancode NextTarget = SDL_SCANCODE_TAB, PreviousTarget = SDL_SCANCODE_Q;
constexpr SDL_Scancode TargetLock = SDL_SCANCODE_T, Chi = SDL_SCANCODE_E;

// Strikes once and waits until the blow and its effects are through. Zero means that it did
// nothing, so the foe has to be in reach for any other result.
float LossByBlow(Arena& game, CCreature& foe) {
    const float health = foe.m_fHealth;
    game.PressKey(Arena::Strike);
    game.Run(1.6f);
    return health - foe.m_fHealth;
}

// The way that the hero goes after a swipe over the right half of the screen, on which y grows downward.
Vector WayAfterSwipe(Arena& game, float byX, float byY) {
    const Vector before = Player()->GetPosition();
    game.FingerDown(0.6f, 0.5f);
    // The finger goes down and up in different frames, so that there is a movement between them to
    // be seen as a swipe. Places on the screen are given as fractions of its width and height.
    game.Step();
    game.FingerUp(0.6f + byX, 0.5f + byY);
    EXPECT_TRUE(game.RunUntil([] { return Player()->GetStatus(Status::Evading); }, 0.3f));
    game.Run(1.5f);
    return Player()->GetPosition() - before;
}

Vector WayAfterDoubleTap(Arena& game, SDL_Scancode key) {
    const Vector before = Player()->GetPosition();
    // No waiting stands between the two presses, because a pause would make two single steps out
    // of them.
    game.PressKey(key);
    game.PressKey(key);
    game.Run(1);
    return Player()->GetPosition() - before;
}

// Where the hero ends.
Vector EvadeFrom(Arena& game, const Vector& place, SDL_Scancode key) {
    Player()->SetPositionFar(place, true);
    game.Run(1);
    // The block goes down before the direction, so that the key means an evasion and not a step.
    // It is released only after the key.
    game.Key(Arena::Block, true);
    game.Run(0.1f);
    game.HoldKey(key, 0.2f);
    game.Key(Arena::Block, false);
    game.Run(1);
    return Player()->GetPosition();
}

// The hero begins to leap past a foe, away from the camera. The key for that way stays down.
void LeapPast(Arena& game, const Vector& foe) {
    game.AddFoe("sandbag", foe);
    ASSERT_TRUE(game.BeginFight());
    // Puts the hero 1.2 from the foe on the camera's side. The way into the picture, which W
    // stands for, then leads right past the foe.
    Player()->SetPositionFar(foe - FlatDirection(MainCamera()->GetLookDir()) * 1.2f, true);
    game.Run(2); // until the view rests
    game.Key(Arena::Block, true);
    game.Run(0.1f);
    game.Key(SDL_SCANCODE_W, true);
    game.Run(0.1f);
    game.Key(Arena::Block, false);
    ASSERT_TRUE(Player()->GetStatus(Status::Evading));
}

// The last foe, up to the moment in which he begins to fall.
void FinishOff(Arena& game, CCreature& foe) {
    // With one point of health left, any blow that hits is the last one. The foe must already be
    // in reach.
    foe.SetHealth(1);
    game.PressKey(Arena::Strike);
    ASSERT_TRUE(game.RunUntil([] { return Player()->IsCombatEnding(); }, 2));
}

void TapOn(Arena& game, const Vector& point) {
    // Brings the point into the camera's space, where the view goes along -z, and then finds how
    // high the visible picture is at that depth. With an angle of 90 degrees and a point 5 ahead
    // the height is 10, so 1 upward becomes 0.4 from the top. Across, the picture's proportions
    // come in as well.
    const Vector seen = -MainCamera()->GetOrientation() * (point - MainCamera()->GetPosition());
    const float height = -2 * seen.z * std::tan(DegToRad(MainCamera()->GetViewAngle() / 2));
    game.Tap(0.5f + seen.x / height * Arena::Height / Arena::Width, 0.5f - seen.y / height);
    game.Run(1);
}

} // namespace

TEST(FightControls, AStyleKeyPressedJustAsTheFightBeginsCounts) {
    constexpr int Snuffer = 3;
    const auto begin = [](Arena& game) {
        game.RunScript("void main() { AddCombatStyle(GetPlayer(), 3, 1, 3, false); }");
        // Key 4 takes the fourth place of this mapping, so Snuffer must stand there before the key
        // can call for it.
        Player()->m_cStyleMapping.m_nStyles = {0, 1, 2, Snuffer};
        game.AddFoe("sandbag", {10, 36, 0});
    };
    const auto takesUpSnuffer = [](Arena& game) {
        return game.RunUntil([] { return Player()->GetCurrentStyle() == Snuffer; }, 2);
    };
    // The key goes down while the fight is still being set up, and is held for three frames.
    for (const int frame : {0, 2, 5}) {
        SCOPED_TRACE(frame);
        Arena game;
        begin(game);
        game.Step(frame);
        game.Key(SDL_SCANCODE_4, true);
        game.Step(3);
        game.Key(SDL_SCANCODE_4, false);
        EXPECT_TRUE(takesUpSnuffer(game));
    }

    // While the view turns to the fight, nobody has the input.
    int turning = 0;
    {
        Arena game;
        begin(game);
        // A first run only counts the frames until the input is taken away, for one second at
        // most. The runs below start in the same way, so the number holds for them too.
        for (; App().m_eInputClass != InputClass::None && turning < Arena::FramesPerSecond; ++turning)
            game.Step();
    }
    // The last frame with input and the first without it. Down and up come without a step between
    // them, so the tap is over before any frame has passed.
    for (const int frame : {turning - 1, turning}) {
        SCOPED_TRACE(testing::Message() << "a tap in frame " << frame);
        Arena game;
        begin(game);
        game.Step(frame);
        game.Key(SDL_SCANCODE_4, true);
        game.Key(SDL_SCANCODE_4, false);
        EXPECT_TRUE(takesUpSnuffer(game));
    }
}

TEST(FightControls, TheStyleKeyThatWasPressedLastCounts) {
    constexpr int LampPole = 1;
    Arena game;
    game.AddFoe("sandbag", {10, 36, 0});
    ASSERT_TRUE(game.BeginFight());
    // This key stays down to the end. The second press must win although the first one is still
    // held.
    game.Key(SDL_SCANCODE_1, true);
    game.Step(3);
    game.PressKey(SDL_SCANCODE_2);
    EXPECT_TRUE(game.RunUntil([] { return Player()->GetCurrentStyle() == LampPole; }, 2));
}

TEST(FightControls, StepAheadAsideAndBackWithoutSlidingFeet) {
    // The way of one frame at a speed of 1.5 per second. The feet may slide by less than a quarter
    // of it, while the hero as a whole must get further than a full second of it.
    constexpr float LeastStep = 1.5f * GameBench::FrameSeconds;
    Arena game;
    const CCreature& foe = game.AddFoe("sandbag", {10, 37, 0});
    ASSERT_TRUE(game.BeginFight());
    const auto playing = [] {
        const char* name = "";
        Player()->GetBodyModel()->GetCurrentAnimationState(&name, nullptr, nullptr, nullptr, nullptr);
        return std::string(name);
    };
    struct Case {
        std::vector<SDL_Scancode> keys;
        const char* animation;
    };
    for (const auto& [keys, animation] : {Case{{SDL_SCANCODE_S}, "cwalkb"},
                                          {{SDL_SCANCODE_A}, "cwalkl"},
                                          {{SDL_SCANCODE_D}, "cwalkr"},
                                          {{SDL_SCANCODE_W, SDL_SCANCODE_A}, "cwalkfl"},
                                          {{SDL_SCANCODE_W, SDL_SCANCODE_D}, "cwalkfr"}}) {
        SCOPED_TRACE(animation);
        // Each case starts from the same place and faces the foe, as the steps go by the line
        // between the two. Otherwise the way of the last case would change the next.
        Player()->SetPositionFar({10, 30, 0}, true);
        Player()->SetOrientationFar(normalize(foe.GetPosition() - Player()->GetPosition()));
        game.Run(0.5f);
        for (const SDL_Scancode key : keys)
            game.Key(key, true);
        // Gives the walk time to take over from standing, so that neither the name nor the sliding
        // is taken from the change between them.
        game.Step(8);
        const Vector start = Player()->GetPosition();
        EXPECT_EQ(playing(), animation);
        EXPECT_LT(MeasureSliding(game, *Player()), LeastStep / 4);
        EXPECT_GT(magnitude(Player()->GetPosition() - start), LeastStep * GameBench::FramesPerSecond);
        for (const SDL_Scancode key : keys)
            game.Key(key, false);
    }
}

TEST(FightControls, EvasionsLeadAsideAndBackAndPastAFoeAtArmsLength) {
    const Vector start{10, 28, 0};
    for (const char* name : {"sandbag", "wader", "barnacle"}) {
        Arena game;
        CCreature& foe = game.AddFoe(name, Arena::InReach);
        // The foe must stay where he is put and not strike, or he would disturb the way that is
        // measured.
        foe.DisableCreatureCombatAIFromScripting(true);
        ASSERT_TRUE(game.BeginFight());
        const float touching = Player()->GetPersonalSpace() + foe.GetPersonalSpace();
        for (const auto& [key, way] : {std::pair{SDL_SCANCODE_A, -xaxis},
                                       {SDL_SCANCODE_D, xaxis},
                                       {SDL_SCANCODE_S, -yaxis},
                                       {SDL_SCANCODE_W, yaxis}}) {
            SCOPED_TRACE(testing::Message() << name << ", " << SDL_GetScancodeName(key));
            // Leaves a gap of only 0.1 between the two bodies, so that an evasion ahead has to get
            // round the foe.
            foe.SetPositionFar(start + yaxis * (touching + 0.1f), true);
            const Vector end = EvadeFrom(game, start, key);
            // Ahead, the hero must end at least 0.4 beyond the foe's middle. If the two spaces add
            // up to 1, the foe stands at 1.1 and the hero has to come further than 1.5.
            EXPECT_GT(dot(end - start, way), key == SDL_SCANCODE_W ? touching + 0.5f : 1.8f);
        }
    }
}

TEST(FightControls, LeadToThePicturesSidesFromWhereverTheHeroIsSeen) {
    constexpr float Distance = 2.5f;
    const Vector middle{10, 32, 0};
    const std::pair<SDL_Scancode, Vector> keys[] = {
        {SDL_SCANCODE_W, yaxis}, {SDL_SCANCODE_S, -yaxis}, {SDL_SCANCODE_A, -xaxis}, {SDL_SCANCODE_D, xaxis}};
    Arena game;
    game.AddFoe("sandbag", middle);
    ASSERT_TRUE(game.BeginFight());
    for (const Vector& toFoe : {yaxis, xaxis, -yaxis, -xaxis}) {
        for (const auto& [key, way] : keys) {
            // Three seconds in the south let the camera settle there. Then he is moved to another
            // side, and three frames are too few for it to come round, so he is seen from the
            // front or from the side.
            Player()->SetPositionFar(middle - yaxis * Distance, true);
            game.Run(3);
            Player()->SetPositionFar(middle - toFoe * Distance, true);
            Player()->SetOrientationFar(toFoe);
            game.Step(3);
            const Vector start = Player()->GetPosition();
            // Turns the key's way by the camera's yaw, which is zero when it looks north and grows
            // to the left. At -90 it looks east, and W, which is north at zero, must lead east.
            const Vector expected = Quaternion(zaxis, DegToRad(Yaw(MainCamera()->GetLookDir()))) * way;
            game.HoldKey(key, 0.3f);
            const Vector walked = Player()->GetPosition() - start;
            EXPECT_GT(magnitude(walked), 0.2f);
            // A product above half the length means that he goes within 60 degrees of the expected
            // way.
            EXPECT_GT(dot(walked, expected), magnitude(walked) / 2)
                << SDL_GetScancodeName(key) << toFoe.x << toFoe.y;
        }
    }
}

TEST(FightControls, LeadToThePicturesSidesAfterALeapPastTheFoe) {
    const Vector middle{10, 32, 0};
    for (const auto& [key, right] : {std::pair{SDL_SCANCODE_A, -1.0f}, {SDL_SCANCODE_D, 1.0f}}) {
        Arena game;
        LeapPast(game, middle);
        game.Key(SDL_SCANCODE_W, false);
        // The new key goes down during the leap and is held beyond its end, so his first steps
        // afterwards already go by it.
        game.Key(key, true);
        ASSERT_TRUE(game.RunUntil([] { return !Player()->GetStatus(Status::Evading); }, 1));
        game.Step(2);
        const Vector look = MainCamera()->GetLookDir(), start = Player()->GetPosition();
        // A foe who lies against the direction of the view is nearer to the camera than the hero.
        // Turned to the foe, he looks out of the picture, where his own left and right are the
        // reverse of the picture's.
        ASSERT_LT(dot(look, middle - start), 0) << "he faces the camera";
        game.Run(0.2f);
        // The cross product points to the picture's right: looking north it gives east. The factor
        // of -1 turns it round for the key that leads left.
        EXPECT_GT(dot(Player()->GetPosition() - start, cross(look, zaxis)) * right, 0.2f);
    }
}

TEST(FightControls, AKeyPressedWhileAnotherIsStillHeldLeadsToItsSideOfThePicture) {
    Arena game;
    LeapPast(game, {10, 32, 0});
    game.Run(3); // The view comes round behind him.
    // The two keys overlap for two frames. W was pressed before the view came round, and D must go
    // by the view as it is now.
    game.Key(SDL_SCANCODE_D, true);
    game.Step(2);
    game.Key(SDL_SCANCODE_W, false);
    game.Step(3);
    const Vector start = Player()->GetPosition(), right = cross(MainCamera()->GetLookDir(), zaxis);
    game.Run(0.2f);
    EXPECT_GT(dot(Player()->GetPosition() - start, right), 0.2f);
}

TEST(FightControls, ChooseTargetsAndLookAround) {
    Arena game;
    const CObjectId north = game.AddFoe("sandbag", {10, 33, 0}).GetId();
    const CObjectId east = game.AddFoe("sandbag", {14, 30, 0}).GetId();
    const CObjectId west = game.AddFoe("sandbag", {6, 30, 0}).GetId();
    ASSERT_TRUE(game.BeginFight());
    // The north foe is the nearest and so the first target. Next goes on to the right, and the two
    // steps back lead over the north one to the left.
    for (const auto& [key, target] :
         {std::pair{NextTarget, east}, {PreviousTarget, north}, {PreviousTarget, west}}) {
        game.PressKey(key);
        EXPECT_EQ(Arena::Target(), target);
    }

    game.Step(3);
    game.PressKey(TargetLock);
    EXPECT_TRUE(game.RunUntil([] { return CurrentCameraType() == CameraType::Exploration; }, 3));
    EXPECT_FALSE(Arena::Target().IsValid());
    // What is pressed in the first frame of a new class of input is lost, so a few frames pass
    // before the next key.
    game.Step(3);
    game.PressKey(TargetLock);
    ASSERT_TRUE(game.BeginFight());

    game.PadButton(SDL_CONTROLLER_BUTTON_RIGHTSTICK, true);
    EXPECT_TRUE(game.RunUntil([] { return CurrentCameraType() == CameraType::FirstPerson; }, 3));
    EXPECT_TRUE(App().m_bCombatPaused);
    const float view = Yaw(MainCamera()->GetLookDir());
    game.PadAxis(SDL_CONTROLLER_AXIS_RIGHTX, 1);
    game.Run(0.5f);
    game.PadAxis(SDL_CONTROLLER_AXIS_RIGHTX, 0);
    // The remainder brings the difference between -180 and 180. From 10 to 340 it is 330 and
    // becomes -30, a turn to the right. Without it the step over zero would look like a turn the
    // other way.
    EXPECT_LT(std::remainder(Yaw(MainCamera()->GetLookDir()) - view, 360.0f), -20);
    game.PadButton(SDL_CONTROLLER_BUTTON_RIGHTSTICK, false);
    EXPECT_TRUE(game.RunUntil([] { return CurrentCameraType() == CameraType::Combat; }, 3));
    EXPECT_FALSE(App().m_bCombatPaused);

    // Stands for the help button, and the game takes it up in one of the next frames.
    g_HelpButtonPressed = true;
    game.Step(3);
    EXPECT_TRUE(Gui().GetPanel(Panel::Paused)) << "it carries the help screens";
    game.PressPadButton(SDL_CONTROLLER_BUTTON_START);
    game.Step();
    EXPECT_FALSE(App().m_bPaused);
}

TEST(FightControls, ChooseWhoeverIsSeenOverAnother) {
    Arena game;
    const auto add = [&](const char* name, const Vector& place) {
        CCreature& foe = game.AddFoe(name, place);
        foe.DisableCreatureCombatAIFromScripting(true);
        return foe.GetId();
    };
    // The Warden stands a little aside of the wader and looks over him, so both can be chosen.
    const CObjectId wader = add("wader", {10, 32.5f, 0}), warden = add("tide_warden", {10.3f, 35.5f, 0});
    add("wader", {10.6f, 38.5f, 0});   // behind the Warden, who is taller than the hero
    add("tide_warden", {4, 18.6f, 0}); // behind the wall
    ASSERT_TRUE(game.BeginFight());
    // Going round twice gives only these two. Had the hidden ones been counted, the third or
    // fourth target would be another.
    for (const CObjectId target : {wader, warden, wader, warden}) {
        EXPECT_EQ(Arena::Target(), target);
        game.PressKey(NextTarget);
    }
}

TEST(FightControls, ChooseAShortFoeBeforeATallOneOrBehindAChest) {
    Arena game;
    CCreature& wader = game.AddFoe("wader", {10, 33, 0});
    CCreature& warden = game.AddFoe("tide_warden", {10, 33.8f, 0});
    for (CCreature* foe : {&wader, &warden})
        foe->DisableCreatureCombatAIFromScripting(true);
    ASSERT_TRUE(game.BeginFight());
    const auto chooseEach = [&] {
        // Begins with the Warden because the nearer wader is the first target, and ends with the
        // wader again. That is why it can be called a second time without any preparation.
        for (const CCreature* foe : {&warden, &wader}) {
            game.PressKey(NextTarget);
            EXPECT_EQ(Arena::Target(), foe->GetId());
        }
    };
    chooseEach();
    warden.SetPositionFar({16, 36, 0}, true);
    // The object now stands between the hero at y = 30 and the wader at 33, and must not keep him
    // from being chosen.
    game.Object("turret").SetPositionFar({10, 31.4f, 0}, true);
    chooseEach();
}

TEST(FightControls, TheLargeStyleSwitchLastsAsLongAsItsTriggerIsHeld) {
    Arena game;
    game.AddFoe("sandbag", Arena::InReach);
    ASSERT_TRUE(game.BeginFight());
    // In this mode holding the key for the next target opens the large panel. The game stands
    // still while it is open, and both must end with the key's release.
    App().m_eStyleSwitchMode = StyleSwitchMode::Panel;
    game.Key(NextTarget, true);
    game.Step(5);
    EXPECT_TRUE(Gui().GetPanel(Panel::StyleSwitchBig));
    EXPECT_TRUE(App().m_bGamePaused);
    game.Key(NextTarget, false);
    game.Step(3);
    EXPECT_FALSE(Gui().GetPanel(Panel::StyleSwitchBig));
    EXPECT_FALSE(App().m_bGamePaused);
}

TEST(FightControls, ChiStrengthensBlowsAndAHeavyOneGlowsOnlyWhileItPlays) {
    Arena game;
    CCreature& foe = game.AddFoe("sandbag", Arena::InReach);
    // The foe has to live through all the blows, or the losses couldn't be compared.
    Arena::Toughen(foe);
    ASSERT_TRUE(game.BeginFight());
    const auto wears = [](int crust) { return CreatureCrust::IsRunning(crust, Player()->GetId()); };

    const float plain = LossByBlow(game, foe), chi = Player()->m_fChi;
    game.PressKey(Chi);
    const float powered = LossByBlow(game, foe);
    EXPECT_TRUE(wears(CreatureCrust::ChiGlow));
    EXPECT_GT(powered, plain);
    // Chi pays for the added damage one to one: if a blow takes 10 without it and 14 with it, 4
    // chi are gone.
    EXPECT_EQ(chi - Player()->m_fChi, powered - plain);
    game.PressKey(Arena::Strike);
    EXPECT_TRUE(game.RunUntil(
        [&] { return foe.m_pCombatAnimation->GetCurrentAnimationType() == ElementKind::HitReaction; }, 1))
        << "the chi's own damage doesn't cut the reaction short";
    game.Run(1);
    // The second press turns the chi off again, so the next blow must be exactly as strong as the
    // plain one.
    game.PressKey(Chi);
    EXPECT_EQ(LossByBlow(game, foe), plain);
    EXPECT_FALSE(wears(CreatureCrust::ChiGlow));

    for (const bool interrupted : {true, false}) {
        game.PressKey(Arena::HeavyStrike);
        ASSERT_TRUE(game.RunUntil([&] { return wears(CreatureCrust::Unblockable); }, 0.3f));
        // The reset cuts the heavy blow off before its end. The glow must go then too, and not
        // only when the blow runs its full length.
        if (interrupted)
            Player()->m_pCombatAnimation->Reset();
        game.Run(2);
        EXPECT_FALSE(wears(CreatureCrust::Unblockable)) << interrupted;
    }
}

TEST(FightControls, ATapChoosesATargetAndASwipeEvades) {
    Arena game;
    const CCreature& near = game.AddFoe("sandbag", {10, 34, 0});
    const CCreature& far = game.AddFoe("sandbag", {11.5f, 37, 0});
    ASSERT_TRUE(game.BeginFight());
    ASSERT_EQ(Arena::Target(), near.GetId());
    // Four to the left of the far foe there is nobody, so the target must stay as it is.
    TapOn(game, far.GetPosition() - xaxis * 4);
    EXPECT_EQ(Arena::Target(), near.GetId()) << "the tap has missed";
    // The position is at his feet. One unit higher the tap meets the body.
    TapOn(game, far.GetPosition() + zaxis);
    EXPECT_EQ(Arena::Target(), far.GetId());

    App().m_pInputSettings->SetOption(InputOption::ExpertTouch, true);
    game.Run(1);
    // A swipe down the screen leads back toward the camera, which is south here, and one to the
    // right leads east.
    EXPECT_LT(WayAfterSwipe(game, 0, 0.15f).y, -1);
    EXPECT_GT(WayAfterSwipe(game, 0.1f, 0).x, 1);
    EXPECT_FALSE(Player()->GetStatus(Status::Blocking));
}

// The controls take it that the camera stands in the west, so that north is on the left.
TEST(FightControls, InTheSideViewTheyGoByThePicture) {
    // The number that the area must have for the side view. The loop below uses up the numbers
    // before it, up to 80, so the area that is entered next gets 81.
    constexpr int SideViewArea = 81;
    Arena game;
    // Areas are numbered as they are first named.
    for (int filler = Campaign()->GetActiveAreaNumber() + 1; filler < SideViewArea; ++filler)
        Campaign()->SetHintsUsedByTag(("filler" + std::to_string(filler)).c_str(), 0);
    game.ChangeArea("testyard", "in_arena");
    CCreature& foe = game.Creature("foe");
    foe.DisableCreatureCombatAIFromScripting(true);
    ASSERT_TRUE(game.BeginFight());
    Player()->SetCameraBehavior(CameraType::Cutscene);
    game.RunScript("void main() { SetLockCamera(true); }");
    App().m_pInputSettings->SetOption(InputOption::ExpertTouch, true);
    game.Step(3);
    ASSERT_TRUE(IsInSideView());

    // The foe stands once north and once south of the hero. The ways must be the same both times,
    // as they go by the picture and not by him.
    for (const float foeY : {39.f, 27.f}) {
        SCOPED_TRACE(foeY);
        Player()->SetPositionFar({10, 33, 0}, true);
        foe.SetPositionFar({10, foeY, 0}, true);
        game.Run(1);
        game.HoldKey(SDL_SCANCODE_D, 0.5f);
        EXPECT_LT(Player()->GetPosition().y, 32.5f);
        EXPECT_NEAR(Player()->GetPosition().x, 10, 0.2f);
        // Seen from the west, south is on the right, so D leads to a smaller y. In the same way
        // the swipe upward below leads away from the camera, to a greater x.
        EXPECT_LT(EvadeFrom(game, {10, 33, 0}, SDL_SCANCODE_D).y, 31.5f);
        Player()->SetPositionFar({10, 33, 0}, true);
        game.Run(1);
        EXPECT_LT(WayAfterDoubleTap(game, SDL_SCANCODE_D).y, -1.5f);
        game.Run(0.5f);
        EXPECT_GT(WayAfterSwipe(game, 0, -0.15f).x, 1);
    }
}

TEST(FightControls, ChiIsGatheredByLevelsOrByCharging) {
    Arena game;
    game.AddFoe("sandbag", Arena::InReach);
    ASSERT_TRUE(game.BeginFight());
    CPlayerCreature& hero = *Player();
    // Chi is counted in multiples of a level's cost, so the cases hold whatever the current style
    // asks for.
    const auto cost = static_cast<float>(FindStyleGroup(hero.GetCurrentStyle())->m_nChiLevelCost);

    hero.SetChiMode(ChiMode::Levels);
    struct Press {
        float chi;
        Status level;
        float charge;
    };
    using enum Status;
    // The level carries over from one press to the next. Chi for one level gives the first, and a
    // second press can't go beyond it. With enough for four, the presses go on to the second and
    // the third, and the last changes nothing.
    for (const Press press : {Press{1, ChiLevel1, 1},
                              {1, ChiLevel1, 1},
                              {4, ChiLevel2, 2},
                              {4, ChiLevel3, 3},
                              {4, ChiLevel3, 3}}) {
        hero.m_fChi = press.chi * cost;
        game.PressKey(Chi);
        // One level at a time: the flag of the level before must be gone when the next is set.
        for (const Status level : {ChiLevel1, ChiLevel2, ChiLevel3})
            EXPECT_EQ(hero.GetStatus(level), level == press.level);
        EXPECT_EQ(hero.m_fChargedChi, press.charge * cost);
    }

    // No button stands for the charging move.
    hero.SetChiMode(ChiMode::Charging);
    hero.m_fChi = 5;
    game.PressKey(Chi);
    game.Step(3);
    EXPECT_FALSE(hero.GetStatus(ChiPowered));
    // The move is called directly, where a button would have done it. After one second the whole 5
    // is charged.
    Combat().m_pCombatStyles->ExecuteMove(MoveButton::Charge);
    game.Run(1);
    EXPECT_EQ(hero.m_fChargedChi, 5);
    EXPECT_TRUE(CreatureCrust::IsRunning(CreatureCrust::ChiGlow, hero.GetId()));
    Combat().m_pCombatStyles->ReleaseMove(MoveButton::Charge);
    EXPECT_FALSE(hero.GetStatus(ChargingChi));
}

TEST(FightControls, TheQuickSaveIsLoadedOutOfAFight) {
    Arena game;
    // Saved before the foe is there, so that loading must remove him and the fight with him.
    game.PressKey(SDL_SCANCODE_F5);
    const float health = Player()->m_fHealth;
    const CObjectId foe = game.AddFoe("sandbag", Arena::InReach).GetId();
    ASSERT_TRUE(game.BeginFight());
    Player()->SetHealth(health / 2);
    // Focus is on when the save is loaded, to show that it doesn't last into the loaded game.
    game.PressKey(Arena::Focus);
    game.PressKey(SDL_SCANCODE_F9);
    // There may be no hero during the loading, so the pointer is tested before the class of input.
    ASSERT_TRUE(game.RunUntil([] { return Player() && App().m_eInputClass == InputClass::Exploration; }));
    EXPECT_FALSE(FindCreature(foe));
    EXPECT_EQ(Player()->m_fHealth, health);
    EXPECT_FALSE(App().m_oidFocusCreature.IsValid());

    Arena::Toughen(game.AddFoe("sandbag", Arena::InReach));
    ASSERT_TRUE(game.BeginFight());
    EXPECT_GT(LossByBlow(game, *FindCreature(Arena::Target())), 0);
}

TEST(FightControls, TheMenuAndTheQuickSaveAreInReachWhileTheLastFoeFalls) {
    Arena game;
    game.PressKey(SDL_SCANCODE_F5);
    // Starts a fight, ends it with one blow and stops three frames into the fall, before the game
    // has gone back to exploration.
    const auto fellTheLast = [&] {
        CCreature& foe = game.AddFoe("sandbag", Arena::InReach);
        EXPECT_TRUE(game.BeginFight());
        FinishOff(game, foe);
        game.Step(3);
        return foe.GetId();
    };

    const CObjectId foe = fellTheLast();
    game.PressKey(SDL_SCANCODE_F9);
    ASSERT_TRUE(game.RunUntil([] { return Player() && App().m_eInputClass == InputClass::Exploration; }));
    EXPECT_FALSE(FindCreature(foe));

    fellTheLast();
    game.PressKey(SDL_SCANCODE_P);
    ASSERT_TRUE(Gui().GetPanel(Panel::InGameLoop));
    game.Run(1);
    game.PressKey(SDL_SCANCODE_ESCAPE);
    EXPECT_TRUE(game.RunUntil([] { return App().m_eInputClass == InputClass::Exploration; }, 5));
}

TEST(FightControls, ThePauseKeyWorksInEveryFrameAroundAFight) {
    const auto pausesAndGoesOn = [](Arena& game) {
        // The first press has to pause and the second to go on. A press that got lost would show
        // in either half.
        for (const bool paused : {true, false}) {
            game.PressKey(SDL_SCANCODE_ESCAPE);
            game.Step(3);
            EXPECT_EQ(App().m_bPaused, paused);
        }
    };
    for (const int frame : {0, 1, 2}) {
        SCOPED_TRACE(testing::Message() << frame << " frames after the foe has come");
        Arena game;
        game.AddFoe("sandbag", {10, 36, 0});
        game.Step(frame);
        pausesAndGoesOn(game);
        // The pause must not have kept the fight from beginning.
        EXPECT_TRUE(game.BeginFight());
    }
    // While the last foe falls nobody has the input, and after it exploration has. The key must
    // work in both.
    for (const InputClass input : {InputClass::None, InputClass::Exploration}) {
        SCOPED_TRACE(input == InputClass::None ? "as the last foe falls" : "as the fight has ended");
        Arena game;
        CCreature& foe = game.AddFoe("sandbag", Arena::InReach);
        ASSERT_TRUE(game.BeginFight());
        FinishOff(game, foe);
        ASSERT_TRUE(game.RunUntil([&] { return App().m_eInputClass == input; }, 5));
        pausesAndGoesOn(game);
        EXPECT_TRUE(game.RunUntil([] { return App().m_eInputClass == InputClass::Exploration; }, 5));
    }
}

TEST(FightControls, APauseOutlastsTheFightThatEndsInItsFirstFrame) {
    for (const bool stillFalling : {true, false}) {
        SCOPED_TRACE(stillFalling);
        Arena game;
        CCreature& foe = game.AddFoe("sandbag", Arena::InReach);
        ASSERT_TRUE(game.BeginFight());
        FinishOff(game, foe);
        // True at once while he falls. For the other case it waits until the ending is over, and
        // his death then comes only by the call below.
        ASSERT_TRUE(game.RunUntil([&] { return Player()->IsCombatEnding() == stillFalling; }, 2));
        game.Key(SDL_SCANCODE_D, true);
        game.Key(SDL_SCANCODE_ESCAPE, true);
        // One frame takes in the pause, and directly after it the fight ends. Ending it must not
        // lift the pause.
        game.Step();
        foe.DoDeath(); // After the frame's input, as when his fall ends.
        ASSERT_FALSE(Player()->IsInCombatMode());
        game.Step(2);
        game.Key(SDL_SCANCODE_ESCAPE, false);
        game.Step(3);
        EXPECT_TRUE(App().m_bPaused);
        game.PressKey(SDL_SCANCODE_ESCAPE);
        game.Step(3);
        EXPECT_FALSE(App().m_bPaused);
    }
}

TEST(FightControls, AFoeMayTurnOnlookerAndBackOrSurrender) {
    Arena game;
    CCreature& foe = game.AddFoe("sandbag", {10, 36, 0});
    CCreature& onlooker = game.AddFoe("sandbag", Arena::InReach);
    ASSERT_TRUE(game.BeginFight());
    ASSERT_EQ(Arena::Target(), onlooker.GetId());

    // The nearer foe, who is the target, becomes neutral. The target must pass to the other one,
    // and a blow at the onlooker in reach must cost him nothing.
    game.RunScript("void main() { JoinFaction(self, FACTION_NEUTRAL); }", onlooker.GetId());
    game.Step(3);
    EXPECT_EQ(Arena::Target(), foe.GetId());
    EXPECT_TRUE(onlooker.IsInvulnerable(true));
    EXPECT_EQ(LossByBlow(game, onlooker), 0);

    game.RunScript("void main() { JoinFaction(self, FACTION_HOSTILE); }", onlooker.GetId());
    // The two change places: one gives up as the other turns hostile again, and so the fight that
    // follows has the former onlooker as its target.
    foe.SurrenderToEnemies();
    game.Step(3);
    EXPECT_FALSE(foe.IsInCombatMode());
    ASSERT_TRUE(game.BeginFight());
    EXPECT_EQ(Arena::Target(), onlooker.GetId());
    EXPECT_GT(LossByBlow(game, onlooker), 0);
}
