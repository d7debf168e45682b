/*
 * Bakes the light of a place into one lightmap for each room. The Oven splits the pieces into
 * patches and puts the triangles that throw shadows into one tree for all rooms, so light and
 * shadow pass between them. Bake works out the direct light of each texel and then, from that, the
 * light that comes off other surfaces and the sky. BakeLight drops patches that nobody can see,
 * packs the rest, and has Store write the pixels and the places of the triangles' corners.
 */
#include "kit/rooms/Lightmaps.h"

#include "kit/Parallel.h"
#include "kit/rooms/Charts.h"

namespace kit::shapes {

namespace {

// In texels for each metre, for a piece without the trait `detail`.
constexpr float UsualDetail = 6;
constexpr float Lift = 0.006f; // rays start this far above their surface
// Rays that meet nothing within this distance count as reaching the sky. The moon's disc is placed
// this far away.
constexpr float Far = 200;
// The radius of its disc for each metre of distance: 12 m at 200 m, or about 3.4 degrees.
constexpr float MoonSize = 0.06f;
constexpr float ReflectedShare = 0.3f;
constexpr int BurialRays = 4;
constexpr int ShadowRays = 10;
constexpr int SkyRays = 40;
// A texel of full brightness doubles the texture.
constexpr float Brightest = 2;

// Light adds up in proportion to the square of what the screen shows.
Vec3 Energy(Vec3 colour) {
    // A brightness of 0.5 counts as 0.25. Sources are added up in this form, and Shown takes the
    // root again.
    return colour * colour;
}

// The point of that number among `count` that cover a disc of radius 1 evenly, turned by chance.
Vec2 OnDisc(int number, int count, uint32_t chance) {
    constexpr float GoldenAngle = 137.50776f;
    const float angle = Radians(static_cast<float>(number) * GoldenAngle + Fraction(chance) * 360);
    // The root gives each point the same share of the area. Of four points, the radii are 0.35,
    // 0.61, 0.79 and 0.94; they stay below 1, which the root in Above needs.
    const float radius = std::sqrt((static_cast<float>(number) + 0.5f) / static_cast<float>(count));
    return {radius * std::cos(angle), radius * std::sin(angle)};
}

Vec3 Beside(Vec3 direction, Vec2 offset) {
    const Vec3 side = Across(direction);
    return side * offset.x + Cross(direction, side) * offset.y;
}

// Directions are as dense as the light from them counts.
Vec3 Above(Vec3 normal, Vec2 onDisc) {
    // Lifting an even disc onto the dome crowds the directions around the normal by just the
    // factor of the slant. That's why Indirect takes a plain mean of its rays.
    return Beside(normal, onDisc) + normal * std::sqrt(1 - Dot(onDisc, onDisc));
}

bool FacesAway(const std::array<Vec3, 3>& corners, const Bounds& viewers) {
    const Vec3 normal = Unit(AreaNormal(corners));
    // Adds up to the height of the viewers' farthest corner along the normal. If even that corner
    // isn't in front of the triangle, nobody sees its front: a face at height 3 that looks up is
    // dropped for viewers between 1 and 2.
    const Vec3 best = Highest(viewers.min * normal, viewers.max * normal);
    return best.x + best.y + best.z <= Dot(normal, corners[0]);
}

// A chart on its way through the oven, with the number of its room and of its piece within that
// room. The lists hold one entry for each texel, row by row, and must stay equally long, as they
// share their indices. Around needs `open` to be filled.
struct Patch {
    Chart chart;
    size_t room, piece;
    std::vector<Texel> texels = {};
    std::vector<bool> open = {}; // not within another shape
    std::vector<Vec3> direct = {}, indirect = {};
    bool seen = false;

    // Calls `visit` with the open texels around one, itself included.
    template <class Visit>
    void Around(int index, Visit visit) const {
        const int x = index % chart.width, y = index / chart.width;
        for (int row = std::max(y - 1, 0); row <= std::min(y + 1, chart.height - 1); ++row)
            for (int column = std::max(x - 1, 0); column <= std::min(x + 1, chart.width - 1); ++column)
                if (open[row * chart.width + column])
                    visit(row * chart.width + column);
    }
};

// Must not outlive the lighting or the pieces it was given, as it keeps a reference to the one and
// its charts point to the others.
class Oven {
public:
    Oven(const std::vector<std::vector<const Piece*>>& rooms, const Lighting& lighting, const Bounds& viewers)
        : m_lighting(lighting) {
        for (size_t room = 0; room < rooms.size(); ++room)
            for (size_t piece = 0; piece < rooms[room].size(); ++piece)
                Add(*rooms[room][piece], room, piece, viewers);
        // Built once the triangles of all rooms are gathered.
        m_tree.emplace(m_casters);
    }

