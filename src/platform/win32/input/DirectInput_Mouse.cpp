/*
 * Turns SDL's mouse events into a DirectInput mouse. ProcessEvent hands each change to
 * Mac_AddEvent, which stores it twice under one mutex: in a queue for GetDeviceData and in a
 * running state for GetDeviceState. Reading one leaves the other as it was. Both readers first
 * check the focus through StaysAcquired, and an exclusive device holds the mouse capture for as
 * long as it is acquired.
 */
#include "platform/app/Application.h"
#include "platform/app/Strings.h"
#include "platform/win32/input/DirectInputDevices.h"
#include "platform/win32/window/Messages.h"

#include <SDL_events.h>

#include <cstring>

namespace {

// When the queue is full, the oldest event makes way for the new one.
constexpr size_t MaxEvents = 128;

// By SDL's button number, from 1.
constexpr std::array<BYTE, 8> ButtonIndices{0, 2, 1, 3, 4, 5, 6, 7};
// By DirectInput's index, after the mapping above: SDL's button 3 has index 1, the secondary
// button.
constexpr std::array<const char*, 8> ButtonNames{
    "Primary Button", "Secondary Button", "Tertiary Button", "Button 4",
    "Button 5",       "Button 6",         "Button 7",        "Button 8",
};

// True while any button is down. SDL reports the first finger of a touch as a button too.
bool s_emulatedMouseIsDown = false;

bool HoldsOneOf(DWORD flags, DWORD one, DWORD other) {
    // True for exactly one of the two. With neither or both set, the two negations are equal.
    return !(flags & one) != !(flags & other);
}

} // namespace

IDirectInputDeviceA_MacMouse::IDirectInputDeviceA_MacMouse()
    : DirectInputDevice(
          {
              .guidInstance{0x1CC3FF70, 0xF78C, 0x41EA, {0x8A, 0x56, 0x83, 0xAB, 0x70, 0xE9, 0x92, 0xC2}},
              .guidProduct{0x4DC1D31D, 0x3F87, 0x40AB, {0x81, 0xD6, 0x97, 0x9E, 0x41, 0x78, 0x93, 0x51}},
              .dwDevType = DI8DEVTYPE_MOUSE,
              .tszInstanceName = "Mouse",
              .tszProductName = "Mouse",
          },
          3, ButtonIndices.size()) {}

IDirectInputDeviceA_MacMouse::~IDirectInputDeviceA_MacMouse() {
    // Gives back the capture that an exclusive device may still hold.
    Unacquire();
    sIDirectInputDevice_Mouse = nullptr;
}

void IDirectInputDeviceA_MacMouse::ProcessEvent(const SDL_Event& event) {
    switch (event.type) {
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: {
        s_emulatedMouseIsDown = event.type == SDL_MOUSEBUTTONDOWN;
        // Unsigned, so that a button number of 0 wraps to a huge value and fails the range check.
        const unsigned button = event.button.button - 1u;
        if (button < ButtonIndices.size())
            Mac_AddEvent({DIMOFS_BUTTON0 + ButtonIndices[button], s_emulatedMouseIsDown ? Down : 0,
                          event.button.timestamp});
        break;
    }
    case SDL_MOUSEWHEEL:
        // Both wheel directions share the one axis, and a sum of zero adds no event.
        if (const int delta = event.wheel.x + event.wheel.y)
            Mac_AddEvent({DIMOFS_Z, delta, event.wheel.timestamp});
        break;
    case SDL_MOUSEMOTION:
        // Motion without a press reaches neither the queue nor the state.
        if (!s_emulatedMouseIsDown)
            break;
        if (event.motion.xrel)
            Mac_AddEvent({DIMOFS_X, event.motion.xrel, event.motion.timestamp});
        if (event.motion.yrel)
            Mac_AddEvent({DIMOFS_Y, event.motion.yrel, event.motion.timestamp});
        break;
    }
}

void IDirectInputDeviceA_MacMouse::Mac_AddEvent(const Win32DInput_InputEvent& event) {
    // Queue and state change under one lock, so a reader on another thread can't see one without
    // the other.
    const std::lock_guard lock(m_mutex);
    m_events.push_back(event);
    if (m_events.size() > MaxEvents)
        m_events.pop_front();
    switch (event.offset) {
    case DIMOFS_X:
        m_state.lX += event.value;
        break;
    case DIMOFS_Y:
        m_state.lY += event.value;
        break;
    case DIMOFS_Z: // the last turn alone counts
        m_state.lZ = event.value;
        break;
    default:
        // There is no range check here: any other offset must be DIMOFS_BUTTON0 plus an index from
        // 0 to 7, as ProcessEvent makes it.
        m_state.rgbButtons[event.offset - DIMOFS_BUTTON0] = static_cast<BYTE>(event.value);
    }
}

HRESULT IDirectInputDeviceA_MacMouse::GetProperty(ULONG_PTR property, DIPROPHEADER* header) {
    if (property == DIPROP_GRANULARITY)
        reinterpret_cast<DIPROPDWORD*>(header)->dwData = 1;
    return DI_OK;
}

