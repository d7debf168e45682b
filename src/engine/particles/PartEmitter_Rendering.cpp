// The states under which an emitter draws, and the order of its passes. PartEmitter_Quads.cpp makes the
// vertices.

#include "engine/particles/PartEmitter.h"

#include "engine/FrameGlobals.h"
#include "engine/models/Model.h"
#include "engine/particles/LightningEmitter.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Scene.h"
#include "engine/shading/PixelEffects.h"
#include "engine/shading/VertexPrograms.h"

namespace {

// Puts an emitter's particles on the screen, or keeps their quads for sorting. ISRRender sets the
// states of the layer around RenderFunc, which picks a way to draw by chunk name and render type.
// Quads go through RenderQuads, which makes room in the shared buffer and wraps the passes in the
// emitter's own states. A pass writes its vertices and then submits them, at once or into
// m_lstRenderParticles. Start and stop, setup and restore are pairs, and a state added to one side
// needs its counterpart on the other.
constexpr int MostDrawnParticles = 2000;
constexpr int CornersOfQuad = 4;

constexpr std::pair<std::string_view, EmitterRender> RenderNames[] = {
    {"Normal", EmitterRender::Normal},
    {"Billboard_to_Local_Z", EmitterRender::BillboardToLocalZ},
    {"Billboard_to_World_Z", EmitterRender::BillboardToWorldZ},
    {"Linked", EmitterRender::Linked},
    {"Aligned_to_World_Z", EmitterRender::AlignedToWorldZ},
    {"Aligned_to_Particle_Dir", EmitterRender::AlignedToParticleDir},
    {"Motion_Blur", EmitterRender::MotionBlur},
};

bool IsOneSided(EmitterRender type) {
    return type == EmitterRender::BillboardToLocalZ || type == EmitterRender::BillboardToWorldZ ||
           type == EmitterRender::Unknown;
}

// PunchThrough switches two states that the other types leave alone, so RestoreRenderProperties
// has to switch them back.
void SetBlendType(EmitterBlend type) {
    if (type == EmitterBlend::PunchThrough) {
        Dx9State::SetRenderState(D3DRS_ALPHABLENDENABLE, FALSE);
        Dx9State::SetRenderState(D3DRS_ALPHATESTENABLE, TRUE);
    } else {
        D3DRender::SetBlendMode(Zyphra::BlendSrcAlpha,
                                type == EmitterBlend::Additive ? Zyphra::BlendOne : Zyphra::BlendInvSrcAlpha);
    }
}

// The quads leave no colour. They mark their pixels for the distortion at the end of the frame.
void DrawToStencilOnly() {
    Dx9State::SetRenderState(D3DRS_COLORWRITEENABLE, 0);
    Dx9State::SetRenderState(D3DRS_STENCILENABLE, TRUE);
    // The reference of 1 is greater than a stored 0 but not than a stored 1, so a pixel is marked
    // once however many quads cover it. The masks confine this to the lowest bit.
    Dx9State::SetRenderState(D3DRS_STENCILFUNC, D3DCMP_GREATER);
    for (const D3DRENDERSTATETYPE state : {D3DRS_STENCILREF, D3DRS_STENCILMASK, D3DRS_STENCILWRITEMASK})
        Dx9State::SetRenderState(state, 1);
    D3DRender::SetStencilOperations(D3DSTENCILOP_KEEP, D3DSTENCILOP_KEEP, D3DSTENCILOP_REPLACE);
    g_bNeedDistortion = true;
}

void DrawColorsAgain() {
    Dx9State::SetRenderState(D3DRS_COLORWRITEENABLE, D3DCOLORWRITEENABLE_RED | D3DCOLORWRITEENABLE_GREEN |
                                                         D3DCOLORWRITEENABLE_BLUE |
                                                         D3DCOLORWRITEENABLE_ALPHA);
    Dx9State::SetRenderState(D3DRS_STENCILWRITEMASK, 0);
    Dx9State::SetRenderState(D3DRS_STENCILENABLE, FALSE);
}

} // namespace

EmitterRender PartEmitter::GetRenderType(const char* name) {
    for (const auto& [text, type] : RenderNames) {
        // Compares the text itself, capitals included. A name that is not in the table gives
        // Unknown, which is culled like the billboards and drawn by RenderStandard.
        if (text == name)
            return type;
    }
    return EmitterRender::Unknown;
}

void PartEmitter::StartEmitterLayer() {
    Dx9State::SetRenderState(D3DRS_LIGHTING, FALSE);
    Dx9State::SetRenderState(D3DRS_ALPHATESTENABLE, FALSE);
    D3DRender::EnableClientState(Zyphra::ClientColors);
    D3DRender::DisableClientState(Zyphra::ClientNormals);
    EnableDecalShader();
}

