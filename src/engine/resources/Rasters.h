#pragma once

// How the engine gets the pixels of a texture: from a processed raster (TXB) or a plain one (TGA).
//
// The pixels belong to their source and go back through ZypReleaseRaster; while that is null, they are arrays
// that the caller deletes. The callbacks start as the readers of Image.h, and the game installs its own.

#include <cstdint>

// The header of a processed raster.
struct RasterAttributes {
    int32_t width = 0;
    int32_t height = 0;
    int32_t bytesPerPixel = 0;   // 1, 3 or 4; compressed, 3 means DXT1 and 4 means DXT5
    uint32_t compressedSize = 0; // either this one or the next is 0
    uint32_t size = 0;
    int32_t txiSize = 0; // of the settings text behind the pixels
    int32_t frames = 0;
    float alphaMean = -1;
    float byteMean = -1;
    int32_t mipMaps = 0;

    uint32_t StoredSize() const { return compressedSize ? compressedSize : size; }
};

extern uint8_t* (*ZypGetRaster)(const char* name, int32_t* width, int32_t* height, int32_t* bytesPerPixel);
extern int (*ZypGetRasterHeader)(const char* name, int32_t* width, int32_t* height, int32_t* bytesPerPixel);
extern uint8_t* (*ZypGetProcessedRaster)(const char* name, RasterAttributes* attributes);
extern int (*ZypGetProcessedRasterHeader)(const char* name, RasterAttributes* attributes);
extern void (*ZypReleaseRaster)(uint8_t* pixels, bool processed);
