#pragma once

// Checks what commands do by conditions in the scripts' own language.

#include "game/support/GameBench.h"

#include <gtest/gtest.h>

// The test yard's objects, for scripts that name them by their tags.
inline const std::string YardObjects = R"(
    object talker = GetObjectByTag("talker");
    object chest = GetObjectByTag("chest");
    object gate = GetObjectByTag("gate");
    object shop = GetObjectByTag("shop");
    object foe = GetObjectByTag("foe");
)";

// Runs the statements, and then tests the conditions in their order, up to the first that fails. All go into
// one script, since each script is baked by itself. It runs on the player unless another object is given.
inline void ExpectAllHold(GameBench& game, const std::string& before,
                          const std::vector<std::string>& conditions, CObjectId self = {}) {
    std::string script =
        "int Near(float a, float b) { return AbsoluteFloat(a - b) < 0.001; }\nint main() {\n" + before;
    for (size_t index = 0; index < conditions.size(); ++index)
        script += "\nif (!(" + conditions[index] + ")) return " + std::to_string(index) + ";";
    const int failed = game.RunScript(script + "\nreturn -1;\n}", self);
    EXPECT_EQ(failed, -1) << conditions.at(failed);
}
