/*
 * Builds the list of displays by probing each one with a temporary window and OpenGL context. For
 * each index, Probe creates both, fills a PLXDisplay_t from the PCI data and MacGetGLInfo, lets
 * JudgeAdapter adjust the result, and tears both down again. The constructor runs once, at the
 * first call of Instance, and afterwards the list is only read.
 */
#include "platform/opengl/DisplayDevices.h"

#include <algorithm>
#include <cstdio>
#include <span>

#include <SDL_video.h>

#include "platform/app/Displays.h"
#include "platform/app/Sdl.h"
#include "platform/app/Strings.h"
#include "platform/win32/window/Window.h"

namespace {

constexpr uint32_t VendorATI = 0x1002;
constexpr uint32_t VendorNVIDIA = 0x10DE;
constexpr uint32_t VendorIntel = 0x8086;

constexpr uint32_t DividesByZeroWrongly[] = {0x0407, 0x0609, 0x0611, 0x0647, 0x0863, 0x0867};
constexpr uint32_t NormalizesZeroWrongly[] = {0x0640, 0x0646, 0x0656};

// Runs after the PCI data and glCaps are filled, since it reads the one and overrides parts of the
// other.
void JudgeAdapter(PLXDisplay_t& display) {
    // Reads isNVIDIA by reference at the time of the call, so the vendor flags must be set before
    // it is used. The device lists count for that vendor only.
    const auto isOneOf = [&](std::span<const uint32_t> devices) {
        return display.isNVIDIA && std::ranges::find(devices, display.pciDeviceId) != devices.end();
    };
    display.isATI = display.pciVendorId == VendorATI;
    display.isIntel = display.pciVendorId == VendorIntel;
    display.isNVIDIA = display.pciVendorId == VendorNVIDIA;
    display.needsDBZWorkaround = isOneOf(DividesByZeroWrongly);
    display.needsZeroLengthVecWorkaround = isOneOf(NormalizesZeroWrongly);

    GLCaps& caps = display.glCaps;
    if (display.needsAllMathWorkarounds || display.needsDBZWorkaround || display.needsZeroLengthVecWorkaround)
        caps.hasSeamlessCubeMap = false;
    if (display.needsFacingFix)
        caps.hasTextureSwizzle = false;
    // Turned off on every display, whatever MacGetGLInfo found.
    caps.hasTextureStorage = false;
    caps.hasTextureStorageMultisample = false;
}

PLXDisplay_t Probe(int index) {
    constexpr const char* Caller = "CPLXDisplayDeviceList::CPLXDisplayDeviceList()";
    constexpr const char* Source = "PLX.OpenGL";
    constexpr int Line = 1896;

    SDL_Window* window = PLX::PLX_Window::CreateTemp(index);
    if (!window)
        PLX::PLX_Internal_Fatal(Caller, Source, Line);
    if (!PLX::SDL::CreateGlContext(window, 0, 0)) {
        PLX::PLX_Window::Destroy(window);
        PLX::PLX_Internal_Fatal(Caller, Source, Line);
    }

    PLXDisplay_t display = {};
    display.displayIndex = index;
    display.maxMultisampleSamples = 16;
    GetPCIDisplayInfo(index, &display.pciDeviceId);
    MacGetGLInfo(&display.glCaps);
    // The renderer's name stands in only when nothing has filled the description, so this must
    // follow MacGetGLInfo.
    if (!display.description[0])
        snprintf(display.description, sizeof display.description, "%s", display.glCaps.renderer);
    JudgeAdapter(display);
    // Names count from 1 and indexes from 0: index 0 gives "\\.\DISPLAY1".
    snprintf(display.deviceName, sizeof display.deviceName, "\\\\.\\DISPLAY%d", index + 1);

    // The context goes before the window it was made for.
    SDL_GL_DeleteContext(SDL_GL_GetCurrentContext());
    PLX::PLX_Window::Destroy(window);
    return display;
}

} // namespace

CPLXDisplayDeviceList::CPLXDisplayDeviceList() {
    const int count = PLX::PLX_Display::GetCount();
    m_displays.reserve(count);
    for (int i = 0; i < count; ++i)
        m_displays.push_back(Probe(i));
}

const CPLXDisplayDeviceList& CPLXDisplayDeviceList::Instance() {
    static const CPLXDisplayDeviceList list;
    return list;
}
