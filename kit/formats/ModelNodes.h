#pragma once

// What a node of a model (Model.h) can hold. Lengths are metres in the node's own frame.

#include "kit/Geometry.h"

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace kit {

struct BoneWeight {
    std::string bone; // a node of the model
    float weight = 1;
};

// Which shadow modes of an object a mesh casts in.
enum class Shadow : uint8_t { None = 0, Full = 1, Half = 2, Always = 3 };

// Triangles are counter-clockwise, seen from outside. Each list of vertex data is empty or as long as
// `positions`, of which there may be 32,767.
struct ModelMesh {
    std::vector<Vec3> positions{};
    std::vector<uint16_t> indices{};
    int32_t material = -1;                        // the id of a material resource, or none
    std::vector<Vec3> normals{};                  // empty: the average of the faces at each vertex
    std::array<std::vector<Vec2>, 4> texCoords{}; // set 0 is always written; set 1 places the lightmap
    std::vector<uint32_t> colors{};               // 0xAARRGGBB
    std::vector<float> alphas{};
    bool tangents = false; // for bump maps; derived from set 0

    // With weights the mesh is a skin. A vertex keeps its four heaviest bones, scaled to a sum of 1.
    std::vector<std::vector<BoneWeight>> weights{};

    // A caster must be closed. It gets flat normals and a fin at each edge, so a round thing wants a coarse
    // caster of its own that isn't rendered. A skin that is rendered stays as it is, and casts less exactly.
    Shadow shadow = Shadow::None;
    bool render = true;
    bool hittable = true;
    bool background = false;
    bool beaming = false;
    std::string lightmap{}; // a texture name of at most 15 characters
    Vec2 scroll{};          // added to set 0 in each frame
    int32_t transparencyHint = 0;
    int32_t materialGroup = 0;
    Vec3 selfIllumination{};
    float alpha = 1;
    float textureW = 0;

    bool strip = false;                 // the indices are one strip instead of a list
    bool indicesAsDrawCommands = false; // they are stored in the .mdx, as the console wants them
};

// A square in the plane z = 0 that faces up, with (0, 0) of the texture at its -x, -y corner.
ModelMesh QuadMesh(float halfSide = 1, int32_t material = -1);
// A closed box with the whole texture on each side.
ModelMesh BoxMesh(Vec3 min, Vec3 max, int32_t material = -1);
// The parallelogram from `origin` along both edges, facing across × along. Its vertices stand row by row.
ModelMesh GridMesh(Vec3 origin, Vec3 across, Vec3 along, int columns, int rows, int32_t material = -1);

// The ground of a room. It isn't drawn; its tree of boxes is derived.
struct WalkMesh {
    std::vector<Vec3> positions{};
    std::vector<uint16_t> indices{};
    std::vector<int32_t> surfaces{1}; // the surface material of each face, or one for all
    std::vector<int32_t> puddleFaces{};
    std::string lightmap{}; // with its coordinates, it lights the grass
    std::vector<Vec2> lightmapCoords{};
};

// Each edge of the mesh keeps its length, so the sheet must share its vertices between faces.
struct Cloth {
    ModelMesh mesh{};
    std::vector<uint16_t> pinned{}; // vertices that keep their place
    std::string pinnedTo{};         // the node that carries them; empty: the cloth's parent
    std::vector<std::string> colliders{};
    Vec3 gravity{0, 0, -9.8f};
    float friction = 0.05f;
    int32_t accuracy = 2;
    float windMultiplier = 1;
};

struct WeaponTrail {
    // 0 to 1 is the blade's inner edge, 2 to 3 its outer one.
    std::array<Vec3, 4> points{{{0, 0, 0}, {0, 0, 1}, {0.1f, 0, 0}, {0.1f, 0, 1}}};
    std::array<Vec2, 4> texCoords{{{0, 0}, {0, 1}, {1, 0}, {1, 1}}};
    int32_t material = -1;
    bool additive = false;
    bool splines = true;
    float taper = 0.4f;
    float segmentInterval = 0.007f;
    float segmentLife = 0.2f;
    float minDeltaT = 0.01f;
};

struct LensFlare {
    std::string texture{};
    float size = 1;
    float position = 0;
    Vec3 colorShift{};
};

struct ModelLight {
    Vec3 color{1, 1, 1};
    float radius = 10;
    float multiplier = 1;
    int32_t priority = 5;
    bool ambientOnly = false;
    bool sceneAmbientOnly = false;
    int32_t affectType = 2;
    bool fading = true;
    Vec3 rimColor{};
    bool shadow = true;
    Vec3 shadowColor{};
    float shadowRadius = -1;
    float verticalDisplacement = 0;
    float shadowFadeStart = 0.3f;
    float shadowFadeEnd = 1;
    float shadowAlpha = 0.65f;
    std::vector<LensFlare> flares{};
    float flareRadius = 0;
    bool flareHitCheck = true;
};

struct Emitter {
    enum Flag : uint32_t {
        PointToPoint = 0x1,
        BezierPath = 0x2,
        AffectedByWind = 0x4,
        Tinted = 0x8,
        Bounce = 0x10,
        RandomStartFrame = 0x20,
        Inherit = 0x40,
        InheritVelocity = 0x80,
        InheritLocal = 0x100,
        Splat = 0x200,
        InheritPart = 0x400,
        RandomFrameOrder = 0x1000,
        Distortion = 0x2000,
        AlwaysAnimates = 0x4000,
        SortedAsObject = 0x8000,
        SortedAsParticles = 0x10000,
    };

    std::string update = "Fountain";
    std::string render = "Normal";
    std::string blend = "Normal";
    std::string texture{};

    // The numbers that animations can change, by their keywords: {{"birthrate", 10}, {"lifeExp", 2}}. Those
    // not given are 0, except the three percentages (255), "blurlength" and "numcontrolpts" (1).
    std::map<std::string, float> values{};
    Vec3 colorStart{1, 1, 1};
    Vec3 colorMid{1, 1, 1};
    Vec3 colorEnd{1, 1, 1};
    uint32_t flags = 0;

    std::string chunkModel{};
    int32_t spawnType = 0;
    bool loop = false;
    int32_t xGrid = 1;
    int32_t yGrid = 1;
    bool frameBlending = false;
    bool twoSided = false;
    int16_t renderOrder = 0;
    float deadSpace = 0;
    float initialRandomRotation = 0;
    int32_t detonateCode = -1;
    float blastRadius = 0;
    float blastLength = 0;
    int32_t branches = 0;
    int32_t controlPointSmoothing = 0;
    std::vector<Vec3> batchPositions{};
};

// Another model, which becomes an object attached here.
struct Reference {
    std::string model{};
    std::string animation = "default";
    bool reattachable = false;
    float randomSpeed = 0;
    float randomStartTime = 0;
    float scale = 1;
    std::string lightmapPrefix{};
};

// Animating this node moves the whole object.
struct GobNode {
    bool movesObject = true;
    bool billboard = false;
    Vec3 billboardAxis{};
    float frictionMultiplier = 1;
    float accuracyMultiplier = 1;
    float gravityMultiplier = 1;
};

// One point makes a sphere, two a capsule, three a lozenge, and none a volume of no shape.
struct CollisionVolume {
    std::vector<Vec3> points{Vec3{}};
    float radius = 0.5f;
    float clothRadius = 0.5f;
    bool roomsOnly = false;
    bool blocksLensFlares = true;
};

// A pendulum along the node's x axis.
struct DanglyBone {
    float length = 1;
    float mass = 1;
    float radius = 0.1f;
    float damping = 1;
    float dampingVariance = 0;
    float coneDegrees = 180;
    Vec3 localGravity{};
    Vec3 globalGravity{0, 0, -9.8f};
    bool localCollisions = false;
    std::vector<std::string> colliders{};
};

struct Dummy {};
struct CameraNode {};
struct TriggerNode {};

} // namespace kit
