#pragma once

#include <filesystem>

// The sample game's baked files, as they lie in its archive.
std::filesystem::path SampleFiles();

// Where tests leave pictures for people to look at.
std::filesystem::path PicturesFolder();
