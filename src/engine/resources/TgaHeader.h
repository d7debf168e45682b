#pragma once

// The first 18 bytes of a TGA file. The pixels of the files that the engine writes follow at once.

#include <cstdint>

#pragma pack(push, 1)
struct TgaFileHeader {
    enum ImageType : uint8_t { TrueColour = 2, Grey = 3 };

    uint8_t idLength = 0;
    uint8_t colourMapType = 0;
    uint8_t imageType = TrueColour;
    uint8_t colourMap[5] = {};
    uint16_t originX = 0;
    uint16_t originY = 0;
    uint16_t width = 0;
    uint16_t height = 0;
    uint8_t bitsPerPixel = 0;
    uint8_t descriptor = 0;

    void GetMeasures(int32_t* across, int32_t* down, int32_t* bytesPerPixel) const {
        *across = width;
        *down = height;
        *bytesPerPixel = bitsPerPixel / 8;
    }
};
#pragma pack(pop)
static_assert(sizeof(TgaFileHeader) == 18);
