// Building the running game from a save: the campaign's state, then the area, and then the player in it.

#include "game/campaign/CCampaign.h"

#include "core/base/CExoBase.h"
#include "core/base/Log.h"
#include "core/resources/CExoResMan.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CGameOptions.h"
#include "game/campaign/CampaignFile.h"
#include "game/campaign/CampaignParts.h"
#include "game/campaign/advice/CTutorial.h"
#include "game/combat/CFocus.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelCombatHealth.h"
#include "game/loading/LoadingScreen.h"
#include "game/player/CPlayerCreature.h"
#include "game/screens/maps/CPanelAreaMiniMap.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "game/world/CRules.h"
#include "game/world/SavedFields.h"
#include "game/world/triggers/CTrigger.h"

#include <algorithm>

bool ReadSavedFile(CResGFF& file, const CExoString& folder, const CExoString& name) {
    // GetFileData returns 0 on success, hence the comparison.
    return file.GetFileData(g_pExoBase->m_aliasList.ResolveFileName(folder + name, RESTYPE_SAV).CStr()) == 0;
}

namespace {

// The tag becomes the name of a file beside the campaign's own.
bool IsAreaTag(const CExoString& tag) {
    constexpr int LongestName = 16;
    // The parameter is unsigned because isalnum is undefined for negative values, which a plain
    // char above 127 can have.
    const auto isPlain = [](unsigned char letter) {
        return std::isalnum(letter) || letter == '_' || letter == '-';
    };
    // Without dots and slashes the tag can't lead out of the folder. The campaign's own file name
    // is refused in any case of letters, since the area would otherwise share its file.
    return !tag.IsEmpty() && tag.GetLength() <= LongestName && !tag.CompareNoCase(CampaignFile::Name) &&
           std::ranges::all_of(std::string_view(tag.CStr()), isPlain);
}

// A player who was on his way arrives; any other goes on where he stood.
AreaDestination PlaceToGoOn(const SavedFields& top) {
    const SavedFields player = top.GetStruct(CampaignFile::Player);
    const CExoString pending = player.Value<CExoString>("PendingArea");
    // A pending area wins over the active one and brings its waypoint along. Without one the
    // waypoint is empty.
    if (pending.IsEmpty())
        return {top.Value<CExoString>("ActiveArea"), ""};
    return {pending, player.Value<CExoString>("PendingWP")};
}

// Both timers share MinPerHour; only the labels for day and milliseconds differ.
void ReadTime(const SavedFields& top, GffLabel dayLabel, GffLabel millisecondsLabel, CWorldTimer& timer) {
    timer.SetMinutesPerHour(top.Value("MinPerHour", CWorldTimer::DEFAULT_MINUTES_PER_HOUR));
    timer.SetWorldTime(top.Value<uint32_t>(dayLabel), top.Value<uint32_t>(millisecondsLabel));
}

// A negative style means none. The slot moves on only for a real one, so there is no gap: styles 4
// and -1 give slot 0 the value 4 and leave the rest Empty. Index 0 is valid afterwards because
// MakeHero comes here only with a first style.
void GiveStyles(CPlayerCreature& player, const CRebootInfoNewGame& hero) {
    player.m_lstStyles.clear();
    player.m_cStyleMapping.m_nStyles.fill(CStyleMapping::Empty);
    int slot = 0;
    for (const int style : {hero.m_nFirstStyle, hero.m_nSecondStyle}) {
        if (style >= 0) {
            player.AddStyle(style);
            player.m_cStyleMapping.m_nStyles[slot++] = style;
        }
    }
    player.m_nCurrentStyleIndex = 0;
    player.m_nPreviousStyle = player.m_cStyleMapping.m_nCurrent = hero.m_nFirstStyle;
}

void MakeHero(CPlayerCreature& player, const CRebootInfoNewGame& hero) {
    player.m_nAppearance = player.m_nBaseAppearance = hero.m_nAppearance;
    player.m_nGender = hero.m_nGender;
    player.m_sFullName = CExoLocString(hero.m_sPlayerName);
    // Follows the appearance, because the default sound set is taken from the appearance's row.
    player.m_sSoundSet = player.GetAppearanceRow().Text("DefaultSoundSet");
    player.m_nBody = hero.m_nBody;
    player.m_nMind = hero.m_nMind;
    player.m_nSpirit = hero.m_nSpirit;
    player.SetHealthBase(hero.m_nHealth);
    player.SetChiBase(hero.m_nChi);
    player.SetFocusBase(hero.m_nFocus);
    player.m_fHealth = static_cast<float>(hero.m_nHealth);
    player.m_fChi = static_cast<float>(hero.m_nChi);
    player.m_cFocus->SetStatMax(static_cast<float>(hero.m_nFocus));
    player.m_cFocus->SetStatCur(static_cast<float>(hero.m_nFocus));
    // Without a first style the player keeps the styles he was loaded with, and a second one in
    // the request is ignored.
    if (hero.m_nFirstStyle >= 0)
        GiveStyles(player, hero);
}

} // namespace

