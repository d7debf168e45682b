#include "engine/objects/Gob.h"
#include "engine/scene/CZypCamera.h"
#include "game/app/CAppBase.h"
#include "game/combat/Fighters.h"
#include "game/creatures/Arrivals.h"
#include "game/effects/EffectBench.h"
#include "game/hud/CManagerVorlings.h"
#include "game/world/ground/FlatGeometry.h"
#include "gui/controls/CGuiListBox.h"
#include "tests/game/combat/Arena.h"

namespace {

constexpr int Ysolt = 0, Brute = 1;
constexpr int Attack = 0, Support = 1;

CCreature& Recruit(int slot) {
    Player()->SetHenchmanState(slot, 0, HenchmanState::InParty);
    Player()->SetCurrentlySelectedHenchman(slot, 0, {}, Player()->GetId(), true);
    CCreature* follower = Player()->GetHenchmanObject(slot);
    if (!follower)
        throw std::runtime_error("The follower hasn't come");
    return *follower;
}

// The foe stands still, so that the test decides how the fight goes.
void EnterArena(EffectBench& game) {
    game.Creature("foe").DisableCreatureCombatAIFromScripting(true);
    game.Creature("foe").m_nMinimumHealth = 1;
    Player()->SetPositionFar({10, 25.5f, 0}, true);
    Player()->GetHenchmanObject(Player()->m_nSelectedHenchman)->SetPositionFar({8, 28, 0}, true);
    game.HoldKey(SDL_SCANCODE_W, 0.6f);
    ASSERT_TRUE(game.RunUntil([] { return App().m_eInputClass == InputClass::Combat; }));
    game.Run(1);
}

void WinFight(EffectBench& game) {
    game.Creature("foe").m_nMinimumHealth = 0;
    game.Creature("foe").SetHealth(0);
    ASSERT_TRUE(game.RunUntil([] { return App().m_eInputClass == InputClass::Exploration; }, 9));
    game.Run(1);
}

// The bench draws nothing, so the test marks the follower as seen.
TEST(Followers, OneWalksAfterTheHeroForAMinute) {
    EffectBench game;
    CCreature& follower = Recruit(Ysolt);
    game.Step(2);
    EXPECT_EQ(follower.GetHealthBase(), 140u);

    const Vector corners[] = {{10, 10, 0}, {7, 15, 0}, {11, 18, 0}, {17, 17.5f, 0},
                              {16, 9, 0},  {15, 4, 0}, {8, 3, 0}};
    size_t next = 0;
    float longestStep = 0, farthest = 0;
    for (int frame = 0; frame < 60 * game.FramesPerSecond; ++frame) {
        const Vector way = corners[next % std::size(corners)] - Player()->GetPosition();
        if (magnitude(way) < 0.3f)
            ++next;
        Player()->SetPosition(Player()->GetPosition() + normalize(way) * (2 * game.FrameSeconds));
        follower.GetBodyModel()->EnableInViewVolume();
        const Vector before = follower.GetPosition();
        game.Step();
        longestStep = std::max(longestStep, magnitude(follower.GetPosition() - before));
        farthest = std::max(farthest, DistanceBetween(follower, *Player()));
    }
    EXPECT_GT(next, 2 * std::size(corners));
    EXPECT_LT(longestStep, 0.4f) << "she never jumps while she is seen";
    EXPECT_LT(farthest, 12);
    game.Run(8);
    EXPECT_LT(DistanceBetween(follower, *Player()), 5);
}

TEST(Followers, OneMakesWayForAHeroWhoRunsAtHer) {
    EffectBench game;
    CCreature& follower = Recruit(Ysolt);
    const Vector start{5, 3, 0};
    for (const float ahead : {2.5f, 6.0f}) {
        SCOPED_TRACE(ahead);
        Player()->SetPositionFar(start, true);
        Player()->SetOrientationFar(yaxis);
        follower.SetPositionFar(start + yaxis * ahead, true);
        game.Run(1);
        float nearest = INFINITY;
        game.Key(SDL_SCANCODE_W, true);
        for (int frame = 0; frame < 2 * game.FramesPerSecond; ++frame) {
            follower.GetBodyModel()->EnableInViewVolume();
            game.Step();
            nearest = std::min(nearest, DistanceBetween(follower, *Player()));
        }
        game.Key(SDL_SCANCODE_W, false);
        EXPECT_GT(Player()->GetPosition().y, start.y + ahead);
        EXPECT_GT(nearest, 0.8f * (follower.GetPersonalSpace() + Player()->GetPersonalSpace()));
    }
}

TEST(Followers, OneLeavesTheMiddleOfThePictureToAHeroWhoStands) {
    EffectBench game;
    CCreature& follower = Recruit(Ysolt);
    const Vector hero{10, 12, 0};
    Player()->SetPositionFar(hero, true);
    Player()->SetOrientationFar(yaxis);
    for (const Vector& place : {Vector{10.4f, 10.2f, 0}, Vector{9.7f, 8.9f, 0}}) {
        SCOPED_TRACE(place.x);
        follower.SetPositionFar(place, true);
        const auto run = [&](int seconds) {
            for (int frame = 0; frame < seconds * game.FramesPerSecond; ++frame) {
                follower.GetBodyModel()->EnableInViewVolume();
                game.Step();
            }
        };
        run(4);
        const Vector waits = follower.GetPosition(), camera = MainCamera()->GetPosition();
        EXPECT_GT(FlatDistance(waits, camera, hero), 1);
        EXPECT_LT(FlatDistance(waits, hero), 4.5f);
        run(3);
        EXPECT_LT(FlatDistance(waits, follower.GetPosition()), 0.01f) << "she stays there";
    }
}

TEST(Followers, OneGoesWhereAScriptSendsHerWhileTheHeroStands) {
    EffectBench game;
    CCreature& follower = Recruit(Ysolt);
    game.Run(1);
    Player()->SetPositionFar({10, 12, 0}, true);
    Player()->SetOrientationFar(yaxis);
    for (const auto& [where, goal] : {std::pair{"near him", Vector{7.5f, 11.5f, 0}},
                                      {"far away", {3, 4, 0}},
                                      {"in the middle of the picture", {10.5f, 10, 0}}}) {
        SCOPED_TRACE(where);
        follower.m_pAI->ClearAllActions();
        follower.SetPositionFar({7, 15, 0}, true);
        follower.AddMoveToPointAction(ACTION_GROUP_NEW, goal, {}, MoveMode::Walk);
        EXPECT_TRUE(game.RunUntil([&] {
            follower.GetBodyModel()->EnableInViewVolume();
            return FlatDistance(follower.GetPosition(), goal) < 0.1f;
        }));
    }
}

TEST(Followers, OneWhoMayNotFightStillFollows) {
    EffectBench game;
    CCreature& follower = Recruit(Ysolt);
    follower.DisableCreatureCombatAIFromScripting(true);
    const Vector start{5, 3, 0};
    Player()->SetPositionFar(start, true);
    Player()->SetOrientationFar(yaxis);
    follower.SetPositionFar(start + yaxis * 2.5f, true);
    game.Run(1);
    game.HoldKey(SDL_SCANCODE_W, 2);
    Player()->SetOrientationFar(xaxis);
    game.HoldKey(SDL_SCANCODE_W, 2);
    game.Run(4);
    EXPECT_LT(DistanceBetween(follower, *Player()), 6);
}

TEST(Followers, OneKeepsUpWhereFramesAreLong) {
    constexpr int FramesPerSecond = 10;
    EffectBench game;
    CCreature& follower = Recruit(Ysolt);
    Player()->SetPositionFar({5, 3, 0}, true);
    Player()->SetOrientationFar(yaxis);
    follower.SetPositionFar({4, 2, 0}, true);
    game.SetFrameRate(FramesPerSecond);
    game.Run(5);
    game.Key(SDL_SCANCODE_W, true);
    for (int frame = 0; frame < 8 * FramesPerSecond; ++frame) {
        if (frame == 3 * FramesPerSecond)
            game.Key(SDL_SCANCODE_W, false);
        follower.GetBodyModel()->EnableInViewVolume();
        game.Step();
    }
    EXPECT_GT(Player()->GetPosition().y, 12);
    EXPECT_LT(DistanceBetween(follower, *Player()), 8);
}

TEST(Followers, OneWhoIsPassedOverLeavesTheNameOfWhoeverIsAhead) {
    EffectBench game;
    const CObjectId talker = game.Object("talker").GetId(), chest = game.Object("chest").GetId();
    const auto nameAhead = [&](const Vector& facing) {
        Player()->SetOrientationFar(facing);
        game.Step(4);
        return Player()->GetSelectedObjectId();
    };
    Player()->SetPositionFar({4.3f, 9.8f, 0}, true);
    EXPECT_EQ(nameAhead(yaxis), chest);
    EXPECT_EQ(nameAhead(-yaxis), talker) << "the chest is nearer, but behind him";

    CCreature& follower = Recruit(Ysolt);
    for (const Vector& place : {Vector{4.3f, 8.6f, 0}, Vector{12, 4, 0}}) {
        follower.SetPositionFar(place, true);
        EXPECT_EQ(nameAhead(-yaxis), talker) << place.x;
    }

    // With a wall at his back, the camera is near.
    Player()->SetPositionFar({14, 12, 0}, true);
    game.Object("talker").AsCCreature()->SetPositionFar({14, 13.3f, 0}, true);
    ASSERT_EQ(nameAhead(yaxis), talker);
    follower.SetPositionFar({16.2f, 12, 0}, true);
    nameAhead(xaxis);
    game.Run(1);
    EXPECT_EQ(nameAhead(xaxis), follower.GetId()) << "the talker is out of the picture";
}

TEST(Followers, OneTravelsLevelsAndCanBeSentAway) {
    EffectBench game;
    EXPECT_EQ(Player()->GetHenchmanPortrait(Ysolt, 0), "po_ysoltd");
    Player()->SetCurrentlySelectedHenchman(Ysolt, 0, {}, {}, true);
    EXPECT_EQ(Player()->m_nSelectedHenchman, CPlayerCreature::NO_HENCHMAN) << "she isn't known yet";
    Recruit(Ysolt);
    EXPECT_EQ(Player()->GetHenchmanPortrait(Ysolt, 0), "po_ysolt");
    Player()->SetCurrentExperience(450);

    for (const auto& [area, waypoint] : {std::pair{"testcell", "start"}, {"testyard", "start"}}) {
        game.ChangeArea(area, waypoint);
        game.SaveAndLoad();
        const CCreature* follower = Player()->GetHenchmanObject(Ysolt);
        ASSERT_TRUE(follower && follower->IsActive());
        EXPECT_LT(DistanceBetween(*follower, *Player()), 5);
        const Vector hero = Player()->GetPosition();
        EXPECT_LT(dot(FlatDirection(follower->GetPosition() - hero),
                      FlatDirection(MainCamera()->GetPosition() - hero)),
                  0.7f)
            << "she stands in the camera's way";
        EXPECT_EQ(follower->GetHealthBase(), 170u);
        EXPECT_FALSE(Objects().GetObjectByTag(follower->GetTag(), 1)) << "there is only one of her";
    }

    CCreature& follower = *Player()->GetHenchmanObject(Ysolt);
    for (const bool locked : {true, false}) {
        Player()->LockCurrentHenchman(locked);
        Player()->SetCurrentlySelectedHenchman(CPlayerCreature::NO_HENCHMAN, 0, {}, {}, true);
        EXPECT_EQ(follower.IsActive(), locked);
    }
}

TEST(Followers, OneFadesInWhereItAppears) {
    EffectBench game;
    CCreature& follower = Recruit(Ysolt);
    ShowArrival(follower);
    game.Step(5);
    EXPECT_LT(follower.GetBodyModel()->GetModAlpha(), 0.6f);
    game.Run(1);
    EXPECT_EQ(follower.GetBodyModel()->GetModAlpha(), 1);
}

TEST(Followers, OneSupportsOrAttacksAndIsRevived) {
    EffectBench game;
    CCreature& follower = Recruit(Ysolt);
    Player()->SetHenchmanCombatMode(Ysolt, Support);
    EnterArena(game);
    CCreature& foe = game.Creature("foe");
    foe.DisableCreatureCombatAIFromScripting(true);
    Player()->SetHealth(50);
    game.Run(5);
    EXPECT_TRUE(follower.GetStatus(Status::Supporting));
    EXPECT_EQ(Player()->m_fHealth, 60);
    EXPECT_EQ(foe.m_fHealth, foe.GetHealthBase());

    Player()->SetHenchmanCombatMode(Ysolt, Attack);
    EXPECT_TRUE(game.RunUntil([&] { return foe.m_fHealth < static_cast<float>(foe.GetHealthBase()); }, 30));
    EXPECT_EQ(Player()->m_fHealth, 60);

    Player()->ApplyEffect([&] {
        auto bonus = Effect("school_bonus", 1);
        bonus->SetCreator(follower.GetId());
        return bonus;
    }());
    EXPECT_EQ(Player()->m_fStyleTypeDamageFactor, 1.25f);
    follower.SetHealth(0);
    EXPECT_EQ(Player()->m_fStyleTypeDamageFactor, -1);
    ASSERT_TRUE(game.RunUntil([&] { return follower.GetDead(); }));
    WinFight(game);
    EXPECT_FALSE(follower.IsDeadOrDying());
    EXPECT_EQ(follower.m_fHealth, follower.GetHealthBase());
}

TEST(Followers, ASchoolBonusHoldsOnceAfterALoadAndEndsWithTheFight) {
    EffectBench game(std::vector<BenchSource>{
        {"ysolt.table",
         "columns HEALTH SupportEffect:effects SupportEffectParam\ngaps 80 school_bonus 1\nrows 11\n"}});
    Recruit(Ysolt);
    Player()->SetHenchmanCombatMode(Ysolt, Support);
    EnterArena(game);
    ASSERT_EQ(Player()->m_fStyleTypeDamageFactor, 1.25f);
    game.SaveAndLoad();
    game.Creature("foe").DisableCreatureCombatAIFromScripting(true);
    game.Run(2);
    EXPECT_EQ(Player()->m_fStyleTypeDamageFactor, 1.25f);
    EXPECT_EQ(Player()->m_pEffects->GetEffectCount(), 1);
    WinFight(game);
    EXPECT_EQ(Player()->m_fStyleTypeDamageFactor, -1);
    EXPECT_EQ(Player()->m_pEffects->GetEffectCount(), 0);
}

// Ysolt fights as the follower of the next slot.
const std::vector<BenchSource> WithCombatForm{
    {"followers.table", "columns Henchman BaseResRef CombatMode CombatSubType0\n"
                        "0 - Ysolt folw_ysolt 0 1\n1 - Brute folw_brute 0 -1\n"},
    {"brute.objects", "creature folw_brute0\n    appearance wader\n    health 60\n    style wader\n"},
    {"brute.table", "columns HEALTH\ngaps 200\nrows 11\n"},
};

TEST(Followers, OneFightsInAnotherFormAndComesBack) {
    EffectBench game(WithCombatForm);
    Player()->SetHenchmanState(Brute, 0, HenchmanState::InParty);
    CCreature& ysolt = Recruit(Ysolt);
    EnterArena(game);
    ASSERT_EQ(Player()->m_nSelectedHenchman, Brute);
    CCreature& brute = *Player()->GetHenchmanObject(Brute);
    EXPECT_TRUE(brute.IsActive() && brute.IsInCombatMode());
    EXPECT_EQ(brute.m_fHealth, 200);
    EXPECT_FALSE(ysolt.IsActive());

    game.Run(2);
    WinFight(game);
    ASSERT_EQ(Player()->m_nSelectedHenchman, Ysolt);
    EXPECT_TRUE(ysolt.IsActive());
    EXPECT_FALSE(ysolt.IsInCombatMode());
    EXPECT_FALSE(brute.IsActive());
    EXPECT_LT(DistanceBetween(ysolt, *Player()), 10);
    EXPECT_NEAR(Player()->m_aHenchmen[Ysolt].m_fCombatTime, 6, 4);
}

TEST(Followers, OneComesBackFromItsCombatFormAlsoAfterALoad) {
    EffectBench game(WithCombatForm);
    Player()->SetHenchmanState(Brute, 0, HenchmanState::InParty);
    Recruit(Ysolt);
    EnterArena(game);
    game.SaveAndLoad();
    ASSERT_TRUE(game.RunUntil([] { return App().m_eInputClass == InputClass::Combat; }));
    game.Run(1);
    EXPECT_EQ(Player()->m_nSelectedHenchman, Brute);

    WinFight(game);
    EXPECT_EQ(Player()->m_nSelectedHenchman, Ysolt);
    EXPECT_TRUE(game.Creature("folw_ysolt").IsActive());
    EXPECT_FALSE(game.Creature("folw_brute").IsActive());
}

TEST(Followers, OneDrawsBlowsOnlyWhileSheAttacksAndLevelsAfterTheFight) {
    EffectBench game;
    CCreature& follower = Recruit(Ysolt);
    EnterArena(game);
    CCreature& foe = game.Creature("foe");
    const float unhurt = foe.m_fHealth;
    EXPECT_TRUE(foe.IsValidCombatTarget(&follower));
    ASSERT_TRUE(game.RunUntil([&] { return foe.m_fHealth < unhurt; }, 30));
    Player()->SetCurrentExperience(450);
    EXPECT_EQ(follower.GetHealthBase(), 140u);

    Player()->SetHenchmanCombatMode(Ysolt, Support);
    game.Run(1);
    foe.SetHealth(unhurt);
    foe.DisableCreatureCombatAIFromScripting(true);
    Player()->SetHealth(50);
    game.Run(5);
    EXPECT_FALSE(foe.IsValidCombatTarget(&follower));
    EXPECT_EQ(foe.m_fHealth, unhurt);
    EXPECT_GT(Player()->m_fHealth, 50);
    follower.SetPositionFar(foe.GetPosition() + xaxis * 1.2f, true);
    game.Run(3);
    EXPECT_GT(DistanceBetween(follower, foe), 3) << "she keeps off the foe";

    WinFight(game);
    const float health = Player()->m_fHealth;
    Player()->SetOrientationFar(-yaxis);
    game.HoldKey(SDL_SCANCODE_W, 2);
    game.Run(6);
    EXPECT_EQ(Player()->m_fHealth, health);
    EXPECT_FALSE(follower.GetStatus(Status::Supporting));
    EXPECT_EQ(follower.GetHealthBase(), 170u);
    EXPECT_LT(DistanceBetween(follower, *Player()), 4) << "she follows again";
}

TEST(Followers, OneStrikesOnAtAFoeWhoIsLockedOnTheHero) {
    EffectBench game;
    CCreature& follower = Recruit(Ysolt);
    EnterArena(game);
    CCreature& foe = game.Creature("foe");
    for (CCreature* fighter : {&foe, &follower, static_cast<CCreature*>(Player())})
        Arena::Toughen(*fighter);
    ASSERT_TRUE(foe.m_TargetingSystem->LockTarget(Player()->GetId()));
    foe.DisableCreatureCombatAIFromScripting(false);
    for (int seconds = 10; seconds <= 40; seconds += 10) {
        const float health = foe.m_fHealth;
        game.Run(10);
        EXPECT_LT(foe.m_fHealth, health) << "after " << seconds << " seconds";
    }
}

// He would otherwise circle her for good, and strike nobody.
TEST(Followers, OneWhoBarsAFoesWayToTheHeroIsAttackedForAWhile) {
    EffectBench game;
    CCreature& follower = Recruit(Ysolt);
    EnterArena(game);
    CCreature& foe = game.Creature("foe");
    for (CCreature* fighter : {&foe, &follower, static_cast<CCreature*>(Player())})
        Arena::Toughen(*fighter);
    follower.DisableCreatureCombatAIFromScripting(true);
    Player()->SetPositionFar({10, 28, 0}, true);
    follower.SetPositionFar({10, 30, 0}, true);
    foe.SetPositionFar({10, 33, 0}, true);
    follower.m_TargetingSystem->Init(&follower);
    foe.DisableCreatureCombatAIFromScripting(false);

    const auto attacks = [&](const CCreature& target) {
        return foe.m_TargetingSystem->GetMainCombatTarget() == target.GetId();
    };
    ASSERT_TRUE(game.RunUntil([&] { return attacks(follower); }, 10));
    EXPECT_TRUE(game.RunUntil([&] { return attacks(*Player()); }, 12));
}

TEST(Followers, AFighterMakesWayForAHeroWhoWantsToReachHisFoe) {
    EffectBench game;
    CCreature& follower = Recruit(Ysolt);
    EnterArena(game);
    CCreature& foe = game.Creature("foe");
    Player()->SetPositionFar({10, 28, 0}, true);
    foe.SetPositionFar({10, 33, 0}, true);
    follower.SetPositionFar({10, 30, 0}, true);
    const float bodies = follower.GetPersonalSpace() + Player()->GetPersonalSpace();
    EXPECT_TRUE(game.RunUntil(
        [&] {
            return FlatDistance(follower.GetPosition(), Player()->GetPosition(), foe.GetPosition()) > bodies;
        },
        5));
}

TEST(Followers, ASupporterInACornerDoesNotPaceUpAndDown) {
    EffectBench game;
    CCreature& follower = Recruit(Ysolt);
    EnterArena(game);
    Player()->SetHenchmanCombatMode(Ysolt, Support);
    game.Creature("foe").SetPositionFar({2.7f, 37.3f, 0}, true);
    follower.SetPositionFar({0.7f, 39.3f, 0}, true);
    game.Run(3);
    const Vector corner = follower.GetPosition();
    float farthest = 0;
    game.RunUntil(
        [&] {
            farthest = std::max(farthest, FlatDistance(follower.GetPosition(), corner));
            return false;
        },
        3);
    EXPECT_LT(farthest, 0.1f);
}

TEST(Followers, TheirStoreTravelsWithTheHero) {
    EffectBench game;
    EXPECT_FALSE(CPlayerCreature::AcquireHenchmanStore());
    game.Object("shop").SetTag("j00h_henchstore");
    ASSERT_TRUE(CPlayerCreature::AcquireHenchmanStore());
    const auto wares = [&] {
        return game.Object(CPlayerCreature::HENCHMAN_STORE_TAG).GetCGameObject_Inventory();
    };
    const int key = RowNamed(RulesTable::Items, "gate_key");
    wares()->AddItem(key, 1, true);

    for (const char* area : {"testcell", "testyard"}) {
        SCOPED_TRACE(area);
        game.ChangeArea(area, "start");
        EXPECT_TRUE(wares()->FindItem(key));
        game.SaveAndLoad();
        EXPECT_TRUE(wares()->FindItem(key) && wares()->FindItem(RowNamed(RulesTable::Items, "ember")));
        EXPECT_FALSE(Objects().GetObjectByTag(CPlayerCreature::HENCHMAN_STORE_TAG, 1));
    }
}

TEST(Followers, TheAilmentsShownAreThoseOfThePresentOne) {
    EffectBench game(WithCombatForm);
    const auto shown = [&] {
        game.Step();
        int count = 0;
        for (CGuiControl* control : Gui().GetPanel(Panel::SelectedHenchman)->m_Controls)
            if (CGuiListBox* list = control ? control->AsListBox() : nullptr)
                count += list->GetCount();
        return count;
    };
    auto poison = Effect("damage_over_time", 1, 30);
    poison->SetCreator(game.Creature("foe").GetId());
    Recruit(Ysolt).ApplyEffect(std::move(poison));
    EXPECT_EQ(shown(), 1);
    Recruit(Brute);
    EXPECT_EQ(shown(), 0);
    Recruit(Ysolt);
    EXPECT_EQ(shown(), 1) << "she comes back with her poison";
    Player()->GetHenchmanObject(Ysolt)->ClearAllEffects();
    EXPECT_EQ(shown(), 0);
}

TEST(Followers, OneThatIsNotSelectedTurnsIntoAnother) {
    EffectBench game(WithCombatForm);
    const Vector place{6, 8, 0};
    Player()->SetHenchmanState(Ysolt, 0, HenchmanState::InParty);
    ASSERT_TRUE(Player()->ActivateHenchman(Ysolt, 0, place, xaxis, false, {}, true, false));
    for (const int state : {HenchmanState::Unknown, HenchmanState::InParty}) {
        Player()->SetHenchmanState(Brute, 0, state);
        Player()->TransformHenchman(Ysolt, Brute);
        game.Step(2);
        const CCreature* present =
            Player()->GetHenchmanObject(state == HenchmanState::InParty ? Brute : Ysolt);
        ASSERT_TRUE(present && present->IsActive());
        EXPECT_LT(magnitude(present->GetPosition() - place), 0.1f);
    }
    EXPECT_FALSE(game.Creature("folw_ysolt").IsActive());
}

} // namespace
