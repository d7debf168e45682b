/*
 * Makes a row from a prototype button, tall enough for its text, and finds the selected one.
 */
#include "game/menus/saves/CGuiFilenameButton.h"

#include "game/hud/GuiHelpers.h"
#include "gui/controls/CGuiListBox.h"
#include "platform/app/Displays.h"

CGuiFilenameButton::CGuiFilenameButton(const CGuiButton& prototype, const CExoString& folder)
    : m_sFileName(folder) {
    constexpr int RoomOnPhones = 6, UsualRoom = 4;
    CGuiButton::Initialize(prototype.m_Extent, &prototype);
    m_Text.m_Params.SetText(folder);
    m_Text.m_Params.SetAlignment(TextAlignment::Centre | TextAlignment::Middle);
    // With a font of 20 and a border of 3 this gives 20 + 6 + 4 = 30, or 32 on a small device; a
    // taller prototype keeps its height.
    const int height = m_Text.GetFontHeight() + 2 * m_Border.m_Params.m_nDimension +
                       (PLX_IsDeviceSizeSmall() ? RoomOnPhones : UsualRoom);
    Resize(*this, m_Extent.width, std::max(height, prototype.m_Extent.height));
}

CGuiFilenameButton* CGuiFilenameButton::SelectedIn(const CGuiListBox& list) {
    return dynamic_cast<CGuiFilenameButton*>(list.GetSelectedControl());
}
