#pragma once

// Draws the touch controls of the current scheme, inside a GUI layer. The one that a tutorial names blinks.

void DrawTouchControls(float dt);
