#include "game/campaign/saves/Saving.h"

#include "core/base/CExoBase.h"
#include "core/base/FormatText.h"
#include "game/Game.h"
#include "game/app/AppTexts.h"
#include "game/app/CAppBase.h"
#include "game/app/CGamePause.h"
#include "game/app/CRebootInfo.h"
#include "game/app/CVorTlkTable.h"
#include "game/campaign/CCampaign.h"
#include "game/campaign/CampaignFile.h"
#include "game/campaign/saves/SaveList.h"
#include "game/campaign/saves/SaveStore.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/loading/CPanelLoadingScreen.h"
#include "game/loading/LoadingScreen.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/ObjectTemplate.h"
#include "gui/CGuiMouseInfo.h"
#include "gui/Hooks.h"
#include "platform/app/Application.h"
#include "platform/app/Strings.h"
#include "platform/win32/runtime/Runtime.h"
#include "platform/win32/user/User.h"
#include "sound/CExoSound.h"

// False when a save was due and has failed. The loading screen is up during all blocking work, in the middle
// of which the window's messages are handled too.
static bool SaveInBackground() {
    if (!Campaign() || !Campaign()->IsSavingAllowed() || Gui().GetPanel(Panel::LoadingScreen))
        return true;
    const CGamePause pause;
    g_pExoSound->Pause(1);
    // Not the quick save: that one is the player's, and may be of another game.
    const SaveResult result = Campaign()->Save(LeavingSaveName(), SaveType::Named);
    g_pExoSound->Resume();
    return result == SaveResult::Ok;
}

// In a fight, a talk, a scene or a flight, what has been played since the last save can't be kept.
static bool IsLostByQuitting() {
    if (!Campaign() || App().IsRebooting() || App().GetRebootInfo())
        return false;
    const bool playsInArea = ActiveArea() && Player() && !Player()->IsDeadOrDying();
    return Campaign()->IsInFlightOfStory() || (playsInArea && !Campaign()->IsSavingAllowed());
}

namespace {

class QuitAnswer : public CGuiObject {
public:
    void OnOk(CGuiControl*, long value) {
        if (IsPress(value))
            App().SetRebootInfo(std::make_unique<CRebootInfo>(RebootKind::Quit));
    }
} quitAnswer;

SafePointer<CPanelConfirmation> quitQuestion;
uint32_t quitQuestionAsked = 0; // in milliseconds, by the clock of the GUI

// Only a change of the count tells what it is.
bool IsPointerShown() {
    ShowCursor_Win32(FALSE);
    return ShowCursor_Win32(TRUE) >= 0;
}

} // namespace

CExoString QuickSaveName() {
    return CExoLocString(AppText::QuickSaveName).GetString(0);
}

CExoString LeavingSaveName() {
    return CExoLocString(AppText::LeavingSaveName).GetString(0);
}

CExoString DescribeProgress(const CExoLocString& place, uint64_t playedMicroseconds) {
    const auto minutes = static_cast<int>(playedMicroseconds / 60'000'000);
    return FormatText(CExoLocString(AppText::AutoSaveDetails).GetString(0), place.GetString(0), minutes / 60,
                      minutes % 60);
}

uint64_t RoomForSaves() {
    const CExoString folder = g_pExoBase->m_aliasList.ResolveFileName(SaveAlias, RESTYPE_NONE);
    ULARGE_INTEGER available{}, total{}, free{};
    return GetDiskFreeSpaceExA(folder.CStr(), &available, &total, &free) ? available.QuadPart : UINT64_MAX;
}

bool HasRoomForAutomaticSave() {
    constexpr uint64_t LeastRoom = 50 * 1024 * 1024;
    return RoomForSaves() >= LeastRoom;
}

SaveResult CheckSave(const CExoString& name) {
    const SaveResult picture = ValidateSaveImage(GetSaveImagePath(name), false);
    return picture == SaveResult::Ok ? CCampaign::CopyToInProgress(name, false) : picture;
}

void QuickLoad() {
    const CExoString name = QuickSaveName();
    if (CheckSave(name) == SaveResult::Ok)
        return RequestLoadGame(name);
    App().m_pTalkTable->SetCustomToken(0, name);
    TellAndPause(AppText::SaveUnusable);
}

bool SaveDuringPlay(const CExoString& name, SaveType type) {
    // The loading screen hides it, and a box may be up that needs it.
    const bool pointerWasShown = IsPointerShown();
    auto* screen = Gui().Open<CPanelLoadingScreen>(CPanelLoadingScreen::ForSaving);
    screen->SetSteps(LoadingSteps::Save);
    screen->SetCurrentStep(0);
    screen->SetActivity(AppText::Saving);
    const SaveResult result = Campaign()->Save(name, type);
    // It goes at once, since a key that was pressed meanwhile is meant for the game.
    std::unique_ptr<CPanelLoadingScreen> finished(Gui().Find<CPanelLoadingScreen>());
    Gui().RemovePanel(finished.get());
    finished.reset();
    if (pointerWasShown)
        CGuiMouseInfo::ShowMouseCursor();
    if (result != SaveResult::Ok)
        TellAndPause(AppText::SaveFailed);
    return result == SaveResult::Ok;
}

void HandleEnteredBackground() {
    if (!SaveInBackground())
        TellAndPause(AppText::SaveFailed);
}

bool HandleWindowClosed() {
    // Frames don't count here: none runs while the player is in another window.
    constexpr uint32_t MillisecondsToRead = 1000;
    const uint32_t now = g_guiHooks.tickCount();
    const bool insists = quitQuestion && now - quitQuestionAsked >= MillisecondsToRead;
    if (IsLostByQuitting() && !insists) {
        if (!quitQuestion) {
            quitQuestionAsked = now;
            quitQuestion = &CPanelConfirmation::Ask(AppText::QuitQuestion);
            quitQuestion->DoAutoPause();
            quitQuestion->OnOk(&quitAnswer, &QuitAnswer::OnOk);
        }
        Tovan::Tovan_AppIOS::Inst().StayOpen();
        return false;
    }
    if (!SaveInBackground())
        PLX_Dialog(FetchText(AppText::SaveFailed).CStr(), PLX::PLX_DIALOG_ERROR);
    return true;
}

void TellAndPause(uint32_t strRef) {
    CPanelConfirmation::Tell(strRef).DoAutoPause();
}
