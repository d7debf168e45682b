// One frame's actions in a fight, and those of them that are answered at once.

#include "engine/FrameGlobals.h"
#include "engine/scene/CZypCamera.h"
#include "game/Game.h"
#include "game/animation/CPlayerControl.h"
#include "game/app/CAppBase.h"
#include "game/app/Editions.h"
#include "game/cameras/CCamTransitionManager.h"
#include "game/cameras/CCameraCombat.h"
#include "game/cameras/CCameraFirstPerson.h"
#include "game/cameras/CCameraKingdom.h"
#include "game/campaign/CCampaign.h"
#include "game/campaign/advice/CTutorial.h"
#include "game/combat/CCombat.h"
#include "game/combat/CFocus.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/Fighters.h"
#include "game/combat/moves/CCombatInput.h"
#include "game/combat/moves/CCombatStyles.h"
#include "game/combat/moves/EvasionInput.h"
#include "game/creatures/CreatureCrust.h"
#include "game/creatures/CreatureCry.h"
#include "game/effects/CGameEffect.h"
#include "game/effects/EffectRow.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelCombatHealth.h"
#include "game/hud/CPanelCombatStyleSelector1.h"
#include "game/hud/CPanelCurrentSelectedObject.h"
#include "game/hud/floaties/CFloatyManager.h"
#include "game/player/CPlayerCreature.h"
#include "game/player/StatTexts.h"
#include "gui/TapTargeting.h"
#include "input/CActionTrigger.h"
#include "input/HelpScreens.h"
#include "input/InputSettings.h"
#include "input/touch/TouchControls.h"

// Carries one frame's records through the handlers, for the length of a HandleInputEvent call. The
// cameras, the quarter, a swipe and a tapped target come first, then the actions in order of their
// index. Chi, focus, healing, pause, style and target actions are answered on the spot, while the
// fighting buttons go on to AddEvent. What one handler does can bind a later one: freeCameraActed
// keeps the pause button from undoing the pause that the free camera has just begun.
struct CCombatInput::Frame {
    bool IsDown(int action) const {
        return actions[action].m_nValue == ACTION_PRESSED || actions[action].m_nValue == ACTION_HELD;
    }

    CPlayerCreature& player;
    CActionTrigger* actions;
    bool sideView;
    bool freeCameraActed = false;
};

namespace {

// Texts, and the rows of the table of floaties in which they are shown.
constexpr int NoHealingInThisFormText = 115440;
constexpr uint32_t FocusPoundingText = 107590;
constexpr int RefusedFloaty = 16;

constexpr int TargetDelayFrames = 2;
constexpr float HealthPulseSeconds = 0.5f;
// The share of his greatest focus that the player pays to end another's focus mode.
constexpr float FocusBreakingShare = 0.2f;

constexpr uint64_t PoundingMicroseconds = 5'000'000;
constexpr int PoundingPresses = 3;
constexpr int LastBeginnersChapter = 1;

void ShowLackOfChi(CPlayerCreature& player) {
    CreatureCrust::Flash(CreatureCrust::OutOfChi, player.GetId());
    ShowLackOf(Stat::Chi, player);
}

// Each press puts one more level of chi into the next attack.
void RaiseChiLevel(CPlayerCreature& player) {
    constexpr Status Levels[] = {Status::ChiLevel1, Status::ChiLevel2, Status::ChiLevel3};
    const auto held = std::ranges::find_if(Levels, [&](Status level) { return player.GetStatus(level); });
    // The number of the level to reach, counted from 0: none held gives 0, ChiLevel1 gives 1, and
    // ChiLevel3 gives 3, which is past the end and stops the press.
    const size_t next = held == std::end(Levels) ? 0 : held - Levels + 1;
    const CStyleGroup* group = FindStyleGroup(player.GetCurrentStyle());
    const auto cost = static_cast<float>(group ? group->m_nChiLevelCost : 0);
    // Chi isn't taken here, so the player must own enough for all levels together. At a cost of 10
    // the three presses ask for 10, 20 and 30, and m_fChargedChi grows in the same steps.
    if (next == std::size(Levels) || player.m_fChi < cost * static_cast<float>(next + 1))
        return;

    // One level is held at a time. If the old one stayed set, the search above would stop at it on
    // the next press and never get further.
    if (next > 0)
        player.SetStatus(*held, false);
    player.SetStatus(Levels[next], true);
    player.m_fChargedChi = next > 0 ? player.m_fChargedChi + cost : cost;
}

void PayToBreakFocus(CPlayerCreature& player) {
    auto effect = CCampaign::Create2DAEffect(EffectRow::ModFocus);
    if (!effect)
        return;
    // The amount is negative, as it is a loss: a greatest focus of 100 gives -20. The minimum
    // keeps it from ever becoming a gain.
    effect->SetInteger(0, std::min(FloatToInt(player.m_cFocus->m_fStatMax * -FocusBreakingShare), 0));
    effect->SetCreator(App().m_oidFocusCreature);
    // Replaces the class bits alone; the other bits of the subtype stay as the effect was made
    // with them.
    effect->m_nSubtype =
        (effect->m_nSubtype & ~CGameEffect::SubtypeClassMask) | CGameEffect::SubtypeClassDamage;
    effect->SetUnblockable();
    player.ApplyEffect(std::move(effect));
}

void ExplainWhyNotHealing(CPlayerCreature& player) {
    if (player.GetStatus(Status::Transformed)) {
        CFloatyManager::CreateFloatyTextFireAndForget(&player, RefusedFloaty, NoHealingInThisFormText);
    } else if (player.m_fChi < 1) {
        ShowLackOfChi(player);
    } else {
        // HandleHeal asks for an explanation only after it has refused. With the form and the lack
        // of chi ruled out, what remains is a player who isn't hurt, so his health bar pulses.
        player.PlayHealSound();
        if (auto* bars = Gui().Find<CPanelCombatHealth>())
            bars->PulseHealth(HealthPulseSeconds);
    }
}

bool IsStyleAction(int action) {
    using namespace CombatAction;
    return action == StyleDown || action == StyleLeft || action == StyleRight || action == StyleUp ||
           (action >= FirstStyleSlot && action < FirstStyleSlot + CStyleMapping::SlotCount);
}

} // namespace

