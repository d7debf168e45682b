/*
 * Builds the facets of each kind of shape from the settings and rows of its call. Most shapes
 * become a stack of rings that match one outline point by point; Tube shuts the ends with Cap and
 * joins the rings with Span. Sheets span a grid without caps, nets add their cells directly, and a
 * slab without depth is a single cap. Everything stays in the shape's own space, with z up.
 * Unrolled texture places are given only where the texture is to follow the surface.
 */
#include "kit/shapes/Shapes.h"

namespace kit::shapes {

namespace {

// Bounds the sides, the steps of a curve, the cells of a sheet in each direction and the points in
// a row of a net.
constexpr int MostSteps = 256;

using Facets = std::vector<Facet>;
using Ring = std::vector<Vec3>;
using Outline = std::vector<Vec2>;

// Spans facets from each row of points to the next. Seen from outside, points run to the right and rows
// upwards.
void Span(Facets& facets, const std::vector<Ring>& rows, bool unroll) {
    // There must be at least one row, and all of them need as many points as the first.
    const size_t columns = rows[0].size();
    // First the widest gap before each column and each row, over the whole surface. Taking the
    // widest gives all rows the same u, so that columns stay straight in the texture where a shape
    // narrows.
    std::vector<float> u(columns), v(rows.size());
    for (size_t r = 0; r < rows.size(); ++r)
        for (size_t c = 0; c < columns; ++c) {
            if (c > 0)
                u[c] = std::max(u[c], Length(rows[r][c] - rows[r][c - 1]));
            if (r > 0)
                v[r] = std::max(v[r], Length(rows[r][c] - rows[r - 1][c]));
        }
    // Adds the gaps up to distances from the start: 0, 2, 3 becomes 0, 2, 5.
    for (auto* lengths : {&u, &v})
        for (size_t i = 1; i < lengths->size(); ++i)
            (*lengths)[i] += (*lengths)[i - 1];

    // The two triangles of a cell as steps in row and column, split from its lower left to its
    // upper right corner. Both run counter-clockwise.
    constexpr size_t Halves[2][3][2] = {{{0, 0}, {0, 1}, {1, 1}}, {{0, 0}, {1, 1}, {1, 0}}};
    for (size_t r = 0; r + 1 < rows.size(); ++r)
        for (size_t c = 0; c + 1 < columns; ++c)
            for (const auto& half : Halves) {
                std::array<Vec3, 3> corners;
                std::array<Vec2, 3> unrolled;
                for (size_t k = 0; k < 3; ++k) {
                    corners[k] = rows[r + half[k][0]][c + half[k][1]];
                    unrolled[k] = {u[c + half[k][1]], v[r + half[k][0]]};
                }
                facets.push_back({corners, unroll ? std::optional(unrolled) : std::nullopt});
            }
}

// The ring must match the outline index by index, since the triangles are found in the outline and
// applied to the ring. The last cap keeps their order and faces up; the first one swaps two
// corners and faces down.
void Cap(Facets& facets, const Ring& ring, const Outline& outline, bool isLast) {
    for (const auto& [a, b, c] : Triangulate(outline))
        facets.push_back({{ring[a], ring[isLast ? b : c], ring[isLast ? c : b]}, {}});
}

// A tube through rings that all have the form of the outline, with both ends shut unless `open` is set.
Facets Tube(Call& call, std::vector<Ring> rings, const Outline& outline, bool unroll, bool capped = true) {
    if (rings.size() < 2)
        call.Source().Fail("at least two rows are needed");
    Facets facets;
    // `open` is read before `capped` is tested, so that the setting counts as taken for a closed
    // sweep too.
    if (call.Number("open", 0) == 0 && capped) {
        Cap(facets, rings.front(), outline, false);
        Cap(facets, rings.back(), outline, true);
    }
    // Repeating the first point lets Span close the gap between the last column and the first. It
    // also gives the seam a u of its own at each side: four points make five columns.
    for (Ring& ring : rings)
        ring.push_back(ring.front());
    Span(facets, rings, unroll);
    return facets;
}

// The rows below a shape. With `curve`, each step becomes that many along a smooth curve through them.
std::vector<Row> Curve(Call& call, std::vector<Row> rows, bool closed) {
    const int steps = call.Count("curve", 1, 1, MostSteps);
    const int count = static_cast<int>(rows.size());
    if (count < 2)
        call.Source().Fail("at least two rows are needed");
    std::vector<Row> curve;
    // Each row starts a stretch of `steps` points, except the last row of an open curve, which
    // stands alone. Three rows with 4 steps give 9 rows if open and 12 if closed.
    for (int i = 0; i < count; ++i)
        for (int step = 0; step < (closed || i + 1 < count ? steps : 1); ++step) {
            const float t = static_cast<float>(step) / static_cast<float>(steps);
            // Copying the row keeps its place in the source and its count of numbers. All rows
            // must have the same count, as the neighbours are read at the same index.
            Row& row = curve.emplace_back(rows[i]);
            for (size_t k = 0; k < row.numbers.size(); ++k) {
                const auto at = [&](int j) {
                    // A closed curve wraps around, while an open one repeats its end rows as the
                    // missing neighbours.
                    return rows[closed ? (j + count) % count : std::clamp(j, 0, count - 1)].numbers[k];
                };
                // A Catmull-Rom curve from b to c, which passes through every given row. It can
                // swing beyond them: 0, 2, 2, 0 gives 2.25 halfway between the two middle ones.
                const float a = at(i - 1), b = at(i), c = at(i + 1), d = at(i + 2);
                row.numbers[k] =
                    b + t * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a))) / 2;
            }
        }
    return curve;
}

