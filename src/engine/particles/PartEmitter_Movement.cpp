// How particles age, move and die.

#include "engine/particles/PartEmitter.h"

#include "core/math/Geometry.h"
#include "core/math/Splines.h"
#include "engine/animation/Random.h"
#include "engine/backend/Zyphra.h"
#include "engine/objects/CHitInfo.h"
#include "engine/scene/Scene.h"

#include <optional>

namespace {

// Carries an emitter's particles through one update, from ageing to death. AgeParticles has
// PrepareMovement settle what they share, then ages, spins and moves each in turn. Move picks free
// flight when there is no target, and otherwise the pull of the target or a Bezier path to it. The
// bounce comes last, because it tests the whole step from where the particle began. Old age,
// reaching the target or landing on a face that is not walkable ends a particle, which then goes
// to AddDeadParticle.
constexpr int WindSamplesInUpdate = 10;

// A bounce keeps this share of the speed along the surface. A particle that comes out too slow lands, and
// lies a little above the surface so that it is seen.
constexpr float SlidingShare = 0.75f;
constexpr float LeastBouncingSpeedSquared = 0.5f;
constexpr float LandingHeight = 0.02f;

// The share of the gap to the particle that a tail closes in one call, whatever the time step: 1
// for a blurlength of 0, a half for 2, a quarter for 4.
float TailPull(const EmitterValues& values) {
    return std::exp2(-0.5f * values.blurlength);
}

void PullTail(Particle& particle, float pull) {
    particle.m_vOldPosition = (1 - pull) * particle.m_vOldPosition + pull * particle.m_vPosition;
}

void Spin(Particle& particle, float angle) {
    particle.m_fRotation += angle;
    if (particle.m_fRotation > 2 * HalfTurn)
        particle.m_fRotation -= 2 * HalfTurn;
    else if (particle.m_fRotation < -2 * HalfTurn)
        particle.m_fRotation += 2 * HalfTurn;
}

// With dt 0.1 a speed of 10 moves the particle by 1 and drops to 9. The limit of 0 keeps a dt
// above 1 from turning the motion round.
void MoveAsInherited(Particle& particle, float dt) {
    particle.m_vPosition += particle.m_vInheritDirection * (particle.m_fInheritSpeed * dt);
    particle.m_fInheritSpeed *= std::max(0.0f, 1 - dt);
}

// The position moves by the old velocity before gravity changes it. moveParticleBounce relies on
// this order when it takes step / dt for the velocity at the start.
void Fall(Particle& particle, float mass, float dt) {
    particle.m_vPosition += particle.m_vVelocity * dt;
    particle.m_vVelocity.z -= ParticleGravity * mass * dt;
}

void Land(Particle& particle, const Vector& normal) {
    particle.m_bLanded = true;
    particle.m_vVelocity = {};
    particle.m_qOrientation = RotationArc(zaxis, normal);
    particle.m_vDirection = normal;
    particle.m_vPosition += normal * LandingHeight;
}

} // namespace

// What holds for all particles in one update.
struct PartEmitter::Movement {
    float dt;
    void (PartEmitter::*follow)(Particle*) const = &PartEmitter::moveParticleInheritNone;

    // Empty for free flight. Move goes by this first, so an emitter that has lost its target lets
    // its particles fly on.
    std::optional<Vector> target{};
    Vector targetAxis{};
    float dragFactor = 1;

    int windCounter = 0;
    Vector wind{};
};

PartEmitter::Movement PartEmitter::PrepareMovement(float dt) {
    const MdlNodeEmitter& node = EmitterNode();
    Movement movement{.dt = dt, .windCounter = m_lstParticles.count};
    // The first case that holds wins, so the order of these tests is their rank.
    if (node.HasFlag(EmitterFlag::Inheriting)) {
        m_InheritedTurn = (m_qWorldOrientation * -m_qPrevWorldOrientation).getmatrix();
        movement.follow = &PartEmitter::moveParticleInherit;
    } else if (FollowsObject()) {
        movement.follow = &PartEmitter::moveParticleInheritLocal;
    } else if (node.HasFlag(EmitterFlag::InheritingPart)) {
        movement.follow = &PartEmitter::moveParticleInheritPart;
    }

    if (node.HasFlag(EmitterFlag::PointToPoint) && m_pTarget) {
        movement.target = m_pTarget->GetPosition();
        if (m_Values.targetsize != 0)
            *movement.target += RandomInCube(m_Values.targetsize);
        movement.targetAxis = m_pTarget->GetOrientation() * zaxis;
        // The share of the velocity kept over the step: a drag of 0.25 and a dt of 0.5 give 0.5. A
        // negative base with a fractional exponent would not give a number, hence the limit.
        movement.dragFactor = static_cast<float>(std::pow<double, double>(std::max(m_Values.drag, 0.0f), dt));
    }
    return movement;
}

