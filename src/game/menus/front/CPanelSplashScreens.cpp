/*
 * Steps through the rows of a slide table. Draw counts down the time of the current slide, and
 * both its end and a permitted press raise m_nCurrent and call DisplayCurrent. Once the rows are
 * used up, DisplayCurrent asks for a reboot into the front end. The sound paused in the
 * constructor is resumed in the destructor.
 */
#include "game/menus/front/CPanelSplashScreens.h"

#include "core/formats/C2DA.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/hud/CManagerVorlings.h"
#include "game/world/TableRow.h"
#include "sound/CExoSound.h"

namespace {

enum class Slide { Image, Seconds, Skippable };

constexpr float MusicFadeTime = 4;

} // namespace

CPanelSplashScreens::CPanelSplashScreens(CManagerVorlings* manager, const CResRef& table)
    : CGuiPanel(manager)
    , m_pTable(std::make_unique<C2DA>(table)) {
    g_pExoSound->Pause(0);
    AddEvent({GuiEvent::Accept, GuiEvent::AlternateAccept, GuiEvent::LeftButtonDown}, this,
             &CPanelSplashScreens::OnSkip);
    StartLoadFromLayout("splash");
    StopLoadFromLayout();
    m_bGrabInput = true; // or the presses would go to the game behind the slides
    GrabInput();
    m_pTable->Load2DArray();
    DisplayCurrent();
}

CPanelSplashScreens::~CPanelSplashScreens() {
    g_pExoSound->Resume();
    g_pExoSound->SetMusicState(g_pExoSound->GetNormalMusicState(), 0, 0);
}

void CPanelSplashScreens::DisplayCurrent() {
    const int count = m_pTable->GetNumRows();
    // The index stops at the last row. With three rows and m_nCurrent at 3, row 2 is read again,
    // so its picture stays up while the reboot is pending.
    const TableRow slide(m_pTable.get(), std::min(m_nCurrent, count - 1));
    SetBackground(slide.Text(Slide::Image));
    if (m_nCurrent >= count)
        return App().SetRebootInfo(std::make_unique<CRebootInfo>(RebootKind::FrontEnd));
    m_fTimeLeft = static_cast<float>(slide.Int(Slide::Seconds));
    m_bSkippable = slide.Int(Slide::Skippable) != 0;
}

void CPanelSplashScreens::Draw(float dt) {
    CGuiPanel::Draw(dt);
    m_fTimeLeft -= App().m_fFrameTime;
    if (m_fTimeLeft < 0) {
        ++m_nCurrent;
        DisplayCurrent();
    } else if (m_nCurrent == m_pTable->GetNumRows() - 1 && m_fTimeLeft < MusicFadeTime && !m_bMusicFaded) {
        // Reached in the last four seconds of the last slide, and the flag keeps the following
        // frames from asking again.
        g_pExoSound->SetMusicState(MusicState::None, 0, 1);
        m_bMusicFaded = true;
    }
}

void CPanelSplashScreens::OnSkip(CGuiControl*, long value) {
    if (!IsPress(value) || !m_bSkippable)
        return;
    ++m_nCurrent;
    DisplayCurrent();
}
