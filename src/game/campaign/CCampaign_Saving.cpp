// Writing the running game: "save.sav" for the campaign and the player, and a file for the active area.

#include "game/campaign/CCampaign.h"

#include "core/base/CExoBase.h"
#include "core/base/FormatText.h"
#include "core/base/Log.h"
#include "engine/textures/CZypTexture.h"
#include "game/Game.h"
#include "game/ai/CAIMaster.h"
#include "game/ai/CGameObject_AI.h"
#include "game/app/AppTexts.h"
#include "game/app/CAppBase.h"
#include "game/app/CGameOptions.h"
#include "game/campaign/CampaignFile.h"
#include "game/campaign/CampaignParts.h"
#include "game/campaign/advice/CTutorial.h"
#include "game/campaign/saves/SaveList.h"
#include "game/campaign/saves/Saving.h"
#include "game/combat/CFocus.h"
#include "game/commands/CScriptEvent.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelCombatHealth.h"
#include "game/loading/CPanelLoadingScreen.h"
#include "game/loading/LoadingScreen.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "game/world/CRules.h"
#include "game/world/SavedFields.h"

namespace {

// Shared by the functions below for the whole run of the program. It changes when an archive has
// been written or SetMostRecentSavegame is called.
CExoString mostRecentSave;

CExoString AutoSavePrefix() {
    return CExoLocString(AppText::AutoSavePrefix).GetString(0);
}

// An automatic save ignores the given name and is named after the area and the time played, so it
// needs an active area. Save calls this only after SaveWorkingFolder has checked for one. A plot
// point "x" becomes "PP_x", and other names pass unchanged.
CExoString FolderName(const CExoString& name, SaveType type) {
    if (type == SaveType::Automatic)
        return MakeNewSaveName(AutoSavePrefix(), AutoSavePrefix(),
                               DescribeProgress(ActiveArea()->GetFullName(), Campaign()->GetPlayedTime()));
    return type == SaveType::PlotPoint ? "PP_" + name : name;
}

void TakePicture(const char* path) {
    constexpr int Width = 256;
    ZypSaveGameSnapshot(path, Width, false);
}

void WriteTime(SavedFields top, GffLabel dayLabel, GffLabel millisecondsLabel, const CWorldTimer& timer) {
    uint32_t day = 0, milliseconds = 0;
    timer.GetWorldTime(&day, &milliseconds);
    top.Write(dayLabel, day);
    top.Write(millisecondsLabel, milliseconds);
}

// What SaveForJourney needs to put a follower back where he stood, should the save fail.
struct StandingFollower {
    int slot;
    Vector position, orientation;
};

// Has to run before the followers are deactivated, since inactive ones are left out. Slots without
// a creature are skipped too, so the list can be shorter than the number of slots.
std::vector<StandingFollower> FindStandingFollowers(const CPlayerCreature& player) {
    std::vector<StandingFollower> standing;
    for (int slot = 0; slot < CPlayerCreature::HenchmanCount; ++slot)
        if (const CCreature* follower = player.GetHenchmanObject(slot); follower && follower->IsActive())
            standing.push_back({slot, follower->GetPosition(), follower->GetOrientation()});
    return standing;
}

// Those who have seen the player notice him anew when he comes back.
void LoseSightOf(const CPlayerCreature& player) {
    for (CGameObject* object : Objects().GetAll(ObjectType::Creature)) {
        CCreature& creature = *object->AsCCreature();
        // The flag is cleared for the dead as well, but only the living are sent the event. Those
        // who hadn't seen the player get none.
        if (std::exchange(creature.m_pAI->m_bPlayerSeen, false) && !creature.GetDead())
            creature.PostScriptEvent(ScriptEventType::LostSight, player.GetId());
    }
}

} // namespace

// Each condition rules out a state that a save couldn't take up again or that is about to end,
// such as a reboot already requested. Save doesn't ask this itself, so callers have to.
bool CCampaign::IsSavingAllowed() const {
    return ActiveArea() && m_pPlayer && !m_pPlayer->IsDeadOrDying() && !m_pPlayer->IsInCombatMode() &&
           !m_pPlayer->m_pAI->IsInConversation() && !IsInCutscene() && !m_pMiniGame && !App().IsRebooting() &&
           !App().GetRebootInfo();
}

// Works in two stages: the running game goes into the working folder, then that folder is made
// into a save with a picture. Combat retries and journeys need only the first stage. If the first
// fails, the second isn't tried, so no archive is made from a folder that wasn't brought up to
// date.
SaveResult CCampaign::Save(const CExoString& name, SaveType type) {
    constexpr int StepsOfWorkingFolder = 8, StepsOfArchive = 9;
    SaveResult result = SaveWorkingFolder();
    if (result == SaveResult::Ok && type != SaveType::CombatRetry && type != SaveType::WorkingFolder) {
        AdvanceLoadingScreen(StepsOfWorkingFolder);
        const CExoString folder = FolderName(name, type);
        // The name is remembered only after the archive has been written, so a failure leaves the
        // former save as the most recent. A master save is never remembered, as it begins a new
        // game and doesn't continue this one.
        result = WriteSave(folder, TakePicture);
        if (result == SaveResult::Ok && !::IsMorvMasterSave(folder))
            mostRecentSave = MakeSaveName(folder);
        AdvanceLoadingScreen(StepsOfArchive);
    }
    if (result != SaveResult::Ok)
        LogLine("The save \"%s\" has failed with code %d.\n", name.CStr(), static_cast<int>(result));
    return result;
}

