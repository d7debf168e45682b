#pragma once

// Where the touch controls lie on the screen. The file "controls.txt" lists them, a scheme after the other:
//
//     scheme combat normal              exploration, combat, gui or minigame; normal, left or expert
//     control A 0.86 0.08 0.96 0.26     a type, and its box in fractions of the screen, y from the bottom
//     texture 0 touch_a                 the control's picture at rest (0) or while touched (1)
//     control DPAD_U 0 0 0 0 placement 1    a panel gives this control its box
//
// Of two controls that overlap, the later one is on top. A missing expert scheme is the normal one, and a
// missing left-handed one is its mirror image.

#include <array>
#include <map>
#include <string>
#include <string_view>
#include <vector>

enum class TouchScheme { Exploration, Combat, Gui, Minigame };
enum class TouchVariant { Normal, LeftHanded, Expert };

enum TouchControlType : int {
    TOUCH_A = 0,
    TOUCH_B = 1,
    TOUCH_X = 2,
    TOUCH_Y = 3,
    TOUCH_AX = 4,
    TOUCH_L = 5,
    TOUCH_R = 6,
    TOUCH_BLACK = 7,
    TOUCH_WHITE = 8,
    TOUCH_START = 9,
    TOUCH_BACK = 10,
    TOUCH_DPAD_U = 11,
    TOUCH_DPAD_D = 12,
    TOUCH_DPAD_L = 13,
    TOUCH_DPAD_R = 14,
    TOUCH_LSTICK_SLIDE = 15, // a stick whose middle is where the finger came down
    TOUCH_RSTICK_SLIDE = 16, // dragging turns the camera
    TOUCH_ATTACK_SLIDE = 17, // a tap strikes and picks a target, a swipe evades
    TOUCH_STYLE_SLIDE = 18,  // a swipe presses the direction on the cross
    TOUCH_SAVE = 19,
    TOUCH_HELP = 20,
    TOUCH_TYPE_COUNT,
};

// The places that panels give to controls: the arms of the style cross, and the minimap.
enum TouchPlacement {
    PLACEMENT_LEFT = 0,
    PLACEMENT_UP = 1,
    PLACEMENT_RIGHT = 2,
    PLACEMENT_DOWN = 3,
    PLACEMENT_MINIMAP = 5
};

struct TouchBox {
    float x0, y0, x1, y1;

    bool Contains(float x, float y) const { return x >= x0 && x < x1 && y >= y0 && y < y1; }
};

struct TouchControl {
    const char* Name() const;
    bool IsForPointer() const { return type == TOUCH_START || type == TOUCH_BACK; }

    TouchControlType type;
    TouchBox box;
    int placement = -1;
    std::array<std::string, 2> textures;
};

// Has every variant of every scheme.
using TouchLayout = std::map<std::pair<TouchScheme, TouchVariant>, std::vector<TouchControl>>;

// A line that can't be read is logged and skipped.
TouchLayout ParseTouchLayout(std::string_view text);

// The player's own file, or else the game's, or else a built-in layout.
TouchLayout LoadTouchLayout();