// Insets and caps count on this direction. An outline without area has none and is refused.
Outline CounterClockwise(Outline outline, const SourcePlace& where) {
    if (SignedArea(outline) == 0)
        where.Fail("the outline encloses nothing");
    if (SignedArea(outline) < 0)
        std::ranges::reverse(outline);
    return outline;
}

// The cross-section of a loft or a sweep, about 1 from its middle.
Outline Section(Call& call, int usualSides) {
    Outline outline;
    // A section that is given replaces `sides` and `square`. They are not read then, so they don't
    // count as taken.
    if (call.Has("section")) {
        const auto numbers = call.Get("section").Numbers();
        if (numbers.size() % 2 != 0)
            call.Source().Fail("a section is made of pairs of numbers");
        for (size_t i = 0; i < numbers.size(); i += 2)
            outline.push_back({numbers[i], numbers[i + 1]});
        return CounterClockwise(outline, call.Source());
    }
    const int sides = call.Count("sides", usualSides, 3, MostSteps);
    // At 0 the points lie on a circle; at 1 the power is 0 and each coordinate is pushed out to 1
    // or -1, which makes a square. At 0.5, a coordinate of 0.707 becomes 0.841.
    const float power = 1 - call.Number("square", 0);
    const auto bulge = [&](float x) {
        // What is only a rounding error away from 0 must stay there, because a power near 0 would
        // throw it out to almost 1.
        return std::abs(x) < 1e-5f ? 0 : std::copysign(std::pow(std::abs(x), power), x);
    };
    for (int i = 0; i < sides; ++i) {
        // The half step puts a flat side at the bottom instead of a corner: four sides give -45,
        // 45, 135 and 225 degrees.
        const float angle = Radians(360 * (static_cast<float>(i) + 0.5f) / static_cast<float>(sides) - 90);
        outline.push_back({bulge(std::cos(angle)), bulge(std::sin(angle))});
    }
    return outline;
}

