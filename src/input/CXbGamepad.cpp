/*
 * Merges the player's devices into one pad state: keys, mouse, touch and controllers. GetState
 * picks one of two readings of the keys, the player's bindings for play or fixed keys for menus,
 * and merges the rest on top in either case. The queries IsDown and WasJustPressed go through the
 * bindings, whatever the mode.
 */
#include "input/CXbGamepad.h"

#include "input/Controllers.h"
#include "input/Hooks.h"
#include "input/InputSettings.h"
#include "input/KeysAndMouse.h"
#include "input/touch/TouchTracker.h"

#include <algorithm>
#include <numbers>

namespace {

struct KeyMeaning {
    uint32_t key;
    uint64_t buttons;
};

// The keys here are actions of the player's bindings.
constexpr KeyMeaning BoundButtons[] = {
    {KeyAction::A, PadButton::A},
    {KeyAction::B, PadButton::B},
    {KeyAction::X, PadButton::X},
    {KeyAction::Y, PadButton::Y},
    {KeyAction::Black, PadButton::Black},
    {KeyAction::White, PadButton::White},
    {KeyAction::LeftTrigger, PadButton::LeftTrigger},
    {KeyAction::Back, PadButton::Back},
    {KeyAction::Start, PadButton::Start},
    {KeyAction::BothTriggers, PadButton::LeftTrigger | PadButton::RightTrigger},
    {KeyAction::Walk, PadButton::Walk},
    {KeyAction::Amulet, PadButton::Amulet},
    {KeyAction::Followers, PadButton::Followers},
    {KeyAction::Journal, PadButton::Journal},
    {KeyAction::Map, PadButton::Map},
    {KeyAction::QuickLoad, PadButton::QuickLoad},
    {KeyAction::QuickSave, PadButton::QuickSave},
};

// Fixed keys, read whatever the player has bound. Several may give the same button.
constexpr KeyMeaning MenuKeys[] = {
    {DIK_UP, PadButton::DpadUp},        {DIK_DOWN, PadButton::DpadDown}, {DIK_LEFT, PadButton::DpadLeft},
    {DIK_RIGHT, PadButton::DpadRight},  {DIK_RETURN, PadButton::A},      {DIK_NUMPADENTER, PadButton::A},
    {DIK_ESCAPE, PadButton::B},         {DIK_DELETE, PadButton::X},      {DIK_INSERT, PadButton::Y},
    {DIK_TAB, PadButton::RightTrigger}, {DIK_F1, PadButton::White},      {DIK_F2, PadButton::Black},
};

// These are within reach of the hand that plays.
constexpr KeyMeaning MenuLetters[] = {
    {DIK_W, PadButton::DpadUp},       {DIK_S, PadButton::DpadDown}, {DIK_A, PadButton::DpadLeft},
    {DIK_D, PadButton::DpadRight},    {DIK_SPACE, PadButton::A},    {DIK_Q, PadButton::LeftTrigger},
    {DIK_E, PadButton::RightTrigger}, {DIK_X, PadButton::X},        {DIK_Y, PadButton::Y},
};

// At this rate some 3,000 pixels turn the first-person camera once around, with the usual look speed.
constexpr float StickPerMousePixel = 0.024f;

} // namespace

// leftOut is the number of a controller to skip; a number that no controller has, such as -1,
// skips none.
PadState CXbGamepad::GetState(Keys keys, int leftOut) const {
    PadState state = keys == Keys::Play ? FromBindings() : FromMenuKeys();
    state.Merge(FromPointer());
    state.Merge(TouchTracker::Instance().GetState());
    for (int controller = 0; controller < m_controllers.Count(); ++controller)
        if (controller != leftOut)
            state.Merge(m_controllers.GetState(controller));
    return state;
}

bool CXbGamepad::IsDown(int keyAction) const {
    // An action may have a key in each column, and any of them will do.
    return std::ranges::any_of(InputSettings::Columns, [&](int column) {
        return m_keys.IsDown(m_settings.GetKeySetting(keyAction, column));
    });
}

