/*
 * Edits the subtitle mode and, where it is allowed, the gore switch. Both are kept in fields that
 * Adjust changes and ShowValues draws, and WriteOptions copies them into the options and saves.
 * The gore row may be absent, so code that touches its cell has to allow for that.
 */
#include "game/menus/options/CPanelOptionsFeedback.h"

#include "core/base/SettingsSerializer.h"
#include "game/Game.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"

namespace {

// Gore comes last, so leaving its row out doesn't move the subtitles.
enum { SubtitleRow = 0, GoreRow = 1 };

constexpr int SubtitleLabelDrop = 7;

constexpr uint32_t SubtitleName = 171, GoreName = 74562;
constexpr uint32_t FirstSubtitleDescription = 129156, GoreDescription = 74563;
// Indexed by the subtitle mode; its size is also the number of modes that Adjust wraps at.
constexpr std::array<uint32_t, 4> SubtitleCaptions = {77529, 129153, 129154, 129155};

} // namespace

CPanelOptionsFeedback::CPanelOptionsFeedback(CManagerVorlings* manager)
    : SettingsScreen(manager, {"wqk_opt_feed", "ListBoxToggle"}, Help::InHelpBar,
                     {OptionText::AcceptHelp, OptionText::CancelHelp, OptionText::RestoreHelp})
    , m_subtitles(Options().m_eSubtitles)
    , m_gore(Options().m_bGore) {
    LoadDescriptionAndLegend();
    InitControl(m_subtitleLabel, "LabelSubtitle");
    StopLoadFromLayout();
    MakeRoomForRows();
    MoveTo(m_subtitleLabel, m_subtitleLabel.m_Extent.left, m_subtitleLabel.m_Extent.top + SubtitleLabelDrop);

    // The subtitles have more than two modes, so the label covers their toggle.
    AddName(SubtitleName, RowHeight);
    AddCell<CGuiButtonToggle>(m_values, RowHeight);
    if (CGameOptions::IsGoreAllowed()) {
        AddName(GoreName, RowHeight);
        if (auto* toggle = AddCell<CGuiButtonToggle>(m_values, RowHeight))
            toggle->AddEvent(GuiEvent::Click, this, &CPanelOptionsFeedback::OnGoreClicked);
    }
    ShowRows();
    ShowValues();
}

void CPanelOptionsFeedback::ShowValues() {
    m_subtitleLabel.m_Text.m_Params.SetStrRef(SubtitleCaptions[static_cast<size_t>(m_subtitles)]);
    SetValueText(GoreRow, m_gore ? OptionText::On : OptionText::Off);
    // There is no such cell where gore isn't allowed.
    if (CGuiControl* toggle = m_values.GetControl(GoreRow))
        toggle->AsButtonToggle()->m_bSelected = m_gore;
}

void CPanelOptionsFeedback::OnEnterRow(int row) {
    // The descriptions of the subtitle modes have consecutive numbers, so mode 2 uses 129156 + 2 =
    // 129158.
    Describe(row == GoreRow ? GoreDescription
                            : FirstSubtitleDescription + static_cast<uint32_t>(m_subtitles));
    Gui().SetHelpBarText(OptionText::ChangeHelp);
}

void CPanelOptionsFeedback::Adjust(int row, int direction, bool held) {
    if (held)
        return;
    constexpr int Modes = SubtitleCaptions.size();
    if (row == GoreRow)
        m_gore = !m_gore;
    else
        m_subtitles = static_cast<SubtitleMode>((static_cast<int>(m_subtitles) + Modes + direction) % Modes);
    ShowValues();
    OnEnterRow(row);
}

// Handles a click as a single step, after which ShowValues sets the toggle to match m_gore.
void CPanelOptionsFeedback::OnGoreClicked(CGuiControl*, long) {
    Adjust(GoreRow, 1, false);
}

void CPanelOptionsFeedback::ShowDefaults() {
    // Needed only for its lifetime: it has to exist while LoadFromDisk fills the local defaults.
    // The options in use are not touched.
    const ShippedSettings shipped;
    CGameOptions defaults;
    defaults.LoadFromDisk();
    m_subtitles = defaults.m_eSubtitles;
    m_gore = defaults.m_bGore;
    ShowValues();
}

bool CPanelOptionsFeedback::HasChanges() const {
    return m_subtitles != Options().m_eSubtitles || m_gore != Options().m_bGore;
}

void CPanelOptionsFeedback::WriteOptions() {
    // Checked again on writing, so gore is never stored as on where it isn't allowed.
    Options().m_bGore = m_gore && CGameOptions::IsGoreAllowed();
    Options().m_eSubtitles = m_subtitles;
    Options().SaveToDisk();
}
