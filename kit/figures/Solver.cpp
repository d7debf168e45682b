/*
 * Turns a pose into the placement of each bone within its parent. TurnJoints fills m_locals, and
 * the later steps rewrite its entries, while World multiplies up the chain of parents at each call
 * and so sees every change made before. The order in Run matters: the body sinks before the legs
 * bend, the arms reach from the sunken body, the grips then turn the hands, and the second hand
 * takes the weapon last.
 */
#include "kit/figures/Solver.h"

#include <stdexcept>

namespace kit::figures {

namespace {

using Kind = Bone::Kind;

constexpr Vec3 Right{1, 0, 0}, Ahead{0, 1, 0}, Up{0, 0, 1};
// A limb stays this much short of straight, where its joint would snap.
constexpr float LongestStretch = 0.996f;
// The wrist's place depends on how the hand turns, which depends on the arm: a few rounds settle both.
constexpr int HoldingRounds = 6;

Quat Turned(Vec3 degrees) {
    return Turn(Up, degrees.z) * Turn(Ahead, degrees.y) * Turn(Right, degrees.x);
}

// A quaternion and its negative are the same turn; the sign of w picks the shorter way. For 90
// degrees the axis and w are both 0.707 long, atan2 gives 45, doubled 90, and a share of 0.5 turns
// by 45.
Quat Share(Quat turn, float share) {
    const Vec3 axis = Vec3{turn.x, turn.y, turn.z} * (turn.w < 0 ? -1 : 1);
    return Turn(axis, share * 2 * std::atan2(Length(axis), std::abs(turn.w)) / RadiansPerDegree);
}

// The two bones above a hand or a foot, and the bone that carries them.
struct Limb {
    Limb(const Skeleton& skeleton, int tip)
        : end(tip)
        , lower(skeleton[end].parent)
        , upper(skeleton[lower].parent)
        , base(skeleton[upper].parent)
        , upperSpan(skeleton[lower].rest.position - skeleton[upper].rest.position)
        , lowerSpan(skeleton[end].rest.position - skeleton[lower].rest.position)
        , reach((Length(upperSpan) + Length(lowerSpan)) * LongestStretch) {}

    // Each of these is initialised from those declared before it, so their order must stay.
    int end, lower, upper, base;
    Vec3 upperSpan, lowerSpan;
    float reach;
};

class Solver {
public:
    Solver(const Skeleton& skeleton, const Pose& pose)
        : m_skeleton(skeleton)
        , m_pose(pose) {}

    std::vector<Placement> Run() {
        TurnJoints();
        Sink();
        for (const int foot : BonesOf(Kind::Foot))
            PlaceFoot(foot);
        for (const int hand : BonesOf(Kind::Hand))
            PlaceHand(hand, Wrist(hand));
        const std::vector<int> grips = BonesOf(Kind::Grip);
        for (const int grip : grips)
            Aim(grip);
        if (grips.size() >= 2 && m_pose.at(HoldChannel)[slot::Held] > 0)
            Hold(grips[1], World(grips[0]));
        // Leaves m_locals empty, so a solver is good for one run.
        return std::move(m_locals);
    }

private:
    std::vector<int> BonesOf(Kind kind) const {
        std::vector<int> bones;
        for (int index = 0; index < m_skeleton.Size(); ++index)
            if (m_skeleton[index].kind == kind)
                bones.push_back(index);
        return bones;
    }

    Placement World(int bone) const {
        return bone < 0 ? Placement{} : World(m_skeleton[bone].parent) * m_locals[bone];
    }

    // The parent must already have its final turn, for a later one would carry this bone along.
    void Orient(int bone, Quat inWorld) {
        m_locals[bone].orientation = Inverse(World(m_skeleton[bone].parent).orientation) * inWorld;
    }

