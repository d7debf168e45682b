// The sample's styles and foes keep what their descriptions promise. The hero is played by keys.

#include "game/combat/Fighters.h"
#include "engine/objects/Gob.h"
#include "engine/scene/CZypCamera.h"
#include "game/combat/CCombat.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/hits/CCombatCD.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/moves/CCombatStyles.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/creatures/CreatureCrust.h"
#include "game/effects/CGameEffect.h"
#include "game/effects/EffectRow.h"
#include "game/effects/handlers/EffectHandlers.h"
#include "tests/game/combat/Arena.h"
#include "tests/support/Diagnostics.h"

#include <gtest/gtest.h>

#include <optional>
#include <set>
#include <span>

namespace {

// The values double as indices into KeyOfStyle and as the style numbers that the hero is given, so
// their order matters.
enum Style { Quayside, LampPole, Cinder, Snuffer, Bell };
// Four keys serve five styles. Snuffer and Bell share the last one, and SwitchTo decides which of
// them it means.
constexpr SDL_Scancode KeyOfStyle[] = {SDL_SCANCODE_1, SDL_SCANCODE_2, SDL_SCANCODE_3, SDL_SCANCODE_4,
                                       SDL_SCANCODE_4};
const Vector Middle{10, 30, 0};
// Of one clapper and then the other, on one of the Drowned, who dread bronze.
constexpr float HarmOfBothClappers = (18 + 23) * 2.3f;

using Names = std::set<std::string>;

// Every test gets an arena of its own and fails if a warning was recorded while it ran. The
// helpers act on the hero through keys and positions and read the outcome from health, status and
// animation.
class Fighters : public testing::Test {
protected:
    void TearDown() override { EXPECT_EQ(warnings.texts, std::vector<std::string>{}); }

    static CPlayerCreature& Hero() { return *Player(); }

    // For the first foe of a test, as it also begins the fight. Those who come later are added
    // through the arena.
    CCreature& Meet(const char* foeTemplate, float distance) {
        CCreature& foe = game.AddFoe(foeTemplate, Middle + yaxis * distance);
        EXPECT_TRUE(game.BeginFight());
        return foe;
    }

    // The way leads from the hero to the foe and must have length one, so that the distance is in
    // metres. From {3, 33, 0} along -xaxis at 1.3 the foe stands at x 1.7 and looks back at her.
    void FaceOff(CCreature& foe, float distance, const Vector& hero = Middle, const Vector& way = yaxis) {
        Hero().SetPositionFar(hero, true);
        Hero().SetOrientationFar(way);
        foe.SetPositionFar(hero + way * distance, true);
        foe.SetOrientationFar(-way);
        game.Step(2);
    }

    // The hero must already know the style. A failed ASSERT leaves only this helper, so the test
    // goes on and fails there as well.
    void SwitchTo(Style style) {
        // The fourth slot is filled anew on each call: for Bell it holds 4, for any other style
        // Snuffer, and key 4 then selects whichever is there.
        Hero().m_cStyleMapping.m_nStyles = {Quayside, LampPole, Cinder, style == Bell ? Bell : Snuffer};
        game.PressKey(KeyOfStyle[style]);
        // The current style alone isn't enough: both statuses must have ended too, or the next key
        // would come in the middle of the change.
        ASSERT_TRUE(game.RunUntil([&] {
            return Hero().GetCurrentStyle() == style && !Hero().GetStatus(Status::SwitchingStyle) &&
                   !Hero().GetStatus(Status::Transforming);
        }));
        game.Run(0.3f);
    }

    // A block that began less than half a second ago outlasts any blow. Often it follows a blow at which the hero
    // still flinches.
    void AwaitBlockAtLedge(CCreature& foe) {
        constexpr int HalfASecond = 15;
        // It starts at the limit, so that a block already under way doesn't pass for a fresh one:
        // the count goes on to 16, 17 and so forth. Only a frame without a block resets it to 0,
        // and the next block then counts from 1.
        int frames = HalfASecond;
        ASSERT_TRUE(game.RunUntil(
            [&] {
                frames = foe.GetStatus(Status::Blocking) ? frames + 1 : 0;
                // The hero must be idle as well, since the caller presses a key for her right
                // afterwards.
                return frames > 0 && frames < HalfASecond && !Hero().m_pCombatAnimation->IsAnimationPlaying();
            },
            90));
        // The foe ends up at x 1.7 with his back to the edge at x 0, so a blow that throws him
        // sends him over it.
        FaceOff(foe, 1.3f, {3, 33, 0}, -xaxis);
    }

