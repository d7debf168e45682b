// The render paths that draw in one pass.

#include "engine/shading/RenderPaths.h"

#include "direct3d/d3dx9.h"
#include "engine/objects/PartLight.h"
#include "engine/scene/Camera.h"
#include "engine/scene/LightManager.h"
#include "engine/shading/MeshPass.h"

#include <strings.h>

namespace {

// The client-state calls act on the current stage, so it is switched for the call and then set to
// 0, not to its earlier value.
void SetTexCoords(unsigned stage, bool on) {
    D3DRender::cm_uiCurrentStage = stage;
    if (on)
        D3DRender::EnableClientState(Zyphra::ClientTexCoords);
    else
        D3DRender::DisableClientState(Zyphra::ClientTexCoords);
    D3DRender::cm_uiCurrentStage = 0;
}

// The texture coordinates of a stage may be on for as long as this lives, and are off afterwards.
class ScopedTexCoords {
public:
    // With on false nothing happens here, yet the destructor still switches the stage off. That
    // also covers an effect such as LightMapOnly, which switches the coordinates of stage 1 on by
    // itself.
    ScopedTexCoords(unsigned stage, bool on)
        : m_stage(stage) {
        if (on)
            SetTexCoords(stage, true);
    }
    ~ScopedTexCoords() { SetTexCoords(m_stage, false); }

private:
    unsigned m_stage;
};

// Tells the programs which kind of map they reflect. A cube map's stage also gets the camera's rotation as
// its texture matrix.
class ScopedEnvironment {
public:
    // The stage must be the one to which the effect binds the map: 1 for Environment and
    // Irradiance, 3 for IrradianceLight and IrradianceColor. The object has to live until the draw
    // is done, because the destructor takes the matrix away.
    ScopedEnvironment(const CZypTexture* environment, unsigned stage)
        : m_stage(stage)
        , m_isCube(ZypCubeMapAvailable() && environment && environment->IsCubeMap()) {
        // Written for flat maps and null too, as 0, so that the kind left by an earlier draw does
        // not carry over.
        SetVertexConstant(VertexRegister::EnvironmentKind, m_isCube, 0, 0, 0);
        if (!m_isCube)
            return;
        D3DXMATRIX rotation;
        // The translation is empty because a reflection depends on where the camera looks, not on
        // where it stands. Without a camera the default orientation is used.
        MakeMatrix4x4(&rotation.m[0][0], {}, CurrentCamera ? CurrentCamera->GetOrientation() : Quaternion());
        D3DRender::cm_pTextureStack->Push();
        D3DRender::cm_pTextureStack->MultMatrixLocal(&rotation);
        SendMatrix();
    }

    ~ScopedEnvironment() {
        if (!m_isCube)
            return;
        // Sending again after the pop is what brings the stage's earlier matrix back to the
        // device; the pop alone changes only the stack.
        D3DRender::cm_pTextureStack->Pop();
        SendMatrix();
    }

private:
    void SendMatrix() const {
        D3DRender::cm_uiCurrentStage = m_stage;
        // SetTransform works on the current stage, hence the switch around it. The state goes back
        // to the world matrix for the transform calls that follow.
        D3DRender::SetTransform(Zyphra::TransformTexture);
        D3DRender::cm_dwCurrentTransformState = Zyphra::TransformWorld;
        D3DRender::cm_uiCurrentStage = 0;
    }

