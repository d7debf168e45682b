/*
 * Works out how much space a part, or an object with its parts, takes up. For the loose box,
 * ComputeLooseBox walks down from the root part, turns the box or sphere of each part it reaches
 * into a world box and joins them; the result is kept relative to the object's position until a
 * flag or a turn makes it stale. The exact box is grown from the corners of the mesh faces and
 * replaces the recorded one. Minimum spheres are built from the bottom up, each child's being
 * brought into its parent's space and merged.
 */
#include "core/math/Geometry.h"
#include "engine/animation/PartCloth.h"
#include "engine/models/MeshVertices.h"
#include "engine/models/ModelNodes.h"
#include "engine/objects/Gob.h"
#include "engine/objects/PartAABB.h"
#include "engine/objects/PartSkin.h"
#include "engine/particles/PartEmitter.h"
#include "engine/scene/CZypCamera.h"

// The bounds of objects and of every kind of part.

namespace {

constexpr Vector Uniform(float value) {
    return {value, value, value};
}

struct Box {
    Vector min, max;

    static Box Around(const Vector& centre, float reach) {
        return {centre - Uniform(reach), centre + Uniform(reach)};
    }

    void Include(const Box& other) {
        min = VectorMin(min, other.min);
        max = VectorMax(max, other.max);
    }
};

std::optional<Box> WorldBoxOf(Part& part, const Pose& world) {
    // The square of 0.2, to compare without a root. A box with sides of 0.1 has 0.03 and counts as
    // small; one of 0.2 by 0.1 by 0.1 has 0.06 and is turned.
    constexpr float LargestUnturnedDiagonalSqr = 0.04f;

    Vector a{}, b{};
    float radius = 0;
    const ZyphraBoundsType type = part.GetBoundsThisPart(a, b, radius, ZyphraBoundsType::Any);
    if (type != ZyphraBoundsType::Box && type != ZyphraBoundsType::Sphere)
        return std::nullopt;

    const bool isInWorld = part.GetBoundsReferenceFrame() == BoundsFrame::World;
    if (type == ZyphraBoundsType::Sphere)
        return Box::Around(isInWorld ? a : world.Apply(a), radius);
    if (isInWorld)
        return Box{a, b};
    if (magnitudesqr(b - a) <= LargestUnturnedDiagonalSqr)
        return Box::Around(world.position + (a + b) * 0.5f, magnitude(b - a) / 2);

    GetRotatedAABB(world.orientation.getmatrix(), a, b, a, b);
    return Box{world.position + a, world.position + b};
}

void IncludeSubtree(Box& box, Part& part, const Pose& parent) {
    // Ends the walk for the children too, so a part counts only if each part above it has the flag
    // set.
    if (!part.m_hasGeometry)
        return;
    const Pose world = parent * part.PlacingPose();
    if (const std::optional<Box> own = WorldBoxOf(part, world))
        box.Include(*own);
    for (Part* child : part.m_children)
        IncludeSubtree(box, *child, world);
}

// Grows the first sphere just enough to hold the second.
void MergeSpheres(Vector& centre, float& radius, const Vector& otherCentre, float otherRadius) {
    const float distance = magnitude(centre - otherCentre);
    if (radius >= otherRadius + distance)
        return;
    // Once both tests have failed, the centres lie further apart than the radii differ, so the
    // distance used as a divisor below can't be 0.
    if (otherRadius >= radius + distance) {
        centre = otherCentre;
        radius = otherRadius;
        return;
    }
    // Needs the old radius, so it comes before the next line. Radii 2 and 1 at a distance of 5
    // give (1 / 5 + 1) / 2 = 0.6: the centre lies 3 from the other one, and the radius becomes 4.
    centre = otherCentre + (centre - otherCentre) * (((radius - otherRadius) / distance + 1) / 2);
    radius = (radius + otherRadius + distance) / 2;
}

// Goes by faces, so a vertex that no face uses isn't visited and one shared by several faces is
// visited for each.
template <class Visitor>
void ForEachFaceCorner(MdlNodeTriMesh& node, Visitor visit) {
    const MdlNodeAABB* walkMesh = node.AsMdlNodeAABB();
    const MeshVertices vertices(node);
    for (const MaxFace& face : node.m_faces) {
        for (const uint16_t corner : face.vertices) {
            if (walkMesh)
                visit(walkMesh->m_positions[corner]);
            else if (corner < vertices.Count())
                visit(vertices.Position(corner));
        }
    }
}

} // namespace

ZyphraBoundsType Part::GetBoundsThisPart(Vector&, Vector&, float&, ZyphraBoundsType) {
    return ZyphraBoundsType::None;
}

ZyphraBoundsType PartTriMesh::GetBoundsThisPart(Vector& a, Vector& b, float&, ZyphraBoundsType) {
    const MdlNodeTriMesh& node = *MeshNode();
    if (node.m_boxMin == node.m_boxMax || m_alpha < LeastVisibleAlpha)
        return ZyphraBoundsType::None;
    a = node.m_boxMin;
    b = node.m_boxMax;
    return ZyphraBoundsType::Box;
}

ZyphraBoundsType PartSkin::GetBoundsThisPart(Vector& a, Vector& b, float& radius, ZyphraBoundsType wanted) {
    constexpr float RoomToMove = 1.15f;
    if (PartTriMesh::GetBoundsThisPart(a, b, radius, wanted) == ZyphraBoundsType::None)
        return ZyphraBoundsType::None;
    // Has to come before a is overwritten with the centre. A diagonal of 3 gives 1.5 * 1.15 =
    // 1.725.
    radius = magnitude(b - a) / 2 * RoomToMove;
    a = (a + b) * 0.5f;
    return ZyphraBoundsType::Sphere;
}

