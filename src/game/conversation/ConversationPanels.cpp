#include "game/conversation/ConversationPanels.h"

#include "core/base/CExoBase.h"
#include "core/formats/CTlkTable.h"
#include "engine/FrameGlobals.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/cameras/Pointer.h"
#include "game/campaign/CCampaign.h"
#include "game/conversation/CConversation.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/overlays/Prompts.h"
#include "game/player/CPlayerCreature.h"
#include "input/HelpScreens.h"
#include "input/LastDevice.h"

#include <algorithm>
#include <utility>

namespace {

int s_bandHeight = 0;

// In pixels.
int DialogueFontSize() {
    constexpr int Size = 36;
    constexpr int AtScreenHeight = 768;
    return g_nScreenHeight * Size / AtScreenHeight;
}

// In the form for the hero's gender, with its tokens filled.
CExoString Words(const CExoLocString& text) {
    CExoString words = text.GetString(Player() ? Player()->GetGender() : Gender::Male);
    g_pExoBase->m_pTalkTable->ParseStrInternal(words);
    return words;
}

CGameObject_AI* OwnerOfPlayersConversation() {
    return Player() ? FindAI(Player()->m_pAI->m_oidConversationOwner) : nullptr;
}

CConversation* PlayersConversation() {
    const CGameObject_AI* owner = OwnerOfPlayersConversation();
    return owner ? owner->GetConversation() : nullptr;
}

bool CanSkipScene() {
    return Campaign() && Campaign()->m_cRegisteredScript.IsValid();
}

// For a moment it tells that the scene before has been skipped.
bool IsPromptFadingOut() {
    const auto* prompt = Gui().Find<CPanelCutsceneSkip>();
    return prompt && prompt->m_fSelfDestroyTimer > 0;
}

// These lines of the tutorial speak of the touch controls, and open the help screens that show them.
void OpenTouchHelp(uint32_t line) {
    static constexpr std::pair<uint32_t, int> SeriesOfLines[] = {{21400, 1}, {106994, 2}, {107441, 2}};
    for (const auto& [reference, series] : SeriesOfLines) {
        if (reference == line && g_lastInputDevice == InputDevice::Touch) {
            g_HelpScreenSequence = series;
            g_HelpButtonPressed = true;
        }
    }
}

} // namespace

void CConversation::SetBandHeight(int height) {
    s_bandHeight = height;
    // Panels that go are drawn once more, and the HUD that returns lies below these.
    for (const Panel type : {Panel::ConversationEntry, Panel::ConversationReply}) {
        if (CGuiPanel* panel = height <= 0 ? Gui().GetPanel(type) : nullptr) {
            panel->SetVisible(false);
            Gui().DeletePanel(type);
        }
    }
    if (auto* entry = Gui().Find<CPanelConversationEntry>())
        entry->SetBandHeight(height);
    if (auto* reply = Gui().Find<CPanelConversationReply>())
        reply->SetBandHeight(height);
}

void CConversation::ShowPanels() {
    for (const Panel type : {Panel::ConversationEntry, Panel::ConversationReply}) {
        Gui().NewPanel(type);
        if (CGuiPanel* panel = Gui().GetPanel(type))
            panel->SetVisible(true);
    }
    Gui().KeepDialogsInFront();
}

void CConversation::ModifyNonConversationGUIs(bool show) {
    for (const Panel type : {Panel::MiniMap, Panel::CombatHealth})
        if (CGuiPanel* panel = Gui().GetPanel(type))
            panel->SetVisible(show);
}

void ClearConversationPanels() {
    if (auto* entry = Gui().Find<CPanelConversationEntry>())
        entry->SetEntry({}, {});
    if (auto* reply = Gui().Find<CPanelConversationReply>())
        reply->ClearReplies();
}

CPanelConversationEntry::CPanelConversationEntry(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("wqk_convoent");
    InitControl(m_lBand, "LabelBand");
    InitControl(m_lSpeaker, "LabelSpeaker");
    InitControl(m_lEntry, "LabelEntry");
    StopLoadFromLayout();
    m_lEntry.SetFontSize(DialogueFontSize(), 1, 0);
    SetBandHeight(s_bandHeight);
    SetEntry({}, {});
}

void CPanelConversationEntry::SetBandHeight(int height) {
    m_lBand.SetExtent({0, m_Extent.height - height, m_Extent.width, height});
}

void CPanelConversationEntry::Draw(float dt) {
    if (auto* reply = Gui().Find<CPanelConversationReply>())
        reply->DrawBand(dt);
    CGuiPanel::Draw(dt);
}

void CPanelConversationEntry::SetEntry(const CExoLocString& speaker, const CExoLocString& text) {
    const CExoString words = Words(text);
    m_lSpeaker.m_Text.m_Params.SetText(Words(speaker));
    m_lEntry.SetString(words);
    m_lEntry.BalanceLines();
    m_lSpeaker.m_nFlags.visible = m_lEntry.m_nFlags.visible = !words.IsEmpty();
    OpenTouchHelp(text.m_dwStringReference);
}

CPanelConversationReply::CPanelConversationReply(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("wqk_convorep");
    InitControl(m_lBand, "LabelBand", Unlisted);
    InitControl(m_replies, "Replies");
    StopLoadFromLayout();
    m_replyRoom = m_replies.m_Extent;

    m_replies.SetFontSize(DialogueFontSize(), 1, 1);
    m_replies.SetImages("ipho_respbgipad", "ipho_scrollbar", "ipho_resup", "ipho_resdown");
    m_replies.AddEvent(GuiEvent::Accept, this, &CPanelConversationReply::OnReplyChosen);
    // A reply is chosen when the pointer is let go, so only its press can skip a line without both happening.
    AddEvent({GuiEvent::Accept, GuiEvent::LeftButtonDown}, this, &CPanelConversationReply::OnSkipLine);
    AddEvent(GuiEvent::MouseMove, this, &CPanelConversationReply::OnPointerMoved);
    AddEvent(GuiEvent::Delete, this, &CPanelConversationReply::OnSkipScene);
    AddEvent(GuiEvent::Back, this, &CPanelConversationReply::OnBack);
    SetBandHeight(s_bandHeight);
    ClearReplies();
}

