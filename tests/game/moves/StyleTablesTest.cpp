/*
 * Checks that a style's moves and animations come out the same from text tables and from packed
 * images, that animation numbers lead to the right names, and that a style descriptor keeps its
 * values over a save. EveryColumn builds the tables from which both forms are written, and Install
 * puts them where the next CStyleStorage finds them, so files have to be installed before the
 * storage is made. The images are also cut short and damaged to see how the readers bear it.
 */
#include "core/formats/CResGFF.h"
#include "core/resources/CExoResMan.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/moves/MovesBench.h"
#include "game/world/SavedFields.h"
#include "kit/Files.h"
#include "kit/formats/StyleImages.h"
#include "support/DamagedFiles.h"
#include "support/Diagnostics.h"

#include <climits>

namespace {

// Rows of the style groups.
constexpr int QuaysideGroup = 1, GroupWithoutTables = 30;

// Its first row has a number of its own in each cell, its second is empty, and its third holds -1 throughout.
kit::Table EveryColumn(int columns) {
    kit::Table table{.rows = {{"0"}, {"1"}, {"2"}}};
    for (int column = 0; column < columns; ++column) {
        table.columns.push_back("c" + std::to_string(column));
        // A column that is read into the wrong field shows at once: column 41 holds 141, which the
        // test looks for in m_nKnockbackRow.
        table.rows[0].cells.push_back(std::to_string(100 + column));
        table.rows[1].cells.emplace_back();
        table.rows[2].cells.emplace_back("-1");
    }
    return table;
}

void Install(const GameBench& game, const char* name, const kit::Bytes& bytes) {
    kit::WriteFile(game.Home() / "override" / name, kit::ToText(bytes));
    // Comes after the write, so that the new file is there when the directory is read.
    g_pExoResMan->AddResourceDirectory("OVERRIDE:");
}

} // namespace

TEST(StyleTables, AreTheSameFromTablesAndFromImages) {
    const GameBench game;
    const kit::Table moves = EveryColumn(14), animations = EveryColumn(42);
    {
        const RecordedWarnings warnings;
        // Has to come before the files are installed, because the images carry the number of this
        // same group, 30, and would then be found.
        const CStyleStorage missing(GroupWithoutTables, nullptr, "");
        EXPECT_EQ(warnings.texts.size(), 2u);
        // A storage without tables still has one row, but that row doesn't count as a move, so
        // callers must ask GetMoveExists and not rely on the count.
        EXPECT_EQ(missing.GetCount(), 1);
        EXPECT_FALSE(missing.GetMoveExists(0));
    }
    Install(game, "mv_quayside.2da", kit::WriteTableText(moves));
    Install(game, "an_quayside.2da", kit::WriteTableText(animations));
    Install(game, "mai_30.pvd", kit::WriteMoveImage(moves));
    Install(game, "aai_30.pvd", kit::WriteAnimationImage(animations));

    const CStyleStorage table(QuaysideGroup, nullptr, "");
    CStyleStorage image(GroupWithoutTables, nullptr, "");
    ASSERT_EQ(table.GetCount(), 3);
    ASSERT_EQ(image.GetCount(), 3);
    for (int row = 0; row < 3; ++row) {
        // The comparison covers a row of distinct values, an empty one and one of -1, so the two
        // readers must also agree on what an empty cell becomes.
        EXPECT_EQ(*table.GetMove(row), *image.GetMove(row)) << row;
        EXPECT_EQ(table.m_cAnimStorage.GetMoveByIndex(row), image.m_cAnimStorage.GetMoveByIndex(row)) << row;
    }
    EXPECT_EQ(table.m_cAnimStorage.GetMoveByIndex(0).m_nKnockbackRow, 141);
    // Empty cells leave the defaults of the struct in place.
    EXPECT_EQ(table.m_cAnimStorage.GetMoveByIndex(1), CAnimMoveStorage());
    EXPECT_EQ(table.GetMove(2)->m_nComboState, NoCombo);

    const kit::Bytes moveBytes = kit::WriteMoveImage(moves),
                     animationBytes = kit::WriteAnimationImage(animations);
    // Each length from nothing to one byte short must be refused. The same storage is loaded again
    // and again, so a failed load must leave it fit for another.
    for (size_t size = 0; size < moveBytes.size(); ++size)
        ASSERT_FALSE(image.LoadMoveArrayImage({moveBytes.data(), size})) << size;
    for (size_t size = 0; size < animationBytes.size(); ++size)
        ASSERT_FALSE(image.m_cAnimStorage.LoadAnimArrayImage({animationBytes.data(), size})) << size;
    // A damaged copy may load or not, so the result isn't looked at. The reader just has to get
    // through it.
    ForEachDamagedCopy(animationBytes,
                       [&](auto bytes) { image.m_cAnimStorage.LoadAnimArrayImage(ByteReader(bytes)); });
}

