// Posing figures from two blended animations, beside a plain loop over arrays and among more figures.

#include "bench/Measure.h"
#include "engine/objects/PartSkin.h"
#include "tests/engine/support/MotionBench.h"

#include <cmath>
#include <vector>

namespace {

// Both sides of the comparison take these values, so a change here alters the engine's figures and
// the plain loop alike.
constexpr int Bones = 30;
constexpr int KeysInTrack = 16;
constexpr float KeyGap = 0.125f;
// Sixteen keys have fifteen gaps between them, so an animation lasts 15 * 0.125 = 1.875.
constexpr float Length = (KeysInTrack - 1) * KeyGap;
constexpr float FrameTime = 1.0f / 60;
constexpr float LayerWeight = 0.5f;

// Five limbs of six bones each. The root is -1.
int ParentOf(int bone) {
    // Bones 0, 6, 12, 18 and 24 are roots, and bone 7 hangs on bone 6. A parent always has a lower
    // number than its child, which PoseFigure needs.
    return bone % 6 == 0 ? -1 : bone - 1;
}

// The one source of keys for both sides. The phase moves with key, bone and animation, so
// neighbouring keys differ and every interpolation has work to do.
kit::Placement KeyOf(int animation, int bone, int key) {
    const auto phase = static_cast<float>(key + 3 * bone + 7 * animation);
    return {{0.1f * std::sin(phase), 0.2f, 0}, kit::Turn({1, std::cos(phase), 1}, 40 * std::sin(phase))};
}

// Spreads the figures over the animation, so that they don't all stand between the same two keys.
// Figure 6 gets 2.22 - 1.875 = 0.345.
float StartTimeOf(int figure) {
    return std::fmod(0.37f * static_cast<float>(figure), Length);
}

kit::Model FigureModel() {
    // A root's parent, -1, becomes the empty name.
    const auto name = [](int bone) { return bone < 0 ? "" : "bone" + std::to_string(bone); };
    kit::Model model{.name = "figure",
                     .animations = {{.name = "run", .length = Length}, {.name = "wave", .length = Length}}};
    for (int bone = 0; bone < Bones; bone++) {
        model.nodes.push_back({.name = name(bone), .parent = name(ParentOf(bone))});
        for (int animation = 0; animation < 2; animation++) {
            std::vector<std::pair<float, kit::Vec3>> positions;
            std::vector<std::pair<float, kit::Quat>> orientations;
            for (int key = 0; key < KeysInTrack; key++) {
                positions.emplace_back(key * KeyGap, KeyOf(animation, bone, key).position);
                orientations.emplace_back(key * KeyGap, KeyOf(animation, bone, key).orientation);
            }
            // Each bone gets two tracks in each animation, which makes 60 tracks per animation.
            model.animations[animation].tracks.push_back(kit::PositionTrack(name(bone), positions));
            model.animations[animation].tracks.push_back(kit::OrientationTrack(name(bone), orientations));
        }
    }
    return model;
}

// Figures of the engine in a scene of their own.
class Crowd {
public:
    explicit Crowd(int size) {
        for (int i = 0; i < size; i++) {
            Gob* figure = m_figures.emplace_back(AsGob(NewCZypObject("figure", ""))).get();
            figure->AttachToScene(&m_scene, AttachFlag::All);
            Play(figure, "run", AnimFlag::NoFadeIn, 1, StartTimeOf(i));
            Play(figure, "wave", AnimFlag::NoFadeIn | AnimFlag::Layer, 1, StartTimeOf(i));
            // Has to follow the Play of "wave", since the result is used at once. The weight is
            // the one that PoseFigure blends with.
            figure->GetAnimation("wave", nullptr, nullptr)->m_fWeight = LayerWeight;
        }
    }