void CPanelConversationReply::SetBandHeight(int height) {
    m_lBand.SetExtent({0, 0, m_Extent.width, height});
}

void CPanelConversationReply::DrawBand(float dt) {
    const auto [left, top, width, height] = m_Extent;
    if (ZypGUISetupViewport(left, top, width, height, NoGuiColor, false, m_fAlpha)) {
        m_lBand.Draw(dt);
        ZypGUICloseViewport();
    }
}

// One column rests on the bottom of its room, beside the speaker. Two take the whole width of a screen that
// is nearly square, where they would cover him: they begin in the upper band, and their rows are lower and
// closer, so that the margins in their pictures meet.
void CPanelConversationReply::SetReplies(std::span<const CExoLocString> replies) {
    constexpr int RowHeight = 72, RowGap = 1, LowRowHeight = 50, LowRowGap = -4, LowRowsTop = 8;
    std::vector<CExoString> texts;
    std::ranges::transform(replies, std::back_inserter(texts), Words);
    m_replies.SetReplies(texts, static_cast<float>(g_nScreenWidth) / static_cast<float>(g_nScreenHeight));
    const bool isNarrow = m_replies.m_nColumns > 1;
    m_replies.m_nRowHeight = isNarrow ? LowRowHeight : RowHeight;
    m_replies.m_nRowGap = isNarrow ? LowRowGap : RowGap;
    CGuiExtent room = m_replyRoom;
    if (isNarrow) {
        room.left = m_Extent.width - m_replyRoom.Right();
        room.width = m_replyRoom.Right() - room.left;
    }
    m_replies.FitInto(room);
    if (isNarrow)
        MoveTo(m_replies, m_replies.m_Extent.left,
               m_replies.m_Extent.top - m_replies.GetContentFrame(true).top + LowRowsTop);
    // The pointer may rest on one of them already.
    if (g_lastInputDevice == InputDevice::KeysAndMouse)
        m_replies.HandleInputEvent(GuiEvent::MouseMove, GuiPress);
    m_replies.m_nFlags.visible = true;
    // A line may end by itself just as the player presses to get past it. That press isn't meant for the replies,
    // which he can't have seen yet.
    IgnoreEarlyPresses();
    ShowPointer(g_lastInputDevice == InputDevice::KeysAndMouse);
    SetActiveControl(&m_replies, Silently);
}

void CPanelConversationReply::ClearReplies() {
    m_replies.m_bActive = false;
    m_replies.m_nFlags.visible = false;
    ShowPointer(false);
}

// The reply's script may open a screen that shows the pointer, so it is hidden before.
void CPanelConversationReply::OnReplyChosen(CGuiControl*, long) {
    ShowPointer(false);
    if (CConversation* conversation = PlayersConversation())
        conversation->ChooseReply(static_cast<int>(m_replies.m_nUserData));
}

void CPanelConversationReply::OnSkipLine(CGuiControl* control, long value) {
    CConversation* conversation = PlayersConversation();
    if (!conversation)
        OnSkipScene(control, value);
    else if (IsPress(value))
        conversation->SkipLine();
}

void CPanelConversationReply::OnSkipScene(CGuiControl*, long value) {
    if (IsPress(value) && CanSkipScene())
        Campaign()->RunRegisteredScript();
}

// Whoever wants to get out of a scene that can't be skipped as a whole gets on by a line.
void CPanelConversationReply::OnBack(CGuiControl* control, long value) {
    if (CanSkipScene())
        OnSkipScene(control, value);
    else
        OnSkipLine(control, value);
}

void CPanelConversationReply::Draw(float dt) {
    CGuiPanel::Draw(dt);
    if (m_nState.removal == KEEP_ME)
        UpdateSkipPrompt();
}

void CPanelConversationReply::SetToBeDeleted(RemovalTime time) {
    CGuiPanel::SetToBeDeleted(time);
    if (!IsPromptFadingOut())
        Gui().DeletePanel(Panel::CutsceneSkip);
}

// The cameras hide the pointer in play, but replies are pointed at.
void CPanelConversationReply::ShowPointer(bool show) {
    if (std::exchange(m_bShowsPointer, show) == show)
        return;
    if (show)
        CGuiMouseInfo::ShowMouseCursor();
    else
        HidePointerUnlessUp({Panel::Confirmation, Panel::InGameLoop});
}

// Whoever has used a pad may take up the mouse. Fingers move the pointer too, and need none.
void CPanelConversationReply::OnPointerMoved(CGuiControl*, long) {
    if (m_replies.m_bActive && g_lastInputDevice != InputDevice::Touch)
        ShowPointer(true);
}

void CPanelConversationReply::UpdateSkipPrompt() {
    constexpr uint32_t SkipLineText = 113596;
    constexpr uint32_t SkipSceneText = 34145;
    const CGameObject_AI* owner = OwnerOfPlayersConversation();
    const bool isAlien = owner && owner->GetConversationAlienVOSkip();
    const bool canSkip = isAlien || CanSkipScene();
    if (!canSkip || IsPromptFadingOut())
        Gui().DeletePanel(Panel::CutsceneSkip);
    if (canSkip)
        Gui().Open<CPanelCutsceneSkip>()->m_lXText.m_Text.m_Params.SetStrRef(isAlien ? SkipLineText
                                                                                     : SkipSceneText);
}
