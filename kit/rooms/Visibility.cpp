// Which rooms see which: lines of sight are tried from above one room's ground to the triangles of the other.

#include "kit/rooms/Charts.h"
#include "kit/rooms/Place.h"

namespace kit {

namespace {

using Points = std::vector<Vec3>;

constexpr size_t MostPoints = 400;
constexpr float EyeHeights[] = {1.6f, 3};
constexpr float Lift = 0.02f;

// Takes evenly spread points, never more than the limit. From 1000 points every third is kept,
// which gives 334; fewer than 400 all stay.
Points Thinned(const Points& points) {
    Points few;
    for (size_t i = 0; i < points.size(); i += 1 + points.size() / MostPoints)
        few.push_back(points[i]);
    return few;
}

// A room without walkable ground has no eyes, and then sees only the rooms it has a passage to.
Points EyesIn(const Place& place, size_t room) {
    Points eyes;
    for (const float height : EyeHeights)
        for (const shapes::GroundFace& face : place.ground.faces)
            if (face.room == room && face.walkable)
                eyes.push_back(shapes::MiddleOf(face.corners) + Up * height);
    return Thinned(eyes);
}

// Gives the room's name with the number of rooms that belong to it, then their names on indented
// lines. The lines are gathered first because the count goes before them.
std::string ListOf(const Place& place, size_t room, const std::function<bool(size_t other)>& belongs) {
    std::string lines;
    for (size_t other = 0; other < place.rooms.size(); ++other)
        if (other != room && belongs(other))
            lines += "  " + place.rooms[other].name + "\n";
    return place.rooms[room].name + " " + std::to_string(std::ranges::count(lines, '\n')) + "\n" + lines;
}

} // namespace

Bytes WriteVisibility(const Place& place) {
    std::vector<std::array<Vec3, 3>> blockers;
    std::vector<Points> targets;
    for (const Room& room : place.rooms) {
        Points points;
        for (const shapes::Piece& piece : room.pieces)
            for (const shapes::Triangle& triangle : piece.triangles) {
                const auto corners = CornersOf(piece, triangle);
                // Held a little in front of the face, so that the triangle does not block the view
                // of its own middle. Seen from behind it still does, if it casts a shadow.
                points.push_back(shapes::MiddleOf(corners) + Unit(shapes::AreaNormal(corners)) * Lift);
                if (piece.traits.Number("shadow", 1) != 0)
                    blockers.push_back(corners);
            }
        targets.push_back(Thinned(points));
    }
    // One tree holds the blockers of all rooms, so a third room can stand between two others.
    const shapes::RayTree tree(blockers);

    std::string visible, adjacent;
    for (size_t room = 0; room < place.rooms.size(); ++room) {
        const Points eyes = EyesIn(place, room);
        const auto isNext = [&](size_t other) { return place.ground.passages.contains({room, other}); };
        const auto isSeen = [&](Vec3 target) {
            return std::ranges::any_of(eyes, [&](Vec3 eye) { return !tree.Blocks(eye, target); });
        };
        // The passage is looked up first and saves the rays. Otherwise the search ends at the
        // first clear line, but two rooms that never meet can cost 400 * 400 rays.
        visible += ListOf(place, room, [&](size_t other) {
            return isNext(other) || std::ranges::any_of(targets[other], isSeen);
        });
        adjacent += ListOf(place, room, isNext);
    }
    return ToBytes(visible + "[adjacent]\n" + adjacent);
}

} // namespace kit