// The order matters. SteerCameras reads the stick values stored just before it, and the quarter
// must be chosen before the swipe and the axes are turned by it.
void CCombatInput::HandleInputEvent(CActionTrigger* actions) {
    CPlayerCreature* player = Player();
    if (!player || !player->IsActive())
        return;
    Frame frame{*player, actions, IsInSideView()};
    // The exchange hands the old value to m_fPreviousStickX while the new one takes its place, so
    // this must run once a frame.
    player->m_fPreviousStickX = std::exchange(player->m_fStickX, actions[CombatAction::CameraX].m_fValue);
    player->m_fPreviousStickY = std::exchange(player->m_fStickY, actions[CombatAction::CameraY].m_fValue);
    SteerCameras(frame);
    ChooseQuarter(frame);
    EvadeBySwipe(frame);
    TakeTappedTarget(frame);

    for (int action = 0; action < CombatAction::Count; ++action) {
        const int state = actions[action].m_nValue;
        if (action == CombatAction::MoveX || action == CombatAction::MoveY) {
            // The axes are handled before the test for ACTION_UP, so that a stick which has come
            // back to the middle still writes its 0 into the movement.
            HandleAxis(frame, action);
        } else if (action == CombatAction::CameraX || action == CombatAction::CameraY) {
            continue;
        } else if (state == ACTION_UP) {
            // An evasion counts as a held block button, and a release may also have been missed.
            if (action == CombatAction::Block && (m_nHeldButtons & MoveButton::Block))
                AddEvent(ACTION_RELEASED, action);
        } else if (!App().IsPlayerInCombatState()) {
            m_pCombat->DeactivatePlayerCombatAreas(true);
            // Outside of a fight the first action that isn't up ends the walk, and the records
            // after it are left unread for this frame.
            return;
        } else {
            HandleButton(frame, action, state);
        }
    }
}

