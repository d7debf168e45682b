#pragma once

// Mixes the layers and notes of a `wave` block into samples. README.md tells the form.

#include "kit/sounds/Layer.h"

#include <map>

namespace kit {

using Instruments = std::map<std::string, std::vector<SoundLayer>>;

// The first line of a wave's block.
struct WaveHead {
    explicit WaveHead(const SourceLine& line);

    // The name of its file, or those of its takes.
    std::vector<std::string> FileNames() const;

    std::string name;
    double seconds;
    double peak;
    int takes;
    double vary;
    bool loops;
    bool stereo;
};

// The layers of an `instrument` block.
std::vector<SoundLayer> ReadInstrument(const SourceLine& block);

// One take of a wave, with one signal for each channel.
std::vector<Signal> RenderWave(const SourceLine& block, const Instruments& instruments, int take);

} // namespace kit
