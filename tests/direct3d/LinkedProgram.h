#pragma once

// A program of two translated texts, the current one while it lives.

#include <string>

#include <gtest/gtest.h>

#include "platform/opengl/OpenGLES.h"

// What the compiler has against a text; empty when it takes it. With a program the shader is attached to it.
inline std::string CompileTranslated(const std::string& glsl, GLuint program = 0) {
    const bool pixelShader = glsl.find("// D3DPS") != std::string::npos;
    const GLuint shader = glCreateShader(pixelShader ? GL_FRAGMENT_SHADER : GL_VERTEX_SHADER);
    const char* text = glsl.c_str();
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    GLint compiled = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    char log[4096] = "";
    glGetShaderInfoLog(shader, sizeof log, nullptr, log);
    if (program)
        glAttachShader(program, shader);
    glDeleteShader(shader);
    return compiled ? "" : std::string("refused: ") + log;
}

struct LinkedProgram {
    LinkedProgram(const std::string& vertexText, const std::string& pixelText) {
        EXPECT_EQ(CompileTranslated(vertexText, id), "") << vertexText;
        EXPECT_EQ(CompileTranslated(pixelText, id), "") << pixelText;
        glLinkProgram(id);
        GLint linked = 0;
        glGetProgramiv(id, GL_LINK_STATUS, &linked);
        EXPECT_TRUE(linked) << vertexText << pixelText;
        glUseProgram(id);
    }
    ~LinkedProgram() { glDeleteProgram(id); }
    LinkedProgram(const LinkedProgram&) = delete;
    LinkedProgram& operator=(const LinkedProgram&) = delete;

    const GLuint id = glCreateProgram();
};
