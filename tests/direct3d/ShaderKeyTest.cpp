/*
 * Checks how keys of shader variants are ordered and how sampler types, flips and units are packed
 * into integers. Texture types and sampler masks take three bits per sampler, so an octal number
 * shows one sampler per digit, with sampler 0 on the right. The last test covers name hints and
 * dumped files.
 */
#include <gtest/gtest.h>

#include "direct3d/shaders/ShaderKey.h"
#include "direct3d/shaders/ShaderNeeds.h"
#include "direct3d/shaders/ShaderTranslation.h"
#include "platform/opengl/OpenGLConstants.h"
#include "support/TemporaryFolder.h"

TEST(ShaderKey, NamesVariantsByWhatChangesTheirText) {
    const PLXShaderMapKey key{.flags = 0x40, .alphaTest = 3, .textureTypes = 1, .textureSwizzles = 5};
    PLXShaderMapKey other = key;
    // Neither field takes part in the order, so keys that differ in them alone count as the same.
    other.depthSamplers = other.reserved = 1;
    EXPECT_FALSE(key < other || other < key);
    other.textureSwizzles = 6;
    EXPECT_TRUE(key < other);
    // Flags weigh more than swizzles: 0 against 0x40 decides, although 6 is above 5.
    other.flags = 0;
    EXPECT_TRUE(other < key);
}

TEST(ShaderKey, PacksWhatEachSamplerIsBoundTo) {
    uint64_t types = D3DShader_GetDefaultTextureTypeList();
    D3DShader_SetTextureTypes(0, GL_TEXTURE_2D, 1, &types);
    D3DShader_SetTextureTypes(1, GL_TEXTURE_2D, 2, &types);
    D3DShader_SetTextureTypes(14, GL_TEXTURE_CUBE_MAP, 1, &types);
    D3DShader_SetTextureTypes(15, GL_TEXTURE_1D, 0, &types);
    D3DShader_SetTextureTypes(16, GL_TEXTURE_3D, 0, &types);
    // From the right: 5 and 1 for samplers 0 and 1, 7 for the untouched 2 to 13, then 4 and 1.
    // Sampler 16 leaves no trace.
    EXPECT_EQ(types, 01477777777777715u);

    // Sampler n has its flip at bit n + 6, so 15 gives bit 21, which is 0x200000.
    EXPECT_EQ(D3DShader_SetYFlip(15, 5, true), 0x200005u);
    EXPECT_EQ(D3DShader_SetYFlip(15, 0x200005, false), 5u);
    EXPECT_EQ(D3DShader_SetYFlip(16, 5, true), 5u);
    EXPECT_FALSE(D3DShader_GetYFlip(16, ~0u));
    EXPECT_EQ(D3DShader_MaskFlags(0x3FFFC0, 0), 0u);
    // The octal digit 7 stands for sampler 0, so of the flips just bit 6 stays; the lower bits
    // pass: 0x2A + 0x40.
    EXPECT_EQ(D3DShader_MaskFlags(0x3FFFEA, 7), 0x6Au);
    EXPECT_EQ(D3DShader_SetVSSampler(12, 0x4F), 0x4Cu);
}

TEST(ShaderKey, FindsUnitsForTheVertexShadersSamplers) {
    constexpr uint64_t lastFour = 07777000000000000;
    EXPECT_EQ(D3DShader_FindVSSamplerStartIndex(4, 0), 12);
    EXPECT_EQ(D3DShader_FindVSSamplerStartIndex(4, lastFour), 8);
    EXPECT_EQ(D3DShader_FindVSSamplerStartIndex(1, AllSamplers & ~lastFour), 12);
    EXPECT_EQ(D3DShader_FindVSSamplerStartIndex(1, AllSamplers & ~D3DShader_GetStageMask(14)), 14);
    // With no unit free the answer falls back to 12.
    EXPECT_EQ(D3DShader_FindVSSamplerStartIndex(1, AllSamplers), 12);

    VSSamplerMappings mappings;
    const ShaderNeeds needs{.vsSamplers = 0b1010};
    D3DShader_SetVSSamplerMappings(&needs, 12, &mappings);
    // Units are handed out in sequence to the samplers in use, 1 and 3; the others get -1.
    EXPECT_EQ(mappings.units, (std::array{-1, 12, -1, 13}));
}

TEST(ShaderHints, AreKeptAsFileNames) {
    const std::string longName(1100, 'x');
    MacSetShaderNameHint(("a/b/" + longName).c_str());
    EXPECT_EQ(MacGetShaderNameHint(), ("a_b_" + longName).substr(0, 1023));
    MacSetShaderNameHint(nullptr);
    EXPECT_EQ(MacGetShaderNameHint(), nullptr);
    MacSetShaderEffectNameHint("fx/water");
    EXPECT_STREQ(MacGetShaderEffectNameHint(), "fx/water");

    const TemporaryFolder folder;
    const DWORD code[] = {0xFFFE0101, 0x0000FFFF};
    const std::string file = folder.Path() / "fx:water.vso";
    D3DShader_DumpBinaryToFile(file, sizeof code, code);
    EXPECT_EQ(std::filesystem::file_size(folder.Path() / "fx.water.vso"), sizeof code);
}
