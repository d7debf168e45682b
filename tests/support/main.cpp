#include "platform/Hooks.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <cstdlib>

// What a test makes the application keep goes to a folder of its own, not to the developer's home.
static void KeepApart(const TemporaryFolder& home) {
    for (const auto& [variable, folder] : {std::pair{"XDG_DATA_HOME", "data"},
                                           {"XDG_CONFIG_HOME", "configuration"},
                                           {"XDG_RUNTIME_DIR", "runtime"},
                                           {"BRELVANDOR_BUNDLE", "bundle"}}) {
        std::filesystem::create_directory(home.Path() / folder);
        setenv(variable, (home / folder).c_str(), 1);
    }
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    setenv("SDL_AUDIODRIVER", "dummy", 0);
}

// Libraries stay loaded to the end, so that the leak checker can tell the graphics driver's leaks by its name.
extern "C" __attribute__((visibility("default"))) int dlclose(void*) {
    return 0;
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
