/*
 * Fills texture settings and font measures from text, one line at a time. Each ParseField offers
 * its line to one ParseKeyword call after another, together with the member that takes the value,
 * so a member keeps its default until a line names it. The texture's version then brings its
 * counts and sizes back into range, whichever keyword the line held.
 */
#include "engine/textures/TextureSettings.h"

#include "engine/resources/Parse.h"

void TextureSettings::ParseField(const char* line) {
    ParseKeyword(line, "m_bIsCompressed", compressedFrames);
    ParseKeyword(line, "filerange", fileRange);
    ParseKeyword(line, "defaultwidth", defaultWidth);
    ParseKeyword(line, "defaultheight", defaultHeight);
    ParseKeyword(line, "downsamplemax", downSampleMax);
    ParseKeyword(line, "downsamplemin", downSampleMin);
    ParseKeyword(line, "mipmap", mipMap);
    ParseKeyword(line, "mipmaplevels", mipMapLevels);
    ParseKeyword(line, "filter", filter);
    ParseKeyword(line, "maptexelstopixels", mapTexelsToPixels);
    ParseKeyword(line, "gamma", gamma);
    ParseKeyword(line, "isbumpmap", bumpKind);
    ParseKeyword(line, "clamp", clamp);
    ParseKeyword(line, "alphamean", alphaMean);
    ParseKeyword(line, "m_fByteMean", byteMean);
    ParseKeyword(line, "isdiffusebumpmap", diffuseBumpMap);
    ParseKeyword(line, "isspecularbumpmap", specularBumpMap);
    ParseKeyword(line, "bumpmapscaling", bumpMapScaling);
    ParseKeyword(line, "specularcolor", specularColor);
    ParseKeyword(line, "numx", numX);
    ParseKeyword(line, "numy", numY);
    ParseKeyword(line, "cube", cube);
    ParseKeyword(line, "bumpintensity", bumpIntensity);
    ParseKeyword(line, "temporary", temporary);
    ParseKeyword(line, "isenvironmentmapped", environmentMapped);
    ParseKeyword(line, "envmapalpha", envMapAlpha);
    ParseKeyword(line, "diffusebumpintensity", diffuseBumpIntensity);
    ParseKeyword(line, "specularbumpintensity", specularBumpIntensity);
    ParseKeyword(line, "m_bIs3DTexture", volume);

    // This runs after every line, so numx 0 or numx -3 still leaves a sheet one column wide.
    for (short* count : {&numX, &numY, &defaultWidth, &defaultHeight})
        *count = std::max<short>(*count, 1);
    for (short* count : {&fileRange, &mipMapLevels})
        *count = std::max<short>(*count, 0);
    // The level follows the last positive minimum: after a 2 and then a 0, downSampleMin is 0
    // while downSampleLevel stays 2.
    if (downSampleMin > 0)
        downSampleLevel = downSampleMin;
}

void CZypFontInfo::ParseField(char* line) {
    ParseKeyword(line, "numchars", numchars);
    ParseKeyword(line, "fontheight", fontheight);
    ParseKeyword(line, "baselineheight", baselineheight);
    ParseKeyword(line, "texturewidth", texturewidth);
    ParseKeyword(line, "spacingR", spacingR);
    ParseKeyword(line, "spacingB", spacingB);
    ParseKeyword(line, "upperleftcoords", upperleftcoords);
    ParseKeyword(line, "lowerrightcoords", lowerrightcoords);
}
