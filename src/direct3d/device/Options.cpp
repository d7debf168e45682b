#include "direct3d/device/Options.h"

#include "platform/app/Preferences.h"

bool PLXGetGenerateGLSL() {
    static const bool generate = PLX::PLX_GetPrefBool("PLXGenerateGLSL", true);
    return generate;
}

bool PLXGetUseHardwareShadowMapping() {
    static const bool use = PLX::PLX_GetPrefBool("PLXUseHardwareShadowMapping", false);
    return use;
}
