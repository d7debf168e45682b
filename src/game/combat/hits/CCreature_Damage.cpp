// How much damage a creature deals and takes, and how it reacts to a hit.

#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CGameOptions.h"
#include "game/combat/CCdFighter.h"
#include "game/combat/CCombat.h"
#include "game/combat/CFocus.h"
#include "game/combat/hits/CKnockbackInfo.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/moves/CCombatInput.h"
#include "game/combat/moves/CombatButtons.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/player/CPlayerCreature.h"

#include <algorithm>

namespace {

constexpr float Percent = 100;

// Rows of the base animation table. The reaction to a heavy hit stands two rows after that to a light one.
namespace Reaction {
enum : int {
    Head = 0,
    Belly = 4,
    HeadFromBehind = 10,
    Back = 12,
    FirstArm = 14, // then the other three halves of the arms, four rows apart
    Leg = 158,
    RightShin = 162,
    Heavy = 2,
    RowsPerArmPart = 4,

    Blocked = 72,
    BlockedStanding = 75,
    BlockedInSlowMotion = 1, // is added to either
};
}

// Each call converts back to a whole number, so a chain of factors loses its fraction at every
// step and their order can change the result.
int Scaled(int damage, float factor) {
    return FloatToInt(static_cast<float>(damage) * factor);
}

// The option for the player's damage never reduces a real hit to nothing: 5 points at an option of
// 0.1 still deal 1. A value below 1 after the style's factor is returned as it is, so 0 stays 0.
int DamageGiven(const CCreature& attacker, int damage, float styleFactor) {
    const int scaled = Scaled(damage, styleFactor);
    return scaled < 1 || !attacker.IsPlayer() ? scaled
                                              : std::max(Scaled(scaled, Options().GetDamageFromPC()), 1);
}

// A creature without a valid style resists nothing.
int ResistanceOf(const CCreature& creature, unsigned attackerStyle, CObjectId attacker) {
    const CStyleDescriptor* style = creature.GetValidStyleDescriptor();
    return style ? style->GetResistances(static_cast<int>(attackerStyle), attacker) : 0;
}

// The most damage of this kind that the creature's block stops.
int BlockAbsorption(const CCreature& creature, Stat stat) {
    const CStyleDescriptor* style = creature.GetValidStyleDescriptor();
    const CStyleStorage* moves = style ? FindStyleMoves(style->m_nStyleId) : nullptr;
    // Without a style or its moves, the block stops nothing.
    if (!moves)
        return 0;

    // The damage columns of the block's own row serve as its strength: 20 in m_nHealth with a
    // style factor of 1.5 stops up to 30.
    const CAnimMoveStorage& block =
        StyleAnimation(style->m_nStyleId, moves->GetAnimationOfMove(CStyleStorage::BlockRow));
    switch (stat) {
    case Stat::Health:
        return Scaled(block.m_nHealth, style->m_fStyleHealthBlk);
    case Stat::Chi:
        return Scaled(block.m_nChi, style->m_fStyleChiBlk);
    case Stat::Focus:
        return Scaled(block.m_nFocus, style->m_fStyleFocusBlk);
    case Stat::Drunk:
        return Scaled(block.m_nDrunk, style->m_fStyleDrunkBlk);
    default:
        return 0;
    }
}

// Only the player's input listens for this, so other blockers are left out.
void ReportBlockedHit(const CCreature& blocker) {
    if (blocker.IsPlayer())
        Combat().m_pCombatInput->FireMonitoredButtonEvent(CombatButton::BlockedHit, ButtonEvent::BlockedHit);
}

// Picks a row of the base animation table. The side matters only for belly, chest and head, and
// the weight only for those from the front and for arms.
int ReactionToHit(int limb, bool fromFront, bool heavy) {
    const int weight = heavy ? Reaction::Heavy : 0;
    switch (limb) {
    case Limb::LeftUpperArm:
    case Limb::LeftForearm:
    case Limb::RightUpperArm:
    case Limb::RightForearm:
        // Relies on the arm limbs being numbered from 0 in the order of the rows. A heavy hit on
        // limb 1 gives 14 + 1 * 4 + 2 = 20.
        return Reaction::FirstArm + limb * Reaction::RowsPerArmPart + weight;
    case Limb::LeftThigh:
    case Limb::LeftShin:
    case Limb::RightThigh:
        return Reaction::Leg;
    case Limb::RightShin:
        return Reaction::RightShin;
    case Limb::Belly:
        return fromFront ? Reaction::Belly + weight : Reaction::Back;
    case Limb::Chest:
        return fromFront ? Reaction::Head + weight : Reaction::Back;
    case Limb::Head:
        return fromFront ? Reaction::Head + weight : Reaction::HeadFromBehind;
    default:
        return Reaction::Head;
    }
}

} // namespace

// Applies the style's factor, the flat bonus and the focus factor in this order. With 20 damage, a
// factor of 1.5, a bonus of 5 and a focus factor of 2, that makes 30, 35 and then 70. The player's
// options and style bonus follow.
int CCreature::ModifyDamageHealthGiven(int damage) {
    int dealt = Scaled(damage, GetCurrentStyleDescriptor()->m_fStyleHealthOpp);
    // The status keeps its value unsigned; the cast lets a negative bonus lower the damage.
    if (GetStatus(Status::DamageIncrease))
        dealt = FloatToInt(static_cast<double>(dealt) +
                           static_cast<int32_t>(GetStatusFlag(Status::DamageIncrease)));
    if (App().m_oidFocusCreature == GetId())
        dealt = Scaled(dealt, m_cFocus->m_fDamage);
    const CPlayerCreature* player = AsCPlayerCreature();
    // Returning here keeps a hit of 0 from being raised to 1 at the end.
    if (dealt < 1 || !player)
        return dealt;

    dealt = Scaled(dealt, Options().GetDamageFromPC());
    const CStyleGroup* style = FindStyleGroup(GetCurrentStyle());
    // A type of -1 means that the player has no such bonus.
    if (style && player->m_nStyleTypeDamageType != -1 && style->m_nType == player->m_nStyleTypeDamageType)
        dealt = Scaled(dealt, player->m_fStyleTypeDamageFactor);
    return std::max(dealt, 1);
}