// Looks at a save without touching the running game: everything is read into local files. It makes
// sure that the campaign file, the player's parts and the area are there before anyone commits to
// loading.
bool CCampaign::IsLoadable(const CExoString& folder) {
    CResGFF file;
    if (!ReadSavedFile(file, folder, CampaignFile::Name))
        return false;
    SavedFields top = SavedFields::Top(file);
    SavedFields player = top.GetStruct(CampaignFile::Player);
    const auto playerHas = [&](const char* label) {
        return file.GetFieldType(player.Struct(), label) == GffType::Struct;
    };
    const CExoString area = PlaceToGoOn(top).m_sArea;
    // Only a newer version is refused; older ones pass. The tag is checked before it is used as
    // the name of a resource.
    if (top.Value<uint32_t>("Version") > CampaignFile::Version || !playerHas("Stats") ||
        !playerHas("Looks") || !playerHas("Other") || !IsAreaTag(area) ||
        !g_pExoResMan->Exists(area, RESTYPE_ARE))
        return false;
    // Only a player who is on his way may lack the file of his area.
    CResGFF areaFile;
    return !player.Value<CExoString>("PendingArea").IsEmpty() || ReadSavedFile(areaFile, folder, area);
}

// The campaign's state has to be read first, because entering the area builds on it. If the area
// or player then fails, that state has already been replaced, so after false the campaign is only
// half loaded.
bool CCampaign::LoadWorkingFolder() {
    CResGFF file;
    if (!ReadSavedFile(file, WorkingFolder, CampaignFile::Name))
        return false;
    const SavedFields top = SavedFields::Top(file);
    const SavedFields player = top.GetStruct(CampaignFile::Player);
    ReadState(top);
    Options().m_eMiniMapMode =
        std::clamp(top.Value<MiniMapMode>("MinimapMode"), MiniMapMode::Off, MiniMapMode::Large);
    m_bLoadedFromAreaTransition = !player.Value<CExoString>("PendingArea").IsEmpty();
    // A save at Master sets the option as well, whatever the player had chosen before. Other
    // difficulties leave the option alone.
    if (top.Value<uint32_t>("Difficulty") == Difficulty::Master) {
        App().m_bMasterGame = true;
        Options().SetCombatDifficulty(Difficulty::Master);
    }
    if (!EnterArea(PlaceToGoOn(top), player, nullptr))
        return false;
    m_pPlayer->m_sAreaFromTag = top.Value<CExoString>("AreaFrom");
    // Timer and counter end with a journey, since they belong to what went on in the area that was left.
    if (auto* hud = Gui().Find<CPanelCombatHealth>(); hud && !m_bLoadedFromAreaTransition)
        hud->LoadTimer(top.GetStruct("CombatTimer"));
    // Bringing the area to life has drawn random numbers, which the saved game had behind it.
    top.Read("RandomSeed", g_pExoBase->m_nRandomSeed);
    return true;
}

