/*
 * Keeps the table of event handlers that panels and controls share, and drops pointers to a
 * control that goes away. Lookups pass over a handler whose target is gone.
 */
#include "gui/CGuiObject.h"

#include "gui/controls/CGuiControl.h"

#include <algorithm>

void CGuiControlEvent::Call(CGuiControl* control, long value) const {
    // Nothing is read after the handler returns, because it may delete the object that holds this
    // record.
    if (IsCallable())
        (target.Get()->*handler)(control, value);
}

void CGuiObject::ForgetControl(CGuiControl* control) {
    // ReleaseMouse is virtual, so a panel also gives up the global capture.
    if (m_pCapturedObject == control)
        ReleaseMouse(control);
    if (m_pMouseOverObject == control)
        m_pMouseOverObject = nullptr;
}

void CGuiObject::AddEvent(GuiEvent id, CGuiObject* target, GuiHandler handler) {
    std::erase_if(m_Events, [id](const CGuiControlEvent& event) { return event.id == id; });
    if (handler)
        m_Events.push_back({target, handler, id});
}

bool CGuiObject::GetEvent(GuiEvent id, CGuiObject** target, GuiHandler* handler) const {
    const CGuiControlEvent* event = FindEvent(id);
    if (target)
        *target = event ? event->target.Get() : nullptr;
    if (handler)
        *handler = event ? event->handler : nullptr;
    return event;
}

const CGuiControlEvent* CGuiObject::FindEvent(GuiEvent id) const {
    const auto found = std::ranges::find(m_Events, id, &CGuiControlEvent::id);
    return found != m_Events.end() && found->IsCallable() ? &*found : nullptr;
}
