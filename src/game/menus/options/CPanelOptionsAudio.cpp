/*
 * Shows a slider for each of four volumes and a last row that switches the environmental sound
 * effects. Edits collect in m_volumes and m_environmentalFX, and the stored options stay as they
 * were until WriteOptions copies the edits over. Slider drags, row steps and the defaults all go
 * through SetVolume, which clamps, redraws and plays the new volume at once. Because of that,
 * dropping the edits takes UndoPreviews, which pushes the stored volumes back into the sound
 * engine.
 */
#include "game/menus/options/CPanelOptionsAudio.h"

#include "core/base/FormatText.h"
#include "core/base/SettingsSerializer.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CGameOptions.h"
#include "game/app/CVorTlkTable.h"
#include "game/hud/CManagerVorlings.h"
#include "gui/controls/CGuiSlider.h"
#include "sound/CExoSound.h"

namespace {

constexpr int Loudest = 100;
constexpr int RepeatsPerStep = 6;

struct VolumeRow {
    uint32_t name; // shows the volume through the first custom token
    uint32_t description;
    int CGameOptions::*option;
    // Null where a volume has no live preview, as for the movies; Preview tests for it.
    void (CExoSound::*preview)(float);
};

// The position in this table is the row on the screen, the index into m_volumes and the m_nId that
// OnScrollVal reads, so the order has to agree in all three.
constexpr std::array<VolumeRow, 4> VolumeRows = {{
    {135, 139, &CGameOptions::m_nSoundFXVolume, &CExoSound::SetSoundFXVolume},
    {136, 140, &CGameOptions::m_nMusicVolume, &CExoSound::SetMusicVolume},
    {137, 141, &CGameOptions::m_nMovieVolume, nullptr},
    {138, 142, &CGameOptions::m_nVoiceVolume, &CExoSound::SetVoiceVolume},
}};

constexpr int EnvironmentRow = VolumeRows.size();
constexpr uint32_t EnvironmentName = 130047, EnvironmentDescription = 130051;

// Scales 0 to 100 down to 0 to 1, so 45 becomes 0.45. The cast comes before the division, as whole
// numbers would give 0 for everything below 100.
void Preview(const VolumeRow& row, int volume) {
    if (g_pExoSound && row.preview)
        (g_pExoSound->*row.preview)(static_cast<float>(volume) / Loudest);
}

std::array<int, 4> StoredVolumes() {
    std::array<int, 4> volumes;
    std::ranges::transform(VolumeRows, volumes.begin(),
                           [](const VolumeRow& row) { return Options().*row.option; });
    return volumes;
}

// The four names share token 0, so a caller sets it right before it sets the name of that row.
void SetNameToken(int volume) {
    App().m_pTalkTable->SetCustomToken(0, FormatText("%d", volume));
}

} // namespace

CPanelOptionsAudio::CPanelOptionsAudio(CManagerVorlings* manager)
    : SettingsScreen(manager, {"wqk_opt_audio", "ListBoxSliders"}, Help::InDescription,
                     {OptionText::AcceptHelp, OptionText::DiscardHelp, OptionText::ResetHelp})
    , m_volumes(StoredVolumes()) {
    m_acceptSound = GuiSound::Accept;
    LoadDescriptionAndLegend();
    StopLoadFromLayout();
    MakeRoomForRows();

    for (int row = 0; row < EnvironmentRow; ++row) {
        SetNameToken(m_volumes[row]);
        AddName(VolumeRows[row].name, HighRowHeight);
        if (auto* slider = AddCell<CGuiSlider>(m_values, HighRowHeight - m_values.m_nPadding)) {
            slider->SetMaxValue(Loudest);
            slider->SetCurValue(m_volumes[row]);
            // Attached after the starting value is set, so filling the slider can't run
            // OnScrollVal.
            slider->AddEvent(GuiEvent::ValueChanged, this, &CPanelOptionsAudio::OnScrollVal);
        }
    }
    AddName(EnvironmentName, HighRowHeight);
    auto* state = new CGuiLabel;
    CGuiTextParams look = m_description.m_Text.m_Params;
    look.SetAlignment(TextAlignment::Centre);
    state->Initialize({0, 0, m_values.m_InnerExtent.width, HighRowHeight - m_values.m_nPadding}, look, {});
    AddCell(m_values, state);

    ShowRows();
    if (CGuiControl* name = m_names.GetControl(EnvironmentRow); name && name->AsLabel())
        state->m_Text.m_Params.SetColor(name->AsLabel()->m_Text.m_Params.m_Color);
    // Gives m_environmentalFX its first value, and comes after the rows exist because it writes
    // into the cell of the last one.
    SetEnvironmentalFX(EnvironmentalFXEnabled);
}

