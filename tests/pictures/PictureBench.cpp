/*
 * Gives tests a hidden window with a current OpenGL context, textures to draw with, and a
 * comparison of pictures that names the first differing pixel. The loader of the entry points is
 * set before main and again when a bench ends. MakeTexture works on the current context, so a
 * bench has to exist by then.
 */
#include "pictures/PictureBench.h"

#include <cstdlib>
#include <stdexcept>
#include <string_view>

#include <SDL.h>

#include "platform/app/Sdl.h"
#include "platform/opengl/EntryPoints.h"
#include "platform/opengl/OpenGLES.h"

namespace {

// A driver that is held to OpenGL ES 2.0 still offers the extension for vertex arrays, which others lack.
PLX::NativeOgl::Loader ChooseLoader() {
    const char* version = std::getenv("MESA_GLES_VERSION_OVERRIDE");
    if (!version || std::string_view(version) != "2.0")
        return nullptr;
    return [](const char* name) {
        // Any name with this part counts, so glBindVertexArrayOES seems to be missing as much as
        // glBindVertexArray.
        const bool isHidden = std::string_view(name).find("VertexArray") != std::string_view::npos;
        return isHidden ? nullptr : SDL_GL_GetProcAddress(name);
    };
}

// Initialising this variable is what calls SetLoader before main. The comma supplies the value.
[[maybe_unused]] const bool theLoaderIsChosen = (PLX::NativeOgl::SetLoader(ChooseLoader()), true);

} // namespace

testing::AssertionResult SamePicture(const Picture& expected, const Picture& actual, int tolerance,
                                     bool withAlpha) {
    // Has to come first: with other sizes, At would throw or give a pixel of another row.
    if (expected.width != actual.width || expected.height != actual.height) {
        return testing::AssertionFailure() << "size " << actual.width << " x " << actual.height
                                           << ", expected " << expected.width << " x " << expected.height;
    }
    // The channels are promoted to int before the subtraction, so 3 - 250 is -247 and doesn't
    // wrap.
    const auto near = [&](uint8_t a, uint8_t b) { return std::abs(a - b) <= tolerance; };
    for (int y = 0; y < expected.height; ++y) {
        for (int x = 0; x < expected.width; ++x) {
            const Color& a = expected.At(x, y);
            const Color& b = actual.At(x, y);
            if (!near(a.r, b.r) || !near(a.g, b.g) || !near(a.b, b.b) || (withAlpha && !near(a.a, b.a)))
                return testing::AssertionFailure() << b << " at " << x << ", " << y << ", expected " << a;
        }
    }
    return testing::AssertionSuccess();
}

PictureBench::PictureBench(int width, int height, Kind kind) {
    SDL_Init(SDL_INIT_VIDEO);
    // SDL reads these attributes when it creates the window and the context, so they must be set
    // before both.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK,
                        kind == Kind::ES ? SDL_GL_CONTEXT_PROFILE_ES : SDL_GL_CONTEXT_PROFILE_COMPATIBILITY);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 2);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
    m_window = SDL_CreateWindow("", 0, 0, width, height, SDL_WINDOW_OPENGL | SDL_WINDOW_HIDDEN);
    m_context = m_window ? PLX::SDL::CreateGlContext(m_window, 24, 8) : nullptr;
    if (!m_context)
        throw std::runtime_error(SDL_GetError());
}

PictureBench::~PictureBench() {
    // The context goes before the window it was made for, and both before the video subsystem.
    SDL_GL_DeleteContext(m_context);
    SDL_DestroyWindow(m_window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    PLX::NativeOgl::SetLoader(ChooseLoader()); // The driver may come back at other addresses.
}

unsigned MakeTexture(const Picture& picture) {
    GLuint texture = 0;
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D, texture);
    // The default filter for shrinking needs smaller levels; without them the texture would be
    // incomplete. Nearest also keeps the colours unmixed.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    // OpenGL ES 2.0 demands clamping for textures whose sides aren't powers of two.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    // The mirrored copy lives until the call returns, by which time OpenGL has taken the pixels.
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, picture.width, picture.height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                 Mirrored(picture).pixels.data());
    glBindTexture(GL_TEXTURE_2D, 0);
    return texture;
}