    unsigned m_stage;
    bool m_isCube;
};

// Ignores case, and a null texture matches no name.
bool IsNamed(const CZypTexture* texture, const char* name) {
    return texture && strcasecmp(texture->GetName(), name) == 0;
}

// With environment maps switched off, only meshes with a compressed decal keep their reflection.
bool LosesReflection(const MeshPass& pass) {
    // A mesh without a decal, or with one whose compressed size is 0, loses its reflection while
    // the maps are off. While they are on, this is false for every mesh.
    const CZypTexture* decal = pass.Texture(0);
    return ZypTextureEnvMapDisabled() && !(decal && decal->GetCompressedSize() > 0);
}

// Without a scene there is nothing to light a mesh with, and the caller's own set-up holds.
bool DrewWithoutScene(PartTriMesh* part) {
    // True means that the mesh has been handed to RenderBase and the caller must return. Callers
    // ask before they use currentscene, as RenderOverlayLightMapped does for its mipmap bias.
    if (!currentscene)
        RenderBase(part);
    return !currentscene;
}

// The order of the tests matters. Skins are settled first, and a rigid mesh without texture
// coordinates gets IrradianceNoTexVP even if it has vertex alpha.
VertexProgram* IrradianceProgram(const MeshPass& pass) {
    const bool vertexAlpha = pass.Has(VertexComponent::Alpha);
    if (pass.skinned)
        return vertexAlpha ? Programs.SkinIrradianceVertexAlphaVP : Programs.SkinIrradianceSphereVP;
    if (pass.node.GetStream(TexCoordStream).usage == StreamUsage::Absent)
        return Programs.IrradianceNoTexVP;
    return vertexAlpha ? Programs.IrradianceVertexAlphaVP : Programs.IrradianceSphereVP;
}

void SetSheenConstants(const MeshPass& pass) {
    // For a skinned mesh these two vertex constants are left as they are.
    if (!pass.skinned) {
        SetNumbersConstant();
        SetVertexConstant(VertexRegister::PathParameters, 0, 0, 0, 0.5f);
    }
    SetPixelConstant(0, 1, 1, 1, pass.alpha);
    // The tint travels as an offset from 1: a diffuse of 0.5 gives 0 and so no change, 1 gives 1,
    // and 0 gives -1. The fourth value is the strength of the sheen, which
    // RenderIrradianceSphereMappedLight can overwrite with 0.
    SetPixelConstant(1, pass.TintOffset(), pass.material.CubeMultiplier);
}

void SetDecalConstants(const MeshPass& pass) {
    SetVertexConstant(VertexRegister::MeshParameters, pass.part->m_fTextureWCoord, 0, 0, 0);
    if (pass.skinned)
        SetVertexConstant(VertexRegister::PathParameters, 0, 0, 0, pass.alpha);
    // Here the diffuse colour goes in unchanged, not as an offset. The opacity counts only if the
    // part has a material of its own; with the default material it is 0.
    SetPixelConstant(0, pass.material.Diffuse, pass.part->Material() ? pass.material.Opacity1 : 0);
    SetPixelConstant(1, 0, 0, 0, pass.alpha);
}

// The overlay's texels are as large as the decal's, times the material's multiplier.
void SetOverlayScale(const MeshPass& pass) {
    // A 512 wide decal with a 128 wide overlay and a multiplier of 2 gives 4 * 2 = 8, so the
    // overlay repeats eight times across the decal. Width and height are worked out separately.
    const CZypTexture* decal = pass.Texture(0);
    const CZypTexture* overlay = pass.Texture(3);
    const auto scale = [&](int (CZypTexture::*side)() const) {
        // A missing texture or an overlay side of 0 makes the ratio 1, which avoids a division by
        // zero and leaves the multiplier alone in effect.
        const bool known = decal && overlay && (overlay->*side)() > 0;
        // The cast comes before the division, as whole numbers would turn 128 / 512 into 0 instead
        // of 0.25.
        const float ratio = known ? static_cast<float>((decal->*side)()) / (overlay->*side)() : 1;
        return ratio * pass.material.TerrainCoordMultiplier;
    };
    SetVertexConstant(VertexRegister::Numbers, scale(&CZypTexture::GetWidth), scale(&CZypTexture::GetHeight),
                      0, 0);
}

// The first light that shines on rooms, or else the first of all.
void SetFabricLight(const CZypObjectLightContainer& container) {
    // The first light is kept as a fallback while the loop looks for one with LightAffects_Static,
    // and the loop ends when it finds one. For lights A and B where only B has the flag, A is
    // chosen and then replaced by B. Null entries are passed over.
    const PartLight* chosen = nullptr;
    bool lightsRooms = false;
    for (int i = 0; i < container.m_count && !lightsRooms; ++i) {
        const PartLight* light = container.m_lights[i];
        lightsRooms = light && (light->m_affectType & LightAffects_Static);
        if (!chosen || lightsRooms)
            chosen = light;
    }
    if (chosen)
        SetVertexConstant(VertexRegister::FabricLight, chosen->m_worldPosition, 0);
    // The first value tells that there is a light, the second that it is only the fallback: 1, 0
    // for a light on rooms, 1, 1 for the fallback and 0, 0 for none. In the last case the position
    // register keeps its old content, so this switch has to be written every time.
    SetVertexConstant(VertexRegister::FabricLightSwitch, chosen != nullptr, chosen && !lightsRooms, 0, 0);
}

// Does the part that both rim-lit paths share. The callers set pixel constants 0 and 1 beforehand,
// as their meaning depends on the effect.
void DrawRimLit(const MeshPass& pass, int path, PixelEffect effect) {
    const ScopedVertexPrograms programs;
    pass.Begin(path, pass.skinned ? Programs.SkinRimLitVP : Programs.RimLitVP);
    if (pass.skinned) {
        SetVertexConstant(VertexRegister::PathParameters, 0, 0, 0, 1);
    } else {
        SetFogConstant();
        SetNumbersConstant();
    }
    // Without this, room geometry would be drawn with the rim light that the last object loaded.
    pass.ClearRimWithoutObject();
    // The rim map goes in as the fourth texture because both effects bind it to stage 3.
    pass.Draw(effect, pass.Texture(0), nullptr, nullptr, RimLightMap());
}

} // namespace

