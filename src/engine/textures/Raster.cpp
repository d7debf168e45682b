/*
 * Fetches pictures by name and wraps them with the means to give their pixels back, either to the
 * source that lent them or to delete[] for memory allocated here. A processed picture is preferred
 * to a plain one. A file range is joined into one strip of its own memory, and the lent frames
 * have gone back by the time the strip is returned.
 */
#include "engine/textures/Raster.h"

#include "engine/resources/Refusals.h"
#include "engine/textures/device/StoredLevels.h"

#include <algorithm>
#include <string>

namespace {

constexpr uint64_t LargestFileRange = 64 << 20; // bytes

// Frame 3 is looked for with "3" behind the name and then with "03"; frame 10 with "10" and then
// "010".
std::optional<Raster> LoadFrame(const std::string& name, int frame) {
    auto raster = ZypGetImageWrapper((name + std::to_string(frame)).c_str());
    return raster ? std::move(raster) : ZypGetImageWrapper((name + '0' + std::to_string(frame)).c_str());
}

} // namespace

void RasterReturn::operator()(uint8_t* pixels) const {
    if (release)
        release(pixels, processed);
    else
        delete[] pixels;
}

Raster Raster::Filled(const RasterAttributes& attributes, bool processed, uint8_t value) {
    // A default RasterReturn has no release function, so these pixels end in delete[], which
    // matches the new[] here.
    Raster raster{attributes, processed, {new uint8_t[attributes.StoredSize()], RasterReturn{}}};
    std::ranges::fill(raster.Bytes(), value);
    return raster;
}

Zyphra::ZyphraTextureFormats Raster::Format() const {
    return FormatOfPixels(attributes.bytesPerPixel, attributes.compressedSize > 0);
}

std::optional<Raster> ZypGetImageWrapper(const char* name) {
    RasterAttributes processed;
    if (uint8_t* pixels = ZypGetProcessedRaster(name, &processed))
        return Raster{processed, true, {pixels, RasterReturn{ZypReleaseRaster, true}}};

    RasterAttributes plain;
    uint8_t* pixels = ZypGetRaster(name, &plain.width, &plain.height, &plain.bytesPerPixel);
    if (!pixels)
        return std::nullopt;
    plain.size = static_cast<uint32_t>(plain.width) * plain.height * plain.bytesPerPixel;
    return Raster{plain, false, {pixels, RasterReturn{ZypReleaseRaster, false}}};
}

std::optional<Raster> LoadFileRange(const char* name, int frames) {
    const std::optional<Raster> first = LoadFrame(name, 0);
    if (!first)
        return std::nullopt;
    // The cells of a processed picture begin at aligned places.
    const size_t frameSize =
        first->processed ? AlignedCellSize(first->Bytes().size()) : first->Bytes().size();
    // The limit is tested before the strip is allocated. Frames of 1 MiB pass up to a count of 64,
    // and 65 are refused.
    if (uint64_t{frameSize} * frames > LargestFileRange) {
        ReportRefusal(name, ".txi", "its file range is too large");
        return std::nullopt;
    }

    RasterAttributes attributes = first->attributes;
    (attributes.compressedSize ? attributes.compressedSize : attributes.size) = frameSize * frames;
    Raster strip = Raster::Filled(attributes, first->processed, 0);
    std::ranges::copy(first->Bytes(), strip.pixels.get());
    // Frame i begins at i * frameSize, so with 1024 bytes frame 3 begins at 3072. The minimum
    // keeps a larger frame from running into the next one.
    for (int i = 1; i < frames; ++i) {
        if (const std::optional<Raster> frame = LoadFrame(name, i))
            std::copy_n(frame->pixels.get(), std::min(frameSize, frame->Bytes().size()),
                        &strip.pixels[i * frameSize]);
    }
    return strip;
}
