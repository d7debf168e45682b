/*
 * Lists the conversation history as wrapped rows and plays the recording of the selected one.
 * FillList builds a row per line and stores its index as user data, through which LineOf leads the
 * handlers back to the line. Focus changes recolour a row and dim or brighten the Hear button. A
 * voice needs a bank that is acquired before playing, and StopVoice gives it back before the next
 * line or when the panel is destroyed.
 */
#include "game/screens/story/CPanelMessage.h"

#include "engine/FrameGlobals.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CVorTlkTable.h"
#include "game/campaign/CCampaign.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/player/CPlayerCreature.h"
#include "sound/CExoSound.h"

namespace {

constexpr uint32_t HearHelp = 130070;
constexpr Vector NarrationColor{0.5f, 0.5f, 0.91f};

// A row's key is its place in the history. That only grows until it is full, so the place stays valid.
const CConversationHistoryElement& LineOf(const CGuiControl& row) {
    return Campaign()->GetConversationHistory()[row.m_nUserData];
}

// A speaker may be given by a reference into the talk table or by literal text; either one counts.
bool HasSpeaker(const CConversationHistoryElement& line) {
    return line.m_sSpeaker.m_dwStringReference != CExoLocString::NoReference ||
           !line.m_sSpeaker.m_sText.IsEmpty();
}

Vector ColorOf(const CConversationHistoryElement& line) {
    return HasSpeaker(line) ? vWhite : NarrationColor;
}

CExoString CaptionOf(const CConversationHistoryElement& line) {
    const uint8_t gender = Player()->m_nGender;
    // The token object must be set before ReplaceTokens runs, so that tokens resolve against the
    // player. The result reads "Ann: Hello", or just "Hello" for narration.
    App().m_pTalkTable->m_oidTokenObject = Player()->GetId();
    const CExoString text = ReplaceTokens(line.m_sText.GetString(gender));
    return HasSpeaker(line) ? line.m_sSpeaker.GetString(gender) + ": " + text : text;
}

// Empty for a line without a recording.
CExoString RecordingOf(const CConversationHistoryElement& line) {
    return line.m_cSound.IsValid() ? line.m_sText.GetSound(Player()->m_nGender) : CExoString();
}

} // namespace

CPanelMessage::CPanelMessage(CManagerVorlings* manager)
    : CExplainedPanel(manager, BrowsingHelpText) {
    constexpr int CaptionMargins = 14;
    g_fullScreenModal = true; // This spares the many texts from being wrapped over and over.
    StartLoadFromLayout("wqk_message");
    InitButton(m_HearButton, "ButtonHear", HearHelp, &CPanelMessage::OnSelectButton);
    InitButton(m_BackButton, "ButtonBack", BackHelpText, &CPanelMessage::OnBackButton);
    InitControl(m_Title, "LabelTitle");
    InitControl(m_Lines, "lsChoices");
    StopLoadFromLayout();
    const CGuiExtent hear = m_HearButton.m_Extent;
    // The button grows for a long caption but never gets narrower than its layout: with a layout
    // width of 100, an ideal width of 120 gives 120 + 14 = 134, and one of 60 leaves 100.
    Resize(m_HearButton, std::max(hear.width, m_HearButton.m_Text.GetIdealWidth(1) + CaptionMargins),
           hear.height);

    m_Lines.BindDirections(*this);
    AddEvent(GuiEvent::PageUp, this, &CPanelMessage::OnPageUp);
    AddEvent(GuiEvent::PageDown, this, &CPanelMessage::OnPageDown);
    AddEvent({GuiEvent::Back, GuiEvent::RightButtonDown}, this, &CPanelMessage::OnBackButton);
    ShowHelpBar();
    SetActiveControl(&m_HearButton, Silently);
    // The captions need the player's gender and id, so without a player the list stays empty.
    if (const auto* prototype = m_Lines.GetProtoItem<CGuiButton>(); prototype && Player())
        FillList(*prototype);
    // The flag was raised just for the construction. OnPanelAdded raises it again once the panel
    // is really on show, and OnPanelRemoved lowers it.
    g_fullScreenModal = false;
}

