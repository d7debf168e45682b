/*
 * Turns the entries of an area's art text into kinds of grass, room settings and camera
 * parameters, and a second text into the engine's render options. RoomSet::Load calls the scene
 * part first, which empties the engine's list of grass and fills it anew, and then lets each room
 * read the section of its own name. Most reads write straight into a structure that already has
 * its initial values, so a missing key leaves those standing. Room settings are only stored here;
 * CRoom puts them into effect later.
 */
#include "game/world/rooms/ArtSettings.h"

#include "core/base/CExoDebug.h"
#include "core/base/CIniParser.h"
#include "core/base/FormatText.h"
#include "engine/scene/CZypRenderOptions.h"
#include "engine/scene/grass/CZypGrassInfo.h"
#include "game/world/rooms/ArtSection.h"
#include "game/world/rooms/CRoom.h"

#include <string>

namespace {

// Larger counts in a file are cut to these.
constexpr int MostGrassKinds = 100, MostTrackPoints = 100;

void AddGrass(const ArtSection& section, std::string_view texture) {
    CZypGrassInfo info;
    info.m_szTexture = texture;
    section.Read("grassdensity", info.m_fDensity);
    section.Read("grasssize", info.m_fSize);
    section.Read("grasssize_rand", info.m_fSizeRandom);
    section.Read("grassdiffuse", info.m_vDiffuse);
    section.Read("grassambient", info.m_vAmbient);
    section.Read("GrasssParselevel", info.m_fSparseLevel);
    section.Read("GrasssParseclumpsize", info.m_nClumpSize);
    section.Read("GrasssParseclumpradius", info.m_fClumpRadius);
    auto& chances = info.m_fProbability;
    section.Read("grassprobability", {&chances[0], &chances[1], &chances[2], &chances[3]});

    // The structure keeps squared distances, while the file gives plain ones. Taking the roots
    // first lets an entry with fewer than two numbers keep the rest: "20" alone stores 400 as the
    // near value, and the far one is squared back to what it was.
    float fadeNear = std::sqrt(info.m_fFadeNearSquared), fadeFar = std::sqrt(info.m_fFadeFarSquared);
    section.Read("grassfalloff", {&fadeNear, &fadeFar});
    info.m_fFadeNearSquared = fadeNear * fadeNear;
    info.m_fFadeFarSquared = fadeFar * fadeFar;

    // A section without an id adds no kind, whatever else it holds. The same goes for a section
    // that doesn't exist, so a count that is too large adds nothing extra.
    if (float id = 0; section.Read("grassid", id))
        ZypGrassAddInfo(FloatToInt(id), info);
}

// The handles are offsets from the position.
struct TrackPoint {
    Vector position, in, out;
};

std::optional<TrackPoint> ReadTrackPoint(const ArtSection& section, int index, const CResRef& room) {
    TrackPoint point{};
    // These names refer to the members of the point, so the read below fills the point itself.
    auto& [at, in, out] = point;
    const auto numbers = {&at.x, &at.y, &at.z, &in.x, &in.y, &in.z, &out.x, &out.y, &out.z};
    // An entry with fewer than nine numbers has filled part of the point by now, so the whole
    // point is dropped.
    if (section.Read("CamPoint" + std::to_string(index), numbers) == numbers.size())
        return point;
    const CExoString warning = FormatText(".art file for room %s has badly formed CamPoint%d (need 9 floats)",
                                          room.GetResRefStr(), index);
    CExoDebug::Warning(__LINE__, __FILE__, warning.CStr());
    return std::nullopt;
}

// Null without a curve.
std::unique_ptr<CBezierTrack> ReadTrack(const ArtSection& section, const CResRef& room) {
    int count = 0;
    section.Read("CamPointCount", count);
    auto track = std::make_unique<CBezierTrack>();
    std::optional<TrackPoint> last;
    for (int i = 0; i < std::min(count, MostTrackPoints); ++i)
        if (const std::optional<TrackPoint> point = ReadTrackPoint(section, i, room)) {
            // Every good point after the first ends one curve, so four points give three curves. A
            // bad point is passed over and its neighbours are joined: when point 1 is bad, a curve
            // runs from point 0 to point 2. The handles become positions here: an x of 10 with an
            // outward handle of 2 gives a control point at 12.
            if (last)
                track->AddCurve(last->position, last->position + last->out, point->position + point->in,
                                point->position);
            last = point;
        }
    // With fewer than two good points there is no curve, and the keys below aren't looked at.
    if (track->m_nCurveCount == 0)
        return nullptr;

    track->SetCurrentCurve(0);
    section.Read("CamStationary", track->m_bCamStationary);
    section.Read("CamTargetType", track->m_nCamTargetType);
    section.Read("CamTargetDistance", track->m_fCamTargetDistance);
    section.Read("CamTargetDistanceMin", track->m_fCamTargetDistanceMin);
    section.Read("CamStartPosition", track->m_fCurvePosition);
    section.Read("CamPathOffset", track->m_vCamPathOffset);
    return track;
}

// The pointer to a member lets one loop read and limit all these keys. A new limited key needs
// only a new row in the table.
struct LimitedKey {
    const char* name;
    float CCameraParameters::*member;
    float least, most;
};

constexpr LimitedKey LimitedCameraKeys[] = {
    {"CamFOV", &CCameraParameters::m_fCamFOV, 10, 160},
    {"CamDistance", &CCameraParameters::m_fCamDistance, 1, 10},
    {"CamHeight", &CCameraParameters::m_fCamHeight, 1, 100},
    {"CamTargetOffset", &CCameraParameters::m_fCamTargetOffset, 0, 10},
    {"CamHeightMax", &CCameraParameters::m_fCamHeightMax, 1, 100},
};

void ReadCamera(const ArtSection& section, const CResRef& room, CCameraParameters& camera) {
    // Only values from the file are limited: "CamFOV=200" becomes 160 and "CamDistance=0" becomes
    // 1. A missing key leaves the parameter as it was, even outside the range.
    for (const auto& [name, member, least, most] : LimitedCameraKeys)
        if (float value = 0; section.Read(name, value))
            camera.*member = std::clamp(value, least, most);
    section.Read("CamTransTime", camera.m_fCamTransTime);
    section.Read("CamGroundFollow", camera.m_bCamGroundFollow);
    section.Read("CamAllowFirstPerson", camera.m_bCamAllowFirstPerson);
    // Unlike the other parameters, the transitions are assigned even when the entry is missing,
    // and are then 0 and 0. An entry with one number sets the first and leaves the second 0.
    float first = 0, second = 0;
    section.Read("CamTransitions", {&first, &second});
    camera.m_anCamTransitions = {FloatToInt(first), FloatToInt(second)};
    camera.SetBezierTrack(ReadTrack(section, room));
}

void ReadOcean(const ArtSection& section, OceanParameters& ocean) {
    // The sea is on only when the file says so with a number other than 0. The initial value of
    // the structure doesn't count, as it is overwritten either way.
    int enabled = 0;
    section.Read("oceanon", enabled);
    ocean.enabled = enabled != 0;
    section.Read("oceanheight", ocean.planeHeight);
    section.Read("oceanfresnel", ocean.fresnel);
    section.Read("oceantiling", ocean.tiling);
    section.Read("oceanclip", {&ocean.clipNear, &ocean.clipFar});
    section.Read("oceanmin", ocean.boundsMin);
    section.Read("oceanmax", ocean.boundsMax);
    // The keys are numbered from 0, as in "wave0height", and the size of the array sets how many
    // waves are read. Each of a wave's five keys may be missing by itself.
    for (size_t i = 0; i < ocean.waveHeights.size(); ++i) {
        const std::string wave = "wave" + std::to_string(i);
        section.Read(wave + "height", ocean.waveHeights[i]);
        section.Read(wave + "offset", ocean.waveOffsets[i]);
        section.Read(wave + "freq", ocean.waveFrequencies[i]);
        section.Read(wave + "dirx", ocean.waveDirectionsX[i]);
        section.Read(wave + "diry", ocean.waveDirectionsY[i]);
    }
}

RoomSettings ReadSettings(const ArtSection& section) {
    RoomSettings settings;
    // A number for "fogfar" is itself the switch for the fog, and even 0 turns it on. "fognear" or
    // "fogcolor" alone leaves it off.
    settings.fogOn = section.Read("fogfar", settings.fogFar);
    section.Read("fognear", settings.fogNear);
    section.Read("fogcolor", settings.fogColor);
    ReadOcean(section, settings.ocean);
    section.Read("oceanbump", settings.oceanBumpMap);
    section.Read("oceanenv", settings.oceanEnvironmentMap);
    section.Read("flarecolor", settings.pixelFlare.color);
    section.Read("flarescale", settings.pixelFlare.cutoff);
    section.Read("winddir", settings.windDirection);
    section.Read("windvar", {&settings.windVariation.x, &settings.windVariation.y});
    section.Read("windupdate", settings.windInterval);
    section.Read("amp", settings.amp);
    // Without a distance above 0 the optional stays as it was made, and CRoom::SetCamera changes
    // the clip distance only when it holds a value.
    if (float distance = 0; section.Read("camfarclip", distance) && distance > 0)
        settings.farClip = distance;
    return settings;
}

} // namespace

