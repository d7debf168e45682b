/*
 * Checks the drawing calls, transforms and device states, mostly by rendering pictures of a few
 * pixels and comparing their letters. DrawInPixels comes first in most frames: it makes one unit
 * one pixel and resets the world matrix, which later calls may then change. Immediate batches run
 * in a fixed order: choose a layout, begin with a primitive type, write vertices, end. The last
 * tests draw nothing and read constants and states back from the device.
 */
#include "Drawing.h"

#include "direct3d/d3dx9.h"
#include "direct3d/device/Device.h"
#include "engine/textures/CZypTexture.h"
#include "kit/formats/Texture.h"

using namespace Zyphra;

namespace {

using Points = std::vector<Vector>;

// A quad 1 wide and 2 high at the left, then one 2 wide and 1 high that leaves column 1 free.
// Pictures list the top row first, so together they read "W... W.WW".
const Points TwoQuads = {{0, 0}, {1, 0}, {1, 2}, {0, 2}, {2, 0}, {4, 0}, {4, 1}, {2, 1}};
// The points zigzag between bottom and top, which serves both as a triangle strip and as a quad
// strip.
const Points Strip = {{0, 0}, {0, 2}, {1, 0}, {1, 2}, {3, 0}, {3, 2}};

// Writing the position completes a vertex, so its color and texture coordinates have to be set
// before.
void Emit(const Points& points) {
    for (const Vector& point : points)
        D3DRender::SetVertexData4f(StreamPosition, point.x, point.y, point.z, 1);
}

TEST(ImmediatePictures, EveryKindOfBatchCoversItsPixels) {
    EngineBench bench(4, 2);
    // A count beyond the vertices written is cut down to them. The triangle's slanted side leaves
    // 3 pixels of the lower row and 1 of the upper: at height 0.5 it is 4 * (1 - 0.5 / 2) = 3
    // wide, and at 1.5 it is 1 wide.
    const struct {
        char const* name;
        ZyphraPrimitiveTypes type;
        Points points;
        char const* picture;
        uint32_t count = ImmRender::AllVertices;
    } cases[] = {
        {"quads", PrimitiveQuads, TwoQuads, "W... W.WW"},
        {"the first quad only", PrimitiveQuads, TwoQuads, "W... W...", 4},
        {"a count beyond what was written", PrimitiveQuads, {{0, 0}, {1, 0}, {1, 2}, {0, 2}}, "W... W...", 8},
        {"triangle strip", PrimitiveTriangleStrip, Strip, "WWW. WWW."},
        {"quad strip", PrimitiveQuadStrip, Strip, "WWW. WWW."},
        {"fan", PrimitiveTriangleFan, {{1, 0}, {3, 0}, {3, 2}, {1, 2}}, ".WW. .WW."},
        {"triangle", PrimitiveTriangles, {{0, 0}, {4, 0}, {0, 2}}, "W... WWW."},
        {"line", PrimitiveLines, {{-1, 1.5f}, {5, 1.5f}}, "WWWW ...."},
        {"too few for a strip", PrimitiveTriangleStrip, {{0, 0}}, ".... ...."},
        {"polygons aren't drawn", PrimitivePolygon, TwoQuads, ".... ...."},
    };
    for (const auto& one : cases) {
        const Picture picture = bench.Frame([&] {
            DrawInPixels();
            D3DRender::EnableStandardVertexShader(VertexFormatVTC);
            D3DRender::BeginImmediatePrimitive(one.type);
            Emit(one.points);
            D3DRender::EndImmediatePrimitive(one.count);
        });
        EXPECT_EQ(Letters(picture), one.picture) << one.name;
    }
}

TEST(ImmediatePictures, AColorCountsForOneVertex) {
    EngineBench bench(4, 2);
    const Picture picture = bench.Frame([&] {
        DrawInPixels();
        D3DRender::EnableStandardVertexShader(VertexFormatVTC);
        D3DRender::BeginImmediatePrimitive(PrimitiveQuads);
        for (size_t i = 0; i < TwoQuads.size(); i++) {
            // Only the first quad gets a color. The second must come out white, which shows that a
            // color isn't carried over to later vertices.
            if (i < 4)
                D3DRender::SetVertexData4f(StreamColor, 1, 0.5f, 0, 1);
            Emit({TwoQuads[i]});
        }
        D3DRender::EndImmediatePrimitive();
    });
    // Half of 255 is 127.5, and the fraction is dropped.
    EXPECT_EQ(picture.At(0, 1), (Color{255, 127, 0}));
    EXPECT_EQ(picture.At(3, 1), (Color{255, 255, 255}));
}

TEST(ImmediatePictures, EachLayoutCarriesItsLastTextureCoordinates) {
    EngineBench bench(4, 2);
    bench.AddResource("pair.txb", kit::WriteTexture({.pictures = {kit::ImageOf(2, 1, {Red, Blue})}}));
    CZypTexture* texture = ZypTextureGet("pair");
    // Each case samples with the last set of coordinates that its layout holds. The stage has to
    // match that set, since the texture is bound to the current stage.
    const struct {
        uint32_t format;
        ZyphraStreamMode mode;
        uint32_t stage;
        IDirect3DPixelShader9* shader;
    } cases[] = {
        {VertexFormatVT, StreamTexCoord0, 0, D3DRender::cm_hPasst0PixelShader},
        {VertexFormatVTC, StreamTexCoord0, 0, D3DRender::cm_hPasst0PixelShader},
        {VertexFormatVT2, StreamTexCoord1, 1, D3DRender::cm_hPasst1PixelShader},
        {VertexFormatVT3, StreamTexCoord2, 2, D3DRender::cm_hPasst2PixelShader},
        {VertexFormatVT4, StreamTexCoord3, 3, D3DRender::cm_hPasst3PixelShader},
    };
    for (const auto& one : cases) {
        const Picture picture = bench.Frame([&] {
            DrawInPixels();
            // One of the programs takes positions as they are.
            D3DRender::SetOrthoTransform(-1, 1, -1, 1, -1, 1);
            D3DRender::cm_uiCurrentStage = one.stage;
            texture->Bind();
            bench.Device()->SetPixelShader(one.shader);
            D3DRender::EnableStandardVertexShader(one.format);
            D3DRender::BeginImmediatePrimitive(PrimitiveQuads);
            for (const RenderVertexVTC& corner : Quad(-1, -1, 0, 1, 0)) {
                // Corners at x = -1 and 0 get the coordinates 0 and 1. The texture's two texels
                // thus fall on the two left pixels of each row, red and then blue, and the right
                // half stays black.
                D3DRender::SetVertexData2f(one.mode, corner.position.x + 1, 0.5f);
                Emit({corner.position});
            }
            D3DRender::EndImmediatePrimitive();
        });
        EXPECT_EQ(Letters(picture), "RB.. RB..") << one.format;
    }
    ZypTextureRelease(texture);
}

TEST(ImmediatePictures, WhatALayoutHasNoRoomForIsDropped) {
    EngineBench bench(4, 2);
    const Picture picture = bench.Frame([&] {
        DrawInPixels();
        D3DRender::EnableStandardVertexShader(VertexFormatVTC);
        // This leaves room for four vertices, so the second of the two quads is dropped without
        // harm to the first.
        D3DRender::m_irVTC.Init(4);
        D3DRender::BeginImmediatePrimitive(PrimitiveQuads);
        Emit(TwoQuads);
        // The VTC layout has a single set of texture coordinates, so a second set has nowhere to
        // go and is reported in the log.
        D3DRender::SetVertexData2f(StreamTexCoord1, 0, 0);
        D3DRender::EndImmediatePrimitive();
    });
    EXPECT_EQ(Letters(picture), "W... W...");
    EXPECT_TRUE(bench.Log().ends_with("SetVertexData2f(): Unexpected stream mode!\n"));
}

TEST(DrawingPictures, PointListsAreDrawnInTheCurrentColor) {
    EngineBench bench(4, 3);
    // Only the side that closes this figure crosses the screen.
    const Points frame = {{-1, 1.5f}, {-1, 9}, {5, 9}, {5, 1.5f}};
    // Unlike immediate batches, these lists do draw polygons. Fans are left out: one over the
    // figure above would fill the top row. The fifth point of a quad list starts a quad that is
    // never finished and is ignored, and an empty list draws nothing.
    const struct {
        ZyphraPrimitiveTypes type;
        Points points;
        char const* picture;
    } cases[] = {
        {PrimitivePolygon, {{1, 0}, {3, 0}, {3, 2}, {1, 2}}, ".... .GG. .GG."},
        {PrimitiveLineLoop, frame, ".... GGGG ...."},
        {PrimitiveLineStrip, frame, ".... .... ...."},
        {PrimitiveQuads, TwoQuads, ".... G... G.GG"},
        {PrimitiveQuads, {{0, 0}, {1, 0}, {1, 2}, {0, 2}, {2, 0}}, ".... G... G..."},
        {PrimitiveTriangleStrip, Strip, ".... GGG. GGG."},
        {PrimitiveTriangleFan, frame, ".... .... ...."},
        {PrimitiveLineStrip, {}, ".... .... ...."},
    };
    for (const auto& one : cases) {
        List<Vector> points;
        for (const Vector& point : one.points)
            points.Add(point);
        const Picture picture = bench.Frame([&] {
            DrawInPixels();
            // Without a pixel shader the color set below reaches the pixels.
            bench.Device()->SetPixelShader(nullptr);
            D3DRender::SetColor4f(0, 1, 0, 1);
            D3DRender::DrawFromVerts(one.type, points);
        });
        EXPECT_EQ(Letters(picture), one.picture) << one.type;
    }
}

TEST(DrawingPictures, QuadsBeyondSixtyThousandVerticesAreLeftOut) {
    EngineBench bench(2, 1);
    // The blank vertices leave room for exactly one more quad below the limit. Green takes those
    // last four places, and red starts at the limit itself.
    const auto vertices = std::vector<RenderVertexVTC>(D3DRender::MostQuadVertices - 4) +
                          Quad(0, 0, 1, 1, Green) + Quad(1, 0, 2, 1, Red);
    const uint32_t pool = PoolOf(vertices);
    DrawInPixels();
    EXPECT_EQ(Letters(bench.Frame([&] { DrawQuads(vertices); })), "G.");
    // The pool has to stop at the same limit as vertices passed from memory.
    EXPECT_EQ(Letters(bench.Frame([&] { D3DRender::RenderObjectsVTCQuad(pool, vertices.size()); })), "G.");
}

TEST(DrawingPictures, DebugShapesStandInTheWorldAndLeaveTheStatesAlone) {
    EngineBench bench(32, 32);
    const Picture picture = bench.Frame([&] {
        DrawInPixels();
        Dx9State::SetRenderState(D3DRS_CULLMODE, D3DCULL_CCW);
        bench.Device()->SetPixelShader(nullptr);
        // The shapes are given in world coordinates. If they followed the current matrix, they
        // would land 100 pixels to the right, off the screen.
        D3DRender::Translate({100, 0, 0});
        D3DRender::DrawSphere(5, {8, 24, 0}, {1, 0, 0}, FillSolid);
        D3DRender::DrawCylinder(2, {4, 4, 0}, {20, 12, 0}, {0, 1, 0}, FillSolid);
    });
    const Color red{255, 0, 0}, green{0, 255, 0}, black{};
    // Pixels are sampled at their centres. (12, 28) lies about 6.4 from the sphere's centre,
    // inside its bounding square but outside its radius of 5. (22, 13) is past the cylinder's end,
    // and (12, 12) is about 3.8 from its axis, whose radius is 2.
    const std::tuple<int, int, Color> pixels[] = {{8, 24, red},    {11, 24, red},  {8, 27, red},
                                                  {12, 28, black}, {5, 4, green},  {18, 11, green},
                                                  {22, 13, black}, {12, 12, black}};
    // Pictures count rows from the top, while the shapes count from the bottom.
    for (const auto& [x, y, color] : pixels)
        EXPECT_EQ(picture.At(x, 31 - y), color) << x << ", " << y;
    EXPECT_EQ(Dx9State::GetRenderState(D3DRS_CULLMODE), D3DCULL_CCW);
    // The matrix set before the shapes must still be on the stack after them.
    EXPECT_EQ(D3DRender::cm_pWorldStack->GetTop()->_41, 100);
}

TEST(TransformPictures, TheLastOperationActsFirstAndPopUndoesIt) {
    EngineBench bench(4, 4);
    const Picture picture = bench.Frame([&] {
        DrawInPixels();
        D3DRender::Translate({1, 0, 0});
        D3DRender::PushCurrentMatrix();
        // The red quad is first stretched to 3 by 1, then turned upright to cover x from -1 to 0
        // and y from 0 to 3. Moving it by (2, 1) and then by the outer 1 puts it in column 2, from
        // y = 1 to 4.
        D3DRender::Transform({2, 1, 0}, Quaternion(zaxis, HalfTurn / 2));
        D3DRender::Scale(3, 1, 1);
        DrawQuads(Quad(0, 0, 1, 1, Red));
        D3DRender::PopCurrentMatrix();
        DrawQuads(Quad(0, 0, 1, 1, Green));
        // The axis has length 2, which must not change the result. The quad at x = 3 turns to y =
        // 3 and x = -1, and the translation that outlived the pop moves it to column 0.
        D3DRender::Rotate({0, 0, 2}, HalfTurn / 2);
        DrawQuads(Quad(3, 0, 4, 1, Blue));
    });
    EXPECT_EQ(Letters(picture), "B.R. ..R. ..R. .G..");
}

TEST(TransformPictures, TheCameraLooksDownItsNegativeZAxis) {
    EngineBench bench(8, 4);
    // With a view of 90 degrees, half the picture's height spans as many units as the distance. At
    // 1 that makes 2 pixels to a unit, and at 2 it makes 1. The shift acts as a factor on the
    // width: 3 stretches one pixel to three. At -1 the quad is behind the camera.
    const auto view = [&](float distance, float shift) {
        return Letters(bench.Frame([&] {
            DrawInPixels();
            D3DRender::cm_fViewPortXShift = shift;
            D3DRender::SetPerspectiveTransform(90, 2, 0.5, 10);
            // It is turned to the left, so that the world's +x points down the screen.
            D3DRender::SetViewTransform({5, 5, distance}, Quaternion(zaxis, HalfTurn / 2));
            DrawQuads(Quad(5, 5, 6, 6, Red));
        }));
    };
    EXPECT_EQ(view(1, 1), "........ ........ ....RR.. ....RR..");
    EXPECT_EQ(view(2, 1), "........ ........ ....R... ........");
    EXPECT_EQ(view(2, 3), "........ ........ ....RRR. ........");
    EXPECT_EQ(view(-1, 1), "........ ........ ........ ........");
}

TEST(Transforms, TheInverseConstantsLeadFromTheEyeToTheModel) {
    EngineBench bench;
    D3DRender::SetViewTransform({0, 0, 4}, {});
    D3DRender::cm_dwCurrentTransformState = TransformWorld;
    D3DRender::Transform({1, 2, 0}, {});
    D3DRender::SetUpMatrixConstantsForShaders();
    D3DRender::SetInverseModelviewMatrix(4);

    // The w components hold the translations. The eye at (0, 0, 4), seen from the model at (1, 2,
    // 0), is (-1, -2, 4). The opposite way, from model to eye, follows four registers later with
    // the signs turned.
    const auto& rows = static_cast<IDirect3DDevice_Mac*>(bench.Device())->m_vertexConstants.floats;
    EXPECT_EQ((Vector{rows[4].w, rows[5].w, rows[6].w}), (Vector{-1, -2, 4}));
    EXPECT_EQ((Vector{rows[8].w, rows[9].w, rows[10].w}), (Vector{1, 2, -4}));
}

TEST(States, ReachTheDeviceAsItsOwnValues) {
    EngineBench bench;
    const auto renderState = [&](D3DRENDERSTATETYPE state) {
        DWORD value = 0;
        bench.Device()->GetRenderState(state, &value);
        return value;
    };
    // Each read also checks that the engine's own record of the sampler states agrees with the
    // device.
    const auto samplerState = [&](DWORD stage, D3DSAMPLERSTATETYPE state) {
        DWORD value = 0;
        bench.Device()->GetSamplerState(stage, state, &value);
        EXPECT_EQ(Dx9State::SamplerStates[stage][state], value);
        return value;
    };
    D3DRender::SetFogMode(FogExponential);
    D3DRender::SetFogModev(FogColor, {1, 0.5f, 0});
    D3DRender::SetFogModef(FogEnd, 2);
    EXPECT_EQ(renderState(D3DRS_FOGTABLEMODE), D3DFOG_LINEAR);
    EXPECT_EQ(renderState(D3DRS_FOGCOLOR), 0x00FF7F00u);
    // The device takes floats as their bit patterns, and 0x40000000 is that of 2.0f.
    EXPECT_EQ(renderState(D3DRS_FOGEND), 0x40000000u);

    D3DRender::SetBlendMode(BlendOne, BlendSrcColor);
    // An unknown mode makes the whole call void: the valid BlendOne beside it must not replace the
    // destination set before.
    D3DRender::SetBlendMode(static_cast<ZyphraBlendModes>(99), BlendOne);
    EXPECT_EQ(renderState(D3DRS_SRCBLEND), D3DBLEND_ONE);
    EXPECT_EQ(renderState(D3DRS_DESTBLEND), D3DBLEND_SRCCOLOR);

    D3DRender::cm_uiCurrentStage = 2;
    D3DRender::SetTextureParameteri(TexAddressV, TexClampToEdge);
    D3DRender::SetTextureParameteri(TexMinFilter, TexLinearMipmap);
    EXPECT_EQ(samplerState(2, D3DSAMP_ADDRESSV), D3DTADDRESS_CLAMP);
    EXPECT_EQ(samplerState(2, D3DSAMP_MINFILTER), D3DTEXF_LINEAR);
    EXPECT_EQ(samplerState(0, D3DSAMP_MIPFILTER), D3DTEXF_LINEAR);
    EXPECT_EQ(samplerState(2, D3DSAMP_MIPFILTER), D3DTEXF_NONE);
}

} // namespace
