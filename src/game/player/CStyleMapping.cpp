/*
 * Writes the style slots, the current style and the unspent points to a saved structure and reads
 * them back, from older saves too.
 */
#include "game/player/CStyleMapping.h"

#include "game/world/SavedFields.h"

namespace {

constexpr const char* SlotLabels[CStyleMapping::SlotCount] = {"Map1", "Map2", "Map3", "Map4", "Map5",
                                                              "Map6", "Map7", "Map8", "Map9", "Map10"};
// Older saves have only the first four slots, under these labels.
constexpr const char* OldSlotLabels[] = {"MapUp", "MapDown", "MapLeft", "MapRight"};

} // namespace

void CStyleMapping::Save(SavedFields map) const {
    // An empty slot is -1, which is written as 4294967295 and becomes -1 again through the cast in
    // Load.
    for (int slot = 0; slot < SlotCount; ++slot)
        map.WriteAlways(SlotLabels[slot], static_cast<uint32_t>(m_nStyles[slot]));
    map.Write("MapCurrent", static_cast<uint32_t>(m_nCurrent));
    map.Write("MapAvailablePoints", static_cast<uint32_t>(m_nAvailablePoints));
}

void CStyleMapping::Load(const SavedFields& map) {
    for (int slot = 0; slot < SlotCount; ++slot) {
        // The value under the old label is only the fallback for the new one, which wins when both
        // exist. Slots from the fifth on have no old label and fall back to Empty.
        auto style = static_cast<uint32_t>(Empty);
        if (slot < std::ssize(OldSlotLabels))
            style = map.Value(OldSlotLabels[slot], style);
        m_nStyles[slot] = static_cast<int32_t>(map.Value(SlotLabels[slot], style));
    }
    m_nCurrent = static_cast<int32_t>(map.Value<uint32_t>("MapCurrent"));
    m_nAvailablePoints = static_cast<int32_t>(map.Value<uint32_t>("MapAvailablePoints"));
}
