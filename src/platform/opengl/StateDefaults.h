#pragma once

// Records that mirror OpenGL's state, and what a fresh context holds.
//
// Whoever sets state compares the wanted value with its record first, and calls OpenGL only when they differ.
// The records start at OpenGL's own defaults, so that the first comparison is true as well.
//
// Colours are packed as 0xRRGGBBAA.

#include <cstdint>

#include "platform/opengl/OpenGLConstants.h"

// Of the whole context.
struct OpenGLState {
    static constexpr int AttributeCount = 16;

    struct Box {
        GLint x = 0;
        GLint y = 0;
        GLsizei width = 0;
        GLsizei height = 0;

        bool operator==(const Box&) const = default;
    };

    uint32_t blendEnabled = 0;
    GLenum blendEquationRGB = GL_FUNC_ADD;
    GLenum blendSrcRGB = GL_ONE;
    GLenum blendDstRGB = GL_ZERO;
    uint32_t blendColor = 0;
    GLenum blendEquationAlpha = GL_FUNC_ADD;
    GLenum blendSrcAlpha = GL_ONE;
    GLenum blendDstAlpha = GL_ZERO;

    uint32_t alphaTestEnabled = 0;
    GLenum alphaFunc = GL_ALWAYS;
    float alphaRef = 0;

    uint32_t cullEnabled = 0;
    GLenum cullFaceMode = GL_BACK;
    GLenum frontFace = GL_CCW;
    uint32_t ditherEnabled = 1;
    GLenum polygonModeFront = GL_FILL;
    GLenum polygonModeBack = GL_FILL;

    uint32_t lightingEnabled = 0;
    uint32_t specularEnabled = 0;
    uint32_t materialAmbient = 0x333333FF;
    uint32_t materialDiffuse = 0xCCCCCCFF;
    uint32_t materialSpecular = 0x000000FF;
    uint32_t materialEmission = 0x000000FF;
    float materialShininess = 0;

    uint32_t polygonOffsetFillEnabled = 0;
    float polygonOffsetFactor = 0;
    float polygonOffsetUnits = 0;

    uint32_t depthTestEnabled = 0;
    GLenum depthFunc = GL_LESS;
    uint32_t depthWriteMask = 1;

    uint32_t stencilTestEnabled = 0;
    uint32_t twoSidedStencilEnabled = 0;
    GLenum activeStencilFace = GL_FRONT;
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

    GLuint boundVertexProgram = 0;
    GLuint boundFragmentProgram = 0;
    GLuint currentProgram = 0;
    uint32_t vertexAttribArrayEnabled[AttributeCount] = {};
    uint32_t vertexAttribDivisor[AttributeCount] = {};
    GLuint elementArrayBuffer = 0;
    GLuint arrayBuffer = 0;

    // A context starts with the size of its window here, which isn't known yet: a width of 0 differs from
    // any.
    Box viewport;
    Box scissorBox;
    GLenum activeTexture = GL_TEXTURE0;
};

// Of one texture unit.
struct GLStageState {
    GLuint boundTexture2D = 0;
    GLuint boundTextureCubeMap = 0;
    uint32_t texture1DEnabled = 0;
    uint32_t texture2DEnabled = 0;
    uint32_t texture3DEnabled = 0;
    uint32_t textureCubeMapEnabled = 0;
    float lodBias = 0;
    uint32_t texGenEnabledS = 0;
    uint32_t texGenEnabledT = 0;
    uint32_t texGenEnabledR = 0;
    uint32_t texGenEnabledQ = 0;
};

// Of one texture object.
struct GLTexState {
    GLenum wrapS = GL_REPEAT;
    GLenum wrapT = GL_REPEAT;
    GLenum wrapR = GL_REPEAT;
    GLenum magFilter = GL_LINEAR;
    GLenum minFilter = GL_NEAREST_MIPMAP_LINEAR;
    float maxAnisotropy = 1;
    int32_t baseLevel = 0;
    int32_t maxLevel = 1000;
    uint32_t borderColor = 0;
    float lodBias = 0;
    float minLod = -1000;
    float maxLod = 1000;
    GLenum compareMode = GL_NONE;
    GLenum compareFunc = GL_LEQUAL;
    GLenum sRGBDecode = GL_DECODE_EXT;
    GLenum swizzleR = GL_RED;
    GLenum swizzleG = GL_GREEN;
    GLenum swizzleB = GL_BLUE;
    GLenum swizzleA = GL_ALPHA;
};

inline void GetDefaultOpenGLState(OpenGLState* state) {
    *state = {};
}
inline void GetDefaultOpenGLState(GLStageState* state) {
    *state = {};
}

// Rectangle textures can't repeat and have no smaller levels.
inline void GetDefaultOpenGLTexState(GLenum target, GLTexState* state) {
    *state = {};
    if (target == GL_TEXTURE_RECTANGLE) {
        state->wrapS = state->wrapT = state->wrapR = GL_CLAMP_TO_EDGE;
        state->minFilter = GL_LINEAR;
    }
}
