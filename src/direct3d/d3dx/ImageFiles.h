#pragma once

// Pictures as files that other programs read.

#include <vector>

#include "direct3d/d3d9types.h"

// The bytes of a pixel are blue, green, red and, when there are four, alpha. Rows run from the top down
// without padding.
struct FilePicture {
    UINT width;
    UINT height;
    UINT bytesPerPixel;
    std::vector<BYTE> pixels;
};

std::vector<BYTE> EncodeBMP(const FilePicture& picture);
std::vector<BYTE> EncodeTGA(const FilePicture& picture);
// Leaves alpha out. Nothing when memory runs out.
std::vector<BYTE> EncodeJPEG(const FilePicture& picture);
// Takes the blocks of a DXT1 image.
std::vector<BYTE> EncodeDDS(UINT width, UINT height, const std::vector<BYTE>& blocks);
