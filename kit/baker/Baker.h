#pragma once

// Makes a game's data out of a folder of sources that people can read and edit.
//
// The ending of a source's name chooses its compiler (kit/baker/Compilers.cpp); a file without one goes into
// the data as it is. What comes of a source goes to the same folder of the data as the source lies in. A file
// `contents.txt` at the top sends folders elsewhere, and must then name all top folders:
//
//     quay      data/quay.bif      a folder of the sources, and its place in the data
//     quay/map  data/quay.rim      a folder in it that goes its own way
//     texts     .
//     movies    -                  not a part of this data
//
// A folder of the data that is named like a container (.bif, .mod, .rim) becomes that container, with all
// files below it as its resources, and the key table `chitin.key` lists all BIF files. Names come out in
// lower case.

#include "kit/Bytes.h"

#include <filesystem>
#include <functional>
#include <map>

namespace kit {

using BakedFiles = std::map<std::string, Bytes>; // by path, with '/'

struct BakeOptions {
    // Where baked sources are kept for the next time. Without it, everything is baked.
    std::filesystem::path cacheFolder;
    // Must differ whenever a compiler has changed: what other versions left in the cache isn't used.
    std::string version;
    // Direct3D shader assembly into byte code. The system's own assembler does this, which the kit can't
    // reach.
    std::function<Bytes(const std::string& text)> assembleShader;
    // Folders of sources that these build on, and that are baked by themselves. Their sources can be read,
    // unless an earlier one has the same file name, and references aren't checked. When the new sources may
    // hold texts, the talk tables are made anew, with all texts.
    std::vector<std::filesystem::path> foundations;
    // Hears of each source that is compiled and not taken from the cache, on any thread.
    std::function<void(const std::string& path)> onCompile = [](const std::string&) {};
};

// Throws std::invalid_argument for sources that are malformed or refer to nothing, and for a file or resource
// that is made twice. It tells the first mistake of each file and all names that lead nowhere, with their
// places, each on a line of its own.
BakedFiles Bake(const std::filesystem::path& sources, const BakeOptions& options = {});

} // namespace kit
