/*
 * Turns experience into levels, and levels into attributes, health, chi, focus and points to
 * spend, and keeps the purse. Both ways of changing experience end in CheckLevelUp, which climbs
 * one level at a time while the rules grant the next and then announces the climb once. Changes of
 * money run through SetMoney, which works out the real difference, reports it and adds it to the
 * silver that DisplayRewards shows later. Experience and money stop at the ends of their types
 * instead of wrapping.
 */
#include "core/base/FormatText.h"
#include "game/Game.h"
#include "game/combat/CFocus.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/hud/CManagerVorlings.h"
#include "game/menus/ingame/CPanelInGameLoop.h"
#include "game/player/CPlayerCreature.h"
#include "game/player/Gains.h"
#include "game/world/CRules.h"

#include <algorithm>
#include <limits>

namespace {

// What a point of an attribute adds to its stat. A level brings one of each.
constexpr int StatPerPoint = 10;
constexpr uint32_t FreePointsPerLevel = 3;
constexpr int StylePointsColumn = 0;
constexpr int CharacterTab = 0;

// Stops at the ends of the type's range.
template <class T>
T Sum(T value, int64_t change) {
    // The sum is made in 64 bits, then cut to the type of the first argument. An unsigned 5
    // changed by -8 gives 0, and Sum(0, x) narrows x to an int.
    return static_cast<T>(
        std::clamp<int64_t>(value + change, std::numeric_limits<T>::min(), std::numeric_limits<T>::max()));
}

int StylePointsFor(int level) {
    // Levels past the end of the table use its last row: with 20 rows, level 25 reads row 19.
    const int row = std::min(level, RowCount(RulesTable::LevelUpStylePoints) - 1);
    return TableRow(RulesTable::LevelUpStylePoints, row).Int(StylePointsColumn);
}

struct Attribute {
    Stat stat;
    uint32_t CPlayerCreature::*points;
    Stat raises;
};

// Null for a stat that is no attribute.
const Attribute* FindAttribute(Stat stat) {
    static constexpr Attribute Attributes[] = {{Stat::Body, &CPlayerCreature::m_nBody, Stat::Health},
                                               {Stat::Mind, &CPlayerCreature::m_nMind, Stat::Focus},
                                               {Stat::Spirit, &CPlayerCreature::m_nSpirit, Stat::Chi}};
    const auto found = std::ranges::find(Attributes, stat, &Attribute::stat);
    return found != std::end(Attributes) ? found : nullptr;
}

} // namespace

// --- Experience and levels.

void CPlayerCreature::AddCurrentExperience(uint32_t amount, CombatLogRow logKind) {
    m_nExperience = Sum(m_nExperience, amount);
    if (amount != 0) {
        // A total below zero is lifted to zero first, so -5 and a gain of 20 make 20, not 15.
        for (int32_t* unshown : {&m_cExperienceFloater.m_nExperience, &m_nRewardExperience})
            *unshown = Sum(std::max(*unshown, 0), amount);
        SetStatus(Status::StatsChanged, true);
    }
    CCombatLog::LogMessage(logKind, FormatText("Add Experience %d", amount));
    // This runs for a gain of zero too, which can release a level held back by polymorphing.
    CheckLevelUp();
}

void CPlayerCreature::SetCurrentExperience(uint32_t experience) {
    m_nExperience = experience;
    CheckLevelUp();
}

bool CPlayerCreature::IsLevelUpPending() const {
    const int next = m_nLevel + 1;
    // The row is checked before the rules are asked for it. With 21 rows, level 20 is the last.
    return next < RowCount(RulesTable::Levels) && next <= UINT8_MAX &&
           m_nExperience >= static_cast<uint32_t>(g_pRules->GetXpNeededForLevel(next));
}

void CPlayerCreature::CheckLevelUp() {
    if (m_bPolymorphed || !IsLevelUpPending())
        return;
    while (IsLevelUpPending())
        AdvanceLevelIfPossible();

    ShowGainIcon(PlayerStatus::LevelUp, CPanelPlayerStatus::UntilRemoved);
    PlayGainSound(GainSound::Level);
    if (!IsInCombatMode() && !Gui().GetPanel(Panel::ConversationEntry) &&
        !Gui().GetPanel(Panel::ConversationReply))
        ShowLevelUpNotice();
}