void CCombatInput::SteerCameras(Frame& frame) {
    CCamTransitionManager* cameras = frame.player.m_pCamTransitionManager.get();
    if (CurrentCameraType() == CameraType::Exploration && cameras && cameras->m_pKingdomCamera) {
        cameras->m_pKingdomCamera->HandleInput(-frame.actions[CombatAction::MoveY].m_fValue,
                                               frame.actions[CombatAction::MoveX].m_fValue, frame.actions,
                                               DeltaT);
    } else if (CurrentCameraType() == CameraType::FirstPerson && frame.IsDown(CombatAction::FreeCamera)) {
        // Looking around lasts as long as the button of the free camera is down. In the first
        // frame without it, the branch below ends the pause that HandleFreeCamera began and brings
        // back the combat camera.
        cameras->m_pFirstPersonCamera->HandleInput(0, 0, frame.player.m_fStickX, frame.player.m_fStickY,
                                                   App().m_fFrameTime);
    } else if (CurrentCameraType() == CameraType::FirstPerson) {
        App().SetCombatPaused(false, false);
        frame.player.SetCameraBehavior(CameraType::Combat);
    }
}

void CCombatInput::EvadeBySwipe(Frame& frame) {
    if (float x = 0, y = 0; GetCombatSwipe(&x, &y)) {
        // Each turn makes (x, y) into (-y, x): a swipe of (1, 0) becomes (0, 1) after one quarter
        // and (-1, 0) after two. HandleAxis must turn the stick in the same sense.
        for (int turn = 0; turn < m_nQuarter; ++turn)
            x = -std::exchange(y, x);
        m_fMoveX = x;
        Evade(frame, x, y);
    }
}

void CCombatInput::Evade(Frame& frame, float x, float y) {
    // An assignment, not an addition: held attacks are forgotten and the block alone counts as
    // held. When the block button is up, HandleInputEvent adds the release that ends it.
    m_nHeldButtons = MoveButton::Block;
    m_pCombat->m_pCombatStyles->FireMonitoredButtonEvent(ButtonEvent::BlockStarted);

    const Vector direction = frame.sideView ? TurnForSideView(frame.player, x, y) : Vector{x, y, 0};
    if (frame.player.DoEvasion(direction.x, direction.y, MoveButton::Block))
        Steer(frame.player, 0, 0);
}

void CCombatInput::TakeTappedTarget(Frame& frame) {
    // Both globals are taken and cleared together, so a tap chooses a target once.
    if (!std::exchange(g_newCombatTargetSet, false))
        return;
    const CObjectId target = std::exchange(g_newCombatTarget, CObjectId::INVALID_OID);
    CPlayerCreature& player = frame.player;
    // The old target is cleared first, so the tapped one is set anew even if it was the target
    // already.
    player.m_TargetingSystem->SetMainCombatTarget({});
    player.m_TargetingSystem->SetMainCombatTarget(target);
    if (player.m_pCamTransitionManager && player.m_pCamTransitionManager->m_pCombatCamera)
        player.m_pCamTransitionManager->m_pCombatCamera->SetTargets(player.GetId(), target, true);
    if (CPanelCurrentSelectedObject* panel = Gui().m_pSelectedObject)
        panel->SetCurrentSelectedObject(FindObject(target));
}

// The keys lead to the picture's sides, while a fight counts from where the hero faces. So the stick is turned by
// quarters when the view isn't behind him, but never while he goes on in a direction. He faces his foe, though a leap
// past him turns the body only at its end.
void CCombatInput::ChooseQuarter(const Frame& frame) {
    constexpr float Aside = 55, Before = 125; // in degrees from his back
    constexpr float CosineOfSameWay = 0.8f;   // A second key leads elsewhere.
    const CPlayerCreature& player = frame.player;
    const Vector push{frame.actions[CombatAction::MoveX].m_fValue,
                      frame.actions[CombatAction::MoveY].m_fValue, 0};
    // The limit of 0.8 lies at about 37 degrees. Going from (0, 1) to (1, 1) turns the stick by
    // 45: the product 1 is below 1.41 * 0.8 = 1.13, so this is another way. A stick at rest
    // compares 0 with 0 and never counts as the same way.
    const bool sameWay =
        dot(push, m_vQuarterPush) > magnitude(push) * magnitude(m_vQuarterPush) * CosineOfSameWay;
    // An evasion lengthways may carry the hero past his foe, so the quarter is then chosen again
    // even though the stick hasn't moved.
    const bool goesOn = sameWay && !player.GetStatus(Status::Evading, EvadingLengthways);
    if (frame.sideView)
        m_nQuarter = 1;
    if (frame.sideView || goesOn || !MainCamera())
        return;
    // Stored only when a quarter is chosen. A stick that turns slowly is thus measured from where
    // it began, not from the last frame.
    m_vQuarterPush = push;
    const CCreature* foe = MainTargetOf(player);
    const Vector facing = foe ? foe->GetPosition() - player.GetPosition() : player.GetOrientation();
    // The remainder brings the difference into the range from -180 to 180, so that yaws of 350 and
    // 10 are 20 degrees apart and not 340.
    const float angle = std::remainder(Yaw(MainCamera()->GetLookDir()) - Yaw(facing), 360.0f);
    const int side = angle > 0 ? 1 : 3;
    // For example, 30 degrees gives 0, 150 gives 2, 90 gives 1 and -90 gives 3.
    m_nQuarter = std::abs(angle) < Aside ? 0 : std::abs(angle) > Before ? 2 : side;
}

