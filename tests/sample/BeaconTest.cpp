// The Beacon through the engine, in the storm and at dawn. The pictures stay in the build folder.

#include "engine/animation/AnimRun.h"
#include "engine/objects/CHitInfo.h"
#include "engine/scene/CZypRoom.h"
#include "game/effects/CAmpEffect.h"
#include "sample/Actor.h"
#include "sample/Pixels.h"
#include "sample/PlaceBench.h"
#include "sample/SampleFolders.h"

#include <gtest/gtest.h>

namespace {

// The places of sample/beacon/README.md.
const Vector Arrival{0, -26, -0.8f}, Middle{0, 0, 0}, WardensEdge{7.9f, 5.3f, 0},
    BelowTheBell{-7.9f, 5.3f, 0};
const Vector BeforeTheWick{0, 18, 2.1f}, Wick{0, 19.5f, 2.1f}, Bell{-14.13f, 9.44f, 5.5f};
const Vector Berth{-7, -26.5f, -0.6f}, WardensStair{13.5f, 9, -2.7f};
// This is the direction from Middle to Bell, counted from north towards west: the arc tangent of
// 14.13 / 9.44 is about 56.25 degrees.
constexpr float BellHeading = 56.25f;

// Nothing at the beacon has this colour, so it shows where a view ends in nothing.
constexpr Color Nothing{255, 0, 255};

// The bounds are wide, so that a pixel whose colour shifted a little on its way into the picture
// still counts.
bool IsNothing(Color c) {
    return c.r > 200 && c.b > 200 && c.g < 100;
}

// Dim, with red the weakest: {40, 60, 80} counts, while {170, 150, 140} doesn't. The bound on
// green keeps a bright blue sky out.
bool IsNight(Color c) {
    return c.b > c.r && c.g > c.r && c.g < 150;
}

// Red has to lead blue by half as much again, which keeps pale stone out: {200, 120, 100} counts,
// but {200, 190, 150} doesn't, as 1.5 * 150 is 225.
bool IsFire(Color c) {
    return c.r > 150 && c.r > c.g && c.r > 1.5 * c.b;
}

// Green has no bound, so white counts, and so would the colour of Nothing. The test therefore
// looks at the same view before the flash too, and Saved limits the share of Nothing.
bool IsLightning(Color c) {
    return c.r > 190 && c.b > 220;
}

// The members below are built after PlaceBench and before the body of the constructor, so the bell
// is already there when the body turns it.
class BeaconBench : public PlaceBench {
public:
    explicit BeaconBench(int width = 1280, int height = 720)
        : PlaceBench("beacon", width, height) {
        background = Nothing;
        bell->SetOrientation(YawPitchRoll(BellHeading, 0, 0));
    }

    // The effects are kept outside the bench. This body runs before the members and the base class
    // go, so the effects are cleared while the scene still exists.
    ~BeaconBench() { CAmpEffect::ClearAll(); }

    // A name that the object lacks is reported as a failure, but the test goes on.
    static void Play(Gob* object, const char* animation) {
        EXPECT_TRUE(object->PlayAnimation(animation, 1, AnimFlag::NoFadeIn, 0, DefaultTransition, nullptr))
            << animation;
    }

    // What the last scene leaves behind. Entering a room brings the night's fog and sea back.
    void BringTheMorning() {
        // Call this after Enter and not before, or the fog and the sea set here are lost.
        Play(fire, "lit");
        Play(storm, "calm");
        Play(dawn, "day");
        scene->SetFogColor({0.66f, 0.56f, 0.52f});
        scene->SetFogRange(25, 250);
        scene->m_ocean.planeHeight = -14;
        scene->m_ocean.waveHeights = {0.03f, 0.02f, 0.01f, 0.01f};
        EXPECT_TRUE(CAmpEffect::Create(scene.get(), "dawn", 0));
    }

    // Time passes in frames of a tenth of a second, so After(14) shows the scene 1.4 seconds on.
    // The calls add up, as nothing is wound back.
    Picture After(int tenths) {
        for (int i = 0; i < tenths; ++i)
            RenderFrame(0.1f);
        return Read();
    }

    Gob* bell = AddObject("great_bell", Bell);
    Gob* fire = AddObject("beacon_fire", Wick);
    Gob* storm = AddObject("storm");
    Gob* dawn = AddObject("dawn");
};

// The picture is handed back so that a test can save it and measure it in one expression. The
// limit allows 18 pixels of a view of 1280 x 720, and 2 of one of 320 x 320.
Picture Saved(Picture picture, const std::string& name) {
    SavePng(picture, PicturesFolder() / ("beacon_" + name + ".png"));
    EXPECT_LT(ShareOf(picture, IsNothing), 0.00002) << name;
    return picture;
}

} // namespace

TEST(Beacon, IsAStormyNight) {
    const struct {
        const char* name;
        Vector feet;
        float heading;
    } views[] = {{"arrival", Arrival, 8},
                 {"platform", {0, -6, 0}, 0},
                 {"bell", {-2, 1, 0}, 78},
                 {"wick", {1, 17, 2.1f}, 10}};

    BeaconBench beacon;
    Actor hero(beacon, Apprentice), wader(beacon, Wader);
    hero.Play("ready");
    wader.Play("ready");
    wader.Place(WardensEdge, 124);
    for (const auto& [name, feet, heading] : views) {
        // The figure and the camera get the same place and heading, so the view is the one that
        // goes with the figure standing there.
        hero.Place(feet, heading);
        beacon.Follow(feet, heading);
        EXPECT_GT(ShareOf(Saved(beacon.Settle(), name), IsNight), 0.6) << name;
    }

    hero.Place({2, 0, 0}, -50);
    beacon.Follow({2, 0, 0}, -50);
    Gob* lightning = beacon.AddObject("lightning");
    lightning->SetOrientation(YawPitchRoll(-56, 0, 0));
    // The object is in the scene but hasn't been played. Fewer than 93 of the 921600 pixels may
    // look like lightning here, against more than 460 once it strikes, so the light must come from
    // the animation.
    EXPECT_LT(ShareOf(Saved(beacon.Settle(), "edge"), IsLightning), 0.0001);
    beacon.Play(lightning, "impact");
    EXPECT_GT(ShareOf(Saved(beacon.After(3), "lightning"), IsLightning), 0.0005);
}

