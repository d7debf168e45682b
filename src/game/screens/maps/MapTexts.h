#pragma once

// The texts of the map page.

#include <cstdint>

namespace MapText {
enum : uint32_t {
    TravelQuestion = 7673, // with the area's name
    CannotTravel = 8080,
    AlreadyThere = 123921,
    ShowWorld = 130053,
    ShowArea = 130054,

    BackHelp = 88618,
    LegendHelp = 130041,
    ShowAreaHelp = 130042,
    ShowWorldHelp = 130043,
    MapHelp = 130276,
    TravelHelp = 130741,
};
}