// Also the fallback of RenderFabric when one of its textures is missing.
void RenderFlatDecal(PartTriMesh* part) {
    if (DrewWithoutScene(part))
        return;
    const MeshPass pass(part);
    const ScopedVertexPrograms programs;
    pass.Begin(RenderPath::FlatDecal, pass.skinned ? Programs.SkinFlatDecalVP : Programs.NonRimLitVP);
    SetNumbersConstant();
    SetDecalConstants(pass);

    // Normals and lighting are both off for the draw only, and both are on again afterwards,
    // whatever their state was before.
    D3DRender::DisableClientState(Zyphra::ClientNormals);
    Dx9State::SetRenderState(D3DRS_LIGHTING, FALSE);
    pass.Draw(PixelEffect::TintedDecal, pass.Texture(0));
    Dx9State::SetRenderState(D3DRS_LIGHTING, TRUE);
    // The row of TintedDecal names no stages to clear, so switching the effect off leaves its
    // texture bound.
    ClearTextureStages();
    D3DRender::EnableClientState(Zyphra::ClientNormals);
}

void RenderFlatNonTextured(PartTriMesh* part) {
    LogRenderPath("RenderFlatNonTextured");
    // The program is enabled directly and not through Begin, so a path remembered from an earlier
    // mesh would no longer match what is bound.
    ForgetRenderPath();
    const MeshPass pass(part);
    VertexProgram* program =
        pass.skinned ? Programs.SkinFlatNonTexturedVP : Programs.GetFixedFunctionShader(&pass.node);
    // Returns before vertex programs are switched on, so a mesh with no fitting program is not
    // drawn and changes no device state here.
    if (!program)
        return;
    const ScopedVertexPrograms programs;
    program->Enable();
    // The alpha reaches the two kinds of program by different ways: a skin program reads it from a
    // path parameter, the others from a white diffuse colour.
    if (pass.skinned)
        SetVertexConstant(VertexRegister::PathParameters, 0, 0, 0, pass.alpha);
    else
        VertexProgramManager::SetFFDiffuseColor(1, 1, 1, pass.alpha);

    D3DRender::DisableClientState(Zyphra::ClientTexCoords);
    D3DRender::ClearStage(D3DRender::cm_uiCurrentStage);
    // Passing no texture makes Decal pick the shader for vertex colour alone.
    pass.Draw(PixelEffect::Decal);
    D3DRender::EnableClientState(Zyphra::ClientTexCoords);
}

void RenderEnvironmentMapped(PartTriMesh* part, bool environmentOnly) {
    LogRenderPath("RenderEnvironmentMapped");
    ForgetRenderPath();
    if (DrewWithoutScene(part))
        return;
    const MeshPass pass(part);
    const ScopedVertexPrograms programs;
    IrradianceProgram(pass)->Enable();
    // Without its reflection the mesh is drawn as a plain decal. This comes before the alpha test
    // is switched off, so there is nothing to restore on this way out.
    if (LosesReflection(pass))
        return pass.Draw(PixelEffect::Decal, pass.Texture(0));

    pass.ClearRimWithoutObject();
    // A map on the object goes before the material's. If both are null, stage 1 is left empty and
    // the map counts as not being a cube.
    CZypTexture* ownMap = part->m_object ? part->m_object->m_environmentMap : nullptr;
    CZypTexture* map = ownMap ? ownMap : pass.material.m_environmentMap;
    const ScopedEnvironment environment(map, 1);
    SetPixelConstant(0, 1, 1, 1, pass.alpha);
    Dx9State::SetRenderState(D3DRS_ALPHATESTENABLE, FALSE);
    // The decal is passed but not shown, since both effects keep stage 0 empty. They differ in
    // that Environment also resets the coordinates of stage 1 afterwards.
    pass.Draw(environmentOnly ? PixelEffect::EnvironmentOnly : PixelEffect::Environment, pass.Texture(0),
              map);
    Dx9State::SetRenderState(D3DRS_ALPHATESTENABLE, TRUE);
}

