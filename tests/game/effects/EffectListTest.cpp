/*
 * Checks how a creature's list of effects admits, keeps, saves and ends them, and how effects that
 * start others behave. The tests replace small tables with rows of their own, apply effects to
 * dummies or to the hero, let time pass and then read the traces: health, time factor, status,
 * script log and the number of effects left. Creatures that have to outlast a load are held by id
 * and looked up again after it. Where an effect changes a value of the hero, the usual value is
 * read first, so that its return can be checked.
 */
#include "game/app/CAppBase.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/effects/EffectBench.h"
#include "game/hud/floaties/CFloatyManager.h"
#include "game/hud/floaties/CFloatyObject.h"
#include "game/hud/floaties/CFloatyStorage.h"

namespace {

// These are values for different effects: Poison goes with damage_over_time and Smoke with
// debilitation.
constexpr int Poison = 1, Smoke = 2;

TEST(EffectList, PoisonKillsOnceAtAnyFrameRate) {
    // A pulse takes 30 of 100 health: 70, 40, 10 and then death at the fourth. The log must
    // therefore hold three digits for damage and one for dying. The 6 seconds of the effect leave
    // room for that fourth pulse.
    EffectBench game({{"overtime.table", "columns A B Interval Health\n1 strong - - 1 30\n"}});
    float x = 4;
    for (const uint64_t step : {33'333, 100'000}) {
        SCOPED_TRACE(step);
        // World and combat time get the same step, about 30 frames a second in the first round and
        // 10 in the second.
        App().m_worldTimer.SetFixedStep(step);
        App().m_combatTimer.SetFixedStep(step);
        CCreature& victim = game.Dummy({x += 2, 8, 0}, "hostile_dummy");
        const uint32_t experience = Player()->m_nExperience;

        auto poison = Effect("damage_over_time", Poison, 6);
        poison->m_fDelay = 1;
        victim.ApplyEffect(std::move(poison));
        EXPECT_EQ(victim.m_pEffects->GetEffectCount(), 0) << "it waits";
        const uint64_t start = WorldTimer().GetSnapshotTime();
        ASSERT_TRUE(game.RunUntil([&] { return victim.IsDeadOrDying(); }));
        // One second of delay and four intervals of one second make 5, and the window from 5.0 to
        // 5.6 seconds leaves room for steps that overshoot.
        EXPECT_NEAR(static_cast<double>(WorldTimer().GetSnapshotTime() - start), 5.3e6, 0.3e6);
        ASSERT_TRUE(game.RunUntil([&] { return victim.GetDead(); }));
        // A second death or reward would show up in these extra steps.
        game.Step(5);

        EXPECT_EQ(game.TakeLog(), 1112) << "the lethal pulse isn't told as damage";
        EXPECT_EQ(Player()->m_nExperience, experience + 25);
    }
    // One kill for each of the two frame rates.
    EXPECT_EQ(Player()->m_cPlayerStats.m_nKills, 2);
}

TEST(EffectList, AdmitsByResistanceAndKeepsOneTimedEffect) {
    EffectBench game;
    CCreature& dummy = game.Dummy({6, 8, 0});
    dummy.ApplyEffect(Effect("debilitation", Smoke, 5));
    dummy.ApplyEffect(Effect("unblockable", 0, 5));
    dummy.ApplyEffect(Effect("damage_over_time", Poison, 5));
    EXPECT_EQ(dummy.m_fTimeFactor, 1) << "the poison has driven out the smoke";
    EXPECT_TRUE(dummy.GetStatus(Status::Unblockable));
    // Two effects of the same creator are on the dummy by now, yet it is listed as a target once.
    EXPECT_EQ(Player()->m_pEffects->GetEffectTargets(), std::vector{dummy.GetId()});
    dummy.m_pEffects->RemoveEffectByCreator(Player()->GetId());
    EXPECT_EQ(dummy.m_pEffects->GetEffectCount(), 0);
    EXPECT_TRUE(Player()->m_pEffects->GetEffectTargets().empty());

    const int style = Player()->GetCurrentStyle();
    const int kind = TableRow(RulesTable::Styles, style).Int("ResistanceID");
    // Strength is held against the resistance to the blow's style: 0 fails against 50, 50 against
    // 50 is enough, and a negative resistance lets even a blow of strength 0 through.
    for (const auto& [resistance, strength, admitted] :
         {std::tuple{50.f, 0u, false}, {50.f, 50u, true}, {-50.f, 0u, true}}) {
        SCOPED_TRACE(resistance);
        dummy.GetCurrentStyleDescriptor()->m_lResistances = {{kind, resistance}};
        auto blow = Effect("damage_health", 5);
        // The style ties the blow to the kind of resistance that was set above.
        blow->m_nSpellId = style;
        blow->m_nEffectiveDamage = strength;
        EXPECT_EQ(dummy.ApplyEffect(std::move(blow)), admitted);
    }

    // A search has to match the amount as well as the row, so 7 is found and 8 is not.
    constexpr int Amount = 7;
    const int disabling = RowNamed(RulesTable::Effects, "disable_ai");
    dummy.ApplyEffect(Effect("disable_ai", Amount, 5));
    EXPECT_TRUE(dummy.m_pEffects->Find2DAEffect(disabling, Amount));
    EXPECT_FALSE(dummy.m_pEffects->Find2DAEffect(disabling, Amount + 1));

    dummy.ApplyEffect(Effect("dying", 1));
    EXPECT_FALSE(dummy.ApplyEffect(Effect("health", 50)))
        << "the dying take nothing but death and resurrection";
}

TEST(EffectList, TheTextOfSeveralStaysOnlyAsLongAsOneOfThem) {
    // The row shows text 19880 and starts debilitation 2 for 1.5 seconds. Applying it again while
    // that lasts must not put a second text over the head.
    EffectBench game(
        {{"several.table", "columns Text:int A:effects B:int C:float\n1 slow 19880 debilitation 2 1.5\n"}});
    CCreature& dummy = game.Dummy({7, 10, 0});
    const auto countTexts = [&] {
        const CFloatyStorageElement* overhead = CFloatyManager::GetElementManaged(dummy.GetId());
        return overhead ? overhead->m_aFloaties.size() : 0;
    };
    // Texts that have nothing to do with the effect may already be there, so the test counts from
    // this number.
    const size_t usual = countTexts();
    for (const char* time : {"first", "prolonged"}) {
        dummy.ApplyEffect(Effect("several", 1));
        EXPECT_EQ(countTexts(), usual + 1) << time;
    }
    game.Run(5);
    EXPECT_EQ(countTexts(), usual);
    // The plot flag makes the dummy refuse the effect, and a refused effect must not leave its
    // text behind.
    dummy.SetFlag(GameObjectFlag::Plot, true);
    dummy.ApplyEffect(Effect("several", 1));
    EXPECT_EQ(countTexts(), usual) << "refused";
}

TEST(EffectList, ThreeLoadsLeaveEverythingToEndAsItBegan) {
    // After the text, the columns come in threes: effect, parameter and seconds. The row starts
    // five effects of 4 seconds, among them two debilitations and a poison, which stay side by
    // side here although a poison applied by itself drives out a debilitation.
    EffectBench game({
        {"several.table",
         "columns Text A:effects B C D:effects E F G:effects H I J:effects K L M:effects N O\n"
         "1 five - debilitation 2 4 debilitation 3 4 damage_over_time 1 4 evade 1 4 countdown 0 4\n"},
    });
    const CObjectId confused = game.Dummy({4, 10, 0}).GetId();
    const CObjectId afflicted = game.Dummy({7, 10, 0}).GetId();
    const CObjectId sleeper = game.Dummy({10, 10, 0}).GetId();
    const int charm = Player()->GetCharm();
    const auto speed = [] { return Player()->GetCurrentStyleDescriptor()->m_fSpeedMult; };
    const float usualSpeed = speed();

    auto gem = std::make_unique<CGem>(RowNamed(RulesTable::Gems, "ferry_pearl"));
    // The gem gives 3 charm for as long as it sits in the amulet. No time limit ends this one, so
    // the test takes the gem out at the end.
    gem->m_EffectList = {{RowNamed(RulesTable::Effects, "lasting_charm"), 3, 3}};
    Player()->m_lstGems.push_back(std::move(gem));
    ASSERT_TRUE(Player()->MoveGemFromInventoryToAmulet(0, 0));
    auto haste = Effect("style_value", static_cast<int>(StyleStat::SpeedMult), 4);
    haste->SetDurationType(CGameEffect::DURATION_TYPE_TEMPORARY);
    haste->SetInteger(0, Player()->GetCurrentStyle());
    haste->SetFloat(0, 0.5f);
    Player()->ApplyEffect(std::move(haste));
    FindCreature(confused)->ApplyEffect(Effect("confusion", 1, 4));
    FindCreature(afflicted)->ApplyEffect(Effect("several", 1));
    FindCreature(sleeper)->ApplyEffect(Effect("unblockable", 0, 4));
    // The sleeper is inactive during the saves, which shows that effects of inactive creatures are
    // kept too.
    FindCreature(sleeper)->Deactivate(0);
    // The count comes 4 seconds later, after the three loads. If a load doubled the waiting
    // action, Runs would end above 1.
    game.RunScript("void Count() { SetIntVar(\"Runs\", GetIntVar(\"Runs\") + 1); }\n"
                   "void main() { DelayCommand(4.0, Count()); }",
                   confused);

    game.RunScript(R"(void main() {
        SetLocationVar("Place", Location(GetArea(), [1, 2, 3], 90));
        SetFlagVar("Flag", true);
    })");

