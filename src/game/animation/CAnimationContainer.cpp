/*
 * Turns the rows of a 2DA table into records and answers lookups from them by animation id.
 * Loading fills the plain fields first and then links rows to each other: variants into chains
 * behind their sources, twitches into lists by group. The getters that take a creature go through
 * Find, which follows combat and wounded versions before it reads a record. The two for the
 * overplayed count go straight to the row that is named. References handed out point into the
 * records, so a new Load makes them invalid.
 */
#include "game/animation/CAnimationContainer.h"

#include "core/base/CExoDebug.h"
#include "core/formats/C2DA.h"
#include "game/creatures/CCreature.h"

#include <algorithm>
#include <charconv>

namespace {

// The comparison is strict: a health ratio of 0.29 counts as wounded, 0.3 does not.
constexpr float WoundedBelow = 0.3f;

// Rows with one character between them. The list ends at the first text that is no row.
std::vector<int> ParseSources(std::string_view text) {
    // "12,15" gives 12 and 15. "12, 15" gives only 12, since from_chars doesn't skip the blank
    // that is left before the second number. Duplicates are kept.
    std::vector<int> sources;
    const char* const end = text.data() + text.size();
    for (const char* next = text.data(); next < end;) {
        int source;
        const auto [after, error] = std::from_chars(next, end, source);
        // The error is tested first because `source` has no value after a failed parse. A number
        // too large for an int also ends the list, and so does a negative one.
        if (error != std::errc() || source < 0)
            break;
        sources.push_back(source);
        // The step over the separator is left out at the end, so that `next` can't pass it.
        next = after == end ? end : after + 1;
    }
    return sources;
}

// The chains of variants while they are being built. A row is in at most one chain, so none can close on
// itself.
class VariantChains {
public:
    // Row numbers start at 0, so -1 can't be mistaken for a neighbour.
    static constexpr int End = -1;

    explicit VariantChains(size_t rows)
        : m_links(rows) {}

    int Next(int row) const { return m_links[row].next; }
    int Previous(int row) const { return m_links[row].previous; }

    // Joins the two neighbours and leaves the row with empty links. For a row that is in no chain
    // it changes nothing.
    void Unlink(int row) {
        const Links old = std::exchange(m_links[row], {});
        if (old.previous != End)
            m_links[old.previous].next = old.next;
        if (old.next != End)
            m_links[old.next].previous = old.previous;
    }
    // The row must be unlinked first, or its old neighbours would still point to it. With 2 before
    // 5, inserting 7 after 2 gives 7 the links 2 and 5, makes 7 the next of 2, and then the
    // previous of 5.
    void InsertAfter(int anchor, int row) {
        m_links[row] = {anchor, std::exchange(m_links[anchor].next, row)};
        if (Next(row) != End)
            m_links[Next(row)].previous = row;
    }

private:
    struct Links {
        int previous = End;
        int next = End;
    };
    std::vector<Links> m_links;
};

} // namespace

bool CAnimationContainer::Load() {
    C2DA table("animations");
    const bool loaded = table.Load2DArray();
    // The records are rebuilt whether or not the table was loaded. Only the result tells the
    // caller which it was.
    Load(table);
    return loaded;
}

void CAnimationContainer::Load(const C2DA& table) {
    // Drops what an earlier load left, the overplayed counts of the twitches included.
    m_records.assign(table.GetNumRows(), {});
    for (int index = 0; index < table.GetNumRows(); ++index) {
        using enum AnimationColumn;
        const TableRow row(&table, index);
        Record& record = m_records[index];
        record.m_sName = row.Text(Name);
        record.m_fSpeed = row.Float(Speed, 1);
        // A negative time is the sign for "not given" that CAnimationSystem::PlayAnimation also
        // uses for the blend time of a request.
        record.m_fTransitionTime = row.Float(TransitionTime, -1);
        record.m_nCombatVersion = AnimationIdOf(row.Int(CombatVersion, -1));
        record.m_nWoundedVersion = AnimationIdOf(row.Int(WoundedVersion, -1));
        record.m_nPriorityType = row.Int(PriorityType);
        record.m_bLooping = row.Int(Looping) != 0;
        record.m_bNoLookAt = row.Int(NoLookAt) != 0;
        record.m_nModFlags = row.Int(ModFlags);
        record.m_fTwitchWeight = row.Float(TwitchWeight);
        record.m_fMoveSpeedFactor = row.Float(MoveSpeedFactor, 1);
        record.m_bIgnoreWalkmesh = row.Int(IgnoreWalkmesh) != 0;
    }
    // Linking compares the flags and weights of different rows, so it has to wait until the
    // records are filled.
    LinkModifications(table);
    LinkTwitches(table);
}

