#include "game/ai/CGameObject_AI.h"
#include "game/animation/CAnimBaseHead.h"
#include "game/animation/CAnimationController.h"
#include "game/app/CAppBase.h"
#include "game/combat/CFocus.h"
#include "game/effects/EffectBench.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/overlays/CPanelFloatingText.h"
#include "game/world/CArea.h"
#include "game/world/ground/FlatGeometry.h"
#include "game/world/paths/CGrid.h"
#include "game/world/things/CArtPlaceable.h"
#include "input/InputSettings.h"

#include <set>

namespace {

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
    game.PadAxis(SDL_CONTROLLER_AXIS_TRIGGERRIGHT, 1);
    game.Step(2);
    game.PadAxis(SDL_CONTROLLER_AXIS_TRIGGERRIGHT, 0);
    game.Step(4);
    EXPECT_EQ(Player()->GetSelectedObjectId(), game.Object("talker").GetId());
    EXPECT_FALSE(chest.m_bHilited);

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
    talker.SetPositionFar({4.3f, 5.5f, 0}, true);
    game.Run(0.5f);
    const CObjectId chest = game.Object("chest").GetId();
    ASSERT_EQ(Player()->GetSelectedObjectId(), chest);
    for (const CObjectId next : {talker.GetId(), chest}) {
        game.PressKey(SDL_SCANCODE_TAB);
        game.Run(0.3f);
        EXPECT_EQ(Player()->GetSelectedObjectId(), next);
    }
}

TEST(HeroControls, APressEndsARemarkAndUsesWhatIsSelected) {
    EffectBench game;
    const CArtPlaceable& chest = *game.Object("chest").AsCArtPlaceable();
    Stand(game, {4.3f, 12, 0}, {-1, 0, 0});
    ASSERT_EQ(Player()->GetSelectedObjectId(), chest.GetId());
    for (const char* speaker : {"chest", "talker"}) {
        Gui().Open<CPanelFloatingText>()->SetText(game.Object(speaker).GetId(), CExoLocString(), {}, 0,
                                                  false);
        game.PressKey(SDL_SCANCODE_COMMA);
        game.Run(0.5f);
        EXPECT_FALSE(Gui().GetPanel(Panel::FloatingText)) << speaker;
        EXPECT_EQ(chest.IsOpen(), speaker == std::string_view("talker"))
            << "only the speaker is hushed first";
    }
}

TEST(HeroControls, AWalkThatIsCutShortLeavesTheHeroStanding) {
    EffectBench game;
    for (const int frames : {4, 12}) {
        Stand(game, {8, 12, 0}, {-0.7f, -0.7f, 0});
        game.PressKey(SDL_SCANCODE_COMMA);
        game.Step(frames);
        ASSERT_EQ(Player()->m_pAI->GetCurrentActionId(), ActionId::MoveToPoint);
        game.PressKey(SDL_SCANCODE_W);
        game.Run(1);
        EXPECT_TRUE(Player()->m_pAnimBase->IsAnimationPlaying(AnimationId::Pause)) << frames;
        EXPECT_EQ(Player()->m_cAnimationController->m_nCurrentAnimation, AnimationId::Pause) << frames;
    }
}

TEST(HeroControls, WhatIsNamedIsUsedFromBehindAndFromABlockedCell) {
    EffectBench game;
    const CGameObject& chest = game.Object("chest");
    Stand(game, {4.3f, 12, 0}, {1, 0, 0});
    ASSERT_EQ(Player()->GetSelectedObjectId(), chest.GetId());
    game.PressKey(SDL_SCANCODE_COMMA);
    game.Run(0.5f);
    Gui().DeletePanel(Panel::Reward); // It holds the game.
    game.Run(1);
    EXPECT_GT(dot(Player()->GetOrientation(), normalize(chest.GetPosition() - Player()->GetPosition())),
              0.7f);

    // No path starts in such a cell, though the hero can stand in its corner.
    Stand(game, {8, 12, 0}, {1, 0, 0});
    CGrid& grid = ActiveArea()->GetGrid();
    grid.SetCost(grid.GetCellAtPoint(8, 12), Cost_Blocked);
    game.Run(0.5f); // until the view has come after him
    const CObjectId named = Player()->GetSelectedObjectId();
    ASSERT_FALSE(Player()->GetIsInUseRange(named));
    game.PressKey(SDL_SCANCODE_COMMA);
    game.Run(3);
    EXPECT_TRUE(Player()->GetIsInUseRange(named));
}

