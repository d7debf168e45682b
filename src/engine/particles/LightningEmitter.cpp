/*
 * Lays a jagged bolt of particles between the emitter and its target, and shorter bolts that fork
 * from it. Update takes one of three paths: after controlptdelay it draws new control points,
 * places the particles and then forks; after lightningDelay it redraws the two ends and the
 * zigzag; otherwise it carries the bolt along as its ends move. Particles need the control points
 * and forks need the particles, so that order is fixed. A side bolt is the same class, but its
 * parent sets its ends, sizes and timers and updates it.
 */
#include "engine/particles/LightningEmitter.h"

#include "core/math/Splines.h"
#include "engine/animation/Random.h"
#include "engine/objects/Gob.h"

namespace {

// These limits only keep wild values from stopping the game.
constexpr int MostBranches = 100;
constexpr int MostInnerControlPoints = 2000;

constexpr float LeastFollowedMove = 0.1f;
constexpr float ShortestBranchingBolt = 1;

// Shares of the way along a bolt. Side bolts leave between the first two; up to the third they end in the
// air.
constexpr float FirstFork = 0.1f, LastFork = 0.9f, LastForkIntoAir = 0.5f;

constexpr float EmitterValues::*Sizes[] = {&EmitterValues::sizeStart, &EmitterValues::sizeMid,
                                           &EmitterValues::sizeEnd,   &EmitterValues::sizeStart_y,
                                           &EmitterValues::sizeMid_y, &EmitterValues::sizeEnd_y};

float RandomBetween(float least, float most) {
    return least + RandomBelowOne() * (most - least);
}

Quaternion RandomTurnAbout(const Vector& axis, float largestAngle) {
    return {normalize(axis), RandomBelowOne() * largestAngle};
}

// Up to 45 degrees off the direction, to any side.
Vector RandomDirectionNear(const Vector& direction, const Vector& across) {
    // The tilt goes first, about one fixed axis, and the full turn then spreads it round the
    // direction. The other way about, the turn would have nothing to act on.
    const Vector tilted = RandomTurnAbout(across, HalfTurn / 4) * direction;
    return RandomTurnAbout(direction, 2 * HalfTurn) * tilted;
}

// One third of the slope of a cubic Bézier curve, which is enough because the caller normalizes
// it. At t = 0.5 the three legs count 0.25, 0.5 and 0.25.
Vector BezierSlope(const Vector& start, const Vector& end, const Vector& first, const Vector& second,
                   float t) {
    return (first - start) * ((1 - t) * (1 - t)) + (second - first) * (2 * t * (1 - t)) +
           (end - second) * (t * t);
}

} // namespace

LightningEmitter::LightningEmitter(MdlNode* node)
    : PartEmitter(node, EmitterUpdate::Lightning) {}

LightningEmitter::~LightningEmitter() = default;

void LightningEmitter::Initialize() {
    PartEmitter::Initialize();
    m_Values.lifeExp = 1;
    ListenForTarget();

    // Goes to zero before the list is emptied, since ActiveBranches takes that many from it.
    m_nActiveBranches = 0;
    m_lstBranches.clear();
    for (int i = std::min(EmitterNode().numBranches, MostBranches); i > 0; i--)
        m_lstBranches.emplace_back(std::make_unique<LightningEmitter>(m_node))->InitializeBranch();
    m_lstBranchStart.assign(m_lstBranches.size(), 0);

    m_lstControlPoints = m_lstOldControlPoints = m_lstTangents = m_lstOldTangents = {};
    m_fControlPointTimer = m_Values.controlptdelay + 1;
}

// Calls the base versions by name: the virtual Initialize would make side bolts for each side
// bolt, without end.
void LightningEmitter::InitializeBranch() {
    PartEmitter::ResetDefaultValues();
    PartEmitter::Initialize();
    // Two points are the two ends, which the parent writes directly. The old lists need the same
    // size, as PlaceParticlesOnCurve reads them even at a blend of 1.
    m_lstControlPoints = m_lstOldControlPoints = m_lstTangents = m_lstOldTangents = std::vector<Vector>(2);
    m_bIsBranch = true;
    m_pBranchEnd = std::make_unique<Gob>("_ZYP_lightningbranch");
    m_pTarget = m_pBranchEnd.get();
    m_Values.xsize = m_Values.ysize = m_Values.targetsize = 0;
    m_fLightningTimer = m_Values.lightningDelay;
    m_fControlPointTimer = m_Values.controlptdelay;
}

Vector LightningEmitter::TargetOffset() const {
    return m_pTarget->GetPosition() - m_vWorldPosition;
}

