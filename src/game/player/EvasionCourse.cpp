#include "game/player/EvasionCourse.h"

#include "engine/animation/AnimRun.h"
#include "engine/objects/Gob.h"
#include "game/combat/Fighters.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/ground/FlatGeometry.h"

#include <algorithm>
#include <limits>
#include <numeric>

namespace {

constexpr float BlowReach = 2.2f; // between the middles of two fighters

// The way that the animation takes in the world, in steps that slide round a foe as those of the frames do.
std::vector<Vector> StepsOf(Gob& body, const char* animation) {
    constexpr float KeySeconds = 0.03f, StepLength = 0.25f;
    float length = 0;
    body.GetAnimationInfo(animation, &length, nullptr);
    std::vector<Vector> steps;
    Vector place{};
    for (float time = 0; time < length; time += KeySeconds) {
        const Vector next = Flat(body.GetOrientation() * FindAnimationTravel(&body, animation, time));
        const int parts = FloatToInt(std::round(magnitude(next - place) / StepLength));
        if (parts == 0)
            continue;
        steps.insert(steps.end(), parts, (next - place) / static_cast<float>(parts));
        place = next;
    }
    return steps;
}

// Whether a leap brings or leaves the player before a foe who could then hit him. Beside and behind the foe he is safe.
bool EndsBefore(const CCreature& foe, const Vector& start, const Vector& end) {
    constexpr float LeastGain = 0.3f, CosineOfSameSide = 0.5f;
    const Vector before = Flat(start - foe.GetPosition()), after = Flat(end - foe.GetPosition());
    return magnitude(after) < std::min(magnitude(before) + LeastGain, BlowReach) &&
           dot(normalize(before), normalize(after)) > CosineOfSameSide;
}

// A leap that is about to begin, with all who could be in its way.
class Leap {
public:
    Leap(CPlayerCreature& player, Gob& body, const char* animation)
        : m_player(player)
        , m_start(player.GetPosition())
        , m_steps(StepsOf(body, animation))
        , m_way(std::accumulate(m_steps.begin(), m_steps.end(), Vector{}))
        , m_others(CreaturesOfArea()) {
        std::erase_if(m_others,
                      [](const CCreature* other) { return !other->IsActive() || other->IsDeadOrDying(); });
        if (const CCreature* target = MainTargetOf(player))
            m_toTarget = Flat(target->GetPosition() - m_start);
    }

    const Vector& Way() const { return m_way; }
    bool HasTargetOnLeft() const { return cross_z(m_way, m_toTarget) > 0; }
    // A straight leap is its own mirror image.
    bool IsCurved() const {
        constexpr float Sine = 0.05f;
        return std::ranges::any_of(m_steps, [&](const Vector& step) {
            return std::abs(cross_z(m_way, step)) > Sine * magnitude(m_way) * magnitude(step);
        });
    }

    // The share of its length that the leap loses on that course, and more when it ends in danger.
    float LossOn(const EvasionCourse& course) const {
        constexpr float Danger = 2;
        const Vector end = EndOn(course);
        const float covered = FlatDistance(m_start, end) / magnitude(m_way);
        return std::max(1 - covered, 0.0f) + (IsDangerous(end) ? Danger : 0);
    }

private:
    // Or as far as where something holds the player up, since another course then leads to better places.
    Vector EndOn(const EvasionCourse& course) const {
        constexpr float LeastPace = 0.5f; // of the animation's
        Vector place = m_start;
        for (const Vector& step : m_steps) {
            const Vector next = m_player.FindReachable(place, place + course.Lead(step)).value_or(place);
            const bool isHeldUp = FlatDistance(place, next) < magnitude(step) * LeastPace;
            place = next;
            if (isHeldUp)
                break;
        }
        return place;
    }

    bool IsDangerous(const Vector& end) const {
        return std::ranges::any_of(m_others, [&](CCreature* other) {
            const float touching = m_player.GetPersonalSpace() + other->GetPersonalSpace();
            return FlatDistance(end, other->GetPosition()) < touching ||
                   (m_player.IsValidCombatTarget(other) && !IsApproached(*other) &&
                    EndsBefore(*other, m_start, end));
        });
    }

    // Whoever leaps at his target from out of reach wants to get there.
    bool IsApproached(const CCreature& foe) const {
        return &foe == MainTargetOf(m_player) && magnitude(m_toTarget) > BlowReach &&
               dot(m_way, m_toTarget) > std::abs(cross_z(m_way, m_toTarget));
    }

    CPlayerCreature& m_player;
    Vector m_start;
    std::vector<Vector> m_steps;
    Vector m_way;
    std::vector<CCreature*> m_others;
    Vector m_toTarget{};
};

} // namespace

// A leap that is turned all the way is as bad as one that gets nowhere.
EvasionCourse EvasionCourse::Choose(CPlayerCreature& player, const char* animation) {
    constexpr float Opposite = 180, TurnStep = 15;
    Gob* body = player.GetBodyModel();
    if (!body)
        return {};
    const Leap leap(player, *body, animation);
    if (leap.Way() == Vector{})
        return {};
    std::vector<Vector> mirrors{Vector{}};
    if (leap.IsCurved())
        mirrors.push_back(normalize(cross(leap.Way(), zaxis)));
    const float awayFromTarget = leap.HasTargetOnLeft() ? -1.0f : 1.0f;
    EvasionCourse best;
    float least = std::numeric_limits<float>::max();
    for (float turn = 0; turn <= Opposite; turn += TurnStep) {
        for (const float degrees : {turn * awayFromTarget, -turn * awayFromTarget}) {
            for (const Vector& mirrored : mirrors) {
                if (turn / Opposite >= least)
                    return best;
                const EvasionCourse course(degrees, mirrored);
                if (const float loss = turn / Opposite + leap.LossOn(course); loss < least) {
                    least = loss;
                    best = course;
                }
            }
        }
    }
    return best;
}

Vector EvasionCourse::Lead(const Vector& step) const {
    return m_turn * (step - m_vMirrored * (2 * dot(step, m_vMirrored)));
}
