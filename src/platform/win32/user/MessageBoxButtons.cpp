/*
 * Translates a Windows message box type into SDL's buttons. The lowest bits pick a row of the
 * table, whose buttons are listed from last to first, and the default-button bits decide which one
 * answers to Return.
 */
#include "platform/win32/user/MessageBoxButtons.h"

#include "platform/win32/user/User.h"

#include <SDL_messagebox.h>

#include <array>

namespace {

constexpr MessageBoxButton Abort{"Abort", "Abort", IDABORT};
constexpr MessageBoxButton Retry{"Retry", "Retry", IDRETRY};
constexpr MessageBoxButton Ignore{"Ignore", "Ignore", IDIGNORE};
constexpr MessageBoxButton Cancel{"Cancel", "Cancel", IDCANCEL};
constexpr MessageBoxButton TryAgain{"TryAgain", "Try Again", IDTRYAGAIN};
constexpr MessageBoxButton Continue{"Continue", "Continue", IDCONTINUE};
constexpr MessageBoxButton Ok{"OK", "OK", IDOK};
constexpr MessageBoxButton Yes{"Yes", "Yes", IDYES};
constexpr MessageBoxButton No{"No", "No", IDNO};

// Unused places are null and end the list. Without `escape`, no button answers to the Escape key.
struct ButtonSet {
    std::array<const MessageBoxButton*, 3> buttons; // from the last to the first
    const MessageBoxButton* escape = nullptr;
};

// By the number of the set, MB_OK and so on.
constexpr ButtonSet Sets[] = {
    {{&Ok}},
    {{&Cancel, &Ok}, &Cancel},
    {{&Ignore, &Retry, &Abort}},
    {{&Cancel, &No, &Yes}, &Cancel},
    {{&No, &Yes}},
    {{&Cancel, &Retry}, &Cancel},
    {{&Continue, &TryAgain, &Cancel}, &Cancel},
};

} // namespace

std::vector<PlacedButton> PlaceMessageBoxButtons(UINT type) {
    constexpr UINT SetMask = 0x0007, DefaultMask = 0x0F00;
    const UINT set = type & SetMask;
    const UINT defaultButton = type & DefaultMask;
    // Set 7 has no row, and no set has a fourth button.
    if (set >= std::size(Sets) || (type & MB_HELP) || defaultButton >= MB_DEFBUTTON4)
        return {};

    std::vector<PlacedButton> placed;
    for (const MessageBoxButton* button : Sets[set].buttons) {
        if (!button)
            break;
        placed.push_back({button, 0});
        if (button == Sets[set].escape)
            placed.back().flags = SDL_MESSAGEBOX_BUTTON_ESCAPEKEY_DEFAULT;
    }
    // Windows counts the default from the first button, the list runs backwards: MB_YESNOCANCEL
    // with MB_DEFBUTTON2 gives 2, so index 1 of Cancel, No, Yes, which is No. A default beyond the
    // set marks nothing.
    const size_t fromTheEnd = 1 + defaultButton / MB_DEFBUTTON2;
    if (fromTheEnd <= placed.size())
        placed[placed.size() - fromTheEnd].flags |= SDL_MESSAGEBOX_BUTTON_RETURNKEY_DEFAULT;
    return placed;
}