    std::vector<Patch> Bake() && {
        // The first pass must be through with all patches before the second starts, as Reflected
        // reads the direct light of others. Within a pass, each task writes to its own patch only.
        ParallelFor(m_patches.size(), [&](size_t i) { LightDirectly(m_patches[i]); });
        ParallelFor(m_patches.size(), [&](size_t i) { LightIndirectly(m_patches[i]); });
        return std::move(m_patches);
    }

private:
    static constexpr size_t NoPatch = SIZE_MAX;

    void Add(const Piece& piece, size_t room, size_t index, const Bounds& viewers) {
        const size_t first = m_casters.size();
        // With `shadow=0` a piece gets light, but rays pass through it, so it neither shades nor
        // reflects.
        const bool casts = piece.traits.Number("shadow", 1) != 0;
        std::vector<uint32_t> facing;
        for (uint32_t triangle = 0; triangle < piece.triangles.size(); ++triangle) {
            const auto corners = CornersOf(piece, piece.triangles[triangle]);
            if (!FacesAway(corners, viewers))
                facing.push_back(triangle);
            // Faces that nobody sees throw shadows too. As each triangle is added, its number plus
            // `first` finds it again below.
            if (casts)
                m_casters.push_back(corners);
        }
        // Triangles turned away from the viewers keep NoPatch, as no chart holds them.
        m_patchOfCaster.resize(m_casters.size(), NoPatch);
        for (Chart& chart : MakeCharts(piece, facing, piece.traits.Number("detail", UsualDetail))) {
            if (casts)
                for (const uint32_t triangle : chart.triangles)
                    m_patchOfCaster[first + triangle] = m_patches.size();
            m_patches.push_back({std::move(chart), room, index});
        }
    }

    // From within a shape, nearly all rays meet the back of a face.
    bool IsOpen(Vec3 position, Vec3 facing) const {
        int backs = 0;
        // Stops as soon as two rays have met no back, as the spot is open then whatever the others
        // meet. It takes three of the four to call it buried.
        for (int i = 0; i < BurialRays && backs >= i - 1; ++i) {
            const auto hit =
                m_tree->Nearest(position + facing * Lift, Above(facing, OnDisc(i, BurialRays, 0)), Far);
            backs += hit && hit->fromBehind;
        }
        return backs < BurialRays - 1;
    }

    // The share of a shining disc that is seen from the point.
    float Unshaded(Vec3 from, Vec3 middle, float radius, uint32_t chance) const {
        int clear = 0;
        // Rays go to points spread over the disc, so a half-covered lamp gives a soft shadow: 7
        // clear rays of 10 make 0.7. `chance` turns the pattern, so neighbouring texels don't
        // share the same steps.
        for (int i = 0; i < ShadowRays; ++i)
            clear += !m_tree->Blocks(
                from, middle + Beside(Unit(middle - from), OnDisc(i, ShadowRays, chance) * radius));
        return static_cast<float>(clear) / ShadowRays;
    }

    Vec3 Direct(const Texel& texel, uint32_t chance) const {
        // Lifted along the triangle's true normal, as the smoothed one may lean. The slant below
        // goes by the smoothed normal.
        const Vec3 from = texel.position + texel.facing * Lift;
        Vec3 sum;
        if (const float slant = Dot(texel.normal, m_lighting.towardsMoon);
            slant > 0 && m_lighting.moon != Vec3{})
            sum += Energy(m_lighting.moon) * slant *
                   Unshaded(from, from + m_lighting.towardsMoon * Far, MoonSize * Far, chance);
        for (const Lamp& lamp : m_lighting.lamps) {
            const Vec3 way = lamp.position - from;
            // `far` is the square of the distance as a share of the reach. Halfway it is 0.25, and
            // the falloff below is 0.75 cubed over 5, or about 0.08. Lamps out of reach or behind
            // the surface are left out before any rays are spent.
            const float far = Dot(way, way) / (lamp.reach * lamp.reach), slant = Dot(texel.normal, Unit(way));
            if (far >= 1 || slant <= 0)
                continue;
            // It halves at about a fifth of the reach, and fades out towards the end.
            const float falloff = (1 - far) * (1 - far) * (1 - far) / (1 + 16 * far);
            sum += Energy(lamp.colour) * (falloff * slant * Unshaded(from, lamp.position, lamp.size, chance));
        }
        return sum;
    }