// They stand inside railings, some of them beyond the foot of the lamp.
TEST(HeroControls, WhoIsNamedUnderTheLastLampAnswersFromEverySide) {
    const Vector lamp{30.9f, 36.3f, 0};
    constexpr float Distance = 3.7f;
    constexpr int Places = 8;
    const std::function<void(GameBench&)> uses[] = {
        [](GameBench& game) { game.Click(GameBench::Width / 2, GameBench::Height / 2); },
        [](GameBench& game) { game.PressKey(SDL_SCANCODE_COMMA); },
        [](GameBench& game) { game.PressPadButton(SDL_CONTROLLER_BUTTON_A); }};

    GameBench game;
    game.NewGame("quay");
    for (int place = 0; place < Places; ++place) {
        const Vector towards =
            Quaternion(zaxis, DegToRad(360.0f * static_cast<float>(place) / Places)) * xaxis;
        Stand(game, lamp - towards * Distance, towards);
        Gui().DeletePanel(Panel::FloatingText);
        game.Run(0.5f); // until the view has come after him
        const auto isFarBystander = [] {
            CGameObject* named = FindObject(Player()->GetSelectedObjectId());
            return named && named->AsCCreature() && named->GetTag() != "teveth" &&
                   !Player()->GetIsInUseRange(named->GetId());
        };
        for (int presses = 0; presses < 8 && !isFarBystander(); ++presses) {
            game.PressKey(SDL_SCANCODE_TAB);
            game.Step(4);
        }
        ASSERT_TRUE(isFarBystander()) << place;
        const CObjectId named = Player()->GetSelectedObjectId();
        for (int frame = 0; frame < 4; ++frame, game.Step())
            EXPECT_EQ(Player()->GetSelectedObjectId(), named) << "the name changes by itself";
        uses[place % std::size(uses)](game);
        const auto answers = [&] {
            const auto* line = Gui().Find<CPanelFloatingText>();
            return line && line->m_nSpeakerId == named;
        };
        EXPECT_TRUE(game.RunUntil(answers, 3))
            << FindObject(named)->GetTag().CStr() << " from place " << place;
    }
}

TEST(HeroControls, ThePressesForTheNextGoRoundThoseUnderTheLastLamp) {
    GameBench game;
    game.NewGame("quay");
    const auto named = [] { return FindObject(Player()->GetSelectedObjectId()); };
    const auto goOn = [&] {
        game.PressKey(SDL_SCANCODE_TAB);
        game.Step(4);
    };
    const auto arrive = [&](const Vector& place, const char* ahead) {
        Gui().DeletePanel(Panel::FloatingText);
        Player()->ClearPassiveSelection(true);
        Player()->SetPosition(place);
        Player()->SetOrientationFar(FlatDirection(game.Object(ahead).GetPosition() - place));
        game.Run(1);
    };

    // Between them, with the name still on one who is no longer the nearest.
    arrive({31.9f, 37, 0}, "goodwife");
    ASSERT_EQ(named(), &game.Object("goodwife"));
    Player()->SetPosition({31.1f, 37.2f, 0});
    Player()->SetOrientationFar(yaxis);
    game.Run(1);
    std::set<const CGameObject*> had{named()};
    for (int press = 0; press < 4; ++press, had.insert(named()))
        goOn();
    for (const char* tag : {"neighbour", "fisherman", "goodwife", "dockhand"})
        EXPECT_TRUE(had.contains(&game.Object(tag))) << tag;

    arrive({29.5f, 38.9f, 0}, "teveth");
    EXPECT_EQ(named(), &game.Object("teveth")) << "the dockhand is nearer, but beside the hero";

    // The neighbour stands in the way to the others.
    for (const char* tag : {"fisherman", "dockhand"}) {
        arrive({31.2f, 33, 0}, "neighbour");
        const CGameObject& wanted = game.Object(tag);
        for (int press = 0; press < 4 && named() != &wanted; ++press)
            goOn();
        game.PressKey(SDL_SCANCODE_COMMA);
        const auto leaves = [&] { return named() != &wanted; };
        const auto speaks = [&] {
            const auto* line = Gui().Find<CPanelFloatingText>();
            return line && line->m_nSpeakerId == wanted.GetId();
        };
        EXPECT_FALSE(game.RunUntil(leaves, 2)) << tag;
        EXPECT_TRUE(speaks()) << tag;
        EXPECT_TRUE(game.RunUntil([&] { return !speaks() || leaves(); }, 20)) << tag;
        EXPECT_FALSE(game.RunUntil(leaves, 2)) << tag << " has said his line";
    }

    // Nobody is in the picture.
    game.HoldKey(SDL_SCANCODE_S, 0.4f); // so that the view follows him again
    arrive({28, 33.5f, 0}, "teveth");
    Player()->SetOrientationFar(-xaxis);
    game.Run(1);
    ASSERT_FALSE(named());
    for (const char* tag : {"teveth", "dockhand", "neighbour", "teveth", "dockhand"}) {
        goOn();
        EXPECT_EQ(named(), &game.Object(tag)) << "a press for nobody";
    }
    game.Creature("neighbour").SetPositionFar({28, 60, 0}, true);
    goOn();
    EXPECT_EQ(named(), &game.Object("teveth")) << "the neighbour has gone";
}

