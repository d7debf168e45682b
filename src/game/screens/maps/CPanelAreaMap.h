#pragma once

// A plain map of the active area. As an inset it scrolls while the game runs. Over the whole screen it is as
// large as fits beside the list of its markers, and pauses the game until Back or a click on the map.
//
// The table of maps says which part of the world the picture shows. For an area that isn't in it, each pixel
// is a unit of the world.
//
// It keeps its own record of where the hero has been, in cells of the world, which ends with the panel.

#include "game/hud/Panel.h"
#include "game/screens/maps/Maps.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/controls/CGuiListBox.h"
#include "gui/drawables/CGuiImage.h"

#include <deque>
#include <optional>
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
    // The part of the world that the table has for the active area.
    void FindBounds();
    // As large as fits into its room, with the list beside it, and both together in the middle.
    void PlaceOnFullScreen();
    // For the record of explored cells.
    GuiPoint PixelOf(const Vector& position) const;
    // From the corner of the map as it is shown.
    GuiPoint PlaceOf(const Vector& position) const;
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
    std::optional<MapBounds> m_bounds;
    bool m_bFlipped = false;
    CGuiExtent m_room; // for the map, on the full screen
    float m_fScale = 1;
    bool m_bMiniMap = true;
    int m_nMapWidth = 0;
    int m_nMapHeight = 0;
};
