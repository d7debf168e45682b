#pragma once

// The name of a resource: 16 bytes, in upper case, filled up with NULs. Together with a resource type it
// names everything that the game and the engine load.
//
// A name of 16 characters has no terminator of its own. Longer texts are cut after the 16th character.

#include "core/base/CExoString.h"

#include <cstring>

class CResRef {
public:
    static constexpr size_t Length = 16;

    CResRef() = default;
    CResRef(const CExoString& text) { *this = text; }
    CResRef(const char* text) { *this = text; }
    // A name field of a file, which need not end in a NUL.
    CResRef(const unsigned char* field, unsigned char length);

    CResRef& operator=(const CExoString& text);
    CResRef& operator=(const char* text);
    // Takes a field of 16 bytes as files hold it: what stands behind the first NUL is dropped.
    CResRef& operator=(const unsigned char* field);
    CResRef& operator+=(const CExoString& text);

    void CopyToString(CExoString& text) const;
    // The buffer takes at least 17 characters.
    void CopyToString(char* text) const;

    // The 16 raw bytes.
    const char* GetResRef() const { return m_name; }
    // The name with a terminator, valid until the next call for any name.
    const char* GetResRefStr() const;

    bool IsValid() const { return m_name[0] != '\0'; }
    int GetLength() const { return static_cast<int>(strnlen(m_name, Length)); }

    bool operator==(const CResRef& other) const { return std::memcmp(m_name, other.m_name, Length) == 0; }
    // This comparison is case-sensitive: a text in lower case never equals a name.
    bool operator==(const CExoString& text) const;
    // This comparison ignores case.
    bool operator==(const char* text) const;

private:
    void Take(const char* text, size_t length);

    static char RETURN_BUFFER[Length + 1];

    char m_name[Length] = {};
};
static_assert(sizeof(CResRef) == CResRef::Length);
