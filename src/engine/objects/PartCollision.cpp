/*
 * Places invisible volumes in the world and answers whether points, segments, spheres or other
 * volumes touch them. Each kind of volume supplies its nearest core point through CoreToPoint and
 * CoreToSegment; the shared methods compare the squared distance with a squared radius, then push
 * a point out or record contact points. UpdatePos stores the core from the node's points and the
 * current pose. The queries read that stored core, so UpdatePos has to run after a change of pose
 * and before them.
 */
#include "engine/objects/PartCollision.h"

#include "engine/models/MdlNodeKinds.h"
#include "engine/objects/Gob.h"
#include "engine/objects/PartDrawing.h"

namespace {

// A direction that is shorter than this tells nothing.
constexpr float ShortestDirection = 0.001f;

constexpr float Squared(float value) {
    return value * value;
}

// Dividing by a length near zero would give a useless direction, so a vector shorter than
// `shortest` yields the fallback.
Vector UnitOr(const Vector& fallback, const Vector& v, float shortest = ShortestDirection) {
    const float length = magnitude(v);
    return length < shortest ? fallback : v / length;
}

// What is pushed out lands a little beyond the surface, so that it doesn't touch again at once.
bool PushOut(float distanceSqr, float radius, const Vector& onCore, const Vector& intruder, Vector& out) {
    constexpr float Clearance = 1.001f;
    // The negated comparison also turns away a distance that is not a number, which a plain `>`
    // test would let through.
    if (!(distanceSqr <= Squared(radius)))
        return false;
    // A radius of 2 puts the point 2.002 from the core, on the intruder's side.
    out = onCore + normalize(intruder - onCore) * (radius * Clearance);
    return true;
}

// The list must hold at least one point, because the first one seeds both corners. Points (0, 0,
// 0) and (2, -1, 0) with margin 0.5 give (-0.5, -1.5, -0.5) and (2.5, 0.5, 0.5).
void BoxOf(std::initializer_list<Vector> points, float margin, Vector& min, Vector& max) {
    min = max = *points.begin();
    for (const Vector& point : points) {
        min = VectorMin(min, point);
        max = VectorMax(max, point);
    }
    min -= {margin, margin, margin};
    max += {margin, margin, margin};
}

} // namespace

// The cast is unchecked and relies on the part having been built for a collision node.
MdlNodeCollision* PartCollision::CollisionNode() const {
    return static_cast<MdlNodeCollision*>(m_node);
}

bool PartCollision::IsRenderable() {
    return rendercollisionvolumes != 0;
}

float PartCollision::ObjectScale() const {
    return m_object ? m_object->m_scale : 1;
}

float PartCollision::GetRadius() const {
    return ObjectScale() * CollisionNode()->m_fRadius;
}

float PartCollision::GetClothRadius() const {
    return ObjectScale() * CollisionNode()->m_fClothRadius;
}

// The scale is applied before the pose, so it stretches the offset within the node and not the
// pose's own translation.
Vector PartCollision::WorldPoint(const Pose& world, const Vector& nodePoint) const {
    return world.Apply(nodePoint * ObjectScale());
}

// What is pushed out is the segment's point nearest the core; `out` is that one point, not a moved
// segment.
bool PartCollision::CollideSegment(const Vector& a, const Vector& b, Vector& out, bool useRadius) const {
    Vector onSegment, onCore;
    const float distanceSqr = CoreToSegment(a, b, onSegment, onCore);
    return PushOut(distanceSqr, useRadius ? GetRadius() : GetClothRadius(), onCore, onSegment, out);
}

bool PartCollision::CollidePoint(const Vector& p, Vector& out) const {
    Vector onCore;
    const float distanceSqr = CoreToPoint(p, onCore);
    return PushOut(distanceSqr, GetClothRadius(), onCore, p, out);
}

bool PartCollision::CollideSphere(const Vector& centre, float radius) const {
    return CollideSphere(centre, radius, GetRadius());
}

bool PartCollision::CollideSphere(const Vector& centre, float radius, float ownRadius) const {
    Vector onCore;
    return CoreToPoint(centre, onCore) <= Squared(radius + ownRadius);
}

// Negative within the radius: a point 3 from the core with radius 5 gives -2. The radius is the
// caller's, and the node's own plays no part.
float PartCollision::DistanceToPoint(const Vector& p, float radius) const {
    Vector onCore;
    return std::sqrt(CoreToPoint(p, onCore)) - radius;
}

