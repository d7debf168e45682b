#pragma once

// The walk meshes of a place, cut from its floors and obstacles.
//
// Floors must meet edge to edge and at one height. Where an obstacle stands, the floor is blocked, and
// upright faces around it stop lines of sight. Where a floor ends, a blocked rim keeps walkers from the drop.
// Neighbouring faces share whole edges.

#include "kit/shapes/Builder.h"

#include <span>

namespace kit::shapes {

struct GroundFace {
    std::array<Vec3, 3> corners;
    uint32_t surface; // the row of the table of surfaces
    size_t room;
    bool walkable = true;
};

// A convex outline, counter-clockwise, from one height to another.
struct Obstacle {
    std::vector<Vec2> outline;
    float low, high;
    size_t room;
};

// The tightest of eight sides, square to the frame and between, around what a walker would run into.
Obstacle ObstacleAround(std::span<const Piece> pieces, const Frame& frame, size_t room);

struct Ground {
    std::vector<GroundFace> faces;
    std::set<std::pair<size_t, size_t>> passages; // from room to room, both ways
};

Ground CutGround(const std::vector<GroundFace>& floors, const std::vector<Obstacle>& obstacles,
                 uint32_t blockedSurface);

} // namespace kit::shapes
