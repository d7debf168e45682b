/*
 * Finds where a segment meets an object, narrowing from the bounding sphere to the tree of parts,
 * the box of a mesh and at last its triangles. Each level takes the segment into its own space
 * with the inverse pose, and ReportHit carries the point and normal back out, one frame per level.
 * A single CHitInfo passes through all of them and holds both the caller's options and the result.
 * Gob::HitCheck can test collision parts in place of the tree.
 */
#include "core/math/Geometry.h"
#include "engine/models/MeshVertices.h"
#include "engine/models/ModelNodes.h"
#include "engine/objects/CHitInfo.h"
#include "engine/objects/Gob.h"
#include "engine/objects/PartCollision.h"
#include "engine/objects/PartTriMesh.h"

// Segments against objects, trees of parts and meshes. Every hit shortens the segment, so the last is the
// nearest. Walk meshes, triggers and collision parts bring their own tests.

namespace {

// Carries a hit and its normal from a frame into the space around it.
void ReportHit(const Pose& frame, const Vector& point, Vector* hit, CHitInfo& query) {
    // The point takes the whole pose but the normal only the turn, since a direction has no place.
    query.m_point = frame.Apply(point);
    query.m_normal = frame.orientation * query.m_normal;
    if (hit)
        *hit = query.m_point;
}

int HitCheckBox(const MdlNodeTriMesh& mesh, const Vector& start, Vector& end, CHitInfo& query, float scale) {
    // By the face that BoxIntersect names.
    static constexpr Vector Normals[] = {{}, -xaxis, xaxis, -yaxis, yaxis, -zaxis, zaxis};

    // Faces run from 1 to 6, so face 3 gives the normal -yaxis. Zero is a miss, and
    // StartsInsideBox means that no face was crossed.
    const int face = BoxIntersect(start, end, mesh.m_boxMin * scale, mesh.m_boxMax * scale, &end);
    if (face > 0) {
        query.ClearOutput();
        query.m_normal = Normals[face];
    }
    // A start inside the box sets the point only when the query counts such hits, and leaves the
    // normal as it was.
    if (face > 0 || (face == Part::StartsInsideBox && query.m_insideCounts))
        query.m_point = end;
    return face;
}

template <class Visitor>
void ForEachTriangle(const MdlNodeTriMesh& mesh, Visitor visit) {
    const MeshIndices indices(mesh);
    const std::span<const uint16_t> all = indices.All();
    if (mesh.m_primitive == MeshPrimitive::TriangleList) {
        // Adding to i avoids size() - 2, which would wrap round for fewer than two indices.
        // Leftover indices that don't fill a triangle are ignored.
        for (size_t i = 0; i + 2 < all.size(); i += 3)
            visit(all[i], all[i + 1], all[i + 2]);
    } else if (mesh.m_primitive == MeshPrimitive::TriangleStrip) {
        // Every second triangle of a strip swaps its last two corners to keep the winding the
        // same: i = 0 visits 0, 1, 2 and i = 1 visits 1, 3, 2.
        for (size_t i = 0; i + 2 < all.size(); i++)
            visit(all[i], all[i + 1 + i % 2], all[i + 2 - i % 2]);
    }
}

bool HitCheckTriangles(const MdlNodeTriMesh& mesh, const Vector& start, Vector& end, CHitInfo& query,
                       float scale) {
    const MeshVertices vertices(mesh);
    if (vertices.Count() == 0)
        return false;

    std::optional<Vector> nearestNormal;
    ForEachTriangle(mesh, [&](int a, int b, int c) {
        const Vector corners[] = {vertices.Position(a) * scale, vertices.Position(b) * scale,
                                  vertices.Position(c) * scale};

        // Strips and shadow fins hold triangles without an area, which have no normal to test with.
        const Vector area = cross(corners[1] - corners[0], corners[2] - corners[0]);
        // Only triangles that face the segment can be hit. For an area along +z, a segment going
        // down gives a negative product and is tested; one going up or sideways is skipped.
        if (area == Vector{} || dot(area, end - start) >= 0)
            return;
        const Vector normal = normalize(area);
        // The fourth argument is the plane's offset: with normal +z and a corner at z = 3 it is
        // -3. A hit shortens `end`, so later triangles must be nearer to count.
        if (polyhit(corners, 3, normal, -dot(normal, corners[0]), start, end, &end))
            nearestNormal = normal;
    });
    if (!nearestNormal)
        return false;

    query.ClearOutput();
    query.m_normal = *nearestNormal;
    // Both points start in the mesh's space. ReportHit moves only m_point outwards, so
    // m_localPoint stays in that space.
    query.m_point = query.m_localPoint = end;
    return true;
}

} // namespace

// A part without geometry of its own is never hit itself, but HitCheck still goes on to its
// children.
int Part::HitCheckGeom(const Vector&, Vector&, Vector*, CHitInfo*, float) {
    return 0;
}

