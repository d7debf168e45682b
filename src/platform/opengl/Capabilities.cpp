/*
 * Works out what the current OpenGL context can do and records it in a GLCaps. MacGetGLInfo drives
 * the work: it clears the record, parses the version text, gets the extension list, lets SetFlags
 * run the FlagRules table over both, and then has ReadLimits query the numeric limits. The steps
 * build on each other, since the flags need the version and ReadLimits needs isGL3. All of it asks
 * the context that is current on the calling thread, so one must be current first. GetGLESVersion
 * and MacGetGLExtensionsString also serve callers outside this path, and PLXGetSRGBInternalFormat
 * is a plain table lookup that asks the context nothing.
 */
#include "platform/opengl/Capabilities.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>

#include "platform/app/Preferences.h"
#include "platform/opengl/Errors.h"
#include "platform/opengl/OpenGLES.h"

namespace {

// A flag is on from the given version on (0: in none) or with one of the extensions, if the preference allows
// it. Names are found anywhere in the list of extensions, so a longer name counts for the shorter one that it
// contains.
struct FlagRule {
    // A pointer to member, so that a row of the table can name the field that SetFlags writes.
    bool GLCaps::*flag;
    float version = 0;
    // Slots that a row leaves out stay null, and Offers skips them.
    std::array<const char*, 3> extensions = {};
    // Null means that no preference is asked and the context alone decides.
    const char* preference = nullptr;
    // Handed to PLX_GetPrefBool as its default. Rows that pass false, such as the one for
    // supportsMRT, ask for a feature to stay off unless the preference turns it on.
    bool preferenceDefault = true;
};

// clang-format off
constexpr FlagRule FlagRules[] = {
    {&GLCaps::hasTexEnvAdd, 1.3F, {"GL_ARB_texture_env_add", "GL_EXT_texture_env_add"}},
    {&GLCaps::hasTexEnvCombine, 1.3F, {"GL_ARB_texture_env_combine", "GL_EXT_texture_env_combine"}},
    {&GLCaps::hasTexEnvCombine3, 0, {"GL_ATI_texture_env_combine3"}, "PLXUseTexEnvCombine3"},
    {&GLCaps::hasAnisotropic, 0, {"GL_EXT_texture_filter_anisotropic"}, "PLXUseAnisotropic"},
    {&GLCaps::hasTextureLODBias, 0, {"GL_EXT_texture_lod_bias"}, "PLXUseLODBias"},
    {&GLCaps::hasTextureLOD, 1.2F, {"GL_SGIS_texture_lod"}},
    {&GLCaps::hasTexgenReflection, 0, {"GL_NV_texgen_reflection"}},
    {&GLCaps::hasMirroredRepeat, 1.4F, {"GL_ARB_texture_mirrored_repeat"}},
    {&GLCaps::hasMirrorClamp, 4.4F, {"GL_ATI_texture_mirror_once", "GL_EXT_texture_mirror_clamp", "GL_ARB_texture_mirror_clamp_to_edge"}},
    {&GLCaps::hasTextureBufferObject, 3.1F, {"GL_ARB_texture_buffer_object"}},
    {&GLCaps::hasTextureCompression, 1.3F, {"GL_ARB_texture_compression"}},
    {&GLCaps::hasS3TC, 0, {"GL_EXT_texture_compression_s3tc"}},
    {&GLCaps::hasBPTC, 0, {"GL_ARB_texture_compression_bptc"}},
    {&GLCaps::hasFloatTextures, 3.0F, {"GL_ARB_texture_float"}, "PLXUseFloatTextures"},
    {&GLCaps::hasClientStorage, 0, {"GL_APPLE_client_storage"}, "PLXUseClientStorage"},
    {&GLCaps::hasSRGB, 2.1F, {"GL_EXT_texture_sRGB"}, "PLXUsesRGB"},
    {&GLCaps::hasTextureInteger, 3.0F, {"GL_EXT_texture_integer"}, "PLXUseTextureInteger"},
    {&GLCaps::hasTextureArray, 3.0F, {"GL_EXT_texture_array"}, "PLXUseTextureArray"},
    {&GLCaps::hasTextureStorage, 4.2F, {"GL_ARB_texture_storage"}},
    {&GLCaps::hasTextureStorageMultisample, 4.3F, {"GL_ARB_texture_storage_multisample"}},
    {&GLCaps::hasARBVertexProgram, 0, {"GL_ARB_vertex_program"}, "PLXUseARBVertexPrograms"},
    {&GLCaps::hasNVVertexProgram2Option, 0, {"GL_NV_vertex_program2_option"}, "PLXUseNVVertexProgram2Opt"},
    {&GLCaps::hasNVVertexProgram3, 0, {"GL_NV_vertex_program3"}, "PLXUseNVVertexProgram3"},
    {&GLCaps::hasNVVertexProgram4, 0, {"GL_NV_vertex_program4"}, "PLXUseNVVertexProgram4"},
    {&GLCaps::hasARBFragmentProgram, 0, {"GL_ARB_fragment_program"}, "PLXUseARBFragmentPrograms"},
    {&GLCaps::hasARBFragmentProgramShadow, 0, {"GL_ARB_fragment_program_shadow"}, "PLXUseARBFragmentProgShadow", false},
    {&GLCaps::hasNVFragmentProgramOption, 0, {"GL_NV_fragment_program_option"}, "PLXUseNVFragmentProgramOption"},
    {&GLCaps::hasNVFragmentProgram2, 0, {"GL_NV_fragment_program2"}, "PLXUseNVFragmentProgram2"},
    {&GLCaps::hasNVFragmentProgram4, 0, {"GL_NV_fragment_program4"}, "PLXUseNVFragmentProgram4"},
    {&GLCaps::hasATITextFragmentShader, 0, {"GL_ATI_text_fragment_shader"}, "PLXUseATITextFragments"},
    {&GLCaps::hasNVRegisterCombiners, 0, {"GL_NV_register_combiners"}},
    {&GLCaps::hasNVTextureShader, 0, {"GL_NV_texture_shader"}},
    {&GLCaps::hasGPUProgramParameters, 0, {"GL_EXT_gpu_program_parameters"}, "PLXUseGPUProgParams"},
    {&GLCaps::hasGeometryShader4, 0, {"GL_EXT_geometry_shader4", "GL_ARB_geometry_shader4"}, "PLXUseGeometryShader4"},
    {&GLCaps::hasGPUShader4, 0, {"GL_EXT_gpu_shader4"}, "PLXUseGPUShader4"},
    {&GLCaps::hasBindableUniform, 0, {"GL_EXT_bindable_uniform"}, "PLXUseBindableUniform"},
    {&GLCaps::hasTransformHint, 0, {"GL_APPLE_transform_hint"}, "PLXUseTransformHint"},
    {&GLCaps::hasTransformFeedback, 3.0F, {"GL_EXT_transform_feedback"}, "PLXUseTransformFeedback"},
    {&GLCaps::hasAppleFence, 0, {"GL_APPLE_fence"}},
    {&GLCaps::hasSync, 3.2F, {"GL_ARB_sync"}},
    {&GLCaps::hasFlushBufferRange, 0, {"GL_APPLE_flush_buffer_range"}, "PLXUseFlushVBO"},
    {&GLCaps::hasPBO, 2.1F, {"GL_ARB_pixel_buffer_object"}, "PLXUsePBO"},
    {&GLCaps::hasFramebufferBlit, 3.0F, {"GL_EXT_framebuffer_blit"}, "PLXUseFramebufferBlit"},
    {&GLCaps::hasFramebufferMultisample, 3.0F, {"GL_EXT_framebuffer_multisample"}, "PLXUseFramebufferMultisample"},
    {&GLCaps::hasMultisample, 1.3F, {"GL_ARB_multisample"}},
    {&GLCaps::hasMultisampleFilterHint, 0, {"GL_NV_multisample_filter_hint"}},
    {&GLCaps::hasATIArrayRevComps, 0, {"GL_ATI_array_rev_comps_in_4_bytes"}},
    {&GLCaps::hasClipVolumeHint, 0, {"GL_EXT_clip_volume_hint"}},
    {&GLCaps::hasOcclusionQuery, 1.5F, {"GL_ARB_occlusion_query"}},
    {&GLCaps::hasSeparateStencil, 2.0F},
    {&GLCaps::hasPackedDepthStencil, 0, {"GL_OES_packed_depth_stencil"}},
    {&GLCaps::hasBlendFuncSeparate, 1.4F, {"GL_EXT_blend_func_separate"}},
    {&GLCaps::hasBlendEquationSeparate, 2.0F, {"GL_EXT_blend_equation_separate"}},
    {&GLCaps::hasBlendFuncExtended, 3.3F, {"GL_ARB_blend_func_extended"}},
    {&GLCaps::hasDrawBuffersBlend, 4.0F, {"GL_ARB_draw_buffers_blend"}},
    {&GLCaps::hasConditionalRender, 3.0F, {"GL_NV_conditional_render"}, "PLXUseConditionalRender"},
    {&GLCaps::supportsMRT, 2.0F, {"GL_ARB_draw_buffers"}, "PLXSupportMRT", false},
    {&GLCaps::hasDrawBuffers2, 3.0F, {"GL_EXT_draw_buffers2"}},
    {&GLCaps::hasShadow, 1.4F, {"GL_ARB_shadow"}},
    {&GLCaps::hasTextureBGRA, 0, {"GL_EXT_texture_format_BGRA8888"}},
    {&GLCaps::hasVertexArrayBGRA, 3.2F, {"GL_EXT_vertex_array_bgra", "GL_ARB_vertex_array_bgra"}, "PLXUseVertexArrayBGRA"},
    {&GLCaps::hasHalfFloatVertex, 3.0F, {"GL_NV_half_float", "GL_ARB_half_float_vertex"}},
    {&GLCaps::hasHalfFloatPixel, 3.0F, {"GL_NV_half_float", "GL_ARB_half_float_pixel"}},
    {&GLCaps::hasTextureRG, 3.0F, {"GL_ARB_texture_rg"}},
    {&GLCaps::hasColorBufferFloat, 3.0F, {"GL_ARB_color_buffer_float"}},
    {&GLCaps::hasDepthBufferFloat, 2.0F, {"GL_ARB_depth_buffer_float"}},
    {&GLCaps::hasTextureQueryLod, 4.0F, {"GL_ARB_texture_query_lod"}},
    {&GLCaps::hasGPUShader5, 4.0F, {"GL_ARB_gpu_shader5"}},
    {&GLCaps::hasTextureGather, 4.0F, {"GL_ARB_gpu_shader5", "GL_ARB_texture_gather"}},
    {&GLCaps::hasCubeMapArray, 4.0F, {"GL_ARB_texture_cube_map_array"}},
    {&GLCaps::hasSeamlessCubeMap, 3.2F, {"GL_ARB_seamless_cube_map"}},
    {&GLCaps::hasSamplerObjects, 3.3F, {"GL_ARB_sampler_objects"}},
    {&GLCaps::hasTextureSwizzle, 3.3F, {"GL_ARB_texture_swizzle", "GL_EXT_texture_swizzle"}},
    {&GLCaps::hasSampleShading, 4.0F, {"GL_ARB_sample_shading"}},
    {&GLCaps::hasExplicitAttribLocation, 3.3F, {"GL_ARB_explicit_attrib_location"}},
    {&GLCaps::hasSeparateShaderObjects, 4.1F, {"GL_ARB_separate_shader_objects"}},
};
// clang-format on

bool Offers(const FlagRule& rule, float version, const char* extensions) {
    // The test for 0 is needed because any version is at least 0, which would switch on every rule
    // that has no version. With version 2.1, a rule of 1.3 or 2.1 passes here, while one of 3.0
    // still has to find an extension.
    if (rule.version && version >= rule.version)
        return true;
    // The null check comes first because strstr must not get a null name. A rule without
    // extensions, such as hasSeparateStencil, ends up false here.
    return std::ranges::any_of(rule.extensions,
                               [&](const char* name) { return name && strstr(extensions, name); });
}

// Turns a null from glGetString, as for an unknown name or without a context, into a valid string,
// so that callers can pass the result straight to strstr and sscanf.
const char* GetText(GLenum name) {
    const GLubyte* text = glGetString(name);
    return text ? reinterpret_cast<const char*>(text) : "";
}

// The parameter doubles as the output buffer. When OpenGL rejects the name it records an error and
// writes nothing, so the caller's fallback comes back. The error stays pending until MacGetGLInfo
// drops it.
GLint GetInteger(GLenum name, GLint otherwise = 0) {
    glGetIntegerv(name, &otherwise);
    return otherwise;
}

// Runs the table first and then the cases that depend on its results. Fields with neither a row
// nor an assignment here, such as hasMapBuffer, keep the false from MacGetGLInfo's reset.
void SetFlags(GLCaps& caps, float version, const char* extensions) {
    for (const FlagRule& rule : FlagRules) {
        // The preference is read only when the context offers the feature, because && stops at the
        // first false.
        caps.*rule.flag = Offers(rule, version, extensions) &&
                          (!rule.preference || PLX::PLX_GetPrefBool(rule.preference, rule.preferenceDefault));
    }
    // Set whatever the version, the extensions and the preferences say.
    caps.hasNonPowerOfTwo = caps.hasGLSL = caps.hasVBO = caps.hasFBO = true;

    // Covers contexts that have LOD bias through version 1.4 but not through the extension. Both
    // flags obey the same preference, so turning it off clears both. This has to follow the loop,
    // which sets hasTextureLODBias.
    if (version >= 1.4F && !caps.hasTextureLODBias)
        caps.hasCoreLODBias = PLX::PLX_GetPrefBool("PLXUseLODBias", true);

    // There are three extensions for two-sided stencil; only the best one is used.
    if (!caps.hasSeparateStencil && strstr(extensions, "GL_EXT_stencil_two_side"))
        caps.hasStencilTwoSide = PLX::PLX_GetPrefBool("PLXUseStencilTwoSide", true);
    // Comes after the check for GL_EXT_stencil_two_side, whose result it reads. If a preference
    // turned that one off, this extension still gets its chance.
    if (!caps.hasSeparateStencil && !caps.hasStencilTwoSide && strstr(extensions, "GL_ATI_separate_stencil"))
        caps.hasATISeparateStencil = PLX::PLX_GetPrefBool("PLXUseSeparateStencil", true);
}

// The driver's version stands behind its maker's name, as in "2.1 NVIDIA-1.6.18".
void ReadDriverVersion(GLCaps& caps, const char* text) {
    // The markers are tried in this order and the first one found ends the search, even if no
    // number follows it.
    for (const char* marker : {"APPLE-", "ATI-", "NVIDIA-"}) {
        if (const char* found = strstr(text, marker)) {
            // For "2.1 NVIDIA-1.6.18" the scan starts behind the dash and stores 1, 6 and 18.
            // Parts that don't match keep the zeros of the reset. The width of 9 digits keeps each
            // number within 32 bits.
            sscanf(found + strlen(marker), "%9d.%9d.%9d", &caps.driverVersionMajor, &caps.driverVersionMinor,
                   &caps.driverVersionPatch);
            return;
        }
    }
}

// Needs isGL3 to be set already. Some of these names are unknown to some contexts; such queries
// leave their fallback in place and an error pending, which the caller clears afterwards.
void ReadLimits(GLCaps& caps) {
    caps.maxClipPlanes = GetInteger(GL_MAX_CLIP_PLANES);
    // This limit and maxVolumeExtent are fixed at -1 and not queried.
    caps.maxDrawBuffers = -1;
    caps.maxTextureSize = GetInteger(GL_MAX_TEXTURE_SIZE);
    caps.maxVolumeExtent = -1;
    // Without the anisotropy extension nothing is written, and the field keeps the 0 of the reset.
    glGetFloatv(GL_MAX_TEXTURE_MAX_ANISOTROPY_EXT, &caps.maxAnisotropy);
    caps.maxTextureImageUnits = GetInteger(GL_MAX_TEXTURE_IMAGE_UNITS);
    caps.maxVertexTextureImageUnits = GetInteger(GL_MAX_VERTEX_TEXTURE_IMAGE_UNITS);

    // Matches only the wording of OpenGL ES: "OpenGL ES GLSL ES 3.00" gives 3.0. Any other text
    // leaves glslVersion at 0.
    sscanf(GetText(GL_SHADING_LANGUAGE_VERSION), "OpenGL ES GLSL ES %f", &caps.glslVersion);
    // The first query counts components already, while the second counts vectors of four. If it
    // fails, the fallback of 8 vectors gives 32 components.
    caps.maxVaryingComponents =
        caps.isGL3 ? GetInteger(GL_MAX_VERTEX_OUTPUT_COMPONENTS) : 4 * GetInteger(GL_MAX_VARYING_VECTORS, 8);

    // Shaders use more constants than some drivers admit to.
    constexpr GLint LeastVertexVectors = 768;
    // A driver that reports 256 vectors is raised to 768, which makes 3072 components below. One
    // that reports 1024 keeps its own figure.
    const GLint vertexVectors = std::max(GetInteger(GL_MAX_VERTEX_UNIFORM_VECTORS), LeastVertexVectors);
    caps.maxVertexUniformComponents = 4 * vertexVectors;
    // The vertex figure, already raised to the minimum, stands in only when the query fails. An
    // answer from the driver is taken as it is: 224 vectors give 896 components.
    caps.maxFragmentUniformComponents = 4 * GetInteger(GL_MAX_FRAGMENT_UNIFORM_VECTORS, vertexVectors);
}

} // namespace

