/*
 * Decides what can be left out of the view because it lies wholly beyond one plane. Meshes and
 * triggers are tested by their stored boxes, emitters, cloth and grass bins by a sphere, and
 * objects by a loose box. A body near a corner of the volume may be out of sight and still pass,
 * as no single plane rejects it.
 */
#include "engine/scene/rooms/Culling.h"

#include "engine/animation/PartCloth.h"
#include "engine/models/MdlNodeTriMesh.h"
#include "engine/objects/Gob.h"
#include "engine/objects/PartTrigger.h"
#include "engine/particles/PartEmitter.h"
#include "engine/scene/grass/CZypTriangleBin.h"

namespace {

// Neighbours in a list tend to lie beyond the same plane, so the test begins with the plane that rejected the
// last box.
bool BoxOutside(const Vector& min, const Vector& max, const List<Plane>& planes, int& lastRejecting) {
    for (int step = 0; step < planes.count; ++step) {
        // With 6 planes and a last rejection by plane 4 the order is 4, 5, 0, 1, 2, 3. The
        // remainder also keeps the index in range when the next list is shorter; an empty list
        // rejects nothing.
        const int plane = (lastRejecting + step) % planes.count;
        if (BoxAbovePlane(min, max, planes[plane]) > 0) {
            lastRejecting = plane;
            return true;
        }
    }
    return false;
}

Vector WorldPosition(const Part& part) {
    Pose pose;
    part.GetWorld(pose.position, pose.orientation);
    return pose.position;
}

} // namespace

bool SphereOutside(const Vector& centre, float radius, const List<Plane>& planes) {
    return std::ranges::any_of(
        planes, [&](const Plane& plane) { return SphereAbovePlane(centre, radius, plane) > 0; });
}

bool PartOutside(PartTriMesh* mesh, const List<Plane>& planes) {
    // Kept between calls and apart from the triggers' own, so that neither kind spoils the other's
    // guess. It changes the speed, not the answer.
    static int lastRejecting = 0;
    return BoxOutside(mesh->m_boxMin, mesh->m_boxMax, planes, lastRejecting);
}

bool PartOutside(PartTrigger* trigger, const List<Plane>& planes) {
    static int lastRejecting = 0;
    return BoxOutside(trigger->m_boxMin, trigger->m_boxMax, planes, lastRejecting);
}

bool PartOutside(PartEmitter* emitter, const List<Plane>& planes) {
    return SphereOutside(WorldPosition(*emitter), emitter->m_fRadius, planes);
}

bool PartOutside(PartCloth* cloth, const List<Plane>& planes) {
    return SphereOutside(WorldPosition(*cloth), cloth->MeshNode()->m_radius, planes);
}

bool BinOutside(const CZypTriangleBin* bin, const List<Plane>& planes) {
    return SphereOutside(bin->GetCentre(), bin->GetRadius(), planes);
}

ViewVolumeTest GobInViewVolume(Gob* object, const List<Plane>& planes) {
    // SetupLocalDynamicParts clears both marks before it tests the objects, so a mark found here
    // is from the same pass.
    if (object->GetObjectFlags(ObjectFlag::InConservativeViewVolume))
        return object->IsInViewVolume() ? ViewVolumeTest::Inside : ViewVolumeTest::ConservativelyInside;
    Vector min, max;
    object->GetLooseBoundingBox(min, max);
    int firstPlane = 0;
    return BoxOutside(min, max, planes, firstPlane) ? ViewVolumeTest::Outside : ViewVolumeTest::Inside;
}