void PartEmitter::StopEmitterLayer() {
    Dx9State::SetRenderState(D3DRS_ZWRITEENABLE, TRUE);
    // Additive emitters and the passes of frame blending leave another blend mode behind.
    SetBlendType(EmitterBlend::Normal);
    D3DRender::EnablePixelShaders(PixelEffect::Decal, false);
    D3DRender::EnableClientState(Zyphra::ClientNormals);
    D3DRender::DisableClientState(Zyphra::ClientColors);
    Dx9State::SetRenderState(D3DRS_ALPHATESTENABLE, TRUE);
    Dx9State::SetRenderState(D3DRS_LIGHTING, TRUE);
}

void PartEmitter::SetupRenderProperties(bool* fogWasOn) {
    const MdlNodeEmitter& node = EmitterNode();
    if (g_LogRenderPaths && m_Material.m_textures[0])
        D3DRender::SaveTextureToFile(m_Material.m_textures[0]);
    m_Material.BindTexture0();
    m_Material.SetBlendingMode();

    // Blended quads that wrote their depth would hide whatever is drawn after them further back.
    Dx9State::SetRenderState(D3DRS_ZWRITEENABLE, FALSE);
    if (!IsOneSided(m_nRenderType) || node.twosidedtex) {
        Dx9State::SetRenderState(D3DRS_FILLMODE, D3DFILL_SOLID);
        Dx9State::SetRenderState(D3DRS_CULLMODE, D3DCULL_NONE);
    }
    SetBlendType(m_nBlendType);
    D3DRender::PushCurrentMatrix();
    // Filtering at the border of the texture would otherwise mix in the opposite edge.
    D3DRender::SetTextureParameteri(Zyphra::TexAddressU, Zyphra::TexClampToEdge);
    D3DRender::SetTextureParameteri(Zyphra::TexAddressV, Zyphra::TexClampToEdge);
    if (node.HasFlag(EmitterFlag::Distortion))
        DrawToStencilOnly();

    // Fog would add its colour to the whole of an additive quad.
    const Model* model = node.GetModel();
    // fogWasOn reports only fog that is switched off here, so RestoreRenderProperties does not
    // turn on fog that was off before.
    const bool withoutFog = m_nBlendType == EmitterBlend::Additive || (model && !model->m_fog);
    *fogWasOn = withoutFog && Dx9State::GetRenderState(D3DRS_FOGENABLE);
    if (withoutFog)
        Dx9State::SetRenderState(D3DRS_FOGENABLE, FALSE);
}

void PartEmitter::RestoreRenderProperties(bool fogWasOn) {
    D3DRender::PopCurrentMatrix();
    m_Material.UnSetBlendingMode();
    Dx9State::SetRenderState(D3DRS_FILLMODE, D3DFILL_SOLID);
    Dx9State::SetRenderState(D3DRS_CULLMODE, D3DCULL_CW);
    if (m_nBlendType == EmitterBlend::PunchThrough) {
        Dx9State::SetRenderState(D3DRS_ALPHABLENDENABLE, TRUE);
        Dx9State::SetRenderState(D3DRS_ALPHATESTENABLE, FALSE);
    }
    if (fogWasOn)
        Dx9State::SetRenderState(D3DRS_FOGENABLE, TRUE);
    if (EmitterNode().HasFlag(EmitterFlag::Distortion))
        DrawColorsAgain();
}

void PartEmitter::RenderFunc() {
    // Emptied before the early return, so no quads of an earlier call remain when the target is
    // gone.
    m_lstRenderParticles.count = 0;
    if (EmitterNode().HasFlag(EmitterFlag::PointToPoint) && !m_pTarget)
        return;

    if (!EmitterNode().chunkName.empty()) {
        PlaceChunks();
    } else if (m_nRenderType == EmitterRender::MotionBlur) {
        RenderMotionBlurred();
    } else if (m_nRenderType != EmitterRender::Linked) {
        RenderStandard();
    } else if (const LightningEmitter* bolt = AsLightningEmitter(); !bolt) {
        RenderLinked();
    } else if (m_pTarget) {
        // Each branch writes and submits its ribbon before the next one begins, because they all
        // use the same vertex buffer.
        for (const auto& branch : bolt->ActiveBranches())
            branch->RenderLinked();
        RenderLinked();
    }
}

