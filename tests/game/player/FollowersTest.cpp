/*
 * Checks how followers join the hero, walk after him, fight or support, change into a combat form,
 * and survive area changes and loads. Tests call Recruit to get a follower, and those about fights
 * go on with EnterArena and end with WinFight. The hero holds the state that links these steps:
 * the selected slot, each slot's party state and its combat mode. Small tables handed to the bench
 * replace the followers' data where a test needs a combat form or a certain support effect. After
 * a load or an area change, objects are looked up again by slot or tag.
 */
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

// These are slots of the hero's followers, and they match the first column of the followers'
// tables below.
constexpr int Ysolt = 0, Brute = 1;
constexpr int Left = 2; // a row of the followers' states
// These are the values that SetHenchmanCombatMode takes.
constexpr int Attack = 0, Support = 1;

// The party state has to be set before the selection, because selecting a follower who isn't known
// yet leaves nobody selected. A missing follower is thrown as an exception, since a reference
// can't be empty and the test couldn't go on.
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
    // With a minimum of 1 the foe can't be killed by blows, so the fight lasts until WinFight
    // lowers the limit.
    game.Creature("foe").m_nMinimumHealth = 1;
    Player()->SetPositionFar({10, 25.5f, 0}, true);
    // Someone must have been recruited before this, as the selected follower is used without a
    // check.
    Player()->GetHenchmanObject(Player()->m_nSelectedHenchman)->SetPositionFar({8, 28, 0}, true);
    // The hero walks into the fight with the key for forward, so the game itself starts the combat
    // and whatever belongs to it, such as the change to a combat form.
    game.HoldKey(SDL_SCANCODE_W, 0.6f);
    // A failed ASSERT returns from this helper only, and the calling test goes on after it.
    ASSERT_TRUE(game.RunUntil([] { return App().m_eInputClass == InputClass::Combat; }));
    game.Run(1);
}

// The minimum health goes down to 0 first, or it would keep the foe alive. The fight counts as won
// when the input class is back to exploration, and the extra second gives followers time to be
// revived or changed back.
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

    // The corners form a closed walk of about 45 m.
    const Vector corners[] = {{10, 10, 0}, {7, 15, 0}, {11, 18, 0}, {17, 17.5f, 0},
                              {16, 9, 0},  {15, 4, 0}, {8, 3, 0}};
    size_t next = 0;
    float longestStep = 0, farthest = 0;
    for (int frame = 0; frame < 60 * game.FramesPerSecond; ++frame) {
        // The remainder sends him from the last corner back to the first, while next itself keeps
        // growing and so counts the corners he has reached.
        const Vector way = corners[next % std::size(corners)] - Player()->GetPosition();
        if (magnitude(way) < 0.3f)
            ++next;
        // He moves at 2 m a second, so in a minute he covers about 120 m, or more than two and a
        // half rounds. That is why next must pass 14, which is two rounds of seven corners.
        Player()->SetPosition(Player()->GetPosition() + normalize(way) * (2 * game.FrameSeconds));
        follower.GetBodyModel()->EnableInViewVolume();
        const Vector before = follower.GetPosition();
        game.Step();
        // The greatest move within one frame tells walking from jumping: a jump to catch up would
        // be far longer than 0.4 m.
        longestStep = std::max(longestStep, magnitude(follower.GetPosition() - before));
        farthest = std::max(farthest, DistanceBetween(follower, *Player()));
    }
    EXPECT_GT(next, 2 * std::size(corners));
    EXPECT_LT(longestStep, 0.4f) << "she never jumps while she is seen";
    EXPECT_LT(farthest, 12);
    // The hero stands still now, so she has time to close up to him.
    game.Run(8);
    EXPECT_LT(DistanceBetween(follower, *Player()), 5);
}

