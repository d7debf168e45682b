#pragma once

// Finding and reading the files of sounds and banks, which lie outside the resource manager.

#include <optional>
#include <string>
#include <vector>

// The folders whose files take the place of the game's own, the most important first.
std::vector<std::string> OverrideFolders();

// The path is one that the game uses, so the file may lie in an archive. Nothing when it can't be opened.
std::optional<std::string> ReadSoundFile(const std::string& path);
