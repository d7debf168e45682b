/*
 * Draws the ocean and checks its pixels. Each side of the environment cube has its own colour, so
 * a pixel tells which way the water reflects, and black means that nothing was drawn there. The
 * fixture starts with flat bumps and full reflection, and the tests then change the camera, the
 * ripples, the waves or the bounds.
 */
#include "ShadingBench.h"
#include "engine/materials/Material.h"

namespace {

auto CountPixels(const Picture& picture, uint8_t red, uint8_t green, uint8_t blue) {
    return std::ranges::count_if(
        picture.pixels, [&](Color pixel) { return pixel.r == red && pixel.g == green && pixel.b == blue; });
}

// An opaque ocean that reflects the compass, seen from a height of 2 with the horizon in the picture.
class OceanPictures : public testing::Test {
protected:
    OceanPictures() {
        bench.AddCube("GG_OceanEnv",
                      {bench.East, bench.West, bench.North, bench.South, bench.Up, bench.Down});
        bench.AddBumps("GG_OceanBump", 0, 0);
        bench.camera->SetViewAngle(45);
        bench.camera->SetClipDist(0.1f, 5000);
        bench.Aim({0, 0, 2}, {0, 10, 2});
        ocean.enabled = true;
        ocean.fresnel = 0;
    }

    ShadingBench bench;
    // Bound to the bench's scene, so it must be declared after the bench.
    OceanParameters& ocean = bench.scene->m_ocean;
};

TEST_F(OceanPictures, FillsThePictureUpToTheHorizonFromAboveAndBelow) {
    const struct {
        Vector eye, look;
        uint32_t seen;
    } views[] = {
        {{0, 0, 2}, yaxis, bench.North}, {{30, -7, 2}, -xaxis, bench.West}, {{0, 0, -2}, xaxis, bench.East}};
    for (const auto& [eye, look, seen] : views) {
        bench.Aim(eye, eye + look);
        Picture expected(bench.Side, bench.Side);
        // The view is level, so the horizon halves the picture and water fills the lower rows.
        // From below, the picture is mirrored.
        std::fill(expected.pixels.begin() + expected.pixels.size() / 2, expected.pixels.end(),
                  bench.ColorOf(seen));
        EXPECT_TRUE(SamePicture(eye.z > 0 ? expected : Mirrored(expected), bench.Shoot(), 0, false)) << eye.z;
    }
}

TEST_F(OceanPictures, RipplesBendTheReflectionTheWayTheyFace) {
    bench.AddBumps("east", -1, 0);
    bench.AddBumps("north", 0, -1);
    ocean.scrollSpeed = 0;
    // Looks almost straight down, so level water would reflect the sky above. Only the tilt of the
    // ripples brings a side of the compass into view.
    bench.Aim({1.8f, 1.8f, 2}, {2, 2, 0});
    bench.Shoot();
    for (const auto& [bumps, seen] : {std::pair{"east", bench.East}, {"north", bench.North}}) {
        bench.scene->m_pOceanMaterial->SetBumpMap(bumps);
        EXPECT_TRUE(IsNear(bench.Middle(), bench.ColorOf(seen))) << bumps;
    }
}

TEST_F(OceanPictures, HasNoGapsAtAnyPitch) {
    ocean.waveHeights = {0.05f, 0.05f, 0.02f, 0.02f};
    // The view reaches 22.5 degrees up from its middle, so from 24 degrees on the horizon is out
    // of the picture and no pixel may stay black.
    for (float degrees = 24; degrees < 66; degrees += 2.9f) {
        bench.Aim({0, 0, 2}, {0, std::cos(DegToRad(degrees)), 2 - std::sin(DegToRad(degrees))});
        EXPECT_EQ(CountPixels(bench.Shoot(), 0, 0, 0), 0) << degrees;
    }
}

TEST_F(OceanPictures, HasNoGapsWhileTheCameraTurns) {
    bench.Shoot();
    bench.Aim({0, 0, 2}, {0, 10, -3});
    // Turns the camera inside the frame, so the water has to follow a view that changed after the
    // frame began.
    bench.RenderFrame(0, [this] { bench.Aim({0, 0, 2}, {10, 10, -3}); });
    EXPECT_EQ(CountPixels(bench.Read(), 0, 0, 0), 0);
}

TEST_F(OceanPictures, LetsTheGroundShowByTheAngleAndOutsideItsBounds) {
    bench.Add(bench.ModelOf(kit::QuadMesh(20), {.textures = {"red"}}), {0, 0, -1}, ObjectList_Shadowed);
    bench.Aim({0, 0, 2}, {0, 2 * std::sqrt(3.0f), 0});
    ocean.fresnel = 1;
    // The view is 60 degrees off the vertical, with a cosine of 0.5. One pass lets half of the
    // ground's red of 200 through, and two passes about 0.7 of it, or 141.
    for (const int twoPasses : {0, 1}) {
        use2passocean = twoPasses;
        fTimeElapsed = 0;
        const Color water = bench.Middle();
        EXPECT_EQ(fTimeElapsed, 2) << "It took two frames of a second each.";
        EXPECT_NEAR(water.g, twoPasses ? 75 : 128, 5);
        EXPECT_NEAR(water.r, twoPasses ? 141 : 100, 5);
    }
    // The middle of the picture looks at y = 3.46, which is now outside, so only the ground shows.
    ocean.boundsMax.y = 3;
    EXPECT_TRUE(IsNear(bench.Middle(), {200, 0, 0}));
}

TEST_F(OceanPictures, WavesRiseOverTheGroundAndMoveOn) {
    // The ground lies 0.1 above the level water, so it is covered only where a wave rises higher.
    bench.Add(bench.ModelOf(kit::QuadMesh(20), {.textures = {"red"}}), {0, 0, 0.1f}, ObjectList_Shadowed);
    bench.Aim({0, 0, 10}, {0, 8, 0});
    const auto dryPixels = [](const Picture& picture) { return CountPixels(picture, 200, 0, 0); };
    constexpr int all = ShadingBench::Side * ShadingBench::Side;
    ocean.waveDirectionsX[0] = 1;
    ocean.waveHeights[0] = 0.5f;
    const Picture first = bench.Shoot();
    EXPECT_NEAR(dryPixels(first), all / 2, all / 5);
    EXPECT_FALSE(SamePicture(first, bench.Shoot()));

    ocean.clipNear = 1;
    ocean.clipFar = 2;
    EXPECT_GT(dryPixels(bench.Shoot()), all * 0.95) << "beyond the clip distance the water is level";
    // A frame without the ocean sets its clock back to 0.
    ocean.enabled = false;
    bench.Shoot();
    EXPECT_EQ(fTimeElapsed, 0);
}

} // namespace
