#pragma once

#include "support/TemporaryFolder.h"

#include <cstdlib>

// What a test makes the application keep goes to a folder of its own, not to the developer's home.
inline void KeepApart(const TemporaryFolder& home) {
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
