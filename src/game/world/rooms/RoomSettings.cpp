/*
 * Hands one room's sea and wind to the scene, which must really be a Scene, as the casts don't
 * check it.
 */
#include "game/world/rooms/RoomSettings.h"

#include "engine/animation/WindManager.h"
#include "engine/materials/Material.h"
#include "engine/scene/Scene.h"

namespace {

// A name that contains "NULL" stands for no texture.
std::string TextureName(const CResRef& reference) {
    const std::string name = reference.GetResRefStr();
    return name.empty() || name.find("NULL") != name.npos ? "NULL" : name;
}

} // namespace

void RoomSettings::ApplyOcean(CZypScene& scene, bool enabled) const {
    OceanParameters& shown = static_cast<Scene&>(scene).m_ocean;
    if (enabled) {
        shown = ocean;
        auto material = std::make_unique<CBaseMaterial>();
        material->SetBumpMap(TextureName(oceanBumpMap).c_str());
        material->SetEnvMap(TextureName(oceanEnvironmentMap).c_str());
        scene.SetOceanMaterial(material.release());
    }
    // This comes after the copy, which would otherwise bring back the room's own switch. A sea
    // that is switched off leaves the scene's other parameters and its material as they were.
    shown.enabled = enabled;
}

void RoomSettings::ApplyWind(CZypScene& scene) const {
    static_cast<Scene&>(scene).m_pWindManager->SetGlobalWind(windDirection);
    ZypSetGlobalWindVariation(windVariation.x, windVariation.y);
    ZypSetGlobalWindUpdate(windInterval);
}
