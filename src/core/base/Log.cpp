/*
 * Formats into a fixed buffer, adds a newline where there is none, and passes the line to the log
 * hook.
 */
#include "core/base/Log.h"

#include "core/base/Hooks.h"
#include "platform/text/Utf8.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <cstring>

void LogLine(char const* format, ...) {
    constexpr int LongestLine = 511;
    char line[LongestLine + 1];
    va_list arguments;
    va_start(arguments, format);
    // vsnprintf returns the uncut length, or a negative number on failure, hence the clamp.
    int end = std::clamp(std::vsnprintf(line, sizeof(line), format, arguments), 0, LongestLine);
    va_end(arguments);
    if (end == 0 || line[end - 1] != '\n') {
        end = std::min(end, LongestLine - 1);
        // Moves the cut back to the start of a character, so that the newline doesn't split one.
        while (end > 0 && ContinuesCharacter(line[end]))
            --end;
        std::strcpy(line + end, "\n");
    }
    g_coreHooks.log(line);
}
