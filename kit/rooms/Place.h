#pragma once

// A place as its source describes it: all rooms of one area, in one space. README.md tells the statements.

#include "kit/formats/Ini.h"
#include "kit/props/Fittings.h"
#include "kit/rooms/Ground.h"
#include "kit/rooms/Lightmaps.h"

namespace kit {

struct Room {
    std::string name;
    bool fog = true;
    std::vector<shapes::Piece> pieces{}; // those that are drawn
    std::vector<Fitting> fittings{};
    IniSection settings{};
};

// The part of the world that the map picture shows.
struct MapFrame {
    Vec2 low, high;
    float texelsPerMetre;
    float waterLevel;
};

struct Place {
    std::vector<Room> rooms;
    shapes::Ground ground;
    shapes::Lighting lighting;
    std::set<uint32_t> grassSurfaces;
    std::vector<IniSection> settings; // those that belong to no room
    std::optional<MapFrame> map;
};

Place ReadPlace(Job& job);

// For each room, the rooms that can be seen from its ground, and then those that can be reached on foot.
Bytes WriteVisibility(const Place& place);

// North is at the top.
Image PaintMap(const Place& place, const MapFrame& frame);

} // namespace kit