    // The health that the creature loses in that time.
    float Loss(CCreature& creature, float seconds) {
        const float health = creature.m_fHealth;
        game.Run(seconds);
        return health - creature.m_fHealth;
    }

    // Presses the key so many times, at the pace of a combo, and gives the health that the foe has lost.
    float Strike(CCreature& foe, SDL_Scancode key, int times = 1, float wait = 2) {
        // Whatever hurts the foe before the wait is over counts, fire included. Three presses with
        // the default wait cover 3 * 0.35 + 2 = 3.05 seconds.
        const float health = foe.m_fHealth;
        for (int press = 0; press < times; ++press) {
            game.PressKey(key);
            game.Run(0.35f);
        }
        game.Run(wait);
        return health - foe.m_fHealth;
    }

    // The hero stands still until each awaited move of the foe has hurt her; gives those that didn't.
    // Whenever the two have drifted far from that distance, and neither moves, they are put back.
    Names Endure(CCreature& foe, float distance, Names awaited) {
        std::string last;
        // Whether the time ran out isn't looked at here, because the names left over tell the
        // caller which moves never hurt her.
        game.RunUntil(
            [&, health = Hero().m_fHealth]() mutable {
                const CAnimMoveStorage& move =
                    StyleAnimation(foe.GetCurrentStyle(), foe.GetCurrentAnimation());
                // The last attack is remembered because its harm may arrive when the foe already
                // plays something else, as with a thing that flies.
                if (move.IsAttack())
                    last = move.m_sAnimName.CStr();
                // A pulse of poison takes less than any blow.
                constexpr float Pulse = 3;
                // The exchange stores the present health and gives that of the check before. A
                // drop from 100 to 95 strikes the last attack off the list, while one from 100 to
                // 98 passes for poison.
                if (std::exchange(health, Hero().m_fHealth) - Hero().m_fHealth > Pulse)
                    awaited.erase(last);
                // Moving them during an attack or a flinch could spoil the very hit that is
                // awaited, so both must be at rest.
                if (!move.IsAttack() && !foe.m_pCombatAI->m_bMoving &&
                    !Hero().m_pCombatAnimation->IsAnimationPlaying() &&
                    std::abs(DistanceBetween(foe, Hero()) - distance) > 1) {
                    Hero().SetPositionFar(Middle, true);
                    foe.SetPositionFar(Middle + yaxis * distance, true);
                }
                return awaited.empty();
            },
            90);
        return awaited;
    }

    Arena game;
    RecordedWarnings warnings;
};

} // namespace

// One fight goes through all the styles, so chi, fire, smoke and positions carry over from one
// step to the next. The order of the steps is part of the test.
TEST_F(Fighters, EachStyleDoesWhatItPromises) {
    for (const Style style : {LampPole, Cinder, Snuffer, Bell})
        Hero().AddStyle(style);
    CCreature& foe = Meet("sandbag", 7);
    Arena::Toughen(foe);
    const auto fullChi = static_cast<float>(Hero().GetChiBase());

    SwitchTo(Cinder);
    EXPECT_GE(Strike(foe, Arena::Strike, 3), 25) << "three throws reach seven metres";
    // Three throws cost 34 together. The comparison is exact, so no chi may come back during the 3
    // seconds of the strike.
    EXPECT_EQ(Hero().m_fChi, fullChi - 34);
    // The shorter wait leaves the foe burning when Loss begins to measure. By the end of those 4
    // seconds the fire must be out, as the strike without chi has to give exactly 0.
    Strike(foe, Arena::HeavyStrike, 1, 1.5f);
    EXPECT_GT(Loss(foe, 4), 0) << "the blaze goes on burning";
    Hero().SetChi(0);
    EXPECT_EQ(Strike(foe, Arena::Strike), 0) << "there is no flame without chi";
    FaceOff(foe, 1.2f);
    EXPECT_GT(Strike(foe, Arena::Strike), 0) << "but there is a fist";
    FaceOff(foe, 3.2f);
    EXPECT_EQ(Strike(foe, Arena::Strike), 0) << "which hurts nobody whom it doesn't touch";

    Hero().SetChi(fullChi);
    SwitchTo(Snuffer);
    for (const SDL_Scancode key : {Arena::HeavyStrike, Arena::Strike}) {
        // Without this wait the second blow could pass on the slowness that the first one left
        // behind.
        ASSERT_TRUE(game.RunUntil([&] { return foe.m_fTimeFactor > 0.99f; }));
        FaceOff(foe, 2.2f);
        // The smoke itself does no harm. One second of waiting is short enough that the foe is
        // still slowed when his time factor is read.
        EXPECT_EQ(Strike(foe, key, 1, 1), 0);
        EXPECT_LT(foe.m_fTimeFactor, 0.5f);
    }

    SwitchTo(LampPole);
    // Here nobody waits for the smoke to clear: the pole has to hit while it still clings to the
    // foe. The 8 seconds let the fire burn down, so that the second blow is measured without it.
    const float lit = Strike(foe, Arena::HeavyStrike, 1, 8);
    FaceOff(foe, 2.2f);
    EXPECT_GT(lit, 1.5f * Strike(foe, Arena::HeavyStrike, 1, 4)) << "the pole sets the smoke alight";

    Hero().SetChi(fullChi);
    FaceOff(foe, 1.5f);
    SwitchTo(Bell);
    // Two presses bring both clappers: (18 + 23) * 2.3 = 94.3.
    EXPECT_NEAR(Strike(foe, Arena::Strike, 2, 3), HarmOfBothClappers, 0.1f);
    // This one stands at the hero's back and is never struck before, so any loss from his full
    // health comes from the toll.
    CCreature& behind = game.AddFoe("sandbag", Middle - yaxis * 3);
    FaceOff(foe, 3);
    EXPECT_GT(Strike(foe, Arena::HeavyStrike), 0);
    EXPECT_LT(behind.m_fHealth, behind.GetHealthBase()) << "the toll is heard all round";
    // He stood at 3 metres, so the toll has pushed him more than 2.
    EXPECT_GT(DistanceBetween(foe, Hero()), 5);
}

