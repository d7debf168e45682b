/*
 * Implements occlusion queries with OpenGL's sample counter and event queries with fences.
 * PLXCreate makes the OpenGL object, Issue starts and ends the counting or sets the fence, and
 * GetData polls, returning S_FALSE while the answer is outstanding. For occlusion queries a state
 * records the last step, and OpenGL is asked for a result only after an end was issued.
 */
#include "direct3d/resources/Query.h"

#include <cstring>

#include "direct3d/device/Device.h"
#include "platform/opengl/OpenGLES.h"

IDirect3DQuery9_Mac::~IDirect3DQuery9_Mac() {
    // The name is 0 when PLXCreate made no OpenGL object.
    if (!m_device || !m_name)
        return;
    if (m_type == D3DQUERYTYPE_EVENT)
        glDeleteFencesAPPLE(1, &m_name);
    else
        glDeleteQueriesARB(1, &m_name);
}

// Other types can be made, but neither issued nor read.
HRESULT IDirect3DQuery9_Mac::PLXCreate(D3DQUERYTYPE type) {
    const GLCaps& caps = m_device->m_display.glCaps;
    if (type == D3DQUERYTYPE_OCCLUSION) {
        if (!caps.hasOcclusionQuery)
            return D3DERR_INVALIDCALL;
        glGenQueriesARB(1, &m_name);
    } else if (type == D3DQUERYTYPE_EVENT) {
        if (!caps.hasAppleFence && !caps.hasSync)
            return D3DERR_INVALIDCALL;
        if (!caps.hasSync)
            glGenFencesAPPLE(1, &m_name);
    }
    // Stored only on success; a refused type leaves the member as it was.
    m_type = type;
    return S_OK;
}

DWORD IDirect3DQuery9_Mac::GetDataSize() {
    return m_type == D3DQUERYTYPE_EVENT || m_type == D3DQUERYTYPE_OCCLUSION ? sizeof(DWORD) : 0;
}

HRESULT IDirect3DQuery9_Mac::Issue(DWORD flags) {
    if (!m_device)
        return D3DERR_NOTAVAILABLE;
    if (m_type == D3DQUERYTYPE_EVENT) {
        glSetFenceAPPLE(m_name);
        return S_OK;
    }
    if (m_type != D3DQUERYTYPE_OCCLUSION)
        return D3DERR_INVALIDCALL;
    switch (flags) {
    case D3DISSUE_BEGIN:
        glBeginQueryARB(GL_SAMPLES_PASSED, m_name);
        m_state = State::Begun;
        return S_OK;
    case D3DISSUE_END:
        glEndQueryARB(GL_SAMPLES_PASSED);
        m_state = State::Ended;
        return S_OK;
    default:
        return D3DERR_INVALIDCALL;
    }
}

HRESULT IDirect3DQuery9_Mac::GetData(void* data, DWORD size, DWORD) {
    // Copies bytewise, so the caller's memory needs no alignment. It doesn't check the pointer,
    // which each use must do first.
    const auto answer = [data](DWORD value) { std::memcpy(data, &value, sizeof value); };

    if (!m_device)
        return D3DERR_NOTAVAILABLE;
    if (m_type == D3DQUERYTYPE_EVENT) {
        if (!glTestFenceAPPLE(m_name))
            return S_FALSE;
        // A missing or wrongly sized buffer is no error for events, since the return value already
        // tells whether the fence was passed.
        if (data && size == GetDataSize())
            answer(TRUE);
        return S_OK;
    }
    if (m_type != D3DQUERYTYPE_OCCLUSION || !data || size != GetDataSize())
        return D3DERR_INVALIDCALL;

    // The result is non-zero, so that callers who ignore the failure treat the object as visible.
    constexpr DWORD Unknown = 100;
    if (m_state != State::Ended) {
        answer(Unknown);
        return D3DERR_INVALIDCALL;
    }
    // Availability is asked first because fetching the result itself would block until the drawing
    // is done.
    GLuint available = 0;
    glGetQueryObjectuivARB(m_name, GL_QUERY_RESULT_AVAILABLE, &available);
    if (!available)
        return S_FALSE;
    GLuint samples = 0;
    glGetQueryObjectuivARB(m_name, GL_QUERY_RESULT, &samples);
    answer(samples);
    m_state = State::Idle;
    return S_OK;
}
