/*
 * Checks some separate services of the engine: textures released a few frames late, the table of
 * face material flags, and text functions that keep to a given size.
 */
#include "engine/backend/Zyphra.h"
#include "engine/support/EngineBench.h"
#include "engine/textures/CZypTexture.h"
#include "kit/formats/Texture.h"

#include <gtest/gtest.h>

namespace {

// The delayed release holds the only reference afterwards.
void Delay(EngineBench& bench, const std::string& name) {
    bench.AddResource(name + ".txb", kit::WriteTexture({.pictures = {kit::PlainImage(2, 2, 0)}}));
    CZypTexture* texture = ZypTextureGet(name.c_str());
    ZypMakeCurrent();
    // Takes a reference of its own, so that the one from ZypTextureGet can be given up on the next
    // line.
    ZypAddTextureToDelayFree(texture);
    ZypTextureRelease(texture);
}

bool Exists(char const* name) {
    // Finds a texture only while it is loaded, whereas ZypTextureGet would load it from the bench
    // again.
    return ZypTextureSetFrame(name, 0, TextureFrameMode::Clamp) != nullptr;
}

TEST(DelayedTextures, GoWithTheSecondFrameOrWhenTheyAreDumped) {
    EngineBench bench;
    Delay(bench, "early");
    // The counter has to step twice after the delay: early is still there after one step and gone
    // after two, while late has seen only one. The thumbnail goes sooner because it is dumped by
    // name, whose case does not matter.
    ZypIncrementGlobalFrameCounter();
    Delay(bench, "late");
    Delay(bench, "thumbnail");
    EXPECT_TRUE(Exists("early"));

    ZypIncrementGlobalFrameCounter();
    ZypDumpDelayFreedTexture("THUMBNAIL");
    EXPECT_FALSE(Exists("early"));
    EXPECT_FALSE(Exists("thumbnail"));
    EXPECT_TRUE(Exists("late"));
}

TEST(FaceMaterials, ColumnsThatAreNotGivenHaveTheirDefaults) {
    EXPECT_FALSE(ZypGetFaceMaterialFlag(0, FaceWalkable));
    const bool walkable[] = {false, true};
    ZypSetFaceMaterials(2, 1, walkable, nullptr, nullptr, nullptr, nullptr);
    // Drivable is true where no column is given, so the false for materials -1 and 2 comes from
    // their being out of range and not from a default.
    const std::tuple<int, ZyphraFaceMaterialProperty, bool> cases[] = {
        {0, FaceWalkable, false}, {1, FaceWalkable, true},      {0, FaceDrivable, true},
        {0, FaceTrigger, true},   {1, FaceBlocksFlares, false}, {-1, FaceDrivable, false},
        {2, FaceDrivable, false}};
    for (const auto& [material, property, expected] : cases)
        EXPECT_EQ(ZypGetFaceMaterialFlag(material, property), expected) << material << ' ' << property;
}

TEST(BoundedTexts, AlwaysEndWithinTheirSize) {
    char text[6] = "#####";
    safestrcpy(text, "lantern", 0);
    EXPECT_STREQ(text, "#####");
    // A size of 0 wrote nothing at all. With 4, three letters and the zero are written, and the
    // byte after them keeps its #.
    safestrcpy(text, "lantern", 4);
    EXPECT_EQ(std::string(text, 5), std::string("lan\0#", 5));
    safesprintf(text, 3, "%d", 12345);
    EXPECT_STREQ(text, "12");

    EXPECT_STREQ(ZypGetVersionStringOfZypIOVersion(7), "KQ0031");
    for (const int version : {2, 8, INT32_MIN})
        EXPECT_STREQ(ZypGetVersionStringOfZypIOVersion(version), "INVALID");
}

} // namespace
