/*
 * Plays short fights in an Arena and checks what comes of them: health lost, statuses, targets,
 * camera and time factors. A test adds creatures near the hero, in all but one case calls
 * BeginFight, then advances the game by steps or seconds, pressing keys or setting creature fields
 * between them. Where the damage rules alone matter, it calls CCombatCD::ApplyAllDamageEffectsWork
 * directly and so needs neither animation nor collision. Player(), Combat() and App() are reached
 * without the Arena object, so a creature's state must be set up after its Arena is built.
 */
#include "engine/animation/AnimRun.h"
#include "engine/animation/WindManager.h"
#include "engine/models/Model.h"
#include "engine/objects/Gob.h"
#include "game/ai/CGameObject_AI.h"
#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/CCombat.h"
#include "game/combat/CFocus.h"
#include "game/combat/Fighters.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/ai/CCombatAIQueue.h"
#include "game/combat/hits/CCombatCD.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/moves/CCombatStyles.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/effects/CGameEffect.h"
#include "game/world/TableRow.h"
#include "tests/game/combat/Arena.h"

#include <gtest/gtest.h>

#include <set>

namespace {

constexpr int FirstBlow = 2; // of any style's moves

// Presses the key, and waits until the hero stands ready again.
void StrikeOnce(Arena& game, SDL_Scancode key = Arena::Strike) {
    // The wait is a fixed 1.6 seconds, not a look at the hero's state. If a strike came to last
    // longer, the next press would fall into it and the health steps expected by the callers would
    // shift.
    game.PressKey(key);
    game.Run(1.6f);
}

// Both scripts add to one variable. With weights of 1 and 100 a single total tells the two events
// apart, as long as the lighter one runs fewer than 100 times.
std::string Counting(int by) {
    return "void main() { SetIntVar(\"LampsLit\", GetIntVar(\"LampsLit\") + " + std::to_string(by) + "); }";
}

// Counts the living foes whose main target is the hero. The dying are left out, so a target they
// still hold doesn't count.
int CountHolders(const std::vector<CCreature*>& foes) {
    return static_cast<int>(std::ranges::count_if(foes, [](const CCreature* foe) {
        return foe->m_TargetingSystem->GetMainCombatTarget() == Player()->GetId() && !foe->IsDeadOrDying();
    }));
}

} // namespace

// The foe has 18 health and a light blow takes 6, so the blows that land leave 12, 6 and 0. The
// two tries before them must cost nothing, or the later numbers would be off.
TEST(Fight, ThreeBlowsKill) {
    Arena game({{"counted.objects", R"(
creature counted from sandbag
    health 18
    on damaged count_hurt
    on death count_death
)"},
                {"count_hurt.script", Counting(1)},
                {"count_death.script", Counting(100)}});
    CCreature& foe = game.AddFoe("counted", Arena::InReach);
    ASSERT_TRUE(game.BeginFight());
    const uint32_t experience = Player()->m_nExperience;

    foe.SetStatus(Status::CombatCollisionOff, true);
    StrikeOnce(game);
    EXPECT_EQ(foe.m_fHealth, 18) << "a blow that can't collide hurts nobody";
    foe.SetStatus(Status::CombatCollisionOff, false);

    const auto renameKeys = [](std::string_view from, const char* to) {
        for (AnimationEventKey& key : FindAnimation(Player()->GetBodyModel(), "m1", nullptr)->m_events)
            if (key.name == from)
                key.name = to;
    };
    renameKeys("HitOn", "nothing");
    StrikeOnce(game);
    EXPECT_EQ(foe.m_fHealth, 18) << "nor does one whose animation lacks the key that arms it";
    renameKeys("nothing", "HitOn");

    for (const float health : {12.f, 6.f}) {
        StrikeOnce(game);
        EXPECT_EQ(foe.m_fHealth, health);
    }
    // The last blow is not made with StrikeOnce: its 1.6 seconds could carry the foe past the
    // Dying status before anyone looked.
    game.PressKey(Arena::Strike);
    ASSERT_TRUE(game.RunUntil([&] { return foe.GetStatus(Status::Dying); }, 1));
    ASSERT_TRUE(game.RunUntil([&] { return foe.GetDead(); }));
    game.Step(2);

    EXPECT_TRUE(foe.GetBodyModel()->GetAnimation("deadbck2", nullptr, nullptr));
    // Two blows that hurt give 1 + 1 and the death gives 100. The killing blow must run the death
    // script alone; if it also counted as damage, the total would be 103.
    EXPECT_EQ(game.RunScript(R"(int main() { return GetIntVar("LampsLit"); })"), 102)
        << "it was damaged twice and died once";
    EXPECT_EQ(Player()->m_nExperience, experience + 25);
}

