/*
 * Samples a motion, has Solve place the bones at each sample, and writes the results as the tracks
 * of an animation. MakeAnimation has two paths. Speech gets one sample for each of its frames and
 * keeps them all. Other motions are sampled evenly over their length, may move the whole figure,
 * and lose the keys that blending can restore, before the motion's own tracks and footsteps are
 * added.
 */
#include "kit/figures/Tracks.h"

#include "kit/figures/Solver.h"

namespace kit::figures {

namespace {

constexpr float TicksPerSecond = 256; // of the times in a model
constexpr int TicksPerSample = 2;
constexpr float Tolerance = 4e-4f; // in metres, and in the components of a quaternion

struct Sample {
    float time;
    Placement travel;
    std::vector<Placement> bones;
};

std::vector<Sample> SampleMotion(const Skeleton& skeleton, const Motion& motion) {
    std::vector<Sample> samples;
    const int ticks = static_cast<int>(motion.length * TicksPerSecond);
    // Runs one step past the end, where min pulls the last sample back onto it: 5 ticks give
    // samples at 0, 2, 4 and 5, and 4 ticks give 0, 2 and 4. A motion of no ticks still has one
    // sample.
    for (int tick = 0; tick < ticks + TicksPerSample; tick += TicksPerSample) {
        const float time = static_cast<float>(std::min(tick, ticks)) / TicksPerSecond;
        const Pose pose = motion.At(skeleton, time);
        try {
            samples.push_back({time, TravelOf(pose), Solve(skeleton, pose)});
        } catch (const std::invalid_argument& error) {
            // Solve knows neither the motion nor the time, so both are added here.
            motion.where.Fail(std::string(error.what()) + " after " + std::to_string(time) + " s");
        }
    }
    return samples;
}

std::vector<Sample> SampleSpeech(const Skeleton& skeleton, const Motion& motion) {
    std::vector<Sample> samples;
    for (int frame = 0; frame < SpeechFrames; ++frame) {
        // A key's time is a frame number here, not seconds. A frame without a key shows the rest
        // pose, and the overlay gives Solve every channel that it needs.
        const auto key = std::ranges::find(motion.keys, static_cast<float>(frame), &Key::time);
        const Pose pose = Overlaid(RestPose(skeleton), key == motion.keys.end() ? Pose{} : key->pose);
        samples.push_back({static_cast<float>(frame) / SpeechFrames, {}, Solve(skeleton, pose)});
    }
    return samples;
}

bool LiesBetween(const TrackKey& key, const TrackKey& from, const TrackKey& to) {
    // Sample times rise strictly, so the divisor isn't zero.
    const float share = (key.time - from.time) / (to.time - from.time);
    for (size_t i = 0; i < key.values.size(); ++i)
        if (std::abs(std::lerp(from.values[i], to.values[i], share) - key.values[i]) > Tolerance)
            return false;
    return true;
}

// Drops a key when the line from the last kept key to the next one passes close to it and to all
// keys dropped since. Testing those again keeps the error from adding up. Evenly spaced values 0,
// 1, 2, 2 become 0, 2, 2: the 1 lies on the line from 0 to 2, but the first 2 doesn't lie on the
// line to the last. The first and last keys stay, and there must be at least one key.
void Thin(std::vector<TrackKey>& keys) {
    std::vector<TrackKey> kept{keys.front()};
    for (auto from = keys.begin(), to = from + 1; to != keys.end(); ++to) {
        const auto isSpanned = [&](const TrackKey& key) { return LiesBetween(key, *from, to[1]); };
        if (to + 1 == keys.end() || !std::all_of(from + 1, to + 1, isSpanned))
            kept.push_back(*(from = to));
    }
    keys = std::move(kept);
}

Track Orientations(const std::string& node, const std::vector<Sample>& samples, auto turnIn) {
    std::vector<std::pair<float, Quat>> keys;
    Quat last;
    for (const Sample& sample : samples) {
        // Of the two quaternions of a turn, the one nearer to the last can be blended with it.
        const Quat q = turnIn(sample);
        // The w of this product is the dot product of the two, so it is negative when they lie in
        // opposite halves. The first key is compared with the identity. Thin needs this as well,
        // since it blends the components one by one.
        last = (Inverse(last) * q).w < 0 ? Quat{-q.w, -q.x, -q.y, -q.z} : q;
        keys.emplace_back(sample.time, last);
    }
    return OrientationTrack(node, keys);
}

Track Positions(const std::string& node, const std::vector<Sample>& samples, auto offsetIn) {
    std::vector<std::pair<float, Vec3>> keys;
    for (const Sample& sample : samples)
        keys.emplace_back(sample.time, offsetIn(sample));
    return PositionTrack(node, keys);
}

bool Names(const Motion& motion, int channel) {
    return motion.kept.contains(channel) ||
           std::ranges::any_of(motion.keys, [&](const Key& key) { return key.pose.contains(channel); }) ||
           std::ranges::any_of(motion.waves, [&](const Wave& wave) { return wave.swing.contains(channel); });
}

// A body's animation has keys for all bones, lest one stay as the animation before it left it.
void AddBoneTracks(ModelAnimation& animation, const Skeleton& skeleton, const Motion& motion,
                   const std::vector<Sample>& samples) {
    for (int index = 0; index < skeleton.Size(); ++index) {
        const Bone& bone = skeleton[index];
        // Passive bones get no keys, which would hold still what swings by itself. Motions of
        // other kinds leave the bones that they don't name alone.
        if (bone.kind == Bone::Kind::Passive || (motion.kind != Motion::Kind::Body && !Names(motion, index)))
            continue;
        animation.tracks.push_back(Orientations(
            bone.node, samples, [&](const Sample& sample) { return sample.bones[index].orientation; }));
        if (bone.parent < 0)
            animation.tracks.push_back(Positions(bone.node, samples, [&](const Sample& sample) {
                // Keys hold the offset from the rest position, so a root at rest has zeros.
                return sample.bones[index].position - bone.rest.position;
            }));
    }
}

void AddTravelTracks(ModelAnimation& animation, const Motion& motion, const std::vector<Sample>& samples) {
    const bool moves =
        std::ranges::any_of(samples, [](const Sample& s) { return Length(s.travel.position) > 0; });
    // A turn about the vertical shows in z, which is zero without one.
    const bool turns =
        std::ranges::any_of(samples, [](const Sample& s) { return s.travel.orientation.z != 0; });
    animation.movesObject = moves || turns;
    if (animation.movesObject && motion.loops)
        motion.where.Fail("a loop can't travel: the figure would jump back at its end");
    if (moves)
        animation.tracks.push_back(
            Positions(Travel, samples, [](const Sample& s) { return s.travel.position; }));
    if (turns)
        animation.tracks.push_back(
            Orientations(Travel, samples, [](const Sample& s) { return s.travel.orientation; }));
}

} // namespace

ModelAnimation MakeAnimation(const Skeleton& skeleton, const Motion& motion) {
    ModelAnimation animation{.name = motion.name,
                             .length = motion.length,
                             .events = motion.events,
                             .transition = motion.transition};
    if (motion.kind == Motion::Kind::Speech) {
        AddBoneTracks(animation, skeleton, motion, SampleSpeech(skeleton, motion));
        for (const Key& key : motion.keys)
            for (const auto& [bone, numbers] : key.pose)
                if (key.time >= FirstDedicatedFrame && bone >= 0)
                    animation.visemeIndices[skeleton[bone].node] = static_cast<int32_t>(key.time);
        // Returns before Thin, so a speech keeps a key for each frame.
        return animation;
    }

    const std::vector<Sample> samples = SampleMotion(skeleton, motion);
    AddBoneTracks(animation, skeleton, motion, samples);
    AddTravelTracks(animation, motion, samples);
    // Has to come before the motion's own tracks are added, which keep their keys as they are.
    for (Track& track : animation.tracks)
        Thin(track.keys);
    std::ranges::copy(motion.tracks, std::back_inserter(animation.tracks));
    std::ranges::copy(motion.Footsteps(skeleton), std::back_inserter(animation.events));
    return animation;
}

} // namespace kit::figures
