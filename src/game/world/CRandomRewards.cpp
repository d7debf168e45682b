/*
 * Holds a purse of rewards and pays it out bit by bit. The purse is filled from a row of the
 * area's reward table or from the fields of a save. DoRewardPass works out the shares, takes them
 * off the totals, drops the piles and then pays the player, so a save made between passes stores
 * only what is left. Treasure and power-ups are both picked by the weighted Draw, from lists that
 * their own functions filter first.
 */
#include "game/world/CRandomRewards.h"

#include "core/formats/C2DA.h"
#include "game/Game.h"
#include "game/campaign/CCampaign.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/SavedFields.h"
#include "game/world/things/CGroundPile.h"
#include "platform/win32/runtime/Runtime.h"

namespace {

// Load picks the columns of a reward row with these numbers, so they have to agree with the order
// of columns in the table.
enum class RewardColumn {
    Experience = 0,
    Silver = 1,
    Treasure = 2,
    TreasureCap = 3,
    PowerUpClass = 4,
    PowerUpChance = 5,
    Refresh = 6,
    VictoryAnimation = 7,
    VictoryMusic = 8,
};

constexpr int PerCent = 100;
constexpr int MostTreasuresInPile = 8;
// The class to which every power-up belongs that has one.
constexpr const char* AnyClass = "any";

struct Chance {
    int item;
    int weight;
};

// NoItem when there is nothing to draw.
int Draw(const std::vector<Chance>& chances) {
    // Summed in 64 bits, since many large int weights could overflow an int.
    int64_t total = 0;
    for (const Chance& chance : chances)
        total += chance.weight;
    // With weights 3 and 5 the lot is 0 to 7. A lot of 4 becomes 1 after the first entry and -4
    // after the second, which is then drawn. An empty list falls through to NoItem.
    int64_t lot = total > 0 ? rand_wincompatible() % total : 0;
    for (const Chance& chance : chances)
        if ((lot -= chance.weight) < 0)
            return chance.item;
    return CGameObject_Inventory::NoItem;
}

int CostOf(int item) {
    return TableRow(RulesTable::Items, item).Int(ItemColumn::Cost);
}

int DrawTreasure(const C2DA& table, int budget) {
    std::vector<Chance> affordable;
    for (int index = 0; index < table.GetNumRows(); ++index) {
        const TableRow row(&table, index);
        const Chance chance{row.Int("Item", CGameObject_Inventory::NoItem), row.Int("Weight", 1)};
        // An item without a cost would use up none of the budget, and DropTreasure makes no pile
        // when nothing was spent.
        if (chance.weight > 0 && CostOf(chance.item) > 0 && CostOf(chance.item) <= budget)
            affordable.push_back(chance);
    }
    return Draw(affordable);
}

int DrawPowerUp(const CExoString& wantedClass) {
    std::vector<Chance> fitting;
    for (int item = 0; item < RowCount(RulesTable::Items); ++item) {
        if (GetItemType(item) != ItemType::PowerUp)
            continue;
        const CExoString itsClass = PowerUpOfItem(item).Text("Class");
        // This counts on CompareNoCase being true for equal text, unlike strcmp. All that fit get
        // the same weight.
        if (!itsClass.IsEmpty() && (wantedClass.CompareNoCase(itsClass) || wantedClass.CompareNoCase(AnyClass)))
            fitting.push_back({item, 1});
    }
    return Draw(fitting);
}

// Gives the cost of what was dropped.
int DropTreasure(CArea& area, const CGameObject& victim, int budget) {
    const C2DA* table = area.GetTreasureTable();
    CGameObject_Inventory items;
    int spent = 0;
    // Each draw sees only what the earlier ones left. From a budget of 100, an item of 60 leaves
    // 40 for the next; the loop ends when nothing fits, after eight items, or at once without a
    // table.
    for (int count = 0; table && count < MostTreasuresInPile; ++count) {
        const int item = DrawTreasure(*table, budget - spent);
        if (item == CGameObject_Inventory::NoItem)
            break;
        items.AddItem(static_cast<uint16_t>(item), 1, 1);
        spent += CostOf(item);
    }
    if (spent > 0) {
        CGroundPile& pile = area.AddGroundPile();
        pile.Init(&items, victim.GetPosition(), victim.GetOrientation());
        pile.Activate();
    }
    return spent;
}

void DropPowerUp(CArea& area, const CGameObject& victim, const CExoString& wantedClass) {
    const int item = DrawPowerUp(wantedClass);
    if (item == CGameObject_Inventory::NoItem)
        return;
    CGroundPile& pile = area.AddGroundPile();
    pile.Init(item, 1, victim.GetPosition(), victim.GetOrientation());
    pile.Activate();
}

// The fields of a save, each with the value that it has when it is missing.
template <class Rewards, class Visit>
void ForEachField(Rewards& rewards, Visit visit) {
    // Saving and loading both walk this list, so a label or default changed here changes for both.
    // The name isn't in it.
    visit("RRewardXP", rewards.m_nExperience, 0);
    visit("RRewardSilver", rewards.m_nSilver, 0);
    visit("RRewardTreasure", rewards.m_nTreasure, 0);
    visit("RRewardCap", rewards.m_nTreasureCap, 0);
    visit("RRewardPUpChance", rewards.m_nPowerUpChance, 0);
    visit("RRewardPUpClass", rewards.m_sPowerUpClass, CExoString());
    // A missing weight means a single pass that takes everything, though a new record starts at 0.
    visit("RRewardWeight", rewards.m_nWeight, 1);
    visit("RRewardRefresh", rewards.m_bRefresh, true);
    visit("RRewardWOver", rewards.m_bWeightOverride, false);
    // A save without this field gives an inactive record, though a new one starts active.
    visit("RRewardActive", rewards.m_bActive, false);
    visit("RRewardVictoryAnimation", rewards.m_nVictoryAnimation, CRandomRewards::UsualVictory);
    visit("RRewardVictoryMusic", rewards.m_nVictoryMusic, CRandomRewards::UsualVictory);
}

} // namespace

