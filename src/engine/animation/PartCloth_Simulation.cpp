/*
 * Steps a cloth once per call: forces move the vertices, links pull them back to their lengths,
 * colliders push them out, and normals and bounds are taken from the result. The state between
 * steps is the current and previous position of each vertex, whose difference serves as its speed.
 * Forces use the normals left by the step before, so the arrays must already be filled by a
 * layout. Pins are applied both before the links and after the collisions, so held vertices end
 * exactly on their parts.
 */
#include "engine/animation/PartCloth.h"

#include "engine/FrameGlobals.h"
#include "engine/animation/Physics.h"
#include "engine/models/MdlNodeMeshKinds.h"
#include "engine/models/Model.h"
#include "engine/objects/PartCollision.h"
#include "engine/scene/Scene.h"

namespace {

// The movement uses this length whatever the frame took; the real frame time affects just the wind
// and the number of iterations.
constexpr float BaseStep = 1.0f / 30;
// At a base speed of 1, a force of 1 moves a vertex by (1/30)² × 0.09 = 0.0001 in a step.
constexpr float ForceShare = 0.09f;
constexpr float WindStrength = 3.5f;

// A slow frame spares iterations. The last limit only keeps a wild accuracy from stopping the game.
constexpr float SlowFrame = 0.04f;
// A stretch of 8 reaches this limit, as log2(8) + 1 = 4.
constexpr float MostIterationsForStretch = 4;
constexpr int MostIterations = 256;

// The share of their offset by which each of two ends moves outward, found without a square root.
float Correction(const Vector& offset, float restDistance) {
    // The result is negative for a stretched link and zero at the rest length. With rest 1 and
    // distance 1.1 it is 1 / 2.21 - 0.5, about -0.048, so both ends move in by about 0.052 and the
    // distance becomes about 0.996. Large errors are less exact: a distance of 2 becomes 0.8,
    // which is why the links are repeated. The test on the sum avoids dividing zero by zero.
    const float restSquared = restDistance * restDistance;
    const float sum = magnitudesqr(offset) + restSquared;
    return sum > 0 ? restSquared / sum - 0.5f : 0;
}

void PushOut(const PartCollision& collider, Vector& position) {
    if (Vector outside; collider.CollidePoint(position, outside))
        position = outside;
}

} // namespace

void PartCloth::AnimateFromBucket(float) {
    if (!currentscene || m_aPositions.empty())
        return;
    // Below this speed the vertices get no motion of their own, but links, pins and collisions
    // still run, so the cloth keeps following the parts that hold it.
    if (BaseSpeedOf(*this) >= SlowestPhysicalSpeed) {
        AccumulateForces();
        MoveVerts();
    }
    SatisfyConstraints();
    DoCollisions();
    CalculateNormals();
    CalculateBounds();
}

void PartCloth::SetNewAnimationSpeed(float newSpeed, float oldSpeed) {
    constexpr float Standstill = 0.001f;
    // A stored gap is the distance moved in one step, and a step covers less when the speed drops.
    // Going from 1 to 0.5 turns a gap of 0.2 into 0.1. Coming from a standstill the ratio is 0, so
    // the cloth starts without motion.
    const float ratio = oldSpeed > Standstill ? newSpeed / oldSpeed : 0;
    for (size_t i = 0; i < m_aPositions.size(); i++)
        m_aPreviousPositions[i] = m_aPositions[i] - (m_aPositions[i] - m_aPreviousPositions[i]) * ratio;
}

void PartCloth::AccumulateForces() {
    MdlNodeCloth& node = ClothNode();
    const Vector gravity = node.gravity * MultipliersOf(*this).gravity;
    // Frames longer than a thirtieth of a second weaken the wind, so one of a fifteenth halves it.
    // The lower bound on the divisor keeps very short frames from making it huge.
    const Vector wind = SteadyWindAt(*this, m_aPositions[node.m_centerVertex]) *
                        (WindStrength * node.windmultiplier / std::max(DeltaT, BaseStep));
    // The list lives in the node and not in this part, so MoveVerts has to use it within the same
    // step.
    node.m_vertexForces.count = 0;
    // Wind acts along the normal by the share that meets the sheet face on. Wind along the sheet
    // does nothing, and flipping the normal changes nothing.
    for (const Vector& normal : m_aNormals)
        node.m_vertexForces.Add(gravity + normal * dot(normal, wind));
}

void PartCloth::MoveVerts() {
    const MdlNodeCloth& node = ClothNode();
    const float speed = BaseSpeedOf(*this);
    const float kept = 1 - speed * node.friction * MultipliersOf(*this).friction;
    const float pull = speed * BaseStep * speed * BaseStep * ForceShare;
    for (int i = 0; i < node.m_vertexForces.count; i++) {
        Vector& previous = m_aPreviousPositions[i];
        // The new position overwrites the oldest one, which is no longer needed, and the swap
        // below makes it current. From 9 and 10 with 0.9 kept, the next position is 10.9 plus the
        // pull.
        previous = m_aPositions[i] + (m_aPositions[i] - previous) * kept + node.m_vertexForces[i] * pull;
    }
    m_aPositions.swap(m_aPreviousPositions);
}

