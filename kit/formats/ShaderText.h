#pragma once

// The text of one shader for the system's assembler, judged line by line.
//
// The assembler reports no errors: it drops unknown words, makes junk of operands that it misreads, and the
// device finds out at the first draw. So only what both are known to get right passes here.

#include "kit/SourceText.h"

namespace kit {

class ShaderText {
public:
    // The version comes first. Fails at the place for a line that can't be trusted.
    void Add(const SourcePlace& place, const std::string& instruction, const std::vector<std::string>& operands);

    // The version, each declaration and definition once, and then the instructions.
    std::string Finish(const SourcePlace& place) const;

private:
    void AddDeclaration(const SourcePlace& place, const std::string& line, const std::string& reg);

    std::string m_version;
    std::vector<std::pair<std::string, std::string>> m_declarations; // register and line
    std::string m_instructions;
};

} // namespace kit
