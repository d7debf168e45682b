/*
 * Fills a creature's copy of a fighting style from the style groups and the rules tables, and
 * makes the models and trees of its weapons. Resistances are a list searched by kind, and one set
 * of stat numbers reaches both them and the plain factors. Weapons take two steps:
 * LoadWeaponDefinition notes names and counts, and LoadWeapon builds from these notes alone. The
 * weapon sets sit behind shared pointers, so releasing or reloading them in one descriptor leaves
 * its copies with what they had.
 */
#include "game/combat/styles/CStyleDescriptor.h"

#include "core/base/CExoDebug.h"
#include "core/formats/C2DA.h"
#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/animation/CAnimBase.h"
#include "game/combat/CCdTree.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/creatures/CCreature.h"
#include "game/world/CRules.h"

#include <algorithm>

namespace {

constexpr int NoResistance = -1;
// More than a figure has hooks for. A damaged save may ask for any number.
constexpr int MostWeapons = 16;

int ResistanceIdOf(RulesTable table, int row) {
    return TableRow(table, row).Int("ResistanceID", NoResistance);
}

const CStyleGroup& GroupOrEmpty(int style) {
    static const CStyleGroup empty;
    const CStyleGroup* group = FindStyleGroup(style);
    return group ? *group : empty;
}

} // namespace

// Members are destroyed in reverse order, so the trees go before the models they were built from.
struct CStyleDescriptor::Weapons {
    // Null for a count of 0 or less. `loaded` becomes false when a weapon fails.
    static std::shared_ptr<Weapons> Load(const CResRef& model, int count, bool& loaded) {
        if (count <= 0)
            return nullptr;
        auto weapons = std::make_shared<Weapons>();
        // A count of 20 is cut to 16. The vector gets its full size at once, so no tree moves
        // after it is built.
        weapons->trees = std::vector<CCdTree>(std::min(count, MostWeapons));
        for (CCdTree& tree : weapons->trees) {
            CAnimBase& weapon = *weapons->models.emplace_back(std::make_unique<CAnimBase>());
            // A model that fails skips its tree but the loop goes on; one failure is enough to
            // leave `loaded` false.
            loaded &= weapon.LoadModel(model) && tree.BuildUnknown(static_cast<Gob*>(weapon.GetModel()), 1);
        }
        return weapons;
    }

    std::vector<std::unique_ptr<CAnimBase>> models;
    std::vector<CCdTree> trees;
};

void CStyleDescriptorSimple::Init(int style, uint8_t school) {
    // Starting from a fresh object resets whatever isn't copied below, for example the level to 1.
    // CStyleDescriptor::Init replaces the secondary weapons kept here with the group's.
    CStyleDescriptorSimple fresh;
    fresh.m_nStyleId = style;
    fresh.m_nStyleSchool = school;
    fresh.m_nSecWeaponCount = m_nSecWeaponCount;
    fresh.m_sSecWeaponRef = m_sSecWeaponRef;
    fresh.m_nFillByChoices = m_nFillByChoices;
    fresh.TakeGroupValues();
    *this = std::move(fresh);
}

void CStyleDescriptorSimple::TakeGroupValues() {
    const CStyleGroup& group = GroupOrEmpty(m_nStyleId);
    m_fHealSpeed = group.m_fHealSpeed;
    m_fChiHealCost = group.m_fChiHealCost;
    m_nNameRef = static_cast<int32_t>(group.m_nNameRef);
    m_nDescRef = static_cast<int32_t>(group.m_nDescRef);
    group.m_refIcon.CopyToString(m_sIconRef);
    m_nDuration = group.m_nDuration;
    m_nWeaponCount = group.m_nWeaponCount;
    group.m_refWeapon.CopyToString(m_sWeaponRef);
}

void CStyleDescriptorSimple::TakeGroupSecondaryWeapons() {
    const CStyleGroup& group = GroupOrEmpty(m_nStyleId);
    m_nSecWeaponCount = group.m_nSecWeaponCount;
    group.m_refSecWeapon.CopyToString(m_sSecWeaponRef);
}

int CStyleDescriptor::Init(int style, uint8_t school, int appearance) {
    CStyleDescriptorSimple::Init(style, school);
    const int ofAppearance = ResistanceIdOf(RulesTable::Appearance, appearance);
    // The appearance's row wins, and 0 is a real row. The style's own row is used only when the
    // appearance names none.
    TakeResistances(ofAppearance >= 0 ? ofAppearance : ResistanceIdOf(RulesTable::Styles, style));
    TakeGroupSecondaryWeapons();
    // Must come after both weapon names and counts are in place, since it copies them for
    // LoadWeapon.
    LoadWeaponDefinition();
    return LoadWeapon();
}

float* CStyleDescriptor::GetStatRef(StyleStat stat) {
    // In the order of StyleStat.
    float* const values[] = {&m_fStyleHealthMod, &m_fStyleChiMod,    &m_fStyleFocusMod, &m_fStyleDrunkMod,
                             &m_fStyleHealthOpp, &m_fStyleChiOpp,    &m_fStyleFocusOpp, &m_fStyleDrunkOpp,
                             &m_fStyleEffectOpp, &m_fStyleHealthBlk, &m_fStyleChiBlk,   &m_fStyleFocusBlk,
                             &m_fStyleDrunkBlk,  &m_fStyleEffectBlk, &m_fSpeedMult,     &m_fHealSpeed,
                             &m_fChiChMult,      &m_fRangeMult,      &m_fDurationMult,  &m_fAOEMult,
                             &m_fChiHealCost};
    const int number = static_cast<int>(stat);
    // Numbers from 21 to 999 name nothing and give null, while 1003 means the resistance of kind
    // 3.
    if (stat < StyleStat::FirstResistance)
        return number >= 0 && number < std::ssize(values) ? values[number] : nullptr;
    const int kind = number - static_cast<int>(StyleStat::FirstResistance);
    const auto found = std::ranges::find(m_lResistances, kind, &CStyleResist::m_nStyle);
    return found != m_lResistances.end() ? &found->m_fAmount : nullptr;
}

