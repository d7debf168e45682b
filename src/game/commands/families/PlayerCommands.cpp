// The player and the followers.

#include "core/base/CExoDebug.h"
#include "engine/animation/AnimRun.h"
#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/CCombatLog.h"
#include "game/commands/families/Families.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/TableRow.h"
#include "game/world/things/CArtPlaceable.h"

namespace {

using Form = std::optional<int32_t>;

// Null for a null object and for one that isn't a player creature, so the commands below need no
// separate test for either.
CPlayerCreature* AsPlayer(CGameObject* object) {
    return object ? object->AsCPlayerCreature() : nullptr;
}

// --- The player's record

const CGameObject* ExecuteCommandGetPlayer() {
    // Null while there is no player, a case that the other commands here test for before they
    // touch the record.
    return Player();
}

bool ExecuteCommandGetIsPC(CGameObject* object) {
    return AsPlayer(object) != nullptr;
}

int32_t ExecuteCommandGetXP() {
    // The record holds an unsigned number, while scripts get a signed one. Without a player the
    // answer is 0.
    return Player() ? static_cast<int32_t>(Player()->m_nExperience) : 0;
}

void ExecuteCommandSetXP(int32_t experience) {
    // Zero is allowed, but a negative number must stop here, since the cast would turn -1 into
    // 4294967295.
    if (Player() && experience >= 0)
        Player()->SetCurrentExperience(static_cast<uint32_t>(experience));
}

void ExecuteCommandGiveXPToPlayer(int32_t amount) {
    // Unlike SetXP, this adds to what the player has, and zero is refused along with negative
    // amounts. The row tells the combat log that the experience came from a script.
    if (Player() && amount > 0)
        Player()->AddCurrentExperience(static_cast<uint32_t>(amount), CombatLogRow::ScriptExperience);
}

int32_t ExecuteCommandGetGold(CGameObject* owner) {
    // Two kinds of owner have gold, each in a field of its own: the player creature and the
    // placeable. Any other object, or none, has 0.
    if (const CPlayerCreature* player = AsPlayer(owner))
        return static_cast<int32_t>(player->GetMoney());
    return owner && owner->AsCArtPlaceable() ? owner->AsCArtPlaceable()->m_nGold : 0;
}

void ExecuteCommandGiveGoldToPlayer(int32_t amount, std::optional<bool> feedback) {
    // Feedback is off unless the script asks for it.
    if (Player() && amount > 0)
        Player()->AddMoney(static_cast<uint32_t>(amount), feedback.value_or(false));
}

void ExecuteCommandTakeGoldFromPlayer(int32_t amount) {
    // A negative amount would become a huge unsigned one, so it is dropped before the cast. What
    // happens when the player has less than the amount is left to SubtractMoney.
    if (Player() && amount > 0)
        Player()->SubtractMoney(static_cast<uint32_t>(amount));
}

int32_t ExecuteCommandGetAbilityScore(CGameObject* object, int32_t ability) {
    // The order is the scripts' numbering: 0 is Body, 1 is Mind and 2 is Spirit. Reordering the
    // list would change what existing scripts read.
    constexpr Stat Abilities[] = {Stat::Body, Stat::Mind, Stat::Spirit};
    const CPlayerCreature* player = AsPlayer(object);
    // std::ssize is signed, so both comparisons work on signed numbers, and -1 or 3 gives 0
    // instead of reading outside the list. The score is the base value of the stat.
    return player && ability >= 0 && ability < std::ssize(Abilities) ? player->GetStatBase(Abilities[ability])
                                                                     : 0;
}

// The byte to read is a template argument, so one body serves both the class and the level, each
// under its own command number. An object that isn't a player gives -1.
template <uint8_t CPlayerCreature::*Value>
int32_t ExecuteCommandGetClassInformation(CGameObject* object) {
    return AsPlayer(object) ? AsPlayer(object)->*Value : -1;
}

int32_t ExecuteCommandGetUnspentStatPoints() {
    return Player() ? static_cast<int32_t>(Player()->m_nUnassignedPoints) : 0;
}

int32_t ExecuteCommandGetUnspentStylePoints() {
    return Player() ? Player()->m_cStyleMapping.m_nAvailablePoints : 0;
}

int32_t ExecuteCommandGetGemInAmulet(int32_t gem) {
    return Player() ? Player()->m_cAmulet.GetGemCount(gem) : 0;
}

int32_t ExecuteCommandGetGoodEvilValue(CGameObject* object) {
    // The answer is -1 when the object isn't a player.
    return AsPlayer(object) ? AsPlayer(object)->m_nAlignment : -1;
}

void ExecuteCommandSetGoodEvilValue(CGameObject* object, int32_t value) {
    if (CPlayerCreature* player = AsPlayer(object))
        player->SetAlignment(value);
}

int32_t ExecuteCommandGetPCAlignment() {
    // The player's real alignment isn't looked at: each call logs a warning and answers neutral,
    // so old scripts run on.
    CExoDebug::Warning(__LINE__, __FILE__,
                       "GetPCAlignment command should not be used! Use GetGoodEvilValue instead.");
    return CCreature::NeutralAlignment;
}

void ExecuteCommandSetPCAlignment(int32_t) {
    // The value is dropped, but the parameter stays, so the command still has the form that
    // scripts call.
    CExoDebug::Warning(__LINE__, __FILE__, "SetPCAlignment Command has been removed! Use SetGoodEvilValue");
}

// --- Followers. The player's own functions put up with any slot and form.

// Scripts know the byte for "none" as -1.
int32_t FromByte(uint8_t value) {
    // Other values pass unchanged, so slot 2 stays 2.
    return value == CPlayerCreature::NoHenchman ? -1 : value;
}

int32_t ExecuteCommandGetSelectedHenchman() {
    return Player() ? FromByte(Player()->m_nSelectedHenchman) : -1;
}

int32_t ExecuteCommandGetSelectedHenchmanSubtype() {
    // Two different answers mean that there is nothing: 0 when no record is found for the selected
    // slot, and -1 when the record exists but its subtype is the byte for none.
    const CHenchmanInfo* info = Player() ? Player()->GetHenchmanInfo(Player()->m_nSelectedHenchman) : nullptr;
    return info ? FromByte(info->m_nCurSubtype) : 0;
}

void ExecuteCommandSetSelectedHenchman(int32_t slot, std::optional<CObjectId> waypoint,
                                       std::optional<CObjectId> reference, std::optional<bool> deactivateOld,
                                       Form form) {
    // What the script leaves out becomes form 0, empty ids and no deactivation of the old
    // follower. The casts keep the low byte, so a slot of -1 arrives as 255.
    if (Player())
        Player()->SetCurrentlySelectedHenchman(
            static_cast<uint8_t>(slot), static_cast<uint8_t>(form.value_or(0)),
            waypoint.value_or(CObjectId()), reference.value_or(CObjectId()), deactivateOld.value_or(false));
}

void ExecuteCommandLockCurrentHenchman(bool lock) {
    if (Player())
        Player()->LockCurrentHenchman(lock);
}

void ExecuteCommandActivateHenchman(int32_t slot, CObjectId reference, bool testLine, Form form) {
    // The names explain the two bare true values at the end of the call. Note that the player's
    // function takes testLine before the reference, while the script gives them the other way
    // round.
    constexpr bool WithoutEffect = true, DespiteLock = true;
    if (Player())
        Player()->ActivateHenchman(slot, form.value_or(0), {}, {}, testLine, reference, WithoutEffect,
                                   DespiteLock);
}

void ExecuteCommandDeactivateHenchman(int32_t slot) {
    if (Player())
        Player()->DeactivateHenchman(slot);
}

// The second argument is accepted and ignored; the form is the third.
int32_t ExecuteCommandGetHenchmanAvailable(int32_t slot, int32_t, Form form) {
    return Player() ? Player()->GetHenchmanAvailable(slot, form.value_or(0)) : 0;
}

int32_t ExecuteCommandGetHenchmanState(int32_t slot, Form form) {
    return Player() ? Player()->GetHenchmanState(slot, form.value_or(0)) : 0;
}

// Scripts give the row before the optional form, but the player's function wants the form first.
// All three are integers, so the compiler wouldn't notice a swap.
void ExecuteCommandSetHenchmanState(int32_t slot, int32_t row, Form form) {
    if (Player())
        Player()->SetHenchmanState(slot, form.value_or(0), row);
}

int32_t ExecuteCommandGetHenchmanLevel(int32_t slot) {
    // Without a player this gives -1, while the state and the availability give 0.
    return Player() ? Player()->GetHenchmanLevel(slot) : -1;
}

void ExecuteCommandSetHenchmanLevel(int32_t slot, int32_t level) {
    if (Player())
        Player()->SetHenchmanLevel(slot, level, true);
}

void ExecuteCommandSetHenchmanFollowPlayer(int32_t slot, bool follow) {
    if (Player())
        Player()->SetHenchmanFollowPlayer(slot, follow);
}

void ExecuteCommandSetHenchmanLockStrRef(int32_t slot, int32_t text) {
    // Scripts have signed integers only, so a text number of -1 arrives as 4294967295.
    if (Player())
        Player()->SetHenchmanLockStrRef(slot, static_cast<uint32_t>(text));
}

void ExecuteCommandSetHenchmanPortraitType(int32_t slot, int32_t type) {
    if (Player())
        Player()->SetHenchmanPortraitType(slot, type);
}

void ExecuteCommandSetHenchmanAppearance(int32_t appearance, std::optional<int32_t> givenSlot) {
    // Both constants are passed on as -1 and are named here for what that value asks of Transform
    // and PlayAnimation.
    constexpr int TemplatesHead = -1;
    constexpr float UsualBlend = -1;
    CPlayerCreature* player = Player();
    if (!player)
        return;
    // Without a slot the command means the selected follower.
    const int slot = givenSlot.value_or(player->m_nSelectedHenchman);
    CCreature* follower = player->GetHenchmanObject(slot);
    // The follower's own appearance counts from the next time that it appears.
    const bool known =
        appearance == CHenchmanInfo::OwnAppearance || TableRow(RulesTable::Appearance, appearance).Exists();
    // The row is checked before anything changes, so an unknown appearance, or a follower that
    // isn't there or isn't active, leaves both the record and the creature as they were.
    if (!follower || !follower->IsActive() || !known)
        return;
    // The choice goes into the follower's record as well as onto the creature, so the two agree.
    player->GetHenchmanInfo(slot)->m_nCurrAppearance = appearance;
    follower->Transform(appearance, TemplatesHead);
    // The body is fetched after Transform, so the animation plays on the one that the creature has
    // from now on.
    if (Gob* body = follower->GetBodyModel())
        body->PlayAnimation("pause", 1, AnimFlag::PlayOnce, 0, UsualBlend, nullptr);
}

void ExecuteCommandTransformHenchman(int32_t from, int32_t to) {
    if (Player())
        Player()->TransformHenchman(from, to);
}

void ExecuteCommandPolymorphPlayerToHenchman(int32_t slot) {
    if (!Player())
        return;
    // The flag is set for exactly as long as the call below runs. Any new way out of this function
    // must come before this line or clear the flag first, or it would stay set.
    g_bInHenchmanPolymorph = true;
    Campaign()->PolymorphPlayerToHenchman(slot);
    g_bInHenchmanPolymorph = false;
}

} // namespace

