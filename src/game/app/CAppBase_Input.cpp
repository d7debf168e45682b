// Who gets the player's input.

#include "game/app/CAppBase.h"

#include "core/base/CExoBase.h"
#include "game/Game.h"
#include "game/app/AppTexts.h"
#include "game/app/CGameOptions.h"
#include "game/app/CGamePause.h"
#include "game/campaign/CCampaign.h"
#include "game/campaign/saves/Saving.h"
#include "game/combat/CCombat.h"
#include "game/combat/moves/CCombatInput.h"
#include "game/hud/CManagerVorlings.h"
#include "game/minigame/CMiniGame.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/things/CArtPlaceable.h"
#include "gui/CGuiMouseInfo.h"
#include "input/CInputTypeManager.h"
#include "input/CXbInput.h"
#include "input/DefaultBindings.h"
#include "input/HelpScreens.h"
#include "input/LastDevice.h"
#include "input/PadState.h"
#include "input/touch/TouchControls.h"

#include <span>

namespace {

enum ControlMode : int { ExplorationMode = 0, CombatMode = 1 };
constexpr int NoAction = -1;

// The input actions behind the actions of the controller's screen, by the numbers that the options keep.
constexpr int ExplorationActions[] = {ExplorationAction::Use,
                                      ExplorationAction::Heal,
                                      ExplorationAction::Evade,
                                      ExplorationAction::Gesture,
                                      NoAction,
                                      ExplorationAction::PreviousSelection,
                                      ExplorationAction::NextSelection,
                                      ExplorationAction::Focus,
                                      NoAction,
                                      ExplorationAction::Look};
constexpr int CombatActions[] = {CombatAction::FirstAttack, CombatAction::SecondAttack,  CombatAction::Block,
                                 CombatAction::Heal,        CombatAction::Chi,           CombatAction::Focus,
                                 CombatAction::NextTarget,  CombatAction::PreviousTarget};

// An action that the options give none of the eight buttons from A on keeps its usual one.
ActionBindings WithChosenButtons(ActionBindings bindings, ControlMode mode, std::span<const int> actions) {
    constexpr int ButtonCount = 8;
    constexpr uint64_t AllButtons = ((uint64_t{1} << ButtonCount) - 1) * PadButton::A;
    for (int chosen = 0; chosen < std::ssize(actions); ++chosen) {
        const int button = Options().GetButtonForAction(mode, chosen);
        for (ActionBinding& binding : bindings)
            if (binding.action == actions[chosen] && button >= 0 && button < ButtonCount)
                binding.buttons = (binding.buttons & ~AllButtons) | PadButton::A << button;
    }
    return bindings;
}

InputClass ClassOfType(eInputType type) {
    return type == INPUT_GUI         ? InputClass::Gui
           : type == INPUT_PLACEABLE ? InputClass::Placeable
                                     : InputClass::None;
}

} // namespace

void CAppBase::SetEventDescriptions() {
    m_pInput->m_exploration.SetBindings(
        WithChosenButtons(ExplorationBindings(), ExplorationMode, ExplorationActions));
    m_pInput->m_combat.SetBindings(WithChosenButtons(CombatBindings(), CombatMode, CombatActions));
}

InputClass CAppBase::GetWantedInputClass() const {
    // A camera that takes the input from everybody stands still while a panel holds the game.
    if (const std::optional<eInputType> type = CInputTypeManager::GetNewest())
        return *type == INPUT_NONE && CGamePause::IsHeld() ? InputClass::Gui : ClassOfType(*type);
    if (m_bCombatInput)
        return InputClass::Combat;
    if (m_pCampaign && m_pCampaign->GetMiniGame())
        return InputClass::MiniGame;
    return ActiveArea() && Player() ? InputClass::Exploration : InputClass::Gui;
}

void CAppBase::ChooseInputClass() {
    const InputClass before = std::exchange(m_eInputClass, GetWantedInputClass());
    if (before == m_eInputClass)
        return;
    if (m_pCombat && !m_bRebooting)
        m_pCombat->m_pCombatInput->Reset();
}