// Changes the living player for as long as the save takes, and puts him back whether or not it
// succeeds. The early return comes before any change, so it has nothing to undo.
SaveResult CCampaign::SaveMorvMaster() {
    if (!m_pPlayer)
        return SaveResult::CannotWrite;
    CPlayerCreature& player = *m_pPlayer;
    const CExoString hero = player.GetFullName().GetString(player.GetGender());
    // His gems don't come along into a new game, so nor does what they give. He begins it fresh: wounded, he could die
    // of losing it here, and tired, he could run out of chi, of which scripts are told.
    const float health = std::exchange(player.m_fHealth, static_cast<float>(player.GetHealthBase()));
    const float chi = std::exchange(player.m_fChi, static_cast<float>(player.GetChiBase()));
    const float focus = player.m_cFocus->m_fStatCur;
    player.HealFocusToFull();
    player.m_cAmulet.ResolveGemsInEffect(false);
    const SaveResult result =
        Save(MakeNewSaveName(MasterSavePrefix, AutoSavePrefix(), hero), SaveType::Named);
    // The gems come back first and the old values last, so that whatever the gems do to health,
    // chi or focus is overwritten by what he had before.
    player.m_cAmulet.ResolveGemsInEffect(true);
    player.m_fHealth = health;
    player.m_fChi = chi;
    player.m_cFocus->SetStatCur(focus);
    // Once set, the flag stays set: a later failure doesn't take back an earlier success.
    App().m_bMasterSave |= result == SaveResult::Ok;
    return result;
}

// What is in progress doesn't travel: it would go on in an area that has none of its objects.
SaveResult CCampaign::SaveForJourney(const AreaDestination& destination) {
    // The player and the active area are used unchecked, so the caller must be sure of both.
    // ActivateMiniGame tests the player before it calls this.
    CPlayerCreature& player = *m_pPlayer;
    player.m_pAI->StopConversation();
    EndAllCutscenes();
    App().DeactivateFocusMode();
    player.ClearPassiveSelection(false);
    // The places must be noted while the followers still stand there; the next line takes them out
    // of the world, and so out of the saved area.
    const std::vector<StandingFollower> followers = FindStandingFollowers(player);
    player.DeactivateAllHenchmen();
    AIMaster().ClearEvents(player.GetId());
    player.m_pAI->ClearAllActions();
    player.m_pAI->SetLockOrientationToObject({});
    ActiveArea()->RestoreGameSpeedForJourney();
    LoseSightOf(player);

    // The destination and the area he leaves are set on the player just for this save. WriteState
    // writes the latter as "AreaFrom", so the loaded game knows where he came from, while the
    // running game gets its old value back below.
    player.m_sPendingArea = destination.m_sArea;
    player.m_sPendingWaypoint = destination.m_sWaypoint;
    const CExoString cameFrom = std::exchange(player.m_sAreaFromTag, ActiveArea()->GetTag());
    const SaveResult result = Save(WorkingFolderName, SaveType::WorkingFolder);
    player.m_sPendingArea = player.m_sPendingWaypoint = "";
    player.m_sAreaFromTag = cameFrom;

    // After a failure the player stays here, so the followers return to their old places. After a
    // success they stay inactive, as the game is about to leave. The talk, scenes and actions
    // ended above aren't resumed in either case.
    if (result != SaveResult::Ok)
        for (const auto& [slot, position, orientation] : followers)
            player.ActivateHenchman(slot, player.GetHenchmanInfo(slot)->m_nCurSubtype, position, orientation,
                                    false, {}, true, true);
    return result;
}

// Builds both files in memory and touches the folder only when they are complete. A failure up to
// that point returns CannotWrite and leaves the files of the last save as they were.
SaveResult CCampaign::SaveWorkingFolder() {
    CResGFF area, campaign;
    CResStruct topStruct;
    if (!ActiveArea() || !m_pPlayer || !Objects().SaveArea(area) ||
        !campaign.CreateGFFFile(&topStruct, CampaignFile::Type))
        return SaveResult::CannotWrite;

    SavedFields top(&campaign, &topStruct);
    WriteState(top);
    // The player is nested in the campaign's own file, so both are always written together.
    SavedFields player = top.AddStruct(CampaignFile::Player, 0);
    player.Write("Template", m_pPlayer->m_cTemplateResRef);
    if (!m_pPlayer->Save(&campaign, player.Struct()))
        return SaveResult::CannotWrite;

    return UpdateWorkingFolder([&](const CExoString& folder) {
        // The area's file is named after its tag, so each visited area keeps its own. If it can't
        // be written, the campaign's isn't tried and the update counts as failed.
        return area.WriteGFFFile(folder + m_areas[m_nActiveArea].tag, RESTYPE_SAV) &&
               campaign.WriteGFFFile(folder + CampaignFile::Name, RESTYPE_SAV);
    });
}

