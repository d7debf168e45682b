#pragma once

// A text in the player's language: either a literal text or a reference into the talk table, resolved for a
// gender when it is shown.

#include "core/base/CExoString.h"

class CExoLocString {
public:
    static constexpr uint32_t NoReference = 0xFFFFFFFF;

    CExoLocString() = default;
    explicit CExoLocString(uint32_t reference)
        : m_dwStringReference(reference) {}
    explicit CExoLocString(CExoString text)
        : m_sText(std::move(text)) {}

    // Equal references are equal whatever the literal texts say.
    bool QuickCompare(const CExoLocString& other) const {
        return m_dwStringReference == other.m_dwStringReference &&
               (m_dwStringReference != NoReference || m_sText == other.m_sText);
    }

    // Both leave the talk table set to the gender (0 male, 1 female).
    CExoString GetString(unsigned char gender) const;
    CExoString GetSound(unsigned char gender) const; // six digits, or empty without a sound

    CExoString m_sText; // used while there is no reference
    uint32_t m_dwStringReference = NoReference;
    int32_t m_bCache = 1; // the talk table keeps what it fetches
};
