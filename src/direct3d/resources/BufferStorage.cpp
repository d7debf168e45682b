/*
 * Keeps a buffer's bytes in a vector and, when asked, mirrors them in an OpenGL buffer. Create
 * comes first, because the range checks in Lock and the pointer it hands out both rest on the size
 * of that vector. Lock records the range, and Unlock consumes the record and uploads from it.
 * Destroy gives up only the OpenGL side.
 */
#include "direct3d/resources/BufferStorage.h"

#include <utility>

#include "core/base/Log.h"
#include "direct3d/device/Device.h"
#include "platform/opengl/Errors.h"
#include "platform/opengl/OpenGLES.h"

void BufferStorage::Bind(IDirect3DDevice_Mac* device, GLuint name) const {
    if (m_target == GL_ARRAY_BUFFER)
        device->BindArrayBuffer(name);
    else
        device->BindElementArrayBuffer(name);
}

HRESULT BufferStorage::Create(IDirect3DDevice_Mac* device, UINT size, bool inOpenGL) {
    m_bytes.resize(size);
    if (!inOpenGL)
        return S_OK;

    PLX::TakeErrors(); // Drops errors that other code has left.
    glGenBuffers(1, &m_name);
    Bind(device, m_name);
    glBufferData(m_target, size, nullptr, GL_STATIC_DRAW);
    const GLenum error = PLX::TakeErrors();
    if (error == GL_NO_ERROR)
        return S_OK;
    LogLine("OpenGL refuses a buffer of %u bytes: error 0x%04X\n", size, error);
    return D3DERR_OUTOFVIDEOMEMORY;
}

void BufferStorage::Destroy(IDirect3DDevice_Mac* device) {
    // Clearing the name first makes a second call do nothing. Without a device the name is dropped
    // and OpenGL isn't called.
    const GLuint name = std::exchange(m_name, 0);
    if (!name || !device)
        return;
    // OpenGL itself resets the binding of a deleted buffer to 0. Unbinding through the device
    // beforehand keeps its record from naming a dead buffer.
    const GLuint bound =
        m_target == GL_ARRAY_BUFFER ? device->m_gl.arrayBuffer : device->m_gl.elementArrayBuffer;
    if (bound == name)
        Bind(device, 0);
    glDeleteBuffers(1, &name);
}

HRESULT BufferStorage::Lock(IDirect3DDevice_Mac* device, UINT offset, UINT size, void** data, DWORD flags) {
    if (!device)
        return D3DERR_NOTAVAILABLE;
    // Subtracting can't wrap, since the offset has been checked by then, whereas offset + size
    // could. With 100 bytes and offset 60, sizes up to 40 pass.
    if (m_lock || !data || offset > m_bytes.size() || size > m_bytes.size() - offset)
        return D3DERR_INVALIDCALL;
    if (size == 0)
        size = GetSize() - offset;
    m_lock = {flags, offset, size, m_bytes.data() + offset, (flags & D3DLOCK_READONLY) != 0};
    *data = m_lock->data;
    return S_OK;
}

HRESULT BufferStorage::Unlock(IDirect3DDevice_Mac* device) {
    if (!device)
        return D3DERR_NOTAVAILABLE;
    if (!m_lock)
        return D3DERR_INVALIDCALL;
    // Emptying the record ends the lock even when nothing is uploaded, so the next Lock can
    // succeed.
    const DXLockInfo lock = *std::exchange(m_lock, std::nullopt);
    if (!m_name || lock.noUpload)
        return S_OK;

    Bind(device, m_name);
    // Orphaning the old storage avoids waiting for the draws that still read it.
    if (lock.flags & D3DLOCK_DISCARD)
        glBufferData(m_target, m_bytes.size(), m_bytes.data(), GL_DYNAMIC_DRAW);
    else
        glBufferSubData(m_target, lock.offset, lock.length, lock.data);
    return S_OK;
}
