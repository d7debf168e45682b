// The cube map that shows, in each direction, that direction as a unit vector.

#include "engine/backend/D3DRender.h"
#include "engine/textures/device/StoredLevels.h"
#include "engine/textures/device/TextureSlots.h"

namespace {

constexpr uint8_t Alpha = 0x7F;

// `s` runs along a row of the face and `t` down its rows, both from -1 to 1.
Vector DirectionOnFace(int face, float s, float t) {
    // The order is that of D3DCUBEMAP_FACES: +X, -X, +Y, -Y, +Z, -Z. WriteLevel casts the face
    // index to that enumeration, so the rows must not be reordered.
    const Vector directions[CubeFaceCount] = {{1, -t, -s}, {-1, -t, s}, {s, 1, t},
                                              {s, -1, -t}, {s, -t, 1},  {-s, -t, -1}};
    return normalize(directions[face]);
}

PixelBytes PaintFace(int face, int edge) {
    const auto coordinate = [edge](int index) {
        // The first and last texels lie exactly on the face's borders: with an edge of 5, index 2
        // gives 2 / 4 * 2 - 1 = 0. The lower bound of 1 avoids a division by zero for an edge of
        // 1.
        return static_cast<float>(index) / std::max(edge - 1, 1) * 2 - 1;
    };
    // Maps -1 to 0, 0 to 127 and 1 to 255.
    const auto encode = [](float component) { return static_cast<uint8_t>((component + 1) * 127.5f); };
    PixelBytes texels;
    for (int row = 0; row < edge; ++row) {
        for (int column = 0; column < edge; ++column) {
            const Vector direction = DirectionOnFace(face, coordinate(column), coordinate(row));
            // X8R8G8B8 has blue in its lowest byte, so z goes first and x ends up in red.
            texels.insert(texels.end(),
                          {encode(direction.z), encode(direction.y), encode(direction.x), Alpha});
        }
    }
    return texels;
}

} // namespace

void D3DRender::MakeNormalizationCubeMap(int edge) {
    Held<IDirect3DCubeTexture9> cube;
    cm_lpd3dDevice->CreateCubeTexture(edge, 1, 0, D3DFMT_X8R8G8B8, D3DPOOL_MANAGED, Into(cube), nullptr);
    if (!cube)
        return;
    for (int face = 0; face < CubeFaceCount; ++face)
        WriteLevel(*cube, face, 0, PaintFace(face, edge), Zyphra::FormatARGB);
    // The slot gets a new record here, so the cube flag and address modes can only be set
    // afterwards.
    TextureInfo& info = StoreInCurrentSlot(std::move(cube));
    info.m_cube = true;
    info.m_addressU = info.m_addressV = Zyphra::TexClampToEdge;
}