void CAppBase::HandleInputPanic() {
    if (m_pInput->UpdateGamepads(m_fFrameTime))
        m_pGuiManager->NewPanel(Panel::InputPanic);
    if (m_pInput->WasUsed())
        ResetIdleClock();
}

void CAppBase::ResetIdleClock() {
    m_nLastInputTime = m_nIdleClock = m_pBase->m_timers.GetHighResolutionTimer();
}

// The mouse turns the camera during play, and in a paused fight. It is free in menus and during a pause, and
// when the player has called for the pointer. Without the focus no frame runs, and SDL lets go of the mouse
// by itself.
void CAppBase::UpdateMouseLook() {
    const bool steers =
        m_eInputClass != InputClass::Gui && m_eInputClass != InputClass::MiniGame && !m_bGamePaused;
    const bool inPlay = m_eInputClass != InputClass::Gui && m_eInputClass != InputClass::None;
    const bool wasFree = g_pointerIsFree;
    m_pInput->UpdatePointer(inPlay, steers, m_bGamePaused);
    if (g_pointerIsFree && !wasFree)
        CGuiMouseInfo::ShowMouseCursor();
    else if (!g_pointerIsFree && wasFree && m_eInputClass != InputClass::Gui)
        CGuiMouseInfo::HideMouseCursor();
    m_pInput->SetMouseLook(steers && !g_pointerIsFree && g_lastInputDevice != InputDevice::Touch);
}

// The keys for the menu and the quick save work wherever the hero is the player's, whoever gets the rest of the
// input. Elsewhere they only tell the player when he can't save or load, as in a talk, a scene or a flight.
void CAppBase::AnswerQuickKeys() {
    if (!m_pCampaign || GetRebootInfo() || m_pGuiManager->GetPanel(Panel::Confirmation))
        return;
    const bool isAlive = Player() && !Player()->IsDeadOrDying();
    const bool hasHero = m_eInputClass == InputClass::None
                             ? isAlive && !IsCutsceneRunning()
                             : m_eInputClass != InputClass::Gui && m_eInputClass != InputClass::MiniGame;
    const bool isStory = isAlive || m_pCampaign->IsInFlightOfStory();
    if (!hasHero && (!isStory || m_pCampaign->IsSavingAllowed()))
        return;
    g_wqkQuickSave |= m_pInput->WasPressed(PadButton::QuickSave);
    m_bOpenInGameMenu |= hasHero && m_pInput->WasPressed(PadButton::Back);
    if (m_pInput->WasPressed(PadButton::QuickLoad))
        hasHero ? QuickLoad() : TellAndPause(AppText::CannotLoadNow);
}

void CAppBase::ProcessInput() {
    ChooseInputClass();
    UpdateMouseLook();
    AnswerQuickKeys();
    if (m_eInputClass != InputClass::Gui)
        m_pGuiManager->ShowPauseHelp(g_helpScreenIndex == 0 &&
                                     (m_bCombatPaused || m_pGuiManager->GetPanel(Panel::Paused)));
    switch (m_eInputClass) {
    case InputClass::Combat:
        return m_pCombat->m_pCombatInput->HandleInputEvent(m_pInput->GetCombatInput());
    case InputClass::Gui:
        return m_pGuiManager->HandleInputEvent(m_pInput->GetGUIInput());
    case InputClass::MiniGame:
        if (g_pMiniGame)
            return g_pMiniGame->HandleInputEvent(
                {m_pInput->GetMinigameInput(m_nSecondControllerPort), m_pInput->m_minigame.GetTriggersSec()});
        break;
    case InputClass::Exploration:
        if (CPlayerCreature* player = Player())
            return player->HandleInputEvent(m_pInput->GetExplorationInput());
        break;
    case InputClass::Placeable:
        if (CArtPlaceable* holder = CArtPlaceable::GetInputHolder())
            return holder->HandleInputEvent(m_pInput->GetExplorationInput());
        break;
    case InputClass::None:
        // While a camera takes the controls from the player at the end of a fight, its pause is still his.
        if (IsPlayerInCombatState() && !Player()->IsDeadOrDying() && !IsCutsceneRunning() &&
            m_pInput->WasPressed(PadButton::Start))
            m_pCombat->m_pCombatInput->TogglePause();
        break;
    }
    m_pInput->GetNoInput();
}
