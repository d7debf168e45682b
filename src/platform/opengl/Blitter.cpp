/*
 * Draws a rectangle of a source into a rectangle of a destination with one triangle and a small
 * shader program. Blit picks the program, notes OpenGL's state, lets the Setup methods prepare
 * source, drawing and vertices, draws, and has RestoreState put back what is marked in m_changed.
 * A change of state that outlasts its function therefore needs its bit there. The OpenGL objects
 * are made when first needed and kept until FreeResources, except the temporary copy of a source,
 * which lasts for one blit. The flip of an image in memory stands apart from all this.
 */
#include "platform/opengl/Blitter.h"

#include <algorithm>

#include "platform/opengl/OpenGLES.h"
#include "platform/opengl/Program.h"

namespace PLX {
namespace {

float theBlitterGamma = 1;

// What a blit changed, in the order in which it is put back.
enum Changed : uint32_t {
    ChangedVertexArray = 0x1,
    ChangedArrayBuffer = 0x2,
    ChangedProgram = 0x4,
    ChangedFramebuffer = 0x80,
    ChangedTexture2D = 0x200,
    ChangedActiveTexture = 0x100,
    ChangedBlend = 0x8,
    ChangedScissorTest = 0x20,
    ChangedDepthTest = 0x400,
    ChangedStencilTest = 0x800,
    ChangedViewport = 0x10,
    ChangedScissorBox = 0x40,
    ChangedColorMask = 0x1000,
};

// The values 0 and 1 of vpos become -1 and 3 in clip space, so the triangle's long side passes
// through the corner (1, 1) and the viewport is covered whole. Doubling vpos gives 0 to 1 across
// the viewport, which is the place in the destination.
constexpr const char* VertexText = R"(
attribute vec2 vpos;
uniform vec4 src_scale_bias;
uniform vec4 dst_scale_bias;
uniform vec4 flipper;
varying vec2 texcoord;
void main()
{
gl_Position = vec4(vpos.x * 4.0 - 1.0, vpos.y * 4.0 - 1.0, 0.0, 1.0);
vec2 tex = vpos * 2.0;
tex = (tex * src_scale_bias.xy) + src_scale_bias.zw;
tex = (tex - dst_scale_bias.zw) / dst_scale_bias.xy;
texcoord = (tex * flipper.xy) + flipper.zw;
}
)";

constexpr const char* PlainFragmentText = R"(
precision mediump float;
uniform sampler2D srcTexture;
varying vec2 texcoord;
void main()
{
gl_FragColor = texture2D(srcTexture, texcoord);
}
)";

constexpr const char* GammaFragmentText = R"(
precision mediump float;
uniform sampler2D srcTexture;
uniform float gamma;
varying vec2 texcoord;
void main()
{
vec4 color = texture2D(srcTexture, texcoord);
gl_FragColor = pow(color, vec4(gamma));
}
)";

PLX_GLBlitter::Rect GetBox(GLenum name) {
    GLint box[4] = {};
    glGetIntegerv(name, box);
    return {box[0], box[1], box[0] + box[2], box[1] + box[3]};
}

// Blackens the whole framebuffer, although the scissor test is on.
void ClearBars() {
    // The clear colour has no bit in Changed, so it is put back here. Clearing ignores the
    // viewport but obeys the colour mask, so SetupDrawing has to open the mask first.
    GLfloat color[4] = {};
    glGetFloatv(GL_COLOR_CLEAR_VALUE, color);
    glDisable(GL_SCISSOR_TEST);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    glClearColor(color[0], color[1], color[2], color[3]);
    glEnable(GL_SCISSOR_TEST);
}

} // namespace

// Rect(0, 480, 640, 0) is stored as top 0 and bottom 480 with yFlipped set, so its height is still
// 480.
PLX_GLBlitter::Rect::Rect(int x0, int y0, int x1, int y1)
    : xFlipped(x0 > x1)
    , yFlipped(y0 > y1)
    , left(std::min(x0, x1))
    , top(std::min(y0, y1))
    , right(std::max(x0, x1))
    , bottom(std::max(y0, y1)) {}

