// The fighting buttons, on their way through the buffer to the moves.

#include "game/combat/moves/CCombatInput.h"

#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/combat/CCombat.h"
#include "game/combat/moves/CCombatStyles.h"
#include "game/combat/moves/EvasionInput.h"
#include "game/hud/CManagerVorlings.h"
#include "game/menus/ingame/CPanelPaused.h"
#include "game/player/CPlayerCreature.h"
#include "input/CActionTrigger.h"

#include <algorithm>

namespace {

// Buttons numbered from 0 to StyleMapper own one bit each in m_nActiveButtons, so the order of
// CombatButton decides which can be switched. The count must stay below 32, or the shift in the
// constructor is undefined.
constexpr int SwitchableButtons = static_cast<int>(CombatButton::StyleMapper) + 1;
// The buffer is flushed in the update that finds it at this count.
constexpr int BufferFrames = 2;

struct FightingButton {
    int action;
    CombatButton button;
    uint32_t bit;
};

// Ties three numberings together: the index of the frame's record, the switch in m_nActiveButtons
// and the bit that CCombatStyles receives. An action without a row here gives no move.
constexpr FightingButton FightingButtons[] = {
    {CombatAction::FirstAttack, CombatButton::FirstAttack, MoveButton::FirstAttack},
    {CombatAction::SecondAttack, CombatButton::SecondAttack, MoveButton::SecondAttack},
    {CombatAction::Block, CombatButton::Block, MoveButton::Block},
};

// 0 for a button that can't be switched.
uint32_t BitOf(CombatButton button) {
    const int number = static_cast<int>(button);
    // A number outside the range must not reach the shift. The 0 makes GetButtonActiveState answer
    // false and SetButtonActiveState change nothing.
    return number >= 0 && number < SwitchableButtons ? 1u << number : 0;
}

} // namespace

CCombatInput::CCombatInput(CCombat* combat)
    : m_pCombat(combat)
    , m_nActiveButtons((1u << SwitchableButtons) - 1)
    , m_bInputReset(true) {}

void CCombatInput::Reset() {
    m_fMoveX = m_fMoveY = 0;
    m_nBufferFrames = m_nTargetDelay = 0;
    SoftReset();
    if (CPlayerCreature* player = Player()) {
        player->SetStatus(Status::HealingWithChi, false);
        player->StopCharging();
    }
}

// Once the held bits are gone, a later release finds nothing to let go in FlushReleases. A block
// that ended during the pause is therefore released here directly, and the exchange makes that
// happen once.
void CCombatInput::SoftReset() {
    m_nHeldButtons = 0;
    m_aPressEvents = m_aReleaseEvents = {};
    if (std::exchange(m_bHeldWhilePaused, false))
        m_pCombat->m_pCombatStyles->ReleaseMove(MoveButton::Block);
    m_bInputReset = true;
}

bool CCombatInput::GetButtonActiveState(CombatButton button) const {
    return (m_nActiveButtons & BitOf(button)) != 0;
}

void CCombatInput::SetButtonActiveState(CombatButton button, bool active) {
    m_nActiveButtons = active ? m_nActiveButtons | BitOf(button) : m_nActiveButtons & ~BitOf(button);
}

void CCombatInput::FireMonitoredButtonEvent(CombatButton button, ButtonEvent event) {
    CCombatStyles& styles = *m_pCombat->m_pCombatStyles;
    if (const CombatButton watched = styles.GetMonitoredButton(); watched != CombatButton::None)
        styles.FireMonitoredButtonEvent(watched == button ? event : ButtonEvent::OtherButton);
}

// True when the press belonged to the pause panel.
bool CCombatInput::ShowControllerView(int state, int action) {
    CPanelPaused* panel = Gui().Find<CPanelPaused>();
    if (!panel || action != CombatAction::SecondAttack || state != ACTION_PRESSED)
        return false;
    panel->ShowController();
    return true;
}

