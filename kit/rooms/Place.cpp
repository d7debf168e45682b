/*
 * Turns the source of a place into a Place, in two stages. While the builder runs, a handler for
 * each statement fills in rooms, lamps, settings and obstacles, and ReadRoom hands its name down
 * to its children as the owner trait. Afterwards Read uses that trait to sort the finished pieces
 * and fittings into their rooms, and cuts the ground from the floors and obstacles of all rooms
 * together. Rooms are kept in the order of the source, and their index stands for them elsewhere.
 */
#include "kit/rooms/Place.h"

#include "kit/props/Parts.h"
#include "kit/rooms/ArtSettings.h"
#include "kit/rooms/Charts.h"
#include "kit/rooms/Gleam.h"
#include "kit/rooms/WalkMeshes.h"

namespace kit {

namespace {

using shapes::Call;

// The name of its lightmap is three letters longer, and may have 15.
constexpr size_t LongestRoomName = 12;
// The cosine of the steepest floor.
constexpr float LevelEnough = 0.7f;
constexpr float LongestFloorEdge = 6;
constexpr float UsualLampSize = 0.15f;
constexpr const char* RoomTraits[] = {"floor", "barred", "hidden", "baked", shapes::Gleam};

// Fog is worked out at the corners of a face, and comes out too thick in the middle of a large one. Edges are
// halved in the same places on both of their sides, so no cracks open.
void DivideLargeFaces(shapes::Piece& piece) {
    // The middle of each halved edge, under its two corners with the smaller first. The triangle
    // on the other side names them in the opposite order and must still find the same vertex.
    std::map<std::pair<uint32_t, uint32_t>, uint32_t> middles;
    // As a share of the length that is allowed there.
    const auto length = [&](uint32_t a, uint32_t b) {
        const auto from = piece.vertices[a].position, to = piece.vertices[b].position;
        // An edge of 9 metres where 6 are allowed gives 1.5; all above 1 are halved.
        return Length(to - from) / std::min(LongestFloorEdge, LongestGleamingEdge(piece, (from + to) * 0.5f));
    };
    for (size_t i = 0; i < piece.triangles.size();) {
        shapes::Triangle triangle = piece.triangles[i];
        auto& [a, b, c] = triangle;
        // Turns the triangle until its longest edge, by that share, runs from a to b. Rotating
        // keeps the order of the corners, and with it the side the face looks to.
        while (length(a, b) < std::max(length(b, c), length(c, a)))
            std::ranges::rotate(triangle, triangle.begin() + 1);
        // Only a triangle that fits is passed over. After a split the first half takes this same
        // place and is measured again, and the other half is reached later, as the loop follows
        // the growing list.
        if (length(a, b) <= 1) {
            ++i;
            continue;
        }
        // The number offered is the one the next vertex will get, so it is right only if that
        // vertex is added at once when the entry is new.
        const auto [middle, isNew] =
            middles.try_emplace(std::minmax(a, b), static_cast<uint32_t>(piece.vertices.size()));
        // Both ends are copied, since adding a vertex may move the whole list.
        if (const shapes::Vertex from = piece.vertices[a], to = piece.vertices[b]; isNew)
            piece.vertices.push_back({(from.position + to.position) * 0.5f, Unit(from.normal + to.normal),
                                      (from.texture + to.texture) * 0.5f});
        piece.triangles[i] = {a, middle->second, c};
        piece.triangles.push_back({middle->second, b, c});
    }
}

class PlaceReader {
public:
    explicit PlaceReader(Job& job)
        : m_job(job)
        , m_builder(PartsFinder(job))
        , m_rows(job, SurfaceFile) {
        AddFittingStatements(job, m_builder, m_fittings);
        for (const char* trait : shapes::LightTraits)
            m_builder.AddTrait(trait);
        for (const char* trait : RoomTraits)
            m_builder.AddTrait(trait);
        const std::pair<const char*, void (PlaceReader::*)(Call&)> statements[] = {
            {"room", &PlaceReader::ReadRoom},   {"solid", &PlaceReader::ReadSolid},
            {"lamp", &PlaceReader::ReadLamp},   {"night", &PlaceReader::ReadNight},
            {"grass", &PlaceReader::ReadGrass}, {"settings", &PlaceReader::ReadSettings},
            {"map", &PlaceReader::ReadMap},
        };
        // The handlers point to this very object, so it must not be copied or moved once they are
        // registered.
        for (const auto& [keyword, read] : statements)
            m_builder.AddStatement(keyword, std::bind_front(read, this));
    }

