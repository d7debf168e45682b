#pragma once

// The map page of the in-game menu. It has two views: the hero's area with its notes, and the world with a
// button for each known area. A cursor, which the pointer or the right stick moves, selects what is near it.
//
// The hero can travel only when the page was opened for that, with ShowWorldMap.

#include "game/hud/Panel.h"
#include "game/screens/maps/Maps.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiLabel.h"

#include <deque>

class CManagerVorlings;

// Scripts set an area's state.
enum class AreaState : uint16_t { Unvisited = 0, Visited = 1, Closed = 2, Hidden = 3 };

// An area's button on the world map. Its user data is its place among the listed areas.
class CWorldMapAreaStorage : public CGuiButton {
public:
    explicit CWorldMapAreaStorage(const TableRow& row);

    AreaState GetState() const;
    bool HasImage() const { return m_Border.m_Params.m_FillImage.IsValid(); }

    const TableRow m_row;
    const CExoString m_Tag;
    const MapBounds m_bounds;
    const bool m_bFlipped;
    const float m_fFogAlpha;
};

class CPanelWorldMap : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::WorldMap;
    static constexpr int None = -1;

    explicit CPanelWorldMap(CManagerVorlings* manager);

    // Switches to the world, and allows travel.
    void ShowWorldMap();
    void SetToArea(const CExoString& tag);
    // By its place in the list. Any other number changes nothing.
    void SetToArea(int index);

    void SetActiveControl(CGuiControl* control, GuiSoundChoice sound) override;
    void Draw(float dt) override;
    void DrawAfterAllControls(float dt) override;

    bool m_bAreaView = true;
    std::deque<CWorldMapAreaStorage> m_Areas;
    int m_nSelectedArea = 0;
    CGuiLabel m_Caption; // under the selected note or area

private:
    struct MapNote {
        CGuiLabel icon;
        CObjectId object;
        bool shown = false;
    };

    // --- CPanelWorldMap.cpp: making the page, and its two views.
    void LoadButtons();
    void LoadLabels();
    void AreaUpdate();
    void AddArea(const TableRow& row);
    void GetAreaMapNotes();
    CWorldMapAreaStorage* PlayerArea();
    CGuiExtent GetMaxScreenSize(const MapBounds& bounds) const;
    GuiPoint ConvertAreaToScreen(const Vector& position);

    void DisplayAreaMap(bool show, float seconds) { show ? ShowArea(seconds) : HideArea(seconds); }
    void DisplayWorldMap(bool show, float seconds) { show ? ShowWorld(seconds) : HideWorld(seconds); }
    void ShowArea(float seconds);
    void HideArea(float seconds);
    void ShowWorld(float seconds);
    void HideWorld(float seconds);
    void PlacePlayerInArea();
    static bool IsMapNoteExploredTo(const MapNote& note);
    void DrawFogOfWar();

    // --- CPanelWorldMap_Input.cpp: selecting and travelling.
    void OnEnter(CGuiControl* control, long value);
    void OnLegend(CGuiControl* control, long value);
    void OnSwapViewButton(CGuiControl* control, long value);
    void OnSetDefaultArea(CGuiControl* control, long value);
    void OnSetDefaultButton(CGuiControl* control, long value);
    void OnSetNextArea(CGuiControl* control, long value);
    void OnSetPrevArea(CGuiControl* control, long value);
    void OnEnterArea(CGuiControl* control, long value);
    void OnMouseMove(CGuiControl* control, long value);
    void OnPlayerMovementX(CGuiControl* control, long value);
    void OnPlayerMovementY(CGuiControl* control, long value);
    void OnA(CGuiControl* control, long value);
    void DisplayConfirmationGui();
    void TravelToArea(CGuiControl* control, long value);

    void BindMapEvents(CGuiControl& place);
    // Goes through the areas or notes, from the one at `first`, until one can be selected.
    void SelectFrom(int first, int step);
    void MoveByStick(float dt);
    void PutPointerAtCursor() const;
    void MovePlayerIcon(GuiPoint place);
    void SelectNearCursor();
    int FindClosestArea() const;
    int FindClosestMapNote() const;
    void SetCurrentArea(int index);
    void SetCurrentMapNote(int index);
    void ShowCaption(const CExoString& text, const CGuiExtent& above);
    void MoveBelowNotes(CGuiExtent& place) const;

    CGuiLabel m_Title;
    CGuiLabel m_WorldMapLabel;
    CGuiLabel m_AreaMapLabel;
    CGuiLabel m_Legend;
    CGuiLabel m_Cursor; // has a place, but is never drawn
    CGuiLabel m_Select; // the ring around the selected area
    CGuiLabel m_PlayerArrow;
    CGuiLabel m_NoteProto;
    CGuiLabel m_CloudProto;
    CGuiLabel m_LegendText;
    CGuiLabel m_WorldText;
    CGuiLabel m_NoMapText;
    CGuiButton m_LegendButton;
    CGuiButton m_BackButton;
    CGuiButton m_ToggleButton;
    std::deque<MapNote> m_Notes;
    MapFog m_pFogOfWar;

    static inline CGuiExtent s_cMapCoords; // the frame of both maps
    CGuiExtent m_AreaRect;                 // the hero's area, fitted into that
    GuiPoint m_cursor;
    GuiPoint m_push;    // of the stick in this frame: 1 to the right and downwards, -1 the other way
    float m_travel = 0; // that the stick still owes the cursor, in GUI units
    int m_nPlayerArea = -1; // or the place on the map where the player is
    int m_nSelectedNote = None;
    std::optional<int> m_lastClosest; // the area or note near the cursor
    bool m_bDirty = true;             // the cursor has moved
    bool m_bTravelAllowed = false;
};
