/*
 * Draws a socket with a flash over it while its time lasts, and a row that leaves a strip on its
 * left for a marker.
 */
#include "game/screens/items/GemButtons.h"

#include "core/base/CExoDebug.h"

void CFlashingGem::PlaceFlash() {
    m_flashBorder.SetExtent(m_Border.m_Extent);
    m_flashBorder.m_Params.SetFillImage("ui_impact");
}

void CFlashingGem::Draw(float dt) {
    CGuiButton_OverlayHilite::Draw(dt);
    if (m_fFlashTime <= 0)
        return;
    m_fFlashTime -= dt;
    if (m_flashBorder.m_Extent.width == 0)
        CExoDebug::Warning(__LINE__, __FILE__, "CFlashingGem::Draw - the flash has no width");
    m_flashBorder.Draw(dt);
}

void CGuiEquipableGemButton::SetExtent(const CGuiExtent& extent) {
    const int markerWidth = m_equippedMarker.m_Extent.width;
    // With a marker 20 wide, a row of 200 leaves 180 for the icon and text.
    CGuiIconTextButton::SetExtent(
        {extent.left + markerWidth, extent.top, extent.width - markerWidth, extent.height});
    m_Extent = extent; // The marker takes the pointer too.
    // The base class has to place the icon first, as the marker copies its top and height.
    if (markerWidth > 0)
        m_equippedMarker.SetExtent({extent.left, m_Icon.m_Extent.top, markerWidth, m_Icon.m_Extent.height});
}

void CGuiEquipableGemButton::Draw(float dt) {
    CGuiIconTextButton::Draw(dt);
    m_equippedMarker.Draw(dt);
}
