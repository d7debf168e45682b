/*
 * Assembles a vertex and a pixel shader, writes them to a temporary folder and reads them back as
 * a program would load them from disk, then draws two textured squares with them on a small
 * target. The test works out the same picture on the processor and compares the two. The byte code
 * passes through the files, so a wrong length or a damaged token shows before anything is drawn.
 */
#include <cstdio>
#include <cstring>

#include "direct3d/DeviceBench.h"
#include "direct3d/d3dx/ShaderSize.h"
#include "support/TemporaryFolder.h"

namespace {

constexpr int Width = 4;
constexpr int Height = 2;

// Positions in pixels from the top left corner, which the constants take to the target.
struct Vertex {
    float x, y, z;
    float u, v;
};

// Reads up to 4096 bytes and checks that the size found by walking the tokens equals the number of
// bytes in the file. The vector keeps its 1024 entries, with zeros after the code: the device gets
// no length and stops at the end token.
std::vector<DWORD> ReadShader(const std::string& path) {
    FILE* file = std::fopen(path.c_str(), "rb");
    EXPECT_NE(file, nullptr) << path;
    std::vector<DWORD> code(1024);
    const size_t size = std::fread(code.data(), 1, code.size() * sizeof(DWORD), file);
    std::fclose(file);
    EXPECT_EQ(_D3DXGetShaderSize(code.data(), size), size);
    return code;
}

// Takes the array by reference, so sizeof covers all its items and not a pointer. The buffer must
// have been created at least that large.
template <class Buffer, class Item, size_t Count>
void Fill(Buffer* buffer, const Item (&items)[Count]) {
    void* memory = nullptr;
    ASSERT_EQ(buffer->Lock(0, 0, &memory, 0), S_OK);
    std::memcpy(memory, items, sizeof items);
    buffer->Unlock();
}

} // namespace

