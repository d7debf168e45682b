#include "direct3d/device/Options.h"

#include "direct3d/shaders/glsl/Settings.h"
#include "platform/app/Preferences.h"

// The other language that shaders are translated to. OpenGL ES has none but GLSL.
static bool TakesARBPrograms() {
    const GLCaps* caps = GLSLTranslator::GetGLCaps();
    return caps && caps->hasARBVertexProgram && caps->hasARBFragmentProgram;
}

bool PLXGetGenerateGLSL() {
    static const bool generate = PLX::PLX_GetPrefBool("PLXGenerateGLSL", true) || !TakesARBPrograms();
    return generate;
}

bool PLXGetUseHardwareShadowMapping() {
    static const bool use = PLX::PLX_GetPrefBool("PLXUseHardwareShadowMapping", false);
    return use;
}
