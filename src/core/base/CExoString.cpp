/*
 * Keeps a zero-terminated text in a heap buffer that belongs to the string. m_nBufferSize counts
 * the allocated bytes, not the characters, so the length is counted anew whenever it is needed.
 * Assign() reuses a buffer that is large enough and replaces it otherwise, while Free() returns to
 * having none. Joining and cutting build new strings, and the searches give an index or -1.
 */
#include "core/base/CExoString.h"

#include "platform/win32/runtime/Runtime.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>

// A null, empty or overlong text leaves the string without a buffer.
CExoString::CExoString(char const* text) {
    const size_t length = text ? std::strlen(text) : 0;
    if (length > 0 && length <= MaximumLength)
        Assign(text, static_cast<uint32_t>(length));
}

CExoString::CExoString(char const* text, int length) {
    if (!text || length <= 0 || static_cast<uint32_t>(length) > MaximumLength)
        return;
    // The buffer has the full length even if the text ends sooner, and its zero fill supplies the
    // terminator. For "ab" with length 5, six bytes are reserved and two copied.
    m_nBufferSize = static_cast<uint32_t>(length) + 1;
    m_pBuffer = new char[m_nBufferSize]();
    std::memcpy(m_pBuffer, text, strnlen(text, length));
}

CExoString::CExoString(int number)
    : CExoString(std::to_string(number).c_str()) {}

// Copies by way of the text, so spare room in the other buffer isn't carried over.
CExoString::CExoString(const CExoString& other)
    : CExoString(other.CStr()) {}

CExoString& CExoString::operator=(const CExoString& other) {
    return this == &other ? *this : *this = other.CStr();
}

CExoString& CExoString::operator=(CExoString&& other) noexcept {
    // The old buffer lives on in `other` rather than being freed here.
    std::swap(m_pBuffer, other.m_pBuffer);
    std::swap(m_nBufferSize, other.m_nBufferSize);
    return *this;
}

CExoString& CExoString::operator=(char const* text) {
    if (text && *text)
        Assign(text, static_cast<uint32_t>(std::strlen(text)));
    else
        Free();
    return *this;
}

void CExoString::Free() {
    delete[] std::exchange(m_pBuffer, nullptr);
    m_nBufferSize = 0;
}

// The text may point into this string's own buffer.
void CExoString::Assign(char const* text, uint32_t length) {
    char* const before = m_pBuffer;
    // Strictly less, to leave room for the zero: a buffer of 6 takes 5 characters.
    const bool fits = length < m_nBufferSize;
    if (!fits) {
        m_nBufferSize = length + 1;
        m_pBuffer = new char[m_nBufferSize];
    }
    // Source and target may overlap when the buffer is reused. When it is replaced, the old one is
    // freed only after the copy, as the text may lie in it.
    std::memmove(m_pBuffer, text, length);
    m_pBuffer[length] = 0;
    if (!fits)
        delete[] before;
}

int CExoString::GetLength() const {
    return static_cast<int>(std::strlen(CStr()));
}

char CExoString::operator[](int index) const {
    // Each access counts the length again, so a loop over a long text is better done on the plain
    // characters.
    return index >= 0 && index < GetLength() ? m_pBuffer[index] : 0;
}

int CExoString::AsINT() const {
    return std::atoi(CStr());
}

float CExoString::AsFLOAT() const {
    return static_cast<float>(std::atof(CStr()));
}

bool CExoString::operator==(char const* text) const {
    return std::strcmp(CStr(), text ? text : "") == 0;
}

bool CExoString::operator<(const CExoString& other) const {
    return std::strcmp(CStr(), other.CStr()) < 0;
}

bool CExoString::operator>(char const* text) const {
    return std::strcmp(CStr(), text ? text : "") > 0;
}

bool CExoString::CompareNoCase(const CExoString& other) const {
    // If either side has no buffer, they are equal only when neither has one.
    if (!m_pBuffer || !other.m_pBuffer)
        return m_pBuffer == other.m_pBuffer;
    return _stricmp(m_pBuffer, other.m_pBuffer) == 0;
}

bool CExoString::ComparePrefixNoCase(const CExoString& other, int length) const {
    if (!m_pBuffer || !other.m_pBuffer)
        return m_pBuffer == other.m_pBuffer;
    return _strnicmp(m_pBuffer, other.m_pBuffer, length) == 0;
}

