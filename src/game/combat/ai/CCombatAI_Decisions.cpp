// Choosing what to do next, and planning everything but attacks.

#include "engine/animation/Random.h"
#include "game/Game.h"
#include "game/animation/CCreatureAppearance.h"
#include "game/app/CAppBase.h"
#include "game/combat/CCombat.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/ai/Probabilities.h"
#include "game/combat/moves/CCombatAnimationElement.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/player/CPlayerCreature.h"

#include <algorithm>

using enum CombatAIState;

namespace {

constexpr int HealAnimation = 127;
constexpr int DefencelessIdleAnimation = 116;

// Those who wait in the background idle instead of making most of their attacks.
constexpr float BackgroundAttacksIdled = 0.6f;
constexpr float HealthBracket = 0.2f;
// The upper ends of the rows of ModifierGroup::Gap.
constexpr float GapBrackets[] = {0.5f, 1, 2, 3};

constexpr float CloseGap = 1;
constexpr float EvaderSkipsBlock = 0.2f;
constexpr float ChanceToEvadeInsteadOfBlock = 0.4f;
constexpr float ChanceToStepBackFromBlock = 0.3f;
constexpr float StepBackFromBlockWithin = 3;
constexpr float BlockStepBack = 1;
// A base Block probability above this keeps DoBlock from stepping back first.
constexpr float NearlyAlwaysBlocks = 0.98f;
constexpr int ShortestBlock = 45;
// Shorter than ShortestBlock, so a creature without m_bTargeted lowers its guard sooner than one
// with it.
constexpr int BackgroundBlockFrames = 25;

constexpr float HealsBelowRatio = 0.8f;
constexpr float WanderChance = 0.05f;
constexpr float ChanceToApproach = 0.7f;
constexpr float BackgroundChanceToCircle = 0.6f;
constexpr float BackgroundChanceToStepBack = 0.3f;
constexpr float BackgroundChanceToApproach = 0.1f;
constexpr float BackgroundStepBeyondSpace = 0.5f;
constexpr float ChanceToCircleLeft = 0.7f;
constexpr int LongestCircle = 5;
constexpr int LongestBackgroundCircle = 3;

// The first value to beat in DoSwitchStyle, so a style with a resistance below -100 is not
// considered.
constexpr int WorstResistance = -100;
constexpr int ChiStyleType = 2;
constexpr size_t MostStyleCandidates = 10;
constexpr float ChanceToToggleFocus = 0.3f;

// A whole number of metres, from 1 on.
float RandomDistance(int longest) {
    return static_cast<float>(RandomInteger(1, longest));
}

// Moves the whole share of one state to Attack, or to Move if the creature has no chance to
// attack, so the sum stays the same. With Attack at 0.5 and Heal at 0.2, giving up Heal leaves
// Attack at 0.7 and Heal at 0.
void GiveToAttackOrMove(PerState<float>& probabilities, CombatAIState from) {
    probabilities[probabilities[Attack] > 0 ? Attack : Move] += std::exchange(probabilities[from], 0.f);
}

// Shifts probability without changing its sum. Healing and style switches go to Move, since DoHeal
// and DoSwitchStyle would do nothing for a creature without m_bTargeted. An Attack of 0.5 then
// splits into 0.2 that stays and 0.3 that goes to Idle.
void HoldBack(PerState<float>& probabilities) {
    probabilities[Move] +=
        std::exchange(probabilities[Heal], 0.f) + std::exchange(probabilities[SwitchStyle], 0.f);
    const float idled = probabilities[Attack] * BackgroundAttacksIdled;
    probabilities[Attack] -= idled;
    probabilities[Idle] += idled;
}

// Takes the share of the states marked 1 and divides it evenly among those marked 0, whatever they
// had before, so a state at 0 gets a part too. If two avoided states held 0.4 together and four
// others remain, each of the four gains 0.1.
void SpreadAvoidedStates(PerState<float>& probabilities, const PerState<int>& avoided) {
    float givenUp = 0;
    for (size_t state = 0; state < CombatAiStateCount; ++state)
        if (avoided[state] == 1 && probabilities[state] > 0)
            givenUp += std::exchange(probabilities[state], 0.f);

    // This is 0 when all states are avoided, but then no state is marked 0 and the division below
    // isn't reached.
    const auto others = static_cast<float>(CombatAiStateCount - std::ranges::count(avoided, 1));
    for (size_t state = 0; state < CombatAiStateCount; ++state)
        if (avoided[state] == 0)
            probabilities[state] += givenUp / others;
}

// 1, and 1 more for each percent of the base that the last damage took.
double DamageWeight(const CCreature& creature, Stat stat, uint32_t base) {
    // The sign of the damage is dropped, and a base of 0 counts as 1 to avoid dividing by zero.
    // Damage of 20 from a base of 200 gives 11.
    const double damage = creature.GetLastDamageAmountByType(static_cast<int>(stat));
    return std::abs(damage) / std::max(base, 1u) * 100 + 1;
}

} // namespace

