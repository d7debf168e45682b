/*
 * Calls window procedures and converts between their ANSI and wide forms. A window stores either a
 * function's address or a handle to a slot in a table, and a slot can hold a procedure of each
 * kind. CallWindowProcA and CallWindowProcW resolve the handle, prefer the procedure of their own
 * kind, and otherwise convert characters and creation records for the other. Slot 0 is the default
 * procedure, which gives messages their standard effect.
 */
#include "platform/win32/window/MessageLoop.h"

#include "platform/text/Encodings.h"
#include "platform/win32/runtime/Runtime.h"
#include "platform/win32/user/User.h"
#include "platform/win32/window/Window.h"

#include <array>
#include <string>

namespace {

LRESULT PLXDefWndProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (!HWND_Mac::IsListed(window))
        return 0;
    switch (message) {
    case WM_CLOSE:
        DestroyWindow(window);
        return 0;
    case WM_SHOWWINDOW:
        // lParam is 0 when a ShowWindow call caused the message. That call does the work itself,
        // so acting here would repeat it.
        if (lParam == 0)
            return 1;
        ShowWindow_Win32(window, wParam != 0 ? SW_SHOWNOACTIVATE : SW_HIDE);
        return 0;
    case WM_SETCURSOR:
        // A class without a cursor leaves the current one alone.
        if (window->windowClass && window->windowClass->hCursor)
            SetCursor_Win32(window->windowClass->hCursor);
        return 1;
    case WM_TIMER:
        // A timer with a callback carries its address in lParam and the timer's ID in wParam.
        // Without one there is nothing left to do.
        if (lParam != 0)
            reinterpret_cast<TIMERPROC>(lParam)(window, WM_TIMER, wParam, GetTickCount());
        return 0;
    default:
        return 0;
    }
}

LRESULT PLXDefWndProcA(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return PLXDefWndProc(window, message, wParam, lParam);
}

LRESULT PLXDefWndProcW(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return PLXDefWndProc(window, message, wParam, lParam);
}

// The handle of slot n is n << 16 with this tag in the low word. A function's address may end in the same
// bits, but lies far above the last slot.
constexpr LONG_PTR HandleMark = 0xBEEF;
// The default procedure is there in both forms, so neither kind of caller needs a conversion to
// reach it.
std::array<WndProcUPP, 128> sProcedures = {{{PLXDefWndProcA, PLXDefWndProcW}}};
// Also the index of the next free slot, since slots are filled in order and are not released here.
// It starts at 1 because slot 0 is taken.
size_t sProcedureCount = 1;

LONG_PTR HandleOfSlot(size_t slot) {
    // Slot 0 gives 0xBEEF and slot 2 gives 0x2BEEF, so no handle is ever 0, which is free to mean
    // that there is none.
    return (static_cast<LONG_PTR>(slot) << 16) + HandleMark;
}

// Messages that carry one character in their wParam. WM_CHAR isn't among them: it is made in the window's
// form.
bool HoldsCharacter(UINT message) {
    switch (message) {
    case WM_CHARTOITEM:
    case EM_SETPASSWORDCHAR:
    case WM_DEADCHAR:
    case WM_SYSCHAR:
    case WM_SYSDEADCHAR:
    case WM_MENUCHAR:
    case WM_IME_CHAR:
        return true;
    default:
        return false;
    }
}

WPARAM ReplaceCharacter(WPARAM wParam, DWORD character) {
    // Swaps the low word and keeps the one above it: 0x00120041 with the character 0x42 gives
    // 0x00120042.
    return (wParam & 0xFFFF0000) | (character & 0xFFFF);
}

WPARAM ConvertWPARAM_AtoW(UINT message, WPARAM wParam) {
    if (!HoldsCharacter(message))
        return wParam;
    // The lead byte of a double-byte character sits in the high half, so it goes first. For
    // WM_IME_CHAR, 0x82A0 is converted as the pair 0x82, 0xA0, while 0x0041 has no lead byte and
    // is converted from its second byte alone.
    const char bytes[2] = {static_cast<char>(wParam >> 8), static_cast<char>(wParam)};
    const bool twoBytes = message == WM_IME_CHAR && bytes[0] != 0;
    // Stays 0 if the conversion writes nothing, and the message then carries a null character.
    wchar_t wide = 0;
    MultiByteToWideChar(CP_ACP, 0, twoBytes ? bytes : bytes + 1, twoBytes ? 2 : 1, &wide, 1);
    return ReplaceCharacter(wParam, wide);
}

// Calls the procedure with the creation record's texts converted to its own character type.
template <class FromChar, class ToChar>
LRESULT CallWithConvertedNames(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                               PLX::StrConv conversion) {
    const auto* from = reinterpret_cast<const CREATESTRUCT_Mac<FromChar>*>(lParam);
    if (!from)
        return procedure(window, message, wParam, lParam);
    // These strings own the converted texts and die when this function returns, so the procedure
    // must copy whatever it wants to keep.
    std::basic_string<ToChar> name, className;
    PLX::StrCopy<ToChar, FromChar>(name, from->lpszName, conversion);
    // A class can be given as an atom, a small number in place of a pointer. It is passed on as it
    // is, because reading it as text would access an invalid address.
    const bool isName = !IsAtom(from->lpszClass);
    if (isName)
        PLX::StrCopy<ToChar, FromChar>(className, from->lpszClass, conversion);
    // The procedure sees a copy, so the caller's record stays as it was. A null name stays null
    // instead of becoming an empty text.
    const CREATESTRUCT_Mac<ToChar> to{
        .lpCreateParams = from->lpCreateParams,
        .hInstance = from->hInstance,
        .hMenu = from->hMenu,
        .hwndParent = from->hwndParent,
        .cy = from->cy,
        .cx = from->cx,
        .y = from->y,
        .x = from->x,
        .style = from->style,
        .lpszName = from->lpszName ? name.c_str() : nullptr,
        .lpszClass = isName ? className.c_str() : reinterpret_cast<const ToChar*>(from->lpszClass),
        .dwExStyle = from->dwExStyle,
    };
    return procedure(window, message, wParam, reinterpret_cast<LPARAM>(&to));
}

