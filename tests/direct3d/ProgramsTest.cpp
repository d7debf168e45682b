/*
 * Draws a mesh over a 4 by 4 target with small shaders and compares the colours that come back, so
 * that a wrong link, constant or sampler shows as a wrong picture. Assembled code may first get a
 * constant table or shader text spliced in behind its version token; the mesh then creates the
 * shader, sets it and holds it until its own end. The mesh borrows the bench's device, so the
 * bench is declared first and dies last. The last tests feed in damaged code and look directly at
 * register arrays and dirty ranges.
 */
#include <array>
#include <bit>
#include <cstring>

#include <SDL_video.h>
#include <gtest/gtest.h>

#include "direct3d/d3dx/ShaderSize.h"
#include "direct3d/d3dx9.h"
#include "direct3d/device/Device.h"
#include "direct3d/shaders/DefaultConstants.h"
#include "direct3d/shaders/ShaderTokens.h"
#include "platform/opengl/EntryPoints.h"
#include "tests/direct3d/DeviceBench.h"
#include "tests/support/DamagedFiles.h"
#include "tests/support/Preferences.h"

namespace {

constexpr Color Red{255, 0, 0};
constexpr Color Green{0, 255, 0};
constexpr Color Blue{0, 0, 255};

// Global because the loader hands out plain function pointers, which can't carry a counter with
// them.
int theLinks = 0;

// Stands in for glLinkProgram: it counts the call and passes it on to the real function, so
// programs still link and draw.
void CountLink(unsigned program) {
    ++theLinks;
    reinterpret_cast<void (*)(unsigned)>(SDL_GL_GetProcAddress("glLinkProgram"))(program);
}

// Swaps in the counting function for one name; the other names resolve as they would through SDL.
void* LoadCountingLinks(const char* name) {
    return std::strcmp(name, "glLinkProgram") == 0 ? reinterpret_cast<void*>(CountLink)
                                                   : SDL_GL_GetProcAddress(name);
}

// Triangles over the whole target, with a colour and a coordinate at each corner.
class Mesh {
public:
    // Fills the buffer and leaves stream 0 and the declaration set on the device, so that a draw
    // needs nothing more than shaders. The device is kept as a bare pointer without a reference of
    // its own.
    explicit Mesh(IDirect3DDevice9* device)
        : m_device(device) {
        // Three floats, two floats and a packed colour take 12 + 8 + 4 = 24 bytes. The offsets 0,
        // 12 and 20 in the declaration below depend on this order.
        struct Vertex {
            std::array<float, 3> position;
            std::array<float, 2> coordinate;
            D3DCOLOR color;
        };
        // Opaque red, while the coordinate is (0, 1) at every corner. A FLOAT2 input is filled up
        // to (0, 1, 0, 1), which is green when shown as a colour. Red or green thus tells which
        // input a pixel shader has read.
        constexpr D3DCOLOR Color = 0xFFFF0000;
        // In the order of a strip: top left, top right, bottom left, bottom right. With w at 1
        // these positions already are clip space and reach the edges of the target.
        const std::array<Vertex, 4> vertices{{{{-1, 1, 0.5F}, {0, 1}, Color},
                                              {{1, 1, 0.5F}, {0, 1}, Color},
                                              {{-1, -1, 0.5F}, {0, 1}, Color},
                                              {{1, -1, 0.5F}, {0, 1}, Color}}};
        constexpr D3DVERTEXELEMENT9 Elements[] = {
            {0, 0, D3DDECLTYPE_FLOAT3, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_POSITION, 0},
            {0, 12, D3DDECLTYPE_FLOAT2, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_TEXCOORD, 0},
            {0, 20, D3DDECLTYPE_D3DCOLOR, D3DDECLMETHOD_DEFAULT, D3DDECLUSAGE_COLOR, 0},
            D3DDECL_END(),
        };
        device->CreateVertexBuffer(sizeof vertices, 0, 0, D3DPOOL_MANAGED, &m_buffer, nullptr);
        void* memory = nullptr;
        // An offset and size of zero lock the whole buffer.
        m_buffer->Lock(0, 0, &memory, 0);
        std::memcpy(memory, vertices.data(), sizeof vertices);
        m_buffer->Unlock();
        device->CreateVertexDeclaration(Elements, &m_declaration);
        device->SetStreamSource(0, m_buffer, 0, sizeof(Vertex));
        device->SetVertexDeclaration(m_declaration);
    }
    // Gives back the one reference that each creation returned. Shaders that a test creates on the
    // device itself are not in the list, and the test releases those.
    ~Mesh() {
        for (IUnknown* object : m_objects)
            object->Release();
        m_buffer->Release();
        m_declaration->Release();
    }
    // A copy would release the same objects a second time.
    Mesh(const Mesh&) = delete;
    Mesh& operator=(const Mesh&) = delete;