// Whoever throws it would stand safe otherwise.
TEST_F(Fighters, FlameDoesNotStopTheDrownedButABlowAfterItDoes) {
    Hero().AddStyle(Cinder);
    CCreature& foe = Meet("wader", 4);
    Arena::Toughen(foe);
    foe.DisableCreatureCombatAIFromScripting(true);
    // The hero's first style is tried again after the flame, to show that the flame doesn't keep
    // later blows from stopping the foe.
    for (const Style style : {Quayside, Cinder, Quayside}) {
        if (Hero().GetCurrentStyle() != style)
            SwitchTo(style);
        FaceOff(foe, 1.4f);
        const float health = foe.m_fHealth;
        game.PressKey(Arena::Strike);
        // With a blow the run ends at the first sign of a reaction. With the flame it has to last
        // the whole 1.5 seconds without one, and the health below shows that the flame did hit.
        EXPECT_EQ(game.RunUntil([&] { return foe.GetStatus(Status::ReactingToDamage); }, 1.5f),
                  style != Cinder);
        EXPECT_LT(foe.m_fHealth, health);
    }
}

// A barnacle, whom flame doesn't hurt otherwise.
TEST_F(Fighters, WhoeverTheSmokeReachesCanBeSetAlight) {
    // Up to this distance the smoke has to reach the foe. Beyond it a miss is allowed, but smoke
    // that does arrive must still be able to burn.
    constexpr float Near = 4;
    constexpr int SlowFrames = 6;
    Hero().AddStyle(Cinder);
    Hero().AddStyle(Snuffer);
    CCreature& foe = Meet("barnacle", 5);
    Arena::Toughen(foe);
    foe.DisableCreatureCombatAIFromScripting(true);
    const auto trySmoke = [&](SDL_Scancode key, float distance, int frames) {
        SCOPED_TRACE(testing::Message()
                     << "key " << key << " from " << distance << " at " << frames << " frames a second");
        Hero().SetChi(static_cast<float>(Hero().GetChiBase()));
        SwitchTo(Snuffer);
        FaceOff(foe, distance);
        // Only the smoke blow runs at the given rate. The changes of style and the flame after it
        // run at the usual one.
        game.SetFrameRate(frames);
        game.PressKey(key);
        const bool smoked = game.RunUntil([&] { return foe.m_fTimeFactor < 0.9f; }, 1.5f);
        game.SetFrameRate(GameBench::FramesPerSecond);
        // This reads as "if the foe is near, the smoke has reached him".
        EXPECT_TRUE(smoked || distance > Near);
        SwitchTo(Cinder);
        // And this as "if he was smoked, the flame hurts him". Strike stands on the left so that
        // it is carried out in either case.
        EXPECT_TRUE(Strike(foe, Arena::HeavyStrike) > 0 || !smoked);
        // Slowness or fire left over from this try would falsify the next one.
        ASSERT_TRUE(game.RunUntil([&] { return foe.m_fTimeFactor > 0.99f; }));
        game.Run(2);
    };
    for (const float distance : {1.8f, 5.0f, 5.8f}) {
        trySmoke(Arena::Strike, distance, GameBench::FramesPerSecond);
        trySmoke(Arena::HeavyStrike, distance, GameBench::FramesPerSecond);
    }
    // All three lie beyond Near, so a miss is accepted here. What counts is that smoke which
    // arrives in a frame of a sixth of a second can be lit too.
    for (const float distance : {5.4f, 5.8f, 6.2f})
        trySmoke(Arena::Strike, distance, SlowFrames);
}

