#include "platform/Hooks.h"
#include "support/KeepApart.h"

#include <gtest/gtest.h>

// Libraries stay loaded to the end, so that the leak checker can tell the graphics driver's leaks by its
// name.
extern "C" __attribute__((visibility("default"))) int dlclose(void*) {
    return 0;
}

// Off the screen, newer versions of SDL give a window both focuses for good, but their mouse never follows the
// events that tests push. Without a focus, the game follows these events by itself.
struct SDL_Window;
extern "C" SDL_Window* SDL_GetKeyboardFocus() {
    return nullptr;
}
extern "C" SDL_Window* SDL_GetMouseFocus() {
    return nullptr;
}

int main(int argc, char** argv) {
    const TemporaryFolder home;
    KeepApart(home);
    Hooks().assertionFailed = [](const char* file, int line, const char* text) {
        ADD_FAILURE_AT(file ? file : "?", line)
            << "An assertion failed that the test didn't expect: " << text;
    };
    testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}