bool IDirectInputDeviceA_MacMouse::HasFocus() const {
    // A device without DISCL_FOREGROUND counts as focused at all times.
    return !(m_cooperativeFlags & DISCL_FOREGROUND) || Tovan::Tovan_AppIOS::Inst().IsFocused();
}

bool IDirectInputDeviceA_MacMouse::StaysAcquired() {
    // A loss of focus takes effect when the device is next read. The program must then call
    // Acquire again, even if the focus has come back since.
    if (!HasFocus())
        Unacquire();
    return m_acquired;
}

HRESULT IDirectInputDeviceA_MacMouse::Acquire() {
    if (!HasFocus())
        return DIERR_NOTACQUIRED;
    // Captures on the change to acquired alone, so repeated calls do nothing more.
    if (!m_acquired && m_cooperativeFlags & DISCL_EXCLUSIVE)
        MSG_Mac::CaptureMouse(true);
    m_acquired = true;
    return DI_OK;
}

HRESULT IDirectInputDeviceA_MacMouse::Unacquire() {
    // Tests the flag before clearing it, so a device that isn't acquired can't release the
    // capture.
    if (m_acquired && m_cooperativeFlags & DISCL_EXCLUSIVE)
        MSG_Mac::CaptureMouse(false);
    m_acquired = false;
    return DI_OK;
}

HRESULT IDirectInputDeviceA_MacMouse::GetDeviceState(DWORD size, void* data) {
    if (!StaysAcquired())
        return DIERR_NOTACQUIRED;
    if (size < sizeof(DIMOUSESTATE) || !data)
        return DIERR_INVALIDPARAM;
    // The size stands for the format here: 16 bytes hold four buttons and 20 hold eight. Any
    // larger size gets the three axes, which are the first 12 bytes, and zeros after them.
    const bool withButtons = size == sizeof(DIMOUSESTATE) || size == sizeof(DIMOUSESTATE2);
    std::memset(data, 0, size);
    const std::lock_guard lock(m_mutex);
    std::memcpy(data, &m_state, withButtons ? size : DIMOFS_BUTTON0);
    // Axes are movement since the last read and start over. Buttons are a condition and stay.
    m_state.lX = m_state.lY = m_state.lZ = 0;
    return DI_OK;
}

HRESULT IDirectInputDeviceA_MacMouse::GetDeviceData(DWORD recordSize, DIDEVICEOBJECTDATA* records,
                                                    DWORD* count, DWORD) {
    if (!StaysAcquired())
        return DIERR_NOTACQUIRED;
    if (!count || (records && recordSize < sizeof *records))
        return DIERR_INVALIDPARAM;
    // Zeroed at once, so that an empty queue reports no records.
    const DWORD room = std::exchange(*count, 0);
    const std::lock_guard lock(m_mutex);
    if (m_events.empty())
        return DI_OK;
    if (records)
        std::memset(records, 0, size_t{room} * recordSize);
    // Records fetched by the same call share one sequence number.
    ++m_sequence;
    for (; !m_events.empty(); m_events.pop_front(), ++*count) {
        // Checked before an event is taken, so the rest stays queued. With room for 4 and 6 events
        // waiting, the caller gets 4 and the overflow code, and the next call gets the other 2.
        // Without records, the events are counted and dropped.
        if (*count == room)
            return DI_BUFFEROVERFLOW;
        const auto& event = m_events.front();
        if (records)
            records[*count] = {event.offset, static_cast<DWORD>(event.value), event.time, m_sequence, 0};
    }
    return DI_OK;
}

HRESULT IDirectInputDeviceA_MacMouse::SetDataFormat(const DIDATAFORMAT* format) {
    // The format isn't kept, because GetDeviceState goes by the size it is given.
    return format == &c_dfDIMouse || format == &c_dfDIMouse2 ? DI_OK : DIERR_INVALIDPARAM;
}

HRESULT IDirectInputDeviceA_MacMouse::SetCooperativeLevel(HWND, DWORD flags) {
    if (!HoldsOneOf(flags, DISCL_FOREGROUND, DISCL_BACKGROUND) ||
        !HoldsOneOf(flags, DISCL_EXCLUSIVE, DISCL_NONEXCLUSIVE))
        return DIERR_INVALIDPARAM;
    // The exclusive bit has changed while the device is acquired, so the capture must follow now.
    // Unacquire looks at the new flags and would otherwise leave a capture behind.
    if (m_acquired && (flags ^ m_cooperativeFlags) & DISCL_EXCLUSIVE)
        MSG_Mac::CaptureMouse(flags & DISCL_EXCLUSIVE);
    m_cooperativeFlags = flags;
    return DI_OK;
}

HRESULT IDirectInputDeviceA_MacMouse::GetObjectInfo(DIDEVICEOBJECTINSTANCEA* info, DWORD object, DWORD how) {
    if (!info || info->dwSize != sizeof *info)
        return DIERR_INVALIDPARAM;
    // An axis offset lies below the buttons and wraps to a large number, so the check below turns
    // it away along with unknown buttons.
    const DWORD button = object - DIMOFS_BUTTON0;
    if (how != DIPH_BYOFFSET || button >= ButtonNames.size())
        return E_NOTIMPL;
    PLX::PLX_GetAssetStr(info->tszName, sizeof info->tszName, ButtonNames[button], nullptr);
    return DI_OK;
}
