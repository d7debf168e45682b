#pragma once

// What the program shows before its first main menu: the makers' movies on the very first run, and then the
// legal text. A kiosk begins with a health warning and the age rating. The panel deletes itself at the end.

#include "game/hud/Panel.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiLabel.h"

class CManagerVorlings;

class CPanelESRB : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::ESRB;

    explicit CPanelESRB(CManagerVorlings* manager);
    ~CPanelESRB() override;

    void PostCreation() override { NextPanel(); }
    void Update(float dt) override;

private:
    enum Step { Start, Seizure, Rating, FirstBlank, Publisher, Developer, SecondBlank, Porter, Wait, Legal, End };

    void NextPanel();
    void ShowBackground(const CResRef& image);
    void ShowSeizure();
    void ShowESRB();
    void ShowMovie(const CResRef& movie);
    void ShowWQK_BLANK() { ShowMovie("black"); }
    void ShowQuv() { ShowMovie("publisher"); }
    void ShowDrovane() { ShowMovie("Qzlogo"); }
    void ShowWQKGM() { ShowMovie("tovan"); }
    void ShowLegal();
    void Finish();
    void OnA(CGuiControl* control, long value);
    void OnScrollDone(CGuiControl* control, long value);

    int m_nStep = Start;
    CGuiLabelScrolling m_ScrollingLabel;
    CGuiLabel m_Legal;
    float m_fTimeLeft = 0; // seconds to the next step; 0 when nothing counts down
    bool m_bSkippable = false;
};
