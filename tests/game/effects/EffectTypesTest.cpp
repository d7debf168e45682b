/*
 * Goes through the kinds of effects and checks what they do to a creature, when they end and what
 * a save keeps of them. Tables of cases pair the name of an effect with a check on the creature,
 * first for effects that last and then for instant ones. The later tests follow single effects
 * through longer stories of death, resurrection, change of form and dodging. Those that need a
 * fight use Arena, which walks the hero into one before the test begins.
 */
#include "engine/objects/Gob.h"
#include "game/app/CAppBase.h"
#include "game/combat/CFocus.h"
#include "game/combat/hits/CKnockbackInfo.h"
#include "game/effects/EffectBench.h"
#include "game/hud/floaties/CFloatyManager.h"
#include "game/world/CArea.h"

namespace {

using Check = std::function<bool(CCreature&)>;

// The status is copied into the check, which can thus outlive this call and be used again after a
// load.
Check Has(Status status) {
    return [status](CCreature& creature) { return creature.GetStatus(status); };
}

// The comparison is exact, which suits the whole numbers used in the cases.
Check HealthIs(float health) {
    return [health](CCreature& creature) { return creature.m_fHealth == health; };
}

// Places in the south of the yard, far enough apart for nobody to be pushed aside.
Vector Place(size_t index) {
    // Five to a row, two apart: index 7 gives x = 2 + 2 * 2 = 6 and y = 9 + 2 * 1 = 11. The second
    // division is one of integers and yields the row.
    return {2 + 2.f * static_cast<float>(index % 5), 9 + 2.f * static_cast<float>(index / 5), 0};
}

TEST(EffectTypes, LastingOnesApplyPulseSurviveASaveAndEnd) {
    // The sample's own rows of a follower's aid never end.
    EffectBench game({{"regeneration.table", "columns Label Duration Interval\n1 brief - 5 1\n"},
                      {"releases.table", "columns Label Duration Interval\n1 brief - 5 1\n"}});
    // The first check must be false before the effect, true while it lasts and false again at its
    // end. The second is for effects that also change something as time goes by, and stays empty
    // for the others.
    struct Case {
        const char* name;
        int value;
        Check holds;
        Check hasPulsed = nullptr;
    };
    // For effects whose presence is looked up in the list itself rather than in a trace on the
    // creature.
    const auto stored = [](EffectType type) -> Check {
        return [type](CCreature& creature) { return creature.m_pEffects->FindEffect(type) != nullptr; };
    };
    const Case cases[] = {
        {"damage_over_time", 1, Has(Status::LosingHealth), [](CCreature& c) { return c.m_fHealth < 50; }},
        {"periodic", 1, Has(Status::EffectOverTime), [](CCreature& c) { return c.m_fHealth > 50; }},
        {"battery", 1, Has(Status::StatBattery), [](CCreature& c) { return c.m_fChi < 45; }},
        {"debilitation", 2, [](CCreature& c) { return c.m_fTimeFactor < 0.99f; }},
        {"disable_ai", 0, [](CCreature& c) { return c.m_bDisableCombatAIEngine; }},
        {"confusion", 1, [](CCreature& c) { return c.m_pAI->m_nFaction == Faction::Hostile; }},
        {"base_change", 7, [](CCreature& c) { return c.HasFlag(GameObjectFlag::Plot); }},
        {"contagion", 1, Has(Status::Infected), HealthIs(45)},
        {"stealth", 1, [](CCreature& c) { return c.GetBodyModel()->GetModAlpha() < 1; }},
        {"unblockable", 0, Has(Status::Unblockable)},
        {"shield", 1, Has(Status::HealthShield)},
        {"time_stop", 0,
         [](CCreature& c) { return c.GetStatus(Status::TimeStop) && c.m_fTimeFactor < 0.1f; }},
        {"countdown", 0, stored(EffectType::CountdownEffect)},
        {"texture", 1, stored(EffectType::TextureReplace)},
        {"evade", 1, stored(EffectType::Evade)},
        {"regeneration", 1, stored(EffectType::ModStatOverTime)},
        {"powerup_release", 1, stored(EffectType::ReleasePowerUp)},
        {"show_duration", 0, stored(EffectType::DEBUGShowDuration)},
        {"shrink", 0, stored(EffectType::ScaleObject),
         [](CCreature& c) { return c.GetBodyModel()->m_scale > 0 && c.GetBodyModel()->m_scale < 0.1f; }},
    };
    std::vector<CObjectId> dummies;
    // Dummy i belongs to case i, so both lists must keep their order. The lookup by id on every
    // pass makes this work after a load as well.
    const auto forEach = [&](const char* when, auto expect) {
        for (size_t i = 0; i < dummies.size(); ++i) {
            SCOPED_TRACE(std::string(cases[i].name) + ", " + when);
            expect(cases[i], *FindCreature(dummies[i]));
        }
    };
    for (size_t i = 0; i < std::size(cases); ++i)
        dummies.push_back(game.Dummy(Place(i)).GetId());

    forEach("applied", [](const Case& c, CCreature& dummy) {
        // Half health leaves room for pulses in both directions. Each pulse check measures from
        // this 50, such as the 45 expected after a contagion.
        dummy.m_fHealth = 50;
        // A check that already held would prove nothing about the effect.
        EXPECT_FALSE(c.holds(dummy));
        dummy.ApplyEffect(Effect(c.name, c.value, 5));
        EXPECT_TRUE(c.holds(dummy));
    });
    game.SaveAndLoad();
    forEach("loaded", [](const Case& c, CCreature& dummy) { EXPECT_TRUE(c.holds(dummy)); });
    // At 3 of 5 seconds the effects are still running and their pulses must have left a mark.
    game.Run(3);
    forEach("running",
            [](const Case& c, CCreature& dummy) { EXPECT_TRUE(!c.hasPulsed || c.hasPulsed(dummy)); });
    // Together with the 3 seconds before, this makes 10.5, well past the 5 that each effect was
    // given.
    game.Run(7.5f);
    forEach("ended", [](const Case& c, CCreature& dummy) {
        EXPECT_FALSE(c.holds(dummy));
        EXPECT_EQ(dummy.m_pEffects->GetEffectCount(), 0);
        EXPECT_FLOAT_EQ(dummy.m_fTimeFactor, 1);
    });
}

TEST(EffectTypes, InstantOnesDoTheirWorkAndGo) {
    // The floaty has to be a managed one, because the check asks the manager for the creature's
    // managed element.
    EffectBench game({BenchSource{"floaties.table", "columns Managed\n1 lasting 1\n"}});
    // The amount goes into the effect's first float. For health, 0 leaves the value alone, 50 + 10
    // = 60, while 1.5 multiplies it, 50 + 15 = 65.
    struct Case {
        const char* name;
        int value;
        Check done;
        float amount = 0;
    };
    // The dummies begin at 50 health of 100 and 50 chi, so 25 percent of the full health leads to
    // 75. The rows health_base and charm are admitted like the rest, but a dummy is expected to
    // stay at a base of 100 and a charm of 0.
    const Case cases[] = {
        {"health", 10, HealthIs(60)},
        {"health", 10, HealthIs(65), 1.5f},
        {"damage_health", 10,
         [](CCreature& c) { return c.m_fHealth == 40 && c.GetLastDamageAmountByType(0) == -10; }},
        {"damage_chi", 10, [](CCreature& c) { return c.m_fChi == 40; }},
        {"percentage", 25, HealthIs(75)},
        {"stat_transfer", 1, [](CCreature& c) { return c.m_fChi == 45 && Player()->m_fChi == 5; }},
        {"health_base", 10, [](CCreature& c) { return c.GetHealthBase() == 100; }},
        {"charm", 3, [](CCreature& c) { return c.GetCharm() == 0; }},
        {"no_weapon_drain", 0, Has(Status::NoWeaponDrain)},
        {"damage_increase", 7, [](CCreature& c) { return c.GetStatusFlag(Status::DamageIncrease) == 7; }},
        {"focus_packets", 0, [](CCreature& c) { return c.m_cFocus->m_fPacketsMax >= 9; }, 9.5f},
        {"focus_damage", 0, [](CCreature& c) { return c.m_cFocus->m_fDamage == 2; }, 2},
        {"focus_speed", 0, [](CCreature& c) { return c.m_cFocus->m_fFocusTimeFactor == 0.25f; }, 0.25f},
        {"focus_invulnerable", 0, [](CCreature& c) { return c.m_cFocus->m_nInvulnerable == 1; }, 1},
        {"focus_vulnerable", 0, [](CCreature& c) { return c.m_cFocus->m_nVulnerable == 1; }, 1},
        {"focus_daze", 0, [](CCreature& c) { return c.m_cFocus->m_fDazed == 3; }, 3},
        {"crust", 10, [](CCreature& c) { return bool(CCrustEffect::IsEffectActive(c.GetId(), 10, false)); }},
        {"floaty", 1, [](CCreature& c) { return CFloatyManager::GetElementManaged(c.GetId()) != nullptr; }},
        {"harmonic_start", 90, [](CCreature& c) { return c.m_cDurationStatusList.HasStatus(Status(90)); }},
        {"knockback", 1, [](CCreature& c) { return c.m_pKnockbackInfo->m_bMoving; }},
        {"decapitation", 1, Has(Status::Dying)},
    };
    // The transfer moves 5 chi from the dummy to the hero, and the check for exactly 5 needs him
    // to start with none.
    Player()->m_fChi = 0;
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        CCreature& dummy = game.Dummy({10, 7, 0});
        dummy.m_fHealth = 50;
        auto effect = Effect(c.name, c.value);
        effect->SetFloat(0, c.amount);
        // Read before the effect is moved away, for the search in the list below.
        const EffectType type = effect->m_nType;
        EXPECT_TRUE(dummy.ApplyEffect(std::move(effect)));
        EXPECT_TRUE(c.done(dummy));
        EXPECT_FALSE(dummy.m_pEffects->FindEffect(type));
        // The next dummy stands on the same spot, and nothing of the last case may reach it.
        Objects().DeleteGameObject(dummy.GetId());
    }

