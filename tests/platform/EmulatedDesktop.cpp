/*
 * Brings up the app, SDL, display and message layers once per process on SDL's offscreen driver,
 * after pointing the bundle, data and config folders at one temporary folder that lives until
 * exit.
 */
#include "EmulatedDesktop.h"

#include "platform/app/Application.h"
#include "platform/app/Displays.h"
#include "platform/app/Sdl.h"
#include "platform/win32/Messages.h"
#include "support/TemporaryFolder.h"

#include <cstdlib>

void StartEmulatedDesktop() {
    static const bool started = [] {
        static const TemporaryFolder folder;
        for (const char* variable : {"BRELVANDOR_BUNDLE", "XDG_DATA_HOME", "XDG_CONFIG_HOME"})
            setenv(variable, folder.Path().c_str(), 1);
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        Tovan::Tovan_AppIOS::Inst();
        PLX::SDL::Init();
        PLX::PLX_Display::Init();
        MSG_Mac::Init();
        return true;
    }();
    (void)started;
}
