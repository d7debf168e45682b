// Stencil states. They are sent to OpenGL only while the stencil test is on.

#include <utility>

#include "direct3d/device/Device.h"
#include "platform/opengl/OpenGLES.h"
#include "platform/opengl/SavedState.h"

namespace {

// Records a value for both faces, and tells whether either had another.
bool Change(GLuint& front, GLuint& back, GLuint value) {
    // Has to be worked out before the next line overwrites both values.
    const bool changed = front != value || back != value;
    front = back = value;
    return changed;
}

} // namespace

// ApplyStencil reads m_renderStates and not the value passed here, so the caller must have stored
// the new value there first.
void IDirect3DDevice_Mac::ApplyStencilState(D3DRENDERSTATETYPE state, DWORD value) {
    const bool on = value != 0;
    const GLCaps& caps = m_display.glCaps;
    switch (state) {
    case D3DRS_STENCILENABLE:
        if (std::exchange(m_gl.stencilTestEnabled, on) != on)
            PLX::SetEnabled(GL_STENCIL_TEST, on);
        // Changes made while the test was off were not sent, so switching it on sends the whole
        // set.
        if (on) {
            ApplyStencil();
        } else {
            SetStencilOp(GL_KEEP, GL_KEEP, GL_KEEP);
            SetStencilFunc(GL_ALWAYS, 0, 0);
            // glClear obeys the write mask even with the test off. A leftover mask of 0x0F would
            // keep the upper four bits of the stencil from being cleared.
            MacSetSeparateStencilWriteMask(0xFFFFFFFF);
        }
        break;
    case D3DRS_TWOSIDEDSTENCILMODE:
        // Without driver support the flag stays false, and both faces use the plain states. It is
        // recorded even while the test is off, for ApplyStencil to use later.
        m_gl.twoSidedStencilEnabled =
            on && (caps.hasSeparateStencil || caps.hasStencilTwoSide || caps.hasATISeparateStencil);
        [[fallthrough]];
    case D3DRS_STENCILFAIL:
    case D3DRS_STENCILZFAIL:
    case D3DRS_STENCILPASS:
    case D3DRS_STENCILFUNC:
    case D3DRS_STENCILREF:
    case D3DRS_STENCILMASK:
    case D3DRS_STENCILWRITEMASK:
    case D3DRS_CCW_STENCILFAIL:
    case D3DRS_CCW_STENCILZFAIL:
    case D3DRS_CCW_STENCILPASS:
    case D3DRS_CCW_STENCILFUNC:
        if (m_gl.stencilTestEnabled)
            ApplyStencil();
        break;
    default:
        break;
    }
}

// Brings OpenGL to what the states say.
void IDirect3DDevice_Mac::ApplyStencil() {
    const auto operation = [this](D3DRENDERSTATETYPE state) {
        return D3DUtils::D3DToGL_StencilOp(m_renderStates[state]);
    };
    const GLenum fail = operation(D3DRS_STENCILFAIL);
    const GLenum depthFail = operation(D3DRS_STENCILZFAIL);
    const GLenum pass = operation(D3DRS_STENCILPASS);
    const GLenum function = D3DUtils::D3DToGL_Comparison(m_renderStates[D3DRS_STENCILFUNC]);
    const GLuint reference = m_renderStates[D3DRS_STENCILREF];
    const GLuint mask = m_renderStates[D3DRS_STENCILMASK];

    if (m_gl.twoSidedStencilEnabled) {
        // The plain states belong to clockwise triangles, the CCW ones to the others. Which OpenGL
        // face that means depends on m_gl.frontFace: with GL_CW the plain states go to GL_FRONT,
        // with GL_CCW to GL_BACK. The result holds for the winding at the time of the call.
        const GLenum clockwise = m_gl.frontFace == GL_CW ? GL_FRONT : GL_BACK;
        const GLenum counterClockwise = clockwise == GL_FRONT ? GL_BACK : GL_FRONT;
        MacSetSeparateStencilOp(clockwise, fail, depthFail, pass);
        MacSetSeparateStencilOp(counterClockwise, operation(D3DRS_CCW_STENCILFAIL),
                                operation(D3DRS_CCW_STENCILZFAIL), operation(D3DRS_CCW_STENCILPASS));
        MacSetSeparateStencilFunc(clockwise, function, reference, mask);
        MacSetSeparateStencilFunc(counterClockwise,
                                  D3DUtils::D3DToGL_Comparison(m_renderStates[D3DRS_CCW_STENCILFUNC]),
                                  reference, mask);
    } else {
        SetStencilOp(fail, depthFail, pass);
        SetStencilFunc(function, reference, mask);
    }
    // One mask serves both faces, so it is set the same way in either mode.
    MacSetSeparateStencilWriteMask(m_renderStates[D3DRS_STENCILWRITEMASK]);
}

