/*
 * Lets PointBench run its shaders as ARB assembly programs on a desktop context. Translate turns
 * the tokens into program text; Draw loads a vertex and a pixel text, each into a Program that
 * stays bound and enabled while the points are drawn.
 */
#include "ARBPointBench.h"

#include <SDL_video.h>

#include "direct3d/shaders/arb/ARBTranslator.h"
#include "platform/opengl/OpenGLES.h"

namespace judge {

namespace {

constexpr GLenum ClampVertexColor = 0x891A;
constexpr float Tolerance = 5e-4F; // Sines and cosines of vertex programs are polynomials.

// Functions that our own layer leaves out, since OpenGL ES has none of them.
template <class... Arguments>
void Call(const char* name, Arguments... arguments) {
    // Callers spell out the argument types, because they become the signature of the driver's
    // function and deduction from a literal or nullptr could give a different one.
    reinterpret_cast<void (*)(Arguments...)>(SDL_GL_GetProcAddress(name))(arguments...);
}

// In use while it lives. A program each, since the driver falls over textures when a program's text changes.
class Program {
public:
    // The program is bound first, since loading the text and setting local parameters act on
    // whatever is bound to the target.
    Program(GLenum target, const std::string& text, const Constants& constants) {
        Call<GLsizei, GLuint*>("glGenProgramsARB", 1, &m_name);
        Call<GLenum, GLuint>("glBindProgramARB", target, m_name);
        Call<GLenum, GLenum, GLsizei, const void*>("glProgramStringARB", target, GL_PROGRAM_FORMAT_ASCII_ARB,
                                                   static_cast<GLsizei>(text.size()), text.data());
        GLint error = 0;
        glGetIntegerv(GL_PROGRAM_ERROR_POSITION_ARB, &error);
        // OpenGL reports -1 when the text was accepted, otherwise the offset where parsing
        // stopped.
        EXPECT_EQ(error, -1) << glGetString(GL_PROGRAM_ERROR_STRING_ARB) << '\n' << text;
        for (GLuint i = 0; i < constants.floats.size(); ++i)
            Call<GLenum, GLuint, const float*>("glProgramLocalParameter4fvARB", target, i,
                                               constants.floats[i].data());
        glEnable(target);
    }
    ~Program() { Call<GLsizei, const GLuint*>("glDeleteProgramsARB", 1, &m_name); }
    Program(const Program&) = delete;
    Program& operator=(const Program&) = delete;

private:
    GLuint m_name = 0;
};

} // namespace

ARBPointBench::ARBPointBench()
    : PointBench(PictureBench::Kind::Desktop, Tolerance) {
    // Without this, vertex colours would be clamped to 0 to 1 and results outside that range lost.
    // It needs the context that the base class has set up by now.
    Call<GLenum, GLenum>("glClampColorARB", ClampVertexColor, GL_FALSE);
}

std::optional<std::string> ARBPointBench::Translate(std::vector<DWORD> code,
                                                    const PLXShaderMapKey& key) const {
    // A copy, since the key is const and the translator takes a pointer to the types.
    uint64_t types = key.textureTypes;
    return D3DShader_CompileToARB(code.data(), key.flags, key.depthSamplers, &types, nullptr, nullptr,
                                  nullptr);
}

std::vector<Float4> ARBPointBench::Draw(const std::string& vertexText, const std::string& pixelText) const {
    // Both programs must outlive DrawPoints; they're deleted after its result is ready.
    const Program vertexProgram(GL_VERTEX_PROGRAM_ARB, vertexText, constants);
    const Program pixelProgram(GL_FRAGMENT_PROGRAM_ARB, pixelText, constants);
    return DrawPoints([](int input) { return input; });
}

} // namespace judge