void AddPlayerCommands(CommandTable& table) {
    table.Add(548, ExecuteCommandGetPlayer);
    table.Add(217, ExecuteCommandGetIsPC);
    table.Add(395, ExecuteCommandGetXP);
    table.Add(394, ExecuteCommandSetXP);
    table.Add(393, ExecuteCommandGiveXPToPlayer);
    table.Add(418, ExecuteCommandGetGold);
    table.Add(322, ExecuteCommandGiveGoldToPlayer);
    table.Add(444, ExecuteCommandTakeGoldFromPlayer);
    table.Add(139, ExecuteCommandGetAbilityScore);
    // The two instantiations differ in the member that they read, which gives each number a
    // function of its own.
    table.Add(341, ExecuteCommandGetClassInformation<&CPlayerCreature::m_nClass>);
    table.Add(343, ExecuteCommandGetClassInformation<&CPlayerCreature::m_nLevel>);
    table.Add(1049, ExecuteCommandGetUnspentStatPoints);
    table.Add(1050, ExecuteCommandGetUnspentStylePoints);
    table.Add(157, ExecuteCommandGetGemInAmulet);
    table.Add(125, ExecuteCommandGetGoodEvilValue);
    table.Add(124, ExecuteCommandSetGoodEvilValue);
    table.Add(992, ExecuteCommandGetPCAlignment);
    table.Add(993, ExecuteCommandSetPCAlignment);

    table.Add(326, ExecuteCommandGetSelectedHenchman);
    table.Add(331, ExecuteCommandGetSelectedHenchmanSubtype);
    table.Add(327, ExecuteCommandSetSelectedHenchman);
    table.Add(321, ExecuteCommandLockCurrentHenchman);
    table.Add(309, ExecuteCommandActivateHenchman);
    table.Add(311, ExecuteCommandDeactivateHenchman);
    table.Add(306, ExecuteCommandGetHenchmanAvailable);
    table.Add(308, ExecuteCommandGetHenchmanState);
    table.Add(307, ExecuteCommandSetHenchmanState);
    table.Add(315, ExecuteCommandGetHenchmanLevel);
    table.Add(312, ExecuteCommandSetHenchmanLevel);
    table.Add(1045, ExecuteCommandSetHenchmanFollowPlayer);
    table.Add(292, ExecuteCommandSetHenchmanLockStrRef);
    table.Add(1019, ExecuteCommandSetHenchmanPortraitType);
    table.Add(299, ExecuteCommandSetHenchmanAppearance);
    table.Add(1054, ExecuteCommandTransformHenchman);
    table.Add(297, ExecuteCommandPolymorphPlayerToHenchman);
}
