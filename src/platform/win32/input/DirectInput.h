#pragma once

// DirectInput 8: the mouse, the keyboard and the game controllers.
//
// There is one DirectInput object, one mouse and one keyboard at a time; creating them again returns the same
// ones. A controller may be opened several times. Every object implements both the ANSI and the wide
// interface, told apart by the types of records and callbacks. Main thread only.
//
// The mouse reports motion only while a button is held, as a touch does. The keyboard is never acquired and
// so has no state: keys come as window messages and from GetAsyncKeyState.

#include "platform/win32/IUnknown_Mac.h"

inline constexpr DWORD DIRECTINPUT_VERSION = 0x0800;

inline constexpr HRESULT DI_OK = S_OK;
inline constexpr HRESULT DI_BUFFEROVERFLOW = S_FALSE;
inline constexpr HRESULT DIERR_INVALIDPARAM = E_INVALIDARG;
inline constexpr HRESULT DIERR_NOTACQUIRED = static_cast<HRESULT>(0x8007000C);
inline constexpr HRESULT DIERR_NOTINITIALIZED = static_cast<HRESULT>(0x80070015);
inline constexpr HRESULT DIERR_UNSUPPORTED = E_NOTIMPL;
inline constexpr HRESULT REGDB_E_CLASSNOTREG = static_cast<HRESULT>(0x80040154);
inline constexpr HRESULT DIERR_DEVICENOTREG = REGDB_E_CLASSNOTREG;

// What a callback answers.
inline constexpr BOOL DIENUM_STOP = 0;
inline constexpr BOOL DIENUM_CONTINUE = 1;

// Which devices to enumerate.
inline constexpr DWORD DI8DEVCLASS_ALL = 0;
inline constexpr DWORD DI8DEVCLASS_DEVICE = 1;
inline constexpr DWORD DI8DEVCLASS_POINTER = 2;
inline constexpr DWORD DI8DEVCLASS_KEYBOARD = 3;
inline constexpr DWORD DI8DEVCLASS_GAMECTRL = 4;
inline constexpr DWORD DIEDFL_ATTACHEDONLY = 0x00000001;
inline constexpr DWORD DIEDFL_FORCEFEEDBACK = 0x00000100;

inline constexpr DWORD DI8DEVTYPE_MOUSE = 0x12;
inline constexpr DWORD DI8DEVTYPE_KEYBOARD = 0x13;
inline constexpr DWORD DI8DEVTYPE_JOYSTICK = 0x14;

inline constexpr DWORD DISCL_EXCLUSIVE = 1;
inline constexpr DWORD DISCL_NONEXCLUSIVE = 2;
inline constexpr DWORD DISCL_FOREGROUND = 4;
inline constexpr DWORD DISCL_BACKGROUND = 8;

inline constexpr DWORD DIDC_ATTACHED = 1;
inline constexpr DWORD DIGDD_PEEK = 1;

// Which objects of a device to enumerate, and what each of them is.
inline constexpr DWORD DIDFT_ALL = 0;
inline constexpr DWORD DIDFT_RELAXIS = 1;
inline constexpr DWORD DIDFT_ABSAXIS = 2;
inline constexpr DWORD DIDFT_AXIS = DIDFT_RELAXIS | DIDFT_ABSAXIS;
inline constexpr DWORD DIDFT_PSHBUTTON = 4;
inline constexpr DWORD DIDFT_TGLBUTTON = 8;
inline constexpr DWORD DIDFT_BUTTON = DIDFT_PSHBUTTON | DIDFT_TGLBUTTON;

// Properties of a device, and how the header names the object that they are asked of.
inline constexpr ULONG_PTR DIPROP_GRANULARITY = 3;
inline constexpr ULONG_PTR DIPROP_KEYNAME = 20;
inline constexpr DWORD DIPH_DEVICE = 0;
inline constexpr DWORD DIPH_BYOFFSET = 1;

