/*
 * Runs a settings screen over a private copy of the renderer's settings. One table supplies the
 * rows: the constructor builds a name cell and a value cell for each entry, and the other methods
 * use the row number as an index into the same table. Adjust and ShowDefaults change only the copy
 * and redraw the values, and WriteOptions hands the copy to the renderer if a switch differs. The
 * last row is no switch but opens the brightness screen.
 */
#include "game/menus/options/CPanelCustomVideo.h"

#include "engine/backend/RenderSystem.h"
#include "game/Game.h"
#include "game/hud/CAutoRimLoader.h"
#include "game/hud/CManagerVorlings.h"

namespace {

// The flag is a pointer to a member, so the same entry can read the edited copy and the live
// settings. A null flag marks a row that has no value to switch.
struct VideoOption {
    uint32_t name;
    uint32_t help;
    bool RenderSettings::*flag;
};

constexpr std::array<VideoOption, 5> g_acVideoOptions = {{
    {129748, 130218, &RenderSettings::m_bSoftShadows},
    {129751, 130220, &RenderSettings::m_bBloomLighting},
    {129752, 130221, &RenderSettings::m_bFrameBufferEffects},
    {129753, 130222, &RenderSettings::m_bFocusTrails},
    {129749, 130100, nullptr}, // leads to the brightness
}};

// Five entries give four switches. The entry without a flag must stay last, because code that goes
// through Switches dereferences the flag without a check.
constexpr int SwitchCount = g_acVideoOptions.size() - 1;
constexpr auto Switches = std::span(g_acVideoOptions).first<SwitchCount>();
constexpr uint32_t AcceptHelp = 130093;

} // namespace

CPanelCustomVideo::CPanelCustomVideo(CManagerVorlings* manager)
    : SettingsScreen(manager,
                     {"wqk_opt_video", "ListValues", "ListOptions", "LabelTitle", "ButtonDefaults",
                      "LabelArrowLeft", "LabelArrowRight"},
                     Help::InHelpBar, {AcceptHelp, OptionText::DiscardHelp, OptionText::DefaultsHelp})
    , m_Settings(RenderSystem::r_settings) {
    m_acceptSound = GuiSound::Back;
    InitControl(m_namesHeading, "LabelOptions");
    InitControl(m_valuesHeading, "LabelSettings");
    StopLoadFromLayout();

    for (const VideoOption& option : g_acVideoOptions) {
        for (CGuiListBox* list : {&m_names, &m_values}) {
            auto* cell =
                AddCell<CGuiButton>(*list, list->m_pProtoItem ? list->m_pProtoItem->m_Extent.height : 0);
            if (cell && list == &m_names)
                cell->m_Text.m_Params.SetStrRef(option.name);
            // Both cells of the row get the handler, so a click on the empty value cell works like
            // one on the name.
            if (cell && !option.flag)
                cell->AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelCustomVideo::OnBrightness);
        }
    }
    ShowRows();
    ShowValues();
}

void CPanelCustomVideo::ShowValues() {
    for (int row = 0; row < SwitchCount; ++row)
        SetValueText(row, m_Settings.*Switches[row].flag ? OptionText::On : OptionText::Off);
}

// The arrows lie inside the value.
std::optional<CGuiExtent> CPanelCustomVideo::PlaceOfValue(int row) {
    // The brightness row has no place for a value. For the others, a place 200 wide at 100 with
    // arrows 20 wide becomes 160 wide at 120.
    auto place = row < SwitchCount ? SettingsScreen::PlaceOfValue(row) : std::nullopt;
    if (place) {
        place->left += m_arrowLeft.m_Extent.width;
        place->width -= 2 * m_arrowLeft.m_Extent.width;
    }
    return place;
}

void CPanelCustomVideo::OnEnterRow(int row) {
    Gui().SetHelpBarText(g_acVideoOptions[row].help);
}

// With two states either direction means a flip, so the direction is ignored. Repeats from a held
// key are dropped, or the switch would flicker between on and off.
void CPanelCustomVideo::Adjust(int row, int, bool held) {
    if (held || row >= SwitchCount)
        return;
    m_Settings.*Switches[row].flag ^= true;
    ShowValues();
}

void CPanelCustomVideo::OnBrightness(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    Gui().DeletePanel(this);
    Gui().NewPanel(Panel::OptionsVideo);
}

void CPanelCustomVideo::ShowDefaults() {
    for (const VideoOption& option : Switches)
        m_Settings.*option.flag = true;
    m_Settings.m_nAdapter = 0;
    ShowValues();
}

// The copy is compared with the live settings instead of noting edits, so a switch flipped twice
// counts as unchanged.
bool CPanelCustomVideo::HasChanges() const {
    return std::ranges::any_of(Switches, [this](const VideoOption& option) {
        return m_Settings.*option.flag != RenderSystem::r_settings.*option.flag;
    });
}

// None of the switches changes the display's mode, and another adapter is taken up between two frames. So this
// one can go on.
void CPanelCustomVideo::WriteOptions() {
    if (HasChanges()) {
        RenderSystem::ApplySettings(&m_Settings);
        RenderSystem::r_settings.Save();
        CAutoFullscreenGuiRimLoader::KeepEffectsOff();
    }
    for (CGuiPanel* panel : Gui().m_Panels)
        panel->ResChangeUpdate();
}