void PartCloth::ApplyPins() {
    for (const HardConstraint& pin : m_lstHardConstraints) {
        Pose holder;
        pin.part->GetWorld(holder.position, holder.orientation);
        m_aPositions[pin.vertex] = holder.Apply(pin.offset);
    }
}

// The first fixed constraint tells how far the cloth was stretched.
int PartCloth::ConstraintIterations() const {
    const MdlNodeCloth& node = ClothNode();
    float iterations = 1;
    // Slow frames and cloth without fixed links skip the stretch measure and count as 1 before the
    // accuracy is applied.
    if (node.fixedconstraints.count > 0 && DeltaT <= SlowFrame) {
        const auto& [a, b, rest] =
            static_cast<const MdlNodeCloth::ClothConstraint&>(node.fixedconstraints[0]);
        const float stretch =
            rest != 0 ? std::abs(magnitude(m_aPositions[a] - m_aPositions[b]) - rest) / rest : 1;
        if (stretch > 1)
            iterations = std::min(std::log2(stretch) + 1, MostIterationsForStretch);
    }
    iterations *= static_cast<float>(node.accuracy) * MultipliersOf(*this).accuracy;
    // With rest 1 and length 4 the stretch is 3, giving log2(3) + 1 = 2.58; an accuracy of 2 makes
    // that 5.17, rounded up to 6 rounds.
    return std::min(FloatToInt(std::ceil(iterations)), MostIterations);
}

void PartCloth::SatisfyConstraints() {
    const MdlNodeCloth& node = ClothNode();
    ApplyPins();
    for (int left = ConstraintIterations(); left > 0; left--) {
        for (const MdlNodeCloth::ClothConstraint& link : node.fixedconstraints) {
            const Vector offset = m_aPositions[link.b] - m_aPositions[link.a];
            // The end a stays put, so b takes the correction of both ends.
            m_aPositions[link.b] += offset * (2 * Correction(offset, link.restDistance));
        }
        for (const MdlNodeCloth::ClothConstraint& link : node.movableconstraints) {
            const Vector offset = m_aPositions[link.b] - m_aPositions[link.a];
            const Vector move = offset * Correction(offset, link.restDistance);
            m_aPositions[link.a] -= move;
            m_aPositions[link.b] += move;
        }
    }
}

void PartCloth::DoCollisions() {
    const Model* model = ClothNode().GetModel();
    // The walk over the scene's objects is limited to cloth in room models. It relies on the check
    // for a current scene made in AnimateFromBucket.
    if (model && model->HasFlag(ModelFlag::Room)) {
        for (const List<Gob*>& objects : currentscene->m_objects) {
            for (Gob* other : objects) {
                if (other && other != m_object && other->GetObjectFlags(ObjectFlag::HasCollisionParts))
                    CollideWithObject(*other);
            }
        }
    }
    for (const PartCollision* collider : m_lstColliders)
        CollideWithOwnPart(*collider);
    // Collisions may have pushed held vertices off their places.
    ApplyPins();
}

void PartCloth::CollideWithObject(Gob& other) {
    const Vector centre = m_aPositions[ClothNode().m_centerVertex];
    const float reach = ClothNode().m_radius;
    // Two cheap sphere tests, first against the object and then against each collider, avoid
    // testing every vertex of distant things.
    if (magnitude(centre - other.m_position) > reach + other.m_boundingRadius)
        return;
    for (const PartCollision* collider : other.m_collisionParts) {
        if (collider->DistanceToPoint(centre, collider->GetClothRadius()) >= reach)
            continue;
        for (Vector& position : m_aPositions)
            PushOut(*collider, position);
    }
}

void PartCloth::CollideWithOwnPart(const PartCollision& collider) {
    Vector min, max;
    collider.GetCollisionBox(min, max, collider.GetClothRadius());
    for (Vector& position : m_aPositions) {
        // Clamping a point to the box leaves it unchanged just when it lies inside or on the edge:
        // in a box from 0 to 1, 1.5 becomes 1 and is skipped.
        if (VectorMax(min, VectorMin(position, max)) == position)
            PushOut(collider, position);
    }
}

void PartCloth::CalculateNormals() {
    const MdlNodeCloth& node = ClothNode();
    m_aFaceNormals.clear();
    for (const MaxFace& face : node.m_faces) {
        const auto& [a, b, c] = face.vertices;
        // The cross product is left at its full length, twice the area of the face, so larger
        // faces weigh more in the vertex normals.
        m_aFaceNormals.push_back(cross(m_aPositions[b] - m_aPositions[a], m_aPositions[c] - m_aPositions[a]));
    }
    for (int vertex = 0; vertex < node.m_facesOfVertex.count; vertex++) {
        Vector sum{};
        for (const int32_t face : node.m_facesOfVertex[vertex])
            sum += m_aFaceNormals[face];
        m_aNormals[vertex] = normalize(sum);
    }
}

void PartCloth::CalculateBounds() {
    const List<int32_t>& vertices = ClothNode().m_uniqueVertices;
    if (vertices.count == 0)
        return;
    // Starting from a real vertex, not from zero, keeps the box from stretching to the world
    // origin.
    m_boxMin = m_boxMax = m_aPositions[vertices[0]];
    for (const int32_t vertex : vertices) {
        m_boxMin = VectorMin(m_boxMin, m_aPositions[vertex]);
        m_boxMax = VectorMax(m_boxMax, m_aPositions[vertex]);
    }
}
