/*
 * Plays an animation on a model and, if the model has none of that name, reports the name together
 * with the model's.
 */
#include "game/animation/ExpectedAnimation.h"

#include "core/base/CExoString.h"
#include "core/resources/CExoResMan.h"
#include "engine/animation/AnimRun.h"
#include "engine/objects/CZypObject.h"

bool PlayExpectedAnimation(CZypObject& model, const char* name, float speed, int flags, float start,
                           float transition) {
    int failure = 0;
    if (model.PlayAnimation(name, speed, flags, start, transition, &failure))
        return true;
    // Other failures show only in the return value.
    if (failure == PlayError::NotFound)
        CExoResMan::ReportMissing("animation", (CExoString(name) + " of " + model.GetModelName()).CStr());
    return false;
}