// The two axes carry the radii in their lengths as well as the directions. Points keep the order
// of the outline, as Cap needs.
Ring RingOf(const Outline& outline, Vec3 middle, Vec3 x = {1, 0, 0}, Vec3 y = {0, 1, 0}) {
    Ring ring;
    for (const Vec2& point : outline)
        ring.push_back(middle + x * point.x + y * point.y);
    return ring;
}

// Moves each side of a counter-clockwise outline inwards by the distance, and the corners along
// with them.
Outline Inset(const Outline& outline, float distance) {
    Outline inset;
    for (size_t i = 0, n = outline.size(); i < n; ++i) {
        const Vec2 in = Unit(outline[i] - outline[(i + n - 1) % n]),
                   out = Unit(outline[(i + 1) % n] - outline[i]);
        // The sum of both sides' normals, which point left and so inwards. At a right angle with
        // `in` along x and `out` along y this is (-1, 1), and the divisor is 1, so the corner
        // moves by the distance in both directions. The lower limit of 0.3 keeps sharp corners
        // from shooting far away.
        const Vec2 inwards{-in.y - out.y, in.x + out.x};
        inset.push_back(outline[i] + inwards * (distance / std::max(1 + Dot(in, out), 0.3f)));
    }
    return inset;
}

// An outline raised from one height to another, with a bevel at each end.
std::vector<Ring> Prism(const Outline& outline, float low, float high, float lowBevel, float highBevel) {
    // A bevel goes in as far as it goes up, so it slopes at 45 degrees. From 0 to 2 with bevels of
    // 0.5, the rings lie at 0, 0.5, 1.5 and 2, the outer two inset. They must rise, as Span
    // expects; without a bevel its extra ring is left out.
    std::vector<Ring> rings;
    if (lowBevel > 0)
        rings.push_back(RingOf(Inset(outline, lowBevel), Up * low));
    rings.push_back(RingOf(outline, Up * (low + lowBevel)));
    rings.push_back(RingOf(outline, Up * (high - highBevel)));
    if (highBevel > 0)
        rings.push_back(RingOf(Inset(outline, highBevel), Up * high));
    return rings;
}

Facets Block(Call& call) {
    const Vec3 size = call.Get("size").Vector(), bevel = call.Vector("bevel", {});
    if (std::min({size.x, size.y, size.z}) <= 0)
        call.Source().Fail("a block has a size above 0");
    // The block stands on height 0 with its middle above the origin. The x of the bevel cuts the
    // upright edges, y those at the top and z those at the bottom.
    const float x = size.x / 2, y = size.y / 2, b = bevel.x;
    // With a bevel each corner becomes two points. Without one the plain rectangle is used, as the
    // eight points would fall together in pairs.
    const Outline outline = b > 0 ? Outline{{b - x, -y}, {x - b, -y}, {x, b - y},  {x, y - b},
                                            {x - b, y},  {b - x, y},  {-x, y - b}, {-x, b - y}}
                                  : Outline{{-x, -y}, {x, -y}, {x, y}, {-x, y}};
    auto rings = Prism(outline, 0, size.z, bevel.z, bevel.y);
    const Vec2 taper = call.Has("taper") ? call.Get("taper").Pair() : Vec2{1, 1};
    // The taper grows with height, from none at the bottom to its full value at the top: 0.5
    // narrows the block to 0.75 halfway up. Heights stay as they are.
    for (Ring& ring : rings)
        for (Vec3& point : ring)
            point = point * Mix(Vec3{1, 1, 1}, Vec3{taper.x, taper.y, 1}, point.z / size.z);
    return Tube(call, rings, outline, false);
}

Outline ReadOutline(Call& call) {
    Outline outline;
    // Closed, so the last point leads back to the first without being repeated in the source.
    for (const Row& row : Curve(call, call.Rows(2, 2), true))
        outline.push_back({row.numbers[0], row.numbers[1]});
    return CounterClockwise(outline, call.Source());
}

