#pragma once

// A ship's special weapons, as a ring of icons with the selected one in front. In a run from the menu the
// panel also shows the score and the high score.

#include "game/hud/Panel.h"
#include "game/minigame/MGParams.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiLabel.h"

class CManagerVorlings;

class CMGSpecials : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::MGSpecials;
    explicit CMGSpecials(CManagerVorlings* manager);

    void SetIndices(const MGSpecialRows& rows);
    // Goes with the ship's SwitchSpecial.
    void Cycle(int step);
    // A score above the high score is also shown in its place.
    void SetScore(int score);
    void SetHighScore(int score);

private:
    static constexpr int SlotCount = std::tuple_size_v<MGSpecialRows>;
    static constexpr int None = -1;

    // A text, and its shadow.
    using Twins = std::array<CGuiLabel, 2>;

    void InitTwins(Twins& twins, const CExoString& tag);
    static void ShowNumber(Twins& twins, int number);
    void ShowName();

    std::array<CGuiLabel, SlotCount> m_icons;
    CGuiLabel m_name;
    Twins m_highCaption;
    Twins m_highScore;
    Twins m_score;

    std::array<CGuiExtent, SlotCount> m_aSlotExtents; // the first is the front
    std::array<int, SlotCount> m_aSlotOf = {0, 1, 2}; // where each icon is now
    MGSpecialRows m_aWeapons = {NoRow, NoRow, NoRow};
    int m_nCurrent = None;
    int m_nCount = 0;
    int m_nHighScore = None;
};