    // Each round saves what the last one loaded, so a bonus applied again by a load would add up:
    // charm would stand 6 or more above the usual instead of 3.
    for (int round = 0; round < 3; ++round) {
        game.SaveAndLoad();
        EXPECT_EQ(Player()->GetCharm(), charm + 3);
        EXPECT_EQ(speed(), usualSpeed + 0.5f);
        EXPECT_EQ(FindCreature(confused)->m_pAI->m_nFaction, Faction::Hostile);
        EXPECT_EQ(FindCreature(afflicted)->m_pEffects->GetEffectCount(), 5);
        EXPECT_FLOAT_EQ(FindCreature(afflicted)->m_fTimeFactor, 0.45f);
    }
    FindCreature(sleeper)->Activate();
    EXPECT_TRUE(FindCreature(sleeper)->GetStatus(Status::Unblockable));

    // Five seconds outlast the effects and the delayed action, which were all given 4.
    game.Run(5);
    Player()->MoveGemFromAmuletToInventory(0);
    EXPECT_EQ(Player()->GetCharm(), charm);
    EXPECT_EQ(speed(), usualSpeed);
    EXPECT_EQ(FindCreature(confused)->m_pAI->m_nFaction, Faction::Neutral);
    EXPECT_EQ(game.RunScript(R"(int main() { return GetIntVar("Runs"); })"), 1)
        << "the delayed action ran once";
    EXPECT_TRUE(game.RunScript(R"(int main() {
        return GetLocationVar("Place") == Location(GetArea(), [1, 2, 3], 90) && GetFlagVar("Flag") &&
            !GetFlagVar("OtherFlag");
    })"));
    EXPECT_EQ(FindCreature(afflicted)->m_pEffects->GetEffectCount(), 0);
    EXPECT_FLOAT_EQ(FindCreature(afflicted)->m_fTimeFactor, 1);
    EXPECT_FALSE(FindCreature(afflicted)->m_bDisableCombatAIEngine);
}

