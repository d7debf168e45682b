#pragma once

// The functions of a painting that are more than arithmetic. `at` is a place, as u and v. All patterns repeat
// after 1 in both, so textures have no seams.
//
//     noise(at, cells, octaves, seed)   around 0.5; `cells` is their count across and up, here and below
//     courses(at, cells, uneven, seed)  stones in rows: the distance from the nearest joint, in widths of the
//                                       picture, and two numbers from 0 to 1 that differ from stone to stone
//     pebbles(at, cells, uneven, seed)  the same for stones that lie anyhow
//     chance(number, seed)              from 0 to 1, another for each whole number
//     slope(height)                     how it rises along u and along v
//     blur(layer, texels)
//     over(colour, drawing)             lays a colour with alpha over another; opacity(drawing) is that alpha
//     dot(a, b)   unit(a)   length(a)   angle(x, y)

#include "kit/paint/Layer.h"

#include <string_view>

namespace kit::paint {

struct Pattern {
    std::string_view name;
    size_t operands;
    // Throws std::invalid_argument for operands of the wrong kind.
    Layer (*apply)(const std::vector<Layer>& operands);
};

const Pattern* FindPattern(std::string_view name);

} // namespace kit::paint