// Equal edges, not mere containment. The flips don't matter here.
bool PLX_GLBlitter::Rect::Covers(const Rect& other) const {
    return left == other.left && top == other.top && right == other.right && bottom == other.bottom;
}

// A state made here counts as valid, so Blit doesn't gather and relies on these values when
// restoring. The colour mask and the vertex attributes aren't among them, since SetupDrawing and
// SetupVAO ask for those themselves.
PLX_GLBlitter::RestoreState::RestoreState(GLuint vertexArray, GLuint arrayBuffer, GLuint program,
                                          GLuint framebuffer, GLuint texture2D, GLenum activeTexture,
                                          bool blend, bool scissorTest, bool depthTest, bool stencilTest,
                                          const Rect& viewport, const Rect& scissorBox)
    : m_valid(true)
    , m_vertexArray(vertexArray)
    , m_arrayBuffer(arrayBuffer)
    , m_program(program)
    , m_framebuffer(framebuffer)
    , m_texture2D(texture2D)
    , m_activeTexture(activeTexture)
    , m_blend(blend)
    , m_scissorTest(scissorTest)
    , m_depthTest(depthTest)
    , m_stencilTest(stencilTest)
    , m_viewport(viewport)
    , m_scissorBox(scissorBox) {}

void PLX_GLBlitter::RestoreState::Gather() {
    m_vertexArray = GetInteger(GL_VERTEX_ARRAY_BINDING);
    m_arrayBuffer = GetInteger(GL_ARRAY_BUFFER_BINDING);
    m_program = GetInteger(GL_CURRENT_PROGRAM);
    m_framebuffer = GetInteger(GL_FRAMEBUFFER_BINDING);
    m_activeTexture = GetInteger(GL_ACTIVE_TEXTURE);
    // The texture binding asked for below is that of the active unit, so unit 0 has to be active
    // first.
    if (m_activeTexture != GL_TEXTURE0) {
        glActiveTexture(GL_TEXTURE0);
        m_changed |= ChangedActiveTexture;
    }
    m_texture2D = GetInteger(GL_TEXTURE_BINDING_2D);
    m_blend = glIsEnabled(GL_BLEND) == GL_TRUE;
    m_scissorTest = glIsEnabled(GL_SCISSOR_TEST) == GL_TRUE;
    m_depthTest = glIsEnabled(GL_DEPTH_TEST) == GL_TRUE;
    m_stencilTest = glIsEnabled(GL_STENCIL_TEST) == GL_TRUE;
    m_viewport = GetBox(GL_VIEWPORT);
    m_scissorBox = GetBox(GL_SCISSOR_BOX);
    m_valid = true;
}

void PLX_GLBlitter::RestoreState::Restore() {
    if (m_changed & ChangedVertexArray) {
        glBindVertexArray(m_vertexArray);
        m_attributes.Restore();
    }
    if (m_changed & ChangedArrayBuffer)
        glBindBuffer(GL_ARRAY_BUFFER, m_arrayBuffer);
    if (m_changed & ChangedProgram)
        glUseProgram(m_program);
    if (m_changed & ChangedFramebuffer)
        glBindFramebuffer(GL_FRAMEBUFFER, m_framebuffer);
    // Comes before the active unit is put back, since the saved texture belongs to unit 0.
    if (m_changed & ChangedTexture2D)
        glBindTexture(GL_TEXTURE_2D, m_texture2D);
    if (m_changed & ChangedActiveTexture)
        glActiveTexture(m_activeTexture);
    // A blit only ever switches blending off, so the bit implies that it was on. The scissor test
    // can change either way.
    if (m_changed & ChangedBlend)
        glEnable(GL_BLEND);
    if (m_changed & ChangedScissorTest)
        SetEnabled(GL_SCISSOR_TEST, m_scissorTest);
    if (m_changed & ChangedDepthTest)
        SetEnabled(GL_DEPTH_TEST, m_depthTest);
    if (m_changed & ChangedStencilTest)
        SetEnabled(GL_STENCIL_TEST, m_stencilTest);
    if (m_changed & ChangedViewport)
        glViewport(m_viewport.left, m_viewport.top, m_viewport.Width(), m_viewport.Height());
    if (m_changed & ChangedScissorBox)
        glScissor(m_scissorBox.left, m_scissorBox.top, m_scissorBox.Width(), m_scissorBox.Height());
    if (m_changed & ChangedColorMask)
        glColorMask(m_colorMask[0], m_colorMask[1], m_colorMask[2], m_colorMask[3]);
    m_changed = 0;
}

