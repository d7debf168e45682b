// Simpler models that cast shadows in the place of objects.

#include "engine/models/MdlNode.h"
#include "engine/models/Model.h"
#include "engine/objects/Gob.h"
#include "engine/objects/Part.h"
#include "engine/scene/Shadows.h"

#include <strings.h>

namespace {

// Nodes have the same name indices in all models that descend from one supermodel.
bool HaveCommonSupermodel(const Model* first, const Model* second) {
    if (!first || !second)
        return false;
    // Both walks start at the parent, so a model never counts as its own ancestor. Two copies of a
    // model without a supermodel therefore don't match.
    for (const Model* a = first->m_supermodel; a; a = a->m_supermodel)
        for (const Model* b = second->m_supermodel; b; b = b->m_supermodel)
            if (a == b)
                return true;
    return false;
}

} // namespace

// Loads the model that `name` stands for and owns the object. Without an object or a root part the
// table stays empty, and GetShadowPart then gives null for any index.
CShadowGraft::CShadowGraft(const char* name)
    : m_shadowObject(AsGob(NewCZypObject(name, "", nullptr, nullptr, nullptr))) {
    if (m_shadowObject && m_shadowObject->m_root)
        CreateInlineList();
}

CShadowGraft::~CShadowGraft() {
    delete m_shadowObject;
}

void CShadowGraft::CreateInlineList() {
    // The list grows while the loop walks it, so parts are visited level by level from the root.
    // The loop counts with an index because insert may move the storage and end an iterator.
    std::vector<Part*> parts{m_shadowObject->m_root};
    for (size_t next = 0; next < parts.size(); ++next) {
        Part* const part = parts[next];
        parts.insert(parts.end(), part->GetChildren(), part->GetChildren() + part->GetNumChildren());
        const int index = part->m_node->m_nameIndex;
        // Gaps are filled with null: index 5 in an empty table adds six entries. A negative index
        // adds none and isn't stored.
        while (m_shadowParts.count <= index)
            m_shadowParts.Add(nullptr);
        if (index >= 0)
            m_shadowParts[index] = part;
    }
}

Part* CShadowGraft::GetShadowPart(int index) const {
    return index >= 0 && index < m_shadowParts.count ? m_shadowParts[index] : nullptr;
}

// It is never destroyed: its objects can't be deleted once the engine has shut down.
CZypShadowGraftManager* CZypShadowGraftManager::CreateCZypShadowGraftManager() {
    if (!ShadowGraftManagerInstance)
        ShadowGraftManagerInstance = new CZypShadowGraftManager;
    return ShadowGraftManagerInstance;
}

int CZypShadowGraftManager::FindShadowGraft(const char* name) const {
    for (size_t i = 0; i < m_grafts.size(); ++i)
        if (strcasecmp(m_grafts[i]->m_shadowObject->GetModelName(), name) == 0)
            return static_cast<int>(i);
    return -1;
}

CShadowGraft* CZypShadowGraftManager::GetShadowGraft(Gob* object, const char* name) {
    const int index = FindShadowGraft(name);
    // A new graft belongs to this local until it passes the test below, so a refused one is
    // destroyed on return. A graft without an object thus never enters m_grafts, and
    // FindShadowGraft relies on that.
    auto made = index < 0 ? std::make_unique<CShadowGraft>(name) : nullptr;
    CShadowGraft* const graft = made ? made.get() : m_grafts[index].get();
    if (!graft->m_shadowObject || !HaveCommonSupermodel(object->m_model, graft->m_shadowObject->m_model))
        return nullptr;
    if (made)
        m_grafts.push_back(std::move(made));
    ++graft->m_refCount;
    return graft;
}

// The last reference destroys the graft and, through its destructor, the shadow object. Pointers
// to either, or to its parts, are dead afterwards.
void CZypShadowGraftManager::DeleteReference(CShadowGraft* graft) {
    if (graft && --graft->m_refCount == 0)
        std::erase_if(m_grafts, [&](const auto& held) { return held.get() == graft; });
}
