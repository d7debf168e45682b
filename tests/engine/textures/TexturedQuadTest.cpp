/*
 * Renders a textured square and compares the pixels read back. The fixture builds the scene once
 * for each test and stores one image in three forms, of which material 7 uses the plain one. Tests
 * then swap the material or write snapshots, and judge the outcome by comparing whole pictures or
 * by sampling five points with ExpectQuad.
 */
#include "engine/backend/PlayerFiles.h"
#include "engine/support/SceneBench.h"
#include "engine/support/TestModels.h"
#include "engine/textures/CZypTexture.h"
#include "engine/textures/images/Image.h"
#include "kit/formats/Material.h"
#include "kit/formats/Texture.h"
#include "pictures/PictureBench.h"

namespace {

constexpr Color Red{255, 0, 0}, Green{0, 255, 0}, Blue{0, 0, 255}, White{255, 255, 255};
// Without filtering, mipmaps or repetition the texel colours reach the picture unmixed, so they
// can be compared exactly.
constexpr char Exact[] = "filter 0\nmipmap 0\nclamp 1\n";

// A camera looks down on a square whose texture has four colours, red and green in its row of v = 0.
class TexturedQuadPictures : public testing::Test, public SceneBench {
protected:
    TexturedQuadPictures()
        : SceneBench(64, 48, "[Render]\nBloomLighting=0\n") {
        std::vector<uint32_t> texels;
        // The index picks a colour by half: i = 37 is in the lower half (2) and in column 5 (1),
        // which gives entry 3, white. Each colour fills whole 4 by 4 blocks, so no DXT1 block has
        // to hold two.
        for (int i = 0; i < 64; ++i)
            texels.push_back(
                std::array{0xFFFF0000, 0xFF00FF00, 0xFF0000FF, 0xFFFFFFFF}[i / 32 * 2 + i % 8 / 4]);
        const kit::Image image = kit::ImageOf(8, 8, texels);
        AddResource("plain.tga", kit::WriteTga(image));
        AddResource("plain.txi", Exact);
        AddResource("twiddled.txb", kit::WriteTexture({.pictures = {image}, .settings = Exact}));
        AddResource(
            "blocks.txb",
            kit::WriteTexture({.pictures = {image}, .format = kit::TextureFormat::Dxt1, .settings = Exact}));
        // The number has to agree with the one given to QuadModel below, by which the square finds
        // its material.
        AddResource("7.mab", kit::WriteMaterial({.textures = {"plain"}}, 7));
        Add(QuadModel("quad", 7));
        quad = AddObject("quad");
        Aim({0, 0, 5}, {}, yaxis);
    }

    Picture Show() {
        RenderFrame();
        return Read();
    }

    static void ExpectQuad(const Picture& picture, Color background) {
        // The points lie an eighth of the height from the centre, so pictures of different sizes
        // can be checked. At 64 by 48 the red one is (26, 30). The point (1, 1) has to lie outside
        // the square.
        const int x = picture.width / 2, y = picture.height / 2, step = picture.height / 8;
        EXPECT_EQ(
            (std::array{picture.At(x - step, y + step), picture.At(x + step, y + step),
                        picture.At(x - step, y - step), picture.At(x + step, y - step), picture.At(1, 1)}),
            (std::array{Red, Green, Blue, White, background}));
    }

    // Needs an existing file with four bytes per pixel. The result is mirrored so that ExpectQuad
    // finds the colours where it finds them in a rendered picture.
    static Picture ReadSnapshot(const std::string& path) {
        int32_t width = 0, height = 0, bytes = 0;
        const std::unique_ptr<uint8_t[]> pixels(ImageReadTGA(path.c_str(), &width, &height, &bytes));
        Picture picture(width, height);
        for (size_t i = 0; i < picture.pixels.size(); ++i)
            picture.pixels[i] = {pixels[i * bytes], pixels[i * bytes + 1], pixels[i * bytes + 2],
                                 pixels[i * bytes + 3]};
        return Mirrored(picture);
    }

    Gob* quad;
};

} // namespace

TEST_F(TexturedQuadPictures, LooksTheSameWithEveryFormOfMaterialAndTexture) {
    const Picture plain = Show();
    ExpectQuad(plain, {});
    AddResource("none.mat", "RenderPathID -1");
    for (const auto& [texture, tolerance] : {std::pair<std::string, int>{"twiddled", 0}, {"blocks", 7}}) {
        AddResource(texture + ".mat", "RenderPathID 1\nblending 2\nTexture0 " + texture);
        // The picture has to change first. Otherwise a material that failed to take effect would
        // leave the old picture and pass the comparison below.
        ASSERT_TRUE(quad->SetLocalMaterial("none"));
        EXPECT_FALSE(SamePicture(plain, Show(), tolerance));
        ASSERT_TRUE(quad->SetLocalMaterial(texture.c_str()));
        EXPECT_TRUE(SamePicture(plain, Show(), tolerance)) << texture;
    }
}

TEST_F(TexturedQuadPictures, ASnapshotShowsTheCamerasViewBeforeTheColourOfTheFog) {
    const Picture before = Show();
    // As bytes this is 0.2 * 255 = 51, 0.4 * 255 = 102 and 255, the background expected in the
    // snapshots.
    scene->SetFogColor({0.2f, 0.4f, 1});
    // Without a name, or with "NULL", the files are numbered among the player's files. "save"
    // gains an extension and "save2.TGA" keeps its own. The last argument makes the picture
    // square; otherwise it keeps the 4 to 3 shape of the screen, so a width of 32 gives a height
    // of 24.
    ZypSaveGameSnapshot(nullptr, 32, false);
    ZypSaveGameSnapshot("NULL", 16, true);
    ZypSaveGameSnapshot("save", 16, false);
    ZypSaveGameSnapshot("save2.TGA", 24, true);
    for (const auto& [path, width, height] : {std::tuple{PlayerFile("snap1.tga"), 32, 24},
                                              {PlayerFile("snap2.tga"), 16, 16},
                                              {"save.tga", 16, 12},
                                              {"save2.TGA", 24, 24}}) {
        SCOPED_TRACE(path);
        const Picture picture = ReadSnapshot(path);
        ASSERT_EQ(std::pair(picture.width, picture.height), std::pair(width, height));
        ExpectQuad(picture, {51, 102, 255});
    }
    scene->SetFogColor({});
    // Taking snapshots at other sizes must leave nothing behind that changes the normal picture.
    EXPECT_TRUE(SamePicture(before, Show()));
}
