/*
 * Reads a talk table one entry at a time. ReadHeader has to succeed first, because Read finds
 * entries through the offset that the header gives. Read seeks to a ten-byte entry, then to the
 * text it points to, and keeps the last result for a repeated request.
 */
#include "core/formats/CTlkFile.h"

#include "core/base/CExoDebug.h"
#include "platform/ByteReader.h"

#include <string>

CTlkFile::CTlkFile(const CExoString& name)
    : m_file(name, RESTYPE_TLK, CExoFile::ACCESSMODE_READ)
    , m_nSize(m_file.GetSize()) {}

int CTlkFile::ReadHeader() {
    m_file.SeekBeginning();
    if (m_file.Read(&m_header, 1, sizeof m_header) == sizeof m_header &&
        std::string_view(m_header.type, sizeof m_header.type) == "TLK ")
        return 1;
    CExoDebug::Assert(__LINE__, __FILE__, ("Not a talk table: " + m_file.GetFileName()).CStr());
    return 0;
}

bool CTlkFile::IsVersionKnown() const {
    return std::string_view(m_header.version, sizeof m_header.version) == "V4.0";
}

CTlkFile::Result CTlkFile::Read(uint32_t stringReference, STR_RES& out) {
    if (stringReference == m_nLastReference) {
        out = m_last;
        return Found;
    }
    std::byte bytes[10];
    // With entries from offset 32 on, reference 3 stands at 62 and needs a file of at least 72
    // bytes.
    const int64_t position = m_header.entriesOffset + int64_t(stringReference) * sizeof bytes;
    if (position + int64_t(sizeof bytes) > m_nSize || !m_file.Seek(position, 0) ||
        m_file.Read(bytes, 1, sizeof bytes) != sizeof bytes)
        return Missing;
    ByteReader entry(bytes);
    const auto sound = entry.Read<int32_t>();
    const auto offset = entry.Read<uint32_t>();
    const auto length = entry.Read<uint16_t>();
    std::string text(length, '\0');
    if (length > 0) {
        // An entry of length 0 skips this check, so it is found whatever its offset says.
        if (offset > m_nSize || !m_file.Seek(offset, 0))
            return Damaged;
        text.resize(m_file.Read(text.data(), 1, length));
        if (text.size() < length)
            CExoDebug::Warning(__LINE__, __FILE__, "A text of the talk table is cut off");
    }
    // A failed read returns before this, so the kept entry and its reference still belong
    // together.
    m_last = {CExoString(text.c_str()), sound};
    m_nLastReference = stringReference;
    out = m_last;
    return Found;
}
