/*
 * Packs named contents into one archive: a header, a table of the files, then their contents.
 */
#include "kit/formats/SaveArchive.h"

#include <zlib.h>

namespace kit {

Bytes WriteSaveArchive(const std::map<std::string, std::string>& contentsByName) {
    constexpr uint32_t Version = 1;
    ByteWriter out;
    out.Text("SAC ").U32(Version).U32(contentsByName.size());
    for (const auto& [name, contents] : contentsByName) {
        const std::string checked = name + contents;
        out.U16(name.size()).Text(name).U32(contents.size());
        out.U32(crc32_z(0, reinterpret_cast<const Bytef*>(checked.data()), checked.size()));
    }
    // The table holds no offsets, so the contents must follow in the order of the same map.
    for (const auto& [name, contents] : contentsByName)
        out.Text(contents);
    return out.Take();
}

} // namespace kit
