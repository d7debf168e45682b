/*
 * Measures three jobs of the engine: drawing a crowd of objects, loading a skinned model and
 * testing segments against a walk mesh. Each builds its data with the kit, gives the same work to
 * the engine and to a bare counterpart, and hands both to Compare. The draws by hand rely on
 * shader constants that the engine's pass leaves on the device, so the engine must draw first.
 * Pictures are compared before the timing, and hit counts after it.
 */
#include "bench/Measure.h"
#include "direct3d/Held.h"
#include "direct3d/d3dx9.h"
#include "engine/backend/BufferPools.h"
#include "engine/backend/D3DRender.h"
#include "engine/materials/Material.h"
#include "engine/models/MdlNodeTriMesh.h"
#include "engine/models/Model.h"
#include "engine/models/ModelRegistry.h"
#include "engine/objects/CHitInfo.h"
#include "engine/objects/PartTriMesh.h"
#include "engine/shading/PixelEffects.h"
#include "engine/shading/VertexPrograms.h"
#include "engine/support/SceneBench.h"
#include "engine/support/TestModels.h"
#include "engine/textures/CZypTexture.h"
#include "kit/formats/Material.h"
#include "kit/formats/Texture.h"
#include "platform/opengl/OpenGLES.h"

#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>
#include <btBulletCollisionCommon.h>

#include <cstring>
#include <random>
#include <stdexcept>

namespace {

constexpr char WithoutScreenEffects[] = "[Render]\nBloomLighting=0\n";

// Small boxes of several colours on a grid, all in view.
class Crowd {
public:
    Crowd() {
        constexpr int Objects = 1000, Kinds = 8, Columns = 32;
        for (uint32_t kind = 0; kind < Kinds; kind++) {
            const std::string name = "box" + std::to_string(kind);
            m_bench.Add(BoxModel(name, static_cast<int32_t>(kind), 0.25f));
            // The kinds differ in the lowest byte of the colour alone: the last adds 30 * 7 = 210,
            // which still fits there.
            m_bench.AddResources(
                {kit::MaterialResource(kind, {.textures = {name}}),
                 {name + ".tga", kit::WriteTga(kit::PlainImage(4, 4, 0xFFFF0000 + 30 * kind))}});
        }
        // Rows of 32, with the kinds taking turns: object 33 stands at (1, 1) and is a "box1".
        for (int i = 0; i < Objects; i++) {
            const Vector place{static_cast<float>(i % Columns), static_cast<float>(i / Columns), 0};
            m_objects.push_back(m_bench.AddObject(("box" + std::to_string(i % Kinds)).c_str(), place));
        }
        // Above the middle of the columns, at (16, 16) and 48 units up.
        m_bench.camera->SetPosition({Columns / 2, Columns / 2, 1.5f * Columns});

        // The engine's frame comes first, because the draws by hand use its constants. The second
        // condition rejects a picture equal to a newly made one, or two frames without objects
        // would pass as the same.
        const Picture byEngine = m_bench.Frame([&] { DrawWithEngine(); });
        if (byEngine.pixels != m_bench.Frame([&] { DrawByHand(); }).pixels ||
            byEngine.pixels == Picture(Side, Side).pixels)
            throw std::runtime_error("the engine and the draws by hand don't show the same objects");
        // This frame stays open for all timed rounds until the destructor ends it, so beginning
        // and ending a frame aren't part of the times.
        m_bench.BeginFrame();
    }
    ~Crowd() { m_bench.EndFrame(); }

    // The whole pass over the scene: culling, lights and sorting too.
    void DrawWithEngine() {
        ClearDepth();
        m_bench.camera->RenderScene();
        // Waits until the commands are carried out, so that a round doesn't leave its work to the
        // next one, which belongs to the other side.
        glFinish();
    }

