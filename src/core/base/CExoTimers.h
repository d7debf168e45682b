#pragma once

#include <cstdint>

// Clocks in microseconds since an arbitrary moment. Only differences are meaningful.
class CExoTimers {
public:
    CExoTimers();
    uint64_t GetHighResolutionTimer() const;

private:
    int64_t m_nFrequency = 0;       // counts per second; 0 without a counter
    uint64_t m_nIntegerDivisor = 0; // counts per microsecond; 0 for a counter too slow for whole numbers
    double m_fDivisor = 0;
};
