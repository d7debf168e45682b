#pragma once

#include <string>

class Model;

// All that a model means, a fact to a line, with numbers rounded to hundredths. It doesn't depend on the
// order of vertices and faces, or on how they are stored. The vertices must be unpacked (VertexOpt=0).
std::string Describe(Model& model);
