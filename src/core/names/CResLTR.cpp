#include "core/names/CResLTR.h"

#include "platform/ByteReader.h"

int CResLTR::OnResourceFreed() {
    m_pChances = nullptr;
    m_nLetters = 0;
    return 1;
}

int CResLTR::OnResourceServiced() {
    // No alphabet is larger, and the table grows with its third power.
    constexpr uint64_t mostLetters = 63;
    if (m_pChances)
        return 1;
    ByteReader file(GetData(), GetData() ? GetSize() : 0);
    if (file.Text(8) != "LTR V1.0")
        return 0;
    const uint64_t letters = file.Read<uint8_t>();
    const auto chances =
        file.Text((letters + letters * letters + letters * letters * letters) * 3 * sizeof(float));
    if (!file.Ok() || letters > mostLetters)
        return 0;
    m_nLetters = static_cast<int>(letters);
    m_pChances = chances.data();
    return 1;
}

int CResLTR::Pick(float draw, Place place, std::initializer_list<int> before) const {
    // The file lists the tables for no preceding letter first, then those for one, then those for two. Each
    // has a row for the start, the middle and the end of a name.
    constexpr int places = 3;
    int row = 0, rowsBefore = 0, rowsOfKind = 1;
    for (const int letter : before) {
        rowsBefore += rowsOfKind;
        rowsOfKind *= m_nLetters;
        row = row * m_nLetters + letter;
    }
    const char* chances =
        m_pChances + size_t((rowsBefore + row) * places + place) * m_nLetters * sizeof(float);
    for (int letter = 0; letter < m_nLetters; ++letter) {
        float chance;
        std::memcpy(&chance, chances + letter * sizeof chance, sizeof chance);
        if (draw < chance)
            return letter;
    }
    return -1;
}