TEST(Followers, OneStepsAsideWhoStandsWhereTheHeroIs) {
    EffectBench game;
    CCreature& follower = Recruit(Ysolt);
    Player()->SetPositionFar({10, 12, 0}, true);
    Player()->SetOrientationFar(yaxis);
    // She starts only 0.1 m behind him, nearly on the same spot, and must end up between 0.9 and 2
    // m away.
    follower.SetPositionFar({10, 11.9f, 0}, true);
    for (int frame = 0; frame < 2 * game.FramesPerSecond; ++frame) {
        follower.GetBodyModel()->EnableInViewVolume();
        game.Step();
    }
    EXPECT_GT(DistanceBetween(follower, *Player()), 0.9f);
    EXPECT_LT(DistanceBetween(follower, *Player()), 2);
}

TEST(Followers, OneGoesWhereAScriptSendsHerWhileTheHeroStands) {
    EffectBench game;
    CCreature& follower = Recruit(Ysolt);
    game.Run(1);
    Player()->SetPositionFar({10, 12, 0}, true);
    Player()->SetOrientationFar(yaxis);
    // The goals lie about 2.5, 10.6 and 2 m from the hero, so a scripted walk must win over
    // following both where she would be near enough to him and where she would be too far.
    for (const auto& [where, goal] : {std::pair{"near him", Vector{7.5f, 11.5f, 0}},
                                      {"far away", {3, 4, 0}},
                                      {"close behind him", {10.5f, 10, 0}}}) {
        SCOPED_TRACE(where);
        // Each round begins from the same place with no orders left over from the round before.
        follower.m_pAI->ClearAllActions();
        follower.SetPositionFar({7, 15, 0}, true);
        follower.AddMoveToPointAction(NewActionGroup, goal, {}, MoveMode::Walk);
        EXPECT_TRUE(game.RunUntil([&] {
            // The mark is renewed within the condition, so it is set again whenever the bench asks
            // whether she has arrived.
            follower.GetBodyModel()->EnableInViewVolume();
            return FlatDistance(follower.GetPosition(), goal) < 0.1f;
        }));
    }
}

TEST(Followers, OneWhoMayNotFightStillFollows) {
    EffectBench game;
    CCreature& follower = Recruit(Ysolt);
    // Being kept out of fights must not switch off following as well.
    follower.DisableCreatureCombatAIFromScripting(true);
    const Vector start{5, 3, 0};
    Player()->SetPositionFar(start, true);
    Player()->SetOrientationFar(yaxis);
    // She begins 2.5 m ahead of him, in the direction he is about to walk, and he then turns a
    // corner.
    follower.SetPositionFar(start + yaxis * 2.5f, true);
    game.Run(1);
    game.HoldKey(SDL_SCANCODE_W, 2);
    Player()->SetOrientationFar(xaxis);
    game.HoldKey(SDL_SCANCODE_W, 2);
    game.Run(4);
    EXPECT_LT(DistanceBetween(follower, *Player()), 6);
}

TEST(Followers, OneIsNamedOnlyWhenTheHeroTurnsToHerAndNobodyElseIsNear) {
    EffectBench game;
    CCreature& follower = Recruit(Ysolt);
    // Puts the hero down, sets the follower at an offset from him and returns what is selected
    // after four frames.
    const auto nameAt = [&](const Vector& hero, const Vector& facing, const Vector& beside) {
        Player()->SetPositionFar(hero, true);
        Player()->SetOrientationFar(facing);
        follower.SetPositionFar(hero + beside, true);
        game.Step(4);
        return Player()->GetSelectedObjectId();
    };
    const CObjectId chest = game.Object("chest").GetId();
    EXPECT_EQ(nameAt({5.8f, 12, 0}, xaxis, xaxis * 4), chest);
    EXPECT_EQ(nameAt({5.8f, 12, 0}, xaxis, xaxis), chest) << "she is nearer now";
    // Nobody else is near here. She stands at his side while he looks along +y, so nothing is
    // selected, and only the turn towards +x in the next line selects her.
    EXPECT_FALSE(nameAt({14, 4, 0}, yaxis, xaxis).IsValid());
    EXPECT_EQ(nameAt({14, 4, 0}, xaxis, xaxis), follower.GetId());
}

