#pragma once

// The screens, their modes in points and in pixels, and the facts of the device that the game asks for.
//
// Only display 0 is listed. Functions that return an int give SDL's result: 0, or negative on failure.

#include <cstddef>
#include <cstdint>
#include <vector>

struct SDL_Rect;

namespace PLX {

struct PLX_DisplayMode {
    int width = 0; // In points, or in pixels for a backing mode.
    int height = 0;
    int refreshRate = 0; // In Hz, 0 = unknown.
    uint32_t format = 0; // SDL's pixel format.
    int display = 0;
    bool backing = false;

    int BitDepth() const { return (format >> 8) & 0xFF; }

    // Modes are ordered by area, width, height, backing and refresh rate.
    bool operator<(const PLX_DisplayMode& other) const;
};

class PLX_Display {
public:
    static void Init();
    static int GetCount();
    static int GetModeCount(int display);
    static void GetMode(PLX_DisplayMode& mode, int index, int display);

    static int GetDefaultMode(PLX_DisplayMode& mode, int display);
    static int GetCurrentMode(PLX_DisplayMode& mode, int display);
    static int GetDefaultSize(int& width, int& height, int display);
    static int GetBackingDefaultSize(int& width, int& height, int display);
    static double GetBackingScale(int display);

    // Where the game takes its display to be: at 0, 0, wherever the desktop has it. With the logical size of a
    // full-screen window if it has one.
    static int GetCurrentBounds(SDL_Rect& rect, int display);
    static int GetCurrentPosition(int& x, int& y, int display);
    static void GetCurrentVirtualBounds(SDL_Rect& rect);

    // The number in "Disp#1"; 0 for other names.
    static int FromName(const char* name);
    static int EmuToNative(int display) { return display; }
    // The game knows one display. It stands for whichever real one the window is on.
    static int NativeToEmu(int) { return 0; }

    // The game is always told that it runs in full screen. PLX_GetDesktopFullScreen tells what the player
    // really sees.
    static bool GetFullScreenPref() { return true; }
    static void SetFullScreenPref(bool) {}
};

// Whether the one SDL window fills the screen or stands on the desktop at the game's size. Starts with the
// preference "FullScreen" (off by default); Alt+Enter switches. The logical size doesn't change with it.
bool PLX_GetDesktopFullScreen();
void PLX_SetDesktopFullScreen(bool fullScreen);
// To be told of each move that the desktop reports, in its coordinates.
void PLX_NoteWindowMove(int x, int y);

// Whether the desktop may darken the screen when it gets no input from keys or mouse, as with a controller.
// Losing the focus allows it again.
void PLX_AllowScreenSaver(bool allow);

} // namespace PLX

// The size in pixels that the game takes for its screen.
void PLX_GetMainDisplaySize(int& width, int& height);
bool IosIsIphone(int& width, int& height);

// The kind of device decides how large the interface is drawn.
bool PLX_IsDeviceSizeSmall();
bool PLX_IsDeviceSizeMedium();
void PLXGetDeviceString(char* buffer, size_t size);

// Free memory in bytes, at most 0xFFFFFFFF; 0 when unknown.
uint32_t PLXGetFreeMemory();
int PLXGetLogicalProcessorCount();

// The graphics card's maker and model, which aren't available on this platform.
inline int GetPCIDisplayInfo(int display, void* fields) {
    return 0;
}

// The renderbuffer that the window shows, where the system has such a thing; 0 for the usual framebuffer 0.
unsigned int PLX_GetIOSGLViewRB();

void PLXPlat_ShowVirtualKeyboard(const char* text, unsigned int flags);
void PLXPlat_OpenURL(const char* url);

// 0 without a controller, 2 for one with the extended set of buttons, else 1.
int PLXPlat_GetControllerPlugged();
bool PLXPlat_IsControllerPlugged();
