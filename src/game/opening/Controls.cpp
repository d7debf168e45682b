/*
 * Turns window messages, keys and a game controller into one turning speed for each frame. Handle
 * only gathers state: whether the button is held, and how far the pointer was dragged. Move then
 * uses up that distance through ReadPush and passes the result to Turning. A drag goes before keys
 * and sticks.
 */
#include "game/opening/Controls.h"

#include "platform/app/GameEvents.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr float FastestPush = 2.4F; // radians a second
constexpr float TurnPerWidth = 6.0F;

int PointerX(LPARAM lParam) {
    // The cast to a signed 16-bit number keeps positions left of the window negative.
    return static_cast<SHORT>(lParam & 0xFFFF);
}

bool IsKeyDown(int key) {
    return GetAsyncKeyState(key) & 0x8000;
}

} // namespace

Controls::Controls() {
    DirectInputCreateA(nullptr, DIRECTINPUT_VERSION, Into(m_input), nullptr);
    FindController();
}

void Controls::Handle(UINT message, WPARAM wParam, LPARAM lParam, HWND window) {
    switch (message) {
    case WM_NCLBUTTONDOWN:
        m_leaves |= wParam == HTCLOSE;
        break;
    case WM_KEYDOWN:
        m_leaves |= wParam == VK_ESCAPE;
        break;
    case WM_LBUTTONDOWN:
        m_holds = true;
        m_pointer = PointerX(lParam);
        break;
    case WM_LBUTTONUP:
    // Once the focus is lost the release of the button may never arrive, so the drag ends here.
    case WM_KILLFOCUS:
        m_holds = false;
        break;
    case WM_MOUSEMOVE:
        if (m_holds)
            m_dragged +=
                static_cast<float>(PointerX(lParam) - m_pointer) / static_cast<float>(window->logicalWidth);
        // Followed even when nothing is held, so each step is measured from the last message.
        // Several steps in one frame add up in m_dragged.
        m_pointer = PointerX(lParam);
        break;
    default:
        break;
    }
}

void Controls::FindController() {
    m_controller.reset();
    g_ControllerReset = false;
    if (!m_input)
        return;
    const auto take = [](const DIDEVICEINSTANCEA* device, void* self) -> BOOL {
        auto& controls = *static_cast<Controls*>(self);
        // The first device that can be created ends the search.
        controls.m_input->CreateDevice(device->guidInstance, Into(controls.m_controller), nullptr);
        return controls.m_controller ? DIENUM_STOP : DIENUM_CONTINUE;
    };
    m_input->EnumDevices(DI8DEVCLASS_GAMECTRL, take, this, DIEDFL_ATTACHEDONLY);
    if (m_controller) {
        m_controller->SetDataFormat(&c_dfDIJoystick);
        m_controller->Acquire();
    }
}

// From -1 to 1. The middle of a stick is never quite 0.
float Controls::ReadController() {
    constexpr float Full = 32767, DeadZone = 0.18F;
    if (g_ControllerReset)
        FindController();
    DIJOYSTATE state{};
    if (!m_controller || FAILED(m_controller->GetDeviceState(sizeof state, &state)))
        return 0;
    // The stick pushed further wins. A reading of 5000 is about 0.15 of the full way, inside the
    // dead zone, and gives 0.
    const LONG stick = std::abs(state.lX) > std::abs(state.lRx) ? state.lX : state.lRx;
    const float value = std::clamp(static_cast<float>(stick) / Full, -1.0F, 1.0F);
    return std::abs(value) < DeadZone ? 0 : value;
}

// Holding the lamp without moving it asks for a speed of 0, which stops it.
std::optional<float> Controls::ReadPush(double seconds) {
    const float dragged = std::exchange(m_dragged, 0.0F);
    if (m_holds || dragged != 0)
        return dragged * TurnPerWidth / static_cast<float>(seconds);
    const auto keys = static_cast<float>(IsKeyDown(VK_RIGHT) - IsKeyDown(VK_LEFT));
    const float push = std::clamp(keys + ReadController(), -1.0F, 1.0F);
    // No value means that nobody pushes, unlike a speed of 0. Left and right held together cancel
    // out and give this too.
    return push != 0 ? std::optional(push * FastestPush) : std::nullopt;
}

void Controls::Move(Turning& turning, double seconds) {
    turning.Advance(seconds, ReadPush(seconds));
}
