#pragma once

// A menu for play-testing, made of INI files in the override folder. The triggers turn its pages.
//
// Each section of the menu's file that has the key "file" is a page, and each section of that file an entry
// with the key "command". Choosing an entry writes its command to the log, and closes the menu. An entry with
// "t/f" in its name is a switch: accepting adds " 1" to the command, and deleting " 0".
//
// The panel has no type. Whoever opens it keeps it in the GUI manager's m_pDebugPanel, and pauses the game.

#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/controls/CGuiListBox.h"

class CManagerVorlings;

class CPanelDebug : public CGuiPanel {
public:
    explicit CPanelDebug(CManagerVorlings* manager, const char* file = nullptr);

private:
    // A section's name, and the value of one of its keys.
    struct Section {
        CExoString name;
        CExoString value;
    };

    static std::vector<Section> ReadSections(const CExoString& file, const char* key);
    void LoadPanel();
    void TurnPage(int direction, long value);
    void Choose(bool on, long value);
    void OnLeft(CGuiControl*, long value) { TurnPage(-1, value); }
    void OnRight(CGuiControl*, long value) { TurnPage(1, value); }
    void OnTrueButton(CGuiControl*, long value) { Choose(true, value); }
    void OnFalseButton(CGuiControl*, long value) { Choose(false, value); }
    void OnBackButton(CGuiControl* control, long value);

    CGuiLabel m_legend;
    CGuiLabel m_title;
    CGuiListBox m_choices;

    std::vector<Section> m_pages;
    std::vector<Section> m_entries; // of the page that is shown
    int m_nPage = 0;
    bool m_nWasPaused;
    bool m_bNoPausePanel;
};
