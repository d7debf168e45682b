/*
 * Drives a scene through one frame, either whole in Render or spread over calls of RenderStage.
 * The work is cut into steps for RunFrameSteps, which stops once a step has ended the frame, so
 * that no later step touches a scene that may be gone. Scene management fills the buckets, the
 * static geometry is drawn from them, and the sorted buckets, emitters and screen effects follow.
 * FinishFrame closes a frame that ran to its end, AbandonFrame one that was broken off.
 */
#include "engine/scene/Scene.h"

#include "engine/FrameGlobals.h"
#include "engine/animation/WindManager.h"
#include "engine/backend/D3DRender.h"
#include "engine/backend/RenderSystem.h"
#include "engine/particles/PartEmitter.h"
#include "engine/scene/CZypRoom.h"
#include "engine/scene/FrameWatch.h"
#include "engine/scene/LightManager.h"
#include "engine/scene/SceneManager.h"
#include "engine/shading/PixelEffects.h"
#include "engine/shading/VertexPrograms.h"
#include "engine/textures/CZypTexture.h"

namespace {

// The argument of RunSceneManagement.
constexpr int StaticHalf = 0, DynamicHalf = 1;

// Emitters start as if they had run for ten seconds.
constexpr int WarmUpSteps = 100;
constexpr float WarmUpStepSeconds = 0.1f;

// The unused scene parameter makes the function fit FrameStep, as with the two cache switches
// below.
void MakeTexturesCurrent(Scene&) {
    ZypTextureMakeCurrent();
}

void ProgramCacheOn(Scene&) {
    VertexProgram::EnableCache(true);
}

void ProgramCacheOff(Scene&) {
    VertexProgram::EnableCache(false);
}

void DrawShadows(Scene& scene) {
    if (enableshadows)
        scene.RenderShadows();
}

// The single pass lies between the cloths and the transparent bucket, so transparent elements
// blend over the water.
void DrawOnePassOcean(Scene& scene) {
    if (!use2passocean)
        scene.RenderOceanPlane();
}

// The first of the two passes is drawn in RenderPreAnimation, right after the static geometry.
void DrawSecondOceanPass(Scene& scene) {
    if (use2passocean)
        scene.RenderOceanPlane();
}

} // namespace

// False when a step has ended the frame early. The scene may be gone then.
bool Scene::RunFrameSteps(std::initializer_list<FrameStep> steps) {
    // The watch must exist before the first step, because afterwards the scene itself may no
    // longer be there to ask.
    const FrameWatch frame(this);
    for (const FrameStep step : steps) {
        step(*this);
        if (!frame.GoesOn())
            return false;
    }
    return true;
}

void Scene::Render() {
    const CurrentSceneScope scope(this);
    // A depth bias left by earlier drawing would shift the depth of everything in this frame.
    if (IDirect3DDevice9* device = RenderSystem::Device())
        device->SetRenderState(D3DRS_DEPTHBIAS, 0);
    // The counter is zero until SetupFrameCounters first raises it, so this runs ahead of the
    // first frame only.
    if (m_nFrameCounter == 0)
        RunOneTimeInitializations();

    // Unlike in the staged path, both halves of scene management run before the static geometry is
    // drawn.
    RunFrameSteps({
        MakeTexturesCurrent,
        [](Scene& scene) { scene.SetupFrameCounters(); },
        [](Scene& scene) { scene.SetupRenderInvariants(); },
        [](Scene& scene) { scene.RunSceneManagement(StaticHalf); },
        [](Scene& scene) { scene.RunSceneManagement(DynamicHalf); },
        [](Scene& scene) { scene.RenderPreAnimation(); },
        [](Scene& scene) { scene.RenderPostAnimation(); },
        [](Scene& scene) { scene.FinishFrame(); },
    });
}

