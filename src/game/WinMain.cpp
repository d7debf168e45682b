// Where the platform hands over to the game.

#include "core/base/SettingsSerializer.h"
#include "game/app/GameLoop.h"
#include "platform/app/Displays.h"
#include "platform/win32/WindowsTypes.h"

#include <algorithm>

namespace {

constexpr int UsualWindowWidth = 1280;
constexpr int UsualWindowHeight = 720;
constexpr int SmallestSide = 180;

// The game draws at the size that its window has at the start, so that a large desktop doesn't make a small
// window slow. The platform scales the picture when the window changes later.
void ChooseScreenSize() {
    int width = 0, height = 0;
    PLX_GetMainDisplaySize(width, height);
    const int wantedWidth = SettingsSerializer::GetSetting("Render", "ScrW", UsualWindowWidth);
    const int wantedHeight = SettingsSerializer::GetSetting("Render", "ScrH", UsualWindowHeight);
    if (!PLX::PLX_GetDesktopFullScreen() && std::min(wantedWidth, wantedHeight) >= SmallestSide) {
        const double scale = std::min({1.0, 1.0 * width / wantedWidth, 1.0 * height / wantedHeight});
        width = static_cast<int>(wantedWidth * scale);
        height = static_cast<int>(wantedHeight * scale);
    }
    SetDisplayScales(width, height);
}

} // namespace

int WINAPI WinMain(HINSTANCE instance, HINSTANCE previous, LPSTR commandLine, int showFlag) {
    SettingsSerializer::Init();
    ChooseScreenSize();
    return PlayGame();
}
