#pragma once

// The buttons that show gems.

#include "game/menus/ingame/CPanelInGameLoop.h"

// A socket, which its screen can make flash for a while.
class CFlashingGem : public CGuiButton_OverlayHilite {
public:
    // Lays the flash over the button. Call this once the button has its place.
    void PlaceFlash();
    void Draw(float dt) override;

    float m_fFlashTime = -1; // the seconds that are left
    CGuiBorder m_flashBorder;
};

// A row of the list of gems. That of a gem in the amulet has a marker on its left.
class CGuiEquipableGemButton : public CGuiIconTextButton {
public:
    void SetExtent(const CGuiExtent& extent) override;
    void Draw(float dt) override;

    CGuiBorder m_equippedMarker;
};
