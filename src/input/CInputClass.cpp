/*
 * Fill reads each binding's value from the pad, reduces it to a side of -1, 0 or 1, and for
 * buttons and directions compares that with the side of the last frame to get the record's state.
 * Reset clears the records and leaves notes for the next Fill, which decides how input that is
 * already down counts.
 */
#include "input/CInputClass.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

using Mode = ActionBinding::Mode;

// A stick lets go of a side later than it takes it, so that it doesn't chatter at the edge.
int SideOf(float value, int sideBefore) {
    constexpr float Takes = 0.55f, LetsGo = 0.35f;
    if (std::abs(value) >= Takes)
        return value > 0 ? 1 : -1;
    // From rest, 0.4 gives 0, but after a push to 0.6 it stays on side 1. On the opposite side the
    // product is negative, which lets go.
    return value * static_cast<float>(sideBefore) > LetsGo ? sideBefore : 0;
}

int32_t StateOf(int side, int before) {
    if (side == before)
        return side * ACTION_HELD;
    // Both sides are non-zero here, since two zeros are equal. Further down one of them is 0:
    // going from -1 to 0 gives -2, a negative release.
    if (side == -before)
        return side > 0 ? ACTION_FLIPPED_TO_POSITIVE : ACTION_FLIPPED_TO_NEGATIVE;
    return side ? side * ACTION_PRESSED : before * ACTION_RELEASED;
}

} // namespace

ActionList::ActionList(int count, ActionBindings bindings)
    : m_bindings(std::move(bindings))
    , m_histories(m_bindings.size())
    , m_triggers(count) {}

void ActionList::Reset(bool afterMenu, uint64_t fresh, uint64_t missed) {
    std::ranges::fill(m_triggers, CActionTrigger());
    std::ranges::fill(m_histories, History());
    m_wasReset = true;
    m_followsMenu = afterMenu;
    m_fresh = fresh;
    m_missed = missed;
}

void ActionList::Fill(const PadState& pad, float seconds) {
    const bool wasReset = std::exchange(m_wasReset, false);
    for (size_t i = 0; i < m_bindings.size(); ++i) {
        const ActionBinding& binding = m_bindings[i];
        History& history = m_histories[i];
        CActionTrigger& trigger = m_triggers[binding.action];
        const bool isCarried = binding.mode == Mode::CarriedButton && !m_followsMenu;
        // A missed button counts as down for this one Fill. Its history is still empty, so StateOf
        // gives pressed, and released in the next frame if it is up by then.
        const uint64_t carried = wasReset && isCarried ? m_missed : 0;
        const float value =
            binding.read ? binding.read(pad) : pad.IsDown(binding.buttons) || (carried & binding.buttons);
        const int side = SideOf(value, history.side);
        const bool isFresh =
            binding.mode == Mode::FreshButton && !m_followsMenu && (m_fresh & binding.buttons);
        if (wasReset && !isCarried && !isFresh) {
            // Taking over the side makes StateOf see no change, so a lasting button reads as held.
            // Other buttons and directions are muted until they return to 0.
            history.side = side;
            history.ignored = side != 0 && binding.mode != Mode::LastingButton;
        }

        if (binding.mode == Mode::Axis)
            FillAxis(trigger, history, value, side, seconds);
        else if (binding.mode == Mode::Steps)
            trigger.m_nValue = static_cast<int32_t>(value);
        else if (history.ignored)
            trigger.m_nValue = ACTION_UP;
        else
            trigger.m_nValue = StateOf(side, history.side);
        // The mute ends after the frame of the release, which thus still reads as up.
        history.ignored = history.ignored && side != 0;
        history.side = side;
    }
}

void ActionList::FillAxis(CActionTrigger& trigger, History& history, float value, int side, float seconds) {
    constexpr float TapSeconds = 0.25f;
    // Readers compare the bits of a record with 0, so an axis at rest must not be -0.
    trigger.m_fValue = value == 0 ? 0 : value;
    history.sinceRelease += seconds;
    if (side == history.side)
        return;
    // A push to the right, a release and another push to the right 0.2 seconds later give 1, which
    // stays until the side changes or the reader clears it.
    trigger.m_nTapCount = side != 0 && side == history.releasedSide && history.sinceRelease <= TapSeconds;
    if (side != 0)
        trigger.m_nFlick = static_cast<int32_t>(std::clamp(value, -1.0f, 1.0f) * CActionTrigger::FullFlick);
    history.releasedSide = history.side;
    history.sinceRelease = 0;
}
