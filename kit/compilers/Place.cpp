// NAME.place: the rooms of an area, in the form that kit/rooms/README.md describes.

#include "kit/rooms/Place.h"
#include "kit/formats/Layout.h"
#include "kit/formats/Surfaces.h"
#include "kit/formats/Texture.h"
#include "kit/rooms/Gleam.h"
#include "kit/rooms/WalkMeshes.h"

namespace kit {

namespace {

using shapes::GroundFace;
using shapes::Piece;

// How far a camera may stray from the ground. What can't be seen from there is left out.
constexpr Vec3 CameraBelow{6, 6, 0}, CameraAbove{6, 6, 10};
// Grass takes the light that falls at this height above its roots.
constexpr float GrassMiddle = 0.7f;
constexpr float GrassDetail = 2;

bool IsBaked(const Piece& piece) {
    return piece.traits.Number("baked", 1) != 0;
}

// By its name, a room that is always loaded or that lies behind a screen has no resource image.
bool HasImage(const std::string& room) {
    return !room.ends_with("_") && !room.starts_with("aeg") && !room.starts_with("aui");
}

Bounds ViewersOf(const shapes::Ground& ground) {
    Bounds box;
    for (const GroundFace& face : ground.faces)
        if (face.walkable)
            for (const Vec3& corner : face.corners)
                box.Add(corner);
    return {box.min - CameraBelow, box.max + CameraAbove};
}

// The makings of one room's model.
class RoomWriter {
public:
    RoomWriter(Job& job, const Place& place, size_t index)
        : m_job(job)
        , m_room(place.rooms[index])
        , m_model{.name = m_room.name, .flags = Model::Room, .fog = m_room.fog}
        , m_lightmap(m_room.name + "_lm") {
        std::ranges::copy_if(place.ground.faces, std::back_inserter(m_ground),
                             [&](const GroundFace& face) { return face.room == index; });
        const auto hasGrass = [&](const GroundFace& face) {
            return place.grassSurfaces.contains(face.surface);
        };
        const auto bare = std::ranges::stable_partition(m_ground, hasGrass);
        CoverGrass({m_ground.begin(), bare.begin()});
    }

    // The cover of the grass comes last.
    std::vector<const Piece*> PiecesToLight() const {
        std::vector<const Piece*> pieces;
        for (const Piece& piece : m_room.pieces)
            if (IsBaked(piece))
                pieces.push_back(&piece);
        pieces.push_back(&m_grassCover);
        return pieces;
    }

    void Write(const shapes::LitRoom& lit) {
        AddMeshes(lit);
        AddFittings();
        if (std::ranges::any_of(m_ground, &GroundFace::walkable))
            AddWalkMesh(lit.corners.back());
        for (const Resource& file : ModelResources(m_model))
            WriteFile(file.name + "." + ResourceExtension(file.type), file.data);
        if (std::ranges::any_of(m_room.pieces, IsBaked))
            WriteFile(m_lightmap + ".txb",
                      WriteTexture({.pictures = {lit.lightmap}, .settings = "mipmap 0\nclamp 1\n"}));
    }

private:
    // What belongs to one room lies in its resource image, which the game reads while the player comes near.
    void WriteFile(const std::string& name, const Bytes& bytes) {
        if (HasImage(m_room.name))
            m_job.WriteAt("data/" + m_room.name + "-a.rim/" + name, bytes);
        else
            m_job.Write(name, bytes);
    }

    // A surface that nobody sees, which catches the light for the grass.
    void CoverGrass(std::span<const GroundFace> faces) {
        m_grassCover.traits.Set("shadow", {{0}, {}, {}});
        m_grassCover.traits.Set("detail", {{GrassDetail}, {}, {}});
        for (const GroundFace& face : faces) {
            const auto first = static_cast<uint32_t>(m_grassCover.vertices.size());
            m_grassCover.triangles.push_back({first, first + 1, first + 2});
            for (const Vec3& corner : face.corners)
                m_grassCover.vertices.push_back({corner + Up * GrassMiddle, Up, {}});
        }
    }

    void AddMeshes(const shapes::LitRoom& lit) {
        MeshGatherer gatherer(m_job);
        auto corners = lit.corners.begin();
        for (const Piece& piece : m_room.pieces)
            if (IsBaked(piece))
                gatherer.Add(WithGleam(piece), m_lightmap, *corners++);
            else
                gatherer.Add(piece);
        for (ModelMesh& mesh : gatherer.Take())
            m_model.nodes.push_back({"mesh" + std::to_string(m_model.nodes.size()), std::move(mesh)});
    }

    // Of a room's plain nodes the engine keeps only those below the one that is named like the room and "a".
    void AddFittings() {
        const auto isMark = [](const Fitting& fitting) {
            return std::holds_alternative<Dummy>(fitting.content);
        };
        const std::string keptNode = m_room.name + "a";
        if (std::ranges::any_of(m_room.fittings, isMark))
            m_model.nodes.push_back({keptNode});
        for (const Fitting& fitting : m_room.fittings) {
            if (std::holds_alternative<Cloth>(fitting.content))
                fitting.where.Fail(
                    "cloth moves only as a part of a prop, to which a room can hold a reference");
            m_model.nodes.push_back(fitting.AsNode(isMark(fitting) ? keptNode : ""));
        }
    }

    void AddWalkMesh(const LightmapCorners& grassCorners) {
        WalkMesh mesh = WalkMeshOf(m_ground);
        if (!grassCorners.empty()) {
            mesh.lightmap = m_lightmap;
            for (const auto& corners : grassCorners)
                for (const Vec2& place : corners.value_or(std::array<Vec2, 3>{}))
                    mesh.lightmapCoords.push_back(place);
            mesh.lightmapCoords.resize(mesh.positions.size());
        }
        WriteFile(m_room.name + ".wok", WriteSurfaces(mesh, SurfacesOf::Room));
        m_model.nodes.push_back({"ground", std::move(mesh)});
    }

    Job& m_job;
    const Room& m_room;
    Model m_model;
    std::string m_lightmap;
    std::vector<GroundFace> m_ground; // the faces with grass first
    Piece m_grassCover;
};

void WriteRooms(Job& job, const Place& place) {
    std::deque<RoomWriter> writers;
    std::vector<std::vector<const Piece*>> pieces;
    for (size_t room = 0; room < place.rooms.size(); ++room)
        pieces.push_back(writers.emplace_back(job, place, room).PiecesToLight());
    const auto lit = BakeLight(pieces, place.lighting, ViewersOf(place.ground));
    for (size_t room = 0; room < lit.size(); ++room)
        writers[room].Write(lit[room]);
}

} // namespace

void CompilePlace(Job& job) {
    const Place place = ReadPlace(job);
    WriteRooms(job, place);

    Layout layout;
    std::vector<IniSection> settings = place.settings;
    for (const Room& room : place.rooms) {
        layout.rooms.push_back({room.name, 0, 0, 0});
        settings.push_back(room.settings);
    }
    job.Write(job.Name() + ".lyt", WriteLayout(layout));
    job.Write(job.Name() + ".vis", WriteVisibility(place));
    job.Write(job.Name() + ".art", WriteIni(settings));
    if (place.map)
        job.Write(job.Name() + "_map.tga", WriteTga(PaintMap(place, *place.map)));
}

} // namespace kit
