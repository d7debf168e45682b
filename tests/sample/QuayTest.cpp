// Lantern Quay through the engine, from where the game's camera will be. The pictures stay in the build
// folder.

#include "engine/scene/CZypRoom.h"
#include "sample/Pixels.h"
#include "sample/PlaceBench.h"
#include "sample/SampleFolders.h"

#include <gtest/gtest.h>

#include <numbers>

namespace {

struct View {
    const char* name;
    Vector feet;
    float heading;
};

const View Views[] = {
    {"arrival", {31, 11, 0}, 0},  {"ferry", {30, 10, 0}, 65},     {"square", {32, 29, 0}, -8},
    {"lamp", {36, 33, 0}, 58},    {"chandler", {38, 33, 0}, -58}, {"back", {35, 43, 0}, 160},
    {"gate", {36, 50, 1.2f}, -4}, {"reeds", {20, 53, -0.7f}, 66},
};

// Nothing at the quay has this colour, so it shows where a view ends in nothing.
constexpr Color Nothing{255, 0, 255};

// Asks for a bright red that beats green and is more than twice blue: (200, 120, 60) passes, while
// (200, 120, 110) is too pale.
bool IsAmber(Color c) {
    return c.r > 150 && c.r > c.g && c.r > 2 * c.b;
}

// Greys and pure black fail, since blue and green must both exceed red.
bool IsNight(Color c) {
    return c.b > c.r && c.g > c.r && c.g < 150;
}

bool IsBlack(Color c) {
    return c.r + c.g + c.b < 30;
}

// Runs the scene on by that time and reads the last frame, so calls in a row continue one another.
// The count is rounded because a quotient that falls just short of a whole number would otherwise
// lose a frame.
Picture After(PlaceBench& bench, float seconds) {
    constexpr float Step = 0.1f;
    for (long i = std::lround(seconds / Step); i > 0; --i)
        bench.RenderFrame(Step);
    return bench.Read();
}

} // namespace

TEST(Quay, IsANightWithAmberInEveryView) {
    PlaceBench quay("quay");
    quay.background = Nothing;
    ASSERT_TRUE(quay.AddObject("tide_gate", {37, 59, 1.2f}));
    Gob* chest = quay.AddObject("chest", {12, 55.6f, -0.7f});
    ASSERT_TRUE(chest);
    chest->SetOrientation(Quaternion(zaxis, 100 * std::numbers::pi_v<float> / 180));

    for (const auto& [name, feet, heading] : Views) {
        SCOPED_TRACE(name);
        quay.Follow(feet, heading);
        const Picture picture = quay.Settle();
        SavePng(picture, PicturesFolder() / (std::string("quay_") + name + ".png"));

        // Of 1280 x 720 pixels, 0.00002 allows 18 in the background's colour.
        EXPECT_LT(ShareOf(picture, [](Color c) { return c.r > 200 && c.b > 200 && c.g < 100; }), 0.00002);
        EXPECT_GT(ShareOf(picture, IsNight), 0.35);
        // Amber has a floor and a ceiling: at least 277 pixels, so that some light shows, yet
        // under 8 percent, so that the night isn't drowned.
        EXPECT_GT(ShareOf(picture, IsAmber), 0.0003);
        EXPECT_LT(ShareOf(picture, IsAmber), 0.08);
        EXPECT_LT(ShareOf(picture, IsBlack), 0.08);
    }
}

// Without the sea, whatever shows between stones or beside them is a hole.
TEST(Quay, TheStairsHaveNoHoles) {
    PlaceBench quay("quay", 640, 360);
    quay.background = Nothing;
    quay.Enter({37, 44, 0});
    // Comes after Enter, which brings in the room's own settings.
    quay.scene->m_ocean.enabled = false;
    for (const float x : {34.5f, 37.0f, 39.5f}) {
        SCOPED_TRACE(x);
        quay.Aim({x, 43.5f, 2.3f}, {x, 46, 0.4f});
        const Picture picture = quay.Settle();
        // The limits are looser than in the test above and no pixel is allowed, so even a
        // background blended half with black, about (127, 0, 127), counts as a hole.
        EXPECT_EQ(ShareOf(picture, [](Color c) { return c.r > 120 && c.b > 120 && c.g < 60; }), 0);
    }
}

TEST(Quay, TheLastLampGleamsTowardsTheCamera) {
    constexpr int Side = 96;
    PlaceBench quay("quay", Side, Side);
    const Vector foot{30.5f, 36.5f, 0};
    quay.Enter(foot);
    for (const Vector& away : {Vector{0, -9, 0}, Vector{6, 6, 0}, Vector{7, -6, 0}}) {
        quay.Aim(foot + away + zaxis * 2.3f, foot);
        const Picture picture = quay.Settle();
        // Adds up red in rows 54 to 65 of one column. Aiming at the foot puts it in the middle of
        // the picture, at row 48, so these rows lie just past it.
        const auto redBelowTheLamp = [&](int x) {
            int sum = 0;
            for (int y = Side * 9 / 16; y < Side * 11 / 16; ++y)
                sum += picture.pixels[y * Side + x].r;
            return sum;
        };
        // Column 48 runs through the lamp, and 32 and 64 lie to its sides. Beating the brighter
        // side by 1.4 takes a streak towards the camera, not evenly lit ground.
        EXPECT_GT(redBelowTheLamp(Side / 2), 1.4 * std::max(redBelowTheLamp(Side / 3), redBelowTheLamp(Side * 2 / 3)));
    }
}

