#pragma once

// Layouts: the rooms that an area is built from and where they stand, its tracks, obstacles and placeables.

#include "kit/Bytes.h"

namespace kit {

struct PlacedModel {
    std::string name;
    float x, y, z;
};

struct Layout {
    std::vector<PlacedModel> rooms;
    std::vector<PlacedModel> tracks = {};
    std::vector<PlacedModel> obstacles = {};
    std::vector<PlacedModel> artPlaceables = {};
};

Bytes WriteLayout(const Layout& layout, std::string_view lineEnd = "\n");

} // namespace kit
