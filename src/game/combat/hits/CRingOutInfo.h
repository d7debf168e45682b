#pragma once

// The fall of a creature that has been pushed out of the fight: it is thrown a little further, sinks, fades
// and dies. The ring-out effect fills this record and sets Status::RingOut.

#include "core/math/Vector.h"
#include "game/world/CObjectId.h"

class CCreature;

class CRingOutInfo {
public:
    explicit CRingOutInfo(CCreature& creature)
        : m_pCreature(&creature) {}

    // One frame of the fall, for as long as the creature has the status.
    void ControlRingOut();

    CObjectId m_oidKnocker;
    int m_nRingOutRow = 0;
    float m_fSinkLimit = 0; // the depth at which the creature dies
    int m_nAnimation = -1;
    int m_nCameraBehavior = 0;
    int m_nVisualEffect = 0;
    float m_fSunk = 0;
    int m_nStep = 0;

private:
    void Throw();
    void Sink();
    void Drown();
    void SetAlpha(float alpha);

    CCreature* m_pCreature;
    Vector m_vPosition{};
};
