/*
 * Follows each finger from press to lift and turns it into buttons, sticks, camera drag, taps and
 * swipes. SDL events come in through the two Tovan functions, which convert positions to fractions
 * of the picture with y from the bottom. Short-lived input gathers in m_sincePoll until Poll moves
 * it to m_state and adds what the fingers still hold. Combat taps and swipes skip the poll and
 * wait until they are taken, or until a newer one replaces them. A mouse click on a control joins
 * in as one more finger, under PointerId.
 */
#include "input/touch/TouchTracker.h"

#include "core/base/Hooks.h"
#include "engine/FrameGlobals.h"
#include "input/HelpScreens.h"
#include "input/InputSettings.h"
#include "input/LastDevice.h"
#include "input/touch/TouchControls.h"
#include "platform/win32/window/Window.h"

#include <SDL_events.h>
#include <SDL_video.h>

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

using Point = TouchTracker::Point;

// What each type of control holds down.
constexpr uint64_t Buttons[TOUCH_TYPE_COUNT] = {
    PadButton::A,
    PadButton::B,
    PadButton::X,
    PadButton::Y,
    PadButton::A | PadButton::X,
    PadButton::LeftTrigger,
    PadButton::RightTrigger,
    PadButton::Black,
    PadButton::White,
    PadButton::Start,
    PadButton::Back,
    PadButton::DpadUp,
    PadButton::DpadDown,
    PadButton::DpadLeft,
    PadButton::DpadRight,
    0,
    0,
    0,
    0,
    PadButton::QuickSave,
    0,
};

// The control over the minimap switches the map, whatever its type.
uint64_t ButtonsOf(const TouchControl& control) {
    return control.placement == PLACEMENT_MINIMAP ? PadButton::Map : Buttons[control.type];
}

// In heights of the picture.
constexpr float StickRadius = 0.12f;
constexpr float SwipeLength = 0.06f;
// Dragging by a tenth of the picture's height adds 3 to the drag, before the player's touch scale.
constexpr float StickPerDraggedHeight = 30;

// The way between two points in heights of the picture, so that a circle is round.
Point WayBetween(Point from, Point to) {
    // Fractions of the width are stretched to match those of the height: at 1600 by 900, a step of
    // 0.09 across counts as 0.16.
    const float aspect = static_cast<float>(g_nScreenWidth) / static_cast<float>(g_nScreenHeight);
    return {(to.x - from.x) * aspect, to.y - from.y};
}

// With auto-run, any clear push is a full one.
Stick StickOf(Point way, const InputSettings& settings) {
    constexpr float DeadZone = 0.15f;
    const float length = std::hypot(way.x, way.y);
    const float push = length / StickRadius * settings.GetTouchScale();
    if (push < DeadZone)
        return {};
    // Dividing by the length leaves only the direction, which the push then scales. At a touch
    // scale of 1, a finger 0.06 above its start has a push of 0.5 and gives (0, 0.5), or (0, 1)
    // with auto-run. A finger that hasn't moved has returned above, before this division.
    const float scale = (settings.GetOption(InputOption::AutoRun) ? 1 : std::min(push, 1.0f)) / length;
    return {way.x * scale, way.y * scale};
}

// From fractions of the whole window, which may have bars beside the picture.
Point InPicture(uint32_t windowId, Point at) {
    const HWND_Mac* window = HWND_Mac::FromWinID(windowId);
    if (!window || window->presented.width <= 0 || window->presented.height <= 0)
        return {at.x, 1 - at.y};
    const auto& [x, y, width, height] = window->presented;
    // SDL counts y downwards, so it is turned over here. If the picture starts at pixel 250 of a
    // window 2000 wide and is 1500 wide, 0.125 becomes 0 and 0.5 stays 0.5. Points on the bars
    // come out below 0 or beyond 1.
    return {(at.x * window->drawableWidth - x) / width, 1 - (at.y * window->drawableHeight - y) / height};
}

Point InPicture(const SDL_TouchFingerEvent& finger) {
    return InPicture(finger.windowID, {finger.x, finger.y});
}

