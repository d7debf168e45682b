// The Hundred Steps through the engine, from where the game's camera will be. The pictures stay in the build
// folder.

#include "sample/Actor.h"
#include "sample/Pixels.h"
#include "sample/PlaceBench.h"
#include "sample/SampleFolders.h"

#include <gtest/gtest.h>

namespace {

// A view's lampsLit counts these from the front, so their order matters.
const Vector Lamps[] = {{45.2f, 28.6f, 2.4f}, {32.4f, 45.6f, 5.4f}, {4.8f, 56.2f, 10.8f}};

struct View {
    const char* name;
    Vector feet;
    float heading;
    int lampsLit;
    // The empty defaults let a row leave out the foe, the eye or both.
    std::optional<Vector> foe{};
    std::optional<Vector> eye{}; // on the camera's track
};

const View Views[] = {
    {"arrival", {40, 7, 0}, 0, 0},
    {"wreck", {41, 20, 2.4f}, 4, 1, Vector{38.5f, 25, 2.4f}},
    {"cloister", {41, 42, 5.4f}, 28, 1, Vector{37, 46, 5.4f}},
    {"yard", {52.5f, 47.6f, 5.4f}, -88, 2},
    {"span", {23, 50.7f, 8.05f}, 90, 2, {}, Vector{28, 46.8f, 10.2f}},
    {"ledge", {7.5f, 50, 10.8f}, 72, 2, Vector{2.6f, 50, 10.8f}},
    {"top", {9.5f, 74, 15}, 4, 3},
    {"back", {10, 67, 14.2f}, -165, 3},
};

// Nothing on the steps has this colour, so it shows where a view ends in nothing.
constexpr Color Nothing{255, 0, 255};

bool IsFire(Color c) {
    return c.r > 150 && c.r > c.g && c.r > 2 * c.b;
}

void Play(Gob* object, const char* animation) {
    // Keeps a null object from being used below, but leaves only this function; the caller goes
    // on.
    ASSERT_TRUE(object);
    EXPECT_TRUE(object->PlayAnimation(animation, 1, 0, 0, -1, nullptr)) << animation;
}

} // namespace

TEST(Steps, EveryViewIsAColdNightThatCanBeRead) {
    PlaceBench steps("steps", 960, 540);
    steps.background = Nothing;
    std::vector<Gob*> lamps;
    for (const Vector& place : Lamps)
        lamps.push_back(steps.AddObject("steps_lamp", place));
    ASSERT_TRUE(steps.AddObject("oil_crate", {54, 47.5f, 5.4f}));
    Play(steps.AddObject("oil_skiff", {13.2f, 83, 15}), "default");
    Actor hero(steps, Apprentice), wader(steps, Wader);
    hero.Play("ready");
    wader.Play("ready");

    for (const auto& [name, feet, heading, lampsLit, foe, eye] : Views) {
        SCOPED_TRACE(name);
        // Nothing puts a lamp out between views, which works because lampsLit doesn't fall from
        // row to row: 0, 1, 1, 2, 2, 2, 3, 3.
        for (int i = 0; i < lampsLit; ++i)
            Play(lamps[i], "lit");
        hero.Place(feet, heading);
        // The foe is turned 200 degrees from the hero's heading, 20 past the opposite way. Without
        // one the wader is parked 37 south of the arrival, so that he doesn't linger from the view
        // before.
        if (foe)
            wader.Place(*foe, heading + 200);
        else
            wader.Place({40, -30, 0}, 0);
        // Enters the room and sets the usual camera. A view with an eye of its own then overrides
        // the aim, so Follow has to come first.
        steps.Follow(feet, heading);
        if (eye)
            steps.Aim(*eye, feet + zaxis * 1.85f);
        const Picture picture = steps.Settle();
        SavePng(picture, PicturesFolder() / (std::string("steps_") + name + ".png"));

        EXPECT_LT(ShareOf(picture, [](Color c) { return c.r > 200 && c.b > 200 && c.g < 100; }), 0.00002);
        EXPECT_GT(ShareOf(picture, [](Color c) { return c.g > c.r; }), 0.35);
        EXPECT_LT(ShareOf(picture, IsFire), 0.04);
        EXPECT_LT(ShareOf(picture, [](Color c) { return c.r + c.g + c.b < 30; }), 0.08);
    }
}

TEST(Steps, EachLampIsSeenToBurnFromTheLastFlight) {
    PlaceBench steps("steps", 160, 160);
    const Vector eye{10, 69, 17};
    steps.Enter({10, 67, 14.2f});
    const auto isWarm = [](Color c) { return c.r > 110 && c.r > c.b; };
    for (const Vector& place : Lamps) {
        SCOPED_TRACE(place.z);
        const std::unique_ptr<Gob> lamp(steps.AddObject("steps_lamp", place));
        steps.Aim(eye, place + zaxis * 3.75f);
        // Each lamp is measured alone and against its own unlit picture, so that other warm pixels
        // cancel out.
        const double dark = ShareOf(steps.Settle(), isWarm);
        for (const char* animation : {"kindle", "lit"}) {
            Play(lamp.get(), animation);
            // 0.0005 of 160 x 160 pixels is 12.8, so at least 13 more have to be warm.
            EXPECT_GT(ShareOf(steps.Settle(), isWarm), dark + 0.0005) << animation;
        }
        Play(lamp.get(), "dark");
        // Gives the flame another 0.6 seconds to die down before the picture that counts, as the
        // limit allows a change of only 2 pixels.
        steps.Settle();
        EXPECT_NEAR(ShareOf(steps.Settle(), isWarm), dark, 0.0001);
    }
}
