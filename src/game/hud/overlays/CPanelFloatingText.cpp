/*
 * Shows a spoken line in a box whose size follows the text. SetText puts the line together,
 * replaces its tokens and has the box fitted; Draw then finds the top anew each frame, so that the
 * box gives way to a lesson or the help bar. The extent of the layout is kept from the start, and
 * each fitting begins from it. The box is not drawn while a talk shows its own line.
 */
#include "game/hud/overlays/CPanelFloatingText.h"

#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CVorTlkTable.h"
#include "game/campaign/CCampaign.h"
#include "game/conversation/ConversationPanels.h"
#include "game/conversation/Speech.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelCombatStyleSelector1.h"
#include "game/hud/CPanelCurrentSelectedObject.h"
#include "game/hud/GuiHelpers.h"
#include "game/world/CGameObject.h"
#include "input/touch/TouchControls.h"

#include <algorithm>

namespace {

constexpr float Opacity = 0.8f;
constexpr int TextSlack = 10;
constexpr int GapToStyleName = 5;
constexpr int VoiceFadeMilliseconds = 342;

CExoString ReplaceTokensOf(CObjectId tokenObject, const CExoString& text) {
    // The token object is a setting of the shared talk table and stays there after the call, so it
    // has to be set before each replacement.
    App().m_pTalkTable->m_oidTokenObject = tokenObject;
    return ReplaceTokens(text);
}

// The hero reads a line of his own talk.
bool ShowsTalksLine() {
    auto* talk = Gui().Find<CPanelConversationEntry>();
    return talk && talk->GetVisible() && talk->m_lEntry.m_nFlags.visible;
}

} // namespace

CPanelFloatingText::CPanelFloatingText(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("floatingtext");
    InitControl(m_lText, "LabelFloatingText");
    InitControl(m_lClose, "LabelClose");
    StopLoadFromLayout();
    m_lClose.m_Text.m_Params.SetText(ReplaceTokensOf({}, m_lClose.m_Text.m_Params.m_sText));
    SetActiveControl(&m_lText, Silently);
    // Kept before the first fitting. Measured from the current extent instead, the box would drift
    // from one text to the next.
    m_layoutExtent = m_Extent;
}

void CPanelFloatingText::SetText(CObjectId speaker, const CExoLocString& text, CObjectId tokenObject,
                                 unsigned char gender, bool showName) {
    // A hidden panel gets an empty line and is not fitted. An empty line gets no name either, so
    // that no name stands alone.
    CExoString line = GetVisible() ? text.GetString(gender) : CExoString();
    if (const CGameObject* object = showName && !line.IsEmpty() ? FindObject(speaker) : nullptr)
        if (const CExoString name = object->GetFullName().GetString(0); !name.IsEmpty())
            line = name + ": " + line;
    // The name is already in front, so tokens are replaced in it as well.
    m_lText.m_Text.m_Params.SetText(ReplaceTokensOf(tokenObject, line));
    if (GetVisible())
        ResizeForCurrentText();

    // The panel is used for one line after another, so the opacity and the timer are set back for
    // the new one.
    SetAlphaAtOnce(m_EventScheduler, Opacity);
    m_fSelfDestroyTimer = 0;
}

void CPanelFloatingText::ResizeForCurrentText() {
    int left = m_layoutExtent.left;
    // The right edge stays fixed and the left one moves out as far as the style's name. With the
    // layout from 200 to 600, a selector at 100 and its name 60 further in, left becomes 165 and
    // the width 435.
    if (CPanelCombatStyleSelector1* cross = Gui().m_pStyleSelector; cross && cross->GetVisible())
        left = std::min(left, cross->m_Extent.left + cross->GetStyleNameExtent().left + GapToStyleName);
    const int width = m_layoutExtent.Right() - left;

    // The width comes first, as the height of the text is measured at that width.
    Resize(m_lText, width, m_lText.m_Extent.height);
    Resize(m_lText, width,
           2 * m_lText.m_Border.m_Params.GetBorderDim() + TextSlack + HeightOfText(m_lText.m_Text));

    int roomForName = 0;
    if (CPanelCurrentSelectedObject* selected = Gui().m_pSelectedObject) {
        // The box grows by the height of the selected object's panel, which is brought to the
        // front so that the box does not cover it.
        roomForName = selected->m_Extent.height;
        Gui().BringPanelToFront(selected);
    }
    Resize(*this, width, m_lText.m_Extent.height + roomForName);
    // GetTop reads the heights of both the box and the text, so it must be called after they are
    // resized.
    MoveTo(*this, left, GetTop());
    MoveTo(m_lClose, 0, roomForName);
}

// A lesson whose time is up has still been drawn in this frame.
int CPanelFloatingText::GetTop() {
    constexpr int RoomForTouchControls = 78, Gap = 4;
    // Starts from the lowest place; the lesson and the help bar can only raise it. With the bottom
    // at 700 and a box 100 high it is 600, or 522 with touch controls. A lesson at 500 and a text
    // 60 high then make it 436. Only the text has to clear them, not the whole box.
    int top =
        m_layoutExtent.Bottom() - m_Extent.height - (AreTouchControlsShown() ? RoomForTouchControls : 0);
    if (CGuiPanel* lesson = Gui().GetPanel(Panel::TextAndImages))
        m_lesson = lesson;
    if (m_lesson)
        top = std::min(top, m_lesson->m_Extent.top - Gap - m_lText.m_Extent.height);
    // A pause brings the help bar out.
    if (const CGuiPanel* bar = Gui().GetHelpBar())
        top = std::min(top, bar->m_Extent.top - Gap - m_lText.m_Extent.height);
    return top;
}

// What is said in passing lasts by the world's clock.
void CPanelFloatingText::Update(float dt) {
    CGuiPanel::Update(App().m_bPaused ? 0 : dt);
}

// What bystanders say would cover the line of a talk.
void CPanelFloatingText::Draw(float dt) {
    if (ShowsTalksLine())
        return;
    // A lesson or the help bar may have come or gone since the text was set. The left edge stays
    // as it was fitted.
    MoveTo(*this, m_Extent.left, GetTop());
    CGuiPanel::Draw(dt);
}

// By the time that a box ends below a talk's line, the voice is that of the line.
void CPanelFloatingText::SetToBeDeleted(RemovalTime time) {
    if (Campaign() && !Speech::IsTalkHeard())
        Campaign()->StopLastConversationVO(VoiceFadeMilliseconds);
    CGuiPanel::SetToBeDeleted(time);
}
