/*
 * Checks textures whose texels are produced or moved while the game runs: water, waves, noise,
 * cellular life, distortion and page cycles. A controller takes its step when its texture is bound
 * in a new frame, so the tests advance the frame counter, bind, and then read the texels back or
 * draw them. ControllerPictures wraps that order in helpers and fixes the time step. The random
 * number generator, the frame counter, DeltaT and the impulse switch are globals, so a test that
 * depends on them sets them itself or puts them back.
 */
#include "engine/FrameGlobals.h"
#include "engine/support/TextureBench.h"
#include "engine/textures/controllers/TextureController.h"
#include "pictures/PictureBench.h"
#include "platform/win32/runtime/Runtime.h"

#include <numeric>

namespace {

class ControllerPictures : public testing::Test, public TextureBench {
protected:
    ControllerPictures()
        : TextureBench(8, 8) {
        DeltaT = 0.04f;
    }

    HeldTexture Procedural(const std::string& name, const std::string& settings) {
        AddResource(name + ".txi", "defaultwidth 8\ndefaultheight 8\nproceduretype " + settings);
        return Build(name);
    }

    static void Use(const HeldTexture& texture) {
        D3DRender::ClearStage(0);
        texture->Bind();
    }

    // The counter has to advance before the bind, because a second bind in the same frame leaves
    // the texels as they are.
    static Texels NextFrame(const HeldTexture& texture) {
        ZypTextureUpdateCurrentFrame();
        Use(texture);
        return ReadLevel(texture);
    }

    // Seeds again after drawing, so that the controller draws the very same numbers next. Call it
    // after the texture is built and directly before the frame that is to match.
    static Texels RandomBytes(unsigned seed, size_t count) {
        srand_wincompatible(seed);
        Texels bytes(count);
        std::ranges::generate(bytes, [] { return rand_wincompatible() & 0xFF; });
        srand_wincompatible(seed);
        return bytes;
    }
};

} // namespace

// The numbers are changes in 30 frames: 15 is a step every second frame, 10 every third and 6
// every fifth. Kinds are case-sensitive, so Water gets no movement at all.
TEST_F(ControllerPictures, EachKindMovesAtItsOwnPaceAndOnlyOnceInAFrame) {
    for (const auto& [kind, changes] : {std::pair{"water", 15},
                                        {"wave", 30},
                                        {"perlin", 30},
                                        {"vindel", 10},
                                        {"life", 6},
                                        {"random", 30},
                                        {"ringtexdistort", 30},
                                        {"Water", 0}}) {
        SCOPED_TRACE(kind);
        srand_wincompatible(1);
        const HeldTexture texture =
            Procedural(std::to_string(changes) + kind, std::string(kind) + "\nwaterwidth 4\nwaterheight 4");
        int seen = 0;
        Texels last = ReadLevel(texture);
        for (int frame = 0; frame < 30; ++frame) {
            const Texels now = NextFrame(texture);
            // The exchange stores the new texels and hands back the old ones, so a frame counts
            // only if it differs from the one before.
            seen += std::exchange(last, now) != now;
            Use(texture);
            EXPECT_EQ(ReadLevel(texture), now);
        }
        EXPECT_EQ(seen, changes);
    }
}

TEST_F(ControllerPictures, WhatIsDrawnIsTheNewPicture) {
    const HeldTexture texture = Procedural("noise", "random\nchannelscale3 0\nchanneltranslate3 1\nfilter 0");
    for (const unsigned seed : {1, 2}) {
        Picture expected(8, 8);
        std::ranges::transform(RandomBytes(seed, 64), expected.pixels.begin(), [](uint8_t grey) {
            return Color{grey, grey, grey};
        });
        ZypTextureUpdateCurrentFrame();
        D3DRender::ClearStage(0);
        EXPECT_TRUE(SamePicture(expected, Frame([&] { DrawTexture(texture.get()); }), 0, false));
    }
}

TEST_F(ControllerPictures, HeightsAreSpreadOverTheChannels) {
    // Channels count from blue to alpha, and the first 2 is the length of the list below it. A
    // height of 200 gives alpha 200, red 100, green 400 - 256 = 144 and blue 63, a quarter of 255.
    const HeldTexture texture =
        Procedural("tinted", "random\nchannelscale 2\n0\n2\nchannelscale2 0.5\nchanneltranslate0 0.25");
    Texels expected = RandomBytes(3, 64);
    for (uint32_t& height : expected)
        height = height << 24 | height / 2 << 16 | (height * 2 & 0xFF) << 8 | 63;
    EXPECT_EQ(NextFrame(texture), expected);
}