// A pattern step that falls due uses up the whole decision, so no state is drawn then. The chosen
// method may still find its conditions unmet and queue nothing, so a decision doesn't guarantee a
// new plan.
void CCombatAI::TakeCombatDecision() {
    if (!GetTarget() || FollowAttackPattern())
        return;

    switch (SelectState()) {
    case Attack:
        return DoAttack();
    case Block:
        return DoBlock(true);
    case Heal:
        return DoHeal();
    case Move:
        return DoMove();
    case SwitchStyle:
        return DoSwitchStyle();
    case Idle:
        return DoIdle();
    }
}

// Reads the steps as pairs: how many decisions to let pass, then how many frames to pause. With
// the pair 3, 40, three calls return false and leave the choice to SelectState, and the fourth
// queues 40 frames of idling and returns true.
bool CCombatAI::FollowAttackPattern() {
    if (!m_bTargeted || m_lstPatternSteps.empty()) {
        // Losing m_bTargeted starts the pattern over, so it resumes from its first pair later on.
        m_nPatternCounter = 0;
        m_nPatternIndex = 0;
        return false;
    }
    if (m_nPatternCounter < m_lstPatternSteps[m_nPatternIndex]) {
        ++m_nPatternCounter;
        return false;
    }

    // Needs a list of even length, because the index stands on the first half of a pair. It moves
    // on by 2 and wraps around: four entries give 0, 2, 0.
    const int pause = m_lstPatternSteps[m_nPatternIndex + 1];
    m_nPatternCounter = 0;
    m_nPatternIndex = (m_nPatternIndex + 2) % m_lstPatternSteps.size();
    if (m_afBaseProb[Block] == 1)
        DoBlock(true);
    else
        InsertPatternIdle(pause);
    return true;
}

CombatAIState CCombatAI::SelectState() {
    // Kept in a member rather than a local, because CheckAdvancedEvasionRules reads the Block
    // entry of the last decision.
    m_afStateProb = GetStateProbabilities();
    return static_cast<CombatAIState>(SelectIndexUsingCDF(m_afStateProb));
}

// Works on a copy, so the base probabilities survive from one decision to the next. The order
// matters: the modifiers come first, then states the creature has no means for are emptied, and
// the avoided states go last, so that nothing added earlier can bring them back.
PerState<float> CCombatAI::GetStateProbabilities() {
    PerState<float> probabilities = m_afBaseProb;
    UpdateProbabilities(probabilities);

    if (m_pCreature->GetNumValidStyles() <= 1)
        GiveToAttackOrMove(probabilities, SwitchStyle);
    if (m_nRankHeal == 0)
        GiveToAttackOrMove(probabilities, Heal);

    // A player who has chosen no target may be attacked by all.
    const CPlayerCreature* player = GetTarget() ? GetTarget()->AsCPlayerCreature() : nullptr;
    // Healers and the selected henchman are exempt, and keep their full probabilities even without
    // m_bTargeted.
    const bool waitsItsTurn = !m_bTargeted && m_nRankHeal == 0 && !m_pCreature->GetIsSelectedHenchman();
    if (waitsItsTurn && (!player || player->m_bTargetLock))
        HoldBack(probabilities);

    SpreadAvoidedStates(probabilities, m_anAvoidState);
    return probabilities;
}

