#pragma once

// The end of a move that must arrive. It waits as an event, and if the actions of its group are still queued
// when it comes due, the creature is put at the target.

#include "core/math/Vector.h"
#include "game/ai/ActionId.h"
#include "game/world/CObjectId.h"

class CResGFF;
struct CResStruct;

class CForcedAction {
public:
    int SaveForcedAction(CResGFF* file, CResStruct* owner) const;
    int LoadForcedAction(CResGFF* file, CResStruct* owner);

    ActionId m_nActionId = ActionId::None;
    uint16_t m_nGroupId = 0;
    CObjectId m_oidTargetArea;
    Vector m_vTarget{};
    CObjectId m_oidTargetObject;
};
