/*
 * Checks how status lists treat duplicates, missing entries and expiry, comparing the remaining
 * values in their order.
 */
#include "game/creatures/CStatusList.h"

#include "game/app/CWorldTimer.h"

#include <gtest/gtest.h>

namespace {

std::vector<uint32_t> Values(const auto& list) {
    std::vector<uint32_t> values;
    for (const CStatus& status : list.GetStatuses())
        values.push_back(status.m_nValue);
    return values;
}

TEST(StatusList, AStatusMayStandSeveralTimesAndTheOldestComesFirst) {
    CStatusList list;
    for (const uint32_t value : {1, 2, 3, 2, 3})
        list.AddStatus({.m_nId = Status::DamageOverTime, .m_nValue = value});
    EXPECT_FALSE(list.AddStatus({Status::DamageOverTime}, true));
    EXPECT_TRUE(list.AddStatus({.m_nId = Status::Armor, .m_nValue = 3}, true));
    EXPECT_EQ(list.GetStatus(Status::DamageOverTime)->m_nValue, 1u);
    EXPECT_FALSE(list.HasStatus(Status::Armor, 2));

    list.RemoveStatus(Status::Dead);
    // Neither this index, one past the last of six entries, nor the absent status above may change
    // the list. Removing value 2 then takes only the older of the two.
    list.ClearStatus(6);
    list.RemoveStatus(Status::DamageOverTime, 2);
    EXPECT_EQ(Values(list), (std::vector{1u, 3u, 2u, 3u, 3u}));
    list.RemoveAllOfStatus(Status::DamageOverTime, 3);
    // The 3 that is left belongs to Armor: removal by value must match the status as well.
    EXPECT_EQ(Values(list), (std::vector{1u, 2u, 3u}));
    list.RemoveAllOfStatus(Status::DamageOverTime);
    EXPECT_EQ(list.GetStatus(Status::DamageOverTime), nullptr);
    EXPECT_TRUE(list.HasStatus(Status::Armor));
}

TEST(StatusList, TimedStatusesGoWhenTheirExpiryHasPassed) {
    CWorldTimer timer;
    // Starts one second before midnight, so five seconds end at 4000 on day 1. An entry still
    // stands at that very millisecond and goes one later.
    timer.SetWorldTime(0, timer.GetMillisecondsInDay() - 1000);
    CDurationStatusList list;
    for (const uint32_t seconds : {5, 5, 6})
        list.AddStatus({.m_nId = Status::RecentlyDrained, .m_nValue = seconds}, seconds, timer);

    timer.SetWorldTime(1, 4000);
    list.Update(timer);
    EXPECT_EQ(Values(list), (std::vector{5u, 5u, 6u}));
    timer.SetWorldTime(1, 4001);
    list.Update(timer);
    EXPECT_EQ(Values(list), std::vector{6u});
}

} // namespace
