/*
 * Defines the callbacks, each typed by decltype from its declaration, so an image reader with
 * another signature fails to compile here.
 */
#include "engine/resources/Rasters.h"

#include "engine/textures/images/Image.h"

decltype(ZypGetRaster) ZypGetRaster = ImageRead;
decltype(ZypGetRasterHeader) ZypGetRasterHeader = ImageReadHeader;
decltype(ZypGetProcessedRaster) ZypGetProcessedRaster = ImageReadProcessed;
decltype(ZypGetProcessedRasterHeader) ZypGetProcessedRasterHeader = ImageReadProcessedHeader;
decltype(ZypReleaseRaster) ZypReleaseRaster = nullptr;