int CExoString::Find(const CExoString& part) const {
    if (!m_pBuffer || !part.m_pBuffer)
        return -1;
    char const* found = std::strstr(m_pBuffer, part.m_pBuffer);
    return found ? static_cast<int>(found - m_pBuffer) : -1;
}

int CExoString::Find(char character) const {
    // strchr() would find the terminator for a zero character, so that search is refused.
    char const* found = character ? std::strchr(CStr(), character) : nullptr;
    return found ? static_cast<int>(found - m_pBuffer) : -1;
}

int CExoString::FindReverse(char character) const {
    char const* found = character ? std::strrchr(CStr(), character) : nullptr;
    return found ? static_cast<int>(found - m_pBuffer) : -1;
}

CExoString operator+(const CExoString& first, const CExoString& second) {
    CExoString sum;
    const auto firstLength = static_cast<uint32_t>(first.GetLength());
    const auto secondLength = static_cast<uint32_t>(second.GetLength());
    if (firstLength + secondLength == 0)
        return sum;
    sum.m_nBufferSize = firstLength + secondLength + 1;
    sum.m_pBuffer = new char[sum.m_nBufferSize];
    std::memcpy(sum.m_pBuffer, first.CStr(), firstLength);
    // The extra byte is the terminator: "ab" and "cde" fill a buffer of 6.
    std::memcpy(sum.m_pBuffer + firstLength, second.CStr(), secondLength + 1);
    return sum;
}

void CExoString::Format(char const* format, ...) {
    char shortText[256];
    va_list arguments;
    va_start(arguments, format);
    va_list again;
    // The first vsnprintf() uses up its argument list, so a second pass needs a copy.
    va_copy(again, arguments);
    const int length = std::vsnprintf(shortText, sizeof(shortText), format, arguments);
    va_end(arguments);

    // The length leaves out the zero, so 255 characters still fit and 256 take the second pass. A
    // negative length means a formatting error and empties the text.
    if (length < static_cast<int>(sizeof(shortText))) {
        Assign(shortText, std::max(length, 0));
    } else {
        // An argument may point into this string's own buffer, so the old buffer is freed last.
        CExoString text;
        text.m_nBufferSize = static_cast<uint32_t>(length) + 1;
        text.m_pBuffer = new char[text.m_nBufferSize];
        std::vsnprintf(text.m_pBuffer, text.m_nBufferSize, format, again);
        *this = std::move(text);
    }
    va_end(again);
}

// Ignores its arguments and leaves the string empty.
void CExoString::DummyFormat(char const* format, ...) {
    Free();
}

void CExoString::Insert(const CExoString& other, int position) {
    // "bc" put into "ad" at 1 gives "abcd". A position at the very end changes nothing, so this
    // can't append. The sum is complete before it is assigned, so `other` may be this string.
    if (!other.IsEmpty() && position >= 0 && position < GetLength())
        *this = Left(position) + other + SubString(position);
}

CExoString CExoString::Left(int length) const {
    CExoString left;
    if (!IsEmpty() && length >= 0)
        left.Assign(m_pBuffer, std::min(length, GetLength()));
    return left;
}

CExoString CExoString::Right(int length) const {
    CExoString right;
    if (!IsEmpty() && length >= 0) {
        length = std::min(length, GetLength());
        // The last 3 of "hello" start at 5 - 3 = 2, giving "llo". A greater length than the text
        // has gives all of it.
        right.Assign(m_pBuffer + GetLength() - length, length);
    }
    return right;
}

CExoString CExoString::SubString(int start, int count) const {
    CExoString part;
    if (start < 0 || start >= GetLength())
        return part;
    const int rest = GetLength() - start;
    // A negative count takes the rest, and a large one is cut to it: from 3 in "hello", a count of
    // 10 gives "lo".
    part.Assign(m_pBuffer + start, count < 0 ? rest : std::min(count, rest));
    return part;
}

CExoString CExoString::LowerCase() const {
    CExoString lower(*this);
    // _strlwr() changes the characters in place, so it works on the copy and is skipped when there
    // is no buffer.
    if (lower.m_pBuffer)
        _strlwr(lower.m_pBuffer);
    return lower;
}

CExoString CExoString::UpperCase() const {
    CExoString upper(*this);
    if (upper.m_pBuffer)
        _strupr(upper.m_pBuffer);
    return upper;
}
