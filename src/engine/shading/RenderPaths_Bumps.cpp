// The render paths with a bump map. They draw what the bumps reflect, and then lay the surface over it.

#include "direct3d/d3dx9.h"
#include "engine/scene/Camera.h"
#include "engine/scene/LightManager.h"
#include "engine/shading/MeshPass.h"
#include "engine/shading/RenderPaths.h"

#include <bit>

namespace {

// A mesh with less alpha than this blends with the frame, so it can't have an opaque reflection below it.
constexpr float LeastReflectingAlpha = 0.7f;

class ScopedNoRimLighting {
public:
    ScopedNoRimLighting()
        : m_before(std::exchange(enablerimlighting, 0)) {}
    ~ScopedNoRimLighting() { enablerimlighting = m_before; }

private:
    int m_before;
};

// The second pass must win the depth test against the first.
class ScopedDepthBias {
public:
    ScopedDepthBias() { Set(1, -1); }
    ~ScopedDepthBias() { Set(0, 0); }

private:
    static void Set(float bias, float slope) {
        Dx9State::SetRenderState(D3DRS_DEPTHBIAS, std::bit_cast<DWORD>(bias));
        Dx9State::SetRenderState(D3DRS_SLOPESCALEDEPTHBIAS, std::bit_cast<DWORD>(slope));
    }
};

// Programs without lights don't load this themselves, and the shadow pass leaves another value there.
void SetLightScale() {
    SetVertexConstant(VertexRegister::LightScale, 0, 0, 0,
                      CurrentLights() ? CurrentLights()->m_lightScale : 1);
}

void RestoreRimLight(const MeshPass& pass) {
    if (const Gob* object = pass.part->m_object)
        SetRimConstants(object->m_rimColor, object->m_rimLightPosition, 1);
}

void SetBumpConstants(const MeshPass& pass) {
    SetVertexConstant(VertexRegister::MeshParameters, pass.material.BumpCoordMultiplier, 1, 1,
                      pass.material.Falloff);
    if (!pass.skinned)
        SetNumbersConstant();
}

void DrawReflection(const MeshPass& pass, PixelEffect effect) {
    D3DRender::EnablePixelShaders(PixelEffect::BumpAndEnvironment, true, pass.material.m_bumpMap, nullptr,
                                  nullptr, pass.material.m_environmentMap);
    SetPixelConstant(0, 1, 1, 1, pass.alpha);
    pass.Draw(effect);
    D3DRender::EnablePixelShaders(PixelEffect::BumpAndEnvironment, false);
}

using GlazePass = void(PartTriMesh*, bool);

void DrawGlazePasses(PartTriMesh* part, GlazePass& reflection, GlazePass& surface) {
    constexpr DWORD allStencilBits = 255;
    const ScopedVertexPrograms programs;
    Dx9State::SetRenderState(D3DRS_ALPHATESTENABLE, FALSE);
    reflection(part, false);
    Dx9State::SetRenderState(D3DRS_ZWRITEENABLE, FALSE);
    Dx9State::SetRenderState(D3DRS_STENCILWRITEMASK, 0);
    {
        const ScopedDepthBias bias;
        surface(part, false);
    }
    Dx9State::SetRenderState(D3DRS_ZWRITEENABLE, TRUE);
    Dx9State::SetRenderState(D3DRS_STENCILWRITEMASK, allStencilBits);
    Dx9State::SetRenderState(D3DRS_ALPHATESTENABLE, TRUE);
}

void BeginBumpedPass(const MeshPass& pass, VertexProgram* program) {
    pass.Begin(RenderPath::BumpedIrradiance, program);
    SetBumpConstants(pass);
    SetVertexConstant(VertexRegister::PathParameters, 0.5f, 0.5f, 0.5f, 0.5f);
    SetLightScale();
    pass.ClearRimWithoutObject();
}

// For light that is computed pixel by pixel, the vertex program gets the lights' places in eye space and the
// pixel shader their colours.
void SetBumpLights(const MeshPass& pass, const LightManager& lights) {
    lights.SetupVertexProgramLightShaderConstants(MaxLightsPerObject, false, true);
    Vector colors[MaxLightsPerObject];
    lights.GetDiffuseLightColors(MaxLightsPerObject, colors);
    unsigned reg = 0;
    for (const Vector& color : colors)
        SetPixelConstant(reg++, color, 1);

    const auto& translation = D3DRender::CurrentMatrixStack()->GetTop()->m[3];
    const Vector position{translation[0], translation[1], translation[2]};
    const Vector ambient =
        lights.GetAmbientLightAtPosition(position, MaxLightsPerObject) + currentscene->m_vAmbientColor;
    SetPixelConstant(reg++, cmul(ambient, pass.material.Ambient) + pass.part->m_selfIllumColor, 1);

    const Gob* object = pass.part->m_object;
    const bool hasRim = object && enablerimlighting && CurrentCamera;
    SetPixelConstant(reg, hasRim ? object->m_rimColor : Vector{}, 1);
    if (hasRim)
        SetVertexConstant(VertexRegister::RimPosition, CurrentCamera->ToEyeSpace(object->m_rimLightPosition),
                          1);
}

void DrawLitBumps(const MeshPass& pass, PixelEffect effect) {
    BeginBumpedPass(pass, pass.skinned ? Programs.SkinBumpedDecalVP : Programs.BumpedDecalVP);
    SetBumpLights(pass, *CurrentLights());
    pass.Draw(effect, pass.Texture(0), pass.material.m_bumpMap, nullptr, RimLightMap());
    RestoreRimLight(pass);
}

} // namespace

