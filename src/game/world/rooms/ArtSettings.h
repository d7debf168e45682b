#pragma once

// An area's art settings (.art): an INI text that is named like the layout.
//
// The section "scene" and the sections "Grass00", "Grass01" and so on hold the kinds of grass. Each room has
// a section of its own name, with its camera, fog, sea, bloom, wind and colour curves. Every key may be
// missing.

class CIniParser;
class CRoom;

// Replaces the engine's kinds of grass. Only rooms whose models are loaded afterwards grow the new ones.
void DotArtLoadScene(const CIniParser& art);
// Fills the room's settings and camera parameters. They take effect with CRoom::SetRoomSettings.
void DotArtLoadRoom(const CIniParser& art, CRoom& room);

// Sets the distances at which details are left out, from the file "OVERRIDE4:gg_performance". What the file
// doesn't say goes back to its default.
void LoadGlobalPerformanceSettings();
