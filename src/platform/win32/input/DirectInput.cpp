/*
 * Creates the DirectInput object and its devices, and lists the devices. The creation functions
 * hand out the shared object, whose CreateDevice chooses by GUID: mouse and keyboard are shared
 * too, while a controller is a new object each time. EnumDevices reports the same GUIDs that
 * CreateDevice accepts, so a callback can pass one straight on. SDL events take a separate path,
 * through a handler that finds the mouse by its global pointer.
 */
#include "platform/win32/input/DirectInput.h"

#include "platform/app/Application.h"
#include "platform/text/Encodings.h"
#include "platform/win32/input/DirectInputDevices.h"

#include <SDL_gamecontroller.h>

#include <bit>
#include <cstdio>

IDirectInput_Mac* sIDirectInput = nullptr;
IDirectInputDeviceA_MacMouse* sIDirectInputDevice_Mouse = nullptr;
IDirectInputDeviceA_MacKeyboard* sIDirectInputDevice_Keyboard = nullptr;

// Returns the existing object with one more reference, or else a new one.
template <class Object>
static Object* Share(Object*& existing) {
    // The pointer is taken by reference, so a new object is also stored in the global, where the
    // next caller finds it.
    if (existing)
        existing->AddRef();
    else
        existing = new Object;
    return existing;
}

// Leaves out Data4, whose first byte holds the controller's number: controller 0 has 0 there and
// GUID_Joystick has 0xBF, so comparing whole GUIDs would reject it.
static bool IsJoystick(const GUID& guid) {
    return guid.Data1 == GUID_Joystick.Data1 && guid.Data2 == GUID_Joystick.Data2 &&
           guid.Data3 == GUID_Joystick.Data3;
}

IDirectInput_Mac::~IDirectInput_Mac() {
    // Without this, Share would add a reference to a destroyed object instead of creating a new
    // one.
    sIDirectInput = nullptr;
}

HRESULT IDirectInput_Mac::QueryInterface(REFIID, void** out) {
    AddRef();
    *out = this;
    return DI_OK;
}

HRESULT IDirectInput_Mac::CreateDevice(REFGUID guid, IDirectInputDevice_Mac** out, IUnknown*) {
    if (guid == GUID_SysMouse) {
        *out = Share(sIDirectInputDevice_Mouse);
        return DI_OK;
    }
    if (guid == GUID_SysKeyboard) {
        *out = Share(sIDirectInputDevice_Keyboard);
        return DI_OK;
    }
    if (!IsJoystick(guid))
        return REGDB_E_CLASSNOTREG;
    // Owned here until it is open: if Initialize fails, the joystick is destroyed and *out stays
    // as it was.
    auto joystick = std::make_unique<IDirectInputDeviceA_MacJoystick>();
    const HRESULT result = joystick->Initialize(nullptr, DIRECTINPUT_VERSION, guid);
    if (result == DI_OK)
        *out = joystick.release();
    return result;
}

HRESULT IDirectInput_Mac::EnumDevices(DWORD type, LPDIENUMDEVICESCALLBACKA callback, void* ref, DWORD) {
    // One record is refilled for each device, so a callback must copy what it wants to keep.
    DIDEVICEINSTANCEA device{.dwSize = sizeof device};
    const auto tell = [&](DWORD deviceType, const GUID& guid, const char* name, const char* product) {
        device.dwDevType = deviceType;
        device.guidInstance = guid;
        PLX::StrCopy(device.tszInstanceName, MAX_PATH, name);
        PLX::StrCopy(device.tszProductName, MAX_PATH, product);
        return callback(&device, ref) == DIENUM_CONTINUE;
    };

    if (type == DI8DEVCLASS_ALL || type == DI8DEVCLASS_GAMECTRL) {
        // The index counts all joysticks, also those skipped here. If only the second one is a
        // game controller, it is named "Joystick 2" and its GUID carries 1.
        for (int index = 0; index < SDL_NumJoysticks(); ++index) {
            if (!SDL_IsGameController(index))
                continue;
            GUID guid = GUID_Joystick;
            guid.Data4[0] = static_cast<BYTE>(index);
            device.guidProduct = std::bit_cast<GUID>(SDL_JoystickGetDeviceGUID(index));
            const std::string name = "Joystick " + std::to_string(index + 1);
            if (!tell(DI8DEVTYPE_JOYSTICK, guid, name.c_str(), CONTROLLER_PRODUCT))
                return DI_OK;
        }
    }
    if (type == DI8DEVCLASS_ALL || type == DI8DEVCLASS_POINTER)
        if (!tell(DI8DEVTYPE_MOUSE, GUID_SysMouse, "Mouse 1", "Mouse"))
            return DI_OK;
    if (type == DI8DEVCLASS_ALL || type == DI8DEVCLASS_KEYBOARD)
        tell(DI8DEVTYPE_KEYBOARD, GUID_SysKeyboard, "Keyboard 1", "Keyboard");
    return DI_OK;
}

HRESULT IDirectInput_Mac::EnumDevices(DWORD type, LPDIENUMDEVICESCALLBACKW callback, void* ref, DWORD flags) {
    struct Receiver {
        LPDIENUMDEVICESCALLBACKW callback;
        void* ref;
    } receiver{callback, ref};
    // Captures nothing, so that it converts to a plain function pointer; the wide callback and its
    // ref travel through the ref argument instead. The receiver can live on the stack because the
    // enumeration ends before this method returns.
    const auto tell = [](const DIDEVICEINSTANCEA* device, void* ref) {
        DIDEVICEINSTANCEW wide{
            .dwSize = device->dwSize,
            .guidInstance = device->guidInstance,
            .guidProduct = device->guidProduct,
            .dwDevType = device->dwDevType,
        };
        PLX::StrCopy(wide.tszInstanceName, MAX_PATH, device->tszInstanceName, PLX::AnsiToWide);
        PLX::StrCopy(wide.tszProductName, MAX_PATH, device->tszProductName, PLX::AnsiToWide);
        const auto& receiver = *static_cast<const Receiver*>(ref);
        return receiver.callback(&wide, receiver.ref);
    };
    return EnumDevices(type, LPDIENUMDEVICESCALLBACKA{tell}, &receiver, flags);
}

HRESULT DirectInput8Create(HINSTANCE instance, DWORD version, REFIID iid, void** out, IUnknown* outer) {
    for (const GUID& known : {IID_IDirectInput8A, IID_IDirectInputA, IID_IDirectInput8W, IID_IDirectInputW}) {
        if (iid == known) {
            *out = Share(sIDirectInput);
            return DI_OK;
        }
    }
    return E_NOTIMPL;
}

HRESULT DirectInputCreateA(HINSTANCE, DWORD, IDirectInput8A** out, IUnknown*) {
    *out = Share(sIDirectInput);
    return DI_OK;
}

HRESULT DirectInputCreateW(HINSTANCE instance, DWORD version, IDirectInput8W** out, IUnknown* outer) {
    return DirectInputCreateA(instance, version, out, outer);
}

static bool DInputMac_ProcessEvent(const SDL_Event& event, void*) {
    // The handler is registered before a mouse need exist, so events that arrive while there is
    // none are dropped here.
    if (sIDirectInputDevice_Mouse)
        sIDirectInputDevice_Mouse->ProcessEvent(event);
    return true;
}

void DInputMac_Init() {
    Tovan::Tovan_AppIOS::Inst().AddEventHandler(DInputMac_ProcessEvent, nullptr, false);
}