void RenderLightMapped(PartTriMesh* part) {
    if (DrewWithoutScene(part))
        return;
    const MeshPass pass(part);
    const ScopedVertexPrograms programs;
    // Skins come first in this choice, then vertex colours, then the lightmap.
    pass.Begin(RenderPath::LightMapped,
               pass.Choose(Programs.SkinTexVP, Programs.LightMappedVP, Programs.VertexColorVP));
    SetDecalConstants(pass);

    CZypTexture* decal = pass.Texture(0);
    // A special case for one texture: it applies only to a rigid, lightmapped mesh whose red
    // diffuse is exactly 0.5, a value that a float holds without rounding. The cull mode is the
    // one that PixelEffect::Reset sets, and it stays after the draw.
    if (!pass.skinned && !pass.vertexColors && pass.material.Diffuse.x == 0.5f &&
        IsNamed(decal, "L12_misc01"))
        Dx9State::SetRenderState(D3DRS_CULLMODE, D3DCULL_CW);

    const ScopedTexCoords lightmapCoordinates(1, !pass.vertexColors);
    // A decal can be present and still report itself as null. It is passed on below all the same,
    // but ColorOnly and LightMapOnly empty stage 0 and so ignore it.
    const bool hasDecal = decal && !decal->IsNull();
    if (pass.vertexColors)
        pass.Draw(hasDecal ? PixelEffect::DecalColor : PixelEffect::ColorOnly, decal);
    else
        pass.Draw(hasDecal ? PixelEffect::LightMap : PixelEffect::LightMapOnly, decal, part->m_lightmap);
}

void RenderOverlayLightMapped(PartTriMesh* part) {
    if (DrewWithoutScene(part))
        return;
    constexpr int overlayStage = 3;
    // The scene's bias is meant for the overlay alone. It is set back to 0 at the end, as other
    // paths use stage 3 for rim maps, lightmaps or environments.
    D3DRender::SetMipMapLODBias(overlayStage, currentscene->m_fMipMapLODBias);
    const MeshPass pass(part, MeshPass::NeverSkinned);
    const ScopedVertexPrograms programs;
    // Matters only with vertex colours: a mesh lacking the second coordinate set needs the program
    // that manages with one.
    VertexProgram* colored = pass.Has(VertexComponent::TexCoord2) ? Programs.VertexColorOverlayVP
                                                                  : Programs.VertexColorOverlayTex1VP;
    pass.Begin(RenderPath::OverlayLightMapped, pass.vertexColors ? colored : Programs.LightMapOverlayVP);

    const CBaseMaterial& material = pass.material;
    SetVertexConstant(VertexRegister::MeshParameters, 0, 0, part->m_fTextureWCoord, 0);
    SetOverlayScale(pass);
    SetVertexConstant(VertexRegister::ColorLimits, 1, 1, 1, 0);
    // Constants 0 and 2 carry each opacity and its complement in the same components, so an
    // Opacity1 of 0.25 arrives as 0.25 here and 0.75 there.
    SetPixelConstant(0, 1, 1, material.Opacity1, material.Opacity2);
    SetPixelConstant(1, pass.TintOffset(), pass.alpha);
    SetPixelConstant(2, 0, 0, 1.0f - material.Opacity1, 1.0f - material.Opacity2);

    const ScopedTexCoords lightmapCoordinates(1, !pass.vertexColors);
    // The mask needs its coordinates in both variants, while those of stage 1 serve the lightmap
    // and are left off with vertex colours.
    const ScopedTexCoords maskCoordinates(2, true);
    SaveTexturesWhileLogging({pass.Texture(0), pass.Lightmap(), pass.Texture(2), pass.Texture(3)});
    pass.Draw(pass.vertexColors ? PixelEffect::OverlayColor : PixelEffect::OverlayLight, pass.Texture(0),
              pass.Lightmap(), pass.Texture(2), pass.Texture(3));
    D3DRender::SetMipMapLODBias(overlayStage, 0);
}

