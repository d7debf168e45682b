/*
 * Puts the scene's emitters into drawing order and draws them. DoEmitterBucket clears the stencil,
 * has SortEmitters reorder the bucket in place and renders it from first to last. The usual sort
 * forms groups, orders them by depth along the view, sorts inside each and writes the pointers
 * back, while the old sort compares emitters directly. The group comparer reads the camera from
 * static members, so SortEmitters sets them before sorting.
 */
#include "engine/particles/EmitterBuckets.h"

#include "core/math/Geometry.h"
#include "engine/particles/PartEmitter.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Scene.h"

#include <cstdlib>
#include <memory>
#include <vector>

int g_nEmittersOldSort = 0;

namespace {

constexpr float SameSpot = 0.1f;

// The old sort.
constexpr float SliceDepth = 2;
constexpr float SameDepth = 0.01f;

using Groups = std::vector<std::unique_ptr<ISortEmittersContainer>>;

// The old order isn't transitive, which qsort bears and std::sort doesn't.
template <class T>
void Sort(List<T*>& list, int (*compare)(const void*, const void*)) {
    if (list.count > 1)
        std::qsort(list.items, list.count, sizeof(T*), compare);
}

// qsort hands over pointers to the slots, and each slot holds a pointer, hence the two steps. T
// must be the list's own element type, since nothing converts it.
template <class T>
T& Element(const void* place) {
    return **static_cast<T* const*>(place);
}

// 2 against 5 gives -1, and swapped arguments give the descending order. std::less also orders
// pointers to unrelated objects, for which a plain < promises nothing.
template <class T>
int Ascending(T a, T b) {
    return std::less<T>()(b, a) - std::less<T>()(a, b);
}

// The first order that tells the two apart.
int FirstOf(std::initializer_list<int> orders) {
    const auto found = std::ranges::find_if(orders, [](int order) { return order != 0; });
    return found == orders.end() ? 0 : *found;
}

int ByRenderOrder(const PartEmitter& a, const PartEmitter& b) {
    return Ascending(a.EmitterNode().renderorder, b.EmitterNode().renderorder);
}

int AdditiveLast(const PartEmitter& a, const PartEmitter& b) {
    return Ascending(a.m_nBlendType == EmitterBlend::Additive, b.m_nBlendType == EmitterBlend::Additive);
}

// The absolute value makes a point 5 behind the camera as deep as one 5 in front.
float OldDepthOf(const PartEmitter& emitter) {
    const Vector point = emitter.m_object ? emitter.m_object->GetPosition() : emitter.m_position;
    return std::abs(dot(point - CurrentCamera->GetPosition(), CurrentCamera->GetOrientation() * zaxis));
}

void GroupBySpot(const List<PartEmitter*>& emitters, Groups& groups) {
    std::vector<SingleEmitterContainer> singles;
    List<Vector> positions;
    for (PartEmitter* emitter : emitters) {
        // The position is copied at once, because a growing `singles` moves its elements. Entry i
        // of both lists, and later of spotOf, is the same emitter.
        if (!emitter->m_object)
            positions.Add(*singles.emplace_back(emitter).GetPosition());
    }
    if (singles.empty())
        return;

    List<Vector> spots;
    List<int> spotOf;
    RemoveDuplicatePoints(positions, SameSpot, spots, spotOf);
    // These pointers are borrowed. `groups` owns the objects, which stay in place when their
    // unique_ptr is moved.
    std::vector<MultipleSingleEmitterContainer*> groupAt;
    for (const Vector& spot : spots) {
        auto group = std::make_unique<MultipleSingleEmitterContainer>(spot);
        groupAt.push_back(group.get());
        groups.push_back(std::move(group));
    }
    for (int i = 0; i < positions.count; i++)
        groupAt[spotOf[i]]->AddEmitter(*singles[i].GetEmitterList());
}

void GroupByObject(const List<PartEmitter*>& emitters, Groups& groups) {
    std::vector<GobEmitterContainer*> known;
    for (PartEmitter* emitter : emitters) {
        if (!emitter->m_object)
            continue;
        auto found = std::ranges::find(known, emitter->m_object, &GobEmitterContainer::GetGob);
        if (found == known.end()) {
            auto group = std::make_unique<GobEmitterContainer>(emitter->m_object);
            found = known.insert(found, group.get());
            groups.push_back(std::move(group));
        }
        (*found)->AddEmitter(emitter);
    }
}

} // namespace

// The centre is worked out on the first call and kept, since the comparer asks for it repeatedly
// during one sort.
const Vector* GobEmitterContainer::GetPosition() {
    if (!m_vPosition) {
        Vector min, max;
        m_pObject->GetLooseBoundingBox(min, max);
        m_vPosition = (min + max) / 2;
    }
    return &*m_vPosition;
}

void GobEmitterContainer::SortInternal() {
    Sort(m_lstEmitters, GobEmitterCompare);
}

