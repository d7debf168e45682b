#pragma once

// Follows the fingers on the screen, and turns what they do on the touch controls into a state of the game
// pad. A finger belongs to the control that it came down on until it is lifted. Positions are fractions of
// the picture, y from the bottom.

#include "input/PadState.h"
#include "input/touch/TouchLayout.h"

#include <optional>

class InputSettings;
struct SDL_MouseButtonEvent;
union SDL_Event;

inline int g_FingersDown = 0;
inline int g_InputLeftHand = 0;

class TouchTracker {
public:
    struct Point {
        float x = 0;
        float y = 0;
    };

    static TouchTracker& Instance();
    explicit TouchTracker(TouchLayout layout = {});

    void FingerDown(int64_t id, Point at);
    void FingerMoved(int64_t id, Point to);
    void FingerUp(int64_t id, Point at);
    // The free pointer acts as a finger on the controls that are there for it, and on nothing else. Returns
    // whether it did.
    bool PointerDown(Point at);
    bool PointerUp(Point at);
    // When its release may go to another window.
    void ForgetPointer();

    // Fingers that are down stay with their controls, so the hero keeps running when a fight begins.
    void SetScheme(TouchScheme scheme) { m_scheme = scheme; }
    std::vector<TouchControl>& Controls();

    // Once per frame. A touch that was over before it is still seen.
    void Poll(const InputSettings& settings);
    const PadState& GetState() const { return m_state; }
    bool IsTouched(TouchControlType type) const;

    // Each of these is given once.
    std::optional<Point> TakeCombatTap();
    std::optional<Point> TakeCombatSwipe();

private:
    struct Finger {
        std::optional<TouchControlType> control;
        Point start;
        Point at;
        uint64_t buttons = 0; // of PadButton: what it holds down
        bool swiped = false;
    };

    void Press(int64_t id, Point at);
    void Swipe(TouchControlType control, Point direction);

    TouchLayout m_layout;
    TouchScheme m_scheme = TouchScheme::Gui;
    std::map<int64_t, Finger> m_fingers;
    PadState m_sincePoll;
    PadState m_state;
    std::optional<Point> m_combatTap;
    std::optional<Point> m_combatSwipe;
};

namespace Tovan {

// Takes SDL's three events of fingers.
void ProcessTouchEvent(const SDL_Event& event);
// Takes the first button of the mouse. Returns whether it pressed or released a touch control.
bool ProcessPointerEvent(const SDL_MouseButtonEvent& event);

} // namespace Tovan
