#pragma once

// The pointer, which is the mouse or a finger: where it is, what it did in this frame, and which panel hears
// of it. The one record is CGuiManager::m_MouseInfo, and the manager keeps it up to date.

#include "gui/CGuiExtent.h"
#include "gui/GuiEvents.h"

class CGuiObject;
class CGuiPanel;
struct CActionTrigger;

// MouseX and MouseY (engine/backend/ZyphraWindow.h) before the last update, in pixels of the window.
inline int32_t MouseXold = 0, MouseYold = 0;

class CGuiMouseInfo {
public:
    enum Flag : uint32_t { Primary = 0x1, Middle = 0x2, Secondary = 0x4, WheelTurned = 0x10, Moved = 0x20 };
    enum Modifier : uint32_t { Shift = 0x1, Control = 0x2, Alt = 0x4 };

    CGuiMouseInfo();

    // Without the records of the GUI's input class, only the position is read.
    void Update(const CActionTrigger* triggers);
    // Sends the events of the last update. Before that, a tap in a fight picks its target.
    void DoMouseEvents();

    // Turns a point of the screen into one inside the object.
    static void GetGUILocalCoords(CGuiObject* object, int& x, int& y);
    // Where the pointer is inside the object, or on the screen for null.
    GuiPoint PositionIn(CGuiObject* object) const;

    static void ReleaseMouse(CGuiObject* holder);
    static void ShowMouseCursor();
    static void HideMouseCursor();

    // The panel that gets the pointer's events wherever the pointer goes.
    static inline CGuiObject* g_pMouseCapture = nullptr;

    int32_t m_nX = 0, m_nY = 0;     // in GUI units
    int32_t m_nCenterX, m_nCenterY; // in pixels
    CGuiPanel* m_pTargetPanel = nullptr;
    uint32_t m_nFlags = 0;    // the buttons pressed in this frame, the wheel and the motion
    uint32_t m_nReleased = 0; // the buttons released in this frame
    uint32_t m_nHeld = 0;     // the buttons that were ever held; the GUI never clears these
    int32_t m_nWheel = 0;
    uint32_t m_nModifiers = 0;
    bool m_bPrimaryDown = false;

private:
    // The steps of a double click.
    enum ClickCount : int32_t { NoClick = -1, SecondRelease = 3 };

    void ReadPosition();
    void ReadButtons(const CActionTrigger* triggers);
    void Send(GuiEvent id);
    void SendPrimaryButton();
    void ForgetOldClick();

    uint32_t m_nLastClickTime = 0;
    int32_t m_nClickCount = NoClick;
    const CGuiObject* m_pClickedObject = nullptr; // only compared: it may be gone
};

// Gives a cursor that is shown the game's own shape.
void SetMorvCursor();
