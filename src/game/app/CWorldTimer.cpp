/*
 * Keeps world time as one count of microseconds and works out the day, hour, minute and second
 * from it on demand. SetSnapshotTime adds the step of a frame, while the setters and MoveBy change
 * the count directly. Join and Split turn a day and its milliseconds into one total and back. Both
 * rest on GetMillisecondsInDay, so a new length of the hour changes what the same count means.
 */
#include "game/app/CWorldTimer.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr uint64_t MicrosecondsInMillisecond = 1000;
constexpr uint32_t MillisecondsInMinute =
    CWorldTimer::MILLISECONDS_IN_SECOND * CWorldTimer::SECONDS_IN_MINUTE;
constexpr uint32_t HourOfDawn = 6;
constexpr uint32_t HourOfDusk = 17;
constexpr uint32_t DaysInMonth = 28;
constexpr uint32_t MonthsInYear = 12;
constexpr uint32_t LastYear = 1400;

// Scripts can pass any float. The limit keeps the days of the longest delay within 32 bits.
uint64_t RoundToCount(double value) {
    // The shortest day, with one minute to the hour, has 1,440,000 ms, which makes this limit
    // about 694 million days.
    constexpr double Limit = 1e15;
    // A NaN fails the comparison and gives 0, so it never reaches llround.
    return value > 0 ? static_cast<uint64_t>(std::llround(std::min(value, Limit))) : 0;
}

uint64_t ToMilliseconds(float seconds) {
    return RoundToCount(double{seconds} * CWorldTimer::MILLISECONDS_IN_SECOND);
}

} // namespace

void CWorldTimer::SetSnapshotTime(float scale) {
    const uint64_t now = m_clock.GetHighResolutionTimer();
    // The reading moves on even when the step is fixed or the timer is paused, so that time isn't
    // made up later. A frame of 250,000 microseconds counts as 100,000.
    const uint64_t elapsed = std::min(now - std::exchange(m_nLastReading, now), LongestStep);
    const auto step = static_cast<double>(m_nFixedStep ? m_nFixedStep : elapsed);
    // A step of 33,333 at scale 0.5 is rounded to 16,667. A negative scale gives 0, so the
    // snapshot can't run backwards here.
    m_nLastStep = m_bPaused ? 0 : RoundToCount(step * scale);
    m_nSnapshot += m_nLastStep;
}

float CWorldTimer::GetElapsedSeconds() const {
    return static_cast<float>(m_nLastStep) / (MicrosecondsInMillisecond * MILLISECONDS_IN_SECOND);
}

void CWorldTimer::SetPaused(bool paused) {
    // Starts measuring afresh, or the first step could include time spent in the pause. A call
    // with false on a running timer must not do this, as it would lose the time since the last
    // snapshot.
    if (m_bPaused && !paused)
        m_nLastReading = m_clock.GetHighResolutionTimer();
    // GetElapsedSeconds gives 0 at once, without waiting for the next snapshot.
    if (paused)
        m_nLastStep = 0;
    m_bPaused = paused;
}

void CWorldTimer::SetWorldTime(uint32_t day, uint32_t milliseconds, int) {
    m_nSnapshot = Join(day, milliseconds) * MicrosecondsInMillisecond;
}

void CWorldTimer::AdvanceToTime(int hour, int minute, int second, int millisecond) {
    // The present parts are read from the unchanged snapshot, so they all belong to the same
    // moment.
    const auto part = [](int asked, uint32_t present) -> uint64_t { return asked < 0 ? present : asked; };
    const uint64_t minutes =
        part(hour, GetWorldTimeHour()) * m_nMinutesPerHour + part(minute, GetWorldTimeMinute());
    const uint64_t seconds = minutes * SECONDS_IN_MINUTE + part(second, GetWorldTimeSecond());
    uint64_t target = seconds * MILLISECONDS_IN_SECOND + part(millisecond, GetWorldTimeMillisecond());
    // At 22:30 with hours of 60 minutes, a request for 6:00 gives 21,600,000, which is less than
    // 81,000,000. A day is added, and the timer moves on by 27,000,000 ms, or seven and a half
    // hours.
    if (target < GetTimeOfDay())
        target += GetMillisecondsInDay();
    // Adding the difference keeps the microseconds below a whole millisecond.
    m_nSnapshot += (target - GetTimeOfDay()) * MicrosecondsInMillisecond;
}

void CWorldTimer::MoveBy(int64_t microseconds) {
    // The unsigned sum wraps. From 5,000 a move of -2,000 gives 3,000, but from 1,000 it gives a
    // huge number above the old snapshot, which shows that the move went past 0.
    const uint64_t moved = m_nSnapshot + static_cast<uint64_t>(microseconds);
    m_nSnapshot = microseconds < 0 && moved > m_nSnapshot ? 0 : moved;
}

void CWorldTimer::SetMinutesPerHour(uint8_t minutes) {
    uint32_t day, milliseconds;
    // The time must be split with the old length of the day, before the new one takes effect.
    GetWorldTime(&day, &milliseconds);
    m_nMinutesPerHour = minutes;
    // Going from 60 minutes to 30 cuts the day to 43,200,000 ms, so a time of 80,000,000 becomes
    // 43,199,999 instead of running into the next day.
    SetWorldTime(day, std::min(milliseconds, GetMillisecondsInDay() - 1));
}

