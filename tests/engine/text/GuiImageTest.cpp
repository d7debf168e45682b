/*
 * Draws GUI images, viewports and bitfields into pictures of a few pixels and compares them mostly
 * as text, with one letter for a pixel and a space between rows. Images are drawn at once or
 * gathered in a batch, which has to reach the device within the same frame. Viewports form a stack
 * that offsets, clips and fades what is drawn while they are open, so each one opened has to be
 * closed again.
 */
#include "engine/backend/Drawing.h"
#include "engine/gui/CZypGUIBitfield.h"
#include "engine/support/GuiBench.h"

namespace {

constexpr uint32_t White = 0xFFFFFFFF;
// Without filtering and mipmaps a stretched 2 by 2 image keeps its pure colours. Blended ones
// would not match the letters of the expected pictures.
constexpr char Exact[] = "filter 0\nmipmap 0\n";

using Image = std::unique_ptr<CZypGUIImage>;

// Upright, it reads "RG BW".
Image AddCorners(GuiBench& bench) {
    // The row of v = 0 comes first and is the lower one on the screen, hence blue and white before
    // red and green.
    bench.AddPlain("corners", kit::ImageOf(2, 2, {Blue, White, Red, Green}), Exact);
    return Image(NewCZypGUIImage("corners"));
}

Image AddPlain(GuiBench& bench, const char* name, uint32_t color) {
    bench.AddPlain(name, kit::PlainImage(2, 2, color), Exact);
    return Image(NewCZypGUIImage(name));
}

// Draws what the buffered images have gathered. It has to run inside the frame, after the last
// buffered Draw, or the picture is taken without them.
void Flush() {
    CZypGUIImage::FlushBuffer(CZypGUIImage::cm_fAlpha);
}

// Every case is drawn both ways into a box of 4 by 2. Turns by multiples of 90 keep the box and
// move only the corners of the image: 90 brings the green of the top right to the top left. With
// two tiles the pixel centres lie at u = 0.25, 0.75, 1.25 and 1.75, which gives RGRG when wrapped,
// but RGGG when clamped, as all beyond 1 repeats the edge.
TEST(GuiImagePictures, FlipsTurnsAndTilesAreTheSameBufferedOrNot) {
    GuiBench bench(4, 2);
    const Image image = AddCorners(bench);
    const struct {
        const char* name;
        ZypGUIDrawData data;
        const char* expected;
        bool wraps = false;
    } cases[] = {
        {"upright", {}, "RRGG BBWW"},
        {"upside down", {.m_nFlips = GuiFlip::Vertical}, "BBWW RRGG"},
        {"left to right", {.m_nFlips = GuiFlip::Horizontal}, "GGRR WWBB"},
        {"both", {.m_nFlips = GuiFlip::Both}, "WWBB GGRR"},
        {"90", {.m_fAngle = 90}, "GGWW RRBB"},
        {"180", {.m_fAngle = 180}, "WWBB GGRR"},
        {"-90", {.m_fAngle = -90}, "BBRR WWGG"},
        {"mirror", {.m_bMirror = true}, "RGGR BWWB"},
        {"tint", {.m_vColor = {1, 0, 1}}, "RR.. BBMM"},
        {"tiles", {.m_fTilesU = 2}, "RGRG BWBW", true},
        {"clamped tiles", {.m_fTilesU = 2}, "RGGG BWWW"},
    };
    // The case is copied, so its extent and buffering can be set here without changing the table.
    for (auto [name, data, expected, wraps] : cases) {
        data.SetExtent(0, 0, 4, 2);
        bWrapThatGui = wraps;
        for (const bool buffered : {false, true}) {
            data.m_bBuffered = buffered;
            const Picture picture = bench.GuiFrame([&, &data = data] {
                image->Draw(data);
                Flush();
            });
            EXPECT_EQ(Letters(picture), expected) << name << (buffered ? ", buffered" : "");
        }
    }
}

TEST(GuiImagePictures, OtherAnglesTurnTheRectangleWithoutShearingIt) {
    GuiBench bench(8, 4);
    const Image image = AddCorners(bench);
    ZypGUIDrawData data;
    const auto draw = [&] { return Letters(bench.GuiFrame([&] { image->Draw(data); })); };

    // The box from 2, 1 to 6, 3 has its middle at 4, 2. Nearly a quarter turn makes it 2 wide and
    // 4 high around that point, so it fills columns 3 and 4 in all four rows.
    data.SetExtent(2, 1, 4, 2);
    data.SetTransforms(GuiFlip::None, 89.9f, false);
    EXPECT_EQ(draw(), "...GW... ...GW... ...RB... ...RB...");

    data.SetExtent(0, 0, 2, 2);
    // With the last argument true the turn goes around the middle of the 8 by 4 screen instead of
    // the middle of the box. The half turn therefore takes the box from the top left corner to the
    // bottom right one.
    data.SetTransforms(GuiFlip::None, 180, true);
    EXPECT_EQ(draw(), "........ ........ ......WB ......GR");
    // Each matrix that a turned image pushes has to be popped again, or later drawing would be
    // turned as well.
    EXPECT_EQ(depthInMatrixStack, 0);
}

TEST(GuiImagePictures, NestedViewportsMultiplyTheirOpacities) {
    GuiBench bench(3, 1);
    const Image image = AddPlain(bench, "white", White);
    const Picture picture = bench.GuiFrame([&] {
        ZypGUISetupViewport(0, 0, 3, 1, NoGuiColor, false, 0.5f);
        ZypGUISetupViewport(0, 0, 3, 1, NoGuiColor, false, 0.5f);
        image->Draw({.m_nWidth = 1, .m_nHeight = 1});
        image->Draw({.m_nX = 1, .m_nWidth = 1, .m_nHeight = 1, .m_vColor = {1, 1, 1}});
        // A fill has only its own opacity.
        ZypGUISetupViewport(2, 0, 1, 1, {1, 0, 0}, false, 0.5f);
        for (int i = 0; i < 3; i++)
            ZypGUICloseViewport();
    });
    // 255 * 0.5 * 0.5 is 63.75. It is cut to 63 for the image without a colour of its own and
    // rounded to 64 for the one that names white. The fill gives 255 * 0.5 = 127.5, rounded to
    // 128.
    EXPECT_EQ(picture.At(0, 0).r, 63);
    EXPECT_EQ(picture.At(1, 0).r, 64);
    EXPECT_EQ(picture.At(2, 0).r, 128);
}

TEST(GuiImagePictures, AViewportPlacesAndClipsItsImages) {
    GuiBench bench(4, 4);
    const Image image = AddPlain(bench, "red", Red);
    // The viewport is 2 by 1 and the image larger than the screen, so the red pixels are just the
    // visible part of the viewport. At x = -1 one of its two columns is left. Scale 2 moves the
    // viewport from 1, 1 to 2, 2 and makes it 4 by 2, of which the screen holds two columns.
    const struct {
        int x, y, scale;
        const char* expected;
    } cases[] = {
        {1, 2, 1, ".... .... .RR. ...."}, {-1, 0, 1, "R... .... .... ...."},
        {3, 3, 1, ".... .... .... ...R"}, {-5, 0, 1, ".... .... .... ...."},
        {1, 1, 2, ".... .... ..RR ..RR"},
    };
    for (const auto& test : cases) {
        g_ScrXScale = g_ScrYScale = test.scale;
        const Picture picture = bench.GuiFrame([&] {
            ZypGUISetupViewport(test.x, test.y, 2, 1, NoGuiColor, false, 1);
            image->Draw({.m_nX = -9, .m_nY = -9, .m_nWidth = 20, .m_nHeight = 20});
            ZypGUICloseViewport();
        });
        EXPECT_EQ(Letters(picture), test.expected) << test.x << ", " << test.y;
    }
}

TEST(GuiImagePictures, ABatchLosesAndMixesUpNothing) {
    GuiBench bench(16, 16);
    bench.AddPlain("blue", kit::PlainImage(2, 2, Blue));
    bench.AddPlain("green", kit::PlainImage(2, 2, Green));
    bench.AddPlain("red", kit::PlainImage(2, 2, Red));
    const Picture picture = bench.GuiFrame([&] {
        // None of these textures has been built yet.
        const Image red(NewCZypGUIImage("red"));
        Image other(NewCZypGUIImage("green"));
        const auto dot = [](CZypGUIImage& image, int i) {
            image.Draw({.m_nX = i % 16, .m_nY = i / 16, .m_nWidth = 1, .m_nHeight = 1, .m_bBuffered = true});
        };
        for (int i = 0; i < 254; i++)
            dot(*red, i);
        // The 254 red dots, this one and the next fill all 16 * 16 pixels. This dot has to stay
        // green although its image changes to blue straight after and is destroyed before the
        // frame ends. Nothing here calls Flush, so the batch has to be written out without it.
        dot(*other, 254);
        other->SetTexture("blue");
        dot(*other, 255);
        other.reset();
        // An image without a texture may be drawn, but must leave no mark.
        Image(NewCZypGUIImage(nullptr))->Draw(1);
    });
    Picture expected(16, 16, {255, 0, 0});
    expected.At(14, 15) = {0, 255, 0};
    expected.At(15, 15) = {0, 0, 255};
    EXPECT_TRUE(SamePicture(expected, picture, 0, false));
}

// The texture keeps the default settings, and Draw(1) takes the size from the image. Red and blue
// stay pure only if the pixel centres meet the texel centres; half a texel off would blend
// neighbours into purple.
TEST(GuiImagePictures, AnImageOfItsOwnSizeIsSharpAlsoWhenFiltered) {
    GuiBench bench(5, 1);
    bench.AddPlain("stripes", kit::ImageOf(4, 1, {Red, Blue, Red, Blue}));
    const Image image(NewCZypGUIImage("stripes"));
    EXPECT_EQ(Letters(bench.GuiFrame([&] { image->Draw(1); })), "RBRB.");
}

TEST(GuiViewports, TheStackRefusesWhatItCannotHoldAndASceneGetsItsPartOfTheScreen) {
    GuiBench bench(20, 10);
    const auto deviceViewport = [&] {
        D3DVIEWPORT9 viewport;
        bench.Device()->GetViewport(&viewport);
        return std::array{viewport.X, viewport.Y, viewport.Width, viewport.Height};
    };
    bench.GuiFrame([&] {
        EXPECT_EQ(ZypGUISetupViewport(0, 0, 0, 5, NoGuiColor, false, 1), 0);
        int opened = 0;
        // The bound of 20 ends the loop even if no viewport is ever refused. Nine fit, and a full
        // stack has no place for a render viewport either.
        while (opened < 20 && ZypGUISetupViewport(3, 0, 5, 5, NoGuiColor, false, 1))
            opened++;
        EXPECT_EQ(opened, 9);
        EXPECT_EQ(ZypGUISetupRenderViewport(), 0);
        while (opened-- > 0)
            ZypGUICloseViewport();

        // This is the device viewport that closing the render viewport has to bring back.
        D3DRender::SetViewPort(0, 1, 20, 6);
        ZypGUISetupViewport(-2, 6, 8, 8, NoGuiColor, true, 1);
        EXPECT_TRUE(Dx9State::GetRenderState(D3DRS_ZENABLE));
        ASSERT_EQ(ZypGUISetupRenderViewport(), 1);
        // The viewport spans -2 to 6 across and 6 to 14 down. Cut to the screen of 20 by 10, that
        // leaves 0 to 6 and 6 to 10. The cut is needed because the fields of D3DVIEWPORT9 are
        // unsigned.
        EXPECT_EQ(deviceViewport(), (std::array<DWORD, 4>{0, 6, 6, 4}));
        ZypGUICloseRenderViewport();
        EXPECT_EQ(deviceViewport(), (std::array<DWORD, 4>{0, 1, 20, 6}));
        ZypGUICloseViewport();
        EXPECT_FALSE(Dx9State::GetRenderState(D3DRS_ZENABLE));
    });
}

TEST(GuiBitfieldPictures, CellsAreSetReadAndDrawn) {
    GuiBench bench(3, 2);
    const std::unique_ptr<CZypGUIBitfield> field(NewCZypGUIBitfield());
    const auto draw = [&] {
        Picture picture = bench.GuiFrame([&] {
            field->Draw({.m_nWidth = 3, .m_nHeight = 2, .m_vColor = {0, 1, 0}});
        });
        // The device widens five bits of white to 248.
        std::ranges::replace(picture.pixels, Color{0, 248, 0}, Color{0, 255, 0});
        return Letters(picture);
    };
    std::array cells{1, 0, 7, 0, 0, 1};
    // An array without columns takes no cells and draws nothing.
    field->ResizeArray(0, 5);
    field->SetBits(cells.data());
    EXPECT_EQ(draw(), "... ...");

    field->ResizeArray(3, 2);
    field->SetBits(cells.data());
    // The first row of cells is drawn at the bottom, and any value but 0 counts as set, here the
    // 7.
    EXPECT_EQ(draw(), "..G G.G");

    unsigned first = 0xF0, second = 0;
    unsigned* const rows[] = {&first, &second};
    // The words hold the rows from the top, so `second` gets the first row of cells. Columns 0, 1
    // and 2 go to bits 0, 2 and 1. The first row 1, 0, 7 thus gives binary 011 and the other row
    // 0, 0, 1 gives 010, while the bits 0xF0 above the width are kept.
    field->GetBitsToBitfield(rows);
    EXPECT_EQ(first, 0xF2u);
    EXPECT_EQ(second, 0x03u);

    first = second = 0x04;
    // The range is cut to the array, and its ends are exclusive: columns 1 and 2 of row 0 remain.
    // Bit 2 sets column 1, and the clear bit 1 clears column 2. Column 0 and the other row keep
    // their cells.
    field->SetBitsFromBitfield(rows, 1, -3, 40, 1);
    field->GetBits(cells.data());
    EXPECT_EQ(cells, (std::array{1, 1, 0, 0, 0, 1}));
}

} // namespace
