/*
 * Turns one frame of button and stick records into what the player and the camera do.
 * HandleInputEvent goes through the buttons first, then looks for a double tap, and last gives the
 * sticks to MovePlayer. The buttons mostly don't act on movement themselves: they set statuses and
 * look flags that the stick code reads later in the same frame, so this order matters.
 * UpdateCamera brings the camera in line with the wish to look around, and TakeOverActions decides
 * whether the stick may move the player.
 */
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/animation/CAnimationController.h"
#include "game/animation/CPlayerControl.h"
#include "game/app/CAppBase.h"
#include "game/app/Editions.h"
#include "game/cameras/CCamTransitionManager.h"
#include "game/cameras/CCameraFirstPerson.h"
#include "game/cameras/CCameraKingdom.h"
#include "game/cameras/CCameraTrackFollower.h"
#include "game/cameras/CFlyCamera.h"
#include "game/combat/CFocus.h"
#include "game/combat/moves/EvasionInput.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelCombatHealth.h"
#include "game/hud/CPanelCombatStyleSelector1.h"
#include "game/hud/GuiHelpers.h"
#include "game/menus/ingame/CPanelInGameLoop.h"
#include "game/menus/ingame/CPanelPaused.h"
#include "game/player/CPlayerCreature.h"
#include "game/player/StatTexts.h"
#include "game/screens/maps/CPanelAreaMiniMap.h"
#include "game/world/CArea.h"
#include "input/CActionTrigger.h"
#include "input/InputSettings.h"

namespace {

bool EvadesBy(EvadeScheme scheme) {
    const int chosen = App().m_pInputSettings->GetOption(InputOption::Evade);
    return chosen == scheme || chosen == EVADE_BY_BOTH;
}

// This is asked by both ways of evading, button and double tap, so a new condition belongs here.
bool MayEvade(const CPlayerCreature& player) {
    return !App().m_bPaused && player.m_pAI->m_bCommandable && !player.GetStatus(Status::FocusMode);
}

bool IsFirstPersonActive(const CPlayerCreature& player) {
    const CCamTransitionManager* cameras = player.m_pCamTransitionManager.get();
    return cameras && cameras->m_pFirstPersonCamera && cameras->m_pFirstPersonCamera->m_bActive;
}

CCameraKingdom* ExplorationCamera(const CPlayerCreature& player) {
    return player.m_pCamTransitionManager ? player.m_pCamTransitionManager->m_pKingdomCamera.get() : nullptr;
}

void Evade(CPlayerCreature& player, float forward, float side) {
    // The axes are passed in the same order and with the same signs as to Steer: forward 1 and
    // side 0 become (0, -1). Steering is then set to zero, so that the stick doesn't walk the
    // player as well.
    player.DoEvasion(side, -forward, 0);
    Steer(player, 0, 0);
}

// --- The style cross. Outside a fight it appears when it is used, and fades again.

void ShowStyleCross(CPanelCombatStyleSelector1& cross) {
    constexpr float FadeSeconds = 0.5f;
    constexpr float SecondsShown = 5;

    // Pending fades are dropped first, so each press starts the five seconds anew and an earlier
    // fade-out can't hide the cross too soon. The fade in starts from the present alpha and is
    // skipped when the cross is fully shown. The fade out is appended, so that it doesn't replace
    // the fade in.
    cross.m_EventScheduler.CleanLists(CGuiEventScheduler::Alphas);
    if (cross.m_fAlpha < 1 || !cross.GetVisible()) {
        cross.SetVisible(true);
        cross.m_EventScheduler.AddEventFade(cross.m_fAlpha, 1, FadeStep, FadeSeconds, 0,
                                            GuiEventType::Replace);
    }
    cross.m_EventScheduler.AddEventFade(1, 0, FadeStep, FadeSeconds, SecondsShown, GuiEventType::Append);
}

// Down and left are sent with the sign turned round, up and right as they are. The keys for single
// styles are numbered from the first one, which gives 0.
void SendToStyleCross(CPanelCombatStyleSelector1& cross, int action, int state) {
    switch (action) {
    case ExplorationAction::StyleDown:
        return cross.OnDown(nullptr, -state);
    case ExplorationAction::StyleLeft:
        return cross.OnLeft(nullptr, -state);
    case ExplorationAction::StyleRight:
        return cross.OnRight(nullptr, state);
    case ExplorationAction::StyleUp:
        return cross.OnUp(nullptr, state);
    default:
        return cross.OnStyleKey(action - ExplorationAction::FirstStyleKey, state);
    }
}

void HandleStyleAction(const CPlayerCreature& player, int action, int state) {
    CPanelCombatStyleSelector1* cross = Gui().m_pStyleSelector;
    if (!cross)
        return;
    // A press is sent together with its release, so one tap is complete within the frame. The real
    // release later only reaches the timer, and holding repeats only outside combat mode. The sign
    // of the state is ignored when choosing the case.
    if (std::abs(state) == ACTION_PRESSED) {
        ShowStyleCross(*cross);
        SendToStyleCross(*cross, action, ACTION_PRESSED);
        SendToStyleCross(*cross, action, ACTION_RELEASED);
    } else if (std::abs(state) == ACTION_RELEASED) {
        cross->DoTimer(state);
    } else if (std::abs(state) == ACTION_HELD && !player.IsInCombatMode()) {
        SendToStyleCross(*cross, action, state);
    }
}

// The buttons of one frame.
class Buttons {
public:
    explicit Buttons(CPlayerCreature& player)
        : m_player(player) {}

