#pragma once

// The resource behind a table: its header is checked, the rest is left to C2DA.

#include "core/resources/CRes.h"

class CRes2DA : public CRes {
public:
    ~CRes2DA() override { OnResourceFreed(); }
    int OnResourceFreed() override;
    int OnResourceServiced() override;

    // What follows the header.
    const char* Get2DADataPtr() const { return m_pData; }
    uint32_t Get2DASize() const { return m_nSize; }
    bool IsBinary() const { return m_bBinary; }

private:
    const char* m_pData = nullptr;
    uint32_t m_nSize = 0;
    bool m_bBinary = false;
};
