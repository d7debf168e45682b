#pragma once

// The two panels that frame a cut-scene with black bands, and show a conversation on and between them.

#include "game/conversation/IosDialogReplies.h"
#include "game/hud/Panel.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiLabel.h"

#include <span>

class CExoLocString;
class CManagerVorlings;

// The lower band, with the speaker's name and line. It draws the upper one too, so that whatever comes up during
// the scene lies over both.
class CPanelConversationEntry : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::ConversationEntry;

    explicit CPanelConversationEntry(CManagerVorlings* manager);

    void SetBandHeight(int height);
    void Draw(float dt) override;
    void SetEntry(const CExoLocString& speaker, const CExoLocString& text);

    CGuiLabel m_lSpeaker;
    IosLabel m_lEntry;

private:
    CGuiLabel m_lBand;
};

// The upper band, and the player's replies. It has the input for as long as the cut-scene runs: for choosing,
// for skipping a line, and for skipping a whole scene that has a registered script.
class CPanelConversationReply : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::ConversationReply;

    explicit CPanelConversationReply(CManagerVorlings* manager);

    void SetBandHeight(int height);
    void DrawBand(float dt);
    void SetReplies(std::span<const CExoLocString> replies);
    void ClearReplies();
    void Draw(float dt) override;
    void SetToBeDeleted(RemovalTime time) override;

    IosDialogReplies m_replies;

private:
    void OnReplyChosen(CGuiControl*, long);
    void OnSkipLine(CGuiControl* control, long value);
    void OnSkipScene(CGuiControl*, long value);
    void OnPointerMoved(CGuiControl*, long);
    void OnBack(CGuiControl* control, long value);
    void UpdateSkipPrompt();
    void ShowPointer(bool show);

    CGuiLabel m_lBand;
    CGuiExtent m_replyRoom; // the most that one column of replies may take
    bool m_bShowsPointer = false;
};

// Takes the line and the replies away, and leaves the bands.
void ClearConversationPanels();
