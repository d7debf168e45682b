#pragma once

// A letter table: how likely each letter is to start, continue or end a name after up to two letters.

#include "core/resources/CRes.h"

#include <initializer_list>

class CResLTR : public CRes {
public:
    enum Place { Start, Middle, End };

    int OnResourceFreed() override;
    int OnResourceServiced() override;

    // The letter that a draw from 0 to 1 hits, given none, one or two letters before it. -1 when it hits
    // none. Letters are numbered from 'a' on; 26 is the apostrophe and 27 the hyphen.
    int Pick(float draw, Place place, std::initializer_list<int> before) const;

private:
    const char* m_pChances = nullptr; // in the resource, unaligned
    int m_nLetters = 0;
};
