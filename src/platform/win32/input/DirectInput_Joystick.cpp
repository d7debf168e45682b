/*
 * Presents an SDL game controller as a DirectInput joystick. Initialize opens the controller,
 * SetDataFormat settles the size of the state record and Acquire allows reading, so GetDeviceState
 * needs these three calls first. It takes a snapshot of the whole controller, while GetDeviceData
 * makes up buffered records by comparing the buttons with those it reported before. The two place
 * triggers and buttons differently, hence the separate tables.
 */
#include "platform/app/Application.h"
#include "platform/text/Encodings.h"
#include "platform/win32/input/DirectInputDevices.h"
#include "platform/win32/runtime/Runtime.h"

#include <SDL_gamecontroller.h>

#include <bit>
#include <cstdio>
#include <cstring>

namespace {

constexpr LONG TriggerDown = 0x4000; // from here on a trigger is a button too

// Where the state record has SDL's buttons.
constexpr std::array<BYTE, 15> StateButtons{0, 1, 2, 3, 6, 16, 7, 8, 9, 4, 5, 12, 14, 15, 13};
// StateButtons leaves 10 and 11 free, so a trigger can't overwrite one of SDL's buttons in the
// state record.
constexpr BYTE LeftTriggerButton = 10;
constexpr BYTE RightTriggerButton = 11;

// Where the buffered data has SDL's axes; the state record has the triggers elsewhere.
constexpr std::array<DWORD, SDL_CONTROLLER_AXIS_MAX> DataAxes{DIJOFS_X,  DIJOFS_Y,         DIJOFS_RX,
                                                              DIJOFS_RY, DIJOFS_SLIDER(0), DIJOFS_SLIDER(1)};

// An axis as EnumObjects announces it. The offset has to be that of the field which GetDeviceState
// fills from the same SDL axis.
struct Axis {
    SDL_GameControllerAxis axis;
    GUID type;
    DWORD offset;
};
constexpr std::array<Axis, 6> StateAxes{{
    {SDL_CONTROLLER_AXIS_LEFTX, GUID_XAxis, DIJOFS_X},
    {SDL_CONTROLLER_AXIS_LEFTY, GUID_YAxis, DIJOFS_Y},
    {SDL_CONTROLLER_AXIS_TRIGGERLEFT, GUID_ZAxis, DIJOFS_Z},
    {SDL_CONTROLLER_AXIS_RIGHTX, GUID_RxAxis, DIJOFS_RX},
    {SDL_CONTROLLER_AXIS_RIGHTY, GUID_RyAxis, DIJOFS_RY},
    {SDL_CONTROLLER_AXIS_TRIGGERRIGHT, GUID_RzAxis, DIJOFS_RZ},
}};

bool IsDown(SDL_GameController* controller, int button) {
    return SDL_GameControllerGetButton(controller, static_cast<SDL_GameControllerButton>(button));
}

LONG AxisValue(SDL_GameController* controller, int axis) {
    return SDL_GameControllerGetAxis(controller, static_cast<SDL_GameControllerAxis>(axis));
}

DWORD ConvertToHatValue(SDL_GameController* controller) {
    // Hundredths of a degree, clockwise from up, with 0xFFFF for a centred hat. Rows go from up to
    // down, columns from left to right: up and right together give x = 1 and y = -1, so
    // Angles[0][2], which is 4500. Opposite directions cancel out, which keeps both indices within
    // 0 to 2.
    static constexpr DWORD Angles[3][3]{{31500, 0, 4500}, {27000, 0xFFFF, 9000}, {22500, 18000, 13500}};
    const int x = IsDown(controller, SDL_CONTROLLER_BUTTON_DPAD_RIGHT) -
                  IsDown(controller, SDL_CONTROLLER_BUTTON_DPAD_LEFT);
    const int y = IsDown(controller, SDL_CONTROLLER_BUTTON_DPAD_DOWN) -
                  IsDown(controller, SDL_CONTROLLER_BUTTON_DPAD_UP);
    return Angles[y + 1][x + 1];
}

} // namespace