TEST_F(Fighters, WhoStrikesOnThroughAHitHitsWithTheNextBlowToo) {
    Hero().AddStyle(Bell);
    CCreature& foe = Meet("sandbag", 7);
    Arena::Toughen(foe);
    SwitchTo(Bell);
    FaceOff(foe, 1.6f);
    const float health = foe.m_fHealth;
    game.PressKey(Arena::Strike);
    game.Run(0.2f);
    // The hit comes from an effect and not from the foe's own attack, so that it falls at an exact
    // moment, 0.2 seconds into the first blow.
    auto blow = MakeEffect(EffectRow::DamageHealth, 0, foe.GetId());
    blow->SetInteger(0, 5);
    Hero().ApplyEffect(std::move(blow));
    // With the 0.2 seconds before, this makes 0.35, the pace at which Strike presses its keys.
    game.Run(0.15f);
    game.PressKey(Arena::Strike);
    game.Run(2);
    EXPECT_NEAR(health - foe.m_fHealth, HarmOfBothClappers, 0.1f);
}

// At ten frames a second the pole's head goes a metre and a half in one, and at four the whole blow fits in.
TEST_F(Fighters, ASweepHitsWhomItPassesHoweverSlowTheFramesAre) {
    constexpr int Phases = 5;
    Hero().AddStyle(LampPole);
    CCreature& foe = Meet("sandbag", 3);
    Arena::Toughen(foe);
    SwitchTo(LampPole);
    for (const int slowFrames : {10, 4})
        for (int phase = 1; phase <= Phases; ++phase) {
            FaceOff(foe, 2.4f);
            const float health = foe.m_fHealth;
            game.PressKey(Arena::Strike);
            // The first frame is a fraction of a slow one, which shifts all later frames against
            // the blow. For 10 the rates are 50, 25, 16, 12 and 10, so that frame lasts from 0.02
            // to 0.1 seconds.
            game.SetFrameRate(slowFrames * Phases / phase);
            game.Step();
            game.SetFrameRate(slowFrames);
            game.Run(2);
            EXPECT_LT(foe.m_fHealth, health) << slowFrames << " frames a second, phase " << phase;
            // FaceOff steps the game, and that should happen at the usual rate.
            game.SetFrameRate(GameBench::FramesPerSecond);
        }
}

// What is drawn over the picture, such as a health bar, is placed by where the camera stands at the frame's end.
TEST_F(Fighters, ASlowFrameIsDrawnFromWhereTheCameraStaysUntilItsEnd) {
    CCreature& foe = Meet("sandbag", 3);
    FaceOff(foe, 3);
    CZypCamera& camera = *MainCamera();
    // The camera goes to the opposite side of the hero and is raised by 4, as the mirroring also
    // turns its height over: from 2 above her it would land 2 below, and so ends at 2 above. It
    // then has far to swing in the next frame.
    camera.SetPosition(2 * Hero().GetPosition() - camera.GetPosition() + 4 * zaxis);
    game.SetFrameRate(4);
    game.Look();
    // The far plane was set up for drawing, the look direction is the one at the end of the frame.
    // Had the camera turned between the two, they would differ.
    EXPECT_LT(magnitude(camera.GetViewVolume(ViewPlane_Far).normal - camera.GetLookDir()), 1e-4f);
}