// Sums the modifiers of the rows that apply, group by group, and applies the sum once at the end.
// Without a target the probabilities stay as they are.
void CCombatAI::UpdateProbabilities(PerState<float>& probabilities) {
    const CCreature* target = GetTarget();
    if (!target)
        return;

    const CProbabilityModifiers& table = Combat().m_ProbabilityModifiers;
    PerState<float> modifiers{};
    for (int number = 0; number < ModifierGroupCount; ++number) {
        const auto group = static_cast<ModifierGroup>(number);
        for (int row = 0; row < table.GetRowCount(group); ++row) {
            if (!ModifierApplies(group, row, *target))
                continue;
            // A row of priority 0 wipes what was summed so far, adds its own values and ends its
            // group. Later groups still add to it or may overrule it in turn. If earlier rows gave
            // Attack 10 and such a row gives Block 50, the sum goes on with Block 50 alone.
            const bool overrules = table.GetModifierPriority(group, row) == 0;
            if (overrules)
                modifiers = {};
            for (size_t state = 0; state < CombatAiStateCount; ++state)
                modifiers[state] += static_cast<float>(
                    table.GetModifierProbability(group, static_cast<CombatAIState>(state), row));
            if (overrules) {
                // Plans are dropped just when a status has changed. Without this check a lasting
                // status would empty the queue at each decision.
                if (m_bStatusChanged)
                    DropPlans();
                break;
            }
        }
    }
    ApplyModifiers(probabilities, modifiers);
}

// What a row number means depends on the group: a status, a level of aggressiveness, a bracket or
// a style.
bool CCombatAI::ModifierApplies(ModifierGroup group, int row, const CCreature& target) const {
    switch (group) {
    case ModifierGroup::OwnStatus:
        return HasStatus(static_cast<Status>(row));
    case ModifierGroup::TargetStatus:
        return target.GetStatus(static_cast<Status>(row));
    case ModifierGroup::Aggressiveness:
        return row == m_nAggressiveness;
    // The lower end of a bracket is excluded and the upper one included, so a ratio of 0.5 falls
    // in row 2, from 0.4 to 0.6. A ratio of 0 matches no row.
    case ModifierGroup::Health: {
        const float ratio = m_pCreature->GetHealthRatio();
        return ratio > HealthBracket * static_cast<float>(row) &&
               ratio <= HealthBracket * static_cast<float>(row + 1);
    }
    case ModifierGroup::Gap:
        // The size check comes first and guards the array against tables with more rows. A gap of
        // 1.5 falls in row 2, and one above 3 in none.
        return row < std::ssize(GapBrackets) && m_fGap <= GapBrackets[row] &&
               (row == 0 || m_fGap > GapBrackets[row - 1]);
    case ModifierGroup::TargetStyle:
        return row == target.GetCurrentStyle();
    }
    return false;
}

// Clears the flags along with the queue, since m_bFled and m_bToPowerUp would otherwise keep
// Wander and ShouldMoveToPowerUp from planning anew.
void CCombatAI::DropPlans() {
    m_bFled = m_bSteppedBack = m_bApproached = m_bToPowerUp = false;
    m_pQueue->RemoveAll();
}

bool CCombatAI::IsEvader() const {
    return m_pCreature->m_pAppearance && m_pCreature->m_pAppearance->m_bEvadeAI;
}