void LightningEmitter::RememberLayout() {
    if (!m_pTarget)
        return;
    m_vTargetOffset = TargetOffset();
    m_vLayoutPosition = m_vWorldPosition;
}

void LightningEmitter::CalculateRadius() {
    m_fRadius = 0;
    if (!m_pTarget)
        return;
    for (const auto size : Sizes)
        m_fRadius = std::max(m_fRadius, m_Values.*size);
    m_fRadius += magnitude(TargetOffset());
}

// The share of the new control points against the old: a delay of 2 with the timer at 0.5 gives
// 0.25. The test for a delay above 0 also prevents a division by zero.
float LightningEmitter::SmoothingBlend() const {
    const bool smooth = !m_bIsBranch && EmitterNode().controlptsmoothing && m_Values.controlptdelay > 0;
    return smooth ? m_fControlPointTimer / m_Values.controlptdelay : 1;
}

void LightningEmitter::Update(float dt) {
    if (!m_pTarget) {
        RetireBeyond(0);
        return;
    }

    // Age only drives the frames of the texture, and starts anew with each.
    for (Particle* particle : m_lstParticles) {
        if (particle->m_fAge == particle->m_fFrameChangeAge)
            particle->m_fAge = particle->m_fFrameChangeAge = particle->m_fFrameClock = 0;
        particle->m_fAge += dt;
    }
    UpdateParticleOldPositions(dt);

    m_fLightningTimer += dt;
    m_fControlPointTimer += dt;
    // The empty list is tested as well because the other two paths write to or move points that
    // only UpdateControlPoints creates.
    if (m_fControlPointTimer > m_Values.controlptdelay || m_lstControlPoints.empty()) {
        m_fControlPointTimer = m_fLightningTimer = 0;
        UpdateControlPoints();
        // With smoothing, the timer just set gives a blend of 0, so the particles start on the old
        // points and move towards the new ones each time the zigzag is redrawn.
        UpdateParticlePositions(SmoothingBlend(), dt);
        UpdateBranches();
    } else if (m_fLightningTimer > m_Values.lightningDelay) {
        m_fLightningTimer = 0;
        UpdateEndControlPoints();
        UpdateParticlePositions(SmoothingBlend(), dt);
    } else if (!m_bIsBranch) {
        FollowEnds();
    }

    for (const auto& branch : ActiveBranches())
        branch->Update(dt);
}

void LightningEmitter::UpdateEndControlPoints() {
    if (m_bIsBranch)
        return;
    // The end is drawn before the start; swapping them would change what a seed gives.
    m_lstControlPoints.back() = m_pTarget->GetPosition() + RandomInCube(m_Values.targetsize);
    Particle start;
    start.m_pEmitter = this;
    start.SetRandomPosition(m_Values.xsize, m_Values.ysize);
    m_lstControlPoints.front() = start.m_vPosition;
    m_lstTangents.front() = m_vWorldZ * m_Values.tangentlength;
    // The minus sign puts the second handle, end minus tangent, on the target's own z axis, so the
    // bolt arrives from that side.
    m_lstTangents.back() = m_pTarget->GetOrientation() * zaxis * -m_Values.tangentlength;
}

void LightningEmitter::UpdateControlPoints() {
    if (m_bIsBranch)
        return;
    // numcontrolpts counts per unit of distance: 10 units at 0.46 give 5.1, so 5 inner points and
    // 7 with the ends.
    const int inner = std::clamp(FloatToInt(magnitude(TargetOffset()) * m_Values.numcontrolpts + 0.5f), 0,
                                 MostInnerControlPoints);
    const size_t count = inner + 2;
    m_lstOldControlPoints = m_lstControlPoints;
    m_lstOldTangents = m_lstTangents;
    m_lstControlPoints.resize(count);
    m_lstTangents.resize(count);
    UpdateEndControlPoints();

    const Vector start = m_lstControlPoints.front();
    const Vector end = m_lstControlPoints.back();
    const Vector first = start + m_lstTangents.front();
    const Vector second = end - m_lstTangents.back();
    for (int i = 1; i <= inner; i++) {
        const float t = static_cast<float>(i) / static_cast<float>(inner + 1);
        m_lstControlPoints[i] = InterpolateBezier(start, end, first, second, t);
        m_lstTangents[i] = normalize(BezierSlope(start, end, first, second, t)) * m_Values.tangentlength;
        ScatterControlPoint(m_lstControlPoints[i], m_lstTangents[i]);
    }

    // Points that the old layout lacks have nowhere to come from.
    for (size_t i = m_lstOldControlPoints.size(); i < count; i++) {
        m_lstOldControlPoints.push_back(m_lstControlPoints[i]);
        m_lstOldTangents.push_back(m_lstTangents[i]);
    }
    // Drops what a longer old layout had over. Blending pairs points by index, so both layouts
    // need equal counts.
    m_lstOldControlPoints.resize(count);
    m_lstOldTangents.resize(count);
}

