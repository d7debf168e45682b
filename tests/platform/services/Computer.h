#pragma once

// Starts of the program on computers of the player's, each with its own folders. Every start is a process of
// its own, as the folders and preferences are found only once in each.

#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <cstdlib>

class Computer {
public:
    void Prefer(const std::string& key, const std::string& value) {
        m_home.Write("configuration/brelvandor/preferences.json", "{\"" + key + "\": \"" + value + "\"}");
    }

    // The documents folder, and the game's own data in it.
    std::filesystem::path Documents() const { return m_home.Path() / "data/brelvandor"; }
    std::filesystem::path Data() const { return Documents() / "brelvandor"; }

    template <class Function>
    [[noreturn]] void Run(Function&& function) const {
        setenv("XDG_DATA_HOME", (m_home / "data").c_str(), 1);
        setenv("XDG_CONFIG_HOME", (m_home / "configuration").c_str(), 1);
        function();
        std::exit(testing::Test::HasFailure() ? 1 : 0);
    }

private:
    TemporaryFolder m_home;
};

#define EXPECT_PASSES_ON(computer, ...)                                                                      \
    EXPECT_EXIT((computer).Run(__VA_ARGS__), testing::ExitedWithCode(0), "")
