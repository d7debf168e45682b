/*
 * Checks the eight characters that open a table resource and keeps a pointer to the bytes behind
 * them, which holds until the resource is freed.
 */
#include "core/formats/CRes2DA.h"

#include "platform/ByteReader.h"

int CRes2DA::OnResourceFreed() {
    m_pData = nullptr;
    m_nSize = 0;
    m_bBinary = false;
    return 1;
}

int CRes2DA::OnResourceServiced() {
    constexpr size_t headerSize = 8;
    if (m_pData)
        return 1;
    // Without data the size counts as 0, so the header can't match.
    ByteReader file(GetData(), GetData() ? GetSize() : 0);
    const std::string_view header = file.Text(headerSize);
    if (header != "2DA V2.0" && header != "2DA V2.b")
        return 0;
    m_bBinary = header.back() == 'b';
    m_nSize = static_cast<uint32_t>(file.Left());
    m_pData = file.Text(m_nSize).data();
    return 1;
}