void PartEmitter::AgeParticles(float dt) {
    Movement movement = PrepareMovement(dt);
    const float tailPull = TailPull(m_Values);
    // Runs backward so that taking a particle out does not shift those still to be visited.
    for (int i = m_lstParticles.count - 1; i >= 0; i--) {
        Particle& particle = *m_lstParticles[i];
        bool kill = !GrowOlder(particle, dt);
        if (!kill) {
            Spin(particle, m_Values.particleRot * dt);
            if (m_nRenderType == EmitterRender::MotionBlur)
                PullTail(particle, tailPull);
            Move(particle, movement, kill);
        } else if (const ChunkyParticle* chunky = particle.AsChunkyParticle(); chunky && chunky->m_pChunk) {
            chunky->m_pChunk->AttachToScene(nullptr, AttachFlag::All);
        }
        if (kill) {
            m_lstParticles.DelIndex(i);
            // Nothing may use the particle after this call, which can delete it at once: with 3
            // emitters the pool holds 150, and a plain particle that comes as the 151st is removed
            // as soon as it is added.
            AddDeadParticle(&particle);
        }
    }
}

void PartEmitter::UpdateParticleOldPositions(float) {
    if (m_nRenderType != EmitterRender::MotionBlur)
        return;
    for (Particle* particle : m_lstParticles)
        PullTail(*particle, TailPull(m_Values));
}

// False when its life is over.
bool PartEmitter::GrowOlder(Particle& particle, float dt) const {
    particle.m_fAge += dt;
    const bool loops = EmitterNode().loop != 0;
    if (m_Values.lifeExp < 0 || (m_nUpdateType == EmitterUpdate::Single && !loops)) {
        if (particle.m_fAge < 0)
            particle.m_fAge = particle.m_fFrameChangeAge = 0;
        return true;
    }
    if (particle.m_fAge < m_Values.lifeExp)
        return true;
    // The frames of a particle that lives again go on from where they are.
    particle.m_fFrameClock -= particle.m_fAge;
    // The difference between age and clock, by which updateParticleFrame counts, survives this: an
    // age of 2.1 and a clock of 2.0 become 0 and -0.1, still 0.1 apart.
    particle.m_fAge = 0;
    return loops;
}

void PartEmitter::Move(Particle& particle, Movement& movement, bool& kill) const {
    const Vector start = particle.m_vPosition;
    if (!movement.target) {
        if (particle.m_bLanded)
            return;
        FlyFreely(particle, movement);
    } else if (EmitterNode().HasFlag(EmitterFlag::PointToPointSel)) {
        FollowBezierPath(particle, movement);
    } else {
        Attract(particle, movement, kill);
    }
    if (EmitterNode().HasFlag(EmitterFlag::Bouncing))
        moveParticleBounce(&particle, start, movement.dt, kill);
}

// The moves that don't come from the particle's own velocity.
void PartEmitter::Drift(Particle& particle, Movement& movement) const {
    (this->*movement.follow)(&particle);
    if (EmitterNode().HasFlag(EmitterFlag::AffectedByWind))
        moveParticleWind(&particle, movement.windCounter, movement.wind, movement.dt);
    MoveAsInherited(particle, movement.dt);
}

void PartEmitter::FlyFreely(Particle& particle, Movement& movement) const {
    Drift(particle, movement);
    Fall(particle, m_Values.mass, movement.dt);
}

void PartEmitter::Attract(Particle& particle, Movement& movement, bool& kill) const {
    const Vector start = particle.m_vPosition;
    const Vector& target = *movement.target;
    Drift(particle, movement);

    const Vector toTarget = target - particle.m_vPosition;
    const float distance = magnitude(toTarget);
    // Tested before the division below. At a distance of 0 any threshold that is not negative ends
    // the particle here, so toTarget is not divided by 0.
    kill = distance <= m_Values.threshold;
    if (kill)
        return;

    const Vector pull = toTarget / distance * (m_Values.grav * movement.dt);
    particle.m_vVelocity = particle.m_vVelocity * movement.dragFactor + pull;
    particle.m_vPosition += pull * movement.dt;
    if (particle.m_vPosition != start)
        particle.m_vDirection = normalize(particle.m_vPosition - start);

    // A fast particle can pass the target within one step. Going from 0 to 10 with the target at 6
    // and a threshold of 1 it ends 4 away, but the nearest point of the step is the target itself,
    // so it has arrived.
    const Vector nearest = segmentproject(start, particle.m_vPosition, target);
    kill = magnitudesqr(target - nearest) <= m_Values.threshold * m_Values.threshold;
    if (!kill)
        Fall(particle, m_Values.mass, movement.dt);
}

