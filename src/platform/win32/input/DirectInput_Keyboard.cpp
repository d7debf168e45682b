/*
 * Presents the keyboard as a DirectInput device that mainly serves to name keys. GetProperty turns
 * a DirectInput key into a Windows scancode through SDL's scancodes and asks for that key's name,
 * while GetDeviceData reports an empty buffer.
 */
#include "platform/app/Sdl.h"
#include "platform/win32/input/DirectInputDevices.h"
#include "platform/win32/user/User.h"

#include <SDL_scancode.h>

IDirectInputDeviceA_MacKeyboard::IDirectInputDeviceA_MacKeyboard()
    : DirectInputDevice(
          {
              .guidInstance{0xD0BB196B, 0x129C, 0x4C98, {0xA5, 0x95, 0xC7, 0x06, 0xF5, 0xF8, 0xA4, 0xF0}},
              .guidProduct{0xA57C0D66, 0xDFAE, 0x45D6, {0x86, 0x92, 0x31, 0xC7, 0xF4, 0xD6, 0xC4, 0x78}},
              .dwDevType = DI8DEVTYPE_KEYBOARD,
              .tszInstanceName = "Keyboard",
              .tszProductName = "Keyboard",
              .wUsagePage = 7,
          },
          0, 109) {}

IDirectInputDeviceA_MacKeyboard::~IDirectInputDeviceA_MacKeyboard() {
    sIDirectInputDevice_Keyboard = nullptr;
}

// DirectInput numbers its keys like Windows, apart from the extended keys and Pause.
static int ToWinScancode(DWORD directInputKey) {
    // Searches SDL's scancodes, since the conversion at hand goes from them to DirectInput. The
    // first match wins, and a key without one gives 0.
    for (int scancode = 1; scancode < SDL_NUM_SCANCODES; ++scancode)
        if (PLX::SDL::ScancodeToDirectInputKey(scancode) == static_cast<int>(directInputKey))
            return PLX::SDL::ScancodeToWinScancode(scancode);
    return 0;
}

HRESULT IDirectInputDeviceA_MacKeyboard::GetProperty(ULONG_PTR property, DIPROPHEADER* header) {
    // The size is checked before the cast below, which relies on a whole DIPROPSTRING behind the
    // header.
    if (property != DIPROP_KEYNAME || !header || header->dwSize != sizeof(DIPROPSTRING) ||
        header->dwHow != DIPH_BYOFFSET)
        return DIERR_INVALIDPARAM;
    // GetKeyNameTextW expects the scancode from bit 16 up, as in a key message: 0x1E goes in as
    // 0x1E0000.
    GetKeyNameTextW(ToWinScancode(header->dwObj) << 16, reinterpret_cast<DIPROPSTRING*>(header)->wsz,
                    MAX_PATH);
    return DI_OK;
}

HRESULT IDirectInputDeviceA_MacKeyboard::GetDeviceData(DWORD, DIDEVICEOBJECTDATA*, DWORD* count, DWORD) {
    *count = 0;
    return DI_OK;
}

HRESULT IDirectInputDeviceA_MacKeyboard::SetDataFormat(const DIDATAFORMAT* format) {
    return format == &c_dfDIKeyboard ? DI_OK : DIERR_INVALIDPARAM;
}
