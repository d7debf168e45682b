// Bakes a folder of sources (kit/baker/Baker.h tells how it is laid out) into a game's data:
//
//     bake SOURCES data/           a folder of files
//     bake SOURCES sample.obb      one packed archive

#include "kit/baker/Baker.h"
#include "kit/formats/Archive.h"
#include "kit/tools/Media.h"

#include <cstdio>
#include <fstream>

namespace {

void WriteFile(const std::filesystem::path& path, const kit::Bytes& bytes) {
    if (path.has_parent_path())
        std::filesystem::create_directories(path.parent_path());
    std::ofstream out(path, std::ios::binary);
    out.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    out.close();
    if (!out)
        throw std::runtime_error(path.string() + " can't be written");
}

void WriteTarget(const std::filesystem::path& target, kit::BakedFiles files) {
    if (target.extension() != ".obb") {
        for (const auto& [path, bytes] : files)
            WriteFile(target / path, bytes);
        return;
    }
    std::vector<kit::ArchivedFile> archived;
    for (auto& [path, bytes] : files)
        archived.push_back({path, std::move(bytes)});
    WriteFile(target, kit::WriteArchive(archived));
}

} // namespace

int main(int argc, char** argv) try {
    if (argc != 3) {
        std::fprintf(stderr,
                     "usage: bake SOURCES TARGET    (a folder, or an archive when it ends in .obb)\n");
        return 2;
    }
    WriteTarget(argv[2], kit::Bake(argv[1], kit::CompileMedia));
} catch (const std::exception& error) {
    std::fprintf(stderr, "bake: %s\n", error.what());
    return 1;
}
