#include "kit/rooms/Gleam.h"

namespace kit::shapes {

namespace {

// The streak is brightest where the camera looks down at this angle.
constexpr float VIEWING_ANGLE = 19;
// Beyond this distance from the lamp the angle sinks, by so many degrees a metre, and the streak fades out.
constexpr float FULL_LENGTH = 12, FADING = 1.3f;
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
            const Vec2 away = vertex.position.Flat() - lamp->Pair();
            const float angle = Radians(VIEWING_ANGLE - std::max(Length(away) - FULL_LENGTH, 0.0f) * FADING);
            const Vec2 level = Unit(away) * std::cos(angle);
            const Vec3 towardsCamera{level.x, level.y, std::sin(angle)};
            vertex.normal = Unit(towardsCamera + UP);
        }
    return piece;
}

} // namespace kit::shapes
