#pragma once

// One file of texts, read entry by entry. The last entry read is kept.

#include "core/base/CExoFile.h"
#include "core/formats/CTlkTable.h"

class CTlkFile {
public:
    explicit CTlkFile(const CExoString& name);

    bool IsOpen() const { return m_file.IsOpen(); }
    // 1 when the file begins like a talk table, of whatever version.
    int ReadHeader();
    bool IsVersionKnown() const;
    uint32_t GetLanguageId() const { return m_header.language; }

    enum Result { Found, Missing, Damaged };
    // Missing: the file ends before the entry.
    Result Read(uint32_t stringReference, STR_RES& out);

private:
    struct Header {
        char type[4];
        char version[4];
        uint32_t language;
        uint32_t unused1;
        uint32_t entriesOffset;
        uint32_t unused2[3];
    };
    static_assert(sizeof(Header) == 32);

    CExoFile m_file;
    int64_t m_nSize;
    Header m_header{};
    int64_t m_nLastReference = -1;
    STR_RES m_last;
};
