/*
 * Turns the filled render buckets of a frame into draw calls. The static half lights and draws the
 * room meshes, grouped by texture, and then the grass bins. The sorted buckets go through three
 * phases: DoPreRendering prepares and sorts the elements, DoRenderableBuckets draws one bucket in
 * that order, and DoPostRendering closes. The buckets are shared globals, so a callback can empty
 * them while a loop here is running.
 */
#include "engine/scene/Scene.h"

#include "engine/FrameGlobals.h"
#include "engine/backend/D3DRender.h"
#include "engine/backend/RenderSystem.h"
#include "engine/materials/Material.h"
#include "engine/objects/PartTriMesh.h"
#include "engine/particles/PartEmitter.h"
#include "engine/scene/FrameWatch.h"
#include "engine/scene/LightManager.h"
#include "engine/scene/grass/CZypTriangleBin.h"
#include "engine/textures/CZypTexture.h"

#include <cstdlib>

namespace {

// An entry of a visibility list.
constexpr int NotTested = -1;

// Grass is drawn without blending, so this threshold alone decides which texels of a blade show.
constexpr float GrassAlphaThreshold = 0.4f;

// The visit may change the bucket. When it ends the frame, the bucket is emptied.
template <class Element, class Visit>
void ForEachInBucket(const List<Element*>& bucket, Visit visit) {
    // The count is read anew on each turn, so a bucket emptied by the visit stops the loop at
    // once. Indexing also survives a list whose storage moves, which an iterator would not.
    for (int i = 0; i < bucket.count; ++i)
        if (Element* element = bucket[i])
            visit(*element);
}

void SortBucket(List<ISortedRenderable*>& bucket) {
    // Null entries are squeezed out first, so that the comparison gets elements only: {a, null, b}
    // becomes {a, b} with a count of 2.
    bucket.count = static_cast<int>(std::remove(bucket.begin(), bucket.end(), nullptr) - bucket.begin());
    // qsort is not stable, so elements that compare as equal may change places from frame to
    // frame.
    if (bucket.count > 1)
        std::qsort(bucket.items, bucket.count, sizeof(ISortedRenderable*), SortedRenderableCmp);
}

void DrawMesh(PartTriMesh& mesh) {
    mesh.Mat();
    mesh.Draw(false);
    mesh.UnMat();
}

void DrawBackgroundMesh(PartTriMesh& mesh) {
    // The pointer is kept so that the blending mode is undone on the same material that set it. A
    // mesh without a material is still drawn.
    CBaseMaterial* material = mesh.Material();
    if (material) {
        material->BindTexture0();
        material->SetBlendingMode();
    }
    DrawMesh(mesh);
    if (material)
        material->UnSetBlendingMode();
}

// The material of the first mesh with this texture id, which may be null.
CBaseMaterial* FirstMaterial(size_t textureId) {
    // A negative id turns into a huge size_t and fails the size test, so ids from the texture
    // ordering need no check of their own.
    if (textureId >= g_meshbuckets.size() || g_meshbuckets[textureId].count == 0)
        return nullptr;
    return g_meshbuckets[textureId][0]->Material();
}

} // namespace

void Scene::RenderStaticGeometry() {
    LightManager& lights = *m_pLightManager;
    lights.SetupVolumeAffectingLights(m_vFocus, CurrentCamera->m_fFarClip);
    lights.SortAndPrioritizeLights(m_vFocus);
    lights.FadeIlluminationLightsInOut(DeltaT, MaxLightsPerObject, LightAffects_Static,
                                       &lights.m_staticLights);
    // Two lists go through the fade, but only m_staticLights is then set up for the meshes and
    // bins drawn below.
    lights.FadeIlluminationLightsInOut(DeltaT, MaxLightsPerObject, LightAffects_Anything,
                                       &lights.m_staticLightsAny);
    lights.SetupRenderLights(&lights.m_staticLights);

    DoMeshBuckets();
    DoBinBucket();
}

