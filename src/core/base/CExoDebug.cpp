#include "core/base/CExoDebug.h"

#include "core/base/CExoString.h"
#include "platform/win32/User.h"

#include <cstdio>
#include <ctime>

static constexpr UINT SystemModal = 0x1000;

static void ShowAssertion(char const* text) {
    std::fprintf(stderr, "%s\n", text);
    MessageBoxA(nullptr, text, "Exo Assert", MB_ICONERROR | SystemModal);
}

AssertionBox g_pAssertionBox = ShowAssertion;

void CExoDebug::Assert(int line, char const* file, char const* message) {
    CExoString text;
    if (message)
        text.Format("An Assertion failed\nProgrammer says: %s", message);
    g_pAssertionBox(text.CStr());
}

CExoString CExoDebug::GetCurrentTimeStamp(const CExoString& suffix) {
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    char text[32];
    std::strftime(text, sizeof(text), "%a %b %e %H:%M:%S", &local);
    return text + suffix;
}
