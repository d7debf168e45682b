// From the player's buttons and stick to moves, blocks and evasions.

#include "game/combat/moves/CCombatStyles.h"

#include "core/base/CExoDebug.h"
#include "game/Game.h"
#include "game/ai/CAIMaster.h"
#include "game/animation/CPlayerControl.h"
#include "game/app/CAppBase.h"
#include "game/combat/CCombat.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/moves/CCombatInput.h"
#include "game/combat/moves/EvasionInput.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/commands/CScriptEvent.h"
#include "game/creatures/CreatureCrust.h"
#include "game/player/CPlayerCreature.h"
#include "input/CActionTrigger.h"
#include "input/InputSettings.h"

namespace {

// Each press is noted, matched against the move table of the player's style and queued as an
// animation; block and charge on their own skip the table. A found move leaves its row in
// m_nComboState, and the next lookup needs that row to accept the moves that follow it, so presses
// must be handled in order. Releases use the same lookup without the costs, and end blocking or
// charging. The stick steers the player, or makes him evade while block is held. Tutorials get
// events about the button they watch.
constexpr float BlockBlend = 0.5f;
constexpr float LeastEvasionPush = 0.1f;
// What is left of the held bits when an axis of the stick is let go.
constexpr uint32_t BitsWithoutMoveY = 0x111111;
constexpr uint32_t BitsWithoutMoveX = 0x11001111;

// The position is compared with the number of moves in the combo up to a row, so a fifth move fits
// no step and is reported as OtherButton.
struct ComboStep {
    int position; // 1 for the move that opens the combo
    uint32_t buttons;
    CombatButton watched;
    ButtonEvent event;
};

constexpr ComboStep ComboSteps[] = {
    {1, MoveButton::FirstAttack, CombatButton::FirstAttack, ButtonEvent::FirstAttack},
    {2, MoveButton::FirstAttack, CombatButton::FirstAttackCombo2, ButtonEvent::FirstAttackCombo2},
    {3, MoveButton::FirstAttack, CombatButton::FirstAttackCombo3, ButtonEvent::FirstAttackCombo3},
    {4, MoveButton::FirstAttack, CombatButton::FirstAttackCombo4, ButtonEvent::FirstAttackCombo4},
    {1, MoveButton::SecondAttack, CombatButton::SecondAttack, ButtonEvent::SecondAttack},
    {2, MoveButton::SecondAttack, CombatButton::SecondAttackCombo2, ButtonEvent::SecondAttackCombo2},
    {3, MoveButton::SecondAttack, CombatButton::SecondAttackCombo3, ButtonEvent::SecondAttackCombo3},
    {4, MoveButton::SecondAttack, CombatButton::SecondAttackCombo4, ButtonEvent::SecondAttackCombo4},
};

// An empty `wanted` fits any bits, so a table row that asks for no buttons matches every press.
bool HasAll(uint32_t bits, uint32_t wanted) {
    return (bits & wanted) == wanted;
}

bool IsOnly(uint32_t buttons, uint32_t button) {
    return (buttons & MoveButton::All) == button;
}

// Shows the lack of chi, when that is in the way.
bool CheckCosts(const CMoveStorage& move, const CCreature& creature) {
    // One point of chi is enough here, whatever the move costs: a cost of 20 passes with 1 chi
    // left.
    if (move.m_nChiCost >= 1 && FloatToInt(creature.m_fChi) < 1) {
        CreatureCrust::Flash(CreatureCrust::OutOfChi, creature.GetId());
        return false;
    }
    // Unlike chi, these two must cover the whole cost. With a health cost of 10, a health of 10
    // passes and 9 doesn't.
    return (move.m_nHealthCost < 1 || FloatToInt(creature.m_fHealth) >= move.m_nHealthCost) &&
           (move.m_nDrunkCost < 1 || FloatToInt(creature.m_fDrunk) >= move.m_nDrunkCost);
}

bool HasChiCharge(const CMoveStorage& move, const CCreature& creature) {
    // Two levels at 30 chi each need 60 charged chi. The product is made in 64 bits so that large
    // table values can't overflow it.
    const int64_t need =
        int64_t{move.m_nChiChargeLevels} * FindStyleGroup(creature.GetCurrentStyle())->m_nChiLevelCost;
    if (creature.m_nChiMode == ChiMode::Powered)
        return creature.GetStatus(Status::ChiPowered) || need <= 0;
    return FloatToInt(creature.m_fChargedChi) >= need;
}

// The area and heavy attacks are tested before the combo steps. A second attack that comes second
// in its combo gives SecondAttackCombo2 when that is watched, and OtherButton when
// SecondAttackCombo3 is.
ButtonEvent EventOfMove(const CStyleStorage& moves, int row, CombatButton watched) {
    const uint32_t buttons = moves.GetMove(row)->m_nButtons;
    if (watched == CombatButton::AreaAttack && HasAll(buttons, MoveButton::BothAttacks))
        return ButtonEvent::AreaAttack;
    if (watched == CombatButton::HeavyAttack && HasAll(buttons, MoveButton::SecondAttack))
        return ButtonEvent::HeavyAttack;

    const auto position = std::ssize(moves.GetCombo(row));
    for (const ComboStep& step : ComboSteps) {
        if (step.position == position && step.watched == watched && HasAll(buttons, step.buttons))
            return step.event;
    }
    return ButtonEvent::OtherButton;
}

// The larger push of the two axes counts: 0.05 and -0.2 can evade, 0.05 and 0.08 can't. Once an
// evasion starts, steering is set to zero so that the stick doesn't walk him as well.
void EvadeByStick(float x, float y, uint32_t buttons, CPlayerCreature& player) {
    if (App().m_pInputSettings->GetOption(InputOption::Evade) == EVADE_BY_DOUBLE_TAP ||
        std::max(std::abs(x), std::abs(y)) < LeastEvasionPush)
        return;
    const Vector direction = IsInSideView() ? TurnForSideView(player, x, y) : Vector{x, y, 0};
    if (player.DoEvasion(direction.x, direction.y, buttons))
        Steer(player, 0, 0);
}

} // namespace

