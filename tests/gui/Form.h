/*
 * Gives tests a real panel to drive, loaded from a baked layout, together with the fixture that
 * opens it. FormTest adds the font, the layout and the picture first, and Open then makes a Form
 * and hands it to the manager. The handlers write presses and slider values into one string in the
 * order they arrive, and count other events apart, so a test acts on the bench and then reads what
 * was heard.
 */
#pragma once

// A panel with one of each control that takes input, which notes what its handlers hear.

#include "gui/PanelBench.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/controls/CGuiListBox.h"
#include "gui/controls/CGuiProgressBar.h"
#include "gui/controls/CGuiSlider.h"
#include "kit/formats/Image.h"

// The panel lies at (100, 50). The list's rows begin at (330, 70) on the screen: five are in view, each 20 high. Its
// scroll bar lies left of them, from x = 300 and y = 60 to 180, with arrows of 8.
inline constexpr char FormScreen[] = R"(
style framed
    corner dot
    edge dot
    frame 10
style button
    kind button
    picture dot
    text "Go"
style toggle button
    kind toggle
style slider
    kind slider
    thumb dot
    maximum 10
style bar
    kind bar
    maximum 100
    progress
        fill dot tile
style list
    kind list
    border framed
    scrollbar
        width 20
        side left
        arrow dot
        thumb dot
    item button
        height 20

panel 100 50 400 300
    border framed
button First  10 10 100 20
button Hidden 10 40 100 20
toggle Toggle 10 70 100 20
slider Slider 10 100 108 20
bar    Bar    10 130 100 10
list   List   200 10 150 120
column First Hidden Toggle Slider List
)";

class Form : public CGuiPanel {
public:
    explicit Form(CGuiManager* manager, const CResRef& layout = "form")
        : CGuiPanel(manager) {
        // Controls can be initialised by tag only between this call and StopLoadFromLayout. Their
        // handlers and the list's rows come after that, when the controls have their extents and
        // the list has its prototype.
        StartLoadFromLayout(layout);
        const std::pair<CGuiControl*, const char*> controls[] = {{&first, "First"},   {&hidden, "Hidden"}, {&toggle, "Toggle"},
                                                                 {&slider, "Slider"}, {&bar, "Bar"},       {&list, "List"}};
        for (const auto& [control, tag] : controls)
            InitControl(*control, tag);
        StopLoadFromLayout();
        hidden.m_nFlags.visible = false;
        first.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &Form::OnPress);
        slider.AddEvent(GuiEvent::ValueChanged, this, &Form::OnValue);
        // The panel hears of a new value first, and would otherwise pass it on to its active control.
        AddEvent(GuiEvent::ValueChanged, this, &Form::OnUnwanted);
        // Twenty rows of 20 need 400 in height where 100 are in view, so the list has to scroll.
        Fill(20);
        SetActiveControl(&first, Silently);
    }

    void Fill(int count) {
        const CGuiButton* prototype = list.GetProtoItem<CGuiButton>();
        std::vector<CGuiControl*> rows;
        // A layout whose list has no prototype gets no rows, instead of a null one being copied.
        for (int index = 0; prototype && index < count; ++index) {
            auto* row = new CGuiButton;
            row->Initialize(prototype->m_Extent, prototype);
            row->m_sName = CExoString(index);
            row->AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &Form::OnPress);
            // Releases of the mouse are counted apart from presses, so they don't show up in the
            // string.
            row->AddEvent({GuiEvent::LeftButtonUp}, this, &Form::OnAnything);
            rows.push_back(row);
        }
        list.AddControls(rows, {});
    }

    void OnPress(CGuiControl* control, long value) {
        // The same handler serves both Accept and Click, and values that aren't a press are
        // dropped before they are noted.
        if (!IsPress(value))
            return;
        heard += control->m_sName.CStr() + std::string(" ");
        // The function is copied before it is called, so an action may replace onPress, or even
        // delete the form, without destroying the code that is running.
        if (const auto action = onPress)
            action();
    }
    // Pressing First and then moving the slider to 4 reads "First =4 ".
    void OnValue(CGuiControl*, long value) { heard += "=" + std::to_string(value) + " "; }
    void OnAnything(CGuiControl*, long) { ++otherEvents; }
    void OnUnwanted(CGuiControl*, long) { ConsumeEvent(); }
    void OnClose(CGuiControl*, long) {
        ConsumeEvent();
        // The form goes after the event, not within it, because its own handler is still running
        // here.
        SetToBeDeleted(AfterEvent);
    }

    // Empties the string as it is read, so the next check hears only what came later.
    std::string TakeHeard() { return std::exchange(heard, {}); }

    CGuiButton first, hidden;
    CGuiButtonToggle toggle;
    CGuiSlider slider;
    CGuiProgressBar bar;
    CGuiListBox list;
    std::string heard;
    int otherEvents = 0;
    std::function<void()> onPress;
};

class FormTest : public testing::Test {
protected:
    FormTest() {
        bench.AddFont("fnt_console");
        bench.AddSources({{"screens/form.screen", FormScreen}, {"screens/dot.tga", kit::ToText(kit::WriteTga(Dot()))}});
    }

    // The manager owns it.
    Form& Open(int flags = PanelFlag::Modal, const CResRef& layout = "form") {
        auto* form = new Form(&bench.manager, layout);
        bench.manager.AddPanel(form, flags, WithSound);
        return *form;
    }

    PanelBench bench;

private:
    // Plain white, so that a colour set on a control or panel appears unchanged.
    static kit::Image Dot() { return {8, 8, 24, kit::Bytes(8 * 8 * 3, std::byte{0xFF})}; }
};
