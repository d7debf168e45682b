#pragma once

// Bakes light: lamps and moon with soft shadows, the sky as far as it is open, and what lit surfaces throw
// on their neighbours. The same pieces and lights always give the same bytes.
//
// A colour is the factor by which that light alone would scale a texture on the screen.
//
// Traits that count here:
//     detail=6      texels for each metre
//     tint=r,g,b    scales the light, and so the colour, of the shape
//     low_tint=     takes the place of the tint towards the shape's foot, for mist or the mark of the tide
//     low=0,1       the heights in the place between which the one turns into the other
//     glow=r,g,b    light of the shape's own
//     shadow=0      light passes through the shape

#include "kit/formats/Image.h"
#include "kit/rooms/RayTree.h"
#include "kit/shapes/Builder.h"

namespace kit::shapes {

constexpr const char* LightTraits[] = {"detail", "tint", "low_tint", "low", "glow", "shadow"};

struct Lamp {
    Vec3 position;
    Vec3 colour;
    float reach;
    float size; // the radius of what shines; it makes shadows soft
};

struct Lighting {
    std::vector<Lamp> lamps;
    Vec3 moon;
    Vec3 towardsMoon = Up;
    Vec3 sky;
    Vec3 horizon;
    Vec3 ambient; // what even the darkest corner gets
};

struct LitRoom {
    Image lightmap;
    // The places of the corners in the lightmap, for each triangle of each piece. Triangles that nobody can
    // see have none: they face away from all viewers, or lie within other shapes.
    std::vector<std::vector<std::optional<std::array<Vec2, 3>>>> corners;
};

// All rooms are lit together. Each viewer is somewhere in the box.
std::vector<LitRoom> BakeLight(const std::vector<std::vector<const Piece*>>& rooms, const Lighting& lighting,
                               const Bounds& viewers);

} // namespace kit::shapes