TEST_F(Fighters, AHeavyBlowFollowsAnyOther) {
    for (const Style style : {LampPole, Cinder, Snuffer, Bell})
        Hero().AddStyle(style);
    CCreature& foe = Meet("sandbag", 6);
    Arena::Toughen(foe);
    // Gives a condition that holds while the head of the hero's queue is a move of that name, not
    // a transition or a meta entry. The view is kept, not the text, so the name must outlive it;
    // here it is a literal.
    const auto plays = [](std::string_view name) {
        return [name] {
            const CCombatAnimationElement& head = Hero().m_pCombatAnimation->m_cQueue.Head();
            return head.IsLive() && !head.IsMeta() && !head.m_bTransition &&
                   name == StyleAnimation(head.m_nStyle, head.m_nAnimation).m_sAnimName.CStr();
        };
    };
    for (const Style style : {Quayside, LampPole, Cinder, Snuffer, Bell}) {
        SwitchTo(style);
        for (int blows = 1; blows <= 3; ++blows) {
            SCOPED_TRACE(testing::Message() << "style " << style << " after " << blows);
            // Some styles spend chi on their blows, and a lack of it would change which move
            // comes.
            Hero().SetChi(static_cast<float>(Hero().GetChiBase()));
            for (int blow = 0; blow < blows; ++blow) {
                game.PressKey(Arena::Strike);
                game.Run(0.4f);
            }
            game.PressKey(Arena::HeavyStrike);
            EXPECT_TRUE(game.RunUntil(plays("m2"), 1.5f));
            // The next round has to start from rest, or its first blow would continue this combo.
            EXPECT_TRUE(game.RunUntil([] { return !Hero().m_pCombatAnimation->IsAnimationPlaying(); }));
        }
    }
}

TEST_F(Fighters, EachFoeDoesWhatItPromises) {
    Arena::Toughen(Hero());

    // Each foe comes before the last one has gone, so that the fight goes on.
    CCreature& caller = Meet("eel_caller", 7);
    EXPECT_EQ(Endure(caller, 7, {"m1", "m2"}), Names());
    // The caller began at 7 metres and must not have closed in on the hero, although there was
    // time for it.
    EXPECT_GT(DistanceBetween(caller, Hero()), 4);
    CCreature& barnacle = game.AddFoe("barnacle", {18, 22, 0});
    game.Step(2);
    caller.SetHealth(0);
    // She is dead by now and the barnacle has only just arrived, so the loss is put down to the
    // poison.
    EXPECT_GT(Loss(Hero(), 1.2f), 0) << "her poison outlives her";

    EXPECT_EQ(Endure(barnacle, 1.6f, {"m1", "m2"}), Names());
    AwaitBlockAtLedge(barnacle);
    // No extra wait: only the 0.35 seconds after the press are measured, while the fresh block
    // still holds.
    EXPECT_EQ(Strike(barnacle, Arena::Strike, 1, 0), 0) << "his hatch turns a light blow";
    AwaitBlockAtLedge(barnacle);
    game.PressKey(Arena::HeavyStrike);
    EXPECT_TRUE(game.RunUntil([&] { return barnacle.GetStatus(Status::RingOut); }, 3))
        << "but not a heavy one";
    CCreature& warden = game.AddFoe("tide_warden", {18, 22, 0});
    ASSERT_TRUE(game.RunUntil([&] { return barnacle.IsDeadOrDying(); }));

    EXPECT_EQ(Endure(warden, 6, {"m4"}), Names()) << "his breakers reach far";
    FaceOff(warden, 7);
    // The step aside is timed from the beginning of m4, so the frame in which that move starts has
    // to be caught.
    ASSERT_TRUE(game.RunUntil(
        [&] {
            return StyleAnimation(warden.GetCurrentStyle(), warden.GetCurrentAnimation()).m_sAnimName == "m4";
        },
        60));
    game.Run(1);
    const float health = Hero().m_fHealth;
    // A direction held together with the block key makes the hero evade, here to the side.
    game.Key(SDL_SCANCODE_D, true);
    game.HoldKey(Arena::Block, 0.1f);
    game.Key(SDL_SCANCODE_D, false);
    game.Run(1);
    EXPECT_EQ(Hero().m_fHealth, health) << "but they miss whoever steps aside when they glow in his hand";
    EXPECT_EQ(Endure(warden, 1.4f, {"m1", "m1b", "m2", "m3"}), Names());
    // He may be in the middle of a move when his AI is switched off. The 4 seconds let it run out
    // before the hero strikes.
    warden.DisableCreatureCombatAIFromScripting(true);
    game.Run(4);
    FaceOff(warden, 1.4f);
    EXPECT_GT(Strike(warden, Arena::HeavyStrike, 1, 1.5f), 0) << "fists reach him";
    // From 1.4 metres this allows him to be pushed back by less than 0.8.
    EXPECT_LT(DistanceBetween(warden, Hero()), 2.2f) << "but he is never thrown";
}

