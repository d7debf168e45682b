/*
 * Sorts what can be seen into the render buckets for one frame. The static pass empties the
 * buckets and goes through the local rooms, then builds the grass and adds the moving lights; the
 * dynamic pass adds objects, emitters and cloth. Without a current room the room tests are skipped
 * and only the view volume decides. Marking an object as in view can run callbacks that delete it
 * or the scene, so the dynamic pass checks after such steps whether it may go on.
 */
#include "engine/scene/rooms/RoomSceneManager.h"

#include "engine/FrameGlobals.h"
#include "engine/animation/PartCloth.h"
#include "engine/backend/D3DRender.h"
#include "engine/models/MdlNodeTriMesh.h"
#include "engine/models/Model.h"
#include "engine/objects/PartLight.h"
#include "engine/particles/PartEmitter.h"
#include "engine/scene/CZypRoom.h"
#include "engine/scene/FrameWatch.h"
#include "engine/scene/grass/CZypTriangleBin.h"
#include "engine/scene/rooms/Culling.h"
#include "platform/text/Ascii.h"

namespace {

// A transparent object with less mod alpha than this is drawn late.
constexpr float FaintModAlpha = 0.7f;

// A bin keeps its blades up to this multiple of its reach, so that a camera on the border doesn't rebuild
// them in every frame.
constexpr float GrassKeepingFactor = 1.5f;

void ProcessLocalTriMesh(PartTriMesh* mesh, const List<Plane>& planes) {
    if (!mesh->AsPartAABB() && PartOutside(mesh, planes))
        return;
    // Background geometry goes into a bucket of its own, whatever its texture.
    if (mesh->MeshNode()->IsBackgroundGeometry()) {
        g_backgroundbucket.Add(mesh);
        return;
    }
    const CBaseMaterial* material = mesh->Material();
    const size_t bucket = material ? material->GetTextureTID() : UntexturedMeshBucket;
    // The array grows on demand: with 10 buckets, index 12 makes it 13 long.
    if (bucket >= g_meshbuckets.size())
        g_meshbuckets.resize(bucket + 1);
    g_meshbuckets[bucket].Add(mesh);
}

void ProcessLocalTrigger(PartTrigger* trigger, const List<Plane>& planes) {
    if (!PartOutside(trigger, planes))
        g_triggerbucket.AddUnique(trigger);
}

void ProcessLocalBin(const List<CZypTriangleBin*>& bins, const List<Plane>& planes, const Vector& eye,
                     float grassReach) {
    for (CZypTriangleBin* bin : bins) {
        const float distance = magnitude(eye - bin->GetCentre());
        const float reach = bin->GetRadius() + grassReach;
        // With a radius of 5 and a grass reach of 20 the reach is 25. Beyond 37.5 the blades are
        // destroyed; from 25 to 37.5 they are kept but not drawn.
        if (distance > GrassKeepingFactor * reach) {
            bin->DestroyGrassPolys();
        } else if (distance <= reach && !BinOutside(bin, planes)) {
            // This is the distance to the near side of the bin, squared: at distance 22 and radius
            // 5 it is 17 * 17 = 289. A camera inside the sphere gets 0 instead of a negative gap,
            // whose square would look like a real distance.
            const float gap = std::max(distance - bin->GetRadius(), 0.f);
            bin->SetMinDistanceSquared(gap * gap);
            g_binbucket.Add(bin);
        }
    }
}

void AddParticlesOneByOne(PartEmitter* emitter, Scene* scene, const List<Plane>& planes) {
    // Drawing replaces the emitter's particles, so no bucket may still point to them.
    RemoveFromRenderBuckets(emitter);
    // The emitter has to be drawn before the loop below, which takes the particles that this
    // leaves in its list.
    emitter->DoPreRendering(scene, DeltaT);
    emitter->RenderFunc();
    emitter->DoPostRendering();

    for (RenderParticle& particle : emitter->m_lstRenderParticles) {
        particle.m_bPreRendered = false;
        particle.ISRDoPreRendering(scene, DeltaT);
        Vector centre;
        float radius;
        // Each particle is tested by itself, since the emitter may pass, or be exempt, while some
        // of its particles are out of view.
        particle.GetSphere(centre, radius);
        if (!SphereOutside(centre, radius, planes))
            g_sortedrenderbuckets[Bucket_Transparent].Add(&particle);
    }
}

bool ModelHasFlag(const Part& part, ModelFlag flag) {
    const Model* model = part.m_node->GetModel();
    return model && model->HasFlag(flag);
}

bool IsOwnerAlwaysRendering(const Part& part) {
    return part.m_object && part.m_object->IsAlwaysRendering();
}

SortedBucket ChooseBucket(Gob& object, int list) {
    // The order of these tests decides where several apply. With depth of field even an opaque
    // character is late, and an object from the shadowed list stays in its bucket although it is
    // transparent.
    if (object.HasModelFlag(ModelFlag::Character) && D3DRender::cm_bDepthOfFieldEnabled)
        return Bucket_Late;
    if (object.HasModelFlag(ModelFlag::FirstBucket))
        return Bucket_Shadowed;
    if (object.IsSelector())
        return Bucket_Selectors;
    if (list == ObjectList_Shadowed)
        return Bucket_Shadowed;
    if (!object.ISRIsTransparent())
        return Bucket_Opaque;
    // With depth of field, the people whom a veil covers are drawn late. What it carries must come after them.
    const bool late = object.GetModAlpha() < FaintModAlpha ||
                      (object.m_isVeil && D3DRender::cm_bDepthOfFieldEnabled) ||
                      object.HasModelFlag(ModelFlag::LateTransparent) ||
                      StartsWithIgnoringCase(object.GetName(), "CrustEffect");
    return late ? Bucket_Late : Bucket_Transparent;
}

} // namespace

