/*
 * Clears, frees and repairs the shared lists that a frame draws from, and orders their sorted
 * elements. ForEachBucket goes through the static geometry lists first and then the rest, so a
 * list missing from both visitors would be neither cleared nor freed. The removal overloads for
 * objects and emitters build on the one for sorted elements.
 */
#include "engine/scene/RenderBuckets.h"

#include "engine/objects/Gob.h"
#include "engine/particles/PartEmitter.h"

#include <functional>

namespace {

template <class Visit>
void ForEachStaticGeometryBucket(Visit visit) {
    for (List<PartTriMesh*>& bucket : g_meshbuckets)
        visit(bucket);
    visit(g_backgroundbucket);
    visit(g_binbucket);
}

template <class Visit>
void ForEachBucket(Visit visit) {
    ForEachStaticGeometryBucket(visit);
    for (List<ISortedRenderable*>& bucket : g_sortedrenderbuckets)
        visit(bucket);
    visit(g_emitterbucket);
    visit(g_lightbucket);
    visit(g_clothbucket);
    visit(g_triggerbucket);
    visit(g_blurbucket);
}

constexpr auto Empty = [](auto& bucket) { bucket.count = 0; };

} // namespace

void RemoveFromRenderBuckets(const ISortedRenderable* element) {
    for (List<ISortedRenderable*>& bucket : g_sortedrenderbuckets)
        std::ranges::replace(bucket, element, nullptr);
}

void RemoveFromRenderBuckets(Gob* object) {
    // The cast picks the overload for sorted elements; without it the call would choose this
    // function again and never end.
    RemoveFromRenderBuckets(static_cast<const ISortedRenderable*>(object));
    g_blurbucket.Remove(object);
}

void RemoveFromRenderBuckets(PartEmitter* emitter) {
    RemoveFromRenderBuckets(static_cast<const ISortedRenderable*>(emitter));
    g_emitterbucket.Remove(emitter);

    const List<RenderParticle>& particles = emitter->m_lstRenderParticles;
    const auto isItsParticle = [&](const void* element) {
        // An element may lie outside the particle array, and only std::less promises an order for
        // unrelated pointers. An empty array matches nothing.
        const std::less<const void*> before;
        return !before(element, particles.begin()) && before(element, particles.end());
    };
    std::ranges::replace_if(g_sortedrenderbuckets[Bucket_Transparent], isItsParticle, nullptr);
}

void ClearStaticGeometryBuckets() {
    ForEachStaticGeometryBucket(Empty);
}

void ClearBuckets() {
    ForEachBucket(Empty);
}

void FreeRenderBuckets() {
    // A fresh list drops the storage that a count of 0 keeps. The table g_meshbuckets keeps its
    // length.
    ForEachBucket([](auto& bucket) { bucket = {}; });
}

int SortedRenderableCmp(const void* a, const void* b) {
    ISortedRenderable* first = *static_cast<ISortedRenderable* const*>(a);
    ISortedRenderable* second = *static_cast<ISortedRenderable* const*>(b);
    const bool transparent = first->ISRIsTransparent();
    if (transparent != second->ISRIsTransparent())
        return transparent ? 1 : -1;

    const float firstDistance = first->ISRGetDistance();
    const float secondDistance = second->ISRGetDistance();
    // Opaque distances 2 and 5 give -1, so 2 comes first; for transparent elements the sign flips
    // and 5 does.
    const int nearToFar = (firstDistance > secondDistance) - (firstDistance < secondDistance);
    return transparent ? -nearToFar : nearToFar;
}