// The numbers of the keys: the main block in the order of its rows, and what later keyboards added.
// clang-format off
enum : BYTE {
    DIK_ESCAPE = 0x01,
    DIK_1, DIK_2, DIK_3, DIK_4, DIK_5, DIK_6, DIK_7, DIK_8, DIK_9, DIK_0, DIK_MINUS, DIK_EQUALS, DIK_BACK,
    DIK_TAB, DIK_Q, DIK_W, DIK_E, DIK_R, DIK_T, DIK_Y, DIK_U, DIK_I, DIK_O, DIK_P, DIK_LBRACKET, DIK_RBRACKET,
    DIK_RETURN, DIK_LCONTROL,
    DIK_A, DIK_S, DIK_D, DIK_F, DIK_G, DIK_H, DIK_J, DIK_K, DIK_L, DIK_SEMICOLON, DIK_APOSTROPHE, DIK_GRAVE,
    DIK_LSHIFT, DIK_BACKSLASH,
    DIK_Z, DIK_X, DIK_C, DIK_V, DIK_B, DIK_N, DIK_M, DIK_COMMA, DIK_PERIOD, DIK_SLASH, DIK_RSHIFT,
    DIK_MULTIPLY, DIK_LMENU, DIK_SPACE, DIK_CAPITAL,
    DIK_F1, DIK_F2, DIK_F3, DIK_F4, DIK_F5, DIK_F6, DIK_F7, DIK_F8, DIK_F9, DIK_F10,
    DIK_NUMLOCK, DIK_SCROLL,
    DIK_NUMPAD7, DIK_NUMPAD8, DIK_NUMPAD9, DIK_SUBTRACT, DIK_NUMPAD4, DIK_NUMPAD5, DIK_NUMPAD6, DIK_ADD,
    DIK_NUMPAD1, DIK_NUMPAD2, DIK_NUMPAD3, DIK_NUMPAD0, DIK_DECIMAL,
    DIK_F11 = 0x57, DIK_F12,
    DIK_F13 = 0x64, DIK_F14, DIK_F15,
    DIK_NUMPADEQUALS = 0x8D,
    DIK_PREVTRACK = 0x90,
    DIK_STOP = 0x95,
    DIK_NEXTTRACK = 0x99,
    DIK_NUMPADENTER = 0x9C, DIK_RCONTROL,
    DIK_MUTE = 0xA0,
    DIK_PLAYPAUSE = 0xA2,
    DIK_MEDIASTOP = 0xA4,
    DIK_VOLUMEDOWN = 0xAE,
    DIK_VOLUMEUP = 0xB0,
    DIK_WEBHOME = 0xB2, DIK_NUMPADCOMMA,
    DIK_DIVIDE = 0xB5,
    DIK_SYSRQ = 0xB7, DIK_RMENU,
    DIK_PAUSE = 0xC5,
    DIK_HOME = 0xC7, DIK_UP, DIK_PRIOR,
    DIK_LEFT = 0xCB,
    DIK_RIGHT = 0xCD,
    DIK_END = 0xCF, DIK_DOWN, DIK_NEXT, DIK_INSERT, DIK_DELETE,
    DIK_LWIN = 0xDB, DIK_RWIN, DIK_APPS, DIK_POWER, DIK_SLEEP,
    DIK_WEBSEARCH = 0xE5, DIK_WEBFAVORITES, DIK_WEBREFRESH, DIK_WEBSTOP, DIK_WEBFORWARD, DIK_WEBBACK,
    DIK_MYCOMPUTER, DIK_MAIL, DIK_MEDIASELECT,
};
// clang-format on

inline constexpr GUID IID_IDirectInputA{
    0x89521360, 0xAA8A, 0x11CF, {0xBF, 0xC7, 0x44, 0x45, 0x53, 0x54, 0x00, 0x00}};
inline constexpr GUID IID_IDirectInputW{
    0x89521361, 0xAA8A, 0x11CF, {0xBF, 0xC7, 0x44, 0x45, 0x53, 0x54, 0x00, 0x00}};
inline constexpr GUID IID_IDirectInput8A{
    0xBF798030, 0x483A, 0x4DA2, {0xAA, 0x99, 0x5D, 0x64, 0xED, 0x36, 0x97, 0x00}};
inline constexpr GUID IID_IDirectInput8W{
    0xBF798031, 0x483A, 0x4DA2, {0xAA, 0x99, 0x5D, 0x64, 0xED, 0x36, 0x97, 0x00}};