// The reset comes first because many later steps write a field only on success and rely on zero or
// false otherwise. caps must not be null.
void MacGetGLInfo(GLCaps* caps) {
    *caps = {};
    const char* version = GetText(GL_VERSION);
    // The number has to open the text. "2.1 NVIDIA-1.6.18" gives 2.1, whereas "OpenGL ES 3.0"
    // matches nothing and leaves glVersion at 0.
    sscanf(version, "%f", &caps->glVersion);
    ReadDriverVersion(*caps, version);
    const char* extensions = MacGetGLExtensionsString();
    // The list can be null, which strstr doesn't accept.
    SetFlags(*caps, caps->glVersion, extensions ? extensions : "");

    // Cuts the name to 31 characters and always ends it with a zero.
    snprintf(caps->renderer, sizeof caps->renderer, "%s", GetText(GL_RENDERER));
    // Must come before ReadLimits, which picks its query for varyings by this flag.
    caps->isGL3 = caps->glVersion >= 3;
    caps->cacheGLSLUniforms = PLX::PLX_GetPrefBool("PLXCacheGLSLUniforms", false);
    ReadLimits(*caps);
    PLX::TakeErrors(); // Drops the errors from queries that this context doesn't know.
}

// Below OpenGL ES 3, which includes a version of 0, the driver's own string is returned. From 3 on
// the names are fetched one by one and joined into the same form, so callers needn't care which
// way was used.
const char* MacGetGLExtensionsString() {
    if (GetGLESVersion() < 3)
        return reinterpret_cast<const char*>(glGetString(GL_EXTENSIONS));

    // Static, because the returned pointer has to outlive the call. The next call rewrites the
    // buffer.
    static std::string names;
    names.clear();
    const GLint count = GetInteger(GL_NUM_EXTENSIONS);
    for (GLint i = 0; i < count; ++i) {
        // A name that comes back null is skipped and leaves no stray blank, since the separator is
        // added only in front of a real name.
        if (const GLubyte* name = glGetStringi(GL_EXTENSIONS, i)) {
            if (!names.empty())
                names += ' ';
            names += reinterpret_cast<const char*>(name);
        }
    }
    return names.c_str();
}

