// The campaign: its areas, its options, its saves and the minigame.

#include "core/base/CExoBase.h"
#include "core/base/CExoDebug.h"
#include "core/base/FormatText.h"
#include "engine/scene/CZypScene.h"
#include "game/Game.h"
#include "game/app/AppTexts.h"
#include "game/app/CAppBase.h"
#include "game/app/CGameOptions.h"
#include "game/campaign/CCampaign.h"
#include "game/campaign/saves/Saving.h"
#include "game/commands/families/Families.h"
#include "game/hud/CManagerVorlings.h"
#include "game/loading/CPanelLoadingScreen.h"
#include "game/loading/LoadingScreen.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "platform/services/Analytics.h"
#include "sound/CExoSound.h"

#include <algorithm>

namespace {

// --- Areas

void ExecuteCommandStartNewArea(const CExoString& area, const CExoString& waypoint) {
    // The names are put in lower case here, as ExecuteCommandGetWaypointByTag does with its tag.
    // The new area is recorded as pending on the campaign rather than entered from this call.
    if (Campaign())
        Campaign()->SetPendingNewArea(area.LowerCase(), waypoint.LowerCase());
}

void ExecuteCommandSetAreaTransitionMovie(int32_t row) {
    if (Campaign())
        Campaign()->m_nAreaTransitionMovie = row;
}

int32_t ExecuteCommandGetAreaState(const CExoString& tag) {
    // A script can't tell a missing campaign from an area whose state really is 0.
    return Campaign() ? Campaign()->GetAreaStateByTag(tag) : 0;
}

void ExecuteCommandSetAreaState(const CExoString& tag, int32_t state) {
    // States are kept to 16 bits, so 70000 would be stored as 4464.
    if (Campaign())
        Campaign()->SetAreaStateByTag(tag, static_cast<uint16_t>(state));
}

CExoString ExecuteCommandGetTagOfAreaFrom() {
    return Player() ? Player()->m_sAreaFromTag : "";
}

bool ExecuteCommandGetLoadedFromAreaTransition() {
    return Campaign() && Campaign()->m_bLoadedFromAreaTransition;
}

CExoString ExecuteCommandGetLastWorldMapDestination() {
    return App().GetLastWorldMapDestination();
}

CObjectId ExecuteCommandGetWaypointByTag(const CExoString& tag) {
    // The tag is put in lower case before the lookup, and the search is limited to waypoints.
    // Without a campaign the answer is a default object id.
    return Campaign() ? Campaign()->FindObjectInTagLookup(tag.LowerCase(), 0, ObjectType::Waypoint)
                      : CObjectId();
}

void ExecuteCommandExploreArea() {
    if (CArea* area = ActiveArea())
        area->SetAllFOWExplored();
}

// --- The state of the story

int32_t ExecuteCommandGetChapter() {
    return Campaign() ? Campaign()->m_nChapter : 0;
}

void ExecuteCommandSetChapter(int32_t chapter) {
    // The campaign holds the current chapter, and the options are told that it has been reached.
    // Without a campaign neither is touched, so the two stay in step.
    if (!Campaign())
        return;
    Campaign()->m_nChapter = chapter;
    Options().ReachChapter(chapter);
}

bool ExecuteCommandSetIsInPOPBattle2(int32_t value) {
    // The value lives on the application, so this works without a campaign or a player. The answer
    // is true whatever value was given.
    App().m_nIsInPOPBattle2 = value;
    return true;
}

bool ExecuteCommandGetPlotGiver(CCreature* creature) {
    return creature && creature->m_bPlotGiver;
}

void ExecuteCommandSetPlotGiver(CCreature* creature, bool on) {
    if (creature)
        creature->SetPlotGiver(on);
}

void ExecuteCommandSetTravelGiver(CCreature* creature, bool on) {
    if (creature)
        creature->SetTravelGiver(on);
}

void ExecuteCommandAddKnownRecipe(int32_t recipe) {
    // The list holds a recipe once: adding number 12 a second time changes nothing, and negative
    // numbers are ignored. Code that adds to the list elsewhere should keep to the same rule.
    if (Player() && recipe >= 0 && std::ranges::count(Player()->m_lstRecipes, recipe) == 0)
        Player()->m_lstRecipes.push_back(recipe);
}

void ExecuteCommandSetRomanceIndex(int32_t value) {
    if (Player())
        Player()->m_cPlayerStats.m_nRomance = value;
}

// --- Options and pace

enum class DifficultyOf : int32_t { Combat = 0, Further = 1, Minigame = 2 };

// A number that is none of the three kinds ends in the default branch, so asking for 7 gives the
// combat difficulty, just like 0.
int32_t ExecuteCommandGetGameDifficulty(DifficultyOf which) {
    switch (which) {
    case DifficultyOf::Further:
        return static_cast<int32_t>(Options().GetFurtherDifficulty());
    case DifficultyOf::Minigame:
        // The minigame's setting is capped, so a level above Hard is reported as Hard. The other
        // two difficulties are returned without a cap.
        return static_cast<int32_t>(std::min<uint32_t>(Options().GetMinigameDifficulty(), Difficulty::Hard));
    default:
        return static_cast<int32_t>(Options().GetCombatDifficulty());
    }
}

bool ExecuteCommandGetGoreSetting() {
    return Options().m_bGore;
}

bool ExecuteCommandGetIsLiveContentAvailable(int32_t pack) {
    // The range is tested first, so no alias is looked up for a number outside it. Pack 2 counts
    // as available when the alias LIVE2 has a path that isn't empty.
    return pack >= 1 && pack <= CAppBase::ContentPackCount &&
           !g_pExoBase->m_aliasList.GetAliasPath(FormatText("LIVE%d", pack), 0).IsEmpty();
}

// Speeds multiply, so the limits are such that one call can undo another.
void ExecuteCommandSetGameSpeed(CommandCall& call, float wanted) {
    // The limits are 0.00001 and its reciprocal, 100000. A script that slows the game by the first
    // factor can return to the old speed with the second, as their product is 1.
    constexpr float Slowest = 0.00001f, Fastest = 1 / Slowest;
    // The comparison is written so that zero, negative numbers and NaN all fail it and become
    // Slowest. A factor of 0 could not be undone by a later multiplication. Values above 100000
    // are cut to that.
    if (Player() && ActiveArea())
        ActiveArea()->MultiplyGameSpeed(wanted > Slowest ? std::min(wanted, Fastest) : Slowest,
                                        call.SelfId());
}

// --- Saves and the end

enum SaveCommand { SavePlotPoint = 512, SaveAutomatically = 514 };

// A plot point is given by its resource alone, or by an unused text, its resource and its name.
void ExecuteCommandDoAutoSavePlotPoint(CommandCall& call, std::optional<CResRef> first,
                                       std::optional<CResRef> second, std::optional<int32_t> name) {
    // One function serves both save commands and tells them apart by the number it was called
    // under, so the values of SaveCommand must match those registered below. The automatic save
    // ignores the arguments. For a plot point, a lone resource is used itself, but when two are
    // given the second counts. Without a first one nothing happens. Either way a request is left
    // on the campaign, and no save is made here.
    CCampaign* campaign = Campaign();
    if (campaign && call.Number() == SaveAutomatically)
        campaign->m_bAutoSaveRequest = true;
    else if (campaign && first)
        campaign->m_plotPointRequest = {name ? CExoLocString(static_cast<uint32_t>(*name)) : CExoLocString(),
                                        second.value_or(*first)};
}

// A save that went well passes without a word, so callers can hand over each result without
// looking at it.
void TellOfFailure(SaveResult result) {
    if (result != SaveResult::Ok)
        TellAndPause(AppText::SaveFailed);
}

void ExecuteCommandSaveCombatRetry() {
    CPlayerCreature* player = Player();
    if (!player)
        return;
    // The flag, the position and the facing are set before Save is called, so the player is
    // already in this state while the save is made. Moving them below the call would save the old
    // values.
    player->m_bCombatRetryPending = true;
    player->m_vCombatRetryPosition = player->GetPosition();
    player->m_vCombatRetryOrientation = player->GetOrientation();
    TellOfFailure(Campaign()->Save({}, SaveType::CombatRetry));
}

void ExecuteCommandCreateMorvMasterSave() {
    // A player is taken to imply a campaign, here as in the combat retry above, so Campaign() is
    // not tested separately.
    if (Player())
        TellOfFailure(Campaign()->SaveMorvMaster());
}

// The movie plays when the loading screen goes, before the menu is seen.
void ExecuteCommandEndGame(const CResRef& movie) {
    PLX_AnalyticsTrackScreen("Ending");
    RequestMainMenu();
    // Without a valid movie no panel is opened from here, but the main menu is still requested and
    // the loading screen is still drawn.
    if (movie.IsValid())
        Gui().Open<CPanelLoadingScreen>()->QueueMovie(movie);
    DrawLoadingScreen();
}

// --- The minigame

void ExecuteCommandStartMinigame(int32_t group, const CExoString& returnArea,
                                 const CExoString& returnWaypoint) {
    // No flight starts during a fight, and nothing would end the pause.
    if (App().IsPlayerInCombatState()) {
        CExoDebug::Warning(__LINE__, __FILE__, "StartMinigame does nothing during a fight or its end");
        return;
    }
    // The pause comes after the refusal above, so a call made during a fight leaves the game
    // running.
    App().RequestPause(true);
    if (Player())
        Gui().EndFade();
    CCampaign::StartStoryMiniGame(group, returnArea, returnWaypoint);
}

void ExecuteCommandUnlockMGGroup(int32_t mission) {
    // This goes into the options, not the campaign, so it needs neither a campaign nor a player.
    Options().SetMGLastMission(mission);
}

int32_t ExecuteCommandGetMGStats(int32_t which) {
    const MiniGameResult& last = App().m_miniGameResult;
    // The order sets the numbers that scripts use: 0 for the score, 1 for deaths, 2 for enemy
    // kills and 3 for friendly kills. New results belong at the end.
    const int32_t results[] = {last.m_nScore, last.m_nDeaths, last.m_nEnemyKills, last.m_nFriendlyKills};
    if (which >= 0 && which < std::ssize(results))
        return results[which];
    CExoDebug::Warning(__LINE__, __FILE__,
                       "CVirtualMachineCommands::ExecuteCommandGetMGStats(): Unknown stats constant");
    // An unknown number is logged and answered with -1, so the script still gets a value and goes
    // on.
    return -1;
}

// --- These have no effect, and always the same answer. Scripts that call them run on.

CObjectId ExecuteCommandGetWaypointByTrigger(CObjectId) {
    return {};
}

bool ExecuteCommandGetIsSpeedLoadMode() {
    return false;
}

bool ExecuteCommandHaveSaveGames() {
    return false;
}

void ExecuteCommandAllowQuickTravel(int32_t) {}

} // namespace