    void Animate(int frames) {
        for (int frame = 0; frame < frames; frame++) {
            m_scene.SetupFrameCounters();
            m_scene.Animate(FrameTime, true);
            // All figures gather into the same two global arrays, one after the other.
            for (const auto& figure : m_figures)
                GatherBones(figure->m_root, g_tbones, g_qbones, {}, {});
        }
    }

private:
    Scene m_scene{"crowd"};
    // Declared after the scene, so the figures are destroyed while the scene they are attached to
    // still exists.
    std::vector<std::unique_ptr<Gob>> m_figures;
};

// Spherical interpolation along the shorter arc, for t from 0 to 1. With a cosine of 0.5 and t =
// 0.5, the angle is 60 degrees and both weights are 0.5 / 0.866 = 0.577, which keeps the length at
// 1.
kit::Placement Between(const kit::Placement& from, const kit::Placement& to, float t) {
    const kit::Quat &a = from.orientation, &b = to.orientation;
    const float cosine = a.w * b.w + a.x * b.x + a.y * b.y + a.z * b.z;
    float ofA = 1 - t, ofB = t;
    // Equal orientations, or a cosine rounded past 1, keep the linear weights; otherwise the sine
    // would be zero or the root's argument negative.
    if (std::abs(cosine) < 1) {
        const float angle = std::acos(std::abs(cosine)), sine = std::sqrt(1 - cosine * cosine);
        ofA = std::sin(ofA * angle) / sine;
        ofB = std::sin(ofB * angle) / sine;
    }
    // A quaternion and its negative are the same rotation, so a negative cosine flips the sign of
    // a to stay on the shorter arc.
    ofA = std::copysign(ofA, cosine);
    return {from.position * (1 - t) + to.position * t,
            {a.w * ofA + b.w * ofB, a.x * ofA + b.x * ofB, a.y * ofA + b.y * ofB, a.z * ofA + b.z * ofB}};
}

// The same interpolations and products. It knows that the keys are evenly spaced, and searches for none.
class PlainCrowd {
public:
    explicit PlainCrowd(int size)
        : m_poses(size * Bones) {
        for (int figure = 0; figure < size; figure++)
            m_times.push_back(StartTimeOf(figure));
        // Ordered by animation, then bone, then key. Entry 500 is key 4 of bone 1 in animation 1:
        // 480 + 16 + 4.
        for (int i = 0; i < 2 * Bones * KeysInTrack; i++)
            m_keys.push_back(KeyOf(i / KeysInTrack / Bones, i / KeysInTrack % Bones, i % KeysInTrack));
    }

    void Animate(int frames) {
        for (int frame = 0; frame < frames; frame++) {
            for (size_t figure = 0; figure < m_times.size(); figure++) {
                m_times[figure] = std::fmod(m_times[figure] + FrameTime, Length);
                PoseFigure(&m_poses[figure * Bones], m_times[figure] / KeyGap);
            }
        }
    }

private:
    void PoseFigure(kit::Placement* pose, float place) const {
        // The time is below Length, so place is below 15, key is at most 14, and the key after it
        // exists. A time of 0.3 gives place 2.4: key 2 and alpha 0.4.
        const int key = static_cast<int>(place);
        const float alpha = place - static_cast<float>(key);
        for (int bone = 0; bone < Bones; bone++) {
            const kit::Placement* run = &m_keys[bone * KeysInTrack + key];
            const kit::Placement* wave = run + Bones * KeysInTrack;
            const kit::Placement local =
                Between(Between(run[0], run[1], alpha), Between(wave[0], wave[1], alpha), LayerWeight);
            // The parent's pose is already that of this frame, because parents come first.
            pose[bone] = ParentOf(bone) < 0 ? local : pose[ParentOf(bone)] * local;
        }
    }

    std::vector<kit::Placement> m_keys;
    std::vector<kit::Placement> m_poses;
    std::vector<float> m_times;
};

} // namespace

MEASURE(Animation) {
    MotionBench bench;
    // The crowds create their objects by the name "figure", so the model has to be added before
    // them.
    bench.Add(FigureModel());
    Crowd hundred(100);
    Crowd thousand(1000);
    PlainCrowd plain(100);

    Compare({.what = "100 figures of 30 bones with two blended animations, 100 frames",
             .against = "a plain loop of the same interpolations and products",
             .ours = [&] { hundred.Animate(100); },
             .theirs = [&] { plain.Animate(100); },
             .aim = 0.5,
             .processorTime = true});
    // Both sides pose 10,000 figures in all, so the ratio shows whether a figure costs more in a
    // larger crowd.
    Compare({.what = "1,000 such figures, 10 frames",
             .against = "100 of them, 100 frames",
             .ours = [&] { thousand.Animate(10); },
             .theirs = [&] { hundred.Animate(100); },
             .aim = 0.8,
             .processorTime = true});
}
