/*
 * Draws skins in one of two ways. With a current scene, RenderSkinnedVP has BuildBonePalette turn
 * the gathered bone poses into g_vbones, then uploads the palette or blends the vertices on the
 * processor, and draws along the material's render path. Without a scene, RenderSkinned poses the
 * bones into lists of its own and ExecuteSkinTransforms blends and draws with one plain textured
 * program. Both ways overwrite g_vbones, so a skin's palette must be used before the next skin is
 * prepared. g_tbones and g_qbones outlive a draw and serve further skins of the same tree until
 * the object's bones go stale.
 */
#include "engine/objects/PartSkin.h"

#include "engine/backend/D3DRender.h"
#include "engine/materials/Material.h"
#include "engine/models/MdlNodeMeshKinds.h"
#include "engine/models/Model.h"
#include "engine/objects/Gob.h"
#include "engine/objects/PartDrawing.h"
#include "engine/objects/SkinVertices.h"
#include "engine/scene/Scene.h"
#include "engine/shading/PixelEffects.h"
#include "engine/shading/RenderPaths.h"
#include "engine/shading/VertexPrograms.h"

namespace {

// The tree from which g_tbones and g_qbones were gathered. It is only compared, and may be gone.
const Part* gatheredRoot = nullptr;

// The part that stands for the root of the skin's model, which in an appended tree isn't the object's root.
Part* BoneRootOf(Part* part) {
    // An appended tree hangs below a part of another model, but its top node has no parent. The
    // climb therefore stops there, or at the top of the object if nothing was appended.
    while (part->m_parent && part->m_node->m_parent)
        part = part->m_parent;
    return part;
}

// Multiplies the local poses from the root down to the part, the root's own included. The root
// must be the part itself or one of its ancestors, since the recursion has no other end.
Pose PoseUnder(const Part* root, const Part* part) {
    return part == root ? part->LocalPose() : PoseUnder(root, part->m_parent) * part->LocalPose();
}

// Appends to both lists in step, so one index finds the position and the orientation of the same
// node.
struct BoneGathering {
    List<Vector>& positions;
    List<Quaternion>& orientations;

    // Hands the pose back so that the caller can compose the children under it.
    Pose Add(const Pose& pose) {
        positions.Add(pose.position);
        orientations.Add(pose.orientation);
        return pose;
    }

