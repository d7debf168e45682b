/*
 * Holds what a creature's combat AI knows and how it is inclined to act: its opponent and gap, its
 * rank values, the base probability of each state, its attack pattern and its neutral statuses.
 * Initialize sets all this up, starting from the plain values of Init and then reading the rules
 * tables or the creature's own numbers. SetCreatureVariables then has to be called to keep the
 * opponent and the gap current, as targeting reads the gap to decide who may attack. The throws at
 * the end turn probabilities into decisions.
 */
#include "game/combat/ai/CCombatAI.h"

#include "engine/animation/Random.h"
#include "game/Game.h"
#include "game/app/CGameOptions.h"
#include "game/combat/Fighters.h"
#include "game/combat/ai/AITables.h"
#include "game/combat/ai/Probabilities.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/creatures/CCreature.h"

#include <algorithm>
#include <ctime>

namespace {

constexpr int UsualAggressiveness = 5;
constexpr int LongestPattern = 10;
// The ready stance plays at 60 to 119 percent of its speed.
constexpr int SlowestReadyPercent = 60;
constexpr int ReadyPercentSpread = 60;

// The position of a name is the index of its state in m_afBaseProb, so the order must stay that of
// the states.
constexpr const char* ProbabilityColumns[CombatAiStateCount] = {"ProbAttack", "ProbBlock",       "ProbHeal",
                                                                "ProbMove",   "ProbSwitchStyle", "ProbIdle"};

// The wide parameter lets a caller add two ints without overflow before the sum is cut to the
// range.
int ClampAggressiveness(int64_t value) {
    return static_cast<int>(std::clamp<int64_t>(value, 0, CCombatAI::MaxAggressiveness));
}

// 0 for a creature that fights by its own values.
int TemplateRowOf(const CCreature& creature) {
    // With m_bUseDefaultStyleAI the row depends on the current style, so after a change of style
    // SetInitialProbabilities has to run again to pick up the new values.
    if (!creature.m_bUseDefaultStyleAI)
        return creature.m_nCombatTemplate;
    const CStyleGroup* style = FindStyleGroup(creature.GetCurrentStyle());
    return style ? style->m_nCombatTemplate : 0;
}

} // namespace

TableRow DifficultyRow() {
    return {RulesTable::Difficulty, static_cast<int>(Options().GetCombatDifficulty())};
}

CCombatAI::CCombatAI(CCreature& creature)
    : m_pQueue(std::make_unique<CCombatAIQueue>(creature, *this))
    , m_pCreature(&creature) {
    // Planting grass leaves the generator in a fixed state, so every visit would otherwise bring the same
    // fight.
    if (cm_bSeedFromClock)
        srand_wincompatible(static_cast<unsigned>(std::time(nullptr)));
    // Init empties the queue, so the queue has to exist by now. Rank values and probabilities
    // aren't read until Initialize runs.
    Init();
}

void CCombatAI::Init() {
    m_oidTarget = {};
    m_bTargeted = false;
    m_fGap = 0;
    m_nDamageLow = m_nDamageHigh = 0;
    m_fAvgRange = m_fAvgRangePlus = 0;
    ClearMovementFlags();
    m_bObstacleRetry = m_bCheckLineOfSight = false;
    EndExchange();
    m_bStatusChanged = false;
    m_nAggressiveness = UsualAggressiveness;
    m_nRecoveryTime = 0;
    m_fReadySpeed = static_cast<float>(RandomInteger(SlowestReadyPercent, ReadyPercentSpread)) / Percent;
    m_pQueue->RemoveAll();
}

// Init comes first because it sets the aggressiveness to 5 and the recovery time and ranges to 0,
// which would wipe out what the later steps load.
void CCombatAI::Initialize() {
    Init();
    UpdateCreatureRankVariables();
    SetInitialProbabilities();
    SetDamageRanges();
    FindAttackingMoves();
}

// This goes back to the values of Init, not of Initialize: the aggressiveness is 5 again, without
// the share of the difficulty, while the base probabilities stay as they were. A creature being
// moved by a cut-scene is left alone.
void CCombatAI::Reset() {
    if (m_pCreature->m_bCutsceneMove)
        return;
    if (!m_pCreature->IsDeadOrDying())
        CleanMovementVariables();
    Init();
}

bool CCombatAI::SetCreatureVariables(CObjectId target, bool targeted) {
    const CCreature* opponent = FindCreature(target);
    m_oidTarget = opponent ? target : CObjectId();
    m_bTargeted = opponent && targeted;
    // The gap is the free space between the two bodies: 6 apart with personal spaces of 1 each
    // leaves 4, and overlapping bodies give a negative number. Without an opponent the last gap
    // stays.
    if (opponent)
        m_fGap = DistanceBetween(*m_pCreature, *opponent) - m_pCreature->GetPersonalSpace() -
                 opponent->GetPersonalSpace();
    return opponent;
}

void CCombatAI::UpdateCreatureRankVariables() {
    const TableRow rank(RulesTable::Ranks, m_pCreature->GetRank());
    // A rank without a row leaves the former values in place.
    if (!rank.Exists())
        return;
    m_nRankHeal = rank.Int(RankColumn::Heal);
    m_nRankFocus = rank.Int(RankColumn::Focus);
    m_nRankEvade = rank.Int(RankColumn::Evade);
    m_nRankBoss = rank.Int(RankColumn::Boss);
    m_nRankReflex = rank.Int(RankColumn::Reflex);
    m_nRankSlamChance = rank.Int(RankColumn::SlamChance);
    m_nRankEvadeChance = rank.Int(RankColumn::EvadeChance);
    m_nRankFastBlockChance = rank.Int(RankColumn::FastBlockChance);
}

