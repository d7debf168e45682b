/*
 * Keeps the record of each follower slot: who belongs in it, which forms are available, which
 * level it has and what the screens show for it. InitHenchmen fills the slots from the rule
 * tables, and SetHenchmanState and SetHenchmanLevel change them during play. GetHenchmanObject
 * leads from a slot through its stored id to the living creature, and the GetHenchmanIndex pair
 * leads back from a creature or a name. GetHenchmanInfo checks the range of the slot, and most of
 * the other methods rely on it before they index the array.
 */
#include "core/base/CExoDebug.h"
#include "core/formats/C2DA.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/app/CAppBase.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/hud/floaties/CFloatyManager.h"
#include "game/player/CPlayerCreature.h"
#include "game/player/Gains.h"
#include "game/world/CFactions.h"
#include "game/world/CObjectStorage.h"
#include "game/world/things/CStore.h"

#include <algorithm>

namespace {

// The two forms of this follower are also followers of their own, in the two slots from the first on.
constexpr int TwofoldSlot = 10;
constexpr int FirstSlotOfForms = 7;
// This one can be chosen in spite of the lock.
constexpr int UnlockableSlot = 12;

// A follower's table of levels is named like the follower, without so many letters at the front.
constexpr int ResrefPrefixLength = 5;
constexpr int FollowerBehavior = 4;
constexpr int FollowerCombatTemplate = 13;

constexpr int JoinedFloaty = 11;
constexpr int JoinedText = 19880;

// Guards the arrays in CHenchmanInfo that are indexed by form.
bool IsForm(int form) {
    return form >= 0 && form < CHenchmanInfo::Forms;
}

// The slot whose portrait and quote stand for this form.
int SlotOfForm(int slot, int form) {
    // For slot 10, form 0 gives slot 7 and form 1 gives slot 8. Every other slot stands for
    // itself, whatever the form.
    return slot == TwofoldSlot && IsForm(form) ? FirstSlotOfForms + form : slot;
}

CHenchmanInfo ReadFollower(int slot) {
    const TableRow row(RulesTable::Followers, slot);
    CHenchmanInfo follower;
    follower.m_sBaseResref = row.Text(FollowerColumn::BaseResRef);
    // All forms start with the availability that the table gives for the unknown state, so the
    // table decides whether a follower can be used before any state is set.
    follower.m_nAvailable.fill(TableRow(RulesTable::FollowerStates, HenchmanState::Unknown).Int("AVAILABLE"));
    follower.m_nCombatMode = row.Int(FollowerColumn::CombatMode);
    follower.m_nCombatModeType = row.Int(FollowerColumn::CombatModeType);
    follower.m_Portrait = row.Text("Portrait");
    follower.m_nDescStrRef = row.Int("DescStrRef");
    // The quote is named after the follower in lower case: "Abc" in the table gives "sel_abc".
    follower.m_sQuote = "sel_" + row.Text("Henchman").LowerCase();
    follower.m_nLeftPartyStrRef = row.Int("LeftPartyStrRef");
    follower.m_nKidnapedStrRef = row.Int("KidnapedStrRef");
    follower.m_nDefeatedStrRef = row.Int("DefeatedStrRef");
    return follower;
}

void TeachStyle(CCreature& follower, const TableRow& level, bool applyAdvance) {
    const int style = level.Int("STYLE0", -1);
    C2DA styles("henchstyles");
    // The old styles are removed only when the new one is known to exist, so a missing table or
    // row leaves the follower with what it had.
    if (style != -1 && styles.Load2DArray() && TableRow(&styles, style).Exists()) {
        follower.RemoveNon2daStyles(style, &styles);
        follower.AddStyleFrom2DA(style, &styles);
    }

    // It counts for the style that the follower has, be it an old one.
    const int advance = level.Int("AdvanceInfo", -1);
    if (!applyAdvance || advance < 1 || !follower.GetValidStyleDescriptor())
        return;
    CStyleDescriptor* descriptor = follower.GetCurrentStyleDescriptor();
    follower.ApplyStyleLevelUpRow(descriptor, advance);
    descriptor->LoadWeaponDefinition();
    // The weapon's definition is loaded in any case, the weapon itself only for a follower who is
    // active in the world.
    if (follower.IsActive())
        descriptor->LoadWeapon();
}

// A stat that the table lacks stays as the template has it.
void SetStats(CCreature& follower, const TableRow& level) {
    // The base is stored as a whole number and the current value as it stands in the table.
    // Setting both also fills the stat up again at the new level.
    if (level.Has("HEALTH")) {
        follower.SetHealthBase(FloatToInt(level.Float("HEALTH")));
        follower.SetHealth(level.Float("HEALTH"));
    }
    if (level.Has("CHI")) {
        follower.SetChiBase(FloatToInt(level.Float("CHI")));
        follower.SetChi(level.Float("CHI"));
    }
    if (level.Has("FOCUS")) {
        follower.SetFocusBase(FloatToInt(level.Float("FOCUS")));
        follower.SetFocus(level.Float("FOCUS"));
    }
}

// The portrait of a follower who is unknown ends in "d", and that of one who can't be chosen in "q".
const char* PortraitSuffix(const CPlayerCreature& player, int slot, int form) {
    constexpr const char* SuffixOfType[] = {"", "g", "e"};
    const int state = player.GetHenchmanState(slot, form);
    if (state != HenchmanState::InParty)
        return state == HenchmanState::Unknown ? "d" : "q";

    const bool locked = player.m_bHenchmanLock && player.m_nSelectedHenchman != CPlayerCreature::NoHenchman &&
                        slot != UnlockableSlot;
    // The selected follower is never barred. A fight bars all the others, while the lock spares
    // slot 12: with slot 3 selected and locked, and no fight, slot 5 gets "q" and slot 12 the
    // suffix of its type.
    if (slot != player.m_nSelectedHenchman && (locked || App().IsPlayerInCombatState()))
        return "q";
    const int type = player.m_aHenchmen[slot].m_nPortType;
    // Type 1 gives "g" and type 2 gives "e". Types outside the list count as plain, so
    // SetHenchmanPortraitType can store a number unchecked.
    return type >= 0 && type < std::ssize(SuffixOfType) ? SuffixOfType[type] : "";
}

} // namespace