    // The mesh releases the shaders.
    IDirect3DVertexShader9* UseVertexShader(const std::vector<DWORD>& code) {
        // The new shader stays set after this returns. The pointer is for switching back to it
        // later and must not be released by the caller.
        IDirect3DVertexShader9* shader = nullptr;
        EXPECT_EQ(m_device->CreateVertexShader(code.data(), &shader), S_OK);
        m_device->SetVertexShader(shader);
        m_objects.push_back(shader);
        return shader;
    }
    IDirect3DPixelShader9* UsePixelShader(const std::vector<DWORD>& code) {
        IDirect3DPixelShader9* shader = nullptr;
        EXPECT_EQ(m_device->CreatePixelShader(code.data(), &shader), S_OK);
        m_device->SetPixelShader(shader);
        m_objects.push_back(shader);
        return shader;
    }
    auto* UseVertexShader(const std::string& text) { return UseVertexShader(Assemble(text)); }
    auto* UsePixelShader(const std::string& text) { return UsePixelShader(Assemble(text)); }

    // Two triangles of a strip use all four corners.
    HRESULT Draw() { return m_device->DrawPrimitive(D3DPT_TRIANGLESTRIP, 0, 2); }

private:
    IDirect3DDevice9* m_device;
    IDirect3DVertexBuffer9* m_buffer = nullptr;
    IDirect3DVertexDeclaration9* m_declaration = nullptr;
    std::vector<IUnknown*> m_objects;
};

// Hands on position, coordinate and colour unchanged, so the pixel shader alone decides what is
// seen.
constexpr const char* PassEverything = R"(
    vs_2_0
    dcl_position v0
    dcl_texcoord v1
    dcl_color v2
    mov oPos, v0
    mov oT0, v1
    mov oD0, v2)";
// Gives green with the coordinates of the mesh.
constexpr const char* ShowCoordinate = R"(
    ps_2_0
    dcl t0
    mov r0, t0
    mov oC0, r0)";
// Gives red with the colours of the mesh.
constexpr const char* ShowColor = R"(
    ps_2_0
    dcl v0
    mov oC0, v0)";

// A constant of a table that a compiler would have written.
HLSLUtils::TableConstant MakeConstant(const char* name, const char* type, WORD firstRegister,
                                      WORD registers = 0) {
    HLSLUtils::TableConstant constant{.name = name};
    EXPECT_TRUE(HLSLUtils::GetInfoFromType(type, &constant.info, &constant.type));
    constant.info.RegisterIndex = firstRegister;
    // Zero keeps the count that came from the type. A caller that passes a count overrides it, as
    // with 60 registers for "float4[60]".
    if (registers)
        constant.info.RegisterCount = registers;
    return constant;
}

// The version token has to stay the first word, so the table goes in right behind it. The code is
// taken by value, and the caller's copy stays as it was.
std::vector<DWORD> WithTable(std::vector<DWORD> code, std::vector<HLSLUtils::TableConstant> constants) {
    const auto table = HLSLUtils::BuildCTAB(code.front(), constants);
    code.insert(code.begin() + 1, table.begin(), table.end());
    return code;
}

// Puts shader text into a comment behind the version token. Applied to the result of WithTable, it
// places the text ahead of the table.
std::vector<DWORD> WithText(std::vector<DWORD> code, std::string text) {
    // Rounds down to whole words and adds one, which leaves one to four zero bytes at the end. A
    // text of 10 bytes grows to 12, and one of 8 bytes to 12 as well, so it is terminated in
    // either case.
    text.resize(text.size() / sizeof(DWORD) * sizeof(DWORD) + sizeof(DWORD));
    std::vector<DWORD> comment(2 + text.size() / sizeof(DWORD));
    // The length field leaves out the comment token itself but counts the tag. With 12 bytes of
    // text the vector has 2 + 3 = 5 words, and the field says 4.
    comment[0] = D3DSIO_COMMENT | (comment.size() - 1) << D3DSI_COMMENTSIZE_SHIFT;
    comment[1] = CommentGLSL;
    std::memcpy(&comment[2], text.data(), text.size());
    code.insert(code.begin() + 1, comment.begin(), comment.end());
    return code;
}