void RenderIrradianceSphereMapped(PartTriMesh* part, bool) {
    const MeshPass pass(part);
    const ScopedVertexPrograms programs;
    pass.Begin(RenderPath::IrradianceSphereMapped, IrradianceProgram(pass));
    // Set before the test for a lost reflection, so the decal-only draw below has these constants
    // as well.
    SetSheenConstants(pass);
    CZypTexture* decal = pass.Texture(0);
    if (LosesReflection(pass))
        return pass.Draw(PixelEffect::Decal, decal);

    const bool vertexAlpha = pass.Has(VertexComponent::Alpha);
    pass.ClearRimWithoutObject();
    // IsNamed ignores case, and the second test then demands a capital N: "N_HUI01" passes and
    // "n_hui01" does not. The rim light is zeroed for this mesh, after ClearRimWithoutObject so
    // that nothing overwrites it.
    if (pass.skinned && vertexAlpha && IsNamed(decal, "N_Hui01") && decal->GetName()[0] == 'N')
        SetRimConstants({}, {}, 0);

    const ScopedEnvironment environment(pass.material.m_environmentMap, 1);
    pass.Draw(vertexAlpha ? PixelEffect::IrradianceVertexAlpha : PixelEffect::Irradiance, decal,
              pass.material.m_environmentMap, pass.Texture(2), RimLightMap());
}

void RenderIrradianceSphereMappedLight(PartTriMesh* part, bool) {
    const MeshPass pass(part);
    const ScopedVertexPrograms programs;
    pass.Begin(RenderPath::IrradianceSphereMappedLight,
               pass.Choose(Programs.SkinLightMapIrradianceSphereVP, Programs.LightMapIrradianceSphereVP,
                           Programs.VertexColorIrradianceSphereVP));
    SetVertexConstant(VertexRegister::MeshParameters, 0, 2, part->m_fTextureWCoord, 1);
    // Has to come before the test below, which replaces pixel constant 1 with the same tint and a
    // sheen of 0.
    SetSheenConstants(pass);

    // The surface loses only its sheen, and keeps its baked light.
    if (LosesReflection(pass))
        SetPixelConstant(1, pass.TintOffset(), 0);
    CZypTexture* map = pass.material.m_environmentMap;
    // Stage 1 holds the lightmap, so the environment goes to stage 3 here, unlike in
    // RenderIrradianceSphereMapped. The scopes close in reverse order after the draw: first the
    // matrix, then the coordinates, then the vertex programs.
    const ScopedTexCoords lightmapCoordinates(1, !pass.vertexColors);
    const ScopedEnvironment environment(map, 3);
    pass.Draw(pass.vertexColors ? PixelEffect::IrradianceColor : PixelEffect::IrradianceLight,
              pass.Texture(0), pass.Lightmap(), pass.Texture(2), map);
}

void RenderFabric(PartTriMesh* part) {
    if (DrewWithoutScene(part))
        return;
    const MeshPass pass(part);
    // The effect needs decal, sheen and ramp together. If one is absent or reports itself as null,
    // the mesh is drawn flat with its decal.
    if (std::ranges::any_of(std::array{0, 1, 2},
                            [&](int slot) { return !pass.Texture(slot) || pass.Texture(slot)->IsNull(); }))
        return RenderFlatDecal(part);

    const ScopedVertexPrograms programs;
    const bool vertexAlpha = pass.Has(VertexComponent::Alpha);
    VertexProgram* program = vertexAlpha ? Programs.FabricVertexALphaVP : Programs.FabricVP;
    // Skins go before cloth, and vertex alpha chooses within each kind. A mesh that is neither,
    // and has no vertex alpha and no texture coordinates, is not drawn.
    if (pass.skinned)
        program = vertexAlpha ? Programs.SkinFabricVertexAlphaVP : Programs.SkinFabricVP;
    else if (part->AsPartCloth())
        program = vertexAlpha ? Programs.ClothFabricVertexAlphaVP : Programs.ClothFabricVP;
    else if (!vertexAlpha && pass.node.GetStream(TexCoordStream).usage == StreamUsage::Absent)
        return;

    pass.Begin(RenderPath::Fabric, program);
    SetVertexConstant(VertexRegister::PathParameters, 0, 2, 0.5f, 1);
    pass.ClearRimWithoutObject();
    SetPixelConstant(1, pass.TintOffset(), pass.alpha);
    pass.Draw(PixelEffect::Fabric, pass.Texture(0), pass.Texture(1), pass.Texture(2), RimLightMap());
}

