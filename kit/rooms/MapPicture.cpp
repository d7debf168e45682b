// The map of a place, in the colours of the screens: pale ground within a bronze line, roofs and walls as
// dark outlines around it, and amber where lamps burn.

#include "kit/paint/Layer.h"
#include "kit/rooms/Charts.h"
#include "kit/rooms/Place.h"

#include <bit>

namespace kit {

namespace {

using Colour = Vec3;

constexpr int LongestSide = 2048;
constexpr int Fineness = 2; // samples for each texel, across and up
// Rays start at this height and run twice as far down, so surfaces between -500 and 500 can be
// found. Nothing lies below that range and cannot be mistaken for a real height.
constexpr float Sky = 500;
constexpr float Nothing = -1000;
constexpr float EdgeHeight = 0.12f; // a step of this height is drawn as a line
constexpr Colour Water{0.02f, 0.05f, 0.07f}, Built{0.06f, 0.12f, 0.15f}, Edge{0.13f, 0.25f, 0.28f};
constexpr Colour Ground{0.24f, 0.39f, 0.41f}, Bronze{0.72f, 0.56f, 0.31f}, Amber{0.30f, 0.16f, 0.02f};

using Triangles = std::vector<std::array<Vec3, 3>>;

class MapPainter {
public:
    // Both height fields are worked out once, here, so that At only has to look samples up. Pieces
    // with shadow=0 stay off the map, as lamps and moon ignore them too.
    MapPainter(const Place& place, const MapFrame& frame, int width, int height)
        : m_place(place)
        , m_frame(frame) {
        Triangles ground, built;
        for (const shapes::GroundFace& face : place.ground.faces)
            if (face.walkable)
                ground.push_back(face.corners);
        for (const Room& room : place.rooms)
            for (const shapes::Piece& piece : room.pieces)
                for (const shapes::Triangle& triangle : piece.triangles)
                    if (piece.traits.Number("shadow", 1) != 0)
                        built.push_back(CornersOf(piece, triangle));
        m_ground = HeightsOf(ground, width, height);
        m_built = HeightsOf(built, width, height);
    }

    Colour At(int x, int y) const {
        const bool isGround = m_ground.At(x, y) != Nothing;
        // Beside a sample without ground the bend comes to about a thousand, as 2 * 10 - 10 +
        // 1000, which no step within the ground reaches. The bare side bends the other way, so the
        // line lies wholly on the ground and is one texel wide.
        if (IsAtEdge(m_ground, x, y, Sky, Fineness))
            return Bronze;
        Colour colour = isGround ? Ground : m_built.At(x, y) != Nothing ? Built : Water;
        // Over ground, lines count only where what is built rises less than a metre above it. A
        // roof high over a floor therefore leaves the floor plain.
        if (IsAtEdge(m_built, x, y, EdgeHeight, 1) && (!isGround || m_built.At(x, y) < m_ground.At(x, y) + 1))
            colour = Edge;
        for (const shapes::Lamp& lamp : m_place.lighting.lamps) {
            // The glow falls to 37% at a fifth of the lamp's reach and to 0.2% at half of it.
            const float far = 5 * Length(lamp.position.Flat() - PlaceOf(x, y)) / lamp.reach;
            colour += Amber * std::exp(-far * far);
        }
        return colour;
    }

private:
    // A little off the middle of the sample, where no ray slips between two triangles.
    Vec2 PlaceOf(int x, int y) const {
        const Vec2 sample{static_cast<float>(x) + 0.513f, static_cast<float>(y) + 0.471f};
        return m_frame.low + sample * (1 / (m_frame.texelsPerMetre * Fineness));
    }

    paint::Channel HeightsOf(const Triangles& triangles, int width, int height) const {
        const shapes::RayTree tree(triangles);
        return paint::MakeChannel(width, height, [&](int x, int y) {
            const auto hit = tree.Nearest({PlaceOf(x, y).x, PlaceOf(x, y).y, Sky}, -Up, 2 * Sky);
            // A hit after 490 metres lies at height 10. Whatever is at or below the water level
            // counts as nothing, and so gets the colour of water.
            return hit && Sky - hit->distance > m_frame.waterLevel ? Sky - hit->distance : Nothing;
        });
    }

    // Even slopes have no edge, however steep they are.
    static bool IsAtEdge(const paint::Channel& heights, int x, int y, float step, int reach) {
        if (x < reach || y < reach || x + reach >= heights.width || y + reach >= heights.height)
            return false;
        // On a slope with heights 4, 5 and 6 this is 10 - 4 - 6 = 0. At the top of a step of 0.2
        // it is 0.2, and at its foot -0.2, so the line is drawn on the upper side alone.
        const auto bend = [&](int dx, int dy) {
            return 2 * heights.At(x, y) - heights.At(x - dx, y - dy) - heights.At(x + dx, y + dy);
        };
        return std::max(bend(reach, 0), bend(0, reach)) > step;
    }

    const Place& m_place;
    const MapFrame& m_frame;
    paint::Channel m_ground, m_built;
};

} // namespace

Image PaintMap(const Place& place, const MapFrame& frame) {
    const Vec2 size = (frame.high - frame.low) * frame.texelsPerMetre;
    // The range is tested first, because turning a negative or huge float into an unsigned number
    // is undefined. A frame of 64 metres with 8 texels each comes to 512 and passes.
    for (const float side : {size.x, size.y})
        if (side < 1 || side > LongestSide || !std::has_single_bit(static_cast<unsigned>(side)))
            throw std::invalid_argument("the sides of the map must come to powers of two");
    const auto width = static_cast<uint16_t>(size.x), height = static_cast<uint16_t>(size.y);
    const MapPainter painter(place, frame, width * Fineness, height * Fineness);

    Image image{width, height, 24, {}};
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            Colour sum;
            for (int i = 0; i < Fineness * Fineness; ++i)
                sum += painter.At(x * Fineness + i % Fineness, y * Fineness + i / Fineness);
            // Pixels are stored as blue, green, red. Several lamps can add up to more than 1, so
            // the mean is capped before it becomes a byte.
            for (const float channel : {sum.z, sum.y, sum.x})
                image.pixels.push_back(
                    static_cast<std::byte>(std::min(channel / (Fineness * Fineness), 1.0f) * 255));
        }
    return image;
}

} // namespace kit