// Chi, focus, drunk and effect amounts take the style's factor and the player's option, but
// neither the DamageIncrease bonus nor the focus factor that health damage gets.
int CCreature::ModifyDamageChiGiven(int damage) {
    return DamageGiven(*this, damage, GetCurrentStyleDescriptor()->m_fStyleChiOpp);
}

int CCreature::ModifyDamageFocusGiven(int damage) {
    return DamageGiven(*this, damage, GetCurrentStyleDescriptor()->m_fStyleFocusOpp);
}

int CCreature::ModifyDamageDrunkGiven(int damage) {
    return DamageGiven(*this, damage, GetCurrentStyleDescriptor()->m_fStyleDrunkOpp);
}

int CCreature::ModifyDamageEffectGiven(int damage) {
    return DamageGiven(*this, damage, GetCurrentStyleDescriptor()->m_fStyleEffectOpp);
}

// Works through resistance, block, the creature's remaining chi or drunk, and the player's amulet
// and option. It sets fullyBlocked only to true, so the caller must start it at false.
float CCreature::ModifyDamageTaken(Stat stat, float damage, unsigned attackerStyle, CObjectId attacker,
                                   bool applyResistance, bool ignoreBlock, bool& fullyBlocked) {
    // The resistance is a percentage: 25 turns 40 damage into 30, and a negative one adds to it.
    if (applyResistance && !m_bResistanceOverride)
        damage -= static_cast<float>(ResistanceOf(*this, attackerStyle, attacker)) * damage / Percent;

    int absorbed = 0;
    if (GetStatus(Status::Blocking)) {
        ReportBlockedHit(*this);
        // A move that ignores the block is still reported to the player as a blocked hit.
        absorbed = ignoreBlock ? 0 : BlockAbsorption(*this, stat);
    }
    // The block is a threshold and not a deduction: with 20 absorbed, 20 damage is stopped, but 30
    // passes whole. Damage that resistance has brought to 0 ends here too, even without a block.
    if (damage <= static_cast<float>(absorbed)) {
        fullyBlocked = true;
        return 0;
    }

    // The target can't lose more chi or drunk than it has; health and focus aren't capped here.
    if (stat == Stat::Chi)
        damage = std::min(damage, m_fChi);
    else if (stat == Stat::Drunk)
        damage = std::min(damage, m_fDrunk);
    const CPlayerCreature* player = AsCPlayerCreature();
    if (damage <= 0 || !player)
        return damage;
    damage = player->m_cAmulet.AdjustDamage(damage, static_cast<unsigned char>(stat));
    // The minimum of 1 holds only for damage that was above 0 before the amulet.
    return std::max(damage * Options().GetDamageToPC(), 1.f);
}

// Besides giving the resistance, this plays the reaction to the block. A block adds to the
// resistance: 10 from the style and an effect amount of 20 at a factor of 1.5 return 40.
int CCreature::GetEffectResistance(unsigned attackerStyle, int ignoreBlock, CObjectId attacker,
                                   int& blocked) {
    const int resistance = ResistanceOf(*this, attackerStyle, attacker);
    blocked = !ignoreBlock && GetStatus(Status::Blocking) && m_pCombatAnimation;
    if (!blocked)
        return resistance;

    ReportBlockedHit(*this);
    // Read before the reaction is played, since this is the row of the animation that runs now.
    const int strength =
        StyleAnimation(GetCurrentStyle(), m_pCombatAnimation->GetCurrentAnimationIndex()).m_nEffectAmount;
    // With damage 0 and a blocking creature, the blocked reaction is chosen and the limb and side
    // don't matter.
    const HitReaction reaction = ResolveDamageAnimation(0, 0, false);
    m_pCombatAnimation->PlayDamageAnimation(reaction.animation, reaction.kind, 0);
    return resistance + Scaled(strength, GetCurrentStyleDescriptor()->m_fStyleEffectBlk);
}

CCreature::HitReaction CCreature::ResolveDamageAnimation(int damage, int collider, bool fromFront) {
    if (damage == 0 && GetStatus(Status::Blocking)) {
        // Gives 75 or 72, and one more for a creature other than the focused one in focus mode, so
        // 76 or 73.
        const int animation =
            m_nBlockAnimation == CombatAnim::Block ? Reaction::BlockedStanding : Reaction::Blocked;
        const bool slowed = App().IsInFocusMode() && App().m_oidFocusCreature != GetId();
        return {animation + (slowed ? Reaction::BlockedInSlowMotion : 0), ElementKind::BlockReaction};
    }

    // Heavy means damage of at least GetHealthBase(). The sign is tested before the cast, which
    // would make a negative number huge.
    const bool heavy = GetHealthBase() > 0 && damage > 0 && static_cast<uint32_t>(damage) >= GetHealthBase();
    const int animation = ReactionToHit(collider, fromFront, heavy);
    if (collider != Limb::LeftShin && collider != Limb::RightShin)
        return {animation, ElementKind::HitReaction};
    // A hit on a shin plays as a Move and not as a HitReaction, with the knockback row cleared
    // first.
    m_pKnockbackInfo->m_nKnockbackRow = 0;
    return {animation, ElementKind::Move};
}
