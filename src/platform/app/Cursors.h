#pragma once

// Mouse cursors behind the emulated Windows ones: a Windows cursor id becomes a system cursor.
// And the window's icon.
//
// Cursors are made once and never destroyed. Any thread may call; the calls reach SDL on the UI thread.

#include <cstdint>
#include <span>
#include <vector>

struct SDL_Cursor;

inline constexpr int IDC_ARROW = 32512;
inline constexpr int IDC_IBEAM = 32513;
inline constexpr int IDC_WAIT = 32514;
inline constexpr int IDC_CROSS = 32515;
inline constexpr int IDC_UPARROW = 32516;
inline constexpr int IDC_SIZE = 32640;
inline constexpr int IDC_ICON = 32641;
inline constexpr int IDC_SIZENWSE = 32642;
inline constexpr int IDC_SIZENESW = 32643;
inline constexpr int IDC_SIZEWE = 32644;
inline constexpr int IDC_SIZENS = 32645;
inline constexpr int IDC_SIZEALL = 32646;
inline constexpr int IDC_NO = 32648;
inline constexpr int IDC_HAND = 32649;
inline constexpr int IDC_APPSTARTING = 32650;
inline constexpr int IDC_HELP = 32651;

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
    // From rows of 0xAARRGGBB, the top one first. The top left pixel is the tip. Null on failure.
    static Cursor* Create(std::span<const uint32_t> pixels, int width);

    // Makes this the current cursor. One of several frames is animated while the cursor is visible.
    void Activate();

    static bool Visible();
    static int Show(bool show);

private:
    static void Animate(bool on);
    static unsigned int OnTimer(unsigned int interval, void*);

    Data m_data;
};

// The pixels are as those of a cursor. Without any, the desktop keeps its own icon for the window.
void PLX_SetWindowIcon(std::span<const uint32_t> pixels, int width);

} // namespace PLX