    // The shaders and their other constants are those that the engine has left.
    void DrawByHand() {
        ClearDepth();
        m_bench.camera->SetupRenderTransforms();
        D3DXMATRIX viewProjection;
        D3DXMatrixMultiply(&viewProjection, D3DRender::cm_pViewStack->GetTop(),
                           D3DRender::cm_pProjectionStack->GetTop());
        D3DRender::cm_VertexProgramManager.NonRimLitVP->Enable();
        m_device->SetPixelShader(D3DRender::cm_hTintedDecalPixelShader);
        for (Gob* object : m_objects)
            DrawByHand(*object, viewProjection);
        m_bench.camera->UnSetupRenderTransforms();
        D3DRender::ClearStage(0);
        glFinish();
    }

private:
    static constexpr int Side = 64;

    // Each round starts from an empty depth buffer; otherwise the depths of the round before would
    // still be there when the same objects are drawn again.
    void ClearDepth() { m_device->Clear(0, nullptr, D3DCLEAR_ZBUFFER, 0, 1, 0); }

    void DrawByHand(const Gob& object, const D3DXMATRIX& viewProjection) {
        D3DXMATRIX matrix;
        MakeMatrix4x4(&matrix._11, object.m_position, object.m_orientation);
        // D3DX matrices are meant for row vectors. Transposed, each of the four registers holds
        // the factors of one clip coordinate.
        D3DXMatrixTranspose(&matrix, D3DXMatrixMultiply(&matrix, &matrix, &viewProjection));
        m_device->SetVertexShaderConstantF(VertexRegister::ClipTransform, &matrix._11, 4);

        // Relies on the box model having its mesh as the first child of the root.
        const MdlNodeTriMesh& mesh = *object.m_root->m_children[0]->AsPartTriMesh()->MeshNode();
        m_device->SetTexture(
            0, D3DRender::cm_listTextureList[static_cast<int>(mesh.m_material->GetTextureTID())]);
        // The vertices begin somewhere inside a pool, and each stream has its own offset. That
        // goes into SetStreamSource, so the base vertex of the draw stays 0.
        for (const int stream : {PositionStream, TexCoordStream}) {
            const MeshStream place = mesh.GetStream(stream);
            auto* buffer = static_cast<IDirect3DVertexBuffer9*>(D3DRender::GetPool(place.pool));
            m_device->SetStreamSource(stream, buffer, place.offset, place.vertexSize);
        }
        m_device->SetIndices(static_cast<IDirect3DIndexBuffer9*>(D3DRender::GetPool(mesh.m_indexPool)));
        m_device->DrawIndexedPrimitive(D3DPT_TRIANGLELIST, 0, 0, mesh.m_vertexCount, 0,
                                       mesh.m_indexCount / 3);
    }