// Plays the same fight for 60 and for 20 seconds and compares the hits, frame by frame and with
// exact damage. Whatever draws a random number outside the Arena's control would make the two runs
// part ways.
TEST(Fight, AFoeClosesInAndHitsAndDoesTheSameAgainFromTheSameSeed) {
    const auto fight = [](int seconds) {
        // The wind draws random numbers too, at a pace that outlasts a game.
        windPeriodAdjustment = windWaveModulator = 1;
        // The wind's two variables live outside the Arena and keep their values from one game to
        // the next, so they are set before each Arena is built.
        Arena game;
        Arena::Toughen(*Player());
        CCreature& foe = game.AddFoe("brawler", {15, 38, 0});
        std::vector<std::pair<int, float>> hits;
        for (int frame = 0; frame < seconds * Arena::FramesPerSecond; ++frame) {
            // Health is compared across a single step, so two hits in one frame are recorded as
            // one pair with their damage added up.
            const float health = Player()->m_fHealth;
            game.Step();
            if (Player()->m_fHealth < health)
                hits.emplace_back(frame, health - Player()->m_fHealth);
            // BeginFight isn't called here, so the foe gets frames 0 to 5 to enter the fight by
            // himself before being out of it counts as a failure.
            if (frame > 5 && (!foe.SameCombatArea(Player()) || DistanceBetween(foe, *Player()) < 0.6f)) {
                // A fatal ASSERT can't be used in a lambda that returns a value. The failure is
                // noted, and the break ends the run.
                ADD_FAILURE() << "the foe has left the fight, or stands in the hero, in frame " << frame;
                break;
            }
        }
        return hits;
    };

    auto hits = fight(60);
    ASSERT_GE(hits.size(), 8u);
    EXPECT_LT(hits.front().first, 15 * Arena::FramesPerSecond);
    // Cuts the long run down to frames below 20 seconds, the same range that the short run covers,
    // so that the lists can be equal.
    std::erase_if(hits, [](const auto& hit) { return hit.first >= 20 * Arena::FramesPerSecond; });
    EXPECT_EQ(fight(20), hits);
}

TEST(Fight, AFoeHealsAsMuchAtAnyFrameRate) {
    constexpr float Wanted = 20;
    for (const int framesPerSecond : {15, 60}) {
        Arena game;
        CCreature& foe = game.AddFoe("sandbag", Arena::InReach);
        Arena::Toughen(foe);
        ASSERT_TRUE(game.BeginFight());
        // The base of 200 leaves room above the 100 health set next, so a heal of 20 doesn't end
        // at the maximum.
        foe.m_nHealthBaseOverride = 200;
        foe.SetHealth(100, true);
        foe.SetChiBase(100);
        foe.SetChi(100, true);
        game.SetFrameRate(framesPerSecond);
        // This condition also acts: at every check it marks the foe as targeted and queues another
        // heal, until the AI takes one up and the status appears.
        ASSERT_TRUE(game.RunUntil([&] {
            foe.m_pCombatAI->m_bTargeted = true;
            foe.m_pCombatAI->m_pQueue->Push({.m_nType = AIStepType::Heal, .m_fValue = Wanted});
            return foe.GetStatus(Status::HealingWithChi);
        }));
        EXPECT_TRUE(game.RunUntil([&] { return !foe.GetStatus(Status::HealingWithChi); }));
        // The result may lie between 117 and 123, since a healing that goes on by frames can
        // overshoot by part of a frame, and at 15 frames a second that part is larger.
        EXPECT_NEAR(foe.m_fHealth, 100 + Wanted, 3) << framesPerSecond;
        game.SetFrameRate(Arena::FramesPerSecond);
    }
}