    void TurnJoints() {
        for (int index = 0; index < m_skeleton.Size(); ++index) {
            const Bone& bone = m_skeleton[index];
            Placement local = bone.parent < 0 ? bone.rest : Inverse(m_skeleton[bone.parent].rest) * bone.rest;
            if (bone.kind == Kind::Joint) {
                local.orientation = local.orientation * Turned(VectorAt(m_pose.at(index), slot::Turn));
                local.position += VectorAt(m_pose.at(index), slot::Shift);
            }
            m_locals.push_back(local);
        }
    }

    // A foot rolls over its heel or its toe, which keeps its place on the ground meanwhile.
    Placement Ankle(int foot) const {
        const Bone& bone = m_skeleton[foot];
        const Numbers& numbers = m_pose.at(foot);
        const Placement travel = TravelOf(m_pose);
        const Quat back = Inverse(travel.orientation);
        const Quat yaw = back * Turn(Up, numbers[slot::FootYaw]),
                   pitch = Turn(Right, numbers[slot::FootPitch]);
        // A positive pitch lifts the toes, so the foot stands on its heel. With no pitch the pivot
        // cancels out. With the toe at 0.15 and the ankle 0.1 high, a pitch of -90 puts the ankle
        // at y 0.25 and height 0.15.
        const Vec3 pivot = Ahead * (numbers[slot::FootPitch] > 0 ? bone.heel : bone.toe);
        const Vec3 sole = back * (VectorAt(numbers) - travel.position);
        return {sole + yaw * (pivot + pitch * (Up * bone.rest.position.z - pivot)), yaw * pitch};
    }

    // A lifted foot may fall short by as much as it is lifted.
    void Sink() {
        for (const int foot : BonesOf(Kind::Foot)) {
            const Limb leg(m_skeleton, foot);
            const Vec3 way = World(leg.upper).position - Ankle(foot).position;
            const float reach = leg.reach + m_pose.at(foot)[slot::Lift];
            // What the reach leaves for height once the sideways distance is taken off. With a
            // reach of 0.8 and 0.48 sideways, the hip may be 0.64 above the ankle; at 0.7 the body
            // sinks by 0.06.
            const float room = reach * reach - way.x * way.x - way.y * way.y;
            if (room < 0)
                throw std::invalid_argument("\"" + m_skeleton[foot].name + "\" is out of its leg's reach");
            int root = foot;
            while (m_skeleton[root].parent >= 0)
                root = m_skeleton[root].parent;
            // Lowers the root and with it the whole body. Ankle doesn't read m_locals, so the
            // foot's target stays where it is.
            m_locals[root].position.z -= std::max(way.z - std::sqrt(room), 0.0f);
        }
    }

    // The middle joint points along `bend` while the limb hangs, and swivels about the line to the target.
    void Bend(const Limb& limb, Vec3 target, Vec3 bend, float swivel) {
        const Quat base = World(limb.base).orientation;
        const Vec3 way = target - World(limb.upper).position, along = Normalized(way);
        // Swings the limb from its rest direction onto the line to the target. For a leg that line
        // points down, so the minus makes a positive swivel a positive yaw about the vertical.
        const Quat swung = Turn(along, -swivel) * Arc(base * (limb.upperSpan + limb.lowerSpan), along) * base;
        // The part of the bend direction that is square to the line.
        const Vec3 aside = Normalized(Cross(Cross(along, swung * bend), along));

        const float a = Length(limb.upperSpan), b = Length(limb.lowerSpan);
        // The lower bound keeps the division below from zero when the target is at the joint
        // itself; the upper one stops the limb at its reach.
        const float c = std::clamp(Length(way), (a + b) / 10, limb.reach);
        // The law of cosines gives the angle at the upper joint. With both bones 0.4 long and c at
        // 0.64 the cosine is 0.8, so the middle joint lies 0.32 along the line and 0.24 aside.
        const float cosine = std::clamp((a * a + c * c - b * b) / (2 * a * c), -1.0f, 1.0f);
        const Vec3 joint = (along * cosine + aside * std::sqrt(1 - cosine * cosine)) * a;

        const Quat upper = Arc(swung * limb.upperSpan, joint) * swung;
        Orient(limb.upper, upper);
        Orient(limb.lower, Arc(upper * limb.lowerSpan, along * c - joint) * upper);
    }

