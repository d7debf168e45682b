/*
 * Starts SDL and then PLX_Display, which has to happen before the device list is first asked for,
 * and checks what the list has stored about the one display.
 */
#include "platform/opengl/DisplayDevices.h"

#include <gtest/gtest.h>

#include <SDL_video.h>

#include "platform/app/Displays.h"
#include "platform/app/Sdl.h"

TEST(DisplayDevices, AreProbedOnAContextOfTheirOwn) {
    PLX::SDL::Init();
    PLX::PLX_Display::Init();
    const CPLXDisplayDeviceList& list = CPLXDisplayDeviceList::Instance();
    ASSERT_EQ(list.GetAdapterCount(), 1);

    const PLXDisplay_t& display = list.GetDisplay(0);
    EXPECT_STREQ(display.deviceName, "\\\\.\\DISPLAY1");
    EXPECT_STREQ(display.description, display.glCaps.renderer);
    EXPECT_STRNE(display.description, "");
    EXPECT_GE(display.glCaps.maxTextureSize, 2048);
    EXPECT_TRUE(display.glCaps.hasPackedDepthStencil);
    EXPECT_FALSE(display.glCaps.isGL3);
    // The context for probing must not stay current, or later calls would go to it.
    EXPECT_EQ(SDL_GL_GetCurrentContext(), nullptr);
    EXPECT_EQ(&CPLXDisplayDeviceList::Instance(), &list);
}