Facets Slab(Call& call) {
    const Outline outline = ReadOutline(call);
    const float depth = call.Number("depth", 0);
    // The top stays at height 0 and the body hangs below it, with a bevel at the upper edge only.
    // Without a depth there is just the top face, and `bevel` and `open` are not read.
    if (depth > 0)
        return Tube(call, Prism(outline, -depth, 0, 0, call.Number("bevel", 0)), outline, false);
    Facets facets;
    Cap(facets, RingOf(outline, {}), outline, true);
    return facets;
}

Facets Extrude(Call& call) {
    const Outline outline = ReadOutline(call);
    const float half = call.Get("depth").Number() / 2, bevel = call.Number("bevel", 0);
    auto rings = Prism(outline, -half, half, bevel, bevel);
    for (Ring& ring : rings)
        for (Vec3& point : ring)
            point = {point.x, -point.z, point.y};
    return Tube(call, rings, outline, false);
}

Facets Turn(Call& call) {
    const Outline section = Section(call, 12);
    std::vector<Ring> rings;
    for (const Row& row : Curve(call, call.Rows(2, 2), false)) {
        // A curve can swing below 0 between its rows, and a negative radius would carry the ring
        // through its middle to the other side.
        const float radius = std::max(row.numbers[0], 0.0f);
        rings.push_back(RingOf(section, Up * row.numbers[1], {radius, 0, 0}, {0, radius, 0}));
    }
    // The rows keep their order, so those that run upwards give facets that face outwards. Caps
    // with radius 0 collapse and are dropped by Finish.
    return Tube(call, rings, section, true);
}

// The rows of a loft or a sweep: a point and two radii.
std::vector<Row> Sections(Call& call, bool closed) {
    auto rows = call.Rows(3, 5);
    const Vec2 radius = call.Has("radius") ? call.Get("radius").Pair() : Vec2{1, 1};
    for (Row& row : rows) {
        // Three numbers leave both radii at 1, a fourth is used for both, and five give each its
        // own. So a fourth of 0.5 with a `radius` of 2, 2 ends as 1 and 1. This comes before
        // Curve, which needs rows of equal length and smooths the radii as well.
        row.numbers.resize(5, row.numbers.size() == 3 ? 1 : row.numbers.back());
        row.numbers[3] *= radius.x;
        row.numbers[4] *= radius.y;
    }
    return Curve(call, rows, closed);
}

Vec3 Middle(const Row& row) {
    return {row.numbers[0], row.numbers[1], row.numbers[2]};
}

Facets Loft(Call& call) {
    const Outline section = Section(call, 12);
    auto rows = Sections(call, false);
    // Rings have to rise for the facets to face outwards, so a loft written from the top down is
    // turned over.
    if (Middle(rows.front()).z > Middle(rows.back()).z)
        std::ranges::reverse(rows);
    std::vector<Ring> rings;
    // The rings stay level however the path leans, unlike those of a sweep.
    for (const Row& row : rows)
        rings.push_back(RingOf(section, Middle(row), {row.numbers[3], 0, 0}, {0, row.numbers[4], 0}));
    return Tube(call, rings, section, true);
}

Facets Sweep(Call& call) {
    const Outline section = Section(call, 6);
    const bool closed = call.Number("closed", 0) != 0;
    const auto rows = Sections(call, closed);
    std::vector<Ring> rings;
    Vec3 side;
    for (size_t i = 0, n = rows.size(); i < n; ++i) {
        const Vec3 here = Middle(rows[i]);
        // The first ring of an open path has no way in and the last no way out. A zero there
        // leaves the other direction to decide alone.
        const Vec3 in = i > 0 || closed ? Unit(here - Middle(rows[(i + n - 1) % n])) : Vec3{};
        const Vec3 out = i + 1 < n || closed ? Unit(Middle(rows[(i + 1) % n]) - here) : Vec3{};
        const Vec3 along = Unit(in + out);
        // Carries the side of the ring before along and takes out only what points along the path,
        // so that the tube doesn't twist suddenly from ring to ring. Only the first ring picks a
        // side afresh.
        side = i == 0 ? Across(along) : Unit(side - along * Dot(side, along));
        rings.push_back(
            RingOf(section, here, side * rows[i].numbers[3], Cross(along, side) * rows[i].numbers[4]));
    }
    // Leads the tube back to its start. It has no ends then, so the caps are left out.
    if (closed)
        rings.push_back(rings.front());
    return Tube(call, rings, section, true, !closed);
}

