// Which of its style's moves a creature attacks with.

#include "core/base/CExoBase.h"
#include "game/Game.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/Fighters.h"
#include "game/combat/ai/AITables.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/ai/Probabilities.h"
#include "game/combat/moves/CombatButtons.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/creatures/CreatureCrust.h"
#include "game/player/CPlayerCreature.h"

#include <algorithm>

namespace {

constexpr int SpellRangeColumn = 4;
// How many buckets DoAttack draws before it gives up.
constexpr int Attempts = 5;
// How far the gap may lie outside a move's reach, in the passes over a bucket.
constexpr float ReachTolerances[] = {1, 3, 5};
constexpr float AreaAttackEndangers = 2;
// With this much aggressiveness a weak move is made twice.
constexpr int AggressivenessPerRepeat = 5;

// A move with its rows from both tables. The pointers refer to the tables themselves, so an
// AttackMove owns nothing.
struct AttackMove {
    int row;
    int animation;
    const CMoveStorage* move;
    const CAnimMoveStorage* values;

    bool IsFallback() const { return values->m_nMoveType == MoveType::FallbackAttack; }
    bool IsAreaAttack() const { return move->m_nButtons == MoveButton::BothAttacks; }
};

// The row must be one of the style's.
AttackMove MoveAt(int style, int row) {
    const CStyleStorage& moves = *FindStyleMoves(style);
    const int animation = moves.GetAnimationOfMove(row);
    return {row, animation, moves.GetMove(row), &StyleAnimation(style, animation)};
}

std::vector<AttackMove> AllAttacksOf(int style) {
    std::vector<AttackMove> attacks;
    const CStyleStorage* moves = FindStyleMoves(style);
    // Without a move table for the style, the loop ends at once and the list stays empty.
    for (int row = 0; moves && row < moves->GetCount(); ++row)
        if (const AttackMove move = MoveAt(style, row); move.values->IsAttack())
            attacks.push_back(move);
    return attacks;
}

// Those that the creature has learned, and can make without charging chi.
std::vector<AttackMove> UsableAttacksOf(const CCreature& creature) {
    const CStyleDescriptor* style = creature.GetValidStyleDescriptor();
    if (!style)
        return {};
    std::vector<AttackMove> attacks = AllAttacksOf(style->m_nStyleId);
    std::erase_if(attacks, [&](const AttackMove& attack) {
        // Every flag that the move asks for must be among the style's advances. If it needs binary
        // 110 and the style has 010, then 100 is left over and the move is dropped.
        return attack.move->m_nAnimIndex == 0 || attack.move->m_nChiChargeLevels >= 1 ||
               (attack.move->m_nDescriptorFlags & ~style->m_nStyleAdvanceInfo) != 0;
    });
    return attacks;
}

std::optional<uint32_t> ButtonsOf(FavoredMove favored) {
    switch (favored) {
    case FavoredMove::Fast:
        return MoveButton::FirstAttack;
    case FavoredMove::Slam:
        return MoveButton::SecondAttack;
    case FavoredMove::Area:
        return MoveButton::BothAttacks;
    default:
        return std::nullopt;
    }
}

// The bystander's own view decides: it is asked how it rates the attacker, not the other way
// round.
bool WouldHitBystander(CCreature& attacker) {
    std::vector<CCreature*> others = CreaturesOfArea();
    if (Player())
        others.push_back(Player());
    return std::ranges::any_of(others, [&](const CCreature* other) {
        if (other == &attacker || DistanceBetween(attacker, *other) > AreaAttackEndangers)
            return false;
        const TargetValidity rating = other->m_TargetingSystem->GetCombatTargetValidity(&attacker, false);
        return rating == TargetValidity::Friendly || rating == TargetValidity::Neutral;
    });
}

} // namespace

