#pragma once

// The input layer as the application sees it. Once per frame it calls UpdateGamepads, and then asks for the
// records of the one input class that has the input. Main thread only.

#include "input/CInputClass.h"
#include "input/CXbGamepad.h"
#include "input/Controllers.h"
#include "input/InputSettings.h"
#include "input/KeysAndMouse.h"
#include "input/touch/TouchLayout.h"

class CXbInput {
public:
    static constexpr int AllPorts = -1;

    // The settings are read anew in every frame.
    explicit CXbInput(const InputSettings& settings);
    ~CXbInput();

    // Polls all devices; the seconds are real ones. Returns 1 when the controller in use has been unplugged.
    int UpdateGamepads(float seconds);
    // Whether the player did anything in this frame.
    bool WasUsed() const { return m_wasUsed; }
    // Whether one of these buttons of PadButton has gone down in this frame, whoever gets the input.
    bool WasPressed(uint64_t buttons) const { return (m_changedNow & m_buttonsDown & buttons) != 0; }

    // The records stay valid, and the reader may change them. A class that didn't have the input before
    // starts afresh.
    CActionTrigger* GetCombatInput();
    CActionTrigger* GetExplorationInput();
    CActionTrigger* GetGUIInput(int port = AllPorts);
    // Fills the second player's records too, where there is one, from the controller with this number.
    CActionTrigger* GetMinigameInput(int secondPort = -1);
    // For frames in which nobody gets the input.
    void GetNoInput();

    // Once per frame, before the records are asked for. During play the pointer is free (g_pointerIsFree) in
    // a pause, and for some seconds after the wheel has turned or the mouse has moved where it steers
    // nothing.
    void UpdatePointer(bool inPlay, bool steers, bool paused);
    // While this is on, the mouse is held in the window and turns the camera.
    void SetMouseLook(bool on);
    bool IsMouseLookOn() const { return m_mouseLook; }

    // All controllers act as one pad, which is the active one.
    void SetActiveGamepad(int, int) {}
    int GetControllerType(int pad) const { return 0; }
    // The motor is one of Controllers::Motor. Does nothing when the player has switched rumble off.
    void SetRumble(unsigned char motor, float strength, unsigned duration_ms, int pad);

    // Whether the player has just pressed a key of this action that has no other meaning in menus.
    bool WasPressedInMenu(int keyAction) const;

    const MouseState& GetMouseState() const { return m_keys.Mouse(); }
    Controllers& GetControllers() { return m_controllers; }

    CInputClass<CombatAction::Count> m_combat;
    CInputClass<ExplorationAction::Count> m_exploration;
    CInputClass<GuiAction::Count> m_gui;
    CInputClass<MinigameAction::Count> m_minigame;

private:
    void FollowSettings();
    PadState GetPlayState(const ActionList& receiver, int leftOut = -1);
    CActionTrigger* Fill(ActionList& actions, TouchScheme scheme, const PadState& pad);

    const InputSettings& m_settings;
    KeysAndMouse m_keys;
    Controllers m_controllers;
    CXbGamepad m_gamepad{m_settings, m_keys, m_controllers};
    const ActionList* m_filledLast = nullptr;
    float m_seconds = 0;
    float m_pointerSeconds = 0; // for which the pointer stays out
    uint64_t m_buttonsDown = 0, m_changedNow = 0;
    uint64_t m_menuButtonsDown = 0, m_pressedForMenus = 0; // as menus read the keys
    uint64_t m_missed = 0; // what has gone down or up while nobody got the input
    bool m_wasUsed = false;
    bool m_isPressing = false; // a button, or a direction
    bool m_mouseLook = false;
    bool m_pauseWanted = false;
};