    CCreature& dummy = game.Dummy({10, 7, 0});
    // Earlier dummies have logged their damage and deaths, and those digits must not mix with the
    // signal's.
    game.TakeLog();
    auto signal = Effect("signal", 1);
    // The signal goes to the hero but names the dummy as its creator, so a 3 in the log means that
    // the dummy's script has run.
    signal->SetCreator(dummy.GetId());
    Player()->ApplyEffect(std::move(signal));
    dummy.ApplyEffect(Effect("later", 1, 0.2f));
    game.Run(1.4f);
    EXPECT_EQ(game.TakeLog(), 3) << "the creator is told";
    EXPECT_FALSE(dummy.GetStatus(Status::DamageOverTime));
    // The effect that follows must come between 1.4 and 1.7 seconds after the start, neither at
    // once nor never.
    EXPECT_TRUE(game.RunUntil([&] { return dummy.GetStatus(Status::DamageOverTime); }, 0.3f));
}

// Only a fight plays the reaction whose end would tell that it is over.
TEST(EffectTypes, ABlowOutsideAFightIsSoonForgotten) {
    // The status must appear with the blow and be gone a second later, although no fight is there
    // to clear it.
    EffectBench game;
    CCreature& dummy = game.Dummy({6, 8, 0});
    dummy.ApplyEffect(Effect("damage_health", 5));
    EXPECT_TRUE(dummy.GetStatus(Status::ReactingToDamage));
    game.Run(1);
    EXPECT_FALSE(dummy.GetStatus(Status::ReactingToDamage));
}