void ZypProcessActiveBins() {
    for (CZypTriangleBin* bin : g_binbucket)
        bin->BuildGrassPolys();
}

void RoomSceneManager::SetupLocalParts(const List<Plane>& planes) {
    // The static pass clears the buckets, so the other order would throw the dynamic parts away.
    SetupLocalStaticParts(planes);
    SetupLocalDynamicParts(planes);
}

void RoomSceneManager::SetupLocalStaticParts(const List<Plane>& planes) {
    ClearBuckets();
    for (const CZypRoom* room : m_localRooms)
        ProcessLocalRoom(*room, planes);
    // Waits until all local rooms have put their bins into the bucket, so that one pass builds the
    // blades of each bin that is drawn.
    ZypProcessActiveBins();
    ProcessDynamicLights();
}

void RoomSceneManager::ProcessLocalRoom(const CZypRoom& room, const List<Plane>& planes) {
    for (PartTriMesh* mesh : room.m_meshes)
        ProcessLocalTriMesh(mesh, planes);
    for (PartEmitter* emitter : room.m_emitters)
        ProcessLocalEmitter(emitter, planes);
    // Lights get no view test, as one behind the camera can still shine on what is seen.
    for (PartLight* light : room.m_lights)
        g_lightbucket.Add(light);
    for (PartCloth* cloth : room.m_cloths)
        ProcessGlobalCloth(cloth, planes);
    for (PartTrigger* trigger : room.m_triggers)
        ProcessLocalTrigger(trigger, planes);
    // Grass depends on the distance from the camera; without a camera the bins are left as they
    // are.
    if (CurrentCamera)
        ProcessLocalBin(room.m_grassBins, planes, CurrentCamera->m_position,
                        std::sqrt(CZypTriangleBin::m_fFarRadiusSquared));
}

void RoomSceneManager::ProcessDynamicLights() {
    for (PartLight* light : m_dynamicLights) {
        // The light may have moved with its object since the last frame.
        light->m_worldPosition = light->WorldPose().position;
        if (!m_pCurrentNode || PartInLocalRoom(light))
            g_lightbucket.Add(light);
    }
}

void RoomSceneManager::SetupLocalDynamicParts(const List<Plane>& planes) {
    if (!m_pScene)
        return;
    const FrameWatch frame(m_pScene);

    // Callbacks may add objects to the scene and take others away.
    std::array<std::vector<SafePointer<Gob>>, ObjectListCount> objects;
    // The marks of all lists are cleared before the first object is processed, because
    // GobInViewVolume trusts a mark that it finds.
    for (int list = 0; list < ObjectListCount; ++list) {
        objects[list].assign(m_pScene->m_objects[list].begin(), m_pScene->m_objects[list].end());
        for (Gob* object : m_pScene->m_objects[list]) {
            object->DisableInConservativeViewVolume();
            object->DisableInViewVolume();
        }
    }
    for (int list = 0; list < ObjectListCount; ++list)
        for (Gob* object : objects[list])
            if (frame.GoesOn() && object && object->m_scene == m_pScene)
                ProcessDynamicGob(object, list, planes);
    if (frame.GoesOn() && CurrentCamera)
        CurrentCamera->EnableInViewVolume();

    // An emitter's particles can be objects, whose own emitters join and leave the list.
    for (int i = 0; frame.GoesOn() && i < m_dynamicEmitters.count; ++i) {
        // The index and the count are read anew in each round, as the list may change during it.
        // GoesOn is asked first, because the list is gone when the manager has been deleted.
        PartEmitter* emitter = m_dynamicEmitters[i];
        if (!m_pCurrentNode || PartInLocalRoom(emitter) || IsOwnerAlwaysRendering(*emitter))
            ProcessLocalEmitter(emitter, planes);
    }
    if (frame.GoesOn())
        for (PartCloth* cloth : m_dynamicCloths)
            ProcessGlobalCloth(cloth, planes);
}

