/*
 * Works out the functions that a formula of a painting calls by name. FindPattern gives an entry
 * of the table at the end, whose function takes whole layers and gives a new one. The functions
 * index their operands without counting them, so the caller must pass as many as the entry says.
 * Patterns with cells read them into a Grid first, which draws chance by seed and cell.
 */
#include "kit/paint/Patterns.h"

#include "kit/shapes/Space.h"

#include <stdexcept>

namespace kit::paint {

namespace {

using shapes::Fraction;
using shapes::Scramble;
using Operands = std::vector<Layer>;

// An index past the end takes the last channel, so a single number, 8, stands for 8 cells across
// and 8 up.
float Constant(const Layer& layer, size_t index = 0) {
    const Channel& channel = layer[std::min(index, layer.size() - 1)];
    if (channel.values.size() != 1)
        throw std::invalid_argument("counts and seeds are the same for the whole picture");
    return channel.values[0];
}

int Floor(float value) {
    return static_cast<int>(std::floor(value));
}

// In C++ the remainder of a negative value is negative, hence the second step: -1 with period 4
// gives -1, then 3.
int Wrap(int value, int period) {
    return (value % period + period) % period;
}

// Cells that repeat, each with chance of its own.
struct Grid {
    int across, up;
    uint32_t seed;

    explicit Grid(const Operands& operands)
        : across(static_cast<int>(Constant(operands[1], 0)))
        , up(static_cast<int>(Constant(operands[1], 1)))
        , seed(static_cast<uint32_t>(Floor(Constant(operands[3])))) {
        if (operands[0].size() != 2 || across < 1 || up < 1)
            throw std::invalid_argument("a pattern needs a place of two numbers, and at least one cell");
    }