    // The style actions must stay in one unbroken range that ends before WalkToggle, as they are
    // recognized by it. Healing sees every state because it goes on while the button is held.
    // Evading is ended by any state but a press, and the remaining actions react to presses alone.
    void Handle(int action, int state) {
        if (action >= ExplorationAction::StyleDown && action < ExplorationAction::WalkToggle)
            HandleStyleAction(m_player, action, state);
        else if (action == ExplorationAction::Heal)
            Heal(state);
        else if (action == ExplorationAction::Evade && state != ACTION_PRESSED)
            SetEvading(false);
        else if (state == ACTION_PRESSED)
            HandlePress(action);
    }

private:
    void HandlePress(int action) {
        switch (action) {
        case ExplorationAction::Use:
            // A press that closes a spoken line is used up by that, and doesn't also start an
            // action in the world.
            if (!CloseSpokenLine() && IsFree())
                m_player.OnExploreButtonAction();
            break;
        case ExplorationAction::Look:
            if (MayToggle())
                ToggleLook();
            break;
        case ExplorationAction::Gesture:
            m_player.m_cAnimationController->SetAnimation(AnimationId::Gesture);
            break;
        case ExplorationAction::Pause:
            if (MayOpenMenu())
                TogglePause();
            break;
        case ExplorationAction::Evade:
            if (!CloseSpokenLine() && MayEvade(m_player))
                SetEvading(true);
            break;
        case ExplorationAction::NextSelection:
            return CycleSelection(1);
        case ExplorationAction::PreviousSelection:
            return CycleSelection(-1);
        case ExplorationAction::Focus:
            return ToggleFocus();
        case ExplorationAction::Map:
        case ExplorationAction::MapKey:
            return CycleMap();
        case ExplorationAction::WalkToggle:
            if (MayToggle())
                m_player.m_bWalkToggle = !m_player.m_bWalkToggle;
            break;
        case ExplorationAction::AmuletPage:
            return OpenMenuPage(Panel::Amulet);
        case ExplorationAction::FollowersPage:
            return OpenMenuPage(Panel::Henchmen);
        case ExplorationAction::JournalPage:
            return OpenMenuPage(Panel::Journal);
        }
    }

    bool IsFree() const { return !m_player.GetStatus(Status::Evading) && !App().m_bPaused; }
    bool MayToggle() const { return App().m_eInputClass == InputClass::Exploration && !E3 && IsFree(); }
    bool MayOpenMenu() const { return m_menuAllowed && !IsFirstPersonActive(m_player); }

