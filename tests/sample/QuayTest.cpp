// Lantern Quay through the engine, from where the game's camera will be. The pictures stay in the build
// folder.

#include "sample/PlaceBench.h"
#include "sample/SampleFolders.h"

#include <gtest/gtest.h>

namespace {

struct View {
    const char* name;
    Vector feet;
    float heading;
};

const View Views[] = {
    {"arrival", {31, 11, 0}, 0},    {"square", {32, 29, 0}, -8},   {"lamp", {36, 33, 0}, 58},
    {"chandler", {37, 33, 0}, -70}, {"gate", {36, 48.5f, 1.2f}, -4}, {"reeds", {21, 52, -0.7f}, 62},
    {"back", {35, 44, 0}, 155},     {"ferry", {30, 10, 0}, 65},
};

} // namespace

TEST(Quay, IsSeen) {
    PlaceBench quay("quay");
    ASSERT_TRUE(quay.AddObject("tide_gate", {37, 59, 1.2f}));
    ASSERT_TRUE(quay.AddObject("chest", {12.3f, 56.4f, -0.7f}));
    for (const auto& [name, feet, heading] : Views) {
        quay.Follow(feet, heading);
        SavePng(quay.Settle(), PicturesFolder() / (std::string("quay_") + name + ".png"));
    }
}
