#pragma once

// The touch controls of the current scheme, for the GUI that draws them and the fight that reads their
// gestures. Controls are numbered from 0. Boxes are fractions of the screen, y from the bottom.

#include "input/touch/TouchLayout.h"

// The type of control that blinks for a tutorial, or -1; and for how many more seconds.
inline int g_TutorialControl = -1;
inline float g_TutorialControlTime = 0;

// During play the mouse steers. While its pointer is free nevertheless, it can press the controls that pause
// the game and open the menu.
inline bool g_pointerIsFree = false;

// Whether the player plays by touch.
bool AreTouchControlsShown();
// All of them are, to one who plays by touch, and to the free pointer those that it can press.
bool IsTouchControlShown(int n);

// Null past the last control.
const char* GetControlName(int n, float* x0, float* y0, float* x1, float* y1);
// A TouchControlType; -1 past the last control.
int GetControlType(int n);
bool GetControlTouched(int n);
// The picture at rest (0) or while touched (1), or null.
const char* GetControlTexture(int n, int state);

// Gives the controls with this TouchPlacement their box.
void SetControlPlacement(int id, float x1, float y1, float x2, float y2);

// Each returns true once for each gesture. A tap is in pixels, y from the bottom; a swipe is a unit vector, y
// upwards.
bool GetLastCombatTouch(int* x, int* y);
bool GetCombatSwipe(float* x, float* y);
