#pragma once

// Mouse cursors behind the emulated Windows ones: a Windows cursor id becomes a system cursor.
//
// Cursors are made once and never destroyed. Any thread may call; the calls reach SDL on the UI thread.

#include <vector>

struct SDL_Cursor;

namespace PLX {

class Cursor {
public:
    struct Data {
        int id = 0;
        int position = 0; // The next step of the sequence.
        std::vector<SDL_Cursor*> frames;
        std::vector<int> sequence; // Indexes into frames, in showing order.
        std::vector<int> delays;   // Milliseconds to show each frame.
    };

    explicit Cursor(Data&& data);
    Cursor(const Cursor&) = delete;
    Cursor& operator=(const Cursor&) = delete;

    // Null for ids without a system cursor. The same id gives the same cursor.
    static Cursor* Create(int id);

    // Makes this the current cursor. One of several frames is animated while the cursor is visible.
    void Activate();

    static bool Visible();
    static int Show(bool show);

private:
    static void Animate(bool on);
    static unsigned int OnTimer(unsigned int interval, void*);

    Data m_data;
};

} // namespace PLX