inline constexpr GUID IID_IDirectInputDevice8A{
    0x54D41080, 0xDC15, 0x4833, {0xA4, 0x1B, 0x74, 0x8F, 0x73, 0xA3, 0x81, 0x79}};
inline constexpr GUID IID_IDirectInputDevice8W{
    0x54D41081, 0xDC15, 0x4833, {0xA4, 0x1B, 0x74, 0x8F, 0x73, 0xA3, 0x81, 0x79}};

// A controller carries its number in the first byte of Data4.
inline constexpr GUID GUID_SysMouse{
    0x6F1D2B60, 0xD5A0, 0x11CF, {0xBF, 0xC7, 0x44, 0x45, 0x53, 0x54, 0x00, 0x00}};
inline constexpr GUID GUID_SysKeyboard{
    0x6F1D2B61, 0xD5A0, 0x11CF, {0xBF, 0xC7, 0x44, 0x45, 0x53, 0x54, 0x00, 0x00}};
inline constexpr GUID GUID_Joystick{
    0x6F1D2B70, 0xD5A0, 0x11CF, {0xBF, 0xC7, 0x44, 0x45, 0x53, 0x54, 0x00, 0x00}};

inline constexpr GUID GUID_XAxis{
    0xA36D02E0, 0xC9F3, 0x11CF, {0xBF, 0xC7, 0x44, 0x45, 0x53, 0x54, 0x00, 0x00}};
inline constexpr GUID GUID_YAxis{
    0xA36D02E1, 0xC9F3, 0x11CF, {0xBF, 0xC7, 0x44, 0x45, 0x53, 0x54, 0x00, 0x00}};
inline constexpr GUID GUID_ZAxis{
    0xA36D02E2, 0xC9F3, 0x11CF, {0xBF, 0xC7, 0x44, 0x45, 0x53, 0x54, 0x00, 0x00}};
inline constexpr GUID GUID_RxAxis{
    0xA36D02F4, 0xC9F3, 0x11CF, {0xBF, 0xC7, 0x44, 0x45, 0x53, 0x54, 0x00, 0x00}};
inline constexpr GUID GUID_RyAxis{
    0xA36D02F5, 0xC9F3, 0x11CF, {0xBF, 0xC7, 0x44, 0x45, 0x53, 0x54, 0x00, 0x00}};
inline constexpr GUID GUID_RzAxis{
    0xA36D02E3, 0xC9F3, 0x11CF, {0xBF, 0xC7, 0x44, 0x45, 0x53, 0x54, 0x00, 0x00}};
inline constexpr GUID GUID_Button{
    0xA36D02F0, 0xC9F3, 0x11CF, {0xBF, 0xC7, 0x44, 0x45, 0x53, 0x54, 0x00, 0x00}};

struct DIDEVCAPS {
    DWORD dwSize;
    DWORD dwFlags;
    DWORD dwDevType;
    DWORD dwAxes;
    DWORD dwButtons;
    DWORD dwPOVs;
    DWORD dwFFSamplePeriod;
    DWORD dwFFMinTimeResolution;
    DWORD dwFirmwareRevision;
    DWORD dwHardwareRevision;
    DWORD dwFFDriverVersion;
};

template <class Char>
struct DIDEVICEINSTANCE_Mac {
    DWORD dwSize;
    GUID guidInstance;
    GUID guidProduct;
    DWORD dwDevType;
    Char tszInstanceName[MAX_PATH];
    Char tszProductName[MAX_PATH];
    GUID guidFFDriver;
    WORD wUsagePage;
    WORD wUsage;
};
using DIDEVICEINSTANCEA = DIDEVICEINSTANCE_Mac<char>;
using DIDEVICEINSTANCEW = DIDEVICEINSTANCE_Mac<wchar_t>;

template <class Char>
struct DIDEVICEOBJECTINSTANCE_Mac {
    DWORD dwSize;
    GUID guidType;
    DWORD dwOfs;
    DWORD dwType;
    DWORD dwFlags;
    Char tszName[MAX_PATH];
    DWORD dwFFMaxForce;
    DWORD dwFFForceResolution;
    WORD wCollectionNumber;
    WORD wDesignatorIndex;
    WORD wUsagePage;
    WORD wUsage;
    DWORD dwDimension;
    WORD wExponent;
    WORD wReportId;
};
using DIDEVICEOBJECTINSTANCEA = DIDEVICEOBJECTINSTANCE_Mac<char>;
using DIDEVICEOBJECTINSTANCEW = DIDEVICEOBJECTINSTANCE_Mac<wchar_t>;

