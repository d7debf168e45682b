#pragma once

// What the player does: the pointer drags the lamp, arrow keys and a controller's sticks push it.

#include "direct3d/Held.h"
#include "game/opening/Turning.h"
#include "platform/win32/windows.h"

class Controls {
public:
    Controls();

    // Sees every message of the window.
    void Handle(UINT message, WPARAM wParam, LPARAM lParam, HWND window);
    // Once for each frame, with its length.
    void Move(Turning& turning, double seconds);

    // The player wants to leave.
    bool Leaves() const { return m_leaves; }

private:
    void FindController();
    float ReadController();
    std::optional<float> ReadPush(double seconds);

    Held<IDirectInput8A> m_input;
    Held<IDirectInputDevice8A> m_controller;
    bool m_leaves = false;
    bool m_holds = false;
    int m_pointer = 0;
    float m_dragged = 0; // in window widths
};
