/*
 * Gathers what the render paths need to draw one mesh part, and sends it to the device. A pass is
 * built from the part, Begin enables the vertex program and notes the path in the current scene,
 * the constants follow, and Draw runs one pixel effect over the mesh. The free functions cope with
 * having no current scene by giving null, using defaults or doing nothing.
 */
#include "engine/shading/MeshPass.h"

#include "engine/FrameGlobals.h"
#include "engine/backend/RenderSystem.h"
#include "engine/models/MdlNodeMeshKinds.h"
#include "engine/shading/RenderPaths.h"

namespace {

const CBaseMaterial& MaterialOf(const PartTriMesh* part) {
    // Static, so that the returned reference stays valid after the call.
    static const CBaseMaterial defaults;
    return part->Material() ? *part->Material() : defaults;
}

void RememberRenderPath(int path, int programKind) {
    if (!currentscene)
        return;
    currentscene->m_nLastRenderPath = path;
    currentscene->m_nLastVertexProgramKind = programKind;
}

} // namespace

// The part must have a mesh node, which is read without a test. `skinned` reads `node`, so `node`
// must be declared before it in the class.
MeshPass::MeshPass(PartTriMesh* part, Skinning skinning)
    : part(part)
    , node(*part->MeshNode())
    , material(MaterialOf(part))
    , alpha(part->TotalAlpha())
    , skinned(skinning == MayBeSkinned && node.IsMdlNodeSkin() &&
              part->m_node->AsMdlNodeSkin()->IsSkinnedByDevice())
    , vertexColors(node.HasComponent(VertexComponent::Color)) {}

void MeshPass::Begin(int path, VertexProgram* program) const {
    program->Enable();
    RememberRenderPath(path, skinned ? VertexProgramKind::Skinned : VertexProgramKind::Static);
}

// Without an object nothing gives the mesh a rim light, and the constants would still hold those
// of an earlier mesh.
void MeshPass::ClearRimWithoutObject() const {
    if (!part->m_object)
        SetRimConstants({}, {}, 0);
}

void MeshPass::SetFalloffConstant(unsigned reg) const {
    // The last component is the share left beside the cube map: a CubeMultiplier of 0.25 gives
    // 0.75.
    SetPixelConstant(reg, material.Falloff, material.Falloff, material.Falloff, 1 - material.CubeMultiplier);
}

void MeshPass::Draw(PixelEffect effect, CZypTexture* stage0, CZypTexture* stage1, CZypTexture* stage2,
                    CZypTexture* stage3) const {
    D3DRender::EnablePixelShaders(effect, true, stage0, stage1, stage2, stage3);
    RenderBase(part);
    // Turned off with the same effect that was turned on, so that the pass leaves no pixel shader
    // active for later drawing.
    D3DRender::EnablePixelShaders(effect, false);
}

CZypTexture* RimLightMap() {
    return currentscene ? currentscene->m_pRimLightMap : nullptr;
}

LightManager* CurrentLights() {
    return currentscene ? currentscene->m_pLightManager.get() : nullptr;
}

void ForgetRenderPath() {
    RememberRenderPath(RenderPath::None, VertexProgramKind::None);
}

void SetNumbersConstant() {
    SetVertexConstant(VertexRegister::Numbers, 0, 2, 3, 1);
}

void SetFogConstant() {
    const Scene::Fog fog = currentscene ? currentscene->m_fog : Scene::Fog();
    // The third component is a switch, 1 for any nonzero `on` and 0 otherwise.
    SetVertexConstant(VertexRegister::PathParameters, fog.start, fog.end, fog.on != 0, 0.5f);
}

void SetRimConstants(const Vector& color, const Vector& position, float w) {
    SetVertexConstant(VertexRegister::RimColor, color, w);
    SetVertexConstant(VertexRegister::RimPosition, position, w);
}

void LogRenderPath(const char* name) {
    if (g_LogRenderPaths)
        RenderSystem::Log("  %s()\n", name);
}

void SaveTexturesWhileLogging(std::initializer_list<CZypTexture*> textures) {
    for (CZypTexture* texture : textures)
        if (g_LogRenderPaths && texture)
            D3DRender::SaveTextureToFile(texture);
}
