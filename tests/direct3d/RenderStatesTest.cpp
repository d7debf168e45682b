// Which pixels are drawn, and how they mix with what is there.

#include "DeviceBench.h"

#include "direct3d/device/Device.h"

namespace {

using States = std::vector<std::pair<D3DRENDERSTATETYPE, DWORD>>;

constexpr Color Black{0, 0, 0};
constexpr Color White{255, 255, 255};
// The same colour as the 0xFF000080 with which the quads are drawn.
constexpr Color Blue{0, 0, 128};

// Swapping left and right reverses the winding but covers the same area, so the quad shows its
// back to the viewer.
Quad Facing(bool viewer, float z) {
    Quad quad{.z = z};
    if (!viewer)
        std::swap(quad.left, quad.right);
    return quad;
}

} // namespace

TEST(RenderStatePictures, BlendColors) {
    DeviceBench bench(2, 2);
    struct Case {
        const char* name;
        States states;
        Color expected;
    };
    const auto blend = [](DWORD source, DWORD destination, DWORD operation = D3DBLENDOP_ADD) {
        return States{{D3DRS_SRCBLEND, source}, {D3DRS_DESTBLEND, destination}, {D3DRS_BLENDOP, operation}};
    };
    States byFactor = blend(D3DBLEND_BLENDFACTOR, D3DBLEND_ZERO);
    // Takes no red, all of the green and a fifth of the blue.
    byFactor.emplace_back(D3DRS_BLENDFACTOR, D3DCOLOR_ARGB(255, 0, 255, 51));
    States untranslated = blend(D3DBLEND_ZERO, D3DBLEND_ONE);
    // Sets the source factor a second time. The earlier zero has to remain in force, which leaves
    // the target as it was.
    untranslated.emplace_back(D3DRS_SRCBLEND, D3DBLEND_BOTHSRCALPHA);

    // The quad is (200, 100, 50) with an alpha of 51 / 255 = 0.2, drawn over (100, 50, 200). By
    // alpha, red is 200 * 0.2 + 100 * 0.8 = 120. The product gives 200 * 100 / 255 = 78. Sums stop
    // at 255 and differences at 0.
    for (const auto& [name, states, expected] : {
             Case{"sum", blend(D3DBLEND_ONE, D3DBLEND_ONE), {255, 150, 250}},
             Case{"by the alpha of the source",
                  blend(D3DBLEND_SRCALPHA, D3DBLEND_INVSRCALPHA),
                  {120, 60, 170}},
             Case{"product", blend(D3DBLEND_DESTCOLOR, D3DBLEND_ZERO), {78, 20, 39}},
             Case{"difference", blend(D3DBLEND_ONE, D3DBLEND_ONE, D3DBLENDOP_SUBTRACT), {100, 50, 0}},
             Case{"opposite difference",
                  blend(D3DBLEND_ONE, D3DBLEND_ONE, D3DBLENDOP_REVSUBTRACT),
                  {0, 0, 150}},
             Case{"smaller", blend(D3DBLEND_ONE, D3DBLEND_ONE, D3DBLENDOP_MIN), {100, 50, 50}},
             Case{"by a constant colour", byFactor, {0, 100, 10}},
             Case{"a factor without a translation keeps the last", untranslated, {100, 50, 200}},
         }) {
        SCOPED_TRACE(name);
        bench->Clear(0, nullptr, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER, D3DCOLOR_XRGB(100, 50, 200), 1, 0);
        Quad quad{.states = states, .color = D3DCOLOR_ARGB(51, 200, 100, 50)};
        quad.states.emplace_back(D3DRS_ALPHABLENDENABLE, TRUE);
        EXPECT_TRUE(SamePicture(Picture(2, 2, expected), bench.Draw(quad), 1, false));
    }
}

