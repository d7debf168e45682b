#pragma once

// The kinds of grass of an area, by the material id of the walk-mesh faces that they grow on.
//
// The game fills the table before it loads the area's rooms.

#include "core/base/List.h"
#include "core/math/Vector.h"

#include <array>
#include <string>

struct CZypGrassInfo {
    CZypGrassInfo();

    std::string m_szTexture; // An atlas of two by two pictures.
    float m_fDensity = 0;    // Blades on a unit of area.
    float m_fSize = 0;
    Vector m_vDiffuse{};
    Vector m_vAmbient{};
    std::array<float, 4> m_fProbability{0.25f, 0.25f, 0.25f, 0.25f}; // The chance of each picture.
    float m_fFadeNearSquared;
    float m_fFadeFarSquared;
    float m_fSizeRandom = 0.2f;

    // Grass that is thinner than the sparse level grows in clumps. The table keeps these three defaults.
    float m_fSparseLevel = 0.5f;
    int m_nClumpSize = 4;
    float m_fClumpRadius = 1;

    bool m_bInUse = false;
};

inline List<CZypGrassInfo> g_GrassInfo;

// An id that no face material can have is refused.
void ZypGrassAddInfo(int id, const CZypGrassInfo& info);
bool ZypGrassMaterialInUse(int id);

// Both empty the table. The second also frees its storage.
void ZypGrassClearInfo();
void ZypGrassCleanInfo();
