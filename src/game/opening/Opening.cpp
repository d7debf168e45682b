/*
 * Takes the opening from its script to the program's exit code. The script runs first because the
 * window needs the title it chooses; the film, the pictures and the frame loop follow once there
 * is a device. A missing script, device or picture ends with 1, while a player who leaves ends
 * with 0. A film that can't be played is only logged. Window messages reach the controls through
 * one shared pointer, which is null outside the frame loop.
 */
#include "game/opening/Opening.h"

#include "core/base/Log.h"
#include "game/CAppBase.h"
#include "game/opening/Controls.h"
#include "game/opening/OpeningScript.h"
#include "game/opening/Screen.h"
#include "game/opening/Stage.h"
#include "platform/app/Strings.h"
#include "platform/movies/Movies.h"

#include <algorithm>
#include <cstdio>

namespace {

Controls* theControls = nullptr;

LRESULT HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (theControls)
        theControls->Handle(message, wParam, lParam, window);
    return DefWindowProcA(window, message, wParam, lParam);
}

// False when the program is to end.
bool PumpMessages() {
    for (MSG message; PeekMessageA(&message, nullptr, 0, 0, PM_REMOVE);) {
        if (message.message == WM_QUIT)
            return false;
        TranslateMessage(&message);
        DispatchMessageA(&message);
    }
    return true;
}

// False when the player left during the film.
bool PlayFilm() {
    PLX_MoviePlayInfo info;
    PLX_InitMoviePlayInfo(&info, "C:\\Emu\\AppAssets\\movies\\opening.mkv", 1);
    PLX_PlayMovie(&info);
    if (!info.played)
        LogLine("The film %s can't be played.\n", info.path);
    return !info.quit;
}

void Show(CAppBase& app, Screen& screen, Stage& stage, Controls& controls) {
    constexpr double LongestFrame = 0.1; // Caps the step after a pause, so that the picture doesn't jump.
    Turning turning;
    double seconds = 0;
    uint64_t before = app.m_base.m_timers.GetHighResolutionTimer();
    // The messages are pumped before Leaves() is asked, so what the player did since the last
    // frame already counts.
    for (bool first = true; PumpMessages() && !controls.Leaves(); first = false) {
        const uint64_t now = app.m_base.m_timers.GetHighResolutionTimer();
        // Dividing by 1e6 gives seconds. After a stop of 2,000,000 counts the step is 0.1 and not
        // 2, and two equal readings still give 0.0001 rather than nothing.
        const double frame = std::clamp(static_cast<double>(now - before) / 1e6, 1e-4, LongestFrame);
        before = now;
        seconds += frame;
        controls.Move(turning, frame);
        stage.Draw(seconds, turning.Pose());
        screen.Device()->Present(nullptr, nullptr, nullptr, nullptr);
        if (first)
            LogLine("The first picture is on the screen.\n");
    }
}

} // namespace

int PlayOpening(CAppBase& app) {
    OpeningChoice choice;
    if (!RunOpeningScript(app, choice)) {
        CAppBase::ReportMissingData("opening.ncs");
        return 1;
    }
    Screen screen(choice.title.CStr(), HandleMessage);
    if (!screen.Device()) {
        constexpr const char* Message = "The game needs a graphics driver with OpenGL ES 2.0.";
        std::fprintf(stderr, "%s\n", Message);
        PLX_Dialog(Message, PLX::PLX_DIALOG_ERROR);
        return 1;
    }
    if (!PlayFilm())
        return 0;
    Stage stage(screen, choice);
    if (!stage.Missing().empty()) {
        CAppBase::ReportMissingData(stage.Missing().c_str());
        return 1;
    }
    Controls controls;
    // Cleared again below because the controls are destroyed before the screen, whose destructor
    // destroys the window and can still send messages to HandleMessage.
    theControls = &controls;
    Show(app, screen, stage, controls);
    theControls = nullptr;
    return 0;
}
