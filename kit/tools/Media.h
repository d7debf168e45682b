#pragma once

// Drawings and films of the sample game, made with the command ffmpeg.

#include "kit/Bytes.h"

#include <filesystem>

namespace kit {

// A drawing (SVG) becomes a TGA of 32 bits a pixel, of the size that it names.
//
// A film is a filter graph of ffmpeg with the outputs [picture] and [sound]. Lines that begin with '#' are
// notes. Drawings that it loads (movie=quay.svg) are named from its own folder.
//
// Throws std::invalid_argument with what ffmpeg says.
Bytes CompileMedia(const std::filesystem::path& source);

} // namespace kit
