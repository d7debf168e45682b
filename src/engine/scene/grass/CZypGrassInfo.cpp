/*
 * Keeps the table of grass kinds, indexed by material id. ZypGrassAddInfo stores a tidied copy of
 * a kind and widens the far radius that all bins share, and the bins later look their kind up by
 * the id of their faces.
 */
#include "engine/scene/grass/CZypGrassInfo.h"

#include "engine/scene/grass/CZypTriangleBin.h"

#include <numeric>

namespace {

// The table has an entry for every id up to the largest, and no table of surfaces comes near this.
constexpr int MaxGrassId = 4095;
constexpr size_t MaxTextureNameLength = 31;

} // namespace

CZypGrassInfo::CZypGrassInfo()
    : m_fFadeNearSquared(CZypTriangleBin::m_fNearRadiusSquared)
    , m_fFadeFarSquared(CZypTriangleBin::m_fFarRadiusSquared) {}

void ZypGrassAddInfo(int id, const CZypGrassInfo& info) {
    if (id < 0 || id > MaxGrassId)
        return;
    CZypGrassInfo kind;
    kind.m_szTexture = info.m_szTexture.substr(0, MaxTextureNameLength);
    kind.m_fDensity = info.m_fDensity;
    kind.m_fSize = info.m_fSize;
    kind.m_vDiffuse = info.m_vDiffuse;
    kind.m_vAmbient = info.m_vAmbient;
    kind.m_fFadeNearSquared = info.m_fFadeNearSquared;
    kind.m_fFadeFarSquared = info.m_fFadeFarSquared;
    kind.m_fSizeRandom = info.m_fSizeRandom;
    kind.m_bInUse = true;

    kind.m_fProbability = info.m_fProbability;
    // Scales the chances to a sum of 1: 1, 1, 2, 0 become 0.25, 0.25, 0.5, 0. If the sum is 0 they
    // stay as they are, and ChoosePicture falls back to the first picture.
    if (const float sum = std::accumulate(info.m_fProbability.begin(), info.m_fProbability.end(), 0.f);
        sum != 0)
        for (float& probability : kind.m_fProbability)
            probability /= sum;

    // Ids that are skipped get default entries, which are not in use. Adding id 5 to an empty
    // table makes six entries.
    while (g_GrassInfo.count <= id)
        g_GrassInfo.Add({});
    g_GrassInfo[id] = kind;
    CZypTriangleBin::m_fFarRadiusSquared =
        std::max(CZypTriangleBin::m_fFarRadiusSquared, kind.m_fFadeFarSquared);
}

bool ZypGrassMaterialInUse(int id) {
    return id >= 0 && id < g_GrassInfo.count && g_GrassInfo[id].m_bInUse;
}

void ZypGrassClearInfo() {
    g_GrassInfo.count = 0;
}

void ZypGrassCleanInfo() {
    g_GrassInfo = {};
}
