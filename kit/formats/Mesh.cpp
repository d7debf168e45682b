/*
 * Turns a textual description into triangle meshes, one part per material, and packs them into a
 * GFF. ParseMeshText first reads all lines into shapes, then hands them to a Mesher, which sweeps
 * a cross-section along an outline or a curve, joins the rows of vertices with AddGrid and appends
 * the repeated copies. Shapes of one material share a part, so indices count from the part's first
 * vertex, not the shape's. Vertical texture coordinates are set at the end, in Finish, since the
 * last TEXTURE line holds for the whole mesh.
 */
#include "kit/formats/Mesh.h"

#include "kit/SourceText.h"
#include "kit/formats/Gff.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <span>

namespace kit {

namespace {

constexpr float TwoPi = 2 * std::numbers::pi_v<float>;

using Point = std::array<float, 3>;

Point operator+(const Point& a, const Point& b) {
    return {a[0] + b[0], a[1] + b[1], a[2] + b[2]};
}
Point operator-(const Point& a, const Point& b) {
    return {a[0] - b[0], a[1] - b[1], a[2] - b[2]};
}
Point operator*(const Point& a, float factor) {
    return {a[0] * factor, a[1] * factor, a[2] * factor};
}
float Dot(const Point& a, const Point& b) {
    return a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
}
Point Cross(const Point& a, const Point& b) {
    return {a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]};
}
float Length(const Point& a) {
    return std::sqrt(Dot(a, a));
}
// A vector without length gives the x axis, so coinciding points don't lead to a division by zero.
Point Normal(const Point& a) {
    const float length = Length(a);
    return length > 0 ? a * (1 / length) : Point{1, 0, 0};
}

// A smooth curve through the points.
std::vector<Point> Curve(std::span<const Point> points, bool closed) {
    constexpr int Steps = 6;
    const int count = static_cast<int>(points.size());
    // A closed curve wraps around; an open one repeats its end points as the missing neighbours.
    const auto at = [&](int i) { return points[closed ? (i + count) % count : std::clamp(i, 0, count - 1)]; };
    std::vector<Point> curve;
    for (int i = 0; i < (closed ? count : count - 1); ++i) {
        const Point a = at(i - 1), b = at(i), c = at(i + 1), d = at(i + 2);
        for (int step = 0; step < Steps; ++step) {
            const float t = static_cast<float>(step) / Steps;
            // A Catmull-Rom spline: t = 0 gives b exactly, so the curve passes through the given
            // points.
            curve.push_back((b * 2 + (c - a) * t + (a * 2 - b * 5 + c * 4 - d) * (t * t) +
                             (b * 3 - a - c * 3 + d) * (t * t * t)) *
                            0.5F);
        }
    }
    // Each stretch stops at t = 5/6, so an open curve still lacks its end: three points give 2 * 6
    // + 1 = 13.
    if (!closed)
        curve.push_back(points.back());
    return curve;
}

// --- Outlines in a plane (x to the right, y up; walked with the outside on the right).

struct Edge {
    Point place;
    Point normal;
};

// Turns the direction of walking a quarter clockwise: going up, (0, 1), has its outside at (1, 0).
Point Outside(const Point& from, const Point& to) {
    return Normal({to[1] - from[1], from[0] - to[0], 0});
}

// Corners become narrow bevels, along which the normal turns, so that they catch the light. Points of a curve
// only share their normal.
std::vector<Edge> Bevel(std::span<const Point> points, bool closed, float width) {
    // About 32 degrees. The corners of a 12-sided section turn by 30 and are smoothed; those of an
    // 8-sided one turn by 45 and get a bevel.
    constexpr float CornerCosine = 0.85F;
    const int count = static_cast<int>(points.size());
    std::vector<Edge> edges;
    for (int i = 0; i < count; ++i) {
        const bool hasBefore = closed || i > 0, hasAfter = closed || i + 1 < count;
        const Point& here = points[i];
        const Point& before = points[(i + count - 1) % count];
        const Point& after = points[(i + 1) % count];
        // At an open end both normals come from the one side there is, so the ends aren't cut.
        const Point in = hasBefore ? Outside(before, here) : Outside(here, after);
        const Point out = hasAfter ? Outside(here, after) : in;
        if (Dot(in, out) > CornerCosine) {
            edges.push_back({here, Normal(in + out)});
            continue;
        }
        // With at most 45 percent taken from each end, the bevels of a short side can't meet: a
        // side of 0.02 with a width of 0.01 loses no more than 0.009 at either end.
        const float cut = std::min({width, Length(here - before) * 0.45F, Length(after - here) * 0.45F});
        edges.push_back({here - Normal(here - before) * cut, in});
        edges.push_back({here + Normal(after - here) * cut, out});
    }
    // The first edge stands twice, so that the texture's seam can have vertices with another u.
    if (closed)
        edges.push_back(edges.front());
    return edges;
}

// A polygon whose sides are 1 away from the middle.
std::vector<Edge> Section(int sides, float bevel) {
    constexpr int Round = 48;
    const int count = sides ? sides : Round;
    std::vector<Point> corners;
    for (int i = 0; i < count; ++i) {
        // The half step sets the sides, not the corners, square to the axes: with four sides the
        // radius is 1.414 and the corners are (1, 1), (-1, 1), (-1, -1) and (1, -1).
        const float angle = TwoPi * (static_cast<float>(i) + 0.5F) / static_cast<float>(count);
        const float radius = sides ? 1 / std::cos(TwoPi / 2 / static_cast<float>(count)) : 1;
        corners.push_back({std::cos(angle) * radius, std::sin(angle) * radius, 0});
    }
    return Bevel(corners, true, bevel);
}

// --- Shapes.

struct Repetition {
    int count = 1;
    float rise = 0;
    float turn = 0; // a part of a full turn
};

// Points into the lines that ParseMeshText has read, so it must not outlive them.
struct Shape {
    const SourceLine* line; // that began it
    std::string material;
    Repetition repeat;
    std::vector<Point> points;
};

// Collects the surfaces of the shapes, grouped by material. Finish moves the parts out, so it is
// called once, after the last Add.
class Mesher {
public:
    void Add(const Shape& shape) {
        const auto& kind = shape.line->Word(0);
        if (shape.points.size() < 2)
            shape.line->Fail("a shape needs two points at the least");
        // Marks where this shape's vertices begin; Repeat copies everything from there on.
        const size_t first = Part(shape).vertices.size();
        if (kind == "TURN")
            Turn(shape);
        else
            Draw(shape, kind == "RING");
        Repeat(shape, first);
        // The casts to uint16_t wrap beyond this, so the total is checked once the copies are in
        // as well.
        if (Part(shape).vertices.size() > 0xFFFF)
            shape.line->Fail("the material has too many vertices");
    }

