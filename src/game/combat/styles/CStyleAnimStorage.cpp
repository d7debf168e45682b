/*
 * Holds the animation rows of a fighting style, read from a 2DA table or, when there is none, from
 * a binary image. One ordered walk over a row's numbers serves both sources: the table reader
 * looks each number up by its column, while the image reader depends on the order and skips the
 * gaps. The texts are read separately afterwards. Lookups by index go through the base table first
 * and then the own rows, and an index outside both gives one shared default row.
 */
#include "game/combat/styles/CStyleAnimStorage.h"

#include "core/base/CExoDebug.h"
#include "core/formats/C2DA.h"
#include "core/resources/CResRef.h"
#include "game/combat/styles/StyleColumns.h"
#include "game/combat/styles/StyleSheet.h"
#include "game/world/ResourceBytes.h"
#include "game/world/TableRow.h"

const CAnimMoveStorage g_GetMoveByIndexDefaultMove;

namespace {

// The fixed part of a record: 38 numbers of 4 bytes make 152, and the gaps add 72 when
// CResRef::Length is 16. The texts follow it, so a whole record is longer.
constexpr size_t ImageRecordSize = 224;
constexpr size_t ImageSlotSize = 16; // the place of a text in a record, which holds nothing
constexpr int ImagePadding = 4;
constexpr int LongestImageText = 2047;

// Visits the numbers of a row with their columns, in the order of the image. `gap` gets the bytes that a
// record has between them.
void ForEachNumber(CAnimMoveStorage& move, auto visit, auto gap) {
    using enum AnimColumn;
    // For an image this sequence is the format: moving, adding or dropping a visit shifts the
    // numbers after it. For a table only the column matters.
    gap(ImageSlotSize);
    visit(Speed, move.m_fSpeed);
    visit(MinRange, move.m_fMinRange);
    visit(MaxRange, move.m_fMaxRange);
    visit(Health, move.m_nHealth);
    visit(Chi, move.m_nChi);
    visit(Focus, move.m_nFocus);
    visit(Drunk, move.m_nDrunk);
    visit(EffectAmount, move.m_nEffectAmount);
    gap(ImageSlotSize);
    visit(HitSound, move.m_nHitSound);
    visit(Collision, move.m_nCollision);
    visit(AnimColumn::MoveType, move.m_nMoveType);
    visit(ContinuingAnim, move.m_nContinuingAnim);
    visit(QueueValue1, move.m_nQueueValue1);
    visit(QueueValue2, move.m_nQueueValue2);
    visit(Spell, move.m_nSpell);
    gap(CResRef::Length + ImagePadding + ImageSlotSize);
    visit(EffectRow, move.m_nEffectRow);
    visit(EffectDuration, move.m_fEffectDuration);
    visit(EffectParameter, move.m_nEffectParameter);
    visit(ImpactVisualEffect, move.m_nImpactVisualEffect);
    visit(ImpactCrust, move.m_nImpactCrust);
    visit(CrustEffect, move.m_nCrustEffect);
    visit(Unblockable, move.m_bUnblockable);
    visit(WeaponStreak, move.m_bWeaponStreak);
    visit(Column27, move.m_fColumn27);
    visit(Column28, move.m_nColumn28);
    visit(Column29, move.m_nColumn29);
    visit(IgnoresDamageAnim, move.m_bIgnoresDamageAnim);
    visit(KeepStyleSpeed, move.m_bKeepStyleSpeed);
    visit(Column32, move.m_nColumn32);
    visit(Column33, move.m_nColumn33);
    visit(HarmonicFinisher, move.m_nHarmonicFinisher);
    visit(HarmonicStarter, move.m_nHarmonicStarter);
    visit(HarmonicDelay, move.m_fHarmonicDelay);
    visit(Column37, move.m_nColumn37);
    visit(TimeScaled, move.m_bTimeScaled);
    visit(CameraBehaviour, move.m_nCameraBehaviour);
    visit(DamageValue, move.m_nDamageValue);
    visit(Knockback, move.m_nKnockbackRow);
    gap(ImagePadding);
}

CAnimMoveStorage ReadRow(const TableRow& row) {
    CAnimMoveStorage move;
    // Each member still has its initial value here and passes it as the fallback, so the
    // initialisers in the header double as the defaults for the table's cells.
    const auto read = [&]<class T>(AnimColumn column, T& value) {
        if constexpr (std::is_same_v<T, float>)
            value = row.Float(column, value);
        else
            value = static_cast<T>(row.Int(column, static_cast<int>(value)));
    };
    ForEachNumber(move, read, [](size_t) {});
    move.m_sAnimName = row.Text(AnimColumn::Name);
    move.m_sColumn10 = row.Text(AnimColumn::Column10);
    move.m_sResource = row.Text(AnimColumn::ImpactScript);
    return move;
}

CExoString ReadImageText(ByteReader& image) {
    const int length = std::max(image.Read<int32_t>(), 0);
    // A length of 2047 still passes, while 2048 fails the whole image. A negative length has
    // become 0 above and gives an empty text.
    if (length > LongestImageText)
        image.Fail();
    const std::string_view text = image.Text(length);
    return image.Ok() && length > 0 ? CExoString(text.data(), length) : CExoString();
}

CAnimMoveStorage ReadRecord(ByteReader& image) {
    CAnimMoveStorage move;
    const auto read = [&]<class T>(AnimColumn, T& value) {
        // Numbers take 4 bytes each in the image, flags too, so a bool is read as an int32_t and
        // then narrowed.
        value = static_cast<T>(image.Read<std::conditional_t<std::is_same_v<T, float>, float, int32_t>>());
    };
    ForEachNumber(move, read, [&](size_t bytes) { image.Skip(bytes); });
    move.m_sAnimName = ReadImageText(image);
    move.m_sColumn10 = ReadImageText(image);
    move.m_sResource = ReadImageText(image);
    return move;
}

} // namespace

