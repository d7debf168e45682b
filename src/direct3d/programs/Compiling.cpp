#include "direct3d/programs/Compiling.h"

#include "platform/opengl/OpenGLES.h"

namespace {

// Some drivers use 16 bits for lowp, which is also the default precision of samplers. That is too coarse for
// texture coordinates and comparisons.
void RaisePrecision(std::string& text) {
    constexpr std::string_view Low = "precision lowp float;\n";
    constexpr std::string_view High = "#ifdef GL_FRAGMENT_PRECISION_HIGH\n"
                                      "precision highp float;\n"
                                      "precision highp sampler2D;\n"
                                      "precision highp samplerCube;\n"
                                      "#else\n"
                                      "precision lowp float;\n"
                                      "#endif\n";
    // The application raises the float precision of some shaders itself, but not that of their samplers.
    for (const std::string_view line : {Low, std::string_view("precision highp float;\n")}) {
        if (const size_t position = text.find(line); position != std::string::npos) {
            text.replace(position, line.size(), High);
            return;
        }
    }
}

bool Succeeded(GLuint object, GLenum status, auto get, auto getLog, std::string& reasons) {
    GLint result = GL_FALSE;
    get(object, status, &result);
    if (result)
        return true;
    GLint size = 0;
    get(object, GL_INFO_LOG_LENGTH, &size);
    reasons.resize(std::max(size, 0));
    GLsizei length = 0;
    getLog(object, size, &length, reasons.data());
    reasons.resize(length);
    return false;
}

} // namespace

GLuint PLXCreateGLSLShader(GLenum kind, std::string text, std::string& reasons) {
    if (kind == GL_FRAGMENT_SHADER)
        RaisePrecision(text);
    const GLuint shader = glCreateShader(kind);
    const char* source = text.c_str();
    glShaderSource(shader, 1, &source, nullptr);
    glCompileShader(shader);
    if (Succeeded(shader, GL_COMPILE_STATUS, glGetShaderiv, glGetShaderInfoLog, reasons))
        return shader;
    glDeleteShader(shader);
    return 0;
}

bool LinkProgram(GLuint program, std::string& reasons) {
    glLinkProgram(program);
    return Succeeded(program, GL_LINK_STATUS, glGetProgramiv, glGetProgramInfoLog, reasons);
}
