#pragma once

// The bones of a figure at rest, in the figure's space: it stands on the origin and faces +y, so +x is its
// right. kit/figures/README.md describes the statements that make them.

#include "kit/formats/Model.h"
#include "kit/shapes/Builder.h"

namespace kit::figures {

// The node whose keys move the whole figure.
constexpr const char* Travel = "travel";

struct Bone {
    // What a pose says about the bone.
    enum class Kind {
        Joint,   // how it turns and shifts
        Foot,    // where it stands; the two bones above it follow
        Hand,    // where it reaches; the two bones above it follow
        Grip,    // where the weapon points; the hand above it follows
        Passive, // nothing: it is a hook, or it swings by itself
    };

    std::string name{}; // in sources; that of a paired bone ends in R or L
    std::string node{}; // in the model
    Kind kind = Kind::Joint;
    int parent = -1;
    Placement rest{};
    std::optional<Vec3> span{}; // from its joint to its end; without it, the bone ends at its first child
    NodeContent content{};
    float heel = 0, toe = 0; // how far the sole of a foot reaches along y
    std::string volume{};    // the name of the collision capsule around it, if it has one
    float radius = 0;
};

class Skeleton {
public:
    // The builder then adds to the skeleton, which must live as long as it does.
    void AddStatements(shapes::Builder& builder);

    const Bone& operator[](int index) const { return m_bones[index]; }
    int Size() const { return static_cast<int>(m_bones.size()); }

    // -1 when there is none.
    int Find(std::string_view name) const;
    // The bone of that name, or else the right and the left one of a pair. Refuses any other name.
    std::vector<int> FindAll(const SourcePlace& where, const std::string& name) const;
    // The other bone of a pair, or the bone itself.
    int Opposite(int index) const;
    Vec3 EndOf(int index) const;

    // The bones that the statements around a shape or a fitting have named.
    std::vector<int> Owners(const shapes::Values& traits, const SourcePlace& where) const;
    // The same where only one may be named; -1 for none.
    int Owner(const shapes::Values& traits, const SourcePlace& where) const;

    // The travel node, the bones and their capsules.
    std::vector<ModelNode> Nodes() const;

private:
    Bone Begin(shapes::Call& call, Bone::Kind kind) const;
    void Finish(shapes::Call& call, Bone bone);
    void ReadBone(shapes::Call& call);
    void ReadSwing(shapes::Call& call);
    void ReadOn(shapes::Call& call) const;
    void ReadMove(shapes::Call& call);
    void Move(int index, Vec3 by);

    std::vector<Bone> m_bones; // parents stand before their children
};

// The shortest turn from one direction to another.
Quat Arc(Vec3 from, Vec3 to);

} // namespace kit::figures
