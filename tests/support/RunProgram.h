#pragma once

#include <string>

struct EndedProgram {
    int code; // -1 after a signal
    std::string output;
};

// Runs a command of the shell to its end.
EndedProgram RunProgram(const std::string& command);
