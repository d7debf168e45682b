#include "DeviceBench.h"

#include <algorithm>

namespace {

using States = std::vector<std::pair<D3DRENDERSTATETYPE, DWORD>>;

constexpr Color Black{0, 0, 0, 255};
constexpr Color White{255, 255, 255, 255};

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
    byFactor.emplace_back(D3DRS_BLENDFACTOR, D3DCOLOR_ARGB(255, 0, 255, 51));
    States untranslated = blend(D3DBLEND_ZERO, D3DBLEND_ONE);
    untranslated.emplace_back(D3DRS_SRCBLEND, D3DBLEND_BOTHSRCALPHA);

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

TEST(RenderStatePictures, KeepWhatIsNearer) {
    DeviceBench bench(1, 1);
    struct Case {
        const char* name;
        float z;
        States states;
        bool drawn;
    };
    for (const auto& [name, z, states, drawn] : {
             Case{"nearer", 0.4F, {}, true},
             Case{"farther", 0.6F, {}, false},
             Case{"as far", 0.5F, {}, true},
             Case{"as far, drawn only when less", 0.5F, {{D3DRS_ZFUNC, D3DCMP_LESS}}, false},
             Case{"farther without the test", 0.6F, {{D3DRS_ZENABLE, FALSE}}, true},
         }) {
        SCOPED_TRACE(name);
        bench->Clear(0, nullptr, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER, 0xFF000000, 1, 0);
        // Leaves its depth, not its colour; the one after it leaves neither.
        bench.Draw({.states = {{D3DRS_COLORWRITEENABLE, 0}}, .z = 0.5F});
        bench.Draw({.states = {{D3DRS_COLORWRITEENABLE, 0}, {D3DRS_ZWRITEENABLE, FALSE}}, .z = 0.1F});
        EXPECT_EQ(bench.Draw({.states = states, .z = z}).At(0, 0), drawn ? White : Black);
    }
}

// As shadow volumes do: what faces the viewer counts up, what doesn't counts down.
TEST(RenderStatePictures, CountFacesInTheStencil) {
    DeviceBench bench(8, 1);
    bench->Clear(0, nullptr, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER | D3DCLEAR_STENCIL, 0xFF000000, 1, 0);
    const auto drawVolume = [&](D3DCULL cull, D3DSTENCILOP operation) {
        const States states{{D3DRS_STENCILENABLE, TRUE},
                            {D3DRS_STENCILPASS, operation},
                            {D3DRS_CULLMODE, cull},
                            {D3DRS_ZWRITEENABLE, FALSE},
                            {D3DRS_COLORWRITEENABLE, 0}};
        bench.Draw({.states = states, .left = -1, .right = 0.5F});
        bench.Draw({.states = states, .left = -0.5F, .right = -1}); // Its back.
    };
    drawVolume(D3DCULL_CCW, D3DSTENCILOP_INCR);
    drawVolume(D3DCULL_CW, D3DSTENCILOP_DECR);

    const Picture marked = bench.Draw(
        {.states = {{D3DRS_STENCILENABLE, TRUE}, {D3DRS_STENCILFUNC, D3DCMP_EQUAL}, {D3DRS_STENCILREF, 1}}});
    Picture expected(8, 1, Black);
    std::fill_n(&expected.At(2, 0), 4, White);
    EXPECT_TRUE(SamePicture(expected, marked));
}
