#include "gui/CGuiMouseInfo.h"

#include "engine/backend/RenderSystem.h"
#include "gui/DesktopPicture.h"
#include "platform/app/Cursors.h"
#include "platform/win32/user/User.h"

namespace {

// Its tip is its top left corner. Null without such a picture.
HCURSOR MakePointer() {
    const DesktopPicture picture = ReadDesktopPicture("ui_pointer");
    return PLX::Cursor::Create(picture.pixels, picture.width);
}

WORD CursorResourceForDisplay() {
    enum : WORD { Smallest = 131, Small = 130, Medium = 112, Large = 2 };
    const RenderSettings& display = RenderSystem::r_settings;
    if (display.m_nHeight <= 480)
        return Smallest;
    if (display.m_nHeight <= 600)
        return Small;
    return display.m_nHeight <= 800 && display.m_nWidth != 1152 ? Medium : Large;
}

// Setting no cursor would hide it, so without any of our own the system's arrow stays.
void SetGameCursor() {
    static const HCURSOR fromPicture = MakePointer();
    if (const HCURSOR fromProgram = LoadCursorA(nullptr, MAKEINTRESOURCEA(CursorResourceForDisplay())))
        SetCursor_Win32(fromProgram);
    else if (fromPicture)
        SetCursor_Win32(fromPicture);
}

} // namespace

void SetMorvCursor() {
    if (GetCursor_Win32())
        SetGameCursor();
}

void CGuiMouseInfo::ShowMouseCursor() {
    while (ShowCursor_Win32(TRUE) < 0) {
    }
    SetGameCursor();
}

void CGuiMouseInfo::HideMouseCursor() {
    while (ShowCursor_Win32(FALSE) >= 0) {
    }
}
