#pragma once

// Plays its model's animation "impact" once, and rides along with another object while that is alive.

#include "game/minigame/objects/CMGObject.h"

class CMGExplosion : public CMGObject {
public:
    CMGExplosion() { m_bDeleteModel = false; }

    // Also false for a model without the animation. The other object may be null.
    bool Spawn(const CExoString& model, const Vector& position, CMGObject* attachTo);
    void Update(float dt) override;

private:
    static void DoneImpact(CZypObject* model, const char* event, void* explosion, void* data);

    CMGObject* m_pAttachedTo = nullptr;
};
