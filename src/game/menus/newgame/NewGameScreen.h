#pragma once

// What the screens on the way to a new game share. They lead from the choice of a hero, perhaps through
// stats and styles of the player's own, to his name and the summary.

#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiControl.h"

#include <array>

class CGuiLabel;
class CGuiProgressBar;
class CManagerVorlings;
class CPanelModelView;

// Body, mind and spirit, in this order wherever the three stand together.
inline constexpr size_t StatCount = 3;
using HeroStats = std::array<int32_t, StatCount>;
inline constexpr std::array<const char*, StatCount> StatNames = {"Body", "Mind", "Spirit"};
// What each of them gives.
inline constexpr std::array<const char*, StatCount> PoolNames = {"Health", "Focus", "Chi"};
inline constexpr std::array<uint32_t, StatCount> StatDescriptions = {61466, 61468, 61471};

inline constexpr int LeastStat = 2, GreatestStat = 6, StatTotal = 10;
inline constexpr int NoStartingStyle = -1;
inline constexpr uint32_t PointsLeftText = 66885;

constexpr int PoolOf(int stat) {
    return (stat + 10) * 10;
}

// A hero of the player's own making.
struct CCustomizeData {
    HeroStats m_stats{};
    int32_t m_nPresetStyle = NoStartingStyle;
    int32_t m_nChosenStyle = NoStartingStyle;
};

// String references; 0 for a style that isn't there.
uint32_t NameOfStyle(int style);
uint32_t DescriptionOfStyle(int style);

// A screen on the right, with the hero's model to its left.
class NewGameScreen : public CGuiPanel {
public:
    void SetExtent(const CGuiExtent& extent) override;
    void SetToBeDeleted(RemovalTime time) override;

protected:
    explicit NewGameScreen(CManagerVorlings* manager);

    // Makes the view if there is none, and becomes its topmost parent.
    CPanelModelView* GrabModelView();
    // Binds labels that only show what the layout says.
    void InitCaptions(std::initializer_list<const char*> tags);
    CGuiLabel& InitCaption(const CExoString& tag);
    // The fill of the bar may end in a part of a tile.
    void InitBar(CGuiProgressBar& bar, const CExoString& tag);
    // The screen's own 3D view gets no effects over the whole frame.
    void DrawWithoutFrameEffects(float dt);

private:
    void PlaceModelView();

    std::vector<std::unique_ptr<CGuiControl>> m_captions;
};
