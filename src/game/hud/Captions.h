#pragma once

// The labels of a panel that only show what its layout says, and so need no names in the code.

#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiLabel.h"

#include <deque>

class Captions {
public:
    // While the panel loads its layout.
    CGuiLabel& Load(CGuiPanel& panel, const CExoString& tag) {
        CGuiLabel& label = m_labels.emplace_back();
        panel.InitControl(label, tag);
        return label;
    }
    void Load(CGuiPanel& panel, std::initializer_list<const char*> tags) {
        for (const char* tag : tags)
            Load(panel, tag);
    }

private:
    std::deque<CGuiLabel> m_labels;
};

// Lets a label take clicks and taps as a button does, without ever getting the focus.
template <class Owner>
void BindClick(CGuiLabel& label, std::type_identity_t<Owner>* target, GuiHandlerOf<Owner> handler) {
    label.m_nFlags.ignoresMouse = false;
    label.m_nFlags.capturesOnPress = true;
    label.AddEvent(GuiEvent::Click, target, handler);
}
