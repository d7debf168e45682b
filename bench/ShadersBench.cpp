/*
 * Compares the time to translate Direct3D shaders to GLSL with the time the driver needs to
 * compile that GLSL. The shader texts are assembled to tokens and translated once up front, so
 * that each side starts from finished input. The offscreen device has to exist before Compile
 * runs, since OpenGL calls need a context, and the translator needs its display information before
 * the first translation.
 */
#include "bench/Measure.h"
#include "bench/OffscreenDevice.h"
#include "direct3d/shaders/Assembler.h"
#include "direct3d/shaders/DefaultConstants.h"
#include "direct3d/shaders/ShaderTranslation.h"
#include "direct3d/shaders/TranslatorSwitches.h"
#include "platform/opengl/DisplayDevices.h"
#include "platform/opengl/OpenGLES.h"

#include <stdexcept>
#include <vector>

namespace {

// What a scene is drawn with: skinned and plain meshes, lit materials, bumps, screen effects.
constexpr const char* Shaders[] = {
    R"(vs_1_1
       dcl_position v0
       dcl_blendweight v1
       dcl_blendindices v2
       dcl_normal v3
       dcl_texcoord v4
       mul r0, v2, c17.x
       mov a0.x, r0.x
       dp4 r1.x, v0, c18[a0.x]
       dp4 r1.y, v0, c19[a0.x]
       dp4 r1.z, v0, c20[a0.x]
       dp3 r2.x, v3, c18[a0.x]
       dp3 r2.y, v3, c19[a0.x]
       dp3 r2.z, v3, c20[a0.x]
       mul r3.xyz, r1, v1.x
       mul r4.xyz, r2, v1.x
       mov a0.x, r0.y
       dp4 r1.x, v0, c18[a0.x]
       dp4 r1.y, v0, c19[a0.x]
       dp4 r1.z, v0, c20[a0.x]
       dp3 r2.x, v3, c18[a0.x]
       dp3 r2.y, v3, c19[a0.x]
       dp3 r2.z, v3, c20[a0.x]
       mad r3.xyz, r1, v1.y, r3
       mad r4.xyz, r2, v1.y, r4
       mov r3.w, c16.w
       dp3 r4.w, r4, r4
       rsq r4.w, r4.w
       mul r4.xyz, r4, r4.w
       dp4 oPos.x, r3, c0
       dp4 oPos.y, r3, c1
       dp4 oPos.z, r3, c2
       dp4 oPos.w, r3, c3
       dp3 r5.x, r4, c8
       dp3 r5.y, r4, c9
       max r5, r5, c16.x
       mul r6, r5.x, c10
       mad r6, r5.y, c11, r6
       add r6, r6, c12
       min oD0, r6, c16.w
       mov oT0.xy, v4)",
    R"(vs_1_1
       dcl_position v0
       dcl_normal v1
       dcl_texcoord v2
       dcl_texcoord1 v3
       dcl_color v4
       dp4 oPos.x, v0, c0
       dp4 oPos.y, v0, c1
       dp4 oPos.z, v0, c2
       dp4 oPos.w, v0, c3
       mul oD0, v4, c10
       dp4 oT0.x, v2, c20
       dp4 oT0.y, v2, c21
       mov oT1.xy, v3)",
    R"(ps_1_1
       def c1, 0.5, 0.5, 0.5, 1
       tex t0
       tex t1
       mul_x2 r0.xyz, t0, t1
       mul r0, r0, v0
       lrp r0.xyz, t0.w, r0, c1)",
    R"(ps_1_1
       tex t0
       texm3x3pad t1, t0_bx2
       texm3x3pad t2, t0_bx2
       texm3x3vspec t3, t0_bx2
       mul r0, t3, c0
       add_sat r0.xyz, r0, v0)",
    R"(ps_2_0
       def c4, 0.2, 0.3, 0.5, 0
       dcl t0.xy
       dcl t1.xy
       dcl t2.xy
       dcl t3.xy
       dcl_2d s0
       texld r0, t0, s0
       texld r1, t1, s0
       texld r2, t2, s0
       texld r3, t3, s0
       mul r0, r0, c4.x
       mad r0, r1, c4.y, r0
       mad r0, r2, c4.z, r0
       mad r0, r3, c0, r0
       dp3 r1.w, r0, c4
       mov r0.w, r1.w
       mov oC0, r0)",
};

std::vector<DWORD> Assemble(const char* text) {
    ID3DXBuffer* buffer = D3DShader_Assemble(text);
    const auto* tokens = static_cast<const DWORD*>(buffer->GetBufferPointer());
    // The tokens belong to the buffer, so they are copied before it is released. Its size is in
    // bytes: 400 bytes make 100 tokens of four bytes each.
    std::vector<DWORD> code(tokens, tokens + buffer->GetBufferSize() / sizeof(DWORD));
    buffer->Release();
    // This works on our copy, so it has to come after the copying.
    HLSLUtils::PLX_InsertDefaultCTAB(code);
    return code;
}

// Throws when the driver refuses the text, which would otherwise look like a very fast
// compilation.
void Compile(const std::string& text) {
    // The stage is told from the translated text alone: one that contains D3DPS is compiled as a
    // fragment shader, any other as a vertex shader. The translator's output has to keep that mark
    // for pixel shaders.
    const GLuint shader =
        glCreateShader(text.find("D3DPS") == std::string::npos ? GL_VERTEX_SHADER : GL_FRAGMENT_SHADER);
    const char* source = text.c_str();
    // With no lengths given, OpenGL reads up to the terminating zero. It copies the source, so the
    // text need not outlive the call.
    glShaderSource(shader, 1, &source, nullptr);
    glCompileShader(shader);
    // Starts as a failure, so that a query that writes nothing counts as one.
    GLint compiled = 0;
    // A driver may put compiling off or do it on another thread. Asking for the status makes it
    // finish, so that the whole work falls into the measured time.
    glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    if (!compiled)
        throw std::runtime_error(text);
    glDeleteShader(shader);
}

} // namespace

MEASURE(ShaderTranslation) {
    const OffscreenDevice device; // For the driver's compiler.
    const PLXDisplay_t display = {};
    // The translator is handed the address of a local, which is why it gets a null pointer at the
    // end.
    GLSLTranslator::SetCurrentDisplayInfo(&display);

    std::vector<std::vector<DWORD>> codes;
    for (const char* shader : Shaders)
        codes.push_back(Assemble(shader));
    // Used for the texts below and for the timed runs alike, so the driver compiles just what our
    // side is timed on producing.
    const auto translate = [](const std::vector<DWORD>& code) {
        return *D3DShader_Translate(code.data(), {.textureTypes = AllSamplers}, false, nullptr, nullptr,
                                    nullptr, "Shader");
    };
    std::vector<std::string> texts;
    for (const auto& code : codes)
        texts.push_back(translate(code));

    // With five shaders, each side handles 50 * 5 = 250 per round.
    constexpr int repetitions = 50;
    Compare({
        .what = "translating shaders to GLSL",
        .against = "the driver compiling the GLSL",
        .ours =
            [&] {
                for (int i = 0; i < repetitions; ++i)
                    for (const auto& code : codes)
                        translate(code);
            },
        .theirs =
            [&] {
                for (int i = 0; i < repetitions; ++i)
                    for (const auto& text : texts)
                        Compile(text);
            },
        .aim = 10,
    });
    GLSLTranslator::SetCurrentDisplayInfo(nullptr);
}