TEST(Followers, OneDoesNotKeepTheHeroFromWhoeverIsNearestBesidesHer) {
    EffectBench game;
    CCreature& follower = Recruit(Ysolt);
    const CObjectId chest = game.Object("chest").GetId(), talker = game.Object("talker").GetId();
    const Vector hero{5.8f, 12, 0};
    Player()->SetPositionFar(hero, true);
    Player()->SetOrientationFar(yaxis);
    // She moves from 1 m to 5.5 m and back, which shows that neither coming near nor going away
    // takes the selection from the chest.
    for (const float distance : {1.0f, 5.5f, 1.0f}) {
        follower.SetPositionFar(hero + xaxis * distance, true);
        game.Step(4);
        EXPECT_EQ(Player()->GetSelectedObjectId(), chest) << "she is " << distance << " m away";
    }
    // The key for the next one still reaches her: she comes after the talker and before the
    // selection returns to the chest.
    for (const CObjectId next : {talker, follower.GetId(), chest}) {
        game.PressKey(SDL_SCANCODE_TAB);
        game.Run(0.3f);
        EXPECT_EQ(Player()->GetSelectedObjectId(), next);
    }
}

TEST(Followers, OneTravelsLevelsAndCanBeSentAway) {
    EffectBench game;
    // The portrait is a different one until she has been recruited.
    EXPECT_EQ(Player()->GetHenchmanPortrait(Ysolt, 0), "po_ysoltd");
    Player()->SetCurrentlySelectedHenchman(Ysolt, 0, {}, {}, true);
    EXPECT_EQ(Player()->m_nSelectedHenchman, CPlayerCreature::NoHenchman) << "she isn't known yet";
    Recruit(Ysolt);
    EXPECT_EQ(Player()->GetHenchmanPortrait(Ysolt, 0), "po_ysolt");
    // This brings the hero to level 3, and her base health follows from 140 to 170.
    Player()->SetCurrentExperience(450);

    for (const auto& [area, waypoint] : {std::pair{"testcell", "start"}, {"testyard", "start"}}) {
        game.ChangeArea(area, waypoint);
        game.SaveAndLoad();
        // She is looked up again after the area change and the load, as a pointer from before may
        // not outlive them.
        const CCreature* follower = Player()->GetHenchmanObject(Ysolt);
        ASSERT_TRUE(follower && follower->IsActive());
        EXPECT_LT(DistanceBetween(*follower, *Player()), 5);
        const Vector hero = Player()->GetPosition();
        // A dot product below 0.7 means that, seen from the hero, she and the camera are more than
        // about 45 degrees apart.
        EXPECT_LT(dot(FlatDirection(follower->GetPosition() - hero),
                      FlatDirection(MainCamera()->GetPosition() - hero)),
                  0.7f)
            << "she stands in the camera's way";
        EXPECT_EQ(follower->GetHealthBase(), 170u);
        // Index 1 asks for a second object with her tag, which would be there if travelling or
        // loading had made a copy.
        EXPECT_FALSE(Objects().GetObjectByTag(follower->GetTag(), 1)) << "there is only one of her";
    }

    CCreature& follower = *Player()->GetHenchmanObject(Ysolt);
    // Deselecting sends her away only while she isn't locked. The locked round comes first, since
    // she has to be present for both.
    for (const bool locked : {true, false}) {
        Player()->LockCurrentHenchman(locked);
        Player()->SetCurrentlySelectedHenchman(CPlayerCreature::NoHenchman, 0, {}, {}, true);
        EXPECT_EQ(follower.IsActive(), locked);
    }

    Recruit(Ysolt);
    Player()->DeactivateHenchman(Ysolt);
    EXPECT_TRUE(Recruit(Ysolt).IsActive()) << "she comes when she is called again";
    // The lock holds against deselecting, but not against a state that takes her out of the party.
    Player()->LockCurrentHenchman(true);
    Player()->SetHenchmanState(Ysolt, 0, Left);
    EXPECT_EQ(Player()->m_nSelectedHenchman, CPlayerCreature::NoHenchman);
}