CCombatStyles::CCombatStyles(CCombat* combat)
    : m_pCombat(combat) {}

void CCombatStyles::Reset() {
    m_nHeldButtons = m_nCurrentButtons = 0;
    m_nComboState = NoCombo;
    m_bActivatingBlock = false;
}

void CCombatStyles::NotePress(uint32_t buttons) {
    CCombatInput& input = *m_pCombat->m_pCombatInput;
    // While a tutorial has the heavy blows switched off, their buttons give a plain one.
    if ((HasAll(buttons, MoveButton::SecondAttack) &&
         !input.GetButtonActiveState(CombatButton::HeavyAttack)) ||
        (HasAll(buttons, MoveButton::BothAttacks) && !input.GetButtonActiveState(CombatButton::AreaAttack))) {
        // This replaces the held bits instead of adding to them, so whatever was held before is
        // dropped too.
        m_nHeldButtons = m_nCurrentButtons = MoveButton::FirstAttack;
    } else {
        m_nHeldButtons |= buttons;
        m_nCurrentButtons = buttons;
    }
    input.m_nBufferFrames = 0;
}

void CCombatStyles::ExecuteMove(uint32_t buttons, CPlayerCreature* player) {
    if (!player && !(player = Player()))
        return;
    NotePress(buttons);

    // Kept from before, because DoMoveResolution puts the new row into m_nComboState. With 5 here,
    // a new row whose predecessor is 5 continues the combo; with NoCombo no move does, not even an
    // opening one.
    const int comboBefore = m_nComboState;
    int animation = CombatAnim::Block;
    int row = NoMove;
    // These two have fixed rows, so they skip the lookup and with it the checks of costs and
    // charge.
    if (IsOnly(m_nCurrentButtons, MoveButton::Charge) || IsOnly(m_nCurrentButtons, MoveButton::Block)) {
        row =
            IsOnly(m_nCurrentButtons, MoveButton::Block) ? CStyleStorage::BlockRow : CStyleStorage::ChargeRow;
        player->m_nBlockAnimation = CombatAnim::Block;
    } else {
        row = DoMoveResolution({m_nCurrentButtons, m_nComboState}, &animation, player);
    }

    const bool refused = player->GetStatus(Status::Debilitated) || player->GetStatus(Status::Defenceless) ||
                         (row != CStyleStorage::BlockRow && player->GetStatus(Status::Confused));
    if (refused || row == NoMove) {
        // The bits are taken back, so that a press that led to nothing doesn't count as held.
        m_nHeldButtons &= ~buttons;
    } else if (row == CStyleStorage::ChargeRow) {
        // Charging breaks the combo, as blocking does below: until another move is found, only
        // those without a predecessor can follow.
        m_nComboState = NoCombo;
        player->StartCharging();
    } else if (row == CStyleStorage::BlockRow) {
        m_nComboState = NoCombo;
        ActivateBlocking(animation, player);
        ReportBlock(ButtonEvent::BlockStarted);
    } else {
        const int predecessor = FindStyleMove(player->GetCurrentStyle(), row)->GetPredecessor();
        QueueInputMove(row, animation, comboBefore != NoCombo && comboBefore == predecessor, *player);
    }
}