// Puts each variant into the chain of its source. A row that names several sources is moved each
// time and stays with the last valid one.
void CAnimationContainer::LinkModifications(const C2DA& table) {
    VariantChains chains(m_records.size());
    std::vector<size_t> sourceCounts(m_records.size());
    for (int row = 0; row < std::ssize(m_records); ++row) {
        const CExoString text = TableRow(&table, row).Text(AnimationColumn::ModificationSources);
        const std::vector<int> sources = ParseSources(text.CStr());
        sourceCounts[row] = sources.size();
        for (const int source : sources) {
            // Sources must lie in earlier rows. This also keeps a row from being linked to itself
            // and keeps the index within the table, however large the number in the text is.
            if (source >= row) {
                CExoDebug::Assert(__LINE__, __FILE__, "A variant of an animation must come after its source");
                continue;
            }
            // Must come before the search for an anchor. Take the chain 4, 9 and row 10 with
            // sources "4,9" and lower flags than 9. The first source gives 4, 10, 9. Walking back
            // from 9 would then reach 10 itself and link it to itself.
            chains.Unlink(row);
            int anchor = source;
            // Walks back past variants with higher flag values, but not past the head of the
            // chain. With 4 as head and 9 holding flags 3, a row with flags 1 and source 9 lands
            // between them. A row that names the head goes right behind it, whatever the flags of
            // the others.
            while (chains.Previous(anchor) != chains.End &&
                   m_records[anchor].m_nModFlags > m_records[row].m_nModFlags)
                anchor = chains.Previous(anchor);
            chains.InsertAfter(anchor, row);
            if (anchor != source && sourceCounts[anchor] > 1)
                CExoDebug::Assert(__LINE__, __FILE__,
                                  "A variant was put behind one that has several sources");
        }
    }
    // Copied only now, because a later row can still change the links of an earlier one.
    for (int row = 0; row < std::ssize(m_records); ++row)
        m_records[row].m_nNextModification = AnimationIdOf(chains.Next(row));
}

// Builds one list for each group, with the weighted rows in table order. For rows 3, 5 and 8 of
// one group with weights 0, 2 and 1, the total is 3, the first is 5, 5 leads to 8, 8 leads to
// None, and 3 leads to 5.
void CAnimationContainer::LinkTwitches(const C2DA& table) {
    std::vector<CTwitchGroupStruct> groups;
    // Adding a group can move the others in memory, so the reference must not be kept past the
    // next call.
    const auto groupOf = [&](int row) -> CTwitchGroupStruct& {
        const int group = TableRow(&table, row).Int(AnimationColumn::Groups);
        const auto found = std::ranges::find(groups, group, &CTwitchGroupStruct::group);
        return found != groups.end() ? *found
                                     : groups.emplace_back(CTwitchGroupStruct{group, 0, AnimationId::None});
    };
    const int rows = static_cast<int>(m_records.size());
    // This pass creates the groups, so the later ones only find them. Negative weights count as 0.
    for (int row = 0; row < rows; ++row)
        groupOf(row).totalWeight += std::max(m_records[row].m_fTwitchWeight, 0.0f);
    // Runs backwards because each row is put in front of the list. That leaves the lowest row
    // first.
    for (int row = rows - 1; row >= 0; --row) {
        if (m_records[row].m_fTwitchWeight > 0)
            m_records[row].m_nNextTwitch = std::exchange(groupOf(row).first, AnimationIdOf(row));
    }
    // A row without weight is in no list but points to the start of its group's list, so a search
    // can begin from it.
    for (int row = 0; row < rows; ++row) {
        if (!(m_records[row].m_fTwitchWeight > 0))
            m_records[row].m_nNextTwitch = groupOf(row).first;
    }
    // Has to follow the last use of groupOf, which would add an erased group again.
    std::erase_if(groups, [](const CTwitchGroupStruct& group) { return !(group.totalWeight > 0); });
    m_twitchGroups = std::move(groups);
}

bool CAnimationContainer::HasRow(AnimationId id) const {
    return RowOf(id) >= 0 && RowOf(id) < std::ssize(m_records);
}