    Vec3 Reflected(const RayTree::Hit& hit, Vec3 point) const {
        const size_t index = m_patchOfCaster[hit.triangle];
        // Backs of faces, and fronts that no viewer sees, give no light.
        if (hit.fromBehind || index == NoPatch)
            return {};
        const Patch& patch = m_patches[index];
        const Vec2 place = patch.chart.Locate(point);
        // The middles of texels lie at whole numbers, so adding a half before cutting off picks
        // the nearest one. Points on the rim may land just outside, hence the limits.
        const int x = std::clamp(static_cast<int>(place.x + 0.5f), 0, patch.chart.width - 1);
        const int y = std::clamp(static_cast<int>(place.y + 0.5f), 0, patch.chart.height - 1);
        // A few rays that find a small, bright spot would speckle the wall.
        return Lowest(patch.direct[y * patch.chart.width + x], {1.5f, 1.5f, 1.5f}) * ReflectedShare;
    }

    Vec3 Indirect(const Texel& texel, uint32_t chance) const {
        const Vec3 from = texel.position + texel.facing * Lift;
        Vec3 sum;
        // A ray that meets a surface brings its direct light only, so light bounces once. One that
        // escapes upwards takes the colour between horizon and zenith, and one that escapes
        // downwards a dimmed horizon, as if from ground far away.
        for (int i = 0; i < SkyRays; ++i) {
            const Vec3 direction = Above(texel.normal, OnDisc(i, SkyRays, chance));
            if (const auto hit = m_tree->Nearest(from, direction, Far))
                sum += Reflected(*hit, from + direction * hit->distance);
            else if (direction.z > 0)
                sum += Energy(Mix(m_lighting.horizon, m_lighting.sky, direction.z));
            else
                sum += Energy(m_lighting.horizon) * ReflectedShare;
        }
        return sum * (1.0f / SkyRays);
    }

    void LightDirectly(Patch& patch) const {
        const Piece& piece = *patch.chart.piece;
        patch.texels = TexelsOf(patch.chart);
        for (const Texel& texel : patch.texels) {
            // Texels that no triangle reads have no facing and are skipped before any rays are
            // spent.
            const bool open = texel.facing != Vec3{} && IsOpen(texel.position, texel.facing);
            // The size of `open` is the number of this texel, so `open` has to grow after this
            // line.
            patch.direct.push_back(open ? Direct(texel, Scramble(1, static_cast<uint32_t>(patch.open.size())))
                                        : Vec3{});
            patch.open.push_back(open);
            patch.seen |= open;
        }
        // A patch may have all its texels buried while the middle of a triangle still shows, so
        // the middles are tried as well.
        for (const uint32_t triangle : patch.chart.triangles) {
            const auto corners = CornersOf(piece, piece.triangles[triangle]);
            patch.seen = patch.seen || IsOpen(MiddleOf(corners), Unit(AreaNormal(corners)));
        }
    }

    void LightIndirectly(Patch& patch) const {
        // Buried texels get black, which keeps the list in step with the others.
        for (uint32_t i = 0; i < patch.texels.size(); ++i)
            patch.indirect.push_back(patch.open[i] ? Indirect(patch.texels[i], Scramble(2, i)) : Vec3{});
    }