// May end in a block, an evasion or nothing at all. Callers who answer a blow pass false, to do
// without the step back.
void CCombatAI::DoBlock(bool mayStepBack) {
    // Evasions are queued as special animations too, so a block isn't added behind one that is
    // still the newest plan.
    if (HasStatus(Status::Blocking) || m_pQueue->NewestIs(AIStepType::SpecialAnimation))
        return;
    if (IsEvader() && m_afBaseProb[Block] != 1 && ThrowCoin(EvaderSkipsBlock))
        return;
    if (m_nRankEvade != 0 && (IAmBeingDamaged() || m_fGap < CloseGap) &&
        ThrowCoin(ChanceToEvadeInsteadOfBlock))
        return DoEvasion(EvasiveMove::Any);

    // Queued before the block, so that the creature gains distance first and then raises its
    // guard.
    if (mayStepBack && ThrowCoin(ChanceToStepBackFromBlock) && m_fGap < StepBackFromBlockWithin &&
        m_afBaseProb[Block] <= NearlyAlwaysBlocks)
        MoveAway(BlockStepBack);
    const int frames = m_bTargeted ? ChooseBlockFrames() : BackgroundBlockFrames;
    m_pQueue->Push({CombatAnim::Block, AIStepType::SpecialAnimation, static_cast<float>(frames)});
}

// The harder the last hit was, and the more timid the creature is, the longer it stays behind its guard.
int CCombatAI::ChooseBlockFrames() const {
    // The weights are multiplied, so losing both health and chi counts for far more than losing
    // one. With 5 percent of health lost and no chi, fright is 6; an aggressiveness of 2 makes
    // that 6 / 3 + 1 = 3 times, and a draw of 45 gives 135 frames before the clamp.
    const double fright = DamageWeight(*m_pCreature, Stat::Health, m_pCreature->GetHealthBase()) *
                          DamageWeight(*m_pCreature, Stat::Chi, m_pCreature->GetChiBase());
    const double times = std::trunc(fright / (m_nAggressiveness + 1) + 1);
    return std::clamp(FloatToInt(times * RandomInteger(ShortestBlock, ShortestBlock)), ShortestBlock,
                      LongestBlock);
}

void CCombatAI::DoIdle() {
    constexpr int ShortestIdle = 5, IdleSpread = 30;
    constexpr int ShortestBackgroundIdle = 20, BackgroundIdleSpread = 60;

    // A targeted creature this close queues nothing, rather than stand idle next to its opponent.
    if (m_bTargeted && m_fGap < CloseGap)
        return;
    const int animation = HasStatus(Status::Defenceless) ? DefencelessIdleAnimation : ReadyStance;
    const int frames = m_bTargeted ? RandomInteger(ShortestIdle, IdleSpread)
                                   : RandomInteger(ShortestBackgroundIdle, BackgroundIdleSpread);
    m_pQueue->Push({animation, AIStepType::Idle, static_cast<float>(frames)});
    // Backs off to the edge of its range: with m_fAvgRangePlus at 4 and a gap of 2.5 it steps back
    // 1.5. The 1 subtracted in the check leaves some slack, so small differences don't cause a
    // step.
    if (!m_bTargeted && m_fGap < m_fAvgRangePlus - 1)
        MoveAway(m_fAvgRangePlus - m_fGap);
}

void CCombatAI::InsertPatternIdle(int frames) {
    m_pQueue->Push({ReadyStance, AIStepType::Idle, static_cast<float>(frames)});
}

void CCombatAI::DoHeal() {
    constexpr int LeastHealing = 5, HealingSpread = 15;

    if (!m_bTargeted || m_pCreature->GetHealthRatio() >= HealsBelowRatio)
        return;
    // Healing is limited by the chi at hand: with 3 chi the amount is 3, although the draw starts
    // at 5.
    const int amount = std::min(FloatToInt(m_pCreature->m_fChi), RandomInteger(LeastHealing, HealingSpread));
    m_pQueue->Push({HealAnimation, AIStepType::Heal, static_cast<float>(amount)});
}