CPanelMessage::~CPanelMessage() {
    StopVoice();
}

void CPanelMessage::OnPanelAdded() {
    g_fullScreenModal = true;
}

void CPanelMessage::OnPanelRemoved() {
    g_fullScreenModal = false;
}

void CPanelMessage::FillList(const CGuiButton& prototype) {
    // The prototype's colour serves as the highlight, because the rows themselves are coloured by
    // speaker.
    m_HilightColor = prototype.m_Text.m_Params.m_Color;
    std::vector<CGuiControl*> rows;
    for (const CConversationHistoryElement& line : Campaign()->GetConversationHistory()) {
        auto row = std::make_unique<CGuiButton>();
        row->Initialize({0, 0, RowWidth(m_Lines), prototype.m_Extent.height}, &prototype);
        row->m_Text.m_Params.SetText(CaptionOf(line));
        row->m_Text.m_Params.SetColor(ColorOf(line));
        // The height depends on the wrapped text, so the row is resized only after its text and
        // width are set.
        Resize(*row, row->m_Extent.width, HeightOfText(row->m_Text));
        // Taken before the row is appended, so the first row gets 0, matching its index in the
        // history.
        row->m_nUserData = std::ssize(rows);
        row->AddEvent({GuiEvent::Accept, GuiEvent::DoubleClick}, this, &CPanelMessage::OnSelectButton);
        row->AddEvent(GuiEvent::FocusIn, this, &CPanelMessage::OnButtonEnter);
        row->AddEvent(GuiEvent::FocusOut, this, &CPanelMessage::OnButtonExit);
        rows.push_back(row.release());
    }
    m_Lines.SetRows(rows);
    m_Lines.SetSelectedControl(m_Lines.GetCount() - 1, Silently);
}

void CPanelMessage::OnButtonEnter(CGuiControl* row, long) {
    row->AsButton()->m_Text.m_Params.SetColor(m_HilightColor);
    // Dimming is only a sign; OnSelectButton checks for a recording itself.
    m_HearButton.m_Text.m_Params.m_fAlpha = RecordingOf(LineOf(*row)).IsEmpty() ? DisabledAlpha : 1;
}

void CPanelMessage::OnButtonExit(CGuiControl* row, long) {
    row->AsButton()->m_Text.m_Params.SetColor(ColorOf(LineOf(*row)));
}

void CPanelMessage::TurnPage(GuiEvent direction, long value) {
    ConsumeEvent();
    m_Lines.HandleInputEvent(direction, value);
}

void CPanelMessage::StopVoice() {
    // The cue has to stop before its bank is released. The bank is copied into a plain pointer
    // because the call takes the address of one.
    m_VoiceCue.Stop(true);
    if (CVOSoundBank* bank = m_pVoiceBank; bank && g_pExoSound)
        g_pExoSound->UnacquireVOSoundBank(&bank);
    m_pVoiceBank = nullptr;
}

// Serves the Hear button as well as the rows, so it goes by the list's selection and not by the
// sender. A line without a valid sound leaves a running voice alone.
void CPanelMessage::OnSelectButton(CGuiControl*, long value) {
    const CGuiControl* row = m_Lines.GetSelectedControl();
    if (!IsPress(value) || !row || !LineOf(*row).m_cSound.IsValid())
        return;
    StopVoice();
    const CExoString recording = RecordingOf(LineOf(*row));
    if (recording.IsEmpty() || !SoundIsOn())
        return;
    CVOSoundBank* bank = nullptr;
    g_pExoSound->AcquireVOSoundBank(LineOf(*row).m_cSound.GetResRefStr(), &bank);
    m_pVoiceBank = bank;
    // Acquiring may leave the bank null, and then nothing is played.
    if (bank)
        g_pExoSound->PlayVOCue(bank, &m_VoiceCue, recording);
}

void CPanelMessage::OnBackButton(CGuiControl*, long value) {
    if (IsPress(value))
        Gui().DeletePanel(this);
}
