/*
 * Reads and writes a window's numbered values. Negative indexes name fields of HWND_Mac, and
 * others are byte offsets into the extra bytes that the class asked for. The exported functions
 * check the handle and pass a size of 8; the A and W setters differ only in how a new window
 * procedure is marked.
 */
#include "platform/win32/window/Window.h"

#include <cstring>

namespace {

bool FitsExtraBytes(const std::vector<BYTE>& bytes, int offset, int size) {
    // The sign is tested before the cast: an offset of -5 with size 8 would wrap to 3 and seem to
    // fit. Of 16 bytes, offset 8 with size 8 is the last that fits.
    return offset >= 0 && (size == 4 || size == 8) && size_t(offset) + size <= bytes.size();
}

} // namespace

LONG_PTR HWND_Mac::GetWindowLong_(int index, int size) const {
    switch (index) {
    case GWLP_WNDPROC:
        return windowProcedure;
    case GWLP_HINSTANCE:
        return instance;
    case GWLP_HWNDPARENT:
        return parent;
    case GWLP_ID:
        return id;
    case GWL_STYLE:
        return style;
    case GWL_EXSTYLE:
        return extendedStyle;
    case GWLP_USERDATA:
        return userData;
    }
    if (!FitsExtraBytes(extraBytes, index, size))
        return 0;
    int64_t value = 0;
    std::memcpy(&value, extraBytes.data() + index, size);
    // A value of 4 bytes is sign-extended, so four bytes of FF give -1 and not 4294967295.
    return size == 4 ? static_cast<int32_t>(value) : value;
}

LONG_PTR HWND_Mac::SetWindowLong_(bool isUnicode, int index, LONG_PTR value, int size) {
    // Read before the write. A result of 0 can mean an old value of 0 or an offset that doesn't
    // fit, in which case nothing is written.
    const LONG_PTR previous = GetWindowLong_(index, size);
    switch (index) {
    case GWLP_WNDPROC:
        SetWindowProcedure(isUnicode, value);
        break;
    case GWLP_HINSTANCE:
        instance = value;
        break;
    case GWLP_HWNDPARENT:
        parent = value;
        break;
    case GWLP_ID:
        id = value;
        break;
    case GWL_STYLE:
        style = static_cast<DWORD>(value);
        break;
    case GWL_EXSTYLE:
        extendedStyle = static_cast<DWORD>(value);
        break;
    case GWLP_USERDATA:
        userData = value;
        break;
    default:
        if (FitsExtraBytes(extraBytes, index, size))
            std::memcpy(extraBytes.data() + index, &value, size);
    }
    return previous;
}

// Stores a handle, never the bare address. A handle from an earlier GetWindowLong_ is recognised
// and kept as it is, so a game can put back the procedure it replaced; testing for it last would
// wrap it as if it were an address.
void HWND_Mac::SetWindowProcedure(bool isUnicode, LONG_PTR value) {
    unicode = isUnicode;
    if (value == 0) {
        windowProcedure = PLXGetDefaultWndProc();
    } else if (PLXHandleToWndProcUPP(value)) {
        windowProcedure = value;
    } else {
        const auto procedure = reinterpret_cast<WNDPROC>(value);
        windowProcedure =
            PLXAddWndProcUPP(isUnicode ? WndProcUPP{.wide = procedure} : WndProcUPP{.ansi = procedure});
    }
}

// Gives 0 for an unknown window too. With 12 extra bytes, index 8 also gives 0, as 8 bytes don't
// fit there.
LONG_PTR GetWindowLongPtrA(HWND window, int index) {
    return HWND_Mac::IsListed(window) ? window->GetWindowLong_(index, 8) : 0;
}

LONG_PTR GetWindowLongPtrW(HWND window, int index) {
    return HWND_Mac::IsListed(window) ? window->GetWindowLong_(index, 8) : 0;
}

LONG_PTR SetWindowLongPtrA(HWND window, int index, LONG_PTR value) {
    return HWND_Mac::IsListed(window) ? window->SetWindowLong_(false, index, value, 8) : 0;
}

LONG_PTR SetWindowLongPtrW(HWND window, int index, LONG_PTR value) {
    return HWND_Mac::IsListed(window) ? window->SetWindowLong_(true, index, value, 8) : 0;
}