TEST(EffectTypes, AnAilmentOutsideAFightLeavesNobodyInAFightingStance) {
    constexpr int Stunned = 3, Dazzled = 1, Drained = 1;
    EffectBench game;
    CCreature& dummy = game.Dummy({6, 8, 0});
    // The three ailments follow one another on the same dummy. Each lasts 1 second and gets 2, so
    // the next one starts from an empty list.
    for (const auto& [effect, row] :
         {std::pair{"debilitation", Stunned}, {"confusion", Dazzled}, {"battery", Drained}}) {
        dummy.ApplyEffect(Effect(effect, row, 1));
        game.Run(2);
        EXPECT_TRUE(dummy.m_pEffects->GetEffects().empty());
        float time = 0, length = 0;
        // The pause animation must be playing again, which a creature left in a fighting stance
        // would not do.
        EXPECT_TRUE(dummy.GetBodyModel()->GetAnimation("pause", &time, &length)) << effect;
    }
}

TEST(EffectTypes, ResurrectionRaisesTheDeadAndCallsOffADeath) {
    constexpr int Plain = 1, Vanishing = 2;
    EffectBench game;
    const CObjectId corpse = game.Dummy({6, 8, 0}, "hostile_dummy").GetId();
    FindCreature(corpse)->m_bUseDefaultDeath = false;
    FindCreature(corpse)->ApplyEffect(Effect("dying", Plain));
    // Read after the deadly effect, when the kill has already been paid. Neither the load nor the
    // end of the fall may pay again.
    const uint32_t experience = Player()->m_nExperience;
    game.SaveAndLoad();
    // The reference is taken after the load, from the id, since the load brings its own creatures.
    CCreature& dummy = *FindCreature(corpse);
    ASSERT_TRUE(game.RunUntil([&] { return dummy.GetDead(); }));
    EXPECT_EQ(Player()->m_nExperience, experience) << "a kill pays once";

    // Built by hand rather than from a row. An effect that has nothing to do with death must leave
    // the dead as they are.
    auto slow = std::make_unique<CGameEffect>(CGameEffect::NewId);
    slow->m_nType = EFFECT_MOVEMENT_SPEED_DECREASE;
    dummy.ApplyEffect(std::move(slow));
    EXPECT_TRUE(dummy.GetDead());
    dummy.ApplyEffect(Effect("resurrection"));
    game.Run(1);
    EXPECT_FALSE(dummy.IsDeadOrDying());
    // Resurrection brings back full health, not a remainder.
    EXPECT_EQ(dummy.m_fHealth, game.Health);

    dummy.ApplyEffect(Effect("dying", Plain));
    // A few steps put the dummy in the middle of his fall, and the 3 seconds after the
    // resurrection would let a death that was not called off finish.
    game.Step(3);
    dummy.ApplyEffect(Effect("resurrection"));
    game.Run(3);
    EXPECT_FALSE(dummy.IsDeadOrDying()) << "raised in the middle of his fall";

    // In a fight, death waits for the end of the fall.
    dummy.SetCombatState(1);
    dummy.ApplyEffect(Effect("dying", Vanishing));
    ASSERT_TRUE(dummy.GetStatus(Status::Dying));
    dummy.ApplyEffect(Effect("resurrection"));
    // The death was still waiting when the resurrection came. The end of the fight must not carry
    // it out after all, nor take the dummy out of the area.
    dummy.SetCombatState(0);
    game.Run(1);
    EXPECT_TRUE(dummy.IsActive());
    EXPECT_FALSE(dummy.IsDeadOrDying());
}

