/*
 * Resets hit queries and tests face materials against two bit masks, one of properties that must
 * be present and one of those that must be absent.
 */
#include "engine/objects/CHitInfo.h"

#include "engine/backend/Zyphra.h"

#include <bit>

namespace {

bool AllPropertiesAre(bool wanted, uint32_t properties, int material) {
    // Clears the lowest set bit each round: 1010 in binary tests property 1, then 3. An empty mask
    // gives true.
    for (; properties; properties &= properties - 1) {
        const auto property = static_cast<ZyphraFaceMaterialProperty>(std::countr_zero(properties));
        if (ZypGetFaceMaterialFlag(material, property) != wanted)
            return false;
    }
    return true;
}

} // namespace

void CHitInfo::Reset(int staticOnly, int boxMode) {
    static_cast<HitOptions&>(*this) = {.m_staticOnly = staticOnly, .m_boxMode = boxMode};
    m_ignoredObjects.count = 0;
    ClearOutput();
    ClearMaterialRequirements();
}

void CHitInfo::ClearOutput() {
    static_cast<HitResults&>(*this) = {};
}

void CHitInfo::ClearMaterialRequirements() {
    m_requiredProperties = m_excludedProperties = 0;
}

void CHitInfo::SetMaterialRequirement(ZyphraFaceMaterialProperty property, bool required) {
    // Keeps the shift within the known properties; others are ignored.
    if (property >= 0 && property < FacePropertyCount)
        (required ? m_requiredProperties : m_excludedProperties) |= 1u << property;
}

bool CHitInfo::MatchesMaterialRequirements(int material) const {
    return AllPropertiesAre(true, m_requiredProperties, material) &&
           AllPropertiesAre(false, m_excludedProperties, material);
}

CHitInfo& QueryOrDefault(CHitInfo* query) {
    if (query)
        return *query;
    // One record is shared by all calls without a query, so each such call wipes the results of
    // the last.
    static CHitInfo DefaultHitInfo;
    DefaultHitInfo.Reset(0, 0);
    return DefaultHitInfo;
}
