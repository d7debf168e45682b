#include "core/base/Log.h"

#include "core/base/Hooks.h"

#include <cstdarg>
#include <cstdio>

void LogLine(char const* format, ...) {
    char line[512];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(line, sizeof(line), format, arguments);
    va_end(arguments);
    g_coreHooks.log(line);
}
