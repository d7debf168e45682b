/*
 * Converts between broken-down SYSTEMTIME, FILETIME counts of 100 nanoseconds since 1601, Unix
 * seconds and Mac seconds since 1904. Conversions meet at the Unix epoch by adding or taking away
 * a constant, and the two halves of a FILETIME are joined into one 64-bit number before any
 * arithmetic. Calls that fill a SYSTEMTIME with the current time work from whole seconds through
 * struct tm. The tick and performance counters come from SDL and are good only for measuring
 * spans.
 */
#include <SDL_timer.h>
#include <algorithm>
#include <chrono>
#include <cstring>
#include <ctime>

#include "platform/win32/runtime/Runtime.h"

namespace {

constexpr int64_t UnitsPerSecond = 10'000'000; // of a file time
constexpr int64_t UnitsPerMillisecond = 10'000;
// The 369 years from 1601 are 11,644,473,600 seconds, times 10,000,000 units.
constexpr int64_t UnixEpoch = 116'444'736'000'000'000; // 1970 as a file time
constexpr int64_t MacToUnixSeconds = 2'082'844'800;    // from 1904 to 1970

FILETIME ToFileTime(int64_t units) {
    return {static_cast<DWORD>(units), static_cast<DWORD>(static_cast<uint64_t>(units) >> 32)};
}

uint64_t ToUnits(const FILETIME& time) {
    return uint64_t{time.dwHighDateTime} << 32 | time.dwLowDateTime;
}

} // namespace

DWORD GetTickCount() {
    // Milliseconds since SDL started, not since the system did; the 32-bit count wraps after about
    // 49 days.
    return SDL_GetTicks();
}

DWORD timeGetTime() {
    return SDL_GetTicks();
}

BOOL QueryPerformanceCounter(LARGE_INTEGER* counter) {
    counter->QuadPart = static_cast<LONGLONG>(SDL_GetPerformanceCounter());
    return TRUE;
}

BOOL QueryPerformanceFrequency(LARGE_INTEGER* frequency) {
    frequency->QuadPart = static_cast<LONGLONG>(SDL_GetPerformanceFrequency());
    return TRUE;
}

void GetLocalTime(SYSTEMTIME* out) {
    const time_t now = time(nullptr);
    tm parts;
    PLX::PLX_StdTmToWinSystemTime(*localtime_r(&now, &parts), *out);
}

void GetSystemTime(SYSTEMTIME* out) {
    const time_t now = time(nullptr);
    tm parts;
    PLX::PLX_StdTmToWinSystemTime(*gmtime_r(&now, &parts), *out);
}

void GetSystemTimeAsFileTime(FILETIME* out) {
    if (!out)
        return;
    using Units = std::chrono::duration<int64_t, std::ratio<1, UnitsPerSecond>>;
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    *out = ToFileTime(std::chrono::floor<Units>(now).count() + UnixEpoch);
}

BOOL SystemTimeToFileTime(const SYSTEMTIME* in, FILETIME* out) {
    if (!in || !out)
        return FALSE;
    using namespace std::chrono;
    // Months and days are added as offsets, so values past the end carry over: day 32 of January
    // becomes 1 February.
    const auto month = year(in->wYear) / January + months(in->wMonth - 1);
    const auto day = sys_days(month / 1) + days(in->wDay - 1);
    const auto time = day + hours(in->wHour) + minutes(in->wMinute) + seconds(in->wSecond);
    *out = ToFileTime(duration_cast<seconds>(time.time_since_epoch()).count() * UnitsPerSecond +
                      in->wMilliseconds * UnitsPerMillisecond + UnixEpoch);
    return TRUE;
}

BOOL FileTimeToSystemTime(const FILETIME* in, SYSTEMTIME* out) {
    if (!in || !out)
        return FALSE;
    using namespace std::chrono;
    // Rounded to the nearest millisecond.
    const auto sinceEpoch = static_cast<int64_t>(ToUnits(*in) + UnitsPerMillisecond / 2) - UnixEpoch;
    // floor goes towards the past even before 1970, where sinceEpoch is negative. With the half
    // millisecond added above, 15,000 units (1.5 ms) become 2 ms.
    const sys_time<milliseconds> time(
        floor<milliseconds>(duration<int64_t, std::ratio<1, UnitsPerSecond>>(sinceEpoch)));
    // One millisecond before 1970 falls on day -1, which leaves a positive 23:59:59.999 for the
    // clock.
    const auto day = floor<days>(time);
    const year_month_day date(day);
    const hh_mm_ss clock(time - day);
    *out = {static_cast<WORD>(int(date.year())),          static_cast<WORD>(unsigned(date.month())),
            static_cast<WORD>(weekday(day).c_encoding()), static_cast<WORD>(unsigned(date.day())),
            static_cast<WORD>(clock.hours().count()),     static_cast<WORD>(clock.minutes().count()),
            static_cast<WORD>(clock.seconds().count()),   static_cast<WORD>(clock.subseconds().count())};
    return TRUE;
}

