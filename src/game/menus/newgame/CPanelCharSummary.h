#pragma once

// The last screen before a new game: it shows the hero as he will begin. Accepting him fades the screen out,
// and then asks for the reboot.

#include "game/hud/DescriptionBox.h"
#include "game/hud/Panel.h"
#include "game/menus/newgame/NewGameScreen.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/controls/CGuiProgressBar.h"

class CPanelCharSummary : public NewGameScreen {
public:
    static constexpr Panel Type = Panel::CharacterSummary;

    explicit CPanelCharSummary(CManagerVorlings* manager);

    // Whoever opens the screen fills it in, and then calls Run.
    void SetName(const CExoString& name) { m_name.m_Text.m_Params.SetText(name); }
    void SetStats(const HeroStats& stats);
    void SetStartingStyle(int first, int second);
    void SetType(uint32_t strRef) { m_type.m_Text.m_Params.SetStrRef(strRef); }
    void Run();

    void Update(float dt) override;
    void Draw(float dt) override;

    int32_t m_nAppearance = -1;
    int32_t m_nGender = -1;
    bool m_bCustom = false;

private:
    int GetLoadingScreenSet() const;
    void SetupReboot();
    void OnOKButton(CGuiControl* control, long value);
    void OnBackButton(CGuiControl* control, long value);
    void OnBackAccept(CGuiControl* control, long value);
    void OnEnter(CGuiControl* control, long value);

    CGuiLabel m_name;
    CGuiLabel m_type;
    std::array<CGuiLabel, StatCount> m_statNumbers;
    std::array<CGuiLabel, StatCount> m_poolNumbers;
    std::array<CGuiProgressBar, StatCount> m_bars;
    std::array<CGuiLabel, 2> m_styleNames;
    DescriptionBox m_description;
    CGuiButton m_accept;
    CGuiButton m_back;

    HeroStats m_stats{};
    std::array<int32_t, 2> m_styles = {NoStartingStyle, NoStartingStyle};
    bool m_bAccepted = false;
};
