/*
 * Turns walking, turning and fighting into raw input for a GameBench, in the form that the chosen
 * device would send. Move, Turn and Hold branch on the device; Press and LetGo are built on them,
 * so they need no branches of their own. What is down is remembered in the held bits, the
 * direction bits and the stick flag, so an input that stays the same isn't sent twice by keys or
 * buttons. Only Press runs frames; after the other calls the caller has to step the game.
 */
#include "tests/game/chapter/Hands.h"

#include "input/touch/TouchTracker.h"

#include <algorithm>
#include <cmath>

namespace {

// Keys and Mouse read the key, Touch reads the touch control, and Pad reads the trigger if one is
// set, otherwise the button. Hold indexes the table with the value of Button, so a new button
// needs its row at the same place.
struct Binding {
    SDL_Scancode key;
    TouchControlType touch;
    SDL_GameControllerButton button;
    SDL_GameControllerAxis trigger = SDL_CONTROLLER_AXIS_INVALID;
};

// In the order of Button.
constexpr Binding Bindings[] = {
    {SDL_SCANCODE_COMMA, TOUCH_A, SDL_CONTROLLER_BUTTON_A},
    {SDL_SCANCODE_SPACE, TOUCH_B, SDL_CONTROLLER_BUTTON_B},
    {SDL_SCANCODE_PERIOD, TOUCH_X, SDL_CONTROLLER_BUTTON_X},
    {SDL_SCANCODE_F, TOUCH_Y, SDL_CONTROLLER_BUTTON_Y},
    {SDL_SCANCODE_E, TOUCH_BLACK, SDL_CONTROLLER_BUTTON_RIGHTSHOULDER},
    {SDL_SCANCODE_LSHIFT, TOUCH_WHITE, SDL_CONTROLLER_BUTTON_LEFTSHOULDER},
    {SDL_SCANCODE_Q, TOUCH_L, SDL_CONTROLLER_BUTTON_INVALID, SDL_CONTROLLER_AXIS_TRIGGERLEFT},
    {SDL_SCANCODE_TAB, TOUCH_R, SDL_CONTROLLER_BUTTON_INVALID, SDL_CONTROLLER_AXIS_TRIGGERRIGHT},
    {SDL_SCANCODE_P, TOUCH_BACK, SDL_CONTROLLER_BUTTON_BACK},
    {SDL_SCANCODE_2, TOUCH_DPAD_R, SDL_CONTROLLER_BUTTON_DPAD_RIGHT},
};

// Finger 0 would be the pointer too. Each button has a finger of its own.
enum Finger { StickFinger = 1, LookFinger, FirstButtonFinger };

// Turns a distance in heights into one in widths, so that a finger goes equally far on the glass
// both ways. In a window of 4 to 3 this is 0.75.
float HeightInWidths() {
    return static_cast<float>(GameBench::Height) / static_cast<float>(GameBench::Width);
}

// In fractions of the window. The boxes of the controls count from its bottom.
SDL_FPoint MiddleOf(TouchControlType type) {
    // A box from 0.1 to 0.3 above the bottom has its middle at 1 - 0.2 = 0.8 from the top.
    for (const TouchControl& control : TouchTracker::Instance().Controls())
        if (control.type == type && control.placement != PLACEMENT_MINIMAP)
            return {(control.box.x0 + control.box.x1) / 2, 1 - (control.box.y0 + control.box.y1) / 2};
    throw std::runtime_error("The screen has no touch control of type " + std::to_string(type));
}

} // namespace

void Hands::Move(float forward, float right) {
    if (m_device == Device::Touch) {
        MoveByFinger(forward, right);
    } else if (m_device == Device::Pad) {
        m_game.PadAxis(SDL_CONTROLLER_AXIS_LEFTX, right);
        // SDL counts a stick's vertical axis downward, so forward is negative.
        m_game.PadAxis(SDL_CONTROLLER_AXIS_LEFTY, -forward);
    } else {
        MoveByKeys(forward, right);
    }
}

