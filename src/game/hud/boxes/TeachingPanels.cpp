/*
 * Runs four panels that guide the player: a text with pictures, a hint, a tutorial picture and a
 * help bar. Each constructor binds the controls to a layout, and callers then fill in texts or
 * images. What depends on the current state, such as the place of the text box or the brightness
 * of the prompt, is settled in Draw just before the base class draws.
 */
#include "game/hud/boxes/TeachingPanels.h"

#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CGamePause.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/menus/ingame/CPanelInGameLoop.h"
#include "input/touch/TouchControls.h"

namespace {

constexpr int RoomForTouchButtons = 120;
constexpr int BottomMargin = 2;

// The prompt of a tutorial dims after some seconds, and at once brightens again.
constexpr float PromptDim = 0.3f;
constexpr float PromptStep = 0.01f;
constexpr float PromptFadeSeconds = 0.5f;
constexpr float PromptLitSeconds = 5;

} // namespace

CPanelTextAndImages::CPanelTextAndImages(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("wqk_texttwoimage");
    InitControl(m_lImage1, "lImage1");
    InitControl(m_lImage2, "lImage2");
    InitControl(m_lText, "lText");
    StopLoadFromLayout();
    m_lImage1.m_nFlags.visible = m_lImage2.m_nFlags.visible = false;
    // With touch controls on screen, the box moves 120 units left to leave them room.
    if (AreTouchControlsShown())
        MoveTo(*this, m_Extent.left - RoomForTouchButtons, CManagerVorlings::ScreenHeight - m_Extent.height);
}

void CPanelTextAndImages::ShowFor(float seconds, const CExoString& text) {
    if (auto* panel = Gui().Open<CPanelTextAndImages>()) {
        panel->SetText(text, true);
        // The base class's timer ends the panel. Showing another text while the panel is open sets
        // the time anew.
        panel->m_fSelfDestroyTimer = seconds;
    }
}

void CPanelTextAndImages::SetText(const CExoString& text, bool resize) {
    m_lText.m_Text.m_Params.SetText(text);
    if (resize)
        MakeHeightOptimal();
}

// Pictures are stacked, and hidden ones take no room. The taller of text and stack counts: with a
// border of 8, a text of 60 and two pictures of 40, the height is 16 + 80 = 96.
int CPanelTextAndImages::GetOptimalHeight() {
    int picturesHeight = 0;
    for (const CGuiLabel* picture : {&m_lImage1, &m_lImage2})
        if (picture->m_nFlags.visible)
            picturesHeight += picture->m_Extent.height;
    return 2 * m_pBackground->m_Params.GetBorderDim() +
           std::max(HeightOfText(m_lText.m_Text), picturesHeight);
}

void CPanelTextAndImages::MakeHeightOptimal() {
    const int frame = m_pBackground->m_Params.GetBorderDim();
    const int height = GetOptimalHeight();
    // The bottom edge stays fixed, so a longer text makes the box grow upwards.
    SetExtent(
        {m_Extent.left, CManagerVorlings::ScreenHeight - BottomMargin - height, m_Extent.width, height});

    int top = frame;
    for (CGuiLabel* picture : {&m_lImage1, &m_lImage2}) {
        if (picture->m_nFlags.visible) {
            MoveTo(*picture, picture->m_Extent.left, top);
            top += picture->m_Extent.height;
        }
    }
    // The text gets the whole height inside the frame, even where the pictures are taller.
    Resize(m_lText, m_lText.m_Extent.width, height - 2 * frame);
}

// Its time doesn't run while the game stands still.
void CPanelTextAndImages::Update(float dt) {
    // Passing 0 keeps the base update running without using up the panel's time.
    CGuiPanel::Update(App().m_bPaused ? 0 : dt);
}

