/*
 * Bakes material and texture setting sources and compares the outcome with materials built in
 * code, with plain text or with the start of a complaint. Materials are baked to .mab files named
 * by MaterialId, and once more by name if the source says so. Texture settings stay text but are
 * checked, also against the textures that lie beside them.
 */
#include "kit/compilers/Materials.h"

#include "BakerBench.h"

#include <gtest/gtest.h>

#include <cstring>

using namespace kit;

TEST(MaterialSources, BecomeResourcesNamedByTheirId) {
    // Wet builds on stone, which stands in another file with a later name, so the order of the
    // files must not matter. The empty stone.tga is there for the names to refer to.
    const BakedFiles files = BakeTexts({
        {"a.materials", "Wet\n    like stone\n    path glaze\n    bump relief\n    blend additive\n    "
                        "reflection 0.25\n    named\n"},
        {"b.materials", "stone # dry\n    textures stone - stone\n    diffuse 1 0.5 0\n    opacity 0 1\n    "
                        "double_sided\n    named\nplain\n"},
        {"stone.tga", ""},
        {"relief.txi", "proceduretype water"},
    });
    // Fields that aren't set here keep their defaults, and so does the third kind of entry in the
    // loop, "plain". The "-" in the source leaves the second texture empty.
    const Material stone{
        .textures = {"stone", "", "stone"}, .diffuse = {1, 0.5f, 0}, .doubleSided = true, .opacity1 = 0};
    Material wet = stone;
    wet.renderPath = RenderPath::Glaze;
    wet.bumpMap = "relief";
    wet.blending = Blending::Additive;
    wet.cubeMultiplier = 0.25f;
    // The id is taken from "STONE" though the source says stone, so case must not change it.
    for (const auto& [name, material] : {std::pair{"STONE", stone}, {"wet", wet}, {"plain", {}}})
        EXPECT_EQ(files.at(std::to_string(MaterialId(name)) + ".mab"),
                  WriteMaterial(material, MaterialId(name)))
            << name;
    // The file under the name is written without an id, so it is compared apart from the numbered
    // one. plain doesn't say "named" and has only its number.
    EXPECT_EQ(files.at("wet.mab"), WriteMaterial(wet));
    EXPECT_FALSE(files.contains("plain.mab"));
}

TEST(MaterialSources, MistakesAreToldWithFileAndLine) {
    // When two materials are like each other, the complaint falls on the line that closes the
    // circle, here 4. "a" and "A" clash because ids ignore case.
    const std::pair<const char*, const char*> cases[] = {
        {"a\n    textures - moss", "m.materials:2: there is no texture \"moss\""},
        {"a\n    environment sky", "m.materials:2: there is no texture \"sky\""},
        {"a\n    blend soft", "m.materials:2: \"soft\" is none of opaque, alpha, additive"},
        {"a\n    shiny 1", "m.materials:2: a material has no \"shiny\""},
        {"a\n    diffuse 1 1", "m.materials:2: "},
        {"a\n    like b", "m.materials:2: there is no material \"b\""},
        {"a\n    like b\nb\n    like a", "m.materials:4: the material \"a\" is like itself"},
        {"a\nb\n    named\n    like a", "m.materials:4: \"like\" must be the first"},
        {"a\nA", "m.materials:2: the material \"A\" is also in m.materials"},
        {"a\n    bump seventeen_letters", "m.materials:2: the name"},
    };
    // Only the start is compared, so a case that ends after "m.materials:2: " pins the place and
    // leaves the wording free.
    for (const auto& [text, complaint] : cases)
        EXPECT_EQ(ComplaintAbout({{"m.materials", text}}).substr(0, std::strlen(complaint)), complaint);
}

TEST(TextureSettingsSources, LoseTheirCommentsAndAreOtherwiseKept) {
    // Comments and indents go, while the case of MipMap and the values on lines of their own stay.
    // No sea.tga is needed, since the texture is a procedure.
    const BakedFiles files = BakeTexts(
        {{"sea.txi",
          "# The sea\nproceduretype water\n  channelscale 2 # blue, green\n1\n0.5\nMipMap false\n"}});
    EXPECT_EQ(ToText(files.at("sea.txi")), "proceduretype water\nchannelscale 2\n1\n0.5\nMipMap false\n");
}

TEST(TextureSettingsSources, WhatTheEngineWouldPassOverIsToldWithFileAndLine) {
    const std::pair<const char*, const char*> cases[] = {
        {"clamp 1\nmipmaps 0", "t.txi:2: a texture has no setting \"mipmaps\""},
        {"mipmap yes", "t.txi:1: the value must be"},
        {"numx 0", "t.txi:1: "},
        {"numx 0x2", "t.txi:1: the number must be decimal"},
        {"specularcolor 1 1", "t.txi:1: "},
        {"proceduretype Water", "t.txi:1: the procedures are"},
        {"fps 4\nproceduretype cycle", "t.txi:1: \"fps\" must follow"},
        {"proceduretype wave\nwaterwidth 4", "t.txi:2: \"waterwidth\" must follow"},
        {"proceduretype wave\nchannelscale\n1", "t.txi:2: the list is cut short"},
        {"proceduretype wave\nchannelscale 2\n1\nspeed 2", "t.txi:4: "},
        {"clamp 1", "t.txi:1: there is no texture \"t\""},
        {"filerange 2", "t.txi:1: there is no texture \"t1\""},
    };
    for (const auto& [text, complaint] : cases)
        EXPECT_EQ(ComplaintAbout({{"t.txi", text}, {"t0.tga", ""}}).substr(0, std::strlen(complaint)),
                  complaint);
}
