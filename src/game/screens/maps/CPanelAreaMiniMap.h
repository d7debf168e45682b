#pragma once

// The map in the corner of the HUD: it scrolls under the hero's arrow, and has three sizes.

#include "game/app/CGameOptions.h"
#include "game/hud/Panel.h"
#include "game/screens/maps/Maps.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiLabel.h"

#include <deque>

class CManagerVorlings;

class CPanelAreaMiniMap : public CGuiPanel {
public:
    static constexpr Panel Type = Panel::MiniMap;
    using eMapMode = MiniMapMode;

    explicit CPanelAreaMiniMap(CManagerVorlings* manager);

    // A row of the table of maps. An area without a picture switches the minimap off.
    void SetArea(int row);
    void SetArea(const CExoString& tag);
    // The options keep the mode too.
    void SetMapMode(eMapMode mode);
    void CycleMode();

    void SetExtent(const CGuiExtent& extent) override;
    void Draw(float dt) override;
    void DrawAfterAllControls(float dt) override;

    static inline eMapMode m_eMode = MiniMapMode::Off;

    CGuiLabel m_MapLabel;
    CGuiLabel m_PlayerLabel;

private:
    struct MapNote {
        CGuiLabel icon;
        CObjectId object;
    };

    bool HasImage() const { return m_MapLabel.m_Border.m_Params.m_FillImage.IsValid(); }
    CGuiExtent FitToMap(CGuiExtent place) const;
    void LoadMapNotes();
    // Gives how far from the middle the hero is, where an edge of the map keeps it from scrolling on.
    GuiPoint ScrollTo(const Vector& position);
    void FollowPlayer();
    void RepositionMapNotes();
    void PlaceTouchButton() const;

    CGuiLabel m_Compass; // the frame
    CGuiLabel m_North;
    CGuiLabel m_NoteProto;
    std::deque<MapNote> m_MapNotes;
    MapFog m_pFogOfWar;
    MapBounds m_bounds;
    float m_fScale = 2.5f;
    float m_fFogAlpha = 1;
    bool m_bFlipped = false;
    bool m_bScrolls = true;
    bool m_bMoving = false; // from one size to another
};
