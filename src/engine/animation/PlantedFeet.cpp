#include "engine/animation/PlantedFeet.h"

#include "engine/objects/Gob.h"
#include "engine/objects/PartTree.h"

#include <algorithm>

namespace {

enum Bone { Thigh, Shin, Foot };

// In metres, for a leg of the usual length. Scripts may let people grow and shrink.
constexpr float UsualLength = 0.81f;
constexpr float LowSole = 0.02f;
constexpr float DeepestSole = -0.2f; // to which a blend may press it. Whoever stands deeper is coming up.
constexpr float LongestSlip = 0.8f;  // in a frame. More is a jump of the object.
constexpr float FarthestBehind = 0.3f, WorthAStep = 0.05f;
constexpr float HighestStep = 0.05f;
constexpr float StillSpeed = 0.1f; // in a second

// In seconds
constexpr float StepTime = 0.2f;
constexpr float EaseTime = 0.06f;     // of a foot in the air
constexpr float RiseTime = 0.1f;      // from the ground
constexpr float ShortestTime = 1e-3f; // Less is what rounding leaves.

// Shares of the leg's length
constexpr float StandingHeight = 0.4f; // of the hip. Whoever has it lower lies or kneels.
constexpr float LongestStretch = 0.998f;

constexpr float StepSteepness = 0.7f;     // height for length
constexpr float KneesForwardness = 0.01f; // decides how a straight leg bends

// How much of the way from there lies within the reach.
float ShareInReach(const Vector& from, const Vector& way, float reach) {
    const float a = magnitudesqr(way), b = dot(from, way), c = magnitudesqr(from) - reach * reach;
    if (a == 0 || a + 2 * b + c <= 0)
        return 1;
    const float root = b * b - a * c;
    return root < 0 ? 0 : std::clamp((std::sqrt(root) - b) / a, 0.0f, 1.0f);
}

} // namespace

struct PlantedFeet::Joints {
    explicit Joints(const Leg& leg)
        : hip(leg.bones[Thigh]->WorldPose())
        , knee(leg.bones[Shin]->WorldPose())
        , ankle(leg.bones[Foot]->WorldPose()) {}

    Pose hip, knee, ankle;
    Vector upper = knee.position - hip.position, lower = ankle.position - knee.position;
    float upperLength = magnitude(upper), lowerLength = magnitude(lower), length = upperLength + lowerLength;
    float reach = length * LongestStretch, size = length / UsualLength;
};

std::unique_ptr<PlantedFeet> PlantedFeet::Of(const Gob& object) {
    constexpr const char* Names[2][5] = {{"thighL", "shinL", "footL", "heelL", "toeL"},
                                         {"thighR", "shinR", "footR", "heelR", "toeR"}};
    auto feet = std::make_unique<PlantedFeet>();
    for (int side = 0; side < 2; ++side) {
        std::array<Part*, 5> parts;
        for (size_t i = 0; i < parts.size(); ++i) {
            parts[i] = FindPart(object.m_root, Names[side][i]);
            if (!parts[i])
                return nullptr;
        }
        Leg& leg = feet->m_legs[side];
        std::copy_n(parts.begin(), leg.bones.size(), leg.bones.begin());
        leg.sole[0].part = parts[3];
        leg.sole[1].part = parts[4];
    }
    return feet;
}

void PlantedFeet::LetGo() {
    for (Leg& leg : m_legs) {
        if (!std::exchange(leg.isBent, false) || !leg.IsWhole())
            continue;
        for (const int bone : {Thigh, Shin, Foot})
            leg.bones[bone]->m_orientation = leg.posed[bone];
    }
}

void PlantedFeet::Hold(const Gob& object, float dt) {
    for (Leg& leg : m_legs) {
        if (!leg.IsWhole())
            continue;
        const Leg& other = m_legs[&leg == &m_legs[0] ? 1 : 0];
        const Joints joints(leg);
        leg.Follow(joints, leg.FindSlip(joints, object.m_position.z, dt), dt, other.stepLeft == 0);
        leg.Bend(joints);
    }
}

void PlantedFeet::Watch(const Gob& object) {
    for (Leg& leg : m_legs) {
        if (leg.IsWhole())
            leg.FindSlip(Joints(leg), object.m_position.z, 0);
        leg.StandAsPosed();
    }
}

void PlantedFeet::Forget() {
    for (Leg& leg : m_legs) {
        leg.StandAsPosed();
        for (SolePoint& point : leg.sole)
            point.isDown = false;
    }
}

void PlantedFeet::Leg::StandAsPosed() {
    behind = {};
    stepLeft = 0;
    risen = 1;
}