void DotArtLoadScene(const CIniParser& art) {
    ZypGrassClearInfo();
    const ArtSection scene(art, "scene");
    int count = 0;
    scene.Read("grasscount", count);
    // All kinds share the one texture named in the section "scene". A missing or negative count
    // adds none, and the earlier kinds are gone by then all the same.
    for (int i = 0; i < std::min(count, MostGrassKinds); ++i)
        AddGrass(ArtSection(art, FormatText("Grass%0.2d", i).CStr()), scene.Word("grasstexture"));
}

void DotArtLoadRoom(const CIniParser& art, CRoom& room) {
    const ArtSection section(art, room.m_name.GetResRefStr());
    // The room then keeps its initial settings and has no camera parameters, which
    // CRoom::SetCamera checks for before it touches the view angle.
    if (!section.Exists())
        return;
    room.m_settings = ReadSettings(section);
    room.m_pCameraParameters = std::make_unique<CCameraParameters>();
    ReadCamera(section, room.m_name, *room.m_pCameraParameters);
}

void LoadGlobalPerformanceSettings() {
    CIniParser parser;
    const ArtSection file = ArtSection::WholeText(parser, parser.LoadFile("OVERRIDE4:gg_performance"));
    // A distance of 0 or less counts as missing, so "shadowlodfar=0" gives the default too.
    const auto read = [&file](const char* key, float usual) {
        float value = 0;
        return file.Read(key, value) && value > 0 ? value : usual;
    };

    using Options = CZypRenderOptions;
    Options::SetGrassBinSize(read("grassbinsize", Options::GetGrassBinSizeDefault()));
    Options::SetShadowLODFar(read("shadowlodfar", Options::GetShadowLODFarDefault()));
    Options::SetClothLODFar(read("clothlodfar", Options::GetClothLODFarDefault()));
    Options::SetDanglyBoneLODFar(read("danglybonelodfar", Options::GetDanglyBoneLODFarDefault()));
    Options::SetWindUpdateLODFar(read("windupdatelodfar", Options::GetWindUpdateLODFarDefault()));
    Options::SetAnimateHierarchyLODFar(
        read("animatehierarchylodfar", Options::GetAnimateHierarchyLODFarDefault()));
    Options::Set2PassOcean(read("use2passocean", static_cast<float>(Options::Get2PassOceanDefault())) > 0);
    // One call gives both defaults, so they are fetched ahead of the reads. Each of the two keys
    // can still fall back by itself.
    float fadeNear = 0, fadeFar = 0;
    Options::GetCharacterFadeDistanceDefault(&fadeNear, &fadeFar);
    Options::SetCharacterFadeDistance(read("characterfadenear", fadeNear), read("characterfadefar", fadeFar));
}