TEST(Followers, OneFadesInWhereItAppears) {
    EffectBench game;
    CCreature& follower = Recruit(Ysolt);
    ShowArrival(follower);
    // Five frames in she must still be partly transparent, and a second later fully opaque.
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
    // In support she gives health to the hero, who goes from 50 to 60 in this time, and the foe
    // must stay unhurt.
    Player()->SetHealth(50);
    game.Run(5);
    EXPECT_TRUE(follower.GetStatus(Status::Supporting));
    EXPECT_EQ(Player()->m_fHealth, 60);
    EXPECT_EQ(foe.m_fHealth, foe.GetHealthBase());

    // The mode can be changed during the fight. Once she attacks, the hero's health stays at 60,
    // so the support has stopped.
    Player()->SetHenchmanCombatMode(Ysolt, Attack);
    EXPECT_TRUE(game.RunUntil([&] { return foe.m_fHealth < static_cast<float>(foe.GetHealthBase()); }, 30));
    EXPECT_EQ(Player()->m_fHealth, 60);

    // The bonus names her as its creator before it is handed over, because that ties it to her: it
    // ends as soon as her health is 0. A factor of 1.25 is the bonus at work, and -1 stands for
    // none.
    Player()->ApplyEffect([&] {
        auto bonus = Effect("school_bonus", 1);
        bonus->SetCreator(follower.GetId());
        return bonus;
    }());
    EXPECT_EQ(Player()->m_fStyleTypeDamageFactor, 1.25f);
    follower.SetHealth(0);
    EXPECT_EQ(Player()->m_fStyleTypeDamageFactor, -1);
    // Her death isn't complete at once, so the test waits for it before the win that has to revive
    // her with full health.
    ASSERT_TRUE(game.RunUntil([&] { return follower.GetDead(); }));
    WinFight(game);
    EXPECT_FALSE(follower.IsDeadOrDying());
    EXPECT_EQ(follower.m_fHealth, follower.GetHealthBase());
}

TEST(Followers, ASchoolBonusHoldsOnceAfterALoadAndEndsWithTheFight) {
    // The table gives her school_bonus as her support effect, so the bonus comes from her mode and
    // not from the test.
    EffectBench game(std::vector<BenchSource>{
        {"ysolt.table",
         "columns HEALTH SupportEffect:effects SupportEffectParam\ngaps 80 school_bonus 1\nrows 11\n"}});
    Recruit(Ysolt);
    Player()->SetHenchmanCombatMode(Ysolt, Support);
    EnterArena(game);
    ASSERT_EQ(Player()->m_fStyleTypeDamageFactor, 1.25f);
    game.SaveAndLoad();
    // The foe is told again to stand still, as EnterArena did this before the load.
    game.Creature("foe").DisableCreatureCombatAIFromScripting(true);
    game.Run(2);
    EXPECT_EQ(Player()->m_fStyleTypeDamageFactor, 1.25f);
    // One effect, and not two, shows that the saved bonus and the one she gives after the load
    // don't add up.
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
    // Going into the fight changes the selection from Ysolt to Brute, because her row names slot 1
    // as its combat form.
    EnterArena(game);
    ASSERT_EQ(Player()->m_nSelectedHenchman, Brute);
    CCreature& brute = *Player()->GetHenchmanObject(Brute);
    EXPECT_TRUE(brute.IsActive() && brute.IsInCombatMode());
    // The 200 comes from his table and not from the 60 in his object description.
    EXPECT_EQ(brute.m_fHealth, 200);
    EXPECT_FALSE(ysolt.IsActive());

    game.Run(2);
    brute.SetHealth(0, true);
    game.Run(4);
    EXPECT_TRUE(brute.GetDead()) << "whoever falls lies until the fight is won";
    WinFight(game);
    ASSERT_EQ(Player()->m_nSelectedHenchman, Ysolt);
    EXPECT_TRUE(ysolt.IsActive());
    EXPECT_FALSE(ysolt.IsInCombatMode());
    EXPECT_FALSE(brute.IsActive());
    EXPECT_LT(DistanceBetween(ysolt, *Player()), 10);
    // The time of the fight is booked to Ysolt's slot, although Brute did the fighting. The range
    // accepts 2 to 10.
    EXPECT_NEAR(Player()->m_aHenchmen[Ysolt].m_fCombatTime, 6, 4);
}

