#include "kit/baker/Baker.h"

#include "kit/Resource.h"
#include "kit/SourceText.h"
#include "kit/formats/Containers.h"
#include "kit/formats/Gff.h"
#include "kit/formats/LetterTable.h"
#include "kit/formats/Mesh.h"
#include "kit/formats/Script.h"
#include "kit/formats/TalkTable.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <set>
#include <stdexcept>

namespace kit {

namespace {

namespace fs = std::filesystem;

constexpr std::string_view CONTAINERS[] = {".bif", ".mod", ".rim"};

std::string ReadFile(const fs::path& path) {
    std::ifstream in(path, std::ios::binary);
    std::string text{std::istreambuf_iterator<char>(in), {}};
    if (!in)
        throw std::invalid_argument("it can't be read");
    return text;
}

Bytes CompileReplacements(const std::string& source) {
    std::map<uint32_t, std::string> texts;
    for (const auto& [number, entry] : ParseTalkText(source))
        texts[number] = entry.text;
    return WriteReplacementTexts(texts);
}

Bytes CompileNames(const std::string& source) {
    std::vector<std::string> names;
    for (const auto& line : ReadSource(source))
        for (const auto& word : line.words)
            names.push_back(word.text);
    return LearnNames(names).Write();
}

// The talk table for female characters need only tell where it differs.
Bytes CompileTalkTable(const fs::path& file, const std::string& source) {
    auto entries = ParseTalkText(source);
    std::string name = file.filename().string();
    if (const size_t end = name.find('.'); end > 0 && name[end - 1] == 'f') {
        const auto male = file.parent_path() / name.erase(end - 1, 1);
        if (fs::exists(male))
            entries.merge(ParseTalkText(ReadFile(male)));
    }
    return WriteTalkTable(entries);
}

// How a file gets into the data.
enum class Form { AsItIs, Text, Mesh, Media };

Form FormOf(const fs::path& path) {
    const auto real = path.stem().extension().string();
    const auto form = path.extension();
    if (real.empty())
        return Form::AsItIs;
    if (form == ".svg" || form == ".film")
        return Form::Media;
    if (form == ".mesh")
        return Form::Mesh;
    const bool isCompiled = ResourceType(real.substr(1)) != 0xFFFF || real.starts_with(".tlk_");
    return form == ".txt" && isCompiled ? Form::Text : Form::AsItIs;
}

Bytes Compile(const fs::path& file, const std::string& extension, const std::string& source) {
    if (extension == ".ncs")
        return AssembleScript(source);
    if (extension == ".tlk")
        return CompileTalkTable(file, source);
    if (extension.starts_with(".tlk_"))
        return CompileReplacements(source);
    if (extension == ".ltr")
        return CompileNames(source);
    const auto gff = ParseGffText(source);
    return WriteGff(gff.fileType, gff.top);
}

bool StaysOut(const fs::path& path) {
    return path.extension() == ".md" || (path.extension() == ".svg" && !path.stem().has_extension());
}

// All files that belong in the data, in an order that doesn't depend on the machine.
std::set<fs::path> FindSources(const fs::path& folder) {
    std::set<fs::path> paths;
    for (auto entry = fs::recursive_directory_iterator(folder); entry != fs::recursive_directory_iterator();
         ++entry) {
        const auto name = entry->path().filename().string();
        if (name.starts_with('.'))
            entry.disable_recursion_pending();
        else if (entry->is_regular_file() && !StaysOut(entry->path()))
            paths.insert(entry->path().lexically_relative(folder));
    }
    return paths;
}

// The part of the path that names a container, or nothing.
std::string ContainerOf(const fs::path& path) {
    fs::path container;
    for (const auto& part : path.parent_path()) {
        container /= part;
        if (std::ranges::count(CONTAINERS, part.extension().string()))
            return container.string();
    }
    return {};
}

void AddContainers(BakedFiles& files, const std::map<std::string, Resources>& containers) {
    std::vector<BifFile> bifs;
    for (const auto& [path, resources] : containers) {
        if (path.ends_with(".bif")) {
            std::string name = path;
            std::ranges::replace(name, '/', '\\');
            bifs.push_back({name, resources});
            files[path] = WriteBif(resources);
        } else {
            files[path] = path.ends_with(".rim") ? WriteResourceImage(resources) : WriteModule(resources);
        }
    }
    if (!bifs.empty())
        files["chitin.key"] = WriteKeyTable(bifs);
}

Bytes BakeFile(const fs::path& source, const fs::path& path, const MediaCompiler& compileMedia) {
    switch (FormOf(path)) {
    case Form::Media:
        return compileMedia(source);
    case Form::Mesh:
        return WriteMesh(ParseMeshText(ReadFile(source)));
    case Form::Text:
        return Compile(source, path.stem().extension().string(), ReadFile(source));
    default:
        return ToBytes(ReadFile(source));
    }
}

} // namespace

BakedFiles Bake(const fs::path& sources, const MediaCompiler& compileMedia) {
    BakedFiles files;
    std::map<std::string, Resources> containers;
    for (const auto& source : FindSources(sources)) {
        fs::path path = LowerCase(source.generic_string());
        if (FormOf(path) == Form::Media && !compileMedia)
            continue;
        try {
            Bytes data = BakeFile(sources / source, path, compileMedia);
            if (FormOf(path) != Form::AsItIs)
                path.replace_extension();
            if (const auto container = ContainerOf(path); !container.empty())
                containers[container].emplace_back(path.filename().string(), std::move(data));
            else
                files[path.string()] = std::move(data);
        } catch (const std::invalid_argument& error) {
            throw std::invalid_argument((sources / source).string() + ": " + error.what());
        }
    }
    AddContainers(files, containers);
    return files;
}

} // namespace kit