// So the game advises the player. The worst moment for it is when his own heavy blow has just begun. What is thrown
// flies straight, so it only misses whoever goes sideways.
TEST(FightersHands, GlowLongEnoughForWhoeverSeesItToEvade) {
    constexpr float Reaction = 0.35f;
    // The two sideways keys must stay in front, since the blows that throw something are tried
    // with the first two only.
    constexpr SDL_Scancode Ways[] = {SDL_SCANCODE_A, SDL_SCANCODE_D, SDL_SCANCODE_W, SDL_SCANCODE_S};
    for (const char* name : {"wader", "barnacle", "tide_warden", "eel_caller"}) {
        Arena game;
        CPlayerCreature& hero = *Player();
        CCreature& foe = game.AddFoe(name, Middle + yaxis * 3);
        // From here on the foe makes only the moves that the test starts for him.
        foe.DisableCreatureCombatAIFromScripting(true);
        ASSERT_TRUE(game.BeginFight());
        Arena::Toughen(hero);
        // The distance at which the two just touch. The gaps below are added to it, so they mean
        // the same for a large foe as for a small one.
        const float touching = hero.GetPersonalSpace() + foe.GetPersonalSpace();
        // Whether the blow hits a hero who evades that way, or one who stands still.
        const auto hits = [&](int row, float gap, std::optional<SDL_Scancode> way) {
            hero.SetPositionFar(Middle, true);
            foe.SetPositionFar(Middle + yaxis * (touching + gap), true);
            foe.SetOrientationFar(-yaxis);
            game.Run(0.3f);
            const float health = hero.m_fHealth;
            Combat().m_pCombatStyles->ExecuteMoveByLineNumber(row, &foe);
            EXPECT_TRUE(game.RunUntil(
                [&] { return CreatureCrust::IsRunning(CreatureCrust::Unblockable, foe.GetId()); }, 0.1f));
            // This is three frames less than Reaction, so the hero's heavy blow starts just before
            // she would evade and she is caught at its beginning.
            game.Run(Reaction - 3 * Arena::FrameSeconds);
            if (way) {
                game.PressKey(Arena::HeavyStrike);
                game.Step();
                Combat().m_pCombatCD->StopCollisionCheck(hero.GetId()); // It would throw the foe.
                game.Key(*way, true);
                game.HoldKey(Arena::Block, 0.1f);
                game.Key(*way, false);
            }
            game.Run(4);
            return hero.m_fHealth < health;
        };

        const CStyleStorage& moves = *FindStyleMoves(foe.GetCurrentStyle());
        for (int row = 0; row < moves.GetCount(); ++row) {
            const CAnimMoveStorage& blow =
                StyleAnimation(foe.GetCurrentStyle(), moves.GetAnimationOfMove(row));
            if (!blow.m_bUnblockable)
                continue;
            SCOPED_TRACE(testing::Message() << name << ", move " << row);
            // A blow isn't tried from closer than its own least range: 0 gives a gap of 0.3, while
            // 4 stays 4.
            const float gap = std::max(0.3f, blow.m_fMinRange);
            for (const SDL_Scancode way : std::span(Ways).first(blow.m_nSpell > 0 ? 2 : 4))
                EXPECT_FALSE(hits(row, gap, way)) << "key " << way;
            // Without this check a blow that never hits anybody would pass as one that can be
            // evaded.
            EXPECT_TRUE(hits(row, gap, std::nullopt)); // The last, as poison goes on.
        }
    }
}

TEST_F(Fighters, ABarnacleBeatsOneWhoHammersAButton) {
    CCreature& foe = Meet("barnacle", 1.4f);
    // The limit of 400 rounds of 0.15 seconds ends an undecided fight after a minute, and the
    // checks below then fail.
    for (int press = 0; press < 400 && !Hero().IsDeadOrDying() && !foe.IsDeadOrDying(); ++press) {
        // Only within 1.6 metres does the hero strike. Farther off she holds the forward key,
        // which is released again as soon as she is near.
        const bool far = DistanceBetween(foe, Hero()) > 1.6f;
        game.Key(SDL_SCANCODE_W, far);
        if (!far)
            game.PressKey(Arena::Strike);
        game.Run(0.15f);
    }
    EXPECT_TRUE(Hero().IsDeadOrDying());
    EXPECT_FALSE(foe.IsDeadOrDying());
}