// Has to run before FindAttackingMoves, which sorts by the limits set here. The average range and
// the cheapest chi cost are found in the same pass.
void CCombatAI::SetDamageRanges() {
    std::vector<int> damages;
    float rangeSum = 0;
    int rangeCount = 0;
    m_bHasFallbackMoves = false;
    m_nMinChiCost = 0;
    for (const AttackMove& attack : UsableAttacksOf(*m_pCreature)) {
        // Attacks with an effect have a bucket of their own, so their damage doesn't shift the
        // limits.
        if (attack.values->m_nEffectRow < 0)
            damages.push_back(attack.values->m_nHealth);
        // Moves that cost nothing are passed over, so 0 in the end means that no usable attack
        // needs chi.
        if (const int cost = attack.move->m_nChiCost;
            cost > 0 && (m_nMinChiCost == 0 || cost < m_nMinChiCost))
            m_nMinChiCost = cost;
        if (attack.IsFallback()) {
            // The average leaves out fallback attacks, and area attacks too unless the creature
            // has the quickest reflexes, since MayUseAreaAttack refuses them to others.
            m_bHasFallbackMoves = true;
        } else if (!attack.IsAreaAttack() || m_nRankReflex == QuickestReflex) {
            rangeSum += GetMoveMaxRange(attack.animation, m_pCreature->GetCurrentStyle());
            ++rangeCount;
        }
    }

    const int least = damages.empty() ? 0 : std::ranges::min(damages);
    const int most = damages.empty() ? 0 : std::ranges::max(damages);
    // Splits the span of damages in three. From 10 to 40 a third is 10, which gives the limits 20
    // and 31: below 20 is weak, 20 to 30 medium, and 31 or more strong.
    const int third = (std::abs(most) - std::abs(least)) / 3;
    m_nDamageLow = least + third;
    m_nDamageHigh = least + 2 * third + 1;
    // A style without attacks that count gets an average of 0 instead of a division by zero.
    m_fAvgRange = rangeSum / static_cast<float>(std::max(rangeCount, 1));
    m_fAvgRangePlus = m_fAvgRange + 1;
}

void CCombatAI::FindAttackingMoves() {
    m_lstAttackMoves = {};
    if (m_pCreature->IsPlayer())
        return;
    for (const AttackMove& attack : UsableAttacksOf(*m_pCreature)) {
        const int damage = std::abs(attack.values->m_nHealth);
        // Medium is what remains when no test below applies. If all damages are 10, the limits are
        // 10 and 11 and every such attack lands here. An attack without damage counts as strong.
        Bucket bucket = MediumMoves;
        if (attack.values->m_nEffectRow >= 0)
            bucket = EffectMoves;
        else if (damage == 0 || damage >= m_nDamageHigh)
            bucket = StrongMoves;
        else if (damage < m_nDamageLow)
            bucket = WeakMoves;
        m_lstAttackMoves[bucket].push_back(attack.row);
    }
}

// Pushes at most one step, and may push none. A favoured move is taken whatever the gap, because
// the queue sees to the distance before it is sent.
void CCombatAI::DoAttack(FavoredMove favored) {
    if (!GetTarget())
        return;

    const auto own = static_cast<FavoredMove>(m_pCreature->m_nFavoredMove);
    if (const std::optional<int> move = DoFavoredMoveLookup(own != FavoredMove::None ? own : favored))
        return m_pQueue->Push({*move, AIStepType::Attack, 1});
    // The caller wanted this kind of move or nothing. When only the creature's own preference
    // found no match, the draw below goes on.
    if (favored != FavoredMove::None)
        return;

    for (int attempt = 0; attempt < Attempts; ++attempt) {
        const std::optional<Bucket> bucket = DrawBucket();
        if (!bucket)
            return;
        const std::vector<int> candidates = FindCandidates(*bucket);
        // Another attempt may draw a different bucket, or the same one again.
        if (candidates.empty())
            continue;
        const int move = candidates[g_pExoBase->Random(static_cast<uint32_t>(candidates.size()))];
        // Integer division, with a larger divisor for stronger buckets. An aggressiveness of 9
        // gives 9 / 5 + 1 = 2 weak moves, but 9 / 10 + 1 = 1 medium one.
        const int times = m_nAggressiveness / (AggressivenessPerRepeat * (*bucket + 1)) + 1;
        return m_pQueue->Push({move, AIStepType::Attack, static_cast<float>(times)});
    }
}

// Asks about the cheapest attack that costs chi, not about a certain move.
bool CCombatAI::CanPayChi() const {
    return FloatToInt(m_pCreature->m_fChi) >= m_nMinChiCost;
}

std::optional<int> CCombatAI::DoFavoredMoveLookup(FavoredMove favored) const {
    const std::optional<uint32_t> buttons = ButtonsOf(favored);
    if (!buttons)
        return std::nullopt;

    std::vector<int> matches;
    for (const AttackMove& attack : AllAttacksOf(m_pCreature->GetCurrentStyle()))
        if (attack.move->m_nButtons == *buttons &&
            (!m_bHasFallbackMoves || attack.IsFallback() != CanPayChi()))
            matches.push_back(attack.row);
    if (matches.empty())
        return std::nullopt;
    // A creature with a heal rank takes the match furthest down the table, and others take a
    // random one.
    return m_nRankHeal != 0 ? matches.back() : matches[RandomInteger(0, static_cast<int>(matches.size()))];
}

