/*
 * Keeps the pad's layout for each control mode in two tables that mirror each other: the action of
 * a button and the button of an action. SetActionForButton writes both, and ResetButtonMaps fills
 * them through it from the defaults. The tables can disagree after a change, so GetButtonForAction
 * checks one against the other.
 */
#include "game/app/CGameOptions.h"

namespace {

constexpr int Unbound = CGameOptions::None;
constexpr int LastControllerStyle = 3;

// The buttons are A, B, X, Y, black, white, the left and the right trigger, and the two sticks.
constexpr struct {
    int actionCount;
    int defaults[CGameOptions::ButtonCount];
} Modes[CGameOptions::ControlModeCount] = {
    {10, {0, 2, 9, 7, Unbound, 1, 5, 6, Unbound, 3}},
    {8, {0, 2, 1, 5, 4, 3, 7, 6, Unbound, Unbound}},
};

constexpr const char* ButtonImages[] = {"ui_button_a",     "ui_button_b",     "ui_button_x", "ui_button_y",
                                        "ui_button_black", "ui_button_white", "ui_LButton",  "ui_RButton"};

bool IsBelow(int value, int count) {
    return value >= 0 && value < count;
}

} // namespace

void CGameOptions::SetControllerType(int type) {
    m_nControllerStyle = IsBelow(type, LastControllerStyle) ? type : LastControllerStyle;
    m_sControllerImage = type == 0 ? "ctrl_stand" : "ctrl_stype";
}

int CGameOptions::GetActionForButton(int mode, int button) const {
    return IsBelow(mode, ControlModeCount) && IsBelow(button, ButtonCount)
               ? m_aButtonMaps[mode].actions[button]
               : Unbound;
}

void CGameOptions::SetActionForButton(int mode, int button, int action) {
    if (!IsBelow(mode, ControlModeCount) || !IsBelow(button, ButtonCount))
        return;
    // The limit depends on the mode: action 8 is valid in mode 0, but in mode 1 it unbinds the
    // button.
    const bool isAction = IsBelow(action, Modes[mode].actionCount);
    m_aButtonMaps[mode].actions[button] = isAction ? action : Unbound;
    if (isAction)
        m_aButtonMaps[mode].buttons[action] = button;
}

int CGameOptions::GetButtonForAction(int mode, int action) const {
    if (!IsBelow(mode, ControlModeCount) || !IsBelow(action, Modes[mode].actionCount))
        return None;
    const int button = m_aButtonMaps[mode].buttons[action];
    // The entry may be out of date: when button 0 gets another action, action 0 still names button
    // 0. Only the button's present action settles it.
    return GetActionForButton(mode, button) == action ? button : None;
}

CExoString CGameOptions::GetImageForButton(int button) {
    return IsBelow(button, std::size(ButtonImages)) ? ButtonImages[button] : "";
}

void CGameOptions::ResetButtonMaps() {
    for (int mode = 0; mode < ControlModeCount; ++mode) {
        // Mode 0 has no default button for actions 4 and 8, so only this fill clears them.
        m_aButtonMaps[mode].buttons.fill(None);
        for (int button = 0; button < ButtonCount; ++button)
            SetActionForButton(mode, button, Modes[mode].defaults[button]);
    }
}
