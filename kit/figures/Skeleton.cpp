/*
 * Turns statements about bones into a flat list of them, and that list into the nodes of a model.
 * A bone goes through Begin, which names and places it, and Finish, which stores it before the
 * nested statements run, so a parent gets a lower index than its children. The owners' names and
 * the side of a pair reach nested statements as traits, and Owners turns the names back into
 * indices. Rest placements stay in the figure's space until Nodes puts them into that of the
 * parent.
 */
#include "kit/figures/Skeleton.h"

#include "kit/props/Fittings.h"

#include <iterator>
#include <sstream>

namespace kit::figures {

namespace {

using shapes::Call;
using Kind = Bone::Kind;

// The trait that tells all below a mirrored statement which of the two sides they are on.
constexpr const char* Side = "side";

constexpr float UsualWeight = 40;
constexpr float UsualSpring = 5;
constexpr float UsualDamping = 4;
constexpr float UsualCone = 80;

std::vector<std::string> Words(const std::string& text) {
    std::istringstream words(text);
    return {std::istream_iterator<std::string>(words), {}};
}

// "R", "L" or nothing.
std::string SideOf(const Call& call) {
    if (!call.Has("mirror"))
        return call.Traits().Word(Side);
    return call.Placement().Mirrors() ? "L" : "R";
}

// In a pair, the setting has two names: the right one and the left one.
std::string NameForSide(Call& call, std::string_view setting) {
    const auto names = Words(call.Get(setting).Word());
    const std::string side = SideOf(call);
    if (names.size() != (side.empty() ? 1 : 2))
        call.Source().Fail("\"" + std::string(setting) + "\" needs a name for each side");
    // The right name stands first: the comparison gives index 0 for R or no side, and 1 for L.
    return names[side == "L"];
}

void RunBelow(Call& call, const std::string& owners) {
    shapes::Values traits;
    traits.Set(OwnerTrait, {{}, owners, call.Source()});
    traits.Set(Side, {{}, SideOf(call), call.Source()});
    call.RunChildren(traits);
}

Vec3 ReadDirection(Call& call, std::string_view setting) {
    return call.Placement().Direction(call.Get(setting).Vector());
}

Kind ReadKind(Call& call) {
    if (!call.Has("is"))
        return Kind::Joint;
    const std::string word = call.Get("is").Word();
    if (word != "foot" && word != "hand" && word != "grip")
        call.Source().Fail("\"" + word + "\" is none of foot, hand, grip");
    return word == "foot" ? Kind::Foot : word == "hand" ? Kind::Hand : Kind::Grip;
}

} // namespace

// Cross and Dot both grow with the two lengths, so the angle needs no unit vectors: (1,0,0) and
// (0,2,0) give atan2(2, 0), which is 90 degrees about z.
Quat Arc(Vec3 from, Vec3 to) {
    const Vec3 axis = Cross(from, to);
    return Turn(axis, std::atan2(Length(axis), Dot(from, to)) / RadiansPerDegree);
}

void Skeleton::AddStatements(shapes::Builder& builder) {
    builder.AddStatement("bone", std::bind_front(&Skeleton::ReadBone, this));
    builder.AddStatement("hook", [this](Call& call) { Finish(call, Begin(call, Kind::Passive)); });
    builder.AddStatement("swing", std::bind_front(&Skeleton::ReadSwing, this));
    builder.AddStatement("on", std::bind_front(&Skeleton::ReadOn, this));
    builder.AddStatement("move", std::bind_front(&Skeleton::ReadMove, this));
}

Bone Skeleton::Begin(Call& call, Kind kind) const {
    // The rest orientation stays the identity, whatever turns stand around the statement. The
    // solver relies on it when it uses the spans between rest positions in the axes of the bones.
    Bone bone{.name = call.Word(1).Word() + SideOf(call),
              .kind = kind,
              .parent = Owner(call.Traits(), call.Source()),
              .rest = {call.Placement().origin, {}}};
    // Find returns the first match, so a second bone of the same name would be out of reach. The
    // side keeps a pair apart: "arm" becomes armR and armL.
    if (Find(bone.name) >= 0)
        call.Source().Fail("the name \"" + bone.name + "\" is taken");
    bone.node = call.Has("node") ? NameForSide(call, "node") : bone.name;
    if (call.Has("to"))
        bone.span = ReadDirection(call, "to");
    if (call.Has("volume")) {
        bone.volume = NameForSide(call, "volume") + "_Collision";
        bone.radius = call.Get("radius").Number();
    }
    return bone;
}

void Skeleton::Finish(Call& call, Bone bone) {
    m_bones.push_back(bone);
    RunBelow(call, bone.name);
}

void Skeleton::ReadBone(Call& call) {
    Bone bone = Begin(call, ReadKind(call));
    if (bone.kind == Kind::Foot) {
        const Vec2 sole = call.Get("sole").Pair();
        bone.heel = sole.x;
        bone.toe = sole.y;
    }
    if (bone.kind == Kind::Grip && (bone.parent < 0 || m_bones[bone.parent].kind != Kind::Hand))
        call.Source().Fail("a grip stands below a hand");
    // The solver's Limb climbs these three parents without a check. The loop relies on Fail not to
    // return, for its step would then index the bones with -1.
    if (bone.kind == Kind::Foot || bone.kind == Kind::Hand)
        for (int above = bone.parent, count = 0; count < 3; above = m_bones[above].parent, ++count)
            if (above < 0 || m_bones[above].kind != Kind::Joint)
                call.Source().Fail("a hand or a foot stands below three plain bones");
    Finish(call, std::move(bone));
}

// The engine's pendulum points along the x axis of its node.
void Skeleton::ReadSwing(Call& call) {
    Bone bone = Begin(call, Kind::Passive);
    const Vec3 span = ReadDirection(call, "to");
    // A span of (0,0,-0.3) turns the x axis by 90 degrees about y, and the pendulum becomes 0.3
    // long.
    bone.rest.orientation = Arc({1, 0, 0}, span);
    bone.content = DanglyBone{.length = Length(span),
                              .damping = call.Number("damping", UsualDamping),
                              .coneDegrees = call.Number("cone", UsualCone),
                              .localGravity = {call.Number("spring", UsualSpring), 0, 0},
                              .globalGravity = {0, 0, -call.Number("weight", UsualWeight)}};
    Finish(call, std::move(bone));
}

void Skeleton::ReadOn(Call& call) const {
    std::string owners;
    for (size_t i = 1; i < std::max<size_t>(call.WordCount(), 2); ++i) {
        // The bone on the statement's own side comes first, then the bone or pair as written. In a
        // right copy "arm" is armR, while "spine" without a spineR stays spine; outside a pair
        // "arm" gives both arms.
        const std::string name = call.Word(i).Word(), sided = name + SideOf(call);
        for (const int bone : FindAll(call.Source(), Find(sided) >= 0 ? sided : name))
            owners += m_bones[bone].name + " ";
    }
    RunBelow(call, owners);
}

// FindAll gives the right bone before the left, and x changes its sign after each, so "by" 0.1 0 0
// moves the right one by 0.1 and the left by -0.1. A bone named in full, even a left one, moves as
// written.
void Skeleton::ReadMove(Call& call) {
    float side = 1;
    for (const int bone : FindAll(call.Source(), call.Word(1).Word())) {
        const auto onSide = [&](Vec3 v) { return Vec3{v.x * side, v.y, v.z}; };
        if (call.Has("by"))
            Move(bone, onSide(ReadDirection(call, "by")));
        if (call.Has("to"))
            m_bones[bone].span = onSide(ReadDirection(call, "to"));
        m_bones[bone].radius = call.Number("radius", m_bones[bone].radius);
        side = -side;
    }
}

// Rest positions are in the figure's space, so the whole branch below must be shifted too.
// Children stand after their parent, so the search can begin there. Spans are offsets and need no
// change.
void Skeleton::Move(int index, Vec3 by) {
    m_bones[index].rest.position += by;
    for (int child = index + 1; child < Size(); ++child)
        if (m_bones[child].parent == index)
            Move(child, by);
}

int Skeleton::Find(std::string_view name) const {
    const auto found = std::ranges::find(m_bones, name, &Bone::name);
    return found == m_bones.end() ? -1 : static_cast<int>(found - m_bones.begin());
}

std::vector<int> Skeleton::FindAll(const SourcePlace& where, const std::string& name) const {
    if (const int bone = Find(name); bone >= 0)
        return {bone};
    const int right = Find(name + "R"), left = Find(name + "L");
    if (right < 0 || left < 0)
        where.Fail("there is no bone \"" + name + "\"");
    return {right, left};
}

// A name that ends in R or L without a counterpart isn't half of a pair, so it gives the bone
// itself.
int Skeleton::Opposite(int index) const {
    std::string name = m_bones[index].name;
    if (!name.ends_with('R') && !name.ends_with('L'))
        return index;
    name.back() = name.back() == 'R' ? 'L' : 'R';
    const int other = Find(name);
    return other < 0 ? index : other;
}

Vec3 Skeleton::EndOf(int index) const {
    const Bone& bone = m_bones[index];
    if (bone.span)
        return bone.rest.position + *bone.span;
    // A bone with neither span nor child ends where it begins, so its length is zero.
    const auto child = std::ranges::find(m_bones, index, &Bone::parent);
    return (child == m_bones.end() ? bone : *child).rest.position;
}

std::vector<int> Skeleton::Owners(const shapes::Values& traits, const SourcePlace& where) const {
    std::vector<int> owners;
    for (const std::string& name : Words(traits.Word(OwnerTrait)))
        owners.push_back(FindAll(where, name)[0]);
    return owners;
}

int Skeleton::Owner(const shapes::Values& traits, const SourcePlace& where) const {
    const std::vector<int> owners = Owners(traits, where);
    if (owners.size() > 1)
        where.Fail("only a shape can be on several bones");
    return owners.empty() ? -1 : owners[0];
}

std::vector<ModelNode> Skeleton::Nodes() const {
    std::vector<ModelNode> nodes{{Travel, GobNode{}}};
    for (int index = 0; index < Size(); ++index) {
        const Bone& bone = m_bones[index];
        // A root gets the identity as its parent's rest, so its local placement is its rest.
        const Bone parent = bone.parent < 0 ? Bone{} : m_bones[bone.parent];
        const Placement local = Inverse(parent.rest) * bone.rest;
        nodes.push_back({bone.node, bone.content, parent.node, local.position, local.orientation});
        if (!bone.volume.empty()) {
            // The capsule hangs below the bone's node, so its ends are in the bone's own space,
            // where the joint is the origin.
            const std::vector<Vec3> ends{{}, Inverse(bone.rest) * EndOf(index)};
            nodes.push_back({bone.volume, CollisionVolume{ends, bone.radius, bone.radius}, bone.node});
        }
    }
    return nodes;
}

} // namespace kit::figures