bool CXbGamepad::WasJustPressed(int keyAction) const {
    return std::ranges::any_of(InputSettings::Columns, [&](int column) {
        return m_keys.WasJustPressed(m_settings.GetKeySetting(keyAction, column));
    });
}

PadState CXbGamepad::FromBindings() const {
    PadState state;
    for (const auto& [action, buttons] : BoundButtons)
        if (IsDown(action))
            state.buttons |= buttons;
    // Styles take consecutive key actions and consecutive bits: style 3 tests the action
    // FirstStyle + 3 and sets the button FirstStyle << 3.
    for (int style = 0; style < PadButton::StyleCount; ++style)
        if (IsDown(KeyAction::FirstStyle + style))
            state.buttons |= PadButton::FirstStyle << style;
    // The left trigger's key wins when both are down. A key bound to BothTriggers sets the two
    // together.
    if (IsDown(KeyAction::RightTrigger) && !IsDown(KeyAction::LeftTrigger))
        state.buttons |= PadButton::RightTrigger;
    if (IsDown(KeyAction::RightThumb) && m_settings.GetOption(InputOption::RightThumbKey))
        state.buttons |= PadButton::RightThumb;

    const auto axis = [this](int positive, int negative) {
        // Opposite keys held together cancel out to 0.
        return static_cast<float>(IsDown(positive) - IsDown(negative));
    };
    state.left = {axis(KeyAction::Right, KeyAction::Left), axis(KeyAction::Forward, KeyAction::Backward)};
    // A diagonal would be longer than a straight push: (1, 1) has a length of 1.41, and becomes
    // (0.71, 0.71) with a length of 1.
    if (state.left.x != 0 && state.left.y != 0)
        state.left = {state.left.x / std::numbers::sqrt2_v<float>,
                      state.left.y / std::numbers::sqrt2_v<float>};
    state.right.y = axis(KeyAction::LookUp, KeyAction::LookDown);
    const MouseState& mouse = m_keys.Mouse();
    // 100 pixels of x give 2.4, and 100 of y give -2.4. Unlike the key axes above, the drag isn't
    // limited to 1 here.
    state.drag = {static_cast<float>(mouse.x) * StickPerMousePixel,
                  static_cast<float>(-mouse.y) * StickPerMousePixel};
    return state;
}

PadState CXbGamepad::FromMenuKeys() const {
    PadState state;
    for (const auto& [key, buttons] : MenuKeys)
        if (m_keys.IsDown(key))
            state.buttons |= buttons;
    // Shift turns Tab from the right trigger into the left: the xor clears one bit and sets the
    // other. This must come before the letters and the wheel, which set the trigger bits
    // themselves and would be swapped too.
    if (state.IsDown(PadButton::RightTrigger) && (m_keys.IsDown(DIK_LSHIFT) || m_keys.IsDown(DIK_RSHIFT)))
        state.buttons ^= PadButton::RightTrigger | PadButton::LeftTrigger;
    // While the player types, letters and space belong to the text; the keys of MenuKeys still
    // work.
    if (!g_inputHooks.isTyping())
        for (const auto& [key, buttons] : MenuLetters)
            if (m_keys.IsDown(key))
                state.buttons |= buttons;
    // A wheel at rest sets neither trigger. The same steps also reach the merged state's wheel
    // through FromPointer.
    if (const int wheel = m_keys.Mouse().wheel)
        state.buttons |= wheel > 0 ? PadButton::LeftTrigger : PadButton::RightTrigger;
    return state;
}

PadState CXbGamepad::FromPointer() const {
    PadState state{.wheel = m_keys.Mouse().wheel};
    // A touched pointer counts like the left mouse button, so either sets the primary one.
    if (m_keys.IsDown(KeyCode::LeftMouse) || m_keys.IsPointerTouched())
        state.buttons |= PadButton::PrimaryPointer;
    if (m_keys.IsDown(KeyCode::MiddleMouse))
        state.buttons |= PadButton::MiddlePointer;
    if (m_keys.IsDown(KeyCode::RightMouse))
        state.buttons |= PadButton::SecondaryPointer;
    return state;
}
