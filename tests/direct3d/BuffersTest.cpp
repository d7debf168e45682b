// Vertices and indices from every kind of buffer, seen as pictures.

#include <algorithm>
#include <cstring>
#include <span>

#include "DeviceBench.h"

namespace {

// The target is Cells pixels wide and one high, so a cell covers exactly one pixel of the expected
// picture.
constexpr int Cells = 8; // Side by side, each as wide as it is high.

// 16 bytes without gaps. The offsets in Layout and the strides of the draws depend on this.
struct Vertex {
    float x, y, z;
    D3DCOLOR color;
};
constexpr D3DVERTEXELEMENT9 Layout[] = {
    {0, 0, D3DDECLTYPE_FLOAT3, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_POSITION, 0},
    {0, 12, D3DDECLTYPE_D3DCOLOR, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_COLOR, 0},
    D3DDECL_END(),
};
constexpr Color Colors[Cells] = {{255, 0, 0},   {0, 255, 0},   {0, 0, 255},     {255, 255, 0},
                                 {255, 0, 255}, {0, 255, 255}, {255, 255, 255}, {128, 64, 32}};
// Two triangles over the corners in the order of MakeCell, which is also the order of a triangle
// strip, so the same four vertices can be drawn with or without indices.
constexpr uint16_t QuadIndices[] = {0, 1, 2, 2, 1, 3};

// The corners go top left, top right, bottom left, bottom right, in clip space, where a cell is 2
// / 8 = 0.25 wide. Cell 5 reaches from 0.25 to 0.5. The depth 0.5 lies in front of the 1 that the
// tests clear to.
std::vector<Vertex> MakeCell(int cell, Color color) {
    const float left = -1 + 2.0F * cell / Cells;
    const float right = left + 2.0F / Cells;
    const D3DCOLOR argb = D3DCOLOR_XRGB(color.r, color.g, color.b);
    return {{left, 1, 0.5F, argb}, {right, 1, 0.5F, argb}, {left, -1, 0.5F, argb}, {right, -1, 0.5F, argb}};
}

// Copies elements into a buffer of vertices or indices. The place is counted in elements, not
// bytes. If the lock fails, the assertion leaves only this function, and the calling test goes on
// with a recorded failure.
template <class Buffer, class Element>
void Write(Buffer* buffer, size_t first, std::span<const Element> elements, DWORD flags = 0) {
    void* data = nullptr;
    ASSERT_EQ(buffer->Lock(first * sizeof(Element), elements.size_bytes(), &data, flags), S_OK);
    std::memcpy(data, elements.data(), elements.size_bytes());
    EXPECT_EQ(buffer->Unlock(), S_OK);
}

// Draws with colours alone.
class BufferBench : public DeviceBench {
public:
    // The default vertex shader passes positions on unchanged, so vertices are given in clip
    // space. Another one can be passed in, but it has to write oD0, since the pixel shader shows
    // nothing but that colour. Shaders and declaration stay set for the draws that follow.
    explicit BufferBench(const char* vertexShaderText = R"(
        vs_2_0
        dcl_position v0
        dcl_color v1
        mov oPos, v0
        mov oD0, v1)")
        : DeviceBench(Cells, 1) {
        EXPECT_EQ(device->CreateVertexShader(Assemble(vertexShaderText).data(), &vertexShader), S_OK);
        EXPECT_EQ(device->CreatePixelShader(Assemble("ps_2_0\ndcl v0\nmov oC0, v0").data(), &pixelShader),
                  S_OK);
        EXPECT_EQ(device->CreateVertexDeclaration(Layout, &declaration), S_OK);
        device->SetVertexShader(vertexShader);
        device->SetPixelShader(pixelShader);
        device->SetVertexDeclaration(declaration);
    }
    // Runs before the destructor of DeviceBench, which expects the device to have no objects left
    // when it is released.
    ~BufferBench() {
        for (IUnknown* object : std::initializer_list<IUnknown*>{vertexShader, pixelShader, declaration})
            object->Release();
    }

