#pragma once

// The picture of a texture while the texture is being built, with the means to give it back.

#include "engine/backend/ZyphraEnums.h"
#include "engine/resources/Rasters.h"

#include <memory>
#include <optional>
#include <span>

// Gives pixels back to the source that lent them, or deletes those that have none.
struct RasterReturn {
    void operator()(uint8_t* pixels) const;

    decltype(ZypReleaseRaster) release = nullptr;
    bool processed = false;
};

struct Raster {
    // Pixels of the texture's own, all of one value.
    static Raster Filled(const RasterAttributes& attributes, bool processed, uint8_t value);

    std::span<uint8_t> Bytes() const { return {pixels.get(), attributes.StoredSize()}; }
    Zyphra::ZyphraTextureFormats Format() const;

    RasterAttributes attributes;
    bool processed = false;
    std::unique_ptr<uint8_t[], RasterReturn> pixels;
};

// The processed picture of that name, else the plain one.
std::optional<Raster> ZypGetImageWrapper(const char* name);

// The pictures "<name>0" or "<name>00" and onwards, one after another, with the measures of the first. A
// frame that is missing or too small is filled with zeros.
std::optional<Raster> LoadFileRange(const char* name, int frames);