bool PlantedFeet::Leg::IsWhole() const {
    return std::ranges::all_of(bones, [](const auto& bone) { return bone; }) &&
           std::ranges::all_of(sole, [](const SolePoint& point) { return point.part; });
}

// How far the posed foot has moved over the ground since the last frame. None when it wasn't or isn't down.
std::optional<Vector> PlantedFeet::Leg::FindSlip(const Joints& joints, float ground, float dt) {
    const std::array places{sole[0].part->WorldPose().position, sole[1].part->WorldPose().position};
    const float lowest = std::min(places[0].z, places[1].z) - ground;
    const bool stands =
        lowest > DeepestSole * joints.size && joints.hip.position.z - ground > StandingHeight * joints.length;
    risen = stands ? std::min(risen + dt / RiseTime, 1.0f) : 0;
    sunk = std::max(-lowest, 0.0f) * risen;

    std::optional<Vector> slip;
    for (size_t i = 0; i < sole.size(); ++i) {
        SolePoint& point = sole[i];
        Vector moved = places[i] - std::exchange(point.place, places[i]);
        moved.z = 0;
        const bool isLow = places[i].z + sunk - ground < LowSole * joints.size;
        const bool wasDown = std::exchange(point.isDown, stands && isLow);
        // A foot that rolls from its heel to its toe doesn't slide.
        if (wasDown && point.isDown && (!slip || magnitudesqr(moved) < magnitudesqr(*slip)))
            slip = moved;
    }
    return slip;
}

void PlantedFeet::Leg::Follow(const Joints& joints, const std::optional<Vector>& slip, float dt,
                              bool mayStep) {
    const bool frozen = dt == 0; // and moved as a whole
    if (!slip || frozen) {
        Ease(dt);
        return;
    }
    const float slipped = magnitude(*slip);
    if (slipped > LongestSlip * joints.size) {
        StandAsPosed();
        return;
    }

    if (stepLeft > 0)
        Ease(dt);
    behind -= *slip;
    const float distance = magnitude(behind);
    const float height = std::min(distance * StepSteepness, HighestStep * joints.size);
    if (stepLeft > 0) {
        stepHeight = std::max(stepHeight, height);
        return;
    }
    const Vector foot = joints.upper + joints.lower + zaxis * sunk;
    const bool hasToStep =
        distance > FarthestBehind * joints.size || ShareInReach(foot, behind, joints.reach) < 1;
    const bool rests = slipped < StillSpeed * joints.size * dt;
    if (hasToStep || (mayStep && rests && distance > WorthAStep * joints.size)) {
        stepLeft = StepTime;
        stepHeight = height;
        Ease(dt);
    }
}

// Toward where the foot is posed.
void PlantedFeet::Leg::Ease(float dt) {
    behind *= std::max(1 - dt / (stepLeft > 0 ? stepLeft : EaseTime), 0.0f);
    stepLeft = stepLeft - dt > ShortestTime ? stepLeft - dt : 0;
}

void PlantedFeet::Leg::Bend(const Joints& joints) {
    const float share = stepLeft / StepTime;
    const Vector lift = zaxis * (sunk + stepHeight * std::sqrt(4 * share * (1 - share)));
    if (behind == Vector{} && lift == Vector{})
        return;
    for (const int bone : {Thigh, Shin, Foot})
        posed[bone] = bones[bone]->m_orientation;
    isBent = true;

    const Vector from = joints.upper + joints.lower;
    behind *= ShareInReach(from + lift, behind, joints.reach);
    const Vector to = from + lift + behind;

    // The knee opens or closes until the length fits, and then the whole leg swings about the hip.
    const auto kneeAngle = [&](float length) {
        const float a = joints.upperLength, b = joints.lowerLength;
        return std::acos(std::clamp((length * length - a * a - b * b) / (2 * a * b), -1.0f, 1.0f));
    };
    const Vector ahead = sole[1].place - sole[0].place;
    const Vector hinge = cross(joints.upper, joints.lower) + cross(ahead, joints.upper) * KneesForwardness;
    const Quaternion bend(normalize(hinge),
                          kneeAngle(std::min(magnitude(to), joints.reach)) - kneeAngle(magnitude(from)));
    const Quaternion swing = RotationArc(joints.upper + bend * joints.lower, to);

    const Quaternion hips = joints.hip.orientation * -posed[Thigh];
    const Quaternion thigh = swing * joints.hip.orientation, shin = swing * bend * joints.knee.orientation;
    bones[Thigh]->m_orientation = normalize(-hips * thigh);
    bones[Shin]->m_orientation = normalize(-thigh * shin);
    bones[Foot]->m_orientation = normalize(-shin * joints.ankle.orientation);
}
