#pragma once

// What the platform layer tells the code above it. Each hook starts with a harmless default, so that a
// program without a game (a test, a tool) runs; whoever stands above sets its own at start-up, on the main
// thread.

#include <functional>

union SDL_Event;

struct PlatformHooks {
    // Pauses (true) or resumes (false) every sound. Called when the application loses or regains the focus.
    std::function<void(bool paused)> pauseSound = [](bool) {};

    // Receives every finger event; the platform then takes it as consumed.
    std::function<void(const SDL_Event& event)> touch = [](const SDL_Event&) {};

    // A key for the on-screen keyboard, as the DirectInput code that it has on a US keyboard. False ends text
    // input.
    std::function<bool(int key)> virtualKeyboardKey = [](int) { return false; };

    // What the player's keys or input method have typed, in UTF-8. It comes only while text input is on.
    std::function<void(const char* text)> textTyped = [](const char*) {};

    // The application went into the background: the moment to save.
    std::function<void()> enteredBackground = [] {};

    // Looks at each shader that was translated to GLSL. A text that isn't null takes the place of the
    // generated one. Set by the application object, asked by the translator.
    using SubstituteShader = const char* (*)(const char* first, const char* shaderName, bool flag,
                                             const char* glsl);
    SubstituteShader substituteShader = nullptr;

    // For tests. A listener hears every failed assertion, which is then not shown, or every warning.
    using Listener = std::function<void(const char* file, int line, const char* text)>;
    Listener assertionFailed;
    Listener warningGiven;
};

inline PlatformHooks& Hooks() {
    static PlatformHooks hooks;
    return hooks;
}
