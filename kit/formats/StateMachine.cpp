/*
 * Turns a state machine into a GFF with one struct per state, input and move, in the order of the
 * vectors. Moves refer to states and inputs by their places there, so that order must survive.
 * Indices and tags are written as given; their ranges are the caller's concern.
 */
#include "kit/formats/StateMachine.h"

#include "kit/formats/Gff.h"

namespace kit {

Bytes WriteStateMachine(const StateMachine& machine) {
    std::vector<GffStruct> states, inputs, moves;
    for (const auto& state : machine.states)
        states.emplace_back(0).String("Tag", state.tag).String("Animation", state.animation);
    for (const auto& input : machine.inputs)
        inputs.emplace_back(0).String("Tag", input);
    for (const auto& move : machine.moves)
        moves.emplace_back(0)
            .Int("From", move.from)
            .Int("Input", move.input)
            .Int("To", move.to)
            .String("Animation", move.animation)
            .Name("Script", move.script);
    GffStruct top;
    top.List("States", std::move(states)).List("Inputs", std::move(inputs)).List("Moves", std::move(moves));
    return WriteGff("FSM ", top);
}

} // namespace kit
