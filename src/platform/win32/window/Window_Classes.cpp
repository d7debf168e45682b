/*
 * Keeps the registered window classes and finds them by name or by atom. A map from name to record
 * owns the classes, and a vector of plain pointers into it gives each registration its atom.
 * RegisterClassA widens its argument and leaves the work to RegisterClassExA.
 */
#include "platform/win32/window/Window.h"

#include "platform/win32/Handles.h"

#include <map>
#include <memory>
#include <string>

// All classes are registered with ANSI names, and none is ever taken back.
namespace {

std::map<std::string, std::unique_ptr<WNDCLASSEXA>>& Classes() {
    // Made at the first call, so a registration during static initialisation elsewhere finds it
    // ready.
    static std::map<std::string, std::unique_ptr<WNDCLASSEXA>> classes;
    return classes;
}

// The class of atom n is number n - 1.
std::vector<const WNDCLASSEXA*>& Atoms() {
    static std::vector<const WNDCLASSEXA*> atoms;
    return atoms;
}

} // namespace

ATOM RegisterClassA(const WNDCLASSA* windowClass) {
    if (!windowClass) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return 0;
    }
    const WNDCLASSEXA extended{
        .style = windowClass->style,
        .lpfnWndProc = windowClass->lpfnWndProc,
        .cbClsExtra = windowClass->cbClsExtra,
        .cbWndExtra = windowClass->cbWndExtra,
        .hInstance = windowClass->hInstance,
        .hIcon = windowClass->hIcon,
        .hCursor = windowClass->hCursor,
        .hbrBackground = windowClass->hbrBackground,
        .lpszMenuName = windowClass->lpszMenuName,
        .lpszClassName = windowClass->lpszClassName,
    };
    return RegisterClassExA(&extended);
}

ATOM RegisterClassExA(const WNDCLASSEXA* windowClass) {
    // An atom has 16 bits: the registration after number 0xFFFF would wrap to 0, which means
    // failure.
    if (!windowClass || IsAtom(windowClass->lpszClassName) || Atoms().size() == 0xFFFF) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return 0;
    }
    // A known name is overwritten in place, so older atoms and windows see the new contents.
    // Registering A, B and A again gives atoms 1, 2 and 3, where 1 and 3 share a record.
    auto& record = Classes()[windowClass->lpszClassName];
    if (!record)
        record = std::make_unique<WNDCLASSEXA>();
    *record = *windowClass;
    Atoms().push_back(record.get());
    return static_cast<ATOM>(Atoms().size());
}

const WNDCLASSEXA* FindWindowClassExA(LPCSTR name) {
    if (IsAtom(name))
        return nullptr;
    const auto found = Classes().find(name);
    return found != Classes().end() ? found->second.get() : nullptr;
}

const WNDCLASSEXA* FindWindowClassExW(LPCWSTR name) {
    return nullptr;
}

const WNDCLASSEXA* PLXFindWindowClassAtom(uintptr_t atom) {
    return atom >= 1 && atom <= Atoms().size() ? Atoms()[atom - 1] : nullptr;
}