    std::vector<MeshPart> Finish(float textureTop, float textureBottom) {
        // 0 at the upper edge and 1 at the lower: with 1.1 and -0.7, a height of 0.2 gives 0.9 /
        // 1.8 = 0.5.
        for (auto& part : m_parts)
            for (auto& vertex : part.vertices)
                vertex.texture[1] = (textureTop - vertex.position[1]) / (textureTop - textureBottom);
        return std::move(m_parts);
    }

private:
    // Adding a new material may move the parts in memory, so the reference holds only until then.
    MeshPart& Part(const Shape& shape) {
        const auto found = std::ranges::find(m_parts, shape.material, &MeshPart::material);
        return found != m_parts.end() ? *found : m_parts.emplace_back(shape.material);
    }

    static void AddVertex(MeshPart& part, const Point& place, const Point& normal, const Point& tangent,
                          float u) {
        auto& vertex = part.vertices.emplace_back();
        std::ranges::copy(place, vertex.position);
        std::ranges::copy(normal, vertex.normal);
        std::ranges::copy(tangent, vertex.tangent);
        vertex.texture[0] = u;
    }

    // Joins rows of vertices, the last ones of the part, to a surface.
    static void AddGrid(MeshPart& part, size_t rows, size_t columns) {
        const size_t first = part.vertices.size() - rows * columns;
        for (size_t row = 0; row + 1 < rows; ++row)
            for (size_t column = 0; column + 1 < columns; ++column) {
                const size_t corner = first + row * columns + column;
                // Two rows of three from vertex 0 begin with 0, 3, 1 and 1, 3, 4,
                // counter-clockwise seen from outside.
                for (const size_t index : {corner, corner + columns, corner + 1, corner + 1, corner + columns,
                                           corner + columns + 1})
                    part.indices.push_back(static_cast<uint16_t>(index));
            }
    }

