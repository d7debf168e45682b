#pragma once

// An input class turns the game pad's state into the action records of one receiver, frame by frame.

#include "input/CActionTrigger.h"
#include "input/PadState.h"

#include <memory>
#include <vector>

// What drives an action, and what its record holds.
struct ActionBinding {
    enum class Mode {
        Button,        // an ActionState
        LastingButton, // the same; if it is down when its class gets the input, it counts as held
        CarriedButton, // the same; if it is down then, or went down or up while nobody had the input, it
                       // counts as pressed, unless a menu had the input
        FreshButton,   // the same; if it goes down in the very frame in which its class gets the input, it
                       // counts as pressed, unless a menu had the input
        Direction,     // an ActionState with a sign
        Axis,          // a float, with taps
        Steps,         // a signed count
    };
    using Reader = float (*)(const PadState&);

    int action;
    Mode mode;
    uint64_t buttons = 0;  // of PadButton: any of them
    Reader read = nullptr; // for the modes that aren't buttons
};

using ActionBindings = std::vector<ActionBinding>;

// The records of one player.
class ActionList {
public:
    ActionList(int count, ActionBindings bindings);

    CActionTrigger* Triggers() { return m_triggers.data(); }
    const ActionBindings& Bindings() const { return m_bindings; }
    void Fill(const PadState& pad, float seconds);
    // Empties the records. What is down at the next Fill was pressed for somebody else, and counts only after
    // its release: the press that closes a conversation must not start the next. Fresh are the buttons of
    // PadButton that go down in this frame, and missed those that have gone down or up while nobody had the
    // input.
    void Reset(bool afterMenu, uint64_t fresh, uint64_t missed);

private:
    struct History {
        int side = 0; // -1, 0 or 1
        bool ignored = false;
        int releasedSide = 0;
        float sinceRelease = 0;
    };

    static void FillAxis(CActionTrigger& trigger, History& history, float value, int side, float seconds);

    ActionBindings m_bindings;
    std::vector<History> m_histories; // one for each binding
    std::vector<CActionTrigger> m_triggers;
    bool m_wasReset = false;
    bool m_followsMenu = false; // A menu had the input before.
    uint64_t m_fresh = 0, m_missed = 0;
};

template <int Count>
class CInputClass {
public:
    explicit CInputClass(ActionBindings bindings)
        : m_actions(Count, std::move(bindings)) {}

    void SetBindings(ActionBindings bindings) { m_actions = ActionList(Count, std::move(bindings)); }

    // Gives a second player a fresh list, in place of an earlier one.
    int AllocActionsSec() {
        m_secondActions = std::make_unique<ActionList>(Count, m_actions.Bindings());
        return 1;
    }

    CActionTrigger* GetTriggers() { return m_actions.Triggers(); }
    // Null without a second player.
    CActionTrigger* GetTriggersSec() { return m_secondActions ? m_secondActions->Triggers() : nullptr; }

    ActionList m_actions;
    std::unique_ptr<ActionList> m_secondActions;
};
