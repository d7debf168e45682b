/*
 * Sets the brightness with a slider that changes the gamma of the display at once. That live gamma
 * is itself the pending value: HasChanges compares it with the stored one, WriteOptions stores it
 * and UndoPreviews puts the stored one back. Meanwhile three labels cycle through pictures from a
 * table. Draw checks them, and a label whose fades have run out gets its next picture and a new
 * pair of fades.
 */
#include "game/menus/options/CPanelOptionsVideo.h"

#include "core/base/FormatText.h"
#include "core/base/SettingsSerializer.h"
#include "core/math/Scalars.h"
#include "engine/backend/Zyphra.h"
#include "game/Game.h"
#include "game/app/CGameOptions.h"
#include "game/hud/GuiHelpers.h"
#include "game/world/TableRow.h"
#include "platform/win32/runtime/Runtime.h"

namespace {

constexpr uint32_t RowName = 166, RowDescription = 167;
constexpr int Brightest = 100;
constexpr int RepeatsPerStep = 3;

constexpr int ImageColumn = 1;
// Different first times keep the three pictures from changing together.
constexpr std::array<float, 3> FirstPictureSeconds = {2, 7, 11};
constexpr float PictureSeconds = 14;
constexpr float FadeSeconds = 1;

// The inverse of CGameOptions::GammaOfBrightness.
int BrightnessOfGamma(float gamma) {
    constexpr float Half = Brightest / 2, LeastGamma = 0.1f, GammaOverOne = 2;
    // Works in two halves that meet at gamma 1, which gives darkness 1 and brightness 50. Gamma
    // 0.1 gives 100, 0.55 gives 75 and 3 gives 0.
    const float darkness =
        gamma < 1 ? (gamma - LeastGamma) / (1 - LeastGamma) : 1 + (gamma - 1) / GammaOverOne;
    return RoundToInt(Brightest - darkness * Half);
}

} // namespace

CPanelOptionsVideo::CPanelOptionsVideo(CManagerVorlings* manager)
    : SettingsScreen(manager, {"wqk_opt_bright", "ListBoxToggle"}, Help::InDescription,
                     {OptionText::AcceptHelp, OptionText::DiscardHelp, OptionText::ResetHelp}) {
    m_returnPanel = Panel::CustomVideo;
    LoadDescriptionAndLegend();
    InitControl(m_slider, "SliderBright");
    for (size_t index = 0; index < m_screens.size(); ++index)
        InitControl(m_screens[index], FormatText("lScreen%d", index + 1));
    StopLoadFromLayout();

    // The list of values stays empty, and only lends the slider its column.
    m_values.IgnoreMouse();
    m_slider.SetExtent(
        {m_values.m_InnerExtent.left, m_names.m_InnerExtent.top, m_values.m_InnerExtent.width, RowHeight});
    m_slider.m_nFlags.activatesOnHover = false;
    m_slider.SetMaxValue(Brightest);
    m_slider.SetCurValue(BrightnessOfGamma(Options().m_fGamma));
    // Attached after the starting value is set. That value is rounded, so sending it back as gamma
    // could alter the display and look like a change.
    m_slider.AddEvent(GuiEvent::ValueChanged, this, &CPanelOptionsVideo::OnScrollVal);
    AddName(RowName, RowHeight);
    ShowRows();
    InitScreensSetup();
}

void CPanelOptionsVideo::OnEnterRow(int) {
    Describe(RowDescription);
}

void CPanelOptionsVideo::Adjust(int, int direction, bool held) {
    // A press acts at once; while held, every third repeat moves the slider.
    if (held && ++m_nBuffer < RepeatsPerStep)
        return;
    m_nBuffer = 0;
    SetBrightness(m_slider.m_nCurValue + direction);
}

void CPanelOptionsVideo::SetBrightness(int brightness) {
    m_slider.SetCurValue(brightness);
    // Reads the value back from the slider, so the gamma matches what the slider shows and not
    // what was asked for.
    ZypSetGamma(CGameOptions::GammaOfBrightness(m_slider.m_nCurValue));
}

void CPanelOptionsVideo::ShowDefaults() {
    SetBrightness(CGameOptions::DefaultBrightness);
}

bool CPanelOptionsVideo::HasChanges() const {
    return ZypGetGamma() != Options().m_fGamma;
}

void CPanelOptionsVideo::WriteOptions() {
    Options().m_fGamma = ZypGetGamma();
    // The settings hold the brightness from 0 to 100, worked out from the gamma stored just above.
    SettingsSerializer::WriteSetting("Render", "Brightness", BrightnessOfGamma(Options().m_fGamma));
}

void CPanelOptionsVideo::UndoPreviews() {
    ZypSetGamma(Options().m_fGamma);
}

void CPanelOptionsVideo::ShowNextPicture(CGuiLabel& screen) {
    // An empty table leaves the label as it is and avoids a remainder by zero. The three labels
    // share one counter, so they take successive rows: with 5 pictures, a counter of 7 gives row 2
    // and the next label gets row 3.
    if (const int pictures = RowCount(RulesTable::Pictures); pictures > 0)
        screen.m_Border.m_Params.SetFillImage(
            TableRow(RulesTable::Pictures, m_nextPicture++ % pictures).Text(ImageColumn));
}

void CPanelOptionsVideo::InitScreensSetup() {
    // A random start, so the panel doesn't open with the same pictures each time.
    m_nextPicture = rand_wincompatible();
    for (size_t index = 0; index < m_screens.size(); ++index) {
        ShowNextPicture(m_screens[index]);
        m_screens[index].m_EventScheduler.AddEventFade(1, 0, FadeStep, FadeSeconds,
                                                       FirstPictureSeconds[index], GuiEventType::Replace);
    }
}

// A picture changes while it is invisible.
void CPanelOptionsVideo::CheckScreenScroll() {
    for (CGuiLabel& screen : m_screens) {
        CGuiEventScheduler& fades = screen.m_EventScheduler;
        // While fades are pending the picture is still showing or about to, so it must not be
        // changed.
        if (fades.GetNumPendingEvents() > 0)
            continue;
        fades.AddEventFade(0, 1, FadeStep, FadeSeconds, FadeSeconds, GuiEventType::Replace);
        // Appended, since replacing would throw away the fade-in queued just above. Both fades
        // must run out before the picture changes again.
        fades.AddEventFade(1, 0, FadeStep, FadeSeconds, PictureSeconds, GuiEventType::Append);
        ShowNextPicture(screen);
    }
}

void CPanelOptionsVideo::Draw(float dt) {
    CGuiPanel::Draw(dt);
    // Checking after each draw keeps the cycle going without a timer of its own.
    CheckScreenScroll();
}
