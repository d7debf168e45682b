/*
 * Checks that script variables of different types keep apart under one key, survive a save, and
 * are found by the right owner or row. SavedTable is the shared yardstick: it is compared with
 * what SaveVarTable writes, fed to LoadVarTable, and cut up for the damaged copies. The remaining
 * tests need no save and pin down how booleans are packed into integers, which object owns a local
 * variable, and how a global's name leads to its index.
 */
#include "game/commands/CScriptVarTable.h"

#include "core/formats/C2DA.h"
#include "game/SavedBench.h"
#include "support/DamagedFiles.h"
#include "support/ResourceLibrary.h"

namespace {

using kit::GffStruct;

// Each entry has the same ID and number, so the type alone keeps them apart.
GffStruct Variable(uint16_t type) {
    return GffStruct(0).DWord("ID", 7).Word("Number", 2).Word("Type", type);
}

GffStruct SavedTable() {
    // The order is that of the first Set call for each type. The object entry has no Value because
    // the object stored is 0, and the location lists just its non-zero parts.
    return GffStruct().List(
        "VarTable",
        {Variable(3).String("Value", "lamp"), Variable(1).Int("Value", -5), Variable(2).Float("Value", 0.5f),
         Variable(4), Variable(5).Struct("Value", GffStruct(1).DWord("Area", 9).Float("PositionY", 4))});
}

TEST(ScriptVarTable, OneKeyHoldsAVariableOfEachTypeThroughASave) {
    const CScriptLocation place{{0, 4, 0}, {}, 9};
    CScriptVarTable table;
    table.SetString(7, 2, "wick");
    table.SetInt(7, 2, -5);
    table.SetFloat(7, 2, 0.5f);
    table.SetObject(7, 2, 0);
    table.SetLocation(7, 2, place);
    // Replaces "wick" in place, so the string stays at the head of the saved list.
    table.SetString(7, 2, "lamp");
    EXPECT_EQ(Saved(std::bind_front(&CScriptVarTable::SaveVarTable, &table)), SavedTable());

    auto saved = SavedTable();
    auto& variables = saved.fields[0].children;
    // An entry of a type the table doesn't know goes first, to prove that loading skips it and
    // still reads those behind it.
    variables.insert(variables.begin(), Variable(6).Int("Value", 1));
    CScriptVarTable loaded;
    Load(saved, std::bind_front(&CScriptVarTable::LoadVarTable, &loaded));
    EXPECT_EQ(Saved(std::bind_front(&CScriptVarTable::SaveVarTable, &loaded)), SavedTable());

    loaded.DestroyInt(7, 2);
    // Number 3 was never set, so the float under number 2 must survive this.
    loaded.DestroyFloat(7, 3);
    EXPECT_EQ(loaded.GetInt(7, 2), 0);
    EXPECT_EQ(loaded.GetFloat(7, 2), 0.5f);
    EXPECT_EQ(loaded.GetString(7, 2), "lamp");
    EXPECT_EQ(loaded.GetObjectA(7, 2), 0u);
    EXPECT_TRUE(loaded.GetLocation(7, 2).Equals(&place));
    EXPECT_FALSE(loaded.GetObjectA(8, 2).IsValid());
    EXPECT_FALSE(loaded.GetLocation(7, 3).m_oidArea.IsValid());
}

TEST(ScriptVarTable, DamagedSavesAreHarmless) {
    // Nothing is expected of a single copy. The sum proves that some copies did load, as the test
    // would mean little if each were turned away at once.
    int read = 0;
    ForEachDamagedCopy(kit::WriteGff("SAV ", SavedTable()), [&](std::span<const std::byte> bytes) {
        CScriptVarTable table;
        read += LoadBytes(bytes, std::bind_front(&CScriptVarTable::LoadVarTable, &table));
    });
    EXPECT_GT(read, 0);
}

TEST(ScriptVarTable, BooleansAreBitsOfIntegers) {
    CScriptVarTable table;
    for (const uint32_t index : {33, 34, 63})
        table.SetGlobalBoolean(index, true);
    table.SetGlobalBoolean(34, false);
    // Global booleans go 32 to an integer: 33 is bit 1 and 63 is bit 31 of integer 1, which gives
    // 0x80000002 once 34, bit 2, is cleared.
    EXPECT_EQ(static_cast<uint32_t>(table.GetInt(0x80000001, 0)), 0x80000002);
    EXPECT_TRUE(table.GetGlobalBoolean(63));
    EXPECT_FALSE(table.GetGlobalBoolean(1));

    table.SetLocalBoolean(7, 20, true);
    // Local booleans go 16 to an integer: 20 is bit 4 of integer 1, kept under number 0x8001.
    // Boolean 4 is the same bit of integer 0 and stays false.
    EXPECT_EQ(table.GetInt(7, 0x8001), 1 << 4);
    EXPECT_TRUE(table.GetLocalBoolean(7, 20));
    EXPECT_FALSE(table.GetLocalBoolean(7, 4));
}

TEST(ScriptVarTable, OnlyThePlayerAndAreasAreKeyedByAnotherAreaNumber) {
    const auto id = [](ObjectType type, uint32_t area) { return CObjectId::Persistent(type, area, 1); };
    // The player's area number becomes 0 whatever number is given, while an area takes the given
    // one and keeps its own if there is none.
    EXPECT_EQ(LocalVariableOwner(id(ObjectType::PlayerCreature, 3), 5), id(ObjectType::PlayerCreature, 0));
    EXPECT_EQ(LocalVariableOwner(id(ObjectType::Area, 3), 5), id(ObjectType::Area, 5));
    EXPECT_EQ(LocalVariableOwner(id(ObjectType::Area, 3), std::nullopt), id(ObjectType::Area, 3));
    EXPECT_EQ(LocalVariableOwner(id(ObjectType::Creature, 3), 5), id(ObjectType::Creature, 3));
    EXPECT_EQ(LocalVariableOwner({}, 5), CObjectId::INVALID_OID);
}

TEST(ScriptVarTable, GlobalsAreFoundByTheirRowInAnyCase) {
    ResourceLibrary library;
    library.data.Write("rules/globals.2da",
                       "2DA V2.0\n\nIndex Type\nLampsLit 0 int\nTide 33 flag\nSpare **** int\n");
    library.resources.AddResourceDirectory("HD0:rules");
    C2DA globals("globals");
    ASSERT_EQ(globals.Load2DArray(), 1);
    EXPECT_EQ(FindGlobalVariable(&globals, "lampslit"), 0u);
    // The result is the Index column, 33, not the row's position, 1. A row whose Index is ****
    // counts as not found.
    EXPECT_EQ(FindGlobalVariable(&globals, "Tide"), 33u);
    EXPECT_FALSE(FindGlobalVariable(&globals, "Spare"));
    EXPECT_FALSE(FindGlobalVariable(&globals, "Moon"));
    EXPECT_FALSE(FindGlobalVariable(nullptr, "Tide"));
}

} // namespace