// Switches off the state that would disturb the blit, and sets viewport and scissor.
void PLX_GLBlitter::SetupDrawing(RestoreState& state, const Rect& dstRect, const Rect& dstBounds) {
    const auto disable = [&](GLenum capability, bool enabled, Changed bit) {
        if (enabled) {
            glDisable(capability);
            state.m_changed |= bit;
        }
    };
    disable(GL_BLEND, state.m_blend, ChangedBlend);
    disable(GL_DEPTH_TEST, state.m_depthTest, ChangedDepthTest);
    disable(GL_STENCIL_TEST, state.m_stencilTest, ChangedStencilTest);

    // The viewport spans the whole destination, because the uniforms measure places there; only
    // the scissor narrows the drawing to dstRect. With rows 60 to 420 of 480 as dstRect, the
    // triangle leaves 60 rows untouched on either side.
    if (!dstBounds.Covers(state.m_viewport)) {
        glViewport(0, 0, dstBounds.Width(), dstBounds.Height());
        state.m_changed |= ChangedViewport;
    }
    if (dstRect.Covers(dstBounds)) {
        disable(GL_SCISSOR_TEST, state.m_scissorTest, ChangedScissorTest);
    } else {
        if (!dstRect.Covers(state.m_scissorBox)) {
            glScissor(dstRect.left, dstRect.top, dstRect.Width(), dstRect.Height());
            state.m_changed |= ChangedScissorBox;
        }
        if (!state.m_scissorTest) {
            glEnable(GL_SCISSOR_TEST);
            state.m_changed |= ChangedScissorTest;
        }
    }

    // Asked every time, since no caller can pass it. With a channel masked, both the picture and
    // the black bars would leave old values in it.
    glGetBooleanv(GL_COLOR_WRITEMASK, state.m_colorMask);
    if (!std::ranges::all_of(state.m_colorMask, [](GLboolean channel) { return channel == GL_TRUE; })) {
        glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
        state.m_changed |= ChangedColorMask;
    }
}

bool PLX_GLBlitter::Blit(eBlitterAction action, const Rect& srcRect, const Rect& dstRect, int srcTexture,
                         int srcRenderbuffer, int dstTexture, int dstRenderbuffer, const Rect& srcBounds,
                         const Rect& dstBounds, bool clockwise, const RestoreState& state) {
    const float gamma = action == eBlitterActionResolve && theBlitterGamma > 0 ? theBlitterGamma : 1;
    // The powers of a whole picture take a software renderer as long as a good part of its scene.
    Program& program = gamma == 1 ? m_plain : m_withGamma;
    // After a failure no further build is tried until FreeResources, but a program that exists
    // already goes on working. Failing here comes before Blit has gathered or bound anything.
    if (!program.name && (m_broken || !BuildProgram(program))) {
        m_broken = true;
        return false;
    }
    RestoreState work = state;
    if (!work.m_valid)
        work.Gather();

    glUseProgram(program.name);
    work.m_changed |= ChangedProgram;
    SetupUniforms(program, srcRect, dstRect, srcBounds, dstBounds);
    if (gamma != 1)
        glUniform1f(program.gamma, gamma);
    // The source goes first: copying it may use the same framebuffer object that the destination
    // needs next.
    SetupSource(work, srcTexture, srcRenderbuffer, srcBounds);
    BindFramebuffer(dstTexture, dstRenderbuffer);
    SetupDrawing(work, dstRect, dstBounds);
    if (action == eBlitterActionResolve && !dstRect.Covers(dstBounds))
        ClearBars();
    SetupVAO(work);
    glDrawArrays(GL_TRIANGLES, clockwise ? 0 : 3, 3);

    // Bound again because the destination may have been the window. Attaching renderbuffer 0
    // detaches a texture as well, so the framebuffer object doesn't hold on to the caller's
    // buffers between blits.
    glBindFramebuffer(GL_FRAMEBUFFER, m_fbo);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, 0);
    if (m_tempTexture) {
        glDeleteTextures(1, &m_tempTexture);
        m_tempTexture = 0;
    }
    work.Restore();
    return true;
}