TEST(EffectTypes, ASkillOfTheHeroIsRaisedOnceAcrossASave) {
    EffectBench game;
    const auto skills = [] { return std::pair{Player()->m_nIntimidate, Player()->m_nIntuition}; };
    const auto [intimidation, intuition] = skills();
    // Each skill is raised twice, for good by 2 or 3 and for one second by ten times as much.
    for (const auto& [name, amount] : {std::pair{"intimidation", 2}, {"intuition", 3}}) {
        Player()->ApplyEffect(Effect(name, amount));
        auto timed = Effect(name, 10 * amount, 1);
        timed->SetDurationType(CGameEffect::DURATION_TYPE_TEMPORARY2);
        Player()->ApplyEffect(std::move(timed));
    }
    game.SaveAndLoad();
    // Intimidation stands at 2 + 20 above its usual value. If a load added the timed part to a
    // saved sum that already held it, this would be 42.
    EXPECT_EQ(skills(), std::pair(intimidation + 22, intuition + 33));
    game.Run(1.2f);
    EXPECT_EQ(skills(), std::pair(intimidation + 2, intuition + 3)) << "the instant ones hold for good";
}

// A game in which the hero is already fighting a foe who does nothing by himself. The foe's AI is
// switched off first, so that he can't disturb the timing of a test. The hero is then put near him
// and walks forward until the input changes to combat. The constructor uses EXPECT because a fatal
// assertion can't be used in one, so a fight that fails to start is reported but doesn't stop the
// test.
class Arena : public EffectBench {
public:
    explicit Arena(std::vector<BenchSource> sources = {})
        : EffectBench(std::move(sources)) {
        Creature("foe").DisableCreatureCombatAIFromScripting(true);
        Player()->SetPositionFar({10, 25.5f, 0}, true);
        HoldKey(SDL_SCANCODE_W, 0.6f);
        EXPECT_TRUE(RunUntil([] { return App().m_eInputClass == InputClass::Combat; }));
        Run(1);
    }

    void Win() {
        // A foe without health ends the fight, but not at once. Saving is allowed again when it is
        // over, so that is what this waits for.
        Creature("foe").SetHealth(0);
        ASSERT_TRUE(RunUntil([] { return Campaign()->IsSavingAllowed(); }, 15));
    }
};

