#pragma once

// The memory behind a vertex or index buffer.
//
// The bytes always stand in memory, and in an OpenGL buffer too unless they change so often that drawing from
// memory is cheaper. An unlock sends what was locked for writing.

#include <optional>
#include <span>
#include <vector>

#include "direct3d/resources/LockInfo.h"
#include "platform/opengl/OpenGLTypes.h"

class IDirect3DDevice_Mac;

class BufferStorage {
public:
    // The target is GL_ARRAY_BUFFER or GL_ELEMENT_ARRAY_BUFFER.
    explicit BufferStorage(GLenum target)
        : m_target(target) {}

    HRESULT Create(IDirect3DDevice_Mac* device, UINT size, bool inOpenGL);
    void Destroy(IDirect3DDevice_Mac* device);

    // Size 0 locks everything from the offset on. There is one lock at a time.
    HRESULT Lock(IDirect3DDevice_Mac* device, UINT offset, UINT size, void** data, DWORD flags);
    HRESULT Unlock(IDirect3DDevice_Mac* device);

    UINT GetSize() const { return static_cast<UINT>(m_bytes.size()); }
    GLuint GetName() const { return m_name; }
    std::span<const BYTE> GetBytes() const { return m_bytes; }

private:
    void Bind(IDirect3DDevice_Mac* device, GLuint name) const;

    GLenum m_target;
    GLuint m_name = 0; // 0 when drawing is done from memory.
    std::vector<BYTE> m_bytes;
    std::optional<DXLockInfo> m_lock;
};