void CCombatInput::HandleAxis(Frame& frame, int action) {
    const bool isX = action == CombatAction::MoveX;
    // With an odd quarter the two axes change places. At quarter 1, MoveX goes to m_fMoveY with
    // its sign kept and MoveY goes to m_fMoveX reversed, while quarter 2 only reverses both.
    const bool sideways = isX == (m_nQuarter % 2 == 0);
    const float sign = m_nQuarter == 0 || m_nQuarter == (isX ? 1 : 3) ? 1 : -1;
    CActionTrigger& record = frame.actions[action];
    float& axis = sideways ? m_fMoveX : m_fMoveY;
    axis = sign * record.m_fValue;

    if (record.m_nTapCount <= 0 || App().m_pInputSettings->GetOption(InputOption::Evade) == EVADE_BY_BUTTON ||
        !MayEvadeByStick(frame.player))
        return;
    // Cleared before the evasion, so the same taps don't start another one.
    record.m_nTapCount = 0;
    // The strength of the flick replaces the stick's value written above: a full one gives 1 or
    // -1. The other direction is passed as 0, so an evasion by stick is straight along one axis.
    axis = sign * static_cast<float>(record.m_nFlick) / CActionTrigger::FullFlick;
    Evade(frame, sideways ? axis : 0, sideways ? 0 : axis);
}

void CCombatInput::HandleButton(Frame& frame, int action, int state) {
    CPlayerCreature& player = frame.player;
    const bool pressed = state == ACTION_PRESSED;
    if (action == CombatAction::FirstAttack && pressed && App().m_bCombatPaused && g_helpScreenIndex != 0)
        g_fingerCameUp = true;

    // The actions that return from here skip the test for a style switch below, so their handlers
    // must make it themselves where it matters.
    switch (action) {
    case CombatAction::Chi:
        return HandleChi(player, state);
    case CombatAction::Focus:
        return HandleFocus(player, state);
    case CombatAction::FreeCamera:
        return HandleFreeCamera(frame, state);
    case CombatAction::Heal:
        return HandleHeal(player, state);
    case CombatAction::Pause:
        return HandlePause(frame, state);
    case CombatAction::NextTarget:
        return HandleNextTarget(frame, state);
    case CombatAction::PreviousTarget:
        if (pressed && GetButtonActiveState(CombatButton::PreviousTarget))
            ChangeTarget(frame, false);
        return;
    }

    // A release that was missed would leave its button held, and beside it no block holds.
    const bool isLost = player.GetStatus(Status::SwitchingStyle) && state != ACTION_RELEASED;
    // Style actions are tested before isLost and therefore still reach the selector while a style
    // is being switched.
    if (IsStyleAction(action))
        HandleStyleAction(player, action, state);
    else if (isLost)
        ShowControllerView(state, action);
    else
        AddEvent(state, action);
}

void CCombatInput::HandleChi(CPlayerCreature& player, int state) {
    if (!GetButtonActiveState(CombatButton::Chi) || player.GetStatus(Status::SwitchingStyle) ||
        App().m_bCombatPaused)
        return;
    // While charging, press and release both go to the buffer. Chi has no row among the fighting
    // buttons and gives no move bit, but its release is passed to UpdateCombo.
    if (player.m_nChiMode == ChiMode::Charging) {
        AddEvent(state, CombatAction::Chi);
    } else if (state != ACTION_PRESSED) {
        return;
    } else if (player.m_nChiMode == ChiMode::Levels) {
        RaiseChiLevel(player);
    } else if (player.GetStatus(Status::ChiPowered)) {
        player.SetStatus(Status::ChiPowered, false);
        FireMonitoredButtonEvent(CombatButton::Chi, ButtonEvent::ChiOff);
    } else if (player.m_fChi >= 1) {
        player.SetStatus(Status::ChiPowered, true);
        player.SoundSource_PlaySoundSet(CreatureCry::ChiPower);
        FireMonitoredButtonEvent(CombatButton::Chi, ButtonEvent::ChiOn);
    } else {
        ShowLackOfChi(player);
    }
}

