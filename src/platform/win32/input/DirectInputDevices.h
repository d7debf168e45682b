#pragma once

// The three kinds of devices behind the DirectInput interface.

#include "platform/win32/input/DirectInput.h"

#include <array>
#include <deque>
#include <memory>
#include <mutex>

union SDL_Event;
struct _SDL_GameController;

inline constexpr BYTE Down = 0x80; // a button, in a device's state

// The common base: implements what follows from a device's description, and accepts the calls that have no
// effect on most devices.
class DirectInputDevice : public IDirectInputDevice_Mac {
public:
    HRESULT GetCapabilities(DIDEVCAPS* caps) override;
    HRESULT GetDeviceInfo(DIDEVICEINSTANCEA* info) override;

    HRESULT EnumObjects(LPDIENUMDEVICEOBJECTSCALLBACKA, void*, DWORD) override { return DI_OK; }
    HRESULT GetProperty(ULONG_PTR, DIPROPHEADER*) override { return DI_OK; }
    HRESULT SetProperty(ULONG_PTR, const DIPROPHEADER*) override { return DI_OK; }
    HRESULT SetCooperativeLevel(HWND, DWORD) override { return DI_OK; }
    HRESULT Initialize(HINSTANCE, DWORD, REFGUID) override { return DI_OK; }

protected:
    DirectInputDevice(const DIDEVICEINSTANCEA& description, DWORD axes, DWORD buttons);

    DIDEVICEINSTANCEA m_description;

private:
    const DWORD m_axes;
    const DWORD m_buttons;
};

// A change of the mouse as GetDeviceData tells it: an offset into the state record, and what is new there.
struct Win32DInput_InputEvent {
    DWORD offset;
    LONG value;
    DWORD time;
};

class IDirectInputDeviceA_MacMouse final : public DirectInputDevice {
public:
    IDirectInputDeviceA_MacMouse();
    ~IDirectInputDeviceA_MacMouse() override;

    // Events count whether or not the mouse is acquired.
    void ProcessEvent(const SDL_Event& event);

    HRESULT GetProperty(ULONG_PTR property, DIPROPHEADER* header) override;
    HRESULT Acquire() override;
    HRESULT Unacquire() override;
    HRESULT GetDeviceState(DWORD size, void* data) override;
    HRESULT GetDeviceData(DWORD recordSize, DIDEVICEOBJECTDATA* records, DWORD* count, DWORD flags) override;
    HRESULT SetDataFormat(const DIDATAFORMAT* format) override;
    HRESULT SetEventNotification(HANDLE) override { return DI_OK; }
    HRESULT SetCooperativeLevel(HWND window, DWORD flags) override;
    HRESULT GetObjectInfo(DIDEVICEOBJECTINSTANCEA* info, DWORD object, DWORD how) override;
    HRESULT Poll() override { return m_acquired ? DI_OK : DIERR_NOTACQUIRED; }

private:
    void Mac_AddEvent(const Win32DInput_InputEvent& event);
    // Whether the focus that the cooperative level asks for is there.
    bool HasFocus() const;
    // A foreground mouse is unacquired when the focus is lost.
    bool StaysAcquired();

    bool m_acquired = false;
    DWORD m_cooperativeFlags = DISCL_NONEXCLUSIVE | DISCL_BACKGROUND;
    DWORD m_sequence = 0;

    std::mutex m_mutex; // guards what events change
    DIMOUSESTATE2 m_state{};
    std::deque<Win32DInput_InputEvent> m_events;
};

class IDirectInputDeviceA_MacKeyboard final : public DirectInputDevice {
public:
    IDirectInputDeviceA_MacKeyboard();
    ~IDirectInputDeviceA_MacKeyboard() override;

    // Serves the names of the keys.
    HRESULT GetProperty(ULONG_PTR property, DIPROPHEADER* header) override;
    HRESULT Acquire() override { return DI_OK; }
    HRESULT Unacquire() override { return DI_OK; }
    HRESULT GetDeviceState(DWORD, void*) override { return DIERR_NOTACQUIRED; }
    HRESULT GetDeviceData(DWORD recordSize, DIDEVICEOBJECTDATA* records, DWORD* count, DWORD flags) override;
    HRESULT SetDataFormat(const DIDATAFORMAT* format) override;
    HRESULT Poll() override { return DI_OK; }
};

class IDirectInputDeviceA_MacJoystick final : public DirectInputDevice {
public:
    IDirectInputDeviceA_MacJoystick();

    // Opens the controller whose number the GUID carries.
    HRESULT Initialize(HINSTANCE instance, DWORD version, REFGUID guid) override;

    HRESULT EnumObjects(LPDIENUMDEVICEOBJECTSCALLBACKA callback, void* ref, DWORD flags) override;
    HRESULT SetProperty(ULONG_PTR, const DIPROPHEADER*) override { return DIERR_INVALIDPARAM; }
    HRESULT Acquire() override;
    HRESULT Unacquire() override;
    HRESULT GetDeviceState(DWORD size, void* data) override;
    // Reports every axis on each call, and always leaves the last record unused.
    HRESULT GetDeviceData(DWORD recordSize, DIDEVICEOBJECTDATA* records, DWORD* count, DWORD flags) override;
    HRESULT SetDataFormat(const DIDATAFORMAT* format) override;
    HRESULT EnumCreatedEffectObjects(LPDIENUMCREATEDEFFECTOBJECTSCALLBACK, void*, DWORD) override {
        return DI_OK;
    }
    HRESULT Poll() override { return m_acquired ? DI_OK : DIERR_NOTACQUIRED; }

private:
    static constexpr int Buttons = 15;

    struct Closer {
        void operator()(_SDL_GameController* controller) const;
    };
    std::unique_ptr<_SDL_GameController, Closer> m_controller;
    bool m_acquired = false;
    DWORD m_sequence = 0;
    const DIDATAFORMAT* m_format = nullptr;
    std::array<bool, Buttons> m_reported{}; // the buttons as GetDeviceData told them last
};

// The existing single instances, or null. Their destructors clear these pointers.
extern IDirectInput_Mac* sIDirectInput;
extern IDirectInputDeviceA_MacMouse* sIDirectInputDevice_Mouse;
extern IDirectInputDeviceA_MacKeyboard* sIDirectInputDevice_Keyboard;

// The product name that every controller reports.
#define CONTROLLER_PRODUCT "XBOX 360 For Windows (Controller)"