void AddStoryCommands(CommandTable& table) {
    table.Add(509, ExecuteCommandStartNewArea);
    table.Add(203, ExecuteCommandSetAreaTransitionMovie);
    table.Add(753, ExecuteCommandGetAreaState);
    table.Add(754, ExecuteCommandSetAreaState);
    table.Add(134, ExecuteCommandGetTagOfAreaFrom);
    table.Add(195, ExecuteCommandGetLoadedFromAreaTransition);
    table.Add(296, ExecuteCommandGetLastWorldMapDestination);
    table.Add(197, ExecuteCommandGetWaypointByTag);
    // Both numbers run the same function, so they can't differ in effect.
    table.Add({403, 1032}, ExecuteCommandExploreArea);

    table.Add(996, ExecuteCommandGetChapter);
    table.Add(997, ExecuteCommandSetChapter);
    table.Add(1057, ExecuteCommandSetIsInPOPBattle2);
    table.Add(1022, ExecuteCommandGetPlotGiver);
    table.Add(1023, ExecuteCommandSetPlotGiver);
    table.Add(335, ExecuteCommandSetTravelGiver);
    table.Add(1029, ExecuteCommandAddKnownRecipe);
    table.Add(938, ExecuteCommandSetRomanceIndex);

    table.Add(513, ExecuteCommandGetGameDifficulty);
    table.Add(83, ExecuteCommandGetGoreSetting);
    table.Add(751, ExecuteCommandGetIsLiveContentAvailable);
    table.Add(931, ExecuteCommandSetGameSpeed);

    // The two numbers come from SaveCommand because the function compares its call number with
    // them. Registering it under a third number would make that one behave as a plot point save.
    table.Add({SavePlotPoint, SaveAutomatically}, ExecuteCommandDoAutoSavePlotPoint);
    table.Add(319, ExecuteCommandSaveCombatRetry);
    table.Add(1058, ExecuteCommandCreateMorvMasterSave);
    table.Add(564, ExecuteCommandEndGame);

    table.Add(147, ExecuteCommandStartMinigame);
    table.Add(229, ExecuteCommandUnlockMGGroup);
    table.Add(155, ExecuteCommandGetMGStats);

    table.Add(198, ExecuteCommandGetWaypointByTrigger);
    table.Add(81, ExecuteCommandGetIsSpeedLoadMode);
    table.Add(1048, ExecuteCommandHaveSaveGames);
    table.Add(1035, ExecuteCommandAllowQuickTravel);
}