SingleEmitterContainer::SingleEmitterContainer(PartEmitter* emitter)
    : m_pEmitter(emitter)
    , m_vPosition(emitter->m_object ? emitter->WorldPose().position : emitter->m_position) {}

void MultipleSingleEmitterContainer::SortInternal() {
    Sort(m_lstEmitters, SingleEmitterCompare);
}

// The highest address doesn't depend on the order in which the emitters were added.
const void* MultipleSingleEmitterContainer::GetMemoryMarker() {
    return m_lstEmitters.count > 0 ? std::ranges::max(m_lstEmitters) : nullptr;
}

int ISortEmittersContainerCompare(const void* a, const void* b) {
    const auto depth = [](ISortEmittersContainer& group) {
        return dot(*group.GetPosition() - ISortEmittersContainer::cm_vCameraPosition,
                   ISortEmittersContainer::cm_vCameraLook);
    };
    auto& first = Element<ISortEmittersContainer>(a);
    auto& second = Element<ISortEmittersContainer>(b);
    // The minus puts the greater depth first: 10 against 4 gives 1, turned to -1. Depth is signed
    // here, so groups behind the camera come last.
    return -FirstOf({Ascending(depth(first), depth(second)),
                     Ascending(first.GetMemoryMarker(), second.GetMemoryMarker())});
}

int SingleEmitterCompare(const void* a, const void* b) {
    const auto& first = Element<PartEmitter>(a);
    const auto& second = Element<PartEmitter>(b);
    // The address decides last, so two different emitters never compare equal and qsort, which
    // isn't stable, has no tie to settle.
    return FirstOf({AdditiveLast(first, second), Ascending(&first, &second)});
}

int GobEmitterCompare(const void* a, const void* b) {
    return FirstOf(
        {ByRenderOrder(Element<PartEmitter>(a), Element<PartEmitter>(b)), SingleEmitterCompare(a, b)});
}

int EmitterOrderCmp(const void* a, const void* b) {
    const auto& first = Element<PartEmitter>(a);
    const auto& second = Element<PartEmitter>(b);
    const int higherFirst = Ascending(&second, &first);
    if (first.m_object && first.m_object == second.m_object)
        return FirstOf({ByRenderOrder(first, second), AdditiveLast(first, second), higherFirst});

    const float firstDepth = OldDepthOf(first);
    const float secondDepth = OldDepthOf(second);
    // Swapped arguments put the farther slice first: depths 8 and 4 fall into slices 4 and 2.
    const int bySlice = Ascending(FloatToInt(secondDepth / SliceDepth), FloatToInt(firstDepth / SliceDepth));
    const int fartherFirst = Ascending(secondDepth, firstDepth);
    if (first.m_object && second.m_object)
        return FirstOf({fartherFirst, Ascending(first.m_object, second.m_object)});
    // Within one slice the emitter without an object is drawn before the one with an object.
    if (first.m_object || second.m_object)
        return FirstOf({bySlice, first.m_object ? 1 : -1});
    // Closeness isn't transitive: of depths 2.000, 2.006 and 2.012, neighbours go by address but
    // the outer two by depth.
    const bool apart = std::abs(firstDepth - secondDepth) >= SameDepth;
    return FirstOf({bySlice, AdditiveLast(first, second), apart ? fartherFirst : higherFirst});
}

void Scene::SortEmitters(List<PartEmitter*>& emitters) {
    if (g_nEmittersOldSort) {
        Sort(emitters, EmitterOrderCmp);
        return;
    }
    ISortEmittersContainer::cm_vCameraPosition = CurrentCamera->GetPosition();
    ISortEmittersContainer::cm_vCameraLook = CurrentCamera->GetLookDir();

    // Must outlive `order`, which only borrows the groups.
    Groups groups;
    GroupBySpot(emitters, groups);
    GroupByObject(emitters, groups);
    List<ISortEmittersContainer*> order;
    for (const auto& group : groups)
        order.Add(group.get());
    Sort(order, ISortEmittersContainerCompare);

    // Each emitter is in exactly one group, so the copies fill the list exactly. The groups hold
    // their own pointers, so overwriting this list loses none.
    PartEmitter** place = emitters.begin();
    for (ISortEmittersContainer* group : order) {
        group->SortInternal();
        place = std::copy_n(group->GetEmitterList(), group->GetNumEmitters(), place);
    }
}

void Scene::DoEmitterBucket() {
    constexpr DWORD AllStencilBits = 255;
    D3DRender::cm_dwClearStencil = 0;
    Dx9State::SetRenderState(D3DRS_STENCILWRITEMASK, AllStencilBits);
    // The clear stands before the test of enableemitters, so the stencil is reset even when no
    // emitters are drawn.
    D3DRender::cm_lpd3dDevice->Clear(0, nullptr, D3DCLEAR_STENCIL, 0, 1, 0);
    if (!enableemitters)
        return;

    SortEmitters(g_emitterbucket);
    PartEmitter::StartEmitterLayer();
    for (PartEmitter* emitter : g_emitterbucket)
        emitter->RenderFunc();
    PartEmitter::StopEmitterLayer();
}
