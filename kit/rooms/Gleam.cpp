#include "kit/rooms/Gleam.h"

namespace kit::shapes {

namespace {

// The streak is brightest where the camera looks down at this angle.
constexpr float VIEWING_ANGLE = 19;
constexpr float SHORTEST_EDGE = 0.4f;
constexpr float EDGE_PER_DISTANCE = 0.3f;

} // namespace

float LongestGleamingEdge(const Piece& piece, Vec3 point) {
    const Value* lamp = piece.traits.Find(GLEAM);
    return lamp ? SHORTEST_EDGE + Length(point.Flat() - lamp->Pair()) * EDGE_PER_DISTANCE : INFINITY;
}

Piece WithGleam(Piece piece) {
    if (const Value* lamp = piece.traits.Find(GLEAM))
        for (Vertex& vertex : piece.vertices) {
            const Vec2 away = Unit(vertex.position.Flat() - lamp->Pair()) * std::cos(Radians(VIEWING_ANGLE));
            const Vec3 towardsCamera{away.x, away.y, std::sin(Radians(VIEWING_ANGLE))};
            vertex.normal = Unit(towardsCamera + UP);
        }
    return piece;
}

} // namespace kit::shapes
