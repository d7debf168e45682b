// The cylinder and the sphere with which collision shapes and lights are shown.

#include "engine/backend/D3DRender.h"

#include "engine/backend/SharedPools.h"
#include "engine/textures/CZypTexture.h"

using namespace Zyphra;

namespace {

using Triangles = std::vector<Vector>;

// Its radius is 1, and it reaches from z = 0 to z = 1.
Triangles UnitCylinder() {
    // Six sides and six slices of two triangles each make 6 * 6 * 6 = 216 vertices. The ends stay
    // open.
    constexpr int Sides = 6;
    constexpr int Slices = 6;
    const auto corner = [](int side, int slice) {
        // The remainder turns side 6 back into side 0, so the last side ends on exactly the points
        // where the first begins. Side 1 lies a sixth of a turn further on.
        const float angle = 2 * HalfTurn * static_cast<float>(side % Sides) / Sides;
        return Vector{std::sin(angle), std::cos(angle), static_cast<float>(slice) / Slices};
    };
    Triangles triangles;
    for (int slice = 0; slice < Slices; slice++) {
        for (int side = 0; side < Sides; side++) {
            const Vector a = corner(side, slice), b = corner(side, slice + 1);
            const Vector c = corner(side + 1, slice), d = corner(side + 1, slice + 1);
            // The two triangles of a square share the edge from b to c.
            triangles.insert(triangles.end(), {a, b, c, c, b, d});
        }
    }
    return triangles;
}

// A cube whose faces are divided into squares and then pushed out to the radius 1.
Triangles UnitSphere() {
    // Six faces of 3 by 3 squares, with six vertices a square, make 324 vertices.
    constexpr int Squares = 3;
    constexpr struct {
        Vector normal, across, along;
    } Faces[] = {{zaxis, xaxis, yaxis},  {-zaxis, xaxis, yaxis}, {xaxis, yaxis, zaxis},
                 {-xaxis, yaxis, zaxis}, {yaxis, xaxis, zaxis},  {-yaxis, xaxis, zaxis}};
    Triangles triangles;
    for (const auto& face : Faces) {
        const auto corner = [&](int row, int column) {
            // Steps 0 to 3 become about -0.5, -0.17, 0.17 and 0.5, so the face is centred on its
            // normal.
            const auto place = [](int step) { return static_cast<float>(step) / Squares - 0.5f; };
            // The point lies on a cube of side 1 around the origin. Normalizing moves it to
            // distance 1 and keeps its direction, so neighbouring faces still meet at their edges.
            return normalize(face.normal * 0.5f + face.across * place(row) + face.along * place(column));
        };
        for (int row = 0; row < Squares; row++) {
            for (int column = 0; column < Squares; column++) {
                const Vector a = corner(row, column), b = corner(row, column + 1);
                const Vector c = corner(row + 1, column), d = corner(row + 1, column + 1);
                triangles.insert(triangles.end(), {a, b, c, b, c, d});
            }
        }
    }
    return triangles;
}

// Draws under the current matrix, and leaves the fill and cull modes as they were.
void DrawShape(uint32_t& pool, const Triangles& shape, const Vector& color, D3DFILLMODE fill) {
    // The pool is passed by reference, so the token that EnsurePool leaves in it serves the next
    // call as well. The vertices are written anew for each draw, since the colour is part of them.
    const auto count = static_cast<uint32_t>(shape.size());
    if (!EnsurePool(pool, VertexPool, count * sizeof(RenderVertexVC), UsageDynamicWriteOnly, VertexFormatVC))
        return;
    auto* vertices = static_cast<RenderVertexVC*>(D3DRender::LockPool(pool, 0, 0, D3DLOCK_DISCARD));
    for (const Vector& position : shape)
        *vertices++ = {position, PackColor(color, 1)};
    D3DRender::UnlockPool(pool);

    IDirect3DDevice9& device = *D3DRender::cm_lpd3dDevice;
    // Solid is what gets put back if the device does not answer the query.
    DWORD formerFill = D3DFILL_SOLID;
    device.GetRenderState(D3DRS_FILLMODE, &formerFill);
    device.SetRenderState(D3DRS_FILLMODE, fill);
    // Without culling the winding of the triangles does not matter, and the inside of the open
    // cylinder shows too.
    const ScopedRenderState culling(D3DRS_CULLMODE, D3DCULL_NONE);
    device.SetPixelShader(D3DRender::cm_hPassv0PixelShader);
    ZypTextureGetNULL()->Bind();
    // The pixel shader, texture and blend mode set here stay in force after the draw.
    D3DRender::SetBlendMode(BlendSrcAlpha, BlendInvSrcAlpha);

    D3DRender::RenderObjectsVC(PrimitiveTriangles, pool, static_cast<int>(count));
    device.SetRenderState(D3DRS_FILLMODE, formerFill);
}

// Turns the current matrix so that the shape's z axis points along direction, which must have
// length 1. For the direction (1, 0, 0) the axis is y and the angle a quarter turn.
void TurnZAxisOnto(const Vector& direction) {
    constexpr float Parallel = 0.00001f;
    // Along z no turn is needed, and the cross product would be too short to normalize.
    if (std::abs(1 - direction.z) <= Parallel)
        return;
    const Vector axis = normalize(cross(zaxis, direction));
    // Rounding can push z slightly below -1, where acos has no result.
    const float angle = std::acos(std::max(direction.z, -1.0f));
    D3DRender::Rotate(axis, angle);
    const Vector turnedX = Quaternion(axis, angle) * xaxis;
    // This second turn runs about the shape's own length, so it changes where the sides face but
    // not where the axis points.
    D3DRender::Rotate(zaxis, std::atan2(turnedX.y, turnedX.x));
}

} // namespace

void D3DRender::DrawCylinder(float radius, const Vector& from, const Vector& to, const Vector& color,
                             ZyphraFillModes fill) {
    // The shape is built on the first call and reused. Radius and length come in through the
    // matrix.
    static const Triangles cylinder = UnitCylinder();
    PushCurrentMatrix();
    // Starting from the identity keeps the caller's current matrix out of the placement.
    // PopCurrentMatrix brings it back.
    LoadIdentity();
    Translate(from);
    TurnZAxisOnto(normalize(to - from));
    // The steps act on a vertex in reverse: it is scaled, then turned, then moved. From (0, 0, 0)
    // to (0, 0, 5) with radius 2, the scale is (2, 2, 5) and no turn takes place.
    Scale(radius, radius, magnitude(to - from));
    DrawShape(g_sharedPools.m_nCylinderToken, cylinder, color,
              fill == FillWireframe ? D3DFILL_WIREFRAME : D3DFILL_SOLID);
    PopCurrentMatrix();
}

void D3DRender::DrawSphere(float radius, const Vector& centre, const Vector& color, ZyphraFillModes fill) {
    static const Triangles sphere = UnitSphere();
    PushCurrentMatrix();
    LoadIdentity();
    Translate(centre);
    Scale(radius, radius, radius);
    // The fill mode indexes the table unchecked here, whereas DrawCylinder treats whatever is not
    // wireframe as solid.
    DrawShape(g_sharedPools.m_nSphereToken, sphere, color, fillTranslationTable[fill]);
    PopCurrentMatrix();
}