// One change of a device: which of its objects (an offset into the state record), and the new value.
struct DIDEVICEOBJECTDATA {
    DWORD dwOfs;
    DWORD dwData;
    DWORD dwTimeStamp; // milliseconds since the start
    DWORD dwSequence;  // the same in all records of one call
    UINT_PTR uAppData;
};

struct DIPROPHEADER {
    DWORD dwSize;
    DWORD dwHeaderSize;
    DWORD dwObj;
    DWORD dwHow;
};

struct DIPROPDWORD {
    DIPROPHEADER diph;
    DWORD dwData;
};

struct DIPROPSTRING {
    DIPROPHEADER diph;
    WCHAR wsz[MAX_PATH];
};

// Motion since the last state, and 0x80 for each button that is down.
struct DIMOUSESTATE {
    LONG lX;
    LONG lY;
    LONG lZ;
    BYTE rgbButtons[4];
};

struct DIMOUSESTATE2 {
    LONG lX;
    LONG lY;
    LONG lZ;
    BYTE rgbButtons[8];
};

struct DIJOYSTATE {
    LONG lX;
    LONG lY;
    LONG lZ;
    LONG lRx;
    LONG lRy;
    LONG lRz;
    LONG rglSlider[2];
    DWORD rgdwPOV[4]; // hundredths of a degree clockwise from up, 0xFFFF in the centre
    BYTE rgbButtons[32];
};

struct DIJOYSTATE2 {
    LONG lX;
    LONG lY;
    LONG lZ;
    LONG lRx;
    LONG lRy;
    LONG lRz;
    LONG rglSlider[2];
    DWORD rgdwPOV[4];
    BYTE rgbButtons[128];
    LONG lVX;
    LONG lVY;
    LONG lVZ;
    LONG lVRx;
    LONG lVRy;
    LONG lVRz;
    LONG rglVSlider[2];
    LONG lAX;
    LONG lAY;
    LONG lAZ;
    LONG lARx;
    LONG lARy;
    LONG lARz;
    LONG rglASlider[2];
    LONG lFX;
    LONG lFY;
    LONG lFZ;
    LONG lFRx;
    LONG lFRy;
    LONG lFRz;
    LONG rglFSlider[2];
};

static_assert(sizeof(DIDEVCAPS) == 44 && sizeof(DIDEVICEOBJECTDATA) == 24);
static_assert(sizeof(DIDEVICEINSTANCEA) == 580 && sizeof(DIDEVICEOBJECTINSTANCEA) == 316);
static_assert(sizeof(DIPROPHEADER) == 16 && sizeof(DIPROPDWORD) == 20 && sizeof(DIPROPSTRING) == 1056);
static_assert(sizeof(DIMOUSESTATE) == 16 && sizeof(DIMOUSESTATE2) == 20);
static_assert(sizeof(DIJOYSTATE) == 80 && sizeof(DIJOYSTATE2) == 272);

inline constexpr DWORD DIMOFS_X = offsetof(DIMOUSESTATE, lX);
inline constexpr DWORD DIMOFS_Y = offsetof(DIMOUSESTATE, lY);
inline constexpr DWORD DIMOFS_Z = offsetof(DIMOUSESTATE, lZ);
inline constexpr DWORD DIMOFS_BUTTON0 = offsetof(DIMOUSESTATE, rgbButtons);

inline constexpr DWORD DIJOFS_X = offsetof(DIJOYSTATE, lX);
inline constexpr DWORD DIJOFS_Y = offsetof(DIJOYSTATE, lY);
inline constexpr DWORD DIJOFS_Z = offsetof(DIJOYSTATE, lZ);
inline constexpr DWORD DIJOFS_RX = offsetof(DIJOYSTATE, lRx);
inline constexpr DWORD DIJOFS_RY = offsetof(DIJOYSTATE, lRy);
inline constexpr DWORD DIJOFS_RZ = offsetof(DIJOYSTATE, lRz);
constexpr DWORD DIJOFS_SLIDER(DWORD slider) {
    return offsetof(DIJOYSTATE, rglSlider) + slider * sizeof(LONG);
}
constexpr DWORD DIJOFS_BUTTON(DWORD button) {
    return offsetof(DIJOYSTATE, rgbButtons) + button;
}