// Water at rest has the height 123 after its blur, which stands for the direction 15 of 32, or a step back.
TEST_F(ControllerPictures, DistortionMovesThePicturesOwnTexels) {
    // Without impulses the water stays level, so the whole picture moves by one fixed offset. The
    // switch is global and is turned on again at the end.
    enablerandomimpulses = 0;
    const struct {
        const char* file;
        uint16_t side;
        const char* settings;
        int down, across;
    } cases[] = {{"small.tga", 8, "distortionamplitude 3", -3, 0},
                 {"stored.txb", 8, "distortangle 0", -1, -1},
                 {"large.tga", 512, "mipmap 0\ndistortionamplitude 6", -6, 1}};
    for (const auto& [file, side, more, down, across] : cases) {
        const std::string name(file, std::strchr(file, '.')),
            settings = "proceduretype water\ndistort 1\n" + std::string(more);
        // Each texel holds its own index, so a result tells where it came from. With side 8 and
        // down -3, texel 10 in row 1, column 2 takes row 6, column 2, which is 50.
        Texels texels(side * side), expected;
        std::iota(texels.begin(), texels.end(), 0);
        for (int i = 0; i < side * side; ++i)
            expected.push_back((i / side + down + side) % side * side + (i + across + side) % side);
        if (std::string_view(file).ends_with(".tga"))
            AddPlain(name, kit::ImageOf(side, side, texels), settings);
        else
            AddResource(file, kit::WriteTexture({.pictures = {kit::ImageOf(side, side, texels)},
                                                 .levels = 0,
                                                 .settings = settings}));
        EXPECT_TRUE(NextFrame(Build(name)) == expected) << file;
    }
    enablerandomimpulses = 1;
}

TEST_F(ControllerPictures, WaterStaysWithinItsLimits) {
    const HeldTexture texture = Procedural("storm", "water\nspeed 8\nwaterwidth 2\nwaterheight 2");
    // Storing a texel as a byte keeps its lowest eight bits, the blue channel, which equals the
    // height when no scale is set.
    std::set<uint8_t> heights;
    for (int frame = 0; frame < 100; ++frame)
        std::ranges::copy(NextFrame(texture), std::inserter(heights, heights.end()));
    // The blur rounds down five times.
    EXPECT_GE(*heights.begin(), 40 - 4);
    EXPECT_LE(*heights.rbegin(), 215);
    // Water at rest would pass both limits above. Only real waves get this close to the top.
    EXPECT_GT(*heights.rbegin(), 200);
}

TEST_F(ControllerPictures, LifeFollowsItsRules) {
    const HeldTexture texture = Procedural("cells", "life");
    const auto generation = [&] {
        // Four frames here and one in NextFrame make the five that life waits between generations.
        texcurrentframe += 4;
        return NextFrame(texture);
    };
    const Texels before = generation(), after = generation();
    for (int i = 0; i < 64; ++i) {
        int around = 0;
        // Step 4 is the cell itself and is left out. Adding 7 modulo 8 is a step of -1 that wraps,
        // so for cell 0 the first neighbour is cell 63.
        for (const int step : {0, 1, 2, 3, 5, 6, 7, 8})
            around += before[(i / 8 + step / 3 + 7) % 8 * 8 + (i + step % 3 + 7) % 8] & 1;
        EXPECT_EQ(after[i] & 1, around == 3 || (around == 2 && (before[i] & 1))) << i;
    }
}

// All three are bound in each frame, and a pond moves in one frame of three. The step of one must
// not use up the turn of the others.
TEST_F(ControllerPictures, PondsDoNotHoldOneAnotherUp) {
    const HeldTexture ponds[] = {Procedural("a", "vindel"), Procedural("b", "vindel\nisbumpmap 1"),
                                 Procedural("c", "vindel\nisbumpmap 2")};
    for (int frame = 0; frame < 3; ++frame) {
        ZypTextureUpdateCurrentFrame();
        std::ranges::for_each(ponds, Use);
    }
    for (const HeldTexture& pond : ponds) {
        const Texels texels = ReadLevel(pond);
        EXPECT_GT(std::set(texels.begin(), texels.end()).size(), 8u) << pond->GetName();
    }
}

TEST_F(ControllerPictures, ACycleTurnsItsPagesAndMayStopAtTheLast) {
    // Four pages a second last 0.25 each. The frames fall at 0.13, 0.26, 0.39 and so on, which
    // gives pages 0, 1, 1; the eighth, at 1.04, is past the last page and either starts over or
    // stays on 3.
    DeltaT = 0.13f;
    for (const auto& [loop, expected] : {std::pair{"1", "0112233001"}, {"0", "0112233333"}}) {
        const std::string name = std::string("flame") + loop;
        AddResource(name + ".txb",
                    kit::WriteTexture({.pictures = std::vector(4, kit::PlainImage(4, 4, 0)),
                                       .format = kit::TextureFormat::Dxt1,
                                       .across = 2,
                                       .settings = std::string("proceduretype cycle\nfps 4\nloop ") + loop}));
        const HeldTexture texture = Build(name);
        std::string shown;
        for (int frame = 0; frame < 10; ++frame) {
            ZypTextureUpdateCurrentFrame();
            Use(texture);
            shown += std::to_string(texture->GetTIDIndex());
        }
        EXPECT_EQ(shown, expected);
    }
}

TEST_F(ControllerPictures, AForcedUpdateMovesOnlyWhatWasBoundSinceTheLast) {
    const HeldTexture texture = Procedural("noise", "random");
    const auto forcingMoves = [&] {
        const Texels before = ReadLevel(texture);
        ZypTextureUpdateCurrentFrame();
        // With the stage empty, the forced update is all that can move the texture. It counts as
        // bound after its build, then not again until Use.
        D3DRender::ClearStage(0);
        ZypTextureForceControllerUpdate();
        return ReadLevel(texture) != before;
    };
    EXPECT_TRUE(forcingMoves());
    EXPECT_FALSE(forcingMoves());
    Use(texture);
    EXPECT_TRUE(forcingMoves());
}