    // The caller owns the buffer and has to release it before the bench goes, or the count of the
    // device doesn't reach 0.
    IDirect3DVertexBuffer9* MakeVertices(UINT size, DWORD usage, D3DPOOL pool) {
        IDirect3DVertexBuffer9* buffer = nullptr;
        EXPECT_EQ(device->CreateVertexBuffer(size, usage, 0, pool, &buffer, nullptr), S_OK);
        return buffer;
    }

    IDirect3DVertexShader9* vertexShader = nullptr;
    IDirect3DPixelShader9* pixelShader = nullptr;
    IDirect3DVertexDeclaration9* declaration = nullptr;
};

} // namespace

// The eight cells are written at once and cell 5 once more. Then different kinds of draw fill one
// cell each, so a wrong offset, base or index shows as a wrong pixel in a known place. Since one
// bench serves all cases, a case also starts with the device as the one before left it.
TEST(BufferPictures, EveryKindOfBufferHoldsWhatWasWritten) {
    struct Case {
        const char* name;
        DWORD usage;
        D3DPOOL pool;
        D3DFORMAT indexFormat;
        // Vertices past the 32 that are written, to make the buffer large: 5032 * 16 = 80512 bytes
        // instead of 512.
        UINT spareVertices;
    };
    BufferBench bench;
    for (const auto& [name, usage, pool, indexFormat, spareVertices] : {
             Case{"static", 0, D3DPOOL_MANAGED, D3DFMT_INDEX16, 0},
             Case{"static and large", D3DUSAGE_WRITEONLY, D3DPOOL_DEFAULT, D3DFMT_INDEX32, 5000},
             Case{"dynamic", D3DUSAGE_DYNAMIC | D3DUSAGE_WRITEONLY, D3DPOOL_DEFAULT, D3DFMT_INDEX16, 0},
             Case{"dynamic and large", D3DUSAGE_DYNAMIC, D3DPOOL_DEFAULT, D3DFMT_INDEX32, 5000},
             Case{"in system memory", 0, D3DPOOL_SYSTEMMEM, D3DFMT_INDEX32, 0},
         }) {
        SCOPED_TRACE(name);
        Picture expected(Cells, 1);
        std::vector<Vertex> vertices;
        for (int cell = 0; cell < Cells; ++cell) {
            expected.At(cell, 0) = Colors[cell];
            const auto corners = MakeCell(cell, Colors[cell]);
            vertices.insert(vertices.end(), corners.begin(), corners.end());
        }
        const UINT size = (vertices.size() + spareVertices) * sizeof(Vertex);
        IDirect3DVertexBuffer9* buffer = bench.MakeVertices(size, usage, pool);
        Write(buffer, 0, std::span<const Vertex>(vertices), D3DLOCK_DISCARD);
        expected.At(5, 0) = {10, 20, 30};
        // A part is written without discarding the rest: vertices 20 to 23. The other cells must
        // keep what the first write gave them. The vector keeps the old colour of cell 5, which
        // doesn't matter below, where only vertex 4 is compared.
        Write(buffer, 5 * 4, std::span<const Vertex>(MakeCell(5, expected.At(5, 0))));

        void* data = nullptr;
        ASSERT_EQ(buffer->Lock(4 * sizeof(Vertex), sizeof(Vertex), &data, D3DLOCK_READONLY), S_OK);
        EXPECT_EQ(std::memcmp(data, &vertices[4], sizeof(Vertex)), 0);
        EXPECT_EQ(buffer->Lock(0, 0, &data, 0), D3DERR_INVALIDCALL) << "it is locked already";
        EXPECT_EQ(buffer->Unlock(), S_OK);
        EXPECT_EQ(buffer->Unlock(), D3DERR_INVALIDCALL);
        // Four bytes too many at the end. In the next call, offset and size add up to 4 in 32
        // bits, so a check of the plain sum would let it through.
        EXPECT_EQ(buffer->Lock(size - 4, 8, &data, 0), D3DERR_INVALIDCALL);
        EXPECT_EQ(buffer->Lock(0xFFFFFFFC, 8, &data, 0), D3DERR_INVALIDCALL);

        // The indices of the second cell, among others that point far outside.
        const UINT indexSize = indexFormat == D3DFMT_INDEX32 ? 4 : 2;
        IDirect3DIndexBuffer9* indices = nullptr;
        ASSERT_EQ(bench->CreateIndexBuffer(12 * indexSize, usage, indexFormat, pool, &indices, nullptr),
                  S_OK);
        // 60000 still fits in 16 bits but lies beyond even the 5032 vertices of the large buffers.
        // Places 3 to 8 become 4, 5, 6, 6, 5, 7, the quad of cell 1, and the three places on
        // either side keep the far index.
        std::vector<uint32_t> wide(12, 60000);
        std::ranges::transform(QuadIndices, wide.begin() + 3, [](uint16_t index) { return index + 4; });
        if (indexFormat == D3DFMT_INDEX32)
            Write(indices, 0, std::span<const uint32_t>(wide));
        else
            Write(indices, 0, std::span<const uint16_t>(std::vector<uint16_t>(wide.begin(), wide.end())));

        bench->Clear(0, nullptr, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER, 0xFF000000, 1, 0);
        bench->SetIndices(indices);
        bench->SetStreamSource(0, buffer, 0, sizeof(Vertex));
        // The same six indices draw cells 0 to 3 through the base vertex. For cell 0 it is -4, so
        // index 4 reads vertex 0, and for cell 3 it is 8, so index 4 reads vertex 12. Starting at
        // index 3 steps over the far ones.
        for (int cell = 0; cell < 4; ++cell)
            EXPECT_EQ(bench->DrawIndexedPrimitive(D3DPT_TRIANGLELIST, (cell - 1) * 4, 4, 4, 3, 2), S_OK);
        EXPECT_EQ(bench->DrawPrimitive(D3DPT_TRIANGLESTRIP, 4 * 4, 2), S_OK);
        // The offset of the stream makes cell 5 begin at vertex 0. The strip draws that cell, and
        // the indices 4 to 7 then reach the one after it, cell 6, as both offsets add up.
        bench->SetStreamSource(0, buffer, 5 * 4 * sizeof(Vertex), sizeof(Vertex));
        EXPECT_EQ(bench->DrawPrimitive(D3DPT_TRIANGLESTRIP, 0, 2), S_OK);
        EXPECT_EQ(bench->DrawIndexedPrimitive(D3DPT_TRIANGLELIST, 0, 4, 4, 3, 2), S_OK);
        bench->SetStreamSource(0, buffer, 0, sizeof(Vertex));
        EXPECT_EQ(bench->DrawPrimitive(D3DPT_TRIANGLESTRIP, 7 * 4, 2), S_OK);
        EXPECT_TRUE(SamePicture(expected, bench.Read()));

        // The number of vertices in the buffer, spare ones included. A strip of two triangles
        // needs four, and from last - 3 on there are three.
        const UINT last = size / sizeof(Vertex);
        EXPECT_EQ(bench->DrawPrimitive(D3DPT_TRIANGLESTRIP, last - 3, 2), D3DERR_INVALIDCALL);
        EXPECT_EQ(bench->DrawIndexedPrimitive(D3DPT_TRIANGLELIST, 0, 0, 4, 9, 2), D3DERR_INVALIDCALL)
            << "there are only 12 indices";
        // For these kinds the values of the indices count too. The range from place 6 includes
        // 60000, and with the base -5 index 4 would be vertex -1. For the other kinds the test
        // expects nothing here.
        if (usage & D3DUSAGE_DYNAMIC || pool == D3DPOOL_SYSTEMMEM) {
            EXPECT_EQ(bench->DrawIndexedPrimitive(D3DPT_TRIANGLELIST, 0, 0, 4, 6, 2), D3DERR_INVALIDCALL);
            EXPECT_EQ(bench->DrawIndexedPrimitive(D3DPT_TRIANGLELIST, -5, 4, 4, 3, 2), D3DERR_INVALIDCALL);
        }
        // Both buffers are still set in the device at this point. The draw after their release has
        // to fail instead of reading from them.
        buffer->Release();
        indices->Release();
        EXPECT_EQ(bench->DrawPrimitive(D3DPT_TRIANGLESTRIP, 0, 2), D3DERR_INVALIDCALL) << "nothing is bound";
    }
}

