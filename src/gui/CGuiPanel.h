#pragma once

// The base of every screen, pop-up and overlay: a rectangle with a background and controls.
//
// A derived panel keeps its controls as members. Its constructor calls StartLoadFromLayout, InitControl for
// each control, AddEvent for each handler, and StopLoadFromLayout. Once the panel is added to the manager it
// gets events and is drawn, until SetToBeDeleted.
//
// An event goes to the panel's own handler first, and then to the control concerned: the one under the
// pointer for what the pointer does, and the active one for all else.

#include "core/base/CExoArrayList.h"
#include "core/formats/CResGFF.h"
#include "gui/CGuiEventScheduler.h"
#include "gui/CGuiObject.h"

#include <bitset>
#include <memory>

class CGuiBorder;
class CGuiManager;
class CInputTypeManager;
class CPreventGameFromDrawing;

class CGuiPanel : public CGuiObject {
public:
    enum Removal : uint8_t { KEEP_ME = 0, REMOVE_ME = 1, DELETE_ME = 2 };
    enum RemovalTime : bool { AfterEvent = false, AfterDrawing = true };
    enum Listing : bool { Unlisted = false, Listed = true };

    struct State {
        bool loading = false;
        bool visible = true;
        bool fullScreenBackground = false;
        bool toBeDrawn = true;
        bool deferredRemoval = false;
        Removal removal = KEEP_ME;
        bool drawFirst = false; // below all other panels
        bool forwardToControl = false;
        bool layoutMissing = false;
    };

    explicit CGuiPanel(CGuiManager* manager);
    ~CGuiPanel() override;

    // --- The layout. A panel whose layout is missing or has no area can't be seen, so it takes no input and
    // hides no scene. If it was meant to, it asks the manager to delete it.
    void StartLoadFromLayout(const CResRef& name);
    // A listed control takes the place in the drawing order that its layout ID names.
    void InitControl(CGuiControl& control, const CExoString& tag, Listing listing = Listed);
    void StopLoadFromLayout();
    void ConnectControlMoves();
    void SetBackground(const CResRef& image);

    // --- Controls. The panel doesn't own them.
    void AddControl(CGuiControl* control);
    void RemoveControl(CGuiControl* control);
    void BringControlToFront(CGuiControl* control);
    void SendControlToBack(CGuiControl* control);
    void SetActiveControl(CGuiControl* control, GuiSoundChoice sound) override;
    void ForgetControl(CGuiControl* control) override;
    // Fits all texts to a new size of the display.
    void ResChangeUpdate();

    // --- Input.
    void HandleInputEvent(GuiEvent id, long value) override;
    // A handler of the panel calls this to keep its event from the control.
    void ConsumeEvent() { m_nState.forwardToControl = false; }
    CGuiObject* HitCheckMouse(int x, int y) override;
    void CaptureMouse(CGuiObject* child) override;
    void ReleaseMouse(CGuiObject* child) override;
    bool TakesInput();
    // For a panel that opens unasked, and may come between a press and what it was meant for: buttons that go
    // down before the player can have seen it don't count.
    void IgnoreEarlyPresses() { m_secondsUntilSeen = SecondsToSee; }
    bool IsSeen() const { return m_secondsUntilSeen <= 0; }
    void GrabInput();
    void ReleaseInput();

    // --- The frame.
    void SetExtent(const CGuiExtent& extent) override;
    CGuiPanel* AsCGuiPanel() override { return this; }
    virtual void PostCreation();
    // Hidden controls are only updated.
    virtual void Draw(float dt);
    virtual void Update(float dt);
    virtual void OnPanelAdded() {}
    virtual void OnPanelRemoved() {}
    // Also applies m_bPreventGameDrawing and m_bGrabInput. A panel that is hidden keeps what it holds.
    virtual void SetVisible(bool visible);
    virtual bool GetVisible() { return m_nState.visible; }
    virtual void SetToBeDeleted(RemovalTime time);
    virtual CExoString GetFullScreenBG();
    virtual void DrawBeforeAllControls(float dt) {}
    virtual void DrawAfterAllControls(float dt) {}
    void StartGameDrawing();

    CGuiManager* m_pManager;
    SafePointer<CGuiControl> m_pActiveControl;
    CExoArrayList<CGuiControl*> m_Controls; // back to front, with null in the gaps
    State m_nState;
    uint8_t m_nFullScreenBG = 0; // an index into CGuiManager::FULLSCREEN_BGS
    float m_fAlpha = 1;
    Vector m_Color{};
    std::unique_ptr<CGuiBorder> m_pBackground;
    GuiSound m_nOpenSound = GuiSound::None;
    float m_fSelfDestroyTimer = 0; // seconds; 0 is off
    bool m_bReceiveInputWhenHidden = true;
    uint32_t m_nTutorial = 0; // 0 is none
    CGuiEventScheduler m_EventScheduler;
    bool m_bPreventGameDrawing = false;
    bool m_bGrabInput = false;

protected:
    std::unique_ptr<CResGFF> m_pLayout; // only while loading
    CResList m_ControlsList;

private:
    friend class CGuiManager;

    static constexpr float SecondsToSee = 0.3f;

    bool IsOnScreen() const;
    void DrawControls(float dt);
    void LeaveIfUnusable();
    CGuiControl* ControlConcerned(GuiEvent id);

    std::unique_ptr<CPreventGameFromDrawing> m_pPreventGameFromDrawing;
    std::unique_ptr<CInputTypeManager> m_pInputGrab;
    // The buttons whose last press this panel received, by their events.
    std::bitset<32> m_pressesSeen;
    float m_secondsUntilSeen = 0;
    bool m_askedToLeave = false;
};
