#pragma once

// Shared sources are found by their file's name alone, in whichever folder they lie.

#include "kit/baker/Compiler.h"
#include "kit/shapes/Builder.h"

namespace kit {

// Refuses a name that no file has, or that two have.
Source FindSource(Job& job, const std::string& fileName, const SourcePlace& namedAt);

// For a builder: `use NAME` reads NAME.parts.
shapes::Builder::Finder PartsFinder(Job& job);

} // namespace kit
