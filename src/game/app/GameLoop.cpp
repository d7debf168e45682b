#include "game/app/GameLoop.h"

#include "core/base/CExoBase.h"
#include "core/base/Log.h"
#include "core/base/SettingsSerializer.h"
#include "engine/backend/D3DRender.h"
#include "engine/backend/Zyphra.h"
#include "engine/backend/ZyphraWindow.h"
#include "engine/gui/ZypGUI.h"
#include "engine/scene/CZypCamera.h"
#include "engine/scene/CZypScene.h"
#include "engine/text/ConsoleText.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/campaign/saves/Saving.h"
#include "game/hud/CManagerVorlings.h"
#include "game/menus/front/CPanelMenu.h"
#include "gui/CPreventGameFromDrawing.h"
#include "platform/app/Displays.h"
#include "platform/services/Achievements.h"
#include "platform/win32/windows.h"
#include "sound/CExoSound.h"

#include <algorithm>
#include <cmath>
#include <thread>

namespace {

constexpr float LongestFrame = 0.25f;
constexpr float ShortestFrame = 0.0001f;
constexpr uint64_t AttractDelay = 30'000'000; // microseconds

bool windowClosed = false;

uint64_t Now() {
    return g_pExoBase->m_timers.GetHighResolutionTimer();
}

// Measures the frames, and makes the quick ones last 33 ms when the settings ask for that.
class FramePacer {
public:
    float NextFrame() {
        constexpr uint64_t PacedFrame = 33'000;
        if (const uint64_t spent = Now() - m_last; m_paces && spent < PacedFrame)
            std::this_thread::sleep_for(std::chrono::microseconds(PacedFrame - spent));
        const uint64_t before = std::exchange(m_last, Now());
        return static_cast<float>(m_last - before) / 1e6f;
    }

private:
    bool m_paces = SettingsSerializer::GetSetting("Game", "ClampFPS", 1) != 0;
    uint64_t m_last = Now();
};

// How many thirtieths of a second end in a frame of this length.
int CountUsualFrames(float seconds) {
    constexpr float UsualRate = 30;
    static float waiting = 0; // from -0.5 to 0.5: the nearest whole number has been counted
    waiting += seconds * UsualRate;
    const float frames = std::round(waiting);
    waiting -= frames;
    return static_cast<int>(frames);
}

float FontScale(int width, int height) {
    if (PLX_IsDeviceSizeSmall())
        return 0.95f;
    if (height <= 480)
        return 0.89f;
    if (height <= 600)
        return 0.85f;
    return height > 800 || width == 1152 ? 0.7f : 0.75f;
}

// The window's tick puts its own value into DeltaT when it comes very soon after the last.
void PumpMessages() {
    const float frameTime = DeltaT;
    ZypMakeCurrent();
    if (!ZypWindowUp())
        RequestWindowClose();
    DeltaT = frameTime;
}

bool MayDrawScene() {
    return MainCamera() && CPreventGameFromDrawing::m_nReferences == 0 && !App().IsRebooting();
}

void BeginPicture() {
    constexpr D3DCOLOR Black = 0xFF000000;
    D3DRender::BeginScene();
    D3DRender::cm_lpd3dDevice->Clear(0, nullptr, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER | D3DCLEAR_STENCIL, Black,
                                     1, D3DRender::cm_dwClearStencil);
    ZypGUIPerFrameSetup();
}

void PresentPicture() {
    ZypStringsClearBuffer();
    ZypStringsRenderBuffer();
    ZypRenderStrings();
    D3DRender::EndScene();
    D3DRender::SwapBuffers();
    ZypIncrementGlobalFrameCounter();
}

// The console shows these only when the settings ask for the frame rate.
void PostDebugLines() {
    CExoString line;
    line.Format("FPS %.1f  free %.0f KB", FPS, memoryfree);
    ZypPostString(line.CStr(), 0, 0, 1);
    line.Format("Mouse %d %d", MouseX, MouseY);
    ZypPostString(line.CStr(), 0, 1, 1);
}

void UpdateWorld(CAppBase& app, bool drawScene) {
    if (app.m_bGamePaused)
        app.UpdateGamePaused(drawScene);
    else if (app.m_bCombatPaused)
        app.UpdateCombatPaused(drawScene);
    else
        app.Update(drawScene);
}

// Nobody who reads his achievements is idle.
void WatchIdleTime(CAppBase& app) {
    const auto* menu = Gui().Find<CPanelMenu>();
    if (IsGameCenterOverlayOpen() || (menu && menu->ShowsAchievements()))
        app.m_nIdleClock = Now();
    if (Now() - app.m_nIdleClock >= AttractDelay && app.AttractModePossible())
        app.ActivateAttractMode();
}

} // namespace

