#pragma once

// The recordings of one conversation: a bank of its own with a murmur for each line, and their lips.

#include "kit/baker/Compiler.h"
#include "kit/sounds/Murmur.h"

namespace kit {

class Recordings {
public:
    explicit Recordings(Job& job);

    // Null when no file of voices has it.
    const Voice* FindVoice(const std::string& name) const;
    // Gives the name by which the conversation's line asks for the recording, or none for words that make no
    // sound.
    std::string Add(const Voice& voice, const std::string& words);
    void Write() const;

private:
    Job& m_job;
    std::vector<Voice> m_voices;
    std::map<std::string, Murmur> m_lines; // by the name of cue, wave and lips
};

} // namespace kit