void LightningEmitter::ScatterControlPoint(Vector& point, Vector& tangent) const {
    if (m_Values.controlptradius != 0) {
        const float distance = m_Values.controlptradius * RandomEitherWay();
        // Drawn in a statement of its own, since C++ leaves the order of arguments open and the
        // order of draws has to stay fixed.
        const float yaw = RandomBetween(0, 360);
        point += YawPitchRoll(yaw, RandomBetween(0, 180), 0) * zaxis * distance;
    }
    if (const float spread = DegToRad(m_Values.tangentspread); spread != 0) {
        const Quaternion tilt = RandomTurnAbout(Orth(tangent), spread);
        tangent = tilt * RandomTurnAbout(tangent, spread) * tangent;
    }
}

void LightningEmitter::UpdateParticlePositions(float blend, float dt) {
    // At least 2, as both ends hold a particle and the way along is divided by the count less one.
    const int count =
        std::clamp(FloatToInt(magnitude(TargetOffset()) * m_Values.lightningSubDiv), 2, MostParticles);
    RetireBeyond(count);
    while (m_lstParticles.count < count)
        Spawn(dt);
    PlaceParticlesOnCurve(blend);
    AddZigzag();

    for (int i = 0; i < m_nActiveBranches; i++) {
        LightningEmitter& branch = *m_lstBranches[i];
        // Forks chosen earlier stay on their particle as the zigzag moves it. If the bolt has
        // shrunk to 20 particles, one that left from 25 now leaves from 19, the last.
        branch.m_lstControlPoints.front() =
            m_lstParticles[std::min(m_lstBranchStart[i], count - 1)]->m_vPosition;
        branch.m_vWorldPosition = branch.m_lstControlPoints.front();
        branch.m_fLightningTimer = m_Values.lightningDelay;
    }
    RememberLayout();
}

void LightningEmitter::PlaceParticlesOnCurve(float blend) {
    // A particle this little past a control point still belongs to the piece before it.
    constexpr float Overlap = 0.001f;
    const auto point = [&](size_t i) {
        return (1 - blend) * m_lstOldControlPoints[i] + blend * m_lstControlPoints[i];
    };
    const auto tangent = [&](size_t i) {
        return (1 - blend) * m_lstOldTangents[i] + blend * m_lstTangents[i];
    };
    const size_t pieces = m_lstControlPoints.size() - 1;
    const int last = m_lstParticles.count - 1;

    m_lstParticles[0]->m_vPosition = point(0);
    m_lstParticles[last]->m_vPosition = point(pieces);
    size_t piece = 0;
    for (int i = 1; i < last; i++) {
        const float way = static_cast<float>(i) / static_cast<float>(last);
        // Moves on to the piece that holds this share of the way. With 5 particles on 2 pieces,
        // particle 2 is at 0.5 and stays at the end of piece 0, with t = 1; particle 3 at 0.75 is
        // halfway along piece 1.
        while (static_cast<float>(piece + 1) / static_cast<float>(pieces) + Overlap < way)
            piece++;
        const float t = std::min(way * static_cast<float>(pieces) - static_cast<float>(piece), 1.0f);
        m_lstParticles[i]->m_vPosition =
            InterpolateBezier(point(piece), point(piece + 1), point(piece) + tangent(piece),
                              point(piece + 1) - tangent(piece + 1), t);
    }
}

// The scatter to the side grows from nothing at the ends to the lightning radius in the middle.
void LightningEmitter::AddZigzag() {
    const int last = m_lstParticles.count - 1;
    const auto count = static_cast<float>(m_lstParticles.count);
    const Vector span = m_lstParticles[0]->m_vPosition - m_lstParticles[last]->m_vPosition;
    if (span == Vector{})
        return;

    const Vector along = normalize(span);
    // Half the mean gap between particles, before the scales: a span of 10 with 20 particles gives
    // 0.25.
    const float slack = magnitude(span) / 2 / count * m_Values.lightningScale * m_scale;
    Vector aside = m_qWorldOrientation * Orth(span);
    for (int i = 1; i < last; i++) {
        // Each turn adds to the last, so the side wanders round the bolt from particle to
        // particle. At 0 the whole bolt bends to one side.
        if (m_Values.lightningZigzag != 0)
            aside = Quaternion(along, DegToRad(m_Values.lightningZigzag * RandomEitherWay())) * aside;
        const float way = static_cast<float>(i) / count;
        Vector& position = m_lstParticles[i]->m_vPosition;
        position += aside * (RandomBelowOne() * m_Values.lightningRadius * 2 * std::min(way, 1 - way));
        position += along * (slack * RandomEitherWay());
    }
}

