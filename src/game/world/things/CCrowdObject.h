#pragma once

// Onlookers: some copies of one model that stand in a ring and face its middle. They are only seen, and
// neither act nor stand in anybody's way.

#include "game/world/CGameObject.h"
#include "game/world/aspects/CGameObject_Positional.h"

#include <vector>

class CCrowdObject final : public CGameObject {
public:
    CCrowdObject();
    ~CCrowdObject() override;

    int Load(CResGFF* file, CResStruct* fields) override;
    int Save(CResGFF* file, CResStruct* fields) override;
    int Activate() override;
    int Deactivate(int) override;

    CCrowdObject* AsCCrowdObject() override { return this; }
    CGameObject_Positional* GetCGameObject_Positional() override { return &m_cPositional; }

private:
    CGameObject_Positional m_cPositional;
    CResRef m_model;
    CExoString m_sAnimation;
    int m_nCount = 0;
    float m_fRadius = 0;
    std::vector<std::unique_ptr<CAnimBase>> m_figures;
};
