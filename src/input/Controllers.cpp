/*
 * Each poll turns the DirectInput state of the opened controllers into PadStates, kept in the
 * order of the devices, so one index names the same controller in both lists. The devices are
 * found at construction and anew once g_ControllerReset is set, so a controller's number is its
 * place in the latest enumeration. Rumble goes out through XInput instead, from a table of
 * strengths and remaining times that a new enumeration leaves alone. Before the first Poll there
 * are no states, and Count is 0.
 */
#include "input/Controllers.h"

#include "input/LastDevice.h"
#include "platform/app/GameEvents.h"
#include "platform/win32/input/XInput.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

// By DirectInput's number of the button.
constexpr uint64_t Buttons[] = {
    PadButton::A,         PadButton::B,          PadButton::X,           PadButton::Y,
    PadButton::White,     PadButton::Black,      PadButton::Back,        PadButton::Start,
    PadButton::LeftThumb, PadButton::RightThumb, PadButton::LeftTrigger, PadButton::RightTrigger,
    PadButton::DpadUp,    PadButton::DpadRight,  PadButton::DpadDown,    PadButton::DpadLeft,
};

// A stick at rest is never quite in the middle. Beyond the dead zone it starts from 0 again.
Stick ReadStick(LONG right, LONG down) {
    constexpr float FullScale = 32767, DeadZone = 0.2f;
    // DirectInput counts downwards, so the sign is turned to make up positive.
    const Stick raw{static_cast<float>(right) / FullScale, -static_cast<float>(down) / FullScale};
    const float length = std::hypot(raw.x, raw.y);
    // This also keeps a length of 0 out of the division below.
    if (length <= DeadZone)
        return {};
    // Scaling by the length keeps the direction: a length of 0.6 becomes (0.6 - 0.2) / 0.8 = 0.5.
    // A corner at (1, 1) is cut to length 1, about 0.71 each way.
    const float scale = std::min((length - DeadZone) / (1 - DeadZone), 1.0f) / length;
    return {raw.x * scale, raw.y * scale};
}

bool ShowsIntent(const DIJOYSTATE& raw, const PadState& state) {
    // The raw axes are compared, so a stick at 10000 already moves things a little, being past the
    // dead zone, but doesn't make the controller the last device used.
    constexpr LONG HalfWay = 16384;
    return state.buttons ||
           std::max({std::abs(raw.lX), std::abs(raw.lY), std::abs(raw.lRx), std::abs(raw.lRy)}) > HalfWay;
}

PadState Read(IDirectInputDevice8A& device) {
    DIJOYSTATE raw{};
    // FindAll opens devices without acquiring them, so a new one is acquired here at its first
    // read.
    if (device.GetDeviceState(sizeof raw, &raw) == DIERR_NOTACQUIRED && SUCCEEDED(device.Acquire()))
        device.GetDeviceState(sizeof raw, &raw);

    PadState state{.left = ReadStick(raw.lX, raw.lY), .right = ReadStick(raw.lRx, raw.lRy)};
    for (size_t button = 0; button < std::size(Buttons); ++button)
        if (raw.rgbButtons[button])
            state.buttons |= Buttons[button];
    if (ShowsIntent(raw, state))
        g_lastInputDevice = InputDevice::Controller;
    return state;
}

} // namespace

Controllers::Controllers() {
    DirectInputCreateA(nullptr, DIRECTINPUT_VERSION, Into(m_directInput), nullptr);
    FindAll();
}

Controllers::~Controllers() {
    PLX::XInput::StopRumble();
}

void Controllers::FindAll() {
    m_devices.clear();
    const auto open = [](const DIDEVICEINSTANCEA* found, void* self) -> BOOL {
        auto& controllers = *static_cast<Controllers*>(self);
        Held<IDirectInputDevice8A> device;
        if (SUCCEEDED(controllers.m_directInput->CreateDevice(found->guidInstance, Into(device), nullptr))) {
            device->SetDataFormat(&c_dfDIJoystick);
            controllers.m_devices.push_back(std::move(device));
        }
        // Stopping here keeps the device numbers within m_motors.
        return controllers.m_devices.size() < MostControllers ? DIENUM_CONTINUE : DIENUM_STOP;
    };
    if (m_directInput)
        m_directInput->EnumDevices(DI8DEVCLASS_GAMECTRL, open, this, DIEDFL_ATTACHEDONLY);
}

bool Controllers::Poll() {
    const size_t before = m_devices.size();
    if (std::exchange(g_ControllerReset, false))
        FindAll();
    m_states.clear();
    for (const auto& device : m_devices)
        m_states.push_back(Read(*device));
    return m_devices.size() < before;
}

PadState Controllers::GetState(int controller) const {
    return controller >= 0 && controller < Count() ? m_states[controller] : PadState();
}

void Controllers::RunMotor(int controller, unsigned char motor, float strength, float seconds) {
    if (controller < 0 || controller >= MostControllers || (motor != HeavyMotor && motor != LightMotor))
        return;
    // The motors are numbered from 1, their slots from 0. The clamp keeps the speed in SendMotors
    // within a WORD.
    m_motors[controller][motor - HeavyMotor] = {std::clamp(strength, 0.0f, 1.0f), seconds};
    SendMotors(controller);
}

void Controllers::UpdateMotors(float seconds) {
    for (int controller = 0; controller < MostControllers; ++controller) {
        for (MotorRun& run : m_motors[controller]) {
            run.secondsLeft -= seconds;
            // Testing the strength sends the stop only once. A run of 0.5 seconds ends at the
            // third update of 0.2.
            if (run.strength > 0 && run.secondsLeft <= 0) {
                run = {};
                SendMotors(controller);
            }
        }
    }
}

void Controllers::SendMotors(int controller) const {
    constexpr float FullSpeed = 65535;
    // One call sets both motors, so the one that didn't change is sent again with its present
    // strength.
    const auto& [heavy, light] = m_motors[controller];
    XINPUT_VIBRATION speeds{static_cast<WORD>(heavy.strength * FullSpeed),
                            static_cast<WORD>(light.strength * FullSpeed)};
    XInputSetState(controller, &speeds);
}
