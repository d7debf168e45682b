#pragma once

// What a TXI text says about its texture. A line holds a keyword and a value; a line that can't be read
// changes nothing.

#include "core/base/List.h"
#include "core/math/Vector.h"

#include <cstdint>

struct TextureSettings {
    enum BumpKind : int { NoBumps = 0, HeightField = 1, NormalMap = 2 };
    enum Filter : short { Point = 0, Linear = 1 };
    static constexpr float UnknownMean = -1;

    // Counts and sizes are raised to the least that makes sense.
    void ParseField(const char* line);

    // The frames of a file range are separate pictures, "<name>0" and onwards, unless they are compressed.
    short fileRange = 0;
    bool compressedFrames = false;
    // The cells of a sheet, across and down.
    short numX = 1;
    short numY = 1;
    bool cube = false;
    bool volume = false;
    // The size of a procedural texture that has no picture.
    short defaultWidth = 2;
    short defaultHeight = 2;

    bool mipMap = true;
    short mipMapLevels = 0;
    short filter = Linear;
    short clamp = 0; // odd values clamp
    bool mapTexelsToPixels = false;
    float alphaMean = UnknownMean;
    float byteMean = UnknownMean;

    int bumpKind = NoBumps;
    bool diffuseBumpMap = true;
    bool specularBumpMap = true;
    float bumpMapScaling = 1;
    float bumpIntensity = 1;
    float diffuseBumpIntensity = 1;
    float specularBumpIntensity = 1;
    Vector specularColor{1, 1, 1};
    bool environmentMapped = false;
    float envMapAlpha = 1;

    // These are kept, and have no effect on the picture.
    short downSampleMax = 15;
    short downSampleMin = 0;
    short downSampleLevel = 0;
    float gamma = 1;
    bool temporary = false;
};

// The measures of a font that is drawn on a texture.
class CZypFontInfo {
public:
    // The two lists go on in the following lines of the current resource.
    void ParseField(char* line);

    int32_t numchars = 0;
    float fontheight = 0;
    float baselineheight = 0;
    float texturewidth = 0;
    float spacingR = 0;
    float spacingB = 0;
    List<Vector> upperleftcoords;
    List<Vector> lowerrightcoords;
};
