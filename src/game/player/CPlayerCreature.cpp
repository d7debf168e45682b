/*
 * Sets up and clears the hero's own state on top of the creature's, and answers questions about
 * his skills, minigame weapons and alignment. Init and Clean run the base class first, then reset
 * steering, camera and idle state. The alignment questions share one search through a table of
 * ranges, and the three skills share one formula.
 */
#include "game/player/CPlayerCreature.h"

#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/animation/CPlayerControl.h"
#include "game/cameras/CCamTransitionManager.h"
#include "game/campaign/journal/CJournal.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelCombatHealth.h"
#include "sound/CSoundCue.h"

#include <algorithm>

namespace {

enum class AlignmentColumn { Lowest = 1, Highest = 2, IdleEffect = 3, GuiRoom = 5, IdleAnimation = 6 };

constexpr int AlignmentRows = 7;
constexpr int NoWeapon = -1;
constexpr int StandardWeapon = 12;

// Both bounds belong to the range. The search goes from row 0 upwards, so where ranges meet or
// overlap, the lower row wins.
TableRow FindAlignment(int alignment) {
    for (int index = 0; index < AlignmentRows; ++index) {
        const TableRow row(RulesTable::Alignments, index);
        if (row.Int(AlignmentColumn::Lowest) <= alignment && alignment <= row.Int(AlignmentColumn::Highest))
            return row;
    }
    // A row without a table, from which the callers read 0 or an empty name.
    return {nullptr, -1};
}

// The creature's own bonus, and half of two attributes, rounded up.
int Skill(const CPlayerCreature& player, int bonus, Stat first, Stat second) {
    // The sum is a double so that halving keeps the fraction for the rounding. With a bonus of 2
    // and attributes of 3 and 4, 7 / 2 = 3.5 becomes 4, and the skill is 6.
    const double attributes = static_cast<double>(player.GetStatBase(first)) + player.GetStatBase(second);
    return FloatToInt(bonus + std::ceil(attributes / 2));
}

void ResizeBars() {
    if (auto* bars = Gui().Find<CPanelCombatHealth>())
        bars->m_bResizeBars = true;
}

} // namespace

CPlayerCreature::CPlayerCreature()
    : m_pHeartbeatCue(std::make_unique<CSoundCue>()) {
    SetParents();
    m_cAmulet.SetOwner(this);
    InitHenchmen();
    m_pAI->m_nAILevel = AI_LEVEL_PLAYER;
}

// Defined here because the header only declares the journal, the control and the other types held
// by unique_ptr, and deleting them needs their full definitions.
CPlayerCreature::~CPlayerCreature() = default;

void CPlayerCreature::Init() {
    CCreature::Init();
    // A journal that exists is kept, so a second Init doesn't lose its entries. Clean is what
    // drops it.
    if (!m_pJournal)
        m_pJournal = std::make_unique<CJournal>();
    m_nScriptedMove = ScriptedMove::None;
    m_bCameraTransitionPending = false;
    ClearStyleTypeDamage();
    ResetIdleEffect();
    m_bWalkToggle = false;
    m_fStickX = m_fStickY = m_fPreviousStickX = m_fPreviousStickY = 0;
}

void CPlayerCreature::Clean() {
    CCreature::Clean();
    m_pPlayerControl = nullptr;
    m_pJournal = nullptr;
    m_nTargetMarker = NoMarker;
    m_bCameraTransitionPending = false;
    ResetIdleEffect();
    m_bReadyToPausePlayed = false;
    m_bIgnoreCombatEndTransition = false;
}

void CPlayerCreature::SetHealthBase(uint32_t value) {
    m_nHealthBase = value;
    ResizeBars();
}

void CPlayerCreature::SetChiBase(uint32_t value) {
    m_nChiBase = value;
    ResizeBars();
}

int CPlayerCreature::GetCharm() const {
    return Skill(*this, m_nCharm, Stat::Body, Stat::Mind);
}

int CPlayerCreature::GetIntimidate() const {
    return Skill(*this, m_nIntimidate, Stat::Body, Stat::Spirit);
}

int CPlayerCreature::GetIntuition() const {
    return Skill(*this, m_nIntuition, Stat::Spirit, Stat::Mind);
}

int CPlayerCreature::GetStyleIndexOfStyleID(uint32_t styleId) const {
    return GetStyleIndex(static_cast<int>(styleId));
}

int CPlayerCreature::GetUnlockedSpecialWeapons(std::span<int, SpecialWeaponCount> weapons) {
    std::ranges::fill(weapons, NoWeapon);
    int count = 0;
    // Weapons beyond the tenth are passed over, as the span has no place for them.
    for (const CInventorySlot& slot : m_cInventory.m_slots)
        if (slot.GetType() == ItemType::MiniGameWeapon && count < SpecialWeaponCount)
            weapons[count++] = TableRow(RulesTable::Items, slot.m_nItem).Int(ItemColumn::Row);
    // The count stays 0 here although the first place is filled, so a caller can still tell that
    // he holds none of his own.
    if (weapons[0] == NoWeapon)
        weapons[0] = StandardWeapon;
    return count;
}

int CPlayerCreature::GetAlignmentIdleEffect(int alignment) {
    return FindAlignment(alignment).Int(AlignmentColumn::IdleEffect);
}

int CPlayerCreature::GetAlignmentAnimation(int alignment) {
    return FindAlignment(alignment).Int(AlignmentColumn::IdleAnimation);
}

CResRef CPlayerCreature::GetAlignmentGuiRoom(int alignment) {
    return FindAlignment(alignment).Text(AlignmentColumn::GuiRoom);
}
