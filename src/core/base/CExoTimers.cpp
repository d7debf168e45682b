#include "core/base/CExoTimers.h"

#include "platform/win32/runtime/Runtime.h"

namespace {
constexpr int64_t MicrosecondsPerSecond = 1'000'000;

// From this many counts per second on, a whole number of counts per microsecond is exact enough.
constexpr int64_t FastCounter = 200'000'000;
} // namespace

CExoTimers::CExoTimers() {
    LARGE_INTEGER frequency;
    if (!QueryPerformanceFrequency(&frequency))
        return;
    m_nFrequency = frequency.QuadPart;
    if (m_nFrequency >= FastCounter)
        m_nIntegerDivisor = m_nFrequency / MicrosecondsPerSecond;
    else
        m_fDivisor = static_cast<double>(m_nFrequency) / MicrosecondsPerSecond;
}

uint64_t CExoTimers::GetHighResolutionTimer() const {
    if (!m_nFrequency)
        return uint64_t{GetTickCount()} * 1000;
    LARGE_INTEGER counts;
    QueryPerformanceCounter(&counts);
    if (m_nIntegerDivisor)
        return counts.QuadPart / m_nIntegerDivisor;
    return static_cast<uint64_t>(static_cast<double>(counts.QuadPart) / m_fDivisor);
}
