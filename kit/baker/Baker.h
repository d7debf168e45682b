#pragma once

// Makes a game's data out of a folder of sources that people can read and edit.
//
// The folder is laid out like the data. Two rules turn the one into the other:
//
// - A folder named like a container becomes that container, with all files below it as its resources:
//   `data/quay-a.rim/`, `data/loadscreens.mod/`, `tables.bif/`. The key table `chitin.key` lists all BIF
//   files.
// - A file with one of these endings behind its real extension is compiled from its readable form.
//   Every other file (2DA tables, layouts, INI files, shaders) is taken as it is.
//
//       startup.ncs.txt          assembler text              kit/formats/Script.h
//       dialog.tlk.txt           number, text, sound         kit/formats/TalkTable.h
//       dialogf.tlk.txt          only what differs for female characters
//       dialog.tlk_touch.txt     number, replacing text      the same
//       chinal.ltr.txt           names to learn from, any number on a line
//       mara.cre.txt, ...        a tree of fields            kit/formats/Gff.h
//       lamp.gff.mesh            shapes                      kit/formats/Mesh.h
//       quay.tga.svg             a drawing                   a MediaCompiler
//       opening.mkv.film         a film                      a MediaCompiler
//
// Names come out in lower case. Hidden files, notes (`.md`) and drawings for films (`lamps.svg`) stay out.

#include "kit/Bytes.h"

#include <filesystem>
#include <functional>
#include <map>

namespace kit {

using BakedFiles = std::map<std::string, Bytes>; // by path, with '/'

// Makes the file of a drawing or a film out of its source, with programs that are made for it.
using MediaCompiler = std::function<Bytes(const std::filesystem::path& source)>;

// Throws std::invalid_argument, naming the file and the line, for a source that can't be compiled. Without a
// compiler for them, drawings and films are left out.
BakedFiles Bake(const std::filesystem::path& sources, const MediaCompiler& compileMedia = {});

} // namespace kit
