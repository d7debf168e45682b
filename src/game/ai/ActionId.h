#pragma once

// The actions that a game object can have in its queue. Scripts see these numbers.
//
// Beside each stand its parameters, in order. A point is three floats. What stands in brackets is the value
// of a parameter that may be left out.

#include <cstdint>

enum class ActionId : uint32_t {
    None = 0,
    // point, area, search a safe place [1], search radius [3.0], facing x and y [as now], place the player
    // strictly [0], check combat areas [0]
    JumpToPoint = 1,
    PlayerCombat = 2,            // has no handler, and ends at once
    CheckMoveAwayFromObject = 3, // object, move mode, distance, tries, animation [-1]
    // point, target [none], move mode [0], arrival distance [0], seconds until the move is forced [0],
    // animation [-1], limit of the path's cost [-1]
    MoveToPoint = 5,
    PlayAnimation = 6, // animation, speed, seconds, first frame, and perhaps blend time and flags
    // object, move mode, approach distance, use distance, two integers, tries [5], animation [-1]
    CheckMoveToObjectRadius = 8,
    SetFacing = 9,  // object, turn mode, first frame
    OpenDoor = 10,  // door, play the use animation first
    CloseDoor = 11, // door
    PlaySound = 12, // cue, and perhaps an object or a point
    // partner, dialogue, range, delay in milliseconds, skip the test of sight, bands, zoom, an integer
    StartConversation = 13,
    Wait = 14,                      // seconds, the number of signals that end it early
    PauseConversation = 15,         // an integer
    ResumeConversation = 16,        // an integer
    SpeakStrRef = 17,               // text
    GiveItem = 18,                  // the item's name, the other object
    TakeItem = 19,                  // the item's name, the other object
    DoCommand = 20,                 // a script's deferred action
    OpenLock = 21,                  // object, 1
    Lock = 22,                      // object, 1
    InteractObject = 23,            // object
    CheckMoveAwayFromLocation = 24, // point, move mode, distance, an integer, animation [-1]
    RandomWalk = 25,                // centre, area, radius (an integer)
    JumpToObject = 26,              // object, search a safe place [1]
    ChangeFacingPoint = 27,         // point, first frame
    PlayerDrive = 28,
    CastSpell = 29,
    FollowCreature = 30,      // creature, move mode, distance [0], an integer [0]
    CheckFollowCreature = 31, // the same
    PushbackToPoint = 32,     // point, speed
};

// The actions of one order share a group, by which they are cancelled together. These two numbers are no
// groups, but ask the queue for one.
constexpr uint16_t NewActionGroup = 0xFFFF;
constexpr uint16_t LastActionGroup = 0xFFFE; // that of the action which got a new group last

// What the handler of an action answers.
enum ActionResult {
    ACTION_IN_PROGRESS = 1, // it runs again in the next frame
    ACTION_COMPLETE = 2,
    ACTION_FAILED = 3,
};
