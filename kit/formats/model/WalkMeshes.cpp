/*
 * Writes a walk mesh as ordinary mesh fields followed by a binary tree of boxes around its faces.
 * WriteContent makes one leaf for each triangle, and WriteBox splits the leaves in place and
 * writes the tree from the top down. The leaves carry their face numbers because the splitting
 * reorders them.
 */
#include "kit/formats/model/Meshes.h"

namespace kit::model {

namespace {

// Keeps the boxes of level ground from being flat, and rays along an edge from slipping between two.
constexpr float Margin = 0.001f;
// Six floats and four 32-bit fields: 24 + 16 bytes. It has to match what WriteBox puts into a box.
constexpr size_t BoxRecordSize = 40;

struct Leaf {
    int32_t face;
    Bounds bounds;
};

Vec3 CenterOf(const Leaf& leaf) {
    return (leaf.bounds.min + leaf.bounds.max) * 0.5f;
}

int LongestAxis(std::span<const Leaf> leaves) {
    Bounds centers;
    for (const Leaf& leaf : leaves)
        centers.Add(CenterOf(leaf));
    const Vec3 size = centers.max - centers.min;
    // On a tie x goes before y, and y before z.
    return size.x >= size.y && size.x >= size.z ? 0 : size.y >= size.z ? 1 : 2;
}

// Halves the faces along their longest axis until each box holds one. Returns the offset of the box.
uint32_t WriteBox(Image& image, std::span<Leaf> leaves) {
    // Reserved before the children are written, so a box precedes them in the image; its content
    // follows once their offsets are known.
    const uint32_t offset = image.Reserve(BoxRecordSize);
    Bounds bounds;
    for (const Leaf& leaf : leaves) {
        bounds.Add(leaf.bounds.min);
        bounds.Add(leaf.bounds.max);
    }

    Record box;
    box.Vector(bounds.min - Vec3{Margin, Margin, Margin}).Vector(bounds.max + Vec3{Margin, Margin, Margin});
    if (leaves.size() == 1) {
        box.U32(0).U32(0).U32(leaves[0].face).U32(0);
    } else {
        const int axis = LongestAxis(leaves);
        const size_t half = leaves.size() / 2;
        // Only partitions the leaves. The face number settles equal centres, so the split is well
        // defined; 5 leaves become 2 and 3.
        std::ranges::nth_element(leaves, leaves.begin() + half, {}, [&](const Leaf& leaf) {
            return std::pair(CenterOf(leaf)[axis], leaf.face);
        });
        box.U32(WriteBox(image, leaves.first(half)));
        // An inner box has -1 for its face and its axis as a bit: 1, 2 or 4.
        box.U32(WriteBox(image, leaves.subspan(half))).U32(-1).U32(1 << axis);
    }
    image.Place(offset, box.Take());
    return offset;
}

} // namespace

NodeType WriteContent(NodeOutput& out, const WalkMesh& ground) {
    const ModelMesh mesh{.positions = ground.positions,
                         .indices = ground.indices,
                         .texCoords = {{{}, ground.lightmapCoords}},
                         .render = false,
                         .lightmap = ground.lightmap};
    WriteMeshFields(out, mesh, {.drawn = false, .surfaces = ground.surfaces});

    std::vector<Leaf> leaves;
    for (const Triangle& triangle : TrianglesOf(mesh)) {
        leaves.push_back({static_cast<int32_t>(leaves.size()), {}});
        for (const uint16_t vertex : triangle)
            leaves.back().bounds.Add(mesh.positions[vertex]);
    }
    // WriteBox needs at least one leaf, since an empty span would never reach the case that ends
    // the recursion.
    out.fields.U32(leaves.empty() ? 0 : WriteBox(out.image, leaves));
    out.image.List(out.fields, ground.positions);
    out.image.List(out.fields, ground.lightmapCoords);
    out.image.List(out.fields, ground.puddleFaces);
    return NodeType::WalkMesh;
}

} // namespace kit::model