// Every bucket that holds a move is as likely as any other.
std::optional<CCombatAI::Bucket> CCombatAI::DrawBucket() const {
    std::vector<Bucket> filled;
    for (const Bucket bucket : {WeakMoves, MediumMoves, StrongMoves, EffectMoves})
        if (!m_lstAttackMoves[bucket].empty())
            filled.push_back(bucket);
    if (filled.empty())
        return std::nullopt;
    return filled[RandomInteger(0, static_cast<int>(filled.size()))];
}

// The moves whose reach fits the gap best. When none comes near, the creature takes any and walks up.
std::vector<int> CCombatAI::FindCandidates(Bucket bucket) {
    const int style = m_pCreature->GetCurrentStyle();
    // Each pass allows more. A move that reaches from 2 to 4 is out at a gap of 6.5 with a
    // tolerance of 1, which ends at 5, but fits with 3, which ends at 7.
    for (const float tolerance : ReachTolerances) {
        std::vector<int> candidates;
        bool someOutOfReach = false;
        for (const int row : m_lstAttackMoves[bucket]) {
            if (!CanExecuteMove(row))
                continue;
            const AttackMove attack = MoveAt(style, row);
            if (m_fGap < GetMoveMinRange(attack.animation, style) - tolerance ||
                m_fGap > GetMoveMaxRange(attack.animation, style) + tolerance)
                someOutOfReach = true;
            else if (!(attack.IsFallback() && CanPayChi()) && (!attack.IsAreaAttack() || MayUseAreaAttack()))
                candidates.push_back(row);
        }
        // If nothing was out of reach, a wider tolerance can't help, so the empty list goes back
        // and DoAttack draws again.
        if (!candidates.empty() || !someOutOfReach)
            return candidates;
    }
    // Here the moves are unfiltered, also by cost. SendAttack checks the cost again before the
    // move is made.
    return m_lstAttackMoves[bucket];
}

bool CCombatAI::MayUseAreaAttack() const {
    // An aggressive throw skips the look at bystanders. A selected henchman never makes area
    // attacks.
    return m_nRankReflex == QuickestReflex && !m_pCreature->GetIsSelectedHenchman() &&
           (ThrowForAggressiveness() || !WouldHitBystander(*m_pCreature));
}

// Not a pure query: when the chi falls short, it also shows an effect on the creature. Health is
// tested first, so a lack of it shows nothing.
bool CCombatAI::CanExecuteMove(int move) {
    const CMoveStorage* costs = FindStyleMove(m_pCreature->GetCurrentStyle(), move);
    // A cost of 0 is always met, whatever the stat.
    const auto lacks = [](float stat, int cost) { return cost > 0 && FloatToInt(stat) < cost; };
    if (!costs || lacks(m_pCreature->m_fHealth, costs->m_nHealthCost))
        return false;
    if (lacks(m_pCreature->m_fChi, costs->m_nChiCost)) {
        CCrustEffect::Create(CreatureCrust::OutOfChi, m_pCreature->GetId(), EffectLodability::Lodable,
                             CCrustEffect::DurationOfAnimation);
        return false;
    }
    return !lacks(m_pCreature->m_fDrunk, costs->m_nDrunkCost);
}

float CCombatAI::GetMoveMaxRange(int animation, int style) const {
    // Without a row to look up, the average of the style's attacks has to do.
    if (animation < 0)
        return m_fAvgRange;

    const CAnimMoveStorage& values = StyleAnimation(style, animation);
    const float spellRange =
        values.m_nSpell > 0 ? TableRow(RulesTable::Spells, values.m_nSpell).Float(SpellRangeColumn) : 0;
    // A spell with a range of its own replaces the animation's reach: 10 with a style multiplier
    // of 1.5 gives 15.
    const float range = spellRange > 0 ? spellRange * m_pCreature->GetCurrentStyleDescriptor()->m_fRangeMult
                                       : values.m_fMaxRange;
    return range + DifficultyRow().Float(DifficultyColumn::ExtraRange);
}

float CCombatAI::GetMoveMinRange(int animation, int style) const {
    if (animation < 0)
        return 0;
    // The difficulty adds the same amount to both ends, so the span in which a move fits shifts
    // outward and doesn't widen.
    return StyleAnimation(style, animation).m_fMinRange + DifficultyRow().Float(DifficultyColumn::ExtraRange);
}
