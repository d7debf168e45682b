#pragma once

// The base of all that a panel or a list holds. A control turns the raw events into focus, capture and
// clicks, and then calls the handler that is bound to the event.

#include "gui/CGuiEventScheduler.h"
#include "gui/CGuiObject.h"

#include <memory>

class CGuiButton;
class CGuiButtonToggle;
class CGuiLabel;
class CGuiLabelHilight;
class CGuiLabelScrolling;
class CGuiNavigable;
class CGuiProgressBar;
class CGuiScrollBar;
class CGuiSlider;
struct CResList;

enum class GuiDirection { Up = 0, Left = 1, Down = 2, Right = 3 };

class CGuiControl : public CGuiObject {
public:
    static constexpr int32_t NoId = -1;

    struct Flags {
        bool active = false; // has the focus
        bool visible = true;
        bool ignoresMouse = false;
        bool capturesOnPress = true; // and so clicks on the release
        bool activatesOnHover = true;
        bool activatesOnClick = false;
    };

    ~CGuiControl() override;

    // These two set the parent, and load the control from the element with that TAG or from the struct of
    // that name. They are false when there is none. The layout may be null.
    bool Load(CGuiObject* parent, CResGFF* layout, CResList& controls, const CExoString& tag);
    bool Load(CGuiObject* parent, CResGFF* layout, CResStruct& owner, const CExoString& name);
    virtual void Load(CResGFF* layout, CResStruct& fields);

    void HandleInputEvent(GuiEvent id, long value) override;
    // The capture climbs through the parents to the panel.
    void CaptureMouse(CGuiObject* child) override;
    void ReleaseMouse(CGuiObject* child) override;
    CGuiObject* HitCheckMouse(int x, int y) override;
    // Of all flags about the pointer, this leaves only `ignoresMouse` set.
    void IgnoreMouse();

    virtual int GetIdealHeight() { return m_Extent.height; }
    virtual void Draw(float dt) { Update(dt); }
    virtual void Update(float dt) { m_EventScheduler.Update(this, dt); }
    virtual void SetActive(bool active) { m_nFlags.active = active; }
    // Where the focus lands when it is sent to this control, or on from it.
    virtual CGuiControl* GetNextValidControl(GuiDirection) { return m_nFlags.visible ? this : nullptr; }
    // Fits the texts to a new size of the display.
    virtual void ResChangeUpdate() {}

    CGuiControl* AsCGuiControl() override { return this; }
    virtual CGuiNavigable* AsNavigable() { return nullptr; }
    virtual CGuiLabel* AsLabel() { return nullptr; }
    virtual CGuiLabelHilight* AsLabelHilight() { return nullptr; }
    virtual CGuiButton* AsButton() { return nullptr; }
    virtual CGuiButtonToggle* AsButtonToggle() { return nullptr; }
    virtual CGuiSlider* AsSlider() { return nullptr; }
    virtual CGuiProgressBar* AsProgressBar() { return nullptr; }
    virtual CGuiScrollBar* AsScrollBar() { return nullptr; }
    virtual CGuiListBox* AsListBox() { return nullptr; }
    virtual CGuiLabelScrolling* AsLabelScrolling() { return nullptr; }

    // Where the pointer is, in the coordinates of this control's extent.
    GuiPoint PointerPosition();

    SafePointer<CGuiObject> m_pParent; // a panel or a list
    Flags m_nFlags;
    GuiEvent m_nLastEventId{}; // of the last event that reached a handler
    long m_nLastEventValue = 0;
    int32_t m_nId = NoId; // In a list this is the row's index.
    GuiSound m_nSound = GuiSound::Accept;
    GuiSound m_nSelectSound = GuiSound::Move;
    int64_t m_nUserData = 0; // the owner's, such as the key of a row
    int32_t m_nObj6VertexPoly = 0;
    CGuiEventScheduler m_EventScheduler;

protected:
    // Null for a control that is in no panel, neither by itself nor through its list.
    CGuiPanel* FindPanel();
    void PlaySound(GuiSound sound);
    void CallHandler(GuiEvent id, long value);

private:
    CGuiListBox* ParentList() { return m_pParent ? m_pParent->AsCGuiListBox() : nullptr; }
    void FollowFocus(GuiEvent id);
    // False when the event ends here.
    bool FollowPointer(GuiEvent id, long value);
    bool CaptureOnPress();
    void FinishPress(long value);
    void ActivateOnHover();
};

// Controls that are deleted at the end of the manager's next Draw, since one of their handlers may be
// running.
inline std::vector<std::unique_ptr<CGuiControl>> g_guiDeleteList;
void EmptyGuiDeleteList();