void CCombatInput::AddEvent(int state, int action) {
    if (ShowControllerView(state, action))
        return;
    // Negative states are sorted by their size and take up an entry too, but the flush counts them
    // neither as a press nor as a release.
    const int strength = std::abs(state);
    Events* events = nullptr;
    if (strength == ACTION_PRESSED || strength == ACTION_HELD)
        events = &m_aPressEvents;
    else if (strength == ACTION_RELEASED && !App().m_bCombatPaused)
        events = &m_aReleaseEvents;
    else if (strength == ACTION_RELEASED && action == CombatAction::Block)
        m_bHeldWhilePaused = true;
    if (!events)
        return;
    // Entries fill from the front, which is why HasEvents can look at the first alone. When all
    // seven are taken, the event is dropped.
    if (const auto free = std::ranges::find(*events, NoEvent, &Event::action); free != events->end())
        *free = {state, action};
}

bool CCombatInput::HasEvents() const {
    return m_aPressEvents.front().action != NoEvent || m_aReleaseEvents.front().action != NoEvent;
}

// The count grows only while events wait. After Reset it goes 0, 1, 2, and the third update
// flushes; that update then leaves it at 1, so the next event to arrive is flushed in its second
// update.
void CCombatInput::Update() {
    if (HasEvents()) {
        if (m_nBufferFrames >= BufferFrames) {
            m_nBufferFrames = 0;
            FlushInput();
        }
        ++m_nBufferFrames;
    }
    m_nTargetDelay = std::max(m_nTargetDelay - 1, 0);
    m_pCombat->m_pCombatStyles->ExecuteMovement(m_fMoveX, m_fMoveY);
}

void CCombatInput::FlushInput() {
    while (HasEvents()) {
        const bool blockDisabled = Player() && IsBlockDisabled(*Player());
        // Presses go first because a release counts only for a held button. A quick tap may have
        // both in the buffer: the press sets the held bit and the release then clears it.
        FlushPresses(blockDisabled);
        FlushReleases(blockDisabled);
    }
}

// 0 for another action, and for a button that is switched off.
uint32_t CCombatInput::MoveBitOf(int action) const {
    const auto found = std::ranges::find(FightingButtons, action, &FightingButton::action);
    return found != std::end(FightingButtons) && GetButtonActiveState(found->button) ? found->bit : 0;
}

void CCombatInput::FlushPresses(bool blockDisabled) {
    // The list is emptied before the pause is tested, so presses made during a pause are dropped
    // and don't strike when it ends.
    const Events events = std::exchange(m_aPressEvents, {});
    if (App().m_bCombatPaused)
        return;

    uint32_t pressed = 0;
    for (const auto [state, action] : events) {
        if (state != ACTION_PRESSED && !(state == ACTION_HELD && m_bInputReset))
            continue;
        m_bInputReset = false;
        if (action == CombatAction::Block) {
            Gui().DeletePanel(Panel::FloatingText);
            pressed |= blockDisabled ? 0 : MoveBitOf(action);
        } else if (state == ACTION_PRESSED) {
            pressed |= MoveBitOf(action);
        }
    }
    m_nHeldButtons |= pressed;
    // All presses of one flush go out in a single call. If both attacks were kept, their two bits
    // arrive together and can make one move.
    if (pressed != 0)
        m_pCombat->m_pCombatStyles->ExecuteMove(pressed);
}

void CCombatInput::FlushReleases(bool blockDisabled) {
    CCombatStyles& styles = *m_pCombat->m_pCombatStyles;
    uint32_t released = 0;
    for (const auto [state, action] : std::exchange(m_aReleaseEvents, {})) {
        if (state == ACTION_RELEASED) {
            if (action == CombatAction::Block)
                Gui().DeletePanel(Panel::FloatingText);
            // Only a button that is held can be released. Its bit is cleared at once, so a second
            // release of it in the same list yields 0.
            const uint32_t bit = MoveBitOf(action) & m_nHeldButtons;
            m_nHeldButtons &= ~bit;
            // While blocking is disabled the block still stops counting as held, but the styles
            // aren't told of its release.
            released |= blockDisabled ? bit & ~MoveButton::Block : bit;
        }
        styles.UpdateCombo(action);
    }
    if (released != 0)
        styles.ReleaseMove(released);
}