void Scene::RenderStage(int stage) {
    const CurrentSceneScope scope(this);
    // Of the stages only RenderStage_Counters raises the counter. It has to be part of each staged
    // frame, or the initializations would run again with every stage.
    if (m_nFrameCounter == 0)
        RunOneTimeInitializations();

    switch (stage) {
    case RenderStage_Counters:
        SetupFrameCounters();
        break;
    case RenderStage_Static:
        RunFrameSteps({
            MakeTexturesCurrent,
            [](Scene& scene) { scene.SetupRenderInvariants(); },
            [](Scene& scene) { scene.RunSceneManagement(StaticHalf); },
            [](Scene& scene) { scene.RenderPreAnimation(); },
        });
        break;
    // This stage sets no invariants itself. It relies on those that RenderStage_Static left in
    // place, and FinishFrame takes them down.
    case RenderStage_Dynamic:
        RunFrameSteps({
            MakeTexturesCurrent,
            [](Scene& scene) { scene.RunSceneManagement(DynamicHalf); },
            [](Scene& scene) { scene.RenderPostAnimation(); },
            [](Scene& scene) { scene.FinishFrame(); },
        });
        break;
    }
}

void Scene::FinishMultistageRender(int stage) {
    // Earlier stages must leave the frame open for the next one. After the last, anything still
    // open belongs to a frame that was broken off.
    if (stage == RenderStage_Dynamic)
        AbandonFrame();
}

void Scene::FinishFrame() {
    UnSetupRenderInvariants();
    // A frame that breaks off never gets here, so the flag stays as AnimateCameras cleared it.
    m_bRendered = true;
}

// Emptying the buckets also ends the pass from which a callback has given the frame up.
void Scene::AbandonFrame() {
    if (!m_bInvariantsSet)
        return;
    ClearBuckets();
    // The frame may have ended between ProgramCacheOn and ProgramCacheOff, for instance while
    // cloths were drawn, and the cache would then stay on.
    VertexProgram::EnableCache(false);
    UnSetupRenderInvariants();
}

void Scene::RunOneTimeInitializations() {
    UpdateEmitters();
}

void Scene::UpdateEmitters() {
    List<PartEmitter*> emitters;
    m_pSceneManager->GetAllEmitters(emitters);

    // A particle can be an object with emitters of its own, which die with it.
    const std::vector<SafePointer<PartEmitter>> watched(emitters.begin(), emitters.end());
    // The pointer is tested before each step, not just once per emitter, because a step can
    // destroy the emitter it runs on or a later one.
    for (const SafePointer<PartEmitter>& emitter : watched)
        for (int step = 0; emitter && step < WarmUpSteps; ++step)
            emitter->AnimateParticles(WarmUpStepSeconds);
}

void Scene::SetupFrameCounters() {
    ++m_nFrameCounter;
    m_nLastRenderPath = 0;
    m_nLastVertexProgramKind = 0;
    // Wind follows the environment speed and not that of the objects: 0.02 seconds at speed 0.5
    // move it by 0.01.
    m_pWindManager->updateTimer(DeltaT * m_fEnvironmentSpeed);
    UpdateOceanTime();
    // Requests for distortion count for one frame. DoFinalScreenEffects reads the flag at the end.
    g_bNeedDistortion = false;
}

void Scene::RunSceneManagement(int dynamic) {
    if (dynamic) {
        m_pSceneManager->SetupLocalDynamicParts(CurrentCamera->m_viewVolume);
        return;
    }
    // The rooms must be chosen before their parts can be culled, and the lights come last because
    // they are read from a bucket that the culling fills. Textures are made current again since
    // the first step may load rooms. The result can be ignored: the RunFrameSteps that called this
    // has a watch of its own.
    RunFrameSteps({
        [](Scene& scene) { scene.m_pSceneManager->SetupLocalNodes(scene.m_pCurrentRoom); },
        MakeTexturesCurrent,
        [](Scene& scene) { scene.m_pSceneManager->SetupLocalStaticParts(CurrentCamera->m_viewVolume); },
        [](Scene& scene) {
            scene.m_pLightManager->SetSceneLocalLights(g_lightbucket);
            scene.m_pLightManager->UpdateOncePerSceneLights(scene.m_vFocus, CurrentCamera->m_fFarClip,
                                                            DeltaT);
        },
    });
}

