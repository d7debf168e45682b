#pragma once

// The panels of the editions for trade shows and kiosks (game/app/Editions.h).

#include "game/app/CExoMoviePlayer.h"
#include "game/hud/Captions.h"
#include "game/hud/Panel.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiLabel.h"

#include <array>

class CManagerVorlings;

// Stands in for the main menu, with three demonstrations to choose from.
class CPanelE3Start : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::E3Start;

    explicit CPanelE3Start(CManagerVorlings* manager);

    void Draw(float dt) override;

private:
    void UpdateMovies();
    void OnSelectButton(CGuiControl* control, long value);
    void OnBackButton(CGuiControl* control, long value);
    void OnStartAttractModeButton(CGuiControl* control, long value);
    void OnLoadButton(CGuiControl* control, long value);
    void Leave(Panel screen);

    std::array<CGuiButton, 3> m_ButtonDemo;
    CGuiLabel m_LabelLogo;
    CGuiLabel m_LabelDescription;
    CGuiLabel m_LabelHelp;
    CGuiLabel m_LabelA;
    CExoMoviePlayer m_MoviePlayer;
    std::array<CGuiLabel, 3> m_LabelScreen;
    CResRef m_StartMovie = "e3start"; // empty once it has played
};

// Covers a page of the in-game menu that can't be used now. The full game has it too.
class CPanelE3Disabled : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::E3Disabled;

    explicit CPanelE3Disabled(CManagerVorlings* manager);

    // NoStrRef leaves the description empty.
    void SetDescription(uint32_t strRef, bool showTitle);

private:
    CGuiLabel m_LabelText;
    CGuiLabel m_LabelDescription;
};

// Asks whether to quit. Whoever opens it binds Accept.
class CPanelE3QuitGame : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::E3QuitGame;

    explicit CPanelE3QuitGame(CManagerVorlings* manager);

private:
    void OnYesClicked(CGuiControl* control, long value);
    void OnPress(CGuiControl* control, long value);

    Captions m_captions;
};