bool CAnimMoveStorage::IsAttack() const {
    return m_nMoveType == MoveType::Attack || m_nMoveType == MoveType::HeavyAttack ||
           m_nMoveType == MoveType::AreaAttack || m_nMoveType == MoveType::FallbackAttack;
}

CStyleAnimStorage::CStyleAnimStorage(int row, const CStyleAnimStorage* base)
    : m_pBase(base) {
    if (const auto table = LoadStyleSheet(row, StyleSheet::Animations)) {
        for (int index = 0; index < table->GetNumRows(); ++index)
            m_pMoves.push_back(ReadRow({table.get(), index}));
        return;
    }

    CExoString text;
    text.Format("AAI_%d", row);
    if (LoadAnimArrayImage(ResourceBytes<RESTYPE_PVD>(text).Reader()))
        return;
    text.Format("Could not find 2da for CStyleAnimStorage %d.", row);
    CExoDebug::Warning(__LINE__, __FILE__, text.CStr());
    // One default row remains, so own row 0 exists even for a style without data; its name is
    // empty.
    m_pMoves.resize(1);
}

bool CStyleAnimStorage::LoadAnimArrayImage(ByteReader image) {
    const size_t count = std::max(image.Read<int32_t>(), 0);
    // The count is checked before any row is read: with 500 bytes left at most 500 / 224 = 2
    // records can fit, so a count of 3 is refused.
    if (count > image.Left() / ImageRecordSize)
        return false;
    std::vector<CAnimMoveStorage> moves;
    while (moves.size() < count && image.Ok())
        moves.push_back(ReadRecord(image));
    // Success replaces the rows, so references that GetMoveByIndex gave out to the old ones no
    // longer hold.
    if (image.Ok())
        m_pMoves = std::move(moves);
    return image.Ok();
}

const CAnimMoveStorage& CStyleAnimStorage::GetMoveByIndex(int index) const {
    if (m_pBase && index < m_pBase->GetCount())
        return m_pBase->GetMoveByIndex(index);
    // With 10 base rows, index 12 becomes own row 2. Only the base's own rows are counted, so the
    // numbering needs a base that extends nothing itself.
    index -= GetFirstOwnIndex();
    return index >= 0 && index < GetCount() ? m_pMoves[index] : g_GetMoveByIndexDefaultMove;
}
