/*
 * Turns the entries of an ini file into a request for a new game, and leaves layout and position
 * in globals.
 */
#include "game/app/ArtistOverride.h"

#include "core/base/CIniParser.h"
#include "game/app/CRebootInfo.h"
#include "game/world/rooms/ArtSection.h"

std::unique_ptr<CRebootInfoNewGame> ReadArtistOverride() {
    CIniParser file;
    const char* section = file.LoadFile("APPDATA:artoverride") ? file.FindSection("override") : nullptr;
    const auto read = [&](const char* key) {
        return CExoString(section ? file.FindEntry(section, key, 0) : "");
    };
    auto request = std::make_unique<CRebootInfoNewGame>();
    request->m_sArea = read("area");
    request->m_sWaypoint = read("waypoint");
    // Without an area the globals stay as they were, whatever else the file says.
    if (request->m_sArea.IsEmpty())
        return nullptr;
    g_cOverrideLayout = read("layout");
    g_bArtistOverride = !g_cOverrideLayout.IsEmpty();
    // Two numbers are enough; the height then stays 0.
    if (Vector place{}; ArtSection(file, "override").Read("position", {&place.x, &place.y, &place.z}) >= 2)
        g_overridePosition = place;
    return request;
}
