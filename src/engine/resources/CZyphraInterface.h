#pragma once

// The game's side of the engine's resource access: it serves the callbacks of ZypResources.h and Rasters.h
// from the resource manager.
//
// The game makes one when it starts its services, after the resource manager, and destroys it after the
// engine. Each request has a holder that keeps the resource demanded; the engine sees only the data pointer,
// by which the holder is found again at the release.

#include "core/base/ResourceTypes.h"

#include <cstddef>
#include <cstdint>

struct RasterAttributes;

class CZyphraInterface {
public:
    // Installs the callbacks.
    CZyphraInterface();
    // Lets go of whatever is still handed out, and puts the former callbacks back.
    ~CZyphraInterface();
    CZyphraInterface(const CZyphraInterface&) = delete;
    CZyphraInterface& operator=(const CZyphraInterface&) = delete;

    static void* GetResource(const char* name, const char* extension, int32_t* size, RESTYPE* type);
    static void ReleaseResource(void* data, int32_t consumed, RESTYPE type);

    static uint8_t* GetRaster(const char* name, int32_t* width, int32_t* height, int32_t* bytesPerPixel);
    static uint8_t* GetProcessedRaster(const char* name, RasterAttributes* attributes);
    static void ReleaseRaster(uint8_t* pixels, bool processed);
    static int ReadRasterHeader(const char* name, int32_t* width, int32_t* height, int32_t* bytesPerPixel);
    static int ReadProcessedRasterHeader(const char* name, RasterAttributes* attributes);
    // RESTYPE_TXB, RESTYPE_TGA or RESTYPE_NONE. Within one kind of container the processed texture wins.
    static RESTYPE GetHighestPriorityTextureFormat(const char* name, bool wantProcessed, bool wantPlain);

    // Resource images are named by their place below the data folder.
    static const char* GetRIMDirectory();
    static int AddResourceImageFile(const char* name, int background);
    static int RemoveResourceImageFile(const char* name);
    static int GetResourceImageFileState(const char* name);
    static int ResourceImageFileExists(const char* name);
    static int GetResourceImageFileSize(const char* name);

    // The number of holders alive: of resources and rasters that were handed out and haven't come back.
    static size_t GetHolderCount();
};
