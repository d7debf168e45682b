/*
 * Keeps the device informed of which resources exist, from construction to destruction, and stores
 * the priority of managed ones.
 */
#include "direct3d/resources/Resource.h"

#include <utility>

#include "direct3d/device/Device.h"

IDirect3DResource_Mac::IDirect3DResource_Mac(IDirect3DDevice_Mac* device, D3DRESOURCETYPE type, DWORD usage,
                                             D3DFORMAT format, D3DPOOL pool)
    : m_device(device)
    , m_usage(usage & ~D3DUSAGE_AUTOGENMIPMAP)
    , m_format(format)
    , m_pool(pool)
    , m_type(type) {
    // Derived parts don't exist yet, so the device mustn't use the object here beyond noting its
    // address.
    m_device->PLXTrackResource(this, true);
}

IDirect3DResource_Mac::~IDirect3DResource_Mac() {
    if (m_device)
        m_device->PLXTrackResource(this, false);
}

DWORD IDirect3DResource_Mac::ChangePriority(DWORD priority) {
    return m_pool == D3DPOOL_MANAGED ? std::exchange(m_priority, priority) : 0;
}
