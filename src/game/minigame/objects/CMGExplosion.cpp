/*
 * Makes an object without speed or damage that lives for one playing of its animation: the model's
 * event ends it, or Spawn does when the animation can't start.
 */
#include "game/minigame/objects/CMGExplosion.h"

bool CMGExplosion::Spawn(const CExoString& model, const Vector& position, CMGObject* attachTo) {
    if (!CMGObject::Spawn(model, position, 0, 1, 0, MGSide::Enemy, CMGElement::None))
        return false;
    m_pAttachedTo = attachTo;
    // DoneImpact gets a bare pointer and casts it to CMGObject, so exactly that type must go in.
    m_pModel->RegisterStringCallBack(DoneImpact, "doneimpact", static_cast<CMGObject*>(this),
                                     UsualCallbackNumber, true);
    if (!PlayOnce("impact"))
        Deactivate();
    return IsAlive();
}

void CMGExplosion::DoneImpact(CZypObject*, const char*, void* explosion, void*) {
    static_cast<CMGObject*>(explosion)->Deactivate();
}

void CMGExplosion::Update(float dt) {
    CMGObject::Update(dt);
    // Let go for good, so the explosion doesn't jump after an object that is activated again.
    if (m_pAttachedTo && !m_pAttachedTo->IsAlive())
        m_pAttachedTo = nullptr;
    if (IsAlive() && m_pAttachedTo)
        SetPosition(m_pAttachedTo->GetPosition());
}
