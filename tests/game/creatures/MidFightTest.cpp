/*
 * Runs a fight frame by frame and disturbs a foe in it, which is deleted, transformed, poisoned to
 * death or sent away by a script. In the first test a lambda adds a fresh attacker, waits until
 * its blow has begun and lets half a second more pass before the test deletes or transforms it.
 */
#include "game/combat/Arena.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/creatures/CreatureBench.h"

namespace {

bool IsAttacking(const CCreature& foe) {
    return foe.m_pCombatAnimation->GetCurrentAnimationType() == ElementKind::Move;
}

TEST(CreatureInAFight, MayBeRemovedChangedOrPoisonedInTheMiddleOfItsBlow) {
    constexpr int DamageOverTime = 3, Poison = 1;
    Arena arena;
    Arena::Toughen(*Player());
    // The fight goes on when the others have gone.
    arena.AddFoe("sandbag", {17, 37, 0}).DisableCreatureCombatAIFromScripting(true);
    const auto attacker = [&]() -> CCreature& {
        CCreature& foe = arena.AddFoe("brawler", Player()->GetPosition() + Vector{-1.5f, 0, 0});
        arena.Step(3);
        Player()->m_TargetingSystem->SetMainCombatTarget(foe.GetId());
        EXPECT_TRUE(arena.RunUntil([&] { return IsAttacking(foe); }, 20));
        arena.Run(0.5f);
        return foe;
    };
    ASSERT_TRUE(arena.BeginFight());

    // Only the id is kept, since the creature itself is deleted before the checks. The sandbag's
    // combat AI is off, so health that stays exactly equal means the interrupted blow never
    // landed.
    const CObjectId removed = attacker().GetId();
    const float health = Player()->m_fHealth;
    Objects().DeleteGameObject(removed);
    arena.Run(1);
    EXPECT_EQ(Player()->m_fHealth, health);
    EXPECT_NE(Arena::Target(), removed);

    CCreature& foe = attacker();
    foe.IlluminationSet({0, 1, 0}, 0.5f);
    foe.Transform(CreatureBench::Ysolt, -1);
    arena.Run(1);
    EXPECT_TRUE(foe.IsInCombatMode());

    foe.SetHealth(2);
    foe.ApplyEffect(CreatureBench::Effect(DamageOverTime, Poison, 10));
    ASSERT_TRUE(arena.RunUntil([&] { return foe.GetDead(); }));
    arena.Run(0.5f);
    // Taken half a second after the death, so only later sliding counts, which must stay under
    // 0.01 in two seconds.
    const Vector grave = foe.GetPosition();
    arena.Run(2);
    EXPECT_LT(FlatDistance(foe.GetPosition(), grave), 0.01f);
}

TEST(CreatureInAFight, TurnsAndWalksWhereAScriptSendsItAlsoWhenItMayNotFight) {
    constexpr Vector Behind{10, 37, 0};
    Arena arena;
    CCreature& foe = arena.AddFoe("sandbag", {10, 34, 0});
    ASSERT_TRUE(arena.BeginFight());
    foe.DisableCreatureCombatAIFromScripting(true);
    // The goal lies 3 away, from 34 to 37 on y.
    foe.AddMoveToPointAction(NewActionGroup, Behind, {}, MoveMode::Run);
    EXPECT_TRUE(arena.RunUntil([&] { return FlatDistance(foe.GetPosition(), Behind) < 0.1f; }, 4));
}

} // namespace
