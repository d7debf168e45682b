/*
 * Checks the pools behind vertex and index buffers: how handles are given out, which locks are
 * refused, and when written contents reach the device. A pool keeps a copy in memory that a lock
 * exposes, and an unlock sends the locked range on to the device buffer. Memory-only pools need no
 * device, so the tests of handles and bounds run without a bench. The pictures show what the
 * device buffer really holds, one letter for each pixel.
 */
#include "Drawing.h"

#include "engine/backend/BufferPools.h"
#include "engine/shading/VertexPrograms.h"

using namespace Zyphra;
using ZypDirectX::RequestPoolManager;

namespace {

// The result is the handle alone. A refused request has to write NoPool to it, as the test of a
// zero size expects.
uint32_t MemoryPool(ZyphraBufferRequestType type, uint32_t size) {
    uint32_t pool;
    return D3DRender::RequestPool(type, size, UsageMemoryOnly, 0, &pool);
}

// The numbers hold only if no slot is in use at the start. The first 50 slots are handed out from
// the top, 49 down to 0. Growing to 100 gives slot 50 to the request that found none free, and the
// rest again go from the top, 99 down to 51. Request 100 doubles the slots once more and gets 100.
TEST(BufferPools, SlotsGrowByDoublingAndTheLastFreedComesFirst) {
    std::vector<uint32_t> handles;
    for (int i = 0; i < 101; i++)
        handles.push_back(MemoryPool(IndexPool, 2));
    for (const auto& [request, handle] :
         {std::pair{0, 49u}, {49, 0}, {50, 50}, {51, 99}, {99, 51}, {100, 100}})
        EXPECT_EQ(handles[request], handle) << request;
    // Vertex pools count their slots apart from index pools, and the top bit of the handle tells
    // the two kinds apart.
    EXPECT_EQ(MemoryPool(VertexPool, 2), 0x80000000 | 49);

    // Deleting twice must not hand the slot out twice.
    D3DRender::DeletePool(7);
    D3DRender::DeletePool(7);
    EXPECT_EQ(MemoryPool(IndexPool, 2), 7u);
    // If slot 7 had been freed twice, it would come again here. Instead the top of the slots 101
    // to 199 is next.
    EXPECT_EQ(MemoryPool(IndexPool, 2), 199u);

    D3DRender::ShutdownPool();
    EXPECT_EQ(RequestPoolManager::GetRef().CountPools(), 0u);
}

TEST(BufferPools, NothingOutsideAPoolCanBeLocked) {
    const uint32_t pool = MemoryPool(VertexPool, 16);
    EXPECT_EQ(MemoryPool(VertexPool, 0), NoPool);
    EXPECT_NE(D3DRender::LockPool(pool, 8, 8, 0), nullptr);
    // The first range ends one byte too far, at 17. In the third, 8 + 0xFFFFFFFC wraps round to 4
    // in 32 bits, so a check of the plain sum would let it pass. The others name slots that hold
    // no pool.
    for (const auto& [handle, offset, size] : {std::array<uint32_t, 3>{pool, 8, 9},
                                               {pool, 16, 0},
                                               {pool, 8, 0xFFFFFFFC},
                                               {pool - 1, 0, 0},
                                               {5000, 0, 0},
                                               {NoPool, 0, 0}})
        EXPECT_EQ(D3DRender::LockPool(handle, offset, size, 0), nullptr)
            << handle << ' ' << offset << ' ' << size;
}

TEST(BufferPools, TheDeviceBufferHasTheUsageAndFormatAskedFor) {
    EngineBench bench;
    uint32_t pool;
    D3DRender::RequestPool(VertexPool, 96, UsageDynamic, VertexFormatVTC, &pool);
    ASSERT_TRUE(D3DRender::ResizePool(pool, 48));
    // The buffer described below is the one that stands after the reset, so it must have the new
    // size but the old usage and format.
    bench.ResetDevice();

    D3DVERTEXBUFFER_DESC description;
    static_cast<IDirect3DVertexBuffer9*>(D3DRender::GetPool(pool))->GetDesc(&description);
    EXPECT_EQ(description.Size, 48u);
    EXPECT_EQ(description.Usage, D3DUSAGE_DYNAMIC | D3DUSAGE_WRITEONLY);
    EXPECT_EQ(description.FVF, D3DFVF_XYZ | D3DFVF_DIFFUSE | D3DFVF_TEX1);
    EXPECT_EQ(D3DRender::GetPool(MemoryPool(VertexPool, 96)), nullptr);
}

TEST(BufferPoolPictures, EachUnlockSendsTheRangeOfTheOldestLock) {
    EngineBench bench(4, 1);
    const uint32_t pool = PoolOf(Quad(0, 0, 1, 1, Red) + Quad(1, 0, 2, 1, Red) + Quad(2, 0, 3, 1, Red));
    const auto recolor = [&](uint32_t quad, uint32_t flags) {
        constexpr uint32_t Size = 4 * sizeof(RenderVertexVTC);
        auto* vertices = static_cast<RenderVertexVTC*>(D3DRender::LockPool(pool, quad * Size, Size, flags));
        for (RenderVertexVTC& vertex : std::span(vertices, 4))
            vertex.color = Green;
    };
    // The draw ends one lock.
    const auto draw = [&] {
        return Letters(bench.Frame([&] {
            DrawInPixels();
            D3DRender::RenderObjectsVTCQuad(pool, 12);
        }));
    };
    // The first draw ends the lock of quad 2 and sends its green. The second ends the read-only
    // lock, which sends nothing, so quad 1 stays red on the device although its memory was
    // changed. Only the third sends quad 0.
    recolor(2, D3DLOCK_DISCARD);
    recolor(1, D3DLOCK_READONLY);
    recolor(0, 0);
    EXPECT_EQ(draw(), "RRG.");
    EXPECT_EQ(draw(), "RRG.");
    EXPECT_EQ(draw(), "GRG.");
}

TEST(BufferPoolPictures, ContentsOutlastResizingAndNestedBackUps) {
    EngineBench bench(3, 1);
    const uint32_t pool = PoolOf(Quad(0, 0, 1, 1, Red));
    ASSERT_TRUE(D3DRender::ResizePool(pool, 8 * sizeof(RenderVertexVTC)));
    const auto draw = [&] {
        DrawInPixels();
        D3DRender::RenderObjectsVTCQuad(pool, 8);
    };
    EXPECT_EQ(Letters(bench.Frame(draw)), "R..");

    D3DRender::BackUpGraphics();
    D3DRender::BackUpGraphics();
    // The pool can still be written while the device buffers are given up. The blue quad goes into
    // the room gained by resizing, behind the first four vertices.
    std::ranges::copy(Quad(2, 0, 3, 1, Blue),
                      static_cast<RenderVertexVTC*>(D3DRender::LockPool(pool, 0, 0, 0)) + 4);
    D3DRender::UnlockPool(pool);
    D3DRender::RestoreGraphics();
    // Two back-ups need two restores, so there is no buffer yet after the first.
    EXPECT_EQ(D3DRender::GetPool(pool), nullptr);
    D3DRender::RestoreGraphics();
    EXPECT_EQ(Letters(bench.Frame(draw)), "R.B");
}

TEST(BufferPoolPictures, IndexedDrawsNeedAProgramAndBeginAtTheirIndex) {
    EngineBench bench(3, 1);
    const uint32_t vertices =
        PoolOf(Quad(0, 0, 1, 1, Red) + Quad(1, 0, 2, 1, Green) + Quad(2, 0, 3, 1, Blue));
    const uint32_t indices = PoolOf<uint16_t>({4, 5, 6, 4, 6, 7, 8, 9, 10, 8, 10, 11});
    // The indices run from 4 to 11, which spans 11 - 4 + 1 = 8 vertices.
    const auto [smallest, span] = RequestPoolManager::GetRef().GetIndexRange(indices);
    EXPECT_EQ(smallest, 4u);
    EXPECT_EQ(span, 8u);

    const auto draw = [&](bool enabled, uint32_t start, uint32_t pool) {
        return Letters(bench.Frame([&] {
            DrawInPixels();
            D3DRender::cm_VertexProgramManager.FFDiffuseTex1VP->Enable();
            // This has to follow Enable, so that the flag given by the case is the one in force
            // for the draw.
            D3DRender::cm_bEnabledVertexProgram = enabled;
            D3DRender::SetVertexBuffer(sizeof(RenderVertexVTC), 0, vertices, 0);
            D3DRender::DrawElements(PrimitiveTriangles, 6, start, pool);
        }));
    };
    EXPECT_EQ(draw(true, 0, indices), ".G.");
    // The start counts indices, not bytes or triangles: the sixth is 8, the first corner of the
    // blue quad.
    EXPECT_EQ(draw(true, 6, indices), "..B");
    EXPECT_EQ(draw(false, 0, indices), "...");
    EXPECT_EQ(draw(true, 0, NoPool), "...");
}

TEST(BufferPools, TheSkinBufferGrowsForLargeSkins) {
    EngineBench bench;
    constexpr uint32_t Vertices = 20000;
    void* memory = D3DRender::BeginSoftwareSkinning(Vertices);
    ASSERT_NE(memory, nullptr);
    // Every byte asked for is written, so a buffer that is too small would be overrun here.
    std::fill_n(static_cast<char*>(memory), Vertices * D3DRender::SkinVertexSize, 1);
    D3DRender::EndSoftwareSkinning();

    D3DVERTEXBUFFER_DESC description;
    D3DRender::lpVbSkin->GetDesc(&description);
    EXPECT_GE(description.Size, Vertices * D3DRender::SkinVertexSize);
}

} // namespace