// The expected picture is 4 by 4 pixels, so the bench has to be of that size.
testing::AssertionResult Shows(DeviceBench& bench, const Color& color) {
    return SamePicture(Picture(4, 4, color), bench.Read(), 1, false);
}

} // namespace

TEST(ProgramPictures, PassesOverOneMeshLinkOnce) {
    // Set before the device exists, so that the device finds the counting function when it looks
    // up its entry points. The inner block ends the device before the loader is taken away again.
    PLX::NativeOgl::SetLoader(LoadCountingLinks);
    {
        DeviceBench bench(4, 4);
        Mesh mesh(bench.device);
        mesh.UseVertexShader(PassEverything);
        IDirect3DPixelShader9* coordinate = mesh.UsePixelShader(ShowCoordinate);
        IDirect3DPixelShader9* color = mesh.UsePixelShader(ShowColor);
        // Forgets the links that setting up may have caused; from here on the draws alone count.
        theLinks = 0;
        for (int i = 0; i < 2; ++i) {
            bench->SetPixelShader(coordinate);
            EXPECT_EQ(mesh.Draw(), S_OK);
            EXPECT_TRUE(Shows(bench, Green));
            bench->SetPixelShader(color);
            EXPECT_EQ(mesh.Draw(), S_OK);
            EXPECT_TRUE(Shows(bench, Red));
        }
        // Four draws use two pairs of shaders. The second round has to find the programs that the
        // first one linked.
        EXPECT_EQ(theLinks, 2);
    }
    PLX::NativeOgl::SetLoader(nullptr);
}

TEST(ProgramPictures, ShowWhateverLanguageThePreferencesAskFor) {
    // Written before the bench is made, so that the device starts with the preference in place.
    WritePreferences(R"({"PLXGenerateGLSL": false})");
    DeviceBench bench(4, 4);
    Mesh mesh(bench.device);
    mesh.UseVertexShader(PassEverything);
    mesh.UsePixelShader(ShowColor);
    EXPECT_EQ(mesh.Draw(), S_OK);
    EXPECT_TRUE(Shows(bench, Red));
}

// A program that wasn't in use while constants changed gets them at its next draw.
TEST(ProgramPictures, EveryProgramHasTheLatestConstants) {
    DeviceBench bench(4, 4);
    Mesh mesh(bench.device);
    mesh.UseVertexShader(PassEverything);
    // Both programs read c3, but the second also reads c1. A change of c3 therefore concerns a
    // program that isn't in use at that moment.
    IDirect3DPixelShader9* first = mesh.UsePixelShader("ps_2_0\nmov r0, c3\nmov oC0, r0");
    IDirect3DPixelShader9* second = mesh.UsePixelShader("ps_2_0\nadd r0, c3, c1\nmov oC0, r0");
    const auto set = [&](UINT start, std::array<float, 4> value) {
        bench->SetPixelShaderConstantF(start, value.data(), 1);
    };
    const auto draw = [&](IDirect3DPixelShader9* shader) {
        bench->SetPixelShader(shader);
        EXPECT_EQ(mesh.Draw(), S_OK);
    };

    set(3, {1, 0, 0, 1});
    draw(first);
    EXPECT_TRUE(Shows(bench, Red));
    // Makes the second program take up the old c3, so that the next values have something stale to
    // replace. The picture isn't checked because c1 hasn't been set yet.
    draw(second);
    set(3, {0, 0, 1, 1});
    set(1, {0, 1, 0, 0});
    draw(second);
    // c3 + c1 = (0, 0, 1, 1) + (0, 1, 0, 0) = (0, 1, 1, 1).
    EXPECT_TRUE(Shows(bench, {0, 255, 255}));
    draw(first);
    // The first program last drew with a red c3. The blue was set and uploaded while the second
    // was in use, and must not count as delivered to both.
    EXPECT_TRUE(Shows(bench, Blue));
    set(3, {0, 0, 0, 1});
    draw(first);
    // Here the program stays the same between two draws, so the change must be noticed without a
    // switch.
    EXPECT_TRUE(Shows(bench, {0, 0, 0}));
}

