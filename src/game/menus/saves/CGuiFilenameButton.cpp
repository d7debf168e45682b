#include "game/menus/saves/CGuiFilenameButton.h"

#include "game/campaign/saves/SaveList.h"
#include "game/campaign/saves/Saving.h"
#include "game/hud/GuiHelpers.h"
#include "gui/controls/CGuiListBox.h"
#include "platform/app/Displays.h"

#include <cstring>
#include <string>

CExoString CaptionOfSave(const CExoString& folder) {
    constexpr uint32_t FinishedNight = 130730;
    if (!IsMorvMasterSave(folder)) {
        const CExoString progress = DescribeProgressIn(folder);
        return progress.IsEmpty() ? folder : folder + " " + progress;
    }
    // Its number only keeps the folders apart, and tells a reader less than the hero's name.
    const std::string name = folder.CStr();
    const size_t hero = name.find(' ', name.find(' ') + 1);
    return hero == name.npos ? FetchText(FinishedNight) + name.substr(std::strlen(MasterSavePrefix)).c_str()
                             : FetchText(FinishedNight) + " -" + name.substr(hero).c_str();
}

CGuiFilenameButton::CGuiFilenameButton(const CGuiButton& prototype, const CExoString& folder)
    : m_sFileName(folder) {
    constexpr int RoomOnPhones = 6, UsualRoom = 4;
    CGuiButton::Initialize(prototype.m_Extent, &prototype);
    m_Text.m_Params.SetText(CaptionOfSave(folder));
    m_Text.m_Params.SetAlignment(TextAlignment::Centre | TextAlignment::Middle);
    const int height = m_Text.GetFontHeight() + 2 * m_Border.m_Params.m_nDimension +
                       (PLX_IsDeviceSizeSmall() ? RoomOnPhones : UsualRoom);
    Resize(*this, m_Extent.width, std::max(height, prototype.m_Extent.height));
}

CGuiFilenameButton* CGuiFilenameButton::SelectedIn(const CGuiListBox& list) {
    return dynamic_cast<CGuiFilenameButton*>(list.GetSelectedControl());
}