void CCombatInput::HandleFocus(CPlayerCreature& player, int state) {
    CAppBase& app = App();
    if (!GetButtonActiveState(CombatButton::Focus) || state != ACTION_PRESSED || player.m_bPolymorphed ||
        app.m_bCombatPaused)
        return;
    if (Campaign()->m_bCountYPound)
        CheckYButtonPounding();

    if (!app.IsInFocusMode()) {
        // A style switch forbids only the beginning of focus mode; ending it is still possible.
        if (!player.GetStatus(Status::SwitchingStyle)) {
            app.ActivateFocusMode(player.GetId());
            FireMonitoredButtonEvent(CombatButton::Focus, ButtonEvent::FocusOn);
        }
        return;
    }
    // The mode may belong to another creature. The player can break it only with some focus left,
    // and pays before it is ended, because the effect takes its creator from m_oidFocusCreature.
    if (app.m_oidFocusCreature != player.GetId()) {
        if (player.m_cFocus->m_fStatCur <= 0) {
            CreatureCrust::Flash(CreatureCrust::OutOfFocus, player.GetId());
            return;
        }
        PayToBreakFocus(player);
    }
    app.DeactivateFocusMode(true, true);
    FireMonitoredButtonEvent(CombatButton::Focus, ButtonEvent::FocusOff);
}

void CCombatInput::CheckYButtonPounding() {
    if (Campaign()->m_nChapter > LastBeginnersChapter)
        return;
    const uint64_t now = WorldTimer().GetSnapshotTime();
    // The time runs from the first press of a series, not from the last. Presses at 10, 12 and 14
    // seconds show the hint on the third, while one at 15.5 would begin a new series with a count
    // of 1.
    if (now - nTimeSinceFirstPounding > PoundingMicroseconds) {
        nTimeSinceFirstPounding = now;
        nButtonCount = 1;
    } else if (++nButtonCount == PoundingPresses) {
        CTutorial::ShowTutorialForce(eTutorial::Combat, FocusPoundingText);
        // Stops HandleFocus from counting, so the hint isn't repeated unless the campaign sets the
        // flag again.
        Campaign()->m_bCountYPound = false;
    }
}

void CCombatInput::HandleFreeCamera(Frame& frame, int state) {
    if (state <= 0 || App().m_bCombatPaused || E3 == 1)
        return;
    const CCamTransitionManager* cameras = frame.player.m_pCamTransitionManager.get();
    if (!frame.player.GetStatus(Status::Evading) && cameras && !cameras->m_bLocked) {
        frame.player.SetCameraBehavior(CameraType::FirstPerson);
        App().SetCombatPaused(true, false);
        // Without this mark a pause press later in the same frame would toggle the pause off
        // again.
        frame.freeCameraActed = true;
    }
}

void CCombatInput::HandleHeal(CPlayerCreature& player, int state) {
    if (!GetButtonActiveState(CombatButton::Heal))
        return;
    // Tested before the pause, so that healing also stops when the button is let go while the
    // fight is paused.
    if (state == -ACTION_PRESSED || std::abs(state) == ACTION_RELEASED) {
        player.SetStatus(Status::HealingWithChi, false);
        FireMonitoredButtonEvent(CombatButton::Heal, ButtonEvent::HealingStopped);
        return;
    }
    if (App().m_bCombatPaused)
        return;

    const bool hurt = player.m_fHealth < static_cast<float>(player.GetHealthBase());
    if (player.m_fChi < 1 || !hurt || player.GetStatus(Status::Transformed)) {
        // Only a fresh press is explained; a held button comes here again in each frame and would
        // repeat the message.
        if (state == ACTION_PRESSED)
            ExplainWhyNotHealing(player);
    } else if (!player.GetStatus(Status::SwitchingStyle)) {
        // Reached by a held button too, so healing can begin as soon as a style switch is over,
        // without a new press.
        player.SetStatus(Status::HealingWithChi, true);
        FireMonitoredButtonEvent(CombatButton::Heal, ButtonEvent::HealingStarted);
    }
}

