/*
 * Drives the texture manager through its global functions: lookup by name, binding, slots,
 * ordering, refreshing and the settings read from txi texts. In each test a TextureBench comes
 * first, because it supplies the running engine and the resources that later calls search.
 * HeldTexture owns one reference, so the scope of these variables decides when a texture is
 * released. Stage, mode and mipmap switches are global, and the tests set them back after use.
 */
#include "engine/support/TextureBench.h"
#include "engine/textures/CZypTextureBasic.h"

#include <gtest/gtest.h>

namespace {

const kit::Image Opaque = kit::PlainImage(4, 4, 0xFF808080);

// The reference points into the texture, so the caller has to keep that held.
const TextureSettings& SettingsOf(const HeldTexture& texture) {
    return texture->AsCZypTextureBasic()->GetSettings();
}

} // namespace

TEST(Textures, AreSharedByNameInAnyCase) {
    TextureBench bench;
    // Names are cut at 31 characters: the lookup below with "cut" appended has to find this one.
    const std::string longName(31, 'n');
    // The first two have one hash.
    const std::string names[] = {"ab", "ba", "\xE4pfel", longName};
    std::vector<HeldTexture> textures;
    for (const std::string& name : names)
        textures.emplace_back(ZypTextureGet(name.c_str()));
    for (int i = 0; const std::string& name :
                    {std::string("AB"), std::string("bA"), std::string("\xE4PFEL"), longName + "cut"}) {
        // The lookup adds a reference to the existing texture, which keeps the spelling it was
        // first asked for by. It is dropped at the end of the round, so clearing the vector later
        // releases the last ones.
        const HeldTexture again(ZypTextureGet(name.c_str()));
        EXPECT_EQ(again.get(), textures[i].get());
        EXPECT_EQ(again->GetName(), names[i++]);
    }
    textures.clear();
    // With its last holder gone, "ab" is no longer found by name.
    EXPECT_EQ(ZypTextureSetFrame("ab", 0, TextureFrameMode::Wrap), nullptr);
    ZypTextureMakeCurrent();
}

TEST(Textures, TheLastReleaseUnbindsAndFreesTheSlot) {
    TextureBench bench;
    for (const char* name : {"first", "second", "third"})
        bench.AddPlain(name, Opaque);
    HeldTexture first = bench.Build("first");
    const HeldTexture second = bench.Build("second");
    const uint32_t tid = ZypTextureGetTID(first.get());
    // Bind works on the stage chosen here. Stage 2 shows that the release below clears the stage
    // where the texture is bound, not the current one, which is 0 again by then.
    D3DRender::cm_uiCurrentStage = 2;
    first->Bind();
    D3DRender::cm_uiCurrentStage = 0;
    EXPECT_EQ(D3DRender::cm_nD3DCurrentTID[2], tid);

    // The second texture stays held, so the slot that the third one receives can only be the one
    // freed here.
    first.reset();
    Held<IDirect3DBaseTexture9> bound;
    bench.Device()->GetTexture(2, Into(bound));
    EXPECT_EQ(bound, nullptr);
    EXPECT_EQ(D3DRender::cm_nD3DCurrentTID[2], 0u);
    EXPECT_EQ(ZypTextureGetTID(bench.Build("third").get()), tid);
}

TEST(Textures, StaticOnesAreOrderedByOpacity) {
    TextureBench bench;
    std::vector<HeldTexture> textures;
    for (const uint32_t alpha : {255, 128, 255, 51, 255}) {
        const std::string name = "t" + std::to_string(textures.size());
        bench.AddPlain(name, kit::PlainImage(2, 2, alpha << 24));
        // The fifth picture is loaded in dynamic mode and must therefore be absent from the
        // ordering, although it is opaque.
        if (textures.size() == 4)
            ZypTextureSetModeDynamic();
        textures.emplace_back(ZypTextureGet(name.c_str()));
    }
    ZypTextureSetModeStatic();
    // Static mode is back on, so what keeps this texture out of the ordering is its missing
    // picture.
    const HeldTexture missing = bench.Build("missing");
    EXPECT_TRUE(missing->IsInvalid());

    std::vector<int> expected;
    // Opaque textures come first in the order of their creation, then alpha 128 before alpha 51.
    for (const int i : {0, 2, 1, 3})
        expected.push_back(ZypTextureGetTID(textures[i].get()));
    EXPECT_EQ(std::vector(ZypTextureGetOrdering().begin(), ZypTextureGetOrdering().end()), expected);
    EXPECT_EQ(static_cast<int>(ZypTextureGetMaxTexID()), std::ranges::max(expected));
}

TEST(Textures, CellNumbersWrapOrAreClamped) {
    TextureBench bench;
    bench.AddPlain("sheet", Opaque, "numx 4\nnumy 2");
    // Four by two gives 8 cells: 9 wraps to 9 - 8 = 1 or is clamped to 7, and -3 is clamped to 0.
    // Mode 2 ends at 7 for cell 99, as clamping would.
    const HeldTexture texture = bench.Build("sheet");
    using namespace TextureFrameMode;
    for (const auto& [cell, mode, shown] :
         {std::array<int, 3>{9, Wrap, 1}, {9, Clamp, 7}, {99, 2, 7}, {-3, Clamp, 0}, {3, 2, 3}})
        EXPECT_EQ(ZypTextureSetFrame("sheet", cell, mode)->GetTIDIndex(), shown);
}

