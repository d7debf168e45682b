/*
 * Puts a made-up device in place of the system and checks what the platform layer derives from its
 * model and its free memory. Each model is tried in a child process.
 */
#include "platform/app/Displays.h"
#include "platform/host/LinuxSystem.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>

namespace {
struct Device : Host::LinuxSystem {
    explicit Device(const char* name)
        : model(name) {}
    std::string DeviceModel() override { return model; }
    // 5 << 30 is 5,368,709,120, above the 4,294,967,295 that 32 bits hold. Merely cut off, it
    // would come out as 1 << 30.
    uint64_t FreeMemory() override { return uint64_t{5} << 30; }

    std::string model;
};

// The answers are found once, so each device needs a process of its own.
[[noreturn]] void TellSize(const char* model) {
    Host::ReplaceSystem(std::make_unique<Device>(model));
    // EXPECT_EXIT compares the error stream, so the answer is written there.
    std::fputs(PLX_IsDeviceSizeSmall() ? "small" : PLX_IsDeviceSizeMedium() ? "medium" : "large", stderr);
    std::_Exit(0);
}
} // namespace

TEST(DeviceFacts, DecideTheSizeOfTheInterface) {
    // Models that match nothing are large, such as the empty one, iPad5 without a second number,
    // and a name that merely contains digits.
    for (const auto& [model, size] : {std::pair{"", "large"},
                                      {"iPhone7,2", "small"},
                                      {"iPod5,1", "small"},
                                      {"iPad4,4", "medium"},
                                      {"iPad5", "large"},
                                      {"iPad5,2", "medium"},
                                      {"iPad6,11", "large"},
                                      {"Desktop 44", "large"}}) {
        SCOPED_TRACE(model);
        EXPECT_EXIT(TellSize(model), testing::ExitedWithCode(0), size);
    }
}

TEST(DeviceFacts, ReportMoreMemoryThanTheNumberHoldsAsItsLargest) {
    Host::ReplaceSystem(std::make_unique<Device>(""));
    EXPECT_EQ(PLXGetFreeMemory(), 0xFFFFFFFF);
}
