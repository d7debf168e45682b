/*
 * Skins 48 vertices with three bones each in a vertex program and compares the results with sums
 * worked out on the processor. Every vertex becomes a point in a place of its own; its skinned
 * position travels as a texture coordinate to a pixel shader that writes it out as a colour of
 * floats. Bone rows are numbered alike on both sides, and the program turns a row's number into a
 * constant's.
 */
#include "direct3d/judge/Nearness.h"
#include "direct3d/judge/PointTarget.h"
#include "direct3d/judge/Vectors.h"

using namespace judge;

TEST(Skins, FollowTheBonesThatTheirVerticesName) {
    constexpr int Bones = 48;
    PointTarget target(Bones);
    if (!target.IsReady())
        FAIL() << "The renderer draws no pixels of floats.";
    constexpr D3DVERTEXELEMENT9 elements[] = {
        {0, 0, D3DDECLTYPE_FLOAT3, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_POSITION, 0},
        {1, 0, D3DDECLTYPE_SHORT4N, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_BLENDWEIGHT, 0},
        {1, 8, D3DDECLTYPE_UBYTE4, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_BLENDINDICES, 0},
        {2, 0, D3DDECLTYPE_FLOAT2, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_TEXCOORD, 0},
        D3DDECL_END(),
    };
    // The constants have room for the rows of the bones in two places.
    target.SetProgram(R"(
        vs_1_1
        dcl_position v0
        dcl_blendweight v1
        dcl_blendindices v2
        dcl_texcoord v3
        def c5, 51, 27, 0, 1
        sge r0, v2, c5.x
        mad r0, r0, c5.y, v2
        mov a0.x, r0.x
        dp4 r1.x, v0, c18[a0.x]
        dp4 r1.y, v0, c19[a0.x]
        dp4 r1.z, v0, c20[a0.x]
        mul r2.xyz, r1, v1.x
        mov a0.x, r0.y
        dp4 r1.x, v0, c18[a0.x]
        dp4 r1.y, v0, c19[a0.x]
        dp4 r1.z, v0, c20[a0.x]
        mad r2.xyz, r1, v1.y, r2
        mov a0.x, r0.z
        dp4 r1.x, v0, c18[a0.x]
        dp4 r1.y, v0, c19[a0.x]
        dp4 r1.z, v0, c20[a0.x]
        mad r2.xyz, r1, v1.z, r2
        mov r2.w, c5.w
        mov oT0, r2
        mov oPos, v3)",
                      elements);
    const auto rowOf = [](int bone, int row) { return Noise4(3 * bone + row); };
    // Rows 0 to 50, of bones 0 to 16, go to c18 to c68, and the rest start at c96. The program
    // does the same: an index of 51 or more grows by c5.y, so bone 17 with row 51 reads c[18 + 51
    // + 27] = c96. Change both together.
    for (int row = 0; row < 3 * Bones; ++row)
        target.SetConstant(row < 51 ? 18 + row : 45 + row, rowOf(row / 3, row % 3));

    struct Influence {
        std::array<int16_t, 4> weights;
        std::array<uint8_t, 4> rows;
    };
    // Seeds from 1000 keep the positions apart from the rows, whose seeds end at 143 + 300 = 443.
    std::vector<Float3> positions;
    std::vector<Influence> influences;
    std::vector<std::array<float, 2>> places;
    std::vector<Float4> expected;
    constexpr std::array<float, 3> Weights{0.5F, 0.375F, 0.125F};
    for (int i = 0; i < Bones; ++i) {
        positions.push_back(Noise3(1000 + i));
        places.push_back({target.PlaceOf(i), 0});
        Influence& influence = influences.emplace_back();
        Float4& sum = expected.emplace_back(Float4{0, 0, 0, 1});
        for (int k = 0; k < 3; ++k) {
            // Steps of 17 give a vertex three different bones and mix both places: vertex 0 takes
            // bones 0, 17 and 34.
            const int bone = (i + 17 * k) % Bones;
            // SHORT4N divides by 32767, so 0.5 is stored as 16384 and comes back as about
            // 0.500015. The comparison has to allow for that.
            influence.weights[k] = static_cast<int16_t>(std::lround(Weights[k] * 32767));
            influence.rows[k] = static_cast<uint8_t>(3 * bone);
            for (int row = 0; row < 3; ++row)
                sum[row] += Weights[k] * Dot(rowOf(bone, row), Point(positions[i]));
        }
    }
    target.SetStream(0, positions);
    target.SetStream(1, influences);
    target.SetStream(2, places);
    const std::vector<Float4> drawn = target.Draw("ps_2_0\ndcl t0\nmov oC0, t0");
    for (int i = 0; i < Bones; ++i)
        EXPECT_TRUE(IsNear(expected[i], drawn[i])) << "vertex " << i;
}