TEST(Fight, FoesStrikeAsOftenOnASlowMachine) {
    const auto countBlows = [](int framesPerSecond) {
        constexpr int Seconds = 40;
        Arena game;
        Arena::Toughen(*Player());
        CCreature& foe = game.AddFoe("brawler", Arena::InReach);
        Arena::Toughen(foe);
        // EXPECT rather than ASSERT, because the lambda returns a number and a fatal check could
        // not leave it.
        EXPECT_TRUE(game.BeginFight());
        game.SetFrameRate(framesPerSecond);
        int blows = 0;
        bool striking = false;
        // The key is down for one frame in every two seconds: at 30 frames a second in frames 0,
        // 60, 120 and so on, at 10 in frames 0, 20, 40.
        for (int frame = 0; frame < Seconds * framesPerSecond; ++frame) {
            // A foe who is hit now and then has to turn and to collect himself.
            game.Key(Arena::Strike, frame % (2 * framesPerSecond) == 0);
            game.Step();
            const bool strikes = foe.m_pCombatAnimation->GetCurrentAnimationType() == ElementKind::Move;
            // Counts the change into a move, not the frames spent in it, so a long blow counts
            // once. Two moves with no other animation seen between them also count as one.
            blows += strikes && !striking;
            striking = strikes;
        }
        game.SetFrameRate(Arena::FramesPerSecond);
        return blows;
    };
    const int usual = countBlows(30), slow = countBlows(10);
    EXPECT_GT(usual, 10);
    // The division drops the remainder: with 14 blows as usual, 14 * 4 / 5 is 11, and the slow run
    // needs at least 12.
    EXPECT_GT(slow, usual * 4 / 5);
}

TEST(Fight, ARestIsAsLongAtAnyFrameRate) {
    Arena game;
    CCreature& foe = game.AddFoe("sandbag", Arena::InReach);
    ASSERT_TRUE(game.BeginFight());
    for (const int framesPerSecond : {10, 30, 60, 144}) {
        game.SetFrameRate(framesPerSecond);
        // Despite its name the field counts thirtieths of a second, not drawn frames: one second
        // of steps must take 60 down to about 30, whether that second has 10 steps or 144.
        foe.m_nRecoveryFramesLeft = 60;
        game.Step(framesPerSecond);
        EXPECT_NEAR(foe.m_nRecoveryFramesLeft, 30, 1) << framesPerSecond;
    }
}

TEST(Fight, FourFoesAreTargetedInTurn) {
    Arena game;
    Arena::Toughen(*Player());
    // Counter-clockwise, from just north of the east to just south of it.
    std::vector<CCreature*> foes;
    // The distances are about 2.6, 3.04, 3.16 and 3.08, so the first foe is clearly the nearest.
    // Moving one closer than 2.6 would change the target that the fight starts with.
    for (const Vector& offset : {Vector{2.5f, 0.7f, 0}, {-0.5f, 3, 0}, {-3, -1, 0}, {3, -0.7f, 0}})
        foes.push_back(&game.AddFoe("sandbag", Player()->GetPosition() + offset));
    ASSERT_TRUE(game.BeginFight());
    ASSERT_EQ(Arena::Target(), foes[0]->GetId()) << "the nearest";

    // Starting from foe 0 the targets are 1, 2, 3, 0, 3, 2, which passes the end of the circle in
    // both directions. It ends on foe 2, whom the checks below rely on.
    for (const auto& [direction, next] : {std::pair{TargetCycle::CounterClockwise, 1},
                                          {TargetCycle::CounterClockwise, 2},
                                          {TargetCycle::CounterClockwise, 3},
                                          {TargetCycle::CounterClockwise, 0},
                                          {TargetCycle::Clockwise, 3},
                                          {TargetCycle::Clockwise, 2}}) {
        Combat().SelectNextCombatTarget(direction);
        EXPECT_EQ(Arena::Target(), foes[next]->GetId());
    }
    game.Run(1.5f);
    EXPECT_EQ(CountHolders(foes), 1);
    EXPECT_EQ(MainTargetOf(*foes[2]), Player());

    // A target that stands too far off lets exactly one other have the turn.
    foes[2]->SetPositionFar({2, 24, 0}, true);
    // With a time factor of 0 he can't walk back into reach during the half second.
    foes[2]->m_fTimeFactor = 0;
    game.Run(0.5f);
    // This counts the cookie itself, over all four foes, while CountHolders above goes by whom a
    // foe has as his target.
    EXPECT_EQ(std::ranges::count_if(
                  foes, [](CCreature* foe) { return foe->m_TargetingSystem->m_bHasCombatCookie; }),
              1);
    foes[2]->m_fTimeFactor = 1;

    // The hero must get a new living target within three steps of each death. The camera is
    // checked before the kill, so it has to stay in combat mode down to the last foe.
    for (size_t left = foes.size(); left > 0; --left) {
        CCreature* target = FindCreature(Arena::Target());
        ASSERT_TRUE(target && !target->IsDeadOrDying()) << left << " are left";
        EXPECT_EQ(CurrentCameraType(), CameraType::Combat);
        target->SetHealth(0);
        game.Step(3);
    }
    EXPECT_TRUE(game.RunUntil([] { return CurrentCameraType() == CameraType::Exploration; }));
}

