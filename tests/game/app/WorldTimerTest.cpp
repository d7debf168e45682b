/*
 * The tests drive a world clock that counts microseconds and is read as a day and the milliseconds
 * within it. It moves by snapshots, by jumps to an hour and by plain offsets, and each way is
 * checked for what it does at its limits. Most tests set the time themselves; one sleeps, because
 * it needs a real long frame. The last test covers the sums and comparisons of day and time pairs,
 * which don't depend on the clock's own time.
 */
#include "game/app/CWorldTimer.h"

#include <gtest/gtest.h>

#include <cmath>
#include <thread>

namespace {

using Time = std::pair<uint32_t, uint32_t>;
constexpr uint32_t Minute = 60'000, Hour = 60 * Minute, Day = 24 * Hour;

Time TimeOf(const CWorldTimer& timer) {
    Time time;
    timer.GetWorldTime(&time.first, &time.second);
    return time;
}

} // namespace

TEST(WorldTimer, MovesByItsScaledStepUnlessPaused) {
    CWorldTimer timer;
    timer.SetFixedStep(40'000);
    timer.SetSnapshotTime(1);
    // The steps are 40,000 and a quarter of that, 50,000 microseconds together. The elapsed time
    // is that of the last step alone, 0.01 seconds.
    timer.SetSnapshotTime(0.25f);
    EXPECT_EQ(timer.GetSnapshotTime(), 50'000u);
    EXPECT_FLOAT_EQ(timer.GetElapsedSeconds(), 0.01f);
    timer.SetPaused(true);
    timer.SetSnapshotTime(1);
    EXPECT_EQ(timer.GetElapsedSeconds(), 0);
    timer.SetPaused(false);
    // A negative scale doesn't turn the clock back; it stays at 50 milliseconds.
    timer.SetSnapshotTime(-1);
    EXPECT_EQ(TimeOf(timer), Time(0, 50));
}

TEST(WorldTimer, CutsALongFrameShort) {
    CWorldTimer timer;
    std::this_thread::sleep_for(std::chrono::milliseconds(110));
    // The frame counts as 100 milliseconds, which the scale of 2 makes 200,000 microseconds;
    // uncut, it would be at least 220,000.
    timer.SetSnapshotTime(2);
    EXPECT_EQ(timer.GetSnapshotTime(), 200'000u);
}

TEST(WorldTimer, AdvancesOnlyForward) {
    // All cases start on day 3 at 12:30. The same minute stays on that day, an earlier one falls
    // on day 4, an hour of -1 keeps the current hour, and 25 wraps to 1.
    const struct {
        int hour, minute;
        Time expected;
    } cases[] = {{13, 0, {3, 13 * Hour}},
                 {12, 30, {3, 12 * Hour + 30 * Minute}},
                 {12, 29, {4, 12 * Hour + 29 * Minute}},
                 {-1, 45, {3, 12 * Hour + 45 * Minute}},
                 {25, 0, {4, Hour}}};
    for (const auto& [hour, minute, expected] : cases) {
        CWorldTimer timer, follower;
        timer.SetWorldTime(3, 12 * Hour + 30 * Minute);
        follower.MoveBy(timer.GetSnapshotTime());
        const uint64_t before = timer.GetSnapshotTime();
        timer.AdvanceToTime(hour, minute, 0, 0);
        // The follower gets the mere difference, so it agrees with the timer just when the jump
        // has moved the snapshot time too.
        follower.MoveBy(timer.GetSnapshotTime() - before);
        EXPECT_EQ(TimeOf(timer), expected) << hour << ":" << minute;
        EXPECT_EQ(TimeOf(follower), expected);
        // The largest step back stops at zero. Its size can't be negated in 64 bits, so a check
        // that negates it would overflow.
        follower.MoveBy(INT64_MIN);
        EXPECT_EQ(TimeOf(follower), Time(0, 0));
    }
}

TEST(WorldTimer, KnowsThePartsOfAShortDay) {
    CWorldTimer timer;
    timer.SetMinutesPerHour(2);
    std::string parts;
    for (uint32_t hour = 0; hour < 24; ++hour) {
        // This is the middle of each two-minute hour, with 5 seconds and 7 milliseconds added for
        // the checks below the loop.
        timer.SetWorldTime(1, (hour * 2 + 1) * Minute + 5007);
        // A bool as the length gives one letter or none, so 24 letters in the right order also
        // show that no hour belongs to two parts of the day or to none.
        parts += std::string(timer.IsNight(), 'n') + std::string(timer.IsDawn(), '/') +
                 std::string(timer.IsDay(), 'd') + std::string(timer.IsDusk(), '\\');
    }
    EXPECT_EQ(parts, "nnnnnn/dddddddddd\\nnnnnn");
    EXPECT_EQ(std::tuple(timer.GetWorldTimeHour(), timer.GetWorldTimeMinute(), timer.GetWorldTimeSecond(),
                         timer.GetWorldTimeMillisecond()),
              std::tuple(23u, 1u, 5u, 7u));
    // An hour without minutes must not lead to a division by zero: the day stays 1 and the hour
    // reads 0.
    timer.SetMinutesPerHour(0);
    EXPECT_EQ(TimeOf(timer).first, 1u);
    EXPECT_EQ(timer.GetWorldTimeHour(), 0u);
    EXPECT_FALSE(timer.IsNight());
}

TEST(WorldTimer, ReckonsAcrossDays) {
    const CWorldTimer timer;
    Time result;
    auto& [day, milliseconds] = result;
    // The milliseconds add up to Day + 2, so one day is carried: 1 + 2 + 1 = 4, with 2 left over.
    EXPECT_EQ(timer.AddWorldTimes(1, Day - 1, 2, 3, &day, &milliseconds), 0);
    EXPECT_EQ(result, Time(4, 2));
    // A time of day must be less than Day; Day itself is refused with -2.
    EXPECT_EQ(timer.AddWorldTimes(0, Day, 0, 0, &day, &milliseconds), -2);
    timer.SubtractWorldTimes(4, 2, 2, 3, &day, &milliseconds);
    EXPECT_EQ(result, Time(1, Day - 1));
    timer.SubtractWorldTimes(2, 3, 4, 2, &day, &milliseconds);
    EXPECT_EQ(result, Time(0, 0));
    EXPECT_EQ(timer.CompareWorldTimes(2, 0, 1, 9), 1);
    EXPECT_EQ(timer.CompareWorldTimes(1, 8, 1, 9), -1);
    EXPECT_EQ(timer.CompareWorldTimes(1, 9, 1, Day), -2);

    for (const auto& [seconds, expected] :
         {std::pair{0.7f, Time(0, 700)}, {86'401.5f, {1, 1500}}, {-3, {0, 0}}, {NAN, {0, 0}}})
        EXPECT_EQ(Time(timer.GetCalendarDayFromSeconds(seconds), timer.GetTimeOfDayFromSeconds(seconds)), expected);
    // Twelve months of 28 days make a year of 336: 2 * 336 + 11 * 28 + 28 = 1008.
    EXPECT_EQ(CWorldTimer::ConvertToCalendarDay(2, 11, 28), 1008u);
    EXPECT_EQ(CWorldTimer::ConvertToCalendarDay(1401, 12, 5), 5u);
}
