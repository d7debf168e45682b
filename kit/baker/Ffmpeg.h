#pragma once

// Drawings and films are made by the program ffmpeg.

#include "kit/baker/Compiler.h"
#include "kit/formats/Image.h"

namespace kit {

// Runs ffmpeg in an empty folder that holds the `inputs` under their names, and gives the file `result`,
// whose extension chooses the format. The same call is answered from the cache the next time.
Bytes RunFfmpeg(const Job& job, const std::map<std::string, std::string>& inputs,
                std::vector<std::string> arguments, const std::string& result);

// The first frame of what the arguments make, as a picture of 32 bits.
Image RenderFirstFrame(const Job& job, const std::map<std::string, std::string>& inputs,
                       std::vector<std::string> arguments);

// An SVG drawing as a picture of 32 bits. Its colours are not multiplied by their opacity.
Image RenderDrawing(const Job& job, const Source& drawing);

} // namespace kit
