// Reads the tables of enemies, weapons and model scales.

#include "game/minigame/CMGObjManager.h"

#include "core/base/CExoDebug.h"
#include "core/base/Log.h"
#include "core/formats/C2DA.h"
#include "game/minigame/CMiniGame.h"
#include "game/world/TableRow.h"

namespace {

// Loads model scales, enemies and weapons from 2DA tables into vectors that are looked up by row
// number. LoadParams opens mgmodels first, because its scales are applied to the reticles and the
// first ship and then looked up for the enemy and weapon models. ReadTable serves both other
// tables: a RowReader walks the cells of a row, ReadEnemy or ReadWeapon turns them into a params
// object, and the reader's wholeness decides whether the table is kept. A missing mgmodels brings
// just a warning, while a missing or incomplete table of the other two makes loading fail.
enum class ModelColumn { Name = 0, Scale = 1 };

enum class EnemyColumn {
    Model = 1,
    Orientation = 2,
    HitPoints = 3,
    CollisionDamage = 4,
    PrimaryWeapon = 5,
    SecondaryWeapon = 6,
    DeathSound = 7,
    Score = 8,
    Allegiance = 9,
    Explosion = 10,
    EngineSound = 11,
    Element = 12,
};

// SPREAD shares its type with AIR_TO_AIR; ReadWeapon tells the two apart by setting m_bSpread.
constexpr std::pair<const char*, MGWeaponType> WeaponTypes[] = {
    {"AIR_TO_AIR", MGWeaponType::AirToAir},
    {"SPREAD", MGWeaponType::AirToAir},
    {"GROUND_ROCKET", MGWeaponType::GroundRocket},
    {"AIR_TO_GROUND", MGWeaponType::AirToGround},
    {"GROUND_TO_AIR", MGWeaponType::GroundToAir},
    {"BARREL", MGWeaponType::Barrel},
    {"MINE", MGWeaponType::Mine},
    {"EXPLOSION", MGWeaponType::Explosion},
    {"HOMING", MGWeaponType::Homing},
    {"TRACKING", MGWeaponType::Tracking},
    {"DOT", MGWeaponType::DamageOverTime},
    {"INVISIBILITY", MGWeaponType::Invisibility},
    {"FREEZE", MGWeaponType::Freeze},
    {"LIFE_DRAIN", MGWeaponType::LifeDrain},
    {"A2A_WEAPHOOK", MGWeaponType::AlongHook},
};

constexpr std::pair<const char*, CMGElement> Elements[] = {
    {"BODY", CMGElement::Body}, {"MIND", CMGElement::Mind}, {"SPIRIT", CMGElement::Spirit}};

template <class Value, size_t Count>
Value Lookup(const std::pair<const char*, Value> (&names)[Count], const CExoString& name, Value otherwise) {
    for (const auto& [known, value] : names)
        if (name == known)
            return value;
    return otherwise;
}

// Reads cells up to the first empty one, and leaves all later values as they are.
class RowReader {
public:
    RowReader(const C2DA& table, int row)
        : m_row(&table, row) {}

    bool IsWhole() const { return m_whole; }

    void Read(TableRow::Column column, int& value) { value = Has(column) ? m_row.Int(column) : value; }
    void Read(TableRow::Column column, float& value) { value = Has(column) ? m_row.Float(column) : value; }

    // A star stands for nothing.
    CExoString Text(TableRow::Column column) {
        // A star is a filled cell, so it yields an empty text without ending the row as an empty
        // cell would.
        const CExoString text = Has(column) ? m_row.Text(column) : CExoString();
        return text == "*" ? CExoString() : text;
    }

private:
    // Once a cell is missing, m_whole stays false and later columns aren't even asked. If an
    // enemy's Score is empty, its HitPoints are kept, but Allegiance and the columns read after it
    // count as empty too.
    bool Has(TableRow::Column column) { return m_whole = m_whole && m_row.Has(column); }

