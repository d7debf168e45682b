#pragma once

// Deleting runs from an object's list while their "done" callbacks change that list.

#include "engine/animation/AnimRun.h"
#include "engine/objects/Gob.h"

// Both give false when a callback has deleted the object.
inline bool DeleteRunAt(Gob& object, int index, bool endLookAt = true) {
    const SafePointer<Gob> alive = &object;
    AnimRun* run = object.m_animRuns[index];
    object.m_animRuns.DelIndex(index);
    object.DeleteAnimRun(run, endLookAt);
    return alive;
}

// The oldest run goes first.
template <class Condition>
bool DeleteRunsWhere(Gob& object, Condition condition) {
    for (int i = object.m_animRuns.count - 1; i >= 0; i = std::min(i, object.m_animRuns.count) - 1) {
        if (condition(*object.m_animRuns[i]) && !DeleteRunAt(object, i))
            return false;
    }
    return true;
}