    // True when there was a line to close.
    static bool CloseSpokenLine() {
        // A box that exists but is hidden doesn't count, so the press goes on to its usual use.
        CGuiPanel* box = Gui().GetPanel(Panel::FloatingText);
        if (!box || !box->GetVisible())
            return false;
        Gui().DeletePanel(Panel::FloatingText);
        return true;
    }

    void ToggleLook() {
        const CameraType camera = CurrentCameraType();
        if (camera == CameraType::Exploration || camera == CameraType::Track ||
            camera == CameraType::FirstPerson)
            m_player.m_bLookToggle = m_player.m_bLookWanted = !m_player.m_bLookWanted;
        // The first person camera becomes active only later, in UpdateCamera, so
        // IsFirstPersonActive can't yet keep a menu shut. This does it for the actions handled
        // after this one in the frame.
        m_menuAllowed = false;
    }

    void Heal(int state) {
        constexpr float PulseSeconds = 0.5f;
        // Looking around or letting go of the button ends the healing.
        if (m_player.m_bLookWanted || (state != ACTION_PRESSED && state != ACTION_HELD)) {
            m_player.SetStatus(Status::HealingWithChi, false);
        } else if (m_player.m_fHealth >= static_cast<float>(m_player.GetHealthBase())) {
            if (state == ACTION_PRESSED)
                m_player.PlayHealSound();
            // With full health the bar pulses for as long as the button is held, but the sound
            // comes only with the press.
            if (auto* bars = Gui().Find<CPanelCombatHealth>())
                bars->PulseHealth(PulseSeconds);
        } else if (m_player.m_fChi >= 1) {
            m_player.SetStatus(Status::HealingWithChi, true);
        } else if (ShowEmptyCrust(Stat::Chi, m_player)) {
            ShowLackOf(Stat::Chi, m_player);
        }
    }

    // During the pause the camera can be moved round the player.
    void TogglePause() {
        // The value is read once, because the request at the end is for its opposite. When the
        // pause begins, the orbit starts from the way the player faces. When it ends, the
        // exploration camera is put back in place, and other cameras are left as they are.
        const bool paused = App().m_bPaused;
        if (CCameraKingdom* camera = ExplorationCamera(m_player)) {
            if (!paused) {
                camera->m_fOrbitYaw = Yaw(m_player.GetOrientation());
            } else if (m_player.m_pCamTransitionManager->m_nCurrentType == CameraType::Exploration) {
                camera->Reset();
                camera->ResetPosition();
            }
        }
        Gui().PlayGuiSound(GuiSound::Pause);
        App().RequestPause(!paused);
    }

    void SetEvading(bool on) {
        // Switching off works under any scheme, so the status can't stick when the option is
        // changed while it is on. Looking around ends in either case.
        if (!on || EvadesBy(EVADE_BY_BUTTON))
            m_player.SetStatus(Status::EvadeInput, on);
        m_player.m_bLookToggle = m_player.m_bLookWanted = false;
    }

    void CycleSelection(int step) {
        // One step is taken at a time: further presses are ignored while the flag is set. The
        // index may go below zero here, and moving the stick sets it back to 0.
        if (App().m_bPaused || m_player.m_bCyclePending)
            return;
        m_player.m_nSelectionCycleIndex += step;
        m_player.m_bCyclePending = true;
        if (CCameraKingdom* camera = ExplorationCamera(m_player))
            camera->m_nAutoTurn = CCameraKingdom::AutoTurn::TowardSelection;
    }

    void ToggleFocus() {
        const bool focusing = m_player.GetStatus(Status::FocusMode);
        // Looking around prevents entering focus mode, but not leaving it.
        if ((m_player.m_bLookWanted && !focusing) || App().m_bPaused || m_player.m_bPolymorphed ||
            m_player.GetStatus(Status::EvadeInput))
            return;
        const bool hasFocus = m_player.m_cFocus->m_fStatCur > 0;
        // With focus left this toggles the mode. With none left it switches off in any case, and
        // the empty bar is shown.
        m_player.SetStatus(Status::FocusMode, hasFocus && !focusing);
        if (!hasFocus)
            ShowEmptyCrust(Stat::Focus, m_player);
        App().UpdateGlobalSaturationSetting();
    }