void Scene::RenderPreAnimation() {
    VertexProgram::EnableCache(true);
    RenderStaticGeometry();
    if (use2passocean) {
        // Without depth writes the water surface does not hide objects below it that are drawn
        // later.
        Dx9State::SetRenderState(D3DRS_ZWRITEENABLE, FALSE);
        RenderOceanPlane();
        Dx9State::SetRenderState(D3DRS_ZWRITEENABLE, TRUE);
    }
    VertexProgram::EnableCache(false);
}

void Scene::RenderPostAnimation() {
    // Each draw is a step of its own, because any of them may end the frame. The shadows fall
    // between the shadowed bucket and all others, so the later buckets are drawn over them. Opaque
    // elements precede transparent ones, which need the finished background to blend with.
    RunFrameSteps({
        ProgramCacheOn,
        [](Scene& scene) { scene.DoPreRendering(scene.m_visibility.data()); },
        [](Scene& scene) { scene.DrawSortedBucket(Bucket_Shadowed); },
        ProgramCacheOff,

        DrawShadows,

        ProgramCacheOn,
        [](Scene& scene) { scene.DrawSortedBucket(Bucket_Selectors); },
        [](Scene& scene) { scene.DrawSortedBucket(Bucket_Opaque); },
        [](Scene& scene) { scene.DoClothBucket(); },
        DrawOnePassOcean,
        [](Scene& scene) { scene.DrawSortedBucket(Bucket_Transparent); },
        ProgramCacheOff,

        [](Scene& scene) { scene.DoEmittersAndDepthOfField(); },

        ProgramCacheOn,
        [](Scene& scene) { scene.DrawSortedBucket(Bucket_Late); },
        ProgramCacheOff,
        DrawSecondOceanPass,

        [](Scene& scene) { scene.RenderMotionBlur(); },
        [](Scene& scene) { scene.DoFinalScreenEffects(); },
    });
}

void Scene::DoEmittersAndDepthOfField() {
    D3DRender::SetFilmNoiseTexture(m_pFilmNoiseTexture);
    D3DRender::SetShockDistortionTexture(m_pDistortionTexture);
    D3DRender::SetAccumulationMaskTexture(m_pAccumulationMaskTexture);

    // The matching end is in DoFinalScreenEffects, so the late bucket, the second ocean pass and
    // the motion blur are all drawn in between.
    D3DRender::BeginFrameBufferModifications();
    DoEmitterBucket();
    // Depth of field comes after the emitters, which it therefore covers, and before Bucket_Late,
    // which it leaves sharp.
    D3DRender::FrameBufferModifications(ScreenEffect::DepthOfField);
    // What is drawn late lies in the fog too, which the effects have switched off.
    D3DRender::Enable(Zyphra::EnableFog, m_fog.on != 0);
}

void Scene::DoFinalScreenEffects() {
    DoDistortionBuckets();
    D3DRender::FrameBufferModifications(ScreenEffect::SpeedBlur | ScreenEffect::Bloom);

    D3DRender::Disable(Zyphra::EnableFog);
    // The flares follow the speed blur and bloom, so these do not smear them, but precede the
    // effects below, which act on them too.
    RenderLensFlares();

    unsigned effects = ScreenEffect::Flash | ScreenEffect::Saturation | ScreenEffect::Noise;
    if (m_renderOptions.GetBrightenEnabled())
        effects |= ScreenEffect::Overbrighten;
    // The flag is read only after the distortion buckets are done, and cleared in the same step.
    if (std::exchange(g_bNeedDistortion, false))
        effects |= ScreenEffect::Distortion;
    D3DRender::FrameBufferModifications(effects);
    D3DRender::EndFrameBufferModifications();
}