    // A node without a part stays at rest. The parts stand in the order of their nodes.
    void AddSubtree(const MdlNode& node, const Part* part, const Pose& parent) {
        // A node without a part gets an entry too, or the numbers of the nodes after it would
        // shift. Its descendants also receive no part, so they rest relative to the last ancestor
        // that has one.
        const Pose pose = Add(parent * (part ? part->LocalPose() : Pose{node.position, node.orientation}));
        int next = 0;
        for (const MdlNode* child : node.m_children) {
            // Walks nodes and parts side by side. With nodes A, B, C and parts for A and C, A
            // takes part 0, B finds C's part waiting and gets null, and C takes part 1. A part
            // appended behind these has a foreign node and is matched by none.
            const bool hasPart =
                part && next < part->m_children.count && part->m_children[next]->m_node == child;
            AddSubtree(*child, hasPart ? part->m_children[next++] : nullptr, pose);
        }
    }
};

// What takes a vertex of the skin from its bind pose to where the node has moved it.
Pose BoneMovement(const MdlNodeSkin& skin, int node, const Pose& bone) {
    // The right-hand pose acts first, so the reference pose has to lead from the skin's space into
    // the node's, as the inverse of the bind pose does. A bone that hasn't moved then yields the
    // identity.
    return bone * Pose{skin.m_referencePositions[node], skin.m_referenceOrientations[node]};
}

// The matrix is stored by columns, so a row takes every third element, and the translation becomes
// its fourth value. With no rotation and position (5, 0, 0), row 0 is {1, 0, 0, 5} and moves x = 1
// to 6.
void StoreBone(int slot, const Matrix& rotation, const Vector& position) {
    const float* m = rotation.m;
    BoneRow* rows = &g_vbones[VertexProgram::GetStartingConstantForBone(slot)];
    rows[0] = {m[0], m[3], m[6], position.x};
    rows[1] = {m[1], m[4], m[7], position.y};
    rows[2] = {m[2], m[5], m[8], position.z};
}

// Skins have programs for fewer render paths than other meshes.
int32_t SkinPathOf(const CBaseMaterial& material) {
    // A listed path is kept. Any other is drawn as FlatDecal, while the material itself stays
    // unchanged.
    switch (material.RenderPathID) {
    case RenderPath::LightMapped:
    case RenderPath::IrradianceSphereMapped:
    case RenderPath::IrradianceSphereMappedLight:
    case RenderPath::Glaze:
    case RenderPath::GlazeLightMapped:
    case RenderPath::Fabric:
    case RenderPath::FabricLightMapped:
    case RenderPath::FlatRimLight:
    case RenderPath::FlatRimLightTintMask:
    case RenderPath::BumpedIrradiance:
        return material.RenderPathID;
    default:
        return RenderPath::FlatDecal;
    }
}

// Fills the position stream with the skin's vertices, each of which `second` completes with three more
// floats.
template <class Second>
bool BlendIntoStream(const SkinVertices& vertices, int bonesPerVertex, Second second) {
    struct Blended {
        Vector position, second;
    };
    // The array is written straight into the device's buffer, so padding or a wider Vector would
    // put the vertices out of step with the stream.
    static_assert(sizeof(Blended) == D3DRender::SkinVertexSize);

    // Without a buffer nothing is written and the end call is left out. The caller must then skip
    // its draw, or it would use whatever the stream held before.
    auto* out = static_cast<Blended*>(D3DRender::BeginSoftwareSkinning(vertices.Count()));
    if (!out)
        return false;
    for (int i = 0; i < vertices.Count(); i++) {
        const SkinVertices::Vertex vertex = vertices.Blend(i, bonesPerVertex);
        out[i] = {vertex.position, second(i, vertex)};
    }
    D3DRender::EndSoftwareSkinning();
    return true;
}

// Without a scene there is nothing to light the skin or to be reflected in it. The program reads the texture
// coordinates right behind the position.
void DrawUnlit(PartSkin* skin, const SkinVertices& vertices) {
    // The third float only fills the vertex up to the size of the stream.
    const auto texCoords = [&](int index, const SkinVertices::Vertex&) {
        const TexCoord place = vertices.FirstTexCoord(index);
        return Vector{place.u, place.v, 0};
    };
    // The program is tested first, so that no vertices are blended when nothing can be drawn.
    VertexProgram* const program = D3DRender::cm_VertexProgramManager.FFTex1VP;
    if (!program || !BlendIntoStream(vertices, SkinVertexWeight::MaxBones, texCoords))
        return;

    CZypTexture* const decal = skin->Material() ? skin->Material()->m_textures[0] : nullptr;
    D3DRender::cm_bEnabledVertexProgram = true;
    program->Enable();
    VertexProgramManager::SetFFDiffuseColor(1, 1, 1, skin->TotalAlpha());
    D3DRender::EnablePixelShaders(PixelEffect::Decal, true, decal);
    // This comes back to PartSkin::SetupVertexArrays, which binds the other streams and leaves
    // alone the position stream that was just filled.
    RenderBase(skin);
    D3DRender::EnablePixelShaders(PixelEffect::Decal, false);
    D3DRender::cm_bEnabledVertexProgram = false;
}

} // namespace

// The cast is unchecked: a PartSkin must be made from a skin node.
MdlNodeSkin* PartSkin::SkinNode() const {
    return static_cast<MdlNodeSkin*>(m_node);
}

bool PartSkin::IsRenderable() {
    return renderskin && PartTriMesh::IsRenderable();
}

// In a scene the blur pass draws nothing. Unlike PartTriMesh::Draw, this neither tests
// IsRenderable nor pushes the part's own matrix.
void PartSkin::Draw(bool blurPass) {
    if (!currentscene)
        RenderSkinned(this);
    else if (!blurPass)
        RenderSkinnedVP(this);
}

// When the processor has done the skinning, the position stream holds the blended vertices already.
void PartSkin::SetupVertexArrays() {
    // The condition has to agree with the choice made in RenderSkinnedVP. Binding the position
    // stream after a blend would replace the posed vertices with the model's own.
    for (int stream = 0; stream < ModelStreamCount; stream++)
        if (stream != PositionStream || (currentscene && SkinNode()->IsSkinnedByDevice()))
            BindStream(stream);
}

void GatherBones(Part* root, List<Vector>& positions, List<Quaternion>& orientations, const Vector& position,
                 const Quaternion& orientation) {
    positions.count = orientations.count = 0;
    BoneGathering gathering{positions, orientations};
    const Pose base{position, orientation};
    const Model* model = root->m_node->GetModel();
    if (!model || !model->HasFlag(ModelFlag::Room)) {
        gathering.AddSubtree(*root->m_node, root, base);
        return;
    }

    // A room object is one piece of its model below a copy of the root, and its bones are numbered so.
    const Pose holder = gathering.Add(base * root->LocalPose());
    // If the piece has three nodes, entry 0 is the root's and entries 1 to 3 are the piece's. A
    // walk from the root's node would also count the room's other pieces.
    for (const Part* piece : root->m_children)
        gathering.AddSubtree(*piece->m_node, piece, holder);
}

