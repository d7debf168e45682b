/*
 * Puts the renderer into the state that the scene's passes start from, and takes it out again.
 * SetupRenderInvariants needs CurrentCamera to be set, and calls SetAlphaThreshold and DoFog for
 * their parts of the state. Passes such as the ocean and the triggers change some of these states
 * and put them back, so a new default here must be matched there.
 */
#include "engine/scene/Scene.h"

#include "engine/backend/D3DRender.h"
#include "engine/particles/PartEmitter.h"
#include "engine/scene/Camera.h"
#include "engine/shading/VertexPrograms.h"
#include "engine/textures/CZypTexture.h"
#include "engine/textures/controllers/TextureController.h"

using namespace Zyphra;

void Scene::SetupRenderInvariants() {
    m_bInvariantsSet = true;
    TextureController::externalspeed = m_fEnvironmentSpeed;
    m_focusObject.SetPosition(m_vFocus);
    ZypTextureForceControllerUpdate();
    D3DRender::SetMipMapLODBias(0, m_fMipMapLODBias);

    D3DRender::Enable(EnableDepthTest);
    Dx9State::SetRenderState(D3DRS_ZFUNC, D3DCMP_LESSEQUAL);

    for (const ZyphraClientStates kind : {ClientNormals, ClientTexCoords, ClientPositions})
        D3DRender::EnableClientState(kind);
    // Passes that have vertex colours, such as RenderMotionBlur, turn them on for themselves.
    D3DRender::DisableClientState(ClientColors);

    D3DRender::Enable(EnableAlphaTest);
    SetAlphaThreshold(alphatest);
    D3DRender::Enable(EnableLighting);
    Dx9State::SetRenderState(D3DRS_CULLMODE, D3DCULL_CW);

    CurrentCamera->SetCameraToWorldConstants();
    VertexProgram::EnableCache(true);
    VertexProgram::EnableNullShader();
    DoFog();

    D3DRender::Enable(EnableBlend);
    D3DRender::SetBlendMode(BlendSrcAlpha, BlendInvSrcAlpha);
    D3DRender::Disable(EnableStencilTest);
    Dx9State::SetRenderState(D3DRS_ZWRITEENABLE, TRUE);
}

void Scene::UnSetupRenderInvariants() {
    m_bInvariantsSet = false;
    TextureController::externalspeed = 1;
    D3DRender::Disable(EnableStencilTest);
    D3DRender::Disable(EnableLighting);
    D3DRender::Enable(EnableDepthTest);
    D3DRender::Disable(EnableFog);

    for (const ZyphraClientStates kind : {ClientNormals, ClientTexCoords, ClientPositions, ClientColors})
        D3DRender::DisableClientState(kind);
    for (uint32_t stage = 0; stage < D3DRender::TextureStageCount; ++stage)
        D3DRender::ClearStage(stage);
    // The stage is shared by later texture calls, so it is left at the first one.
    D3DRender::cm_uiCurrentStage = 0;
    D3DRender::SetMipMapLODBias(0, 0);

    g_emitterbucket.count = 0;
    PartEmitter::ClearDeadPool();
}

void Scene::SetAlphaThreshold(float threshold) {
    Dx9State::SetRenderState(D3DRS_ALPHAFUNC, D3DCMP_GREATER);
    // The reference is in steps of 1/255: a threshold of 0.2 gives 51, and a pixel with an alpha
    // of exactly 51 is still rejected.
    Dx9State::SetRenderState(D3DRS_ALPHAREF, FloatToInt(255 * threshold));
}

void Scene::DoFog() {
    D3DRender::Enable(EnableFog, m_fog.on != 0);
    if (!m_fog.on)
        return;
    // Any other type falls back to squared exponential fog, so the cast below only sees the two
    // types tested here.
    const bool isKnownType = m_fog.type == FogLinear || m_fog.type == FogExponential;
    D3DRender::SetFogMode(isKnownType ? static_cast<ZyphraFogModes>(m_fog.type) : FogExponentialSquared);
    D3DRender::SetFogModev(FogColor, m_fog.color);
    D3DRender::SetFogModef(FogStart, m_fog.start);
    D3DRender::SetFogModef(FogEnd, m_fog.end);
    D3DRender::SetFogModef(FogDensity, m_fog.density);
}
