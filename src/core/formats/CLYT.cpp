/*
 * Turns the text of a room layout into lists of placed models and ties the result to a resource.
 * LoadLayout demands the resource and hands its bytes to ReadRoomLayout, which skips lines up to
 * "beginlayout" and then takes four sections in a fixed order. A section that fails makes the
 * whole layout fail. m_bLoaded notes that a demand is still to be released, which UnloadLayout
 * does.
 */
#include "core/formats/CLYT.h"

#include "core/base/CExoDebug.h"
#include "core/formats/TextLines.h"
#include "platform/ByteReader.h"

#include <cstdio>

namespace {

constexpr size_t LongestLine = 511;

bool ReadPlacedModel(const std::string& line, std::string& name, Vector& position) {
    char buffer[LongestLine + 1];
    // The width 511 leaves room for the closing NUL in the buffer, so it has to change together
    // with LongestLine.
    if (std::sscanf(line.c_str(), "%511s%f%f%f", buffer, &position.x, &position.y, &position.z) != 4)
        return false;
    name = buffer;
    return true;
}

// One count line, then as many models. The list grows as the lines arrive.
template <class T>
bool ReadSection(TextLines& lines, const char* countFormat, std::vector<T>& models) {
    std::string line, name;
    int count = 0;
    if (!lines.Next(line) || std::sscanf(line.c_str(), countFormat, &count) != 1)
        return false;
    // A count of zero or less reads no models and still succeeds.
    for (int i = 0; i < count; ++i) {
        Vector position;
        if (!lines.Next(line) || !ReadPlacedModel(line, name, position))
            return false;
        models.push_back({name.c_str(), position});
    }
    return true;
}

} // namespace

std::optional<RoomLayout> ReadRoomLayout(ByteReader text) {
    const auto whole = text.Text(text.Left());
    // The text ends at its first NUL; without one, find gives npos and substr takes everything.
    TextLines lines(whole.substr(0, whole.find('\0')), "\r\n", "\r\n", LongestLine);
    std::string line;
    do {
        if (!lines.Next(line))
            return std::nullopt;
    } while (line != "beginlayout");

    RoomLayout layout;
    if (!ReadSection(lines, " roomcount %d", layout.rooms) ||
        !ReadSection(lines, " trackcount %d", layout.tracks) ||
        !ReadSection(lines, " obstaclecount %d", layout.obstacles) ||
        !ReadSection(lines, " artplaceablecount %d", layout.artPlaceables))
        return std::nullopt;
    return layout;
}

int CLYT::LoadLayout(const CExoString& name) {
    UnloadLayout();
    SetResRef(name, 0);
    if (!m_resource || !m_resource->Demand())
        return 0;
    auto layout = ReadRoomLayout(ByteReader(m_resource->GetData(), m_resource->GetSize()));
    m_bLoaded = layout.has_value();
    if (!layout) {
        // An earlier layout doesn't survive a failed load. The demand is released here because
        // m_bLoaded is already false, so UnloadLayout would skip it.
        m_layout = {};
        m_resource->Release();
        CExoString message;
        message.Format("Error reading layout file %s.", name.CStr());
        CExoDebug::Warning(__LINE__, __FILE__, message.CStr());
        return 0;
    }
    m_layout = std::move(*layout);
    return 1;
}

void CLYT::UnloadLayout() {
    if (m_bLoaded)
        m_resource->Release();
    m_bLoaded = false;
}
