/*
 * Writes the player to a saved game and reads him back, on top of what CCreature saves for itself.
 * Load and Save run the same ForEach lists of labels and members, with a reader or a writer as the
 * visitor, so the two directions can't drift apart for those fields. The campaign's master load
 * mode decides which parts Load takes: the character, the story, or both. Followers, their store,
 * the journal, gems and rewards each have their own struct or list. Load and Save return 1 on
 * success and 0 on failure, and a failed Load may already have changed part of the player.
 */
#include "engine/backend/RenderSystem.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/app/Editions.h"
#include "game/campaign/CCampaign.h"
#include "game/campaign/journal/CJournal.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CFactions.h"
#include "game/world/CObjectStorage.h"
#include "game/world/SavedFields.h"

namespace {

// Given to the structs and list elements that are added here; loading finds them by label or by
// position.
constexpr uint32_t StructId = 0;

// --- Fields that are saved and loaded alike.

void ForEachIdentityField(auto& player, auto visit) {
    // The labels are part of the saved format. The spelling "Tatoo" has to stay, or existing saves
    // would lose those colors.
    visit("Class", player.m_nClass);
    visit("SkinColor", player.m_nSkinColor);
    visit("HairColor", player.m_nHairColor);
    visit("Tatoo1Color", player.m_nTattoo1Color);
    visit("Tatoo2Color", player.m_nTattoo2Color);
    visit("SoundSet", player.m_sSoundSet);
}

void ForEachProgressField(auto& player, auto visit) {
    // These sit at the top level of the player's struct; the struct labelled "Progress" holds
    // m_cPlayerStats instead. Load reads them in every mode.
    visit("CurrentXP", player.m_nExperience);
    visit("Level", player.m_nLevel);
    visit("Polymorphed", player.m_bPolymorphed);
    visit("HenchLock", player.m_bHenchmanLock);
}

// Unlike the lists above, this one is applied to the nested "Stats" struct.
void ForEachStatField(auto& player, auto visit) {
    visit("Body", player.m_nBody);
    visit("Mind", player.m_nMind);
    visit("Spirit", player.m_nSpirit);
    visit("HealthBase", player.m_nHealthBase);
    visit("ChiBase", player.m_nChiBase);
    visit("DrunkBase", player.m_nDrunkBase);
    visit("UnassignedPts", player.m_nUnassignedPoints);
    visit("Gold", player.m_nMoney);
}

// Index 0 and 1 are the two subtypes of a follower; the second has a 2 at the end of its label.
void ForEachHenchmanField(auto& follower, auto visit) {
    visit("State", follower.m_nState[0]);
    visit("State2", follower.m_nState[1]);
    visit("Available", follower.m_nAvailable[0]);
    visit("Available2", follower.m_nAvailable[1]);
    visit("Level", follower.m_nLevel);
    visit("CombatScript", follower.m_sCombatScript);
    visit("HmPortType", follower.m_nPortType);
    visit("FollowPlayer", follower.m_bFollowsPlayer);
}

// --- Loading.

// The hero of a master save begins the new game in the first style that can be learnt at its start.
void ForceStartStyle(CPlayerCreature& player) {
    // Pairs of style id and the name for the log.
    constexpr std::pair<int, const char*> StartStyles[] = {
        {21, "Hundred Blades"}, {23, "Rising Otter"}, {25, "Pale Wraith"}, {52, "Storied Blow"}};

    // The player's own list is walked on the outside, so his earliest match wins, whatever its
    // place in the table. With the ids 40, 25, 21 the result is index 1, Pale Wraith, although 21
    // stands first in the table.
    for (int index = 0; index < std::ssize(player.m_lstStyles); ++index)
        for (const auto& [style, name] : StartStyles)
            if (player.m_lstStyles[index]->m_nStyleId == style) {
                // This is a position in m_lstStyles, not a style id.
                player.m_nCurrentStyleIndex = index;
                RenderSystem::Log("MORV MASTER LOAD: Forcing Start Style: %s\n", name);
                return;
            }
    RenderSystem::Log("MORV MASTER LOAD: Player knows no martial styles?!?\n");
    player.m_nCurrentStyleIndex = 0;
}

bool LoadCharacter(CPlayerCreature& player, const SavedFields& fields) {
    player.m_sFullName = CExoLocString(fields.Value<CExoString>("FirstName"));
    ForEachIdentityField(player, fields.Reader());
    if (fields.Has("Map"))
        player.m_cStyleMapping.Load(fields.GetStruct("Map"));
    // Both structs are required, and their absence makes the whole load fail; "Map" and "Progress"
    // may be missing.
    if (!fields.Has("Stats") || !fields.Has("Looks"))
        return false;
    ForEachStatField(player, fields.GetStruct("Stats").Reader());
    fields.GetStruct("Looks").Read("Gender", player.m_nGender);
    if (SavedFields progress = fields.GetStruct("Progress"); progress.Exists())
        player.m_cPlayerStats.Load(progress.File(), progress.Struct());
    return true;
}

void LoadJournal(CJournal& journal, const SavedFields& fields) {
    for (SavedFields& element : fields.GetList("Journal")) {
        // An element either just names its quest or holds a full record, which the journal reads
        // for itself.
        if (element.Has("Quest"))
            journal.AddQuest(element.Value<CResRef>("Quest"));
        else
            journal.AddQuest(element.Struct(), element.File());
    }
}

void LoadGems(CPlayerCreature& player, const SavedFields& fields) {
    // A gem that fails to load is dropped, and the rest still load.
    for (SavedFields& element : fields.GetList("Gems"))
        if (auto gem = std::make_unique<CGem>(); gem->Load(element.File(), element.Struct()))
            player.m_lstGems.push_back(std::move(gem));
    if (SavedFields amulet = fields.GetStruct("Amulet"); amulet.Exists())
        player.m_cAmulet.Load(amulet.File(), amulet.Struct());
}

void LoadRewards(CPlayerCreature& player, const SavedFields& fields) {
    player.m_lstRewardItems.clear();
    // Entries with id 0 or without a positive count are skipped. SaveRewards writes such an entry
    // for an item of 0.
    for (const SavedFields& element : fields.GetList("FeedbackItemList"))
        if (const auto item = element.Value<uint16_t>("FBPlotItemID");
            item != 0 && element.Value<int32_t>("FBPlotItemCount") > 0)
            player.m_lstRewardItems.push_back(item);
    player.m_lstRewardStyles = fields.ReadValues<uint32_t>("FeedbackStyles", "Style");
    player.m_lstLostItems = fields.ReadValues<uint16_t>("FeedbackLost", "Item");
    fields.Read("FeedbackXP", player.m_nRewardExperience);
    fields.Read("FeedbackSilver", player.m_nRewardSilver);
}

// The slot is both the index into m_aHenchmen and the row in the Followers table, which supplies
// the defaults for whatever the save lacks.
void LoadHenchman(CPlayerCreature& player, int slot, SavedFields fields) {
    CHenchmanInfo& follower = player.m_aHenchmen[slot];
    const TableRow row(RulesTable::Followers, slot);
    ForEachHenchmanField(follower, fields.Reader());
    fields.Read("BaseResref", follower.m_sBaseResref, row.Text(FollowerColumn::BaseResRef));
    // Anything but 1 becomes 0, so the result always fits the two-element arrays of states.
    follower.m_nCurSubtype = fields.Value<int32_t>("CurSubtype") == 1;
    // Older saves hold whole seconds.
    follower.m_fCombatTime = fields.File()->GetFieldType(fields.Struct(), "CombatTime") == GffType::DWord
                                 ? static_cast<float>(fields.Value<uint32_t>("CombatTime"))
                                 : fields.Value<float>("CombatTime");
    fields.Read("CurrAppearance", follower.m_nCurrAppearance, CHenchmanInfo::OwnAppearance);

    const uint32_t usualMode = row.Int(FollowerColumn::CombatMode);
    fields.Read("CombatModeType", follower.m_nCombatModeType, row.Int(FollowerColumn::CombatModeType));
    fields.Read("CombatMode", follower.m_nCombatMode, usualMode);
    // The table's mode serves twice: when the save has none, and when the saved one isn't valid
    // for this follower.
    if (!player.IsValidCombatMode(slot, static_cast<int>(follower.m_nCombatMode)))
        follower.m_nCombatMode = usualMode;
}

// --- Saving.

// One step back from where the fight was entered, so that it doesn't begin again at once.
Vector FindRetryPosition(CPlayerCreature& player) {
    // Normalizing makes the step exactly one unit long. A player at (10, 5, 0) facing (0, 2, 0)
    // gets back = (0, -1, 0) and behind = (10, 4, 0). If the search in that direction fails, the
    // position where the fight was entered is used unchanged.
    const Vector back = -normalize(player.m_vCombatRetryOrientation);
    const Vector behind = player.m_vCombatRetryPosition + back;
    Vector found;
    return ActiveArea()->ComputeSafeLocationInDirection(behind, back, 1, &player.GetPathInfo(), false, &found)
               ? behind
               : player.m_vCombatRetryPosition;
}

// Saves the base part, from the retry position if one is pending. The calls name CCreature
// explicitly, because CPlayerCreature::Save itself comes through here and would otherwise call
// itself without end.
int SaveCreature(CPlayerCreature& player, CResGFF* file, CResStruct* fields) {
    // The request is used up by the first save, even if that save fails.
    if (!std::exchange(player.m_bCombatRetryPending, false))
        return player.CCreature::Save(file, fields);

    // Only the record of his place changes, so that no trigger notices.
    const CGameObject_Positional present = player.m_cPositional;
    player.m_cPositional.SetPositionWithHeightCheck(FindRetryPosition(player), ActiveArea());
    const int result = player.CCreature::Save(file, fields);
    // Put back before the result is looked at, so the player is in his real place after a failed
    // save too.
    player.m_cPositional = present;
    return result;
}

void SaveWhereabouts(const CPlayerCreature& player, SavedFields& fields) {
    const CExoString areaTag = ActiveArea() ? ActiveArea()->GetTag() : CExoString();
    fields.Write("CurrentArea", static_cast<uint32_t>(Campaign()->GetAreaNumberByTag(areaTag)));
    fields.WriteAlways("PlayerOrigApp", player.m_nBaseAppearance);
    // The three pending fields are written together or not at all; PendingAreaFrom is the area
    // being left.
    if (player.m_sPendingArea.IsEmpty())
        return;
    fields.Write("PendingArea", player.m_sPendingArea);
    fields.Write("PendingWP", player.m_sPendingWaypoint);
    fields.Write("PendingAreaFrom", areaTag);
}

void SaveJournal(const CJournal& journal, SavedFields& fields) {
    int quest = 0;
    // SaveQuest takes the quest's index, which advances in step with the elements.
    for (SavedFields& element : fields.AddList("Journal", journal.GetQuestCount(), StructId))
        journal.SaveQuest(element.Struct(), element.File(), quest++);
}

void SaveGems(const CPlayerCreature& player, SavedFields& fields) {
    if (!player.m_lstGems.empty()) {
        auto next = player.m_lstGems.begin();
        // The list is created at full length, and the iterator advances even for a gem without an
        // item id, whose element stays empty. Gem and element therefore keep the same position.
        for (SavedFields& element : fields.AddList("Gems", player.m_lstGems.size(), StructId))
            if (const CGem& gem = **next++; gem.m_nItemId != 0)
                gem.Save(element.File(), element.Struct());
    }
    player.m_cAmulet.Save(fields.File(), fields.AddStruct("Amulet", StructId).Struct());
}

void SaveRewards(const CPlayerCreature& player, SavedFields& fields) {
    if (!player.m_lstRewardItems.empty()) {
        auto next = player.m_lstRewardItems.begin();
        for (SavedFields& element :
             fields.AddList("FeedbackItemList", player.m_lstRewardItems.size(), StructId)) {
            const uint16_t item = *next++;
            element.Write("FBPlotItemID", item);
            // The count is only ever 1 or 0: item 7 is written as 7 and 1, item 0 as 0 and 0.
            element.Write<int32_t>("FBPlotItemCount", item != 0);
        }
    }
    if (!player.m_lstRewardStyles.empty())
        fields.WriteValues("FeedbackStyles", StructId, "Style", player.m_lstRewardStyles);
    if (!player.m_lstLostItems.empty())
        fields.WriteValues("FeedbackLost", StructId, "Item", player.m_lstLostItems);
    // A negative reward is saved as 0.
    fields.Write("FeedbackXP", std::max(player.m_nRewardExperience, 0));
    fields.Write("FeedbackSilver", std::max(player.m_nRewardSilver, 0));
}

CGameObject* FindHenchmanStore() {
    return Objects().GetObjectByTag(CPlayerCreature::HenchmanStoreTag);
}

} // namespace

