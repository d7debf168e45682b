/*
 * Keeps what one object may change about a mesh whose node is shared. The lightmap is held from
 * construction to destruction, while the material is the node's until a setter needs a local copy.
 * The setters go through LocalMaterial and CreateLocalMaterial, whose two lists pair up by index:
 * shared[i] is the copy made from sources[i]. Passing the same lists for several meshes therefore
 * lets equal node materials end in one common copy.
 */
#include "engine/objects/PartTriMesh.h"

#include "engine/models/MdlNodeTriMesh.h"
#include "engine/models/Model.h"
#include "engine/objects/Gob.h"
#include "engine/objects/LocalMaterial.h"
#include "engine/textures/CZypTexture.h"

PartTriMesh::PartTriMesh(MdlNode* node)
    : Part(node) {
    // A node outside a model leaves the fog on, which is the member's default.
    if (const Model* model = node->m_tree ? node->m_tree->AsModel() : nullptr)
        m_fogEnabled = model->m_fog;
    if (const std::string& lightmap = MeshNode()->texture1; !lightmap.empty())
        m_lightmap = ZypTextureGet(lightmap.c_str());
    counttrimesh++;
}

PartTriMesh::~PartTriMesh() {
    ReleaseLocalMaterial()(m_localMaterial);
    if (m_lightmap)
        ZypTextureRelease(m_lightmap);
    counttrimesh--;
}

MdlNodeTriMesh* PartTriMesh::MeshNode() const {
    return static_cast<MdlNodeTriMesh*>(m_node);
}

// Takes the node's values again. The local material, the lightmap and the texture's angle are
// kept.
void PartTriMesh::ResetDefaultValues() {
    Part::ResetDefaultValues();
    m_alpha = MeshNode()->alpha;
    m_selfIllumColor = MeshNode()->selfillumcolor;
    m_fTextureWCoord = MeshNode()->m_fTextureWCoord;
}

void PartTriMesh::printMemory() {
    Part::printMemory();
    PrintMemberPlaces("-> PartTriMesh: ",
                      {&m_boxMin, &m_boxMax, &m_selfIllumColor, &m_fogEnabled, &m_alpha, &m_localMaterial,
                       &m_fTextureWCoord, &m_lightmap, &m_textureAngle},
                      ", \n");
}

float PartTriMesh::TotalAlpha() const {
    return m_object ? m_alpha * m_object->GetTotalAlpha() : m_alpha;
}

bool PartTriMesh::WithinRange(Vector point, float range) {
    constexpr float Allowance = 2;
    // With a range of 10, a point at 11.9 is within and one at 12 is not.
    return magnitude(point - m_position) < range + Allowance;
}

CBaseMaterial* PartTriMesh::Material() const {
    return m_localMaterial ? m_localMaterial : MeshNode()->m_material;
}

bool PartTriMesh::CreateLocalMaterial(List<CBaseMaterial*>& shared, List<CNodeMaterial*>& sources) {
    // Looks at the node's material, not at a local one the mesh may have already. For meshes with
    // materials M, N, M the third finds M at index 0 and takes shared[0].
    CNodeMaterial* const source = MeshNode()->m_material;
    if (!source)
        return false;

    // The materials of text models have no id, and are the same only when they are one object.
    for (int i = 0; i < sources.count; i++)
        if (sources[i] == source || (source->m_id != CNodeMaterial::NoId && sources[i]->m_id == source->m_id))
            return SetLocalMaterial(shared[i]);

    SetLocalMaterial(NewLocalMaterial(source).get());
    // Both lists must grow together, or later meshes would pick the wrong copy.
    shared.Add(m_localMaterial);
    sources.Add(source);
    return true;
}

bool PartTriMesh::SetLocalMaterial(CBaseMaterial* material) {
    // The new material is counted before the old one is released. Setting the same material again
    // would otherwise let its count reach zero in between.
    if (material)
        material->m_referenceCount++;
    ReleaseLocalMaterial()(std::exchange(m_localMaterial, material));
    return true;
}

// The local material, made now if need be. A mesh without any material gets none.
CBaseMaterial* PartTriMesh::LocalMaterial(List<CBaseMaterial*>& shared, List<CNodeMaterial*>& sources) {
    if (!m_localMaterial)
        CreateLocalMaterial(shared, sources);
    return m_localMaterial;
}

void PartTriMesh::SetMaterialDecalMultiplier(List<CBaseMaterial*>& shared, List<CNodeMaterial*>& sources,
                                             const Vector& value) {
    // Changes the copy, so the other meshes that share it change as well, but the model's material
    // doesn't.
    if (CBaseMaterial* material = LocalMaterial(shared, sources))
        material->Diffuse = value;
}

void PartTriMesh::SetMaterialAmbient(List<CBaseMaterial*>& shared, List<CNodeMaterial*>& sources,
                                     const Vector& value) {
    if (CBaseMaterial* material = LocalMaterial(shared, sources))
        material->Ambient = value;
}

void PartTriMesh::SetMaterialFresnel(List<CBaseMaterial*>& shared, List<CNodeMaterial*>& sources,
                                     float value) {
    // The square admits values from -1 to 1. Others are ignored rather than clamped, though the
    // local material has been made by then.
    if (CBaseMaterial* material = LocalMaterial(shared, sources); material && value * value <= 1)
        material->Falloff = value;
}

void PartTriMesh::SetMaterialCubeMultiplier(List<CBaseMaterial*>& shared, List<CNodeMaterial*>& sources,
                                            float value) {
    if (CBaseMaterial* material = LocalMaterial(shared, sources); material && value >= 0 && value <= 1)
        material->CubeMultiplier = value;
}

void PartTriMesh::SetMaterialBumpCoordMultiplier(List<CBaseMaterial*>& shared, List<CNodeMaterial*>& sources,
                                                 float value) {
    // There is no upper limit here, and a negative value is ignored.
    if (CBaseMaterial* material = LocalMaterial(shared, sources); material && value >= 0)
        material->BumpCoordMultiplier = value;
}