// A sphere or capsule leads the test; otherwise the call is handed to the other part with the
// radii swapped. One swap is enough, since the part that then leads no longer meets the condition.
// Contact points are stored per object, so the swap doesn't mix them up.
bool PartCollision::Intersect(PartCollision* other, float radius, float otherRadius) {
    if (!other)
        return false;

    // The simpler of the two cores is measured against the other one.
    if (AsPartCollisionLozenge() || (AsPartCollisionCapsule() && other->AsPartCollisionSphere()))
        return !other->AsPartCollisionLozenge() && other->Intersect(this, otherRadius, radius);

    // For a sphere the centre already is the nearest core point. For a capsule, CoreToSegment
    // overwrites `own` with the nearest point on its axis.
    Vector own = m_corePosition, others;
    const PartCollisionCapsule* capsule = AsPartCollisionCapsule();
    const float distanceSqr = capsule
                                  ? other->CoreToSegment(capsule->GetEnd1(), capsule->GetEnd2(), own, others)
                                  : other->CoreToPoint(own, others);
    if (!(distanceSqr <= Squared(radius + otherRadius)))
        return false;

    // Each contact point lies at the given radius from its own core, towards the other one. With
    // both radii 2 and the cores 3 apart, the two points are 2 and 1 away from this core, so in an
    // overlap they pass each other.
    m_contactPoint = own + normalize(others - own) * radius;
    other->m_contactPoint = others + normalize(own - others) * otherRadius;
    return true;
}

// A bit beyond the two flags is refused: 3 passes, while 4 leaves m_state as it was.
bool PartCollision::SetState(char state) {
    if (state & ~StrikingAndStruck)
        return false;
    m_state = state;
    return true;
}

// Takes one flag at a time, so Idle and the combined value are refused. Striking added to Struck
// gives 3; added to Idle it gives 1.
bool PartCollision::AddState(char state) {
    if (state != Striking && state != Struck)
        return false;
    const char opposite = state == Striking ? Struck : Striking;
    m_state = m_state == opposite ? char{StrikingAndStruck} : state;
    return true;
}

// Spheres

void PartCollisionSphere::ResetDefaultValues() {
    // The node's point is scaled but not posed, so the core isn't in world space until UpdatePos
    // runs.
    m_corePosition = CollisionNode()->m_vPointA * ObjectScale();
    Part::ResetDefaultValues();
}

void PartCollisionSphere::UpdatePos() {
    // The old centre has to be read before the core is overwritten, or the movement would come out
    // as zero. On the first call after a reset it is measured from the unposed point.
    const Vector before = GetCenter();
    m_corePosition = WorldPoint(WorldPose(), CollisionNode()->m_vPointA);
    m_movement = GetCenter() - before;
}

void PartCollisionSphere::GetCollisionBox(Vector& min, Vector& max, float margin) const {
    BoxOf({m_corePosition}, margin, min, max);
}

Vector PartCollisionSphere::NormalAtPoint(const Vector& p) const {
    constexpr float AtTheCentre = 1e-6f;
    return UnitOr(zaxis, p - m_corePosition, AtTheCentre);
}

float PartCollisionSphere::CoreToPoint(const Vector& p, Vector& onCore) const {
    onCore = m_corePosition;
    return magnitudesqr(p - onCore);
}

float PartCollisionSphere::CoreToSegment(const Vector& a, const Vector& b, Vector& onSegment,
                                         Vector& onCore) const {
    // The centre takes the role of the point here, so the nearest point found lies on the caller's
    // segment.
    onCore = m_corePosition;
    return DistPointSeg(onCore, a, b, &onSegment);
}

// Capsules

void PartCollisionCapsule::ResetDefaultValues() {
    const auto& node = *static_cast<MdlNodeCollisionCapsule*>(m_node);
    m_corePosition = node.m_vPointA * ObjectScale();
    m_secondEnd = node.m_vPointB * ObjectScale();
    Part::ResetDefaultValues();
}

void PartCollisionCapsule::UpdatePos() {
    const auto& node = *static_cast<MdlNodeCollisionCapsule*>(m_node);
    const Pose world = WorldPose();
    const Vector before = GetCenter();
    m_corePosition = WorldPoint(world, node.m_vPointA);
    m_secondEnd = WorldPoint(world, node.m_vPointB);
    m_movement = GetCenter() - before;
}

void PartCollisionCapsule::GetCollisionBox(Vector& min, Vector& max, float margin) const {
    BoxOf({m_corePosition, m_secondEnd}, margin, min, max);
}

