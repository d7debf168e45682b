/*
 * Shows one story card at a time and holds the rest in a queue. Display puts a card on the screen
 * at once and leaves the queue alone. A card ends through OnSkip or, if it can't be skipped,
 * through the clock in Update. Both lead to ShowNextCard, which shows the next in the queue or,
 * when there is none, deletes the panel.
 */
#include "game/screens/story/CGuiChapterScreen.h"

#include "game/Game.h"
#include "game/app/CWorldTimer.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"

namespace {

constexpr uint32_t DoneHelp = 130068;

} // namespace

CGuiChapterScreen::CGuiChapterScreen(CManagerVorlings* manager, const CResRef& layout)
    : CExplainedPanel(manager) {
    StartLoadFromLayout(layout == "chapnarrow" ? "wqk_chapnarrow" : layout);
    InitControl(m_list, "ListBoxText");
    InitButton(m_doneButton, "ButtonDone", DoneHelp, &CGuiChapterScreen::OnSkip);
    InitControl(m_title, "TitleLabel");
    InitControl(m_text, "LabelText", Unlisted);
    StopLoadFromLayout();
    // Display overwrites these colours, so they are kept here for later cards that bring none of
    // their own.
    m_layoutTitleColor = m_title.m_Text.m_Params.m_Color;
    m_layoutTextColor = m_text.m_Text.m_Params.m_Color;
    m_layoutButtonColor = m_doneButton.m_Text.m_Params.m_Color;

    m_list.BindScrolling(*this);
    AddEvent(GuiEvent::Up, &m_list, &DescriptionBox::OnRStickUp);
    AddEvent(GuiEvent::Down, &m_list, &DescriptionBox::OnRStickDown);
    AddEvent({GuiEvent::Accept, GuiEvent::Back, GuiEvent::RightButtonDown}, this, &CGuiChapterScreen::OnSkip);
    AddEvent(GuiEvent::MouseMove, this, &CGuiChapterScreen::OnMouseMove);
}

void CGuiChapterScreen::Display(const ChapterCard& card) {
    // A card with 0 seconds that couldn't be skipped would be gone at the next Update, before
    // anyone could read it.
    m_bSkippable = card.skippable || !(card.seconds > 0);
    m_seconds = card.seconds;
    m_shownAt = RealTimer().GetSnapshotTime();

    m_title.m_Text.m_Params.SetText(FetchText(card.title));
    m_title.m_Text.m_Params.SetColor(card.titleColor.value_or(m_layoutTitleColor));
    m_list.ShowIn(m_text, FetchText(card.text));
    m_text.m_Text.m_Params.SetColor(card.textColor.value_or(m_layoutTextColor));
    m_doneButton.m_Text.m_Params.SetColor(card.textColor.value_or(m_layoutButtonColor));
    m_text.m_Text.m_Params.SetAlignment(TextAlignment::Top |
                                        (card.centred ? TextAlignment::Centre : TextAlignment::Left));
    if (card.image.IsValid())
        SetBackground(card.image);

    m_doneButton.m_nFlags.visible = m_bSkippable;
    SetActiveControl(&m_doneButton, Silently);
    CGuiMouseInfo::ShowMouseCursor();
}

void CGuiChapterScreen::ShowNextCard() {
    if (m_queue.empty())
        return Gui().DeletePanel(this);
    // Display reads the card by reference, so it may leave the queue only afterwards.
    Display(m_queue.front());
    m_queue.pop_front();
}

void CGuiChapterScreen::Update(float dt) {
    constexpr float MicrosecondsInSecond = 1e6f;
    CGuiPanel::Update(dt);
    // Subtracted as whole numbers before the cast, since a float would round a large clock value.
    // A difference of 2,500,000 gives 2.5 seconds.
    const float shownFor =
        static_cast<float>(RealTimer().GetSnapshotTime() - m_shownAt) / MicrosecondsInSecond;
    if (!m_bSkippable && shownFor >= m_seconds)
        ShowNextCard();
}

void CGuiChapterScreen::OnSkip(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    // The press is used up even when the card has to stay. The hidden button is still the active
    // control, so the test below is what holds the card.
    ConsumeEvent();
    if (m_bSkippable)
        ShowNextCard();
}

void CGuiChapterScreen::OnMouseMove(CGuiControl*, long) {
    CGuiMouseInfo::ShowMouseCursor();
}