TEST(HeroControls, WhomThePlayerSeesIsNamedBeforeThoseOutOfThePicture) {
    GameBench game;
    game.NewGame("quay");
    const auto named = [] {
        const CGameObject* selected = FindObject(Player()->GetSelectedObjectId());
        return std::string(selected ? selected->GetTag().CStr() : "");
    };
    const auto goOn = [&] {
        game.PressKey(SDL_SCANCODE_TAB);
        game.Step(4);
        return named();
    };
    const auto turnTo = [&](const char* tag) {
        const auto off = [&] {
            const Vector way = game.Object(tag).GetPosition() - Player()->GetPosition();
            return std::remainder(Yaw(way) - Yaw(Player()->GetOrientation()), 360.0f);
        };
        for (int frame = 0; frame < 300 && std::abs(off()) > 5; ++frame) {
            game.TurnMouse(off() > 0 ? -10 : 10, 0);
            game.Step();
        }
        game.Run(1);
    };

    // At the edge of the lamp's round, close to the dockhand.
    Player()->SetPosition({29.3f, 39.4f, 0});
    Player()->SetOrientationFar(xaxis);
    game.Run(1);
    turnTo("dockhand");
    ASSERT_EQ(named(), "dockhand");
    goOn();
    goOn();
    turnTo("teveth");
    EXPECT_EQ(named(), "teveth") << "he has looked at others before";
    turnTo("dockhand");
    game.PressKey(SDL_SCANCODE_COMMA);
    game.Run(0.5f);
    turnTo("teveth");
    EXPECT_EQ(named(), "teveth") << "he has used the dockhand before";
    EXPECT_EQ(goOn(), "dockhand") << "at the edge of the picture";

    // Between them, the order goes by the picture and not by who is near.
    Player()->SetPosition({30, 36, 0});
    turnTo("goodwife");
    std::string order = named();
    for (int press = 0; press < 4; ++press)
        order += " " + goOn();
    EXPECT_EQ(order, "goodwife dockhand fisherman neighbour teveth");

    // After the first press he turns a little, and sees Teveth before the neighbour.
    order = goOn();
    order += " " + goOn();
    game.TurnMouse(-100, 0);
    game.Run(1);
    for (int press = 0; press < 3; ++press)
        order += " " + goOn();
    EXPECT_EQ(order, "goodwife dockhand fisherman teveth neighbour");

    // The lamp's post hides Teveth.
    Player()->SetPosition({30.5f, 36.8f, 0});
    Player()->SetOrientationFar(yaxis);
    game.Run(1);
    order = named();
    for (int press = 0; press < 4; ++press)
        order += " " + goOn();
    EXPECT_EQ(order, "dockhand goodwife fisherman neighbour teveth");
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

    hero.m_cFocus->SetStatCur(0.2f);
    game.PressPadButton(SDL_CONTROLLER_BUTTON_Y);
    EXPECT_TRUE(hero.GetStatus(Status::FocusMode));
    EXPECT_EQ(App().m_oidDepthOfFieldFocus, hero.GetId());
    ASSERT_TRUE(game.RunUntil([&] { return !hero.GetStatus(Status::FocusMode); }, 2)) << "it runs out";
    EXPECT_FALSE(App().m_oidDepthOfFieldFocus.IsValid());

    for (const EvadeScheme scheme : {EVADE_BY_DOUBLE_TAP, EVADE_BY_BUTTON}) {
        App().m_pInputSettings->SetOption(InputOption::Evade, scheme);
        game.PressPadButton(SDL_CONTROLLER_BUTTON_B);
        EXPECT_EQ(hero.GetStatus(Status::Evading), scheme == EVADE_BY_BUTTON);
    }
    ASSERT_TRUE(game.RunUntil([&] { return !hero.GetStatus(Status::Evading); }));

    for (const auto wayOut : {SDL_CONTROLLER_BUTTON_RIGHTSTICK, SDL_CONTROLLER_BUTTON_START}) {
        game.PressPadButton(SDL_CONTROLLER_BUTTON_RIGHTSTICK);
        game.Run(1.5f);
        EXPECT_EQ(CurrentCameraType(), CameraType::FirstPerson);
        game.PressPadButton(wayOut);
        game.Run(1.5f);
        EXPECT_EQ(CurrentCameraType(), CameraType::Exploration);
        EXPECT_FALSE(App().m_bPaused);
    }
}

TEST(HeroControls, WhatIsAskedForDuringAnEvasionIsDoneAfterIt) {
    EffectBench game;
    Stand(game, {4.3f, 12, 0}, {-1, 0, 0});
    CArtPlaceable& chest = *game.Object("chest").AsCArtPlaceable();
    game.PressKey(SDL_SCANCODE_W);
    game.PressKey(SDL_SCANCODE_W);
    ASSERT_TRUE(Player()->GetStatus(Status::Evading));
    game.PressKey(SDL_SCANCODE_COMMA);
    game.Run(0.5f);
    EXPECT_FALSE(chest.IsOpen());
    game.Run(1.5f);
    EXPECT_TRUE(chest.IsOpen());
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
    for (int frame = 0; frame < 30; ++frame)
        Player()->SetStuckThisFrame(true);
    EXPECT_EQ(Player()->GetPosition(), inWall);
    for (int frame = 0; frame < 210 && Player()->GetPosition() == inWall; ++frame)
        Player()->SetStuckThisFrame(true);
    EXPECT_GT(std::abs(Player()->GetPosition().x - inWall.x), Player()->GetPersonalSpace());
}

} // namespace
