#pragma once

// A plain map of the active area, with one pixel for each unit of the world. As an inset it scrolls while the
// game runs. Over the whole screen it pauses the game, and lists its markers, until Back or a click on the
// map.
//
// It keeps its own record of where the hero has been, which ends with the panel.

#include "game/hud/Panel.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/controls/CGuiListBox.h"
#include "gui/drawables/CGuiImage.h"

#include <deque>
#include <set>

class CGameObject;
class CGamePause;
class CManagerVorlings;

class CPanelAreaMap : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::AreaMap;

    explicit CPanelAreaMap(CManagerVorlings* manager);
    ~CPanelAreaMap() override;

    void SetMiniMapMode(bool mini);

    void Draw(float dt) override;
    void DrawAfterAllControls(float dt) override;
    void SetToBeDeleted(RemovalTime time) override;

    CGuiListBox m_PointList;
    int m_nNumPoints = 0; // the markers that are shown

private:
    GuiPoint PixelOf(const Vector& position) const;
    CGuiExtent MarkerAt(const Vector& position) const;
    void SetFOWCell(GuiPoint pixel);
    bool GetFOWCell(GuiPoint pixel) const;

    void FollowPlayer();
    std::vector<CGameObject*> FindMarkedObjects() const;
    void WayPointUpdate(bool rebuild);
    void ListMarkers(const std::vector<CGameObject*>& objects);
    void SelectClosestWaypoint();
    void SetSelectedMarker(const char* image);

    // In the help bar, as long as the map fills the screen.
    void ShowWayBack(bool shown);
    void OnBackButton(CGuiControl* control, long value);
    void OnEnterWaypoint(CGuiControl*, long) { SetSelectedMarker("mapselect"); }
    void OnExitWaypoint(CGuiControl*, long) { SetSelectedMarker("mappoint"); }

    SafePointer<CGuiPanel> m_wayBack;
    CGuiLabel m_MapLabel;
    CGuiImage m_PlayerArrow;
    std::deque<CGuiImage> m_Points;
    std::set<std::pair<int, int>> m_FogOfWar; // the explored cells
    std::unique_ptr<CGamePause> m_pause;
    float m_fScale = 1;
    bool m_bMiniMap = true;
    int m_nMapWidth = 0;
    int m_nMapHeight = 0;
};
