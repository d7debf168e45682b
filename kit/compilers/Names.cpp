// NAME.names: names from which the game learns to make up new ones, any number on a line.

#include "kit/baker/Compiler.h"
#include "kit/formats/LetterTable.h"

namespace kit {

void CompileNames(Job& job) {
    std::vector<std::string> names;
    for (const auto& line : ReadSource(job.Text(), job.Path()))
        for (const auto& word : line.words)
            names.push_back(word.text);
    job.Write(job.Name() + ".ltr", LearnNames(names).Write());
}

} // namespace kit
