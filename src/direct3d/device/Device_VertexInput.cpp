// Streams, indices and vertex layouts, as the callers set them.

#include <utility>

#include "direct3d/device/Device.h"
#include "direct3d/device/StateBlock.h"
#include "direct3d/resources/IndexBuffer.h"
#include "direct3d/resources/VertexBuffer.h"
#include "direct3d/resources/VertexDeclaration.h"
#include "platform/opengl/OpenGLES.h"

// While a state block is recording, the call goes to it alone and the device's own streams stay as
// they are, with the stream number unchecked here. Otherwise a stream past the last one accepts
// only null, since there is nothing to unbind there.
HRESULT IDirect3DDevice_Mac::SetStreamSource(UINT stream, IDirect3DVertexBuffer9* buffer, UINT offset,
                                             UINT stride) {
    if (m_recording) {
        m_recording->RecordSetStreamSource(stream, buffer, offset, stride);
        return S_OK;
    }
    if (stream >= StreamCount)
        return buffer ? D3DERR_INVALIDCALL : S_OK;
    ApplyStreamSource(stream, static_cast<IDirect3DVertexBuffer_Mac*>(buffer), offset, stride);
    return S_OK;
}

void IDirect3DDevice_Mac::ApplyStreamSource(UINT stream, IDirect3DVertexBuffer_Mac* buffer, UINT offset,
                                            UINT stride) {
    StreamSource& source = m_streams[stream];
    // Setting the same three values again leaves m_vertexArraysDirty alone, so a repeated call
    // causes no new setup of the arrays.
    if (source.buffer == buffer && source.offset == offset && source.stride == stride)
        return;
    source.buffer = buffer;
    source.offset = offset;
    source.stride = stride;
    m_vertexArraysDirty = true;
}

HRESULT IDirect3DDevice_Mac::GetStreamSource(UINT stream, IDirect3DVertexBuffer9** buffer, UINT* offset,
                                             UINT* stride) {
    // The offset may be left out, but the buffer and the stride may not.
    if (!buffer || !stride)
        return D3DERR_INVALIDCALL;
    // A stream past the last one isn't an error here. It reads as a value-initialized
    // StreamSource.
    const StreamSource source = stream < StreamCount ? m_streams[stream] : StreamSource{};
    // As usual in COM, the caller gets a reference of its own and must release it.
    if (source.buffer)
        source.buffer->AddRef();
    *buffer = source.buffer;
    *stride = source.stride;
    if (offset)
        *offset = source.offset;
    return S_OK;
}

