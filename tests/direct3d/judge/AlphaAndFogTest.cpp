/*
 * Draws small pictures through the Direct3D device and compares them with colours worked out by
 * hand, for the alpha test and for fog. Each case is a row of a table that becomes render states,
 * and for fog also a vertex shader. One bench serves the rows of a test in turn, so what a row
 * leaves behind matters to the next.
 */
#include <bit>

#include "direct3d/DeviceBench.h"

namespace {

constexpr Color Red{255, 0, 0};

// Render states are DWORDs, and the fog distances are passed as the bits of a float. A plain cast
// would turn 2.5 into 2, while this turns 1.0 into 0x3F800000.
DWORD Bits(float value) {
    return std::bit_cast<DWORD>(value);
}

} // namespace

TEST(AlphaPictures, OnlyPixelsThatPassAreDrawn) {
    DeviceBench bench(3, 1);
    constexpr BYTE reference = 128;
    Picture picture(3, 1, Red);
    // The alphas are 127, 128 and 129, one below, at and above the reference, so each comparison
    // shows up as its own pattern of three pixels.
    for (int x = 0; x < 3; ++x)
        picture.At(x, 0).a = static_cast<BYTE>(reference - 1 + x);
    IDirect3DTexture9* texture = bench.MakeTexture(picture);

    struct Case {
        D3DCMPFUNC function;
        bool below, equal, above;
    };
    for (const auto& [function, below, equal, above] : {Case{D3DCMP_NEVER, false, false, false},
                                                        {D3DCMP_LESS, true, false, false},
                                                        {D3DCMP_EQUAL, false, true, false},
                                                        {D3DCMP_LESSEQUAL, true, true, false},
                                                        {D3DCMP_GREATER, false, false, true},
                                                        {D3DCMP_NOTEQUAL, true, false, true},
                                                        {D3DCMP_GREATEREQUAL, false, true, true},
                                                        {D3DCMP_ALWAYS, true, true, true}}) {
        SCOPED_TRACE(function);
        // Red pixels from the row before would otherwise stay where this one rejects them.
        bench->Clear(0, nullptr, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER, 0xFF000000, 1, 0);
        Picture expected(3, 1);
        for (const auto& [x, isDrawn] : {std::pair{0, below}, {1, equal}, {2, above}})
            if (isDrawn)
                expected.At(x, 0) = Red;
        EXPECT_TRUE(SamePicture(expected,
                                bench.Draw({.textures = {texture},
                                            .states = {{D3DRS_ALPHATESTENABLE, TRUE},
                                                       {D3DRS_ALPHAFUNC, static_cast<DWORD>(function)},
                                                       {D3DRS_ALPHAREF, reference}}}),
                                0, false));
    }
}

TEST(FogPictures, FogComesFromTheShaderOrTheDepth) {
    DeviceBench bench(1, 1);
    // Doubling all of oPos leaves the point where it was, since the division by w cancels it, but
    // makes w 2 for a vertex whose w is 1. That is the depth of 2 in the table; c0.y is the share
    // of 0.25 that the shader's own fog leaves.
    constexpr const char* start = "vs_1_1\ndcl_position v0\ndef c0, 2, 0.25, 0, 0\nmul oPos, v0, c0.x\n";
    constexpr const char* ownFog = "mov oFog.x, c0.y\n";
    struct Case {
        const char* name;
        bool isOn;
        D3DFOGMODE table;
        const char* vertexFog;
        Color expected;
        float start = 1, end = 5;
    };
    // Linear fog leaves (end - depth) / (end - start) of the red: (5 - 2) / (5 - 1) = 0.75, so red
    // is 191 and blue 64. A table mode other than none wins over oFog. When start and end are
    // equal the formula would divide by zero, and half of each colour is expected.
    for (const auto& [name, isOn, table, vertexFog, expected, fogStart, fogEnd] : {
             Case{"off", false, D3DFOG_LINEAR, ownFog, Red},
             Case{"a quarter left by the shader", true, D3DFOG_NONE, ownFog, {64, 0, 191}},
             Case{"a shader without fog", true, D3DFOG_NONE, "", Red},
             Case{"three quarters left at the depth of 2", true, D3DFOG_LINEAR, "", {191, 0, 64}},
             Case{"depth before the shader", true, D3DFOG_LINEAR, ownFog, {191, 0, 64}},
             Case{"a start at the end", true, D3DFOG_LINEAR, "", {128, 0, 128}, 2.5F, 2.5F},
         }) {
        // The two versions write their colour differently, to r0 and to oC0, and fog has to reach
        // both.
        for (const char* pixelShader :
             {"ps_1_1\ndef c0, 1, 0, 0, 1\nmov r0, c0", "ps_2_0\ndef c0, 1, 0, 0, 1\nmov oC0, c0"}) {
            SCOPED_TRACE(std::string(name) + '\n' + pixelShader);
            EXPECT_TRUE(SamePicture(Picture(1, 1, expected),
                                    bench.Draw({.states = {{D3DRS_FOGENABLE, isOn},
                                                           {D3DRS_FOGTABLEMODE, static_cast<DWORD>(table)},
                                                           {D3DRS_FOGSTART, Bits(fogStart)},
                                                           {D3DRS_FOGEND, Bits(fogEnd)},
                                                           {D3DRS_FOGCOLOR, 0x0000FF},
                                                           {D3DRS_ZENABLE, FALSE}},
                                                .pixelShader = pixelShader,
                                                .vertexShader = std::string(start) + vertexFog}),
                                    1));
        }
    }
}
