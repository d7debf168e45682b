/*
 * Shows a modal message box with localized text and returns the button that was chosen. The flags
 * select the icon, the buttons and which of them the Return key presses. The fatal error path uses
 * the same box before it ends the program.
 */
#include "platform/app/Application.h"
#include "platform/app/SdlMessageBox.h"
#include "platform/app/Strings.h"
#include "platform/host/Identity.h"
#include "platform/win32/window/Window.h"

#include <cstdio>

namespace PLX {

namespace {
// Yes and Ok share a number, so callers can test the result as a truth value.
constexpr int No = 0;
constexpr int Yes = 1;
constexpr int Ok = 1;

uint32_t BoxKind(int flags) {
    if (flags & PLX_DIALOG_ERROR)
        return SDL_MESSAGEBOX_ERROR;
    return flags & PLX_DIALOG_WARNING ? SDL_MESSAGEBOX_WARNING : SDL_MESSAGEBOX_INFORMATION;
}
} // namespace

int PLX_Dialog(const char* key, int flags) {
    // The key serves as its own fallback text, so PLX_Internal_Fatal can pass a finished sentence.
    const std::string text = PLX_GetAssetStr(key, key);
    // Only the first bar splits: "Save|Replace A|B?" has the title "Save" and the message "Replace
    // A|B?".
    const size_t bar = text.find('|');
    const bool titled = bar != std::string::npos;
    const std::string title = titled ? text.substr(0, bar) : PLX_GetAssetStr("App.Name", Host::ProductName);
    const std::string message = titled ? text.substr(bar + 1) : text;

    // The button data holds bare pointers into these strings, so they must live until the box is
    // closed.
    const std::string yes = PLX_GetAssetStr("Yes", "Yes");
    const std::string no = PLX_GetAssetStr("No", "No");
    const std::string ok = PLX_GetAssetStr("OK", "OK");
    constexpr uint32_t Return = SDL_MESSAGEBOX_BUTTON_RETURNKEY_DEFAULT;
    constexpr uint32_t Escape = SDL_MESSAGEBOX_BUTTON_ESCAPEKEY_DEFAULT;
    const bool noByDefault = flags & PLX_DIALOG_NO_YES;
    const SDL_MessageBoxButtonData confirm[] = {{Return | Escape, Ok, ok.c_str()}};
    const SDL_MessageBoxButtonData choose[] = {
        {Escape | (noByDefault ? Return : 0), No, no.c_str()},
        {flags & PLX_DIALOG_YES_NO ? Return : 0, Yes, yes.c_str()},
    };
    const bool asks = flags & (PLX_DIALOG_YES_NO | PLX_DIALOG_NO_YES);

    SDL_Window* const window = PLX_Window::GetMain();
    const SDL_MessageBoxData box{BoxKind(flags),  window,       title.c_str(),
                                 message.c_str(), asks ? 2 : 1, asks ? choose : confirm,
                                 nullptr};
    // What a box counts as that failed or was closed without a choice. Escape is different: it
    // presses No where there is one.
    const int closed = noByDefault ? No : Yes;
    int chosen = closed;
    // SDL stores -1 for a box that was closed without a choice.
    if (SDL::Internal::ShowMessageBox(&box, &chosen) != 0 || chosen < 0)
        chosen = closed;
    if (window)
        PLX_Window::Raise(window);
    return chosen;
}

void PLX_Internal_Fatal(const char* function, const char* file, int line) {
    // Printed first, so the place of the error is known even if no box can be shown.
    std::fprintf(stderr, "%s can't go on after %s (%s:%d).\n", Host::ProductName, function, file, line);
    PLX_Dialog(PLX_GetAssetStr("Fatal", "The game can't go on.").c_str(), PLX_DIALOG_ERROR);
    PLX_Exit(1, true, nullptr);
}

} // namespace PLX