void CPlayerCreature::InitHenchmen() {
    for (int slot = 0; slot < HenchmanCount; ++slot)
        m_aHenchmen[slot] = ReadFollower(slot);
    m_nSelectedHenchman = NoHenchman;
    m_bHenchmanLock = false;
}

// --- Finding followers.

CHenchmanInfo* CPlayerCreature::GetHenchmanInfo(int slot) {
    return slot >= 0 && slot < HenchmanCount ? &m_aHenchmen[slot] : nullptr;
}

const CHenchmanInfo* CPlayerCreature::GetHenchmanInfo(int slot) const {
    return slot >= 0 && slot < HenchmanCount ? &m_aHenchmen[slot] : nullptr;
}

CExoString CPlayerCreature::GetHenchmanBaseResref(int slot) {
    return TableRow(RulesTable::Followers, slot).Text(FollowerColumn::BaseResRef);
}

CExoString CPlayerCreature::GetHenchmanResref(int slot) {
    // The template is the base name with a zero: "j00h_tammri" becomes "j00h_tammri0". The tag
    // stays without it.
    return GetHenchmanBaseResref(slot) + "0";
}

// Followers are created while the game runs, so a persistent id means that something else carries
// the reserved tag. It is logged and refused.
bool CPlayerCreature::MayBeHenchman(CObjectId id) {
    if (id.IsPersistent())
        CExoDebug::Warning(__LINE__, __FILE__,
                           "GetHenchmanObject: Trying to use a static creature with reserved henchman tag! "
                           "Henchman should only be dynamic!");
    return !id.IsPersistent();
}

// Gives null for a slot out of range, for a slot whose follower is not in the world and for a
// creature with a persistent id. Callers have to expect this.
CCreature* CPlayerCreature::GetHenchmanObject(int slot) const {
    const CHenchmanInfo* follower = GetHenchmanInfo(slot);
    CCreature* creature = follower ? FindCreature(follower->m_oidHenchman) : nullptr;
    return creature && MayBeHenchman(creature->GetId()) ? creature : nullptr;
}