// As for vertices of a skin: each is moved by the constant that its index names, as far as its weight says.
TEST(BufferPictures, VerticesComeFromFourStreams) {
    // The index is taken from w and the weight from y, so a mix-up of components shows. The
    // constant has 0 in w, which leaves the w of the position at 1.
    BufferBench bench(R"(
        vs_2_0
        dcl_position v0
        dcl_color v1
        dcl_blendindices v2
        dcl_blendweight v3
        mova a0.x, v2.w
        mov r0, v0
        mad oPos, c[a0.x], v3.y, r0
        mov oD0, v1)");
    // Streams 0 to 3 are filled by the calls of bind below, in that order. The colour sits at
    // offset 4 of its stream, behind four unused bytes.
    constexpr D3DVERTEXELEMENT9 elements[] = {
        {0, 0, D3DDECLTYPE_FLOAT3, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_POSITION, 0},
        {1, 0, D3DDECLTYPE_UBYTE4, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_BLENDINDICES, 0},
        {2, 4, D3DDECLTYPE_D3DCOLOR, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_COLOR, 0},
        {3, 0, D3DDECLTYPE_SHORT4N, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_BLENDWEIGHT, 0},
        {1, 0, D3DDECLTYPE_UBYTE4, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_TANGENT, 0}, // The shader has none.
        D3DDECL_END(),
    };
    IDirect3DVertexDeclaration9* declaration = nullptr;
    ASSERT_EQ(bench->CreateVertexDeclaration(elements, &declaration), S_OK);
    bench->SetVertexDeclaration(declaration);

    struct Position {
        float x, y, z;
    };
    std::vector<Position> positions;
    for (const Vertex& vertex : MakeCell(0, {}))
        positions.push_back({vertex.x, vertex.y, vertex.z});
    // In little-endian order the top byte is the fourth one, which the shader sees as w: constant
    // 7. In the same way the shift by 32 puts the colour at offset 4, and 0x7FFF as a normalised
    // short is the weight 1.
    const std::vector<uint32_t> bones(4, 7u << 24);
    const std::vector<uint64_t> colors(4, uint64_t{0xFF102030} << 32);
    const std::vector<std::array<int16_t, 4>> weights(4, {0, 0x7FFF, 0, 0});

    std::vector<IDirect3DVertexBuffer9*> buffers;
    // The number of the stream is the count of buffers so far, so the order of the calls has to
    // match the declaration. Static and dynamic buffers are mixed on purpose of one draw reading
    // from both.
    const auto bind = [&](auto& data, DWORD usage) {
        const UINT stride = sizeof data[0];
        buffers.push_back(bench.MakeVertices(data.size() * stride, usage, D3DPOOL_DEFAULT));
        Write(buffers.back(), 0, std::span(std::as_const(data)));
        bench->SetStreamSource(buffers.size() - 1, buffers.back(), 0, stride);
    };
    bind(positions, D3DUSAGE_DYNAMIC);
    bind(bones, 0);
    bind(colors, 0);
    bind(weights, D3DUSAGE_WRITEONLY);
    // 6 / 8 = 0.75 in clip space is three cells of 0.25, so the quad made for cell 0 must appear
    // in cell 3.
    constexpr float ThreeCells[] = {6.0F / Cells, 0, 0, 0};
    bench->SetVertexShaderConstantF(7, ThreeCells, 1);

    bench->Clear(0, nullptr, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER, 0xFF000000, 1, 0);
    EXPECT_EQ(bench->DrawPrimitive(D3DPT_TRIANGLESTRIP, 0, 2), S_OK);
    Picture expected(Cells, 1);
    expected.At(3, 0) = {0x10, 0x20, 0x30};
    EXPECT_TRUE(SamePicture(expected, bench.Read()));

    // Streams 0 to 3 can hold a buffer. The next one is refused, but clearing it is allowed.
    EXPECT_EQ(bench->SetStreamSource(4, buffers[0], 0, 16), D3DERR_INVALIDCALL);
    EXPECT_EQ(bench->SetStreamSource(4, nullptr, 0, 0), S_OK);
    for (IDirect3DVertexBuffer9* buffer : buffers)
        buffer->Release();
    declaration->Release();
}

