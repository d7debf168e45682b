// What the application object takes from the desktop: the player's languages and the key for the full screen.

#include "platform/app/Application.h"
#include "platform/app/Displays.h"
#include "platform/app/Strings.h"
#include "platform/files/Paths.h"
#include "platform/host/System.h"

#include <SDL_events.h>

namespace PLX {

PLX_AppMac::PLX_AppMac() {
    std::vector<PLX_Language> supported = Internal::PLX_GetAssetsLanguages();
    // The game's English texts don't lie in a folder of their language.
    if (PLX_GetPathType("dialog.tlk") == PLX_PATH_FILE)
        supported.push_back(PLX_LANGUAGE_ENGLISH);
    m_languages = Internal::PLX_ChooseLanguages(Host::CurrentSystem().PreferredLocalizations(), supported);
    PLX_ReloadStrAssets();
}

// Alt+Enter belongs to the player, not to the game.
static bool SwitchFullScreen(const SDL_Event& event, void*) {
    const auto& key = event.key.keysym;
    if (event.type != SDL_KEYDOWN || key.scancode != SDL_SCANCODE_RETURN || !(key.mod & KMOD_ALT))
        return true;
    if (!event.key.repeat)
        PLX_SetDesktopFullScreen(!PLX_GetDesktopFullScreen());
    return false;
}

void PLX_AppMac::BeforeRun(std::vector<std::string>& extraArgs) {
    PLX_AppBase::BeforeRun(extraArgs);
    AddEventHandler(SwitchFullScreen, nullptr, true);
}

} // namespace PLX