// Template and tag must both match, so a creature that shares only one of them is not taken for a
// follower. The tag is compared with the name in lower case. A null creature gives -1.
int CPlayerCreature::GetHenchmanIndex(CCreature* creature) {
    for (int slot = 0; creature && slot < HenchmanCount; ++slot)
        if (creature->m_cTemplateResRef == GetHenchmanResref(slot).CStr() &&
            creature->GetTag() == GetHenchmanBaseResref(slot).LowerCase())
            return slot;
    return -1;
}

// This goes through the rows of the table and not the player's slots, so it works without a
// creature or a filled slot.
int CPlayerCreature::GetHenchmanIndex(const CExoString& name) {
    for (int slot = 0; slot < RowCount(RulesTable::Followers); ++slot)
        if (const TableRow row(RulesTable::Followers, slot);
            row.Has("BaseResRef") && row.Text("BaseResRef").CompareNoCase(name))
            return slot;
    return -1;
}

bool CPlayerCreature::IsCurrentlySelectedHenchman(const CCreature* creature) const {
    // The validity check matters when nobody is selected: the selected id is then empty, and a
    // creature with an invalid id could otherwise equal it.
    return creature && creature->GetId().IsValid() && creature->GetId() == GetCurrentHenchmenObjectId();
}

CObjectId CPlayerCreature::GetCurrentHenchmenObjectId() const {
    const CHenchmanInfo* follower = GetHenchmanInfo(m_nSelectedHenchman);
    return follower ? follower->m_oidHenchman : CObjectId();
}

bool CPlayerCreature::PlaySoundSetOnHenchman(int entry) {
    CCreature* follower = GetHenchmanObject(m_nSelectedHenchman);
    if (!follower || follower->IsDeadOrDying() || !follower->IsActive())
        return false;
    follower->SoundSource_PlaySoundSet(entry);
    return true;
}

// --- States.

int CPlayerCreature::GetHenchmanAvailable(int slot, int form) const {
    return GetHenchmanInfo(slot) && IsForm(form) ? m_aHenchmen[slot].m_nAvailable[form] : 0;
}

int CPlayerCreature::GetHenchmanState(int slot, int form) const {
    return GetHenchmanInfo(slot) && IsForm(form) ? m_aHenchmen[slot].m_nState[form] : 0;
}

void CPlayerCreature::SetHenchmanState(int slot, int form, int row) {
    const TableRow state(RulesTable::FollowerStates, row);
    if (!GetHenchmanInfo(slot) || !IsForm(form) || !state.Exists())
        return;
    // This has to be worked out before the new state is stored. Only the step from unknown to
    // another state counts as joining, so later changes show no message.
    const bool joins =
        row != HenchmanState::Unknown && GetHenchmanState(slot, form) == HenchmanState::Unknown;
    const auto store = [&](CHenchmanInfo& follower, int index) {
        follower.m_nAvailable[index] = state.Int("AVAILABLE");
        follower.m_nState[index] = static_cast<uint8_t>(row);
    };
    store(m_aHenchmen[slot], form);
    // The two forms have slots of their own, which are kept the same: a state set for slot 10,
    // form 1 is also written to slot 8, form 0.
    if (slot == TwofoldSlot)
        store(m_aHenchmen[SlotOfForm(slot, form)], 0);

    // Without clearing the lock first, SetCurrentlySelectedHenchman would return early, and a
    // follower who is no longer available would stay selected.
    if (!GetHenchmanAvailable(slot, form) && slot == m_nSelectedHenchman) {
        m_bHenchmanLock = false; // It was on the one who leaves.
        SetCurrentlySelectedHenchman(NoHenchman, 0, {}, {}, false);
    }
    if (joins)
        CFloatyManager::CreateFloatyTextFireAndForget(this, JoinedFloaty, JoinedText);
}

// --- Levels.

int CPlayerCreature::GetHenchmanLevel(int slot) const {
    return GetHenchmanInfo(slot) ? m_aHenchmen[slot].m_nLevel : -1;
}

