#pragma once

// The template of a placeable: what stays the same in all its states.

#include "game/world/CFSM.h"
#include "game/world/ObjectTemplate.h"
#include "game/world/things/CArtPlaceable.h"

class CResPlaceable : public ObjectTemplate {
public:
    explicit CResPlaceable(const CResRef& name);

    CResRef m_model;
    std::unique_ptr<CFSM> m_pMachine; // may be null
    int m_nStartState = 0;
    std::vector<int> m_passableStates;
    std::vector<CWalkToPoint> m_walkToPoints;
    int m_nHitPoints = 0;
    bool m_bIndestructible = false;
    bool m_bTakesInput = false;
    CExoString m_sToArea, m_sToWaypoint;
    CExoLocString m_transitionText;
};
