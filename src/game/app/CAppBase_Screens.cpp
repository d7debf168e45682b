// What the application shows: the picture's colours, movies, covers and offers.

#include "game/app/CAppBase.h"

#include "core/base/SettingsSerializer.h"
#include "core/formats/C2DA.h"
#include "engine/backend/Zyphra.h"
#include "game/Game.h"
#include "game/app/AppTexts.h"
#include "game/app/CExoMoviePlayer.h"
#include "game/campaign/CCampaign.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/hud/overlays/Prompts.h"
#include "game/loading/CPanelHideLoad.h"
#include "game/loading/CPanelLoadingScreen.h"
#include "game/loading/LoadingScreen.h"
#include "game/menus/front/CAttractMode.h"
#include "game/minigame/CMiniGame.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/TableRow.h"
#include "game/world/triggers/CTrigger.h"

#include <algorithm>

namespace {

// An amount below 1 switches the effect on; 1 or more leaves the picture as it is.
struct Saturation {
    Vector color;
    float amount;
};

constexpr Saturation SepiaLook{{0.753f, 0.465f, 0.262f}, 0.18f};
constexpr Saturation FocusLook{{1, 0.94f, 0.82f}, 0.35f};

// A panel can exist and still be hidden, so both are tested.
bool IsShown(Panel type) {
    CGuiPanel* panel = Gui().GetPanel(type);
    return panel && panel->GetVisible();
}

} // namespace

// Negative amounts become 0, while there is no upper limit. The values are stored even while
// another look hides them, and show again once that look ends and the setting is updated.
void CAppBase::SetGlobalSaturation(const Vector& color, float amount) {
    m_vSaturationColor = color;
    m_fSaturationAmount = std::max(amount, 0.0f);
    UpdateGlobalSaturationSetting();
}

// Gives the stored values, which may differ from what is on the screen while sepia, focus or a
// minigame overrides them.
void CAppBase::GetGlobalSaturation(Vector& color, float& amount) const {
    color = m_vSaturationColor;
    amount = m_fSaturationAmount;
}

// The first look that applies wins: sepia, then focus, then a saturated minigame, then the stored
// values. The choice is made only when this is called, so whoever changes one of these states must
// call it again.
void CAppBase::UpdateGlobalSaturationSetting() {
    Saturation look{m_vSaturationColor, m_fSaturationAmount};
    if (m_bSepia)
        look = SepiaLook;
    else if (IsInFocusMode() || (Player() && Player()->GetStatus(Status::FocusMode)))
        look = FocusLook;
    else if (g_pMiniGame && g_pMiniGame->IsSaturated())
        g_pMiniGame->GetSaturation(look.color, look.amount);

    // With a stored amount of 1 and no other look the effect goes off; focus mode brings 0.35 and
    // switches it on.
    ZypSetSaturationParams(look.color, look.amount);
    if (look.amount < 1)
        ZypEnableSaturation();
    else
        ZypDisableSaturation();
}

void CAppBase::PlayBlockingMovie(const CResRef& movie, const CResRef& scriptAfterwards) {
    // This must be asked before Open, which would make the answer true in any case. When a loading
    // screen was already there, the movie is only queued and its owner goes on drawing and closing
    // it.
    const bool waits = m_pGuiManager->GetPanel(Panel::LoadingScreen) != nullptr;
    m_pGuiManager->Open<CPanelLoadingScreen>()->QueueMovie(movie, scriptAfterwards);
    if (waits)
        return;
    // The screen was opened just for the movie, so it is drawn once and closed here.
    DrawLoadingScreen();
    CloseLoadingScreen();
}

// A negative time takes the cover away; zero or more opens it and lets it run for that long.
void CAppBase::HideLoad(float seconds, bool selfDelete) {
    if (seconds < 0)
        m_pGuiManager->DeletePanel(Panel::HideLoad);
    else if (auto* cover = m_pGuiManager->Open<CPanelHideLoad>())
        cover->Run(seconds, selfDelete);
}

// Characters that would end a key or begin a section can't stand in the settings file.
bool CAppBase::TestAndSetCutscene(const CExoString& name) {
    std::string key = name.CStr();
    // "Old Tower=2" becomes "Old_Tower_2". The letter is unsigned so that bytes above 127 don't
    // count as negative and get replaced too. Names that differ only in replaced characters share
    // one key.
    std::ranges::replace_if(
        key, [](unsigned char letter) { return letter <= ' ' || std::strchr("=[];", letter); }, '_');
    // The first call for a name finds 0, writes 1 below and returns false; later calls return
    // true. The read itself writes nothing back.
    if (SettingsSerializer::GetSetting("Cutscene", key.c_str(), 0, false, true))
        return true;
    SettingsSerializer::WriteSetting("Cutscene", key.c_str(), 1);
    return false;
}

// Only makes the offer. The box keeps the group, the destination and the trigger until the player
// answers.
void CAppBase::DoMGEncounter(CTrigger* trigger, int group, const CExoString& area,
                             const CExoString& waypoint) {
    C2DA groups("mggroupdata");
    // A table that doesn't load is passed on as null, so the row has to cope with having no table.
    const TableRow row(groups.Load2DArray() ? &groups : nullptr, group);
    Gui().Open<CPanelStatic>()->SetBackground(row.Text("Image"));
    CPanelConfirmation& box = CPanelConfirmation::Ask(static_cast<uint32_t>(row.Int("Message")));
    box.m_bMiniGameOffer = true;
    box.m_nMiniGameGroup = group;
    box.m_sDestArea = area;
    box.m_sDestWaypoint = waypoint;
    // The box holds an id and not a pointer, since the trigger might be gone by the time of the
    // answer. Without a trigger it gets the default id.
    box.m_oidTransitionTrigger = trigger ? trigger->GetId() : CObjectId();
    box.m_ButtonOk.m_Text.m_Params.SetStrRef(AppText::StartFlight);
    box.m_ButtonCancel.m_Text.m_Params.SetStrRef(AppText::DeclineFlight);
}

bool CAppBase::AttractModePossible() const {
    const bool choosesHero = IsShown(Panel::CharacterSelect) || IsShown(Panel::CharacterModelSelect) ||
                             IsShown(Panel::CharacterSummary);
    // For these two panels it is enough that they exist, shown or hidden, unlike those for
    // choosing a hero.
    const bool choosesFlight = Gui().GetPanel(Panel::MGSpecialSelect) || Gui().GetPanel(Panel::Minigame);
    const bool plays = (m_pCampaign && m_pCampaign->GetMiniGame()) || IsPlayerInCombatState() || ActiveArea();
    return m_bAttractAllowed && !m_bAttractActive && !m_bGamePaused && IsShown(Panel::Menu) && !choosesHero &&
           !choosesFlight && !plays;
}

// The flag goes up before the mode begins, and AttractModePossible says no until
// DeactivateAttractMode takes it down.
bool CAppBase::ActivateAttractMode() {
    m_bAttractActive = true;
    return CAttractMode().BeginAttractMode();
}

// The idle clock starts anew, so the time before and during the attract mode isn't counted again.
void CAppBase::DeactivateAttractMode() {
    m_bAttractActive = false;
    m_pMoviePlayer->RemoveInputClass();
    ResetIdleClock();
}