// The fingers of a screen have other numbers.
constexpr int64_t PointerId = -1;

} // namespace

TouchTracker& TouchTracker::Instance() {
    static TouchTracker tracker;
    return tracker;
}

TouchTracker::TouchTracker(TouchLayout layout)
    : m_layout(std::move(layout)) {}

std::vector<TouchControl>& TouchTracker::Controls() {
    const TouchVariant variant = g_InputExpert     ? TouchVariant::Expert
                                 : g_InputLeftHand ? TouchVariant::LeftHanded
                                                   : TouchVariant::Normal;
    // This is the stored list itself, so a box that SetControlPlacement changes stays changed.
    return m_layout[{m_scheme, variant}];
}

void TouchTracker::FingerDown(int64_t id, Point at) {
    g_lastInputDevice = InputDevice::Touch;
    Press(id, at);
}

void TouchTracker::Press(int64_t id, Point at) {
    Finger& finger = m_fingers[id] = {std::nullopt, at, at};
    g_FingersDown = static_cast<int>(m_fingers.size());
    // The loop runs on after a hit because the last control that contains the point is the one on
    // top. The finger keeps that control until it lifts, even if it slides off.
    for (const TouchControl& control : Controls()) {
        if (control.box.Contains(at.x, at.y)) {
            finger.control = control.type;
            finger.buttons = ButtonsOf(control);
        }
    }
    // Noted here as well as in the finger, so that a tap which ends before the next poll still
    // presses its button.
    m_sincePoll.buttons |= finger.buttons;
    if (finger.control == TOUCH_HELP) {
        g_HelpButtonPressed = true;
        g_HelpScreenSequence = 0;
    }
}

void TouchTracker::FingerMoved(int64_t id, Point to) {
    const auto found = m_fingers.find(id);
    if (found == m_fingers.end())
        return;
    Finger& finger = found->second;
    const Point step = WayBetween(std::exchange(finger.at, to), to);
    if (finger.control == TOUCH_RSTICK_SLIDE)
        m_sincePoll.Merge({.drag = {step.x * StickPerDraggedHeight, step.y * StickPerDraggedHeight}});

    const Point way = WayBetween(finger.start, to);
    const float length = std::hypot(way.x, way.y);
    // The exchange runs only once the way is long enough, so each finger swipes at most once. It
    // marks fingers without a control too, which keeps FingerUp from taking a long drag for a tap.
    if (length >= SwipeLength && !std::exchange(finger.swiped, true) && finger.control)
        Swipe(*finger.control, {way.x / length, way.y / length});
}

void TouchTracker::Swipe(TouchControlType control, Point direction) {
    // An attack swipe keeps its exact direction, while a style swipe is rounded to the nearest arm
    // of the cross. An exact diagonal counts as up or down.
    if (control == TOUCH_ATTACK_SLIDE)
        m_combatSwipe = direction;
    else if (control == TOUCH_STYLE_SLIDE && std::abs(direction.x) > std::abs(direction.y))
        m_sincePoll.buttons |= direction.x > 0 ? PadButton::DpadRight : PadButton::DpadLeft;
    else if (control == TOUCH_STYLE_SLIDE)
        m_sincePoll.buttons |= direction.y > 0 ? PadButton::DpadUp : PadButton::DpadDown;
}

void TouchTracker::FingerUp(int64_t id, Point at) {
    // The last step may be what completes a swipe, so it has to be counted before the finger is
    // taken out.
    FingerMoved(id, at);
    const auto lifted = m_fingers.extract(id);
    g_FingersDown = static_cast<int>(m_fingers.size());
    // Nothing is lifted when the id is unknown, as after ForgetPointer.
    if (!lifted || lifted.mapped().swiped)
        return;
    const auto control = lifted.mapped().control;
    // The finger is already gone from m_fingers, so the strike goes into m_sincePoll, where the
    // next poll finds it.
    if (control == TOUCH_ATTACK_SLIDE)
        m_sincePoll.buttons |= PadButton::A;
    // A tap picks a target from open screen or from the two slides that cover it. Taps on buttons
    // such as A don't.
    if (m_scheme == TouchScheme::Combat &&
        (!control || control == TOUCH_ATTACK_SLIDE || control == TOUCH_RSTICK_SLIDE))
        m_combatTap = at;
    if (g_helpScreenIndex > 0 && control != TOUCH_HELP)
        g_fingerCameUp = true;
}

