/*
 * Answers queries about a device's identity and capabilities from what its constructor was given.
 */
#include "platform/win32/input/DirectInputDevices.h"

HRESULT IDirectInputDevice_Mac::QueryInterface(REFIID, void** out) {
    AddRef();
    *out = this;
    return DI_OK;
}

DirectInputDevice::DirectInputDevice(const DIDEVICEINSTANCEA& description, DWORD axes, DWORD buttons)
    : m_description(description)
    , m_axes(axes)
    , m_buttons(buttons) {
    // Set here whatever the caller filled in, since GetDeviceInfo copies the whole record out.
    m_description.dwSize = sizeof m_description;
}

HRESULT DirectInputDevice::GetCapabilities(DIDEVCAPS* caps) {
    if (!caps || caps->dwSize < sizeof *caps)
        return S_FALSE;
    *caps = {
        .dwFlags = DIDC_ATTACHED,
        .dwDevType = m_description.dwDevType,
        .dwAxes = m_axes,
        .dwButtons = m_buttons,
    };
    return DI_OK;
}

HRESULT DirectInputDevice::GetDeviceInfo(DIDEVICEINSTANCEA* info) {
    // The size must match exactly, whereas GetCapabilities also takes a larger record.
    if (!info || info->dwSize != sizeof *info)
        return DIERR_INVALIDPARAM;
    *info = m_description;
    return DI_OK;
}
