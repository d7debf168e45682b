/*
 * Tests how the engine finds, shares, reads and gives back resources from a folder or an image
 * file. Tests write their files through AddToFolder or AddImage, ask for them by name and read
 * them through handles or the calls that take none, which go on with the current resource. The
 * fixture's destructor then checks that nothing is still held, so each test has to release what it
 * got.
 */
#include "engine/resources/ZypResources.h"

#include "engine/resources/CZyphraInterface.h"
#include "engine/resources/Rasters.h"
#include "engine/resources/ResourceHolders.h"
#include "kit/formats/Containers.h"
#include "kit/formats/Texture.h"
#include "support/ResourceLibrary.h"

#include <gtest/gtest.h>

namespace {

class EngineResources : public testing::Test, public ResourceLibrary {
protected:
    ~EngineResources() override {
        // This runs after the test's own handles are gone but before the fixture's members and
        // bases are destroyed, so whatever a test has left behind is still counted.
        EXPECT_EQ(CZyphraInterface::GetHolderCount(), 0u);
        EXPECT_EQ(Resources.count, 0);
    }

    void AddToFolder(const std::string& name, const kit::Bytes& bytes) {
        // The file is written first, so it's there when the folder is registered.
        data.Write("folder/" + name, bytes);
        resources.AddResourceDirectory("HD0:folder");
    }
    void AddToFolder(const std::string& name, std::string_view text) {
        AddToFolder(name, kit::ToBytes(text));
    }

    void AddImage(const std::vector<kit::Resource>& contents) {
        data.Write("data/pier.rim", kit::WriteResourceImage(contents));
        ASSERT_TRUE(ZypAddResourceImageFile("pier", 0));
        ASSERT_TRUE(ZypResourceImageFileExists("pier"));
    }

    static std::string Contents(const OpenResource& resource) { return kit::ToText(resource.Unread()); }

    const kit::Image picture = kit::PlainImage(4, 2, 0xFF102030);
    const CZyphraInterface m_interface;
};

} // namespace

TEST_F(EngineResources, EachKindIsServedAndComesBack) {
    for (const std::string extension : {"mdl", "mdx", "mat", "mab", "txi", "vis", "pvd"}) {
        SCOPED_TRACE(extension);
        AddToFolder("thing." + extension, extension + " bytes");
        int32_t size = 0;
        // The name differs in case from the file's and the extension has a dot; neither may
        // matter.
        const ScopedResource resource(ZypResGet("Thing", ("." + extension).c_str(), &size));
        ASSERT_TRUE(resource);
        EXPECT_EQ(Contents(*resource), extension + " bytes");
        EXPECT_EQ(size, 9);
        EXPECT_EQ(resource->m_type, kit::ResourceType(extension));
    }
    AddToFolder("thing.2da", "no business of the engine's");
    // The 2da file does exist in the folder, yet asking for it gives null just as for a missing
    // one.
    for (const auto& [name, extension] :
         {std::pair{"thing", "2da"}, {"thing", nullptr}, {"", "mdl"}, {"other", "mdl"}})
        EXPECT_EQ(ZypResGet(name, extension), nullptr);
}

TEST_F(EngineResources, BytesStayUntilTheirLastUserLetsGo) {
    AddToFolder("boat.mdx", "vertices");
    ScopedResource first(ZypResGet("boat", "MDX"));
    const ScopedResource second(ZypResGet("BOAT", "mdx"));
    ZypResRemove(second.get());
    // The removal came while both handles were in use, so the bytes have to be there still.
    EXPECT_NE(ZypResGetDataBytes(8, first.get()), nullptr);
    first.reset();
    EXPECT_EQ(CZyphraInterface::GetHolderCount(), 1u);
    // The first handle has read all 8 bytes, but they are unread for the second, as each keeps its
    // own place.
    EXPECT_EQ(Contents(*second), "vertices");
    EXPECT_EQ(ZypResGetNextLine(), nullptr);
}

TEST_F(EngineResources, MemoryAndFilesAreReadAlikeAndNeverBeyondTheirEnd) {
    AddToFolder("text.mat", "a\n1234567b");
    for (const bool fromFile : {false, true}) {
        const ScopedResource resource(fromFile ? ZypResGet(fopen("folder/text.mat", "rb"))
                                               : ZypResGet("text", "mat"));
        EXPECT_STREQ(ZypResGetNextLine(), "a\n");
        const void* block = ZypResGetDataBytes(4, resource.get());
        EXPECT_EQ(std::string_view(static_cast<const char*>(block), 4), "1234");
        ZypResFreeDataBytes(resource.get(), block);
        // The three characters come back as a string with a closing zero, although a b follows
        // them in the data.
        EXPECT_STREQ(ZypResGetData(3), "567");
        EXPECT_STREQ(ZypResGetNextLine(), "b");
        EXPECT_EQ(ZypResGetNextLine(), nullptr);
        EXPECT_EQ(ZypResGetData(INT32_MAX), nullptr);
        // Added to the position, UINT32_MAX would wrap round to a place before it, so a plain sum
        // wouldn't show that this is too much.
        for (const uint32_t length : {1u, UINT32_MAX})
            EXPECT_EQ(ZypResGetDataBytes(length, resource.get()), nullptr);
    }
}

