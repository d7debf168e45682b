// Merges the raw vertices that coincide, for a text whose reader has asked for it. `groups` gives the new
// number of each raw vertex; the new numbers appear in rising order.

#include "engine/models/ModelNodes.h"
#include "engine/models/ModelRegistry.h"
#include "engine/models/processing/TextMesh.h"

namespace {

// Each raw vertex is matched with the earlier ones, and either joins the group of its nearest twin
// or opens a new group. The per-vertex lists are then averaged down to one entry per group, and
// faces and cloth constraints are renumbered to match. The finished groups drive both steps, so
// the raw lists must stay untouched until the last twin has been found. Skins add their weights to
// the comparison and to the averaging.
std::vector<float> GroupSizes(const List<int>& groups) {
    std::vector<float> sizes(std::ranges::max(groups) + 1);
    for (const int group : groups)
        ++sizes[group];
    return sizes;
}

template <class T>
void AverageByGroup(std::vector<T>& values, const List<int>& groups) {
    // An empty list means that the mesh lacks this property; any other needs one value per raw
    // vertex. Groups {0, 1, 0} with the values 2, 5 and 4 give the sums 6 and 5, and so the
    // averages 3 and 5.
    if (values.empty())
        return;
    const std::vector<float> sizes = GroupSizes(groups);
    std::vector<T> sums(sizes.size());
    for (int raw = 0; raw < groups.count; ++raw)
        sums[groups[raw]] += values[raw];
    for (size_t group = 0; group < sums.size(); ++group)
        sums[group] /= sizes[group];
    values = std::move(sums);
}

// The nearest of the earlier vertices that equal this one, or -1.
int FindTwin(MdlNodeTriMesh& mesh, int raw) {
    const std::vector<Vector>& positions = mesh.m_textRecord->positions;
    int twin = -1;
    float nearest = INFINITY;
    for (int earlier = 0; earlier < raw; ++earlier) {
        const float distance = magnitudesqr(positions[raw] - positions[earlier]);
        // The distance is tested first and strictly, so the full comparison runs only for a closer
        // candidate, and the earliest wins a tie.
        if (distance < nearest && mesh.AsciiPositionsEqualDispatch(raw, earlier)) {
            nearest = distance;
            twin = earlier;
        }
    }
    return twin;
}

} // namespace

void MdlNodeTriMesh::MergeAsciiVertices() {
    // The points of a weapon trail are found by a number in the colour of a raw vertex, which
    // averaging could destroy.
    if (!g_ModelParsingFlags.m_mergeVertices || IsMdlNodeWeaponTrail())
        return;
    List<int> groups;
    int groupCount = 0;
    for (int raw = 0; raw < std::ssize(m_textRecord->positions); ++raw) {
        const int twin = FindTwin(*this, raw);
        // A twin is always earlier, so its group is known. If only vertex 2 has a twin, vertex 0,
        // four vertices get {0, 1, 0, 2}. A vertex joins on the strength of its twin alone and
        // isn't compared with the rest of the group.
        groups.Add(twin < 0 ? groupCount++ : groups[twin]);
    }
    CreateMergedAsciiPositionsDispatch(groups);
    UpdateIndicesForMergedAsciiPositionsDispatch(groups);
}

bool MdlNodeTriMesh::AsciiPositionsEqualDispatch(int a, int b) {
    MdlNodeSkin* skin = AsMdlNodeSkin();
    return skin ? skin->InternalAsciiPositionsEqual(a, b) : InternalAsciiPositionsEqual(a, b);
}

bool MdlNodeTriMesh::InternalAsciiPositionsEqual(int a, int b) {
    const MdlNodeTriMesh_PostProcess& lists = *m_textRecord;
    // Both vertices index the same list, so testing it for emptiness once is enough.
    return PostProcessedVertexPositionsEqual(lists.positions[a], lists.positions[b]) &&
           (lists.colors.empty() || PostProcessedColorsEqual(lists.colors[a], lists.colors[b])) &&
           (lists.alphas.empty() || PostProcessedVertexAlphasEqual(lists.alphas[a], lists.alphas[b]));
}

bool MdlNodeSkin::InternalAsciiPositionsEqual(int a, int b) {
    return MdlNodeTriMesh::InternalAsciiPositionsEqual(a, b) &&
           PostProcessedSkinVertexWeightsEqual(weights[a], weights[b]);
}

void MdlNodeTriMesh::CreateMergedAsciiPositionsDispatch(const List<int>& groups) {
    if (MdlNodeSkin* skin = AsMdlNodeSkin())
        skin->InternalCreateMergedAsciiPositions(groups);
    else
        InternalCreateMergedAsciiPositions(groups);
}

void MdlNodeTriMesh::InternalCreateMergedAsciiPositions(const List<int>& groups) {
    AverageByGroup(m_textRecord->positions, groups);
    AverageByGroup(m_textRecord->colors, groups);
    AverageByGroup(m_textRecord->alphas, groups);
}

void MdlNodeSkin::InternalCreateMergedAsciiPositions(const List<int>& groups) {
    MdlNodeTriMesh::InternalCreateMergedAsciiPositions(groups);
    const std::vector<float> sizes = GroupSizes(groups);
    List<SkinVertexWeight> merged;
    for (int raw = 0; raw < groups.count; ++raw) {
        const int group = groups[raw];
        // New numbers appear in rising order, so a group equal to the count is met for the first
        // time. Its first vertex is copied for the other members, and its weights are cleared for
        // the sum.
        if (group == merged.count) {
            merged.Add(weights[raw]);
            merged[group].weights = {};
        }
        // Averaged slot by slot: 0.5 and 0.7 in a group of two add 0.25 and 0.35, which makes 0.6.
        for (int bone = 0; bone < SkinVertexWeight::MaxBones; ++bone)
            merged[group].weights[bone] += weights[raw].weights[bone] / sizes[group];
    }
    weights = std::move(merged);
}

void MdlNodeTriMesh::UpdateIndicesForMergedAsciiPositionsDispatch(const List<int>& groups) {
    if (MdlNodeCloth* cloth = AsMdlNodeCloth())
        cloth->InternalUpdateIndicesForMergedAsciiPositions(groups);
    else
        InternalUpdateIndicesForMergedAsciiPositions(groups);
}

// The groups are indexed unchecked, since the corners were found to be in range beforehand. A face
// whose corners fall together stays in the list: groups {0, 1, 0} turn (0, 1, 2) into (0, 1, 0).
void MdlNodeTriMesh::InternalUpdateIndicesForMergedAsciiPositions(const List<int>& groups) {
    for (MaxFace_PostProcess& face : m_textRecord->faces)
        for (int32_t& vertex : face.vertices)
            vertex = groups[vertex];
}