// With a combine time the particle starts in free flight, and is drawn onto the path as it ages.
void PartEmitter::FollowBezierPath(Particle& particle, Movement& movement) const {
    const EmitterValues& v = m_Values;
    // With a combinetime of 0 the share below is 1 from the start, because any number to the power
    // 0 is 1, and a flown position would count for nothing.
    if (v.combinetime != 0)
        FlyFreely(particle, movement);

    const Vector& target = *movement.target;
    const float way = v.lifeExp != 0 ? std::clamp(particle.m_fAge / v.lifeExp, 0.0f, 1.0f) : 1;
    const Vector onPath =
        InterpolateBezier(m_vWorldPosition, target, m_vWorldPosition + m_vWorldZ * v.p2p_bezier2,
                          target + movement.targetAxis * v.p2p_bezier3, way);
    // Half way along, with a combinetime of 2, the path counts for a quarter and the free flight
    // for three quarters.
    const auto share = static_cast<float>(std::pow<double, double>(way, v.combinetime));
    particle.m_vPosition = share * onPath + (1 - share) * particle.m_vPosition;
}

void PartEmitter::moveParticleInherit(Particle* particle) const {
    // The tail goes along with the head, or the emitter's own motion would stretch the streak.
    for (Vector* point : {&particle->m_vOldPosition, &particle->m_vPosition})
        *point = m_vWorldPosition + m_InheritedTurn * (*point - m_vPrevWorldPosition);
    particle->m_vVelocity = m_InheritedTurn * particle->m_vVelocity;
}

// The local position is that of the object or of the parent part, whichever the particles follow.
void PartEmitter::moveParticleInheritLocal(Particle* particle) const {
    particle->m_vPosition += m_vLocalPosition - m_vPrevLocalPosition;
    particle->m_vOldPosition += m_vLocalPosition - m_vPrevLocalPosition;
}

// Asks the scene for wind about ten times in an update, and the particles between use the last
// answer. With 100 particles the counter starts at 100, so the first one takes a sample and leaves
// 10, and the tenth brings it to 100 and takes the next. With ten or fewer, each takes its own.
void PartEmitter::moveParticleWind(Particle* particle, int& counter, Vector& wind, float dt) const {
    counter += WindSamplesInUpdate;
    if (currentscene && m_lstParticles.count > 0 && counter >= m_lstParticles.count) {
        wind = currentscene->GetWindVector(particle->m_vPosition, dt);
        counter -= m_lstParticles.count;
    }
    particle->m_vPosition += wind * dt;
}

void PartEmitter::moveParticleBounce(Particle* particle, const Vector& start, float dt, bool& kill) const {
    CHitInfo& query = *m_pHitInfo;
    query.ClearOutput();
    query.m_ignoredObjects.count = 0;
    query.ClearMaterialRequirements();
    query.SetMaterialRequirement(FaceTrigger, false);
    if (const ChunkyParticle* chunky = particle->AsChunkyParticle(); chunky && chunky->m_pChunk)
        query.m_ignoredObjects.Add(chunky->m_pChunk);

    Vector hit;
    if (!currentscene || !currentscene->HitCheck(start, particle->m_vPosition, &hit, &query))
        return;

    // The velocity goes back to what it was at the moment of the hit.
    Vector& velocity = particle->m_vVelocity;
    const Vector step = particle->m_vPosition - start;
    // step / dt is the velocity at the start of the step and velocity the one at its end, so a hit
    // half way between -4 and -5 gives -4.5. A dt or a length of 0 would divide by 0.
    if (const float length = magnitude(step); dt > 0 && length > 0)
        velocity = step / dt + (velocity - step / dt) * (magnitude(hit - start) / length);
    particle->m_vPosition = hit;

    if (m_Values.bounce_co != 0) {
        const Vector across = query.m_normal * dot(query.m_normal, velocity);
        // With a bounce_co of 0.5 on flat ground (4, 0, -2) becomes (3, 0, 1): the part across is
        // halved and turned round. The squared speed of 10 is enough to fly on.
        velocity = (velocity - across) * SlidingShare - across * m_Values.bounce_co;
        if (magnitudesqr(velocity) >= LeastBouncingSpeedSquared)
            return;
    }
    Land(*particle, query.m_normal);
    kill = kill || !ZypGetFaceMaterialFlag(query.m_material, FaceWalkable);
}
