// Surfaces that are drawn into: their storage, and how the device's framebuffer gets them.

#include <optional>

#include "direct3d/device/Device.h"
#include "direct3d/resources/BaseTexture.h"
#include "direct3d/resources/PixelUpload.h"
#include "direct3d/resources/Surface.h"
#include "platform/app/Preferences.h"
#include "platform/opengl/Errors.h"
#include "platform/opengl/OpenGLES.h"

// Empty until the preference is first read.
static std::optional<bool> s_waitBeforeDeleting;

// A stored preference wins over what the program sets.
static bool ReadWaitBeforeDeleting(bool otherwise) {
    // The argument counts only when no preference is stored.
    s_waitBeforeDeleting = PLX::PLX_GetPrefBool("PLXIntelDeleteRBWorkaroundEnabled", otherwise);
    return *s_waitBeforeDeleting;
}

bool PLXGetIntelDeleteRBWorkaroundEnabled(bool reread) {
    if (s_waitBeforeDeleting && !reread)
        return *s_waitBeforeDeleting;
    // A reread falls back on the value in force, so what the program set earlier isn't lost when
    // no preference is stored.
    return ReadWaitBeforeDeleting(s_waitBeforeDeleting.value_or(false));
}

void PLXSetIntelDeleteRBWorkaroundEnabled(bool enabled) {
    ReadWaitBeforeDeleting(enabled);
}

// Leaves the binding of renderbuffers as it was.
GLuint IDirect3DSurface_Mac::CreateRenderbuffer(GLenum storage) {
    GLint bound = 0;
    glGetIntegerv(GL_RENDERBUFFER_BINDING, &bound);
    GLuint renderbuffer = 0;
    glGenRenderbuffers(1, &renderbuffer);
    glBindRenderbuffer(GL_RENDERBUFFER, renderbuffer);
    // Failure isn't noticed here. Callers discard old errors beforehand and call CheckStorage
    // afterwards.
    glRenderbufferStorage(GL_RENDERBUFFER, storage, m_width, m_height);
    glBindRenderbuffer(GL_RENDERBUFFER, static_cast<GLuint>(bound));
    return renderbuffer;
}

// Needs a device whenever the name isn't 0 and the workaround is on. The wait then happens on both
// sides of the deletion: the first lets drawing that uses the buffer end, the second comes before
// anything else is done.
void IDirect3DSurface_Mac::DeleteRenderbuffer(GLuint renderbuffer) {
    if (!renderbuffer)
        return;
    const bool wait = PLXGetIntelDeleteRBWorkaroundEnabled(false);
    if (wait)
        m_device->PLXForceFinishRendering();
    glDeleteRenderbuffers(1, &renderbuffer);
    if (wait)
        m_device->PLXForceFinishRendering();
}

HRESULT IDirect3DSurface_Mac::CreateRenderTarget() {
    m_attachmentPoint = GL_COLOR_ATTACHMENT0;
    const std::optional<PixelStorage> textureStorage = GetTextureStorage(m_format);
    // Only a texture level needs a texture format. A stand-alone surface goes on with a
    // renderbuffer, for which GetRenderbufferStorage always has an answer.
    if (m_container && !textureStorage)
        return D3DERR_NOTAVAILABLE;
    // Errors left by earlier calls would otherwise be taken for a failure of this allocation.
    PLX::TakeErrors();
    if (m_container)
        AllocateLevel(*textureStorage);
    else
        m_renderbuffer = CreateRenderbuffer(GetRenderbufferStorage(m_format));
    if (const HRESULT result = CheckStorage(); FAILED(result))
        return result;
    // While this is false, the device clears the surface before it first draws into it.
    m_colorValid = !PLX::PLX_GetPrefBool("PLXDeferFBOClear", false);
    return m_colorValid ? PLXClearRenderTarget() : S_OK;
}

