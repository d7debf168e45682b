#pragma once

// The state machine of a door, a chest or a lever: which input leads from which state to which.
//
// A machine never changes, so placeables may share one; each keeps the number of its own state. Tags ignore
// case. kit/formats/StateMachine.h describes the resource.

#include "core/resources/CResRef.h"

#include <memory>
#include <vector>

class SavedFields;

// Every machine numbers these inputs alike, whether it uses them or not. Its own inputs follow them.
namespace DoorAction {
enum : int { Open = 0, Close = 1, Bash = 2, Lock = 3, Unlock = 4 };
}

class CFSM {
public:
    static constexpr int None = -1;
    static constexpr int LongestTag = 24;

    struct Move {
        int from;
        int input;
        int to;
        CExoString animation; // plays once, before that of the new state; may be empty
        CResRef script;       // may be empty
    };

    // Null for a resource that is missing or damaged. A machine has at least the state 0.
    static std::unique_ptr<CFSM> Load(const CResRef& name);

    // These three give null for a number out of range.
    const char* GetStateTag(int state) const;
    const char* GetStateAnimation(int state) const;
    const char* GetInputTag(int input) const;

    int FindState(const char* tag) const;
    int FindInput(const char* tag) const;
    // Null when the input does nothing in that state.
    const Move* FindMove(int state, int input) const;
    // Walks over the inputs that do something in a state: it starts after None, and ends with None.
    int GetNextUsableInput(int state, int after) const;

private:
    struct State {
        CExoString tag;
        CExoString animation;
    };

    bool Read(const SavedFields& top);

    std::vector<State> m_states;
    std::vector<CExoString> m_inputs;
    std::vector<Move> m_moves;
};
