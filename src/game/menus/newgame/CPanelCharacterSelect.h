#pragma once

// The first screen of a new game: the player pages through the heroes, and takes one as he is, gives him
// stats and styles of their own, or brings one back from a finished game.

#include "game/hud/DescriptionBox.h"
#include "game/hud/Panel.h"
#include "game/menus/newgame/NewGameScreen.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/controls/CGuiProgressBar.h"

// A row of the table of players.
struct CPlayerSelectData {
    int32_t m_nCharacterId;
    bool m_bFemale;
    uint32_t m_nNameStrRef;
    uint32_t m_nDescStrRef;
    uint32_t m_nTypeStrRef;
    int32_t m_nStyle1;
    int32_t m_nStyle2;
    HeroStats m_stats;
    bool m_bKioskSkip;
    int32_t m_nRow;
};

class CPanelCharacterSelect : public NewGameScreen {
public:
    static constexpr Panel Type = Panel::CharacterSelect;

    explicit CPanelCharacterSelect(CManagerVorlings* manager);

    // Asks for the hero's name, as accepting him does.
    void StartKeyboard() { OnSelectButton(nullptr, GuiPress); }
    // Shows the hero with the player's own stats and styles, if there are any.
    void UseCustomData();
    void ClearCustomData() { m_pCustomData.reset(); }
    void SetToPlayer(int index);
    void SetToPlayerIndex(int characterId, bool force);

    void HandleInputEvent(GuiEvent id, long value) override;
    void Draw(float dt) override;
    void SetToBeDeleted(RemovalTime time) override;

    int32_t m_nCurrent = -1;

private:
    void LoadLayout();
    void BindEvents();
    void CreatePlayersFrom2DA();
    void SetValidRangesOnProgressBars();
    void ChooseFirstPlayer();
    void UpdateStats(int step);
    void Step(int step);
    void SetDescription();
    uint32_t TypeOfHero() const;
    void ShowKeyboard(const CExoString& name, bool female);
    void OnKeyboardOK(const CExoString& name);
    void OnKeyboardCancel(const CExoString& name);

    void OnLeftTrigger(CGuiControl* control, long value);
    void OnLeft(CGuiControl* control, long value);
    void OnRight(CGuiControl* control, long value);
    void OnNameClick(CGuiControl* control, long value);
    void OnMouseWheel(CGuiControl* control, long value);
    void OnEnter(CGuiControl* control, long value);
    void OnExit(CGuiControl* control, long value);
    void OnSelectButton(CGuiControl* control, long value);
    void OnCustomizeButton(CGuiControl* control, long value);
    void OnMaster(CGuiControl* control, long value);
    void OnBackButton(CGuiControl* control, long value);

    std::array<CGuiLabel, 2> m_arrows;
    CGuiButton m_name;
    std::array<CGuiLabel, 2> m_styles;
    std::array<CGuiProgressBar, StatCount> m_bars;
    std::array<CGuiLabel, StatCount> m_numbers;
    CGuiLabel m_type;
    CGuiLabel m_descriptionText;
    DescriptionBox m_description;
    CGuiButton m_accept;
    CGuiButton m_customize;
    CGuiButton m_back;
    CGuiButton m_help;
    CGuiButton m_master;

    // The screens for stats and styles write into this.
    std::shared_ptr<CCustomizeData> m_pCustomData;
    std::vector<CPlayerSelectData> m_lstPlayers;
};