TEST(EffectTypes, AFormLastsAsLongAsItsChi) {
    Arena game;
    CPlayerCreature& hero = *Player();
    // The name bell stands in two tables, for the style and for the appearance, and their row
    // numbers have nothing to do with each other.
    const int bell = RowNamed(RulesTable::Styles, "bell");
    const int ownStyle = hero.GetCurrentStyle();
    const int form = RowNamed(RulesTable::Appearance, "bell");
    hero.AddStyle(bell);
    hero.m_fChi = 10;
    // The switch has its price: 10 chi are too few, while 21 are enough for the switch and a short
    // time in the form.
    EXPECT_FALSE(hero.CanAffordStyleSwitch(bell, true));
    hero.m_fChi = 21;

    ASSERT_TRUE(hero.StartStyleSwitch(bell, false, 1));
    ASSERT_TRUE(game.RunUntil([&] { return hero.GetStatus(Status::Transforming); }));
    EXPECT_LT(game.Creature("foe").m_fTimeFactor, 0.1f) << "the fight stands still";
    ASSERT_TRUE(
        game.RunUntil([&] { return hero.GetAppearanceType() == form && hero.GetCurrentStyle() == bell; }));
    EXPECT_NEAR(game.Creature("foe").m_fTimeFactor, 1, 0.01f);

    // The form uses up the chi and ends by itself when none is left, which takes the hero back to
    // his own style.
    ASSERT_TRUE(game.RunUntil([&] { return hero.GetCurrentStyle() == ownStyle; }, 15));
    EXPECT_EQ(hero.m_fChi, 0);
    // The appearance changes back later than the style, so it gets two more seconds.
    game.Run(2);
    EXPECT_EQ(hero.GetAppearanceType(), hero.m_nBaseAppearance);
    EXPECT_FALSE(hero.GetStatus(Status::Transformed));

    hero.m_fChi = 21;
    ASSERT_TRUE(hero.StartStyleSwitch(bell, false, 1));
    ASSERT_TRUE(game.RunUntil([&] { return hero.GetStatus(Status::Transforming); }));
    // This drops the rest of the change while the foe is held still. Unless the slowing is undone
    // as well, he would stay that way.
    hero.m_pEffects->DiscardDelayedEffects();
    game.Run(2);
    EXPECT_NEAR(game.Creature("foe").m_fTimeFactor, 1, 0.01f) << "time runs again when the change is lost";

    CCreature& bystander = game.Dummy({6, 8, 0});
    // The change of one creature slows the others, here the hero, and deleting that creature must
    // set them free.
    bystander.ApplyEffect(Effect("transformation", 1));
    ASSERT_LT(hero.m_fTimeFactor, 0.1f);
    Objects().DeleteGameObject(bystander.GetId());
    EXPECT_NEAR(hero.m_fTimeFactor, 1, 0.01f) << "or when whoever changes is gone";
}

TEST(EffectTypes, AFormAndAnArmorEndAfterASave) {
    Arena game;
    const int bell = RowNamed(RulesTable::Styles, "bell"), ownStyle = Player()->GetCurrentStyle();
    Player()->AddStyle(bell);
    Player()->m_fChi = 21;
    ASSERT_TRUE(Player()->StartStyleSwitch(bell, false, 1));
    // Waits until the hero carries the effect and saves at that moment. A failed assertion in here
    // leaves the lambda and not the test.
    const auto saveWith = [&](const char* name, EffectType type) {
        ASSERT_TRUE(game.RunUntil([&] { return Player()->m_pEffects->FindEffect(type) != nullptr; })) << name;
        ASSERT_EQ(game.Save(name), SaveResult::Ok);
    };
    saveWith("changing", EffectType::Transformation);
    game.Run(1.5f);
    // The armor comes after the first save, so it can be in the later ones but not in that one.
    Player()->ApplyEffect(Effect("armor", 1, 8));
    ASSERT_TRUE(Player()->GetStatus(Status::Armor));
    saveWith("changed", EffectType::Transformed);
    // Of the three, this is the only save that a player could make.
    game.Win();
    ASSERT_EQ(game.Save("won"), SaveResult::Ok);

    const int form = RowNamed(RulesTable::Appearance, "bell");
    // The saves are loaded in the order in which they were made, and each has to lead to the same
    // end: own looks, own style, normal time and an empty list.
    for (const std::string name : {"changing", "changed", "won"}) {
        SCOPED_TRACE(name);
        ASSERT_TRUE(game.Load(name));
        // Loading brings back a foe whose AI has to be switched off again.
        game.Creature("foe").DisableCreatureCombatAIFromScripting(true);
        CPlayerCreature& hero = *Player();
        // The first two saves show the form within a second, one by finishing the change and one
        // from the start. After the win the hero must not be seen in it any more.
        EXPECT_EQ(game.RunUntil([&] { return hero.GetAppearanceType() == form; }, 1), name != "won");
        EXPECT_TRUE(game.RunUntil([&] { return hero.GetAppearanceType() == hero.m_nBaseAppearance; }, 15));
        game.Run(3);
        EXPECT_EQ(hero.m_pEffects->GetEffectCount(), 0);
        EXPECT_EQ(hero.GetCurrentStyle(), ownStyle);
        EXPECT_FLOAT_EQ(hero.m_fTimeFactor, 1);
        for (const Status status : {Status::Armor, Status::Transforming, Status::Transformed})
            EXPECT_FALSE(hero.GetStatus(status)) << static_cast<int>(status);
    }
}

