#pragma once

// What an object tells those who listen to it: numbered events for changes of its state, and named events
// for the keys of its animations and for the "start", "loop" and "done" of a run.
//
// Callbacks run at once, newest first, each at most once for an event. They may register, deregister, raise
// further events and delete the object, which ends the dispatch.

#include <cstdint>
#include <string>

class CZypObject;
class Quaternion;
struct Vector;

enum class ZyphraEvent : int32_t {
    Moved = 0, // by an attach behaviour
    ColorShifted = 1,
    EnteredView = 2,
    Illuminated = 3,
    AnimationSpeedChanged = 4,
    BaseAnimationSpeedChanged = 5,
    ModAlphaChanged = 6,
    SceneChanged = 7, // the data points to the int flags of the change
    PartTreeProcessed = 8,
    KeysPassed = 9, // the data points to a KeyReport
    Destroyed = 10,
    Any = 11, // for registering only
};

// The data of an animation's event key is the key's integer, cast through intptr_t.
using StringEventFunction = void (*)(CZypObject* object, const char* name, void* user, void* data);
using IDEventFunction = void (*)(CZypObject* object, ZyphraEvent event, void* user, void* data);

// The number that the engine gives with its own registrations. It is kept, and never read.
inline constexpr float UsualCallbackNumber = 10;

// A registration belongs to its object, and its address is the handle.
struct StringCallBack {
    static constexpr size_t LongestName = 31;

    std::string name; // empty or "*" hears every event
    StringEventFunction function;
    void* user;
    float number;
    bool flag;
    uint64_t serial; // rises along the object's list
};

struct IDCallBack {
    ZyphraEvent event;
    IDEventFunction function;
    void* user;
    float number;
    bool flag;
    uint64_t serial;
};

// A key that a traced run has passed. The last report of a step has no values and takes the time left over.
struct KeyReport {
    float deltaTime;
    const Vector* position;
    const Quaternion* orientation;
    bool isPositionReport;
};
