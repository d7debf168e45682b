/*
 * Loads and saves the field of view and the microphone distance after the fields of CGameObject,
 * and gives 0 without touching them if the base class fails.
 */
#include "game/cameras/CCameraWaypoint.h"

#include "game/world/SavedFields.h"

int CCameraWaypoint::Load(CResGFF* file, CResStruct* fields) {
    if (!CGameObject::Load(file, fields))
        return 0;
    const SavedFields saved(file, fields);
    saved.Read("FieldOfView", m_fFieldOfView);
    saved.Read("MicDistance", m_fMicDistance);
    return 1;
}

int CCameraWaypoint::Save(CResGFF* file, CResStruct* fields) {
    if (!CGameObject::Save(file, fields))
        return 0;
    SavedFields saved(file, fields);
    saved.Write("FieldOfView", m_fFieldOfView);
    saved.Write("MicDistance", m_fMicDistance);
    return 1;
}
