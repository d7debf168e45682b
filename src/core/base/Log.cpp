#include "core/base/Log.h"

#include "core/base/Hooks.h"
#include "platform/text/Utf8.h"

#include <cstdarg>
#include <cstdio>
#include <cstring>

void LogLine(char const* format, ...) {
    constexpr int LongestLine = 511;
    char line[LongestLine + 1];
    va_list arguments;
    va_start(arguments, format);
    const int length = std::vsnprintf(line, sizeof(line), format, arguments);
    va_end(arguments);
    if (length > LongestLine) {
        int end = LongestLine - 1;
        while (end > 0 && ContinuesCharacter(line[end]))
            --end;
        std::strcpy(line + end, "\n");
    }
    g_coreHooks.log(line);
}