    void Turn(const Shape& shape) {
        const auto& line = *shape.line;
        const bool curved = line.Word(1) == "CURVED";
        const int sides = static_cast<int>(line.Integer(curved ? 2 : 1, 0, 64));
        const float bevel = line.Float(curved ? 3 : 2);
        const auto outline = Bevel(curved ? Curve(shape.points, false) : shape.points, false, bevel);
        const float widest = std::ranges::max(shape.points, {}, [](auto& point) { return point[0]; })[0];
        // The section has a radius of 1 and is scaled by the distance from the axis, so the bevel
        // is divided by the widest distance: 0.01 at 0.34 becomes 0.029. Narrower rows get
        // narrower bevels.
        const auto section = Section(sides, bevel / std::max(widest, bevel));
        auto& part = Part(shape);
        for (const auto& [place, normal] : outline)
            for (size_t i = 0; i < section.size(); ++i) {
                const auto& side = section[i];
                const Point around{-side.normal[1], 0, side.normal[0]};
                // atan2 gives half a turn either way, so negative values move up by 1. The last
                // column repeats the first and also gets 1 more, so that u runs on over the seam
                // instead of jumping back: with four sides, from about 0.125 to 1.125.
                float u = std::atan2(side.place[1], side.place[0]) / TwoPi;
                u += u < 0 || i + 1 == section.size() ? 1 : 0;
                AddVertex(part, {side.place[0] * place[0], place[1], side.place[1] * place[0]},
                          Normal({side.normal[0] * normal[0], normal[1], side.normal[1] * normal[0]}), around,
                          u);
            }
        AddGrid(part, outline.size(), section.size());
    }

    // The cross-section doesn't twist along the line: its width stays perpendicular to the plane of axis and
    // line.
    void Draw(const Shape& shape, bool closed) {
        const auto& line = *shape.line;
        const int sides = static_cast<int>(line.Integer(1, 0, 64));
        // Halved, since the section's sides are 1 away from its middle.
        const float width = line.Float(2) / 2, depth = line.Float(3) / 2;
        constexpr float BevelShare = 0.3F;
        const auto section = Section(sides, BevelShare);
        auto path = Curve(shape.points, closed);
        // A ring ends on a copy of its first point. `start` is bound only after this, as push_back
        // can move the points.
        if (closed)
            path.push_back(path.front());
        const Point& start = path.front();
        Point across = Normal({-start[2], 0, start[0]});
        auto& part = Part(shape);
        const float firstU = std::atan2(start[2], start[0]) / TwoPi;
        for (size_t i = 0; i < path.size(); ++i) {
            // The first and last row of a ring are the same place, so both take the neighbours on
            // either side of the seam: of 19 points, numbers 17 and 1.
            const Point& before = path[i > 0 ? i - 1 : closed ? path.size() - 2 : 0];
            const Point& after = path[i + 1 < path.size() ? i + 1 : closed ? 1 : i];
            const Point along = Normal(after - before);
            // Carried over from the row before, less whatever part of it points along the line.
            across = Normal(across - along * Dot(across, along));
            // The order of the factors matters: swapped, the triangles of AddGrid would face
            // inwards.
            const Point out = Cross(across, along);
            // Normals of a stretched section scale the other way round, so width and depth swap:
            // halves of 0.02 and 0.01 turn a normal of (0.7, 0.7) towards (1, 2), nearer to the
            // broad face.
            for (const auto& [place, normal] : section)
                AddVertex(part, path[i] + across * (place[0] * width) + out * (place[1] * depth),
                          Normal(across * (normal[0] * depth) + out * (normal[1] * width)), along,
                          firstU + place[0] * width);
        }
        AddGrid(part, path.size(), section.size());
    }

