// Which pixels the depth and stencil tests and the culling let through.

#include "DeviceBench.h"

namespace {

constexpr Color Lit{255, 255, 255};
constexpr Color Shaded{0, 0, 128};

// Swapping left and right reverses the winding but covers the same pixels, so the quad shows its
// back.
Quad Facing(bool viewer, float z) {
    Quad quad{.z = z};
    if (!viewer)
        std::swap(quad.left, quad.right);
    return quad;
}

} // namespace

TEST(StencilPictures, OnlyFacesThatAreNotCulledAreDrawn) {
    DeviceBench bench(1, 1);
    // The faces that look at the viewer are the clockwise ones: D3DCULL_CW drops them and keeps
    // the backs.
    for (const auto& [mode, front, back] :
         {std::tuple{D3DCULL_NONE, true, true}, {D3DCULL_CW, false, true}, {D3DCULL_CCW, true, false}}) {
        for (const bool viewer : {true, false}) {
            SCOPED_TRACE(testing::Message() << "mode " << mode << (viewer ? ", front" : ", back"));
            // Without this the quad of the round before would still be in the picture and in the
            // depth buffer.
            bench->Clear(0, nullptr, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER, 0xFF000000, 1, 0);
            Quad quad = Facing(viewer, 0.5F);
            quad.states = {{D3DRS_CULLMODE, mode}};
            EXPECT_EQ(bench.Draw(quad).At(0, 0), (viewer ? front : back) ? Lit : Color());
        }
    }
}

TEST(StencilPictures, DepthIsComparedAsTheStatesSay) {
    DeviceBench bench(3, 1);
    struct Case {
        D3DCMPFUNC function;
        bool nearer, equal, farther;
    };
    for (const auto& [function, nearer, equal, farther] : {
             // The columns tell whether a quad at 0.25, 0.5 or 0.75 passes against a depth of 0.5.
             // D3DCMP_LESS, for one, lets just 0.25 through.
             Case{D3DCMP_NEVER, false, false, false},
             Case{D3DCMP_LESS, true, false, false},
             Case{D3DCMP_EQUAL, false, true, false},
             Case{D3DCMP_LESSEQUAL, true, true, false},
             Case{D3DCMP_GREATER, false, false, true},
             Case{D3DCMP_NOTEQUAL, true, false, true},
             Case{D3DCMP_GREATEREQUAL, false, true, true},
             Case{D3DCMP_ALWAYS, true, true, true},
         }) {
        SCOPED_TRACE(testing::Message() << "function " << function);
        bench->Clear(0, nullptr, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER, 0, 1, 0);
        // Lays down the depth to compare with. Its black can't be told from the cleared target, so
        // white pixels come from the three quads below.
        bench.Draw({.color = 0xFF000000, .z = 0.5F});
        // Thirds of the range from -1 to 1, which makes one pixel per quad.
        const float edges[] = {-1, -1 / 3.0F, 1 / 3.0F, 1};
        constexpr float depths[] = {0.25F, 0.5F, 0.75F};
        for (int i = 0; i < 3; ++i) {
            bench.Draw({.states = {{D3DRS_ZFUNC, function}},
                        .left = edges[i],
                        .right = edges[i + 1],
                        .z = depths[i]});
        }
        Picture expected(3, 1);
        expected.pixels = {nearer ? Lit : Color(), equal ? Lit : Color(), farther ? Lit : Color()};
        EXPECT_TRUE(SamePicture(expected, bench.Read()));
    }
}

// The faces that look at the viewer count up, the others down: what lies between them is in the shadow.
TEST(StencilPictures, AShadowVolumeMarksWhatLiesInIt) {
    DeviceBench bench(4, 2);
    bench->Clear(0, nullptr, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER | D3DCLEAR_STENCIL, 0, 1, 0);
    // From left to right: before the volume, in it, behind it, and in it once more. It is half as high.
    constexpr float Ground[] = {0.1F, 0.5F, 0.9F, 0.5F};
    for (int i = 0; i < 4; ++i)
        bench.Draw({.left = -1 + i * 0.5F, .right = -0.5F + i * 0.5F, .z = Ground[i]});

    // The front must come first, since D3DSTENCILOP_DECR stops at 0. Over the ground at 0.9 the
    // count goes 0, 1, 0; the other way round it would end at 1 and shade a pixel behind the
    // volume.
    for (const bool front : {true, false}) {
        // The stencil changes where the depth test passes. Ground at 0.1 hides both sides and
        // stays 0, ground at 0.5 lies behind the front alone and gets 1, ground at 0.9 gets 1 - 1
        // = 0.
        Quad side = Facing(front, front ? 0.3F : 0.7F);
        side.bottom = 0;
        // Colour stays off to keep the ground visible. Depth stays unwritten, because a front
        // stored at 0.3 would hide the back at 0.7 and its count would never come down.
        side.states = {
            {D3DRS_COLORWRITEENABLE, 0},
            {D3DRS_ZWRITEENABLE, FALSE},
            {D3DRS_CULLMODE, front ? D3DCULL_CCW : D3DCULL_CW},
            {D3DRS_STENCILFUNC, D3DCMP_ALWAYS},
            {D3DRS_STENCILPASS, front ? D3DSTENCILOP_INCR : D3DSTENCILOP_DECR},
            {D3DRS_STENCILENABLE, TRUE},
        };
        bench.Draw(side);
    }
    // Covers the whole picture whatever its depth, and colours the pixels whose count isn't 0.
    const Picture shaded = bench.Draw({.states = {{D3DRS_ZENABLE, FALSE},
                                                  {D3DRS_STENCILFUNC, D3DCMP_NOTEQUAL},
                                                  {D3DRS_STENCILREF, 0},
                                                  {D3DRS_STENCILENABLE, TRUE}},
                                       .color = D3DCOLOR_XRGB(0, 0, 128)});
    Picture expected(4, 2, Lit);
    expected.At(1, 0) = expected.At(3, 0) = Shaded;
    EXPECT_TRUE(SamePicture(expected, shaded));
}