// A master save gives a new game its character, and nothing of its story. The new game's own save is then
// loaded over it, and gives the story alone.
int CPlayerCreature::Load(CResGFF* file, CResStruct* saved) {
    if (!CCreature::Load(file, saved))
        return 0;
    const SavedFields fields(file, saved);
    const MasterLoadMode mode = Campaign()->m_eMasterLoadMode;

    // A save without this field takes the present appearance as the original one.
    fields.Read("PlayerOrigApp", m_nBaseAppearance, GetAppearanceType());
    m_pAI->m_nFaction = Faction::Player;
    m_fDestAlpha = 1; // A script's fade ends here.
    // A negative index becomes the first style. ForceStartStyle may still replace it below.
    m_nCurrentStyleIndex = std::max(m_nCurrentStyleIndex, 0);
    if (mode == MasterLoadMode::ReadingMaster)
        ForceStartStyle(*this);
    // The kiosk and cover-mount editions go to one fixed area, whatever the save says. Activate
    // later sets the area bits again from the area that is really active.
    MoveIdToArea(Kiosk || CoverMount ? Campaign()->GetAreaNumberByTag("mqk_01")
                                     : fields.Value<uint32_t>("CurrentArea"));

    ForEachProgressField(*this, fields.Reader());
    // While the new game's own save is read, the character from the master save must survive, so
    // this step and its check for the required structs are left out.
    if (mode != MasterLoadMode::ReadingNewGame && !LoadCharacter(*this, fields))
        return 0;
    if (!m_pJournal)
        m_pJournal = std::make_unique<CJournal>();
    // An absent list leaves the present recipes alone. Save writes none when the list is empty, so
    // recipes from a master save outlast a new game's save that has none.
    if (fields.Has("Recipes"))
        m_lstRecipes = fields.ReadValues<int32_t>("Recipes", "Recipe");
    // The character is complete at this point, and all that follows belongs to the story.
    if (mode == MasterLoadMode::ReadingMaster)
        return 1;

    LoadJournal(*m_pJournal, fields);
    LoadGems(*this, fields);
    if (fields.Has("Henchmen"))
        LoadHenchmanData(fields.GetStruct("Henchmen"));
    if (fields.Has("HenchStore"))
        LoadHenchmanStore(fields.GetStruct("HenchStore"));
    LoadRewards(*this, fields);
    return 1;
}