TEST(Fight, DamageGoesByBlocksResistancesAndFriendship) {
    Arena game;
    CCreature& foe = game.AddFoe("sandbag", Arena::InReach);
    CCreature& other = game.AddFoe("sandbag", {14, 36, 0});
    Arena::Toughen(foe);
    ASSERT_TRUE(game.BeginFight());

    const int style = Player()->GetCurrentStyle();
    const int light = BaseAnimationCount() + 1, heavy = BaseAnimationCount() + 4;
    // Measures one application of damage as health before minus health after. The victim is fixed;
    // the attacker and the move vary.
    const auto loss = [&](CCreature& attacker, int move) {
        const float before = foe.m_fHealth;
        CCombatCD::ApplyAllDamageEffectsWork({attacker.GetId(), foe.GetId(), move, style});
        return before - foe.m_fHealth;
    };
    const auto lightDamage = static_cast<float>(StyleAnimation(style, light).m_nHealth);
    EXPECT_EQ(loss(*Player(), light), lightDamage);
    EXPECT_EQ(loss(other, light), 0) << "foes don't hurt each other";

    // The kind of resistance comes from the attacking style's row in the table, but the stat is
    // changed on the victim's style descriptor.
    const auto resistance = StyleStat(static_cast<int>(StyleStat::FirstResistance) +
                                      TableRow(RulesTable::Styles, style).Int("ResistanceID"));
    // A resistance of -50 makes the damage half as much again, and 100 stops it. The values
    // replace each other: if they added up, -50 and 100 would make 50 and let half the damage
    // through.
    foe.GetCurrentStyleDescriptor()->ModStat(resistance, -50, true);
    EXPECT_EQ(loss(*Player(), light), 1.5f * lightDamage);
    foe.GetCurrentStyleDescriptor()->ModStat(resistance, 100, true);
    EXPECT_EQ(loss(*Player(), light), 0);
    foe.GetCurrentStyleDescriptor()->ModStat(resistance, 0, true);

    foe.SetCombatTemplate(7); // It only guards.
    // The light blow must be tried before the heavy one: it does nothing and leaves the guard up,
    // while the heavy one does its full damage and ends the guard.
    ASSERT_TRUE(game.RunUntil([&] { return foe.GetStatus(Status::Blocking); }));
    EXPECT_EQ(loss(*Player(), light), 0);
    EXPECT_TRUE(foe.GetStatus(Status::Blocking));
    EXPECT_EQ(loss(*Player(), heavy), StyleAnimation(style, heavy).m_nHealth);
    EXPECT_FALSE(foe.GetStatus(Status::Blocking));
}