TEST(ProgramPictures, ConstantsOfEveryKindReachTheirNames) {
    DeviceBench bench(4, 4);
    Mesh mesh(bench.device);
    mesh.UseVertexShader(PassEverything);
    // The names take the place of bare registers: c2 is Start, c5 is the second element of Steps,
    // which begins at c4, i1 is Count and b3 is IsGreen.
    mesh.UsePixelShader(
        WithTable(Assemble(R"(
                                      ps_3_0
                                      mov r0, c2
                                      rep i1
                                      add r0, r0, c5
                                      endrep
                                      if b3
                                      mov r0.y, c2.w
                                      endif
                                      mov oC0, r0)"),
                  {MakeConstant("Start", "float4", 2), MakeConstant("Steps", "float4[3]", 4, 3),
                   MakeConstant("Count", "int", 1), MakeConstant("IsGreen", "bool", 3)}));
    // One upload fills c2 to c5 and so spans two named constants. The w of c2 is the green that
    // the branch adds, and the x of c5 is what each turn of the loop adds to red.
    constexpr float floats[4][4] = {{0, 0, 0, 1}, {}, {}, {0.2F, 0, 0, 0}};
    bench->SetPixelShaderConstantF(2, floats[0], 4);
    // Two turns give 2 * 0.2 = 0.4, or 102 of 255; five turns give 1, or 255. No turns leave the
    // black of c2.
    for (const auto& [count, isGreen, expected] : {std::tuple{0, FALSE, Color{0, 0, 0}},
                                                   {2, FALSE, {102, 0, 0}},
                                                   {2, TRUE, {102, 255, 0}},
                                                   {5, TRUE, {255, 255, 0}}}) {
        // The loop takes its count from the first component; the sevens would show if another one
        // were read.
        const int counts[4] = {count, 7, 7, 7};
        const BOOL isOn = isGreen;
        bench->SetPixelShaderConstantI(1, counts, 1);
        bench->SetPixelShaderConstantB(3, &isOn, 1);
        EXPECT_EQ(mesh.Draw(), S_OK);
        EXPECT_TRUE(Shows(bench, expected));
    }
}

// Registers that the program doesn't read must not reach the uniforms that stand behind its own.
TEST(ProgramPictures, OnlyWhatAProgramReadsIsUploaded) {
    for (const bool cacheUniforms : {false, true}) {
        SCOPED_TRACE(cacheUniforms);
        DeviceBench bench(4, 4);
        // Switched before the mesh makes its shaders, so that both ways of uploading are run with
        // the same programs.
        static_cast<IDirect3DDevice_Mac*>(bench.device)->m_display.glCaps.cacheGLSLUniforms = cacheUniforms;
        Mesh mesh(bench.device);
        // Reads c3 and c1 here and c2 in the pixel shader. These leave gaps in the register range
        // on both sides.
        mesh.UseVertexShader(R"(
            vs_2_0
            dcl_position v0
            dcl_color v2
            mul r0, v0, c3
            mov oPos, r0
            mul r0, v2, c1
            mov oD0, r0)");
        mesh.UsePixelShader(R"(
            ps_2_0
            dcl v0
            mul r0, v0, c2
            mov oC0, r0)");
        // Ones in c0 to c3 make the multiplications in both shaders change nothing, so red stays
        // red.
        const std::array<float, 4> one{1, 1, 1, 1};
        std::array<float, 17 * 4> nonsense;
        nonsense.fill(-7);
        for (UINT reg = 0; reg < 4; ++reg) {
            bench->SetVertexShaderConstantF(reg, one.data(), 1);
            bench->SetPixelShaderConstantF(reg, one.data(), 1);
        }
        // Covers c4 to c20, which neither shader reads. If these values spilled into the uniforms
        // that follow, the fog or the colour below would come out wrong.
        bench->SetVertexShaderConstantF(4, nonsense.data(), 17);
        bench->SetPixelShaderConstantF(4, nonsense.data(), 17);

        // The depth is 1 everywhere: half of the way through the fog.
        bench->SetRenderState(D3DRS_FOGENABLE, TRUE);
        bench->SetRenderState(D3DRS_FOGTABLEMODE, D3DFOG_LINEAR);
        // Render states are DWORDs, so the bits of the float are passed on without a conversion to
        // an integer.
        bench->SetRenderState(D3DRS_FOGSTART, std::bit_cast<DWORD>(0.5F));
        bench->SetRenderState(D3DRS_FOGEND, std::bit_cast<DWORD>(1.5F));
        bench->SetRenderState(D3DRS_FOGCOLOR, 0x0000FF);
        EXPECT_EQ(mesh.Draw(), S_OK);
        // The fog factor is (1.5 - 1) / (1.5 - 0.5) = 0.5, which mixes red and blue in equal
        // parts: 127.5, rounded to 128.
        EXPECT_TRUE(Shows(bench, {128, 0, 128}));
        bench->SetRenderState(D3DRS_FOGENABLE, FALSE);
        EXPECT_EQ(mesh.Draw(), S_OK);
        EXPECT_TRUE(Shows(bench, Red));
    }
}

