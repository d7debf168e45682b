/*
 * Runs the start-up sequence as a chain of steps. NextPanel raises m_nStep and shows that step's
 * screen, which sets m_fTimeLeft; Update counts the time down and calls NextPanel again. The
 * scrolling text sets no time, so its end event starts the clock instead. This panel's own input
 * events move it on only once the legal text is up. The attract movie is held back from the
 * constructor until Finish, which also deletes the panel.
 */
#include "game/menus/front/CPanelESRB.h"

#include "core/base/SettingsSerializer.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/Editions.h"
#include "game/hud/CManagerVorlings.h"
#include "game/loading/LoadingScreen.h"
#include "platform/services/Achievements.h"
#include "platform/services/PushRegistration.h"
#include "sound/CExoSound.h"

namespace {

constexpr uint32_t SeizureText = 117344, LegalText = 22274;

// In seconds.
constexpr float Moment = 0.01f, AfterSeizureText = 3, RatingTime = 4, LegalTime = 5, BeforeScrolling = 1;
constexpr float ScrollSpeed = 0.7f;

bool IsSwitchedOn(const char* key) {
    return SettingsSerializer::GetSetting("Render", key, 0, false, true) != 0;
}

} // namespace

CPanelESRB::CPanelESRB(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("esrb");
    AddEvent({GuiEvent::Accept, GuiEvent::Back, GuiEvent::Delete, GuiEvent::AlternateAccept,
              GuiEvent::LeftButtonDown},
             this, &CPanelESRB::OnA);
    InitControl(m_Legal, "lLegal");
    StopLoadFromLayout();

    m_ScrollingLabel.Initialize(m_Legal.m_Extent, &m_Legal);
    m_ScrollingLabel.SetViewPort(m_Legal.m_Extent);
    AddControl(&m_ScrollingLabel);
    SetActiveControl(&m_ScrollingLabel, Silently);

    App().m_bAttractAllowed = false;
    // Starting at Wait makes the first NextPanel go straight to Legal, which leaves out the kiosk
    // screens as well as the movies.
    if (IsSwitchedOn("NoLogos") || IsSwitchedOn("NoMovies") || !g_IsFirstRun)
        m_nStep = Wait;
    CGuiMouseInfo::HideMouseCursor();
}

CPanelESRB::~CPanelESRB() {
    PLX_AuthenticateLocalPlayer();
    CGuiMouseInfo::ShowMouseCursor();
}

void CPanelESRB::Update(float dt) {
    CGuiPanel::Update(dt);
    // Zero means that nothing counts down, hence the test before the subtraction. A frame of 0.016
    // s takes Moment from 0.01 to -0.006 and fires once; a negative rest doesn't fire again.
    if (m_fTimeLeft > 0 && (m_fTimeLeft -= dt) <= 0)
        NextPanel();
}

// Outside a kiosk, Seizure and Rating pass straight on, so one call goes from step 0 to step 3.
// Beyond End no case matches, and a further call does nothing.
void CPanelESRB::NextPanel() {
    switch (++m_nStep) {
    case Seizure:
        return Kiosk ? ShowSeizure() : NextPanel();
    case Rating:
        return Kiosk ? ShowESRB() : NextPanel();
    case FirstBlank:
    case SecondBlank:
        return ShowWQK_BLANK();
    case Publisher:
        return ShowQuv();
    case Developer:
        return ShowDrovane();
    case Porter:
        return ShowWQKGM();
    case Wait:
        m_fTimeLeft = Moment;
        return;
    case Legal:
        return ShowLegal();
    case End:
        return Finish();
    }
}

void CPanelESRB::ShowBackground(const CResRef& image) {
    SetBackground(image);
    m_ScrollingLabel.m_nFlags.visible = false;
    m_Legal.m_nFlags.visible = false;
}

void CPanelESRB::ShowSeizure() {
    ShowBackground("black");
    m_ScrollingLabel.m_nFlags.visible = true;
    m_ScrollingLabel.SetStrRef(SeizureText);
    m_ScrollingLabel.AddEventDONESCROLL(this, &CPanelESRB::OnScrollDone);
    m_ScrollingLabel.m_fScrollSpeed = ScrollSpeed;
    m_ScrollingLabel.m_fScrollDelay = BeforeScrolling;
    m_ScrollingLabel.m_nScrollDirection = CGuiLabelScrolling::Upwards;
}

void CPanelESRB::ShowESRB() {
    ShowBackground("ui_ratings");
    m_fTimeLeft = RatingTime;
}

void CPanelESRB::ShowMovie(const CResRef& movie) {
    ShowBackground("black");
    PlaySkippableMovie(movie);
    // The movie is over by now. The short countdown leaves the next step to a later Update instead
    // of nesting it in this call.
    m_fTimeLeft = Moment;
}

void CPanelESRB::ShowLegal() {
    ShowBackground("black");
    m_Legal.m_nFlags.visible = true;
    m_Legal.m_Text.m_Params.SetStrRef(LegalText);
    m_fTimeLeft = LegalTime;
    m_bSkippable = true;

    // Resources and music are requested while the text stands. A pending minigame request puts its
    // own list before the menu's and decides which music is set up.
    const CRebootInfo* request = App().GetRebootInfo();
    const bool miniGame = request && request->m_eKind == RebootKind::MiniGame;
    if (miniGame)
        App().RequestCacheList("minigame", nullptr);
    g_pExoSound->InitMusic(miniGame);
    App().RequestCacheList("backgroundmenu", nullptr);
}

void CPanelESRB::Finish() {
    PLX_PushDidFinishLaunching();
    App().ResetIdleClock();
    App().m_bAttractAllowed = true;
    Gui().DeletePanel(Type);
}

void CPanelESRB::OnA(CGuiControl*, long value) {
    if (IsPositive(value) && m_bSkippable)
        NextPanel();
}

void CPanelESRB::OnScrollDone(CGuiControl*, long) {
    // The check keeps an event that arrives after this step from changing another screen's
    // countdown.
    if (m_nStep == Seizure)
        m_fTimeLeft = AfterSeizureText;
}