    static void CycleMap() {
        // While the pause panel exists the key belongs to it, and the map isn't touched.
        if (auto* pause = Gui().Find<CPanelPaused>())
            pause->ShowController();
        else if (auto* map = Gui().Find<CPanelAreaMiniMap>(); map && map->GetVisible())
            map->CycleMode();
    }

    void OpenMenuPage(Panel page) const {
        if (!MayOpenMenu() || Gui().GetPanel(Panel::ControlDisplay) ||
            Gui().GetPanel(Panel::ConversationReply))
            return;
        if (auto* menu = Gui().Open<CPanelInGameLoop>())
            menu->SetActivePage(page);
    }

    CPlayerCreature& m_player;
    // Holds for one frame only, since HandleInputEvent builds a new object each time.
    bool m_menuAllowed = true;
};

// --- The sticks.

void EvadeByDoubleTap(CPlayerCreature& player, CActionTrigger& along, CActionTrigger& across) {
    // The forward axis goes first when both were tapped. The direction is still taken from both
    // axes, so the evasion can be diagonal.
    CActionTrigger& tapped = along.m_nTapCount >= 1 ? along : across;
    if (tapped.m_nTapCount < 1 || !EvadesBy(EVADE_BY_DOUBLE_TAP) || !MayEvade(player))
        return;
    Evade(player, -along.m_fValue, across.m_fValue);
    // The tap is used up only when it leads to an evasion. Without this the same tap would set off
    // another one in the next frame.
    tapped.m_nTapCount = 0;
}

void EnterFirstPerson(CPlayerCreature& player) {
    const CRoom* room = ActiveArea()->GetRoom(player.GetPosition());
    const CCameraParameters* parameters = room ? room->m_pCameraParameters.get() : nullptr;
    const bool allowed =
        parameters && (CurrentCameraType() != CameraType::Track || parameters->m_bCamAllowFirstPerson);
    // A pause requested in this frame is not in force yet, so the request is asked before the
    // present state. When refused, the wish to look is dropped as well, or it would be tried again
    // every frame.
    if (!allowed || player.m_pCamTransitionManager->m_bLocked ||
        App().m_pauseRequest.value_or(App().m_bPaused))
        player.m_bLookToggle = player.m_bLookWanted = false;
    else if (player.m_pCamTransitionManager->m_nCurrentType != CameraType::FirstPerson)
        player.SetCameraBehavior(CameraType::FirstPerson, parameters);
}

void SteerCamera(CPlayerCreature& player, float forward, float side, const CActionTrigger* records,
                 bool reset) {
    CCamTransitionManager& cameras = *player.m_pCamTransitionManager;
    const float dt = App().m_fFrameTime;
    switch (CurrentCameraType()) {
    case CameraType::Exploration:
        cameras.m_pKingdomCamera->HandleInput(forward, side, records, dt);
        if (reset && !player.m_bLookWanted) {
            cameras.m_bResetKingdomPosition = true;
            player.SetCameraBehavior(CameraType::Exploration);
        }
        return player.m_pPlayerControl->SetEnabled(true);
    case CameraType::Track:
        cameras.m_pTrackFollower->HandleInput(forward, side, records, dt);
        return player.m_pPlayerControl->SetEnabled(true);
    case CameraType::FirstPerson:
        if (cameras.m_pFirstPersonCamera->m_bActive)
            return cameras.m_pFirstPersonCamera->HandleInput(forward, side, player.m_fStickX,
                                                             player.m_fStickY, dt);
        // The camera is still of this type but no longer active, which is the case after
        // UpdateCamera has deactivated it. The room's own camera takes over and the player can be
        // moved again.
        player.RestoreDefRoomCameraBehavior();
        return player.m_pPlayerControl->SetEnabled(true);
    case CameraType::Fly:
        cameras.m_pFlyCamera->HandleInput(forward, side, player.m_fStickX, player.m_fStickY, dt);
        // The sticks fly the camera, so the player's control is switched off, and MovePlayer then
        // steers him with zero.
        return player.m_pPlayerControl->SetEnabled(false);
    default:
        return;
    }
}

void UpdateCamera(CPlayerCreature& player, float forward, float side, const CActionTrigger* records,
                  bool reset) {
    player.m_fPreviousStickX = std::exchange(player.m_fStickX, records[ExplorationAction::CameraX].m_fValue);
    player.m_fPreviousStickY = std::exchange(player.m_fStickY, records[ExplorationAction::CameraY].m_fValue);

    // When wish and camera agree, the camera in use is steered. Otherwise this frame goes to the
    // change, into first person or out of it. An active first person camera also proves that the
    // pointers used for leaving are set.
    if (player.m_bLookWanted == IsFirstPersonActive(player)) {
        SteerCamera(player, forward, side, records, reset);
    } else if (player.m_bLookWanted) {
        EnterFirstPerson(player);
    } else {
        player.m_pCamTransitionManager->m_bResetKingdomPosition = true;
        player.m_pCamTransitionManager->m_pFirstPersonCamera->Deactivate();
    }
}

// The stick moves the player only while the action for that is the one that he runs.
bool TakeOverActions(CPlayerCreature& player, bool stickMoved) {
    // Letting go of the stick ends the driving action, but leaves other actions alone.
    if (!stickMoved) {
        if (player.m_nScriptedMove == ScriptedMove::Running)
            player.m_pAI->ClearAllActions();
        player.m_nScriptedMove = ScriptedMove::None;
        return false;
    }
    player.m_nSelectionCycleIndex = 0;
    // The first movement clears what the player was doing and queues the driving action, if he can
    // be commanded. The state isn't set to running here, so the stick has no effect until it is.
    if (player.m_nScriptedMove == ScriptedMove::None) {
        player.m_pAI->ClearAllActions();
        if (player.m_pAI->m_bCommandable)
            player.m_pAI->AddAction(ActionId::PlayerDrive, NewActionGroup);
    }
    return player.m_nScriptedMove == ScriptedMove::Running;
}

} // namespace

