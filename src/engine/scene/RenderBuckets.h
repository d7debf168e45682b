#pragma once

// What the frame in progress draws, and in which pass. All scenes share these lists.
//
// The scene manager empties and fills them in every frame, and they own nothing. Whatever dies or leaves its
// scene must be taken out with RemoveFromRenderBuckets, because the game runs between the stages of a frame
// and from callbacks within them.

#include "core/base/List.h"

#include <array>
#include <vector>

class CZypTriangleBin;
class Gob;
class ISortedRenderable;
class PartCloth;
class PartEmitter;
class PartLight;
class PartTrigger;
class PartTriMesh;

// The sorted buckets in the order of drawing.
enum SortedBucket : int {
    Bucket_Shadowed = 0, // Drawn before the shadows, which therefore fall on it.
    Bucket_Selectors = 1,
    Bucket_Opaque = 2,
    Bucket_Transparent = 3,
    Bucket_Late = 4, // Drawn after the emitters and the depth of field.
    SortedBucketCount
};

// An element that was taken out leaves null in its place, so that a walk in progress skips nothing.
inline std::array<List<ISortedRenderable*>, SortedBucketCount> g_sortedrenderbuckets;

// Static meshes by the id of their first texture. The table grows with the ids.
inline std::vector<List<PartTriMesh*>> g_meshbuckets;
inline constexpr size_t UntexturedMeshBucket = 0;

inline List<PartTriMesh*> g_backgroundbucket;
inline List<CZypTriangleBin*> g_binbucket;
inline List<PartEmitter*> g_emitterbucket;
inline List<PartLight*> g_lightbucket;
inline List<PartCloth*> g_clothbucket;
inline List<PartTrigger*> g_triggerbucket;
inline List<Gob*> g_blurbucket;

// An object that draws distortion sets this, and the end of the frame applies the effect.
inline bool g_bNeedDistortion = false;

void RemoveFromRenderBuckets(const ISortedRenderable* element);
void RemoveFromRenderBuckets(Gob* object);
void RemoveFromRenderBuckets(PartEmitter* emitter); // Also its particles.

// The first empties only the meshes and the grass. The first two keep the storage for the next frame.
void ClearStaticGeometryBuckets();
void ClearBuckets();
void FreeRenderBuckets();

// For qsort over ISortedRenderable pointers: opaque elements from near to far, then transparent ones from far
// to near.
int SortedRenderableCmp(const void* a, const void* b);