bool PLX_GLBlitter::BuildProgram(Program& program) const {
    // Told apart by address, so this has to be the member itself and not a copy.
    const char* fragmentText = &program == &m_plain ? PlainFragmentText : GammaFragmentText;
    program.name = PLX::BuildProgram("presenting pictures", VertexText, fragmentText, {"vpos"});
    if (!program.name)
        return false;
    program.srcScaleBias = glGetUniformLocation(program.name, "src_scale_bias");
    program.dstScaleBias = glGetUniformLocation(program.name, "dst_scale_bias");
    program.flipper = glGetUniformLocation(program.name, "flipper");
    program.gamma = glGetUniformLocation(program.name, "gamma");
    return true;
}

// The program finds a pixel's place in the source as place * scale + bias, from its place in the whole
// destination; both run from 0 to 1.
void PLX_GLBlitter::SetupUniforms(const Program& program, const Rect& srcRect, const Rect& dstRect,
                                  const Rect& srcBounds, const Rect& dstBounds) {
    struct Axis {
        float scale;
        float bias;
        float flip = 1;
        float flipBias = 0;
    };
    const auto map = [](int srcStart, int srcSize, int srcWhole, int dstStart, int dstSize, int dstWhole,
                        bool flipped) {
        // Example: the left half of a source 640 wide goes to 160..480 of a destination 640 wide.
        // srcScale is 0.5, scale is 0.5 * 640 / 320 = 1, and the bias is 0 - 1 * 160 / 640 =
        // -0.25, so the places 0.25 and 0.75 read 0 and 0.5. The whole sizes and dstSize are
        // divisors and mustn't be 0.
        const double srcScale = static_cast<double>(srcSize) / srcWhole;
        const double srcBias = static_cast<double>(srcStart) / srcWhole;
        const double scale = srcScale * dstWhole / dstSize;
        Axis axis{static_cast<float>(scale), static_cast<float>(srcBias - scale * dstStart / dstWhole)};
        // Mirrors about the middle of the source rectangle: in the example the flip bias is 0.5,
        // so 0 turns into 0.5 and 0.5 into 0.
        if (flipped) {
            axis.flip = -1;
            axis.flipBias = static_cast<float>(2 * srcBias + srcScale);
        }
        return axis;
    };
    // Mirroring both source and destination cancels out.
    const Axis x = map(srcRect.left, srcRect.Width(), srcBounds.Width(), dstRect.left, dstRect.Width(),
                       dstBounds.Width(), srcRect.xFlipped != dstRect.xFlipped);
    const Axis y = map(srcRect.top, srcRect.Height(), srcBounds.Height(), dstRect.top, dstRect.Height(),
                       dstBounds.Height(), srcRect.yFlipped != dstRect.yFlipped);
    glUniform4f(program.srcScaleBias, x.scale, y.scale, x.bias, y.bias);
    // The destination's part is already in the scale and bias above, so this step of the shader
    // changes nothing.
    glUniform4f(program.dstScaleBias, 1, 1, 0, 0);
    glUniform4f(program.flipper, x.flip, y.flip, x.flipBias, y.flipBias);
}

// Binds the source as the texture to be read. A renderbuffer or the window is copied into a texture first.
void PLX_GLBlitter::SetupSource(RestoreState& state, GLuint texture, GLuint renderbuffer,
                                const Rect& bounds) {
    // The sampler uniform is never set, so the program reads unit 0.
    if (state.m_activeTexture != GL_TEXTURE0) {
        glActiveTexture(GL_TEXTURE0);
        state.m_changed |= ChangedActiveTexture;
    }
    state.m_changed |= ChangedTexture2D | ChangedFramebuffer;
    if (texture) {
        glBindTexture(GL_TEXTURE_2D, texture);
        return;
    }
    BindFramebuffer(0, renderbuffer);
    glGenTextures(1, &m_tempTexture);
    glBindTexture(GL_TEXTURE_2D, m_tempTexture);
    // The default filter expects mipmaps, and without them the texture would be incomplete.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    // Alpha can only be copied from where it exists, and windows seldom have it.
    const GLenum format = GetInteger(GL_ALPHA_BITS) ? GL_RGBA : GL_RGB;
    glCopyTexImage2D(GL_TEXTURE_2D, 0, format, 0, 0, bounds.Width(), bounds.Height(), 0);
}