ZyphraBoundsType PartCloth::GetBoundsThisPart(Vector& a, Vector& b, float& radius, ZyphraBoundsType) {
    if (m_alpha < LeastVisibleAlpha)
        return ZyphraBoundsType::None;
    if (m_bInSimulation && m_boxMin != m_boxMax) {
        a = m_boxMin;
        b = m_boxMax;
        return ZyphraBoundsType::Box;
    }
    Quaternion orientation;
    GetWorld(a, orientation);
    radius = MeshNode()->m_radius;
    return ZyphraBoundsType::Sphere;
}

ZyphraBoundsType PartEmitter::GetBoundsThisPart(Vector& a, Vector&, float& radius, ZyphraBoundsType) {
    a = {};
    radius = m_fRadius;
    return ZyphraBoundsType::Sphere;
}

void Part::GetMinimumBoundingBox(Vector& min, Vector& max, float scale) {
    for (Part* child : m_children)
        child->GetMinimumBoundingBox(min, max, m_scale * scale);
}

void PartTriMesh::GetMinimumBoundingBox(Vector& min, Vector& max, float scale) {
    if (!AsPartWeaponTrail() && !AsPartCloth()) {
        const Pose inObject = m_object ? m_object->WorldPose().Inverse() * WorldPose() : WorldPose();
        ForEachFaceCorner(*MeshNode(), [&](const Vector& corner) {
            const Vector point = inObject.Apply(corner * (m_scale * scale));
            min = VectorMin(min, point);
            max = VectorMax(max, point);
        });
    }
    // Passes the scale as it came, because Part's method multiplies m_scale in itself.
    Part::GetMinimumBoundingBox(min, max, scale);
}

void Part::GetMinimumSphere(Vector& centre, float& radius) {
    const bool isEffectEmitter = AsPartEmitter() && m_object && m_object->HasModelFlag(ModelFlag::Effect);
    centre = {};
    radius = isEffectEmitter ? AsPartEmitter()->m_fRadius : 0;
    // Comes after the outputs are set, so the caller gets a valid sphere in this case too.
    if (!m_hasGeometry)
        return;

    for (Part* child : m_children) {
        Vector childCentre;
        float childRadius;
        child->GetMinimumSphere(childCentre, childRadius);
        MergeSpheres(centre, radius, child->LocalPose().Apply(childCentre), childRadius);
    }
}

void PartTriMesh::GetMinimumSphere(Vector& centre, float& radius) {
    // Has to run first, since it overwrites both outputs; the mesh's own sphere is then merged in.
    Part::GetMinimumSphere(centre, radius);
    MergeSpheres(centre, radius, MeshNode()->m_average, MeshNode()->m_radius);
}

void Gob::GetLooseBoundingBox(Vector& min, Vector& max) {
    if (!m_root) {
        min = max = {};
        return;
    }
    // A move alone needs no new box, as the position is added below; a turn does.
    if (GetObjectFlags(ObjectFlag::LooseBoxStale) || m_orientation != m_boundsOrientation)
        ComputeLooseBox();
    min = m_position + m_looseBoxMin;
    max = m_position + m_looseBoxMax;
}

void Gob::ComputeLooseBox() {
    constexpr float Far = 1e20f;
    // Starts inside out, with min above max, so the first part's box replaces it whole. If no part
    // gives one it stays so, which the test below detects.
    Box box{Uniform(Far), Uniform(-Far)};
    IncludeSubtree(box, *m_root, WorldPose());
    if (box.max.x < box.min.x)
        box = {m_position, m_position};

    m_looseBoxMin = (box.min - m_position) * m_scale;
    m_looseBoxMax = (box.max - m_position) * m_scale;
    m_boundsOrientation = m_orientation;
    ClearObjectFlags(ObjectFlag::LooseBoxStale);
}

void Gob::GetLooseBoundingSphere(Vector& centre, float& radius) {
    centre = m_position + (m_looseBoxMin + m_looseBoxMax) * 0.5f;
    radius = magnitude(m_looseBoxMax - m_looseBoxMin);
}

void Gob::GetBoundingBox(Vector& min, Vector& max) {
    min = m_boundingBoxMin;
    max = m_boundingBoxMax;
}

void Gob::GetMinimumBoundingBox() {
    constexpr float Far = 10000;
    // Inside out, so that the first corner sets both ends. Without a root or a face corner the box
    // stays like this.
    m_boundingBoxMin = Uniform(Far);
    m_boundingBoxMax = Uniform(-Far);
    if (m_root)
        m_root->GetMinimumBoundingBox(m_boundingBoxMin, m_boundingBoxMax, m_scale);
}

void Gob::GetMinimumBoundingBox(Vector& min, Vector& max) {
    GetMinimumBoundingBox();
    GetBoundingBox(min, max);
}

bool Gob::CheckPositionInView(const Vector& position, CZypCamera* camera) {
    Vector min, max;
    GetLooseBoundingBox(min, max);
    const Vector shift = position - m_position;
    // Without a view volume the loop doesn't run and the answer is true. One plane with the whole
    // box above it is enough for false.
    for (int plane = 0; camera->ViewVolumeSet() && plane < ViewPlaneCount; plane++)
        if (BoxAbovePlane(min + shift, max + shift, camera->GetViewVolume(plane)) > 0)
            return false;
    return true;
}
