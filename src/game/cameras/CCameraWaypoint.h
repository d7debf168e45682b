#pragma once

// A pose of the camera, placed in an area for cut-scenes to go to. It has no template.

#include "game/world/CGameObject.h"
#include "game/world/aspects/CGameObject_Positional.h"

class CCameraWaypoint : public CGameObject {
public:
    CCameraWaypoint() { SetParents(); }

    CCameraWaypoint* AsCCameraWaypoint() override { return this; }
    CGameObject_Positional* GetCGameObject_Positional() override { return &m_cPositional; }
    int Load(CResGFF* file, CResStruct* fields) override;
    int Save(CResGFF* file, CResStruct* fields) override;

    float m_fFieldOfView = 45;
    float m_fMicDistance = 0; // how far in front of the camera the listener stands
    CGameObject_Positional m_cPositional;
};
