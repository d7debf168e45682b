#pragma once

// The small panels through which floaties are drawn. They lie below all others, and take no input.

#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/controls/CGuiProgressBar.h"

class CPanelFloaty : public CGuiPanel {
public:
    CPanelFloaty();

    // Not while the in-game menu is open, or the title of the pause stands there.
    void Draw(float dt) override;
    CGuiObject* HitCheckMouse(int, int) override { return nullptr; }
};

// A text with a shadow, or a picture.
class CPanelOneLabel : public CPanelFloaty {
public:
    CPanelOneLabel();

    // These fit the panel to what it shows.
    void SetText(const CExoString& text, const Vector& color);
    void SetImage(const CResRef& image, int width, int height);

private:
    void Resize(int width, int height);

    CGuiLabel m_Label1;
    CGuiLabel m_Label2; // the shadow
};

// A text with an icon to its left.
class CPanelLabelAndIcon : public CPanelFloaty {
public:
    CPanelLabelAndIcon();

    void SetText(const CExoString& text, const Vector& color);
    void SetIcon(const CResRef& icon) { m_IconText.InitializeIcon(icon, icon, false); }

private:
    void Resize(int width, int height);

    CGuiIconTextButton m_IconText;
};

class CPanelOneProgressBar : public CPanelFloaty {
public:
    CPanelOneProgressBar();

    void SetHealthBarImage(const CResRef& image) {
        m_ProgressBarHealth.m_Progress.m_Params.SetFillImage(image);
    }

    CGuiProgressBar m_ProgressBarHealth;
    CGuiProgressBar m_ProgressBarChi;
};