// The base class writes first, and its failure ends the save. A journal must exist by now, as it
// is used without a check.
int CPlayerCreature::Save(CResGFF* file, CResStruct* saved) {
    if (!SaveCreature(*this, file, saved))
        return 0;
    SavedFields fields(file, saved);
    SaveWhereabouts(*this, fields);
    fields.Write("FirstName", m_sFullName.GetString(Gender::Male));
    ForEachProgressField(*this, fields.Writer());
    ForEachIdentityField(*this, fields.Writer());
    m_cStyleMapping.Save(fields.AddStruct("Map", StructId));

    // Reuses a struct that is already in the file and adds it only if it's missing, so that a
    // label never occurs twice.
    const auto shared = [&](GffLabel label) {
        return fields.Has(label) ? fields.GetStruct(label) : fields.AddStruct(label, StructId);
    };
    const SavedFields stats = shared("Stats");
    SavedFields looks = shared("Looks");
    if (!stats.Exists() || !looks.Exists())
        return 0;
    ForEachStatField(*this, stats.Writer());
    looks.Write("Gender", m_nGender);

    SaveJournal(*m_pJournal, fields);
    SaveGems(*this, fields);
    if (!m_lstRecipes.empty())
        fields.WriteValues("Recipes", StructId, "Recipe", m_lstRecipes);
    m_cPlayerStats.Save(file, fields.AddStruct("Progress", StructId).Struct());
    SaveHenchmanData(fields.AddStruct("Henchmen", StructId));
    // With no store there is no struct, and Load then leaves the existing stores untouched.
    if (FindHenchmanStore())
        SaveHenchmanStore(fields.AddStruct("HenchStore", StructId));
    SaveRewards(*this, fields);
    return 1;
}