    // Must stay ahead of m_device, which is initialised from it.
    SceneBench m_bench{Side, Side, WithoutScreenEffects};
    IDirect3DDevice9* m_device = m_bench.Device();
    std::vector<Gob*> m_objects;
};

kit::Model LargeSkin() {
    constexpr int Bones = 30;
    kit::Model model{.name = "large"};
    for (int bone = 0; bone < Bones; bone++)
        model.nodes.push_back({.name = "bone" + std::to_string(bone)});
    kit::ModelMesh skin = kit::GridMesh({}, {1, 0, 0}, {0, 1, 0}, 100, 100);
    // Each vertex hangs on two neighbouring bones, with weights that add up to 1. The second index
    // wraps round: vertex 29 takes 0.7 of bone29 and 0.3 of bone0.
    for (size_t i = 0; i < skin.positions.size(); i++)
        skin.weights.push_back(
            {{model.nodes[i % Bones].name, 0.7f}, {model.nodes[(i + 1) % Bones].name, 0.3f}});
    // The skin must be the last node, since ModelLoading looks for the mesh in nodes.back().
    model.nodes.push_back({.name = "skin", .content = skin});
    return model;
}

std::vector<std::byte> ReadBytes(const char* path, size_t size) {
    std::vector<std::byte> bytes(size);
    FILE* file = std::fopen(path, "rb");
    // A file shorter than size gives a shorter vector, without padding at its end.
    bytes.resize(std::fread(bytes.data(), 1, size, file));
    std::fclose(file);
    return bytes;
}

// Serves vertex and index buffers alike, as both have the same Lock and Unlock. Offset 0 with size
// 0 locks the whole buffer, which must hold at least size bytes.
template <class Buffer>
void Upload(Buffer& buffer, const void* bytes, size_t size) {
    void* memory = nullptr;
    buffer.Lock(0, 0, &memory, 0);
    std::memcpy(memory, bytes, size);
    buffer.Unlock();
}

struct Segment {
    Vector start, end;
};

constexpr float HillsWidth = 200, HillsDepth = 125;

kit::WalkMesh Hills() {
    // One cell to a unit: 200 x 125 cells of two triangles each make the 50,000 faces named in the
    // table.
    kit::ModelMesh grid = kit::GridMesh({}, {HillsWidth, 0, 0}, {0, HillsDepth, 0}, HillsWidth, HillsDepth);
    // The heights stay between -2 and 2, which SegmentsOverHills depends on.
    for (kit::Vec3& position : grid.positions)
        position.z = 2 * std::sin(position.x / 5) * std::cos(position.y / 7);
    return {.positions = grid.positions, .indices = grid.indices};
}

// Every other one looks for the ground straight below it, and the rest slant like lines of sight.
std::vector<Segment> SegmentsOverHills(int count) {
    // The fixed seed gives the same segments in each run of the program, so that runs can be
    // compared.
    std::mt19937 random(1);
    const auto between = [&](float low, float high) {
        return std::uniform_real_distribution(low, high)(random);
    };
    std::vector<Segment> segments;
    for (int i = 0; i < count; i++) {
        const Vector start{between(0, HillsWidth), between(0, HillsDepth), 4};
        // All start at height 4, above the highest hill. The straight ones end at -6, below the
        // lowest ground; the slanting ones end at -2 and up to 30 units aside on each axis, so
        // they may leave the grid and miss.
        segments.push_back(
            {start, start + (i % 2 ? Vector{between(-30, 30), between(-30, 30), -6} : Vector{0, 0, -10})});
    }
    return segments;
}

// Bullet keeps the fraction that reportHit returns as m_hitFraction and from then on reports only
// nearer hits, so the nearest one is left at the end. It starts at 1, which therefore means no
// hit. Triangles that face away from the start don't count.
struct NearestTriangle : btTriangleRaycastCallback {
    explicit NearestTriangle(const Segment& s)
        : btTriangleRaycastCallback({s.start.x, s.start.y, s.start.z}, {s.end.x, s.end.y, s.end.z},
                                    kF_FilterBackfaces) {}

    btScalar reportHit(const btVector3&, btScalar fraction, int, int) override { return fraction; }
};

} // namespace

// The crowd is built, and its pictures compared, before the clock runs. An aim of 0.67 lets the
// engine's full pass take about one and a half times as long as the bare draws.
MEASURE(ObjectDraws) {
    Crowd crowd;
    Compare({
        .what = "processor time of 1,000 objects in a scene",
        .against = "the same draws by hand on the device",
        .ours = [&] { crowd.DrawWithEngine(); },
        .theirs = [&] { crowd.DrawByHand(); },
        .aim = 0.67,
        .rounds = 40,
        .processorTime = true,
    });
}

