#pragma once

// A list that holds one long text, which scrolls when it doesn't fit. The layout's prototype must be a label.

#include "gui/controls/CGuiListBox.h"

class CGuiLabel;

class DescriptionBox : public CGuiListBox {
public:
    void Show(const CExoString& text);
    void Show(uint32_t strRef);
    // The same with a label of the panel, which the panel must keep hidden, in place of the prototype.
    void ShowIn(CGuiLabel& label, const CExoString& text);

    // The right stick and the page keys scroll the text, whichever control of the panel has the focus. Where
    // lists come first, the page keys turn a list that has it.
    enum class PageKeys { AlwaysText, ListsFirst };
    void BindScrolling(CGuiPanel& panel, PageKeys pageKeys = PageKeys::AlwaysText);
    void OnRStickUp(CGuiControl*, long value) { HandleInputEvent(GuiEvent::Up, value); }
    void OnRStickDown(CGuiControl*, long value) { HandleInputEvent(GuiEvent::Down, value); }
    void Scroll(bool up);
    void HandleInputEvent(GuiEvent id, long value) override;

private:
    void Fill(CGuiLabel& label, const CExoString& text, bool owned);
    void OnPageUp(CGuiControl*, long value) { TurnPage(GuiEvent::PageUp, value); }
    void OnPageDown(CGuiControl*, long value) { TurnPage(GuiEvent::PageDown, value); }
    void TurnPage(GuiEvent direction, long value);

    PageKeys m_pageKeys = PageKeys::AlwaysText;
};