TEST(BufferPictures, PositionsMayBeHalfFloats) {
    BufferBench bench;
    struct Half {
        uint16_t position[4];
        D3DCOLOR color;
    };
    // Half floats have 5 bits of exponent and 10 of fraction: 0xBA00 is -1.5 * 2^-1 = -0.75, the
    // right edge of cell 0.
    constexpr uint16_t One = 0x3C00, MinusOne = 0xBC00, MinusThreeQuarters = 0xBA00;
    constexpr Half Corners[] = {
        {{MinusOne, One, 0, One}, 0xFF102030},
        {{MinusThreeQuarters, One, 0, One}, 0xFF102030},
        {{MinusOne, MinusOne, 0, One}, 0xFF102030},
        {{MinusThreeQuarters, MinusOne, 0, One}, 0xFF102030},
    };
    // The third element is the end marker. The colour moves to offset 8, behind four components of
    // two bytes, and w now comes from the vertex, so it has to be 1.
    D3DVERTEXELEMENT9 elements[] = {Layout[0], Layout[1], Layout[2]};
    elements[0].Type = D3DDECLTYPE_FLOAT16_4;
    elements[1].Offset = 8;
    IDirect3DVertexDeclaration9* declaration = nullptr;
    ASSERT_EQ(bench->CreateVertexDeclaration(elements, &declaration), S_OK);
    bench->SetVertexDeclaration(declaration);
    bench->Clear(0, nullptr, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER, 0xFF000000, 1, 0);
    EXPECT_EQ(bench->DrawPrimitiveUP(D3DPT_TRIANGLESTRIP, 2, Corners, sizeof(Half)), S_OK);
    Picture expected(Cells, 1);
    expected.At(0, 0) = {0x10, 0x20, 0x30};
    EXPECT_TRUE(SamePicture(expected, bench.Read()));
    declaration->Release();
}

