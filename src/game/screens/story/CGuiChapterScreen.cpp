#include "game/screens/story/CGuiChapterScreen.h"

#include "game/Game.h"
#include "game/app/CWorldTimer.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "input/LastDevice.h"

namespace {

constexpr uint32_t DoneHelp = 130068;

} // namespace

CGuiChapterScreen::CGuiChapterScreen(CManagerVorlings* manager, const CResRef& layout)
    : CExplainedPanel(manager)
    , m_pause(std::make_unique<CGamePause>()) {
    StartLoadFromLayout(layout == "chapnarrow" ? "wqk_chapnarrow" : layout);
    InitControl(m_list, "ListBoxText");
    InitButton(m_doneButton, "ButtonDone", DoneHelp, &CGuiChapterScreen::OnSkip);
    InitControl(m_title, "TitleLabel");
    InitControl(m_text, "LabelText", Unlisted);
    StopLoadFromLayout();

    m_list.BindScrolling(*this);
    AddEvent({GuiEvent::Accept, GuiEvent::Back, GuiEvent::RightButtonDown}, this, &CGuiChapterScreen::OnSkip);
    AddEvent(GuiEvent::Up, this, &CGuiChapterScreen::OnUp);
    AddEvent(GuiEvent::Down, this, &CGuiChapterScreen::OnDown);
    AddEvent(GuiEvent::MouseMove, this, &CGuiChapterScreen::OnMouseMove);
}

void CGuiChapterScreen::Display(const ChapterCard& card) {
    m_bSkippable = card.skippable || !(card.seconds > 0);
    m_seconds = card.seconds;
    m_shownAt = RealTimer().GetSnapshotTime();

    m_title.m_Text.m_Params.SetText(FetchText(card.title));
    if (card.titleColor)
        m_title.m_Text.m_Params.SetColor(*card.titleColor);
    m_list.ShowIn(m_text, FetchText(card.text));
    if (card.textColor)
        for (CGuiText* text : {&m_text.m_Text, &m_doneButton.m_Text})
            text->m_Params.SetColor(*card.textColor);
    m_text.m_Text.m_Params.SetAlignment(TextAlignment::Top |
                                        (card.centred ? TextAlignment::Centre : TextAlignment::Left));
    if (card.image.IsValid())
        SetBackground(card.image);

    m_doneButton.m_nFlags.visible = m_bSkippable;
    SetActiveControl(&m_doneButton, Silently);
    PutPointerBesideButton();
    CGuiMouseInfo::ShowMouseCursor();
}

// It would else lie on the text, or wherever it was needed last.
void CGuiChapterScreen::PutPointerBesideButton() const {
    constexpr int Gap = 12;
    const CGuiExtent& button = m_doneButton.m_Extent;
    if (g_lastInputDevice == InputDevice::KeysAndMouse)
        PutPointerAt({m_Extent.left + button.Right() + Gap, m_Extent.top + button.top + button.height / 2});
}

// The scene that a card announces begins only when the game goes on. Until then the last card hides the place.
void CGuiChapterScreen::ShowNextCard() {
    constexpr int FramesUntilScene = 3;
    if (m_queue.empty()) {
        m_framesLeft = FramesUntilScene;
        m_doneButton.m_nFlags.visible = false;
        // It would lie on the subtitles of the scene.
        CGuiMouseInfo::HideMouseCursor();
        m_pause.reset();
        return;
    }
    if (!m_pause)
        m_pause = std::make_unique<CGamePause>();
    m_framesLeft = Unlimited;
    Display(m_queue.front());
    m_queue.pop_front();
}

void CGuiChapterScreen::Draw(float dt) {
    CExplainedPanel::Draw(dt);
    if (m_framesLeft == Unlimited || --m_framesLeft > 0)
        return;
    if (m_queue.empty())
        Gui().DeletePanel(this);
    else
        ShowNextCard();
}

void CGuiChapterScreen::Update(float dt) {
    constexpr float MicrosecondsInSecond = 1e6f;
    CGuiPanel::Update(dt);
    const float shownFor =
        static_cast<float>(RealTimer().GetSnapshotTime() - m_shownAt) / MicrosecondsInSecond;
    if (!m_bSkippable && m_framesLeft == Unlimited && shownFor >= m_seconds)
        ShowNextCard();
}

void CGuiChapterScreen::OnSkip(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    ConsumeEvent();
    if (m_bSkippable && m_framesLeft == Unlimited)
        ShowNextCard();
}

void CGuiChapterScreen::OnMouseMove(CGuiControl*, long) {
    CGuiMouseInfo::ShowMouseCursor();
}
