#pragma once

// The shapes that the language knows by itself, and the finish that all of them get.

#include "kit/shapes/Builder.h"

#include <optional>
#include <span>

namespace kit::shapes {

constexpr const char* ShapeTraits[] = {"material", "tile", "grain", "fit", "smooth", "rough"};

// A triangle in the shape's own space.
struct Facet {
    std::array<Vec3, 3> corners;
    // Where the corners lie on the unrolled shape, in metres. Without it the texture is laid flat on the
    // facet.
    std::optional<std::array<Vec2, 3>> unrolled;
};

struct Shape {
    const char* keyword;
    std::vector<Facet> (*make)(Call&);
};

std::span<const Shape> AllShapes();

// Places the facets, and gives them normals and texture coordinates as the traits say.
Piece Finish(const std::vector<Facet>& facets, const Frame& frame, Values traits, const SourcePlace& where);

// Fills an outline that doesn't cross itself. The triangles turn the way that the outline does.
std::vector<Triangle> Triangulate(const std::vector<Vec2>& outline);

// Positive for an outline that runs counter-clockwise.
float SignedArea(const std::vector<Vec2>& outline);

} // namespace kit::shapes