void RoomSceneManager::ProcessDynamicGob(Gob* object, int list, const List<Plane>& planes) {
    // Distance and level of detail are brought up to date even for objects that the tests below
    // leave out.
    object->CalculateDistance(CurrentCamera);
    object->CalculateLOD();
    if (object->m_model && (!m_pCurrentNode || object->IsAlwaysRendering() ||
                            object->HasModelFlag(ModelFlag::AlwaysProcessed) || GobInLocalRoom(object)))
        ProcessLocalGob(object, list, planes);
}

void RoomSceneManager::ProcessLocalGob(Gob* object, int list, const List<Plane>& planes) {
    // The focus object skips the view test and goes straight to its bucket.
    if (object != &m_pScene->m_focusObject) {
        const ViewVolumeTest test = GobInViewVolume(object, planes);
        if (test != ViewVolumeTest::Outside)
            object->EnableInConservativeViewVolume();
        // An object that is outside or only conservatively inside is dropped, unless it must be
        // processed anyway. Then it is drawn without the mark for being in view, so nothing has to
        // be watched.
        if (test != ViewVolumeTest::Inside) {
            if (!object->HasModelFlag(ModelFlag::AlwaysProcessed) && !object->IsAlwaysRendering())
                return;
        } else if (!object->IsInViewVolume()) {
            // The watch and the safe pointer must exist before the mark is set, to notice what its
            // callback deletes. GoesOn comes first in the test below, since m_pScene can't be read
            // once this manager is gone.
            const FrameWatch frame(m_pScene);
            const SafePointer<Gob> watched = object;
            object->EnableInViewVolume();
            if (!frame.GoesOn() || !watched || object->m_scene != m_pScene)
                return;
        }
    }
    g_sortedrenderbuckets[ChooseBucket(*object, list)].Add(object);
    object->OnAddedToRenderBucket();
}

void RoomSceneManager::ProcessLocalEmitter(PartEmitter* emitter, const List<Plane>& planes) {
    // Emitters of a wholly transparent object are neither drawn nor advanced here.
    if (emitter->m_object && emitter->m_object->GetTotalAlpha() == 0)
        return;

    const MdlNodeEmitter& node = emitter->EmitterNode();
    if (!ModelHasFlag(*emitter, ModelFlag::Effect) && !IsOwnerAlwaysRendering(*emitter) &&
        PartOutside(emitter, planes)) {
        // Out of view, these emitters still get their pre-rendering, so that they go on animating;
        // the others are left alone until they are seen again.
        if (node.IsAlwaysAnimating() || ModelHasFlag(*emitter, ModelFlag::Selector))
            emitter->DoPreRendering(m_pScene, DeltaT);
    } else if (node.IsSortedAsParticle()) {
        AddParticlesOneByOne(emitter, m_pScene, planes);
    } else if (node.IsSortedAsRenderable()) {
        g_sortedrenderbuckets[Bucket_Transparent].Add(emitter);
    } else {
        g_emitterbucket.Add(emitter);
    }
}

// Cloth that nobody sees waits in its part's space, so that it follows its object without being simulated.
void RoomSceneManager::ProcessGlobalCloth(PartCloth* cloth, const List<Plane>& planes) {
    const bool culled = (m_pCurrentNode && !ClothInLocalRoom(cloth)) || PartOutside(cloth, planes);
    // Cloth that fails the tests still counts as shown when its object is in view, because the
    // sphere around the part may miss what the object's box includes. The dynamic pass handles
    // objects first, so their marks are fresh for its cloth.
    const bool shown = !culled || (cloth->m_object && cloth->m_object->IsInViewVolume());
    // The cloth changes space only when its state changes. Moving it again in each frame would
    // apply the part's pose to points that are already converted.
    if (shown != cloth->m_bInSimulation) {
        const Pose pose = cloth->WorldPose();
        if (shown)
            cloth->MoveToWorldSpace(pose.position, pose.orientation);
        else
            cloth->MoveToPartSpace(pose.position, pose.orientation);
        cloth->m_bInSimulation = shown;
    }
    if (shown)
        g_clothbucket.AddUnique(cloth);
}