TEST(RenderStatePictures, DrawInsideTheViewportAndTheScissorRectangle) {
    DeviceBench bench(16, 8);
    // Comes before the viewport is set, because a clear doesn't reach beyond the viewport.
    bench->Clear(0, nullptr, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER, 0, 1, 0);
    const D3DVIEWPORT9 viewport{2, 1, 8, 4, 0, 1};
    const RECT scissor{4, 2, 16, 8};
    bench->SetViewport(&viewport);
    bench->SetScissorRect(&scissor);
    // The scissor rectangle is set but not enabled, so this quad fills the whole viewport with
    // white.
    bench.Draw({});
    const Picture both = bench.Draw({.states = {{D3DRS_SCISSORTESTENABLE, TRUE}}, .color = 0xFF000080});

    Picture expected(16, 8, {0, 0, 0, 0});
    // The viewport covers columns 2 to 9 and rows 1 to 4. The scissor rectangle starts at column 4
    // and row 2 and reaches past the viewport, so their overlap ends where the viewport does.
    for (int y = 1; y < 5; ++y) {
        for (int x = 2; x < 10; ++x)
            expected.At(x, y) = x >= 4 && y >= 2 ? Blue : White;
    }
    EXPECT_TRUE(SamePicture(expected, both));
}

TEST(RenderStatePictures, OnlyFacesThatAreNotCulledAreDrawn) {
    DeviceBench bench(1, 1);
    // A quad that faces the viewer is clockwise, so D3DCULL_CW removes it and D3DCULL_CCW removes
    // its back.
    for (const auto& [mode, front, back] :
         {std::tuple{D3DCULL_NONE, true, true}, {D3DCULL_CW, false, true}, {D3DCULL_CCW, true, false}}) {
        for (const bool viewer : {true, false}) {
            SCOPED_TRACE(testing::Message() << "mode " << mode << (viewer ? ", front" : ", back"));
            bench->Clear(0, nullptr, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER, 0xFF000000, 1, 0);
            Quad quad = Facing(viewer, 0.5F);
            quad.states = {{D3DRS_CULLMODE, mode}};
            EXPECT_EQ(bench.Draw(quad).At(0, 0), (viewer ? front : back) ? White : Black);
        }
    }
}

TEST(RenderStatePictures, DepthIsComparedAsTheStatesSay) {
    DeviceBench bench(3, 1);
    struct Case {
        D3DRENDERSTATETYPE state;
        DWORD value;
        bool nearer, equal, farther;
    };
    for (const auto& [state, value, nearer, equal, farther] : {
             Case{D3DRS_ZFUNC, D3DCMP_NEVER, false, false, false},
             Case{D3DRS_ZFUNC, D3DCMP_LESS, true, false, false},
             Case{D3DRS_ZFUNC, D3DCMP_EQUAL, false, true, false},
             Case{D3DRS_ZFUNC, D3DCMP_LESSEQUAL, true, true, false},
             Case{D3DRS_ZFUNC, D3DCMP_GREATER, false, false, true},
             Case{D3DRS_ZFUNC, D3DCMP_NOTEQUAL, true, false, true},
             Case{D3DRS_ZFUNC, D3DCMP_GREATEREQUAL, false, true, true},
             Case{D3DRS_ZFUNC, D3DCMP_ALWAYS, true, true, true},
             Case{D3DRS_ZENABLE, FALSE, true, true, true},
         }) {
        SCOPED_TRACE(testing::Message() << "state " << state << ", value " << value);
        bench->Clear(0, nullptr, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER, 0, 1, 0);
        // Lays down black at depth 0.5, with which the three strips below are compared.
        bench.Draw({.color = 0xFF000000, .z = 0.5F});
        // Leaves neither its colour nor its depth.
        bench.Draw({.states = {{D3DRS_COLORWRITEENABLE, 0}, {D3DRS_ZWRITEENABLE, FALSE}}, .z = 0.1F});
        // Splits the width of three pixels into thirds. The strips lie at 0.25, 0.5 and 0.75, so
        // each pixel answers for one case: nearer, equal or farther.
        const float edges[] = {-1, -1 / 3.0F, 1 / 3.0F, 1};
        constexpr float depths[] = {0.25F, 0.5F, 0.75F};
        for (int i = 0; i < 3; ++i)
            bench.Draw({.states = {{state, value}}, .left = edges[i], .right = edges[i + 1], .z = depths[i]});
        Picture expected(3, 1);
        expected.pixels = {nearer ? White : Black, equal ? White : Black, farther ? White : Black};
        EXPECT_TRUE(SamePicture(expected, bench.Read()));
    }
}