// Only 1 can be set, since instances aren't offered.
HRESULT IDirect3DDevice_Mac::SetStreamSourceFreq(UINT stream, UINT setting) {
    if (m_recording) {
        m_recording->RecordSetStreamSourceFreq(stream, setting);
        return S_OK;
    }
    // This is checked before the stream number, so a setting of 2 fails on every stream, while 1
    // succeeds even on a stream that isn't stored.
    if (setting != 1)
        return D3DERR_INVALIDCALL;
    if (stream < StreamCount)
        m_streams[stream].frequency = setting;
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::GetStreamSourceFreq(UINT stream, UINT* setting) {
    if (!setting)
        return D3DERR_INVALIDCALL;
    *setting = stream < StreamCount ? m_streams[stream].frequency : 1;
    return S_OK;
}

// Unlike a change of stream, a new index buffer doesn't mark the vertex arrays as dirty.
HRESULT IDirect3DDevice_Mac::SetIndices(IDirect3DIndexBuffer9* buffer) {
    if (m_recording)
        m_recording->RecordSetIndices(buffer);
    else
        m_indexBuffer = static_cast<IDirect3DIndexBuffer_Mac*>(buffer);
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::GetIndices(IDirect3DIndexBuffer9** buffer) {
    if (!buffer)
        return D3DERR_INVALIDCALL;
    if (m_indexBuffer)
        m_indexBuffer->AddRef();
    *buffer = m_indexBuffer;
    return S_OK;
}

// A declaration and an FVF code exclude each other: setting one clears the other.
HRESULT IDirect3DDevice_Mac::SetVertexDeclaration(IDirect3DVertexDeclaration9* declaration) {
    if (m_recording) {
        m_recording->RecordSetVertexDeclaration(declaration);
        return S_OK;
    }
    auto* ours = static_cast<IDirect3DVertexDeclaration_Mac*>(declaration);
    // The exchange stores the new pointer and yields the old one, so the flag is raised only by a
    // real change.
    if (std::exchange(m_declaration, ours) != ours)
        m_vertexArraysDirty = true;
    // A null declaration leaves the FVF code in place. Only a real one resets it to 0, which
    // GetFVF then reports.
    if (declaration && std::exchange(m_fvf, 0) != 0)
        m_vertexArraysDirty = true;
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::GetVertexDeclaration(IDirect3DVertexDeclaration9** declaration) {
    if (!declaration)
        return D3DERR_INVALIDCALL;
    if (m_declaration)
        m_declaration->AddRef();
    *declaration = m_declaration;
    return S_OK;
}

// The mirror image of SetVertexDeclaration: a code other than 0 drops the declaration, while 0
// leaves it set.
HRESULT IDirect3DDevice_Mac::SetFVF(DWORD fvf) {
    if (m_recording) {
        m_recording->RecordSetFVF(fvf);
        return S_OK;
    }
    if (std::exchange(m_fvf, fvf) != fvf)
        m_vertexArraysDirty = true;
    if (fvf && std::exchange(m_declaration, nullptr))
        m_vertexArraysDirty = true;
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::GetFVF(DWORD* fvf) {
    if (!fvf)
        return D3DERR_INVALIDCALL;
    *fvf = m_fvf;
    return S_OK;
}

// This goes straight to the device even while a state block is recording.
HRESULT IDirect3DDevice_Mac::SetSoftwareVertexProcessing(BOOL software) {
    m_softwareVertexProcessing = software != FALSE;
    return S_OK;
}

BOOL IDirect3DDevice_Mac::GetSoftwareVertexProcessing() {
    return m_softwareVertexProcessing;
}

// Patches aren't tessellated.
HRESULT IDirect3DDevice_Mac::SetNPatchMode(float segments) {
    if (m_recording) {
        m_recording->RecordSetNPatchMode(segments);
        return S_OK;
    }
    // Values below 1 succeed because they ask for no tessellation.
    return segments >= 1 ? D3DERR_INVALIDCALL : S_OK;
}

// The bound name is remembered to spare repeated calls to OpenGL. A bind of this target that
// bypasses this method would leave m_gl.arrayBuffer out of date, and a later bind could then be
// skipped wrongly.
void IDirect3DDevice_Mac::BindArrayBuffer(GLuint name) {
    if (std::exchange(m_gl.arrayBuffer, name) != name)
        glBindBuffer(GL_ARRAY_BUFFER, name);
}

void IDirect3DDevice_Mac::BindElementArrayBuffer(GLuint name) {
    if (std::exchange(m_gl.elementArrayBuffer, name) != name)
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, name);
}

// The search goes on after a match, as one buffer may feed several streams. ApplyStreamSource is
// used rather than SetStreamSource so that a recording state block can't take the call.
void IDirect3DDevice_Mac::ForgetBuffer(IDirect3DVertexBuffer_Mac* buffer) {
    for (UINT stream = 0; stream < StreamCount; ++stream) {
        if (m_streams[stream].buffer == buffer)
            ApplyStreamSource(stream, nullptr, 0, 0);
    }
}

void IDirect3DDevice_Mac::ForgetBuffer(IDirect3DIndexBuffer_Mac* buffer) {
    if (m_indexBuffer == buffer)
        m_indexBuffer = nullptr;
}

void IDirect3DDevice_Mac::ForgetDeclaration(IDirect3DVertexDeclaration_Mac* declaration) {
    if (m_declaration != declaration)
        return;
    // The FVF code stays as it is. The arrays are marked because their layout came from this
    // declaration.
    m_declaration = nullptr;
    m_vertexArraysDirty = true;
}