float* CStyleDescriptor::ModStat(StyleStat stat, float value, bool set) {
    if (float* field = GetStatRef(stat)) {
        *field = set ? value : *field + value;
        return field;
    }
    if (stat < StyleStat::FirstResistance)
        return nullptr;
    // A missing resistance starts at `value` whether it is set or added to: stat 1002 with 25
    // gives kind 2 an amount of 25, and adding 10 later makes it 35.
    m_lResistances.push_back({static_cast<int>(stat) - static_cast<int>(StyleStat::FirstResistance), value});
    return &m_lResistances.back().m_fAmount;
}

void CStyleDescriptor::TakeResistances(int row) {
    const C2DA* table = g_pRules->GetTable(RulesTable::Resistances);
    const TableRow amounts(table, row);
    // Column 0 holds no amount, so kind 0 stands in column 1, and a table of 5 columns has the
    // kinds 0 to 3.
    for (int kind = 0; table && kind + 1 < table->GetNumColumns(); ++kind) {
        // A 0 is passed over, so a kind that is already in the list keeps its amount. Other
        // amounts replace the old one and don't add up.
        if (const float amount = amounts.Float(kind + 1); amount != 0)
            ModStat(StyleStat(static_cast<int>(StyleStat::FirstResistance) + kind), amount, true);
    }
}

void CStyleDescriptor::ModifyResistanceBasedOnAppearance(int appearance) {
    TakeResistances(ResistanceIdOf(RulesTable::Appearance, appearance));
}

int CStyleDescriptor::GetResistances(int attackerStyle, CObjectId attacker) const {
    if (attackerStyle == CCreature::NoStyle)
        return 0;
    // Here the style is asked first and the attacker's appearance only when the style has no kind,
    // the reverse of the order in Init.
    int kind = ResistanceIdOf(RulesTable::Styles, attackerStyle);
    if (const CCreature* creature = kind < 0 ? FindCreature(attacker) : nullptr)
        kind = ResistanceIdOf(RulesTable::Appearance, creature->GetAppearanceType());
    const auto found = std::ranges::find(m_lResistances, kind, &CStyleResist::m_nStyle);
    return found != m_lResistances.end() ? FloatToInt(found->m_fAmount) : 0;
}

int CStyleDescriptor::LoadWeaponDefinition() {
    // A count of 0 takes the models away at once. With a higher count the old ones stay until
    // LoadWeapon replaces them.
    if (m_nWeaponCount <= 0)
        Release();
    m_LoadedWeaponRef = m_sWeaponRef;
    m_nLoadedWeaponCount = m_nWeaponCount;

    if (m_nSecWeaponCount <= 0)
        m_pSecWeapons.reset();
    m_LoadedSecWeaponRef = m_sSecWeaponRef;
    m_nLoadedSecWeaponCount = m_nSecWeaponCount;
    return 1;
}

int CStyleDescriptor::LoadWeapon() {
    bool loaded = true;
    // Both sets report into the same flag, so one failed secondary weapon costs the primary ones
    // too. Having no weapons to load counts as success.
    m_pWeapons = Weapons::Load(m_LoadedWeaponRef, m_nLoadedWeaponCount, loaded);
    m_pSecWeapons = Weapons::Load(m_LoadedSecWeaponRef, m_nLoadedSecWeaponCount, loaded);
    if (loaded)
        return 1;

    CExoDebug::Warning(__LINE__, __FILE__, "CStyleDescriptor::LoadWeapon(): Couldn't load model");
    FreeWeapon();
    // With the definition cleared, further calls make no primary weapons until
    // LoadWeaponDefinition notes them again.
    m_LoadedWeaponRef = CResRef();
    m_nLoadedWeaponCount = 0;
    return 0;
}

void CStyleDescriptor::Release() {
    m_pWeapons.reset();
}

int CStyleDescriptor::FreeWeapon() {
    Release();
    m_pSecWeapons.reset();
    return 1;
}

std::shared_ptr<const void> CStyleDescriptor::AddRef() const {
    // The two pointers are copied into a holder of their own, so the result isn't null even when
    // there are no weapons.
    return std::make_shared<std::array<std::shared_ptr<Weapons>, 2>>(std::array{m_pWeapons, m_pSecWeapons});
}

std::span<const std::unique_ptr<CAnimBase>> CStyleDescriptor::GetWeaponModels() const {
    // The span points into the shared set and doesn't keep it alive. Hold the result of AddRef if
    // LoadWeapon or FreeWeapon may run in the meantime.
    return m_pWeapons ? m_pWeapons->models : std::span<const std::unique_ptr<CAnimBase>>();
}

std::span<const std::unique_ptr<CAnimBase>> CStyleDescriptor::GetSecWeaponModels() const {
    return m_pSecWeapons ? m_pSecWeapons->models : std::span<const std::unique_ptr<CAnimBase>>();
}

std::span<CCdTree> CStyleDescriptor::GetWeaponCdTrees() const {
    // Constness stops at the shared pointer: a caller can change the trees through a const
    // descriptor, and its copies see the change.
    return m_pWeapons ? m_pWeapons->trees : std::span<CCdTree>();
}

std::span<CCdTree> CStyleDescriptor::GetSecWeaponCdTrees() const {
    return m_pSecWeapons ? m_pSecWeapons->trees : std::span<CCdTree>();
}
