/*
 * Reads texts by walking the bytes once: a length, options, the sizes of any trailing data, then
 * the characters. The trailing data is skipped at the end. The table reader repeats this on one
 * reader, so each text must end exactly where the next begins.
 */
#include "core/formats/WorkbookStrings.h"

#include "platform/ByteReader.h"

#include <algorithm>

namespace {

enum Option : uint8_t { Wide = 1, Phonetic = 4, Formatted = 8 };

} // namespace

std::string ReadWorkbookString(ByteReader& in, const std::vector<size_t>& seams) {
    constexpr uint64_t formattingSize = 4;
    const auto length = in.Read<uint16_t>();
    auto options = in.Read<uint8_t>();
    // These sizes come before the characters, the data they measure after them. A formatting count
    // of 3 means 12 bytes.
    uint64_t extras = options & Formatted ? in.Read<uint16_t>() * formattingSize : 0;
    extras += options & Phonetic ? in.Read<uint32_t>() : 0;
    std::string text;
    for (int i = 0; i < length && in.Ok(); ++i) {
        // A string that continues in the next record may change its character width there.
        if (std::ranges::binary_search(seams, in.Position()))
            options = in.Read<uint8_t>();
        if (options & Wide)
            in.Read<uint16_t>();
        else
            text += in.Read<char>();
    }
    in.Skip(extras);
    return text;
}

std::vector<std::string> ReadSharedStrings(ByteReader list, const std::vector<size_t>& seams) {
    list.Read<uint32_t>(); // how often they are used
    const auto count = list.Read<uint32_t>();
    std::vector<std::string> strings;
    while (strings.size() < count && list.Left() > 0)
        strings.push_back(ReadWorkbookString(list, seams));
    return strings;
}
