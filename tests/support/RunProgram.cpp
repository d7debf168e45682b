/*
 * Runs a shell command and gathers its standard output until the pipe closes.
 */
#include "support/RunProgram.h"

#include <array>
#include <cstdio>

#include <sys/wait.h>

EndedProgram RunProgram(const std::string& command) {
    std::FILE* const pipe = popen(command.c_str(), "r");
    std::string output;
    std::array<char, 4096> block;
    while (const size_t count = std::fread(block.data(), 1, block.size(), pipe))
        output.append(block.data(), count);
    // Only after reading, since a full pipe would block the command.
    const int status = pclose(pipe);
    return {WIFEXITED(status) ? WEXITSTATUS(status) : -1, output};
}
