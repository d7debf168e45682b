#pragma once

// The streak of a lamp on wet ground, which always runs from the lamp towards the camera.
//
// The engine has no highlights for rooms, but it has environment maps. The trait `gleam=x,y` names the spot below a
// lamp, in the space of the whole place, and bends the normals of a floor so that it mirrors the zenith of its cube map
// wherever it lies between that spot and the camera. A cube map with a bright zenith then draws the streak, at no
// further cost.

#include "kit/shapes/Builder.h"

namespace kit::shapes {

constexpr const char* Gleam = "gleam";

// The longest edge that the piece may have around that point. Its normals turn fastest near the lamp.
float LongestGleamingEdge(const Piece& piece, Vec3 point);

// For drawing only: light must be baked with the true normals. A piece without the trait stays as it is.
Piece WithGleam(Piece piece);

} // namespace kit::shapes