HRESULT IDirect3DSurface_Mac::CreateDepthStencil() {
    int depthBits = 0, stencilBits = 0;
    // Formats without a size are those of hardware that had them built in.
    if (!D3DUtils::GetDepthFormatBits(m_format, &depthBits, &stencilBits) ||
        (!D3DUtils::GetD3DFORMATBytesPerPixel(m_format) && m_format != D3DFMT_D15S1))
        return D3DERR_NOTAVAILABLE;
    m_attachmentPoint = GL_DEPTH_ATTACHMENT;
    const bool canPack = m_device->m_display.glCaps.hasPackedDepthStencil;
    // Decides how FinishDepthStencil detaches the surface: packed storage also occupies the
    // stencil attachment.
    m_packedDepthStencil = stencilBits && canPack;
    PLX::TakeErrors();
    if (m_container)
        AllocateLevel(GetDepthTextureStorage(m_format, canPack));
    else
        m_renderbuffer = CreateRenderbuffer(GetDepthRenderbufferStorage(m_format, canPack));
    // Depth and stencil are split here. A stand-alone D24S8 surface is one DEPTH24_STENCIL8 buffer
    // with packing, and a DEPTH_COMPONENT24 buffer plus this one without. A depth texture gets the
    // extra buffer too.
    if (stencilBits && !canPack)
        m_stencilRenderbuffer = CreateRenderbuffer(GL_STENCIL_INDEX8);
    return CheckStorage();
}

// Clears through a temporary framebuffer, so the attachments of the device's own framebuffer
// aren't disturbed. The surface must already have its storage and attachment point, which
// CreateRenderTarget sees to.
HRESULT IDirect3DSurface_Mac::PLXClearRenderTarget() {
    if (!m_device || !m_attachmentPoint)
        return D3DERR_INVALIDCALL;
    GLuint framebuffer = 0;
    glGenFramebuffers(1, &framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    if (m_container)
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, m_uploadTarget, m_container->m_name, 0);
    else
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, m_renderbuffer);

    // A clear obeys the scissor test and the color mask, so both are opened to reach every pixel
    // and then put back from the device's record of the state.
    const OpenGLState& state = m_device->m_gl;
    glDisable(GL_SCISSOR_TEST);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT);
    glColorMask(state.colorMaskR != 0, state.colorMaskG != 0, state.colorMaskB != 0, state.colorMaskA != 0);
    if (state.scissorTestEnabled)
        glEnable(GL_SCISSOR_TEST);

    // The device's framebuffer is bound again before the deletion, because deleting a bound
    // framebuffer would switch to the default one.
    glBindFramebuffer(GL_FRAMEBUFFER, m_device->m_boundFramebuffer);
    glDeleteFramebuffers(1, &framebuffer);
    return CheckStorage(); // A format that can't be drawn into makes an incomplete framebuffer.
}

void IDirect3DSurface_Mac::MakeRenderTarget(int index) {
    m_frameSerial = m_device->m_frameSerial;
    // The attachment points are numbered consecutively, so index 1 gives GL_COLOR_ATTACHMENT1.
    // FinishRenderTarget relies on this value and ignores its own index.
    m_attachmentPoint = GL_COLOR_ATTACHMENT0 + index;
    m_device->m_renderTargetChanged = true;
}

void IDirect3DSurface_Mac::FinishRenderTarget(int) {
    m_frameSerial = m_device->m_frameSerial;
    // The detaching below acts on whichever framebuffer is bound, so the device's own must be
    // bound first.
    m_device->PLXBindFBO();
    // Attaching renderbuffer 0 empties the attachment point, also when a texture was attached
    // there.
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, m_attachmentPoint, GL_RENDERBUFFER, 0);
}

void IDirect3DSurface_Mac::MakeDepthStencil() {
    m_frameSerial = m_device->m_frameSerial;
    m_device->m_renderTargetChanged = true;
}

void IDirect3DSurface_Mac::FinishDepthStencil() {
    m_frameSerial = m_device->m_frameSerial;
    m_device->PLXBindFBO();
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, 0);
    // The stencil attachment is emptied only if this surface could have filled it, by packed
    // storage or by a buffer of its own.
    if (m_packedDepthStencil || m_stencilRenderbuffer)
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_STENCIL_ATTACHMENT, GL_RENDERBUFFER, 0);
}