uint32_t CWorldTimer::GetMillisecondsInDay() const {
    // Never 0, so the other methods can divide by it. The largest setting, 255, gives 367,200,000,
    // which fits in 32 bits.
    return HOURS_IN_DAY * (m_nMinutesPerHour ? m_nMinutesPerHour : DEFAULT_MINUTES_PER_HOUR) *
           MillisecondsInMinute;
}

void CWorldTimer::GetWorldTime(uint32_t* day, uint32_t* milliseconds) const {
    Split(m_nSnapshot / MicrosecondsInMillisecond, day, milliseconds);
}

uint32_t CWorldTimer::GetWorldTimeHour() const {
    return m_nMinutesPerHour ? GetTimeOfDay() / MillisecondsInMinute / m_nMinutesPerHour : 0;
}

uint32_t CWorldTimer::GetWorldTimeMinute() const {
    // With 0 minutes per hour nothing is subtracted, and the minutes count from the start of the
    // day.
    return GetTimeOfDay() / MillisecondsInMinute - GetWorldTimeHour() * m_nMinutesPerHour;
}

uint32_t CWorldTimer::GetWorldTimeSecond() const {
    return GetTimeOfDay() / MILLISECONDS_IN_SECOND % SECONDS_IN_MINUTE;
}

uint32_t CWorldTimer::GetWorldTimeMillisecond() const {
    return GetTimeOfDay() % MILLISECONDS_IN_SECOND;
}

bool CWorldTimer::IsDawn() const {
    return GetWorldTimeHour() == HourOfDawn;
}

bool CWorldTimer::IsDay() const {
    return GetWorldTimeHour() > HourOfDawn && GetWorldTimeHour() < HourOfDusk;
}

bool CWorldTimer::IsDusk() const {
    return GetWorldTimeHour() == HourOfDusk;
}

bool CWorldTimer::IsNight() const {
    // Without the first test a timer that has no hours would always be at hour 0, and so in the
    // night.
    return m_nMinutesPerHour && (GetWorldTimeHour() < HourOfDawn || GetWorldTimeHour() > HourOfDusk);
}

int CWorldTimer::AddWorldTimes(uint32_t day1, uint32_t milliseconds1, uint32_t day2, uint32_t milliseconds2,
                               uint32_t* day, uint32_t* milliseconds) const {
    if (!AreTimesOfDay(milliseconds1, milliseconds2))
        return BadTime;
    // The total carries into the day: with the default day, 50,000,000 on day 1 plus 40,000,000 is
    // 3,600,000 on day 2.
    Split(Join(day1, milliseconds1) + Join(day2, milliseconds2), day, milliseconds);
    return 0;
}

int CWorldTimer::SubtractWorldTimes(uint32_t day1, uint32_t milliseconds1, uint32_t day2,
                                    uint32_t milliseconds2, uint32_t* day, uint32_t* milliseconds) const {
    if (!AreTimesOfDay(milliseconds1, milliseconds2))
        return BadTime;
    const uint64_t first = Join(day1, milliseconds1);
    // Taking away no more than the first time keeps the unsigned difference from wrapping.
    Split(first - std::min(first, Join(day2, milliseconds2)), day, milliseconds);
    return 0;
}

int CWorldTimer::CompareWorldTimes(uint32_t day1, uint32_t milliseconds1, uint32_t day2,
                                   uint32_t milliseconds2) const {
    if (!AreTimesOfDay(milliseconds1, milliseconds2))
        return BadTime;
    const uint64_t first = Join(day1, milliseconds1), second = Join(day2, milliseconds2);
    return (first > second) - (first < second);
}

uint32_t CWorldTimer::GetCalendarDayFromSeconds(float seconds) const {
    // Pairs with GetTimeOfDayFromSeconds: with the default day, 90,000 seconds are 1 day here and
    // 3,600,000 ms there.
    return static_cast<uint32_t>(ToMilliseconds(seconds) / GetMillisecondsInDay());
}

uint32_t CWorldTimer::GetTimeOfDayFromSeconds(float seconds) const {
    return static_cast<uint32_t>(ToMilliseconds(seconds) % GetMillisecondsInDay());
}

uint32_t CWorldTimer::ConvertToCalendarDay(uint32_t year, uint32_t month, uint32_t day) {
    const auto upTo = [](uint32_t value, uint32_t last) { return value > last ? 0 : value; };
    // Years and months count from 0, so month 12 is already too large. Year 1, month 2, day 3 is
    // (12 + 2) * 28 + 3 = 395.
    return (upTo(year, LastYear) * MonthsInYear + upTo(month, MonthsInYear - 1)) * DaysInMonth +
           upTo(day, DaysInMonth);
}

uint32_t CWorldTimer::GetTimeOfDay() const {
    return static_cast<uint32_t>(m_nSnapshot / MicrosecondsInMillisecond % GetMillisecondsInDay());
}

uint64_t CWorldTimer::Join(uint32_t day, uint32_t milliseconds) const {
    return uint64_t{day} * GetMillisecondsInDay() + milliseconds;
}

void CWorldTimer::Split(uint64_t total, uint32_t* day, uint32_t* milliseconds) const {
    *day = static_cast<uint32_t>(total / GetMillisecondsInDay());
    *milliseconds = static_cast<uint32_t>(total % GetMillisecondsInDay());
}

bool CWorldTimer::AreTimesOfDay(uint32_t first, uint32_t second) const {
    return std::max(first, second) < GetMillisecondsInDay();
}