LONG CompareFileTime(const FILETIME* a, const FILETIME* b) {
    if (!a || !b || ToUnits(*a) == ToUnits(*b))
        return 0;
    return ToUnits(*a) < ToUnits(*b) ? -1 : 1;
}

DWORD GetTimeZoneInformation(TIME_ZONE_INFORMATION* zone) {
    if (!zone)
        return static_cast<DWORD>(-1);
    const time_t now = time(nullptr);
    tm parts;
    localtime_r(&now, &parts);
    *zone = {};
    // Minutes east of UTC, 120 for UTC+2. SystemTimeToTzSpecificLocalTime adds the bias and so
    // relies on this sign.
    zone->Bias = static_cast<LONG>(parts.tm_gmtoff / 60);
    return 0;
}

BOOL SystemTimeToTzSpecificLocalTime(const TIME_ZONE_INFORMATION* zone, const SYSTEMTIME* in,
                                     SYSTEMTIME* out) {
    if (!in || !out)
        return FALSE;
    tm parts;
    // With a zone, mktime takes the UTC fields for local time and the bias makes up for it: in
    // UTC+2, 12:00 comes out as 10:00 UTC, 120 minutes bring it back to 12:00, and localtime_r
    // gives 14:00. Without one, timegm reads the fields as UTC directly.
    PLX::PLX_WinSystemTimeToStdTm(*in, parts);
    // The user's own zone knows which dates have daylight-saving time.
    const time_t time = zone ? mktime(&parts) + zone->Bias * time_t{60} : timegm(&parts);
    PLX::PLX_StdTmToWinSystemTime(*localtime_r(&time, &parts), *out);
    return TRUE;
}

void TimetToFileTime(int64_t time, FILETIME* out) {
    *out = ToFileTime(time * UnitsPerSecond + UnixEpoch);
}

int64_t TimetToMacSeconds(int64_t time) {
    return time + MacToUnixSeconds;
}

void MacSecondsToTimet(int64_t seconds, int64_t* out) {
    *out = seconds - MacToUnixSeconds;
}

namespace PLX {

void PLX_WinSystemTimeToStdTm(const SYSTEMTIME& in, tm& out) {
    out = {};
    out.tm_year = in.wYear - 1900;
    // A zero month or day, as in an unset SYSTEMTIME, becomes January or the 1st.
    out.tm_mon = std::clamp<int>(in.wMonth, 1, 12) - 1;
    out.tm_wday = std::min<int>(in.wDayOfWeek, 6);
    out.tm_mday = std::clamp<int>(in.wDay, 1, 31);
    out.tm_hour = std::min<int>(in.wHour, 23);
    out.tm_min = std::min<int>(in.wMinute, 59);
    // 60 allows for a leap second; the way back stops at 59, the highest a SYSTEMTIME holds.
    out.tm_sec = std::min<int>(in.wSecond, 60);
    // Leaves it to mktime to find out whether daylight-saving time applies.
    out.tm_isdst = -1;
}

void PLX_StdTmToWinSystemTime(const tm& in, SYSTEMTIME& out) {
    out.wYear = static_cast<WORD>(in.tm_year + 1900);
    out.wMonth = static_cast<WORD>(std::clamp(in.tm_mon + 1, 1, 12));
    out.wDayOfWeek = static_cast<WORD>(std::clamp(in.tm_wday, 0, 6));
    out.wDay = static_cast<WORD>(std::clamp(in.tm_mday, 1, 31));
    out.wHour = static_cast<WORD>(std::clamp(in.tm_hour, 0, 23));
    out.wMinute = static_cast<WORD>(std::clamp(in.tm_min, 0, 59));
    out.wSecond = static_cast<WORD>(std::clamp(in.tm_sec, 0, 59));
    out.wMilliseconds = 0;
}

} // namespace PLX
