#pragma once

// The template of an area: what its resource says, apart from its objects.

#include "core/formats/C2DA.h"
#include "game/world/CTriggerGeometry.h"
#include "game/world/ObjectTemplate.h"

#include <memory>

struct SoundEnvironment {
    int value = 0; // 0 holds wherever no trigger names another
    uint16_t music = 0;
    uint16_t combatMusic = 0;
    uint16_t reverb = 0;
    std::vector<CExoString> ambience;
};

class CResArea : public ObjectTemplate {
public:
    struct EnvironmentTrigger {
        CTriggerGeometry geometry;
        int value;
    };

    explicit CResArea(const CResRef& name);

    // Null when there is none of that value.
    const SoundEnvironment* FindSoundEnvironment(int value) const;

    CResRef m_layout;
    CResRef m_mapImage;
    int m_nMapWidth, m_nMapHeight;
    // Each is null when the area names no such table, or it is missing.
    std::unique_ptr<C2DA> m_pRewardTable, m_pTreasureTable;
    std::vector<SoundEnvironment> m_soundEnvironments;
    std::vector<EnvironmentTrigger> m_environmentTriggers;
};
