/*
 * Gives the GUI and the fight a plain view of TouchTracker, which owns the controls and the
 * gestures. A control's number is its index in the list for the current scheme and variant, so it
 * may mean another control once either changes. Numbers out of range are caught in FindControl.
 */
#include "input/touch/TouchControls.h"

#include "engine/FrameGlobals.h"
#include "input/LastDevice.h"
#include "input/touch/TouchTracker.h"

static const TouchControl* FindControl(int n) {
    const auto& controls = TouchTracker::Instance().Controls();
    return n >= 0 && n < std::ssize(controls) ? &controls[n] : nullptr;
}

bool AreTouchControlsShown() {
    return g_lastInputDevice == InputDevice::Touch;
}

bool IsTouchControlShown(int n) {
    const TouchControl* control = FindControl(n);
    return control && (AreTouchControlsShown() || (g_pointerIsFree && control->IsForPointer()));
}

const char* GetControlName(int n, float* x0, float* y0, float* x1, float* y1) {
    const TouchControl* control = FindControl(n);
    if (!control)
        return nullptr;
    *x0 = control->box.x0;
    *y0 = control->box.y0;
    *x1 = control->box.x1;
    *y1 = control->box.y1;
    return control->Name();
}

int GetControlType(int n) {
    const TouchControl* control = FindControl(n);
    return control ? control->type : -1;
}

bool GetControlTouched(int n) {
    const TouchControl* control = FindControl(n);
    // Touches are compared by type, so two controls of one type both count as touched.
    return control && TouchTracker::Instance().IsTouched(control->type);
}

const char* GetControlTexture(int n, int state) {
    const TouchControl* control = FindControl(n);
    if (!control || state < 0 || state >= std::ssize(control->textures) || control->textures[state].empty())
        return nullptr;
    return control->textures[state].c_str();
}

void SetControlPlacement(int id, float x1, float y1, float x2, float y2) {
    for (TouchControl& control : TouchTracker::Instance().Controls())
        if (id >= 0 && control.placement == id)
            control.box = {x1, y1, x2, y2};
}

bool GetLastCombatTouch(int* x, int* y) {
    // Taking the tap also clears it. Its fractions become pixels here: 0.5 across a screen 1920
    // wide gives 960. Without a tap, x and y stay as they were.
    const auto tap = TouchTracker::Instance().TakeCombatTap();
    if (tap) {
        *x = static_cast<int>(tap->x * static_cast<float>(g_nScreenWidth));
        *y = static_cast<int>(tap->y * static_cast<float>(g_nScreenHeight));
    }
    return tap.has_value();
}

bool GetCombatSwipe(float* x, float* y) {
    const auto swipe = TouchTracker::Instance().TakeCombatSwipe();
    if (swipe) {
        *x = swipe->x;
        *y = swipe->y;
    }
    return swipe.has_value();
}
