#pragma once

// Records that mirror OpenGL's state, and what a fresh context holds.
//
// Code that sets state compares the wanted value with its record first, and calls OpenGL only when they
// differ. The records start at OpenGL's defaults, so they are right from the beginning.
//
// Colours are packed as 0xRRGGBBAA.

#include <cstdint>

#include "platform/opengl/OpenGLConstants.h"

// The state of the whole context.
struct OpenGLState {
    static constexpr int AttributeCount = 16;

    struct Box {
        GLint x = 0;
        GLint y = 0;
        GLsizei width = 0;
        GLsizei height = 0;
    };

    uint32_t blendEnabled = 0;
    GLenum blendEquationRGB = GL_FUNC_ADD;
    GLenum blendSrcRGB = GL_ONE;
    GLenum blendDstRGB = GL_ZERO;
    uint32_t blendColor = 0;
    GLenum blendEquationAlpha = GL_FUNC_ADD;
    GLenum blendSrcAlpha = GL_ONE;
    GLenum blendDstAlpha = GL_ZERO;

    float alphaRef = 0; // Of the alpha test, which shaders make.

    uint32_t cullEnabled = 0;
    GLenum cullFaceMode = GL_BACK;
    GLenum frontFace = GL_CCW;
    uint32_t ditherEnabled = 1;
    GLenum polygonModeFront = GL_FILL;
    GLenum polygonModeBack = GL_FILL;

    uint32_t polygonOffsetFillEnabled = 0;
    float polygonOffsetFactor = 0;
    float polygonOffsetUnits = 0;

    uint32_t depthTestEnabled = 0;
    GLenum depthFunc = GL_LESS;
    uint32_t depthWriteMask = 1;

    uint32_t stencilTestEnabled = 0;
    uint32_t twoSidedStencilEnabled = 0;
    uint32_t stencilWriteMask = 0xFFFFFFFF;
    GLenum stencilFail = GL_KEEP;
    GLenum stencilDepthFail = GL_KEEP;
    GLenum stencilPass = GL_KEEP;
    GLenum stencilFunc = GL_ALWAYS;
    uint32_t stencilRef = 0;
    uint32_t stencilValueMask = 0xFFFFFFFF;
    GLenum backStencilFail = GL_KEEP;
    GLenum backStencilDepthFail = GL_KEEP;
    GLenum backStencilPass = GL_KEEP;
    GLenum backStencilFunc = GL_ALWAYS;
    uint32_t backStencilRef = 0;
    uint32_t backStencilValueMask = 0xFFFFFFFF;

    uint32_t colorMaskR = 1;
    uint32_t colorMaskG = 1;
    uint32_t colorMaskB = 1;
    uint32_t colorMaskA = 1;
    uint32_t scissorTestEnabled = 0;

    GLuint currentProgram = 0;
    uint32_t vertexAttribArrayEnabled[AttributeCount] = {};
    GLuint elementArrayBuffer = 0;
    GLuint arrayBuffer = 0;

    Box viewport; // Empty until the device sets it.
    Box scissorBox;
    GLenum activeTexture = GL_TEXTURE0;
};

// The state of one texture unit.
struct GLStageState {
    GLuint boundTexture2D = 0;
    GLuint boundTextureCubeMap = 0;
};

// The state of one texture object.
struct GLTexState {
    GLenum wrapS = GL_REPEAT;
    GLenum wrapT = GL_REPEAT;
    GLenum magFilter = GL_LINEAR;
    GLenum minFilter = GL_NEAREST_MIPMAP_LINEAR;
    float maxAnisotropy = 1;
    uint32_t borderColor = 0;
};
