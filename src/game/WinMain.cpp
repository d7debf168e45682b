// Where the platform hands over to the game.

#include "game/CAppBase.h"
#include "game/opening/Opening.h"
#include "platform/win32/WindowsTypes.h"

int WINAPI WinMain(HINSTANCE instance, HINSTANCE previous, LPSTR commandLine, int showFlag) {
    CAppBase app;
    return app.StartServices() ? PlayOpening(app) : 1;
}
