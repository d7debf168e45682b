/*
 * Checks the helpers that translate Direct3D formats and data: image sizes, OpenGL format names,
 * vertex declarations, half floats and register copies. They are free functions that take their
 * input and give a result or fill what the caller passes, so the tests need no device and no
 * context. Many expected values sit at a limit, such as partial blocks, overflow or negative zero.
 */
#include <array>
#include <cmath>

#include <gtest/gtest.h>

#include "direct3d/resources/Formats.h"
#include "platform/opengl/OpenGLConstants.h"

TEST(Formats, ImagesHaveTheSizesOfTheirBlocks) {
    struct Case {
        D3DFORMAT format;
        unsigned width, height, depth, size;
    };
    // Compressed sizes round up to blocks of 4 by 4: 5 by 5 pixels take 2 * 2 blocks, 32 bytes at
    // 8 each in DXT1 and 64 at 16 in DXT5. FormatPVR0 takes no notice of the depth. The result is
    // 0 for R3G3B2, and also for 65536 * 65536 * 16 bytes, which don't fit into 32 bits.
    for (const Case& c : {Case{D3DFMT_A8R8G8B8, 3, 2, 2, 48},
                          {D3DFMT_R8G8B8, 5, 1, 1, 15},
                          {D3DFMT_DXT1, 5, 5, 1, 32},
                          {D3DFMT_DXT5, 5, 5, 1, 64},
                          {D3DFMT_DXT1, 8, 1, 1, 16},
                          {FormatPVR2, 4, 4, 1, 16},
                          {FormatPVR0, 64, 64, 7, 1024},
                          {D3DFMT_R3G3B2, 4, 4, 1, 0},
                          {D3DFMT_A32B32G32R32F, 65536, 65536, 1, 0}}) {
        SCOPED_TRACE(testing::Message() << std::hex << c.format);
        EXPECT_EQ(D3DUtils::GetD3DFORMATSize(c.format, c.width, c.height, c.depth), c.size);
    }
}

TEST(Formats, OpenGLNamesDependOnTheVersion) {
    // Recognisable starting values: D16 is accepted, yet leaves all three untouched.
    GLenum internal = 1, pixel = 2, type = 3;
    EXPECT_TRUE(D3DUtils::GetGLFormatFromD3DFORMAT(D3DFMT_D16, &internal, &pixel, &type, false));
    EXPECT_TRUE(internal == 1 && pixel == 2 && type == 3);
    EXPECT_FALSE(D3DUtils::GetGLFormatFromD3DFORMAT(D3DFMT_P8, &internal, &pixel, &type, false));

    EXPECT_TRUE(D3DUtils::GetGLFormatFromD3DFORMAT(D3DFMT_A8, &internal, &pixel, nullptr, false));
    EXPECT_TRUE(internal == GL_ALPHA8 && pixel == GL_ALPHA);
    EXPECT_TRUE(D3DUtils::GetGLFormatFromD3DFORMAT(D3DFMT_A8, &internal, &pixel, nullptr, true));
    EXPECT_TRUE(internal == GL_R8 && pixel == GL_RED);
}

TEST(Formats, VertexFlagsBecomeDeclarations) {
    using Elements = std::vector<D3DVERTEXELEMENT9>;
    // Of the three blend values the last one holds the indices, so two floats of weights remain at
    // 12 and four index bytes follow at 20. A texture coordinate without a stated size has two
    // floats.
    EXPECT_EQ(D3DUtils::ConvertFVFToDeclaration(D3DFVF_XYZB3 | D3DFVF_LASTBETA_UBYTE4 | D3DFVF_NORMAL |
                                                D3DFVF_TEX1),
              (Elements{{0, 0, D3DDECLTYPE_FLOAT3, 0, D3DDECLUSAGE_POSITION, 0},
                        {0, 12, D3DDECLTYPE_FLOAT2, 0, D3DDECLUSAGE_BLENDWEIGHT, 0},
                        {0, 20, D3DDECLTYPE_UBYTE4, 0, D3DDECLUSAGE_BLENDINDICES, 0},
                        {0, 24, D3DDECLTYPE_FLOAT3, 0, D3DDECLUSAGE_NORMAL, 0},
                        {0, 36, D3DDECLTYPE_FLOAT2, 0, D3DDECLUSAGE_TEXCOORD, 0},
                        D3DDECL_END()}));
    // Offsets add up the sizes before them: 16 for the position, 4 for each colour and 16 for the
    // first coordinate lead to 40.
    EXPECT_EQ(D3DUtils::ConvertFVFToDeclaration(D3DFVF_XYZRHW | D3DFVF_DIFFUSE | D3DFVF_SPECULAR |
                                                D3DFVF_TEX2 | D3DFVF_TEXCOORDSIZE4(0) |
                                                D3DFVF_TEXCOORDSIZE1(1)),
              (Elements{{0, 0, D3DDECLTYPE_FLOAT4, 0, D3DDECLUSAGE_POSITIONT, 0},
                        {0, 16, D3DDECLTYPE_D3DCOLOR, 0, D3DDECLUSAGE_COLOR, 0},
                        {0, 20, D3DDECLTYPE_D3DCOLOR, 0, D3DDECLUSAGE_COLOR, 1},
                        {0, 24, D3DDECLTYPE_FLOAT4, 0, D3DDECLUSAGE_TEXCOORD, 0},
                        {0, 40, D3DDECLTYPE_FLOAT1, 0, D3DDECLUSAGE_TEXCOORD, 1},
                        D3DDECL_END()}));
}

TEST(Formats, HalvesHaveNoInfinities) {
    EXPECT_EQ(D3DUtils::HalfToFloat(0x3C00), 1.0F);
    // 0xC100 is negative with exponent 16 - 15 = 1 and fraction 0.25, so -1.25 * 2. The smallest
    // denormal becomes 0, and the exponent 31 counts like the others: 2^16 = 65536.
    EXPECT_EQ(D3DUtils::HalfToFloat(0xC100), -2.5F);
    EXPECT_TRUE(std::signbit(D3DUtils::HalfToFloat(0x8000)));
    EXPECT_EQ(D3DUtils::HalfToFloat(0x0001), 0.0F);
    EXPECT_EQ(D3DUtils::HalfToFloat(0x7C00), 65536.0F);
}

TEST(Formats, ChangedRegistersAreToldByTheirBits) {
    std::array<D3D_SHADER_VECTOR, 2> registers = {};
    std::array<D3D_SHADER_VECTOR, 2> source = {};
    EXPECT_FALSE(D3DUtils::CopyVectorsAndCheckForDiff(registers.data(), source.data(), 2));
    // Negative zero equals zero as a float, so only a comparison of bits finds it. With a count of
    // 1 the changed second register isn't reached.
    source[1].w = -0.0F;
    EXPECT_FALSE(D3DUtils::CopyVectorsAndCheckForDiff(registers.data(), source.data(), 1));
    EXPECT_TRUE(D3DUtils::CopyVectorsAndCheckForDiff(registers.data(), source.data(), 2));
    EXPECT_TRUE(std::signbit(registers[1].w));
}