MEASURE(ModelLoading) {
    EngineBench bench;
    const kit::Model model = LargeSkin();
    const kit::ModelFiles files = kit::WriteModel(model);
    // The indices are 16 bits wide, as the D3DFMT_INDEX16 buffer below expects.
    const size_t indexBytes =
        std::get<kit::ModelMesh>(model.nodes.back().content).indices.size() * sizeof(uint16_t);
    bench.AddFile("large.mdl", files.mdl);
    bench.AddFile("large.mdx", files.mdx);

    // Open files, because the resource manager would keep the bytes from one round to the next.
    const auto load = [] {
        Model* loaded = LoadModel(std::fopen("large.mdl", "rb"), std::fopen("large.mdx", "rb"), nullptr);
        if (!loaded)
            throw std::runtime_error("the model wasn't loaded");
        // Clearing the model away counts as part of the round, just as freeing the byte vectors
        // does on the other side.
        DeleteUnreferencedModels();
    };
    const auto readAndUpload = [&] {
        const std::vector<std::byte> mdl = ReadBytes("large.mdl", files.mdl.size()),
                                     mdx = ReadBytes("large.mdx", files.mdx.size());
        Held<IDirect3DVertexBuffer9> vertices;
        Held<IDirect3DIndexBuffer9> indices;
        bench.Device()->CreateVertexBuffer(mdx.size(), 0, 0, D3DPOOL_MANAGED, Into(vertices), nullptr);
        bench.Device()->CreateIndexBuffer(indexBytes, 0, D3DFMT_INDEX16, D3DPOOL_MANAGED, Into(indices),
                                          nullptr);
        Upload(*vertices, mdx.data(), mdx.size());
        // Takes the first indexBytes of the model file, whatever they hold. Nothing is drawn from
        // these buffers, so only the amount of data matters.
        Upload(*indices, mdl.data(), indexBytes);
    };
    Compare({
        .what = "loading a skinned model of 20,000 triangles",
        .against = "reading its bytes and uploading its buffers",
        .ours = load,
        .theirs = readAndUpload,
        .aim = 0.33,
        .rounds = 500,
        .processorTime = true,
    });
}

MEASURE(WalkMeshHits) {
    kit::WalkMesh hills = Hills();
    const std::vector<Segment> segments = SegmentsOverHills(20'000);

    SceneBench bench;
    bench.Add(OneNodeModel("hills", hills));
    Part& ground = *bench.AddObject("hills")->PartNamed("mesh");

    // Bullet gets pointers into the vectors of hills and makes no copy, so hills must outlive the
    // shape and keep its vectors unchanged. The strides are in bytes: three 16-bit indices make 6
    // for a triangle.
    btIndexedMesh triangles;
    triangles.m_numTriangles = static_cast<int>(hills.indices.size() / 3);
    triangles.m_triangleIndexBase = reinterpret_cast<const unsigned char*>(hills.indices.data());
    triangles.m_triangleIndexStride = 3 * sizeof(uint16_t);
    triangles.m_numVertices = static_cast<int>(hills.positions.size());
    triangles.m_vertexBase = reinterpret_cast<const unsigned char*>(hills.positions.data());
    triangles.m_vertexStride = sizeof(kit::Vec3);
    btTriangleIndexVertexArray mesh;
    // Without PHY_SHORT, Bullet would read the indices as 32-bit numbers.
    mesh.addIndexedMesh(triangles, PHY_SHORT);
    btBvhTriangleMeshShape shape(&mesh, /*useQuantizedAabbCompression*/ true);

    int ourHits = 0, theirHits = 0;
    Compare({
        .what = "20,000 segments against 50,000 walk-mesh faces",
        .against = "Bullet's ray test on the same mesh",
        .ours =
            [&] {
                CHitInfo query;
                // Starts afresh in each round, so that after Compare the counter holds the hits of
                // one round and not the sum of 15.
                ourHits = 0;
                for (const Segment& segment : segments)
                    ourHits += ground.HitCheck(segment.start, segment.end, nullptr, &query, 1) != nullptr;
            },
        .theirs =
            [&] {
                theirHits = 0;
                for (const Segment& segment : segments) {
                    NearestTriangle nearest(segment);
                    shape.performRaycast(&nearest, nearest.m_from, nearest.m_to);
                    theirHits += nearest.m_hitFraction < 1;
                }
            },
        .aim = 1,
        .rounds = 15,
        .processorTime = true,
    });
    if (ourHits != theirHits)
        Report("segments that hit",
               std::to_string(ourHits) + " against Bullet's " + std::to_string(theirHits));
}
