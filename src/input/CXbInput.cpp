#include "input/CXbInput.h"

#include "core/base/CExoBase.h"
#include "core/base/Hooks.h"
#include "core/base/SettingsSerializer.h"
#include "core/formats/CTlkTable.h"
#include "engine/FrameGlobals.h"
#include "input/DefaultBindings.h"
#include "input/HelpScreens.h"
#include "input/Hooks.h"
#include "input/LastDevice.h"
#include "input/touch/TouchControls.h"
#include "input/touch/TouchTracker.h"
#include "platform/Hooks.h"
#include "platform/app/GameEvents.h"
#include "platform/win32/window/Messages.h"

#include <algorithm>
#include <utility>

CXbInput::CXbInput(const InputSettings& settings)
    : m_combat(CombatBindings())
    , m_exploration(ExplorationBindings())
    , m_gui(GuiBindings())
    , m_minigame(MinigameBindings())
    , m_settings(settings) {
    TouchTracker::Instance() = TouchTracker(LoadTouchLayout());
    Hooks().touch = Tovan::ProcessTouchEvent;
    g_InputLeftHand = SettingsSerializer::GetSetting("InputOptions", "LeftHanded", 0);
    FollowSettings();
}

CXbInput::~CXbInput() {
    SetMouseLook(false);
}

int CXbInput::UpdateGamepads(float seconds) {
    const bool usedController = g_lastInputDevice == InputDevice::Controller;
    m_seconds = seconds;
    m_keys.Poll();
    const bool lostController = m_controllers.Poll();
    m_controllers.UpdateMotors(seconds);
    TouchTracker::Instance().Poll(m_settings);
    FollowSettings();

    const PadState pad = m_gamepad.GetState(CXbGamepad::Keys::Play);
    m_changedNow = pad.buttons ^ std::exchange(m_buttonsDown, pad.buttons);
    const uint64_t menuButtons = m_gamepad.GetState(CXbGamepad::Keys::Menus).buttons;
    m_pressedForMenus = menuButtons & ~std::exchange(m_menuButtonsDown, menuButtons);
    m_isPressing = pad.buttons || pad.left.x || pad.left.y;
    m_wasUsed = m_isPressing || pad.wheel || pad.right.x || pad.right.y || pad.drag.x || pad.drag.y ||
                g_KeyState != m_keys.PreviousKeys();
    if (m_gamepad.WasJustPressed(KeyAction::Screenshot))
        g_bDxScreenshot = true;

    // The platform asks for a pause when the focus or a controller is lost. It also asks when a controller's
    // start button is pressed, but that one is read with the others.
    m_pauseWanted = std::exchange(g_PauseButtonPressedFrames, 0) > 0 && !pad.IsDown(PadButton::Start);
    g_BackButtonEvent = g_YButtonPressedEvent = false;
    return lostController && usedController;
}

void CXbInput::FollowSettings() {
    g_InputExpert = m_settings.GetOption(InputOption::ExpertTouch);
    if (CTlkTable* texts = g_pExoBase ? g_pExoBase->m_pTalkTable : nullptr) {
        texts->SetEvade(m_settings.GetOption(InputOption::Evade));
        texts->SetDevice(g_lastInputDevice == InputDevice::Touch ? CTlkTable::INPUTDEVICE_TOUCH
                                                                 : CTlkTable::INPUTDEVICE_CONTROLLER);
    }
}

