/*
 * Reads an area's resource once, in the constructor, into members that the rest of the game can
 * use directly. The values of the environment triggers are of the same kind as those by which
 * FindSoundEnvironment looks up music, reverb and ambience.
 */
#include "game/world/CResArea.h"

#include "game/world/FogOfWar.h"
#include "game/world/Points.h"

#include <algorithm>

namespace {

std::unique_ptr<C2DA> LoadTable(const CResRef& name) {
    if (!name.IsValid() || !g_pExoResMan->Exists(name, RESTYPE_2DA))
        return nullptr;
    auto table = std::make_unique<C2DA>(name);
    // A table that fails to load ends up null, just like one that isn't there, so users need only
    // one check.
    return table->Load2DArray() ? std::move(table) : nullptr;
}

} // namespace

CResArea::CResArea(const CResRef& name)
    : ObjectTemplate(ObjectType::Area, name) {
    const SavedFields fields = Fields();
    fields.Read("Layout", m_layout);
    fields.Read("AreaMap", m_mapImage);
    // Without a size of its own, the map picture is taken to be 512 by 256 pixels.
    fields.Read("AreaMapWidth", m_nMapWidth, FogOfWar::MapWidth);
    fields.Read("AreaMapHeight", m_nMapHeight, FogOfWar::MapHeight);
    m_pRewardTable = LoadTable(fields.Value<CResRef>("RewardTable"));
    m_pTreasureTable = LoadTable(fields.Value<CResRef>("TreasureTable"));
    for (const SavedFields& entry : fields.GetList("SoundEnvs"))
        m_soundEnvironments.push_back({entry.Value<int>("Value"), entry.Value<uint16_t>("Music"),
                                       entry.Value<uint16_t>("CombatMusic"), entry.Value<uint16_t>("Reverb"),
                                       entry.ReadValues<CExoString>("Ambient", "Cue")});
    for (const SavedFields& entry : fields.GetList("EnvTriggers"))
        m_environmentTriggers.push_back(
            {CTriggerGeometry(ReadPoints(entry, "Points")), entry.Value<int>("Value")});
}

const SoundEnvironment* CResArea::FindSoundEnvironment(int value) const {
    // The first entry wins if a value occurs twice. The result points into the vector and lives no
    // longer than that.
    const auto found = std::ranges::find(m_soundEnvironments, value, &SoundEnvironment::value);
    return found == m_soundEnvironments.end() ? nullptr : &*found;
}