void CPlayerCreature::LoadHenchmanData(const SavedFields& henchmen) {
    const std::vector<SavedFields> elements = henchmen.GetList("HenchList");
    // Elements belong to slots by their order. A shorter list leaves the remaining slots as they
    // were, and surplus elements are ignored.
    for (int slot = 0; slot < HenchmanCount && slot < std::ssize(elements); ++slot)
        LoadHenchman(*this, slot, elements[slot]);

    // Read after the slots, because the panel needs the subtype that was just loaded. A selection
    // that matches no follower becomes NoHenchman.
    henchmen.Read("Selected", m_nSelectedHenchman);
    if (const CHenchmanInfo* follower = GetHenchmanInfo(m_nSelectedHenchman))
        ShowHenchmanPanel(m_nSelectedHenchman, follower->m_nCurSubtype);
    else
        m_nSelectedHenchman = NoHenchman;

    henchmen.Read("Return", m_nReturnHenchman, NoHenchman);
    m_nReturnSubtype = henchmen.Value<uint8_t>("ReturnSubtype") == 1;
    // A follower to return to makes sense only while another is selected, so a missing selection
    // or an unknown slot clears it.
    if (m_nSelectedHenchman == NoHenchman || !GetHenchmanInfo(m_nReturnHenchman))
        m_nReturnHenchman = NoHenchman;
}