// First half of a new game with an existing hero: it loads only the player and leaves the mode at
// ReadingMaster, by which LoadNewGame knows him. It has to run first, since LoadNewGame empties
// the working folder that he is read from.
bool CCampaign::LoadMasterCharacter() {
    CResGFF file;
    m_eMasterLoadMode = MasterLoadMode::ReadingMaster;
    return ReadSavedFile(file, WorkingFolder, CampaignFile::Name) &&
           LoadPlayer(SavedFields::Top(file).GetStruct(CampaignFile::Player));
}

bool CCampaign::LoadNewGame(const CRebootInfoNewGame& request) {
    CResGFF file(RESTYPE_SAV, CampaignFile::Type, CampaignFile::Name);
    // The starting save is a resource, not a file of the working folder, and is checked before the
    // folder is emptied. If it is missing, the folder keeps its contents.
    if (!file.IsLoaded() || ClearWorkingFolder() != SaveResult::Ok) {
        LogLine("A new game can't start: %s.\n",
                file.IsLoaded() ? "the working folder can't be emptied" : "the resource save.sav is missing");
        return false;
    }
    if (m_eMasterLoadMode == MasterLoadMode::ReadingMaster) {
        m_eMasterLoadMode = MasterLoadMode::ReadingNewGame;
        App().m_bMasterGame = true;
        Options().SetCombatDifficulty(Difficulty::Master);
    }
    const SavedFields top = SavedFields::Top(file);
    ReadState(top);
    // An area in the request overrules the one in the starting save, and its waypoint goes with
    // it.
    const AreaDestination place =
        request.m_sArea.IsEmpty() ? PlaceToGoOn(top) : AreaDestination{request.m_sArea, request.m_sWaypoint};
    const bool entered = EnterArea(place, top.GetStruct(CampaignFile::Player),
                                   request.m_nAppearance == CRebootInfo::None ? nullptr : &request);
    // The mode has to last through EnterArea, where the player is loaded, and is reset even if
    // that fails.
    m_eMasterLoadMode = MasterLoadMode::None;
    return entered;
}

void CCampaign::ReadState(SavedFields top) {
    top.Read("Chapter", m_nChapter, 1);
    top.Read("PlayedTime", m_nStoredPlayedTime);
    ReadTime(top, "WorldDay", "WorldMs", WorldTimer());
    ReadTime(top, "CombatDay", "CombatMs", CombatTimer());
    // Keeps the lowest difficulty so far. A stored 2 with a current 1 gives 1; a save without the
    // field starts at Count, so the current one wins. Master is taken from the save, because
    // LoadWorkingFolder sets the option only after this.
    m_nMinDifficulty =
        std::min(top.Value<uint32_t>("MinDifficulty", Difficulty::Count),
                 top.Value<uint32_t>("Difficulty") == Difficulty::Master ? uint32_t{Difficulty::Master}
                                                                         : Options().GetCombatDifficulty());
    top.Read("HintNum", m_nHintNum);
    top.Read("HintOverride", m_nHintOverride, None);
    top.Read("DeathHint", m_nDeathHintOverride, None);
    top.Read("InGameTab", m_nInGameTab);
    top.Read("CountYPound", m_bCountYPound, true);
    top.Read("RegScript", m_cRegisteredScript);
    m_pCutscene->endedScript = m_cRegisteredScript; // No save holds the scene itself.
    top.Read("ShotMask", m_nDialogShotConstraint);
    top.Read("AutoSaveDue", m_bAutoSaveRequest);
    if (top.Value<bool>("PlotSaveDue"))
        m_waitingPlotPoint = {.m_sName = top.Text("PlotSaveName"), .m_cResource = {}};
    // The triggers that CutsceneEnableAllTriggers switched off are still owed their return after a
    // load.
    m_pCutscene->disabledTriggers = top.ReadValues<CObjectId>("HeldTriggers", "Object");

    for (const SavedFields& element : top.GetList("Areas")) {
        // A tag that AddArea turns down gives None, and its state is skipped rather than written
        // outside the list.
        if (const int area = AddArea(element.Value<CExoString>("Tag")); area != None) {
            element.Read("State", m_areas[area].state);
            element.Read("HintsUsed", m_areas[area].hintsUsed);
        }
    }
    AddWorldMapAreas();
    for (const SavedFields& line : top.GetList("History"))
        AddConversationString(line.Text("Speaker"), line.Text("Text"), line.Value<CResRef>("Sound"));
    m_pTutorial->Load(top);
    m_varTable.LoadVarTable(top.File(), top.Struct());
    g_pRules->m_factions.Load(top.File(), top.Struct());
}

