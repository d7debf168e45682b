#pragma once

// The in-game menu: a bar of nine tabs over one page. The game stands still while it is open.
//
// The pages are panels of their own types, which the menu makes and deletes. They aren't modal: the menu
// hands them the events of keys and buttons, and lets the pointer through. It lies over them, so a page
// brings its own background, and leaves the top 72 units to the tabs and the bottom 28 to the help bar.
//
// It opens behind a fade. Whoever opens it may choose and lock the page in the same frame.

#include "game/app/CGamePause.h"
#include "game/hud/CAutoRimLoader.h"
#include "game/hud/Panel.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiLabel.h"

class CManagerVorlings;

// A button that shows its normal picture also below its highlight.
class CGuiButton_OverlayHilite : public CGuiButton {
public:
    void Draw(float dt) override;
};

class CPanelInGameLoop : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::InGameLoop;
    static constexpr int TabCount = 9;
    static constexpr int CharacterTab = 0;

    explicit CPanelInGameLoop(CManagerVorlings* manager);
    ~CPanelInGameLoop() override;

    // A type that is no page changes nothing.
    void SetActivePage(Panel type);
    // A locked menu shows one tab, and can only be closed.
    void LockCurrentPage(bool lock);
    // For the next opening.
    static void SetCurrentTab(int tab);
    CGuiPanel* GetCurrentPage() const;
    bool IsOpening() const { return m_bOpening; }
    // Whether the triggers lead to other pages now.
    bool TurnsPages() const { return !m_bLocked && IsOnTop(); }

    void OnBackButton(CGuiControl* control, long value);
    // Lets a page's button for going back, its key and the right mouse button close the menu, and names the
    // button accordingly. False when the page stands alone.
    static bool BindBack(CGuiPanel& page, CGuiButton& button);

    void HandleInputEvent(GuiEvent id, long value) override;
    CGuiObject* HitCheckMouse(int x, int y) override;
    void PostCreation() override {}
    void Draw(float dt) override;
    void Update(float dt) override;
    void SetToBeDeleted(RemovalTime time) override;

    static inline int m_iCurrentTab = 0;

    CExoString m_sExitScript;   // runs when the menu has closed
    CExoString m_sWorldMapArea; // the destination that the world map offers

private:
    bool IsOnTop() const;
    bool ShowsWantedPage() const;
    void FinishOpening();
    void CreatePanel();
    int ChooseFirstTab() const;
    void SetUpJournalPulse();
    void CreateCurrentPage();
    void CoverPageIfDisabled();
    void ChangePage(int tab);

    void OnLeftTrigger(CGuiControl*, long value) { OnTrigger(-1, value); }
    void OnRightTrigger(CGuiControl*, long value) { OnTrigger(1, value); }
    void OnTrigger(int direction, long value);
    void OnMouseMove(CGuiControl* control, long value);
    void FollowKeysOfPlay();
    void MoveAndShowTabName(int tab);
    void RepeatStep(float dt);
    void StopStepping();

    CGamePause m_pause;
    CAutoFullscreenGuiRimLoader m_images{true};
    CGuiLabel m_lTabName;
    std::array<CGuiLabelHilight, TabCount> m_tabs;
    std::array<CGuiButton, TabCount> m_tabButtons; // take the pointer for the tabs
    CGuiButton_OverlayHilite m_journalPulse;

    int m_nCursorTab = 0;    // the lit tab; the page follows it when stepping ends
    int m_stepDirection = 0; // of a trigger that is held
    float m_fTabRepeat = 0;  // seconds since the last step
    bool m_bLocked = false;
    bool m_bOpening = true;
    bool m_opensWithPage = false; // with one that was asked for
};
