#pragma once

// A clock of the game's world. It moves only when its owner takes a snapshot, once a frame, so all that
// happens in a frame happens at the same time.
//
// The snapshot counts microseconds from the start of calendar day 0. A world time is a calendar day and the
// milliseconds of that day. Seconds and minutes are as long as real ones; an hour has as many minutes as the
// timer is told, and a day has 24 hours.

#include "core/base/CExoTimers.h"

// A negative time gives 0.
constexpr uint64_t ToMicroseconds(float seconds) {
    constexpr double Longest = 1e18;
    return seconds > 0 ? static_cast<uint64_t>(seconds * 1e6 < Longest ? seconds * 1e6 : Longest) : 0;
}

class CWorldTimer {
public:
    static constexpr uint32_t MILLISECONDS_IN_SECOND = 1000;
    static constexpr uint32_t SECONDS_IN_MINUTE = 60;
    static constexpr uint32_t HOURS_IN_DAY = 24;
    static constexpr uint8_t DEFAULT_MINUTES_PER_HOUR = 60;
    // A longer frame, such as one that loads something, counts as this many microseconds.
    static constexpr uint64_t LongestStep = 100'000;
    // The result for a time whose milliseconds are a whole day or more.
    static constexpr int BadTime = -2;

    // --- Running.

    // Moves on by the real time since the last call, or by the fixed step, times the scale.
    void SetSnapshotTime(float scale);
    uint64_t GetSnapshotTime() const { return m_nSnapshot; }
    // How far the last SetSnapshotTime moved the timer: 0 while it is paused.
    float GetElapsedSeconds() const;
    // For runs that must repeat exactly. 0 goes back to real time.
    void SetFixedStep(uint64_t microseconds) { m_nFixedStep = microseconds; }
    void SetPaused(bool paused);

    // --- Setting. These also work while the timer is paused.

    void SetWorldTime(uint32_t day, uint32_t milliseconds, int = 0);
    // Goes forward to that time of day, which may be tomorrow. A negative part keeps its present value.
    void AdvanceToTime(int hour, int minute, int second, int millisecond);
    // Follows a jump of another timer. It stops at the start of day 0.
    void MoveBy(int64_t microseconds);
    // Keeps the day and, as far as it fits, its milliseconds. With 0 there are no hours: it is neither day
    // nor night, and a day keeps its default length.
    void SetMinutesPerHour(uint8_t minutes);

    // --- Reading.

    uint8_t GetMinutesPerHour() const { return m_nMinutesPerHour; }
    uint32_t GetMillisecondsInDay() const;
    void GetWorldTime(uint32_t* day, uint32_t* milliseconds) const;
    uint32_t GetWorldTimeHour() const;
    uint32_t GetWorldTimeMinute() const;
    uint32_t GetWorldTimeSecond() const;
    uint32_t GetWorldTimeMillisecond() const;
    bool IsDawn() const;
    bool IsDay() const;
    bool IsDusk() const;
    bool IsNight() const;

    // --- Reckoning. The first two give 0, or BadTime and leave their results alone.

    int AddWorldTimes(uint32_t day1, uint32_t milliseconds1, uint32_t day2, uint32_t milliseconds2,
                      uint32_t* day, uint32_t* milliseconds) const;
    // The difference is zero when the first time is the earlier one.
    int SubtractWorldTimes(uint32_t day1, uint32_t milliseconds1, uint32_t day2, uint32_t milliseconds2,
                           uint32_t* day, uint32_t* milliseconds) const;
    // 1 when the first time is later, -1 when it is earlier, 0 when they are equal, or BadTime.
    int CompareWorldTimes(uint32_t day1, uint32_t milliseconds1, uint32_t day2, uint32_t milliseconds2) const;
    // A delay as whole days and the rest. One that is negative, or no number, counts as 0.
    uint32_t GetCalendarDayFromSeconds(float seconds) const;
    uint32_t GetTimeOfDayFromSeconds(float seconds) const;
    // A year has 12 months of 28 days. A part that is too large counts as 0.
    static uint32_t ConvertToCalendarDay(uint32_t year, uint32_t month, uint32_t day);

private:
    uint32_t GetTimeOfDay() const;
    uint64_t Join(uint32_t day, uint32_t milliseconds) const;
    void Split(uint64_t total, uint32_t* day, uint32_t* milliseconds) const;
    bool AreTimesOfDay(uint32_t first, uint32_t second) const;

    CExoTimers m_clock;
    uint64_t m_nLastReading = m_clock.GetHighResolutionTimer();
    uint64_t m_nSnapshot = 0;
    uint64_t m_nLastStep = 0;
    uint64_t m_nFixedStep = 0;
    uint8_t m_nMinutesPerHour = DEFAULT_MINUTES_PER_HOUR;
    bool m_bPaused = false;
};
