/*
 * Builds linked programs from pairs of shader texts. Both shaders are attached and the attribute
 * locations bound before the link, whose status decides between the program and 0.
 */
#include "platform/opengl/Program.h"

#include "platform/opengl/OpenGLES.h"

#include <cstdio>

namespace PLX {

static void AttachShader(GLuint program, GLenum kind, const char* text) {
    // The version line must come first in a shader; OpenGL joins the two strings in order.
    const char* const texts[] = {"#version 100\n", text};
    const GLuint shader = glCreateShader(kind);
    glShaderSource(shader, 2, texts, nullptr);
    glCompileShader(shader);
    glAttachShader(program, shader);
    glDeleteShader(shader); // The shader stays alive while it is attached.
}

GLuint BuildProgram(const char* purpose, const char* vertexText, const char* fragmentText,
                    std::initializer_list<const char*> attributes) {
    const GLuint program = glCreateProgram();
    AttachShader(program, GL_VERTEX_SHADER, vertexText);
    AttachShader(program, GL_FRAGMENT_SHADER, fragmentText);
    GLuint location = 0;
    for (const char* attribute : attributes)
        glBindAttribLocation(program, location++, attribute);
    // Bound locations take effect at linking. A shader that didn't compile makes the link fail, so
    // one status covers both.
    glLinkProgram(program);

    GLint linked = GL_FALSE;
    glGetProgramiv(program, GL_LINK_STATUS, &linked);
    if (linked)
        return program;
    char log[1024] = "";
    glGetProgramInfoLog(program, sizeof log, nullptr, log);
    fprintf(stderr, "The program for %s doesn't link. %s\n", purpose, log);
    glDeleteProgram(program);
    return 0;
}

} // namespace PLX
