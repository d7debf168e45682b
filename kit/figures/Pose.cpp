/*
 * Turns the fields of a source into poses and combines them. Each field becomes the numbers of a
 * channel, with limits, defaults and mirror signs that depend on the kind of bone. A field for a
 * pair is read once and mirrored for the other side. Poses are then laid over one another, the
 * later one winning, usually from a rest pose that has all channels.
 */
#include "kit/figures/Pose.h"

namespace kit::figures {

namespace {

using Kind = Bone::Kind;

struct Form {
    size_t count;    // of the numbers that a source may give
    Numbers mirror;  // their signs in the mirror image
    Numbers given{}; // what a field has where it says nothing
};

Form FormOf(const Skeleton& skeleton, int channel) {
    // The two channels below 0 must be dealt with first, as they are no index into the skeleton.
    if (channel == TravelChannel)
        return {3, {-1, 1, -1}};
    if (channel == HoldChannel)
        return {2, {1, 1}, {0, 1}};
    switch (skeleton[channel].kind) {
    case Kind::Joint:
        // Only a bone without a parent can shift as well as turn. Mirroring left and right keeps a
        // turn about x and reverses those about y and z, but of a shift it reverses only x.
        return {skeleton[channel].parent < 0 ? 6u : 3u, {1, -1, -1, -1, 1, 1}};
    case Kind::Foot:
        return {5, {-1, 1, 1, 1, -1}};
    case Kind::Hand:
        return {4, {-1, 1, 1, 1}};
    case Kind::Grip:
        return {4, {1, -1, -1, 1}, {0, 0, 0, 1}};
    case Kind::Passive:
        break;
    }
    return {0, {}};
}

} // namespace

Placement TravelOf(const Pose& pose) {
    const Numbers& travel = pose.at(TravelChannel);
    return {{travel[0], travel[1], 0}, Turn({0, 0, 1}, travel[slot::TravelTurn])};
}

Pose RestPose(const Skeleton& skeleton) {
    Pose pose{{TravelChannel, {}}, {HoldChannel, {}}};
    for (int index = 0; index < skeleton.Size(); ++index) {
        const Bone& bone = skeleton[index];
        Vec3 point;
        // A height of 0 marks a foot on the ground, which StepLength in Motion.cpp relies on.
        if (bone.kind == Kind::Foot)
            point = {bone.rest.position.x, bone.rest.position.y, 0};
        if (bone.kind == Kind::Hand)
            point = bone.rest.position - skeleton[skeleton[bone.parent].parent].rest.position;
        pose[index] = {point.x, point.y, point.z};
    }
    return pose;
}

Pose ReadField(const Skeleton& skeleton, const std::string& name, const shapes::Value& value) {
    const std::vector<int> channels = name == Travel   ? std::vector{TravelChannel}
                                      : name == "hold" ? std::vector{HoldChannel}
                                                       : skeleton.FindAll(value.where, name);
    const Form form = FormOf(skeleton, channels[0]);
    if (value.Numbers().size() > form.count)
        value.where.Fail("\"" + name + "\" takes " + std::to_string(form.count) + " numbers at most");
    // Numbers left out get the form's defaults, not those of an earlier pose: a grip given only 10
    // becomes 10, 0, 0, 1.
    Pose pose{{channels[0], form.given}};
    std::ranges::copy(value.Numbers(), pose[channels[0]].begin());
    return channels.size() == 1 ? pose : Overlaid(pose, Flipped(skeleton, pose));
}

Pose ReadPose(const Skeleton& skeleton, shapes::Call& call) {
    Pose pose;
    for (const auto& [name, value] : call.Fields())
        pose = Overlaid(std::move(pose), ReadField(skeleton, name, value));
    return pose;
}

Pose Flipped(const Skeleton& skeleton, const Pose& pose) {
    Pose flipped;
    for (const auto& [channel, numbers] : pose)
        std::ranges::transform(numbers, FormOf(skeleton, channel).mirror,
                               flipped[channel < 0 ? channel : skeleton.Opposite(channel)].begin(),
                               std::multiplies());
    return flipped;
}

// Replaces whole channels and adds nothing up.
Pose Overlaid(Pose below, const Pose& above) {
    for (const auto& [channel, numbers] : above)
        below[channel] = numbers;
    return below;
}

} // namespace kit::figures