int PartTriMesh::HitCheckGeom(const Vector& start, Vector& end, Vector* hit, CHitInfo* given, float scale) {
    CHitInfo& query = QueryOrDefault(given);
    const MdlNodeTriMesh& mesh = *MeshNode();
    if (!query.m_testMeshes || mesh.IsMdlNodeWeaponTrail() || mesh.m_faces.count == 0)
        return 0;

    int result = 0;
    if (query.m_boxMode)
        result = HitCheckBox(mesh, start, end, query, scale);
    else if (BoxIntersect(start, end, mesh.m_boxMin * scale, mesh.m_boxMax * scale))
        result = HitCheckTriangles(mesh, start, end, query, scale);
    // StartsInsideBox is returned to the caller without writing `hit`.
    if (result > 0 && hit)
        *hit = end;
    return result;
}

Part* Part::HitCheck(Vector start, Vector end, Vector* hit, CHitInfo* given, float scale) {
    CHitInfo& query = QueryOrDefault(given);

    // The segment keeps its length on the way down; the geometry is scaled instead.
    Pose frame = PlacingPose();
    // The offset takes the scale from above, without the part's own. With 2 from above, an offset
    // of 1 and an own scale of 3, the part sits at 2 and its geometry and children are scaled by
    // 6.
    frame.position *= scale;
    scale *= m_scale;
    start = frame.ApplyInverse(start);
    end = frame.ApplyInverse(end);

    Part* nearest = nullptr;
    const int own = HitCheckGeom(start, end, &end, &query, scale);
    // A start inside the box is a hit only if the query says so; otherwise the children alone
    // decide.
    if (own != 0 && (own != StartsInsideBox || query.m_insideCounts)) {
        nearest = this;
        query.m_partName = Name();
    }
    for (Part* child : m_children)
        if (Part* found = child->HitCheck(start, end, &end, &query, scale))
            nearest = found;

    // The result leaves in the parent's space, and the parent's own call carries it one frame
    // further.
    if (nearest)
        ReportHit(frame, end, hit, query);
    return nearest;
}

bool Gob::MayBeHit(const CHitInfo& query) const {
    constexpr float FadedAlpha = 0.25f;
    if (!m_model || !m_root || HasModelFlag(ModelFlag::Room))
        return false;
    if (query.m_skipIgnored && GetObjectFlags(ObjectFlag::IgnoreHitCheck))
        return false;
    // An alpha of exactly 0.25 counts as faded.
    return !query.m_skipFaded || m_colorAlpha > FadedAlpha;
}

CZypObject* Gob::HitCheck(Vector start, Vector end, Vector* hit, CHitInfo* given) {
    CHitInfo& query = QueryOrDefault(given);
    if (!MayBeHit(query))
        return nullptr;

    Vector centre;
    // The sphere is the cheap way out before the walk through the parts.
    GetLooseBoundingSphere(centre, m_boundingRadius);
    if (!SphereIntersect(start, end, centre, m_boundingRadius))
        return nullptr;
    if (query.m_useCollisionParts)
        return HitCheckCollisions(start, end, hit, true, &query) ? this : nullptr;
    return HitCheckTree(*m_root, start, end, hit, query, m_scale);
}

CZypObject* Gob::HitCheckHack(Vector start, Vector end, Vector* hit) {
    return HitCheck(start, end, hit, nullptr);
}

CZypObject* Gob::HitCheckPart(CZypPart* part, Vector start, Vector end, Vector* hit, CHitInfo* given) {
    CHitInfo& query = QueryOrDefault(given);
    if (!part || !MayBeHit(query) || !SphereIntersect(start, end, m_position, m_boundingRadius))
        return nullptr;
    return HitCheckTree(*part, start, end, hit, query, 1);
}

// Takes the object's space for that of the part's parent.
CZypObject* Gob::HitCheckTree(CZypPart& part, const Vector& start, const Vector& end, Vector* hit,
                              CHitInfo& query, float scale) {
    const Pose frame = WorldPose();
    // A local point keeps the caller's `hit` untouched on a miss.
    Vector point;
    if (!part.HitCheck(frame.ApplyInverse(start), frame.ApplyInverse(end), &point, &query, scale))
        return nullptr;
    ReportHit(frame, point, hit, query);
    return this;
}

bool Gob::HitCheckCollisions(Vector start, Vector end, Vector* hit, bool markedOnly, CHitInfo* given) {
    // The first volume struck, in list order, ends the search. The normal isn't written here, and
    // `markedOnly` passes over volumes whose node doesn't block lens flares.
    for (const PartCollision* volume : m_collisionParts) {
        Vector point;
        if ((markedOnly && !volume->CollisionNode()->blocklensflares) ||
            !volume->CollideSegment(start, end, point, true))
            continue;

        CHitInfo& query = QueryOrDefault(given);
        query.m_partName = volume->Name();
        query.m_point = point;
        if (hit)
            *hit = point;
        return true;
    }
    return false;
}