TEST(Beacon, DawnEndsTheNight) {
    BeaconBench beacon;
    Actor hero(beacon, Apprentice);
    hero.Play("ready");
    hero.Place({-1, -5, 0}, -25);
    beacon.Enter(Middle);
    beacon.BringTheMorning();

    const struct {
        const char* name;
        Vector eye, target;
    } shots[] = {{"city", {16, -8, 8}, {-20, 6, 4}},
                 {"ebb", {-16, -35, 9}, {2, 10, 3}},
                 {"dawn", {-1.2f, -11, 2}, {3, 9, 3.5f}}};
    for (const auto& [name, eye, target] : shots) {
        // Only the camera moves between the shots. Entering again would undo the morning.
        beacon.Aim(eye, target);
        EXPECT_LT(ShareOf(Saved(beacon.Settle(), name), IsNight), 0.2) << name;
    }
}

TEST(Beacon, HasGroundWhereTheStoryNeedsIt) {
    BeaconBench beacon(64, 64);
    std::vector<Vector> places{Arrival, {0, -17, -0.8f}, Middle, WardensEdge, BelowTheBell, BeforeTheWick};
    // This adds 48 places to the six: 24 headings, each at 5 and at 10 metres from the middle. A
    // heading of 90 and a distance of 5 give {-5, 0, 0}.
    for (float heading = 0; heading < 360; heading += 15)
        for (const float distance : {5.0f, 10.0f})
            places.push_back(YawPitchRoll(heading, 0, 0) * yaxis * distance);
    for (const Vector& place : places) {
        SCOPED_TRACE(testing::Message() << place.x << ", " << place.y);
        CHitInfo query;
        query.m_testMeshes = false;
        Vector hit;
        // The ray runs from 2 metres above the place to 1 below it. Without a hit there would be
        // no height to compare, so a miss ends the test.
        ASSERT_TRUE(beacon.scene->HitCheck(place + zaxis * 2, place - zaxis, &hit, &query));
        EXPECT_NEAR(hit.z, place.z, 0.02f);
    }
    // Outside the rooms, the skiff, the Warden and the bell would not be drawn.
    for (const Vector& place : {Berth, WardensStair, Bell})
        EXPECT_NO_THROW(beacon.Enter(place)) << place.x;
    const CZypRoom* pier = beacon.scene->FindRoom("beacon_pier");
    // The count comes first and is fatal, so that the next line never reads an entry that isn't
    // there.
    ASSERT_EQ(pier->m_walkableRooms.count, 1);
    EXPECT_EQ(pier->m_walkableRooms[0], beacon.scene->FindRoom("beacon_ring"));
}

TEST(Beacon, TheBellSwingsAndTheFireClimbs) {
    BeaconBench beacon(320, 320);
    // The moving storm would count as a difference between the two pictures of the bell. The
    // pointer is not to be used from here on.
    delete beacon.storm;
    beacon.Enter(Middle);
    beacon.Aim(BelowTheBell / 2 + Vector{1, 2, 3}, Bell - zaxis * 2);
    const Picture still = beacon.Settle();
    beacon.Play(beacon.bell, "ring");
    EXPECT_GT(PixelsThatDiffer(still, Saved(beacon.After(7), "swing")), 2000);

    beacon.Aim({0, 8, 10}, {0, 34, 15});
    // What already looks like fire in this view is measured first, so the later shares are judged
    // by their growth alone.
    const double dark = ShareOf(beacon.After(1), IsFire);
    beacon.Play(beacon.fire, "kindle");
    const double climbing = ShareOf(beacon.After(14), IsFire);
    EXPECT_GT(climbing, dark + 0.001);
    // This is 2.8 seconds after the start. The fire has to grow in both halves, so one that leaps
    // to its full size at once fails.
    EXPECT_GT(ShareOf(Saved(beacon.After(14), "kindle"), IsFire), climbing + 0.01);
    beacon.Play(beacon.fire, "dark");
    EXPECT_NEAR(ShareOf(beacon.After(3), IsFire), dark, 0.0005);
}

TEST(Beacon, TheSkyBrightensByDegrees) {
    BeaconBench beacon(64, 64);
    beacon.Enter(Middle);
    // The view goes up to the south-east at about 35 degrees, to fill the picture with sky.
    beacon.Aim({0, 0, 2}, {20, -20, 22});
    beacon.Play(beacon.storm, "calm");
    // Gives the mean red of the picture, from 0 to 255, after more whole seconds. The calls add
    // up: the dawn is measured 3, 6 and 9 seconds after it starts, and each time it must be more
    // than 10 redder.
    const auto redAfter = [&](int seconds) {
        for (int i = 0; i < seconds; ++i)
            beacon.RenderFrame(1);
        const Picture picture = beacon.Read();
        double sum = 0;
        for (const Color pixel : picture.pixels)
            sum += pixel.r;
        return sum / picture.pixels.size();
    };
    double before = redAfter(2);
    beacon.Play(beacon.dawn, "rise");
    for (int step = 0; step < 3; ++step) {
        const double now = redAfter(3);
        EXPECT_GT(now, before + 10) << step;
        before = now;
    }
}