// The number is stored at once, even with no creature in the slot. Asking for the level that the
// slot already has does nothing.
void CPlayerCreature::SetHenchmanLevel(int slot, int level, bool applyAdvance) {
    CHenchmanInfo* info = GetHenchmanInfo(slot);
    if (!info || level == info->m_nLevel)
        return;
    info->m_nLevel = static_cast<uint8_t>(level);
    CCreature* follower = GetHenchmanObject(slot);
    if (!follower)
        return;
    // In a fight the follower keeps its present style and stats, and the flag records that the
    // table is still to be loaded. The gain is shown either way.
    info->m_bLevelDataPending = follower->IsInCombatMode();
    if (!info->m_bLevelDataPending)
        LoadHenchmanLevelData(slot, follower, applyAdvance);
    ShowLevelGained(*follower);
}

void CPlayerCreature::LoadHenchmanLevelData(int slot, CCreature* follower, bool applyAdvance) {
    CHenchmanInfo* info = GetHenchmanInfo(slot);
    if (!info || !follower)
        return;
    // The tag and the id are written to match the creature passed in, so it becomes the slot's
    // follower even if the slot held no id before.
    follower->SetTag(info->m_sBaseResref);
    info->m_oidHenchman = follower->GetId();
    follower->ResetAppearanceType();

    // Dropping five letters turns "j00h_tammri" into "tammri", the name of the table. The level is
    // the row in it.
    C2DA levels(info->m_sBaseResref.SubString(ResrefPrefixLength));
    const TableRow level(levels.Load2DArray() ? &levels : nullptr, info->m_nLevel);
    TeachStyle(*follower, level, applyAdvance);
    SetStats(*follower, level);
    info->m_fStatMax = level.Float("STATMAX");
    info->m_nSupportEffect = level.Int("SupportEffect");
    info->m_nSupportEffectParam = level.Int("SupportEffectParam");

    // The call is given the old faction and the new one, so it has to come before the old one is
    // overwritten.
    follower->m_pAI->UpdateObjectState(follower->m_pAI->m_nFaction, Faction::Followers);
    follower->m_pAI->m_nFaction = Faction::Followers;
    follower->SetCombatNeutralBehavior(FollowerBehavior);
    follower->m_bUseDefaultStyleAI = false;
    follower->SetCombatTemplate(FollowerCombatTemplate);
}

// --- What the screens show.

void CPlayerCreature::SetHenchmanLockStrRef(int slot, uint32_t text) {
    if (CHenchmanInfo* follower = GetHenchmanInfo(slot))
        follower->m_nLockStrRef = text;
}

void CPlayerCreature::SetHenchmanPortraitType(int slot, int type) {
    if (CHenchmanInfo* follower = GetHenchmanInfo(slot))
        follower->m_nPortType = type;
}

CResRef CPlayerCreature::GetHenchmanPortrait(int slot, int form) const {
    if (!GetHenchmanInfo(slot))
        return {};
    // The picture comes from the form's own slot, but the suffix is worked out from the slot and
    // form that were asked for, since the selection is kept under those.
    CResRef portrait = m_aHenchmen[SlotOfForm(slot, form)].m_Portrait;
    return portrait += PortraitSuffix(*this, slot, form);
}

uint32_t CPlayerCreature::GetHenchmanDecription(int slot) const {
    return GetHenchmanInfo(slot) ? m_aHenchmen[slot].m_nDescStrRef : 0;
}

CExoString CPlayerCreature::GetHenchmanQuote(int slot, int form) const {
    if (GetHenchmanInfo(slot))
        return m_aHenchmen[SlotOfForm(slot, form)].m_sQuote;
    CExoDebug::Assert(__LINE__, __FILE__, "CPlayerCreature::GetHenchmanQuote(): Invalid henchman index.");
    return {};
}

// The copy is saved with the player, and so travels with him.
bool CPlayerCreature::AcquireHenchmanStore() {
    // The result tells whether the area has such a store, not whether the copy was made. The copy
    // gets a tag of its own, which keeps it apart from the placed store.
    CGameObject* placed = Objects().GetObjectByTag("j00h_henchstore", 0, ObjectType::Store);
    if (!placed)
        return false;
    if (CGameObject* copy = Objects().CreateDynamicGameObject(placed->m_cTemplateResRef, ObjectType::Store)) {
        copy->Activate();
        copy->AsCStore()->CopyStore(placed->AsCStore());
        copy->SetTag(HenchmanStoreTag);
    }
    return true;
}