void RenderFabricLightMapped(PartTriMesh* part) {
    // CurrentLights is null without a scene, so this one test also covers the case that
    // DrewWithoutScene handles elsewhere.
    if (!CurrentLights())
        return RenderBase(part);
    const MeshPass pass(part, MeshPass::NeverSkinned);
    const ScopedVertexPrograms programs;
    pass.Begin(RenderPath::FabricLightMapped,
               pass.vertexColors ? Programs.VertexColorFabricVP : Programs.LightMapFabricVP);
    SetVertexConstant(VertexRegister::MeshParameters, part->m_fTextureWCoord, 0, 0, 0);
    SetVertexConstant(VertexRegister::PathParameters, 0, 2, 0.5f, 1);
    SetFabricLight(CurrentLights()->m_staticLightsAny);
    SetPixelConstant(1, pass.TintOffset(), pass.alpha);

    // The lightmap is the fourth texture here and takes the stage that RenderFabric gives to the
    // rim map. Its coordinates are therefore those of stage 3, not of stage 1 as in
    // RenderLightMapped.
    const ScopedTexCoords lightmapCoordinates(3, !pass.vertexColors);
    pass.Draw(pass.vertexColors ? PixelEffect::FabricColor : PixelEffect::FabricLight, pass.Texture(0),
              pass.Texture(1), pass.Texture(2), pass.Lightmap());
}

void RenderFresnelLightMapped(PartTriMesh* part) {
    const MeshPass pass(part, MeshPass::NeverSkinned);
    const ScopedVertexPrograms programs;
    pass.Begin(RenderPath::FresnelLightMapped,
               pass.vertexColors ? Programs.VertexColorFresnelVP : Programs.LightMapFresnelVP);
    CZypTexture* map = pass.material.m_environmentMap;
    // Written directly and not through ScopedEnvironment, so no camera rotation is loaded for a
    // cube map. A null map counts as flat.
    SetVertexConstant(VertexRegister::EnvironmentKind, map && map->IsCubeMap(), 0, 0, 0);
    SetVertexConstant(VertexRegister::MeshParameters, part->m_fTextureWCoord, 0, 0, 0);
    SetVertexConstant(VertexRegister::PathParameters, 0, 2, 0, 1);
    pass.SetFalloffConstant(0);
    SetPixelConstant(1, pass.TintOffset(), pass.alpha);
    // The environment sits on stage 2 and the lightmap on stage 3. With vertex colours the last
    // argument is null, and FresnelColor does not use it.
    pass.Draw(pass.vertexColors ? PixelEffect::FresnelColor : PixelEffect::FresnelLight, pass.Texture(0),
              pass.Texture(1), map, pass.Lightmap());
}

void RenderFlatRimLight(PartTriMesh* part) {
    LogRenderPath("RenderFlatRimLight");
    const MeshPass pass(part);
    // The constants are set before DrawRimLit binds the program and draws. The tint goes in as an
    // offset from 1, and the mesh's alpha travels in the next constant.
    SetPixelConstant(0, pass.TintOffset(), pass.material.Opacity1);
    SetPixelConstant(1, 0, 0, 0, pass.alpha);
    DrawRimLit(pass, RenderPath::FlatRimLight, PixelEffect::DecalRimLight);
}

void RenderFlatRimLightTintMask(PartTriMesh* part) {
    LogRenderPath("RenderFlatRimLightTintMask");
    const MeshPass pass(part);
    // Unlike in RenderFlatRimLight, the diffuse colour goes in as it is, with the mesh's alpha
    // beside it.
    SetPixelConstant(0, pass.material.Diffuse, pass.alpha);
    SetPixelConstant(1, 0.5f, 0.5f, 0.5f, 0.5f);
    DrawRimLit(pass, RenderPath::FlatRimLightTintMask, PixelEffect::DecalRimLightTintMask);
}
