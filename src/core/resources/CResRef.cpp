/*
 * Turns texts and file fields into names of fixed length and back. Assignments end in Take, which
 * brings a name into one form, so that two names can be compared byte by byte. GetResRefStr writes
 * to a buffer shared by all names.
 */
#include "core/resources/CResRef.h"

#include "core/base/CExoDebug.h"
#include "platform/text/Ascii.h"

#include <algorithm>

char CResRef::RETURN_BUFFER[CResRef::Length + 1];

CResRef::CResRef(const unsigned char* field, unsigned char length) {
    if (field)
        Take(reinterpret_cast<const char*>(field), length);
}

CResRef& CResRef::operator=(const CExoString& text) {
    Take(text.CStr(), text.GetLength());
    return *this;
}

CResRef& CResRef::operator=(const char* text) {
    Take(text, text ? std::strlen(text) : 0);
    return *this;
}

CResRef& CResRef::operator=(const unsigned char* field) {
    Take(reinterpret_cast<const char*>(field), Length);
    return *this;
}

CResRef& CResRef::operator+=(const CExoString& text) {
    // The sum is cut like any text: 14 characters plus "_ABC" keep just "_A".
    return *this = CExoString(GetResRefStr()) + text;
}

void CResRef::Take(const char* text, size_t length) {
    if (length > Length)
        CExoDebug::Warning(__LINE__, __FILE__, "String passed into CResRef is being truncated");
    // The text may point into this very name.
    char name[Length] = {};
    // The length is tested before the text is read, so a null text of length 0 is never touched.
    for (size_t i = 0; i < std::min(length, Length) && text[i]; ++i)
        name[i] = AsciiUpper(text[i]);
    std::memcpy(m_name, name, Length);
}

void CResRef::CopyToString(CExoString& text) const {
    text = GetResRefStr();
}

void CResRef::CopyToString(char* text) const {
    std::memcpy(text, m_name, Length);
    text[Length] = '\0';
}

const char* CResRef::GetResRefStr() const {
    CopyToString(RETURN_BUFFER);
    return RETURN_BUFFER;
}

bool CResRef::operator==(const CExoString& text) const {
    // The limit is needed because a full name has no terminator.
    return std::strncmp(m_name, text.CStr(), Length) == 0;
}

bool CResRef::operator==(const char* text) const {
    for (size_t i = 0; i < Length; ++i) {
        // A null text counts as empty.
        const char c = text ? AsciiUpper(text[i]) : '\0';
        if (c != AsciiUpper(m_name[i]))
            return false;
        if (c == '\0')
            return true;
    }
    return true;
}
