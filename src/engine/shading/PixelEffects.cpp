/*
 * Turns a numbered effect into device state: EnablePixelShaders looks up the effect's row in a
 * constant table and either applies or undoes it. Applying sets the shader first, then textures,
 * then address modes, and last the few steps that a row cannot express. Undoing writes fixed
 * resting values, such as specular off and wrapped addresses, and does not bring back what was set
 * before. Much of the work goes through the shared D3DRender::cm_uiCurrentStage, so steps that
 * depend on the caller's current stage must run before the loops over stages, which leave stage 0
 * current.
 */
#include "engine/shading/PixelEffects.h"

#include "engine/backend/D3DRender.h"
#include "engine/scene/Scene.h"
#include "engine/textures/CZypTexture.h"
#include "direct3d/d3dx9.h"

namespace {

using R = D3DRender;
constexpr unsigned StageCount = D3DRender::TextureStageCount;
using Textures = std::array<CZypTexture*, StageCount>;

// Sets of stages.
enum Stages : unsigned { S0 = 1, S1 = 2, S2 = 4, S3 = 8, AllStages = S0 | S1 | S2 | S3 };

// What an effect does. Stage k gets the effect's texture k, and its address mode is set after that.
struct EffectRow {
    // Must equal the row's index in the table, since rows are found by index and not by search.
    PixelEffect effect;
    // The address of the shader's handle, so that the table can be constant while the handle is
    // read at each switch-on. Null leaves the bound shader alone, as BumpAndEnvironment does.
    IDirect3DPixelShader9** shader = nullptr;
    // A null texture for one of these stages clears it. Switching off clears them again, except
    // stage 0.
    unsigned bind = 0;
    // Cleared on switch-on whatever texture the caller passes: Environment ignores its first
    // argument this way.
    unsigned empty = 0;
    // Put back to wrapping when the effect ends.
    unsigned clamp = 0;
    unsigned wrap = 0;
    // Counts only for stages that are also in clamp or wrap, because only those are visited.
    unsigned cube = 0;        // The address mode of these stages holds for the third coordinate too.
    unsigned coordinates = 0; // Their vertex arrays are on during the effect.
    unsigned resetAfter = 0;  // Their texture transform and coordinate index are reset afterwards.
    // Ends as off, even if it was on before the effect.
    bool specular = false;
    bool onCurrentStage = false; // The first texture goes to the current stage instead of stage 0.
    bool staysOn = false;        // Switching the effect off does nothing.
};

using enum PixelEffect;
// Rows stand in the order of the enum's values. A new effect needs its row at the same position,
// and fields that a row leaves out keep the defaults above.
constexpr EffectRow Effects[] = {
    {.effect = Reset, .staysOn = true},
    {.effect = TintedDecal, .shader = &R::cm_hTintedDecalPixelShader, .onCurrentStage = true},
    {.effect = VertexColor, .shader = &R::cm_hPassv0PixelShader},
    {.effect = Fog, .shader = &R::cm_hFogPixelShader},
    {.effect = RimLightOnly, .shader = &R::cm_hRimLightOnlyPixelShader, .bind = S3, .clamp = S3, .specular = true},
    {.effect = Fabric, .shader = &R::cm_hFabricPixelShader, .bind = AllStages, .clamp = S3, .specular = true},
    {.effect = FabricLight, .shader = &R::cm_hFabricLightPixelShader, .bind = AllStages, .wrap = S3, .specular = true},
    {.effect = FabricColor, .shader = &R::cm_hFabricColorPixelShader, .bind = S0 | S1 | S2, .specular = true},
    {.effect = Environment, .shader = &R::cm_hEnvPixelShader, .bind = S1, .empty = S0, .coordinates = S1, .resetAfter = S1},
    {.effect = EnvironmentOnly, .shader = &R::cm_hEnvPixelShader, .bind = S1, .empty = S0, .coordinates = S1},
    {.effect = BumpyShiny, .shader = &R::cm_hBumpyShinyPixelShader},
    {.effect = BumpyShinyUnlit, .shader = &R::cm_hBumpyShinyUnlitPixelShader},
    {.effect = BumpyShinyOcean, .shader = &R::cm_hBumpyShinyOceanPixelShader},
    {.effect = LightMap, .shader = &R::cm_hLightMapPixelShader, .bind = S0 | S1},
    {.effect = LightMapShaderOnly, .shader = &R::cm_hLightMapPixelShader},
    {.effect = LightMapOnly, .shader = &R::cm_hLightMapOnlyPixelShader, .bind = S1, .empty = S0, .coordinates = S1},
    {.effect = ColorOnly, .shader = &R::cm_hColorOnlyPixelShader, .empty = S0, .specular = true},
    {.effect = DecalColor, .shader = &R::cm_hDecalColorPixelShader, .specular = true, .onCurrentStage = true},
    {.effect = DecalRimLight, .shader = &R::cm_hDecalRimLightPixelShader, .bind = S0 | S3, .coordinates = S3, .specular = true},
    {.effect = BumpAndEnvironment, .bind = S0 | S3, .clamp = S3, .cube = S3, .resetAfter = S3},
    {.effect = Blur, .shader = &R::cm_hBlurShader, .onCurrentStage = true},
    {.effect = OverlayLight, .shader = &R::cm_hOverlayLMPixelShader, .bind = AllStages},
    {.effect = OverlayColor, .shader = &R::cm_hOverlayColorPixelShader, .bind = S0 | S2 | S3, .specular = true},
    {.effect = Irradiance, .shader = &R::cm_hIrradianceSphereMapShader, .bind = AllStages, .specular = true},
    {.effect = IrradianceVertexAlpha, .shader = &R::cm_hIrradianceVertexAlphaShader, .bind = AllStages, .specular = true},
    {.effect = IrradianceLight, .shader = &R::cm_hIrradianceSphereMapLightShader, .bind = AllStages, .coordinates = S1, .specular = true},
    {.effect = IrradianceColor, .shader = &R::cm_hIrradianceSphereMapColorShader, .bind = S0 | S2 | S3, .specular = true},
    {.effect = GlazeRimLight, .shader = &R::cm_hGlazeDecalRimlightShader, .bind = S0 | S3, .clamp = S1, .coordinates = S1 | S3, .specular = true},
    {.effect = GlazePreparation},
    {.effect = GlazeLight, .shader = &R::cm_hGlazeLightmapDecalShader, .bind = AllStages, .clamp = S3, .cube = S3, .coordinates = S1 | S2, .specular = true},
    {.effect = GlazeColor, .shader = &R::cm_hGlazeColorDecalShader, .bind = S0 | S2 | S3, .clamp = S3, .cube = S3, .coordinates = S2, .specular = true},
    {.effect = FresnelLight, .shader = &R::cm_hFresnelLightPixelShader, .bind = AllStages, .resetAfter = S2, .specular = true},
    {.effect = FresnelColor, .shader = &R::cm_hFresnelColorPixelShader, .bind = S0 | S1 | S2, .resetAfter = S2, .specular = true},
    {.effect = Decal},
    {.effect = DecalRimLightTintMask, .shader = &R::cm_hDecalRimLightTintMaskPixelShader, .bind = S0 | S3, .coordinates = S3, .specular = true},
    {.effect = BumpedDecal, .shader = &R::cm_hBumpedDecalShader, .bind = S0 | S1 | S3, .specular = true},
    {.effect = BumpedIrradiance, .shader = &R::cm_hBumpedIrradianceShader, .bind = S0 | S3, .specular = true, .staysOn = true},
    {.effect = BumpedDecalOnly, .shader = &R::cm_hBumpedDecalOnlyShader, .bind = S0 | S1 | S3, .specular = true},
    {.effect = FullScreenShadow, .shader = &R::cm_hFullScreenShadowShader, .clamp = AllStages, .staysOn = true},
};
// Counts up from 0 along the table, so a missing, doubled or misplaced row stops the build: the
// row at index 5 has to be Fabric, which is 5. Rows missing at the very end pass this check, and
// the range check in EnablePixelShaders turns their effects away.
static_assert([] {
    int expected = 0;
    return std::ranges::all_of(Effects, [&](const EffectRow& row) { return static_cast<int>(row.effect) == expected++; });
}());

// From the last stage down, each as the current one. Stage 0 is current afterwards.
void ForEachStage(unsigned stages, const auto& visit) {
    // The test comes before the decrement, so the unsigned counter runs 3, 2, 1, 0 and stops. For
    // S0 | S3, which is 9, stage 3 is visited and then stage 0. An empty set visits nothing and
    // leaves the current stage as it was.
    for (unsigned stage = StageCount; stage-- > 0;) {
        if (stages & 1u << stage) {
            D3DRender::cm_uiCurrentStage = stage;
            visit(stage);
            D3DRender::cm_uiCurrentStage = 0;
        }
    }
}

// Clearing on null keeps the texture of an earlier draw from showing in this one.
void BindOnCurrentStage(CZypTexture* texture) {
    if (texture)
        texture->Bind();
    else
        D3DRender::ClearStage(D3DRender::cm_uiCurrentStage);
}

// The third coordinate is touched only for stages in both sets. With clamp and cube both S3,
// sampler 3 gets all three modes; with cube 0 it gets two.
void SetAddressMode(unsigned stages, unsigned cubes, D3DTEXTUREADDRESS mode) {
    ForEachStage(stages, [&](unsigned stage) {
        Dx9State::SetSamplerState(stage, D3DSAMP_ADDRESSU, mode);
        Dx9State::SetSamplerState(stage, D3DSAMP_ADDRESSV, mode);
        if (cubes & 1u << stage)
            Dx9State::SetSamplerState(stage, D3DSAMP_ADDRESSW, mode);
    });
}

// Makes the stage read its own coordinate set again, untransformed: stage 1 reads set 1.
void ResetCoordinates(unsigned stage) {
    Dx9State::SetTextureStageState(stage, D3DTSS_TEXTURETRANSFORMFLAGS, D3DTTFF_DISABLE);
    Dx9State::SetTextureStageState(stage, D3DTSS_TEXCOORDINDEX, stage);
}

// The argument only fits the signature that ForEachStage calls. The stage that counts is the
// current one, which ForEachStage has just set.
void CoordinatesOn(unsigned) {
    D3DRender::EnableClientState(Zyphra::ClientTexCoords);
}

void CoordinatesOff(unsigned) {
    D3DRender::DisableClientState(Zyphra::ClientTexCoords);
}

void ResetToPlainTexturing() {
    ResetCoordinates(1);
    SetAddressMode(AllStages, 0, D3DTADDRESS_WRAP);
    ClearTextureStages();
    // Only stage 0 keeps its coordinate array, as plain drawing uses a single texture.
    ForEachStage(S1 | S2 | S3, CoordinatesOff);
    ForEachStage(S0, CoordinatesOn);
    D3DRender::EnableClientState(Zyphra::ClientPositions);
    D3DRender::EnableClientState(Zyphra::ClientNormals);
    D3DRender::DisableClientState(Zyphra::ClientColors);

    // With COLORVERTEX off, fixed-function lighting takes its colours from the material and not
    // from the vertices.
    constexpr std::pair<D3DRENDERSTATETYPE, DWORD> states[] = {
        {D3DRS_SPECULARENABLE, FALSE}, {D3DRS_ALPHATESTENABLE, TRUE}, {D3DRS_ALPHABLENDENABLE, TRUE},
        {D3DRS_CULLMODE, D3DCULL_CW}, {D3DRS_ZENABLE, TRUE}, {D3DRS_LIGHTING, TRUE}, {D3DRS_STENCILENABLE, FALSE},
        {D3DRS_COLORVERTEX, FALSE}, {D3DRS_EMISSIVEMATERIALSOURCE, D3DMCS_MATERIAL},
    };
    for (const auto& [state, value] : states)
        Dx9State::SetRenderState(state, value);
}

// The first texture decides the shader. Without it stage 0 is emptied and the shader of
// VertexColor is used, which is how RenderFlatNonTextured draws.
void EnableDecal(const Textures& textures) {
    const bool hasDecal = textures[0] != nullptr;
    if (!hasDecal)
        D3DRender::ClearStage(0);
    for (CZypTexture* texture : textures)
        if (texture)
            texture->Bind();
    D3DRender::cm_lpd3dDevice->SetPixelShader(hasDecal ? R::cm_hDecalPixelShader : R::cm_hPassv0PixelShader);
}

void EnableEffect(const EffectRow& row, const Textures& textures) {
    if (row.shader)
        D3DRender::cm_lpd3dDevice->SetPixelShader(*row.shader);
    if (row.specular)
        Dx9State::SetRenderState(D3DRS_SPECULARENABLE, TRUE);
    // Has to precede the loops below, since a visit to any stage makes stage 0 current and the
    // caller's choice would be lost.
    if (row.onCurrentStage)
        BindOnCurrentStage(textures[0]);
    ForEachStage(row.coordinates, CoordinatesOn);
    ForEachStage(row.bind, [&](unsigned stage) { BindOnCurrentStage(textures[stage]); });
    ForEachStage(row.empty, D3DRender::ClearStage);
    SetAddressMode(row.clamp, row.cube, D3DTADDRESS_CLAMP);
    SetAddressMode(row.wrap, row.cube, D3DTADDRESS_WRAP);

    switch (row.effect) {
    case Reset:
        ResetToPlainTexturing();
        break;
    case Fog:
        // The fog colour is read anew at each switch-on. Without a scene a default Vector takes
        // its place.
        SetPixelConstant(0, currentscene ? currentscene->m_fog.color : Vector{}, 0);
        break;
    case BumpAndEnvironment:
        // Starts from an identity texture matrix, and leaves the world matrix as the one that
        // later transform calls address.
        D3DRender::cm_pTextureStack->LoadIdentity();
        D3DRender::cm_dwCurrentTransformState = Zyphra::TransformWorld;
        break;
    case Decal:
        EnableDecal(textures);
        break;
    default:
        break;
    }
}

void DisableEffect(const EffectRow& row) {
    if (row.staysOn)
        return;
    if (row.specular)
        Dx9State::SetRenderState(D3DRS_SPECULARENABLE, FALSE);
    // Decal binds its textures by itself and its row names no stages, so all are assumed here.
    // Stage 0 is masked out: for Fabric, 15 without bit 1 is 14, which clears stages 3, 2 and 1.
    ForEachStage((row.effect == Decal ? AllStages : row.bind) & ~S0, D3DRender::ClearStage);
    SetAddressMode(row.clamp, row.cube, D3DTADDRESS_WRAP);
    ForEachStage(row.resetAfter, ResetCoordinates);
    ForEachStage(row.coordinates, CoordinatesOff);
}

} // namespace

