/*
 * Shows a Win32 message box through SDL. The type yields the buttons and the icon, the button
 * labels come from the game's texts with a default for each, and the pressed button's Win32 result
 * is returned.
 */
#include "platform/win32/user/User.h"

#include "platform/app/SdlMessageBox.h"
#include "platform/app/Strings.h"
#include "platform/text/Encodings.h"
#include "platform/win32/user/MessageBoxButtons.h"
#include "platform/win32/window/Window.h"

namespace {

uint32_t IconFlags(UINT type) {
    // These bits hold the icon alone: MB_YESNO with MB_ICONWARNING is 0x34, which leaves 0x30.
    // Icons without a case here show none.
    switch (type & 0x70) {
    case MB_ICONERROR:
        return SDL_MESSAGEBOX_ERROR;
    case MB_ICONWARNING:
        return SDL_MESSAGEBOX_WARNING;
    case MB_ICONINFORMATION:
        return SDL_MESSAGEBOX_INFORMATION;
    default:
        return 0;
    }
}

} // namespace

int MessageBoxU(const char* text, const char* caption, UINT type) {
    const std::vector<PlacedButton> placed = PlaceMessageBoxButtons(type);
    if (placed.empty())
        return 0;

    // All labels are stored before the buttons take pointers to them, since a growing vector would
    // move the strings and leave earlier pointers dangling.
    std::vector<std::string> texts;
    for (const auto& [button, flags] : placed)
        texts.push_back(PLX_GetAssetStr(button->textKey, button->defaultText));
    std::vector<SDL_MessageBoxButtonData> buttons;
    for (size_t i = 0; i < placed.size(); ++i)
        buttons.push_back({placed[i].flags, placed[i].button->result, texts[i].c_str()});

    SDL_Window* parent = PLX::PLX_Window::GetMain();
    const SDL_MessageBoxData box{
        .flags = IconFlags(type),
        .window = parent,
        .title = caption,
        .message = text,
        .numbuttons = static_cast<int>(buttons.size()),
        .buttons = buttons.data(),
        .colorScheme = nullptr,
    };
    int pressed = -1;
    const bool shown = PLX::SDL::Internal::ShowMessageBox(&box, &pressed) == 0;
    if (parent)
        PLX::PLX_Window::Raise(parent);
    // SDL reports -1 when the box is closed without a button, so that case and a failure to show
    // the box both return 0.
    return shown && pressed > 0 ? pressed : 0;
}

int MessageBoxA(HWND window, LPCSTR text, LPCSTR caption, UINT type) {
    std::string textU, captionU;
    PLX::StrCopy<char, char>(textU, text, PLX::AnsiToUtf8);
    // The box always belongs to the main window, whichever window is passed.
    PLX::StrCopy<char, char>(captionU, caption ? caption : "Error", PLX::AnsiToUtf8);
    return MessageBoxU(textU.c_str(), captionU.c_str(), type);
}
