#pragma once

#include <cstdio>
#include <string_view>

namespace PLX::FsApi {

// What stands before the first end of a line.
inline std::string_view startOfLine(std::string_view text) {
    for (const char end : {'\n', '\r'})
        text = text.substr(0, text.find(end));
    return text;
}

// Reads a line as fgets does, but ends it in a single LF whether the file has CR LF, LF or CR.
//
// The source has getc, ungetc, read, and buffered: the bytes that it could give at once, if any.
template <class Source>
char* readLine(char* buffer, int size, Source& source) {
    if (size < 1)
        return nullptr;
    char* out = buffer;
    char* const end = buffer + size - 1;
    while (out < end) {
        if (const auto start = startOfLine(source.buffered().substr(0, end - out)); !start.empty())
            out += source.read(out, start.size());
        if (out == end)
            break;
        int c = source.getc();
        if (c == EOF) {
            if (out == buffer)
                return nullptr;
            break;
        }
        if (c == '\r') {
            if (const int next = source.getc(); next != '\n' && next != EOF)
                source.ungetc(next);
            c = '\n';
        }
        *out++ = static_cast<char>(c);
        if (c == '\n')
            break;
    }
    *out = '\0';
    return buffer;
}

} // namespace PLX::FsApi
