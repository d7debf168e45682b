/*
 * Watches the events during a movie and sets stop once a key or button has been both pressed and
 * released. EventHandler hands each event to Handle, which notes presses in a list, and Release
 * looks there for the press that a release belongs to. A result of true passes the event on, and
 * false keeps it from the game. SDL_QUIT sets quit along with stop and is passed on.
 */
#include "platform/movies/SkipWatcher.h"

#include <SDL_events.h>
#include <SDL_timer.h>

#include <algorithm>

// Such keys switch windows, the full screen or the volume: the player wants the movie to go on.
static bool BelongsToDesktop(const SDL_Keysym& key) {
    constexpr SDL_Scancode DesktopKeys[] = {
        SDL_SCANCODE_LALT,     SDL_SCANCODE_RALT,       SDL_SCANCODE_LGUI, SDL_SCANCODE_RGUI,
        SDL_SCANCODE_VOLUMEUP, SDL_SCANCODE_VOLUMEDOWN, SDL_SCANCODE_MUTE, SDL_SCANCODE_AUDIOMUTE,
    };
    return (key.mod & (KMOD_ALT | KMOD_GUI)) || std::ranges::count(DesktopKeys, key.scancode);
}

static bool IsCtrlOrShift(const EventUserData::Press& press) {
    constexpr SDL_Scancode Keys[] = {SDL_SCANCODE_LCTRL, SDL_SCANCODE_RCTRL, SDL_SCANCODE_LSHIFT,
                                     SDL_SCANCODE_RSHIFT};
    return press.type == SDL_KEYDOWN && std::ranges::count(Keys, press.button);
}

bool EventUserData::EventHandler(const SDL_Event& event, void* state) {
    return static_cast<EventUserData*>(state)->Handle(event);
}

bool EventUserData::Handle(const SDL_Event& event) {
    const auto press = [this](const Press& press) {
        presses.push_back(press);
        return false;
    };
    // SDL numbers mice with unsigned values, which the braces below wouldn't narrow to int32_t.
    const auto device = [](auto number) { return static_cast<int32_t>(number); };
    switch (event.type) {
    case SDL_QUIT:
        stop = quit = 1;
        return true;
    case SDL_KEYDOWN:
        // Worked out before the new key joins the list and before a desktop key returns, so Shift
        // followed by Alt counts as a shortcut too and releasing Shift doesn't skip.
        if (!event.key.repeat)
            inShortcut = std::ranges::any_of(presses, IsCtrlOrShift);
        if (BelongsToDesktop(event.key.keysym))
            return true;
        // False either way: a repeat is swallowed without a second entry, which the single release
        // would leave behind.
        return !event.key.repeat && press({SDL_KEYDOWN, 0, event.key.keysym.scancode});
    case SDL_KEYUP:
        return Release({SDL_KEYDOWN, 0, event.key.keysym.scancode});
    case SDL_MOUSEBUTTONDOWN:
        return press({SDL_MOUSEBUTTONDOWN, device(event.button.which), event.button.button});
    case SDL_MOUSEBUTTONUP:
        return Release({SDL_MOUSEBUTTONDOWN, device(event.button.which), event.button.button});
    case SDL_JOYBUTTONDOWN:
        return press({SDL_JOYBUTTONDOWN, event.jbutton.which, event.jbutton.button});
    case SDL_JOYBUTTONUP:
        return Release({SDL_JOYBUTTONDOWN, event.jbutton.which, event.jbutton.button});
    case SDL_CONTROLLERBUTTONDOWN:
        return press({SDL_CONTROLLERBUTTONDOWN, event.cbutton.which, event.cbutton.button});
    case SDL_CONTROLLERBUTTONUP:
        return Release({SDL_CONTROLLERBUTTONDOWN, event.cbutton.which, event.cbutton.button});
    case SDL_JOYDEVICEREMOVED: // Its buttons are never released.
        std::erase_if(presses, [&](const Press& press) {
            const bool ofJoystick = press.type == SDL_JOYBUTTONDOWN || press.type == SDL_CONTROLLERBUTTONDOWN;
            return ofJoystick && press.device == event.jdevice.which;
        });
        return true;
    default:
        return true;
    }
}

bool EventUserData::Release(const Press& press) {
    const auto found = std::ranges::find(presses, press);
    if (found == presses.end())
        return true;
    presses.erase(found);
    // The press has left the list even if its release comes too early, so skipping then takes a
    // new press.
    if (SDL_GetPerformanceCounter() >= skipTime && !(inShortcut && IsCtrlOrShift(press)))
        stop = 1;
    return false;
}