void Hands::MoveByKeys(float forward, float right) {
    // About the sine of 22.5 degrees, which splits the circle into eight equal parts. A full push
    // 30 degrees to the right of forward gives 0.87 and 0.5, hence W and D; at 20 degrees the 0.34
    // is too little for D.
    constexpr float Threshold = 0.38f;
    constexpr SDL_Scancode Keys[] = {SDL_SCANCODE_W, SDL_SCANCODE_S, SDL_SCANCODE_D, SDL_SCANCODE_A};
    const float pushes[] = {forward, -forward, right, -right};
    for (size_t key = 0; key < std::size(Keys); ++key) {
        if (const bool down = pushes[key] > Threshold; down != m_directionKeys[key]) {
            m_directionKeys[key] = down;
            m_game.Key(Keys[key], down);
        }
    }
}

void Hands::MoveByFinger(float forward, float right) {
    constexpr SDL_FPoint Middle{0.14f, 0.76f};
    constexpr float Reach = 0.13f; // in heights of the window
    const bool touches = forward != 0 || right != 0;
    // The finger lands in the middle and is dragged from there. Later calls only drag it, and the
    // first call with no push lifts it.
    if (touches && !m_stickTouched)
        m_game.FingerDown(Middle.x, Middle.y, StickFinger);
    if (touches)
        m_game.FingerMove(Middle.x + right * Reach * HeightInWidths(), Middle.y - forward * Reach,
                          StickFinger);
    else if (m_stickTouched)
        m_game.FingerUp(Middle.x, Middle.y, StickFinger);
    m_stickTouched = touches;
}

void Hands::Turn(float degrees) {
    constexpr float DegreesPerPixel = 0.18f, DegreesAtFullStick = 7.5f, DeadZone = 0.2f;
    if (m_device == Device::Touch) {
        TurnByFinger(degrees);
    } else if (m_device == Device::Pad) {
        // The push is spread over what lies beyond the dead zone, so that small angles count too.
        // 3.75 degrees give a push of 0.5, and the axis goes to -(0.2 + 0.5 * 0.8) = -0.6.
        const float push = std::min(std::abs(degrees) / DegreesAtFullStick, 1.0f);
        m_game.PadAxis(SDL_CONTROLLER_AXIS_RIGHTX, std::copysign(DeadZone + push * (1 - DeadZone), -degrees));
    } else if (const int pixels = static_cast<int>(-degrees / DegreesPerPixel); pixels != 0) {
        m_game.TurnMouse(pixels, 0);
    }
}

void Hands::TurnByFinger(float degrees) {
    constexpr SDL_FPoint Start{0.6f, 0.45f};
    constexpr float DegreesPerHeight = 225;
    if (degrees == 0)
        return;
    m_game.FingerDown(Start.x, Start.y, LookFinger);
    // The whole swipe lies between the two places, and the finger is up again at once, so each
    // call is a turn of its own. 22.5 degrees are a tenth of the window's height.
    m_game.FingerUp(Start.x - degrees / DegreesPerHeight * HeightInWidths(), Start.y, LookFinger);
}

void Hands::Hold(Button button, bool down) {
    const auto index = static_cast<size_t>(button);
    if (m_held[index] == down)
        return;
    m_held[index] = down;
    const Binding& binding = Bindings[index];
    // The fingers of the buttons start at 3, so they can be down together with the stick and the
    // look.
    const int finger = FirstButtonFinger + static_cast<int>(index);
    if (m_device == Device::Touch && down) {
        const auto [x, y] = MiddleOf(binding.touch);
        m_game.FingerDown(x, y, finger);
    } else if (m_device == Device::Touch) {
        // The control may have gone meanwhile, and a button doesn't care where it is let go.
        m_game.FingerUp(1, 1, finger);
    } else if (m_device != Device::Pad) {
        m_game.Key(binding.key, down);
    } else if (binding.trigger == SDL_CONTROLLER_AXIS_INVALID) {
        m_game.PadButton(binding.button, down);
    } else {
        m_game.PadAxis(binding.trigger, down ? 1 : 0);
    }
}

void Hands::Press(Button button) {
    Hold(button, true);
    m_game.Step(2);
    Hold(button, false);
    m_game.Step();
}

// Hold passes over buttons that aren't down, so this sends releases only for what is held.
void Hands::LetGo() {
    Move(0, 0);
    Turn(0);
    for (size_t button = 0; button < m_held.size(); ++button)
        Hold(static_cast<Button>(button), false);
}