void CCombatStyles::QueueInputMove(int row, int animation, bool continuesCombo, CPlayerCreature& player) {
    CCombatAnimation* animations = player.m_pCombatAnimation.get();
    if (!animations)
        return;
    CCombatAnimationElement move = animations->MakeElement(animation, ElementKind::Move);
    move.m_nMoveRow = row;
    move.m_bInputBased = true;
    move.m_nInput = m_nCurrentButtons;
    move.m_bCombo = continuesCombo;
    animations->QueueCombatAnimation(move);
}

int CCombatStyles::DoMoveResolution(const CSimpleMoveStorage& move, int* animation, CPlayerCreature* player) {
    // Without buttons the lookup is skipped, since rows that ask for none would still match.
    const int row = move.m_nButtons != 0
                        ? DoMoveLookup(move.m_nButtons, move.m_nComboState, false, animation, player)
                        : NoMove;
    // A failed lookup leaves m_nComboState alone, so a later press can still continue the combo.
    if (row != NoMove) {
        m_nComboState = row;
        CheckMonitoredCombo(row);
    }
    return row;
}

// `*animation` is written for each row that passes the first tests, so with NoMove it may hold
// that of a rejected row. Callers must look at the row first.
int CCombatStyles::DoMoveLookup(uint32_t buttons, int comboState, bool release, int* animation,
                                CPlayerCreature* player) {
    if (!player)
        player = Player();
    const CStyleStorage* moves = player ? FindStyleMoves(player->GetCurrentStyle()) : nullptr;
    if (!moves)
        return NoMove;

    // Later rows win, so a table lists its special moves after the plain ones.
    for (int row = moves->GetCount() - 1; row >= 0; --row) {
        const CMoveStorage& move = *moves->GetMove(row);
        // After row 4, a move whose predecessor is 4 or NoCombo stays in the running, and one
        // whose predecessor is 3 is skipped. The style must also have all the flags that the move
        // asks for.
        if ((move.GetPredecessor() != NoCombo && move.GetPredecessor() != comboState) ||
            !HasAll(buttons, move.m_nButtons) ||
            !HasAll(player->GetCurrentStyleDescriptor()->m_nStyleAdvanceInfo, move.m_nDescriptorFlags))
            continue;
        *animation = moves->GetAnimationOfMove(row);
        // A release checks no costs, so letting go of a button never flashes the lack of chi, but
        // the charge is still tested. A row that fails here doesn't end the search; an earlier one
        // may still do.
        if (*animation >= 0 && (release || CheckCosts(move, *player)) && HasChiCharge(move, *player))
            return row;
    }
    return NoMove;
}

int CCombatStyles::ReleaseMove(uint32_t buttons, CPlayerCreature* player) {
    const int row = DoMoveReleaseResolution({buttons, m_nComboState}, player);
    m_nCurrentButtons = 0;
    return row;
}

int CCombatStyles::DoMoveReleaseResolution(const CSimpleMoveStorage& move, CPlayerCreature* player) {
    if (move.m_nButtons == 0 || (!player && !(player = Player())))
        return NoCombo;

    int row = CStyleStorage::ChargeRow, animation = CombatAnim::None;
    // While he blocks, letting go of Block together with other buttons lowers the block too,
    // instead of being looked up as a move.
    if (IsOnly(move.m_nButtons, MoveButton::Block) ||
        (player->GetStatus(Status::Blocking) && HasAll(move.m_nButtons, MoveButton::Block)))
        row = CStyleStorage::BlockRow;
    else if (!IsOnly(move.m_nButtons, MoveButton::Charge))
        row = DoMoveLookup(move.m_nButtons, move.m_nComboState, true, &animation, player);

    if (row == CStyleStorage::BlockRow) {
        DeactivateBlocking(player);
        ReportBlock(ButtonEvent::BlockReleased);
    } else if (row == CStyleStorage::ChargeRow) {
        player->StopCharging();
    }
    return row;
}

