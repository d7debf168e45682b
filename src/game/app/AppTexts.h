#pragma once

// The texts of the talk table that the application and the campaign use.

#include <cstdint>

namespace AppText {
enum : uint32_t {
    Saving = 4065,
    SaveUnusable = 5664, // its token is the save's name
    SkipCutscene = 34145,
    StartFlight = 35200,
    DeclineFlight = 35201,
    QuitQuestion = 42620,
    NewGameFailed = 43781,
    LoadFailed = 46952,
    CannotSaveNow = 52795,
    AutoSavePrefix = 57810,
    QuickSaveName = 130592,
    SkipMovie = 130661,
    SaveFailed = 130700,
    AreaMissing = 130701,
    PauseHelp = 130703,
    Saved = 130722,
    LeavingSaveName = 130723,
    AutoSaveDetails = 130725,
    CannotLoadNow = 130744,
    NoRoomToLoad = 130745, // the disk is full, or mustn't be written to
};
}
