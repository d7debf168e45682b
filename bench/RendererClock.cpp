/*
 * Adds up the time that the program spends inside OpenGL's entry points. The constructor installs
 * a loader that hands out a timed wrapper for each listed name and stores the platform's function
 * for the wrapper to call. All wrappers add to one plain total, which Take reads and sets back to
 * zero, so it counts on calls from one thread and on one clock at a time.
 */
#include "bench/RendererClock.h"

#include "platform/opengl/EntryPoints.h"
#include "platform/opengl/OpenGLES.h"

#include <chrono>
#include <map>
#include <string_view>
#include <utility>

#include <SDL_video.h>

namespace {

using Clock = std::chrono::steady_clock;

Clock::duration g_spent{};

class TimedCall {
public:
    // Runs after the wrapper's return expression, so the call is counted whether or not it has a
    // result.
    ~TimedCall() { g_spent += Clock::now() - m_start; }

private:
    Clock::time_point m_start = Clock::now();
};

// For each entry point: the platform's, and one that times it.
#define GL_NATIVE(availability, result, name, parameters, arguments, missing)                                \
    result(*native_##name) parameters = nullptr;                                                             \
    result timed_##name parameters {                                                                         \
        const TimedCall call;                                                                                \
        return native_##name arguments;                                                                      \
    }
#define GL_FUNCTION GL_NATIVE
#define GL_ALIAS(result, name, parameters, arguments, entryPoint)
#include "platform/opengl/OpenGLFunctions.h"

struct EntryPoint {
    void** native;
    void* timed;
};

const std::map<std::string_view, EntryPoint> EntryPoints = {
#define GL_NATIVE(availability, result, name, parameters, arguments, missing)                                \
    {#name, {reinterpret_cast<void**>(&native_##name), reinterpret_cast<void*>(&timed_##name)}},
#define GL_FUNCTION GL_NATIVE
#define GL_ALIAS(result, name, parameters, arguments, entryPoint)
#include "platform/opengl/OpenGLFunctions.h"
};

void* LoadTimed(const char* name) {
    void* native = SDL_GL_GetProcAddress(name);
    const auto found = EntryPoints.find(name);
    // A null pointer is passed on, so that the caller still sees that the function is missing.
    // Names outside the list go through untimed.
    if (!native || found == EntryPoints.end())
        return native;
    *found->second.native = native;
    return found->second.timed;
}

} // namespace

RendererClock::RendererClock() {
    g_spent = {};
    PLX::NativeOgl::SetLoader(LoadTimed);
}

RendererClock::~RendererClock() {
    PLX::NativeOgl::SetLoader(nullptr);
}

double RendererClock::Take() {
    return std::chrono::duration<double, std::milli>(std::exchange(g_spent, {})).count();
}
