#pragma once

// A TGA image as a resource: checked, and unpacked when it is run-length encoded.
//
// The pixels come in the order and layout of the file: no colour map is applied and no row is flipped.

#include "core/resources/CRes.h"

#include <cstddef>
#include <optional>
#include <vector>

class ByteReader;

struct TgaImage {
    uint16_t width;
    uint16_t height;
    uint8_t bitsPerPixel;
    uint32_t pixelOffset; // of the pixels in the file, packed or not
    uint32_t pixelSize;   // all of the rest of the file, unless it was packed
    std::vector<std::byte> unpacked;
};

// Nothing for kinds of TGA that the game doesn't use, and for files that are too short.
std::optional<TgaImage> ReadTga(ByteReader file);

class CResTGA : public CRes {
public:
    // 0, and nothing written, while the image isn't loaded.
    int GetTGAAttrib(uint32_t* width, uint32_t* height, uint8_t* bitsPerPixel) const;
    // Null while the image isn't loaded.
    uint8_t* GetTGADataPtr();
    // The size of the pixel data in bytes, which may differ from what width and height call for.
    uint32_t GetTGASize() const { return m_image ? m_image->pixelSize : 0; }

    int OnResourceFreed() override;
    int OnResourceServiced() override;

private:
    std::optional<TgaImage> m_image;
};
