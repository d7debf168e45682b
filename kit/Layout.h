#pragma once

// Layouts: which rooms an area is built from and where they stand, with its tracks, obstacles and art
// placeables.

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
