/*
 * Reports failures on stderr and makes the text for Win32 error numbers. A bad argument goes
 * through a replaceable handler whose default ends the program, while a failed assertion goes to a
 * hook if one is set and is otherwise printed before the function returns. Text allocated for the
 * caller comes from malloc, so that the release function here can hand it to free.
 */
#include <cstdio>
#include <cstdlib>
#include <string>

#include "platform/Hooks.h"
#include "platform/text/Encodings.h"
#include "platform/win32/runtime/Runtime.h"

CRTInvalidParameterHandler sCRTInvalidParameterHandler = crt_default_invalid_parameter_handler;

void crt_default_invalid_parameter_handler(const wchar_t* expression, const wchar_t* function,
                                           const wchar_t* file, unsigned line, uintptr_t reserved) {
    fprintf(stderr, "Invalid parameter detected in function %ls. File: %ls Line: %d\n", function, file,
            static_cast<int>(line));
    fprintf(stderr, "Expression: %ls\n", expression);
    abort();
}

void __assert_rtn(const char* function, const char* file, int line, const char* expression) {
    if (Hooks().assertionFailed)
        return Hooks().assertionFailed(file, line, expression);
    fprintf(stderr, "%s:%u: failed assertion '%s' in func %s\n", file, static_cast<unsigned>(line),
            expression, function);
    fflush(stderr);
}

void OutputDebugStringA(const char* text) {}

void DebugBreak() {}

DWORD FormatMessageA(DWORD flags, const void* source, DWORD id, DWORD language, char* buffer, DWORD size,
                     va_list* arguments) {
    const std::string text = flags & FORMAT_MESSAGE_FROM_SYSTEM ? PLX::StringF("Win32 error #%u", id) : "";
    if (!buffer)
        return 0;
    // With this flag, buffer is really the address of a char pointer that receives the new block,
    // and size isn't used.
    if (flags & FORMAT_MESSAGE_ALLOCATE_BUFFER) {
        const size_t room = text.size() + 1;
        auto* block = static_cast<char*>(malloc(room));
        PLX::StrCopy(block, room, text);
        *reinterpret_cast<char**>(buffer) = block;
    } else {
        PLX::StrCopy(buffer, size, text);
    }
    return 0;
}

void* LocalFree(void* block) {
    free(block);
    return nullptr;
}