// It stands on the help bar, which a pause brings out.
void CPanelTextAndImages::Draw(float dt) {
    const CGuiPanel* bar = Gui().GetHelpBar();
    const int ground = bar ? bar->m_Extent.top : CManagerVorlings::ScreenHeight;
    // The place is worked out again for each frame, as the bar may come or go while the text is
    // up. Without a bar, the box stands on the screen's bottom edge.
    MoveTo(*this, m_Extent.left, ground - BottomMargin - m_Extent.height);
    CGuiPanel::Draw(dt);
}

CPanelHint::CPanelHint(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("hint");
    InitControl(m_lIcon, "LabelIcon");
    InitControl(m_lHint, "LabelHint");
    InitControl(m_lText, "LabelText");
    InitControl(m_lBack, "LabelBack");
    StopLoadFromLayout();
}

// All four labels get the same fade, so the box appears or goes as one. Append leaves fades
// already queued in place.
void CPanelHint::Fade(bool in, float seconds) {
    for (CGuiLabel* label : {&m_lIcon, &m_lHint, &m_lText, &m_lBack})
        label->m_EventScheduler.AddEventFade(in ? 0 : 1, in ? 1 : 0, FadeStep, seconds, 0,
                                             GuiEventType::Append);
}

CPanelTutorial::CPanelTutorial(CManagerVorlings* manager)
    : CGuiPanel(manager)
    , m_pause(std::make_unique<CGamePause>()) {
    StartLoadFromLayout("tutorial");
    InitControl(m_lContinue, "LabelContinue");
    InitControl(m_lImage, "LabelImage");
    AddEvent({GuiEvent::MenuBack, GuiEvent::AlternateAccept, GuiEvent::Accept, GuiEvent::Back,
              GuiEvent::PrimaryButton},
             this, &CPanelTutorial::OnOk);
    StopLoadFromLayout();
    DimPromptLater();
}

// The full CGamePause is needed here, as in the confirmation box.
CPanelTutorial::~CPanelTutorial() = default;

void CPanelTutorial::OnOk(CGuiControl*, long) {
    Gui().DeletePanel(this);
}

// The prompt stays lit for 5 seconds, then sinks from 1 to 0.3 within half a second.
void CPanelTutorial::DimPromptLater() {
    m_lContinue.m_EventScheduler.AddEventFade(1, PromptDim, PromptStep, PromptFadeSeconds, PromptLitSeconds,
                                              GuiEventType::Append);
}

void CPanelTutorial::Draw(float dt) {
    if (float& alpha = m_lContinue.m_Border.m_Params.m_fAlpha; alpha <= PromptDim) {
        // Lifting alpha from 0.3 to 0.31 keeps the next Draw from starting the cycle again before
        // the fade has moved.
        alpha = PromptDim + PromptStep;
        m_lContinue.m_EventScheduler.AddEventFade(alpha, 1, PromptStep, PromptFadeSeconds, 0,
                                                  GuiEventType::Replace);
        // This must follow the Replace above, which would otherwise throw the queued dimming away.
        DimPromptLater();
    }
    CGuiPanel::Draw(dt);
}

CPanelHelpBar::CPanelHelpBar(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("wqk_help_bar");
    InitControl(m_lHelp, "LabelHelp");
    InitControl(m_lPages, "LabelPages");
    StopLoadFromLayout();
}

void CPanelHelpBar::Draw(float dt) {
    const auto* menu = Gui().Find<CPanelInGameLoop>();
    // The page hint follows the in-game menu in each frame, and is hidden when there is no menu.
    m_lPages.m_nFlags.visible = menu && menu->TurnsPages();
    // A page that loads a game is behind the loading screen at once, but goes only later.
    if (Gui().GetPanel(Panel::LoadingScreen))
        return;
    // With neither a page hint nor a help text, nothing is drawn, not even an empty bar.
    if (m_lPages.m_nFlags.visible || !m_lHelp.m_Text.m_Params.m_sText.IsEmpty())
        CGuiPanel::Draw(dt);
}
