/*
 * Writes a layout as text: four lists of models between a first and a last line, each under a
 * keyword with its count, which is written even when zero.
 */
#include "kit/formats/Layout.h"

#include <cstdio>

namespace kit {

Bytes WriteLayout(const Layout& layout, std::string_view lineEnd) {
    ByteWriter out;
    out.Text("beginlayout").Text(lineEnd);
    const std::pair<const char*, const std::vector<PlacedModel>&> sections[] = {
        {"roomcount", layout.rooms},
        {"trackcount", layout.tracks},
        {"obstaclecount", layout.obstacles},
        {"artplaceablecount", layout.artPlaceables},
    };
    for (const auto& [keyword, models] : sections) {
        out.Text("  ").Text(keyword).Text(" ").Text(std::to_string(models.size())).Text(lineEnd);
        for (const auto& model : models) {
            char position[128];
            // Nine significant digits are enough to read the same float back.
            std::snprintf(position, sizeof(position), " %.9g %.9g %.9g", model.x, model.y, model.z);
            out.Text("    ").Text(model.name).Text(position).Text(lineEnd);
        }
    }
    return out.Text("donelayout").Text(lineEnd).Take();
}

} // namespace kit