void IDirectInputDeviceA_MacJoystick::Closer::operator()(SDL_GameController* controller) const {
    SDL_GameControllerClose(controller);
}

IDirectInputDeviceA_MacJoystick::IDirectInputDeviceA_MacJoystick()
    : DirectInputDevice(
          {
              .dwDevType = DI8DEVTYPE_JOYSTICK,
              .tszProductName = CONTROLLER_PRODUCT,
              .wUsagePage = 1,
              .wUsage = 4,
          },
          StateAxes.size(), Buttons) {}

HRESULT IDirectInputDeviceA_MacJoystick::Initialize(HINSTANCE, DWORD, REFGUID guid) {
    // The general joystick GUID names no particular controller, so there is no index to take from
    // it.
    if (guid == GUID_Joystick)
        return REGDB_E_CLASSNOTREG;
    // The first byte of Data4 carries SDL's device index.
    const int index = guid.Data4[0];
    SDL_GameController* const controller = SDL_GameControllerOpen(index);
    if (!controller)
        return REGDB_E_CLASSNOTREG;
    // Replaced after the opening has succeeded, so a failed call leaves the former controller and
    // description in place.
    m_controller.reset(controller);
    m_description.guidInstance = guid;
    m_description.guidProduct =
        std::bit_cast<GUID>(SDL_JoystickGetGUID(SDL_GameControllerGetJoystick(controller)));
    std::snprintf(m_description.tszInstanceName, MAX_PATH, "Joystick %d", index);
    return DI_OK;
}

HRESULT IDirectInputDeviceA_MacJoystick::EnumObjects(LPDIENUMDEVICEOBJECTSCALLBACKA callback, void* ref,
                                                     DWORD flags) {
    // One record serves for every call of the callback, which must copy what it wants to keep.
    DIDEVICEOBJECTINSTANCEA object{.dwSize = sizeof object};
    const auto tell = [&](DWORD type, const GUID& guid, DWORD offset, const char* name) {
        object.dwType = type;
        object.guidType = guid;
        object.dwOfs = offset;
        PLX::StrCopy(object.tszName, MAX_PATH, name);
        return callback(&object, ref) != DIENUM_STOP;
    };
    // DIDFT_ALL is zero and can't be found with a bit test, hence the comparison. A callback that
    // stops the enumeration still makes it a success.
    if (flags == DIDFT_ALL || flags & DIDFT_AXIS)
        for (const auto& [axis, type, offset] : StateAxes)
            if (!tell(DIDFT_ABSAXIS, type, offset, SDL_GameControllerGetStringForAxis(axis)))
                return DI_OK;
    // Buttons are announced under SDL's own numbers, as GetDeviceData reports them, and not under
    // those of StateButtons.
    if (flags == DIDFT_ALL || flags & DIDFT_BUTTON)
        for (int button = 0; button < Buttons; ++button)
            if (!tell(DIDFT_BUTTON, GUID_Button, DIJOFS_BUTTON(button),
                      SDL_GameControllerGetStringForButton(static_cast<SDL_GameControllerButton>(button))))
                return DI_OK;
    return DI_OK;
}

HRESULT IDirectInputDeviceA_MacJoystick::Acquire() {
    // A failed attempt also ends an earlier acquisition, so GetDeviceState refuses until the
    // controller is attached and acquired again.
    m_acquired = SDL_GameControllerGetAttached(m_controller.get());
    return m_acquired ? DI_OK : DIERR_NOTINITIALIZED;
}

HRESULT IDirectInputDeviceA_MacJoystick::Unacquire() {
    m_acquired = false;
    return DI_OK;
}