TEST(Fight, FocusSlowsTheFoeUntilItRunsOut) {
    Arena game;
    CCreature& foe = game.AddFoe("brawler", {10, 39, 0});
    Arena::Toughen(*Player());
    ASSERT_TRUE(game.BeginFight());
    Player()->HealFocusToFull();
    // Read after the refill and before focus is switched on, so it is the full time that the two
    // runs below are measured against.
    const float seconds = Player()->GetFocusTimeRemaining();
    ASSERT_GT(seconds, 0);

    game.PressKey(Arena::Focus);
    ASSERT_TRUE(App().IsInFocusMode());
    EXPECT_EQ(foe.m_fTimeFactor, Player()->m_cFocus->m_fFocusTimeFactor);
    const float distance = DistanceBetween(foe, *Player());
    // Stops one second short of the end, and the run of 2 seconds below goes one second past it.
    // With 10 seconds of focus the checks fall at 9 and at 11.
    game.Run(seconds - 1);
    EXPECT_TRUE(App().IsInFocusMode());
    EXPECT_LT(DistanceBetween(foe, *Player()), distance - 1) << "a slowed foe still comes nearer";

    game.Run(2);
    EXPECT_FALSE(App().IsInFocusMode());
    EXPECT_EQ(Player()->GetFocusTimeRemaining(), 0);
    // Allows for rounding, as the factor may have been multiplied and divided on its way back to
    // 1.
    EXPECT_FLOAT_EQ(foe.m_fTimeFactor, 1);
}

TEST(Fight, AFoesFocusSlowsWhoeverComesAndEndsWithHim) {
    Arena game;
    CCreature& foe = game.AddFoe("sandbag", {10, 33, 0});
    ASSERT_TRUE(game.BeginFight());
    foe.m_cFocus->SetPacketsMax(4);
    foe.SetFocus(100);
    foe.HealFocusToFull();
    // The mode belongs to the foe whose id is given, so here the hero is among the slowed. Both
    // the late foe and the follower come in after this call and must still get the hero's factor.
    App().ActivateFocusMode(foe.GetId());
    const CCreature& late = game.AddFoe("sandbag", {14, 33, 0});
    EXPECT_LT(late.m_fTimeFactor, 1);
    EXPECT_EQ(late.m_fTimeFactor, Player()->m_fTimeFactor);
    Player()->SetHenchmanState(0, 0, HenchmanState::InParty);
    Player()->SetCurrentlySelectedHenchman(0, 0, {}, Player()->GetId(), true);
    const CCreature* follower = Player()->GetHenchmanObject(0);
    EXPECT_EQ(follower->m_fTimeFactor, Player()->m_fTimeFactor);

    // No step follows, so the death itself must give everyone his normal time back, within this
    // call.
    foe.SetHealth(0);
    for (const CCreature* creature : {&late, follower, static_cast<const CCreature*>(Player())})
        EXPECT_FLOAT_EQ(creature->m_fTimeFactor, 1);
}

TEST(Fight, AHeavyBlowFinishesTheCombinationThatAnotherBegan) {
    Arena game;
    CCreature& foe = game.AddFoe("sandbag", Arena::InReach);
    Arena::Toughen(foe);
    ASSERT_TRUE(game.BeginFight());
    const TableRow combo(RulesTable::Harmonics, 1);
    const int style = Player()->GetCurrentStyle(), light = BaseAnimationCount() + 1,
              heavy = BaseAnimationCount() + 4;
    // The tables never change in the game, but here the first blow is made a starter.
    const_cast<CAnimMoveStorage&>(StyleAnimation(style, light)).m_nHarmonicStarter = combo.Index();

    // Applies the heavy move without playing it, so the foe's health changes by this one
    // application alone.
    const auto finish = [&] {
        const float before = foe.m_fHealth;
        CCombatCD::ApplyAllDamageEffectsWork({Player()->GetId(), foe.GetId(), heavy, style});
        return before - foe.m_fHealth;
    };
    // The first blow is really struck, and must leave exactly one lasting status on the foe, which
    // marks the combination as begun.
    StrikeOnce(game);
    ASSERT_EQ(foe.m_cDurationStatusList.GetStatuses().size(), 1u);

    // One chi short of the cost, the heavy blow does its own damage. The mark must outlive this
    // try, because the next one finishes the combination with it.
    Player()->SetChi(static_cast<float>(combo.Int("ChiCost") - 1));
    EXPECT_EQ(finish(), StyleAnimation(style, heavy).m_nHealth) << "without the chi it is a usual blow";
    // Cost plus 3 leaves 3 chi after payment, which shows that the full cost is taken and taken
    // once.
    Player()->SetChi(static_cast<float>(combo.Int("ChiCost") + 3));
    // Forgets who struck the foe before, so the credit for the kill at the end has to come from
    // the finishing blow or from what it leaves behind.
    foe.m_oidLastDamager = {};
    // The damage now comes from the effects row that the combination's Parameter points to, not
    // from the heavy move's own value.
    EXPECT_EQ(finish(), TableRow(RulesTable::MultipleEffects, combo.Int("Parameter")).Int("Value1"));
    EXPECT_EQ(Player()->m_fChi, 3);
    EXPECT_TRUE(foe.m_cDurationStatusList.GetStatuses().empty());
    // No further blow is struck. The lasting effect has to take the last point, and the kill still
    // has to be credited to the hero.
    foe.SetHealth(1);
    ASSERT_TRUE(game.RunUntil([&] { return foe.GetDead(); })) << "the flames go on";
    EXPECT_EQ(foe.m_oidLastKiller, Player()->GetId());
}

