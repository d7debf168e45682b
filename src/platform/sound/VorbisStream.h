#pragma once

// Ogg Vorbis through its own library. FFmpeg gets the length of short files wrong, which makes loops click.

#include "platform/sound/SoundStream.h"

#include <cstdio>

namespace PLX::Sound {

// Takes the file over if it is one Vorbis stream in mono or stereo. Otherwise returns null and rewinds the
// file.
std::unique_ptr<SoundStream> OpenVorbisStream(FILE* file);

} // namespace PLX::Sound