// Direct3D allows it; where nothing was written, colours are white.
TEST(ProgramPictures, PixelShadersMayReadWhatNobodyWrites) {
    DeviceBench bench(4, 4);
    Mesh mesh(bench.device);
    // Writes oT0 but neither oT3 nor oD0, both of which the pixel shader reads.
    mesh.UseVertexShader("vs_2_0\ndcl_position v0\ndcl_texcoord v1\nmov oPos, v0\nmov oT0, v1");
    mesh.UsePixelShader(R"(
        ps_2_0
        dcl t0
        dcl t3
        dcl v0
        mul r0, t0, v0
        add r0, r0, t3
        mov oC0, r0)");
    EXPECT_EQ(mesh.Draw(), S_OK);
    // The coordinate (0, 1, 0, 1) times white stays green, and the unwritten t3 must add nothing
    // to it.
    EXPECT_TRUE(Shows(bench, Green));
}

TEST(ProgramPictures, DrawsThatCannotWorkFailAndAreLoggedOnce) {
    DeviceBench bench(4, 4);
    Mesh mesh(bench.device);
    auto* device = static_cast<IDirect3DDevice_Mac*>(bench.device);
    // No shader has been set yet.
    EXPECT_EQ(mesh.Draw(), D3DERR_INVALIDCALL);

    // The pixel shader is accepted when it is created, and the failure comes with the draw. The
    // same instruction makes the creation of a vertex shader fail further down.
    const auto untranslatable = Assemble("ps_2_0\ndcl t0\nm4x4 r0, t0, c0\nmov oC0, r0");
    IDirect3DPixelShader9* shader = nullptr;
    testing::internal::CaptureStderr();
    EXPECT_EQ(device->PLXCreatePixelShader(untranslatable.data(), &shader, "mist", "swamp"), S_OK);
    mesh.UseVertexShader(PassEverything);
    bench->SetPixelShader(shader);
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(mesh.Draw(), D3DERR_INVALIDCALL);
    const std::string log = testing::internal::GetCapturedStderr();
    const size_t named = log.find("pixel shader mist of swamp");
    EXPECT_NE(named, std::string::npos) << log;
    // "mist" begins 13 characters into the phrase, so a search from 20 on skips the first mention.
    // A second one would mean that a later draw of the three had logged again.
    EXPECT_EQ(log.find("mist", named + 20), std::string::npos) << log;
    // Created on the device and not through the mesh, so the test holds this reference.
    shader->Release();

    // A vertex shader is refused at once.
    IDirect3DVertexShader9* vertexShader = nullptr;
    testing::internal::CaptureStderr();
    EXPECT_EQ(bench->CreateVertexShader(
                  Assemble("vs_2_0\ndcl_position v0\nm4x4 r0, v0, c0\nmov oPos, r0").data(), &vertexShader),
              D3DERR_INVALIDCALL);
    // Fetching the text also ends the capture, which must happen before the next one may begin.
    EXPECT_NE(testing::internal::GetCapturedStderr().find("vertex shader"), std::string::npos);
    EXPECT_EQ(vertexShader, nullptr);

    // What one of the two declares in another way doesn't link.
    testing::internal::CaptureStderr();
    // Both shaders call a constant "shared", one with two elements and the other with three. Each
    // is fine alone, but a uniform must have the same type in both stages of a program.
    mesh.UseVertexShader(WithTable(Assemble("vs_2_0\ndcl_position v0\nadd r0, v0, c0\nmov oPos, r0"),
                                   {MakeConstant("shared", "float4[2]", 0)}));
    mesh.UsePixelShader(
        WithTable(Assemble("ps_2_0\nmov r0, c2\nmov oC0, r0"), {MakeConstant("shared", "float4[3]", 0)}));
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(mesh.Draw(), D3DERR_INVALIDCALL);
    EXPECT_NE(testing::internal::GetCapturedStderr().find("don't link"), std::string::npos);

    // The failures before must leave nothing behind that spoils a good pair.
    mesh.UsePixelShader(ShowColor);
    mesh.UseVertexShader(PassEverything);
    EXPECT_EQ(mesh.Draw(), S_OK);
    EXPECT_TRUE(Shows(bench, Red));
}

