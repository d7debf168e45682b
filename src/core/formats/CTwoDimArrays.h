#pragma once

// All tables of the game's rules, by number. The table "2DAs" lists them: the number of a table is its row
// there.

#include <memory>
#include <vector>

class C2DA;

class CTwoDimArrays {
public:
    CTwoDimArrays();
    ~CTwoDimArrays();

    // 1 when the list and every table in it could be loaded. A table that couldn't leaves its number free.
    int Load2DArrays();
    int Unload2DArrays();

    // Null for a table that isn't there.
    C2DA* Get2DA(int index) const;
    // Whether tables may come from workbooks, as they do while the game's data is being made.
    bool UsesWorkbooks() const { return m_bUseWorkbooks; }

    // The tables that have a name of their own. Each asserts when it isn't there, and then gives null.
    C2DA* GetSurfaceMaterialTable() const { return Require(2); }
    C2DA* GetAppearanceTable() const { return Require(3); }
    C2DA* GetHeadsTable() const { return Require(4); }
    C2DA* GetVisualEffectTable() const { return Require(7); }
    C2DA* GetProjectileTable() const { return Require(10); }
    C2DA* GetItemsTable() const { return Require(12); }
    C2DA* GetSpellsTable() const { return Require(13); }
    C2DA* GetStyleSuperListTable() const { return Require(18); }
    C2DA* GetWorldMapTable() const { return Require(20); }
    C2DA* GetGlobalsTable() const { return Require(21); }
    C2DA* GetPowerUpTable() const { return Require(22); }
    C2DA* GetCombatAITemplate() const { return Require(24); }
    C2DA* GetCreatureHooksTable() const { return Require(25); }
    C2DA* GetLevelUpStylePointsTable() const { return Require(28); }
    C2DA* GetOverrideMaterialsTable() const { return Require(29); }
    C2DA* GetScoreBoardsTable() const { return Require(30); }
    C2DA* GetQuestXPTable() const { return Require(34); }
    C2DA* GetCrustEffectsTable() const { return Require(37); }
    C2DA* GetEffectsMaterialsTable() const { return Require(38); }
    C2DA* GetSkeletonTable() const { return Require(39); }
    C2DA* GetCamMoveBehaviorTable() const { return Require(48); }
    C2DA* GetHenchStatesTable() const { return Require(62); }
    C2DA* GetAttackPatternsTable() const { return Require(63); }
    C2DA* GetKnockBackInfoTable() const { return Require(75); }

private:
    C2DA* Require(int index) const;

    std::vector<std::unique_ptr<C2DA>> m_tables; // null where one couldn't be loaded
    bool m_bUseWorkbooks;
};
