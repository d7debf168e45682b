#pragma once

// What panels and controls share: a rectangle, a name, a part in the pointer's capture, and handlers for
// events.
//
// A handler is a member function of any GUI object, and takes the control concerned and the event's value:
//
//     m_ButtonOk.AddEvent({GuiEvent::Accept, GuiEvent::Click}, this, &CPanelStore::OnBuy);
//
// It may delete any panel or control, except that a handler of FocusIn or FocusOut only marks its own panel
// for deletion. A handler whose object has been deleted is no longer called.

#include "core/base/CExoString.h"
#include "core/base/SafePointer.h"
#include "gui/CGuiExtent.h"
#include "gui/GuiEvents.h"

#include <initializer_list>
#include <type_traits>
#include <vector>

class CGuiControl;
class CGuiListBox;
class CGuiObject;
class CGuiPanel;

using GuiHandler = void (CGuiObject::*)(CGuiControl*, long);

template <class Owner>
using GuiHandlerOf = void (Owner::*)(CGuiControl*, long);

struct CGuiControlEvent {
    bool IsCallable() const { return target.Get() && handler; }
    void Call(CGuiControl* control, long value) const;

    SafePointer<CGuiObject> target;
    GuiHandler handler = nullptr;
    GuiEvent id{};
};

class CGuiObject : public SafePointerList<CGuiObject> {
public:
    CGuiObject() = default;
    CGuiObject(const CGuiObject&) = delete;
    CGuiObject& operator=(const CGuiObject&) = delete;
    virtual ~CGuiObject() = default;

    virtual void SetExtent(const CGuiExtent& extent) { m_Extent = extent; }
    virtual void SetActiveControl(CGuiControl* control, GuiSoundChoice sound) {}
    virtual CGuiPanel* AsCGuiPanel() { return nullptr; }
    virtual CGuiListBox* AsCGuiListBox() { return nullptr; }
    virtual CGuiControl* AsCGuiControl() { return nullptr; }
    virtual void HandleInputEvent(GuiEvent id, long value) {}
    virtual void CaptureMouse(CGuiObject* child) { m_pCapturedObject = child; }
    virtual void ReleaseMouse(CGuiObject* child) { m_pCapturedObject = nullptr; }
    // The point is in the coordinates of the extent.
    virtual CGuiObject* HitCheckMouse(int x, int y) { return m_Extent.Contains(x, y) ? this : nullptr; }
    // A control whose parent this is, is being destroyed.
    virtual void ForgetControl(CGuiControl* control);

    // An event has one handler at most: a later one replaces it, and a null one removes it.
    void AddEvent(GuiEvent id, CGuiObject* target, GuiHandler handler);
    template <class Owner>
    void AddEvent(GuiEvent id, std::type_identity_t<Owner>* target, GuiHandlerOf<Owner> handler) {
        AddEvent(id, target, static_cast<GuiHandler>(handler));
    }
    template <class Owner>
    void AddEvent(std::initializer_list<GuiEvent> ids, std::type_identity_t<Owner>* target,
                  GuiHandlerOf<Owner> handler) {
        for (const GuiEvent id : ids)
            AddEvent(id, target, handler);
    }
    // Either output may be null. Both are cleared for an event without a handler.
    bool GetEvent(GuiEvent id, CGuiObject** target, GuiHandler* handler) const;

    CGuiExtent m_Extent;
    CGuiObject* m_pCapturedObject = nullptr;  // the child that holds the pointer
    CGuiObject* m_pMouseOverObject = nullptr; // the child that the last hit test found
    CExoString m_sName;

protected:
    // Null without a handler that can be called.
    const CGuiControlEvent* FindEvent(GuiEvent id) const;

private:
    std::vector<CGuiControlEvent> m_Events;
};
