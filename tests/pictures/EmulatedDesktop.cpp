/*
 * Runs the start-up steps of the emulated desktop and of its input devices in a fixed order. Each
 * function does so in the initialiser of a static local, so repeated calls, even from several
 * threads, find the work done.
 */
#include "pictures/EmulatedDesktop.h"

#include "platform/app/Application.h"
#include "platform/app/Displays.h"
#include "platform/app/GameEvents.h"
#include "platform/app/Sdl.h"
#include "platform/win32/input/DirectInput.h"
#include "platform/win32/input/XInput.h"
#include "platform/win32/window/Messages.h"

#include <SDL_hints.h>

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

void StartEmulatedDevices() {
    static const bool started = [] {
        DInputMac_Init();
        PLX::XInput::Init();
        Tovan::Tovan_AppIOS::Inst().AddEventHandler(Tovan::AppEvent, nullptr, true);
        // Without this hint SDL drops controller events while none of the process's windows has
        // the focus.
        SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
        return true;
    }();
    (void)started;
}
