// Lantern Quay through the engine, from where the game's camera will be. The pictures stay in the build
// folder.

#include "engine/scene/CZypRoom.h"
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

template <class Predicate>
double ShareOf(const Picture& picture, Predicate predicate) {
    return static_cast<double>(std::ranges::count_if(picture.pixels, predicate)) / picture.pixels.size();
}

bool IsAmber(Color c) {
    return c.r > 150 && c.r > c.g && c.r > 2 * c.b;
}

bool IsNight(Color c) {
    return c.b > c.r && c.g > c.r && c.g < 150;
}

bool IsBlack(Color c) {
    return c.r + c.g + c.b < 30;
}

int PixelsThatDiffer(const Picture& a, const Picture& b) {
    int count = 0;
    for (size_t i = 0; i < a.pixels.size(); ++i)
        count += std::abs(a.pixels[i].r - b.pixels[i].r) > 16;
    return count;
}

} // namespace

TEST(Quay, IsANightWithAmberInEveryView) {
    PlaceBench quay("quay");
    quay.background = Nothing;
    ASSERT_TRUE(quay.AddObject("tide_gate", {37, 59, 1.2f}));
    Gob* chest = quay.AddObject("chest", {12, 55.6f, -0.7f});
    ASSERT_TRUE(chest);
    chest->SetOrientation(Quaternion(zaxis, 70 * std::numbers::pi_v<float> / 180));

    for (const auto& [name, feet, heading] : Views) {
        SCOPED_TRACE(name);
        quay.Follow(feet, heading);
        const Picture picture = quay.Settle();
        SavePng(picture, PicturesFolder() / (std::string("quay_") + name + ".png"));

        EXPECT_LT(ShareOf(picture, [](Color c) { return c.r > 200 && c.b > 200 && c.g < 100; }), 0.00002);
        EXPECT_GT(ShareOf(picture, IsNight), 0.35);
        EXPECT_GT(ShareOf(picture, IsAmber), 0.0003);
        EXPECT_LT(ShareOf(picture, IsAmber), 0.08);
        EXPECT_LT(ShareOf(picture, IsBlack), 0.08);
    }
}

TEST(Quay, RoomsAdjoinTheSquare) {
    PlaceBench quay("quay", 64, 64);
    CZypRoom* square = quay.scene->FindRoom("quay_square");
    for (const char* name : {"quay_pier", "quay_gate", "quay_reeds"}) {
        const CZypRoom* room = quay.scene->FindRoom(name);
        ASSERT_EQ(room->m_walkableRooms.count, 1) << name;
        EXPECT_EQ(room->m_walkableRooms[0], square) << name;
    }
}

TEST(Quay, GateAndChestOpen) {
    PlaceBench quay("quay", 240, 240);
    const Vector place{37, 54, 1.2f};
    quay.Enter(place);
    for (const auto& [model, distance] : {std::pair{"chest", 2.0f}, {"tide_gate", 6.0f}}) {
        SCOPED_TRACE(model);
        const std::unique_ptr<Gob> object(quay.AddObject(model, place));
        quay.Aim(place + Vector{0.3f, -1, 0.5f} * distance, place + zaxis * (distance / 4));
        const Picture closed = quay.Settle();
        ASSERT_TRUE(object->PlayAnimation("opened", 1, 0, 0, -1, nullptr));
        const Picture opened = quay.Settle();
        SavePng(opened, PicturesFolder() / (std::string("quay_open_") + model + ".png"));
        EXPECT_GT(PixelsThatDiffer(closed, opened), 1000);
    }
}

TEST(Quay, BannersAndReedsMoveInTheWind) {
    const struct {
        const char* name;
        Vector eye, target;
    } closeUps[] = {{"banner", {33.5f, 28, 1}, {35, 25, 4.2f}}, {"tufts", {22, 54, 0.5f}, {22, 58, 0}}};

    PlaceBench quay("quay", 240, 240);
    for (const auto& [name, eye, target] : closeUps) {
        SCOPED_TRACE(name);
        quay.Enter(eye);
        quay.Aim(eye, target);
        const Picture before = quay.Settle();
        for (int i = 0; i < 40; ++i)
            quay.RenderFrame(1.0f / 30);
        const Picture after = quay.Read();
        SavePng(after, PicturesFolder() / (std::string("quay_") + name + ".png"));
        EXPECT_GT(PixelsThatDiffer(before, after), 300);
    }
}
