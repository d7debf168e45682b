#pragma once

// A game controller without hardware: SDL sees it as a real one.

#include "platform/app/Application.h"

#include <SDL.h>

#include <string>

class VirtualController {
public:
    VirtualController() {
        SDL_VirtualJoystickDesc description{};
        description.version = SDL_VIRTUAL_JOYSTICK_DESC_VERSION;
        description.type = SDL_JOYSTICK_TYPE_GAMECONTROLLER;
        description.naxes = SDL_CONTROLLER_AXIS_MAX;
        description.nbuttons = SDL_CONTROLLER_BUTTON_DPAD_RIGHT + 1;
        description.userdata = this;
        description.Rumble = [](void* self, Uint16 low, Uint16 high) {
            static_cast<VirtualController*>(self)->rumble = std::to_string(low) + " " + std::to_string(high);
            // SDL 2 takes 0 for success. Where it is a layer over SDL 3, with patch levels from 50, that is
            // a failure.
            SDL_version version;
            SDL_GetVersion(&version);
            return version.patch < 50 ? 0 : 1;
        };
        m_joystick = SDL_JoystickOpen(SDL_JoystickAttachVirtualEx(&description));
        for (const int trigger : {SDL_CONTROLLER_AXIS_TRIGGERLEFT, SDL_CONTROLLER_AXIS_TRIGGERRIGHT})
            SDL_JoystickSetVirtualAxis(m_joystick, trigger, SDL_JOYSTICK_AXIS_MIN);
        SeeChanges();
    }
    ~VirtualController() {
        Unplug();
        SDL_JoystickClose(m_joystick);
    }
    VirtualController(const VirtualController&) = delete;
    VirtualController& operator=(const VirtualController&) = delete;

    void Unplug() {
        for (int index = 0; index < SDL_NumJoysticks(); ++index)
            if (SDL_JoystickGetDeviceInstanceID(index) == SDL_JoystickInstanceID(m_joystick))
                SDL_JoystickDetachVirtual(index);
        SeeChanges();
    }
    void Press(int button, bool down = true) {
        SDL_JoystickSetVirtualButton(m_joystick, button, down);
        SeeChanges();
    }
    void Move(int axis, int value) {
        SDL_JoystickSetVirtualAxis(m_joystick, axis, static_cast<Sint16>(value));
        SeeChanges();
    }

    std::string rumble; // the last speeds of the heavy and the light motor

private:
    static void SeeChanges() {
        SDL_JoystickUpdate();
        Tovan::Tovan_AppIOS::Inst().ProcessEvents();
    }

    SDL_Joystick* m_joystick;
};
