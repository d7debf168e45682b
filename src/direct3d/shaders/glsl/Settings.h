#pragma once

// What TranslatorSwitches.h sets, as the translator reads it.

#include "platform/opengl/DisplayDevices.h"

namespace GLSLTranslator {

struct Settings {
    bool preventDivideByZero = false;
    bool preventDivideByZeroInverseSqrt = false;
    bool zeroLengthVectorWorkaround = false; // Kept for whoever asks; changes no text.
    bool workAroundFacingBug = false;
    bool avoidFacing = false;
    bool avoidFogFragCoord = false; // The same.
    bool useAlternateCMPImpl = false;
    bool bindableUniforms = false;
    const PLXDisplay_t* display = nullptr;
};

const Settings& GetSettings();

// Of the current display, or else of the first one. Null without any display.
const GLCaps* GetGLCaps();

} // namespace GLSLTranslator
