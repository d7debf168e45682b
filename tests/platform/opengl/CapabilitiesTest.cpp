/*
 * Puts a made-up OpenGL behind the entry points and checks what the program concludes from its
 * answers. A test describes that OpenGL by its version, extensions and limits, Ask installs it
 * through the loader, and MacGetGLInfo then fills the GLCaps that are compared. The later tests
 * call entry points directly, with loaders that find everything or nothing, and count the lookups.
 * All of them share one global object, so a test has to set it before it asks.
 */
#include "platform/opengl/Capabilities.h"

#include <map>
#include <sstream>
#include <string>

#include <gtest/gtest.h>

#include "platform/opengl/EntryPoints.h"
#include "platform/opengl/OpenGLES.h"
#include "support/Preferences.h"

namespace {

// An OpenGL that only answers questions.
struct FakeOpenGL {
    std::string version;
    std::string extensions;
    std::string renderer = "Renderer";
    std::string language = "OpenGL ES GLSL ES 1.00";
    // A name that is missing here leaves the caller's value as it was.
    std::map<GLenum, GLint> limits;
    std::map<std::string, int> lookups;
    std::string answer; // The last name of an extension that was given out.
};
// Global, because the functions given to the loader are plain ones and can't carry an object
// along.
FakeOpenGL fake;

const GLubyte* FakeGetString(GLenum name) {
    const auto text = [](const std::string& value) {
        return reinterpret_cast<const GLubyte*>(value.c_str());
    };
    switch (name) {
    case GL_VERSION:
        return text(fake.version);
    case GL_RENDERER:
        return text(fake.renderer);
    case GL_SHADING_LANGUAGE_VERSION:
        return text(fake.language);
    case GL_EXTENSIONS: // Version 3 has the list by index only.
        return fake.version.starts_with("OpenGL ES 3") ? nullptr : text(fake.extensions);
    default:
        return nullptr;
    }
}

const GLubyte* FakeGetStringi(GLenum, GLuint index) {
    // Walks the list from its start, so index 1 reads two names and keeps the second. It is kept
    // in fake.answer because the pointer has to outlive this call; the next call overwrites it.
    std::istringstream names(fake.extensions);
    for (GLuint i = 0; i <= index; ++i)
        names >> fake.answer;
    return reinterpret_cast<const GLubyte*>(fake.answer.c_str());
}

void FakeGetIntegerv(GLenum name, GLint* value) {
    if (name == GL_NUM_EXTENSIONS) {
        std::istringstream names(fake.extensions);
        *value = static_cast<GLint>(std::distance(std::istream_iterator<std::string>(names), {}));
    } else if (const auto limit = fake.limits.find(name); limit != fake.limits.end()) {
        *value = limit->second;
    }
}

void FakeGetFloatv(GLenum, GLfloat* value) {
    *value = 16;
}
GLenum FakeGetError() {
    return GL_NO_ERROR;
}

void* FakeLoader(const char* name) {
    // Counted even when nothing is found, so that a test can see whether a failed lookup is
    // repeated.
    ++fake.lookups[name];
    const std::map<std::string, void*> functions{
        {"glGetString", reinterpret_cast<void*>(FakeGetString)},
        {"glGetStringi", reinterpret_cast<void*>(FakeGetStringi)},
        {"glGetIntegerv", reinterpret_cast<void*>(FakeGetIntegerv)},
        {"glGetFloatv", reinterpret_cast<void*>(FakeGetFloatv)},
        {"glGetError", reinterpret_cast<void*>(FakeGetError)},
    };
    const auto found = functions.find(name);
    return found == functions.end() ? nullptr : found->second;
}

GLCaps Ask(const FakeOpenGL& gl) {
    // The answers have to be in place before the questions begin. The copy brings its own empty
    // counts, and setting the loader makes the entry points look up their functions anew.
    fake = gl;
    PLX::NativeOgl::SetLoader(FakeLoader);
    GLCaps caps;
    MacGetGLInfo(&caps);
    return caps;
}

} // namespace

