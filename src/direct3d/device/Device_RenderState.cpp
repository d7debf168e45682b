// Render states, and the cache of OpenGL's state.

#include <bit>
#include <optional>

#include "direct3d/device/Device.h"
#include "direct3d/device/StateBlock.h"
#include "platform/opengl/OpenGLES.h"
#include "platform/opengl/SavedState.h"

namespace {

// An empty result means that there is no counterpart, D3DBLEND_BOTHSRCALPHA for example. The
// callers then leave the factor in force as it was.
std::optional<GLenum> ToBlendFactor(DWORD value) {
    switch (value) {
    case D3DBLEND_ZERO:
        return GL_ZERO;
    case D3DBLEND_ONE:
        return GL_ONE;
    case D3DBLEND_SRCCOLOR:
        return GL_SRC_COLOR;
    case D3DBLEND_INVSRCCOLOR:
        return GL_ONE_MINUS_SRC_COLOR;
    case D3DBLEND_SRCALPHA:
        return GL_SRC_ALPHA;
    case D3DBLEND_INVSRCALPHA:
        return GL_ONE_MINUS_SRC_ALPHA;
    case D3DBLEND_DESTALPHA:
        return GL_DST_ALPHA;
    case D3DBLEND_INVDESTALPHA:
        return GL_ONE_MINUS_DST_ALPHA;
    case D3DBLEND_DESTCOLOR:
        return GL_DST_COLOR;
    case D3DBLEND_INVDESTCOLOR:
        return GL_ONE_MINUS_DST_COLOR;
    case D3DBLEND_SRCALPHASAT:
        return GL_SRC_ALPHA_SATURATE;
    case D3DBLEND_BLENDFACTOR:
        return GL_CONSTANT_COLOR;
    case D3DBLEND_INVBLENDFACTOR:
        return GL_ONE_MINUS_CONSTANT_COLOR;
    default:
        return std::nullopt;
    }
}

// Unlike an unknown factor, an unknown operation isn't skipped: it becomes addition, by the same
// branch that serves D3DBLENDOP_ADD.
GLenum ToBlendEquation(DWORD value) {
    switch (value) {
    case D3DBLENDOP_SUBTRACT:
        return GL_FUNC_SUBTRACT;
    case D3DBLENDOP_REVSUBTRACT:
        return GL_FUNC_REVERSE_SUBTRACT;
    case D3DBLENDOP_MIN:
        return GL_MIN;
    case D3DBLENDOP_MAX:
        return GL_MAX;
    default:
        return GL_FUNC_ADD;
    }
}

// Records the value of a state, and tells whether it is a new one.
template <class Record>
bool Change(Record& record, std::type_identity_t<Record> value) {
    // Only the first argument decides the type of Record, because type_identity_t keeps the second
    // out of deduction. A bool can thus be compared with a uint32_t record without a cast.
    if (record == value)
        return false;
    record = value;
    return true;
}

// OpenGL is called only when the record differs. Code that switches a capability by another way
// must restore it or update the record, or a later call here would be skipped wrongly.
void SetEnabled(GLenum capability, uint32_t& record, bool on) {
    if (Change(record, on))
        PLX::SetEnabled(capability, on);
}

// Sends all factors from the cache, so they must be stored there first. The joint form uses the
// colour factors for alpha as well.
void SetBlendFunction(const OpenGLState& gl, bool separate) {
    if (separate)
        glBlendFuncSeparate(gl.blendSrcRGB, gl.blendDstRGB, gl.blendSrcAlpha, gl.blendDstAlpha);
    else
        glBlendFunc(gl.blendSrcRGB, gl.blendDstRGB);
}

// A factor for the colours, which alpha follows unless it has its own.
void SetBlendFactor(OpenGLState& gl, GLenum OpenGLState::*color, GLenum OpenGLState::*alpha, DWORD value,
                    bool separate) {
    const auto factor = ToBlendFactor(value);
    if (!factor || !Change(gl.*color, *factor))
        return;
    // glBlendFunc sets alpha along with the colours, so the cache has to follow, or it would no
    // longer describe OpenGL's state.
    if (!separate)
        gl.*alpha = *factor;
    SetBlendFunction(gl, separate);
}

void SetAlphaBlendFactor(OpenGLState& gl, GLenum OpenGLState::*alpha, DWORD value, bool separate) {
    const auto factor = ToBlendFactor(value);
    // The order of the tests matters: the factor is recorded even while separate blending is off,
    // but it is sent only when it is on.
    if (factor && Change(gl.*alpha, *factor) && separate)
        SetBlendFunction(gl, separate);
}

void SetPolygonMode(OpenGLState& gl, DWORD value) {
    // Both sets of values run in the order point, line, solid, so a fixed distance converts them.
    // D3DFILL_SOLID is 3 and D3DFILL_POINT is 1, which gives GL_POINT + 2, or GL_FILL.
    const GLenum mode = value + (GL_POINT - D3DFILL_POINT);
    if (gl.polygonModeFront == mode && gl.polygonModeBack == mode)
        return;
    gl.polygonModeFront = gl.polygonModeBack = mode;
    glPolygonMode(GL_FRONT_AND_BACK, mode);
}

void SetCulling(OpenGLState& gl, DWORD value) {
    const bool cull = value == D3DCULL_CW || value == D3DCULL_CCW;
    SetEnabled(GL_CULL_FACE, gl.cullEnabled, cull);
    // When culling is switched off the last face stays recorded. DrawsClockwise still reads it,
    // and turning the same mode on again needs no glCullFace.
    if (cull && Change(gl.cullFaceMode, value == D3DCULL_CW ? GL_FRONT : GL_BACK))
        glCullFace(gl.cullFaceMode);
}

void SetBlendColor(OpenGLState& gl, D3DCOLOR color) {
    // Direct3D packs alpha in the top byte, the record keeps it in the lowest. Rotating by 8 bits
    // turns 0x80112233 into 0x11223380.
    if (!Change(gl.blendColor, std::rotl(color, 8)))
        return;
    const auto [red, green, blue, alpha] = D3DUtils::ToColorValue(color);
    glBlendColor(red, green, blue, alpha);
}

void SetColorMask(OpenGLState& gl, DWORD channels) {
    // The single | is needed: it evaluates all four calls. With || the first change would end the
    // expression, and the remaining channels would keep old values in the record.
    const bool changed = Change(gl.colorMaskR, (channels & D3DCOLORWRITEENABLE_RED) != 0) |
                         Change(gl.colorMaskG, (channels & D3DCOLORWRITEENABLE_GREEN) != 0) |
                         Change(gl.colorMaskB, (channels & D3DCOLORWRITEENABLE_BLUE) != 0) |
                         Change(gl.colorMaskA, (channels & D3DCOLORWRITEENABLE_ALPHA) != 0);
    if (changed)
        glColorMask(gl.colorMaskR, gl.colorMaskG, gl.colorMaskB, gl.colorMaskA);
}

} // namespace