void RenderGlazeEnv(PartTriMesh* part, bool) {
    const MeshPass pass(part);
    {
        const ScopedNoRimLighting noRim;
        pass.Begin(RenderPath::Glaze, pass.skinned ? Programs.SkinGlazeEnvVP : Programs.GlazeEnvVP);
        SetBumpConstants(pass);
    }
    D3DRender::SetMipMapLODBias(0, 0);
    DrawReflection(pass, PixelEffect::BumpyShiny);
    ClearTextureStages();
    if (currentscene)
        D3DRender::SetMipMapLODBias(0, currentscene->m_fMipMapLODBias);
}

void RenderGlaze(PartTriMesh* part, bool) {
    const MeshPass pass(part);
    (pass.skinned ? Programs.SkinGlazeVP : Programs.GlazeVP_TOVAN)->Enable();
    pass.ClearRimWithoutObject();
    D3DRender::SetBlendMode(Zyphra::BlendSrcAlpha, Zyphra::BlendInvSrcAlpha);
    SetPixelConstant(0, 1, 1, 1, pass.alpha);
    SetPixelConstant(1, pass.TintOffset(), 1 - pass.material.CubeMultiplier);
    SaveTexturesWhileLogging({pass.Texture(0), RimLightMap()});
    pass.Draw(PixelEffect::GlazeRimLight, pass.Texture(0), nullptr, nullptr, RimLightMap());
}

void RenderGlazeLightMappedEnvPass(PartTriMesh* part, bool) {
    const MeshPass pass(part);
    if (!pass.skinned) {
        SetFogConstant();
        if (!currentscene || currentscene->m_nLastRenderPath != RenderPath::GlazeLightMapped)
            SetNumbersConstant();
    }
    pass.Begin(RenderPath::GlazeLightMapped,
               pass.Choose(Programs.SkinLightMapGlazeEnvVP, Programs.LightMapGlazeEnvVP_TOVAN,
                           Programs.VertexColorGlazeEnvVP_TOVAN));
    SetLightScale();
    SetVertexConstant(VertexRegister::MeshParameters, pass.material.BumpCoordMultiplier, 0, 0, 0);
    D3DRender::SetBlendMode(Zyphra::BlendOne, Zyphra::BlendZero);
    DrawReflection(pass, PixelEffect::BumpyShinyUnlit);
}