bool TouchTracker::PointerDown(Point at) {
    if (!g_pointerIsFree || std::ranges::none_of(Controls(), [at](const TouchControl& control) {
            return control.IsForPointer() && control.box.Contains(at.x, at.y);
        }))
        return false;
    g_lastInputDevice = InputDevice::KeysAndMouse;
    // Press is called directly because FingerDown would make touch the last device, and the rest
    // of the touch controls would appear.
    Press(PointerId, at);
    return true;
}

bool TouchTracker::PointerUp(Point at) {
    // False tells the caller that the press wasn't on a control, so the release belongs to the
    // mouse button.
    const bool pressed = m_fingers.contains(PointerId);
    if (pressed)
        FingerUp(PointerId, at);
    return pressed;
}

void TouchTracker::ForgetPointer() {
    // The finger is dropped without FingerUp, so that losing the window's focus causes no tap.
    m_fingers.erase(PointerId);
    g_FingersDown = static_cast<int>(m_fingers.size());
}

void TouchTracker::Poll(const InputSettings& settings) {
    // m_state starts afresh from what has gathered, so drags and swipes last for one poll, while
    // the loop below adds the buttons of resting fingers every time.
    m_state = std::exchange(m_sincePoll, {});
    m_state.drag = {m_state.drag.x * settings.GetTouchScale(), m_state.drag.y * settings.GetTouchScale()};
    for (const auto& [id, finger] : m_fingers) {
        m_state.buttons |= finger.buttons;
        if (finger.control == TOUCH_LSTICK_SLIDE)
            m_state.left = StickOf(WayBetween(finger.start, finger.at), settings);
    }
}

bool TouchTracker::IsTouched(TouchControlType type) const {
    // A finger that touches no control has an empty optional, which equals no type.
    return std::ranges::any_of(m_fingers, [&](const auto& entry) { return entry.second.control == type; });
}

std::optional<Point> TouchTracker::TakeCombatTap() {
    return std::exchange(m_combatTap, std::nullopt);
}

std::optional<Point> TouchTracker::TakeCombatSwipe() {
    return std::exchange(m_combatSwipe, std::nullopt);
}

void Tovan::ProcessTouchEvent(const SDL_Event& event) {
    TouchTracker& tracker = TouchTracker::Instance();
    const SDL_TouchFingerEvent& finger = event.tfinger;
    if (event.type == SDL_FINGERDOWN)
        tracker.FingerDown(finger.fingerId, InPicture(finger));
    else if (event.type == SDL_FINGERMOTION)
        tracker.FingerMoved(finger.fingerId, InPicture(finger));
    else if (event.type == SDL_FINGERUP)
        tracker.FingerUp(finger.fingerId, InPicture(finger));
}

bool Tovan::ProcessPointerEvent(const SDL_MouseButtonEvent& event) {
    int width = 0, height = 0;
    if (SDL_Window* window = SDL_GetWindowFromID(event.windowID))
        SDL_GetWindowSize(window, &width, &height);
    // Without a usable size the position can't be worked out, and the click stays an ordinary
    // mouse button.
    if (width <= 0 || height <= 0)
        return false;
    // Mouse events count in window units, so they are first divided into the fractions that finger
    // events already have.
    const Point at = InPicture(event.windowID, {static_cast<float>(event.x) / static_cast<float>(width),
                                                static_cast<float>(event.y) / static_cast<float>(height)});
    TouchTracker& tracker = TouchTracker::Instance();
    return event.type == SDL_MOUSEBUTTONDOWN ? tracker.PointerDown(at) : tracker.PointerUp(at);
}
