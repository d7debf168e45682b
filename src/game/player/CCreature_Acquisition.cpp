/*
 * Gives a creature some pieces of an item, by the item's row in the items table. AcquireItem
 * limits the count, announces the item to its script and passes it on by kind. What follows often
 * depends on who receives it: the player's gems go into a list of their own and power-ups are used
 * up, while other creatures just keep both in the inventory. The kinds with a table of their own
 * are looked up there through RowOfKind.
 */
#include "game/Game.h"
#include "game/ai/CAIMaster.h"
#include "game/app/CGameOptions.h"
#include "game/campaign/CCampaign.h"
#include "game/commands/CScriptEvent.h"
#include "game/effects/CGameEffect.h"
#include "game/hud/floaties/CFloatyManager.h"
#include "game/player/CPlayerCreature.h"
#include "game/player/Gains.h"
#include "sound/CExoSound.h"

#include <algorithm>

namespace {

constexpr int AcquiredFloaty = 3;
constexpr int GemText = 41775;
constexpr int WeaponText = 41777;

// Each of an improvement's two effects has its value in the next column.
constexpr int ImprovementEffectColumns[] = {1, 3};

// The item's row in the table of its kind.
int RowOfKind(int item) {
    return TableRow(RulesTable::Items, item).Int(ItemColumn::Row);
}

// The creature is both the sender and the receiver of the event. The event is moved away, so it
// can't be used after the call.
void PostAcquisition(const CCreature& creature, int item, const CExoString& script) {
    CScriptEvent event(ScriptEventType::ItemAcquired);
    event.SetObjectID(0, creature.GetId());
    event.SetInteger(0, item);
    event.SetString(0, script);
    AIMaster().SignalEvent(creature.GetId(), creature.GetId(), std::move(event));
}

// No more can be had at once than a slot of the inventory holds.
uint8_t LimitCount(int count) {
    // Clamped before the cast, which would otherwise turn 300 into 44; negative counts become 0.
    return static_cast<uint8_t>(std::clamp<int>(count, 0, CInventorySlot::Unlimited));
}

void Keep(CCreature& creature, int item, int count, bool silent = false) {
    if (count > 0)
        creature.m_cInventory.AddItem(item, LimitCount(count), silent);
}

} // namespace

void CCreature::AcquireItem(int row, int count, bool silent) {
    count = LimitCount(count);
    if (count > 0)
        m_nAcquiredItem = row;
    // The script gets one event for each piece, posted before the piece is stored, and also for
    // kinds that are not stored at all.
    if (const CExoString script = TableRow(RulesTable::Items, row).Text(ItemColumn::Script); !script.IsEmpty())
        for (int i = 0; i < count; ++i)
            PostAcquisition(*this, row, script);

    switch (GetItemType(row)) {
    case ItemType::Gem:
        // The reward list gets the row once, whatever the count. AcquireGem is then told to be
        // silent, so a gem that comes this way shows no floating text and adds no history entry.
        if (CPlayerCreature* player = AsCPlayerCreature(); player && !silent)
            player->m_lstRewardItems.push_back(row);
        return AcquireGem(row, count, true);
    case ItemType::Weapon:
        return AcquireWeapon(row, count, silent);
    case ItemType::Plot:
        return Keep(*this, row, count);
    case ItemType::PowerUp:
        return AcquirePowerUp(row, count);
    case ItemType::MiniGameWeapon:
        return AcquireMGWeapon(row, count, silent);
    case ItemType::Improvement:
        return AcquireImprovement(row, count, silent);
    case ItemType::None:
    case ItemType::Morv:
    case ItemType::Spirit:
        return;
    }
}

void CCreature::AcquireGem(int row, int count, bool silent) {
    CPlayerCreature* player = AsCPlayerCreature();
    if (!player)
        return Keep(*this, row, count);
    // Each piece becomes a CGem of its own, made from the row in the gems' table and not from the
    // item's row.
    for (int i = 0; i < count; ++i)
        player->m_lstGems.push_back(std::make_unique<CGem>(RowOfKind(row)));
    if (silent)
        return;
    CFloatyManager::CreateFloatyTextFireAndForget(this, AcquiredFloaty, GemText);
    AddToHistory(CExoLocString(TableRow(RulesTable::Items, row).Int(ItemColumn::Name)));
}

void CCreature::AcquireWeapon(int row, int count, bool silent) {
    if (IsPlayer() && !silent)
        CFloatyManager::CreateFloatyTextFireAndForget(this, AcquiredFloaty, WeaponText);
    Keep(*this, row, count);
}

// The player uses a power-up at once.
void CCreature::AcquirePowerUp(int row, int count) {
    if (!IsPlayer())
        return Keep(*this, row, count);
    const TableRow powerUp(RulesTable::PowerUps, RowOfKind(row));
    // A power-up without a script does nothing for the player and isn't kept either.
    if (!powerUp.Has("script"))
        return;
    for (int i = 0; i < count; ++i) {
        // This is the script of the power-ups table; one from the items table has already been
        // posted by AcquireItem. Three pieces post three events and play the cue three times.
        PostAcquisition(*this, row, powerUp.Text("script"));
        if (powerUp.Has("SoundCue") && g_pExoSound)
            g_pExoSound->Play2DOneShotCue(powerUp.Text("SoundCue"));
    }
}

void CCreature::AcquireMGWeapon(int row, int count, bool silent) {
    if (!IsPlayer())
        return;
    // The options take the row of the kind's table, the inventory takes the item's row.
    Options().AddMGWeapon(RowOfKind(row));
    Keep(*this, row, count, silent);
}

void CCreature::AcquireImprovement(int row, int count, bool silent) {
    const TableRow improvement(RulesTable::Improvements, RowOfKind(row));
    for (const int column : ImprovementEffectColumns) {
        // Column 1 goes with the value in column 2, and column 3 with that in column 4. Other
        // creatures get no effect and only keep the item; for the player, an effect that comes
        // back null is skipped.
        auto effect =
            IsPlayer() ? CCampaign::Create2DAEffect(improvement.Int(column), improvement.Int(column + 1)) : nullptr;
        if (!effect)
            continue;
        // The creator and the duration have to be set before ApplyEffect, which takes the effect
        // over.
        effect->SetCreator(GetId());
        effect->SetDurationType(CGameEffect::DURATION_TYPE_INSTANTANEOUS);
        ApplyEffect(std::move(effect));
    }
    Keep(*this, row, count, silent);
}