void D3DRender::EnablePixelShaders(PixelEffect effect, bool enable, CZypTexture* t1, CZypTexture* t2, CZypTexture* t3,
                                   CZypTexture* t4) {
    // A negative value becomes a huge unsigned one, so the single comparison below rejects both
    // ends of the range.
    const auto index = static_cast<size_t>(effect);
    if (index >= std::size(Effects) || !cm_lpd3dDevice)
        return;
    // The textures matter only when switching on; switching off works from the row alone.
    if (enable)
        EnableEffect(Effects[index], {t1, t2, t3, t4});
    else
        DisableEffect(Effects[index]);
}

// Differs from switching Decal on with no texture, which would choose the vertex colour shader.
// Here the decal shader is set over an empty stage 0, ready for a texture that comes later.
void EnableDecalShader() {
    if (!D3DRender::cm_lpd3dDevice)
        return;
    D3DRender::ClearStage(0);
    D3DRender::cm_lpd3dDevice->SetPixelShader(R::cm_hDecalPixelShader);
}

void SetPixelConstant(unsigned reg, float x, float y, float z, float w) {
    // The device takes whole registers of four floats, and the count of 1 below means one such
    // register.
    const float values[] = {x, y, z, w};
    if (D3DRender::cm_lpd3dDevice)
        D3DRender::cm_lpd3dDevice->SetPixelShaderConstantF(reg, values, 1);
}

void SetPixelConstant(unsigned reg, const Vector& xyz, float w) {
    SetPixelConstant(reg, xyz.x, xyz.y, xyz.z, w);
}

// Names each stage in the call, so the current stage is not changed, unlike with ForEachStage.
void ClearTextureStages() {
    for (unsigned stage = 0; stage < StageCount; ++stage)
        D3DRender::ClearStage(stage);
}