void CRandomRewards::Load(CGameObject* owner) {
    m_sName = owner->GetTag();
    // Without m_bRefresh the values stay as they are, for instance as a save left them. The row
    // sets the flag anew for the next call.
    if (const CArea* area = owner->GetArea(); area && m_bRefresh)
        Load(area->GetRewardTable(), m_sName);
}

void CRandomRewards::Load(const C2DA* table, const CExoString& label) {
    const TableRow row(table, table ? table->GetRowIndex(label) : -1);
    // A null table or an unknown label changes nothing, not even m_bActive. The weight is never
    // taken from the row.
    if (!row.Exists())
        return;
    m_nExperience = row.Int(RewardColumn::Experience);
    m_nSilver = row.Int(RewardColumn::Silver);
    m_nTreasure = row.Int(RewardColumn::Treasure);
    m_nTreasureCap = row.Int(RewardColumn::TreasureCap);
    m_sPowerUpClass = row.Text(RewardColumn::PowerUpClass);
    m_nPowerUpChance = row.Int(RewardColumn::PowerUpChance);
    m_bRefresh = row.Int(RewardColumn::Refresh);
    m_nVictoryAnimation = row.Int(RewardColumn::VictoryAnimation, UsualVictory);
    m_nVictoryMusic = row.Int(RewardColumn::VictoryMusic, UsualVictory);
    m_bActive = true;
}

void CRandomRewards::SaveFields(SavedFields& fields) const {
    ForEachField(*this, [&](GffLabel label, const auto& value, auto usual) { fields.Write(label, value, usual); });
}

void CRandomRewards::LoadFields(const SavedFields& fields) {
    ForEachField(*this, [&](GffLabel label, auto& value, auto usual) { fields.Read(label, value, usual); });
}

void CRandomRewards::DoRewardPass(CGameObject* victim, int passes) {
    CPlayerCreature* player = Player();
    if (!m_bActive || !player || Campaign()->m_bBlockRewards || passes <= 0)
        return;
    // Who comes late, when all has been shared out, still leaves what treasure remains.
    const bool isShared = m_nWeight > 0;
    // Rounds down, and the last pass gets the rest: 100 over a weight of 3 pays 33, then 33 of 67,
    // then 34. Capping the passes at the weight keeps a share within its total, and the product is
    // 64 bits wide so that it can't overflow.
    const auto shareOf = [&](int total) {
        return static_cast<int>(int64_t{std::max(total, 0)} * std::min(passes, m_nWeight) / m_nWeight);
    };
    const int experience = isShared ? shareOf(m_nExperience) : 0;
    const int silver = isShared ? shareOf(m_nSilver) : 0;
    const int treasure = isShared ? shareOf(m_nTreasure) : m_nTreasure;
    m_nExperience -= experience;
    m_nSilver -= silver;
    // This must follow the shares, which divide by the old weight. It may fall below 0, which
    // isShared treats like 0.
    m_nWeight -= passes;

    if (CArea* area = ActiveArea(); area && victim && victim->GetCGameObject_Positional()) {
        // Only the cost of what really dropped is taken off. If a share of 50 buys items for 40,
        // the other 10 stay for later passes.
        m_nTreasure -=
            DropTreasure(*area, *victim, m_nTreasureCap > 0 ? std::min(treasure, m_nTreasureCap) : treasure);
        // The roll is 0 to 99, so a chance of 25 wins on 0 to 24 and 100 always wins. It is made
        // once a call, however many passes that covers.
        if (m_nPowerUpChance > 0 && rand_wincompatible() % PerCent < m_nPowerUpChance)
            DropPowerUp(*area, *victim, m_sPowerUpClass);
    }
    if (silver > 0)
        player->AddMoney(silver, true);
    if (experience > 0)
        player->AddCurrentExperience(experience, CombatLogRow::KillExperience);
}