TEST(ProgramPictures, ShadersOutliveTheirCallersWhileDrawnWith) {
    DeviceBench bench(4, 4);
    Mesh mesh(bench.device);
    mesh.UseVertexShader(PassEverything);
    // New shaders get the names of the old ones in OpenGL.
    for (const auto& [text, color] : {std::pair{ShowColor, Red}, {ShowCoordinate, Green}, {ShowColor, Red}}) {
        IDirect3DPixelShader9* shader = nullptr;
        ASSERT_EQ(bench->CreatePixelShader(Assemble(text).data(), &shader), S_OK);
        bench->SetPixelShader(shader);
        EXPECT_EQ(mesh.Draw(), S_OK);
        EXPECT_TRUE(Shows(bench, color));
        // Gives up the test's only reference while the shader is still the current one; the draw
        // below has to work without it.
        shader->Release();
        // Wipes the colour of the first draw, so that the picture below can come from the second
        // draw alone.
        bench->Clear(0, nullptr, D3DCLEAR_TARGET, 0, 1, 0);
        EXPECT_EQ(mesh.Draw(), S_OK);
        EXPECT_TRUE(Shows(bench, color));
    }
}

// Also when they die while a state block records, which must not learn of it.
TEST(ProgramPictures, DyingShadersLeaveTheDevice) {
    DeviceBench bench(4, 4);
    const Mesh mesh(bench.device);
    for (const bool records : {false, true}) {
        SCOPED_TRACE(records);
        IDirect3DVertexShader9* vertexShader = nullptr;
        IDirect3DPixelShader9* pixelShader = nullptr;
        ASSERT_EQ(bench->CreateVertexShader(Assemble(PassEverything).data(), &vertexShader), S_OK);
        ASSERT_EQ(bench->CreatePixelShader(Assemble(ShowColor).data(), &pixelShader), S_OK);
        bench->SetVertexShader(vertexShader);
        bench->SetPixelShader(pixelShader);
        IDirect3DStateBlock9* block = nullptr;
        if (records) {
            EXPECT_EQ(bench->BeginStateBlock(), S_OK);
        }
        // Both shaders are set but not drawn with, and these are the test's only references. With
        // recording on, this happens between the beginning and the end of the block.
        vertexShader->Release();
        pixelShader->Release();
        if (records) {
            EXPECT_EQ(bench->EndStateBlock(&block), S_OK);
            block->Release();
        }
        // Both variables still hold the addresses of the released shaders, so finding null proves
        // that the calls have overwritten them.
        EXPECT_EQ(bench->GetVertexShader(&vertexShader), S_OK);
        EXPECT_EQ(bench->GetPixelShader(&pixelShader), S_OK);
        EXPECT_TRUE(!vertexShader && !pixelShader);
    }
}

// OpenGL fills what a texture lacks with other values than Direct3D.
TEST(ProgramPictures, MissingChannelsAreOne) {
    DeviceBench bench(4, 4);
    IDirect3DTexture9* texture = nullptr;
    ASSERT_EQ(bench->CreateTexture(1, 1, 1, 0, D3DFMT_R32F, D3DPOOL_MANAGED, &texture, nullptr), S_OK);
    D3DLOCKED_RECT locked;
    ASSERT_EQ(texture->LockRect(0, &locked, nullptr, 0), S_OK);
    *static_cast<float*>(locked.pBits) = 0.5F;
    EXPECT_EQ(texture->UnlockRect(0), S_OK);
    // The single red channel gives 127.5, rounded to 128. Direct3D reads the missing green and
    // blue as 1, where OpenGL would give 0.
    EXPECT_TRUE(SamePicture(Picture(4, 4, {128, 255, 255}), bench.Draw({.textures = {texture}}), 1));
    texture->Release();
}

TEST(ProgramPictures, ShadersReadWhatTheirPreshadersLeave) {
    DeviceBench bench(4, 4);
    Mesh mesh(bench.device);
    mesh.UseVertexShader(PassEverything);
    // Names registers 5 and 6 as those that the preshader writes.
    const std::vector<DWORD> preshader = {0x0009FFFE, CommentPRES, 0x46580201, 0x0005FFFE, CommentPRSI,
                                          5,          0,           0,          2,          D3DSIO_END};
    std::vector<DWORD> code = Assemble("ps_2_0\nmov r0, c5\nadd r0, r0, c6\nmov oC0, r0");
    code.insert(code.begin() + 1, preshader.begin(), preshader.end());
    mesh.UsePixelShader(code);
    // c5 + c6 = (1, 0, 0, 1) + (0, 0, 1, 0), which is opaque magenta.
    const std::array<float, 8> values{1, 0, 0, 1, 0, 0, 1, 0};
    bench->SetPixelShaderConstantF(5, values.data(), 2);
    EXPECT_EQ(mesh.Draw(), S_OK);
    EXPECT_TRUE(Shows(bench, {255, 0, 255}));

    // The preshader went in behind the version token, so its word 8, the number of registers, is
    // now word 9.
    code[9] = 0xFFFFFFFF; // More registers than there are.
    mesh.UsePixelShader(code);
    EXPECT_EQ(mesh.Draw(), D3DERR_INVALIDCALL);
}

