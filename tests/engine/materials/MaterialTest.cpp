/*
 * Checks a single material: how it blends, how its text is written and parsed, and which texture
 * references it holds. Read feeds text to ParseField line by line, on top of what the material
 * already has, and TextOf turns the result back into text for comparison. Textures are named first
 * and judged later: a missing or unfit one is found out when ZypTextureMakeCurrent runs.
 */
#include "engine/materials/Material.h"

#include "engine/support/TextureBench.h"
#include "engine/textures/CZypTextureBasic.h"
#include "pictures/PictureBench.h"

#include <sstream>

namespace {

std::string TextOf(const CNodeMaterial& material) {
    std::string text;
    material.Write(text);
    return text;
}

void Read(CNodeMaterial& material, const std::string& text) {
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);)
        material.ParseField(line.c_str());
}

int References(CZypTexture* texture) {
    return texture->AsCZypTextureBasic()->m_referenceCount;
}

} // namespace

TEST(MaterialPictures, EachBlendPairGivesItsColours) {
    TextureBench bench(3, 1);
    // The last two lie on either side of the punch-through threshold.
    bench.AddPlain("red", kit::ImageOf(3, 1, {0x00C80000, 0x59C80000, 0x5AC80000}), "filter 0");
    D3DRender::Enable(Zyphra::EnableAlphaTest);
    const Color behind{40, 0, 200};
    // Alpha 90 leaves 200 * 90 / 255 = 70.6 of the red. Added to the 40 behind it that gives 111;
    // mixed with 40 * 165 / 255 = 25.9 it gives 96. With punch-through, alpha 89 leaves the
    // background as it is and 90 covers it completely.
    const std::pair<const char*, std::vector<Color>> cases[] = {
        {"blending 2", {behind, behind, {200, 0, 0}}},
        {"blending 1", {behind, {110, 0, 200}, {111, 0, 200}}},
        {"blending 0", {behind, {96, 0, 130}, {96, 0, 129}}},
    };
    for (const auto& [line, colours] : cases) {
        CBaseMaterial material;
        material.ParseField(line);
        material.SetTexture(0, "red");
        Picture expected(3, 1);
        expected.pixels = colours;
        const auto draw = [&] {
            material.SetBlendingMode();
            EXPECT_EQ(Dx9State::GetRenderState(D3DRS_ZWRITEENABLE) == FALSE, material.IsAdditive());
            bench.DrawTexture(material.m_textures[0]);
            material.UnSetBlendingMode();
        };
        EXPECT_TRUE(SamePicture(expected, bench.Frame(draw, behind), 1, false)) << line;
        // Depth writes, which are off while an additive material is set, have to be back on after
        // UnSetBlendingMode.
        EXPECT_TRUE(Dx9State::GetRenderState(D3DRS_ZWRITEENABLE));
    }
}

TEST(Material, ItsTextIsReadBackAsItWasWritten) {
    // Compared character by character, down to the two spaces after TerrainCoordMultiplier.
    const std::string text =
        "Texture0 a\nTexture1 b\nTexture2 c\nTexture3 d\nbumpmap e\nenvmap f\nRenderPathID 12\n"
        "CubeMultiplier 0.250000\nOpacity1 2\nOpacity2 3\nBumpCoordMultiplier 4.000000\n"
        "TerrainCoordMultiplier  5.000000\nFalloff 6.000000\nWaterAlpha 7.000000\n"
        "Diffuse 0.100000 0.200000 0.300000\nAmbient 0.400000 0.500000 0.600000\n"
        "BumpMapIsSpecular 1\nDoubleSided 1\nblending 1\n";
    CNodeMaterial material;
    Read(material, text);
    // None of these lines may change anything: words where a number belongs, a missing name, and a
    // key that is merely the beginning of a known one.
    Read(material, "blending FALSE\nTexture0\nFalloff x\nOpacity 9");
    EXPECT_EQ(TextOf(material), text);

    // Keys ignore case. The name is cut to 31 characters, and the huge numbers must not spoil the
    // Ambient line that follows them in the text.
    Read(material, "TEXTURE1 " + std::string(100, 'n') + "\nDiffuse 1e30 1e30 1e30");
    CNodeMaterial again;
    Read(again, TextOf(material));
    EXPECT_EQ(again.m_textureNames[1], std::string(31, 'n'));
    EXPECT_EQ(again.Ambient, material.Ambient);
}

TEST(Material, EachSlotHoldsOneReference) {
    TextureBench bench;
    const HeldTexture stone(ZypTextureGet("stone")), sky(ZypTextureGet("sky"));
    {
        CBaseMaterial material, copy;
        material.InitializeTextures("stone", "", "NULL", nullptr);
        // The slots end at 3, so this takes no reference. Stone is later held by the test, the
        // material and the copy, which makes the 3 below.
        material.SetTexture(4, "stone");
        material.SetBumpMap("null");
        material.SetEnvMap("sky");
        EXPECT_TRUE(material.m_textures[1]->IsNull() && material.m_textures[2]->IsNull() &&
                    !material.m_bumpMap);
        EXPECT_TRUE(stone->IsEnvironmentMapped());

        copy.Copy(&material);
        // Copying a material onto itself must neither lose nor add a reference.
        copy.Copy(&copy);
        EXPECT_EQ(std::pair(References(stone.get()), References(sky.get())), std::pair(3, 3));
        // The environment mapping is a mark on the texture in slot 0, so the one that replaces it
        // has to receive it.
        copy.ReplaceTexture0("moss");
        EXPECT_TRUE(copy.m_textures[0]->IsEnvironmentMapped());
        material.SetEnvMap("Null");
        EXPECT_FALSE(stone->IsEnvironmentMapped() || material.HasEnvMap());
    }
    EXPECT_EQ(std::pair(References(stone.get()), References(sky.get())), std::pair(1, 1));
}

TEST(Material, DoesWithoutTexturesThatTurnOutUnusable) {
    TextureBench bench;
    bench.AddPlain("flat", kit::PlainImage(2, 2, 0));
    bench.AddPlain("relief", kit::PlainImage(2, 2, 0), "isbumpmap 2");
    CBaseMaterial material;
    material.SetTexture(0, "missing");
    material.SetEnvMap("missing");
    material.SetBumpMap("flat");
    // Neither has been loaded yet, so both names are still taken at their word.
    EXPECT_TRUE(material.HasBumpMap() && material.HasEnvMap());

    ZypTextureMakeCurrent();
    EXPECT_FALSE(material.HasBumpMap() || material.m_bumpMap || material.HasEnvMap());
    EXPECT_EQ(material.BindTexture0(), 0u);
    material.ReplaceTexture0("flat");
    // Flat does exist, but a slot whose texture turned out missing stays empty.
    EXPECT_TRUE(material.m_textures[0]->IsNull());

    material.SetBumpMap("relief");
    ZypTextureMakeCurrent();
    EXPECT_TRUE(material.HasBumpMap());
}
