// How a creature's styles grow: by the options bought for them, and by the table of the followers' styles.

#include "core/formats/C2DA.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/combat/styles/StyleSheet.h"
#include "game/creatures/CCreature.h"
#include "game/effects/CGameEffect.h"
#include "platform/services/Achievements.h"

namespace {

constexpr int LevelUpRows = 12;
constexpr int OptionsPerRow = 5;
constexpr int FirstOptionColumn = 2;
constexpr int MasterLevel = 16;
constexpr int StyleMasterAchievement = 18;

// The table of style advances. Each of its three effects has columns for its row, its amount and its value.
enum class AdvanceColumn {
    Effect1 = 3,
    Effect2 = 6,
    Effect3 = 9,
    Advances = 12,
    Weapon = 13,
    Name = 14,
    Description = 15
};

void ReadFollowerValues(const TableRow& row, CStyleDescriptor& style) {
    const std::pair<const char*, float&> factors[] = {
        {"HEALTHMOD", style.m_fStyleHealthMod}, {"CHIMOD", style.m_fStyleChiMod},
        {"FOCUSMOD", style.m_fStyleFocusMod},   {"DRUNKMOD", style.m_fStyleDrunkMod},
        {"HEALTHOPP", style.m_fStyleHealthOpp}, {"CHIOPP", style.m_fStyleChiOpp},
        {"FOCUSOPP", style.m_fStyleFocusOpp},   {"DRUNKOPP", style.m_fStyleDrunkOpp},
        {"EFFECTOPP", style.m_fStyleEffectOpp}, {"HEALTHBLK", style.m_fStyleHealthBlk},
        {"CHIBLK", style.m_fStyleChiBlk},       {"FOCUSBLK", style.m_fStyleFocusBlk},
        {"DRUNKBLK", style.m_fStyleDrunkBlk},   {"EFFECTBLK", style.m_fStyleEffectBlk},
        {"SPEEDMULT", style.m_fSpeedMult}};
    for (const auto& [column, value] : factors)
        value = row.Float(column, value);

    style.m_nStyleLevel = static_cast<uint8_t>(row.Int("LEVEL", style.m_nStyleLevel));
    style.m_nStyleAdvanceInfo = row.Int("ADVANCEINFO");
    style.m_nVisualEffect = row.Int("VISUALEFFECT", style.m_nVisualEffect);
    if (row.Has("HEALSPEED"))
        style.m_fHealSpeed = static_cast<float>(row.Int("HEALSPEED"));
    if (row.Has("CHIHEALCOST"))
        style.m_fChiHealCost = static_cast<float>(row.Int("CHIHEALCOST"));
}

} // namespace

void CCreature::SetCurrentStyleLevel(uint8_t level) {
    m_nCurrentStyleIndex = std::max(m_nCurrentStyleIndex, 0);
    GetCurrentStyleDescriptor()->m_nStyleLevel = level;
    if (!IsPlayer() && IsInCombatMode())
        m_pCombatAI->Initialize();
}

void CCreature::AddStyleFrom2DA(int row, const C2DA* table) {
    C2DA followerStyles;
    if (!table) {
        followerStyles.SetResRef("henchstyles");
        followerStyles.Load2DArray();
        table = &followerStyles;
    }
    const TableRow values(table, row);
    const int style = values.Int("ID", NoStyle);
    if (style < 0 || GetHasStyle(style))
        return;

    CStyleDescriptor& added = *m_lstStyles.emplace_back(std::make_unique<CStyleDescriptor>());
    added.Init(style, static_cast<uint8_t>(values.Int("SCHOOL")), GetAppearanceType());
    ReadFollowerValues(values, added);
    m_nCurrentStyleIndex = static_cast<int>(m_lstStyles.size()) - 1;
}

void CCreature::RemoveNon2daStyles(int row, const C2DA* table) {
    if (!table)
        return;
    const int kept = TableRow(table, row).Int("ID");
    for (int index = 0; index < std::ssize(m_lstStyles); ++index) {
        if (const int style = GetStyle(index); style != kept && style != NoStyle)
            RemoveStyle(style);
    }
}

void CCreature::ApplyStyleLevelUp(CStyleDescriptorSimple* style, const CStyleDescriptorSimple* target,
                                  const C2DA* levelUpTable) {
    const uint64_t bought = target->m_nStyleLevelInfo & ~style->m_nStyleLevelInfo;
    for (int bit = 0; bit < LevelUpRows * OptionsPerRow; ++bit) {
        if (!(bought >> bit & 1))
            continue;
        const TableRow options(levelUpTable, bit / OptionsPerRow);
        ApplyStyleLevelUpRow(style, options.Int(FirstOptionColumn + bit % OptionsPerRow, -1));
        ++style->m_nStyleLevel;
    }
    if (IsPlayer() && style->m_nStyleLevel >= MasterLevel)
        Achievements_UnlockAchievement(StyleMasterAchievement);
    style->m_nStyleLevelInfo = target->m_nStyleLevelInfo;
}

void CCreature::ApplyStyleLevelUpRow(CStyleDescriptorSimple* style, int row) {
    using enum AdvanceColumn;
    const TableRow advance(RulesTable::StyleAdvances, row);
    style->m_nStyleAdvanceInfo |= advance.Int(Advances);
    style->m_nNameRef = advance.Int(Name, style->m_nNameRef);
    style->m_nDescRef = advance.Int(Description, style->m_nDescRef);
    if (advance.Has(Weapon))
        style->m_sWeaponRef = advance.Text(Weapon);

    for (const AdvanceColumn first : {Effect1, Effect2, Effect3}) {
        auto effect = CCampaign::Create2DAEffect(advance.Int(first));
        if (!effect)
            continue;
        const int amountColumn = static_cast<int>(first) + 1, valueColumn = amountColumn + 1;
        effect->SetInteger(0, style->m_nStyleId);
        effect->SetFloat(0, advance.Float(amountColumn));
        effect->m_nRowIndex = advance.Int(valueColumn, effect->m_nRowIndex);
        ApplyEffect(std::move(effect));
    }
}

void CCreature::CheckForStyleInitialization() {
    for (size_t index = 0; index < m_lstStyles.size(); ++index) {
        CStyleDescriptor& style = *m_lstStyles[index];
        if (!style.IsValid() || !style.m_nFillByChoices)
            continue;
        // The options are copied first, since Init forgets them.
        const CStyleDescriptorSimple bought = style;
        style.Init(style.m_nStyleId, style.m_nStyleSchool, GetAppearanceType());
        const auto table = LoadStyleSheet(GroupOfStyle(style.m_nStyleId), StyleSheet::LevelUps);
        ApplyStyleLevelUp(&style, &bought, table.get());
        style.LoadWeaponDefinition();
        style.m_nFillByChoices = 0;
    }
}
