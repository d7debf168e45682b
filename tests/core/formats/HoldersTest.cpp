/*
 * Loads layouts, lip sync and images by name through CLYT, CLIP, CBIP and CResHelper. SetUp packs
 * good and broken resources into one resource image and registers it, and the tests then ask for
 * them without a path or an extension. They check the loaded values, what stays after a release,
 * and what a failed load leaves behind.
 */
#include "core/formats/CLIP.h"
#include "core/formats/CLYT.h"
#include "core/formats/CResTGA.h"

#include "kit/formats/Containers.h"
#include "kit/formats/Image.h"
#include "kit/formats/Layout.h"
#include "kit/formats/LipSync.h"
#include "support/ResourceLibrary.h"

#include <gtest/gtest.h>

// What the game's holders make of resources that come from a resource image, with its padding behind them.
class FormatHolders : public testing::Test, protected ResourceLibrary {
protected:
    // The image has to be on disk before it is added to the resource manager. The text and the
    // binary lip sync share the name "line", so only the type that a holder asks for tells them
    // apart.
    void SetUp() override {
        const kit::Layout quay{.rooms = {{"quay_01", 1, 2, 3}}};
        // 2 * 2 pixels of 3 bytes make the 12 bytes.
        const kit::Image pixels{2, 2, 24, kit::Bytes(12, std::byte(7))};
        const kit::LipRange range{.milliseconds = 2500};
        data.Write("all.rim",
                   kit::WriteResourceImage({
                       {"quay.lyt", kit::WriteLayout(quay)},
                       {"bad.lyt", "beginlayout\n"},
                       {"line.lip", kit::WriteLip(range, {kit::LipFrame{}})},
                       {"short.lip", "one line"},
                       {"line.bip", kit::WriteBip(range, {kit::BipFrame{{9}, {}}, kit::BipFrame{}})},
                       {"plain.tga", kit::WriteTga(pixels)},
                       {"packed.tga", kit::WriteTga(pixels, true)},
                   }));
        ASSERT_EQ(g_pExoResMan->AddResourceImageFile("HD0:all", 0, 0, 1), 1);
    }
};

TEST_F(FormatHolders, LoadLayoutsAndKeepThemAfterTheResourceIsReleased) {
    CLYT layout;
    ASSERT_EQ(layout.LoadLayout("quay"), 1);
    // The rooms are read after this call, so the layout must own copies and not point into the
    // resource.
    layout.UnloadLayout();
    ASSERT_EQ(layout.GetRoomCount(), 1);
    EXPECT_TRUE(layout.GetRoomName(0) == "quay_01");
    EXPECT_EQ(layout.GetRoomPosition(0), (Vector{1, 2, 3}));

    // This resource exists but ends before its counts, unlike "missing", which can't be found at
    // all.
    EXPECT_EQ(layout.LoadLayout("bad"), 0);
    EXPECT_EQ(layout.GetRoomCount(), 0) << "an earlier layout must not show through";
    EXPECT_EQ(layout.LoadLayout("missing"), 0);
}

TEST_F(FormatHolders, LoadLipSyncFromBothForms) {
    CLIP text;
    for (int round = 0; round < 2; ++round) { // the second time from the cached resource
        ASSERT_EQ(text.LoadLip("line"), 1);
        EXPECT_EQ(text.GetNumVisemes(), 1u);
        // The range is 2.5 seconds long, and the holder reports 0.3 seconds more.
        EXPECT_FLOAT_EQ(text.GetDuration(), 2.8f);
        EXPECT_EQ(text.GetVisemes()[0], 63);
        text.UnloadLip();
    }
    CBIP binary;
    // Two frames tell this resource from the text form of the same name, which has one.
    ASSERT_EQ(binary.LoadLip("line"), 1);
    EXPECT_EQ(binary.GetNumVisemes(), 2u);
    EXPECT_EQ(binary.GetVisemes()[0], 9);

    EXPECT_EQ(text.LoadLip("short"), 0);
    EXPECT_EQ(text.LoadLip("missing"), 0);
    EXPECT_EQ(text.GetNumVisemes(), 0u);
}

TEST_F(FormatHolders, GiveTheSamePixelsForPlainAndPackedImages) {
    class Texture : public CResHelper<CResTGA, RESTYPE_TGA> {
    public:
        // Gives the test the resource itself, so that it can call Demand, Release and Dump in the
        // order it needs.
        CResTGA* operator->() { return m_resource; }
    } texture;
    for (const char* name : {"plain", "packed"}) {
        SCOPED_TRACE(name);
        texture.SetResRef(name);
        // The fives show whether a call wrote anything: before Demand the query has to fail and
        // leave them alone.
        uint32_t width = 5, height = 5;
        uint8_t bits = 5;
        EXPECT_EQ(texture->GetTGAAttrib(&width, &height, &bits), 0);
        EXPECT_EQ(width, 5u);
        ASSERT_NE(texture->Demand(), nullptr);
        EXPECT_EQ(texture->GetTGAAttrib(&width, &height, &bits), 1);
        EXPECT_EQ(width, 2u);
        EXPECT_EQ(bits, 24);
        // The size may be larger than the picture, so only the first 12 bytes are compared.
        ASSERT_GE(texture->GetTGASize(), 12u);
        EXPECT_EQ(std::string(reinterpret_cast<const char*>(texture->GetTGADataPtr()), 12),
                  std::string(12, 7));
        // Release gives back the demand from above; after Dump there must be no pointer to the
        // pixels left.
        texture->Release();
        texture->Dump();
        EXPECT_EQ(texture->GetTGADataPtr(), nullptr);
    }
}