TEST(Quay, RoomsAdjoinTheSquare) {
    PlaceBench quay("quay", 64, 64);
    CZypRoom* square = quay.scene->FindRoom("quay_square");
    for (const char* name : {"quay_pier", "quay_gate", "quay_reeds"}) {
        const CZypRoom* room = quay.scene->FindRoom(name);
        // Stops the test before the index below could reach into an empty list.
        ASSERT_EQ(room->m_walkableRooms.count, 1) << name;
        EXPECT_EQ(room->m_walkableRooms[0], square) << name;
    }
}

TEST(Quay, GateAndChestOpenAndClose) {
    PlaceBench quay("quay", 240, 240);
    const Vector place{37, 54, 1.2f};
    quay.Enter(place);
    for (const auto& [model, distance, length] :
         {std::tuple{"chest", 3.0f, 1.1f}, {"tide_gate", 6.0f, 2.5f}}) {
        SCOPED_TRACE(model);
        // Owned by this pass of the loop, so the chest is destroyed before the gate is put in the
        // same place.
        const std::unique_ptr<Gob> object(quay.AddObject(model, place));
        // Camera and target scale with the distance: 3 puts the eye at (0.9, -3, 1.5) from the
        // object and the target 0.75 above its foot.
        quay.Aim(place + Vector{0.3f, -1, 0.5f} * distance, place + zaxis * (distance / 4));
        const Picture atRest = quay.Settle();
        const auto play = [&](const char* animation, float seconds) {
            EXPECT_TRUE(object->PlayAnimation(animation, 1, 0, 0, -1, nullptr)) << animation;
            return After(quay, seconds);
        };
        // The three are evaluated from left to right, and each animation takes over from the one
        // before. Half the length catches the object on its way.
        const Picture opening = play("open", length / 2), opened = play("opened", 1), closed = play("closed", 1);
        SavePng(opening, PicturesFolder() / (std::string("quay_opening_") + model + ".png"));
        SavePng(opened, PicturesFolder() / (std::string("quay_open_") + model + ".png"));
        EXPECT_GT(PixelsThatDiffer(atRest, opening), 500);
        EXPECT_GT(PixelsThatDiffer(opening, opened), 500);
        EXPECT_GT(PixelsThatDiffer(atRest, opened), 1000);
        // Closed has to match the picture at rest but for 49 of 57600 pixels, which leaves room
        // for small changes in the scene.
        EXPECT_LT(PixelsThatDiffer(atRest, closed), 50);
    }
}

TEST(Quay, AKindledLampFlashesAndFades) {
    PlaceBench quay("quay", 240, 240);
    const Vector deadLamp{27.3f, 13.1f, 2.9f};
    quay.Enter({30, 10, 0});
    quay.Aim({30, 10, 2}, deadLamp);
    Gob* effect = quay.AddObject("kindle", deadLamp);
    ASSERT_TRUE(effect);
    const auto isFire = [](Color c) { return c.r > 150 && c.r > c.b; };
    // Measured before the animation starts, as the level that the flash must rise above and return
    // to.
    const double before = ShareOf(quay.Settle(), isFire);

    ASSERT_TRUE(effect->PlayAnimation("impact", 1, 0, 0, -1, nullptr));
    const Picture flash = After(quay, 0.3f);
    SavePng(flash, PicturesFolder() / "quay_kindle.png");
    EXPECT_GT(ShareOf(flash, isFire), before + 0.01);
    EXPECT_NEAR(ShareOf(After(quay, 2), isFire), before, 0.002);
}

TEST(Quay, BannersAndReedsMoveInTheWind) {
    const struct {
        const char* name;
        Vector eye, target;
    } closeUps[] = {{"banner", {40.6f, 28.6f, 1}, {39.9f, 25, 4.2f}}, {"tufts", {15, 54, 0.5f}, {12, 51, 0}}};

    PlaceBench quay("quay", 240, 240);
    for (const auto& [name, eye, target] : closeUps) {
        SCOPED_TRACE(name);
        quay.Enter(eye);
        quay.Aim(eye, target);
        const Picture before = quay.Settle();
        // Forty frames of 1/30 make about 1.3 seconds, with nothing but the scene's own motion
        // between the pictures.
        for (int i = 0; i < 40; ++i)
            quay.RenderFrame(1.0f / 30);
        const Picture after = quay.Read();
        SavePng(after, PicturesFolder() / (std::string("quay_") + name + ".png"));
        EXPECT_GT(PixelsThatDiffer(before, after), 300);
    }
}
