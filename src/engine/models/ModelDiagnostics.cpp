/*
 * Formats a printf-style remark into a fixed 512-byte buffer, cutting off longer text, and passes
 * it to the debugger.
 */
#include "engine/models/ModelDiagnostics.h"

#include "platform/win32/runtime/Runtime.h"

#include <cstdarg>
#include <cstdio>

void ModelDiagnostic(const char* format, ...) {
    char text[512];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    OutputDebugStringA(text);
}