// The player is loaded after the area, because he brings his follower's store into it.
bool CCampaign::EnterArea(const AreaDestination& place, SavedFields player, const CRebootInfoNewGame* hero) {
    constexpr int StepsOfArea = 16, StepsOfObjects = 10;
    // The tag is checked first, so that a bad one never gets an entry among the areas.
    m_nActiveArea = IsAreaTag(place.m_sArea) ? AddArea(place.m_sArea) : None;
    if (m_nActiveArea == None ||
        !Objects().LoadAreaSave(m_areas[m_nActiveArea].tag, m_nActiveArea, *m_pScene)) {
        LogLine("The area \"%s\" can't be loaded.\n", place.m_sArea.CStr());
        return false;
    }
    AdvanceLoadingScreen(StepsOfArea);
    if (!LoadPlayer(player))
        return false;
    // After LoadPlayer, which would overwrite these values, and before SetActiveArea, so that the
    // new hero is complete when he is activated.
    if (hero)
        MakeHero(*m_pPlayer, *hero);
    SetActiveArea(place.m_sWaypoint);
    AdvanceLoadingScreen(StepsOfObjects);
    return true;
}

bool CCampaign::LoadPlayer(SavedFields fields) {
    // The area is part of the id. LoadMasterCharacter can come here before there is an active
    // area, and the lower bound then gives 0.
    const CObjectId id = CObjectId::Persistent(ObjectType::PlayerCreature, std::max(m_nActiveArea, 0), 0);
    // A player who is already there is kept and loaded over, as after LoadMasterCharacter. A new
    // one needs his template's name before his resource object is created.
    if (!m_pPlayer) {
        m_pPlayer = std::make_unique<CPlayerCreature>();
        m_pPlayer->SetId(id);
        m_pPlayer->Init();
        fields.Read("Template", m_pPlayer->m_cTemplateResRef);
        m_pPlayer->CreateStaticCResObject();
    }
    if (!m_pPlayer->Load(fields.File(), fields.Struct())) {
        LogLine("The saved player can't be loaded.\n");
        return false;
    }
    // The save names the area that he came from.
    std::erase_if(m_tags,
                  [](const TaggedObject& entry) { return entry.id.GetType() == ObjectType::PlayerCreature; });
    m_pPlayer->SetId(id);
    AddObjectToTagLookup(m_pPlayer->GetTag(), id);
    return true;
}

// The order matters: the area is active before the player is placed in it, and only then is his
// position known for the triggers. The other objects wake last.
void CCampaign::SetActiveArea(const CExoString& waypoint) {
    CArea& area = *ActiveArea();
    area.ActivateArea();
    m_pPlayer->Activate(waypoint);
    // Marks the triggers that he stands in on arrival, before the area's objects are activated, so
    // that they can tell this from walking in.
    for (const CObjectId trigger : area.InSubAreas(m_pPlayer->GetPosition()))
        FindTrigger(trigger)->m_bArrivedIn = true;
    area.ActivateAreaObjects();
    if (auto* map = Gui().Open<CPanelAreaMiniMap>())
        map->SetArea(area.GetTag());
}