TEST(Followers, OneWhoLeavesOrIsReplacedInAFightTakesHerCombatFormAlong) {
    constexpr int Other = 2;
    EffectBench game({
        {"followers.table",
         "columns Henchman BaseResRef CombatMode CombatSubType0\n0 - Ysolt folw_ysolt 0 1\n"
         "1 - Brute folw_brute 0 -1\n2 - Other folw_other 0 -1\n"},
        {"brute.objects", "creature folw_brute0\n    appearance wader\n    health 60\n    style wader\n"
                          "creature folw_other0 from folw_brute0\n"},
    });
    // Both rounds start from this save, so the first one's changes to the party don't reach the
    // second.
    ASSERT_EQ(game.Save("before"), SaveResult::Ok);
    for (const int successor : {int{CPlayerCreature::NoHenchman}, Other}) {
        SCOPED_TRACE(successor);
        ASSERT_TRUE(game.Load("before"));
        for (const int slot : {Brute, Other})
            Player()->SetHenchmanState(slot, 0, HenchmanState::InParty);
        Recruit(Ysolt);
        EnterArena(game);
        ASSERT_EQ(Player()->m_nSelectedHenchman, Brute);
        // Either another follower is recruited in the middle of the fight, or Ysolt leaves the
        // party while Brute is fighting for her. In both cases neither of the two may come back
        // after the win.
        if (successor == Other)
            Recruit(Other);
        else
            Player()->SetHenchmanState(Ysolt, 0, Left);
        game.Run(1);
        WinFight(game);
        EXPECT_EQ(Player()->m_nSelectedHenchman, successor);
        EXPECT_FALSE(game.Creature("folw_brute").IsActive() || game.Creature("folw_ysolt").IsActive());
    }
}

TEST(Followers, OneComesBackFromItsCombatFormAlsoAfterALoad) {
    EffectBench game(WithCombatForm);
    Player()->SetHenchmanState(Brute, 0, HenchmanState::InParty);
    Recruit(Ysolt);
    EnterArena(game);
    game.SaveAndLoad();
    // The fight goes on only some time after the load, so the test waits for combat before it
    // looks at the selection.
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
    // Experience gained during a fight doesn't change her yet: her base health stays at 140 until
    // the fight is over.
    Player()->SetCurrentExperience(450);
    EXPECT_EQ(follower.GetHealthBase(), 140u);

    Player()->SetHenchmanCombatMode(Ysolt, Support);
    // A second passes before the foe's health is put back, so that a blow already under way
    // doesn't spoil the comparison below.
    game.Run(1);
    foe.SetHealth(unhurt);
    foe.DisableCreatureCombatAIFromScripting(true);
    Player()->SetHealth(50);
    game.Run(5);
    // While she only supports, the foe may not choose her as a target.
    EXPECT_FALSE(foe.IsValidCombatTarget(&follower));
    EXPECT_EQ(foe.m_fHealth, unhurt);
    EXPECT_GT(Player()->m_fHealth, 50);

    WinFight(game);
    const float health = Player()->m_fHealth;
    // He turns round and walks away from the place of the fight, and his health must not rise any
    // more, since the support ends with it.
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
    // The cast gives all three entries the same pointer type, which a braced list in a loop needs.
    for (CCreature* fighter : {&foe, &follower, static_cast<CCreature*>(Player())})
        Arena::Toughen(*fighter);
    ASSERT_TRUE(foe.m_TargetingSystem->LockTarget(Player()->GetId()));
    // EnterArena made the foe stand still, and here he has to fight back at the hero he is locked
    // on.
    foe.DisableCreatureCombatAIFromScripting(false);
    // The foe must lose health in each of four stretches of ten seconds, so a follower who strikes
    // at first and then stops fails the test.
    for (int seconds = 10; seconds <= 40; seconds += 10) {
        const float health = foe.m_fHealth;
        game.Run(10);
        EXPECT_LT(foe.m_fHealth, health) << "after " << seconds << " seconds";
    }
}