void CPanelOptionsAudio::OnEnterRow(int row) {
    Describe(row < EnvironmentRow ? VolumeRows[row].description : EnvironmentDescription);
}

void CPanelOptionsAudio::Adjust(int row, int direction, bool held) {
    if (row >= EnvironmentRow) {
        // A held direction is ignored here, or the switch would flip back and forth.
        if (!held)
            SetEnvironmentalFX(!m_environmentalFX);
        return;
    }
    // A fresh press skips the count and acts at once. While held, five calls are swallowed and the
    // sixth moves the volume by one.
    if (held && ++m_nTimeBuffer < RepeatsPerStep)
        return;
    m_nTimeBuffer = 0;
    SetVolume(row, m_volumes[row] + direction);
    Gui().PlayGuiSound(GuiSound::VolumeChange);
}

void CPanelOptionsAudio::OnScrollVal(CGuiControl* slider, long) {
    SetVolume(slider->m_nId, slider->AsSlider()->m_nCurValue);
}

void CPanelOptionsAudio::SetVolume(int row, int volume) {
    // The local takes the clamped value too, so a step up from 100 shows and plays 100, not 101.
    volume = m_volumes[row] = std::clamp(volume, 0, Loudest);
    if (CGuiControl* cell = m_values.GetControl(row); cell && cell->AsSlider())
        cell->AsSlider()->SetCurValue(volume);
    SetNameToken(volume);
    // Sets the same text again, now that the token holds the new number.
    if (CGuiControl* name = m_names.GetControl(row))
        name->AsLabel()->m_Text.m_Params.SetStrRef(VolumeRows[row].name);

    Preview(VolumeRows[row], volume);
    // Runs for the movie row as well, which has no preview of its own.
    if (g_pExoSound)
        g_pExoSound->SetSliderVolume(static_cast<float>(volume) / Loudest);
}

void CPanelOptionsAudio::SetEnvironmentalFX(bool on) {
    m_environmentalFX = on;
    SetValueText(EnvironmentRow, on ? OptionText::On : OptionText::Off);
}

void CPanelOptionsAudio::ShowDefaults() {
    for (int row = 0; row < EnvironmentRow; ++row)
        SetVolume(row, CGameOptions::DefaultVolume);
    SetEnvironmentalFX(true);
    Gui().PlayGuiSound(GuiSound::VolumeChange);
}

bool CPanelOptionsAudio::HasChanges() const {
    // Compares values, so a volume moved away and back again is no change.
    return m_volumes != StoredVolumes() || m_environmentalFX != EnvironmentalFXEnabled;
}

void CPanelOptionsAudio::WriteOptions() {
    for (int row = 0; row < EnvironmentRow; ++row)
        Options().*VolumeRows[row].option = m_volumes[row];
    // This switch lives outside the options object, so it is set and written to the settings
    // separately from SaveToDisk.
    EnvironmentalFXEnabled = m_environmentalFX;
    SettingsSerializer::WriteSetting("Sound", "EnviroFX", m_environmentalFX);
    Options().SaveToDisk();
}

void CPanelOptionsAudio::UndoPreviews() {
    for (const VolumeRow& row : VolumeRows)
        Preview(row, Options().*row.option);
}
