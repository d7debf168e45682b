/*
 * Copies, compares, saves and loads a position, a direction and an area. Saving and loading differ
 * only in the visitor that they hand to ForEachField.
 */
#include "game/commands/CScriptLocation.h"

#include "game/world/SavedFields.h"

namespace {

// The labels are the saved format: renaming one here changes both directions at once, and the
// values in older saves are no longer found under it.
void ForEachField(auto& location, auto visit) {
    visit("Area", location.m_oidArea);
    visit("OrientationX", location.m_vOrientation.x);
    visit("OrientationY", location.m_vOrientation.y);
    visit("OrientationZ", location.m_vOrientation.z);
    visit("PositionX", location.m_vPosition.x);
    visit("PositionY", location.m_vPosition.y);
    visit("PositionZ", location.m_vPosition.z);
}

} // namespace

void CScriptLocation::CopyScriptLocation(const CScriptLocation* source) {
    if (source)
        *this = *source;
}

bool CScriptLocation::Equals(const CScriptLocation* other) const {
    return other && m_vPosition == other->m_vPosition && m_vOrientation == other->m_vOrientation &&
           m_oidArea == other->m_oidArea;
}

int CScriptLocation::SaveLocation(CResGFF* file, CResStruct* owner) const {
    ForEachField(*this, SavedFields(file, owner).Writer());
    return 1;
}

int CScriptLocation::LoadLocation(CResGFF* file, CResStruct* owner) {
    ForEachField(*this, SavedFields(file, owner).Reader());
    return 1;
}
