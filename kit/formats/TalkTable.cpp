/*
 * Writes the talk table as header, texts and entries, and the replacement texts as numbered lines.
 * The talk table takes three passes over the same sorted map: to find where the entries begin, to
 * write the texts, and to write entries whose offsets retrace the second pass.
 */
#include "kit/formats/TalkTable.h"

#include <algorithm>
#include <stdexcept>

namespace kit {

Bytes WriteTalkTable(const TalkEntries& entries, uint32_t language) {
    constexpr size_t headerSize = 32, longestText = 0xFFFF;
    size_t tableOffset = headerSize;
    for (const auto& [number, entry] : entries) {
        if (entry.text.size() > longestText)
            throw std::invalid_argument("text " + std::to_string(number) + " is too long");
        tableOffset += entry.text.size();
    }

    ByteWriter out;
    // The chained writes happen before the last argument is evaluated, so the zeros fill exactly
    // the rest of the 32 bytes.
    out.Text("TLK V4.0").U32(language).U32(0).U32(tableOffset).Zeros(headerSize - out.Size());
    for (const auto& [number, entry] : entries)
        out.Text(entry.text);

    size_t textOffset = headerSize;
    uint32_t next = 0;
    for (const auto& [number, entry] : entries) {
        // With the numbers 2 and 5, fillers are written for 0, 1, 3 and 4.
        for (; next < number; ++next)
            out.U32(0xFFFFFFFF).U32(0).U16(0);
        ++next;
        out.Number(entry.sound).U32(textOffset).U16(entry.text.size());
        textOffset += entry.text.size();
    }
    return out.Take();
}

Bytes WriteReplacementTexts(const std::map<uint32_t, std::string>& texts) {
    ByteWriter out;
    for (auto [number, text] : texts) {
        if (text.find_first_of("\"&\r") != std::string::npos)
            throw std::invalid_argument("a replacement text can't hold a quote, an ampersand or a CR: " +
                                        text);
        // An ampersand stands for a line break, so the text itself must hold none.
        std::ranges::replace(text, '\n', '&');
        out.Text(std::to_string(number)).Text(",\"").Text(text).Text("\"\n");
    }
    return out.Take();
}

} // namespace kit
