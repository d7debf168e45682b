/*
 * Holds the common behaviour of controls: loading from a layout, turning raw pointer events into
 * focus changes and clicks, and finding the panel that plays sounds. HandleInputEvent first lets
 * an event move the focus, then lets pointer events capture or release the mouse, and last calls
 * the bound handler. The capture is kept in the parent, so a press and its release meet there.
 * Handlers that run on the way may delete the control.
 */
#include "gui/controls/CGuiControl.h"

#include "gui/CGuiManager.h"
#include "gui/CGuiPanel.h"
#include "gui/LayoutFields.h"
#include "gui/controls/CGuiListBox.h"

#include <utility>

// The list is moved into a temporary before anything is destroyed, so whatever a destructor adds
// lands in the fresh list and waits for the next pass.
void EmptyGuiDeleteList() {
    // A control that is deleted may add its own rows.
    while (!g_guiDeleteList.empty())
        std::exchange(g_guiDeleteList, {}).clear();
}

CGuiControl::~CGuiControl() {
    if (m_pParent)
        m_pParent->ForgetControl(this);
}

// The first element with the tag wins. The parent is set even when nothing is found, and the rest
// of the control then stays as it was.
bool CGuiControl::Load(CGuiObject* parent, CResGFF* layout, CResList& controls, const CExoString& tag) {
    m_pParent = parent;
    const uint32_t count = layout ? layout->GetListCount(&controls) : 0;
    for (uint32_t index = 0; index < count; ++index) {
        CResStruct element;
        if (layout->GetListElement(&element, &controls, index) &&
            LayoutFields(layout, element).Text("TAG") == tag) {
            Load(layout, element);
            return true;
        }
    }
    return false;
}

bool CGuiControl::Load(CGuiObject* parent, CResGFF* layout, CResStruct& owner, const CExoString& name) {
    m_pParent = parent;
    auto fields = layout ? LayoutFields(layout, owner).FindStruct(name.CStr()) : std::nullopt;
    if (fields)
        Load(layout, *fields);
    return fields.has_value();
}

void CGuiControl::Load(CResGFF* layout, CResStruct& fields) {
    CGuiExtent extent = m_Extent;
    extent.Load(layout, fields);
    SetExtent(extent);
    m_nId = LayoutFields(layout, fields).Int("ID", NoId);
    m_nObj6VertexPoly = LayoutFields(layout, fields).Byte("Obj_6VertexPoly");
}

void CGuiControl::HandleInputEvent(GuiEvent id, long value) {
    // This turns null when the control is deleted, which a click inside FollowPointer can cause,
    // so it is tested again before the handler is looked up.
    const SafePointer<CGuiControl> self = this;
    if (value != 0)
        FollowFocus(id);
    const bool goesOn = self && (!IsRawPointerEvent(id) || !m_pParent || FollowPointer(id, value));
    if (goesOn && self)
        CallHandler(id, value);
}

void CGuiControl::CallHandler(GuiEvent id, long value) {
    if (const CGuiControlEvent* event = FindEvent(id)) {
        m_nLastEventId = id;
        m_nLastEventValue = value;
        event->Call(this, value);
    }
}

void CGuiControl::FollowFocus(GuiEvent id) {
    if (id == GuiEvent::FocusIn || id == GuiEvent::FocusOut)
        SetActive(id == GuiEvent::FocusIn);
    else if (id == GuiEvent::Click && m_nFlags.activatesOnClick && m_pParent)
        m_pParent->SetActiveControl(this, WithSound);
    else if (id == GuiEvent::Click && m_nFlags.activatesOnClick)
        SetActive(true);
}

// Needs a parent, which the caller has checked. False keeps the event from its handler, and only a
// press can give it.
bool CGuiControl::FollowPointer(GuiEvent id, long value) {
    const bool isCaptured = m_pParent->m_pCapturedObject && m_pParent->m_pCapturedObject->AsCGuiControl();
    if (isCaptured && id == GuiEvent::LeftButtonUp && m_nFlags.capturesOnPress)
        FinishPress(value);
    else if (!isCaptured && id == GuiEvent::LeftButtonDown && m_nFlags.capturesOnPress)
        return CaptureOnPress();
    else if (!isCaptured && id == GuiEvent::MouseMove && m_nFlags.activatesOnHover)
        ActivateOnHover();
    return true;
}

bool CGuiControl::CaptureOnPress() {
    CGuiListBox* list = ParentList() ? ParentList() : AsListBox();
    const bool needsFullView = list && list->m_bFullyVisibleOnly && !AsScrollBar();
    // In a list of fully visible rows, one that is cut off isn't captured, so no click follows.
    // The press handler is held back there even for a row in full view.
    if (!needsFullView || list->IsControlFullyInView(this))
        m_pParent->CaptureMouse(this);
    return !needsFullView;
}

void CGuiControl::FinishPress(long value) {
    // The capture ends before the click, whose handler may delete the control.
    m_pParent->ReleaseMouse(this);
    if (const GuiPoint pointer = PointerPosition(); HitCheckMouse(pointer.x, pointer.y))
        return HandleInputEvent(GuiEvent::Click, value);

    // The pointer has left, and whatever it is over now hears of it.
    if (CGuiControl* list = m_pParent->AsCGuiControl()) {
        const GuiPoint pointer = list->PointerPosition();
        list->HitCheckMouse(pointer.x, pointer.y);
    }
    m_pParent->HandleInputEvent(GuiEvent::MouseMove, value);
}

void CGuiControl::ActivateOnHover() {
    if (CGuiListBox* list = ParentList())
        list->SelectFromPointer(this);
    else
        m_pParent->SetActiveControl(this, WithSound);
}

// A press on a button in a list climbs up: the list stores the button and asks its own parent to
// capture the list.
void CGuiControl::CaptureMouse(CGuiObject* child) {
    m_pCapturedObject = child;
    if (m_pParent)
        m_pParent->CaptureMouse(this);
}

void CGuiControl::ReleaseMouse(CGuiObject*) {
    m_pCapturedObject = nullptr;
    if (m_pParent)
        m_pParent->ReleaseMouse(this);
}

CGuiObject* CGuiControl::HitCheckMouse(int x, int y) {
    return m_nFlags.ignoresMouse ? nullptr : CGuiObject::HitCheckMouse(x, y);
}

void CGuiControl::IgnoreMouse() {
    m_nFlags.ignoresMouse = true;
    m_nFlags.capturesOnPress = m_nFlags.activatesOnHover = m_nFlags.activatesOnClick = false;
}

GuiPoint CGuiControl::PointerPosition() {
    CGuiListBox* list = ParentList();
    if (!list)
        return CGuiManager::m_MouseInfo.PositionIn(m_pParent);
    // A list's scroll bar is placed like the list itself, and its rows are placed in its item area.
    const GuiPoint point = list->PointerPosition();
    // With the list's pointer at 30, 50 and its item area at 10, 5 a row gets 20, 45.
    return AsScrollBar() ? point
                         : GuiPoint{point.x - list->m_InnerExtent.left, point.y - list->m_InnerExtent.top};
}

CGuiPanel* CGuiControl::FindPanel() {
    // A row's parent is its list, so the panel is one step further up.
    CGuiObject* holder = ParentList() ? ParentList()->m_pParent : m_pParent;
    return holder ? holder->AsCGuiPanel() : nullptr;
}

void CGuiControl::PlaySound(GuiSound sound) {
    if (CGuiPanel* panel = FindPanel(); panel && panel->m_pManager)
        panel->m_pManager->PlayGuiSound(sound);
}