void CCampaign::WriteState(SavedFields top) const {
    top.Write("Version", CampaignFile::Version);
    top.Write("ActiveArea", m_areas[m_nActiveArea].tag);
    top.Write("AreaFrom", m_pPlayer->m_sAreaFromTag);
    top.Write("Chapter", m_nChapter, 1);
    top.Write("PlayedTime", GetPlayedTime());
    top.Write("RandomSeed", g_pExoBase->m_nRandomSeed);
    top.Write("MinPerHour", WorldTimer().GetMinutesPerHour(), CWorldTimer::DEFAULT_MINUTES_PER_HOUR);
    WriteTime(top, "WorldDay", "WorldMs", WorldTimer());
    WriteTime(top, "CombatDay", "CombatMs", CombatTimer());
    top.Write("Difficulty", Options().GetCombatDifficulty());
    top.Write("MinDifficulty", m_nMinDifficulty, Difficulty::Count);
    top.Write("HintNum", m_nHintNum);
    top.Write("HintOverride", m_nHintOverride, None);
    top.Write("DeathHint", m_nDeathHintOverride, None);
    top.Write("InGameTab", m_nInGameTab);
    top.Write("CountYPound", m_bCountYPound, true);
    top.Write("RegScript", m_cRegisteredScript);
    top.Write("ShotMask", m_nDialogShotConstraint);
    top.Write("MinimapMode", Options().m_eMiniMapMode);
    // A save that had to wait for a cut-scene, which then led to another area, is made there.
    top.Write("AutoSaveDue", m_bAutoSaveRequest);
    // The name is written only along with the flag, so a reader should look for "PlotSaveDue"
    // first.
    if (m_waitingPlotPoint) {
        top.Write("PlotSaveDue", true);
        top.WriteText("PlotSaveName", m_waitingPlotPoint->m_sName);
    }
    // The triggers that the running scene has switched off are kept by identity, so that they can
    // still be given back after loading.
    top.WriteValues("HeldTriggers", 0, "Object", m_pCutscene->disabledTriggers);
    if (const auto* hud = Gui().Find<CPanelCombatHealth>())
        hud->SaveTimer(top.AddStruct("CombatTimer", 0));

    // The list is made with as many elements as there are areas, and the iterator runs beside it.
    // It may move on only in the last write of each pass, or the fields of two areas would be
    // mixed. The history below is written the same way.
    auto area = m_areas.begin();
    for (SavedFields& element : top.AddList("Areas", m_areas.size(), 0)) {
        element.Write("Tag", area->tag);
        element.Write("State", area->state);
        element.Write("HintsUsed", area++->hintsUsed);
    }
    auto line = m_history.begin();
    for (SavedFields& element : top.AddList("History", m_history.size(), 0)) {
        element.WriteText("Speaker", line->m_sSpeaker);
        element.WriteText("Text", line->m_sText);
        element.Write("Sound", line++->m_cSound);
    }
    m_pTutorial->Save(top);
    m_varTable.SaveVarTable(top.File(), top.Struct());
    g_pRules->m_factions.Save(top.File(), top.Struct());
}

SaveResult CCampaign::CopyToInProgress(const CExoString& name, bool unpack) {
    // The reboot request turns the name into that of the save. The leading :: is needed to reach
    // the free function, as the plain name would find this method.
    return ::CopyToInProgress(CRebootInfoLoadGame(name).m_sSaveName, unpack);
}

void CCampaign::SetMostRecentSavegame(const char* name) {
    // Null means that the name isn't known: the saves are then searched, with the present name
    // given along.
    mostRecentSave = name ? CExoString(name) : FindMostRecentSave(mostRecentSave);
}

// Gives a reference to the shared name, so what it shows changes with a later save. Copy it to
// keep it.
const CExoString& CCampaign::GetMostRecentSavegame() {
    return mostRecentSave;
}

// Hands a waiting movie to the loading screen itself and always returns None. The movie is taken
// out of the campaign as it is read, so a second call finds nothing. Number 0 is a valid movie. A
// panel opened just to be given the number is closed again.
int CCampaign::GetLoadMovieID() {
    const int movie = Campaign() ? std::exchange(Campaign()->m_nAreaTransitionMovie, None) : None;
    if (movie >= 0) {
        const bool wasOpen = Gui().GetPanel(Panel::LoadingScreen) != nullptr;
        Gui().Open<CPanelLoadingScreen>()->SetMovieIndex(movie, true);
        if (!wasOpen)
            CloseLoadingScreen();
    }
    return None;
}