// Binds a framebuffer with the texture or the renderbuffer attached, or the window's when both are 0.
void PLX_GLBlitter::BindFramebuffer(GLuint texture, GLuint renderbuffer) {
    // Made even for the window, because Blit ends by detaching from m_fbo whatever the destination
    // was.
    if (!m_fbo)
        glGenFramebuffers(1, &m_fbo);
    if (!texture && !renderbuffer) {
        glBindFramebuffer(GL_FRAMEBUFFER, 0);
        return;
    }
    glBindFramebuffer(GL_FRAMEBUFFER, m_fbo);
    if (texture)
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
    else
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, renderbuffer);
}

void PLX_GLBlitter::SetupVAO(RestoreState& state) {
    // One triangle in both windings. The program stretches it over the whole viewport.
    static constexpr float Corners[] = {0, 0, 0, 1, 1, 0, 0, 0, 1, 0, 0, 1};

    // Judged by the buffer, since m_vao stays 0 without vertex arrays.
    const bool isNew = !m_vbo;
    if (isNew) {
        glGenVertexArrays(1, &m_vao);
        glGenBuffers(1, &m_vbo);
    }
    glBindVertexArray(m_vao);
    state.m_changed |= ChangedVertexArray;
    const bool sharesAttributes = !m_vao; // The driver has no vertex arrays.
    // Without a vertex array, the attribute set below is one the caller may be using, so it is
    // saved first. With one, the settings from the first blit are remembered and nothing more is
    // needed.
    if (sharesAttributes)
        state.m_attributes.Gather();
    else if (!isNew)
        return;

    glBindBuffer(GL_ARRAY_BUFFER, m_vbo);
    state.m_changed |= ChangedArrayBuffer;
    if (isNew)
        glBufferData(GL_ARRAY_BUFFER, sizeof Corners, Corners, GL_STATIC_DRAW);
    glVertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, 2 * sizeof(float), nullptr);
    glEnableVertexAttribArray(0);
}

void PLX_GLBlitter::FreeResources() {
    // Zeroed names make the next blit create everything again, and a second call finds nothing to
    // free.
    const auto release = [](GLuint& name, auto&& destroy) {
        if (name)
            destroy(name);
        name = 0;
    };
    release(m_plain.name, glDeleteProgram);
    release(m_withGamma.name, glDeleteProgram);
    release(m_vao, [](GLuint name) { glDeleteVertexArrays(1, &name); });
    release(m_vbo, [](GLuint name) { glDeleteBuffers(1, &name); });
    release(m_fbo, [](GLuint name) { glDeleteFramebuffers(1, &name); });
    release(m_tempTexture, [](GLuint name) { glDeleteTextures(1, &name); });
    m_broken = false;
}

} // namespace PLX

void PLXSetBlitterGamma(float gamma) {
    PLX::theBlitterGamma = gamma;
}

void Flip4BPPImageVerticallyInPlace(uint32_t* pixels, unsigned width, unsigned height, unsigned pitch) {
    // With height 0, height - 1 would wrap around to a huge number.
    if (height < 2 || pitch == 0)
        return;
    auto* top = reinterpret_cast<uint8_t*>(pixels);
    auto* bottom = top + size_t{height - 1} * pitch;
    // Of 5 rows, 0 and 4 then 1 and 3 change places, and row 2 stays. Padding beyond the width
    // isn't moved.
    for (; top < bottom; top += pitch, bottom -= pitch)
        std::swap_ranges(top, top + size_t{width} * sizeof *pixels, bottom);
}