void CPlayerCreature::HandleInputEvent(CActionTrigger* records) {
    Buttons buttons(*this);
    // The records are indexed by action, so the array needs an entry for each one up to Count.
    for (int action = 0; action < ExplorationAction::Count; ++action)
        if (records[action].m_nValue != ACTION_UP)
            buttons.Handle(action, records[action].m_nValue);

    CActionTrigger& along = records[ExplorationAction::MoveY];
    CActionTrigger& across = records[ExplorationAction::MoveX];
    EvadeByDoubleTap(*this, along, across);

    // In a pause or with a screen open the sticks are normally ignored. The exploration and fly
    // cameras still get them, so that the view can be moved.
    const bool standsStill = !App().m_bUnpausedUpdateRan || App().m_eInputClass == InputClass::Gui;
    if (!standsStill || CurrentCameraType() == CameraType::Exploration ||
        CurrentCameraType() == CameraType::Fly)
        MovePlayer(-along.m_fValue, across.m_fValue, records, false);
}

void CPlayerCreature::MovePlayer(float forward, float side, const CActionTrigger* records, bool resetCamera) {
    if (!m_pPlayerControl)
        return;
    // The camera comes before the check of the control, because steering the camera is what
    // switches the control on or off.
    if (m_pCamTransitionManager && CurrentCameraBehavior())
        UpdateCamera(*this, forward, side, records, resetCamera);
    if (!m_pPlayerControl->m_bEnabled)
        return Steer(*this, 0, 0);

    if (!TakeOverActions(*this, forward != 0 || side != 0))
        forward = side = 0;
    // A running evasion is left to finish, with no new steering. The actions have been updated
    // above all the same.
    if (GetStatus(Status::Evading))
        return;
    if (GetStatus(Status::EvadeInput) && EvadesBy(EVADE_BY_BUTTON))
        Evade(*this, forward, side);
    else
        Steer(*this, side, -forward);
}