void BuildBonePalette(PartSkin* skin, Gob* object) {
    Part* const root = BoneRootOf(skin);
    // Two skins of one object share a gathering. If a skin of another tree is drawn between them,
    // the roots differ and the bones are gathered again, though the flag is clear.
    if (!object || object->GetObjectFlags(ObjectFlag::BonesStale) || root != gatheredRoot) {
        GatherBones(root, g_tbones, g_qbones, {}, {});
        gatheredRoot = root;
        if (object)
            object->ClearObjectFlags(ObjectFlag::BonesStale);
    }

    const MdlNodeSkin& node = *skin->SkinNode();
    // Vertices are in the skin's own space while the bones were gathered relative to the object.
    // Without rotation, a skin at x = 10 sees a bone at x = 12 at x = 2.
    const Pose intoSkin = PoseUnder(root, skin).Inverse();
    for (int i = 0; i < std::min(node.m_boneMap.count, g_tbones.count); i++) {
        // The map leads from a node's number to a palette slot. A negative entry marks a node that
        // has no slot in this skin.
        if (node.m_boneMap[i] < 0)
            continue;
        const Pose movement = BoneMovement(node, i, intoSkin * Pose{g_tbones[i], g_qbones[i]});
        StoreBone(node.m_boneMap[i], movement.orientation.getmatrix(), movement.position);
    }
}

void UploadBonePalette() {
    // 51 rows make 17 groups of three and the remaining 93 make 31, so the split between the
    // register blocks doesn't cut through a group.
    SetVertexConstants(VertexRegister::BonesLow, g_vbones[0].data(), LowBoneRows);
    SetVertexConstants(VertexRegister::BonesHigh, g_vbones[LowBoneRows].data(),
                       BonePaletteRows - LowBoneRows);
}

void RenderSkinnedVP(PartSkin* skin) {
    constexpr int SoftwareBonesPerVertex = 3;

    const MdlNodeSkin& node = *skin->SkinNode();
    BuildBonePalette(skin, skin->m_object);
    const auto normal = [](int, const SkinVertices::Vertex& vertex) { return vertex.normal; };
    // Must follow BuildBonePalette, because both branches depend on the new palette. A failed
    // blend returns before any state has been changed.
    if (node.IsSkinnedByDevice())
        UploadBonePalette();
    else if (!BlendIntoStream(SkinVertices(node), SoftwareBonesPerVertex, normal))
        return;

    D3DRender::cm_bEnabledVertexProgram = true;
    SetVertexConstant(VertexRegister::Numbers, 0, 2, 3, 1);
    SetVertexConstant(VertexRegister::PathParameters, 0, 0, 0, 0.5f);

    const CBaseMaterial* material = skin->Material();
    // Lives to the end of the function and so covers whichever draw is chosen below.
    const ScopedSidedness sides(material);
    if (material)
        DrawThroughPath(skin, SkinPathOf(*material));
    else
        RenderFlatNonTextured(skin);
}

void RenderSkinned(PartSkin* skin) {
    // Kept apart from g_tbones and g_qbones, so that a draw without a scene doesn't spoil the
    // poses BuildBonePalette may reuse.
    static List<Vector> tbones;
    static List<Quaternion> qbones;
    static List<Matrix> rbones;

    MdlNodeSkin* const node = skin->SkinNode();
    Part* const root = BoneRootOf(skin);
    const Pose intoSkin = PoseUnder(root, skin).Inverse();
    // With the inverse as the starting pose the entries come out in the skin's space at once,
    // where BuildBonePalette multiplies them one by one.
    GatherBones(root, tbones, qbones, intoSkin.position, intoSkin.orientation);

    // The model may have more nodes than the bone map has entries. The cut keeps the index valid
    // for both.
    tbones.count = std::min(tbones.count, node->m_boneMap.count);
    rbones.count = 0;
    for (int i = 0; i < tbones.count; i++) {
        const Pose movement = BoneMovement(*node, i, {tbones[i], qbones[i]});
        // Entry i has been read by now, so the list can be reused for the result.
        tbones[i] = movement.position;
        rbones.Add(movement.orientation.getmatrix());
    }
    ExecuteSkinTransforms(node, tbones, rbones, skin);
}

void ExecuteSkinTransforms(MdlNodeSkin* node, List<Vector>& positions, List<Matrix>& rotations,
                           PartSkin* skin) {
    // The palette must be complete before DrawUnlit, which blends with it.
    for (int i = 0; i < positions.count; i++)
        if (node->m_boneMap[i] >= 0)
            StoreBone(node->m_boneMap[i], rotations[i], positions[i]);

    const ScopedSidedness sides(skin->Material());
    DrawUnlit(skin, SkinVertices(*node));
    D3DRender::EnableClientState(Zyphra::ClientTexCoords);
}
