#pragma once

// A GUI manager over the real engine and the real input layer, without a screen. Keys, the mouse and fingers
// arrive as SDL's events, and each frame runs as the application runs it.
//
// Panels that are on the stack or members of a fixture are destroyed before the bench.

#include "engine/backend/Zyphra.h"
#include "engine/backend/ZyphraWindow.h"
#include "engine/support/GuiBench.h"
#include "gui/CGuiManager.h"
#include "gui/CGuiPanel.h"
#include "gui/Hooks.h"
#include "input/CXbInput.h"
#include "input/LastDevice.h"
#include "pictures/EmulatedDesktop.h"
#include "platform/app/Application.h"
#include "platform/win32/user/User.h"
#include "platform/win32/window/Window.h"
#include "tests/kit/BakerBench.h"
#include "tests/platform/VirtualController.h"
#include "tests/platform/WheelEvent.h"

#include <gtest/gtest.h>

// It deletes the panels that ask for it, as the game's manager does.
class PlainManager : public CGuiManager {
public:
    PlainManager() {
        m_nScreenWidth = VirtualScreenWidth;
        m_nScreenHeight = VirtualScreenHeight;
    }
    void DeletePanel(CGuiPanel* panel) override { panel->SetToBeDeleted(CGuiPanel::AfterEvent); }
};

class PanelBench : public GuiBench {
public:
    static constexpr float FrameSeconds = 0.05f;
    float frameSeconds = FrameSeconds; // of the frames to come

    explicit PanelBench(int width = VirtualScreenWidth, int height = VirtualScreenHeight)
        : GuiBench(width, height, "[Render]\nWindowed=1\n") {
        SetScreenSize(width, height);
        s_milliseconds = 0;
        g_guiHooks.tickCount = [] { return s_milliseconds; };
        g_lastInputDevice = InputDevice::KeysAndMouse;
        StartEmulatedDevices();
        ClipCursor(nullptr);
        // What is down when the GUI first gets the input is ignored, so that frame comes now.
        Run();
    }
    ~PanelBench() { g_guiHooks = {}; }

    // Bakes the sources. What comes out in "screens/" becomes resources, and the rest loose files.
    void AddSources(const SourceTexts& sources) {
        for (const auto& [path, bytes] : BakeTexts(sources))
            AddFile(path, bytes);
        resources.AddResourceDirectory("HD0:screens");
    }

    // Nothing is presented, which keeps the frames cheap.
    void Run(int frames = 1) {
        for (; frames > 0; --frames) {
            s_milliseconds += static_cast<uint32_t>(frameSeconds * 1000);
            Tovan::Tovan_AppIOS::Inst().ProcessEvents();
            input.UpdateGamepads(frameSeconds);
            manager.HandleInputEvent(input.GetGUIInput());
            D3DRender::BeginScene();
            DrawGui();
            D3DRender::EndScene();
            // Without it, the pictures of closed panels would be kept for ever.
            ZypIncrementGlobalFrameCounter();
        }
    }

    // A frame without input.
    Picture Look(Color background = {}) {
        return Frame([this] { DrawGui(); }, background);
    }

    // --- Each of these runs the frames that its input takes.
    void Key(SDL_Scancode key, bool down) {
        SDL_Event event{.type = down ? SDL_KEYDOWN : SDL_KEYUP};
        event.key.keysym.scancode = key;
        SDL_PushEvent(&event);
        Run();
    }
    void Type(SDL_Scancode key) {
        Key(key, true);
        Key(key, false);
    }
    void Push(VirtualController& pad, int button) {
        for (const bool down : {true, false}) {
            pad.Press(button, down);
            Run();
        }
    }

    void MoveMouse(GuiPoint to) {
        PushMotion(to, 0);
        Run();
    }
    void MouseButton(bool down, uint8_t button = SDL_BUTTON_LEFT) {
        PushButton(down, button, 0);
        Run();
    }
    void Click(GuiPoint at, uint8_t button = SDL_BUTTON_LEFT) {
        MoveMouse(at);
        MouseButton(true, button);
        MouseButton(false, button);
    }
    void DragMouse(GuiPoint from, GuiPoint to) {
        MoveMouse(from);
        MouseButton(true);
        MoveMouse(to);
        MouseButton(false);
    }
    void TurnWheel(int steps) {
        SDL_Event event = WheelEvent(0, steps, WindowId());
        SDL_PushEvent(&event);
        Run();
    }

    // SDL reports a finger twice: as a mouse, and as itself.
    void Finger(Uint32 type, GuiPoint at) {
        PushMotion(at, SDL_TOUCH_MOUSEID);
        if (type != SDL_FINGERMOTION)
            PushButton(type == SDL_FINGERDOWN, SDL_BUTTON_LEFT, SDL_TOUCH_MOUSEID);
        SDL_Event event{.tfinger = {.type = type,
                                    .x = static_cast<float>(at.x) / VirtualScreenWidth,
                                    .y = static_cast<float>(at.y) / VirtualScreenHeight}};
        SDL_PushEvent(&event);
        Run();
    }
    void Tap(GuiPoint at) {
        Finger(SDL_FINGERDOWN, at);
        Finger(SDL_FINGERUP, at);
    }

    InputSettings settings;
    CXbInput input{settings};
    PlainManager manager;

private:
    static Uint32 WindowId() { return SDL_GetWindowID(hWnd->window); }

    void DrawGui() {
        D3DRender::SetBaseStates();
        ZypGUIPerFrameSetup();
        manager.Draw(frameSeconds);
    }

    void PushMotion(GuiPoint to, Uint32 mouse) {
        // A window that doesn't fit on the desktop is smaller than its picture.
        int width = 0, height = 0;
        SDL_GetWindowSize(hWnd->window, &width, &height);
        m_pixel = {to.x * width / VirtualScreenWidth, to.y * height / VirtualScreenHeight};
        SDL_Event event{.motion = {.type = SDL_MOUSEMOTION,
                                   .windowID = WindowId(),
                                   .which = mouse,
                                   .x = m_pixel.x,
                                   .y = m_pixel.y}};
        SDL_PushEvent(&event);
    }

    void PushButton(bool down, uint8_t button, Uint32 mouse) const {
        SDL_Event event{.button = {.type = down ? SDL_MOUSEBUTTONDOWN : SDL_MOUSEBUTTONUP,
                                   .windowID = WindowId(),
                                   .which = mouse,
                                   .button = button,
                                   .x = m_pixel.x,
                                   .y = m_pixel.y}};
        SDL_PushEvent(&event);
    }

    static inline uint32_t s_milliseconds = 0;
    POINT m_pixel{};
};
