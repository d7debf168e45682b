#include "kit/rooms/Gleam.h"

namespace kit::shapes {

namespace {

// The streak is brightest where the camera looks down at this angle.
constexpr float ViewingAngle = 19;
// Beyond this distance from the lamp the angle sinks, by so many degrees a metre, and the streak fades out.
constexpr float FullLength = 12, Fading = 1.3f;
constexpr float ShortestEdge = 0.4f;
constexpr float EdgePerDistance = 0.3f;

} // namespace

float LongestGleamingEdge(const Piece& piece, Vec3 point) {
    const Value* lamp = piece.traits.Find(Gleam);
    return lamp ? ShortestEdge + Length(point.Flat() - lamp->Pair()) * EdgePerDistance : INFINITY;
}

Piece WithGleam(Piece piece) {
    if (const Value* lamp = piece.traits.Find(Gleam))
        for (Vertex& vertex : piece.vertices) {
            const Vec2 away = vertex.position.Flat() - lamp->Pair();
            const float angle = Radians(ViewingAngle - std::max(Length(away) - FullLength, 0.0f) * Fading);
            const Vec2 level = Unit(away) * std::cos(angle);
            const Vec3 towardsCamera{level.x, level.y, std::sin(angle)};
            vertex.normal = Unit(towardsCamera + Up);
        }
    return piece;
}

} // namespace kit::shapes