// Numbers below the base count mean shared animations, and from there on they count the rows of
// the style's own table: base is its row 0, base + 1 its row 1.
TEST(StyleTables, NumberAStylesOwnAnimationsAfterTheSharedOnes) {
    const GameBench game;
    const int base = BaseAnimationCount();
    EXPECT_EQ(StyleAnimation(MovesBench::Quayside, CombatAnim::Die).m_sAnimName, "diebck1");
    EXPECT_EQ(StyleAnimation(MovesBench::Quayside, base).m_sAnimName, "blkl1");
    EXPECT_EQ(StyleAnimation(MovesBench::Quayside, base + 1).m_sAnimName, "m1");
    // Numbers outside either range give an empty entry. INT_MIN is there because taking the base
    // count from it would overflow.
    for (const auto& [style, animation] :
         {std::pair{0, -1}, {0, base + 1000}, {-1, 0}, {1000, 0}, {0, INT_MIN}})
        EXPECT_TRUE(StyleAnimation(style, animation).m_sAnimName.IsEmpty());
}

TEST(StyleDescriptor, KeepsItsValuesOverASaveAndTakesThoseOfTheListWhenNew) {
    const GameBench game;
    const auto resistance = [](int kind) {
        return StyleStat(static_cast<int>(StyleStat::FirstResistance) + kind);
    };
    CStyleDescriptor style;
    ASSERT_TRUE(style.Init(MovesBench::LampPole, 2, 0));
    EXPECT_EQ(style.GetWeaponModels().size(), 1u);
    // Emptied so that the single resistance found after loading can come only from the changes
    // below.
    style.m_lResistances.clear();
    // Bit 59 is lost if the field is saved with 32 bits.
    style.m_nStyleLevelInfo = uint64_t{1} << 59;
    style.m_nNameRef = 77;
    style.ModStat(StyleStat::SpeedMult, 0.25f, false);
    style.ModStat(resistance(0), 25, true);
    // Adds to the entry made by the line before instead of making a second: 25 - 37.9 = -12.9, and
    // the fraction must survive the save too.
    style.ModStat(resistance(0), -37.9f, false);
    EXPECT_FALSE(style.ModStat(StyleStat(21), 1, true));

    CResGFF file;
    CResStruct top;
    file.CreateGFFFile(&top, "TST ");
    CStyleDescriptor fresh;
    SavedFields onlyId = SavedFields(&file, &top).AddStruct("New", 0);
    onlyId.Write<uint32_t>("StyleId", MovesBench::LampPole);
    // With nothing but the id in the struct, Load returns false and yet fills in the values of the
    // style list, such as the weapon's model.
    EXPECT_FALSE(fresh.Load(&file, onlyId.Struct()));
    EXPECT_TRUE(fresh.m_LoadedWeaponRef == "lamp_pole");

    CStyleDescriptor loaded;
    ASSERT_TRUE(style.Save(&file, &top));
    ASSERT_TRUE(loaded.Load(&file, &top));
    EXPECT_EQ(loaded.m_nStyleId, MovesBench::LampPole);
    EXPECT_EQ(loaded.m_nStyleSchool, 2);
    EXPECT_EQ(loaded.m_nStyleLevelInfo, style.m_nStyleLevelInfo);
    EXPECT_EQ(loaded.m_nNameRef, 77);
    EXPECT_EQ(loaded.m_fSpeedMult, 1.25f);
    EXPECT_EQ(loaded.m_fHealSpeed, style.m_fHealSpeed);
    ASSERT_EQ(loaded.m_lResistances.size(), 1u);
    EXPECT_FLOAT_EQ(*loaded.GetStatRef(resistance(0)), -12.9f);
}
