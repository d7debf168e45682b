#pragma once

// What a script may ask of a shot in a conversation. The camera chooses whatever is left to it.

#include <cstdint>

enum class ShotType : uint8_t {
    TwoShot = 0,
    OverTheShoulder = 1,
    Single = 2,
    Frontal = 3,
    Profile = 4,
    Automatic = 99,
};

// The numbers between these show more and more of the body.
enum class ShotSize : uint8_t {
    Face = 0,
    Shoulders = 2,
    Chest = 3,
    Waist = 4,
    WholeBody = 7,
    Automatic = 99,
};

// How far the subject stands from the middle of the picture, as a share of the view angle.
enum class ShotFraming : uint8_t { Centred = 0, Sixth = 1, Quarter = 2, Automatic = 99 };

// The side of the line between the speakers on which the camera stays.
enum class ShotSide : int { Undecided = 0, Right = 1, Left = 2 };

struct DialogShot {
    ShotType type = ShotType::Automatic;
    ShotSize size = ShotSize::Automatic;
    ShotFraming framing = ShotFraming::Automatic;
};
