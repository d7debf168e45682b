/*
 * Assembles a whole model into two byte blocks, one with the records and one with the vertex data.
 * WriteModel first has WriteContent turn each node's content into fields, then PlaceNodes joins
 * them with the common node part and links the nodes by offset. Animations, bounds, names and
 * snaps follow, and the model record goes last into the room reserved for it at offset 0, since it
 * needs the offsets of all the rest. All steps share one image.
 */
#include "kit/formats/model/Records.h"

namespace kit {

namespace model {

std::map<int, uint32_t> PlaceNodes(Image& image, const NodeTree& tree,
                                   const std::map<int, PendingNode>& nodes, uint32_t treeOffset) {
    // The bytes written before node.fields: 8 for type and numbers, 8 for tree and parent, 12 for
    // position, 16 for rotation, 8 for the children and 8 for scale and distance. A field added to
    // the record must be added here too.
    constexpr size_t BaseSize = 60;
    std::map<int, uint32_t> offsets;
    // Room for all nodes is reserved before any is written, because parents and children point at
    // each other and both offsets must be known.
    for (const auto& [index, node] : nodes)
        offsets[index] = image.Reserve(BaseSize + node.fields.size());

    for (const auto& [index, node] : nodes) {
        const TreeNode& place = tree[index];
        std::vector<uint32_t> children;
        // The nodes given may be only some of the tree, and children that aren't among them are
        // left out.
        for (const int child : place.children)
            if (offsets.contains(child))
                children.push_back(offsets[child]);

        Record record;
        record.U32(static_cast<uint32_t>(node.type)).U16(place.number).U16(index);
        record.U32(treeOffset).U32(place.parent < 0 ? 0 : offsets[place.parent]);
        record.Vector(place.source->position).Rotation(place.source->orientation);
        record.U32(image.Array(children)).U32(children.size());
        record.F32(place.source->scale).F32(place.source->maxAnimDistance).Append(node.fields);
        image.Place(offsets[index], record.Take());
    }
    return offsets;
}

Record TreeRecord(std::string_view name, uint8_t kind, uint32_t rootOffset, size_t nodeCount) {
    Record record;
    record.Zeros(8); // two callbacks
    record.Name(name).U32(rootOffset).U32(nodeCount);
    record.Zeros(28); // two lists and a resource, which exist only while the game runs
    record.U8(kind).Zeros(3);
    return record;
}

} // namespace model

namespace {

using namespace model;

// Has to equal the length of the record that WriteModel gathers for offset 0, as other data
// follows right after the reserved room.
constexpr size_t ModelRecordSize = 220;
constexpr uint8_t ConsoleVersion7 = 0x87;
constexpr float SmallestRadiusWithEmitter = 40;

// Points that span what the node shows or blocks, in its own frame.
std::vector<Vec3> PointsOf(const NodeContent& content) {
    if (const auto* mesh = std::get_if<ModelMesh>(&content))
        return mesh->positions;
    if (const auto* ground = std::get_if<WalkMesh>(&content))
        return ground->positions;
    if (const auto* cloth = std::get_if<Cloth>(&content))
        return cloth->mesh.positions;
    if (const auto* trail = std::get_if<WeaponTrail>(&content))
        return {trail->points.begin(), trail->points.end()};
    std::vector<Vec3> points;
    if (const auto* volume = std::get_if<CollisionVolume>(&content))
        for (const Vec3 center : volume->points)
            for (const float sign : {-1.f, 1.f})
                points.push_back(center + Vec3{1, 1, 1} * (sign * volume->radius));
    return points;
}

Bounds BoundsAtRest(const NodeTree& tree) {
    Bounds bounds;
    for (int index = 0; index < tree.Size(); ++index)
        for (Vec3 point : PointsOf(tree[index].source->content)) {
            // Carries the point up through each parent to the root, with scale first, then
            // rotation, then position. In an unrotated node at (0, 0, 3) with scale 2, (1, 0, 0)
            // becomes (2, 0, 3).
            for (int above = index; above >= 0; above = tree[above].parent) {
                const ModelNode& node = *tree[above].source;
                point = node.position + node.orientation * (point * node.scale);
            }
            bounds.Add(point);
        }
    // A model without any points gets a small box around its origin instead of an empty one.
    return bounds.Empty() ? Bounds{{-1, -1, -1}, {1, 1, 1}} : bounds;
}

float RadiusOf(const Model& model, const Bounds& bounds) {
    // The radius is taken around the origin, not the middle of the box, so each axis counts its
    // farther side. From (-3, -1, 0) to (1, 2, 2) the reach is 3, 2 and 2, and the radius about
    // 4.1.
    const auto reach = [&](int axis) { return std::max(-bounds.min[axis], bounds.max[axis]); };
    const float radius = Length(Vec3{reach(0), reach(1), reach(2)});
    const bool emits = std::ranges::any_of(
        model.nodes, [](const ModelNode& node) { return std::holds_alternative<Emitter>(node.content); });
    return emits ? std::max(radius, SmallestRadiusWithEmitter) : radius;
}

bool ScrollsTextures(const Model& model) {
    return std::ranges::any_of(model.nodes, [](const ModelNode& node) {
        const auto* cloth = std::get_if<Cloth>(&node.content);
        // A cloth keeps its mesh inside, so its scrolling has to be looked up there.
        const auto* mesh = cloth ? &cloth->mesh : std::get_if<ModelMesh>(&node.content);
        return mesh && (mesh->scroll.x != 0 || mesh->scroll.y != 0);
    });
}

void WriteSnaps(Image& image, Record& record, const Model& model, const NodeTree& tree,
                const std::map<int, uint32_t>& offsets) {
    Record snaps;
    for (const auto& [fromName, toName] : model.transitionSnaps) {
        const int from = tree.IndexOf(fromName), to = tree.IndexOf(toName);
        // Where the first node stands in the frame of the second, by their placements in the tree.
        // The offsets must come from PlaceNodes, so this can't run earlier.
        const Placement relative = Inverse(tree[to].world) * tree[from].world;
        snaps.U32(offsets.at(from)).U32(offsets.at(to));
        snaps.Vector(relative.position).Rotation(relative.orientation);
    }
    Image::List(record, image.Array(snaps.Take()), model.transitionSnaps.size());
}

} // namespace

ModelFiles WriteModel(const Model& model) {
    const NodeTree tree(model);
    Image image;
    // The first reservation, so that the model record lies at offset 0. That is also the tree
    // offset which PlaceNodes gets below.
    image.Reserve(ModelRecordSize);

    std::map<int, PendingNode> nodes;
    std::vector<std::string> names;
    for (int index = 0; index < tree.Size(); ++index) {
        NodeOutput out{image, tree, index};
        const NodeType type = std::visit([&](const auto& content) { return WriteContent(out, content); },
                                         tree[index].source->content);
        // The fields are kept apart from the image for now, because their length decides how much
        // room a node gets.
        nodes[index] = {type, out.fields.Take()};
        names.push_back(tree[index].source->name);
    }
    const std::map<int, uint32_t> offsets = PlaceNodes(image, tree, nodes, 0);

    std::vector<uint32_t> animations;
    for (const ModelAnimation& animation : model.animations)
        animations.push_back(WriteAnimation(image, tree, nodes, animation));

    // Bounds given with the model win over those measured from its nodes, and the radius follows
    // whichever is used.
    const Bounds bounds = model.bounds ? *model.bounds : BoundsAtRest(tree);
    Record record = TreeRecord(model.name, ModelTreeKind, offsets.at(0), names.size());
    record.U16(model.flags).U8(model.fog).U8(0).U32(0);
    image.List(record, animations);
    record.U32(0);
    record.Vector(bounds.min).Vector(bounds.max).F32(RadiusOf(model, bounds));
    record.U32(model.shadowMode).F32(model.animationScale);
    // A linked supermodel gives its own name; the separate name counts only when there is no link.
    record.Name(model.supermodel ? model.supermodel->name : model.supermodelName);
    record.U32(offsets.at(tree.IndexOf(model.animationRoot))).Zeros(16);
    image.StringList(record, names);
    record.U32(ScrollsTextures(model));
    WriteSnaps(image, record, model, tree, offsets);
    image.Place(0, record.Take());

    // A header of 20 bytes precedes the image. Offsets in the image count from its own start, so
    // offset 0 is byte 20 of the file.
    ByteWriter mdl;
    mdl.U16(0).U8(ConsoleVersion7).U8(0);
    mdl.U32(image.Contents().size()).U32(image.vertexData.Size()).U32(0).U32(0).Append(image.Contents());
    return {mdl.Take(), image.vertexData.Take()};
}

std::vector<Resource> ModelResources(const Model& model) {
    ModelFiles files = WriteModel(model);
    std::vector<Resource> resources{Resource(model.name + ".mdl", std::move(files.mdl))};
    // Models that wrote no vertex data come as a single resource.
    if (!files.mdx.empty())
        resources.emplace_back(model.name + ".mdx", std::move(files.mdx));
    return resources;
}

} // namespace kit