void IDirect3DDevice_Mac::SetStencilOp(GLenum fail, GLenum depthFail, GLenum pass) {
    // The single | matters: each Change also records its value. With ||, a new fail operation
    // would leave the other two unrecorded although glStencilOp sends them.
    const bool changed = Change(m_gl.stencilFail, m_gl.backStencilFail, fail) |
                         Change(m_gl.stencilDepthFail, m_gl.backStencilDepthFail, depthFail) |
                         Change(m_gl.stencilPass, m_gl.backStencilPass, pass);
    if (changed)
        glStencilOp(fail, depthFail, pass);
}

void IDirect3DDevice_Mac::SetStencilFunc(GLenum function, GLuint reference, GLuint mask) {
    // A difference in one face is enough. After two-sided drawing with GL_ALWAYS in front and
    // GL_LESS behind, asking for GL_ALWAYS still reaches OpenGL, because the back differs.
    const bool changed = Change(m_gl.stencilFunc, m_gl.backStencilFunc, function) |
                         Change(m_gl.stencilRef, m_gl.backStencilRef, reference) |
                         Change(m_gl.stencilValueMask, m_gl.backStencilValueMask, mask);
    if (changed)
        glStencilFunc(function, reference, mask);
}

void IDirect3DDevice_Mac::MacSetSeparateStencilOp(GLenum face, GLenum fail, GLenum depthFail, GLenum pass) {
    // Sent without a comparison, but recorded for the face, so that SetStencilOp later notices
    // when the faces differ.
    const bool front = face == GL_FRONT;
    (front ? m_gl.stencilFail : m_gl.backStencilFail) = fail;
    (front ? m_gl.stencilDepthFail : m_gl.backStencilDepthFail) = depthFail;
    (front ? m_gl.stencilPass : m_gl.backStencilPass) = pass;
    glStencilOpSeparate(face, fail, depthFail, pass);
}

// The faces share the reference and the mask.
void IDirect3DDevice_Mac::MacSetSeparateStencilFunc(GLenum face, GLenum function, GLuint reference,
                                                    GLuint mask) {
    (face == GL_FRONT ? m_gl.stencilFunc : m_gl.backStencilFunc) = function;
    m_gl.stencilRef = m_gl.backStencilRef = reference;
    m_gl.stencilValueMask = m_gl.backStencilValueMask = mask;
    // Reference and mask were just changed for both faces, so both are sent, the other one with
    // its recorded function. In ApplyStencil the first call may therefore send an outdated
    // function for the counter-clockwise face, which the second call replaces.
    glStencilFuncSeparate(GL_FRONT, m_gl.stencilFunc, reference, mask);
    glStencilFuncSeparate(GL_BACK, m_gl.backStencilFunc, reference, mask);
}

void IDirect3DDevice_Mac::MacSetSeparateStencilWriteMask(GLuint mask) {
    if (m_gl.stencilWriteMask == mask)
        return;
    m_gl.stencilWriteMask = mask;
    glStencilMask(mask);
}
