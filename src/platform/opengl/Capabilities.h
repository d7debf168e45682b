#pragma once

// What the OpenGL of a context can do.
//
// Each flag says that the OpenGL version or an extension offers a feature and that no preference forbids it.
// On OpenGL ES the version counts as 0, so extensions alone decide: flags of features that every OpenGL
// ES 2.0 has, such as separate blend functions, may be off.

#include <cstdint>

#include "platform/opengl/OpenGLTypes.h"

struct GLCaps {
    // Textures.
    bool hasTexEnvAdd;
    bool hasTexEnvCombine;
    bool hasTexEnvCombine3;
    bool hasAnisotropic;
    bool hasTextureLODBias;
    bool hasCoreLODBias;
    bool hasTextureLOD;
    bool hasTexgenReflection;
    bool hasMirroredRepeat;
    bool hasMirrorClamp;
    bool hasTextureBufferObject;
    bool hasTextureRectangle;
    bool hasNonPowerOfTwo;
    bool hasTextureCompression;
    bool hasS3TC;
    bool hasBPTC;
    bool hasFloatTextures;
    bool hasClientStorage;
    bool hasSRGB;
    bool hasTextureInteger;
    bool hasTextureArray;
    bool hasTextureStorage;
    bool hasTextureStorageMultisample;

    // Shaders.
    bool hasARBVertexProgram;
    bool hasNVVertexProgram2Option;
    bool hasNVVertexProgram3;
    bool hasNVVertexProgram4;
    bool hasARBFragmentProgram;
    bool hasARBFragmentProgramShadow;
    bool hasNVFragmentProgramOption;
    bool hasNVFragmentProgram2;
    bool hasNVFragmentProgram4;
    bool hasATITextFragmentShader;
    bool hasNVRegisterCombiners;
    bool hasNVTextureShader;
    bool hasGPUProgramParameters;
    bool hasGLSL;
    bool hasGeometryShader4;
    bool hasGPUShader4;
    bool hasBindableUniform;
    bool hasTransformHint;
    bool hasTransformFeedback;

    // Buffers and synchronisation.
    bool hasAppleFence;
    bool hasSync;
    bool hasFlushBufferRange;
    bool hasMapBuffer;
    bool hasVBO;
    bool hasPBO;

    // Framebuffers.
    bool hasFBO;
    bool hasFramebufferBlit;
    bool hasFramebufferMultisample;
    bool hasMultisample;
    bool hasMultisampleFilterHint;

    // Drawing, stencil and blending.
    bool hasATIArrayRevComps;
    bool hasClipVolumeHint;
    bool hasOcclusionQuery;
    bool hasSeparateStencil;
    bool hasStencilTwoSide;
    bool hasATISeparateStencil;
    bool hasPackedDepthStencil;
    bool hasBlendFuncSeparate;
    bool hasBlendEquationSeparate;
    bool hasBlendFuncExtended;
    bool hasDrawBuffersBlend;
    bool hasConditionalRender;
    bool supportsMRT;
    bool hasDrawBuffers2;

    // Formats of vertices and pixels.
    bool hasShadow;
    bool hasTextureBGRA;
    bool hasVertexArrayBGRA;
    bool hasHalfFloatVertex;
    bool hasHalfFloatPixel;
    bool hasTextureRG;
    bool hasColorBufferFloat;
    bool hasDepthBufferFloat;

    // Later versions.
    bool hasInstancedArrays;
    bool hasDrawElementsBaseVertex;
    bool hasTextureQueryLod;
    bool hasGPUShader5;
    bool hasTextureGather;
    bool hasCubeMapArray;
    bool hasSeamlessCubeMap;
    bool hasSamplerObjects;
    bool hasTextureSwizzle;
    bool hasSampleShading;
    bool hasExplicitAttribLocation;
    bool hasSeparateShaderObjects;

    float glVersion; // Of desktop OpenGL; 0 on OpenGL ES.
    int32_t driverVersionMajor;
    int32_t driverVersionMinor;
    int32_t driverVersionPatch;
    char renderer[32];
    bool isGL3; // glVersion is 3 or more.
    bool cacheGLSLUniforms;
    int32_t maxClipPlanes;
    int32_t maxDrawBuffers;
    int32_t maxTextureSize;
    int32_t maxVolumeExtent;
    float maxAnisotropy;
    int32_t maxTextureImageUnits;
    int32_t maxVertexTextureImageUnits;
    float glslVersion;
    int32_t maxVaryingComponents;
    int32_t maxVertexUniformComponents;
    int32_t maxFragmentUniformComponents;
};

// Fills the whole record from the current context.
void MacGetGLInfo(GLCaps* caps);

// The names of the current context's extensions with a blank between them, or null. Valid until the next
// call.
const char* MacGetGLExtensionsString();

// The version of OpenGL ES in the current context; 0 without one, and for desktop OpenGL.
float GetGLESVersion();

// The sRGB counterpart of a storage format, or the format itself when it has none.
GLenum PLXGetSRGBInternalFormat(GLenum internalFormat);
