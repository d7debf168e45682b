#pragma once

// The opening's meshes, from a text that describes them as surfaces of revolution and as sweeps along a line.
//
//     MATERIAL bronze         what follows is of this material
//     TURN 8 0.01             sides (0: round), width of the bevels; then the outline from below
//         0.30 0.00           distance from the axis, height
//         0.34 0.10
//     REPEAT 8                the next shape stands that often around the axis
//     REPEAT 6 0.1 90         or that often above itself, each 0.1 higher and turned by 90 degrees
//     BAR 4 0.02 0.01         sides, width, depth; then its middle line, drawn as a smooth curve
//         0.30 0.10 0.00      x, y (up), z
//     RING 0 0.01 0.01        the same, closed
//
// TURN CURVED ... draws a smooth curve through the outline. Lengths are free; the axis is that of y.
//
//     TEXTURE 1.1 -0.7           the heights of the texture's upper and lower edge
//
// Textures wrap around the axis: u runs once around it.

#include "kit/Bytes.h"

namespace kit {

struct MeshVertex {
    float position[3];
    float normal[3];
    float tangent[3]; // the direction of growing u
    float texture[2];
};
static_assert(sizeof(MeshVertex) == 44);

struct MeshPart {
    std::string material;
    std::vector<MeshVertex> vertices;
    std::vector<uint16_t> indices; // three a triangle
};

std::vector<MeshPart> ParseMeshText(std::string_view text);

// A GFF of the type "MESH" with a list "Parts": NAME Material, VOID Vertices, VOID Indices.
Bytes WriteMesh(const std::vector<MeshPart>& parts);

} // namespace kit