void Scene::DoMeshBuckets() {
    // The background comes first, so that everything later is drawn over it.
    ForEachInBucket(g_backgroundbucket, DrawBackgroundMesh);

    // A texture's bucket is skipped as a whole when its first mesh has no material.
    for (const int textureId : ZypTextureGetOrdering())
        if (FirstMaterial(textureId))
            ForEachInBucket(g_meshbuckets[textureId], DrawMesh);

    // One bind serves the whole bucket. Unlike in the loop above, meshes are drawn here even when
    // the first has no material.
    if (CBaseMaterial* material = FirstMaterial(UntexturedMeshBucket))
        material->BindTexture0();
    if (!g_meshbuckets.empty())
        ForEachInBucket(g_meshbuckets[UntexturedMeshBucket], DrawMesh);
}

void Scene::DoBinBucket() {
    // One and zero make the grass replace what lies behind it instead of mixing with it.
    D3DRender::SetBlendMode(Zyphra::BlendOne, Zyphra::BlendZero);
    SetAlphaThreshold(GrassAlphaThreshold);
    CZypTriangleBin::SetupGrassRender();
    for (CZypTriangleBin* bin : g_binbucket)
        bin->RenderGrassPolys(CurrentCamera->m_position, this);
    CZypTriangleBin::UnSetupGrassRender();
    // The threshold is lasting state, so the general value has to be put back for the draws that
    // follow.
    SetAlphaThreshold(alphatest);
}

void Scene::DoPreRendering(List<int>* visibilityLists) {
    totalrenderedparticles = totalanimatedparticles = totaldeferedparticles = 0;

    // The watch is taken before any callback runs. Preparing an element may end the frame, and
    // after that neither the scene nor its buckets may be touched.
    const FrameWatch frame(this);
    for (const List<ISortedRenderable*>& bucket : g_sortedrenderbuckets)
        ForEachInBucket(bucket,
                        [this](ISortedRenderable& element) { element.ISRDoPreRendering(this, DeltaT); });
    ForEachInBucket(g_emitterbucket, [this](PartEmitter& emitter) { emitter.DoPreRendering(this, DeltaT); });
    if (!frame.GoesOn())
        return;

    // Sorting precedes the visibility lists because their entries match the bucket by index. The
    // caller must pass SortedBucketCount lists.
    for (int bucket = 0; bucket < SortedBucketCount; ++bucket) {
        SortBucket(g_sortedrenderbuckets[bucket]);
        DoVisibilityTests(&g_sortedrenderbuckets[bucket], visibilityLists[bucket]);
    }
}

// This renderer makes no occlusion tests, and draws every element.
void Scene::DoVisibilityTests(List<ISortedRenderable*>* bucket, List<int>& result) {
    if (!bucket)
        return;
    // Storage comes before the count, since the fill writes to every entry up to it. A bucket of
    // three elements yields {-1, -1, -1}.
    result.EnsureCapacity(bucket->count);
    result.count = bucket->count;
    std::ranges::fill(result, NotTested);
}

void Scene::DoRenderableBuckets(int bucket, List<int>&) {
    const List<ISortedRenderable*>& elements = g_sortedrenderbuckets[bucket];
    if (g_LogRenderPaths)
        RenderSystem::Log("Bucket[%i] has %i elements.\n", bucket, elements.count);
    ForEachInBucket(elements, [this](ISortedRenderable& element) { element.ISRRender(this); });
}

void Scene::DoPostRendering() {
    for (const List<ISortedRenderable*>& bucket : g_sortedrenderbuckets)
        ForEachInBucket(bucket, [](ISortedRenderable& element) { element.ISRDoPostRendering(); });
    ForEachInBucket(g_emitterbucket, [](PartEmitter& emitter) { emitter.DoPostRendering(); });
}

void Scene::DoBlurBuckets() {
    // Lights are chosen anew for each object, by its position and radius, and must be set before
    // its blur is drawn.
    ForEachInBucket(g_blurbucket, [this](Gob& object) {
        m_pLightManager->SetupRenderLights(object.m_position, object.m_boundingRadius, DeltaT,
                                           MaxLightsPerObject, LightAffects_Anything, nullptr);
        object.RenderBlur();
    });
}
