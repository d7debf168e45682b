// The post-processing of a skin: its weights follow the welded vertices, and in the second pass the names of
// their bones become slots of its palette.

#include "engine/models/MeshVertices.h"
#include "engine/models/processing/PostProcess.h"
#include "engine/models/processing/TextMesh.h"
#include "engine/shading/VertexPrograms.h"
#include "platform/text/Ascii.h"

namespace {

constexpr int NoBone = -1;

// Depth first: all nodes of the model or, below a room object, the root and that object's.
List<MdlNode*> BonesOf(MdlNode* root, MdlNode* roomObject) {
    List<MdlNode*> bones;
    if (roomObject)
        bones.Add(root);
    MakeInlineNodeList(roomObject ? roomObject : root, bones);
    return bones;
}

// The word "root" names the root, whatever that is called.
int FindNodeIndexDFS(const List<MdlNode*>& bones, const std::string& name) {
    if (EqualsIgnoringCase(name, "root"))
        return 0;
    for (int index = 0; index < bones.count; ++index)
        if (EqualsIgnoringCase(name, bones[index]->TranslateNodeName()))
            return index;
    return NoBone;
}

void RecordBindPose(MdlNodeSkin& skin, const List<MdlNode*>& bones) {
    const Pose fromModel = RestPoseOf(skin).Inverse();
    for (const MdlNode* bone : bones) {
        const Pose inverse = (fromModel * RestPoseOf(*bone)).Inverse();
        skin.m_referencePositions.Add(inverse.position);
        skin.m_referenceOrientations.Add(inverse.orientation);
        skin.m_boneMap.Add(NoBone);
    }
}

// Slots are handed out in the order of first use. A bone that finds the palette full gets none.
int SlotOf(MdlNodeSkin& skin, int bone, int& slotsUsed) {
    if (bone == NoBone)
        return NoBone;
    if (skin.m_boneMap[bone] == NoBone && slotsUsed < MdlNodeSkin::PaletteSize) {
        skin.m_bonePalette[slotsUsed] = static_cast<int16_t>(bone);
        skin.m_boneMap[bone] = static_cast<int16_t>(slotsUsed++);
    }
    return skin.m_boneMap[bone];
}

} // namespace

void MdlNodeSkin::InternalPostProcess(int pass, MdlNode* roomObject) {
    MdlNodeTriMesh::InternalPostProcess(pass, roomObject);
    if (m_vertexCount == 0)
        weights = {};
    if (pass == ModelPass && weights.count > 0)
        PostProcessBones(roomObject);
}

void MdlNodeSkin::InternalCreateProcessedVertices() {
    m_textRecord->colors.clear(); // The vertices of a skin have none.
    MdlNodeTriMesh::InternalCreateProcessedVertices();
    List<SkinVertexWeight> welded;
    for (const int raw : m_textRecord->rawOfVertex)
        welded.Add(weights[raw]);
    weights = std::move(welded);
}

void MdlNodeSkin::PostProcessBones(MdlNode* roomObject) {
    const List<MdlNode*> bones = BonesOf(m_tree->m_root, roomObject);
    RecordBindPose(*this, bones);

    MeshVertices out(*this, MeshVertices::Access::Write);
    int slotsUsed = 0;
    for (int vertex = 0; vertex < out.Count(); ++vertex) {
        const SkinVertexWeight& named = weights[vertex];
        std::array<float, SkinVertexWeight::MaxBones> amounts{};
        std::array<int16_t, SkinVertexWeight::MaxBones> rows{};
        for (int place = 0; place < SkinVertexWeight::MaxBones; ++place) {
            if (named.weights[place] == 0)
                continue;
            if (const int slot = SlotOf(*this, FindNodeIndexDFS(bones, named.names[place]), slotsUsed);
                slot != NoBone) {
                amounts[place] = named.weights[place];
                rows[place] = static_cast<int16_t>(VertexProgram::GetStartingConstantForBone(slot));
            }
        }
        out.Set(vertex, m_weightsOffset, amounts);
        out.Set(vertex, m_boneIndexOffset, rows);
    }
    weights = {};
}