Vector PartCollisionCapsule::NormalAtPoint(const Vector& p) const {
    // A capsule whose ends nearly coincide is treated as a sphere about its first end. A point too
    // close to the axis to give a direction gets the z axis.
    Vector onAxis = m_corePosition;
    if (magnitude(m_secondEnd - m_corePosition) >= ShortestDirection)
        CoreToPoint(p, onAxis);
    return UnitOr(zaxis, p - onAxis);
}

float PartCollisionCapsule::CoreToPoint(const Vector& p, Vector& onCore) const {
    return DistPointSeg(p, m_corePosition, m_secondEnd, &onCore);
}

float PartCollisionCapsule::CoreToSegment(const Vector& a, const Vector& b, Vector& onSegment,
                                          Vector& onCore) const {
    return DistSegSeg(a, b, m_corePosition, m_secondEnd, &onSegment, &onCore);
}

// Lozenges

void PartCollisionLozenge::ResetDefaultValues() {
    const auto& node = *static_cast<MdlNodeCollisionLozenge*>(m_node);
    const float scale = ObjectScale();
    m_parallelogram.Init(node.m_vPointA * scale, node.m_vPointB * scale, node.m_vPointC * scale);
    Part::ResetDefaultValues();
}

void PartCollisionLozenge::UpdatePos() {
    const auto& node = *static_cast<MdlNodeCollisionLozenge*>(m_node);
    const Pose world = WorldPose();
    const Vector before = GetCenter();
    const Vector a = WorldPoint(world, node.m_vPointA), b = WorldPoint(world, node.m_vPointB),
                 c = WorldPoint(world, node.m_vPointC);
    m_parallelogram.Init(a, b, c);
    // The normal must be renewed together with the corners, because CoreToPoint and NormalAtPoint
    // combine the two.
    m_normal = NormalOf(a, b, c);
    m_movement = GetCenter() - before;
}

Vector PartCollisionLozenge::GetCenter() const {
    // Corners 0 and 2 are opposite, and the diagonals of a parallelogram halve each other.
    return (m_parallelogram.GetVertex(0) + m_parallelogram.GetVertex(2)) * 0.5f;
}

void PartCollisionLozenge::GetCollisionBox(Vector& min, Vector& max, float margin) const {
    const CCdParallelogram& shape = m_parallelogram;
    BoxOf({shape.GetVertex(0), shape.GetVertex(1), shape.GetVertex(2), shape.GetVertex(3)}, margin, min, max);
}

Vector PartCollisionLozenge::NormalAtPoint(const Vector& p) const {
    // With a side of almost no length the shape has no dependable plane, so the direction from the
    // centre is used instead.
    for (int i = 0; i < CCdParallelogram::Corners; i++)
        if (magnitude(m_parallelogram.GetVertex((i + 1) % CCdParallelogram::Corners) -
                      m_parallelogram.GetVertex(i)) < ShortestDirection)
            return UnitOr(zaxis, p - GetCenter());

    Vector onCore;
    CoreToPoint(p, onCore);
    // The side picks the fallback for points on the core itself; a point in the plane counts as
    // above.
    const bool isAbove = dot(p - m_parallelogram.GetVertex(0), m_normal) >= 0;
    return UnitOr(isAbove ? m_normal : -m_normal, p - onCore);
}

// The distance functions name a point of the border even for a point above the inside, so the foot is found
// here.
float PartCollisionLozenge::CoreToPoint(const Vector& p, Vector& onCore) const {
    const float distanceSqr = DistPointParallelogram(p, m_parallelogram, m_normal, &onCore);
    bool inside = false;
    m_parallelogram.GetDistanceSqr(p, &inside, nullptr, nullptr);
    // The dot product is the signed height over the plane. With normal (0, 0, 1) and corner 0 at
    // the origin, the point (1, 1, 5) has its foot at (1, 1, 0).
    if (inside)
        onCore = p - m_normal * dot(p - m_parallelogram.GetVertex(0), m_normal);
    return distanceSqr;
}

float PartCollisionLozenge::CoreToSegment(const Vector& a, const Vector& b, Vector& onSegment,
                                          Vector& onCore) const {
    const float distanceSqr = DistSegParallelogram(a, b, m_parallelogram, m_normal, &onSegment, &onCore);
    // The foot is found again from the segment's nearest point, so that it may lie inside the
    // border. At distance zero the segment meets the core and the point found is kept.
    if (distanceSqr > 0)
        CoreToPoint(onSegment, onCore);
    return distanceSqr;
}
