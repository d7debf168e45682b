#pragma once

// The displays, and what OpenGL can do on each.
//
// The list is made at its first use, on a context of its own, and stays as it is until the program ends.

#include <cstdint>
#include <vector>

#include "platform/opengl/Capabilities.h"

struct PLXDisplay_t {
    int32_t displayIndex;
    uint32_t availableTextureMemory;
    bool isATI;
    bool isIntel;
    bool isNVIDIA;

    // The driver bugs that translated shaders have to work around.
    bool needsAllMathWorkarounds;
    bool needsDBZWorkaround; // Division by zero.
    bool needsZeroLengthVecWorkaround;
    bool needsAvoidFacing;
    bool needsFacingFix;

    GLCaps glCaps;
    int32_t maxMultisampleSamples;

    uint32_t pciDeviceId;
    uint32_t pciVendorId;
    uint32_t pciRevision;
    uint32_t pciSubSysId;
    char description[64];
    char deviceName[32]; // "\\.\DISPLAY1" for the first display.
};

class CPLXDisplayDeviceList {
public:
    // Call it first on the thread that draws. Not being able to make a context is fatal.
    static const CPLXDisplayDeviceList& Instance();

    int GetAdapterCount() const { return static_cast<int>(m_displays.size()); }
    const PLXDisplay_t& GetDisplay(int index) const { return m_displays[index]; }

private:
    CPLXDisplayDeviceList();

    std::vector<PLXDisplay_t> m_displays;
};