// The faces that look at the viewer count up, the others down: what lies between them is in the shadow.
TEST(RenderStatePictures, AShadowVolumeMarksWhatLiesInIt) {
    DeviceBench bench(4, 2);
    for (const bool bothFacesAtOnce : {false, true}) {
        SCOPED_TRACE(bothFacesAtOnce);
        // Overrides what the driver reports, so that both ways are tested on the same machine: one
        // state set for the two faces, or a cull mode and an operation for each.
        static_cast<IDirect3DDevice_Mac*>(bench.device)->m_display.glCaps.hasSeparateStencil =
            bothFacesAtOnce;
        bench->Clear(0, nullptr, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER | D3DCLEAR_STENCIL, 0, 1, 0);
        // From left to right: before the volume, in it, behind it, and in it once more. It is half as high.
        constexpr float Ground[] = {0.1F, 0.5F, 0.9F, 0.5F};
        // Each strip is half a unit wide in a range of two, which is one of the four columns.
        for (int i = 0; i < 4; ++i)
            bench.Draw({.left = -1 + i * 0.5F, .right = -0.5F + i * 0.5F, .z = Ground[i]});

        for (const bool front : {true, false}) {
            // The front lies at 0.3 and the back at 0.7. The front passes the depth test over
            // ground at 0.5 and 0.9, the back over 0.9 alone. From left to right the stencil ends
            // at 0, 1, 1 - 1 = 0 and 1.
            Quad side = Facing(front, front ? 0.3F : 0.7F);
            // Lifts the lower edge to the middle of the target, so the bottom row stays unmarked.
            side.bottom = 0;
            side.states = {
                {D3DRS_COLORWRITEENABLE, 0},
                {D3DRS_ZWRITEENABLE, FALSE},
                {D3DRS_STENCILFUNC, D3DCMP_ALWAYS},
                {D3DRS_STENCILENABLE, TRUE},
            };
            // Two-sided mode counts clockwise faces by STENCILPASS and the others by
            // CCW_STENCILPASS, with culling off. In the other way, the cull mode lets through the
            // one face that the operation is meant for.
            const States states =
                bothFacesAtOnce ? States{{D3DRS_CULLMODE, D3DCULL_NONE},
                                         {D3DRS_TWOSIDEDSTENCILMODE, TRUE},
                                         {D3DRS_STENCILPASS, D3DSTENCILOP_INCR},
                                         {D3DRS_CCW_STENCILPASS, D3DSTENCILOP_DECR}}
                                : States{{D3DRS_CULLMODE, front ? D3DCULL_CCW : D3DCULL_CW},
                                         {D3DRS_STENCILPASS, front ? D3DSTENCILOP_INCR : D3DSTENCILOP_DECR}};
            side.states.insert(side.states.end(), states.begin(), states.end());
            bench.Draw(side);
        }
        // Covers the whole target without a depth test, so the stencil alone decides which pixels
        // turn blue.
        const Picture shaded = bench.Draw({.states = {{D3DRS_ZENABLE, FALSE},
                                                      {D3DRS_STENCILFUNC, D3DCMP_NOTEQUAL},
                                                      {D3DRS_STENCILREF, 0},
                                                      {D3DRS_STENCILENABLE, TRUE}},
                                           .color = 0xFF000080});
        Picture expected(4, 2, White);
        expected.At(1, 0) = expected.At(3, 0) = Blue;
        EXPECT_TRUE(SamePicture(expected, shaded));
    }
}
