#pragma once

// Tests of what only a running game has: a window, the event pump, other threads.

#include "platform/app/Application.h"
#include "platform/app/WindowsEntry.h"

#include <gtest/gtest.h>

#include <iostream>

// Never returns: the process ends with 0, or with 1 when an expectation failed.
[[noreturn]] inline void RunAsGame(void (*game)(), std::vector<std::string> arguments = {}) {
    static void (*entry)();
    entry = game;
    PLX::PLX_EmuEntryPoint = [](HINSTANCE, HINSTANCE, LPSTR, int) {
        entry();
        const auto& result = *testing::UnitTest::GetInstance()->current_test_info()->result();
        for (int part = 0; part < result.total_part_count(); ++part)
            std::cerr << result.GetTestPartResult(part).line_number() << ": "
                      << result.GetTestPartResult(part).message() << "\n";
        return result.Failed() ? 1 : 0;
    };
    arguments.insert(arguments.begin(), "/folder/App");
    Tovan::Tovan_AppIOS::Inst().Run(std::move(arguments));
}

// Runs the function as the game's entry, in a process of its own with the whole platform started.
#define EXPECT_GAME_PASSES(...) EXPECT_EXIT(RunAsGame(__VA_ARGS__), testing::ExitedWithCode(0), "")
