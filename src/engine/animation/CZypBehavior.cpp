/*
 * Animates what a behaviour depends on, then reports whether the behaviour is still the one
 * installed on its object. Dependencies are held by safe pointers, and dead ones are dropped
 * during the walk.
 */
#include "engine/animation/CZypBehavior.h"

#include "engine/objects/Gob.h"

CZypBehavior::CZypBehavior(CZypObject* object)
    : m_pObject(object) {}

CZypBehavior::~CZypBehavior() {
    Gob* object = AsGob(m_pObject);
    // A replaced behaviour may be deleted after its successor is installed, and must not clear the
    // successor's place.
    if (object && object->m_behavior == this) {
        object->m_behavior = nullptr;
        object->m_ownsBehavior = false;
    }
}

void CZypBehavior::AddDependency(CZypObject* object) {
    m_lstDependencies.emplace_back(object);
}

void CZypBehavior::RemoveDependency(CZypObject* object) {
    // Takes out one entry only, so an object added twice stays a dependency.
    const auto found = std::ranges::find(m_lstDependencies, object, &SafePointer<CZypObject>::Get);
    if (found != m_lstDependencies.end())
        m_lstDependencies.erase(found);
}

int CZypBehavior::Control(float dt) {
    const SafePointer<CZypBehavior> alive = this;
    // Animate may shrink the list. If it falls from 5 entries to 2, the next `left` is min(4, 2) =
    // 2, still within range.
    for (size_t left = m_lstDependencies.size(); left > 0;
         left = std::min(left - 1, m_lstDependencies.size())) {
        if (Gob* dependency = AsGob(m_lstDependencies[left - 1]))
            dependency->Animate(dt);
        else
            m_lstDependencies.erase(m_lstDependencies.begin() + static_cast<ptrdiff_t>(left - 1));
        if (!alive)
            return 0;
    }
    return m_pObject && m_pObject->GetBehavior(BehaviorType::Any) == this;
}