TEST(EffectList, EffectsThatSetEachOtherOffComeToAnEnd) {
    // Area row 1 drains 1 health within 2, row 2 sets off row 1 on those it reaches, row 3 spreads
    // the contagion and row 4 sets off itself. The contagion starts several 1, which drains 10 and
    // starts area 3. Row 2 of several starts itself twice, so without a stop it would double at
    // each turn.
    EffectBench game({
        {"areaeffects.table", "columns Radius Effect:effects Parameter IncludeCaster\n"
                              "1 harm 2 drain_health 1 0\n2 outer 2 area 1 0\n3 spread 2 contagion 1 1\n"
                              "4 endless 2 area 4 1\n"},
        {"contagion.table", "columns HostEffect:effects HostParameter\n1 plague several 1\n"},
        {"several.table", "columns Text A:effects B C D:effects E F\n1 sick - drain_health 10 - area 3 -\n"
                          "2 itself - several 2 - several 2 -\n"},
    });
    // Neighbours stand 1.8 apart, within the radius of 2, and the outer two 3.6 apart, beyond it.
    // What starts on one side can reach the other only through the middle.
    CCreature& left = game.Dummy({4, 10, 0});
    CCreature& middle = game.Dummy({5.8f, 10, 0});
    CCreature& right = game.Dummy({7.6f, 10, 0});
    // Effects that spread spare friends, and these belong to no faction.
    for (CCreature* dummy : {&left, &middle, &right})
        dummy->m_pAI->m_nFaction = Faction::Count;
    const auto losses = [&] {
        std::vector<int> lost;
        // The exchange restores full health while it reads the loss, so each call tells what was
        // lost since the one before.
        for (CCreature* dummy : {&left, &middle, &right})
            lost.push_back(game.Health - static_cast<int>(std::exchange(dummy->m_fHealth, game.Health)));
        return lost;
    };
    const auto apply = [](CCreature& target, std::unique_ptr<CGameEffect> effect) {
        // The target is its own caster here, which matters because the area rows spare or include
        // the caster.
        effect->SetCreator(target.GetId());
        target.ApplyEffect(std::move(effect));
    };

    // The middle one sets off a wave round each neighbour, which spares him as its caster.
    apply(middle, Effect("area", 2));
    EXPECT_EQ(losses(), (std::vector{0, 0, 0}));
    apply(left, Effect("area", 2));
    // The wave from the left reaches the middle, whose own wave reaches left and right. The left
    // is spared as the caster, so the right alone loses 1.
    EXPECT_EQ(losses(), (std::vector{0, 0, 1}));

    apply(left, Effect("contagion", 1, 1));
    EXPECT_EQ(losses(), (std::vector{10, 10, 10})) << "each is infected once";

    apply(middle, Effect("area", 4));
    apply(middle, Effect("several", 2));
    EXPECT_TRUE(middle.ApplyEffect(Effect("drain_health", 1))) << "the list works again after a circle";

    // The child drives out all timed effects, among which its countdown still stands.
    auto countdown = Effect("countdown", RowNamed(RulesTable::Effects, "debilitation"), 0.5f);
    // The string carries the parameter for the effect that the countdown starts, here debilitation
    // 2.
    countdown->SetString(0, CExoString(Smoke));
    right.ApplyEffect(std::move(countdown));
    ASSERT_TRUE(game.RunUntil([&] { return right.m_fTimeFactor != 1; }, 1));
    EXPECT_FLOAT_EQ(right.m_fTimeFactor, 0.45f);
    EXPECT_FALSE(right.m_pEffects->FindEffect(EffectType::CountdownEffect));
}

} // namespace