AnimationId CAnimationContainer::ConvertAnimVersion(AnimationId id, CCreature* creature) const {
    // Without a creature the id comes back unchanged, even one that has no row.
    if (!creature)
        return id;
    const bool fighting = creature->IsInCombatMode() && creature->GetNeutralCombatWalk();
    // Versions are followed from row to row: 10 may lead to its combat version 14, and that to its
    // wounded version 20. In each row the combat version goes first, and a fighting creature still
    // gets the wounded one where there is no combat version.
    const bool wounded = creature->GetHealthRatio() < WoundedBelow;
    // Versions that name each other in a circle end where the steps run out.
    for (size_t steps = 0; HasRow(id) && steps < m_records.size(); ++steps) {
        const Record& record = m_records[RowOf(id)];
        if (fighting && record.m_nCombatVersion != AnimationId::None)
            id = record.m_nCombatVersion;
        else if (wounded && record.m_nWoundedVersion != AnimationId::None)
            id = record.m_nWoundedVersion;
        else
            break;
    }
    // A version can itself name a row that doesn't exist, so the result is checked again.
    return HasRow(id) ? id : AnimationId::None;
}

const CAnimationContainer::Record& CAnimationContainer::Find(AnimationId id, CCreature* creature) const {
    // Stands in for an empty table, so that there is a record to refer to even then.
    static const Record none;
    id = ConvertAnimVersion(id, creature);
    return HasRow(id) ? m_records[RowOf(id)] : m_records.empty() ? none : m_records.front();
}

const CExoString& CAnimationContainer::GetAnimName(AnimationId id, CCreature* creature) const {
    return Find(id, creature).m_sName;
}

float CAnimationContainer::GetAnimSpeed(AnimationId id, CCreature* creature) const {
    return Find(id, creature).m_fSpeed;
}

float CAnimationContainer::GetTransTime(AnimationId id, CCreature* creature) const {
    return Find(id, creature).m_fTransitionTime;
}

int CAnimationContainer::GetPriorityType(AnimationId id, CCreature* creature) const {
    return Find(id, creature).m_nPriorityType;
}

bool CAnimationContainer::GetLooping(AnimationId id, CCreature* creature) const {
    return Find(id, creature).m_bLooping;
}

bool CAnimationContainer::GetNoLookAt(AnimationId id, CCreature* creature) const {
    return Find(id, creature).m_bNoLookAt;
}

bool CAnimationContainer::GetIgnoreWalkmesh(AnimationId id, CCreature* creature) const {
    return Find(id, creature).m_bIgnoreWalkmesh;
}

float CAnimationContainer::GetMoveSpeedFactor(AnimationId id, CCreature* creature) const {
    return Find(id, creature).m_fMoveSpeedFactor;
}

// With a creature, the link is read from the row of its combat or wounded version, which may be in
// another chain than `id`.
AnimationId CAnimationContainer::GetNextModification(AnimationId id, CCreature* creature) const {
    return Find(id, creature).m_nNextModification;
}

int CAnimationContainer::GetModFlags(AnimationId id, CCreature* creature) const {
    return Find(id, creature).m_nModFlags;
}

// None ends the list. For a row without weight the answer is the first twitch of its group.
AnimationId CAnimationContainer::GetNextTwitchAnim(AnimationId id, CCreature* creature) const {
    return Find(id, creature).m_nNextTwitch;
}

float CAnimationContainer::GetTwitchWeight(AnimationId id, CCreature* creature) const {
    return Find(id, creature).m_fTwitchWeight;
}

// The count belongs to exactly this row: no version is looked up, and a wrong id doesn't fall back
// to the first row.
int CAnimationContainer::GetTwitchOverplayed(AnimationId id) const {
    if (HasRow(id))
        return m_records[RowOf(id)].m_nTwitchOverplayed;
    CExoDebug::Assert(__LINE__, __FILE__, "CAnimationContainer::GetTwitchOverplayed(): no such animation");
    return 0;
}

void CAnimationContainer::SetTwitchOverplayed(AnimationId id, int value) {
    if (HasRow(id))
        m_records[RowOf(id)].m_nTwitchOverplayed = value;
    else
        CExoDebug::Assert(__LINE__, __FILE__,
                          "CAnimationContainer::SetTwitchOverplayed(): no such animation");
}
