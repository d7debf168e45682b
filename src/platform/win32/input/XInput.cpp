/*
 * Gives XInput's rumble to SDL controllers held in four numbered slots. UpdateAttached fills and
 * empties the slots at the start and whenever a controller comes or goes, and OpenHaptic picks the
 * way to its motors. XInputSetState and StopRumble then send speeds through Rumble, which follows
 * that choice. Access to the slots is under one mutex.
 */
#include "platform/win32/input/XInput.h"

#include "platform/app/Application.h"
#include "platform/win32/Handles.h"

#include <SDL.h>

#include <algorithm>
#include <array>
#include <memory>
#include <mutex>

namespace PLX::XInput {

namespace {

struct Closer {
    void operator()(SDL_Haptic* haptic) const { SDL_HapticClose(haptic); }
    void operator()(SDL_GameController* controller) const { SDL_GameControllerClose(controller); }
};

// Assigning an empty slot replaces the members in the order of declaration, which gives the order
// described below. Destruction would go the other way round, so slots are emptied by assignment.
struct Slot {
    // A slot is emptied in this order: the haptic device is a part of the controller.
    std::unique_ptr<SDL_Haptic, Closer>
        haptic; // null when SDL reaches the motors through the controller alone
    std::unique_ptr<SDL_GameController, Closer> controller;
    int effect = -1; // negative when the haptic device has only SDL's simple rumble
};

// HoldsController, OpenHaptic and Rumble don't lock it themselves: their callers must hold it
// already.
std::mutex sSlotsMutex;
std::array<Slot, 4> sSlots;

SDL_HapticEffect RumbleEffect(const XINPUT_VIBRATION& vibration) {
    SDL_HapticEffect effect{};
    effect.leftright = {
        .type = SDL_HAPTIC_LEFTRIGHT,
        .length = SDL_HAPTIC_INFINITY,
        .large_magnitude = vibration.wLeftMotorSpeed,
        .small_magnitude = vibration.wRightMotorSpeed,
    };
    return effect;
}

SDL_JoystickID InstanceId(SDL_GameController* controller) {
    // The instance id stays with a controller while it is connected, whereas SDL's device index
    // shifts as others come and go.
    return SDL_JoystickInstanceID(SDL_GameControllerGetJoystick(controller));
}

bool HoldsController(SDL_JoystickID id) {
    return std::any_of(sSlots.begin(), sSlots.end(), [=](const Slot& slot) {
        return slot.controller && InstanceId(slot.controller.get()) == id;
    });
}

void OpenHaptic(Slot& slot) {
    slot.haptic.reset(SDL_HapticOpenFromJoystick(SDL_GameControllerGetJoystick(slot.controller.get())));
    if (!slot.haptic)
        return;
    // The effect runs from now on, so that each request only changes its strength.
    SDL_HapticEffect silence = RumbleEffect({});
    slot.effect = SDL_HapticNewEffect(slot.haptic.get(), &silence);
    // Without the left and right effect, the device is prepared for the simple rumble that Rumble
    // falls back on.
    if (slot.effect < 0)
        SDL_HapticRumbleInit(slot.haptic.get());
    else
        SDL_HapticRunEffect(slot.haptic.get(), slot.effect, 1);
}

void UpdateAttached() {
    const std::lock_guard lock(sSlotsMutex);
    // Emptied before any are filled, so a new controller can take a number just freed. If 0 and 1
    // are in use and 0 is unplugged, the next one becomes 0 and the other stays 1.
    for (Slot& slot : sSlots)
        if (slot.controller && !SDL_GameControllerGetAttached(slot.controller.get()))
            slot = {};
    for (int index = 0; index < SDL_NumJoysticks(); ++index) {
        // Looked up anew for each device, as the previous turn may have filled the slot.
        const auto slot =
            std::find_if(sSlots.begin(), sSlots.end(), [](const Slot& slot) { return !slot.controller; });
        if (slot == sSlots.end())
            return;
        // SDL counts how often a controller is opened. For one that already has a slot, the
        // temporary owner closes this extra opening again on the way out.
        std::unique_ptr<SDL_GameController, Closer> controller(SDL_GameControllerOpen(index));
        if (!controller || HoldsController(InstanceId(controller.get())))
            continue;
        slot->controller = std::move(controller);
        OpenHaptic(*slot);
    }
}

bool ProcessEvent(const SDL_Event& event, void*) {
    // The event tells when to look, not what to change. A repeated search does no harm, because
    // controllers already held are skipped.
    if (event.type == SDL_CONTROLLERDEVICEADDED || event.type == SDL_CONTROLLERDEVICEREMOVED)
        UpdateAttached();
    return true;
}

void Rumble(const Slot& slot, const XINPUT_VIBRATION& vibration) {
    // The slot must have a controller, which both callers check.
    if (!slot.haptic) {
        SDL_GameControllerRumble(slot.controller.get(), vibration.wLeftMotorSpeed, vibration.wRightMotorSpeed,
                                 SDL_HAPTIC_INFINITY);
    } else if (slot.effect >= 0) {
        SDL_HapticEffect effect = RumbleEffect(vibration);
        SDL_HapticUpdateEffect(slot.haptic.get(), slot.effect, &effect);
    } else {
        // The simple rumble takes one strength from 0 to 1, so a speed of 65535 becomes 1.0.
        SDL_HapticRumblePlay(slot.haptic.get(), vibration.wRightMotorSpeed / 65535.0f, SDL_HAPTIC_INFINITY);
    }
}

} // namespace

void Init() {
    SDL_InitSubSystem(SDL_INIT_HAPTIC);
    Tovan::Tovan_AppIOS::Inst().AddEventHandler(ProcessEvent, nullptr, false);
    // Takes in the controllers that are already connected; later ones come through the handler.
    UpdateAttached();
}

void StopRumble() {
    PLX_OnUIThread([] {
        const std::lock_guard lock(sSlotsMutex);
        for (const Slot& slot : sSlots)
            if (slot.controller)
                Rumble(slot, {});
    });
}

void Quit() {
    PLX_OnUIThread([] {
        const std::lock_guard lock(sSlotsMutex);
        sSlots = {};
    });
}

} // namespace PLX::XInput

DWORD XInputSetState(DWORD userIndex, XINPUT_VIBRATION* vibration) {
    using namespace PLX::XInput;
    return PLX::PLX_OnUIThread([&]() -> DWORD {
        const std::lock_guard lock(sSlotsMutex);
        // The range is checked first, so a number of 4 or more never reaches the array.
        if (userIndex >= sSlots.size() || !sSlots[userIndex].controller)
            return ERROR_DEVICE_NOT_CONNECTED;
        Rumble(sSlots[userIndex], *vibration);
        return ERROR_SUCCESS;
    });
}