bool HoldsNames(UINT message) {
    return message == WM_CREATE || message == WM_NCCREATE;
}

LRESULT CallWideFromAnsi(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    // This message also points to a record with texts, for which there is no conversion here, so
    // the procedure isn't called.
    if (message == WM_MDICREATE)
        return 0;
    if (HoldsNames(message))
        return CallWithConvertedNames<char, wchar_t>(procedure, window, message, wParam, lParam,
                                                     PLX::AnsiToWide);
    return procedure(window, message, ConvertWPARAM_AtoW(message, wParam), lParam);
}

LRESULT CallAnsiFromWide(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_MDICREATE)
        return 0;
    if (HoldsNames(message))
        return CallWithConvertedNames<wchar_t, char>(procedure, window, message, wParam, lParam,
                                                     PLX::WideToAnsi);
    return procedure(window, message, ConvertWPARAM_WtoA(message, wParam, nullptr), lParam);
}

} // namespace

LONG_PTR PLXGetDefaultWndProc() {
    return HandleOfSlot(0);
}

LONG_PTR PLXWndProcUPPToHandle(const WndProcUPP& procedures) {
    for (size_t slot = 0; slot < sProcedures.size(); ++slot) {
        const WndProcUPP& held = sProcedures[slot];
        // One matching procedure is enough: a search for an ANSI procedure alone finds the slot
        // that holds it with a wide one. The null tests keep a missing half from matching the
        // empty slots.
        if ((procedures.ansi && held.ansi == procedures.ansi) ||
            (procedures.wide && held.wide == procedures.wide))
            return HandleOfSlot(slot);
    }
    return 0;
}

const WndProcUPP* PLXHandleToWndProcUPP(LONG_PTR value) {
    // The value is made unsigned before the shift, so a negative one gives a huge slot and is
    // refused. 0x2BEEF leads to slot 2, while 0x100003BEEF has the right mark but slot 0x100003,
    // and so counts as a function's address.
    const auto slot = static_cast<size_t>(value) >> 16;
    if ((value & 0xFFFF) != HandleMark || slot >= sProcedures.size())
        return nullptr;
    // A slot that was never filled is returned too, with both procedures null; the callers then
    // answer 0.
    return &sProcedures[slot];
}

LONG_PTR PLXAddWndProcUPP(const WndProcUPP& procedures) {
    // Looking first means that registering a procedure again takes no further slot.
    if (const LONG_PTR handle = PLXWndProcUPPToHandle(procedures))
        return handle;
    if (sProcedureCount == sProcedures.size())
        return 0;
    sProcedures[sProcedureCount] = procedures;
    return HandleOfSlot(sProcedureCount++);
}

WPARAM ConvertWPARAM_WtoA(UINT message, WPARAM wParam, bool* converted) {
    const bool holdsCharacter = HoldsCharacter(message);
    if (converted)
        *converted = holdsCharacter;
    if (!holdsCharacter)
        return wParam;
    const wchar_t wide = LOWORD(wParam);
    BYTE bytes[2] = {};
    // Only WM_IME_CHAR has room for a double-byte character; the other messages carry a single
    // byte.
    const int room = message == WM_IME_CHAR ? 2 : 1;
    const int length =
        WideCharToMultiByte(CP_ACP, 0, &wide, 1, reinterpret_cast<char*>(bytes), room, nullptr, nullptr);
    // Puts the lead byte in the high half, the order that ConvertWPARAM_AtoW expects: 0x82 and
    // 0xA0 become 0x82A0. If nothing was written, the character is 0.
    return ReplaceCharacter(wParam, length == 2 ? bytes[0] << 8 | bytes[1] : bytes[0]);
}

LRESULT DefWindowProcA(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return CallWindowProcA(PLXGetDefaultWndProc(), window, message, wParam, lParam);
}

LRESULT CallWindowProcA(LONG_PTR procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (!HWND_Mac::IsListed(window) || procedure == 0)
        return 0;
    // Null means a plain function. Its kind isn't known, so it is called without any conversion.
    const WndProcUPP* held = PLXHandleToWndProcUPP(procedure);
    if (!held)
        return reinterpret_cast<WNDPROC>(procedure)(window, message, wParam, lParam);
    if (held->ansi)
        return held->ansi(window, message, wParam, lParam);
    return held->wide ? CallWideFromAnsi(held->wide, window, message, wParam, lParam) : 0;
}

LRESULT CallWindowProcW(LONG_PTR procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (!HWND_Mac::IsListed(window) || procedure == 0)
        return 0;
    const WndProcUPP* held = PLXHandleToWndProcUPP(procedure);
    if (!held)
        return reinterpret_cast<WNDPROC>(procedure)(window, message, wParam, lParam);
    // The reverse of the choice in CallWindowProcA: a slot with both forms is called through its
    // wide one here, and a conversion is needed only when that is missing.
    if (held->wide)
        return held->wide(window, message, wParam, lParam);
    return held->ansi ? CallAnsiFromWide(held->ansi, window, message, wParam, lParam) : 0;
}
