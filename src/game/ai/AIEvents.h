#pragma once

// The events that reach game objects through the AI master's queue. Saves hold these numbers.

#include <cstdint>

// Beside each stands its payload (CAIVariantData).
enum AIEventId : uint32_t {
    EVENT_TIMED_EVENT = 0,    // a script's deferred action
    EVENT_SIGNAL_EVENT = 1,   // a script event
    EVENT_FORCED_ACTION = 2,  // a forced action
    EVENT_DESTROY_OBJECT = 3, // none
    EVENT_SPAWN_BODY_BAG = 5, // the name of a model
    EVENT_CLOSE_OBJECT = 6,   // none
    EVENT_OPEN_OBJECT = 7,    // none
};

// What a script event tells its receiver, which usually answers by running one of its scripts.
enum class ScriptEventType : uint16_t {
    None = 0,
    Perceived = 1,
    LostSight = 2,
    SpellCastAt = 3, // integer 0 is the spell, integer 1 a flag, object 0 the caster
    Damaged = 4,
    SubCombatEnded = 6,
    Conversation = 7, // string 0 is the dialogue, integer 1 whether bands frame the screen
    Spawned = 8,
    Died = 10,        // the creature begins to die
    UserDefined = 11, // integer 0 is the script's own number
    JoinCombatArea = 12,
    ItemAcquired = 19, // integer 0 is the item
    LockedDoorUsed = 26,
    Locked = 28,
    Unlocked = 29,
    Clicked = 30, // object 0 is the user
    Blocked = 31,
    RunScript = 38, // string 0 is the script
    Dead = 39,      // the creature has finished dying
    PlayerStartsFight = 41,
    OneLiner = 44, // string 0 is the dialogue, integer 0 whether its text is shown
    StoreOpened = 50,
    StoreClosed = 51,
    TriggerEntered = 52,
    TriggerExited = 53,
};