    void Repeat(const Shape& shape, size_t first) {
        auto& part = Part(shape);
        // Copied, since the loops below append to the vectors these come from.
        const std::vector<MeshVertex> vertices(part.vertices.begin() + static_cast<ptrdiff_t>(first),
                                               part.vertices.end());
        // Earlier shapes use only indices below `first`, so this shape's begin at the first one
        // that isn't.
        const auto begin = std::ranges::find_if(part.indices, [&](uint16_t index) { return index >= first; });
        const std::vector<uint16_t> indices(begin, part.indices.end());
        for (int copy = 1; copy < shape.repeat.count; ++copy) {
            const float turn = static_cast<float>(copy) * shape.repeat.turn;
            const float cosine = std::cos(turn * TwoPi), sine = std::sin(turn * TwoPi);
            // With 20 vertices in the shape, index 105 becomes 145 in copy 2.
            for (const uint16_t index : indices)
                part.indices.push_back(static_cast<uint16_t>(index + copy * vertices.size()));
            for (MeshVertex vertex : vertices) {
                for (float* direction : {vertex.position, vertex.normal, vertex.tangent}) {
                    const float x = direction[0], z = direction[2];
                    direction[0] = x * cosine - z * sine;
                    direction[2] = x * sine + z * cosine;
                }
                vertex.position[1] += static_cast<float>(copy) * shape.repeat.rise;
                // The copies turn the way u grows, so the turn is added as it is.
                vertex.texture[0] += turn;
                part.vertices.push_back(vertex);
            }
        }
    }

    std::vector<MeshPart> m_parts;
};

// "REPEAT 8" gives a turn of 1/8 and no rise; "REPEAT 6 0.1 90" a rise of 0.1 and a turn of 90 /
// 360 = 0.25.
Repetition ReadRepetition(const SourceLine& line) {
    const int count = static_cast<int>(line.Integer(1, 1, 1000));
    if (line.words.size() == 2)
        return {count, 0, 1 / static_cast<float>(count)};
    return {count, line.Float(2), line.Float(3) / 360};
}

// A word added here needs a branch in Mesher::Add too, which draws anything but TURN as a sweep.
bool IsShape(const std::string& word) {
    return word == "TURN" || word == "BAR" || word == "RING";
}

} // namespace

std::vector<MeshPart> ParseMeshText(std::string_view text) {
    const auto lines = ReadSource(text);
    std::vector<Shape> shapes;
    std::string material;
    Repetition repeat;
    float textureTop = 1, textureBottom = 0;
    for (const auto& line : lines) {
        const auto& word = line.Word(0);
        if (word == "MATERIAL") {
            material = line.Word(1);
        } else if (word == "TEXTURE") {
            textureTop = line.Float(1);
            textureBottom = line.Float(2);
        } else if (word == "REPEAT") {
            repeat = ReadRepetition(line);
        } else if (IsShape(word)) {
            shapes.push_back({&line, material, repeat, {}});
            // A REPEAT counts for one shape only, while the material stays until the next
            // MATERIAL.
            repeat = {};
        } else if (shapes.empty()) {
            line.Fail("a point needs a shape before it");
        } else {
            const bool turned = shapes.back().line->Word(0) == "TURN";
            shapes.back().points.push_back({line.Float(0), line.Float(1), turned ? 0 : line.Float(2)});
        }
    }
    Mesher mesher;
    for (const auto& shape : shapes)
        mesher.Add(shape);
    return mesher.Finish(textureTop, textureBottom);
}

Bytes WriteMesh(const std::vector<MeshPart>& parts) {
    std::vector<GffStruct> list;
    // Vertices are stored as they lie in memory, 44 bytes each, so a change to MeshVertex changes
    // the format.
    for (const auto& part : parts)
        list.push_back(GffStruct(0)
                           .Name("Material", part.material)
                           .Void("Vertices", std::as_bytes(std::span(part.vertices)))
                           .Void("Indices", std::as_bytes(std::span(part.indices))));
    return WriteGff("MESH", GffStruct().List("Parts", std::move(list)));
}

} // namespace kit
