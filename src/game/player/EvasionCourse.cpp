#include "game/player/EvasionCourse.h"

#include "engine/animation/AnimRun.h"
#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/combat/CCombat.h"
#include "game/combat/Fighters.h"
#include "game/combat/moves/CCombatInput.h"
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
        if (const Vector ahead = Combat().m_pCombatInput->WayOfForwardKey();
            IsCurved() && dot(ahead, m_way) > 0)
            m_ahead = ahead;
        if (m_toTarget != Vector{})
            m_fTargetAside = cross_z(m_ahead, normalize(m_toTarget));
    }

    const Vector& Way() const { return m_way; }
    // The turn that makes a dive past the target, which the animation leads to his back, lead ahead in the picture.
    float DegreesToAhead() const {
        return m_ahead != Vector{} ? std::remainder(Yaw(m_ahead) - Yaw(m_way), 360.0f) : 0;
    }
    // A straight leap is its own mirror image.
    bool IsCurved() const {
        constexpr float Sine = 0.05f;
        return std::ranges::any_of(m_steps, [&](const Vector& step) {
            return std::abs(cross_z(m_way, step)) > Sine * magnitude(m_way) * magnitude(step);
        });
    }

    // The share of its length that the leap loses on that course, and more when it crosses the target's front, ends near
    // a foe or ends in danger. Of a loss that isn't below `least` only that is certain.
    float LossOn(const EvasionCourse& course, float least) const {
        constexpr float Danger = 2, Crossing = 0.5f, PerMetreNearer = 0.05f;
        Flight flight{m_start};
        // Where something holds the player up, another course leads to better places.
        LeadOn(flight, course);
        const float covered = FlatDistance(m_start, flight.place) / magnitude(m_way);
        const float loss = std::max(1 - covered, 0.0f) +
                           (flight.crosses ? Crossing * std::abs(m_fTargetAside) : 0) +
                           PerMetreNearer * NearnessOf(flight.place);
        if (loss >= least)
            return loss;
        if (IsDangerous(flight.place))
            return loss + Danger;
        // He may still slide on, and to a foe.
        while (flight.steps < m_steps.size())
            LeadOn(flight, course);
        return loss + (IsDangerous(flight.place) ? Danger : 0);
    }

private:
    struct Flight {
        Vector place;
        size_t steps = 0;
        bool crosses = false;
    };

    // Until something holds the player up.
    void LeadOn(Flight& flight, const EvasionCourse& course) const {
        constexpr float LeastPace = 0.5f; // of the animation's
        for (bool isHeldUp = false; !isHeldUp && flight.steps < m_steps.size(); ++flight.steps) {
            const Vector& step = m_steps[flight.steps];
            const Vector next =
                m_player.FindReachable(flight.place, flight.place + course.Lead(step)).value_or(flight.place);
            isHeldUp = FlatDistance(flight.place, next) < magnitude(step) * LeastPace;
            flight.place = next;
            flight.crosses |= IsAcross(next);
        }
    }

    // How far the nearest foe has come in from where he wouldn't matter, in metres.
    float NearnessOf(const Vector& end) const {
        constexpr float Far = 4;
        float nearest = Far;
        for (CCreature* other : m_others) {
            if (m_player.IsValidCombatTarget(other))
                nearest = std::min(nearest, FlatDistance(end, other->GetPosition()));
        }
        return Far - nearest;
    }

    // Whether a dive leads before the target to the side on which he stands in the picture.
    bool IsAcross(const Vector& place) const {
        constexpr float LeastAside = 0.3f;
        const Vector way = Flat(place - m_start);
        return m_fTargetAside * cross_z(m_ahead, way) > std::abs(m_fTargetAside) * LeastAside &&
               dot(way, m_toTarget) < magnitudesqr(m_toTarget);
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
    Vector m_ahead{};         // in the picture, for a dive past the target
    float m_fTargetAside = 0; // the sine of his angle to the left of that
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
    const float ahead = leap.DegreesToAhead();
    EvasionCourse best;
    float least = std::numeric_limits<float>::max();
    // Straight on, then to both sides in turn, farther and farther.
    for (float turn = 0, side = 1; turn <= Opposite; turn += side > 0 ? TurnStep : 0, side = -side) {
        for (const Vector& mirrored : mirrors) {
            if (turn / Opposite >= least)
                return best;
            const EvasionCourse course(ahead + side * turn, mirrored);
            const float loss = turn / Opposite + leap.LossOn(course, least - turn / Opposite);
            if (loss < least) {
                least = loss;
                best = course;
            }
        }
    }
    return best;
}

Vector EvasionCourse::Lead(const Vector& step) const {
    return m_turn * (step - m_vMirrored * (2 * dot(step, m_vMirrored)));
}
