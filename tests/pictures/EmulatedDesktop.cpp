#include "pictures/EmulatedDesktop.h"

#include "platform/app/Application.h"
#include "platform/app/Displays.h"
#include "platform/app/Sdl.h"
#include "platform/win32/window/Messages.h"

void StartEmulatedDesktop() {
    static const bool started = [] {
        Tovan::Tovan_AppIOS::Inst();
        PLX::SDL::Init();
        PLX::PLX_Display::Init();
        MSG_Mac::Init();
        return true;
    }();
    (void)started;
}
