#pragma once

// NAME.fsm: the state machine of a placeable, as a GFF of the type "FSM ".
//
//     LIST States     STRING Tag, STRING Animation: what the model plays while it is in the state
//     LIST Inputs     STRING Tag
//     LIST Moves      INT From, INT Input, INT To, STRING Animation: played once on the way, NAME Script
//
// The numbers are indices into the first two lists. Tags have at most 24 characters. The first five inputs are
// the actions on a door, which scripts know by number.

#include "kit/Bytes.h"

namespace kit {

struct StateMachine {
    static constexpr size_t LongestTag = 24;

    struct State {
        std::string tag;
        std::string animation{};
    };
    struct Move {
        int from, input, to;
        std::string animation{};
        std::string script{};
    };

    std::vector<State> states{};
    std::vector<std::string> inputs = {"OPEN", "CLOSE", "BASH", "LOCK", "UNLOCK"};
    std::vector<Move> moves{};
};

Bytes WriteStateMachine(const StateMachine& machine);

} // namespace kit
