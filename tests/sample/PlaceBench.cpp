#include "sample/PlaceBench.h"

#include "core/formats/CLYT.h"
#include "engine/animation/WindManager.h"
#include "engine/materials/Material.h"
#include "engine/scene/CZypRoom.h"
#include "engine/scene/grass/CZypGrassInfo.h"
#include "sample/SampleFolders.h"

#include <numbers>
#include <sstream>

namespace {

constexpr float NearClip = 0.1f;
// The camera looks at a point this high above a figure's feet.
constexpr float LookHeight = 1.85f;
constexpr int SettlingFrames = 6;
constexpr float SettlingStep = 0.1f;

} // namespace

PlaceBench::PlaceBench(const char* place, int width, int height)
    : SceneBench(width, height) {
    for (const char* name : {"chitin.key", "data"})
        std::filesystem::create_symlink(SampleFiles() / name, data / name);
    CLYT layout;
    if (!resources.AddFixedKeyTableFile("HD0:CHITIN") || !layout.LoadLayout(place) ||
        !m_settings.LoadResource(place, RESTYPE_ART))
        throw std::runtime_error(std::string("There is no place ") + place);

    AddGrass();
    for (const auto& [name, position] : layout.GetLayout().rooms)
        if (!AddRoom(name.GetResRefStr(), position))
            throw std::runtime_error(std::string("There is no room ") + name.GetResRefStr());
    scene->LoadVisibility(place);
}

void PlaceBench::Enter(const Vector& point) {
    for (CZypRoom* room : scene->m_rooms)
        if (room->ContainsPoint(point)) {
            scene->SetCurrentRoom(room);
            SetFogAndWind(room->m_name);
            SetSea(room->m_name);
            SetBloom(room->m_name);
            float viewAngle = camera->GetViewAngle(), farClip = camera->m_fFarClip;
            ReadNumbers(room->m_name, "camfov", {&viewAngle});
            ReadNumbers(room->m_name, "camfarclip", {&farClip});
            camera->SetViewAngle(viewAngle);
            camera->SetClipDist(NearClip, farClip);
            return;
        }
    throw std::runtime_error("No room lies at that point");
}

void PlaceBench::Follow(const Vector& feet, float heading) {
    Enter(feet);
    float distance = 0, height = 0;
    ReadNumbers(scene->m_pCurrentRoom->m_name, "camdistance", {&distance});
    ReadNumbers(scene->m_pCurrentRoom->m_name, "camheight", {&height});
    const float radians = heading * std::numbers::pi_v<float> / 180;
    const Vector behind(std::sin(radians) * distance, -std::cos(radians) * distance, height);
    Aim(feet + behind, feet + zaxis * LookHeight);
    scene->SetSceneFocus(feet);
}

Picture PlaceBench::Settle() {
    for (int i = 0; i < SettlingFrames; ++i)
        RenderFrame(SettlingStep);
    return Read();
}

std::string PlaceBench::Text(const std::string& section, const std::string& key) const {
    const char* lines = m_settings.FindSection(section.c_str());
    const char* value = lines ? m_settings.FindEntry(lines, key.c_str(), 0) : nullptr;
    return value ? value : "";
}

void PlaceBench::ReadNumbers(const std::string& section, const std::string& key,
                             std::initializer_list<float*> numbers) const {
    std::istringstream text(Text(section, key));
    for (float* number : numbers)
        if (float value; text >> value)
            *number = value;
}

Vector PlaceBench::ReadVector(const std::string& section, const std::string& key) const {
    Vector vector{};
    ReadNumbers(section, key, {&vector.x, &vector.y, &vector.z});
    return vector;
}

void PlaceBench::AddGrass() {
    ZypGrassClearInfo();
    for (int i = 0; i < std::stoi(Text("scene", "grasscount")); ++i) {
        const std::string kind = (i < 10 ? "grass0" : "grass") + std::to_string(i);
        CZypGrassInfo info;
        info.m_szTexture = Text("scene", "grasstexture");
        auto& chances = info.m_fProbability;
        float fadeNear = std::sqrt(info.m_fFadeNearSquared), fadeFar = std::sqrt(info.m_fFadeFarSquared);
        ReadNumbers(kind, "grassdensity", {&info.m_fDensity});
        ReadNumbers(kind, "grasssize", {&info.m_fSize});
        ReadNumbers(kind, "grasssize_rand", {&info.m_fSizeRandom});
        ReadNumbers(kind, "grassprobability", {&chances[0], &chances[1], &chances[2], &chances[3]});
        ReadNumbers(kind, "grassfalloff", {&fadeNear, &fadeFar});
        info.m_fFadeNearSquared = fadeNear * fadeNear;
        info.m_fFadeFarSquared = fadeFar * fadeFar;
        ZypGrassAddInfo(std::stoi(Text(kind, "grassid")), info);
    }
}

void PlaceBench::SetFogAndWind(const std::string& room) {
    scene->SetFog(!Text(room, "fogfar").empty());
    scene->SetFogColor(ReadVector(room, "fogcolor"));
    ReadNumbers(room, "fognear", {&scene->m_fog.start});
    ReadNumbers(room, "fogfar", {&scene->m_fog.end});

    const Vector variation = ReadVector(room, "windvar");
    ZypSetGlobalWind(ReadVector(room, "winddir"));
    ZypSetGlobalWindVariation(variation.x, variation.y);
}

void PlaceBench::SetBloom(const std::string& room) const {
    float red, green, blue, gain;
    CZypRenderOptions::GetPixelFlareThreshhold(&red, &green, &blue, &gain);
    ReadNumbers(room, "flarecolor", {&red, &green, &blue});
    ReadNumbers(room, "flarescale", {&gain});
    CZypRenderOptions::SetPixelFlareThreshhold(red, green, blue, gain);
}

void PlaceBench::SetSea(const std::string& room) {
    OceanParameters& sea = scene->m_ocean;
    sea.enabled = Text(room, "oceanon") == "1";
    if (!sea.enabled)
        return;
    ReadNumbers(room, "oceanheight", {&sea.planeHeight});
    ReadNumbers(room, "oceanfresnel", {&sea.fresnel});
    ReadNumbers(room, "oceantiling", {&sea.tiling});
    ReadNumbers(room, "oceanclip", {&sea.clipNear, &sea.clipFar});
    ReadNumbers(room, "oceanmin", {&sea.boundsMin.x, &sea.boundsMin.y, &sea.boundsMin.z});
    ReadNumbers(room, "oceanmax", {&sea.boundsMax.x, &sea.boundsMax.y, &sea.boundsMax.z});
    for (size_t i = 0; i < sea.waveHeights.size(); ++i) {
        const std::string wave = "wave" + std::to_string(i);
        ReadNumbers(room, wave + "height", {&sea.waveHeights[i]});
        ReadNumbers(room, wave + "offset", {&sea.waveOffsets[i]});
        ReadNumbers(room, wave + "freq", {&sea.waveFrequencies[i]});
        ReadNumbers(room, wave + "dirx", {&sea.waveDirectionsX[i]});
        ReadNumbers(room, wave + "diry", {&sea.waveDirectionsY[i]});
    }
    auto material = std::make_unique<CBaseMaterial>();
    material->SetBumpMap(Text(room, "oceanbump").c_str());
    material->SetEnvMap(Text(room, "oceanenv").c_str());
    scene->SetOceanMaterial(material.release());
}