    // May be called once, on a reader that is about to go: it moves the pieces, the fittings and
    // finally the place out of it.
    Place Read() && {
        m_builder.Run({m_job.Path(), m_job.Text()});
        std::vector<shapes::GroundFace> floors;
        for (shapes::Piece& piece : m_builder.Pieces()) {
            const size_t room = RoomNamed(piece.traits.Word(OwnerTrait), piece.where);
            // Floors are taken before the piece is divided, moved away or dropped. A hidden piece
            // can therefore still be walked on, and the ground is cut from the undivided
            // triangles.
            AddFloors(piece, room, floors);
            if (piece.traits.Find("floor") || piece.traits.Find(shapes::Gleam))
                DivideLargeFaces(piece);
            if (piece.traits.Number("hidden", 0) == 0)
                m_place.rooms[room].pieces.push_back(std::move(piece));
        }
        for (Fitting& fitting : m_fittings)
            m_place.rooms[RoomNamed(fitting.owner, fitting.where)].fittings.push_back(std::move(fitting));
        // Barred floors do not count, so a place that has nothing else fails here too.
        if (std::ranges::none_of(floors, &shapes::GroundFace::walkable))
            m_job.Place().Fail("the place has no floor");
        m_place.ground = CutGround(floors, m_obstacles, FindSurface(m_rows, m_job.Place(), BlockedSurface));

        // This waits for the end of the source, so settings common to all rooms may stand after
        // the rooms that take them.
        for (Room& room : m_place.rooms)
            InheritSettings(room.settings, m_commonSettings);
        m_place.settings = std::move(m_grass).Sections();
        return std::move(m_place);
    }

private:
    // Gives an index and not a reference, because adding a room may move the others. Rooms are
    // only ever appended while reading, so an index stays right.
    size_t RoomNamed(const std::string& name, const SourcePlace& where) const {
        const auto room = std::ranges::find(m_place.rooms, name, &Room::name);
        if (room == m_place.rooms.end())
            where.Fail("this must stand in a room");
        return room - m_place.rooms.begin();
    }

    void ReadRoom(Call& call) {
        const std::string name = call.Word(1).Word();
        // The owner trait is set for whatever stands within a room, so finding it here means that
        // this room is nested.
        if (call.Traits().Find(OwnerTrait) || std::ranges::count(m_place.rooms, name, &Room::name) > 0)
            call.Source().Fail("a room stands within another, or twice");
        if (name.size() > LongestRoomName || name != LowerCase(name))
            call.Source().Fail("a room's name has up to " + std::to_string(LongestRoomName) +
                               " small letters");
        // The room must be in the list before its children run, as solids and settings among them
        // look it up by name.
        m_place.rooms.push_back({.name = name, .fog = call.Number("fog", 1) != 0, .settings = {name, {}}});
        shapes::Values traits;
        traits.Set(OwnerTrait, call.Word(1));
        call.RunChildren(traits);
    }

    void ReadSolid(Call& call) {
        m_obstacles.push_back(
            ReadObstacle(call, m_builder, RoomNamed(call.Traits().Word(OwnerTrait), call.Source())));
    }

    void ReadLamp(Call& call) {
        m_place.lighting.lamps.push_back({call.Placement().origin, call.Get("colour").Vector(),
                                          call.Get("reach").Number(), call.Number("size", UsualLampSize)});
    }

    // A second such statement replaces all that the first one set, with the defaults where it
    // gives no value.
    void ReadNight(Call& call) {
        shapes::Lighting& lighting = m_place.lighting;
        lighting.moon = call.Vector("moon", {});
        lighting.towardsMoon = Unit(call.Vector("towards", Up));
        lighting.sky = call.Vector("sky", {});
        // Falls back on the sky read just above, so the order of these two lines matters.
        lighting.horizon = call.Vector("horizon", lighting.sky);
        lighting.ambient = call.Vector("ambient", {});
    }

    void ReadGrass(Call& call) {
        const uint32_t surface = FindSurface(m_rows, call.Source(), call.Word(1).Word());
        m_place.grassSurfaces.insert(surface);
        m_grass.Read(m_job, call, surface);
    }

    void ReadSettings(Call& call) {
        // Without an owner the statement stands outside all rooms, and its settings go to the
        // common ones.
        const std::string owner = call.Traits().Word(OwnerTrait);
        ReadRoomSettings(m_job, call,
                         owner.empty() ? m_commonSettings
                                       : m_place.rooms[RoomNamed(owner, call.Source())].settings);
    }

    void ReadMap(Call& call) {
        m_place.map = {call.Get("from").Pair(), call.Get("to").Pair(), call.Get("texels").Number(),
                       call.Get("water").Number()};
    }

    // Both traits name the surface. If a piece has both, barred wins, and its floors are kept but
    // cannot be walked on.
    void AddFloors(const shapes::Piece& piece, size_t room, std::vector<shapes::GroundFace>& floors) const {
        const shapes::Value* barred = piece.traits.Find("barred");
        const shapes::Value* name = barred ? barred : piece.traits.Find("floor");
        if (!name)
            return;
        const uint32_t surface = FindSurface(m_rows, name->where, name->Word());
        // Only triangles that look upwards enough count, so a whole box can be marked as floor and
        // gives just its top. A slope of 40 degrees has 0.77 here and passes; one of 50 degrees
        // has 0.64 and does not.
        for (const shapes::Triangle& triangle : piece.triangles)
            if (const auto corners = CornersOf(piece, triangle);
                Unit(shapes::AreaNormal(corners)).z > LevelEnough)
                floors.push_back({corners, surface, room, !barred});
    }

    Job& m_job;
    shapes::Builder m_builder;
    RowNumbers m_rows;
    Place m_place;
    std::vector<Fitting> m_fittings;
    std::vector<shapes::Obstacle> m_obstacles;
    IniSection m_commonSettings;
    GrassSettings m_grass;
};

} // namespace

Place ReadPlace(Job& job) {
    return PlaceReader(job).Read();
}

} // namespace kit
