/*
 * Creates, names, finds and destroys scene objects. The constructor settles the name first and
 * then inserts the object at the place a binary search gives, which keeps the registry sorted as
 * lookups need. The destructor fires its events and takes the object apart while it is still
 * registered, and leaves the registry near the end.
 */
#include "engine/objects/Gob.h"

#include "engine/animation/AnimRun.h"
#include "engine/animation/LookAtAnimation.h"
#include "engine/models/Model.h"
#include "engine/objects/Part.h"
#include "engine/scene/CZypObjectLightContainer.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Shadows.h"
#include "engine/textures/CZypTexture.h"
#include "platform/win32/runtime/Runtime.h"

// An object's life, its name and the registry.

namespace {

// Numbers are added to the stem, not to the last try: with "box" and "box1" taken the result is
// "box2". Scenes count as well as objects. A null name skips the search, so several objects can
// have an empty name.
std::string UniqueName(const char* wanted) {
    constexpr size_t LongestNumberedName = 53;
    if (!wanted)
        return {};

    const std::string stem = wanted;
    std::string name = stem;
    if (stem.size() <= LongestNumberedName)
        for (int number = 1; FindScene(name.c_str()) || FindGob(name.c_str()); number++)
            name = stem + std::to_string(number);
    return name.substr(0, MaxTree::MaxNameLength);
}

// The list is emptied before the first delete, so code reached from a destructor finds no dying
// elements in it.
template <class T>
void DeleteAll(List<T*>& owned) {
    for (T* element : std::exchange(owned, {}))
        delete element;
}

} // namespace

// The name must not be null. With "a" and "c" registered, "b" gives 1 and "z" gives 2, which is
// the count and no valid index.
int FindGobIdx(const char* name) {
    const auto isBefore = [&](const Gob* object) { return _stricmp(object->GetName(), name) < 0; };
    return static_cast<int>(std::partition_point(gobs.begin(), gobs.end(), isBefore) - gobs.begin());
}

Gob* FindGob(const char* name) {
    if (!name)
        return nullptr;
    const int index = FindGobIdx(name);
    return index < gobs.count && _stricmp(gobs[index]->GetName(), name) == 0 ? gobs[index] : nullptr;
}

Gob::Gob(const char* name)
    : m_lightContainer(std::make_unique<CZypObjectLightContainer>())
    , m_name(UniqueName(name)) {
    g_nCountOfGobs++;
    g_nSpawnedGobs++;
    // Needs m_name, which the initializer has already set. The search for a unique name ran before
    // this, so the object can't collide with itself.
    gobs.Insert(this, FindGobIdx(GetName()));
}

Gob::~Gob() {
    m_beingDestroyed = true;
    g_nCountOfGobs--;

    // These steps run callbacks, so the object must stay usable through all of them.
    DoIDEvent(ZyphraEvent::Destroyed, nullptr);
    PlayAnimation(nullptr, 1, 0, 0, DefaultTransition, nullptr);
    SetScene(nullptr, ObjectList_Ordinary, AttachFlag::All);
    SetBehavior(nullptr, true);
    DeleteTree();

    // A callback may have started a run or set a behaviour again.
    SetBehavior(nullptr, true);
    for (AnimRun* run : std::exchange(m_animRuns, {}))
        ::DeleteAnimRun(run);
    delete m_lookAt;

    for (Model* model : m_appendedModels)
        model->DelRef(this);
    if (m_model)
        m_model->DelRef(this);
    for (const AddInAnimData& addIn : m_addInAnimations)
        addIn.model->DelRef(this);

    DeleteAll(m_stringCallBacks);
    DeleteAll(m_idCallBacks);
    if (m_environmentMap)
        ZypTextureRelease(m_environmentMap);
    Unregister();
    g_pShadowGraftManager->DeleteReference(m_shadowGraft);
}

// The root is cleared first, so nothing reached from here on finds the dying tree through it.
// ForgetParts needs the parts alive and therefore precedes DeleteParts.
void Gob::DeleteTree() {
    Part* const tree = std::exchange(m_root, nullptr);
    ForgetParts(tree);
    m_appendedTrees.count = 0;
    DeleteParts(tree);
}

// Removes by pointer, since names need not be unique.
void Gob::Unregister() {
    gobs.Remove(this);
    if (gobs.count == 0)
        gobs = {};
}

const char* Gob::GetModelName() const {
    return m_model ? m_model->m_name.c_str() : nullptr;
}

// The flag is set on the model, so other objects that hold the same model have it too.
void Gob::SetAsCharacter() {
    if (m_model)
        m_model->SetFlag(ModelFlag::Character);
}

bool Gob::HasModelFlag(ModelFlag flag) const {
    return m_model && m_model->HasFlag(flag);
}

bool Gob::IsSelector() const {
    return HasModelFlag(ModelFlag::Selector);
}

// Copies the pointer and not the data behind it, so both objects then refer to the same data. The
// other object must not be null.
void Gob::InheritExternal(CZypObject* other) {
    m_externalData = other->GetExternalData();
    m_externalDataType = other->GetExternalDataType();
}
