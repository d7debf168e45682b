#pragma once

// The steps of the model writer.

#include "kit/formats/model/ModelImage.h"
#include "kit/formats/model/NodeTree.h"

namespace kit::model {

enum class NodeType : uint32_t {
    Dummy = 0x1,
    Light = 0x3,
    Emitter = 0x5,
    Camera = 0x9,
    Reference = 0x11,
    Mesh = 0x21,
    Skin = 0x61,
    WalkMesh = 0x221,
    Trigger = 0x401,
    WeaponTrail = 0x821,
    Gob = 0x1001,
    Collision = 0x2001,
    Cloth = 0x4021,
    Sphere = 0x6001,
    Capsule = 0xA001,
    DanglyBone = 0x20001,
    Lozenge = 0x22001,
    Animated = 0x40001,
};

// The node whose content is being written, and the fields that follow its base record.
struct NodeOutput {
    Image& image;
    const NodeTree& tree;
    int index;
    Record fields{};
};

// Each writes the fields of its kind and returns the kind's id.
NodeType WriteContent(NodeOutput& out, const ModelMesh& mesh);
NodeType WriteContent(NodeOutput& out, const WalkMesh& mesh);
NodeType WriteContent(NodeOutput& out, const Cloth& cloth);
NodeType WriteContent(NodeOutput& out, const WeaponTrail& trail);
NodeType WriteContent(NodeOutput& out, const ModelLight& light);
NodeType WriteContent(NodeOutput& out, const Emitter& emitter);
NodeType WriteContent(NodeOutput& out, const Reference& reference);
NodeType WriteContent(NodeOutput& out, const GobNode& gob);
NodeType WriteContent(NodeOutput& out, const CollisionVolume& volume);
NodeType WriteContent(NodeOutput& out, const DanglyBone& bone);
inline NodeType WriteContent(NodeOutput&, Dummy) {
    return NodeType::Dummy;
}
inline NodeType WriteContent(NodeOutput&, CameraNode) {
    return NodeType::Camera;
}
inline NodeType WriteContent(NodeOutput&, TriggerNode) {
    return NodeType::Trigger;
}

// A node's kind and fields, before its place in the image is known.
struct PendingNode {
    NodeType type;
    Bytes fields;
};

// Writes those nodes of the tree that have an entry, and returns their offsets by index.
std::map<int, uint32_t> PlaceNodes(Image& image, const NodeTree& tree,
                                   const std::map<int, PendingNode>& nodes, uint32_t treeOffset);

inline constexpr uint8_t ModelTreeKind = 2;
inline constexpr uint8_t AnimationTreeKind = 5;

// The start of a model's and of an animation's record.
Record TreeRecord(std::string_view name, uint8_t kind, uint32_t rootOffset, size_t nodeCount);

// Returns the offset of its record.
uint32_t WriteAnimation(Image& image, const NodeTree& tree, const std::map<int, PendingNode>& modelNodes,
                        const ModelAnimation& animation);

// How controllers name a value of an emitter; none for an unknown keyword.
std::optional<uint32_t> EmitterValueCode(std::string_view keyword);

} // namespace kit::model
