#include "platform/win32/user/MessageBoxButtons.h"

#include "platform/win32/user/User.h"

#include <SDL_messagebox.h>

#include <array>

namespace {

constexpr MessageBoxButton kAbort{"Abort", "Abort", IDABORT};
constexpr MessageBoxButton kRetry{"Retry", "Retry", IDRETRY};
constexpr MessageBoxButton kIgnore{"Ignore", "Ignore", IDIGNORE};
constexpr MessageBoxButton kCancel{"Cancel", "Cancel", IDCANCEL};
constexpr MessageBoxButton kTryAgain{"TryAgain", "Try Again", IDTRYAGAIN};
constexpr MessageBoxButton kContinue{"Continue", "Continue", IDCONTINUE};
constexpr MessageBoxButton kOk{"OK", "OK", IDOK};
constexpr MessageBoxButton kYes{"Yes", "Yes", IDYES};
constexpr MessageBoxButton kNo{"No", "No", IDNO};

struct ButtonSet {
    std::array<const MessageBoxButton*, 3> buttons; // from the last to the first
    const MessageBoxButton* escape = nullptr;
};

// By the number of the set, MB_OK and so on.
constexpr ButtonSet kSets[] = {
    {{&kOk}},
    {{&kCancel, &kOk}, &kCancel},
    {{&kIgnore, &kRetry, &kAbort}},
    {{&kCancel, &kNo, &kYes}, &kCancel},
    {{&kNo, &kYes}},
    {{&kCancel, &kRetry}, &kCancel},
    {{&kContinue, &kTryAgain, &kCancel}, &kCancel},
};

} // namespace

std::vector<PlacedButton> PlaceMessageBoxButtons(UINT type) {
    constexpr UINT kSetMask = 0x0007, kDefaultMask = 0x0F00;
    const UINT set = type & kSetMask;
    const UINT defaultButton = type & kDefaultMask;
    if (set >= std::size(kSets) || (type & MB_HELP) || defaultButton >= MB_DEFBUTTON4)
        return {};

    std::vector<PlacedButton> placed;
    for (const MessageBoxButton* button : kSets[set].buttons) {
        if (!button)
            break;
        placed.push_back({button, 0});
        if (button == kSets[set].escape)
            placed.back().flags = SDL_MESSAGEBOX_BUTTON_ESCAPEKEY_DEFAULT;
    }
    const size_t fromTheEnd = 1 + defaultButton / MB_DEFBUTTON2;
    if (fromTheEnd <= placed.size())
        placed[placed.size() - fromTheEnd].flags |= SDL_MESSAGEBOX_BUTTON_RETURNKEY_DEFAULT;
    return placed;
}