HRESULT IDirect3DDevice_Mac::SetRenderState(D3DRENDERSTATETYPE state, DWORD value) {
    // During a recording neither m_renderStates nor OpenGL is touched, so GetRenderState goes on
    // returning the old value.
    if (m_recording)
        m_recording->RecordSetRenderState(state, value);
    else
        ApplyRenderState(state, value);
    return S_OK;
}

HRESULT IDirect3DDevice_Mac::GetRenderState(D3DRENDERSTATETYPE state, DWORD* value) {
    // A state outside the table leaves the output unwritten, and the call still succeeds.
    if (value && state < m_renderStates.size())
        *value = m_renderStates[state];
    return S_OK;
}

// States without a case here are read later, when shader variants and uniforms are chosen.
void IDirect3DDevice_Mac::ApplyRenderState(D3DRENDERSTATETYPE state, DWORD value) {
    if (state >= m_renderStates.size())
        return;
    // Stored before the switch, because several cases read the table and not the argument. The
    // flags below depend on it too: when the state is D3DRS_SEPARATEALPHABLENDENABLE, they already
    // reflect the new setting.
    const bool changed = Change(m_renderStates[state], value);
    const GLCaps& caps = m_display.glCaps;
    const bool separateAlpha = m_renderStates[D3DRS_SEPARATEALPHABLENDENABLE] != 0;
    // Separate blending needs both the state and OpenGL's support, and functions and equations are
    // supported independently. Without support the joint calls are used.
    const bool separateFunction = separateAlpha && caps.hasBlendFuncSeparate;
    const bool separateEquation = separateAlpha && caps.hasBlendEquationSeparate;

    switch (state) {
    case D3DRS_ZENABLE:
        SetEnabled(GL_DEPTH_TEST, m_gl.depthTestEnabled, value != 0);
        break;
    case D3DRS_FILLMODE:
        SetPolygonMode(m_gl, value);
        break;
    case D3DRS_ZWRITEENABLE:
        // The mask also depends on whether there is a depth buffer, so it is worked out in a
        // method that ApplyDepthStencil shares.
        PLXUpdateDepthMask();
        break;
    case D3DRS_ALPHAREF:
        // Maps 0 to 255 onto 0 to 1, so 128 becomes about 0.502. Nothing is sent to OpenGL here.
        m_gl.alphaRef = value / 255.0F;
        break;
    case D3DRS_ZFUNC:
        m_gl.depthFunc = D3DUtils::D3DToGL_Comparison(value);
        glDepthFunc(m_gl.depthFunc);
        break;
    case D3DRS_CULLMODE:
        SetCulling(m_gl, value);
        break;
    case D3DRS_DITHERENABLE:
        SetEnabled(GL_DITHER, m_gl.ditherEnabled, value != 0);
        break;
    case D3DRS_MULTISAMPLEANTIALIAS:
        // This switch has no record in m_gl, so it is sent each time, provided that multisampling
        // is supported.
        if (caps.hasMultisample)
            PLX::SetEnabled(GL_MULTISAMPLE, value != 0);
        break;
    case D3DRS_SCISSORTESTENABLE:
        SetEnabled(GL_SCISSOR_TEST, m_gl.scissorTestEnabled, value != 0);
        break;
    case D3DRS_COLORWRITEENABLE:
        SetColorMask(m_gl, value);
        break;
    case D3DRS_SLOPESCALEDEPTHBIAS:
    case D3DRS_DEPTHBIAS: {
        // The DWORD carries the bits of a float, not a number to convert: 0x3F800000 means 1.0.
        // Both parts are read from the table, because glPolygonOffset takes them together
        // whichever one has changed.
        const float bias = std::bit_cast<float>(m_renderStates[D3DRS_DEPTHBIAS]);
        const float slope = std::bit_cast<float>(m_renderStates[D3DRS_SLOPESCALEDEPTHBIAS]);
        const bool offset = bias != 0 || slope != 0;
        SetPolygonOffset(offset, offset ? -bias : 0, offset ? slope : 0);
        break;
    }

    case D3DRS_ALPHABLENDENABLE:
        SetEnabled(GL_BLEND, m_gl.blendEnabled, value != 0);
        break;
    case D3DRS_SRCBLEND:
        SetBlendFactor(m_gl, &OpenGLState::blendSrcRGB, &OpenGLState::blendSrcAlpha, value, separateFunction);
        break;
    case D3DRS_DESTBLEND:
        SetBlendFactor(m_gl, &OpenGLState::blendDstRGB, &OpenGLState::blendDstAlpha, value, separateFunction);
        break;
    case D3DRS_SRCBLENDALPHA:
        SetAlphaBlendFactor(m_gl, &OpenGLState::blendSrcAlpha, value, separateFunction);
        break;
    case D3DRS_DESTBLENDALPHA:
        SetAlphaBlendFactor(m_gl, &OpenGLState::blendDstAlpha, value, separateFunction);
        break;
    case D3DRS_SEPARATEALPHABLENDENABLE:
        if (changed) {
            if (!separateFunction)
                m_gl.blendDstAlpha = m_gl.blendDstRGB;
            // The factors are sent again although they may be the same, since the switch decides
            // between the joint and the separate call.
            SetBlendFunction(m_gl, separateFunction);
        }
        break;
    case D3DRS_BLENDOP:
        if (Change(m_gl.blendEquationRGB, ToBlendEquation(value))) {
            if (separateEquation) {
                glBlendEquationSeparateEXT(m_gl.blendEquationRGB, m_gl.blendEquationAlpha);
            } else {
                // glBlendEquation sets the equation for alpha too, so the record follows the
                // colours.
                m_gl.blendEquationAlpha = m_gl.blendEquationRGB;
                glBlendEquation(m_gl.blendEquationRGB);
            }
        }
        break;
    case D3DRS_BLENDOPALPHA:
        // As with the alpha factors, the equation is recorded first and sent only while separate
        // equations are in use.
        if (Change(m_gl.blendEquationAlpha, ToBlendEquation(value)) && separateEquation)
            glBlendEquationSeparateEXT(m_gl.blendEquationRGB, m_gl.blendEquationAlpha);
        break;
    case D3DRS_BLENDFACTOR:
        SetBlendColor(m_gl, value);
        break;

    default:
        // Takes the stencil states and also those without any immediate effect, so the method must
        // put up with states that it doesn't handle.
        ApplyStencilState(state, value);
        break;
    }
}