void CCombatStyles::UpdateCombo(int action) {
    switch (action) {
    case CombatAction::Block:
        m_nHeldButtons &= ~MoveButton::Block;
        break;
    case CombatAction::Chi:
        m_nHeldButtons &= ~MoveButton::Charge;
        break;
    case CombatAction::SecondAttack:
        m_nHeldButtons &= ~MoveButton::SecondAttack;
        break;
    case CombatAction::FirstAttack:
        m_nHeldButtons &= ~MoveButton::FirstAttack;
        break;
    case CombatAction::MoveY:
        // From 0x11111111 this leaves 0x00111111, and the mask for MoveX leaves 0x11001111, so
        // letting go of one axis keeps the bits of the other.
        m_nHeldButtons &= BitsWithoutMoveY;
        break;
    case CombatAction::MoveX:
        m_nHeldButtons &= BitsWithoutMoveX;
        break;
    }
}

void CCombatStyles::ExecuteMovement(float x, float y, CPlayerCreature* player) {
    if ((!player && !(player = Player())) || !player->m_pCombatAnimation)
        return;
    // These are the held buttons of the combat input, not the member of the same name here. They
    // must equal Block exactly, so with another button held he walks. In this branch a push too
    // weak for an evasion doesn't walk him either.
    if (m_pCombat->m_pCombatInput->m_nHeldButtons == MoveButton::Block && MayEvadeByStick(*player))
        EvadeByStick(x, y, m_nCurrentButtons, *player);
    else if (player->m_pCombatAnimation->IsMovementAllowed() && !player->IsDeadOrDying())
        Steer(*player, x, y);
}

void CCombatStyles::ActivateBlocking(int animation, CCreature* creature) {
    if (m_bActivatingBlock)
        return;
    if (!creature) {
        CExoDebug::Assert(__LINE__, __FILE__, "Activate Blocking on a NULL creature");
        return;
    }
    CCombatAnimation* animations = creature->m_pCombatAnimation.get();
    if (!animations || creature->GetStatus(Status::Evading) || creature->GetStatus(Status::KnockedBack) ||
        creature->GetStatus(Status::Defenceless))
        return;

    // Set only after the early returns, so that none of them can leave it standing and shut out
    // every later block. Until it is cleared below, a nested call returns at once.
    m_bActivatingBlock = true;
    if (animations->m_bComboWindow)
        animations->CountDownDelay(true);
    CCombatAnimationElement block = animations->MakeElement(animation, ElementKind::Block);
    block.m_nMoveRow = CStyleStorage::BlockRow;
    block.m_bInputBased = block.m_bCombo = true;
    block.m_fBlendTime = BlockBlend;
    animations->PlayBlockingAnimation(block);
    m_bActivatingBlock = false;
}

// The ready animation is played only if a block was queued, but the block effects end in any case.
// The creature must not be null, as it may be in ActivateBlocking.
void CCombatStyles::DeactivateBlocking(CCreature* creature) {
    if (CCombatAnimation* animations = creature->m_pCombatAnimation.get();
        animations && animations->m_cQueue.Holds(ElementKind::Block)) {
        animations->ResetAndRemoveAllOfType(ElementKind::Block);
        animations->PlayReadyAnimation();
    }
    creature->EndBlockEffects();
}

CombatButton CCombatStyles::GetMonitoredButton() const {
    return m_pCombat->m_nTutorialMode != 0 ? static_cast<CombatButton>(m_pCombat->m_nMonitoredButton)
                                           : CombatButton::None;
}

void CCombatStyles::FireMonitoredButtonEvent(ButtonEvent event) {
    if (Player())
        SignalButtonEvent(*Player(), event);
}

void CCombatStyles::SignalButtonEvent(const CCreature& creature, ButtonEvent event) {
    CScriptEvent signal(ScriptEventType::UserDefined);
    signal.SetInteger(0, static_cast<int>(event));
    AIMaster().SignalEvent(creature.GetId(), creature.GetId(), std::move(signal));
}

void CCombatStyles::ReportBlock(ButtonEvent event) {
    m_pCombat->m_pCombatInput->FireMonitoredButtonEvent(CombatButton::Block, event);
}

// While a button is watched, a move that doesn't fit it sends an event too, namely OtherButton.
// The row is read in the current style of Player(), so it must come from that table.
void CCombatStyles::CheckMonitoredCombo(int row) {
    const CombatButton watched = GetMonitoredButton();
    const CStyleStorage* moves = Player() ? FindStyleMoves(Player()->GetCurrentStyle()) : nullptr;
    if (watched != CombatButton::None && moves && moves->GetMove(row))
        FireMonitoredButtonEvent(EventOfMove(*moves, row, watched));
}