TEST(Followers, OneWhoWaitsIsStillThereAfterALoadAndGoesByAnyName) {
    // The name is written Folw_Brute here but folw_brute0 in the object description, so finding
    // him must not depend on upper and lower case.
    EffectBench game({
        {"followers.table", "columns Henchman BaseResRef CombatMode CombatSubType0\n"
                            "0 - Ysolt folw_ysolt 0 -1\n1 - Brute Folw_Brute 0 -1\n"},
        WithCombatForm[1],
        WithCombatForm[2],
    });
    const Vector place{6, 8, 0};
    Recruit(Ysolt);
    Player()->SetHenchmanState(Brute, 0, HenchmanState::InParty);
    // Brute is put at a place of his own while Ysolt stays the selected one, so two followers are
    // present at once.
    ASSERT_TRUE(Player()->ActivateHenchman(Brute, 0, place, xaxis, false, {}, true, false));
    EXPECT_EQ(Player()->GetHenchmanObject(Brute)->m_fHealth, 200) << "he has his own table";
    game.SaveAndLoad();
    const CCreature* brute = Player()->GetHenchmanObject(Brute);
    ASSERT_TRUE(brute && brute->IsActive());
    EXPECT_TRUE(brute->GetIsHenchman());
    EXPECT_LT(magnitude(brute->GetPosition() - place), 0.1f);
    EXPECT_FALSE(Objects().GetObjectByTag("folw_ysolt", 1)) << "there is only one of her";
}

TEST(Followers, OneWhoIsGoingAsTheHeroLeavesDoesNotStayBehind) {
    constexpr int Going = 37;
    EffectBench game;
    // She gets an animation for going away, so that she may still be busy with it when the hero
    // leaves.
    Recruit(Ysolt).m_nDeactivateAnimation = AnimationIdOf(Going);
    game.ChangeArea("testcell", "start");
    Player()->SetCurrentlySelectedHenchman(CPlayerCreature::NoHenchman, 0, {}, {}, true);
    // No time passes between sending her away and this change of area, and she must not be found
    // in the yard afterwards.
    game.ChangeArea("testyard", "start");
    EXPECT_FALSE(Objects().GetObjectByTag("folw_ysolt"));
}

TEST(Followers, TheirStoreTravelsWithTheHero) {
    EffectBench game;
    // There is nothing to acquire until an object carries the store's tag, which the bench's shop
    // is given next.
    EXPECT_FALSE(CPlayerCreature::AcquireHenchmanStore());
    game.Object("shop").SetTag("j00h_henchstore");
    ASSERT_TRUE(CPlayerCreature::AcquireHenchmanStore());
    // The store is looked up by its tag at each call, so the check holds for the object that
    // exists after a change of area or a load.
    const auto wares = [&] {
        return game.Object(CPlayerCreature::HenchmanStoreTag).GetCGameObject_Inventory();
    };
    const int key = RowNamed(RulesTable::Items, "gate_key");
    wares()->AddItem(key, 1, true);

    for (const char* area : {"testcell", "testyard"}) {
        SCOPED_TRACE(area);
        game.ChangeArea(area, "start");
        EXPECT_TRUE(wares()->FindItem(key));
        game.SaveAndLoad();
        // The added key and the shop's own ember must both be there, so the stock is neither lost
        // nor replaced.
        EXPECT_TRUE(wares()->FindItem(key) && wares()->FindItem(RowNamed(RulesTable::Items, "ember")));
        EXPECT_FALSE(Objects().GetObjectByTag(CPlayerCreature::HenchmanStoreTag, 1));
    }
}

TEST(Followers, TheAilmentsShownAreThoseOfThePresentOne) {
    EffectBench game(WithCombatForm);
    // A frame is stepped first so that the panel can catch up. Then the rows of its list boxes are
    // added up, passing over empty entries and other controls.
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
    // The poison belongs to Ysolt, so it disappears from the panel while Brute is selected and
    // shows again with her.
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
    // As long as Brute isn't in the party the change does nothing and Ysolt stays. Once he is, he
    // takes her place on the same spot.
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