HRESULT IDirectInputDeviceA_MacJoystick::GetDeviceState(DWORD size, void* data) {
    if (!m_acquired)
        return DIERR_NOTACQUIRED;
    if (!data)
        return DIERR_INVALIDPARAM;
    if (!sIDirectInput)
        return DIERR_NOTINITIALIZED;
    // The size must match the chosen format exactly, since it decides how much is copied at the
    // end.
    if (!m_format || size != m_format->dwDataSize)
        return DIERR_INVALIDPARAM;

    SDL_GameController* const controller = m_controller.get();
    // Fields not named here start at zero, so the loop below has to set just the buttons that are
    // down.
    DIJOYSTATE2 state{
        .lX = AxisValue(controller, SDL_CONTROLLER_AXIS_LEFTX),
        .lY = AxisValue(controller, SDL_CONTROLLER_AXIS_LEFTY),
        .lZ = AxisValue(controller, SDL_CONTROLLER_AXIS_TRIGGERLEFT),
        .lRx = AxisValue(controller, SDL_CONTROLLER_AXIS_RIGHTX),
        .lRy = AxisValue(controller, SDL_CONTROLLER_AXIS_RIGHTY),
        .lRz = AxisValue(controller, SDL_CONTROLLER_AXIS_TRIGGERRIGHT),
        .rgdwPOV{ConvertToHatValue(controller)},
    };
    for (int button = 0; button < Buttons; ++button)
        if (IsDown(controller, button))
            state.rgbButtons[StateButtons[button]] = Down;
    // A trigger at 20000 fills its axis and also presses its button; at 16383 it is an axis alone.
    if (state.lZ >= TriggerDown)
        state.rgbButtons[LeftTriggerButton] = Down;
    if (state.lRz >= TriggerDown)
        state.rgbButtons[RightTriggerButton] = Down;
    // The shorter record is the beginning of the longer one.
    std::memcpy(data, &state, size);
    return DI_OK;
}

HRESULT IDirectInputDeviceA_MacJoystick::GetDeviceData(DWORD recordSize, DIDEVICEOBJECTDATA* records,
                                                       DWORD* count, DWORD) {
    if (!Tovan::Tovan_AppIOS::Inst().IsFocused())
        return DIERR_NOTACQUIRED;
    // This also keeps the subtraction below from wrapping around at a count of zero.
    if (recordSize == 0 || !count || *count == 0 || (records && recordSize < sizeof *records))
        return DIERR_INVALIDPARAM;
    if (records)
        std::memset(records, 0, size_t{*count} * recordSize);
    ++m_sequence;
    // One record of the caller's array stays unused: a count of 16 yields at most 15 records, a
    // count of 1 yields none.
    const DWORD room = *count - 1;
    DWORD made = 0;
    const auto add = [&](DWORD offset, LONG value) {
        if (records)
            records[made] = {offset, static_cast<DWORD>(value), GetTickCount(), m_sequence, 0};
        ++made;
    };

    SDL_GameController* const controller = m_controller.get();
    for (int button = 0; button < Buttons && made < room; ++button) {
        // The exchange notes the new state and compares the old one in a single step. A button
        // that the loop doesn't reach for lack of room keeps its old state and is reported by a
        // later call. A call without records also uses up the changes.
        const bool down = IsDown(controller, button);
        if (std::exchange(m_reported[button], down) != down)
            add(DIJOFS_BUTTON(button), down ? Down : 0);
    }
    // Axes come after the buttons and take the room that is left. They are reported on each call,
    // moved or not, as no earlier value is kept.
    if (SDL_GameControllerGetAttached(controller))
        for (size_t axis = 0; axis < DataAxes.size() && made < room; ++axis)
            add(DataAxes[axis], AxisValue(controller, static_cast<int>(axis)));
    *count = made;
    return DI_OK;
}

HRESULT IDirectInputDeviceA_MacJoystick::SetDataFormat(const DIDATAFORMAT* format) {
    // Compares addresses, so a copy of a format is refused even with equal contents. This also
    // lets the pointer be kept, because both formats are globals.
    if (format != &c_dfDIJoystick && format != &c_dfDIJoystick2)
        return DIERR_INVALIDPARAM;
    m_format = format;
    return DI_OK;
}
