/*
 * Keeps the lower-cased names of reported resources in one set and logs only when an insert finds
 * the name new, so clearing the set lets them be logged again.
 */
#include "engine/resources/Refusals.h"

#include "core/base/CExoString.h"
#include "core/base/Log.h"

#include <set>
#include <string>

static std::set<std::string>& Reported() {
    static std::set<std::string> names;
    return names;
}

void ReportRefusal(const char* name, const char* extension, const char* reason) {
    const CExoString resource = (CExoString(name) + extension).LowerCase();
    if (Reported().insert(resource.CStr()).second)
        LogLine("%s is refused: %s\n", resource.CStr(), reason);
}

void ForgetRefusals() {
    Reported().clear();
}