    Vec2 Size() const { return {static_cast<float>(across), static_cast<float>(up)}; }
    // Cells beyond the edge share the number of the cell a whole picture away, which hides the
    // seam. With 4 across and 3 up, (5, -1) is column 1 of row 2, number 9.
    uint32_t Chance(int x, int y) const { return Scramble(seed, Wrap(y, up) * across + Wrap(x, across)); }
    float Draw(int x, int y, uint32_t which) const { return Fraction(Scramble(Chance(x, y), which)); }
};

// Each corner of the cell has a gradient by chance. Its dot product with the way from that corner
// is blended between the four, so the result is 0 at the corners themselves.
float NoiseAt(const Grid& grid, float u, float v) {
    const float x = u * grid.Size().x, y = v * grid.Size().y;
    const int left = Floor(x), bottom = Floor(y);
    const Vec2 within{x - static_cast<float>(left), y - static_cast<float>(bottom)};
    const auto corner = [&](int dx, int dy) {
        const uint32_t chance = grid.Chance(left + dx, bottom + dy);
        const Vec2 gradient{2 * Fraction(chance) - 1, 2 * Fraction(chance << 16) - 1};
        return Dot(gradient, within - Vec2{static_cast<float>(dx), static_cast<float>(dy)});
    };
    const auto ease = [](float t) { return t * t * t * (t * (6 * t - 15) + 10); };
    return Mix(Mix(corner(0, 0), corner(1, 0), ease(within.x)),
                       Mix(corner(0, 1), corner(1, 1), ease(within.x)), ease(within.y));
}

Layer Noise(const Operands& operands) {
    const Grid coarsest(operands);
    const int octaves = std::clamp(Floor(Constant(operands[2])), 1, 8);
    const auto noise = [&](float u, float v) {
        // A copy for each place, because the loop changes it. Doubling keeps a whole number of
        // cells in the picture, so finer octaves repeat too; their weights are 0.8, 0.44, 0.242
        // and so on.
        Grid grid = coarsest;
        float sum = 0.5f, weight = 0.8f;
        for (int i = 0; i < octaves; ++i, grid.across *= 2, grid.up *= 2, ++grid.seed, weight *= 0.55f)
            sum += NoiseAt(grid, u, v) * weight;
        return sum;
    };
    return {Combine(noise, operands[0][0], operands[0][1])};
}

Vec3 CourseAt(const Grid& grid, float uneven, Vec2 at) {
    // The cell whose joints, each moved by chance, lie around the place; and the distance from the nearer.
    const auto find = [](float place, auto joint) {
        // Starts one cell low, as the joint below the place may have moved above it. Joints must
        // stay in ascending order, which holds while `uneven` is at most 1: rows then move by up
        // to 0.25, columns by 0.4. Between joints at 1.1 and 2.2, place 2.1 is in cell 1.
        int cell = Floor(place) - 1;
        while (place >= joint(cell + 1))
            ++cell;
        return std::pair(cell, std::min(place - joint(cell), joint(cell + 1) - place));
    };
    const auto rows = find(at.y * grid.Size().y, [&](int y) {
        return static_cast<float>(y) + (grid.Draw(0, y, 0) - 0.5f) * uneven * 0.5f;
    });
    const int row = rows.first;
    // Odd rows are shifted by half a stone. `row` can be -1, for which `row & 1` still gives 1.
    const float shift = static_cast<float>(row & 1) / 2 + grid.Draw(0, row, 1) * uneven * 0.5f;
    const auto [column, sideways] = find(at.x * grid.Size().x + shift, [&](int x) {
        return static_cast<float>(x) + (grid.Draw(x, row, 2) - 0.5f) * uneven * 0.8f;
    });
    // The two distances are joined softly, which rounds the corners.
    const float a = sideways / grid.Size().x, b = rows.second / grid.Size().y;
    // Nearly the smaller distance where the two differ much; where both are 0.1 it is about 0.079.
    // The tiny addend avoids 0 / 0 where joints cross.
    return {a * b / (std::cbrt(a * a * a + b * b * b) + 1e-9f), grid.Draw(column, row, 3),
            grid.Draw(column, row, 4)};
}

Vec3 PebbleAt(const Grid& grid, float uneven, Vec2 at) {
    const Vec2 place{at.x * grid.Size().x, at.y * grid.Size().y};
    float nearest = 1e9f, second = 1e9f;
    Vec3 result;
    for (int y = Floor(place.y) - 1; y <= Floor(place.y) + 1; ++y)
        for (int x = Floor(place.x) - 1; x <= Floor(place.x) + 1; ++x) {
            const Vec2 middle{static_cast<float>(x) + 0.5f + (grid.Draw(x, y, 0) - 0.5f) * uneven,
                              static_cast<float>(y) + 0.5f + (grid.Draw(x, y, 1) - 0.5f) * uneven};
            const float distance = Length(middle - place);
            // Must come before `nearest` changes, since a new nearest hands its old distance down
            // to `second`. Distances 0.9, 0.4 and 0.6 end as 0.4 and 0.6.
            second = std::min(second, std::max(distance, nearest));
            if (distance < nearest) {
                nearest = distance;
                result = {0, grid.Draw(x, y, 3), grid.Draw(x, y, 4)};
            }
        }
    result.x = (second - nearest) / 2 / grid.Size().x;
    return result;
}

// Works `StoneAt` out anew for each of its three numbers. As a template parameter it lets Stones
// fit the table's plain function pointer.
template <Vec3 (*StoneAt)(const Grid&, float, Vec2)>
Layer Stones(const Operands& operands) {
    const Grid grid(operands);
    const float uneven = std::clamp(Constant(operands[2]), 0.0f, 1.0f);
    Layer layer;
    for (int k = 0; k < 3; ++k)
        layer.push_back(Combine(
            [&](float u, float v) {
                return StoneAt(grid, uneven, {u, v})[k];
            },
            operands[0][0], operands[0][1]));
    return layer;
}

Layer Chance(const Operands& operands) {
    const auto draw = [](float number, float seed) { return Fraction(Scramble(Floor(seed), Floor(number))); };
    return {Combine(draw, operands[0][0], operands[1][0])};
}

float Wrapped(const Channel& channel, int x, int y) {
    return channel.At(Wrap(x, channel.width), Wrap(y, channel.height));
}

// The two neighbours lie two texels apart and a texel is 1 / width, so their difference times
// width / 2 is the rise over the whole picture: 0.02 at 256 texels gives 2.56.
Layer Slope(const Operands& operands) {
    const Channel& height = operands[0][0];
    const auto along = [&](int dx, int dy, int texels) {
        return MakeChannel(height.width, height.height, [&](int x, int y) {
            return (Wrapped(height, x + dx, y + dy) - Wrapped(height, x - dx, y - dy)) *
                   static_cast<float>(texels) / 2;
        });
    };
    return {along(1, 0, height.width), along(0, 1, height.height)};
}

// Two passes, up and then across, need fewer reads than a square. For reach 2 the weights are 1,
// 2, 3, 2, 1, whose sum 9 is (reach + 1) squared; reach 0 changes nothing.
Layer Blur(const Operands& operands) {
    const int reach = std::clamp(Floor(Constant(operands[1])), 0, 64);
    Layer layer = operands[0];
    for (Channel& channel : layer)
        for (const int across : {0, 1})
            channel = MakeChannel(channel.width, channel.height, [&](int x, int y) {
                float sum = 0;
                for (int i = -reach; i <= reach; ++i)
                    sum += Wrapped(channel, x + i * across, y + i * (1 - across)) *
                           static_cast<float>(reach + 1 - std::abs(i));
                return sum / static_cast<float>((reach + 1) * (reach + 1));
            });
    return layer;
}

Layer DotProduct(const Operands& operands) {
    if (operands[0].size() != operands[1].size())
        throw std::invalid_argument("dot takes two lists of one length");
    Channel sum;
    for (size_t k = 0; k < operands[0].size(); ++k)
        sum =
            Combine([](float s, float a, float b) { return s + a * b; }, sum, operands[0][k], operands[1][k]);
    return {sum};
}

Layer UnitLength(const Operands& operands) {
    Layer layer = operands[0];
    // Taken before the loop, which overwrites the channels it is made of. The tiny addend below
    // keeps a list of zeros at zero.
    const Channel square = DotProduct({layer, layer})[0];
    for (Channel& channel : layer)
        channel =
            Combine([](float value, float s) { return value / std::sqrt(s + 1e-20f); }, channel, square);
    return layer;
}

Layer Angle(const Operands& operands) {
    return {Combine([](float x, float y) { return std::atan2(y, x) / Radians(1); }, operands[0][0],
                    operands[1][0])};
}

Layer Magnitude(const Operands& operands) {
    return {
        Combine([](float square) { return std::sqrt(square); }, DotProduct({operands[0], operands[0]})[0])};
}

// Alpha 0 leaves the colour below, alpha 1 replaces it. The result has no alpha, so it can lie
// below another drawing.
Layer Over(const Operands& operands) {
    const Layer &below = operands[0], &above = operands[1];
    if (below.size() != 3 || above.size() != 4)
        throw std::invalid_argument("over takes a colour, and a colour with alpha");
    Layer layer;
    for (size_t k = 0; k < 3; ++k)
        layer.push_back(Combine(Mix<float>, below[k], above[k], above[3]));
    return layer;
}

Layer Opacity(const Operands& operands) {
    return {operands[0].back()};
}

constexpr Pattern Patterns[] = {
    {"noise", 4, Noise},
    {"courses", 4, Stones<CourseAt>},
    {"pebbles", 4, Stones<PebbleAt>},
    {"chance", 2, Chance},
    {"slope", 1, Slope},
    {"blur", 2, Blur},
    {"dot", 2, DotProduct},
    {"unit", 1, UnitLength},
    {"angle", 2, Angle},
    {"length", 1, Magnitude},
    {"over", 2, Over},
    {"opacity", 1, Opacity},
};

} // namespace

// Null for a name that isn't in the table; otherwise a pointer that stays valid while the program
// runs.
const Pattern* FindPattern(std::string_view name) {
    const auto found = std::ranges::find(Patterns, name, &Pattern::name);
    return found == std::end(Patterns) ? nullptr : found;
}

} // namespace kit::paint
