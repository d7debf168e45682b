#pragma once

// The player's controls in a fight. The combat system owns the one instance.
//
// Most actions are answered at once. The fighting buttons wait for a frame, so that two which are pressed together make
// one move. This is the way of a press until it is a blow:
//
//     HandleInputEvent                              takes the frame's actions
//     AddEvent                                      keeps the press
//     FlushInput                                    joins it with the others that were kept
//     CCombatStyles::ExecuteMove                    tells blocks from blows
//     CCombatStyles::DoMoveResolution               finds the blow in the style's table of moves
//     CCombatAnimation::QueueCombatAnimation        refuses it, or lets it wait for the one that is under way
//     CCombatAnimation::PlayNextAnimationInQueue    pays for it, looks out for its hits, and plays it

#include "core/math/Vector.h"
#include "game/combat/moves/CombatButtons.h"

#include <array>

class CCombat;
class CPlayerCreature;
struct CActionTrigger;

class CCombatInput {
public:
    explicit CCombatInput(CCombat* combat);

    // Forgets the stick and all buttons, and ends the player's healing and charging.
    void Reset();
    // Forgets the buttons only.
    void SoftReset();

    // Takes one frame's records, indexed by CombatAction.
    void HandleInputEvent(CActionTrigger* actions);
    void AddEvent(int state, int action);
    // Once a frame while the player fights.
    void Update();
    void FlushInput();
    // As the pause button does, unless that is switched off.
    void TogglePause();

    bool GetButtonActiveState(CombatButton button) const;
    void SetButtonActiveState(CombatButton button, bool active);
    // Tells the player's script, when a tutorial watches for a button, of this one or that it was another.
    void FireMonitoredButtonEvent(CombatButton button, ButtonEvent event);
    // Shows a hint to a beginner who keeps pressing the focus button.
    void CheckYButtonPounding();

    uint32_t m_nHeldButtons = 0; // bits of MoveButton
    int m_nBufferFrames = 0;
    float m_fMoveX = 0;
    float m_fMoveY = 0;

private:
    static constexpr int NoEvent = 9999;
    struct Event {
        int state = NoEvent;
        int action = NoEvent;
    };
    using Events = std::array<Event, 7>;

    // What the actions of one frame must know of each other.
    struct Frame;

    bool HasEvents() const;
    uint32_t MoveBitOf(int action) const;
    static bool ShowControllerView(int state, int action);
    void FlushPresses(bool blockDisabled);
    void FlushReleases(bool blockDisabled);

    void SteerCameras(Frame& frame);
    void EvadeBySwipe(Frame& frame);
    void TakeTappedTarget(Frame& frame);
    void ChooseQuarter(const Frame& frame);
    void HandleAxis(Frame& frame, int action);
    void Evade(Frame& frame, float x, float y);
    void HandleButton(Frame& frame, int action, int state);
    void HandleChi(CPlayerCreature& player, int state);
    void HandleFocus(CPlayerCreature& player, int state);
    void HandleFreeCamera(Frame& frame, int state);
    void HandleHeal(CPlayerCreature& player, int state);
    void HandlePause(Frame& frame, int state);
    void HandleStyleAction(CPlayerCreature& player, int action, int state);
    void HandleNextTarget(Frame& frame, int state);
    void ChangeTarget(Frame& frame, bool next);
    void ToggleTargetLock(CPlayerCreature& player);

    CCombat* m_pCombat;
    uint32_t m_nActiveButtons;
    bool m_bInputReset = false;      // a block button that is still held counts as pressed once
    bool m_bHeldWhilePaused = false; // the block button was let go during the pause
    int m_nQuarter = 0;              // quarter turns from the picture's directions to the hero's
    Vector m_vQuarterPush{};         // the direction of the stick for which they were chosen
    int m_nTargetDelay = 0;          // frames in which the target lock can't be toggled
    Events m_aPressEvents, m_aReleaseEvents;
    uint64_t nTimeSinceFirstPounding = 0; // microseconds of world time
    int nButtonCount = 0;
};