// A table value is clamped before the difficulty is added, and the sum is clamped again. A table
// value of -3 with 2 from the difficulty therefore gives 0 + 2 = 2. The creature's own value is
// clamped only as part of the sum.
void CCombatAI::SetInitialProbabilities() {
    if (const int row = TemplateRowOf(*m_pCreature)) {
        const TableRow values(RulesTable::CombatAI, row);
        for (size_t state = 0; state < CombatAiStateCount; ++state)
            m_afBaseProb[state] = values.Float(ProbabilityColumns[state]);
        m_nAggressiveness = ClampAggressiveness(values.Int("Aggressiveness"));
        m_nRecoveryTime = values.Int("RecoveryTime");
    } else {
        std::ranges::copy(m_pCreature->m_fCombatProbabilities, m_afBaseProb.begin());
        m_nAggressiveness = m_pCreature->m_nAggressiveness;
        m_nRecoveryTime = m_pCreature->m_nRecoveryTime;
    }
    NormalizeProbabilities(m_afBaseProb);
    // Actions queued under the former probabilities are thrown away.
    m_pQueue->RemoveAll();
    m_nAggressiveness = ClampAggressiveness(int64_t{m_nAggressiveness} +
                                            DifficultyRow().Int(DifficultyColumn::Aggressiveness));
}

// The old pattern is cleared in any case, so row 0 or an unknown row simply ends it. True means
// that the row exists, even if no steps came out of it.
bool CCombatAI::SetAttackPattern(int row) {
    const TableRow pattern(RulesTable::AttackPatterns, row);
    m_nAttackPattern = row != 0 && pattern.Exists() ? row : 0;
    m_lstPatternSteps.clear();
    m_nPatternCounter = 0;
    m_nPatternIndex = 0;
    if (m_nAttackPattern == 0)
        return false;

    // Empty columns are skipped, and the first value of 0 or less ends the pattern. Columns of 3,
    // 2, empty, 4, 0 give the steps 3, 2, 4. Steps count in pairs, so the odd 4 is then dropped
    // and 3, 2 remain.
    for (int column = 1; column <= LongestPattern; ++column) {
        if (!pattern.Has(column))
            continue;
        if (pattern.Int(column) <= 0)
            break;
        m_lstPatternSteps.push_back(pattern.Int(column));
    }
    if (m_lstPatternSteps.size() % 2 != 0)
        m_lstPatternSteps.pop_back();
    return true;
}

bool CCombatAI::SetAvoidState(int state, int value) {
    // The cast turns a negative state into a huge number, so this one comparison refuses both ends
    // of the range.
    if (static_cast<size_t>(state) >= CombatAiStateCount)
        return false;
    m_anAvoidState[state] = value;
    return true;
}

int CCombatAI::GetAvoidState(int state) const {
    return static_cast<size_t>(state) < CombatAiStateCount ? m_anAvoidState[state] : 0;
}

// NoValue stands for any value. Switching on with it does nothing if the status is there with
// whatever value, and switching off with it removes every entry of that status. With a definite
// value, only that entry is concerned.
void CCombatAI::SetNeutralStatus(NeutralStatus id, bool on, uint32_t value) {
    const auto status = static_cast<Status>(id);
    const bool anyValue = value == CStatus::NoValue;
    if (on) {
        if (!m_lstNeutralStatus.HasStatus(status, value))
            m_lstNeutralStatus.AddStatus({.m_nId = status, .m_nValue = value}, anyValue);
    } else if (anyValue) {
        m_lstNeutralStatus.RemoveAllOfStatus(status);
    } else {
        m_lstNeutralStatus.RemoveStatus(status, value);
    }
}

bool CCombatAI::GetNeutralStatus(NeutralStatus id) const {
    return m_lstNeutralStatus.HasStatus(static_cast<Status>(id));
}

// NoValue can mean that the status is absent or that it was set without a value. GetNeutralStatus
// tells the two apart.
uint32_t CCombatAI::GetNeutralStatusFlag(NeutralStatus id) const {
    const CStatus* status = m_lstNeutralStatus.GetStatus(static_cast<Status>(id));
    return status ? status->m_nValue : CStatus::NoValue;
}

// A roll equal to the probability succeeds, so a probability of 1 can't fail against a roll of at
// most 1.
bool CCombatAI::ThrowCoin(float probability) {
    return probability >= RandomUpToOne();
}

bool CCombatAI::ThrowPercent(int chance) {
    return ThrowCoin(static_cast<float>(chance) / Percent);
}

// At MaxAggressiveness the probability is 1, and half of that gives an even chance.
bool CCombatAI::ThrowForAggressiveness() const {
    return ThrowCoin(static_cast<float>(m_nAggressiveness) / MaxAggressiveness);
}

CCreature* CCombatAI::GetTarget() const {
    // The opponent is kept as an id and looked up at each call, so one that has been removed gives
    // null instead of a stale pointer.
    return FindCreature(m_oidTarget);
}

bool CCombatAI::HasStatus(Status status) const {
    return m_pCreature->GetStatus(status);
}
