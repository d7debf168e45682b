/*
 * Writes the fields of a forced action to a save and reads them back through one shared list, so
 * both directions agree on the names; a field missing from that list would be neither saved nor
 * loaded.
 */
#include "game/ai/CForcedAction.h"

#include "game/world/SavedFields.h"

namespace {

void ForEachField(auto& action, auto visit) {
    visit("ActionId", action.m_nActionId);
    visit("GroupId", action.m_nGroupId);
    visit("Target_Area", action.m_oidTargetArea);
    visit("Target_LocX", action.m_vTarget.x);
    visit("Target_LocY", action.m_vTarget.y);
    visit("Target_LocZ", action.m_vTarget.z);
    visit("Target_Object", action.m_oidTargetObject);
}

} // namespace

int CForcedAction::SaveForcedAction(CResGFF* file, CResStruct* owner) const {
    ForEachField(*this, SavedFields(file, owner).Writer());
    return 1;
}

int CForcedAction::LoadForcedAction(CResGFF* file, CResStruct* owner) {
    ForEachField(*this, SavedFields(file, owner).Reader());
    return 1;
}