TEST(BufferPictures, VerticesComeFromTheCaller) {
    BufferBench bench;
    bench->Clear(0, nullptr, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER, 0xFF000000, 1, 0);
    Picture expected(Cells, 1);
    std::vector<Vertex> vertices;
    // More vertices with each draw, of which the last four count.
    for (int cell = 0; cell < Cells; ++cell) {
        expected.At(cell, 0) = Colors[cell];
        const auto corners = MakeCell(cell, Colors[cell]);
        vertices.insert(vertices.end(), corners.begin(), corners.end());
        uint16_t indices[6];
        for (int i = 0; i < 6; ++i)
            indices[i] = QuadIndices[i] + cell * 4;
        // Indices count from the start of the array, not from the lowest one used: cell 2 has 8,
        // 9, 10, 10, 9, 11 with 8 as the lowest. The vector may move when it grows, so its address
        // is taken anew for each draw.
        EXPECT_EQ(bench->DrawIndexedPrimitiveUP(D3DPT_TRIANGLELIST, cell * 4, 4, 2, indices, D3DFMT_INDEX16,
                                                vertices.data(), sizeof(Vertex)),
                  S_OK);
        // Refused before any index is read, as the array holds just six 16-bit ones, half the
        // bytes this format would need.
        EXPECT_EQ(bench->DrawIndexedPrimitiveUP(D3DPT_TRIANGLELIST, 0, 4, 2, indices, D3DFMT_INDEX32,
                                                vertices.data(), sizeof(Vertex)),
                  D3DERR_INVALIDCALL);
    }
    const auto first = MakeCell(0, {1, 2, 3});
    expected.At(0, 0) = {1, 2, 3};
    // Lies over cell 0 at the same depth and still has to show, as Direct3D lets equal depths pass
    // by default.
    EXPECT_EQ(bench->DrawPrimitiveUP(D3DPT_TRIANGLESTRIP, 2, first.data(), sizeof(Vertex)), S_OK);
    // One past the last primitive type, the triangle fan.
    EXPECT_EQ(bench->DrawPrimitiveUP(static_cast<D3DPRIMITIVETYPE>(7), 2, first.data(), sizeof(Vertex)),
              D3DERR_INVALIDCALL);
    EXPECT_TRUE(SamePicture(expected, bench.Read()));
}

