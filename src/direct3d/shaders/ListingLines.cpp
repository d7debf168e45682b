/*
 * Formats what the listings share: the end of a line, with or without its words in hexadecimal,
 * and the heading of a comment.
 */
#include "direct3d/shaders/ListingLines.h"

#include <cstring>

#include "direct3d/shaders/TextFormat.h"

void EndShaderLine(std::string& text, ShaderTokens words, bool hexDump, const char* indentation) {
    constexpr size_t dumpColumn = 36;
    constexpr size_t wordsInRow = 8;
    if (!hexDump) {
        text += '\n';
        return;
    }
    // Without a line break rfind gives npos, and adding 1 makes that 0, so the whole text counts
    // as the line. "ps_2_0" has 6 characters and gets 30 spaces.
    const size_t length = text.size() - (text.rfind('\n') + 1);
    if (length > 0)
        text.append(length < dumpColumn ? dumpColumn - length : 1, ' ');
    for (size_t i = 0; i < words.size(); ++i) {
        if (i % wordsInRow == 0)
            text += std::string(indentation) + ";";
        text += stringf(" %08x", words[i]);
        if (i % wordsInRow == wordsInRow - 1 || i + 1 == words.size())
            text += '\n';
    }
}

std::string CommentHeader(ShaderTokens block, const char* indentation) {
    // The fifth byte stays zero and ends the tag's text.
    char tag[5] = "";
    if (!block.empty())
        std::memcpy(tag, block.data(), 4);
    return indentation + (";" + std::string(72, '-')) + "\n" +
           stringf("%s; COMMENT FOURCC('%s'), size: %d\n", indentation, tag, static_cast<int>(block.size()));
}
