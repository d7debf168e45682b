// The two texts that describe the rooms of an area.
//
// A layout (.lyt) has the counted sections "roomcount N" and "trackcount N", whose lines are "name x y z".
// A visibility text (.vis) has blocks of "room N" followed by N names: the rooms that are visible from that
// room or, after a line "[adjacent]", those that one can walk to. Other lines are ignored in both.

#include "engine/scene/Scene.h"

#include "engine/resources/Parse.h"
#include "engine/resources/ZypResources.h"
#include "engine/scene/CZypRoom.h"
#include "platform/text/Ascii.h"

#include <cstdio>
#include <optional>

namespace {

constexpr size_t MaxPathLength = 255;

struct Placement {
    std::string name;
    Vector position{};
};

// Nothing for a line without a usable name or place. Missing coordinates are 0.
std::optional<Placement> ReadPlacement(const char* line) {
    Placement placement{std::string(NextWord(line))};
    Vector& position = placement.position;
    std::sscanf(line, "%f%f%f", &position.x, &position.y, &position.z);
    if (placement.name.empty() || placement.name.size() > CZypRoom::MaxNameLength ||
        !std::isfinite(magnitudesqr(position)))
        return std::nullopt;
    return placement;
}

// One counted section of a layout.
class LayoutSection {
public:
    explicit LayoutSection(std::string_view keyword)
        : m_keyword(keyword) {}

    // Every line of the text passes through here. The section's own lines give their entry.
    std::optional<Placement> Read(const char* line) {
        std::optional<Placement> entry;
        if (m_pending > 0) {
            --m_pending;
            entry = ReadPlacement(line);
        }
        if (EqualsIgnoringCase(NextWord(line), m_keyword))
            Parse(line, m_pending);
        return entry;
    }

private:
    std::string_view m_keyword;
    int m_pending = 0;
};

} // namespace

int Scene::SpawnRooms(const char* name) {
    ScopedResource layout(ZypResGet(name, ".lyt"));
    if (!layout)
        return 0;

    LayoutSection rooms("roomcount"), tracks("trackcount");
    while (const char* line = ZypResGetNextLine(layout.get())) {
        if (const std::optional<Placement> room = rooms.Read(line))
            SpawnRoom(room->name.c_str(), room->position, {});
        if (const std::optional<Placement> track = tracks.Read(line))
            SpawnTrack(track->name.c_str(), track->position);
    }
    layout.reset();

    LoadVisibility(name);
    return m_rooms.count;
}

void Scene::SpawnTrack(const char* name, const Vector& position) {
    if (CZypObject* object = NewCZypObject(name, name)) {
        m_trackObjects.Add(object);
        AddObject(object);
        object->SetPosition(position);
    }
}

int Scene::LoadVisibility(const char* name) {
    ClearVisibility();
    ClearWalkability();
    const ScopedResource text(ZypResGet(name, ".vis"));
    if (!text)
        return 0;

    auto link = &Scene::SetVisibility;
    CZypRoom* room = nullptr; // The room whose block is being read.
    int pending = 0;
    while (const char* line = ZypResGetNextLine(text.get())) {
        const std::string word(NextWord(line));
        if (room && pending > 0) {
            --pending;
            if (CZypRoom* other = FindRoom(word.c_str()))
                (this->*link)(room, other, true);
            continue;
        }
        if (EqualsIgnoringCase(word, "[adjacent]"))
            link = &Scene::SetWalkability;
        room = FindRoom(word.c_str());
        pending = FloatToInt(std::strtol(line, nullptr, 10));
    }
    return 1;
}

int Scene::SaveVisibility(const char* directory, const char* name) {
    const std::string path = std::string(directory && *directory ? directory : ".") + "/" + name + ".VIS";
    FILE* file = path.size() <= MaxPathLength ? std::fopen(path.c_str(), "w") : nullptr;
    if (!file)
        return 0;

    std::string text;
    for (const CZypRoom* room : m_rooms) {
        text += room->m_name + " " + std::to_string(room->m_visibleRooms.count) + "\n";
        for (const CZypRoom* visible : room->m_visibleRooms)
            text += "  " + visible->m_name + "\n";
    }
    const bool written = std::fwrite(text.data(), 1, text.size(), file) == text.size();
    return std::fclose(file) == 0 && written;
}