// Devices know only these five formats, by their addresses.
struct DIDATAFORMAT {
    DWORD dwDataSize;
};
inline constexpr DIDATAFORMAT c_dfDIKeyboard{256};
inline constexpr DIDATAFORMAT c_dfDIMouse{sizeof(DIMOUSESTATE)};
inline constexpr DIDATAFORMAT c_dfDIMouse2{sizeof(DIMOUSESTATE2)};
inline constexpr DIDATAFORMAT c_dfDIJoystick{sizeof(DIJOYSTATE)};
inline constexpr DIDATAFORMAT c_dfDIJoystick2{sizeof(DIJOYSTATE2)};

using LPDIENUMDEVICESCALLBACKA = BOOL (*)(const DIDEVICEINSTANCEA* device, void* ref);
using LPDIENUMDEVICESCALLBACKW = BOOL (*)(const DIDEVICEINSTANCEW* device, void* ref);
using LPDIENUMDEVICEOBJECTSCALLBACKA = BOOL (*)(const DIDEVICEOBJECTINSTANCEA* object, void* ref);
using LPDIENUMDEVICEOBJECTSCALLBACKW = BOOL (*)(const DIDEVICEOBJECTINSTANCEW* object, void* ref);

// No device makes force-feedback effects; their records exist by name only.
struct DIEFFECT;
struct DIEFFECTINFOA;
struct DIEFFECTINFOW;
struct DIEFFESCAPE;
struct DIFILEEFFECT;
struct IDirectInputEffect;
using LPDIENUMEFFECTSCALLBACKA = BOOL (*)(const DIEFFECTINFOA* effect, void* ref);
using LPDIENUMEFFECTSCALLBACKW = BOOL (*)(const DIEFFECTINFOW* effect, void* ref);
using LPDIENUMCREATEDEFFECTOBJECTSCALLBACK = BOOL (*)(IDirectInputEffect* effect, void* ref);
using LPDIENUMEFFECTSINFILECALLBACK = BOOL (*)(const DIFILEEFFECT* effect, void* ref);

// What a device doesn't offer answers E_NOTIMPL.
class IDirectInputDevice_Mac : public IUnknown_Mac {
public:
    // Returns this object for any interface.
    HRESULT QueryInterface(REFIID iid, void** out) override;

