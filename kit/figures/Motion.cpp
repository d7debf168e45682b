#include "kit/figures/Motion.h"

#include <numbers>

namespace kit::figures {

namespace {

constexpr float Pi = std::numbers::pi_v<float>;
constexpr float ShortestStep = 0.01f;
constexpr float StepHeight = 0.3f; // of its length
constexpr float HighestStep = 0.11f;
// How much of the ground's speed a foot keeps as it leaves and as it lands, which lengthens its swing.
constexpr float Drift = 0.8f;
// The shares of a stance at which the sole comes to lie flat, and at which the heel leaves the ground.
constexpr float FlatFrom = 0.2f, FlatUntil = 0.5f;

float Hermite(float from, float to, float slopeOut, float slopeIn, float t) {
    const float rise = to - from;
    return from +
           t * (slopeOut + t * (3 * rise - 2 * slopeOut - slopeIn + t * (slopeOut + slopeIn - 2 * rise)));
}

float Eased(float from, float to, float t) {
    return Hermite(from, to, 0, 0, std::clamp(t, 0.0f, 1.0f));
}

// The keys with whole poses. A loop ends with its first key.
std::vector<Key> WholeKeys(const Skeleton& skeleton, const Motion& motion) {
    std::vector<Key> keys = motion.keys.empty() ? std::vector<Key>(1) : motion.keys;
    Pose pose = RestPose(skeleton);
    for (Key& key : keys)
        key.pose = pose = Overlaid(Overlaid(pose, key.pose), motion.kept);
    if (motion.loops && keys.back().time < motion.length) {
        keys.push_back(keys.front());
        keys.back().time = motion.length;
    }
    return keys;
}

// One number of one channel, from key to key. It never overshoots, so what two keys share stands still
// between them.
class Curve {
public:
    Curve(const std::vector<Key>& keys, bool loops, int channel, size_t slot)
        : m_keys(keys)
        , m_loops(loops)
        , m_channel(channel)
        , m_slot(slot) {}

    float After(size_t key, float share) const {
        const float span = m_keys[key + 1].time - m_keys[key].time, rise = Value(key + 1) - Value(key);
        const auto &out = m_keys[key].out, &in = m_keys[key + 1].in;
        return Hermite(Value(key), Value(key + 1), out ? *out * rise : Slope(key) * span,
                       in ? *in * rise : Slope(key + 1) * span, share);
    }

private:
    float Value(size_t key) const { return m_keys[key].pose.at(m_channel)[m_slot]; }
    float MeanSlope(size_t key) const {
        return (Value(key + 1) - Value(key)) / (m_keys[key + 1].time - m_keys[key].time);
    }
    float Slope(size_t key) const {
        const size_t last = m_keys.size() - 1;
        if (!m_loops && (key == 0 || key == last))
            return 0;
        const float before = MeanSlope((key + last - 1) % last), after = MeanSlope(key % last);
        return before * after > 0 ? 2 * before * after / (before + after) : 0;
    }