TEST(Capabilities, FollowVersionsAndExtensions) {
    struct Case {
        const char* name;
        FakeOpenGL gl;
        float version;
        int driver[3];
        // Pointers to members let the table name the flags themselves. A failure prints the index
        // within the list.
        std::vector<bool GLCaps::*> on;
        std::vector<bool GLCaps::*> off;
    };
    // OpenGL ES gives version 0, whatever number its text has. The driver's version is read after
    // a hyphen, as in 12.0.38, but not after a blank, as in 22.3.6. An extension that is named can
    // still be off: the separate stencil of version 2.1 goes before the two-sided one, which in
    // 1.5 goes before ATI's. Draw buffers stay off as well, unless a preference asks for them.
    const Case cases[] = {
        {"phone",
         {"OpenGL ES 2.0 APPLE-12.0.38", "GL_OES_packed_depth_stencil GL_EXT_texture_filter_anisotropic"},
         0,
         {12, 0, 38},
         {&GLCaps::hasPackedDepthStencil, &GLCaps::hasAnisotropic, &GLCaps::hasNonPowerOfTwo,
          &GLCaps::hasGLSL, &GLCaps::hasVBO, &GLCaps::hasFBO},
         {&GLCaps::hasSeparateStencil, &GLCaps::hasBlendFuncSeparate, &GLCaps::hasMapBuffer, &GLCaps::isGL3,
          &GLCaps::hasStencilTwoSide, &GLCaps::hasATISeparateStencil, &GLCaps::hasCoreLODBias}},
        {"desktop",
         {"2.1 NVIDIA-1.6.18", "GL_EXT_stencil_two_side GL_ARB_draw_buffers"},
         2.1F,
         {1, 6, 18},
         {&GLCaps::hasSRGB, &GLCaps::hasPBO, &GLCaps::hasSeparateStencil, &GLCaps::hasBlendEquationSeparate,
          &GLCaps::hasDepthBufferFloat, &GLCaps::hasCoreLODBias},
         {&GLCaps::hasFloatTextures, &GLCaps::hasStencilTwoSide, &GLCaps::supportsMRT, &GLCaps::isGL3}},
        {"old desktop",
         {"1.5", "GL_EXT_texture_lod_bias GL_EXT_stencil_two_side GL_ATI_separate_stencil"},
         1.5F,
         {0, 0, 0},
         {&GLCaps::hasTextureLODBias, &GLCaps::hasStencilTwoSide, &GLCaps::hasOcclusionQuery},
         {&GLCaps::hasCoreLODBias, &GLCaps::hasATISeparateStencil, &GLCaps::hasSeparateStencil}},
        {"extensions by index",
         {"OpenGL ES 3.2 Mesa 22.3.6", "GL_EXT_texture_mirror_clamp_to_edge GL_EXT_texture_compression_s3tc"},
         0,
         {0, 0, 0},
         {&GLCaps::hasS3TC, &GLCaps::hasMirrorClamp},
         {&GLCaps::hasTextureRG, &GLCaps::isGL3, &GLCaps::hasAnisotropic}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const GLCaps caps = Ask(c.gl);
        EXPECT_FLOAT_EQ(caps.glVersion, c.version);
        EXPECT_EQ(caps.driverVersionMajor, c.driver[0]);
        EXPECT_EQ(caps.driverVersionMinor, c.driver[1]);
        EXPECT_EQ(caps.driverVersionPatch, c.driver[2]);
        for (size_t i = 0; i < c.on.size(); ++i)
            EXPECT_TRUE(caps.*c.on[i]) << i;
        for (size_t i = 0; i < c.off.size(); ++i)
            EXPECT_FALSE(caps.*c.off[i]) << i;
        // Holds for the list by index too, whose names have to be joined again with single blanks.
        EXPECT_EQ(c.gl.extensions, MacGetGLExtensionsString());
    }
}

TEST(Capabilities, GiveLimitsThatTheShadersCanCountOn) {
    FakeOpenGL gl{"OpenGL ES 2.0", ""};
    gl.renderer.assign(100, 'x');
    gl.limits = {{GL_MAX_TEXTURE_SIZE, 4096},
                 {GL_MAX_VERTEX_UNIFORM_VECTORS, 128},
                 {GL_MAX_FRAGMENT_UNIFORM_VECTORS, 64}};
    GLCaps caps = Ask(gl);
    EXPECT_EQ(caps.maxTextureSize, 4096);
    // 128 vectors are only 512 components, which are raised to 3072. The 1024 vectors further down
    // give 4096, above that minimum. The fragment shader's 64 vectors are taken as they are, as
    // 256.
    EXPECT_EQ(caps.maxVertexUniformComponents, 3072);
    EXPECT_EQ(caps.maxFragmentUniformComponents, 256);
    // No limit was given for this one, so it is the default.
    EXPECT_EQ(caps.maxVaryingComponents, 32);
    EXPECT_EQ(caps.maxClipPlanes, 0);
    EXPECT_FLOAT_EQ(caps.glslVersion, 1);
    // Of the 100 characters 31 are left, with a zero after them.
    EXPECT_EQ(std::string(31, 'x'), caps.renderer);

    gl.limits[GL_MAX_VERTEX_UNIFORM_VECTORS] = 1024;
    EXPECT_EQ(Ask(gl).maxVertexUniformComponents, 4096);
}

TEST(Capabilities, CanBeSwitchedOffByPreference) {
    WritePreferences(R"({"PLXUseAnisotropic": false, "PLXSupportMRT": true})");

    const GLCaps caps = Ask({"OpenGL ES 2.0", "GL_EXT_texture_filter_anisotropic GL_ARB_draw_buffers"});
    EXPECT_FALSE(caps.hasAnisotropic);
    EXPECT_TRUE(caps.supportsMRT);
    // The preference can't add what the extensions lack.
    EXPECT_FALSE(Ask({"OpenGL ES 2.0", ""}).supportsMRT);
}

TEST(EntryPoints, GiveFixedResultsWhereOpenGLESHasNone) {
    // This one returns a pointer for any name, as some platforms do.
    fake = {"OpenGL ES 2.0", "GL_OES_mapbuffer_x"};
    // A pointer thus proves nothing, and the version and the extensions have to decide.
    // GL_OES_mapbuffer_x begins with the name of a real extension, so names have to be compared as
    // a whole.
    PLX::NativeOgl::SetLoader([](const char* name) {
        void* known = FakeLoader(name);
        return known ? known
                     : reinterpret_cast<void*>(+[] { ADD_FAILURE() << "called what OpenGL ES hasn't"; });
    });
    // The second round meets what the first one left behind from its lookups.
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(glTestFenceAPPLE(1), GL_TRUE);
        EXPECT_EQ(glGetUniformBufferSizeEXT(1, 1), -1);
        EXPECT_EQ(glMapBufferARB(GL_ARRAY_BUFFER, GL_WRITE_ONLY), nullptr);
        // The loader does find this function, but version 2 of OpenGL ES doesn't have it, so the
        // name of the extension must not come back.
        EXPECT_STREQ(reinterpret_cast<const char*>(glGetStringi(GL_EXTENSIONS, 0)), "");
        // These three return nothing to compare. The function from the loader reports a failure if
        // one of them gets there.
        glMatrixMode(GL_MODELVIEW);
        glBindProgramARB(GL_VERTEX_PROGRAM_ARB, 1);
        glBindVertexArrayOES(1);
    }

    // Now nothing is found at all, and each call has to give a result that its caller can take for
    // a failure, rather than jump to null.
    PLX::NativeOgl::SetLoader([](const char* name) -> void* {
        ++fake.lookups[name];
        return nullptr;
    });
    fake.lookups.clear();
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(glGetError(), GL_INVALID_OPERATION);
        EXPECT_STREQ(reinterpret_cast<const char*>(glGetString(GL_VERSION)), "");
        EXPECT_EQ(glCheckFramebufferStatus(GL_FRAMEBUFFER), GL_FRAMEBUFFER_UNDEFINED);
        EXPECT_EQ(glGetUniformLocation(1, "x"), -1);
        glBindFramebufferEXT(GL_FRAMEBUFFER, 1);
        glBindFramebufferOES(GL_FRAMEBUFFER, 1);
        glBindFramebuffer(GL_FRAMEBUFFER, 1);
    }
    // Six calls under three names share one lookup, so the suffix is dropped and even an empty
    // result is remembered.
    EXPECT_EQ(fake.lookups["glBindFramebuffer"], 1);
    EXPECT_EQ(fake.lookups["glGetError"], 1);
}

TEST(EntryPoints, AreCalledWhereAnExtensionHasThem) {
    for (const char* version : {"OpenGL ES 2.0", "OpenGL ES 3.2"}) {
        SCOPED_TRACE(version);
        // The extensions that matter aren't the first, so the list has to be searched, as one text
        // in 2.0 and by index in 3.2.
        fake = {version, "GL_EXT_first GL_OES_mapbuffer GL_OES_vertex_array_object"};
        PLX::NativeOgl::SetLoader([](const char* name) {
            // Static, so that its address is still good after the call.
            static int storage;
            void* known = FakeLoader(name);
            return known ? known : reinterpret_cast<void*>(+[](GLenum, GLenum) -> void* { return &storage; });
        });
        EXPECT_NE(glMapBufferARB(GL_ARRAY_BUFFER, GL_WRITE_ONLY), nullptr);
        glBindVertexArrayOES(1);
        // The assignment to fake has cleared the counts, so this is a new lookup for each version,
        // under the name without its suffix.
        EXPECT_EQ(fake.lookups["glBindVertexArray"], 1);
    }
}
