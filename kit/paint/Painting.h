#pragma once

// Works out the formulas of one picture, for all of its texels at once.
//
// Formulas are those of the shape language, without chance. A name stands for another formula, which is
// worked out when it is first needed, so their order doesn't matter. Patterns.h lists further functions;
// besides,
//
//     drawing("file.svg", at)    red, green, blue and alpha of a drawing; it is clear beyond 0 and 1

#include "kit/formats/Image.h"
#include "kit/paint/Layer.h"
#include "kit/shapes/Statement.h"

#include <functional>
#include <map>
#include <set>

namespace kit::paint {

struct Definition {
    const shapes::Formula* formula;
    SourcePlace where;
};

using Definitions = std::map<std::string, Definition>;

class Painting {
public:
    using DrawingFinder = std::function<const Image&(const std::string& path, const SourcePlace& where)>;

    // The picture gives the names u, v and at, with v = 0 at its bottom.
    Painting(int width, int height, const Definitions& definitions, DrawingFinder findDrawing);

    // Makes the picture a face of a cube, and gives the name `way`: the direction in which each texel lies.
    void SetCubeFace(int face);

    // Of `colour`, and of `alpha` where that is defined.
    Image Paint(const SourcePlace& where);

private:
    const Layer& Find(const std::string& name, const SourcePlace& where);
    Layer Evaluate(const shapes::Formula& formula, const SourcePlace& where);
    Layer Call(const shapes::Formula& call, const SourcePlace& where);

    int m_width, m_height;
    const Definitions& m_definitions;
    DrawingFinder m_findDrawing;
    std::map<std::string, Layer> m_known;
    std::set<std::string> m_begun;
};

} // namespace kit::paint
