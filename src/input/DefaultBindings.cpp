/*
 * The four tables pair the actions of an input class with what drives them: a mask of pad buttons,
 * or a function that reads a number from the PadState. Rows with a function have 0 for a mask.
 * CXbInput takes the tables when it is constructed and then fills its records from them with each
 * frame's pad. The readers at the top are shared, so a change to one can reach several classes.
 */
#include "input/DefaultBindings.h"

#include <algorithm>

namespace {

using enum ActionBinding::Mode;
namespace Pad = PadButton;

float WithButtons(float stick, const PadState& pad, uint64_t positive, uint64_t negative) {
    // A button counts as a full push: a stick at 0.4 gives 1 with the positive button (1.4,
    // clamped) and -0.6 with the negative one. Both together cancel out and leave 0.4.
    return std::clamp(stick + static_cast<float>(pad.IsDown(positive) - pad.IsDown(negative)), -1.0f, 1.0f);
}

float LeftRight(const PadState& pad) {
    return pad.left.x;
}

float LeftUp(const PadState& pad) {
    return pad.left.y;
}

float LookRight(const PadState& pad) {
    // In play CXbInput has scaled the stick and the drag before this is read, so the sum is an
    // amount to turn in this frame and isn't held to 1.
    return pad.right.x + pad.drag.x;
}

float LookDown(const PadState& pad) {
    // Up is positive on the stick, so the sign is turned for an action that counts downwards.
    return -(pad.right.y + pad.drag.y);
}

float StickOrCrossRight(const PadState& pad) {
    return WithButtons(pad.left.x, pad, Pad::DpadRight, Pad::DpadLeft);
}

float StickOrCrossUp(const PadState& pad) {
    return WithButtons(pad.left.y, pad, Pad::DpadUp, Pad::DpadDown);
}

void AddStyleKeys(ActionBindings& bindings, int firstAction, ActionBinding::Mode mode) {
    // This relies on the actions and the button bits both being consecutive: style 2 pairs
    // firstAction + 2 with FirstStyle << 2.
    for (int style = 0; style < Pad::StyleCount; ++style)
        bindings.push_back({firstAction + style, mode, Pad::FirstStyle << style});
}

} // namespace

ActionBindings CombatBindings() {
    using namespace CombatAction;
    // The cross drives the four style directions here, so movement reads the left stick alone.
    // With StickOrCrossRight, choosing a style would also move the player.
    ActionBindings bindings = {
        {FirstAttack, Button, Pad::A},
        {Block, LastingButton, Pad::B},
        {SecondAttack, Button, Pad::X},
        {Focus, Button, Pad::Y},
        {Chi, Button, Pad::Black},
        {Heal, Button, Pad::White},
        {PreviousTarget, Button, Pad::LeftTrigger},
        {NextTarget, Button, Pad::RightTrigger},
        {Pause, FreshButton, Pad::Start},
        {FreeCamera, Button, Pad::RightThumb},
        {StyleDown, Button, Pad::DpadDown},
        {StyleLeft, Button, Pad::DpadLeft},
        {StyleRight, Button, Pad::DpadRight},
        {StyleUp, Button, Pad::DpadUp},
        {MoveX, Axis, 0, LeftRight},
        {MoveY, Axis, 0, LeftUp},
        {CameraX, Axis, 0, LookRight},
        {CameraY, Axis, 0, LookDown},
    };
    AddStyleKeys(bindings, FirstStyleSlot, CarriedButton); // so that one pressed as a fight begins counts
    return bindings;
}

ActionBindings ExplorationBindings() {
    using namespace ExplorationAction;
    // As in combat, the cross is taken by the styles and movement keeps to the stick.
    // Controllers.cpp has no entry for the walk and page buttons, so a controller doesn't set
    // them. That is why Map, on the left thumb button, and MapKey are separate actions.
    ActionBindings bindings = {
        {Use, Button, Pad::A},
        {Evade, Button, Pad::B},
        {Look, Button, Pad::X | Pad::RightThumb},
        {Focus, Button, Pad::Y},
        {Gesture, Button, Pad::Black},
        {Heal, Button, Pad::White},
        {PreviousSelection, Button, Pad::LeftTrigger},
        {NextSelection, Button, Pad::RightTrigger},
        {Pause, FreshButton, Pad::Start},
        {Map, Button, Pad::LeftThumb},
        {StyleDown, Button, Pad::DpadDown},
        {StyleLeft, Button, Pad::DpadLeft},
        {StyleRight, Button, Pad::DpadRight},
        {StyleUp, Button, Pad::DpadUp},
        {WalkToggle, Button, Pad::Walk},
        {AmuletPage, Button, Pad::Amulet},
        {FollowersPage, Button, Pad::Followers},
        {JournalPage, Button, Pad::Journal},
        {MapKey, Button, Pad::Map},
        {MoveX, Axis, 0, LeftRight},
        {MoveY, Axis, 0, LeftUp},
        {CameraX, Axis, 0, LookRight},
        {CameraY, Axis, 0, LookDown},
    };
    AddStyleKeys(bindings, FirstStyleKey, Button);
    return bindings;
}

ActionBindings GuiBindings() {
    using namespace GuiAction;
    // The wheel is split by its sign: 3 gives 3 for WheelUp and 0 for WheelDown, while -2 gives 0
    // and -2, so WheelDown's value stays negative. The right stick arrives here unscaled, because
    // GetGUIInput passes the pad on without the camera scaling of GetPlayState.
    return {
        {PrimaryButton, Button, Pad::PrimaryPointer},
        {MiddleButton, Button, Pad::MiddlePointer},
        {SecondaryButton, Button, Pad::SecondaryPointer},
        {WheelUp, Steps, 0, [](const PadState& pad) { return static_cast<float>(std::max(pad.wheel, 0)); }},
        {WheelDown, Steps, 0, [](const PadState& pad) { return static_cast<float>(std::min(pad.wheel, 0)); }},
        {Accept, Button, Pad::A},
        {Back, FreshButton, Pad::B}, // so that whoever changes his mind is heard as a screen opens
        {MenuBack, Button, Pad::Back},
        {Black, Button, Pad::Black},
        {Start, Button, Pad::Start},
        {White, Button, Pad::White},
        {Delete, Button, Pad::X},
        {Alternate, Button, Pad::Y},
        {LeftTrigger, Button, Pad::LeftTrigger},
        {RightTrigger, LastingButton, Pad::RightTrigger}, // its release closes what it has opened in a fight
        {Horizontal, Direction, 0, StickOrCrossRight},
        {Vertical, Direction, 0, StickOrCrossUp},
        {RightHorizontal, Direction, 0, [](const PadState& pad) { return pad.right.x; }},
        {RightVertical, Direction, 0, [](const PadState& pad) { return pad.right.y; }},
    };
}

ActionBindings MinigameBindings() {
    using namespace MinigameAction;
    // No style uses the cross here, so it steers along with the left stick. There are no camera
    // rows, so the right stick and drags do nothing in a minigame.
    return {
        {Fire, LastingButton, Pad::A},
        {Bomb, Button, Pad::B},
        {Special, Button, Pad::X},
        {NextSpecial, Button, Pad::Black | Pad::RightTrigger},
        {PreviousSpecial, Button, Pad::White | Pad::LeftTrigger},
        {Pause, Button, Pad::Start},
        {Options, Button, Pad::Back},
        {MoveX, Axis, 0, StickOrCrossRight},
        {MoveY, Axis, 0, StickOrCrossUp},
    };
}