void RenderGlazeLightMapped(PartTriMesh* part, bool) {
    const MeshPass pass(part);
    pass.Choose(Programs.SkinLightMapGlazeVP, Programs.LightMapGlazeVP, Programs.VertexColorGlazeVP)
        ->Enable();
    SetNumbersConstant();
    SetLightScale();
    SetVertexConstant(VertexRegister::MeshParameters, 0, 0, part->m_fTextureWCoord,
                      pass.material.BumpCoordMultiplier);
    D3DRender::SetInverseModelviewMatrix(VertexRegister::InverseModelView);
    D3DRender::SetBlendMode(Zyphra::BlendSrcAlpha, Zyphra::BlendInvSrcAlpha);
    SetPixelConstant(0, pass.TintOffset(), pass.alpha);
    pass.SetFalloffConstant(1);
    pass.Draw(pass.vertexColors ? PixelEffect::GlazeColor : PixelEffect::GlazeLight, pass.Texture(0),
              pass.Lightmap(), pass.material.m_bumpMap,
              currentscene ? currentscene->m_pNormalizationCubeMap : nullptr);
    ClearTextureStages();

    // The inverse matrix has overwritten the rim light, which the object's other meshes still need.
    RestoreRimLight(pass);
}

void RenderGlazeSequence(PartTriMesh* part) {
    DrawGlazePasses(part, RenderGlazeEnv, RenderGlaze);
}

void RenderGlazeLightMappedSequence(PartTriMesh* part) {
    const ScopedNoRimLighting noRim;
    DrawGlazePasses(part, RenderGlazeLightMappedEnvPass, RenderGlazeLightMapped);
}

void RenderBumpedIrradiance(PartTriMesh* part) {
    LogRenderPath("RenderBumpedIrradiance");
    const MeshPass pass(part);
    if (pass.alpha < LeastReflectingAlpha)
        return RenderBumpedDecal(part);
    if (!CurrentLights())
        return;

    const ScopedVertexPrograms programs;
    BeginBumpedPass(pass, pass.skinned ? Programs.SkinBumpedIrradianceVP : Programs.BumpedIrradianceVP);
    D3DRender::SetBlendMode(Zyphra::BlendOne, Zyphra::BlendZero);
    SetPixelConstant(0, 0, 0, 1, pass.material.CubeMultiplier);
    // The second pass adds to this one and brings the whole colour of the fog, so here the fog only darkens.
    D3DRender::SetFogModev(Zyphra::FogColor, {});
    pass.Draw(PixelEffect::BumpedIrradiance, pass.material.m_bumpMap, nullptr, nullptr,
              pass.material.m_environmentMap);
    D3DRender::SetFogModev(Zyphra::FogColor, currentscene->m_fog.color);

    const ScopedDepthBias bias;
    D3DRender::SetBlendMode(Zyphra::BlendOne, Zyphra::BlendInvSrcAlpha);
    Dx9State::SetRenderState(D3DRS_ALPHATESTENABLE, FALSE);
    DrawLitBumps(pass, PixelEffect::BumpedDecal);
    Dx9State::SetRenderState(D3DRS_ALPHATESTENABLE, TRUE);
    D3DRender::SetBlendMode(Zyphra::BlendSrcAlpha, Zyphra::BlendInvSrcAlpha);
}

void RenderBumpedDecal(PartTriMesh* part) {
    LogRenderPath("RenderBumpedDecal");
    if (!CurrentLights())
        return;
    const ScopedVertexPrograms programs;
    D3DRender::SetBlendMode(Zyphra::BlendSrcAlpha, Zyphra::BlendInvSrcAlpha);
    DrawLitBumps(MeshPass(part), PixelEffect::BumpedDecalOnly);
}
