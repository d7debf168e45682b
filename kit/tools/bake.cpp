// Bakes a folder of sources (kit/baker/Baker.h tells how it is laid out) into a game's data:
//
//     bake SOURCES data/           a folder of files
//     bake SOURCES sample.obb      one packed archive
//
// A third argument names the folder in which baked sources are kept for the next time. Any further ones name
// folders of sources that these build on.

#include "direct3d/shaders/Assembler.h"
#include "kit/Files.h"
#include "kit/SourceText.h"
#include "kit/baker/Baker.h"
#include "kit/baker/Cache.h"
#include "kit/formats/Archive.h"

#include <cstdio>
#include <sstream>

namespace {

namespace fs = std::filesystem;

constexpr uintmax_t CacheSize = 1'000'000'000;

kit::Bytes AssembleShader(const std::string& text) {
    ID3DXBuffer* buffer = D3DShader_Assemble(text.c_str());
    const auto* code = static_cast<const std::byte*>(buffer->GetBufferPointer());
    kit::Bytes bytes(code, code + buffer->GetBufferSize());
    buffer->Release();
    return bytes;
}

void WriteArchive(const fs::path& target, kit::BakedFiles files) {
    std::vector<kit::ArchivedFile> archived;
    for (auto& [path, bytes] : files)
        archived.push_back({path, std::move(bytes)});
    kit::WriteFile(target, kit::ToText(kit::WriteArchive(archived)));
}

// Only a folder that an earlier run has marked as its own is emptied.
void WriteFolder(const fs::path& target, const kit::BakedFiles& files) {
    const fs::path mark = target / ".baked";
    if (fs::exists(mark))
        fs::remove_all(target);
    if (!fs::exists(target))
        kit::WriteFile(mark, "");
    for (const auto& [path, bytes] : files)
        kit::WriteFile(target / path, kit::ToText(bytes));
}

// Complaints count paths from the top of the sources. A terminal or an editor finds a file by its whole path.
std::string WithWholePaths(const std::string& complaints, const fs::path& sources) {
    std::string result;
    std::istringstream lines(complaints);
    for (std::string line; std::getline(lines, line);) {
        const fs::path file = sources / line.substr(0, line.find(':'));
        if (fs::exists(file))
            result += (sources / "").lexically_normal().string();
        result += line + '\n';
    }
    return result;
}

} // namespace

int main(int argc, char** argv) try {
    if (argc < 3) {
        std::fprintf(stderr, "usage: bake SOURCES TARGET [CACHE [FOUNDATION ...]]    (TARGET is an archive "
                             "when it ends in .obb)\n");
        return 2;
    }
    const kit::BakeOptions options{
        .cacheFolder = argc > 3 ? argv[3] : "",
        .version = kit::Digest(kit::ReadFile("/proc/self/exe").value()),
        .assembleShader = AssembleShader,
        .foundations = {argv + std::min(argc, 4), argv + argc},
    };
    auto files = kit::Bake(argv[1], options);
    if (const fs::path target = argv[2]; target.extension() == ".obb")
        WriteArchive(target, std::move(files));
    else
        WriteFolder(target, files);
    kit::Cache(options.cacheFolder).Trim(CacheSize);
} catch (const kit::SourceError& error) {
    std::fputs(WithWholePaths(error.what(), argv[1]).c_str(), stderr);
    return 1;
} catch (const std::exception& error) {
    std::fprintf(stderr, "bake: %s\n", error.what());
    return 1;
}