PadState CXbInput::GetPlayState(const ActionList& receiver, int leftOut) {
    PadState pad = m_gamepad.GetState(CXbGamepad::Keys::Play, leftOut);
    // The pause action toggles, so a game that is paused already is left alone.
    const bool pauses = std::exchange(m_pauseWanted, false) && !g_inputHooks.isPausePanelOpen();
    // A class ignores what is down in its first frame, so help that a conversation asks for waits until the
    // second.
    const bool helps = m_filledLast == &receiver && UpdateHelpScreens();
    if (helps || pauses)
        pad.buttons |= PadButton::Start;

    if (!m_mouseLook)
        pad.drag = TouchTracker::Instance().GetState().drag;
    // The cameras turn by an angle in each frame. A drag is as long as the frame was, and a stick that is held
    // turns as far in each second.
    constexpr float UsualFrames = 30, MostFrames = 4;
    const float frames = std::min(m_seconds * UsualFrames, MostFrames);
    pad.right = {pad.right.x * frames, pad.right.y * frames};
    const float scale = m_settings.GetLookScale();
    const float scaleY = m_settings.GetOption(InputOption::InvertLook) ? -scale : scale;
    for (Stick* look : {&pad.right, &pad.drag})
        *look = {look->x * scale, look->y * scaleY};
    return pad;
}

CActionTrigger* CXbInput::Fill(ActionList& actions, TouchScheme scheme, const PadState& pad) {
    const uint64_t missed = std::exchange(m_missed, 0);
    const ActionList* menus = &m_gui.m_actions;
    const uint64_t fresh = &actions == menus ? m_pressedForMenus : m_changedNow & m_buttonsDown;
    if (const ActionList* before = std::exchange(m_filledLast, &actions); before != &actions)
        actions.Reset(before == menus, fresh, missed);
    TouchTracker::Instance().SetScheme(scheme);
    actions.Fill(pad, m_seconds);
    return actions.Triggers();
}

CActionTrigger* CXbInput::GetCombatInput() {
    return Fill(m_combat.m_actions, TouchScheme::Combat, GetPlayState(m_combat.m_actions));
}

CActionTrigger* CXbInput::GetExplorationInput() {
    return Fill(m_exploration.m_actions, TouchScheme::Exploration, GetPlayState(m_exploration.m_actions));
}

CActionTrigger* CXbInput::GetGUIInput(int) {
    return Fill(m_gui.m_actions, TouchScheme::Gui, m_gamepad.GetState(CXbGamepad::Keys::Menus));
}

CActionTrigger* CXbInput::GetMinigameInput(int secondPort) {
    ActionList* second = m_minigame.m_secondActions.get();
    if (second)
        second->Fill(m_controllers.GetState(secondPort), m_seconds);
    return Fill(m_minigame.m_actions, TouchScheme::Minigame,
                GetPlayState(m_minigame.m_actions, second ? secondPort : -1));
}

bool CXbInput::WasPressedInMenu(int keyAction) const {
    return m_gamepad.WasJustPressed(keyAction) && !m_gamepad.GetState(CXbGamepad::Keys::Menus).buttons;
}

void CXbInput::GetNoInput() {
    m_filledLast = nullptr;
    m_missed |= m_changedNow;
}

// Pressing anything but the pointer's controls puts it away again. That goes before the wheel, which often
// turns while it is being pressed down.
void CXbInput::UpdatePointer(bool inPlay, bool steers, bool paused) {
    constexpr float SecondsOut = 3;
    const MouseState& mouse = m_keys.Mouse();
    const bool moved = mouse.x || mouse.y;
    const bool waits = paused && g_lastInputDevice == InputDevice::KeysAndMouse;
    if (!inPlay || waits || (m_isPressing && !m_keys.IsPointerTouched()))
        m_pointerSeconds = 0;
    else if (mouse.wheel || (moved && (!steers || m_pointerSeconds > 0)))
        m_pointerSeconds = SecondsOut;
    else
        m_pointerSeconds = std::max(m_pointerSeconds - m_seconds, 0.0f);
    g_pointerIsFree = inPlay && (waits || m_pointerSeconds > 0);
}

void CXbInput::SetMouseLook(bool on) {
    if (std::exchange(m_mouseLook, on) != on)
        MSG_Mac::CaptureMouse(on);
}

void CXbInput::SetRumble(unsigned char motor, float strength, unsigned duration_ms, int pad) {
    if (g_inputHooks.allowsRumble())
        m_controllers.RunMotor(pad, motor, strength, static_cast<float>(duration_ms) / 1000);
}
