/*
 * Shows a small banner or, when g_helpScreenIndex is set before the panel is made, full-screen
 * pages of help. HandleInputEvent only notes a tap; a later Draw takes the note and turns the
 * page. The index counts pages from 1, and 0 means no help, which both the last turn and the
 * removal of the panel bring back.
 */
#include "game/menus/ingame/CPanelPaused.h"

#include "engine/FrameGlobals.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "input/HelpScreens.h"

namespace {

enum Series { All = 0, Combat = 1, Exploring = 2 };

// The pages are about exploring, about fighting, and about fighting with the expert's controls.
std::span<const char* const> PagesOfSeries() {
    static constexpr std::array Pages = {"n", "cn", "ce"};
    const std::span<const char* const> all = Pages;
    return g_HelpScreenSequence == All ? all : g_HelpScreenSequence == Combat ? all.last(2) : all.first(1);
}

} // namespace

CResRef GetCurHelpScreen() {
    const auto pages = PagesOfSeries();
    const char* page = pages[std::clamp<int>(g_helpScreenIndex, 1, static_cast<int>(pages.size())) - 1];
    // Whole numbers keep the test exact, and a ratio of 3:2 or more counts as wide. 1280 by 720
    // compares 2560 with 2160 and takes _169; 1024 by 768 compares 2048 with 2304 and takes _43.
    const bool wide = 2 * g_nScreenWidth >= 3 * g_nScreenHeight;
    return LocalizedImage(CExoString("hlp_%s_") + page + (wide ? "_169" : "_43"));
}

CPanelPaused::CPanelPaused(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("paused");
    InitControl(m_banner, "Label1");
    StopLoadFromLayout();
    FadeIn();
    ResizeHorizontally();

    if (g_helpScreenIndex != 0) {
        SetExtent({0, 0, CManagerVorlings::ScreenWidth, CManagerVorlings::ScreenHeight});
        m_banner.m_nFlags.visible = false;
        m_help.SetExtent(m_Extent);
        SetHelpScreen();
        AddControl(&m_help);
    }
    // Drops a tap noted before this panel was made, which would otherwise turn its first page.
    g_fingerCameUp = false;
}

void CPanelPaused::FadeIn() {
    constexpr float FineStep = 0.02f, FadeSeconds = 0.75f;
    m_fAlpha = 0;
    m_EventScheduler.AddEventFade(0, 1, FineStep, FadeSeconds, 0, GuiEventType::Replace);
}

void CPanelPaused::SetVisible(bool visible) {
    // Showing a panel that is already visible doesn't start the fade again.
    if (visible && !GetVisible())
        FadeIn();
    CGuiPanel::SetVisible(visible);
}

void CPanelPaused::ResizeHorizontally() {
    constexpr int MarginsAcross = 50, MarginsDown = 14;
    const int width = m_banner.m_Text.GetIdealWidth(1) + MarginsAcross;
    m_banner.SetExtent({0, 0, width, m_banner.m_Extent.height});
    Resize(m_banner, width, HeightOfText(m_banner.m_Text) + MarginsDown);
    SetExtent({(CManagerVorlings::ScreenWidth - width) / 2, m_Extent.top, width, m_banner.m_Extent.height});
}

void CPanelPaused::HandleInputEvent(GuiEvent id, long value) {
    if (id == GuiEvent::Accept && value == GuiPress && g_helpScreenIndex != 0)
        g_fingerCameUp = true;
}

void CPanelPaused::Draw(float dt) {
    constexpr float LeastSeconds = 0.5f; // of the first page
    m_fShownTime += dt;
    // The exchange stands last, so a tap in the first half second stays noted and turns the page
    // when that time is over. Later pages don't wait, since m_fShownTime runs on.
    if (m_fShownTime > LeastSeconds && g_helpScreenIndex != 0 && std::exchange(g_fingerCameUp, false))
        TurnPage();
    CGuiPanel::Draw(dt);
}

void CPanelPaused::TurnPage() {
    constexpr int FramesUntilTutorial = 10;
    if (g_HelpScreenSequence == Exploring)
        g_AutorunTutorial = FramesUntilTutorial;
    // With all three pages the index goes 1, 2, 3, 0; with Combat it goes 1, 2, 0.
    if (g_helpScreenIndex < std::ssize(PagesOfSeries())) {
        ++g_helpScreenIndex;
        SetHelpScreen();
    } else {
        g_helpScreenIndex = 0;
        g_HelpButtonUnpause = true;
    }
}

void CPanelPaused::OnPanelRemoved() {
    g_helpScreenIndex = g_HelpScreenSequence = 0;
}