TEST(ShaderFilePictures, DrawAScene) {
    const TemporaryFolder folder;
    const auto write = [&](const char* name, const char* text) {
        const std::vector<DWORD> code = Assemble(text);
        return folder.Write(name, std::as_bytes(std::span(code)));
    };
    const std::string vertexFile = write("shaderpc/Decal.vso", R"(
        vs_1_1
        dcl_position v0
        dcl_texcoord v1
        dp4 oPos.x, v0, c0
        dp4 oPos.y, v0, c1
        dp4 oPos.z, v0, c2
        dp4 oPos.w, v0, c3
        mov oT0, v1
        mov oT1, v1)");
    const std::string pixelFile = write("shaderpc/Decal.pso", R"(
        ps_1_1
        tex t0
        tex t1
        mul r0, t0, c0
        add r0, r0, t1)");

    DeviceBench bench(Width, Height);
    IDirect3DVertexShader9* vertexShader = nullptr;
    IDirect3DPixelShader9* pixelShader = nullptr;
    ASSERT_EQ(bench->CreateVertexShader(ReadShader(vertexFile).data(), &vertexShader), S_OK);
    ASSERT_EQ(bench->CreatePixelShader(ReadShader(pixelFile).data(), &pixelShader), S_OK);

    // The position has three floats, so the shader reads 1 as its w. The fourth column of the
    // constants relies on that to shift the picture. The texture coordinates follow at byte 12.
    constexpr D3DVERTEXELEMENT9 elements[] = {
        {0, 0, D3DDECLTYPE_FLOAT3, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_POSITION, 0},
        {0, 12, D3DDECLTYPE_FLOAT2, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_TEXCOORD, 0},
        D3DDECL_END(),
    };
    // Two squares of two pixels a side, the second with its texture on its side.
    constexpr Vertex vertices[] = {{0, 0, 0, 0, 0}, {2, 0, 0, 1, 0}, {0, 2, 0, 0, 1}, {2, 2, 0, 1, 1},
                                   {2, 0, 0, 0, 0}, {4, 0, 0, 0, 1}, {2, 2, 0, 1, 0}, {4, 2, 0, 1, 1}};
    // Both triangles of a square run clockwise on the target, the winding that Direct3D keeps by
    // default.
    constexpr uint16_t indices[] = {0, 1, 2, 2, 1, 3, 4, 5, 6, 6, 5, 7};
    IDirect3DVertexDeclaration9* declaration = nullptr;
    IDirect3DVertexBuffer9* vertexBuffer = nullptr;
    IDirect3DIndexBuffer9* indexBuffer = nullptr;
    ASSERT_EQ(bench->CreateVertexDeclaration(elements, &declaration), S_OK);
    ASSERT_EQ(bench->CreateVertexBuffer(sizeof vertices, 0, 0, D3DPOOL_MANAGED, &vertexBuffer, nullptr),
              S_OK);
    ASSERT_EQ(
        bench->CreateIndexBuffer(sizeof indices, 0, D3DFMT_INDEX16, D3DPOOL_MANAGED, &indexBuffer, nullptr),
        S_OK);
    Fill(vertexBuffer, vertices);
    Fill(indexBuffer, indices);

    Picture colors(2, 2);
    colors.pixels = {{200, 0, 0}, {0, 200, 0}, {0, 0, 200}, {200, 200, 200}};
    Picture light(2, 2);
    light.pixels = {{10, 20, 30}, {40, 50, 60}, {70, 80, 90}, {1, 2, 3}};
    bench->SetTexture(0, bench.MakeTexture(colors));
    bench->SetTexture(1, bench.MakeTexture(light));
    // Four rows for c0 to c3. With a width of 4, x = 0 gives 0.5 * 0 - 1 = -1 and x = 4 gives 1; y
    // runs the other way, from 1 at the top to -1 at y = 2. Depth is 0.5 everywhere, nearer than
    // the 1 of the clear.
    constexpr float toTarget[] = {2.0F / Width, 0, 0, -1, 0, -2.0F / Height, 0, 1, 0, 0, 0, 0.5F, 0, 0, 0, 1};
    constexpr float half[] = {0.5F, 0.5F, 0.5F, 0};
    bench->SetVertexShaderConstantF(0, toTarget, 4);
    bench->SetPixelShaderConstantF(0, half, 1);
    bench->SetVertexShader(vertexShader);
    bench->SetPixelShader(pixelShader);
    bench->SetVertexDeclaration(declaration);
    bench->SetStreamSource(0, vertexBuffer, 0, sizeof(Vertex));
    bench->SetIndices(indexBuffer);
    bench->Clear(0, nullptr, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER, 0, 1, 0);
    EXPECT_EQ(bench->DrawIndexedPrimitive(D3DPT_TRIANGLELIST, 0, 0, 8, 0, 4), S_OK);

    Picture expected(Width, Height);
    for (int y = 0; y < Height; ++y) {
        for (int x = 0; x < Width; ++x) {
            // In the right square x runs along v and y along u. Pixel (3, 0) therefore shows texel
            // 0 + 2 * 1 = 2, and its blue is 200 / 2 + 90 = 190. No sum exceeds 255, so the cast
            // loses nothing.
            const int texel = x < 2 ? x + 2 * y : y + 2 * (x - 2);
            const Color& color = colors.pixels[texel];
            const Color& more = light.pixels[texel];
            const auto mix = [](int a, int b) { return static_cast<uint8_t>(a / 2 + b); };
            expected.At(x, y) = {mix(color.r, more.r), mix(color.g, more.g), mix(color.b, more.b)};
        }
    }
    EXPECT_TRUE(SamePicture(expected, bench.Read(), 1));

    // The device holds references of its own to what is still bound, so these can go before the
    // bench does.
    for (IUnknown* object :
         std::initializer_list<IUnknown*>{vertexShader, pixelShader, declaration, vertexBuffer, indexBuffer})
        object->Release();
}
