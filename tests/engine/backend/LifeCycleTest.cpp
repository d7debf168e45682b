/*
 * Puts a small engine through device resets, shutdown, restart and window messages, and checks
 * that the picture and the state survive them. The picture tests make their objects once and hand
 * a lambda that draws a frame to ExpectSameFrameAfterEveryReset, which compares frames from before
 * and after each way of resetting. The window tests send messages either through the queue, which
 * ZypWindowUp works off, or straight to ZypWndProc. Where a test has a bench it comes first, since
 * the engine, window and device it sets up are what the rest works on.
 */
#include "Drawing.h"

#include "engine/Hooks.h"
#include "engine/backend/GammaLevel.h"
#include "engine/backend/RenderSystem.h"
#include "engine/backend/ZyphraWindow.h"
#include "engine/gui/CZypGUIBitfield.h"
#include "engine/support/GuiBench.h"
#include "engine/support/SceneBench.h"
#include "engine/support/TestModels.h"
#include "engine/textures/CZypTexture.h"
#include "kit/formats/Material.h"
#include "kit/formats/Texture.h"
#include "platform/app/Displays.h"
#include "platform/win32/windows.h"

#include <SDL_events.h>

using namespace Zyphra;

namespace {

// Bit 29 of the lParam of WM_SYSKEYDOWN says that Alt was held while the key went down.
constexpr LPARAM WithAlt = 1 << 29;

// The ways in which a running game comes to a reset.
const struct {
    // The entries run in this order on one engine: the second goes to the full screen, so the
    // third, which sends the same key, comes back from it.
    char const* name;
    void (*request)();
} Resets[] = {
    {"lost device", RenderSystem::RequestReset},
    {"full screen", [] { PostMessageA(hWnd, WM_SYSKEYDOWN, VK_RETURN, WithAlt); }},
    {"window again", [] { PostMessageA(hWnd, WM_SYSKEYDOWN, VK_RETURN, WithAlt); }},
    {"new settings",
     [] {
         RenderSettings settings = RenderSystem::r_settings;
         settings.m_nWidth = 1024;
         RenderSystem::ApplySettings(&settings);
     }},
};

// Draws one frame as the model, then for each entry of Resets makes the request, pumps the
// messages and draws again. The lambda has to be repeatable: it may use objects made earlier, but
// must draw the same thing at each call.
void ExpectSameFrameAfterEveryReset(const std::function<Picture()>& frame) {
    // Static, because the hook below captures nothing and stays installed after this function has
    // returned.
    static int resets;
    g_engineHooks.recomputeInputClass = [] { resets++; };
    const Picture before = frame();
    for (const auto& [name, request] : Resets) {
        SCOPED_TRACE(name);
        resets = 0;
        request();
        // Posted keys have no effect until the queue is worked off here; the 1 says that the game
        // goes on.
        ASSERT_EQ(ZypWindowUp(), 1);
        EXPECT_TRUE(SamePicture(before, frame()));
        // With 0 resets the two frames would prove nothing, and with 2 the device would have been
        // reset once too often.
        EXPECT_EQ(resets, 1);
    }
}

TEST(LifeCyclePictures, PoolsTexturesAndBlendingGiveTheSameFrameAfterAReset) {
    EngineBench bench(4, 1);
    bench.AddResource("blue.txb", kit::WriteTexture({.pictures = {kit::PlainImage(2, 2, Blue)}}));
    CZypTexture* texture = ZypTextureGet("blue");
    // Made once, outside the frame, so that the same pool number has to work after a reset.
    const uint32_t pool = PoolOf(Quad(0, 0, 2, 1, Red));
    const auto frame = [&] {
        return bench.Frame([&] {
            DrawInPixels();
            // One and One add the colours: red covers pixels 0 and 1, blue covers 1 and 2, so
            // pixel 1 turns magenta and pixel 3 stays empty.
            D3DRender::SetBlendMode(BlendOne, BlendOne);
            D3DRender::RenderObjectsVTCQuad(pool, 4);
            texture->Bind();
            bench.Device()->SetPixelShader(D3DRender::cm_hPasst0PixelShader);
            DrawQuads(Quad(1, 0, 3, 1, 0));
        });
    };
    EXPECT_EQ(Letters(frame()), "RMB.");
    ExpectSameFrameAfterEveryReset(frame);
    ZypTextureRelease(texture);
}

TEST(LifeCyclePictures, ModelsGiveTheSameFrameAfterAReset) {
    SceneBench bench(32, 32);
    bench.AddResource("check.txb",
                      kit::WriteTexture({.pictures = {kit::ImageOf(2, 2, {Red, Green, Blue, Red})}}));
    bench.AddResource("7.mab", kit::WriteMaterial({.textures = {"check"}}, 7));
    for (const kit::Model& model : {BoxModel("box", 7), SkinnedQuadModel("flap", 7)})
        bench.Add(model);
    bench.Aim({0, -4, 8}, {});
    const auto frame = [&] {
        bench.RenderFrame();
        return bench.Read();
    };

    // Each of the two is seen to be in the picture.
    for (const auto& [model, x] : {std::pair{"box", -1.5f}, {"flap", 1.5f}}) {
        // Taken anew for each model, as the second is compared with a picture that already holds
        // the first.
        const Picture without = frame();
        ASSERT_NE(bench.AddObject(model, {x, 0, 0}), nullptr);
        ASSERT_FALSE(SamePicture(without, frame())) << model;
    }
    ExpectSameFrameAfterEveryReset(frame);
}

TEST(LifeCyclePictures, TheGuiAndItsTextGiveTheSameFrameAfterAReset) {
    GuiBench bench(12, 1);
    bench.AddFont("blocks");
    bench.AddPlain("blue", kit::PlainImage(2, 2, Blue));
    const auto string = MakeString("A", "blocks", 60);
    const std::unique_ptr<CZypGUIImage> image(NewCZypGUIImage("blue"));
    const std::unique_ptr<CZypGUIBitfield> field(NewCZypGUIBitfield());
    const int cell = 1;
    field->ResizeArray(1, 1);
    field->SetBits(&cell);
    const auto frame = [&] {
        return bench.GuiFrame([&] {
            // A reset, which happens as a frame begins, sets the scales anew.
            g_ScrXScale = g_ScrYScale = 1;
            // The letter fills pixels 1 to 6, the image 8 and 9 and the field 10, so none of them
            // hides another.
            string->Draw();
            image->Draw({.m_nX = 8, .m_nWidth = 2, .m_nHeight = 1});
            field->Draw({.m_nX = 10, .m_nWidth = 1, .m_nHeight = 1, .m_vColor = {1, 0, 0}});
        });
    };
    EXPECT_EQ(Letters(frame()), ".WWWWWW.BB?."); // The five bits of a cell give a red of 248.
    ExpectSameFrameAfterEveryReset(frame);
}

TEST(LifeCyclePictures, TheEngineStartsAgainAfterItHasShutDown) {
    for (const std::string expected : {"G.", "G...."}) {
        // The widths are 2 and then 5 pixels, so a size left over from the first engine would
        // show.
        EngineBench bench(expected.size(), 1);
        const uint32_t pool = PoolOf(Quad(0, 0, 1, 1, Green));
        DrawInPixels();
        EXPECT_EQ(Letters(bench.Frame([&] { D3DRender::RenderObjectsVTCQuad(pool, 4); })), expected);
        // No frame follows, so the bench goes out of scope with this reset still waiting.
        RenderSystem::RequestReset();
    }
    EXPECT_EQ(g_bBackUpGuard, 0);
}

TEST(LifeCycle, ShuttingDownGivesBackEveryObjectOfTheDevice) {
    EngineBench bench;
    bench.AddResource("blue.txb", kit::WriteTexture({.pictures = {kit::PlainImage(2, 2, Blue)}}));
    CZypTexture* texture = ZypTextureGet("blue");
    PoolOf(Quad(0, 0, 1, 1, Red));
    bench.Frame([&] { texture->Bind(); });
    // This and the reset come before the shutdown, so that whatever they create has to be given
    // back as well.
    D3DRender::ResetAntiAliasingFrameBuffer(D3DRender::AliasingDoubleWidth);
    bench.ResetDevice();

    IDirect3DDevice9* device = bench.Device();
    // The test's own reference keeps the device alive through the shutdown. In Direct3D 9 an
    // unreleased buffer or texture holds its device too, so a final count of 0 says that none is
    // left.
    device->AddRef();
    g_pLiteZyphra->ShutDown(1);
    EXPECT_EQ(device->Release(), 0u);
    ZypTextureRelease(texture);
}

TEST(LifeCycle, MenusMoviesAndResetsKeepTheCurvesAndTheStateCacheMirrorsTheDevice) {
    EngineBench bench;
    BrightenCurve curve;
    curve.fill(9);
    // A negative fade time ends up as 0, and the curve in force before, which left 200 at 200,
    // becomes the old one.
    D3DRender::SetBrightenCurves(curve.data(), curve.data(), curve.data(), -2);
    EXPECT_EQ(D3DRender::cm_fBrightenFadeTime, 0);
    EXPECT_EQ((*D3DRender::cm_pGreenBrightenCurveOld)[200], 200);
    // Differs from D3DCMP_LESSEQUAL, the default of Direct3D, so that the reset has something to
    // put back.
    Dx9State::SetRenderState(D3DRS_ZFUNC, D3DCMP_NEVER);

    // As for a menu or a movie.
    D3DRender::SetFrameBufferTexturesLoaded(false);
    D3DRender::SetFrameBufferTexturesLoaded(true);
    EXPECT_EQ(D3DRender::cm_rgBlueBrightenCurve, curve);
    bench.ResetDevice();
    EXPECT_EQ(D3DRender::cm_rgBlueBrightenCurve, curve);
    EXPECT_EQ(Dx9State::GetRenderState(D3DRS_ZFUNC), D3DCMP_LESSEQUAL);
    for (DWORD id = 0; id < Dx9State::RenderStateCount; id++) {
        DWORD value = 0;
        // Numbers without a name are skipped, and so are states that the device refuses to report.
        if (Dx9State::RenderStateNames[id] &&
            SUCCEEDED(bench.Device()->GetRenderState(static_cast<D3DRENDERSTATETYPE>(id), &value))) {
            EXPECT_EQ(value, Dx9State::RenderStates[id]) << Dx9State::RenderStateNames[id];
        }
    }
}

TEST(Gamma, APowerOfOneChangesNoLevel) {
    for (int level = 0; level < 256; level++)
        EXPECT_EQ(GammaLevel(level, 1), level);
    // 255 * sqrt(64 / 255) is 127.75, so the fraction is dropped. The loop above would therefore
    // also catch a power of one that lands just below a level.
    EXPECT_EQ(GammaLevel(64, 0.5), 127);
}

TEST(ProgramSlots, NumbersOfEmptyOrMissingSlotsAreHarmless) {
    EngineBench bench;
    // Slot 1 is filled at first and named twice, so its second deletion meets an empty slot.
    const uint32_t slots[] = {0, 1, 1, 9999};
    ASSERT_TRUE(D3DRender::IsProgramNV(1));
    D3DRender::DeleteProgramsNV(std::size(slots), slots);
    for (const uint32_t slot : slots) {
        // Binds a loaded program first; otherwise the false below could be left over from the
        // round before.
        D3DRender::BindVertexProgram(2);
        EXPECT_TRUE(D3DRender::cm_bProgramLoaded);
        D3DRender::BindVertexProgram(slot);
        EXPECT_FALSE(D3DRender::cm_bProgramLoaded) << slot;
        EXPECT_FALSE(D3DRender::IsProgramNV(slot));
    }
}

TEST(Window, EveryWayOfClosingEndsTheLoop) {
    EngineBench bench;
    const std::function<void()> ways[] = {
        [] {
            // SDL copies the event into its queue, so a local one will do.
            SDL_Event quit{.type = SDL_QUIT};
            SDL_PushEvent(&quit);
        },
        [] { PostMessageA(hWnd, WM_CLOSE, 0, 0); },
        [] { PostMessageA(hWnd, WM_DESTROY, 0, 0); },
        // A change of the mode looks at the messages too, and must not swallow this one.
        [] {
            PostMessageA(hWnd, WM_NCLBUTTONDOWN, HTCLOSE, 0);
            RenderSystem::ApplySettings(nullptr);
        },
    };
    for (const auto& close : ways) {
        // A click on the hit code next to the close button must not end the loop. The 1 also shows
        // that the closing of the round before has not stuck.
        PostMessageA(hWnd, WM_NCLBUTTONDOWN, HTCLOSE + 1, 0);
        EXPECT_EQ(ZypWindowUp(), 1);
        close();
        EXPECT_EQ(ZypWindowUp(), 0) << &close - ways;
    }
}

TEST(Window, EnterSwitchesToTheFullScreenOnlyWithAlt) {
    EngineBench bench;
    ZypWndProc(hWnd, WM_SYSKEYDOWN, VK_RETURN, 0);
    ZypWndProc(hWnd, WM_SYSKEYDOWN, VK_SPACE, WithAlt);
    EXPECT_FALSE(PLX::PLX_GetDesktopFullScreen());
    ZypWndProc(hWnd, WM_SYSKEYDOWN, VK_RETURN, WithAlt);
    EXPECT_TRUE(PLX::PLX_GetDesktopFullScreen());
}

TEST(Window, TheMouseStaysCapturedWhileAButtonIsHeld) {
    EngineBench bench;
    for (const UINT message : {WM_LBUTTONDOWN, WM_RBUTTONDOWN, WM_LBUTTONUP})
        ZypWndProc(hWnd, message, 0, 0);
    // SetCapture returns the window that held the mouse before, so hWnd means that letting go of
    // the left button did not end the capture while the right one was down.
    EXPECT_EQ(SetCapture(hWnd), hWnd);
    ZypWndProc(hWnd, WM_RBUTTONUP, 0, 0);
    EXPECT_FALSE(ReleaseCapture());
}

TEST(Window, TimeTriggersWaitBehindTheFirstThatIsNotDue) {
    EngineBench bench;
    // The first is due and goes. The second is not, so the third waits behind it although it is
    // due, and two are left.
    for (const float due : {-1.0f, 1000.0f, -1.0f})
        timetriggers.Add(new TimeTrigger{due});
    ZypWindowUp();
    EXPECT_EQ(timetriggers.count, 2);
    GlobalTime = 1000;
    ZypWindowUp();
    EXPECT_EQ(timetriggers.count, 0);
}

} // namespace