TEST(ProgramPictures, ShadersMayBringTheirOwnText) {
    DeviceBench bench(4, 4);
    Mesh mesh(bench.device);
    // A matrix of four rows and three columns: the fourth column is the identity's.
    const auto useVertexShader = [&](const std::string& input) {
        // The bytecode and the text draw differently: the text alone uses the matrix. The table
        // still ties the names in the text to registers.
        mesh.UseVertexShader(WithText(WithTable(Assemble("vs_2_0\ndcl_position v0\nmov oPos, v0"),
                                                {MakeConstant("scale", "float4x3", 2)}),
                                      "#version 100\nattribute vec4 " + input +
                                          ";\nuniform mat4 scale;\nvoid main() { gl_Position = scale * " +
                                          input + "; }"));
    };
    // Were the bytecode used, the picture would be the plain c0. The text reads amount from c1,
    // colors[1] from c5 and the picture from sampler 3.
    mesh.UsePixelShader(
        WithText(WithTable(Assemble("ps_2_0\nmov oC0, c0"),
                           {MakeConstant("amount", "float", 1), MakeConstant("colors", "float3[2]", 4, 2),
                            MakeConstant("picture", "sampler2D", 3)}),
                 "#version 100\nprecision mediump float;\nuniform float amount;\nuniform vec3 colors[2];\n"
                 "uniform sampler2D picture;\nvoid main() {\n"
                 "gl_FragColor = texture2D(picture, vec2(0.5)) + vec4(colors[1] * amount, 1.0); }"));
    // The registers c2 to c4 get the first three axes of the identity, so the position comes out
    // unchanged.
    const std::array<float, 12> axes{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0};
    const std::array<float, 4> half{0.5F};
    // colors begins at c4, so c5 is colors[1]. Its blue of 2 times the amount of 0.5 gives 1, and
    // the green comes from the texture.
    const std::array<float, 4> blue{0, 0, 2, 0};
    bench->SetVertexShaderConstantF(2, axes.data(), 3);
    bench->SetPixelShaderConstantF(1, half.data(), 1);
    bench->SetPixelShaderConstantF(5, blue.data(), 1);
    bench->SetTexture(3, bench.MakeTexture(Picture(1, 1, Green)));
    // The attribute may be named after its register or after its usage, and has to be found either
    // way.
    for (const char* input : {"v0", "position"}) {
        SCOPED_TRACE(input);
        bench->Clear(0, nullptr, D3DCLEAR_TARGET, 0, 1, 0);
        useVertexShader(input);
        EXPECT_EQ(mesh.Draw(), S_OK);
        EXPECT_TRUE(Shows(bench, {0, 255, 255}));
    }
}

TEST(ProgramPictures, ByteCodeInTheOtherOrderDrawsTheSame) {
    DeviceBench bench(4, 4);
    Mesh mesh(bench.device);
    // Reverses the bytes of every word, the version token included, so the order has to be
    // recognised from the code itself.
    const auto swapped = [](std::vector<DWORD> code) {
        for (DWORD& token : code)
            token = __builtin_bswap32(token);
        return code;
    };
    mesh.UseVertexShader(swapped(Assemble(PassEverything)));
    mesh.UsePixelShader(swapped(Assemble(ShowColor)));
    EXPECT_EQ(mesh.Draw(), S_OK);
    EXPECT_TRUE(Shows(bench, Red));
}