void CCombatAI::DoMove() {
    if (HasStatus(Status::Confused) || HasStatus(Status::MovingToWait))
        return Wander();

    // Covers a random part of the distance beyond the average range. At a gap of 6 and a range of
    // 2 it walks 4 at most, so it doesn't overshoot into the opponent.
    if (m_bTargeted && m_fGap > m_fAvgRange && ThrowCoin(ChanceToApproach))
        return MoveCloser(RandomUpToOne() * (m_fGap - m_fAvgRange));
    if (m_bTargeted || ThrowCoin(BackgroundChanceToCircle)) {
        const float distance = RandomDistance(m_bTargeted ? LongestCircle : LongestBackgroundCircle);
        return Rotate(distance, ThrowCoin(ChanceToCircleLeft));
    }

    const float step = m_pCreature->GetPersonalSpace() + BackgroundStepBeyondSpace;
    // Reached by the 40 percent in the background who don't circle. Overall 12 percent of
    // background moves step back, 2.8 percent come closer, and about 25 percent queue nothing.
    if (ThrowCoin(BackgroundChanceToStepBack))
        MoveAway(step);
    else if (ThrowCoin(BackgroundChanceToApproach))
        MoveCloser(step);
}

// Flees once, then waits until m_bFled is cleared. A creature that found no one to flee from, and
// isn't neutral, mostly stands still: the three throws in a row leave about 86 percent without a
// step.
void CCombatAI::Wander() {
    if (!m_bFled)
        FleeFromClosestCreature();
    if (m_bFled || m_pCreature->GetIsNeutral())
        return;

    const float distance = RandomDistance(LongestCircle);
    if (ThrowCoin(WanderChance))
        Rotate(distance, true);
    else if (ThrowCoin(WanderChance))
        Rotate(distance, false);
    else if (ThrowCoin(WanderChance))
        MoveAway(distance);
}

void CCombatAI::DoSwitchStyle() {
    const CCreature* target = GetTarget();
    if (!m_bTargeted || !target || bLockStyle || HasStatus(Status::SwitchingStyle) ||
        HasStatus(Status::KnockedBack) || HasStatus(Status::GettingUp) ||
        m_pCreature->GetNumValidStyles() < 2 || m_pCreature->m_bTemporaryStyle)
        return;

    std::vector<int> candidates;
    int best = WorstResistance;
    for (const auto& descriptor : m_pCreature->m_lstStyles) {
        if (!descriptor->IsValid() || candidates.size() == MostStyleCandidates)
            continue;
        const int resistance = descriptor->GetResistances(target->GetCurrentStyle(), target->GetId());
        // Compares with the best so far, not the best overall, so the order of the styles counts.
        // Resistances of 10, 30, 20 and 30 make candidates of the first, second and fourth.
        if (resistance >= best && CanSwitchTo(descriptor->m_nStyleId)) {
            candidates.push_back(descriptor->m_nStyleId);
            best = resistance;
        }
    }
    if (candidates.empty())
        return;

    const int style = candidates[RandomInteger(0, static_cast<int>(candidates.size()))];
    ToggleFocusModeByChance();
    // Queued attacks name moves by their number within the current style, so they would mean
    // something else after the switch.
    m_pQueue->RemoveAll();
    m_pCreature->StartStyleSwitch(style, false, 1);
}

bool CCombatAI::CanSwitchTo(int style) const {
    const CStyleGroup* group = FindStyleGroup(style);
    // An unknown group doesn't rule the style out; a chi style does need some chi left.
    const bool lacksChi = FloatToInt(m_pCreature->m_fChi) <= 0 && group && group->m_nType == ChiStyleType;
    return style != m_pCreature->GetCurrentStyle() && !lacksChi &&
           m_pCreature->CanAffordStyleSwitch(style, false);
}

void CCombatAI::ToggleFocusModeByChance() {
    if (m_nRankFocus == 0 || !ThrowCoin(ChanceToToggleFocus))
        return;
    // The application holds a single focused creature, so comparing its id tells whether this one
    // is in focus now.
    if (App().m_oidFocusCreature == m_pCreature->GetId())
        App().DeactivateFocusMode();
    else
        App().ActivateFocusMode(m_pCreature->GetId());
}