void CCombatInput::HandlePause(Frame& frame, int state) {
    if (state == ACTION_PRESSED && !frame.freeCameraActed)
        TogglePause();
}

void CCombatInput::TogglePause() {
    if (!GetButtonActiveState(CombatButton::Pause))
        return;
    App().SetCombatPaused(!App().m_bCombatPaused, true);
    // The flag is read again after the change, so the script hears the state that the fight is now
    // in.
    FireMonitoredButtonEvent(CombatButton::Pause,
                             App().m_bCombatPaused ? ButtonEvent::Paused : ButtonEvent::Resumed);
}

// The action that finds the selector hidden just brings it into view and moves nothing in it. The
// script is told of the button in either case.
void CCombatInput::HandleStyleAction(CPlayerCreature& player, int action, int state) {
    CPanelCombatStyleSelector1* selector = Gui().m_pStyleSelector;
    if (!selector || player.GetStatus(Status::StyleLocked) ||
        !GetButtonActiveState(CombatButton::StyleMapper))
        return;

    // The cross takes left and down as negative states.
    if (!selector->GetVisible())
        selector->SetVisible(true);
    else if (action == CombatAction::StyleLeft)
        selector->OnLeft(nullptr, -state);
    else if (action == CombatAction::StyleDown)
        selector->OnDown(nullptr, -state);
    else if (action == CombatAction::StyleRight)
        selector->OnRight(nullptr, state);
    else if (action == CombatAction::StyleUp)
        selector->OnUp(nullptr, state);
    else
        selector->OnStyleKey(action - CombatAction::FirstStyleSlot, state);
    FireMonitoredButtonEvent(CombatButton::StyleMapper, ButtonEvent::StyleMapper);
}

void CCombatInput::HandleNextTarget(Frame& frame, int state) {
    if (!GetButtonActiveState(CombatButton::NextTarget))
        return;
    if (state == -ACTION_PRESSED) {
        Gui().DeletePanel(Panel::StyleSwitchBig);
    } else if (state != ACTION_PRESSED) {
        return;
    } else if (App().m_eStyleSwitchMode == StyleSwitchMode::NextTarget) {
        ChangeTarget(frame, true);
    } else if (!App().m_bGamePaused) {
        // The panel opens only if the game wasn't paused yet, so a second press doesn't pause
        // again or add another panel.
        App().SetGamePaused(true);
        Gui().NewPanel(Panel::StyleSwitchBig);
    }
}

// With the other target button down as well, the press toggles the lock instead.
void CCombatInput::ChangeTarget(Frame& frame, bool next) {
    CPlayerCreature& player = frame.player;
    if (GetButtonActiveState(CombatButton::TargetLock) &&
        frame.IsDown(next ? CombatAction::PreviousTarget : CombatAction::NextTarget)) {
        // If both buttons are pressed in one frame, each call finds the other down. The first
        // toggles the lock and starts the delay, which keeps the second from toggling it back.
        if (m_nTargetDelay == 0)
            ToggleTargetLock(player);
        return;
    }

    // Must be read before the lock is set below. If the second button follows within the delay,
    // the lock that this press has just set stays on.
    if (!player.m_bTargetLock)
        m_nTargetDelay = TargetDelayFrames;
    player.SetTargetLock(true);
    m_pCombat->SelectNextCombatTarget(next ? TargetCycle::Clockwise : TargetCycle::CounterClockwise);

    // AnyTarget takes precedence: while it is switched on, the script isn't told which way the
    // target changed.
    if (GetButtonActiveState(CombatButton::AnyTarget))
        FireMonitoredButtonEvent(CombatButton::AnyTarget, ButtonEvent::AnyTarget);
    else if (next)
        FireMonitoredButtonEvent(CombatButton::NextTarget, ButtonEvent::NextTarget);
    else
        FireMonitoredButtonEvent(CombatButton::PreviousTarget, ButtonEvent::PreviousTarget);
}

void CCombatInput::ToggleTargetLock(CPlayerCreature& player) {
    // The script hears of unlocking alone, and the test needs the old value, so it comes before
    // the change.
    if (player.m_bTargetLock)
        FireMonitoredButtonEvent(CombatButton::TargetLock, ButtonEvent::TargetUnlocked);
    player.SetTargetLock(!player.m_bTargetLock);
    m_nTargetDelay = TargetDelayFrames;
}