void SetDisplayScales(int width, int height) {
    SetScreenSize(width, height);
    g_fFontScale = FontScale(width, height);
}

void RequestWindowClose() {
    windowClosed = true;
}

bool StartGame(CAppBase& app) {
    windowClosed = false;
    if (!app.StartServices() || !ZypCreateWindow("Brelvandor", 0, ZypWndProc))
        return false;
    SetConsoleFontColor("1.0 1.0 1.0 1.0 1.0 1.0 1.0 0.5");
    app.StartPresentation();
    return true;
}

bool RunFrame(float seconds, bool drawScene) {
    CAppBase& app = App();
    DeltaT = seconds > 0 ? std::min(seconds, LongestFrame) : ShortestFrame;
    g_usualFrames = CountUsualFrames(DeltaT);
    ++g_nCurrentUpdate;
    PumpMessages();
    if (std::exchange(windowClosed, false) && HandleWindowClosed())
        return false;
    app.BeginFrame();

    g_LogRenderPaths = std::exchange(g_LogRenderPathsNextFrame, false);
    BeginPicture();
    // The first stage draws nothing: it begins a new frame for the scene's animations.
    app.RenderSceneStage(RenderStage_Counters);
    UpdateWorld(app, drawScene && MayDrawScene());
    PLX::PLX_AllowScreenSaver(!Campaign() || app.m_bPaused);
    WatchIdleTime(app);
    // The last stage draws only when the update has run the one before it.
    app.RenderSceneStage(RenderStage_Dynamic);
    Gui().Draw(DeltaT);
    PostDebugLines();
    PresentPicture();
    g_LogRenderPaths = false;

    g_pExoSound->Update(MainCamera());
    app.HandleRequests();
    return app.HandlePotentialReboot();
}

int PlayGame() {
    CAppBase app;
    if (!StartGame(app))
        return 1;
    // Nothing is on the screen yet, so the first frame doesn't wait.
    if (!RunFrame(0))
        return 0;
    LogLine("The first picture is on the screen.\n");
    FramePacer pacer;
    while (RunFrame(pacer.NextFrame())) {
    }
    return 0;
}

// A script may call this in the middle of a frame. That frame gives up its picture, and goes on with a new
// one.
void UpdateScreen(bool movie, bool drawGame) {
    if (App().m_bMovieSetUp && !movie)
        return;
    const bool inFrame = D3DRender::bInD3dScene;
    if (CZypCamera* camera = MainCamera())
        camera->FinishMultistageRender();
    D3DRender::EndScene();
    PumpMessages();

    BeginPicture();
    if (drawGame && !movie && MayDrawScene())
        MainCamera()->RenderScene();
    ZypGUIStartLayer();
    for (const Panel type : {Panel::LoadingScreen, Panel::Static}) {
        if (CGuiPanel* panel = Gui().GetPanel(type))
            panel->Update(DeltaT);
        if (CGuiPanel* panel = Gui().GetPanel(type))
            panel->Draw(DeltaT);
    }
    ZypGUIStopLayer();
    PresentPicture();
    if (inFrame)
        BeginPicture();
}
