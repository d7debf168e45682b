// The text form of materials.

#include "engine/materials/Material.h"

#include "engine/resources/Parse.h"

#include <cstdarg>
#include <cstdio>

namespace {

// Runs parallel to m_textureNames: the four slots, then BumpMapName and EnvironmentMapName. Both
// reading and writing go by this index.
constexpr const char* NameKeywords[CNodeMaterial::NameCount] = {"Texture0", "Texture1", "Texture2",
                                                                "Texture3", "bumpmap",  "envmap"};

// These numbers are stored in the text form, so they must keep their values. OtherBlending covers
// all remaining blend pairs, and the text doesn't tell them apart.
enum Blending : int { OtherBlending = 0, AdditiveBlending = 1, PunchThroughBlending = 2 };

// A line that is cut short keeps its line feed, so that the next keyword can still be read.
__attribute__((format(printf, 2, 3))) void AppendLine(std::string& text, const char* format, ...) {
    char line[64];
    va_list arguments;
    va_start(arguments, format);
    // Stores at most 63 characters and the terminator. A line that fits already ends in a line
    // feed, and writing another over it changes nothing; in a cut line the last character kept
    // gives way to it. A texture name of 31 characters makes a line of at most 41, which fits.
    std::vsnprintf(line, sizeof(line), format, arguments);
    va_end(arguments);
    (text += line).back() = '\n';
}

} // namespace

// Each keyword is tried on the line. This counts on ParseKeyword leaving a value alone when the
// line begins with another keyword, so fields that aren't mentioned keep their values.
void CBaseMaterial::ParseField(const char* line) {
    ParseKeyword(line, "RenderPathID", RenderPathID);
    ParseKeyword(line, "Opacity1", Opacity1);
    ParseKeyword(line, "Opacity2", Opacity2);
    ParseKeyword(line, "CubeMultiplier", CubeMultiplier);
    ParseKeyword(line, "Falloff", Falloff);
    ParseKeyword(line, "BumpMapIsSpecular", BumpMapIsSpecular);
    ParseKeyword(line, "WaterAlpha", WaterAlpha);
    ParseKeyword(line, "DoubleSided", DoubleSided);
    ParseKeyword(line, "Diffuse", Diffuse);
    ParseKeyword(line, "Ambient", Ambient);
    ParseKeyword(line, "BumpCoordMultiplier", BumpCoordMultiplier);
    ParseKeyword(line, "TerrainCoordMultiplier", TerrainCoordMultiplier);

    // Serves for "no such keyword" as well as for "blending 0": in both cases the blend pair stays
    // as it was, which in a new material is the ordinary alpha blend.
    int blending = OtherBlending;
    ParseKeyword(line, "blending", blending);
    if (blending == AdditiveBlending)
        SetBlendModes(Zyphra::BlendSrcAlpha, Zyphra::BlendOne);
    else if (blending == PunchThroughBlending)
        SetBlendModes(Zyphra::BlendOne, Zyphra::BlendZero);
}

// The order of the lines is free, because each is recognised by its keyword. Floats are written
// with six decimals, so finer differences are lost.
void CBaseMaterial::Write(std::string& text) const {
    AppendLine(text, "RenderPathID %d\n", RenderPathID);
    AppendLine(text, "CubeMultiplier %f\n", CubeMultiplier);
    AppendLine(text, "Opacity1 %d\n", Opacity1);
    AppendLine(text, "Opacity2 %d\n", Opacity2);
    AppendLine(text, "BumpCoordMultiplier %f\n", BumpCoordMultiplier);
    AppendLine(text, "TerrainCoordMultiplier  %f\n", TerrainCoordMultiplier);
    AppendLine(text, "Falloff %f\n", Falloff);
    AppendLine(text, "WaterAlpha %f\n", WaterAlpha);
    AppendLine(text, "Diffuse %f %f %f\n", Diffuse.x, Diffuse.y, Diffuse.z);
    AppendLine(text, "Ambient %f %f %f\n", Ambient.x, Ambient.y, Ambient.z);
    AppendLine(text, "BumpMapIsSpecular %d\n", BumpMapIsSpecular);
    AppendLine(text, "DoubleSided %d\n", DoubleSided);
    AppendLine(text, "blending %d\n",
               IsPunchThrough() ? PunchThroughBlending
               : IsAdditive()   ? AdditiveBlending
                                : OtherBlending);
}

// Hides the base method instead of overriding it, so it must be called on a CNodeMaterial for the
// texture names to be read.
void CNodeMaterial::ParseField(const char* line) {
    CBaseMaterial::ParseField(line);
    for (int i = 0; i < NameCount; ++i)
        ParseKeyword(line, NameKeywords[i], m_textureNames[i]);
}

// The id isn't written, so a material read back from this text has NoId.
void CNodeMaterial::Write(std::string& text) const {
    for (int i = 0; i < NameCount; ++i)
        AppendLine(text, "%s %s\n", NameKeywords[i], m_textureNames[i]);
    CBaseMaterial::Write(text);
}
