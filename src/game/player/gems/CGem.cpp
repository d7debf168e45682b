/*
 * Fills a gem from its definition and its row of the table of items, saves and loads it, and turns
 * its list of effects into game effects on a player. Setting and removing a gem both go through
 * ApplyGemEffect or the player's own list of effects, and both rely on the type and value stored
 * in the gem. A load takes the general data from the tables again and the effects from the save.
 */
#include "game/player/gems/CGem.h"

#include "core/base/CExoDebug.h"
#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/CFocus.h"
#include "game/effects/CGameEffect.h"
#include "game/effects/CGameObject_Effects.h"
#include "game/player/CPlayerCreature.h"
#include "game/player/gems/CGemRepository.h"
#include "game/world/SavedFields.h"

#include <algorithm>

namespace {

constexpr uint32_t GemStructId = 0;

// False, with the gem left as it was, while the application or its repository doesn't exist.
bool FindDefinition(int gemIndex, CGem* out) {
    return g_pAppBase && g_pAppBase->m_pGemRepository && g_pAppBase->m_pGemRepository->GetGemByIndex(gemIndex, out);
}

void ApplyGemEffect(CPlayerCreature& player, int row, int value, float seconds) {
    auto effect = CCampaign::Create2DAEffect(row, value);
    // A row that gives no effect is reported and skipped, and the gem's other effects are still
    // applied.
    if (!effect) {
        CExoDebug::Assert(__LINE__, __FILE__, "Bad effect tag in CGem's m_EffectList.");
        return;
    }
    effect->SetCreator(player.GetId());
    effect->m_fOverrideDuration = seconds;
    // It lasts while the gem is set, and so longer than a fight.
    if (effect->GetDurationType() == CGameEffect::DURATION_TYPE_PERMANENT)
        effect->SetDurationType(CGameEffect::DURATION_TYPE_EQUIPPED);
    // The flag is raised for this one call only. The early return above comes before it, so it
    // can't stay raised.
    player.m_cFocus->m_bLends = true;
    player.ApplyEffect(std::move(effect));
    player.m_cFocus->m_bLends = false;
}

} // namespace

CGem::CGem(int gemIndex) {
    // The result may be ignored: without a definition the gem keeps its defaults, with NoGem as
    // its index.
    FindDefinition(gemIndex, this);
}

void CGem::SetModel(const CExoString& model) {
    m_sModel = model.IsEmpty() ? "IW_groundpile" : model;
}

void CGem::ReadItem(int itemRow) {
    const TableRow item(RulesTable::Items, itemRow);
    m_nItemId = itemRow;
    m_nGemIndex = item.Int(ItemColumn::Row);
    m_nCost = item.Int(ItemColumn::Cost);
    SetModel(item.Text(ItemColumn::Model));
    m_nNameStrRef = item.Int(ItemColumn::Name);
    m_nDescStrRef = item.Int(ItemColumn::Description);
    m_Icon = item.Text(ItemColumn::Icon);
}

int CGem::Save(CResGFF* file, CResStruct* owner) const {
    SavedFields gem = SavedFields(file, owner).AddStruct("Gem", GemStructId);
    if (!gem.Exists())
        return 0;
    // Of the general data only the item's row is saved, in 16 bits, so it has to lie between 0 and
    // 65535.
    gem.Write("ItemID", static_cast<uint16_t>(m_nItemId));
    auto effect = m_EffectList.begin();
    for (SavedFields& element : gem.AddList("GemsEffectList", m_EffectList.size(), GemStructId)) {
        element.Write("GemsEffectType", static_cast<uint32_t>(effect->m_nType));
        // Negative values survive the unsigned field: -5 is written as 4294967291, and the cast in
        // Load turns it back into -5.
        element.Write("GemsEffectValue", static_cast<uint32_t>(effect->m_nValue));
        element.WriteAlways("GemsEffectCurValue", static_cast<uint32_t>(effect->m_nCurrentValue));
        element.WriteAlways("GemsEffectDuration", effect->m_fDuration);
        ++effect;
    }
    return 1;
}

// The effects are the saved ones, so that taking the gem out undoes what setting it did, even after the rules
// have changed.
int CGem::Load(CResGFF* file, CResStruct* owner) {
    const SavedFields gem = SavedFields(file, owner).GetStruct("Gem");
    // This is how an empty slot is told from a gem: the 0 makes the amulet leave the slot null.
    if (!gem.Has("GemsEffectList"))
        return 0;
    const int item = gem.Value<uint16_t>("ItemID");
    // The definition comes first and the item's row second, so the row has the last word on index,
    // texts, icon, model and price.
    FindDefinition(TableRow(RulesTable::Items, item).Int(ItemColumn::Row), this);
    ReadItem(item);

    // The definition may have brought effects of its own, which would otherwise stand beside the
    // saved ones.
    m_EffectList.clear();
    for (const SavedFields& element : gem.GetList("GemsEffectList")) {
        // It also serves as the current value where none was saved, so such a gem counts as
        // unused.
        const auto value = element.Value<uint32_t>("GemsEffectValue");
        m_EffectList.push_back({
            .m_nType = static_cast<int32_t>(element.Value<uint32_t>("GemsEffectType")),
            .m_nValue = static_cast<int32_t>(value),
            .m_nCurrentValue = static_cast<int32_t>(element.Value("GemsEffectCurValue", value)),
            .m_fDuration = element.Value<float>("GemsEffectDuration"),
        });
    }
    return 1;
}

void CGem::OnEquip(CPlayerCreature* player) const {
    // The full value is applied, not the current one. OnUnequip looks for the same type and value,
    // so neither may change while the gem is set.
    for (const CGemEffect& effect : m_EffectList)
        ApplyGemEffect(*player, effect.m_nType, effect.m_nValue, effect.m_fDuration);
}

// An effect that stays is removed, and a change that was made at once is made again backwards.
void CGem::OnUnequip(CPlayerCreature* player) const {
    for (const CGemEffect& effect : m_EffectList) {
        // The kind is read from the rules, not from the gem. An instantaneous effect of 5 is
        // undone by applying -5; for a kind other than these two nothing is done here.
        const int kind = TableRow(RulesTable::Effects, effect.m_nType).Int("DurationType");
        if (kind == CGameEffect::DURATION_TYPE_PERMANENT)
            player->m_pEffects->RemoveEffect(player->m_pEffects->Find2DAEffect(effect.m_nType, effect.m_nValue));
        else if (kind == CGameEffect::DURATION_TYPE_INSTANTANEOUS)
            ApplyGemEffect(*player, effect.m_nType, FloatToInt(-static_cast<double>(effect.m_nValue)), 0);
    }
}

bool CGem::CheckIsUsed() const {
    // One effect below its full value is enough, such as 7 left of 10. A gem without effects is
    // never used.
    return std::ranges::any_of(m_EffectList,
                               [](const CGemEffect& effect) { return effect.m_nCurrentValue < effect.m_nValue; });
}

bool CGem::IsCombatOnly() const {
    // Looked up in the rules at each call, so it needs no field in the save.
    return TableRow(RulesTable::Gems, m_nGemIndex).Int("CombatOnly") > 0;
}
