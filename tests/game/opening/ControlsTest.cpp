/*
 * Drives the lamp's controls frame by frame with window messages, key events and a virtual
 * controller, and measures how far the lamp turns. The turning it settles into when left alone is
 * the yardstick for the rest, so each kind of input is followed by a long pause before the next
 * measurement.
 */
#include "game/opening/Controls.h"
#include "platform/RunAsGame.h"
#include "platform/VirtualController.h"

#include <cmath>

namespace {

constexpr double Frame = 1 / 60.0;

// How far the lamp turns within some frames.
float Turn(Controls& controls, Turning& turning, int frames = 20) {
    float sum = 0;
    for (int i = 0; i < frames; ++i) {
        const float before = turning.Pose().turn;
        controls.Move(turning, Frame);
        // Takes the short way round when the angle wraps: from 6.2 to 0.1 the plain difference is
        // -6.1, but the remainder is about 0.18.
        sum += std::remainder(turning.Pose().turn - before, 6.2831853F);
    }
    return sum;
}

void HoldKey(SDL_Scancode key, bool down) {
    SDL_Event event{};
    event.type = down ? SDL_KEYDOWN : SDL_KEYUP;
    event.key.state = down;
    event.key.keysym.scancode = key;
    SDL_PushEvent(&event);
}

} // namespace

TEST(Controls, TurnTheLampWithPointerKeysAndController) {
    EXPECT_GAME_PASSES([] {
        // A window without the focus would keep the controller from being heard.
        const HWND window = GetDesktopWindow();
        Controls controls;
        Turning turning;
        // Ten seconds at 60 frames each, so that the speed has settled before it is measured.
        Turn(controls, turning, 600);
        const float alone = Turn(controls, turning);
        EXPECT_GT(alone, 0) << "it turns by itself";

        controls.Handle(WM_LBUTTONDOWN, MK_LBUTTON, MAKELPARAM(400, 200), window);
        controls.Handle(WM_MOUSEMOVE, MK_LBUTTON, MAKELPARAM(300, 200), window);
        EXPECT_LT(Turn(controls, turning, 60), 0) << "dragged to the left";
        EXPECT_NEAR(Turn(controls, turning), 0, alone / 10) << "held still";
        controls.Handle(WM_LBUTTONUP, 0, MAKELPARAM(300, 200), window);
        Turn(controls, turning, 600);

        HoldKey(SDL_SCANCODE_RIGHT, true);
        EXPECT_GT(Turn(controls, turning), 4 * alone);
        HoldKey(SDL_SCANCODE_RIGHT, false);
        Turn(controls, turning, 600);
        EXPECT_NEAR(Turn(controls, turning), alone, alone / 2) << "left to itself again";

        VirtualController controller;
        controller.Move(SDL_CONTROLLER_AXIS_LEFTX, -32768);
        EXPECT_LT(Turn(controls, turning), -4 * alone);
        // Unplugged with the stick still fully to the left, which must not go on turning the lamp.
        controller.Unplug();
        Turn(controls, turning, 600);
        EXPECT_GT(Turn(controls, turning), 0);
    });
}