void LightningEmitter::FollowEnds() {
    // The remembered position plus offset is where the target was, so this tests each end by
    // itself.
    if (magnitude(m_vWorldPosition - m_vLayoutPosition) < LeastFollowedMove &&
        magnitude(m_pTarget->GetPosition() - m_vLayoutPosition - m_vTargetOffset) < LeastFollowedMove)
        return;

    // Turns without stretching, so a bolt whose target moves away keeps its length until it is
    // next laid out.
    const Matrix turn = RotationArc(m_vTargetOffset, TargetOffset()).getmatrix();
    const auto carried = [&](const Vector& point) {
        return m_vWorldPosition + turn * (point - m_vLayoutPosition);
    };
    const auto carry = [&](std::vector<Vector>& points, std::vector<Vector>& tangents) {
        for (size_t i = 0; i < points.size(); i++) {
            points[i] = carried(points[i]);
            tangents[i] = turn * tangents[i];
        }
    };
    const auto carryBolt = [&](LightningEmitter& bolt) {
        carry(bolt.m_lstControlPoints, bolt.m_lstTangents);
        for (Particle* particle : bolt.m_lstParticles)
            particle->m_vPosition = carried(particle->m_vPosition);
    };

    carryBolt(*this);
    // Old points have to move too, or a smoothed bolt would be drawn back to where it was.
    carry(m_lstOldControlPoints, m_lstOldTangents);
    for (const auto& branch : ActiveBranches()) {
        carryBolt(*branch);
        branch->m_vWorldPosition = carried(branch->m_vWorldPosition);
        branch->m_pBranchEnd->SetPosition(carried(branch->m_pBranchEnd->GetPosition()));
    }
    // Has to be last, because carried reads the remembered layout.
    RememberLayout();
}

void LightningEmitter::UpdateBranches() {
    m_nActiveBranches = 0;
    const int last = m_lstParticles.count - 1;
    const Vector span = m_lstParticles[last]->m_vPosition - m_lstParticles[0]->m_vPosition;
    if (m_lstBranches.empty() || !(magnitude(span) >= ShortestBranchingBolt))
        return;

    m_nActiveBranches = rand_wincompatible() % static_cast<int>(m_lstBranches.size() + 1);
    for (int i = 0; i < m_nActiveBranches; i++) {
        LightningEmitter& branch = *m_lstBranches[i];
        const float way = RandomBetween(FirstFork, LastFork);
        for (const auto size : Sizes)
            branch.m_Values.*size = m_Values.*size * (1 - way);
        m_lstBranchStart[i] = FloatToInt(way * static_cast<float>(last) + 0.5f);
        branch.m_vWorldPosition = branch.m_lstControlPoints.front() =
            m_lstParticles[m_lstBranchStart[i]]->m_vPosition;

        AimBranch(branch, way <= LastForkIntoAir, normalize(span), magnitude(span));
        branch.m_pBranchEnd->SetPosition(branch.m_lstControlPoints.back());
        // As long as both share that delay, the side bolt's own update, which follows in this
        // frame, carries the timer past it and places the particles.
        branch.m_fControlPointTimer = m_Values.controlptdelay;
        branch.m_fLightningTimer = m_Values.lightningDelay;
    }
}

void LightningEmitter::AimBranch(LightningEmitter& branch, bool endsInAir, const Vector& direction,
                                 float length) const {
    const Vector across = Orth(direction);
    if (!endsInAir) {
        branch.m_Values.targetsize = m_Values.targetsize;
        branch.m_lstControlPoints.back() = m_pTarget->GetPosition();
        branch.m_lstTangents = {RandomDirectionNear(direction, across) * m_Values.tangentlength,
                                m_lstTangents.back()};
        return;
    }

    // For a bolt of length 8 this is 2 to 4 ahead and 1 to 4 aside. As such forks leave by the
    // middle, they end no further along than the bolt does.
    const float ahead = length / 2 * RandomBetween(0.5f, 1);
    const float aside = length / 2 * RandomBetween(0.25f, 1);
    const Vector reach = direction * ahead + RandomTurnAbout(direction, 2 * HalfTurn) * across * aside;
    const Vector tangent = RandomDirectionNear(normalize(reach), Orth(reach)) * m_Values.tangentlength;
    branch.m_Values.targetsize = 0;
    branch.m_lstControlPoints.back() = branch.m_lstControlPoints.front() + reach;
    branch.m_lstTangents = {tangent, -tangent};
}
