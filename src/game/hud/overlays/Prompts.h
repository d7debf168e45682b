#pragma once

// Small panels that only show something for a while, and take no input.

#include "game/hud/Panel.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/controls/CGuiProgressBar.h"

class CExoLocString;
class CManagerVorlings;

// Tells that a mode is on, and how to leave it. It isn't drawn during a pause or a scene.
class ModePrompt : public CGuiPanel {
public:
    void Draw(float dt) override;

protected:
    ModePrompt(CManagerVorlings* manager, const char* layout, const std::array<const char*, 4>& tags);

    std::array<CGuiLabel, 4> m_labels;
};

class CPanelE3FocusMode : public ModePrompt {
public:
    static constexpr Panel Type = Panel::FocusMode;
    explicit CPanelE3FocusMode(CManagerVorlings* manager);
};

class CPanelFreeTargetMode : public ModePrompt {
public:
    static constexpr Panel Type = Panel::FreeTargetMode;
    explicit CPanelFreeTargetMode(CManagerVorlings* manager);
};

// How to skip a cut-scene or a line. Its users set the picture and the text.
class CPanelCutsceneSkip : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::CutsceneSkip;
    explicit CPanelCutsceneSkip(CManagerVorlings* manager);

    // The same key ends a pause, which has a prompt of its own.
    void Draw(float dt) override;

    CGuiLabel m_lXButton;
    CGuiLabel m_lXText;
};

// Where a way out of the area leads. Some captions of the tutorial also let a touch control blink.
class CGuiAreaTransition : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::AreaTransition;
    explicit CGuiAreaTransition(CManagerVorlings* manager);
    ~CGuiAreaTransition() override;

    void SetAreaTransitionText(const CExoLocString& text);
    // It would stand right above the title of the pause.
    void Draw(float dt) override;

    CGuiLabel m_lCaption;
    uint32_t m_nTextStrRef = 0;
};

// The uses that are left of a weapon that the hero has picked up. It dims the style cross.
class CPanelImprovWeapon : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::ImprovWeapon;
    explicit CPanelImprovWeapon(CManagerVorlings* manager);
    ~CPanelImprovWeapon() override;

    void InitWeapon(const CResRef& icon, int uses);
    void ModValue(int delta) { m_pbRemain.SetCurValue(m_pbRemain.m_nCurValue + delta); }

    CGuiLabel m_lIcon;
    CGuiProgressBar m_pbRemain;
};

class CPanelFocusTime : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::FocusTime;
    explicit CPanelFocusTime(CManagerVorlings* manager);

private:
    CGuiProgressBar m_pbMain;
    CGuiLabel m_lHelp;
};

// Holds the input until the player takes the way back, or clicks on it.
class CPanelRingScrolling : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::RingScrolling;
    explicit CPanelRingScrolling(CManagerVorlings* manager);

private:
    void OnWayBack(CGuiControl* control, long value);

    CGuiLabel m_lLeft;
    CGuiLabel m_lRight;
};

// A picture alone, which its users set as the background.
class CPanelStatic : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::Static;
    explicit CPanelStatic(CManagerVorlings* manager);
};