// The memory of a declaration is mostly used for the next one. Codes and declarations replace each other.
TEST(BufferPictures, TheLayoutFollowsWhatWasSetLast) {
    BufferBench bench;
    // The two colours lie at offsets 12 and 16, so the colour drawn tells which layout was in use.
    struct Wide {
        float x, y, z;
        D3DCOLOR first, second;
    };
    std::vector<Wide> vertices;
    for (const Vertex& vertex : MakeCell(0, {}))
        vertices.push_back({vertex.x, vertex.y, vertex.z, 0xFF112233, 0xFF445566});
    IDirect3DVertexBuffer9* buffer = bench.MakeVertices(vertices.size() * sizeof(Wide), 0, D3DPOOL_MANAGED);
    Write(buffer, 0, std::span<const Wide>(vertices));
    bench->SetStreamSource(0, buffer, 0, sizeof(Wide));
    // Clears first, so that a draw that does nothing can't pass with the pixel of the one before.
    const auto draw = [&] {
        bench->Clear(0, nullptr, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER, 0, 1, 0);
        EXPECT_EQ(bench->DrawPrimitive(D3DPT_TRIANGLESTRIP, 0, 2), S_OK);
        return bench.Read().At(0, 0);
    };

    // Each declaration is released before the next is made, so the next may get the same address
    // with another offset. A layout remembered by address alone would then show the wrong colour.
    for (const WORD offset : {12, 16, 12}) {
        D3DVERTEXELEMENT9 elements[] = {Layout[0], Layout[1], Layout[2]};
        elements[1].Offset = offset;
        IDirect3DVertexDeclaration9* declaration = nullptr;
        ASSERT_EQ(bench->CreateVertexDeclaration(elements, &declaration), S_OK);
        bench->SetVertexDeclaration(declaration);
        EXPECT_EQ(draw(), offset == 12 ? Color(0x11, 0x22, 0x33) : Color(0x44, 0x55, 0x66));
        declaration->Release();
    }

    // Position takes 12 bytes and point size 4, so the diffuse colour is at 16, the second one.
    // Setting a declaration afterwards replaces this, and the format then reads as 0. It starts as
    // 1 below to show that it was written.
    bench->SetFVF(D3DFVF_XYZ | D3DFVF_PSIZE | D3DFVF_DIFFUSE);
    EXPECT_EQ(draw(), Color(0x44, 0x55, 0x66));
    bench->SetVertexDeclaration(bench.declaration);
    EXPECT_EQ(draw(), Color(0x11, 0x22, 0x33));
    DWORD fvf = 1;
    EXPECT_EQ(bench->GetFVF(&fvf), S_OK);
    EXPECT_EQ(fvf, 0u);

    // Positions that are already transformed are refused here, where a vertex shader is still set.
    bench->SetFVF(D3DFVF_XYZRHW | D3DFVF_DIFFUSE);
    EXPECT_EQ(bench->DrawPrimitive(D3DPT_TRIANGLESTRIP, 0, 2), D3DERR_INVALIDCALL);
    buffer->Release();
}
