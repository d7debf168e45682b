/*
 * Checks how controllers get their numbers and how vibration reaches them. Each test runs its body
 * through EXPECT_GAME_PASSES, so the platform and its virtual controllers live in a process of
 * their own. Vibrate sends two motor speeds, and the rumble text of a VirtualController shows
 * which device got them.
 */
#include "RunAsGame.h"
#include "VirtualController.h"
#include "platform/app/Displays.h"
#include "platform/win32/windows.h"

#include <thread>

static DWORD Vibrate(DWORD index, WORD left, WORD right) {
    XINPUT_VIBRATION vibration{left, right};
    return XInputSetState(index, &vibration);
}

TEST(XInput, KeepsAControllerInItsSlotUntilItIsUnplugged) {
    EXPECT_GAME_PASSES([] {
        EXPECT_EQ(Vibrate(0, 1, 1), ERROR_DEVICE_NOT_CONNECTED);
        VirtualController first, second, third;
        EXPECT_EQ(Vibrate(0, 65535, 100), ERROR_SUCCESS);
        EXPECT_EQ(Vibrate(2, 300, 0), ERROR_SUCCESS);
        EXPECT_EQ(first.rumble, "65535 100");
        EXPECT_EQ(second.rumble, "");
        EXPECT_EQ(third.rumble, "300 0");

        // Frees slot 0 while the others keep theirs. Of the new controllers, next takes slot 0 and
        // last takes slot 3; spare finds all four taken and gets nothing.
        first.Unplug();
        EXPECT_EQ(Vibrate(0, 1, 1), ERROR_DEVICE_NOT_CONNECTED);
        VirtualController next, last, spare;
        EXPECT_EQ(Vibrate(0, 7, 8), ERROR_SUCCESS);
        EXPECT_EQ(Vibrate(1, 0, 9), ERROR_SUCCESS);
        EXPECT_EQ(Vibrate(3, 5, 6), ERROR_SUCCESS);
        EXPECT_EQ(next.rumble, "7 8");
        EXPECT_EQ(second.rumble, "0 9");
        EXPECT_EQ(last.rumble, "5 6");
        for (const DWORD index : {4u, 0xFFFFFFFFu})
            EXPECT_EQ(Vibrate(index, 1, 1), ERROR_DEVICE_NOT_CONNECTED);
        EXPECT_EQ(spare.rumble, "");
    });
}

TEST(Controllers, AreNotJustAnyJoystick) {
    EXPECT_GAME_PASSES([] {
        // A wheel with one axis and two buttons is a joystick to SDL, but must not count as a
        // controller.
        ASSERT_GE(SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_WHEEL, 1, 2, 0), 0);
        EXPECT_FALSE(PLXPlat_IsControllerPlugged());
        const VirtualController controller;
        EXPECT_TRUE(PLXPlat_IsControllerPlugged());
    });
}

TEST(XInput, TakesRequestsFromAnyThread) {
    EXPECT_GAME_PASSES([] {
        VirtualController controller;
        std::atomic<bool> done = false;
        std::thread caller([&] {
            EXPECT_EQ(Vibrate(0, 10, 20), ERROR_SUCCESS);
            done = true;
        });
        // The main thread keeps processing events while the other one calls. Joining at once would
        // stop the pump, on which the request may depend.
        while (!done)
            Tovan::Tovan_AppIOS::Inst().ProcessEvents();
        caller.join();
        EXPECT_EQ(controller.rumble, "10 20");
    });
}