TEST(EffectTypes, OnlyWhoHasDodgedTooFarAwayIsBroughtBack) {
    // The row gives 1.5 seconds, animation 89 and a teleport distance of 3. The hero has to end up
    // farther than 3 from the foe to be brought back.
    Arena game({{"evasions.table", "columns Duration Animation TeleportDistance\n1 backward 1.5 89 3\n"}});
    CCreature& foe = game.Creature("foe");
    CCreature& bystander = game.Dummy({6, 8, 0});
    const Vector place = bystander.GetPosition();
    const auto dodge = [&](CCreature& creature) {
        auto evasion = Effect("evade", 1);
        // The first object is the one from whom the creature dodges and to whom the distance is
        // measured below.
        evasion->SetObjectID(0, foe.GetId());
        creature.ApplyEffect(std::move(evasion));
    };
    dodge(bystander);
    dodge(*Player());
    const auto dodges = [] { return Player()->GetStatus(Status::EvadeEffect); };
    ASSERT_TRUE(dodges());
    // The limit of 1.2 seconds lies below the row's 1.5, so the status must end before its full
    // time.
    EXPECT_TRUE(game.RunUntil([&] { return !dodges(); }, 1.2f)) << "walls stop him again as soon as he lands";
    EXPECT_GT(magnitude(Player()->GetPosition() - foe.GetPosition()), 3);
    game.Run(1.5f);
    EXPECT_LT(magnitude(Player()->GetPosition() - foe.GetPosition()), 1.5f);
    EXPECT_EQ(bystander.GetPosition(), place) << "his style doesn't let him dodge";
}

TEST(EffectTypes, ThoseOfAFightNeedOne) {
    Arena game;
    CCreature& foe = game.Creature("foe");
    CCreature& bystander = game.Dummy({6, 8, 0});
    for (CCreature* creature : {&foe, &bystander}) {
        creature->ApplyEffect(Effect("armor", 1, 1));
        // The same armor is taken by the foe, who fights, and refused by the bystander, who
        // doesn't.
        EXPECT_EQ(creature->GetStatus(Status::Armor), creature == &foe);
    }

    auto release = Effect("powerup_release", 1);
    release->SetCreator(bystander.GetId());
    // The hero gets a copy because the same effect goes to the foe afterwards.
    Player()->ApplyEffect(release->Clone());
    game.Step(3);
    EXPECT_TRUE(ActiveArea()->GetGroundPiles().empty()) << "the hero takes aid only from his follower";
    foe.ApplyEffect(std::move(release));
    // The armor was given 1 second, so this run also outlasts it.
    game.Run(1.2f);
    EXPECT_EQ(ActiveArea()->GetGroundPiles().size(), 1u);
    EXPECT_FALSE(foe.GetStatus(Status::Armor));

    // The knocker is set before the effect, as it would be by a blow that throws the foe out.
    foe.m_pKnockbackInfo->m_oidKnocker = Player()->GetId();
    foe.ApplyEffect(Effect("ring_out", 2));
    EXPECT_TRUE(foe.GetStatus(Status::RingOut));
    EXPECT_TRUE(game.RunUntil([&] { return foe.IsDeadOrDying(); }));
}

} // namespace
