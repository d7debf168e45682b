#pragma once

// What a voice can play: a run of 16-bit samples, from a file, from memory or made on the spot.
//
// Files are of any format that the decoding libraries know. What has more than two channels is mixed down to
// stereo. A stream is read by one thread at a time, but not always the same one.

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

namespace PLX::Sound {

class SoundStream {
public:
    virtual ~SoundStream() = default;

    virtual int Channels() const = 0;   // 1 or 2, interleaved
    virtual int Rate() const = 0;       // samples a second and channel
    virtual double Seconds() const = 0; // of the whole sound, or 0 where the file doesn't tell

    // Gives the number of samples written, a multiple of the channels. Fewer than fit only at the end.
    virtual size_t Read(std::span<int16_t> samples) = 0;

    // Back to the start. False when that can't be done: the sound then ends instead of looping.
    virtual bool Rewind() = 0;
};

// A whole sound in memory, ready to be played by any number of voices at once.
struct SoundData {
    int channels = 1;
    int rate = 44100;
    std::vector<int16_t> samples;
};

// Decodes the file while it plays. The path is one that the game uses, so the file may lie in an archive; a
// film gives the sound track of that number. Null for a file without such a sound.
std::unique_ptr<SoundStream> OpenSoundFile(const char* path, int track = 0);

std::unique_ptr<SoundStream> OpenSoundData(std::shared_ptr<const SoundData> data);

// Decodes the bytes of a sound file at once.
std::optional<SoundData> DecodeSound(std::span<const std::byte> file);

} // namespace PLX::Sound
