#pragma once

// The kinds of camera, by the numbers that their behaviours give as their type.

enum class CameraType : int {
    None = 0,
    Plain = 4200,
    CutsceneRequest = 4205, // asks the transition manager for the cut-scene camera too
    Exploration = 4206,
    Combat = 4207,
    Cutscene = 4208,
    Track = 4209,
    Transition = 4210,
    FirstPerson = 4211,
    Fly = 4212,
};

// The rows of the camera moves table that have a fixed role. Moves and effects name further rows.
enum class CombatCameraBehavior : int {
    Default = 0,
    FocusMode = 1,
    Transformed = 5,
    OneTarget = 6,
    AlternatingSides = 7, // each of its moves is seen from the player's other side
    SecondDefault = 9,
    ThirdDefault = 10,
};

// The type of the behaviour that drives the main camera now. While the transition manager blends to a camera,
// that is Transition.
CameraType CurrentCameraType();
