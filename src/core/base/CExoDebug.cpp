/*
 * Passes assertions and warnings to the hooks that are set; without one, an assertion goes to
 * stderr and a message box, and a warning vanishes.
 */
#include "core/base/CExoDebug.h"

#include "core/base/CExoString.h"
#include "platform/Hooks.h"
#include "platform/win32/user/User.h"

#include <cstdio>
#include <ctime>

static constexpr UINT SystemModal = 0x1000;

void CExoDebug::Assert(int line, char const* file, char const* message) {
    CExoString text;
    if (message)
        text.Format("An Assertion failed\nProgrammer says: %s", message);
    // The hook replaces the box, so nobody has to click it away.
    if (Hooks().assertionFailed)
        return Hooks().assertionFailed(file, line, text.CStr());
    std::fprintf(stderr, "%s\n", text.CStr());
    MessageBoxA(nullptr, text.CStr(), "Exo Assert", MB_ICONERROR | SystemModal);
}

void CExoDebug::Warning(int line, char const* file, char const* message) {
    if (Hooks().warningGiven)
        Hooks().warningGiven(file, line, message);
}

CExoString CExoDebug::GetCurrentTimeStamp(const CExoString& suffix) {
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    char text[32];
    // %e pads the day with a space, which keeps the width fixed, as in "Mon Jan  5 09:03:07".
    std::strftime(text, sizeof(text), "%a %b %e %H:%M:%S", &local);
    return text + suffix;
}