TEST(Programs, DamagedShadersAreRefusedOrDrawNothingElse) {
    DeviceBench bench(4, 4);
    Mesh mesh(bench.device);
    mesh.UsePixelShader(ShowColor);

    // Constants outside the registers.
    mesh.UseVertexShader(WithTable(Assemble("vs_2_0\ndcl_position v0\nadd r0, v0, c1020\nmov oPos, r0"),
                                   {MakeConstant("last", "float4[60]", 1020, 60),
                                    MakeConstant("outside", "float4[9]", 60000, 9),
                                    MakeConstant("flags", "bool[40]", 10, 40)}));
    // The result isn't checked; the draw has to get through without touching memory outside the
    // registers.
    mesh.Draw();

    IDirect3DPixelShader9* pixelShader = nullptr;
    for (const char* text : {"ps_2_0", "vs_1_1", "!!ARBfp1.0\nEND", ""}) {
        // 32 zero bytes hold the longest of the texts, and what follows the text stays zero.
        std::vector<DWORD> words(8);
        std::strcpy(reinterpret_cast<char*>(words.data()), text);
        EXPECT_EQ(bench->CreatePixelShader(words.data(), &pixelShader), D3DERR_INVALIDCALL) << text;
    }
    // A well-formed vertex shader is refused as well when it is offered as a pixel shader.
    EXPECT_EQ(bench->CreatePixelShader(Assemble(PassEverything).data(), &pixelShader), D3DERR_INVALIDCALL);

    const auto good =
        WithTable(Assemble("ps_2_0\ndcl t0\ndcl_2d s0\ntexld r0, t0, s0\nmul r0, r0, c1\nmov oC0, r0"),
                  {MakeConstant("tint", "float4[4]", 0), MakeConstant("picture", "sampler2D", 0)});
    testing::internal::CaptureStderr();
    int count = 0;
    ForEachDamagedCopy(std::as_bytes(std::span(good)), [&](std::span<const std::byte> bytes) {
        const auto* code = reinterpret_cast<const DWORD*>(bytes.data());
        // Whoever reads a file knows its length.
        if (_D3DXGetShaderSize(code, bytes.size()) == 0 ||
            FAILED(bench->CreatePixelShader(code, &pixelShader)))
            return;
        bench->SetPixelShader(pixelShader);
        // Draws with one of every 16 copies that were accepted. The damage may change what is
        // seen, so neither the result nor the picture is compared.
        if (++count % 16 == 0)
            mesh.Draw();
        pixelShader->Release();
    });
    // Ends the capture and drops the messages about the damaged copies.
    testing::internal::GetCapturedStderr();
    // Guards against a run in which nearly all copies are refused and the draws above hardly
    // happen.
    EXPECT_GT(count, 100);
}

TEST(Programs, ConstantsStayInsideTheirRegisters) {
    DeviceBench bench(4, 4);
    auto* device = static_cast<IDirect3DDevice_Mac*>(bench.device);
    std::array<float, 8 * 4> data;
    data.fill(3);
    // Eight registers from 1020 on would end at 1027. The four that exist are written and the rest
    // is dropped.
    bench->SetVertexShaderConstantF(1020, data.data(), 8);
    EXPECT_EQ(device->m_vertexConstants.floats[1023].w, 3);
    // The start plus 8 wraps around to 6 in 32 bits, so a check of the sum alone would let it
    // through. Register 0 would then get a 3.
    bench->SetVertexShaderConstantF(0xFFFFFFFE, data.data(), 8);
    EXPECT_EQ(device->m_vertexConstants.floats[0].x, 0);

    bench->SetPixelShaderConstantF(device->m_pixelConstants.usableFloats - 1, data.data(), 2);
    std::array<float, 8> read{};
    bench->GetPixelShaderConstantF(device->m_pixelConstants.usableFloats - 1, read.data(), 2);
    // The last usable register returns its four values. The second one lies outside, so its half
    // of the array keeps its zeros.
    EXPECT_EQ(read, (std::array<float, 8>{3, 3, 3, 3}));

    // The 7 is the first value of the second register, which is 15 when the upload starts at 14.
    // The third register would be 16 and doesn't exist.
    const std::array<int, 3 * 4> integers{0, 0, 0, 0, 7};
    bench->SetPixelShaderConstantI(14, integers.data(), 3);
    EXPECT_EQ(device->m_pixelConstants.integers[15].x, 7);
}

TEST(Programs, RegisterRangesMerge) {
    const struct {
        RegisterRange added;
        std::vector<UINT> result;
    } cases[] = {
        {{10, 12}, {10, 12}},        {{20, 22}, {20, 22, 10, 12}}, {{5, 10}, {5, 12, 20, 22}}, // Touches.
        {{12, 20}, {5, 22}},                                                                   // Joins two.
        {{30, 31}, {30, 31, 5, 22}},
    };
    // Lives across the cases, so each result builds on the one before and their order matters. A
    // new or merged range goes to the front: adding 5 to 10 turns 10 to 12 into 5 to 12 and puts
    // it before 20 to 22.
    std::list<RegisterRange> ranges;
    for (const auto& [added, result] : cases) {
        MacAddDirtyRange(ranges, added.first, added.last);
        std::vector<UINT> bounds;
        for (const auto& range : ranges)
            bounds.insert(bounds.end(), {range.first, range.last});
        EXPECT_EQ(bounds, result) << added.first;
    }
}
