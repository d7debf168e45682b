/*
 * Draws 5,000 tiny quads through the Direct3D device and again with direct OpenGL calls, and
 * compares the processor time of the two. The scene creates its shaders, textures and mesh, draws
 * once through the device, and then reads back the programs and locations that the device uses.
 * The loop by hand runs on those programs and on the buffers that the device left bound, so it
 * can't run before the device has drawn. Both loops take their constants from the same formula and
 * end with the same material and texture, so either may follow the other.
 */
#include "bench/Measure.h"
#include "bench/OffscreenDevice.h"
#include "direct3d/d3dx9.h"
#include "direct3d/device/Device.h"
#include "direct3d/programs/ShaderPairs.h"
#include "direct3d/resources/Texture.h"
#include "platform/opengl/OpenGLES.h"

#include <array>
#include <cstring>
#include <string>

namespace {

constexpr int Draws = 5'000;
constexpr int Textures = 32;
constexpr int DrawsOfAMaterial = 20; // With the same shaders and blending.

// These have to match the registers in the shader texts: c10 to c13 for the matrix, c20 and c21
// for the light, and c2 of the pixel shaders for the tint.
constexpr UINT MatrixRegister = 10;
constexpr UINT LightRegister = 20;
constexpr UINT TintRegister = 2;
constexpr int CornerCount = 4;

// 32 bytes without gaps. The offsets 0, 12 and 20 stand again as plain numbers in the declaration
// in CreateMesh, so both have to change together.
struct Vertex {
    std::array<float, 3> position;
    std::array<float, 2> coordinate;
    std::array<float, 3> normal;
};

// Each dp4 takes one register as a row of the matrix, so the translation is in the fourth value of
// each row. The colour is the dot product of the normal with c20, scaled by c21.
constexpr const char* VertexText = R"(
    vs_2_0
    dcl_position v0
    dcl_texcoord v1
    dcl_normal v2
    dp4 r0.x, v0, c10
    dp4 r0.y, v0, c11
    dp4 r0.z, v0, c12
    dp4 r0.w, v0, c13
    mov oPos, r0
    dp3 r1, v2, c20
    mul r1, r1, c21
    mov oD0, r1
    mov oT0, v1)";
// Only the second shader uses v0, the lit colour. That's why DrawByHand sets the light and the
// normals for material 1 alone.
constexpr const char* PixelTexts[] = {
    "ps_2_0\ndcl t0\ndcl v0\ndcl_2d s0\ntexld r0, t0, s0\nmul r0, r0, c2\nmov oC0, r0",
    "ps_2_0\ndcl t0\ndcl v0\ndcl_2d s0\ntexld r0, t0, s0\nmul r0, r0, v0\nadd r0, r0, c2\nmov oC0, r0",
};

// The constants of one draw. Every object stands elsewhere, far too small to be seen.
struct Constants {
    // The matrix shrinks the quad to a millionth and moves it right by draw * 1e-4, which is
    // 0.4999 for the last draw and so still within the picture. Light and tint change with periods
    // of 7 and 5: draw 8 gets 0.1 and 0.6.
    explicit Constants(int draw)
        : matrix{1e-6F, 0, 0, draw * 1e-4F, 0, 1e-6F, 0, 0, 0, 0, 0, 0.5F, 0, 0, 0, 1}
        , light{0, 0, 1, 0, 1, draw % 7 * 0.1F, 1, 1}
        , tint{1, draw % 5 * 0.2F, 1, 1} {}

    std::array<float, 16> matrix;
    std::array<float, 8> light;
    std::array<float, 4> tint;
};

class Scene {
public:
    Scene();
    ~Scene();
    // The destructor releases the objects, so a copy would release them a second time.
    Scene(const Scene&) = delete;
    Scene& operator=(const Scene&) = delete;

    void DrawWithDevice();
    void DrawByHand();

private:
    // What a program written for the purpose would know.
    struct Material {
        GLuint program;
        GLint matrix;
        GLint light;
        GLint tint;
        // In the order position, coordinate, normal, by which DrawByHand indexes them.
        std::array<GLuint, 3> attributes;
    };

    void CreateMesh();
    void LookUpMaterials();

    // Stands before m_device, which is initialised from it, and is destroyed only after the
    // destructor's body has released everything made with the device.
    OffscreenDevice m_offscreen;
    IDirect3DDevice9* m_device = m_offscreen.device;
    IDirect3DVertexShader9* m_vertexShader = nullptr;
    std::array<IDirect3DPixelShader9*, 2> m_pixelShaders{};
    std::array<IDirect3DTexture9*, Textures> m_textures{};
    IDirect3DVertexBuffer9* m_vertices = nullptr;
    IDirect3DIndexBuffer9* m_indices = nullptr;
    IDirect3DVertexDeclaration9* m_declaration = nullptr;
    std::array<Material, 2> m_materials;
};

