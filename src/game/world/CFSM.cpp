/*
 * Reads a state machine from a resource and answers which move an input causes in a state. States,
 * inputs and moves lie in three vectors, and a position in the vector is the number that callers
 * use. Load hands out a machine only after Read has checked the moves, so the numbers in a move
 * can be used without another test. The searches by tag and the walk over usable inputs stop where
 * a tag getter gives null.
 */
#include "game/world/CFSM.h"

#include "core/base/Log.h"
#include "game/world/SavedFields.h"
#include "platform/text/Ascii.h"

#include <algorithm>

std::unique_ptr<CFSM> CFSM::Load(const CResRef& name) {
    CResGFF gff(RESTYPE_FSM, "FSM ", name);
    auto machine = std::make_unique<CFSM>();
    if (gff.IsLoaded() && machine->Read(SavedFields::Top(gff)))
        return machine;
    LogLine("The state machine %s is missing or damaged\n", name.GetResRefStr());
    return nullptr;
}

bool CFSM::Read(const SavedFields& top) {
    // The tag is cut here but not in FindState, so a longer one is found only by its first 24
    // characters.
    for (const SavedFields& state : top.GetList("States"))
        m_states.push_back({state.Value<CExoString>("Tag").Left(LongestTag), state.Value<CExoString>("Animation")});
    for (const SavedFields& input : top.GetList("Inputs"))
        m_inputs.push_back(input.Value<CExoString>("Tag").Left(LongestTag));
    for (const SavedFields& move : top.GetList("Moves"))
        m_moves.push_back({move.Value<int>("From", None), move.Value<int>("Input", None), move.Value<int>("To", None),
                           move.Value<CExoString>("Animation"), move.Value<CResRef>("Script")});
    // A field missing from a move reads as None and fails here like any other bad number. With two
    // states, one move to state 2 rejects the whole machine. A machine without moves passes.
    return !m_states.empty() && std::ranges::all_of(m_moves, [&](const Move& move) {
        return GetStateTag(move.from) && GetInputTag(move.input) && GetStateTag(move.to);
    });
}

const char* CFSM::GetStateTag(int state) const {
    return state >= 0 && state < std::ssize(m_states) ? m_states[state].tag.CStr() : nullptr;
}

const char* CFSM::GetStateAnimation(int state) const {
    return GetStateTag(state) ? m_states[state].animation.CStr() : nullptr;
}

const char* CFSM::GetInputTag(int input) const {
    return input >= 0 && input < std::ssize(m_inputs) ? m_inputs[input].CStr() : nullptr;
}

// When two states share a tag, the lower number wins.
int CFSM::FindState(const char* tag) const {
    for (int state = 0; GetStateTag(state); ++state)
        if (EqualsIgnoringCase(GetStateTag(state), tag))
            return state;
    return None;
}

int CFSM::FindInput(const char* tag) const {
    for (int input = 0; GetInputTag(input); ++input)
        if (EqualsIgnoringCase(GetInputTag(input), tag))
            return input;
    return None;
}

const CFSM::Move* CFSM::FindMove(int state, int input) const {
    const auto move = std::ranges::find_if(
        m_moves, [&](const Move& move) { return move.from == state && move.input == input; });
    // The pointer leads into the machine's own vector, so it is good only as long as the machine
    // lives.
    return move == m_moves.end() ? nullptr : &*move;
}

int CFSM::GetNextUsableInput(int state, int after) const {
    // None is -1, so a walk that starts with it begins at input 0. If only 1 and 4 do something in
    // the state, the calls give 1, 4 and None.
    for (int input = after + 1; GetInputTag(input); ++input)
        if (FindMove(state, input))
            return input;
    return None;
}
