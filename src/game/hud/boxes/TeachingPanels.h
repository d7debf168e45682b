#pragma once

// The panels that teach and guide the player.

#include "game/hud/Panel.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiLabel.h"

class CGamePause;
class CManagerVorlings;

// A text at the bottom of the screen, with room for two pictures. It takes no input.
class CPanelTextAndImages : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::TextAndImages;

    explicit CPanelTextAndImages(CManagerVorlings* manager);

    // Shows the text for this long.
    static void ShowFor(float seconds, const CExoString& text);

    void SetText(const CExoString& text, bool resize);
    int GetOptimalHeight();
    void MakeHeightOptimal();
    void Update(float dt) override;
    void Draw(float dt) override;

    CGuiLabel m_lImage1; // The pictures are hidden at first.
    CGuiLabel m_lImage2;
    CGuiLabel m_lText;
};

// The box in which the hint system shows its hints.
class CPanelHint : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::Hint;

    explicit CPanelHint(CManagerVorlings* manager);

    void SetHintText(uint32_t strRef) { m_lText.m_Text.m_Params.SetStrRef(strRef); }
    void Fade(bool in, float seconds);

private:
    CGuiLabel m_lBack;
    CGuiLabel m_lIcon;
    CGuiLabel m_lHint;
    CGuiLabel m_lText;
};

// A large picture. The game stands still until the player goes on.
class CPanelTutorial : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::Tutorial;

    explicit CPanelTutorial(CManagerVorlings* manager);
    ~CPanelTutorial() override;

    void SetImage(const CExoString& name) { m_lImage.m_Border.m_Params.SetFillImage(name); }
    void Draw(float dt) override;

private:
    void OnOk(CGuiControl* control, long value);
    void DimPromptLater();

    std::unique_ptr<CGamePause> m_pause;
    CGuiLabel m_lContinue;
    CGuiLabel m_lImage;
};

// One line about the control that has the focus. Screens set it through the GUI manager.
class CPanelHelpBar : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::HelpBar;

    explicit CPanelHelpBar(CManagerVorlings* manager);

    void SetHelpText(const CExoString& text) { m_lHelp.m_Text.m_Params.SetText(text); }
    void SetHelpText(uint32_t strRef) { m_lHelp.m_Text.m_Params.SetStrRef(strRef); }
    void Draw(float dt) override;

    CGuiLabel m_lHelp;

private:
    CGuiLabel m_lPages; // how to turn the pages of the in-game menu
};