// Assembles the text and hands the code to the given create method of the device. The template
// serves vertex and pixel shaders alike. The code buffer is released here, the shader by the
// scene's destructor.
template <class Shader>
void CreateShader(const char* text, HRESULT (IDirect3DDevice9::*create)(const DWORD*, Shader**),
                  IDirect3DDevice9* device, Shader** shader) {
    ID3DXBuffer* code = nullptr;
    D3DXAssembleShader(text, static_cast<UINT>(std::strlen(text)), nullptr, nullptr, 0, &code, nullptr);
    (device->*create)(static_cast<const DWORD*>(code->GetBufferPointer()), shader);
    code->Release();
}

Scene::Scene() {
    CreateShader(VertexText, &IDirect3DDevice9::CreateVertexShader, m_device, &m_vertexShader);
    for (size_t i = 0; i < m_pixelShaders.size(); ++i)
        CreateShader(PixelTexts[i], &IDirect3DDevice9::CreatePixelShader, m_device, &m_pixelShaders[i]);
    for (auto& texture : m_textures) {
        m_device->CreateTexture(4, 4, 1, 0, D3DFMT_A8R8G8B8, D3DPOOL_MANAGED, &texture, nullptr);
        D3DLOCKED_RECT locked;
        texture->LockRect(0, &locked, nullptr, 0);
        texture->UnlockRect(0);
    }
    // The order counts: drawing needs the mesh, and LookUpMaterials needs the vertex shader,
    // declaration and buffers that DrawWithDevice sets.
    CreateMesh();
    DrawWithDevice();
    LookUpMaterials();
}

Scene::~Scene() {
    for (IUnknown* object : std::initializer_list<IUnknown*>{
             m_vertexShader, m_pixelShaders[0], m_pixelShaders[1], m_vertices, m_indices, m_declaration})
        object->Release();
    for (auto* texture : m_textures)
        texture->Release();
}

void Scene::CreateMesh() {
    constexpr std::array<Vertex, CornerCount> Corners{{{{-1, -1, 0}, {0, 0}, {0, 0, 1}},
                                                       {{1, -1, 0}, {1, 0}, {0, 0, 1}},
                                                       {{-1, 1, 0}, {0, 1}, {0, 0, 1}},
                                                       {{1, 1, 0}, {1, 1}, {0, 0, 1}}}};
    // Two triangles that share the edge between corners 1 and 2.
    constexpr std::array<uint16_t, 6> Indices{0, 1, 2, 2, 1, 3};
    constexpr D3DVERTEXELEMENT9 Elements[] = {
        {0, 0, D3DDECLTYPE_FLOAT3, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_POSITION, 0},
        {0, 12, D3DDECLTYPE_FLOAT2, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_TEXCOORD, 0},
        {0, 20, D3DDECLTYPE_FLOAT3, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_NORMAL, 0},
        D3DDECL_END(),
    };
    void* memory = nullptr;
    m_device->CreateVertexBuffer(sizeof Corners, 0, 0, D3DPOOL_MANAGED, &m_vertices, nullptr);
    m_vertices->Lock(0, 0, &memory, 0);
    std::memcpy(memory, Corners.data(), sizeof Corners);
    m_vertices->Unlock();
    m_device->CreateIndexBuffer(sizeof Indices, 0, D3DFMT_INDEX16, D3DPOOL_MANAGED, &m_indices, nullptr);
    m_indices->Lock(0, 0, &memory, 0);
    std::memcpy(memory, Indices.data(), sizeof Indices);
    m_indices->Unlock();
    m_device->CreateVertexDeclaration(Elements, &m_declaration);
}

// What stays the same for all draws is set once before the loop. Shader and blending are set for
// each draw, although they change only with every twentieth.
void Scene::DrawWithDevice() {
    m_device->SetVertexDeclaration(m_declaration);
    m_device->SetStreamSource(0, m_vertices, 0, sizeof(Vertex));
    m_device->SetIndices(m_indices);
    m_device->SetVertexShader(m_vertexShader);
    for (int draw = 0; draw < Draws; ++draw) {
        // Draws 0 to 19 use material 0, 20 to 39 material 1, and 40 begins with 0 again.
        const int material = draw / DrawsOfAMaterial % 2;
        const Constants constants(draw);
        m_device->SetPixelShader(m_pixelShaders[material]);
        // The material's number serves as the switch: 0 draws without blending, 1 with it.
        m_device->SetRenderState(D3DRS_ALPHABLENDENABLE, material);
        m_device->SetTexture(0, m_textures[draw % Textures]);
        m_device->SetVertexShaderConstantF(MatrixRegister, constants.matrix.data(), 4);
        m_device->SetVertexShaderConstantF(LightRegister, constants.light.data(), 2);
        m_device->SetPixelShaderConstantF(TintRegister, constants.tint.data(), 1);
        m_device->DrawIndexedPrimitive(D3DPT_TRIANGLELIST, 0, 0, CornerCount, 0, 2);
    }
    // Waits until the GPU is done, so that no work of this side is left over for the other one's
    // time.
    glFinish();
}

