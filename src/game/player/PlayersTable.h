#pragma once

// The table of the heroes from whom a new game starts.

#include "core/formats/C2DA.h"
#include "game/app/Editions.h"
#include "game/world/TableRow.h"

#include <memory>

enum class PlayerColumn {
    Id = 1, // also his row in the table of appearances
    Name = 2,
    FirstStyle = 3,
    SecondStyle = 4,
    Body = 5,
    Mind = 6,
    Spirit = 7,
    Description = 11,
    Gender = 12,       // 1 is female
    Availability = 13, // those with 1 or 2 are offered
    Type = 16,
    KioskSkip = 17,
    LoadingScreen = 18,
};

// A table that is missing has no rows.
inline std::unique_ptr<C2DA> LoadPlayersTable() {
    auto table = std::make_unique<C2DA>(Kiosk ? "mqk_players" : "players");
    table->Load2DArray();
    return table;
}
