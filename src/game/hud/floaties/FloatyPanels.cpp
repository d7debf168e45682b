/*
 * Loads the floaties' panels from GUI layouts and fits them to what they show. A plain text is
 * drawn by two labels, the second a dark copy set off a little as its shadow; text with an icon is
 * drawn by one button that borrows its look from the same layout. The panel with the bars keeps
 * the size of its layout, and its owner fills in the values.
 */
#include "game/hud/floaties/FloatyPanels.h"

#include "game/Game.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"

namespace {

constexpr Vector dropshadowcolor{0, 0, 0};
constexpr float ShadowAlpha = 0.8f;
constexpr int ShadowOffset = 2;

} // namespace

CPanelFloaty::CPanelFloaty()
    : CGuiPanel(&Gui()) {
    m_nState.drawFirst = true;
}

void CPanelFloaty::Draw(float dt) {
    // The panel is just not drawn and its visible flag stays untouched, as the floaty itself looks
    // after that flag.
    if (!Gui().GetPanel(Panel::InGameLoop) && !Gui().GetPanel(Panel::Paused))
        CGuiPanel::Draw(dt);
}

CPanelOneLabel::CPanelOneLabel() {
    StartLoadFromLayout("onelabel");
    InitControl(m_Label1, "Label1");
    InitControl(m_Label2, "Label2");
    StopLoadFromLayout();
    SetActiveControl(&m_Label1, Silently);
    // The shadow goes to the back, so that the text is drawn over it.
    if (m_Controls.Contains(&m_Label2))
        SendControlToBack(&m_Label2);
    Resize(m_Extent.width, m_Extent.height);
}

// The size is that of the text; the panel gets 2 units more each way for the shadow. A text of 100
// by 20 makes a panel of 102 by 22.
void CPanelOneLabel::Resize(int width, int height) {
    ::Resize(*this, width + ShadowOffset, height + ShadowOffset);
    m_Label1.SetExtent({0, 0, width, height});
    m_Label2.SetExtent({ShadowOffset, ShadowOffset, width, height});
}

void CPanelOneLabel::SetText(const CExoString& text, const Vector& color) {
    m_Label1.m_Text.m_Params.SetText(text);
    m_Label1.m_Text.m_Params.SetColor(color);
    m_Label2.m_Text.m_Params.SetText(text);
    m_Label2.m_Text.m_Params.SetColor(dropshadowcolor);
    m_Label2.m_Text.m_Params.m_fAlpha = ShadowAlpha;
    // The width must be set first, as the height of the text is then measured in a label of that
    // width.
    Resize(m_Label1.m_Text.GetIdealWidth(1), m_Label1.m_Extent.height);
    Resize(m_Label1.m_Extent.width, HeightOfText(m_Label1.m_Text));
}

void CPanelOneLabel::SetImage(const CResRef& image, int width, int height) {
    m_Label1.m_Border.m_Params.SetFillImage(image);
    Resize(width, height);
}

CPanelLabelAndIcon::CPanelLabelAndIcon() {
    // A local that only lends its text and border settings to the button. It must stay unlisted,
    // because it is gone when the constructor ends.
    CGuiLabelHilight look;
    StartLoadFromLayout("onelabel");
    InitControl(look, "Label1", Unlisted);
    StopLoadFromLayout();
    m_IconText.Initialize(look.m_Text, look.m_Border, CGuiBorder(), 1, 1, false);
    AddControl(&m_IconText);
    Resize(m_Extent.width, m_Extent.height);
}

void CPanelLabelAndIcon::Resize(int width, int height) {
    ::Resize(*this, width, height);
    m_IconText.SetExtent({0, 0, width, height});
    UnstretchDrawable(Centred, m_IconText.m_Icon);
}

// The icon is a square as high as the text.
void CPanelLabelAndIcon::SetText(const CExoString& text, const Vector& color) {
    m_IconText.m_Text.m_Params.SetText(text);
    m_IconText.m_Text.m_Params.SetColor(color);
    const int textWidth = m_IconText.m_Text.GetIdealWidth(1);
    // First sized with the old height, so that the text can be measured, then with the measured
    // one. A text 80 wide and 16 high ends as 96 by 16, the last 16 of the width being the icon's
    // square.
    Resize(textWidth + m_Extent.height, m_Extent.height);
    const int height = HeightOfText(m_IconText.m_Text);
    Resize(textWidth + height, height);
}

CPanelOneProgressBar::CPanelOneProgressBar() {
    StartLoadFromLayout("combathealth");
    InitControl(m_ProgressBarHealth, "ProgressBarHealth");
    InitControl(m_ProgressBarChi, "ProgressBarChi");
    StopLoadFromLayout();
}
