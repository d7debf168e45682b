/*
 * Binds the vertices of a figure's shapes to bones and gathers the shapes into meshes. MakeSkins
 * sends a piece to the shadow caster, to a visible skin, to both or to neither, as its traits say.
 * Either way Weigh finds the weights from the distances to the piece's owners, or from a height
 * where "below" is set. Weights run parallel to the vertices of a mesh, so both must grow in the
 * same order.
 */
#include "kit/figures/Skin.h"

#include "kit/props/Meshes.h"

#include <utility>

namespace kit::figures {

namespace {

constexpr float UsualSoftness = 0.015f;
// Keeps the divisions by the softness away from zero when a shape asks for hard borders.
constexpr float LeastSoftness = 1e-4f;
// By distance, this drops a bone that is about 3.9 times the softness farther than the nearest, or
// 0.059 at the usual softness.
constexpr float LeastWeight = 0.02f;
// The engine's skinning without vertex programs reads no more.
constexpr size_t MostBones = 3;

float DistanceToSegment(Vec3 point, Vec3 from, Vec3 to) {
    const Vec3 along = to - from;
    // A bone without length would give 0 / 0 here, so it counts as a point.
    const float share = Length(along) > 0 ? Dot(point - from, along) / Dot(along, along) : 0;
    return Length(point - (from + along * std::clamp(share, 0.0f, 1.0f)));
}

float Softness(const shapes::Piece& piece) {
    return std::max(piece.traits.Number("soft", UsualSoftness), LeastSoftness);
}

// The first bone has what lies below a height, and the second the rest. Distances can't part two lips.
std::vector<BoneWeight> WeighByHeight(const Skeleton& skeleton, const shapes::Piece& piece, float depth) {
    const std::vector<int> bones = skeleton.Owners(piece.traits, piece.where);
    if (bones.size() != 2)
        piece.where.Fail("a shape with \"below\" is on two bones");
    // The blend lies wholly below the height. With a softness of 0.01, a point 0.006 below it has
    // 0.6 of the first bone and 0.4 of the second; from the height upwards the second has all.
    const float share = std::clamp(depth / Softness(piece), 0.0f, 1.0f);
    std::vector<BoneWeight> weights{{skeleton[bones[0]].node, share}, {skeleton[bones[1]].node, 1 - share}};
    std::erase_if(weights, [](const BoneWeight& bone) { return bone.weight <= LeastWeight; });
    return weights;
}

// The nearest bone has the weight 1, and the others less the farther they are.
std::vector<BoneWeight> Weigh(const Skeleton& skeleton, const shapes::Piece& piece, Vec3 point) {
    if (const shapes::Value* height = piece.traits.Find("below"))
        return WeighByHeight(skeleton, piece, height->Number() - point.z);
    std::vector<std::pair<float, int>> distances;
    float favour = piece.traits.Number("favour", 0);
    for (const int bone : skeleton.Owners(piece.traits, piece.where)) {
        const float distance = DistanceToSegment(point, skeleton[bone].rest.position, skeleton.EndOf(bone));
        // The exchange spends the favour on the first owner named. A distance may become negative,
        // which does no harm, as the weights use differences.
        distances.emplace_back(distance - std::exchange(favour, 0.0f), bone);
    }
    if (distances.empty())
        piece.where.Fail("the shape is on no bone");
    std::ranges::sort(distances);

    const float softness = Softness(piece);
    std::vector<BoneWeight> weights;
    // At the usual softness, a bone 0.015 farther than the nearest weighs 0.37, and one 0.06
    // farther would weigh 0.018 and is dropped. The weights aren't scaled to a sum of 1 here.
    for (const auto& [distance, bone] : distances)
        if (const float weight = std::exp((distances[0].first - distance) / softness);
            weight > LeastWeight && weights.size() < MostBones)
            weights.push_back({skeleton[bone].node, weight});
    return weights;
}

// A shadow volume tears open at any seam, so corners at one spot become one vertex.
void AddCaster(ModelMesh& caster, const Skeleton& skeleton, const shapes::Piece& piece) {
    // New for each piece, so pieces that touch aren't welded to each other and each must be closed
    // by itself.
    std::map<shapes::Spot, uint16_t> welded;
    std::map<std::pair<uint16_t, uint16_t>, int> edges;
    for (const shapes::Triangle& triangle : piece.triangles) {
        std::array<uint16_t, 3> corners;
        for (size_t k = 0; k < 3; ++k) {
            const Vec3 point = piece.vertices[triangle[k]].position;
            const auto [entry, isNew] =
                welded.try_emplace(shapes::SpotOf(point), static_cast<uint16_t>(caster.positions.size()));
            if (isNew) {
                caster.positions.push_back(point);
                caster.weights.push_back(Weigh(skeleton, piece, point));
            }
            caster.indices.push_back(corners[k] = entry->second);
        }
        for (size_t k = 0; k < 3; ++k) {
            const uint16_t from = corners[k], to = corners[(k + 1) % 3];
            // Neighbours in a closed shape run along their common edge in opposite directions, so
            // its sum is 0: 0 to 1 adds 1, and 1 to 0 takes it away. An open edge leaves a rest,
            // and so do two neighbours wound in different senses.
            edges[std::minmax(from, to)] += (from < to) - (to < from);
        }
    }
    if (std::ranges::any_of(edges, [](const auto& edge) { return edge.second != 0; }))
        piece.where.Fail("only a closed shape can cast a shadow");
}

} // namespace

std::vector<ModelMesh> MakeSkins(Job& job, const Skeleton& skeleton,
                                 const std::vector<shapes::Piece>& pieces) {
    MeshGatherer gatherer(job);
    ModelMesh caster{.shadow = Shadow::Always, .render = false, .hittable = false};
    for (const shapes::Piece& piece : pieces) {
        // Comes before the test for "hidden", so an unseen shape can still cast the shadow.
        if (piece.traits.Number("shadow", 0) != 0)
            AddCaster(caster, skeleton, piece);
        if (piece.traits.Number("hidden", 0) != 0)
            continue;
        ModelMesh& skin = gatherer.Add(piece);
        for (const shapes::Vertex& vertex : piece.vertices)
            skin.weights.push_back(Weigh(skeleton, piece, vertex.position));
    }
    std::vector<ModelMesh> skins = gatherer.Take();
    if (!caster.positions.empty())
        skins.push_back(std::move(caster));
    return skins;
}

} // namespace kit::figures