Facets Sheet(Call& call) {
    const int columns = call.Count("columns", 1, 1, MostSteps), rows = call.Count("rows", 1, 1, MostSteps);
    // One more row of points than rows of cells, and likewise for columns.
    std::vector<Ring> points(rows + 1);
    Values variables;
    for (int r = 0; r <= rows; ++r)
        for (int c = 0; c <= columns; ++c) {
            // The `point` formula is evaluated once for each grid point, with u and v running from
            // 0 to 1. Four columns give u the values 0, 0.25, 0.5, 0.75 and 1.
            variables.Set("u", {{static_cast<float>(c) / static_cast<float>(columns)}, {}, call.Source()});
            variables.Set("v", {{static_cast<float>(r) / static_cast<float>(rows)}, {}, call.Source()});
            points[r].push_back(call.Get("point", variables).Vector());
        }
    Facets facets;
    Span(facets, points, true);
    if (call.Number("both", 0) != 0)
        for (size_t i = 0, front = facets.size(); i < front; ++i) {
            Facet back = facets[i];
            // Swapping two corners makes the copy face the other way, and their texture places
            // have to move with them.
            std::swap(back.corners[1], back.corners[2]);
            std::swap((*back.unrolled)[1], (*back.unrolled)[2]);
            facets.push_back(back);
        }
    return facets;
}

// The texture is spread by the numbers of rows and points, so that a picture can be painted cell by cell.
Facets Net(Call& call) {
    // Six numbers are two points, the fewest that make a cell.
    const std::vector<Row> rows = call.Rows(6, 3 * MostSteps);
    for (const Row& row : rows)
        if (row.numbers.size() % 3 != 0 || row.numbers.size() != rows[0].numbers.size())
            call.Source().Fail("all rows of a net have the same number of points, each with x, y and z");
    Facets facets;
    // A place is a column and a row in whole numbers. It serves both as the texture place and as
    // the index of the point, whose three numbers start at 3 times the column.
    const auto add = [&](std::array<Vec2, 3> places) {
        Facet& facet = facets.emplace_back();
        facet.unrolled = places;
        for (size_t k = 0; k < 3; ++k) {
            const float* point =
                &rows[static_cast<size_t>(places[k].y)].numbers[3 * static_cast<size_t>(places[k].x)];
            facet.corners[k] = {point[0], point[1], point[2]};
        }
    };
    // Each round fills the cell between this row and column and those before. A single row gives
    // no facets at all, which Finish refuses as a shape without surface.
    for (size_t row = 1; row < rows.size(); ++row)
        for (size_t column = 1; column < rows[0].numbers.size() / 3; ++column) {
            const float u = static_cast<float>(column), v = static_cast<float>(row);
            add({{{u - 1, v - 1}, {u, v - 1}, {u, v}}});
            add({{{u - 1, v - 1}, {u, v}, {u - 1, v}}});
        }
    return facets;
}

constexpr Shape Shapes[] = {{"block", Block}, {"slab", Slab},   {"extrude", Extrude}, {"turn", Turn},
                            {"loft", Loft},   {"sweep", Sweep}, {"sheet", Sheet},     {"net", Net}};

} // namespace

// The span points to a constant table, so it stays valid for the whole run.
std::span<const Shape> AllShapes() {
    return Shapes;
}

} // namespace kit::shapes