TEST_F(EngineResources, ALineThatIsTooLongEndsTheReading) {
    // With its line break the first line has 8191 characters and is still read; the second has
    // 8192. After that one the reader doesn't go on to the c.
    const std::string text = std::string(8190, 'a') + '\n' + std::string(8191, 'b') + "\nc\n";
    const ScopedResource resource(ZypResOpenText(text));
    EXPECT_EQ(std::strlen(ZypResGetNextLine()), 8191u);
    EXPECT_EQ(ZypResGetNextLine(), nullptr);
    EXPECT_EQ(ZypResGetNextLine(), nullptr);
}

TEST_F(EngineResources, AProcessedTextureCarriesItsOwnSettings) {
    AddToFolder("wall.txi", "the plain picture's");
    for (const std::string settings : {"clamp 1\n", ""}) {
        const std::string name = settings.empty() ? "bare" : "wall";
        AddToFolder(name + ".txb", kit::WriteTexture({.pictures = {picture}, .settings = settings}));
        int32_t size = 0;
        OpenResource* resource = ZypResGet(name.c_str(), ".txi", &size);
        ASSERT_NE(resource, nullptr);
        // The complement sets these settings apart from a file of their own: 8 characters give -9
        // and none give -1, never a size of 0 or more. ZypResFree gets the same value back.
        EXPECT_EQ(size, ~static_cast<int32_t>(settings.size()));
        EXPECT_EQ(Contents(*resource), settings);
        ZypResFree(resource, size);
    }
}

TEST_F(EngineResources, AFolderBeatsAnImageAndOtherwiseTheProcessedPictureWins) {
    const kit::Bytes plain = kit::WriteTga(picture), processed = kit::WriteTexture({.pictures = {picture}});
    AddImage({{"both.tga", plain}, {"both.txb", processed}, {"mended.txb", processed}, {"plain.tga", plain}});
    // The folder's plain picture competes with a processed one in the image, so here the place
    // decides. For both, the two lie side by side in the image and the kind decides.
    AddToFolder("mended.tga", plain);
    for (const auto& [name, type] : {std::pair<const char*, RESTYPE>{"both", RESTYPE_TXB},
                                     {"mended", RESTYPE_TGA},
                                     {"plain", RESTYPE_TGA},
                                     {"none", RESTYPE_NONE}}) {
        EXPECT_EQ(CZyphraInterface::GetHighestPriorityTextureFormat(name, true, true), type) << name;
        RasterAttributes attributes;
        uint8_t* pixels = ZypGetProcessedRaster(name, &attributes);
        // For mended no processed pixels may come, though the image holds some, because the plain
        // picture has won.
        EXPECT_EQ(pixels != nullptr, type == RESTYPE_TXB) << name;
        if (pixels)
            ZypReleaseRaster(pixels, true);
    }
    EXPECT_GT(ZypGetResourceImageFileSize("pier"), 0);
    ZypRemoveResourceImageFile("pier");
    EXPECT_EQ(ZypResourceImageFileState("pier"), 0);
}

TEST_F(EngineResources, HeadersAreReadWithoutLoading) {
    AddToFolder("wall.tga", kit::WriteTga(picture));
    AddToFolder("wall.txb",
                kit::WriteTexture({.pictures = {picture}, .format = kit::TextureFormat::Dxt1, .levels = 0}));
    int32_t width = 0, height = 0, bytes = 0;
    ASSERT_TRUE(ZypGetRasterHeader("wall", &width, &height, &bytes));
    EXPECT_EQ(std::tuple(width, height, bytes), std::tuple(4, 2, 4));
    RasterAttributes read;
    ASSERT_TRUE(ZypGetProcessedRasterHeader("wall", &read));
    // With levels = 0 the file has the full chain of 4x2, 2x1 and 1x1. Each fits into one Dxt1
    // block of 8 bytes, so the compressed size is 3 * 8 = 24.
    EXPECT_EQ(
        std::tuple(read.width, read.height, read.bytesPerPixel, read.mipMaps, read.compressedSize, read.size),
        std::tuple(4, 2, 3, 3, 24u, 0u));
    EXPECT_FALSE(ZypGetRasterHeader("missing", &width, &height, &bytes));
    EXPECT_FALSE(ZypGetProcessedRasterHeader("missing", &read));
}

TEST_F(EngineResources, ARasterComesBackOnlyAsWhatItIs) {
    AddToFolder("wall.tga", kit::WriteTga(picture));
    int32_t width, height, bytes;
    uint8_t* pixels = ZypGetRaster("wall", &width, &height, &bytes);
    const RecordedWarnings warnings;
    // The flag claims a processed raster, but this one came from ZypGetRaster. The call only warns
    // and the raster stays held, until the second call names the right kind.
    ZypReleaseRaster(pixels, true);
    EXPECT_EQ(warnings.texts.size(), 1u);
    EXPECT_EQ(CZyphraInterface::GetHolderCount(), 1u);
    ZypReleaseRaster(pixels, false);
}

TEST_F(EngineResources, RawDataIsDemandedOnce) {
    AddToFolder("combat.pvd", "blows");
    BinaryDataResource holder("combat");
    EXPECT_EQ(holder.GetDataBytes(), nullptr);
    EXPECT_TRUE(holder.LoadBytes() && holder.LoadBytes());
    EXPECT_EQ(holder.GetDataSize(), 5u);
    // One unload is enough after two loads, since the second load made no demand of its own.
    holder.UnloadBytes();
    // A demand left over would fail the assertion of the next holder.
    EXPECT_TRUE(BinaryDataResource("combat").LoadBytes());
}
