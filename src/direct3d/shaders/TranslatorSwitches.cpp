/*
 * Holds the process-wide settings that GLSL generation reads through GetSettings. The setters for
 * the switches swap in a new value and hand back the old one, so a caller can restore it later.
 * The display is part of the same record, and the substitution callback is kept with the hooks
 * instead.
 */
#include "direct3d/shaders/TranslatorSwitches.h"

#include <utility>

#include "direct3d/shaders/glsl/Settings.h"
#include "platform/Hooks.h"

namespace GLSLTranslator {

namespace {
Settings theSettings;
}

const Settings& GetSettings() {
    return theSettings;
}

bool SetPreventDivideByZero(bool on) {
    return std::exchange(theSettings.preventDivideByZero, on);
}

bool SetPreventDivideByZeroInverseSqrt(bool on) {
    return std::exchange(theSettings.preventDivideByZeroInverseSqrt, on);
}

bool SetZeroLengthVectorWorkaround(bool on) {
    return std::exchange(theSettings.zeroLengthVectorWorkaround, on);
}

bool SetWorkAroundFacingBug(bool on) {
    return std::exchange(theSettings.workAroundFacingBug, on);
}

bool SetAvoidFacing(bool on) {
    return std::exchange(theSettings.avoidFacing, on);
}

bool SetAvoidFogFragCoord(bool on) {
    return std::exchange(theSettings.avoidFogFragCoord, on);
}

bool SetUseAlternateCMPImpl(bool on) {
    return std::exchange(theSettings.useAlternateCMPImpl, on);
}

bool SetBindableUniforms(bool on) {
    return std::exchange(theSettings.bindableUniforms, on);
}

void SetCurrentDisplayInfo(const PLXDisplay_t* display) {
    theSettings.display = display;
}

void SetSubstituteGLSLTranslationCallback(SubstituteCallback callback) {
    Hooks().substituteShader = callback;
}

// Without a display set, the first one in the device list is picked and remembered for later
// calls. The result is null when the list is empty.
const GLCaps* GetGLCaps() {
    if (!theSettings.display && CPLXDisplayDeviceList::Instance().GetAdapterCount() > 0)
        theSettings.display = &CPLXDisplayDeviceList::Instance().GetDisplay(0);
    return theSettings.display ? &theSettings.display->glCaps : nullptr;
}

} // namespace GLSLTranslator