// The units are Direct3D's bias with the other sign, unscaled.
void IDirect3DDevice_Mac::SetPolygonOffset(bool enable, float units, float factor) {
    // Read before SetEnabled overwrites the record. An offset that was off gets its values sent
    // again even when they are equal to the recorded ones. Switching it off leaves the recorded
    // values alone.
    const bool wasEnabled = m_gl.polygonOffsetFillEnabled;
    SetEnabled(GL_POLYGON_OFFSET_FILL, m_gl.polygonOffsetFillEnabled, enable);
    if (!enable || (wasEnabled && units == m_gl.polygonOffsetUnits && factor == m_gl.polygonOffsetFactor))
        return;
    m_gl.polygonOffsetUnits = units;
    m_gl.polygonOffsetFactor = factor;
    // OpenGL takes the factor first, while this method takes the units first.
    glPolygonOffset(factor, units);
}

// Without a depth buffer nothing is written.
void IDirect3DDevice_Mac::PLXUpdateDepthMask() {
    // Depends on two things that change separately, so it must be called after either one: by the
    // render state, and by ApplyDepthStencil once the new surface is stored.
    const bool write = m_renderStates[D3DRS_ZWRITEENABLE] && m_depthStencil;
    if (Change(m_gl.depthWriteMask, write))
        glDepthMask(write);
}