// The literal words in the format act as the test for OpenGL ES. "OpenGL ES 3.2" gives 3.2, while
// "2.1 NVIDIA-1.6.18" fails at its first character and leaves 0.
float GetGLESVersion() {
    float version = 0;
    sscanf(GetText(GL_VERSION), "OpenGL ES %f", &version);
    return version;
}

// Searches the pairs in order. A format that is already sRGB isn't in the left column and so comes
// back unchanged, which makes a second call harmless.
GLenum PLXGetSRGBInternalFormat(GLenum internalFormat) {
    static constexpr std::pair<GLenum, GLenum> Formats[] = {
        {GL_RGB, GL_SRGB},
        {GL_RGBA, GL_SRGB_ALPHA},
        {GL_LUMINANCE, GL_SLUMINANCE},
        {GL_LUMINANCE_ALPHA, GL_SLUMINANCE_ALPHA},
        {GL_LUMINANCE8, GL_SLUMINANCE8},
        {GL_LUMINANCE8_ALPHA8, GL_SLUMINANCE8_ALPHA8},
        {GL_RGB8, GL_SRGB8},
        {GL_RGBA8, GL_SRGB8_ALPHA8},
        {GL_COMPRESSED_RGB_S3TC_DXT1_EXT, GL_COMPRESSED_SRGB_S3TC_DXT1_EXT},
        {GL_COMPRESSED_RGBA_S3TC_DXT1_EXT, GL_COMPRESSED_SRGB_ALPHA_S3TC_DXT1_EXT},
        {GL_COMPRESSED_RGBA_S3TC_DXT3_EXT, GL_COMPRESSED_SRGB_ALPHA_S3TC_DXT3_EXT},
        {GL_COMPRESSED_RGBA_S3TC_DXT5_EXT, GL_COMPRESSED_SRGB_ALPHA_S3TC_DXT5_EXT},
    };
    for (const auto& [plain, srgb] : Formats) {
        if (plain == internalFormat)
            return srgb;
    }
    return internalFormat;
}
