/*
 * Checks how render settings are read, corrected, applied and saved, how display modes are sorted,
 * and what the log and the screenshots put on disk. A bench gets its picture size as numbers and
 * its settings as the text of an ini file; a test then changes the settings or the screen size,
 * applies them and looks at a drawn frame. Files that the engine wrote are read back from the data
 * folder or the player's folder, the images through an outside converter.
 */
#include "Drawing.h"

#include "core/base/Log.h"
#include "core/base/SettingsSerializer.h"
#include "engine/backend/PlayerFiles.h"
#include "engine/backend/RenderSystem.h"

#include <regex>

namespace {

std::string NativePlayerFile(const std::string& name) {
    return PLX::PLX_ToNativePath(PlayerFile(name));
}

// As a common tool decodes it.
Picture ReadImage(const std::string& name, int width, int height) {
    const TemporaryFolder folder;
    // Needs ImageMagick's convert on the path. Its rgba form is bare pixels of four bytes without
    // a header, which can be copied straight into an array of Color.
    const std::string command =
        "convert '" + NativePlayerFile(name) + "' -depth 8 'rgba:" + folder / "pixels" + "'";
    EXPECT_EQ(std::system(command.c_str()), 0);
    const std::string bytes = ReadWholeFile(folder / "pixels");
    Picture picture(width, height);
    EXPECT_EQ(bytes.size(), picture.pixels.size() * sizeof(Color));
    // Copies no more than the file holds, so a short file fails the check above and leaves the
    // remaining pixels as they were made.
    bytes.copy(reinterpret_cast<char*>(picture.pixels.data()), picture.pixels.size() * sizeof(Color));
    return picture;
}

TEST(RenderSettings, AreLoadedAppliedAndSaved) {
    EngineBench bench(32, 16,
                      "[Render]\nD3DAdapter=3\nSoftShadows=0\nSkinSW=256\nScrW=800\n[Debug]\nShowFPS=1\n");
    // Adapter 3 falls back to 0, and the width is the 32 of the bench, not the 800 of ScrW.
    // SkinSW=256 has to count as true although its lowest byte is 0.
    RenderSettings settings = RenderSystem::r_settings;
    EXPECT_EQ(settings.m_nAdapter, 0);
    EXPECT_NE(bench.Log().find("Adapter from settings not found, using default!\n"), std::string::npos);
    EXPECT_EQ(settings.m_nWidth, 32);
    EXPECT_TRUE(settings.m_bSoftwareSkinning && settings.m_bShowFPS && settings.m_bBloomLighting);
    EXPECT_EQ(enableshadowblur, 0);

    settings.m_bFocusTrails = false;
    settings.m_nFSAA = 2;
    settings.Save();
    const std::string file = ReadWholeFile(bench.data / "Brelvandor.ini");
    // The line breaks on both sides keep FSAA=2 from matching a line such as FSAA=20.
    for (char const* line :
         {"\nFocusTrails=0\n", "\nFSAA=2\n", "\nScrH=16\n", "\nD3DAdapter=0\n", "\nBloomLighting=1\n"})
        EXPECT_NE(file.find(line), std::string::npos) << line;
}

TEST(RenderSettings, SwitchesTakeEffectWithoutAReset) {
    EngineBench bench;
    // The second round shows that a reset leaves the record of the running mode intact.
    for (const bool effects : {false, true}) {
        RenderSettings settings = RenderSystem::r_settings;
        settings.m_nRefreshRate = 0;
        settings.m_bFrameBufferEffects = effects;
        EXPECT_EQ(RenderSystem::ApplySettings(&settings), S_OK);
        EXPECT_FALSE(g_bDeviceResetting);
        EXPECT_EQ(doframebuffer, effects);
        EXPECT_EQ(D3DRender::GetFrameBufferTexturesLoaded(), effects);
        bench.ResetDevice();
    }
}

TEST(RenderSettingsPictures, TheBackBufferFollowsTheScreenSizeUpToTheFirstOne) {
    EngineBench bench(4, 2);
    for (const auto& [width, expected] : {std::pair{2, ".G .G"}, {4000, "...G ...G"}}) {
        SetScreenSize(width, 2);
        RenderSystem::ApplySettings(nullptr);
        const Picture picture = bench.Frame([] {
            DrawInPixels();
            // The width is read inside the frame: after 4000 was asked for, it has to be 4 again
            // for the line to fall on the last column.
            DrawQuads(Quad(g_nScreenWidth - 1, 0, g_nScreenWidth, 2, Green));
        });
        EXPECT_EQ(Letters(picture), expected);
    }
}

TEST(RenderSettingsPictures, ALevelOfAntiAliasingThatTheAdapterLacksMeansNone) {
    EngineBench bench(3, 1, "[Render]\nFSAA=99\n");
    RenderSystem::ApplySettings(nullptr);
    const Picture picture = bench.Frame([] {
        DrawInPixels();
        // The edge at 1.45 stops short of the middle of pixel 1 at 1.5, so that pixel stays empty
        // without anti-aliasing; with it, some green would show there.
        DrawQuads(Quad(0, 0, 1.45f, 1, Green));
    });
    EXPECT_EQ(Letters(picture), "G..");
}

TEST(DisplayModes, AreSortedBySizeThenDepthThenRate) {
    EngineBench bench;
    const struct {
        uint32_t width, height;
        D3DFORMAT format;
        uint32_t rate;
        // The place expected after sorting, also stored as the mode's index. At 640 by 480 the
        // 16-bit mode with 85 Hz comes before the 32-bit ones with 60 and 75, so depth outweighs
        // rate.
        int place;
    } modes[] = {{800, 600, D3DFMT_R5G6B5, 60, 4},
                 {640, 480, D3DFMT_X8R8G8B8, 75, 2},
                 {640, 480, D3DFMT_R5G6B5, 85, 0},
                 {640, 512, D3DFMT_R5G6B5, 60, 3},
                 {640, 480, D3DFMT_X8R8G8B8, 60, 1}};
    DisplayMode* list = nullptr;
    for (const auto& [width, height, format, rate, place] : modes)
        (new DisplayMode(width, height, format, rate, place, DisplayMode::CurrentAdapter, true))
            ->InsertSorted(list, true);
    for (int place = 0; place < std::ssize(modes); place++)
        EXPECT_EQ(DisplayMode::At(list, place)->m_nIndex, place);

    const DisplayMode& trueColor = *DisplayMode::At(list, 1);
    EXPECT_EQ(trueColor.GetBestStencilFormat()->m_format, D3DFMT_D24S8);
    EXPECT_EQ(trueColor.GetMultiSampleType(0)->m_type, D3DMULTISAMPLE_NONE);
    // An index equal to the count is one past the end.
    EXPECT_EQ(trueColor.GetMultiSampleType(trueColor.m_nMultiSampleTypes), nullptr);
    DisplayMode::DeleteAll(list);
    EXPECT_EQ(list, nullptr);
}

TEST(Log, BeginsAnewWithAHeaderAndCutsLongTexts) {
    BaseLibrary library;
    library.data.Write("logs/d3d.log", "of the last run");
    RenderSystem::InstallLog();
    // The argument has a percent sign of its own, so formatting the result a second time would
    // spoil it.
    LogLine("%s from the core", "100%s");
    // The single byte in front shifts the two-byte letters. The 601 bytes are cut to 1 + 254 * 2 =
    // 509, which splits no letter, and the line still gets its line break.
    std::string accents = "x";
    for (int letter = 0; letter < 300; ++letter)
        accents += "\xC3\xA9";
    LogLine("%s\n", accents.c_str());
    RenderSystem::Log("%s", std::string(600, 'x').c_str());
    const std::regex expected("={52}\nD3D Error Log - Brel Vandor\nCompile Time: .*\n"
                              "Run Time: \\d\\d/\\d\\d/\\d{4} \\d\\d:\\d\\d\n={52}\n100%s from the core\n"
                              "x(?:\xC3\xA9){254}\nx{511}");
    const auto file = library.data / "logs/d3d.log";
    const std::string log = ReadWholeFile(file);
    EXPECT_TRUE(std::regex_match(log, expected)) << log;

    constexpr uintmax_t Huge = 1 << 30;
    // A log that has reached this size takes no further line.
    std::filesystem::resize_file(file, Huge);
    LogLine("one line more\n");
    EXPECT_EQ(std::filesystem::file_size(file), Huge);
}

TEST(Log, GoesToThePlayersFolderWhereItCannotBeWritten) {
    BaseLibrary library;
    // A file named logs keeps a folder of that name from being made.
    library.data.Write("logs", "a file in the folder's place");
    RenderSystem::Log("a line\n");
    EXPECT_TRUE(ReadWholeFile(NativePlayerFile("logs\\d3d.log")).ends_with("=\na line\n"));
}

TEST(ScreenshotPictures, ShowTheFrameUnderTheFirstFreeName) {
    EngineBench bench(32, 32);
    const auto shoot = [&] {
        // Asks for one screenshot, taken with the next frame; the empty frame at the end of the
        // test shows that the request is not repeated.
        g_bDxScreenshot = true;
        return bench.Frame([] {
            DrawInPixels();
            DrawQuads(Quad(0, 16, 16, 32, Red) + Quad(16, 0, 32, 16, Blue));
        });
    };
    PLX::PLX_WriteFile(PlayerFile("Screen0001.jpg"), "old", 3);
    const Picture frame = shoot();
    const Picture jpeg = ReadImage("Screen0002.jpg", 32, 32);
    // The points lie well inside the quarters of 16 by 16 pixels, away from edges that JPEG
    // smears, and 8 levels are allowed for its loss.
    for (const auto& [x, y] : {std::pair{4, 4}, {28, 4}, {28, 28}})
        EXPECT_TRUE(SamePicture(Picture(1, 1, frame.At(x, y)), Picture(1, 1, jpeg.At(x, y)), 8))
            << x << ", " << y;
    EXPECT_TRUE(bench.Log().ends_with("ScreenShot: Saved to file Screen0002.jpg\n"));

    // Numbers are counted for each ending: 0001 and 0002 are taken as jpg, yet the bmp starts at
    // 0001. It loses nothing, so the whole picture is compared.
    SettingsSerializer::WriteSetting("Game", "ScreenShotJpg", 0);
    shoot();
    EXPECT_TRUE(SamePicture(frame, ReadImage("Screen0001.bmp", 32, 32)));
    bench.Frame([] {});
    EXPECT_FALSE(std::filesystem::exists(NativePlayerFile("Screen0002.bmp")));
}

TEST(ScreenshotPictures, TheStencilIsSavedAsGreysAndTheFrameGoesOn) {
    EngineBench bench(32, 32);
    const Picture frame = bench.Frame([&] {
        DrawInPixels();
        const D3DRECT upperHalf{0, 0, 32, 16};
        // Sets the stencil of the upper 16 rows alone to 140, which is saved as a grey near 128.
        bench.Device()->Clear(1, &upperHalf, D3DCLEAR_STENCIL, 0, 1, 140);
        RenderSystem::SaveStencilBuffer();
        // Drawn after the saving and over the whole picture, so that anything the saving left
        // changed on the device could spoil the frame.
        DrawQuads(Quad(0, 0, 32, 32, Green));
    });
    EXPECT_TRUE(SamePicture(Picture(32, 32, {0, 255, 0}), frame));
    const Picture saved = ReadImage("Stencil_0000.jpg", 32, 32);
    EXPECT_NEAR(saved.At(16, 4).r, 128, 3);
    EXPECT_NEAR(saved.At(16, 28).r, 0, 3);
}

} // namespace