    const std::vector<Key>& m_keys;
    bool m_loops;
    int m_channel;
    size_t m_slot;
};

bool IsFoot(const Skeleton& skeleton, int channel) {
    return channel >= 0 && skeleton[channel].kind == Bone::Kind::Foot;
}

// How far a foot goes from one place on the ground to another; 0 if it stays, or if a key has it in the air.
float StepLength(const Key& from, const Key& to, int foot) {
    const Vec3 a = VectorAt(from.pose.at(foot)), b = VectorAt(to.pose.at(foot));
    return a.z == 0 && b.z == 0 && Length(b - a) > ShortestStep ? Length(b - a) : 0;
}

Pose Blend(const Skeleton& skeleton, const std::vector<Key>& keys, bool loops, float time) {
    const size_t next = std::ranges::upper_bound(keys, time, {}, &Key::time) - keys.begin();
    if (next == 0 || next == keys.size())
        return (next == 0 ? keys.front() : keys.back()).pose;
    const Key &from = keys[next - 1], &to = keys[next];
    const float share = (time - from.time) / (to.time - from.time);
    Pose pose = from.pose;
    for (auto& [channel, numbers] : pose) {
        for (size_t i = 0; i < numbers.size(); ++i)
            numbers[i] = Curve(keys, loops, channel, i).After(next - 1, share);
        if (IsFoot(skeleton, channel))
            numbers[slot::Lift] += std::min(StepLength(from, to, channel) * StepHeight, HighestStep) *
                                   std::sqrt(std::max(std::sin(Pi * share), 0.0f));
    }
    return pose;
}

// The phase of a foot as the keys begin: the right one lands, and the left one half way through.
float LandingPhase(const Bone& foot) {
    return foot.rest.position.x > 0 ? 0 : 0.5f;
}

// The animation itself begins later, as the right foot passes the left one, which stands below the body. So who sets
// out from a stand slides least.
float BeginningPhase(const Gait& gait) {
    return (1 + gait.stance) / 2;
}

// On the ground the foot goes back exactly as fast as the figure goes on. `phase` is 0 as it lands.
void AddStride(Numbers& foot, const Gait& gait, float length, float phase) {
    const float stride = gait.speed * length, front = stride * gait.stance * 0.45f;
    float ahead = front - stride * phase;
    if (phase < gait.stance) {
        const float t = phase / gait.stance, rising = std::max((t - FlatUntil) / (1 - FlatUntil), 0.0f);
        foot[slot::FootPitch] += Eased(gait.heel, 0, t / FlatFrom) - gait.toe * rising * rising;
    } else {
        const float t = (phase - gait.stance) / (1 - gait.stance),
                    drift = -stride * (1 - gait.stance) * Drift;
        ahead = Hermite(front - stride * gait.stance, front, drift, drift, t);
        foot[slot::Lift] += gait.lift * std::sin(Pi * std::pow(t, 0.75f));
        foot[slot::FootPitch] += Hermite(-gait.toe, gait.heel, -3 * gait.toe, 0, t);
    }
    foot[0] -= ahead * std::sin(gait.heading * RadiansPerDegree);
    foot[1] += ahead * std::cos(gait.heading * RadiansPerDegree);
}

} // namespace

Pose Motion::At(const Skeleton& skeleton, float time) const {
    if (gait)
        time = std::fmod(time + BeginningPhase(*gait) * length, length);
    Pose pose = Blend(skeleton, WholeKeys(skeleton, *this), loops, time);
    for (const Wave& wave : waves)
        for (const auto& [channel, swing] : wave.swing)
            for (size_t i = 0; i < swing.size(); ++i)
                pose[channel][i] += swing[i] * std::cos(2 * Pi * (wave.times * time / length - wave.peak));
    for (auto& [channel, numbers] : pose)
        if (gait && IsFoot(skeleton, channel))
            AddStride(numbers, *gait, length,
                      std::fmod(time / length + LandingPhase(skeleton[channel]), 1.0f));
    return pose;
}

std::vector<AnimationEvent> Motion::Footsteps(const Skeleton& skeleton) const {
    const std::vector<Key> whole = WholeKeys(skeleton, *this);
    std::vector<AnimationEvent> steps;
    for (int foot = 0; foot < skeleton.Size(); ++foot) {
        if (!IsFoot(skeleton, foot))
            continue;
        const bool right = skeleton[foot].rest.position.x > 0;
        if (gait) {
            const float time =
                std::fmod(1 + LandingPhase(skeleton[foot]) - BeginningPhase(*gait), 1.0f) * length;
            steps.push_back({time, "Footstep", right});
            steps.push_back({time, right ? "runtranr" : "runtranl"});
        }
        for (size_t key = 1; key < whole.size(); ++key)
            if (StepLength(whole[key - 1], whole[key], foot) > 0)
                steps.push_back({whole[key].time, "Footstep", right});
    }
    return steps;
}

} // namespace kit::figures