TEST(Fight, AWoundedMasterHealsHimselfForHisChi) {
    constexpr float Health = 200, Wounded = 60;
    Arena game({BenchSource{"ranked.objects", R"(
creature master from brawler
    rank boss
    style quayside
    health 200
    chi 200
)"}});
    CCreature& master = game.AddFoe("master", {10, 33, 0});
    ASSERT_TRUE(game.BeginFight());
    master.m_fCombatProbabilities = {0, 0, 1, 0, 0, 0};
    master.SetCombatTemplate(0);
    master.SetHealth(Wounded, true);
    // Taken after the fight has begun and the health is set, so the difference below covers the
    // healing alone.
    const float chi = master.m_fChi;
    game.Run(10);
    // With 200 health he must get back to at least 160 but stop short of 200.
    EXPECT_GE(master.m_fHealth, 0.8f * Health);
    EXPECT_LT(master.m_fHealth, Health) << "he has better things to do than to cure a scratch";
    // A point of chi buys a point of health: rising from 60 to 165 should cost about 105 chi, give
    // or take 2.
    EXPECT_NEAR(chi - master.m_fChi, master.m_fHealth - Wounded, 2);
}

TEST(Fight, FoesOfEveryRankUseWhatTheyCan) {
    Arena game({BenchSource{"ranked.objects", R"(
creature dodger from brawler
    rank nimble
creature master from brawler
    rank boss
    tactics warden
    style quayside
    chi 200
)"}});
    Arena::Toughen(*Player());
    CCreature& dodger = game.AddFoe("dodger", Arena::InReach);
    CCreature& master = game.AddFoe("master", {14, 34, 0});
    Arena::Toughen(dodger);
    Arena::Toughen(master);
    ASSERT_TRUE(game.BeginFight());
    // Each foe's weights add up to 1, here 0.35 + 0.5 + 0.15 and below 0.5 + 0.5.
    dodger.m_fCombatProbabilities = {0.35f, 0.5f, 0, 0.15f, 0, 0};
    master.m_fCombatProbabilities = {0.5f, 0, 0, 0, 0.5f, 0};
    for (CCreature* foe : {&dodger, &master})
        foe->SetCombatTemplate(0);

    // Statuses and styles are gathered in every frame, because an evasion is brief and a look at
    // the end would miss it.
    std::set<Status> ofDodger;
    std::set<int> mastersStyles;
    const float health = Player()->m_fHealth;
    for (int frame = 0; frame < 24 * Arena::FramesPerSecond; ++frame) {
        // Only the hero's own target switches styles.
        if (frame == 14 * Arena::FramesPerSecond)
            Player()->m_TargetingSystem->SetMainCombatTarget(master.GetId());
        // The key is down for one frame in eight while the dodger is the target, and is let go
        // once the master is, who has the last 10 of the 24 seconds.
        game.Key(Arena::Strike, frame % 8 == 0 && Arena::Target() == dodger.GetId());
        game.Step();
        for (const CStatus& status : dodger.m_cStatusList.GetStatuses())
            ofDodger.insert(status.m_nId);
        mastersStyles.insert(master.GetCurrentStyle());
        // Checked in each frame, since a foe who dropped out of the fight would make the results
        // below meaningless.
        ASSERT_TRUE(dodger.SameCombatArea(&master)) << frame;
    }
    EXPECT_TRUE(ofDodger.contains(Status::Evading));
    EXPECT_EQ(mastersStyles.size(), 2u);
    EXPECT_LT(Player()->m_fHealth, health - 30) << "one who only hammers a button gets hurt";
}

TEST(Fight, FoesWaitWhileOneOfThemSpeaksToTheHero) {
    // Seconds granted for blows begun before the talk; the health to compare with is read after
    // them.
    constexpr float MovesUnderWay = 2;
    Arena game;
    Arena::Toughen(*Player());
    CCreature& speaker = game.AddFoe("brawler", {10, 31.5f, 0});
    game.AddFoe("brawler", {11, 31, 0});
    ASSERT_TRUE(game.BeginFight());
    ASSERT_TRUE(speaker.m_pAI->StartConversation(Player()->GetId(), "testtalk", 0, true));
    game.Run(MovesUnderWay);
    const float health = Player()->m_fHealth;
    game.Run(15);
    EXPECT_EQ(Player()->m_fHealth, health);

    Player()->m_pAI->StopConversation();
    // Compares with the health read during the talk, so a single hit after its end is enough.
    EXPECT_TRUE(game.RunUntil([&] { return Player()->m_fHealth < health; }, 15));
}

TEST(Fight, ADazzledFoeStrikesNobody) {
    constexpr int Confusion = 8, Dazzled = 1;
    Arena game;
    CCreature& foe = game.AddFoe("brawler", Arena::InReach);
    Arena::Toughen(*Player());
    ASSERT_TRUE(game.BeginFight());
    auto effect = CCampaign::Create2DAEffect(Confusion, Dazzled);
    // Must outlast the 12 seconds played below, and has to be set before the effect is moved into
    // ApplyEffect.
    effect->m_fDuration = 60;
    ASSERT_TRUE(foe.ApplyEffect(std::move(effect)));
    game.Run(2); // for the blow that it had begun
    const float health = Player()->m_fHealth;
    game.Run(10);
    EXPECT_EQ(Player()->m_fHealth, health);
}

TEST(Fight, WhoeverShowsNoHitReactionsIsNotHeldUpByAHit) {
    Arena game;
    CCreature& foe = game.AddFoe("sandbag", Arena::InReach);
    Arena::Toughen(foe);
    foe.SetStatus(Status::NoReactionAnimations, true);
    ASSERT_TRUE(game.BeginFight());
    const float health = foe.m_fHealth;
    StrikeOnce(game);
    // Shows that the blow landed; without this, a miss would also leave the foe without a
    // reaction.
    EXPECT_LT(foe.m_fHealth, health);
    EXPECT_FALSE(foe.GetStatus(Status::ReactingToDamage));
}

TEST(Fight, APauseHoldsABlow) {
    Arena game;
    CCreature& foe = game.AddFoe("sandbag", Arena::InReach);
    ASSERT_TRUE(game.BeginFight());
    // Starts the move directly on the foe, so the moment of the blow depends neither on his AI nor
    // on a key.
    Combat().m_pCombatStyles->ExecuteMoveByLineNumber(FirstBlow, &foe);
    game.Run(0.2f);
    // Reads where the hand is in the model's current pose, so it moves just when the animation
    // does.
    const auto hand = [&] {
        Vector position;
        foe.GetBodyModel()->GetPartPosition("HandR", &position, nullptr);
        return position;
    };
    App().SetCombatPaused(true, true);
    const Vector held = hand();
    game.Run(1);
    // The game is still run for a second while paused, and the hand may not drift by more than a
    // hundredth. The check after the pause proves that it was held and not simply at rest.
    EXPECT_LT(magnitude(hand() - held), 0.01f);
    App().SetCombatPaused(false);
    game.Run(0.3f);
    EXPECT_GT(magnitude(hand() - held), 0.1f);
}
