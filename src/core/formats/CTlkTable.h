#pragma once

// The talk table: every text that the player reads, with the sound that belongs to it, by string reference.

#include "core/base/CExoString.h"

struct STR_RES {
    CExoString m_sText;
    int32_t m_nSound = -1; // -1: none
};

class CTlkTable {
public:
    // The text for the current gender. 1 when there is one, which may be empty. Tokens are replaced on
    // demand, and fetched texts are kept when the cache may be used.
    int FetchInternal(uint32_t stringReference, STR_RES& out, int parseTokens, int useCache);

    uint8_t m_nGender = 0; // 0 male, 1 female; set before each fetch
};
