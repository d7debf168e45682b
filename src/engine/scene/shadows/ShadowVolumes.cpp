// Projecting an object's meshes into the stencil buffer.
//
// Each volume is drawn twice. Its faces toward the camera raise the stencil value and the others lower it, so
// that the value stays raised where the scene lies inside the volume.

#include "core/math/Plane.h"
#include "engine/backend/D3DRender.h"
#include "engine/models/MdlNodeMeshKinds.h"
#include "engine/objects/Gob.h"
#include "engine/objects/PartDrawing.h"
#include "engine/objects/PartLight.h"
#include "engine/objects/PartSkin.h"
#include "engine/scene/Shadows.h"
#include "engine/shading/VertexPrograms.h"

namespace {

// The values of a mesh's "shadow".
enum MeshShadow : uint8_t { NoShadow = 0, InFullMode = 1, InHalfMode = 2, InEveryMode = 3 };

// How far the two draws of a skin's volume move away from the light.
constexpr float SkinRaisingOffset = 0.002f, SkinLoweringOffset = 0.004f;

// The part itself, or what stands for it in its object's graft, which may be nothing.
Part* CasterOf(Part* part) {
    const CShadowGraft* graft = part->m_object ? part->m_object->m_shadowGraft : nullptr;
    return graft ? graft->GetShadowPart(part->m_node->m_nameIndex) : part;
}

const MdlNodeTriMesh* MeshOf(Part* part) {
    return part && part->AsPartTriMesh() ? part->AsPartTriMesh()->MeshNode() : nullptr;
}

void BeginVolume(VertexProgram* program) {
    program->Enable();
    D3DRender::SetUpMatrixConstantsForShaders();
    D3DRender::SetInverseModelviewMatrix(VertexRegister::InverseModelView);
    Dx9State::SetRenderState(D3DRS_STENCILFUNC, D3DCMP_ALWAYS);
    Dx9State::SetRenderState(D3DRS_STENCILREF, UnshadowedStencilValue(ZypGetAvailableStencilBits()));
    Dx9State::SetRenderState(D3DRS_STENCILMASK, AllStencilBits);
}

// The programs turn a volume inside out, so its faces toward the camera are the clockwise ones.
void Raise(PartTriMesh* mesh) {
    Dx9State::SetRenderState(D3DRS_CULLMODE, D3DCULL_CCW);
    D3DRender::SetStencilOperations(D3DSTENCILOP_KEEP, D3DSTENCILOP_KEEP, D3DSTENCILOP_INCRSAT);
    RenderBase(mesh);
}

void Lower(PartTriMesh* mesh) {
    Dx9State::SetRenderState(D3DRS_CULLMODE, D3DCULL_CW);
    D3DRender::SetStencilOperations(D3DSTENCILOP_KEEP, D3DSTENCILOP_KEEP, D3DSTENCILOP_DECRSAT);
    RenderBase(mesh);
}

} // namespace

void ProjectDynamicShadow(Gob* object, PartLight* light) {
    if (!object->m_root)
        return;
    if (object->m_shadowGraft) {
        object->m_shadowGraft->m_shadowObject->SetObjectFlags(ObjectFlag::BonesStale);
        object->SetupShadowGraftBones();
    } else {
        object->SetObjectFlags(ObjectFlag::BonesStale);
    }
    object->PartVolumeProject(object->m_root, light->m_worldPosition, light->m_radius, {});
}

void SetBeaming() {
    D3DRender::SetBlendMode(Zyphra::BlendSrcAlpha, Zyphra::BlendOne);
    Dx9State::SetRenderState(D3DRS_COLORWRITEENABLE, AllColorChannels);
    Dx9State::SetRenderState(D3DRS_LIGHTING, FALSE);
    Dx9State::SetRenderState(D3DRS_STENCILWRITEMASK, 0);
    const auto [red, green, blue] = projectioncolor;
    D3DRender::SetColor4f(red, green, blue, projectionalpha);
    VertexProgramManager::SetFFDiffuseColor(red, green, blue, projectionalpha);
}

void Gob::PartVolumeProject(Part* part, Vector lightPosition, float radius, Plane plane) {
    Part* const caster = CasterOf(part);
    const int shadow = MeshOf(caster) ? MeshOf(caster)->shadow : uint8_t{NoShadow};
    if ((caster && !caster->m_hasGeometry) || (shadow == InFullMode && m_shadowMode == ShadowMode::Half))
        return;

    D3DRender::PushCurrentMatrix();
    if (part == m_root) {
        D3DRender::Transform(m_position, m_orientation);
        ScaleCurrentMatrix(m_scale * m_shadowScale);
    }
    if (!part->m_node->IsMdlNodeGob())
        D3DRender::Transform(part->m_position, part->m_orientation);
    ++counttrans;
    ScaleCurrentMatrix(part->m_scale);

    if (lightPosition != Vector{}) {
        if (MeshOf(part) && MeshOf(part)->IsBeaming())
            SetBeaming();
        if (shadow != NoShadow && (shadow == InEveryMode || shadow == static_cast<int>(m_shadowMode)))
            caster->Project(lightPosition, radius, {}, nullptr);
    }
    for (Part* child : part->m_children)
        PartVolumeProject(child, lightPosition, radius, plane);

    Dx9State::SetRenderState(D3DRS_LIGHTING, TRUE);
    D3DRender::PopCurrentMatrix();
}

void PartTriMesh::Project(const Vector&, float, const Plane&, CZypShadowData*) {
    const MdlNodeTriMesh* node = MeshNode();
    if (node->IsMdlNodeWeaponTrail() || (node->shadow == NoShadow && !node->IsBeaming()))
        return;
    BeginVolume(D3DRender::cm_VertexProgramManager.ShadowGPUVariantVP);
    Raise(this);
    Lower(this);
}

void PartSkin::Project(const Vector&, float, const Plane&, CZypShadowData*) {
    Part* const caster = CasterOf(this);
    PartSkin* const skin = caster ? caster->AsPartSkin() : nullptr;
    // A skin that the processor blends has no weights on the device.
    if (!skin || !skin->SkinNode()->IsSkinnedByDevice())
        return;

    BuildBonePalette(skin, m_object);
    UploadBonePalette();
    BeginVolume(D3DRender::cm_VertexProgramManager.ShadowSkinVariantVP);
    SetVertexConstant(VertexRegister::ShadowExtrusion, 1, 0, SkinRaisingOffset, fShadowRadiusHack);
    Raise(skin);
    SetVertexConstant(VertexRegister::ShadowExtrusion, 1, 0, SkinLoweringOffset, fShadowRadiusHack);
    Lower(skin);
}
