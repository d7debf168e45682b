#pragma once

// An owned text of 8-bit characters, used by value everywhere: names, paths, table cells, messages.
//
// Lengths and positions count bytes; no character set is assumed, and the case operations change ASCII
// letters only. A string either has no buffer at all or one that ends in NUL. Both ways of being empty are
// equal under ==, but not under CompareNoCase and ComparePrefixNoCase. No operation fails: what can't be
// taken gives an empty text or leaves the string as it was.

#include <cstdint>
#include <utility>

class CExoString {
public:
    // Longer texts are refused by the constructors, which then make an empty string.
    static constexpr uint32_t MaximumLength = 0x12C0000 - 1;

    CExoString() = default;
    CExoString(char const* text);
    CExoString(char const* text, int length); // at most `length` characters, fewer when the text ends before
    explicit CExoString(int number);
    CExoString(const CExoString& other);
    CExoString(CExoString&& other) noexcept
        : m_pBuffer(std::exchange(other.m_pBuffer, nullptr))
        , m_nBufferSize(std::exchange(other.m_nBufferSize, 0)) {}
    ~CExoString() { delete[] m_pBuffer; }

    CExoString& operator=(const CExoString& other);
    CExoString& operator=(CExoString&& other) noexcept;
    CExoString& operator=(char const* text);

    int GetLength() const;
    bool IsEmpty() const { return !m_pBuffer || !*m_pBuffer; }
    char const* CStr() const { return m_pBuffer ? m_pBuffer : ""; } // never null
    char operator[](int index) const;                               // 0 outside the text
    int AsINT() const;
    float AsFLOAT() const;

    bool operator==(const CExoString& other) const { return *this == other.CStr(); }
    bool operator==(char const* text) const;
    bool operator<(const CExoString& other) const;
    bool operator>(const CExoString& other) const { return other < *this; }
    bool operator>(char const* text) const;
    bool operator>=(const CExoString& other) const { return !(*this < other); }
    bool CompareNoCase(const CExoString& other) const;
    bool ComparePrefixNoCase(const CExoString& other, int length) const;

    // Positions count from 0; -1 when there is none.
    int Find(const CExoString& part) const;
    int Find(char character) const;
    int FindReverse(char character) const;

    friend CExoString operator+(const CExoString& first, const CExoString& second);
    CExoString& operator+=(const CExoString& other) { return *this = *this + other; }

    // Formats as printf does. The format must come from the program itself: see FormatText.h for one that
    // comes from a data file.
    void Format(char const* format, ...) __attribute__((format(printf, 2, 3)));

    // Stands in for Format where a debug text is never shown: it only empties the string.
    void DummyFormat(char const* format, ...);

    // Puts the other text before the character at the position, which must be inside this text.
    void Insert(const CExoString& other, int position);

    // Copies. A negative length gives an empty text, except in SubString: there it means all of the rest.
    CExoString Left(int length) const;
    CExoString Right(int length) const;
    CExoString SubString(int start, int count = -1) const;
    CExoString LowerCase() const;
    CExoString UpperCase() const;

private:
    void Free();
    void Assign(char const* text, uint32_t length);

    char* m_pBuffer = nullptr;
    uint32_t m_nBufferSize = 0; // with the NUL; may be larger than the text needs
};