// Writes one element for each slot, in slot order, which is all that LoadHenchmanData has to match
// them by.
void CPlayerCreature::SaveHenchmanData(SavedFields henchmen) const {
    auto next = m_aHenchmen.begin();
    for (SavedFields& fields : henchmen.AddList("HenchList", HenchmanCount, StructId)) {
        const CHenchmanInfo& follower = *next++;
        fields.WriteAlways("BaseResref", follower.m_sBaseResref);
        ForEachHenchmanField(follower, fields.Writer());
        fields.Write("CombatTime", follower.m_fCombatTime);
        // LoadHenchman reads an absent mode as the table's value, not as 0, so a 0 has to be in
        // the file to come back as 0.
        fields.WriteAlways("CombatMode", follower.m_nCombatMode);
        fields.WriteAlways("CombatModeType", follower.m_nCombatModeType);
        fields.Write<int32_t>("CurSubtype", follower.m_nCurSubtype);
        fields.Write("CurrAppearance", follower.m_nCurrAppearance, CHenchmanInfo::OwnAppearance);
    }
    henchmen.Write("Selected", m_nSelectedHenchman);

    // Without these, a follower that is saved in its combat form would keep that form for good.
    if (m_nReturnHenchman != NoHenchman) {
        henchmen.WriteAlways("Return", m_nReturnHenchman);
        henchmen.Write("ReturnSubtype", m_nReturnSubtype);
    }
}

// The followers' store travels with the player, so the copy that an area's save holds is out of date.
bool CPlayerCreature::LoadHenchmanStore(SavedFields store) {
    // The old stores must go before the new one is loaded: it carries the same tag, and this loop
    // would delete it too.
    for (const CGameObject* old : Objects().GetAll(ObjectType::Store))
        if (old->GetTag() == HenchmanStoreTag)
            Objects().DeleteGameObject(old->GetId());
    CGameObject* fresh = Objects().CreateDynamicGameObject({}, ObjectType::Store);
    if (!fresh || !fresh->Load(store.File(), store.Struct()))
        return false;
    fresh->SetTag(fresh->GetTag()); // by which the scripts, the followers' screen and the next save find it
    return true;
}

bool CPlayerCreature::SaveHenchmanStore(SavedFields store) {
    CGameObject* object = FindHenchmanStore();
    // False both when there is no store and when the store fails to save.
    return object && object->Save(store.File(), store.Struct());
}