void CPlayerCreature::ShowLevelUpNotice() {
    ShowLevelGained(*this);
    CPanelInGameLoop::SetCurrentTab(CharacterTab);
}

bool CPlayerCreature::AdvanceLevelIfPossible() {
    if (!IsLevelUpPending())
        return false;
    ++m_nLevel;
    // The attributes are raised directly. ModifyStatBase would raise health, focus and chi as
    // well, and the lines below would then count those ten twice.
    ++m_nBody;
    ++m_nMind;
    ++m_nSpirit;
    SetHealthBase(m_nHealthBase + StatPerPoint);
    // The fraction is dropped before the ten are added: 57.8 becomes 67.
    SetHealth(std::trunc(m_fHealth) + StatPerPoint);
    SetChiBase(m_nChiBase + StatPerPoint);
    SetChi(std::trunc(m_fChi) + StatPerPoint);
    m_cFocus->SetStat(m_cFocus->m_fStatMax + StatPerPoint, true);
    m_nUnassignedPoints += FreePointsPerLevel;
    m_cStyleMapping.m_nAvailablePoints = Sum(m_cStyleMapping.m_nAvailablePoints, StylePointsFor(m_nLevel));
    for (int slot = 0; slot < HenchmanCount; ++slot)
        SetHenchmanLevel(slot, m_nLevel, true);
    return true;
}

int CPlayerCreature::GetStatBase(Stat stat) const {
    const Attribute* attribute = FindAttribute(stat);
    // A field of 0 reads as 1. So does one taken below zero, as the wrapped number turns negative
    // in the cast.
    return attribute ? std::max(static_cast<int>(this->*attribute->points), 1) : CCreature::GetStatBase(stat);
}

void CPlayerCreature::ModifyStatBase(Stat stat, int delta, bool alsoCurrent) {
    const Attribute* attribute = FindAttribute(stat);
    if (!attribute)
        return CCreature::ModifyStatBase(stat, delta, alsoCurrent);
    this->*attribute->points += delta;
    // Two points of Body add 20 to the base of health.
    CCreature::ModifyStatBase(attribute->raises, Sum(0, int64_t{delta} * StatPerPoint), alsoCurrent);
}

CStyleDescriptor* CPlayerCreature::GetMostPopularStyleDescriptor(int school) {
    CStyleDescriptor* favourite = nullptr;
    for (const auto& style : m_lstStyles) {
        const CStyleGroup* group = FindStyleGroup(style->m_nStyleId);
        const bool counts =
            style->IsValid() && (school == AnySchool || (group && group->m_nSchool == school));
        // Of two equal times the earlier style wins, and a style that has no time yet can't be
        // chosen, so the result may be null. The list keeps ownership.
        if (counts && style->m_fTimeSpentInStyle > (favourite ? favourite->m_fTimeSpentInStyle : 0))
            favourite = style.get();
    }
    return favourite;
}

// --- Money.

void CPlayerCreature::SetMoney(uint32_t value, bool feedback) {
    // The exchange stores the new value and hands back the old one, so going from 100 to 70 gives
    // -30.
    const int32_t change = Sum(0, int64_t{value} - std::exchange(m_nMoney, value));
    if (change == 0)
        return;
    PlayGainSound(GainSound::Money);
    CCombatLog::LogMessage(CombatLogRow::Money,
                           FormatText(change > 0 ? "Set Money - Add %d" : "Set Money - Subtract %d", change));
    // What changes hands while the store is open is no reward.
    if (!Gui().GetPanel(Panel::Store))
        m_nRewardSilver = Sum(m_nRewardSilver, change);
    if (!feedback)
        return;
    if (IsInCombatMode())
        ShowGainIcon(PlayerStatus::Money, GainIconSeconds, change);
    else
        SetStatus(Status::StatsChanged, true);
}

void CPlayerCreature::AddMoney(uint32_t amount, bool feedback) {
    SetMoney(Sum(m_nMoney, amount), feedback);
}

void CPlayerCreature::SubtractMoney(uint32_t amount) {
    // The amount is widened before it is negated, or it would wrap to a huge gain. Taking 80 from
    // a purse of 50 leaves 0 and reports a change of -50.
    SetMoney(Sum(m_nMoney, -int64_t{amount}), false);
}