    TableRow m_row;
    bool m_whole = true;
};

int FindModel(const CExoString& name, const C2DA* models) {
    // With no table the loop is skipped and NoRow is returned. For a name listed twice the first
    // row counts.
    for (int row = 0; models && row < models->GetNumRows(); ++row)
        if (TableRow(models, row).Text(ModelColumn::Name).CompareNoCase(name))
            return row;
    return NoRow;
}

float ScaleOf(const CExoString& model, const C2DA* models) {
    return TableRow(models, FindModel(model, models)).Float(ModelColumn::Scale, 1);
}

// The order of the reads matters, since the first gap cuts off those that follow it, wherever
// their columns lie. Numbers that aren't read stay at the defaults of CMGEnemyParams.
CMGEnemyParams ReadEnemy(RowReader& row) {
    CMGEnemyParams enemy;
    enemy.m_sModel = row.Text(EnemyColumn::Model);
    row.Read(EnemyColumn::Orientation, enemy.m_nOrientation);
    row.Read(EnemyColumn::HitPoints, enemy.m_nHitPoints);
    row.Read(EnemyColumn::CollisionDamage, enemy.m_nCollisionDamage);
    row.Read(EnemyColumn::PrimaryWeapon, enemy.m_nPrimaryWeapon);
    row.Read(EnemyColumn::SecondaryWeapon, enemy.m_nSecondaryWeapon);
    enemy.m_sDeathSound = row.Text(EnemyColumn::DeathSound);
    row.Read(EnemyColumn::Score, enemy.m_nScore);
    row.Read(EnemyColumn::Allegiance, enemy.m_nAllegiance);
    enemy.m_sExplosion = row.Text(EnemyColumn::Explosion);
    enemy.m_sEngineSound = row.Text(EnemyColumn::EngineSound);
    enemy.m_eElement = Lookup(Elements, row.Text(EnemyColumn::Element), CMGElement::None);
    return enemy;
}

CMGWeaponParams ReadWeapon(RowReader& row) {
    using Column = MGWeaponColumn;
    CMGWeaponParams weapon;
    // A weapon needs no model, so an empty cell there doesn't end the row.
    weapon.m_sModel = RowReader(row).Text(Column::Model);
    const CExoString type = row.Text(Column::Type);
    weapon.m_eType = Lookup(WeaponTypes, type, MGWeaponType::Unknown);
    weapon.m_bSpread = type == "SPREAD";
    row.Read(Column::FireDelay, weapon.m_fFireDelay);
    row.Read(Column::Flag, weapon.m_nFlag);
    row.Read(Column::ParamA, weapon.m_fParamA);
    row.Read(Column::ParamB, weapon.m_fParamB);
    row.Read(Column::Speed, weapon.m_fSpeed);
    row.Read(Column::HitPoints, weapon.m_nHitPoints);
    row.Read(Column::Damage, weapon.m_nDamage);
    weapon.m_sFireSound = row.Text(Column::FireSound);
    weapon.m_sDeathSound = row.Text(Column::DeathSound);
    weapon.m_sExplosion = row.Text(Column::Explosion);
    row.Read(Column::Score, weapon.m_nScore);
    weapon.m_sRemark = row.Text(Column::Remark);
    row.Read(Column::ChiCost, weapon.m_nChiCost);
    row.Read(Column::Name, weapon.m_nNameStrRef);
    weapon.m_Icon = row.Text(Column::Icon);
    row.Read(Column::Description, weapon.m_nDescriptionStrRef);
    return weapon;
}

// Rows may be left empty, but a table whose last row isn't whole counts as damaged and gives no rows.
template <class Params>
std::vector<Params> ReadTable(const char* name, const C2DA* models, Params (*readRow)(RowReader&)) {
    C2DA table(name);
    std::vector<Params> rows;
    bool whole = false;
    // A table that fails to load counts 0 rows, so whole stays false and it is rejected below like
    // a damaged one.
    for (int index = 0, count = table.Load2DArray() ? table.GetNumRows() : 0; index < count; ++index) {
        RowReader row(table, index);
        // Empty rows are stored too, which keeps the index in the vector equal to the row in the
        // table; EnemyRow and WeaponRow rely on it.
        Params& params = rows.emplace_back(readRow(row));
        params.m_fModelScale = ScaleOf(params.m_sModel, models);
        // Overwritten for each row, so the last one decides: with rows 0 to 9, a gap in row 3 is
        // tolerated and a gap in row 9 drops the table.
        whole = row.IsWhole();
    }
    if (!whole) {
        LogLine("The table %s is missing or incomplete.\n", name);
        rows.clear();
    }
    return rows;
}

void ScaleReticlesAndShip(const C2DA& models) {
    CMGPlayerShip& ship = g_pMiniGame->FirstShip();
    for (int index = 0; index < models.GetNumRows(); ++index) {
        const TableRow row(&models, index);
        if (!row.Has(ModelColumn::Name) || !row.Has(ModelColumn::Scale))
            continue;
        const CResRef name = row.Text(ModelColumn::Name);
        const float scale = row.Float(ModelColumn::Scale);
        if (name == CMGBomb::m_ReticleResRef)
            CMGBomb::m_fReticleScale = scale;
        else if (name == ship.m_ReticleResRef)
            ship.SetReticleScale(scale);
        else if (name == ship.GetModelName())
            ship.SetModelScale(scale);
    }
}

template <class Params>
const Params* RowOf(const std::vector<Params>& rows, int row) {
    // With 5 rows, 0 to 4 give a pointer, while -1 and 5 give null. The pointer goes stale when
    // the table is read again.
    return row >= 0 && row < std::ssize(rows) ? &rows[row] : nullptr;
}

} // namespace

bool CMGObjManager::LoadParams() {
    C2DA table("mgmodels");
    // Points at the local table, so it must not be kept beyond this call.
    const C2DA* models = table.Load2DArray() ? &table : nullptr;
    // The scale is static and would otherwise carry over from an earlier load when the table
    // doesn't name the reticle.
    CMGBomb::m_fReticleScale = 1;
    if (models)
        ScaleReticlesAndShip(*models);
    else
        CExoDebug::Warning(__LINE__, __FILE__, "CMGObjManager::LoadParams(): Could not load mgmodels.2da");
    // The weapons aren't read when the enemies fail, so m_weaponParams then keeps what it held.
    return LoadEnemyParams(models) && LoadWeaponParams(models);
}

bool CMGObjManager::LoadEnemyParams(const C2DA* models) {
    m_enemyParams = ReadTable("mgenemies", models, ReadEnemy);
    return !m_enemyParams.empty();
}

bool CMGObjManager::LoadWeaponParams(const C2DA* models) {
    m_weaponParams = ReadTable("mgweapons", models, ReadWeapon);
    return !m_weaponParams.empty();
}

const CMGEnemyParams* CMGObjManager::EnemyRow(int row) const {
    return RowOf(m_enemyParams, row);
}

const CMGWeaponParams* CMGObjManager::WeaponRow(int row) const {
    return RowOf(m_weaponParams, row);
}
