#pragma once

// Small panels about styles that show little more than their layouts.

#include "game/hud/Captions.h"
#include "game/hud/DescriptionBox.h"
#include "game/hud/Panel.h"

class CManagerVorlings;

// A notice, which a click or the way back closes.
class CPanelStyleTraining : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::StyleTraining;
    explicit CPanelStyleTraining(CManagerVorlings* manager);

private:
    void OnBack(CGuiControl* control, long value);

    CGuiLabel m_LabelText;
};

// Three options, through which the focus moves. A click on the title or the way back closes it.
class CPanelStyleTrainingPopup : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::StyleTrainingPopup;
    explicit CPanelStyleTrainingPopup(CManagerVorlings* manager);

private:
    void OnBack(CGuiControl* control, long value);

    CGuiLabel m_LabelReturn;
    CGuiListBox m_ListBoxOptions;
};

class CPanelStyleInfo : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::StyleInfo;
    explicit CPanelStyleInfo(CManagerVorlings* manager);

private:
    void OnB(CGuiControl* control, long value);

    Captions m_captions;
    DescriptionBox m_LBDesc;
    CGuiLabel m_LabelButtonB;
    CGuiLabel m_LabelButtonBText;
};
