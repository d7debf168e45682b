// What the window does once in every frame.

#include "engine/backend/ZyphraWindow.h"

#include "platform/win32/windows.h"

namespace {

constexpr float MillisecondsPerSecond = 1000;
constexpr float MeasuredSeconds = 2;
constexpr int32_t MeasuredFrames = 10;
constexpr float ShortestFrame = 0.002f;
constexpr float UnknownRate = -1;

// The frames since some moment.
struct FrameCount {
    uint32_t start = 0;
    int32_t frames = 0;
};

// False when the game is to end.
bool PumpMessages() {
    MSG message;
    while (PeekMessageA(&message, hWnd, 0, 0, PM_NOREMOVE)) {
        if (!GetMessageA(&message, hWnd, 0, 0))
            return false;
        TranslateMessage(&message);
        DispatchMessageA(&message);
    }
    return true;
}

} // namespace

int ZypWindowUp() {
    CalcFPSDeltaT();
    if (!zyplitehwnd && !PumpMessages())
        return 0;
    DoTimeTriggers();
    if (!entertext && WindowActive)
        DoBindings();
    return 1;
}

// Two counts overlap, so that the rate has frames to go by when the older one is dropped.
void CalcFPSDeltaT() {
    static uint32_t last = GetPerfTime();
    static FrameCount older{last}, newer{last};

    older.frames++;
    newer.frames++;
    const uint32_t now = GetPerfTime();
    const float elapsed = static_cast<float>(static_cast<int32_t>(now - older.start)) / MillisecondsPerSecond;
    FPS = elapsed == 0 ? UnknownRate : static_cast<float>(older.frames) / elapsed;
    if (elapsed < 0 || (elapsed > MeasuredSeconds && older.frames > MeasuredFrames))
        older = std::exchange(newer, {now});

    if (std::exchange(last, now) == now)
        DeltaT = ShortestFrame;
    GlobalTime += DeltaT;
}

void DoTimeTriggers() {
    while (timetriggers.count > 0 && timetriggers[0]->due < GlobalTime) {
        delete timetriggers[0];
        timetriggers.DelIndex(0);
    }
}

void DoBindings() {
    for (Binding* binding : bindings) {
        // The first answer also tells of presses that are over.
        GetAsyncKeyState(binding->key);
        const bool down = GetAsyncKeyState(binding->key) != 0;
        if (down && (binding->repeats || !binding->held))
            BindingActivated = 0;
        binding->held = down;
    }
}

void unbindall() {
    while (bindings.count > 0)
        delete bindings[--bindings.count];
}