    virtual HRESULT GetCapabilities(DIDEVCAPS* caps) = 0;
    virtual HRESULT EnumObjects(LPDIENUMDEVICEOBJECTSCALLBACKA callback, void* ref, DWORD flags) = 0;
    virtual HRESULT EnumObjects(LPDIENUMDEVICEOBJECTSCALLBACKW, void*, DWORD) { return E_NOTIMPL; }
    virtual HRESULT GetProperty(ULONG_PTR property, DIPROPHEADER* header) = 0;
    virtual HRESULT SetProperty(ULONG_PTR property, const DIPROPHEADER* header) = 0;
    virtual HRESULT Acquire() = 0;
    virtual HRESULT Unacquire() = 0;
    virtual HRESULT GetDeviceState(DWORD size, void* data) = 0;
    // Returns the changes since the last call, and discards those that don't fit. *count gives the room in
    // records, and receives the number written.
    virtual HRESULT GetDeviceData(DWORD recordSize, DIDEVICEOBJECTDATA* records, DWORD* count,
                                  DWORD flags) = 0;
    virtual HRESULT SetDataFormat(const DIDATAFORMAT* format) = 0;
    virtual HRESULT SetEventNotification(HANDLE) { return E_NOTIMPL; }
    virtual HRESULT SetCooperativeLevel(HWND window, DWORD flags) = 0;
    virtual HRESULT GetObjectInfo(DIDEVICEOBJECTINSTANCEA*, DWORD, DWORD) { return E_NOTIMPL; }
    virtual HRESULT GetObjectInfo(DIDEVICEOBJECTINSTANCEW*, DWORD, DWORD) { return E_NOTIMPL; }
    virtual HRESULT GetDeviceInfo(DIDEVICEINSTANCEA* info) = 0;
    virtual HRESULT GetDeviceInfo(DIDEVICEINSTANCEW*) { return E_NOTIMPL; }
    virtual HRESULT RunControlPanel(HWND, DWORD) { return E_NOTIMPL; }
    virtual HRESULT Initialize(HINSTANCE instance, DWORD version, REFGUID guid) = 0;
    virtual HRESULT CreateEffect(REFGUID, const DIEFFECT*, IDirectInputEffect**, IUnknown*) {
        return E_NOTIMPL;
    }
    virtual HRESULT EnumEffects(LPDIENUMEFFECTSCALLBACKA, void*, DWORD) { return E_NOTIMPL; }
    virtual HRESULT EnumEffects(LPDIENUMEFFECTSCALLBACKW, void*, DWORD) { return E_NOTIMPL; }
    virtual HRESULT GetEffectInfo(DIEFFECTINFOA*, REFGUID) { return E_NOTIMPL; }
    virtual HRESULT GetEffectInfo(DIEFFECTINFOW*, REFGUID) { return E_NOTIMPL; }
    virtual HRESULT GetForceFeedbackState(DWORD*) { return E_NOTIMPL; }
    virtual HRESULT SendForceFeedbackCommand(DWORD) { return E_NOTIMPL; }
    virtual HRESULT EnumCreatedEffectObjects(LPDIENUMCREATEDEFFECTOBJECTSCALLBACK, void*, DWORD) {
        return E_NOTIMPL;
    }
    virtual HRESULT Escape(DIEFFESCAPE*) { return E_NOTIMPL; }
    virtual HRESULT Poll() = 0;
    virtual HRESULT SendDeviceData(DWORD, const DIDEVICEOBJECTDATA*, DWORD*, DWORD) { return E_NOTIMPL; }
    virtual HRESULT EnumEffectsInFile(LPCSTR, LPDIENUMEFFECTSINFILECALLBACK, void*, DWORD) {
        return E_NOTIMPL;
    }
    virtual HRESULT EnumEffectsInFile(LPCWSTR, LPDIENUMEFFECTSINFILECALLBACK, void*, DWORD) {
        return E_NOTIMPL;
    }
    virtual HRESULT WriteEffectToFile(LPCSTR, DWORD, DIFILEEFFECT*, DWORD) { return E_NOTIMPL; }
    virtual HRESULT WriteEffectToFile(LPCWSTR, DWORD, DIFILEEFFECT*, DWORD) { return E_NOTIMPL; }
};
using IDirectInputDevice8A = IDirectInputDevice_Mac;
using IDirectInputDevice8W = IDirectInputDevice_Mac;

class IDirectInput_Mac final : public IUnknown_Mac {
public:
    ~IDirectInput_Mac() override;

    // Returns this object for any interface.
    HRESULT QueryInterface(REFIID iid, void** out) override;

    HRESULT CreateDevice(REFGUID guid, IDirectInputDevice_Mac** out, IUnknown* outer);
    // Controllers first, then the mouse and the keyboard. Controllers are enumerated whatever the flags ask.
    HRESULT EnumDevices(DWORD type, LPDIENUMDEVICESCALLBACKA callback, void* ref, DWORD flags);
    HRESULT EnumDevices(DWORD type, LPDIENUMDEVICESCALLBACKW callback, void* ref, DWORD flags);
    HRESULT GetDeviceStatus(REFGUID) { return E_NOTIMPL; }
    HRESULT RunControlPanel(HWND, DWORD) { return E_NOTIMPL; }
    HRESULT Initialize(HINSTANCE, DWORD) { return DI_OK; }
};
using IDirectInput8A = IDirectInput_Mac;
using IDirectInput8W = IDirectInput_Mac;

HRESULT DirectInput8Create(HINSTANCE instance, DWORD version, REFIID iid, void** out, IUnknown* outer);
HRESULT DirectInputCreateA(HINSTANCE instance, DWORD version, IDirectInput8A** out, IUnknown* outer);
HRESULT DirectInputCreateW(HINSTANCE instance, DWORD version, IDirectInput8W** out, IUnknown* outer);

// Starts to feed the mouse; once, before the game's entry point is called.
void DInputMac_Init();