TEST(Textures, ARefreshFindsAPictureThatWasMissing) {
    TextureBench bench;
    const HeldTexture texture = bench.Build("late");
    bench.AddPlain("late", Opaque);
    // The refresh repairs the texture in place, so the reference taken before the picture existed
    // becomes valid.
    ZypTextureRefreshAll();
    EXPECT_FALSE(texture->IsInvalid());
    EXPECT_EQ(bench.ReadLevel(texture), Texels(16, 0xFF808080));
}

TEST(Textures, MayBeHeldBeyondTheEndOfTheEngine) {
    HeldTexture held;
    for (int run = 0; run < 2; ++run) {
        TextureBench bench;
        bench.AddPlain("wall", Opaque);
        HeldTexture fresh = bench.Build("wall");
        // In the second run the texture of the first engine is still alive, so its address cannot
        // be reused. Equal pointers would mean that the new engine had found the old texture.
        EXPECT_NE(fresh.get(), held.get());
        // This releases the texture of the ended engine while the next one is running.
        held = std::move(fresh);
        EXPECT_EQ(bench.ReadLevel(held), Texels(16, 0xFF808080));
    }
    EXPECT_EQ(ZypTextureGetTID(held.get()), 0u);
}

TEST(Textures, TheNullTextureIgnoresSettersAndClearsTheStage) {
    TextureBench bench;
    bench.AddPlain("wall", Opaque);
    const HeldTexture wall = bench.Build("wall");
    // Something has to be bound first, or the final check for 0 would prove nothing.
    wall->Bind();
    CZypTexture* none = ZypTextureGetNULL();
    none->SetIsEnvironmentMapped(true);
    EXPECT_EQ(ZypTextureMessage(none, "cube 1"), 0);
    EXPECT_FALSE(none->IsEnvironmentMapped() || none->IsCubeMap());
    none->Bind();
    EXPECT_EQ(D3DRender::GetCurrentTID(), 0u);
}

TEST(TextureSettings, AreReadLineByLineAndForgiveEverything) {
    TextureBench bench;
    // Keywords match in any case, and lines may end in \r, \n or both. The 255 x fill one line, so
    // "cube 1" is read as the next. Nothing after the zero byte applies, which leaves numy at 1.
    bench.AddResource("odd.txi",
                      "NUMX 4\r\n\r\n \tfilter 0\rmipmap yes\nisbumpmap true\nspecularcolor 0.5\nunknown 1\n"
                      "downsamplemin 2\ndownsamplemin 0\n" +
                          std::string(255, 'x') + "cube 1\n" + '\0' + "\nnumy 2");
    const HeldTexture texture(ZypTextureGet("odd"));
    EXPECT_EQ(std::tuple(texture->GetNumX(), texture->GetNumY(), texture->GetFilter()), std::tuple(4, 1, 0));
    EXPECT_TRUE(texture->GetMipMap() && texture->IsBumpMap() && texture->IsCubeMap());
    EXPECT_EQ(texture->GetSpecularColor(), (Vector{0.5f, 1, 1}));
    // The later, smaller value of 0 does not replace the 2.
    EXPECT_EQ(SettingsOf(texture).downSampleLevel, 2);
    EXPECT_EQ(texture->GetFontInfo(), nullptr);
}

TEST(TextureSettings, ListsTakeTheirRowsFromTheText) {
    TextureBench bench;
    bench.AddResource("font.txi",
                      "upperleftcoords 2\n0 1 0\n\n0.5 1 0\nlowerrightcoords\n0.5 0 0\nendlist\nnumchars 2");
    const HeldTexture texture(ZypTextureGet("font"));
    const CZypFontInfo* font = texture->GetFontInfo();
    ASSERT_NE(font, nullptr);
    EXPECT_EQ(std::tuple(font->upperleftcoords.count, font->lowerrightcoords.count, font->numchars),
              std::tuple(2, 1, 2));
    EXPECT_EQ(font->upperleftcoords[1], (Vector{0.5f, 1, 0}));
}

TEST(TextureSettings, ThoseOfAnotherNameApplyToABuiltTexture) {
    TextureBench bench;
    bench.AddPlain("wall", Opaque, "envmapalpha 0.5");
    bench.AddResource("shiny.txi", "envmapalpha 0.25");
    const HeldTexture texture = bench.Build("wall");
    // The switch is global and is read while the settings are applied, so it has to be on before
    // the call. It is reset at once to leave later tests alone.
    disablemipmapsonincomingtextures = 1;
    EXPECT_EQ(ZypTextureSetAttributes(texture.get(), "shiny"), 1);
    disablemipmapsonincomingtextures = 0;
    EXPECT_EQ(texture->GetEnvMapAlpha(), 0.25f);
    EXPECT_FALSE(texture->GetMipMap());
}
