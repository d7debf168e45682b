// The fighting buttons, on their way through the buffer to the moves.

#include "game/combat/moves/CCombatInput.h"

#include "engine/FrameGlobals.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/combat/CCombat.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/moves/CCombatStyles.h"
#include "game/combat/moves/EvasionInput.h"
#include "game/hud/CManagerVorlings.h"
#include "game/menus/ingame/CPanelPaused.h"
#include "game/player/CPlayerCreature.h"
#include "input/CActionTrigger.h"

#include <algorithm>

namespace {

constexpr int SwitchableButtons = static_cast<int>(CombatButton::StyleMapper) + 1;
// The buffer is flushed in the update that finds it at this count.
constexpr int BufferFrames = 2;
// What is pressed so shortly before the player can do it still comes. An older press is forgotten.
constexpr float KeptPressSeconds = 0.5f;
// Two kept presses that are no further apart make one move.
constexpr float TogetherSeconds = 0.07f;

struct FightingButton {
    int action;
    CombatButton button;
    uint32_t bit;
};

constexpr FightingButton FightingButtons[] = {
    {CombatAction::FirstAttack, CombatButton::FirstAttack, MoveButton::FirstAttack},
    {CombatAction::SecondAttack, CombatButton::SecondAttack, MoveButton::SecondAttack},
    {CombatAction::Block, CombatButton::Block, MoveButton::Block},
};

// 0 for a button that can't be switched.
uint32_t BitOf(CombatButton button) {
    const int number = static_cast<int>(button);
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
    m_keptPress = {};
    if (CPlayerCreature* player = Player()) {
        player->SetStatus(Status::HealingWithChi, false);
        player->StopCharging();
    }
}

void CCombatInput::ResetForNewForm() {
    const KeptPress kept = m_keptPress;
    Reset();
    m_keptPress = kept;
}

void CCombatInput::SoftReset() {
    m_nHeldButtons = 0;
    m_aPressEvents = m_aReleaseEvents = {};
    m_vPush = m_vLastPush = {};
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
    // The presses are answered before the releases, which would take back the second of two quick presses.
    if (strength == ACTION_PRESSED &&
        std::ranges::find(m_aReleaseEvents, action, &Event::action) != m_aReleaseEvents.end())
        FlushInput();
    if (const auto free = std::ranges::find(*events, NoEvent, &Event::action); free != events->end())
        *free = {state, action};
}

bool CCombatInput::HasEvents() const {
    return m_aPressEvents.front().action != NoEvent || m_aReleaseEvents.front().action != NoEvent;
}

// Nothing can be done during a change of style. No blow begins while one is queued, which would drop it, nor while the
// player evades, reels or gets up, and neither a block nor another evasion during an evasion.
bool CCombatInput::MustWait(int action) const {
    using enum ElementKind;
    const CPlayerCreature* player = Player();
    if (!player || !player->m_pCombatAnimation)
        return false;
    const ElementKind playing = player->m_pCombatAnimation->GetCurrentAnimationType();
    const bool blowsWait = playing == Evasion || playing == HitReaction || playing == BlockReaction ||
                           playing == GetUp || player->m_pCombatAnimation->IsChangingStyle();
    return player->GetStatus(Status::SwitchingStyle) ||
           (blowsWait && (MoveBitOf(action) & MoveButton::BothAttacks)) ||
           (action == CombatAction::Block && player->GetStatus(Status::Evading));
}

bool CCombatInput::KeepPress(int state, int action) {
    if (state == ACTION_RELEASED && action == m_keptPress.action) {
        m_keptPress.released = true;
        return true;
    }

    const bool waits = MustWait(action);
    const bool pressed = state == ACTION_PRESSED && !App().m_bCombatPaused && MoveBitOf(action) != 0;
    if (pressed) {
        const int pressedWith = m_keptPress.age <= TogetherSeconds ? m_keptPress.action : NoEvent;
        m_keptPress = waits ? KeptPress{action, pressedWith} : KeptPress{};
    }
    return waits && (pressed || Player()->GetStatus(Status::SwitchingStyle));
}

void CCombatInput::AnswerKeptPress() {
    if (m_keptPress.action == NoEvent)
        return;
    m_keptPress.age += DeltaT;
    if (MustWait(m_keptPress.action)) {
        if (!m_keptPress.released && RecentPush() != Vector{})
            m_keptPress.push = RecentPush();
        const bool isHeldBlock = m_keptPress.action == CombatAction::Block && !m_keptPress.released;
        if (m_keptPress.age > KeptPressSeconds && !isHeldBlock &&
            !Player()->m_pCombatAnimation->IsChangingStyle())
            m_keptPress = {};
        return;
    }
    const KeptPress kept = std::exchange(m_keptPress, {});
    if (kept.pressedWith != NoEvent) {
        AddEvent(ACTION_PRESSED, kept.pressedWith);
        AddEvent(ACTION_RELEASED, kept.pressedWith);
    }
    AddEvent(ACTION_PRESSED, kept.action);
    if (kept.released)
        AddEvent(ACTION_RELEASED, kept.action);
    // Whoever still holds the button may have let go of the direction in order to block.
    if (kept.action == CombatAction::Block && kept.released)
        m_vPush = kept.push;
}

void CCombatInput::Update() {
    AnswerKeptPress();
    if (HasEvents()) {
        NotePush();
        if (m_nBufferFrames >= BufferFrames || DefendsBeforeNextBlow()) {
            m_nBufferFrames = 0;
            FlushInput();
        }
        ++m_nBufferFrames;
    }
    m_nTargetDelay = std::max(m_nTargetDelay - 1, 0);
    m_pCombat->m_pCombatStyles->ExecuteMovement(m_fMoveX, m_fMoveY);
    m_vLastPush = Push();
}

// On a slow machine, a direction may be let go in the very frame in which the block button is pressed.
Vector CCombatInput::RecentPush() const {
    return Push() != Vector{} ? Push() : m_vLastPush;
}

bool CCombatInput::IsBlockPressed() const {
    return std::ranges::any_of(m_aPressEvents, [](const Event& event) {
        return event.action == CombatAction::Block && event.state == ACTION_PRESSED;
    });
}

// A direction and the block button may both be let go again before the press is flushed.
void CCombatInput::NotePush() {
    if (IsBlockPressed() && RecentPush() != Vector{})
        m_vPush = RecentPush();
}

// The blow that waits for its turn could begin while the press still waits for another button.
bool CCombatInput::DefendsBeforeNextBlow() const {
    const CPlayerCreature* player = Player();
    return player && player->m_pCombatAnimation &&
           player->m_pCombatAnimation->m_cQueue.AfterHead().m_bInputBased && IsBlockPressed();
}

void CCombatInput::FlushInput() {
    while (HasEvents()) {
        const bool blockDisabled = Player() && IsBlockDisabled(*Player());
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
            // A blow that was pressed just before gives way to it.
            if (const uint32_t bit = blockDisabled ? 0 : MoveBitOf(action); bit != 0)
                pressed = bit;
        } else if (state == ACTION_PRESSED) {
            pressed |= MoveBitOf(action);
        }
    }
    const Vector push = std::exchange(m_vPush, {});
    // An evasion isn't given up for a blow that is pressed with it.
    if ((pressed & MoveButton::Block) && push != Vector{})
        pressed = MoveButton::Block;
    // Whoever blocks or evades in the middle of a blow may not have let go of its button yet.
    m_nHeldButtons = pressed == MoveButton::Block ? pressed : m_nHeldButtons | pressed;
    if (pressed != 0)
        m_pCombat->m_pCombatStyles->ExecuteMove(pressed);
    if (pressed == MoveButton::Block && push != Vector{})
        m_pCombat->m_pCombatStyles->ExecuteMovement(push.x, push.y);
}

void CCombatInput::FlushReleases(bool blockDisabled) {
    CCombatStyles& styles = *m_pCombat->m_pCombatStyles;
    uint32_t released = 0;
    for (const auto [state, action] : std::exchange(m_aReleaseEvents, {})) {
        if (state == ACTION_RELEASED) {
            if (action == CombatAction::Block) {
                Gui().DeletePanel(Panel::FloatingText);
                // The direction may have come only just before, and not have been answered yet.
                styles.ExecuteMovement(m_fMoveX, m_fMoveY);
            }
            const uint32_t bit = MoveBitOf(action) & m_nHeldButtons;
            m_nHeldButtons &= ~bit;
            released |= blockDisabled ? bit & ~MoveButton::Block : bit;
        }
        styles.UpdateCombo(action);
    }
    if (released != 0)
        styles.ReleaseMove(released);
}