    const Lighting& m_lighting;
    std::vector<Patch> m_patches;
    std::vector<std::array<Vec3, 3>> m_casters;
    // Goes in step with m_casters, and gives the index in m_patches or NoPatch.
    std::vector<size_t> m_patchOfCaster;
    std::optional<RayTree> m_tree;
};

// Evens out the chance of the rays. A texel within another shape takes the light of its open neighbours.
Vec3 Evened(const Patch& patch, int index, const std::vector<Vec3>& light, float ownWeight) {
    Vec3 sum;
    // Keeps a texel without open neighbours from dividing by zero; it stays black.
    float weights = 1e-6f;
    patch.Around(index, [&](int other) {
        // An open texel takes nothing from neighbours whose normal differs by more than about 26
        // degrees, so creases stay sharp. A buried one has no say in this and takes all that are
        // open.
        const bool alike =
            !patch.open[index] || Dot(patch.texels[other].normal, patch.texels[index].normal) > 0.9f;
        const float weight = other == index ? ownWeight : alike ? 1 : 0;
        sum += light[other] * weight;
        weights += weight;
    });
    return sum * (1 / weights);
}

// Light that is too bright keeps its hue, where clipping would turn amber into yellow.
Vec3 Shown(Vec3 energy, Vec3 tint) {
    constexpr float Knee = 0.7f;
    // Halved, as the texture is doubled by a full texel. An energy of 4 has the root 2 and gives
    // 1, which the knee below turns into 0.7 + 0.3 * tanh(1), or about 0.93. The result doesn't
    // pass 1, so it fits the byte in Store.
    const Vec3 colour =
        Vec3{std::sqrt(energy.x), std::sqrt(energy.y), std::sqrt(energy.z)} * tint * (1 / Brightest);
    const float peak = std::max({colour.x, colour.y, colour.z});
    return peak <= Knee ? colour
                        : colour * ((Knee + (1 - Knee) * std::tanh((peak - Knee) / (1 - Knee))) / peak);
}

Vec3 TintAt(const Values& traits, float height) {
    const Vec3 tint = traits.Vector("tint", {1, 1, 1});
    const Value* low = traits.Find("low");
    if (!low)
        return tint;
    const auto [from, to] = low->Pair();
    // Equal heights are refused too, as they would divide by zero below.
    if (from >= to)
        low->where.Fail("the lower height comes first");
    // 1 at the lower height and below, 0 at the upper one and above. Between 0 and 2, a height of
    // 1 gives 0.5, and squared a quarter of `low_tint`.
    const float left = std::clamp((to - height) / (to - from), 0.0f, 1.0f);
    return Mix(tint, traits.Vector("low_tint", tint), left * left);
}

void Store(const Patch& patch, Vec3 ambient, LitRoom& room) {
    const Chart& chart = patch.chart;
    Image& image = room.lightmap;
    // The piece's own glow and the ambient light are the same for each texel and need no evening
    // out.
    const Vec3 own = Energy(chart.piece->traits.Vector("glow", {})) + Energy(ambient);
    for (int i = 0; i < chart.width * chart.height; ++i) {
        const Vec3 tint = TintAt(chart.piece->traits, patch.texels[i].position.z);
        // Among eight like neighbours, a texel keeps 6 / 14 of its direct light, so the edges of
        // shadows stay, but only 1 / 9 of the indirect.
        const Vec3 colour =
            Shown(Evened(patch, i, patch.direct, 6) + Evened(patch, i, patch.indirect, 1) + own, tint);
        // Texel 6 of a chart 4 wide is in its row 1, column 2. With the chart at left 8, bottom 2
        // in an image 16 wide, that is 3 * 16 + 8 + 2 = 58.
        const size_t texel = (chart.bottom + i / chart.width) * image.width + chart.left + i % chart.width;
        // Blue comes first in the image.
        for (int channel = 0; channel < 3; ++channel)
            image.pixels[texel * 3 + channel] =
                static_cast<std::byte>(std::lround(colour[2 - channel] * 255));
    }
    for (const uint32_t triangle : chart.triangles) {
        const auto corners = CornersOf(*chart.piece, chart.piece->triangles[triangle]);
        // Triangles without a visible patch are left without places.
        auto& places = room.corners[patch.piece][triangle].emplace();
        for (size_t k = 0; k < 3; ++k) {
            // The half leads from the corner of a texel to its middle, which is where Locate
            // counts from.
            const Vec2 place = chart.Locate(corners[k]);
            places[k] = {(place.x + static_cast<float>(chart.left) + 0.5f) / image.width,
                         (place.y + static_cast<float>(chart.bottom) + 0.5f) / image.height};
        }
    }
}

} // namespace

std::vector<LitRoom> BakeLight(const std::vector<std::vector<const Piece*>>& rooms, const Lighting& lighting,
                               const Bounds& viewers) {
    auto patches = Oven(rooms, lighting, viewers).Bake();
    // Only now, as the oven finds patches by their index while it bakes, but before packing, so
    // that hidden ones take no room.
    std::erase_if(patches, [](const Patch& patch) { return !patch.seen; });

    std::vector<LitRoom> lit(rooms.size());
    for (size_t room = 0; room < rooms.size(); ++room) {
        // These point into `patches`, so that vector must not change from here on. Store reads the
        // places that Pack sets through them.
        std::vector<Chart*> charts;
        for (Patch& patch : patches)
            if (patch.room == room)
                charts.push_back(&patch.chart);
        const auto [width, height] = Pack(charts);
        lit[room].lightmap = {static_cast<uint16_t>(width), static_cast<uint16_t>(height), 24,
                              Bytes(width * height * 3)};
        // One entry for each triangle of each piece, even of those without patches, as Store finds
        // them by the numbers of piece and triangle.
        for (const Piece* piece : rooms[room])
            lit[room].corners.emplace_back(piece->triangles.size());
    }
    for (const Patch& patch : patches)
        Store(patch, lighting.ambient, lit[patch.room]);
    return lit;
}

} // namespace kit::shapes