void PartEmitter::PlaceChunks() {
    for (Particle* particle : m_lstParticles) {
        ChunkyParticle* chunky = particle->AsChunkyParticle();
        if (!chunky || !chunky->m_pChunk)
            continue;
        chunky->m_pChunk->SetPosition(chunky->m_vPosition);
        if (m_Values.particleRot != 0 && !chunky->m_bLanded)
            chunky->TurnChunk();
    }
}

template <class DrawPasses>
void PartEmitter::RenderQuads(int leastParticles, DrawPasses drawPasses) {
    const int count = m_lstParticles.count;
    // An emitter with more than the limit draws nothing at all, rather than its first 2000
    // particles.
    if (count < leastParticles || count > MostDrawnParticles || !CurrentCamera)
        return;
    // Takes twice the need, so that a growing emitter does not resize each time: 300 particles
    // need 1200 vertices and get 2400. The writers ask for the buffer's address after this, since
    // resizing may move it.
    if (CornersOfQuad * count > cm_nPoolSize) {
        cm_nPoolSize = 2 * CornersOfQuad * count;
        cm_pvParticlePoolBuffer.resize(cm_nPoolSize);
    }

    // Quads kept for sorting are not drawn here, so the states are neither set nor put back for
    // them.
    const bool drawsNow = !EmitterNode().IsSortedAsParticle();
    bool fogWasOn = false;
    if (drawsNow)
        SetupRenderProperties(&fogWasOn);
    // Done once before the passes, so that all passes of frame blending start from the same frame.
    updateParticleFrame(FrameTime());
    drawPasses();
    if (drawsNow)
        RestoreRenderProperties(fogWasOn);
    (drawsNow ? totalrenderedparticles : totaldeferedparticles) += count;
}

void PartEmitter::SubmitQuads() {
    const RenderVertexVTC* vertices = cm_pvParticlePoolBuffer.data();
    if (!EmitterNode().IsSortedAsParticle()) {
        D3DRender::RenderObjectsVTCQuadUP(vertices, CornersOfQuad * m_lstParticles.count);
        return;
    }

    // The quads are copied, because the next emitter to draw overwrites the shared buffer.
    m_lstRenderParticles.EnsureCapacity(m_lstParticles.count);
    m_lstRenderParticles.count = m_lstParticles.count;
    for (RenderParticle& quad : m_lstRenderParticles) {
        quad.m_pEmitter = this;
        std::copy_n(vertices, CornersOfQuad, quad.m_aVertices.begin());
        vertices += CornersOfQuad;
    }
}

void PartEmitter::RenderStandard() {
    RenderQuads(1, [this] {
        WriteStandardQuads(0);
        SubmitQuads();
        if (!EmitterNode().m_bFrameBlending)
            return;

        // The neighbouring frames are added on top.
        const ScopedRenderState noFog(D3DRS_FOGENABLE, FALSE);
        if (!EmitterNode().IsSortedAsParticle())
            SetBlendType(EmitterBlend::Additive);
        // Starts at 1, since pass 0, the present frame, has been submitted above.
        for (int pass = 1; pass < FrameBlendingPasses; pass++) {
            WriteStandardQuads(pass);
            SubmitQuads();
        }
    });
}

void PartEmitter::RenderLinked() {
    // A ribbon needs a link between two particles, and WriteRibbon reads the one before the last.
    RenderQuads(2, [this] {
        WriteRibbon();
        SubmitQuads();
    });
}

void PartEmitter::RenderMotionBlurred() {
    RenderQuads(1, [this] {
        D3DRender::SetUpMatrixConstantsForShaders();
        WriteStreaks();
        SubmitQuads();
    });
}

void PartEmitter::ISRRender(Scene*) {
    // Comes before the test, so the cache is marked even when emitters are switched off.
    VertexProgram::SetCacheDirty();
    if (!enableemitters)
        return;
    StartEmitterLayer();
    RenderFunc();
    StopEmitterLayer();
}

void PartEmitter::ISRGetBoundingBox(Vector& min, Vector& max) {
    const Vector reach{m_fRadius, m_fRadius, m_fRadius};
    min = m_vWorldPosition - reach;
    max = m_vWorldPosition + reach;
}

bool PartEmitter::ISRIsEffect() {
    const Model* model = m_node->GetModel();
    return model && model->HasFlag(ModelFlag::Effect);
}

float PartEmitter::ISRGetDistance() {
    if (!CurrentCamera)
        return 0;
    // This is the depth along the line of sight and not the straight distance: a point 3 ahead and
    // 4 aside is at 3, not 5. Emitters behind the camera count like those in front.
    return std::abs(dot(m_vWorldPosition - CurrentCamera->GetPosition(), CurrentCamera->GetLookDir()));
}
