/*
 * Defines the OpenGL functions as wrappers that look up the platform's entry point at their first
 * call. OpenGLFunctions.h is included twice with different macros: first for functions in
 * NativeOgl, each with its own static record, then for global functions that forward to them. A
 * call goes through tryMap, which checks the version or extension before it asks the loader, and
 * returns the listed substitute if there is no entry point. The records form a linked list through
 * which SetLoader resets them.
 */
#include "platform/opengl/EntryPoints.h"

#include <string_view>

#include <SDL_video.h>

#include "platform/opengl/Capabilities.h"
#include "platform/opengl/OpenGLES.h"

namespace PLX::NativeOgl {
namespace {

Loader theLoader = SDL_GL_GetProcAddress;

// Where an entry point exists: from this version of OpenGL ES on (0: in none), or with this extension.
struct Availability {
    int version;
    const char* extension = nullptr;
};

// A version of 2 is the mark by which IsAvailable accepts an entry point without asking the
// context.
constexpr Availability Core{2};
constexpr Availability Es3{3};
constexpr Availability Never{0};
constexpr Availability Es3Or(const char* extension) {
    return {3, extension};
}
constexpr Availability Extension(const char* extension) {
    return {0, extension};
}

const GLubyte* const NoString = reinterpret_cast<const GLubyte*>("");

// Accepts whole names only: "GL_EXT_texture" isn't found in "GL_EXT_texture_array", because the
// character behind the match is neither a blank nor the end. The search then goes on one character
// further.
bool IsListed(std::string_view name, std::string_view extensions) {
    for (size_t at = extensions.find(name); at != extensions.npos; at = extensions.find(name, at + 1)) {
        const size_t end = at + name.size();
        if ((at == 0 || extensions[at - 1] == ' ') && (end == extensions.size() || extensions[end] == ' '))
            return true;
    }
    return false;
}

// The version is checked first, because that needs only core functions, while listing the extensions needs
// one of version 3.
bool IsAvailable(const Availability& availability) {
    if (availability.version == Core.version)
        return true;
    // A version of 0 is kept out, since any context would satisfy it.
    if (availability.version && GetGLESVersion() >= static_cast<float>(availability.version))
        return true;
    if (!availability.extension)
        return false;
    const char* extensions = MacGetGLExtensionsString();
    return extensions && IsListed(availability.extension, extensions);
}

} // namespace

namespace Forwarders {

// The lookup of one entry point, made at its first call and not repeated.
struct Untyped {
    const char* name;
    Availability availability;
    void* proc = nullptr;
    Untyped* next = nullptr;
    bool tried = false;

    bool tryMap();
};

// Every record whose lookup was made.
Untyped*& mappedList() {
    static Untyped* head = nullptr;
    return head;
}

// A failed lookup is remembered as well, so a missing function costs one search and not one for
// each call.
bool Untyped::tryMap() {
    if (!tried) {
        tried = true;
        // Linked in even if the lookup fails, so that SetLoader can give the record another try.
        // As tried guards this, a record is never linked twice.
        next = mappedList();
        mappedList() = this;
        if (IsAvailable(availability))
            proc = theLoader(name);
    }
    return proc;
}

} // namespace Forwarders

void SetLoader(Loader loader) {
    theLoader = loader ? loader : SDL_GL_GetProcAddress;
    // head refers to the list's own head, so moving it on empties the list. Each record then links
    // itself in again at its next call.
    for (auto*& head = Forwarders::mappedList(); head;) {
        auto* record = head;
        head = record->next;
        record->proc = nullptr;
        record->tried = false;
    }
}

// The static record lives inside each function. Its pointer is cast to the function's own
// signature, so the parameters in the table must match the real entry point.
#define GL_NATIVE(availability, result, name, parameters, arguments, missing)                                \
    static result name parameters {                                                                          \
        static Forwarders::Untyped record{#name, availability};                                              \
        if (!record.tryMap())                                                                                \
            return missing;                                                                                  \
        return reinterpret_cast<result(*) parameters>(record.proc) arguments;                                \
    }
#define GL_FUNCTION GL_NATIVE
// Aliases get no record of their own; the second pass forwards them to entryPoint.
#define GL_ALIAS(result, name, parameters, arguments, entryPoint)
#include "platform/opengl/OpenGLFunctions.h"

} // namespace PLX::NativeOgl

// Empty in this pass, so such functions exist only in NativeOgl.
#define GL_NATIVE(availability, result, name, parameters, arguments, missing)
#define GL_FUNCTION(availability, result, name, parameters, arguments, missing)                              \
    result name parameters {                                                                                 \
        return PLX::NativeOgl::name arguments;                                                               \
    }
#define GL_ALIAS(result, name, parameters, arguments, entryPoint)                                            \
    result name parameters {                                                                                 \
        return PLX::NativeOgl::entryPoint arguments;                                                         \
    }
#include "platform/opengl/OpenGLFunctions.h"

// Does nothing, so callers can link to it but no pixels are copied.
void glBlitFramebuffer(GLint, GLint, GLint, GLint, GLint, GLint, GLint, GLint, GLbitfield, GLenum) {}
