#pragma once

// Models with their animations, as the pair of files .mdl and .mdx.
//
//     kit::Model door{.name = "door", .nodes = {
//         {.name = "hinge", .position = {-0.5f, 0, 0}},
//         {.name = "leaf", .content = kit::BoxMesh({0, 0, 0}, {1, 0.1f, 2}, 7), .parent = "hinge"}}};
//     door.animations = {{.name = "open", .tracks = {
//         kit::OrientationTrack("hinge", {{0, {}}, {1, kit::Turn({0, 0, 1}, 90)}})}}};
//     std::vector<kit::Resource> files = kit::ModelResources(door);
//
// The writer derives whatever follows from this: boxes, numbers of nodes, face planes, shadow fins, trees of
// walk meshes, bone palettes and bind poses, and the tables of cloth. Names of nodes are unique and compared
// without case.

#include "kit/Resource.h"
#include "kit/formats/ModelNodes.h"

#include <optional>
#include <variant>

namespace kit {

using NodeContent = std::variant<Dummy, ModelMesh, WalkMesh, Cloth, WeaponTrail, ModelLight, Emitter,
                                 Reference, GobNode, CollisionVolume, DanglyBone, CameraNode, TriggerNode>;

struct ModelNode {
    std::string name{};
    NodeContent content{};
    std::string parent{}; // a node that stands earlier in the list; empty: the root
    Vec3 position{};
    Quat orientation{};
    float scale = 1;
    float maxAnimDistance = 1e10f;
};

struct TrackKey {
    float time = 0; // seconds below 256, cut to 1/256
    // 1 number, 3, or a rotation as x, y, z, w. A Bezier key has three such: value, tangent in, tangent out.
    std::vector<float> values{};
};

enum class RotationPacking { None, Bits32, Bits64 };

// The keys of one attribute of one node.
struct Track {
    std::string node{};
    // "position", "orientation", "scale"; of a mesh "alpha", "selfillumcolor", "m_fTextureWCoord"; of a light
    // "color", "radius", "multiplier", "shadowradius", "shadowcolor", "verticaldisplacement",
    // "rimlightColor"; of a gob node "m_fAccuracyMultiplier"; of an emitter any of its values, its three
    // colours, and "detonate".
    std::string attribute{};
    std::vector<TrackKey> keys{};
    bool bezier = false;
    bool fromRest = true; // positions are added to the node's own; rotations never are
    RotationPacking packing = RotationPacking::None;
};

Track PositionTrack(std::string node, const std::vector<std::pair<float, Vec3>>& offsets);
Track OrientationTrack(std::string node, const std::vector<std::pair<float, Quat>>& orientations);
Track NumberTrack(std::string node, std::string attribute,
                  const std::vector<std::pair<float, float>>& numbers);
Track VectorTrack(std::string node, std::string attribute,
                  const std::vector<std::pair<float, Vec3>>& vectors);

struct AnimationEvent {
    float time = 0;
    std::string name{};
    int32_t value = 0;
};

struct ModelAnimation {
    std::string name{};
    float length = 1;
    std::vector<Track> tracks{};
    std::vector<AnimationEvent> events{};
    float transition = 0.25f;
    bool movesObject = false; // it animates a gob node
    bool sensitive = false;
    std::string root{}; // empty: the model's

    // In a talk animation: the frame (1/24 s) of a node's dedicated pose. Nodes not named here have 6.
    std::map<std::string, int32_t> visemeIndices{};
};

struct Model {
    enum Flag : uint16_t {
        Effect = 0x0001,
        NotHitByScene = 0x0002,
        Character = 0x0004,
        AlwaysAnimated = 0x0008,
        AlwaysVisible = 0x0020,
        AlwaysProcessed = 0x0040,
        Room = 0x0100,
        PointInRooms = 0x0400,
        LitAsShadowedRoomObject = 0x0800,
        FirstBucket = 0x2000,
        Selector = 0x4000,
        LateTransparent = 0x8000,
    };

    std::string name{};

    // The root is a dummy named like the model, unless the first node has that name and no parent.
    std::vector<ModelNode> nodes{};
    std::vector<ModelAnimation> animations{};

    // The model whose animations this one inherits: they drive the nodes that have the same names and
    // ancestors. It is only borrowed, and isn't written. `supermodelName` alone names one without matching
    // the nodes.
    const Model* supermodel = nullptr;
    std::string supermodelName{};

    uint16_t flags = 0;
    bool fog = true;
    int32_t shadowMode = 1; // 0 off, 1 full, 2 half
    float animationScale = 1;
    std::string animationRoot{}; // empty: the root
    std::vector<std::pair<std::string, std::string>> transitionSnaps{};
    std::optional<Bounds> bounds{}; // none: around the meshes and collision volumes at rest
};

struct ModelFiles {
    Bytes mdl;
    Bytes mdx; // empty for a model without vertices
};

ModelFiles WriteModel(const Model& model);

// The .mdl and, unless it is empty, the .mdx.
std::vector<Resource> ModelResources(const Model& model);

} // namespace kit
