/*
 * Turns the facets of a shape into a piece with shared vertices that stands in its final place.
 * Facets are placed, dented and rid of slivers first, then corners get normals, then textures, and
 * at last equal corners are merged. That order matters: normals and flat textures are worked out
 * from the placed positions, and merging compares position, normal and texture together.
 */
#include "kit/shapes/Shapes.h"

namespace kit::shapes {

namespace {

// In degrees, for shapes without a `smooth` trait.
constexpr float UsualCrease = 35;
// Compared with the length of a cross product, which is twice the area of the triangle.
constexpr float SmallestArea = 1e-9f;

struct Face {
    std::array<Vertex, 3> corners;
    Vec3 normal;
    bool unrolled;
};

// The same for all corners at one spot, so that the shape stays shut.
Vec3 Dent(Vec3 point, const Frame& frame) {
    // The frame's origin goes into the hash too, so that copies of a shape at different places get
    // different dents.
    uint32_t chance = 0;
    for (const Vec3& seed : {point, frame.origin})
        for (const int32_t step : SpotOf(seed))
            chance = Scramble(chance, static_cast<uint32_t>(step));
    // A fraction of 0.25 becomes -0.5, so that dents go both ways.
    const auto draw = [&](uint32_t axis) { return 2 * Fraction(Scramble(chance, axis)) - 1; };
    return {draw(0), draw(1), draw(2)};
}

std::vector<Face> PlaceFacets(const std::vector<Facet>& facets, const Frame& frame, float rough) {
    // The mean scale of the frame: axes of length 2, 4 and 1 at right angles give the cube root of
    // 8, which is 2. Unrolled coordinates were measured before placing and have to grow with the
    // shape.
    const float scale = std::cbrt(std::abs(Dot(Cross(frame.x, frame.y), frame.z)));
    std::vector<Face> faces;
    for (const Facet& facet : facets) {
        Face face{{}, {}, facet.unrolled.has_value()};
        for (size_t k = 0; k < 3; ++k) {
            face.corners[k].position = frame.Point(facet.corners[k]) + Dent(facet.corners[k], frame) * rough;
            face.corners[k].texture = face.unrolled ? (*facet.unrolled)[k] * scale : Vec2{};
        }
        auto& [a, b, c] = face.corners;
        // A mirroring frame turns the winding around. Swapping whole vertices restores it and
        // keeps each texture place with its corner.
        if (frame.Mirrors())
            std::swap(b, c);
        const Vec3 normal = Cross(b.position - a.position, c.position - a.position);
        face.normal = Unit(normal);
        // Drops triangles that have collapsed, such as those around a tip where a turned shape has
        // radius 0.
        if (Length(normal) > SmallestArea)
            faces.push_back(face);
    }
    return faces;
}

// A corner gets the mean normal of the faces at its spot that no crease parts from its own.
void SetNormals(std::vector<Face>& faces, float crease) {
    struct Share {
        Vec3 normal;
        float angle;
    };
    // Each face adds its normal with the angle it has at the corner as weight. A square side then
    // counts the same at its corners, whether one triangle brings 90 degrees or two bring 45 each.
    std::map<Spot, std::vector<Share>> shares;
    for (const Face& face : faces)
        for (size_t k = 0; k < 3; ++k) {
            const Vec3 here = face.corners[k].position;
            const float cosine = Dot(Unit(face.corners[(k + 1) % 3].position - here),
                                     Unit(face.corners[(k + 2) % 3].position - here));
            // The upper limit keeps the angle of a needle above 0, so that it still has some
            // weight, and both limits keep rounding errors out of acos.
            shares[SpotOf(here)].push_back({face.normal, std::acos(std::clamp(cosine, -1.0f, 0.9999f))});
        }
    // The cosine falls as the angle grows, so a dot product of at least this means an angle within
    // the crease. With 35 degrees the limit is about 0.82. At least 1 degree is kept, so that
    // faces in one plane blend even at a crease of 0.
    const float least = std::cos(Radians(std::clamp(crease, 1.0f, 170.0f)));
    for (Face& face : faces)
        for (Vertex& corner : face.corners) {
            for (const Share& share : shares[SpotOf(corner.position)])
                if (Dot(share.normal, face.normal) >= least)
                    corner.normal += share.normal * share.angle;
            corner.normal = Unit(corner.normal);
        }
}

// The texture's v runs along the grain. It is measured from the world's origin, so neighbours continue it.
void LayTextureFlat(Face& face, const Frame& frame, const Value* grain) {
    const std::string axis = grain ? grain->Word() : "z";
    if (axis != "x" && axis != "y" && axis != "z")
        grain->where.Fail("\"grain\" is x, y or z");
    Vec3 along = Unit(axis == "x" ? frame.x : axis == "y" ? frame.y : frame.z);
    // A grain that points nearly straight out of the face leaves no usable direction within it, so
    // another axis takes its place.
    if (std::abs(Dot(along, face.normal)) > 0.95f)
        along = Unit(axis == "y" ? frame.z : frame.y);

    // Bevels and dented faces take the plane of the side that they nearly are.
    Vec3 facing = face.normal;
    for (const Vec3& side : {Unit(frame.x), Unit(frame.y), Unit(frame.z)})
        if (std::abs(Dot(side, face.normal)) > 0.95f)
            facing = side * std::copysign(1.0f, Dot(side, face.normal));
    // Takes from the grain what lies in the plane. For a side facing -y with v upwards, u becomes
    // +x, which is to the right for someone looking at it.
    const Vec3 v = Unit(along - facing * Dot(along, facing)), u = Cross(v, facing);
    for (Vertex& corner : face.corners)
        corner.texture = {Dot(corner.position, u), Dot(corner.position, v)};
}

// Stretches the shape over a rectangle of the texture: its unrolled faces together, and its flat ones
// together.
void Fit(std::vector<Face>& faces, const Value& fit) {
    const auto& r = fit.Numbers();
    if (r.size() != 4)
        fit.where.Fail("\"fit\" is left, bottom, right, top");
    // Indexed by `unrolled`: flat faces use box 0, unrolled ones box 1, and each group fills the
    // whole rectangle by itself.
    std::array<Bounds, 2> boxes;
    for (const Face& face : faces)
        for (const Vertex& corner : face.corners)
            boxes[face.unrolled].Add({corner.texture.x, corner.texture.y, 0});
    for (Face& face : faces)
        for (Vertex& corner : face.corners) {
            const Bounds& box = boxes[face.unrolled];
            const Vec2 offset = corner.texture - box.min.Flat();
            corner.texture = {Mix(r[0], r[2], offset.x / box.Size().x),
                              Mix(r[1], r[3], offset.y / box.Size().y)};
        }
}

void SetTextures(std::vector<Face>& faces, const Frame& frame, const Values& traits) {
    for (Face& face : faces)
        if (!face.unrolled)
            LayTextureFlat(face, frame, traits.Find("grain"));
    // With `fit`, a `tile` has no effect.
    if (const Value* fit = traits.Find("fit"))
        return Fit(faces, *fit);

    const Value* given = traits.Find("tile");
    const Vec2 tile = given ? given->Pair() : Vec2{1, 1};
    // The default is 1 by 1, so a zero can only come from a given tile and `given` is not null
    // here.
    if (tile.x == 0 || tile.y == 0)
        given->where.Fail("a tile has a size");
    for (Face& face : faces)
        for (Vertex& corner : face.corners)
            corner.texture = {corner.texture.x / tile.x, corner.texture.y / tile.y};
}

} // namespace

Piece Finish(const std::vector<Facet>& facets, const Frame& frame, Values traits, const SourcePlace& where) {
    auto faces = PlaceFacets(facets, frame, traits.Number("rough", 0));
    if (faces.empty())
        where.Fail("the shape has no surface");
    SetNormals(faces, traits.Number("smooth", UsualCrease));
    SetTextures(faces, frame, traits);

    Piece piece{{}, {}, std::move(traits), where};
    // Corners share a vertex only if position, normal and texture all agree, so a sharp edge keeps
    // separate vertices for its two sides. Normals are shrunk to a tenth first, which lets
    // slightly different ones fall together more easily.
    std::map<std::array<Spot, 3>, uint32_t> known;
    for (const Face& face : faces) {
        Triangle& triangle = piece.triangles.emplace_back();
        for (size_t k = 0; k < 3; ++k) {
            const auto& [position, normal, texture] = face.corners[k];
            const std::array key{SpotOf(position), SpotOf(normal * 0.1f), SpotOf({texture.x, texture.y, 0})};
            // The number offered is that of the next vertex. It is kept only if the key is new;
            // otherwise the entry holds the earlier one.
            const auto [entry, isNew] = known.emplace(key, static_cast<uint32_t>(piece.vertices.size()));
            if (isNew)
                piece.vertices.push_back(face.corners[k]);
            triangle[k] = entry->second;
        }
    }
    return piece;
}

} // namespace kit::shapes