// The programs are those that the device made, so that both sides run the same code on the GPU.
void Scene::LookUpMaterials() {
    auto* device = static_cast<IDirect3DDevice_Mac*>(m_device);
    for (size_t i = 0; i < m_materials.size(); ++i) {
        m_device->SetPixelShader(m_pixelShaders[i]);
        // The pair is read only after a draw with this pixel shader, so that it's the one used for
        // it.
        m_device->DrawIndexedPrimitive(D3DPT_TRIANGLELIST, 0, 0, CornerCount, 0, 2);
        const ShaderPair& pair = *device->m_program;
        const auto attribute = [&](DWORD usage) {
            return static_cast<GLuint>(pair.attributes.find({usage, 0, 0})->location);
        };
        // Builds the name of one array element, such as "vs_c[10]". Setting four vectors from that
        // location fills registers 10 to 13.
        const auto uniform = [&](const char* name, UINT reg) {
            return glGetUniformLocation(pair.program, (name + std::to_string(reg) + "]").c_str());
        };
        m_materials[i] = {pair.program,
                          uniform("vs_c[", MatrixRegister),
                          uniform("vs_c[", LightRegister),
                          uniform("ps_c[", TintRegister),
                          {attribute(D3DDECLUSAGE_POSITION), attribute(D3DDECLUSAGE_TEXCOORD),
                           attribute(D3DDECLUSAGE_NORMAL)}};
    }
    // Ends as DrawWithDevice does, with the shader of the last draw: 4999 / 20 % 2 = 1.
    m_device->SetPixelShader(m_pixelShaders[(Draws - 1) / DrawsOfAMaterial % 2]);
    m_device->DrawIndexedPrimitive(D3DPT_TRIANGLELIST, 0, 0, CornerCount, 0, 2);
}

// Begins and ends with the same state as the device's side, which therefore needn't know of it.
void Scene::DrawByHand() {
    for (int draw = 0; draw < Draws; ++draw) {
        const int index = draw / DrawsOfAMaterial % 2;
        const Material& material = m_materials[index];
        const Constants constants(draw);
        // Programs, attributes and blending change only with the first of every 20 draws, 250
        // times in all. Draw 0 is among them, which matters because the draws before it ended with
        // material 1.
        if (draw % DrawsOfAMaterial == 0) {
            glUseProgram(material.program);
            // The offsets count from the start of the vertex buffer that is bound already; this
            // side binds none and enables no attribute arrays.
            const auto point = [&](int attribute, GLint components, size_t offset) {
                glVertexAttribPointer(material.attributes[attribute], components, GL_FLOAT, GL_FALSE,
                                      sizeof(Vertex), reinterpret_cast<const void*>(offset));
            };
            point(0, 3, offsetof(Vertex, position));
            point(1, 2, offsetof(Vertex, coordinate));
            if (index == 1)
                point(2, 3, offsetof(Vertex, normal));
            if (index == 1)
                glEnable(GL_BLEND);
            else
                glDisable(GL_BLEND);
        }
        glBindTexture(GL_TEXTURE_2D, static_cast<IDirect3DTexture_Mac*>(m_textures[draw % Textures])->m_name);
        // Uniforms go to the program in use, so this has to come after glUseProgram.
        glUniform4fv(material.matrix, 4, constants.matrix.data());
        if (index == 1)
            glUniform4fv(material.light, 2, constants.light.data());
        glUniform4fv(material.tint, 1, constants.tint.data());
        // The null pointer means offset 0 in the index buffer that is still bound.
        glDrawElements(GL_TRIANGLES, 6, GL_UNSIGNED_SHORT, nullptr);
    }
    glFinish();
}

} // namespace

MEASURE(Draws) {
    // Created outside Compare, so that neither side's time includes making the resources or
    // looking up the programs.
    Scene scene;
    Compare({
        .what = "processor time of 5,000 draws through the device",
        .against = "the same calls of OpenGL by hand",
        .ours = [&] { scene.DrawWithDevice(); },
        .theirs = [&] { scene.DrawByHand(); },
        .aim = 0.8,
        .rounds = 30,
        .processorTime = true,
    });
}