    // The knee points where the toes do.
    void PlaceFoot(int foot) {
        const Limb leg(m_skeleton, foot);
        const Placement ankle = Ankle(foot);
        const Vec3 hips = World(leg.base).orientation * Right;
        const float hipsYaw = std::atan2(hips.y, hips.x) / RadiansPerDegree;
        Bend(leg, ankle.position, Ahead, m_pose.at(foot)[slot::FootYaw] - hipsYaw);
        Orient(foot, ankle.orientation);
    }

    Vec3 Wrist(int hand) const {
        const Limb arm(m_skeleton, hand);
        return World(arm.upper).position + World(arm.base).orientation * VectorAt(m_pose.at(hand));
    }

    void PlaceHand(int hand, Vec3 wrist) {
        // Changes the sign for the left hand, so that one number swivels both elbows outwards
        // alike.
        const float outwards = m_skeleton[hand].rest.position.x < 0 ? -1 : 1;
        Bend(Limb(m_skeleton, hand), wrist, -Ahead, m_pose.at(hand)[slot::Elbow] * outwards);
        // The hand starts in line with the forearm, so Close doesn't add to the turn of an earlier
        // round.
        m_locals[hand].orientation = {};
    }

    // Turns the hand until a shaft along `direction` runs through its fist.
    void Close(int hand, Vec3 direction, float share) {
        const Quat loose = World(hand).orientation;
        Orient(hand, Share(Arc(loose * Ahead, direction), share) * loose);
    }

    void Aim(int grip) {
        const Numbers& numbers = m_pose.at(grip);
        const Quat aim = Turn(Up, numbers[slot::Yaw]) * Turn(Right, numbers[slot::Pitch]) *
                         Turn(Ahead, numbers[slot::Roll]);
        // The hand turns first and carries the grip along; the grip then makes up what is left,
        // roll included. At a share of 0 both stay as they are, and at 1 the grip has exactly the
        // aim.
        Close(m_skeleton[grip].parent, aim * Ahead, numbers[slot::Aimed]);
        const Quat loose = World(grip).orientation;
        Orient(grip, Share(aim * Inverse(loose), numbers[slot::Aimed]) * loose);
    }

    // The second hand slides along the shaft where the place that it is given is out of reach.
    void Hold(int grip, const Placement& weapon) {
        const int hand = m_skeleton[grip].parent;
        const Limb arm(m_skeleton, hand);
        const Numbers& hold = m_pose.at(HoldChannel);
        const Vec3 shaft = weapon.orientation * Ahead, free = Wrist(hand);
        for (int round = 0; round < HoldingRounds; ++round) {
            // Where the wrist must be for the grip to lie on the weapon's origin, as the hand is
            // turned now.
            const Vec3 start = weapon.position - (World(grip).position - World(hand).position);
            const Vec3 toShoulder = World(arm.upper).position - start;
            const float nearest = Dot(toShoulder, shaft), gap = Length(toShoulder - shaft * nearest);
            // Half the stretch of the shaft within the arm's reach. With a reach of 0.65 and a gap
            // of 0.6 it is 0.25; if nearest is 0.1, a place at 0.5 along slides back to 0.35. A
            // shaft out of reach leaves its nearest point.
            const float play = std::sqrt(std::max(arm.reach * arm.reach - gap * gap, 0.0f));
            const Vec3 wrist = start + shaft * std::clamp(hold[slot::Along], nearest - play, nearest + play);
            PlaceHand(hand, free + (wrist - free) * hold[slot::Held]);
            Close(hand, shaft, hold[slot::Held]);
        }
    }

    const Skeleton& m_skeleton;
    const Pose& m_pose;
    std::vector<Placement> m_locals;
};

} // namespace

std::vector<Placement> Solve(const Skeleton& skeleton, const Pose& pose) {
    return Solver(skeleton, pose).Run();
}

} // namespace kit::figures
