/*
 * Puts one text into a list box as a single label and scrolls it. Show makes the label from the
 * list's prototype, while ShowIn borrows one from the caller; both clear the list and leave sizing
 * and adding to Fill. Bound panel events and Scroll all end in HandleInputEvent, which sets the
 * speed of repetition before the list acts.
 */
#include "game/hud/DescriptionBox.h"

#include "game/hud/GuiHelpers.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiLabel.h"

void DescriptionBox::Show(uint32_t strRef) {
    Show(FetchText(strRef));
}

void DescriptionBox::Show(const CExoString& text) {
    ClearItems();
    if (const auto* prototype = GetProtoItem<CGuiLabel>()) {
        auto* label = new CGuiLabel;
        label->Initialize(prototype->m_Extent, prototype);
        Fill(*label, text, true);
    }
}

void DescriptionBox::ShowIn(CGuiLabel& label, const CExoString& text) {
    ClearItems();
    Fill(label, text, false);
}

void DescriptionBox::Fill(CGuiLabel& label, const CExoString& text, bool owned) {
    const int width = m_InnerExtent.width - 2 * m_nPadding; // as the list will place it
    // The width must be set before the text is measured, because the height depends on where the
    // lines break.
    label.SetExtent({0, 0, width, m_Extent.height});
    label.m_Text.m_Params.SetText(text);
    // An empty text still gets a height of at least 1.
    Resize(label, width, std::max(HeightOfText(label.m_Text), 1));
    AddSingleControl(&label, {.ownItems = owned});
    m_nListFlags.oversizedMarker = label.m_Extent.height > m_Extent.height;
    // The first push would else only select the text, and not scroll it.
    SetSelectedControl(0, Silently);
}

void DescriptionBox::BindScrolling(CGuiPanel& panel, PageKeys pageKeys) {
    m_pageKeys = pageKeys;
    panel.AddEvent(GuiEvent::RightStickUp, this, &DescriptionBox::OnRStickUp);
    panel.AddEvent(GuiEvent::RightStickDown, this, &DescriptionBox::OnRStickDown);
    panel.AddEvent(GuiEvent::PageUp, this, &DescriptionBox::OnPageUp);
    panel.AddEvent(GuiEvent::PageDown, this, &DescriptionBox::OnPageDown);
}

void DescriptionBox::Scroll(bool up) {
    HandleInputEvent(up ? GuiEvent::Up : GuiEvent::Down, up ? GuiPress : -GuiPress);
    ClearAutoScroll();
}

void DescriptionBox::HandleInputEvent(GuiEvent id, long value) {
    constexpr float SecondsPerLine = 0.1f, SecondsPerPage = 0.25f; // while a key is held
    // Set anew for each event, so a held page key repeats more slowly than a line key.
    m_fRepeatInterval = id == GuiEvent::PageUp || id == GuiEvent::PageDown ? SecondsPerPage : SecondsPerLine;
    CGuiListBox::HandleInputEvent(id, value);
}

void DescriptionBox::TurnPage(GuiEvent direction, long value) {
    if (CGuiPanel* panel = FindPanel()) {
        CGuiControl* focus = panel->m_pActiveControl;
        // Only another list that has the focus goes before the text, and only in this mode.
        // Otherwise the event is consumed, so that the panel doesn't pass it on as well.
        if (m_pageKeys == PageKeys::ListsFirst && focus && focus != this && focus->AsListBox())
            return; // The panel hands the event on to it.
        panel->ConsumeEvent();
    }
    HandleInputEvent(direction, value);
}
