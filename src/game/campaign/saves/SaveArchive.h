#pragma once

// "save.sac": the files of the working folder in one, with checksums. kit/formats/SaveArchive.h describes it.
//
// An archive may come from another computer. Whatever the reader accepts is whole, and has only plain file
// names, each once.

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

inline constexpr size_t LargestSaveArchive = 512 << 20;

struct ArchivedFile {
    std::string name;
    std::span<const std::byte> contents; // borrowed
};

// Whether the name stands for one file directly in a folder, on any system.
bool IsArchivableName(const std::string& name);
// Nothing for files that the reader wouldn't accept. Names are stored in lower case.
std::optional<std::vector<std::byte>> PackSaveArchive(std::span<const ArchivedFile> files);
// The files lie in the bytes of the archive.
std::optional<std::vector<ArchivedFile>> ReadSaveArchive(std::span<const std::byte> archive);
