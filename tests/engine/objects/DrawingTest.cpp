/*
 * Draws small scenes on an ObjectBench and compares the result with pictures painted by Fill, or
 * with single pixels where a full picture would be too strict. Most tests look straight down on
 * the plane z = 0, so an expected rectangle can be given in metres. The first group covers
 * textures, placement in the part tree, transparency, motion ghosts and the matrix stacks. The
 * second draws skinned meshes, and two of its tests repeat the same scene for each entry of
 * SkinningWays.
 */
#include "ObjectBench.h"
#include "direct3d/d3dx9.h"
#include "engine/backend/D3DRender.h"
#include "pictures/PictureBench.h"

namespace {

constexpr int Side = 32; // 8 pixels to the metre
constexpr Color Red{255, 0, 0}, Green{0, 255, 0}, Blue{0, 0, 255}, White{255, 255, 255};

// Fills the pixels that show a rectangle of the plane z = 0.
void Fill(Picture& picture, float left, float bottom, float right, float top, Color color) {
    // The origin is the middle of the picture and rows count downwards, so y changes its sign: a
    // left edge of -1 is column 16 - 8 = 8, and a top edge of 1 is row 8. The right and bottom
    // limits are left out, so neighbouring rectangles share no pixel. Nothing is clipped here, so
    // a rectangle has to stay within -2 to 2.
    const auto pixel = [](float metres) { return static_cast<int>(Side / 2 + metres * Side / 4); };
    for (int y = pixel(-top); y < pixel(-bottom); y++)
        for (int x = pixel(left); x < pixel(right); x++)
            picture.At(x, y) = color;
}

testing::AssertionResult Shows(const Picture& expected, const Picture& actual) {
    // The tolerance of 2 for a colour absorbs rounding, such as 34.4 against an expected 35 in
    // GlowsAddUpAndAlphasMultiply.
    return SamePicture(expected, actual, 2, false);
}

kit::Image FourColors(uint16_t side) {
    constexpr uint32_t Colors[2][2] = {{0xFFFF0000, 0xFF00FF00}, {0xFF0000FF, 0xFFFFFFFF}};
    std::vector<uint32_t> texels;
    // Integer division picks the quarter: with a side of 8, rows 0 to 3 use the first pair of
    // colours and rows 4 to 7 the second. The first rows show at the bottom of the quad, which is
    // why red and green are expected below blue and white.
    for (int y = 0; y < side; y++)
        for (int x = 0; x < side; x++)
            texels.push_back(Colors[2 * y / side][2 * x / side]);
    return kit::ImageOf(side, side, texels);
}

TEST(ObjectPictures, AQuadShowsItsTextureFromEveryKindOfFile) {
    // Without filtering, smaller mipmaps or wrapping, the borders between the four colours stay
    // sharp enough for a comparison with tolerance 0.
    const std::string sharp = "filter 0\nmipmap 0\nclamp 1\n";
    const auto processed = [&](kit::TextureFormat format) {
        return kit::WriteTexture({.pictures = {FourColors(8)}, .format = format, .settings = sharp});
    };
    struct Case {
        const char* name;
        kit::Resource texture;
        bool textMaterial = false;
        int tolerance = 0;
    };
    const Case cases[] = {
        {"TGA", {"tst.tga", kit::WriteTga(FourColors(2))}},
        {"text material", {"tst.tga", kit::WriteTga(FourColors(2))}, true},
        {"twiddled", {"tst.txb", processed(kit::TextureFormat::ColourAlpha)}},
        {"DXT1", {"tst.txb", processed(kit::TextureFormat::Dxt1)}, false, 7},
    };

    Picture expected(Side, Side);
    Fill(expected, -1, -1, 0, 0, Red);
    Fill(expected, 0, -1, 1, 0, Green);
    Fill(expected, -1, 0, 0, 1, Blue);
    Fill(expected, 0, 0, 1, 1, White);

    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // The cases use the same resource names, so each gets a bench of its own.
        ObjectBench bench(Side, Side);
        bench.LookDown();
        bench.Add(c.texture);
        // A TGA carries no settings, so they come from a file beside it; the processed textures
        // have them built in.
        if (c.texture.type == kit::ResourceType("tga"))
            bench.AddResource("tst.txi", sharp);
        if (c.textMaterial) {
            bench.AddResource("plain.mat", "# a comment\nRenderPathID 1\nblending 2\nTexture0 tst\n");
            // This quad is made without a material number and gets its texture only through the
            // text material, so a failure to read that shows in the picture.
            ASSERT_TRUE(bench.Make(QuadModel("quad"))->SetLocalMaterial("plain"));
        } else {
            bench.Add(kit::MaterialResource(7, {.textures = {"tst"}}));
            bench.Make(QuadModel("quad", 7));
        }
        EXPECT_TRUE(SamePicture(expected, bench.Shoot(), c.tolerance, false));
    }
}

TEST(ObjectPictures, PartsAreDrawnWhereTheTreePutsThem) {
    ObjectBench bench(Side, Side);
    bench.LookDown();
    bench.AddPlainMaterial(1, "red", 0xFFFF0000);
    kit::ModelMesh hidden = kit::QuadMesh(1, 1);
    // A mesh that is not rendered still has to place and scale its children.
    hidden.render = false;
    Gob* object = bench.Make({.name = "tree",
                              .nodes =
                                  {
                                      {.name = "mover", .content = kit::GobNode{}, .position = {5, 0, 0}},
                                      {.name = "arm",
                                       .content = hidden,
                                       .parent = "mover",
                                       .position = {0.25f, 0, 0},
                                       .scale = 0.5f},
                                      {.name = "hand",
                                       .content = kit::QuadMesh(0.25f, 1),
                                       .parent = "arm",
                                       .position = {0.5f, 0, 0}},
                                      {.name = "volume", .content = kit::CollisionVolume{}},
                                      {.name = "unseen", .content = kit::QuadMesh(1, 1), .parent = "volume"},
                                  }},
                             {-1, 0, 0});
    // The hand lies at 0.25 + 0.5 * 0.5 = 0.5 along x in the object, for the mover's own offset of
    // 5 does not count. Doubled and turned, that is 1 along y, so from (-1, 0, 0) it comes to (-1,
    // 1, 0). Its half side is 0.25 * 0.5 * 2 = 0.25. The quad below the collision volume must not
    // show up.
    object->SetOrientation(QuarterTurnAboutZ);
    object->SetObjectScale(2, true);

    Picture expected(Side, Side);
    Fill(expected, -1.25f, 0.75f, -0.75f, 1.25f, Red);
    EXPECT_TRUE(Shows(expected, bench.Shoot()));
    ExpectNear(WorldPositionOf(object, "hand"), {-1, 1, 0});
    // Each matrix pushed on the way down the tree has to be popped again.
    EXPECT_EQ(depthInMatrixStack, 0);
}

TEST(ObjectPictures, OnlyADoubleSidedMeshShowsItsBack) {
    ObjectBench bench(Side, Side);
    bench.LookDown();
    bench.AddPlainMaterial(1, "red", 0xFFFF0000, {.doubleSided = true});
    bench.AddPlainMaterial(2, "green", 0xFF00FF00);
    // Half a turn about x shows the camera the backs of both quads; only the red one may appear.
    const kit::Quat over = kit::Turn({1, 0, 0}, 180);
    bench.Make(
        {.name = "backs",
         .nodes = {
             {.name = "a", .content = kit::QuadMesh(1, 1), .position = {-1, 0, 0}, .orientation = over},
             {.name = "b", .content = kit::QuadMesh(1, 2), .position = {1, 0, 0}, .orientation = over}}});

    Picture expected(Side, Side);
    Fill(expected, -2, -1, 0, 1, Red);
    EXPECT_TRUE(Shows(expected, bench.Shoot()));
}

TEST(ObjectPictures, GlowsAddUpAndAlphasMultiply) {
    ObjectBench bench(Side, Side);
    bench.LookDown();
    bench.AddPlainMaterial(
        1, "white", 0xFFFFFFFF,
        {.renderPath = kit::RenderPath::FlatRimLight, .blending = kit::Blending::Alpha, .ambient = {}});
    Gob* object = bench.Make(QuadModel("quad", 1));
    // The three alphas give 0.8 * 0.75 * 0.9 = 0.54, and the three glows add up to (1, 0.5, 0.25).
    // Over black that makes 255 * 0.54 = 138 for red, and a half and a quarter of it for green and
    // blue.
    MeshOf(object)->m_alpha = 0.8f;
    MeshOf(object)->m_selfIllumColor = {1, 0, 0};
    object->SetModAlpha(0.75f);
    object->SetColorShifting({0, 0.5f, 0}, 0.9f, false);
    object->SetIllumination({0, 0, 0.25f}, false);

    Picture expected(Side, Side);
    Fill(expected, -1, -1, 1, 1, {138, 69, 35});
    EXPECT_TRUE(Shows(expected, bench.Shoot()));
}

TEST(ObjectPictures, TornClothStaysSolidWhileItFadesAndIsThenGone) {
    ObjectBench bench(Side, Side);
    bench.LookDown();
    // The right texel has an alpha of 0x40, about 0.25, and stays invisible throughout. The left
    // one is drawn in full red at an object alpha of 0.5, not dimmed, and disappears at 0.25, so
    // the alphas decide whether a pixel is drawn and not how strongly.
    bench.AddResource("torn.tga", kit::WriteTga(kit::ImageOf(2, 1, {0xFFFF0000, 0x40FF0000})));
    bench.AddResource("torn.txi", "filter 0\nmipmap 0\nclamp 1\n");
    bench.Add(kit::MaterialResource(1, {.blending = kit::Blending::PunchThrough, .textures = {"torn"}}));
    Gob* object = bench.Make(QuadModel("quad", 1));
    for (const auto& [alpha, red] : {std::pair{1.0f, 255}, {0.5f, 255}, {0.25f, 0}}) {
        SCOPED_TRACE(alpha);
        object->SetModAlpha(alpha);
        Picture expected(Side, Side);
        Fill(expected, -1, -1, 0, 1, {static_cast<uint8_t>(red), 0, 0});
        EXPECT_TRUE(Shows(expected, bench.Shoot()));
    }
}

TEST(ObjectPictures, AFastObjectDrawsFadingGhostsBehindIt) {
    ObjectBench bench(Side, Side);
    bench.LookDown();
    bench.AddPlainMaterial(1, "red", 0xFFFF0000, {.blending = kit::Blending::Alpha});
    Gob* object = bench.Make(OneNodeModel("dart", kit::QuadMesh(0.125f, 1)), {-1, 0, 0});
    object->SetMotionTrail(true);
    // This frame lets the object be drawn at its old place; the jump after it is what leaves the
    // ghosts.
    bench.RenderFrame();

    object->SetPosition({0.875f, 0, 0});
    Picture expected(Side, Side);
    Fill(expected, 0.75f, -0.125f, 1, 0.125f, Red);
    const Picture alone = expected;
    // The ghosts stand 0.25 apart, and each is 0.13 fainter than the one before: 0.4, 0.27 and
    // 0.14 of 255 give 102, 69 and 36.
    Fill(expected, 0.5f, -0.125f, 0.75f, 0.125f, {102, 0, 0});
    Fill(expected, 0.25f, -0.125f, 0.5f, 0.125f, {69, 0, 0});
    Fill(expected, 0, -0.125f, 0.25f, 0.125f, {36, 0, 0});
    EXPECT_TRUE(Shows(expected, bench.Shoot()));
    // The ghosts must leave the object's own alpha as it was, and the next picture has none, as
    // the object has not moved since.
    EXPECT_EQ(object->GetModAlpha(), 1);
    EXPECT_TRUE(Shows(alone, bench.Shoot()));
}

TEST(ObjectPictures, AnObjectMayDieWhileItsGhostsAreDrawn) {
    ObjectBench bench(Side, Side);
    bench.LookDown();
    bench.AddPlainMaterial(1, "red", 0xFFFF0000);
    const SafePointer<Gob> object = bench.Make(QuadModel("quad", 1));
    object->SetMotionTrail(true);
    object->SetPosition({1, 0, 0});
    // Drawing the ghosts changes the object's alpha, and that event deletes the object in the
    // middle of its own drawing. The SafePointer then reads null, and the matrix stack and depth
    // writing still have to be restored.
    std::function<void()> die = [&] { delete object; };
    On(object, ZyphraEvent::ModAlphaChanged, die);

    EXPECT_TRUE(Shows(Picture(Side, Side), bench.Shoot()));
    EXPECT_EQ(object, nullptr);
    EXPECT_EQ(depthInMatrixStack, 0);
    EXPECT_TRUE(Dx9State::GetRenderState(D3DRS_ZWRITEENABLE));
}

// The three ways of skinning have to give the same pictures.
struct SkinningWay {
    const char* name;
    const char* settings;
    bool withScene;

    // Without a scene the object draws itself directly, which takes it past the work that
    // bench.Shoot does for a whole frame.
    Picture Shoot(ObjectBench& bench, Gob* object) const {
        return withScene ? bench.Shoot() : bench.ShootAlone([&] { object->Render(); });
    }
};

constexpr SkinningWay SkinningWays[] = {
    {"vertex program", "", true},
    {"vertex program, plain vertices", "VertexOpt=0\n", true},
    {"software", "SkinSW=1\n", true},
    {"no scene", "", false},
    {"no scene, plain vertices", "VertexOpt=0\n", false},
    {"no scene, loaded for software", "SkinSW=1\n", false},
};

TEST(ObjectPictures, NormalsAreDrawnAsLinesFromRedToWhite) {
    ObjectBench bench(Side, Side);
    bench.Aim({0, -3, 0.5f}, {0, 0, 0.5f});
    // At 90 degrees and a distance of 2 the picture spans 4 metres, again 8 pixels to the metre.
    // The normal is 1 long, so its line is 8 rows high, and row 10 lies above its tip.
    bench.camera->SetViewAngle(90);
    PartTriMesh* mesh = MeshOf(bench.Make(QuadModel("quad")));
    const Picture picture = bench.ShootAlone([&] { mesh->DrawNormals(); });

    // The nearer corner on the right is 2 away: its line stands in column 23 or 24, from row 20 up to row 12.
    const auto inRow = [&](int y) { return picture.At(picture.At(23, y).r ? 23 : 24, y); };
    EXPECT_EQ(inRow(19).r, 255);
    EXPECT_LT(inRow(19).g, 32);
    EXPECT_GT(inRow(12).g, 224);
    EXPECT_EQ(inRow(10).r, 0);
}

TEST(ObjectPictures, ATextureAngleTurnsOnlyTheTextureStackAndOnlyForItsMesh) {
    ObjectBench bench(Side, Side);
    bench.LookDown();
    bench.AddPlainMaterial(1, "red", 0xFFFF0000);
    PartTriMesh* mesh = MeshOf(bench.Make(QuadModel("quad", 1)));
    const Picture unturned = bench.Shoot();

    mesh->RotateTexture(HalfTurn / 6);
    mesh->TransformTextureMatrix();
    // A sixth of a half turn is 30 degrees, and sin 30 is 0.5. The transform has to be paired with
    // the restore, or the angle would stay on the stack for the next mesh.
    EXPECT_NEAR(D3DRender::cm_pTextureStack->GetTop()->_12, 0.5f, 1e-5f);
    mesh->RestoreTextureMatrix();
    // The texture is plain, so the picture could only change if the angle reached the geometry.
    EXPECT_TRUE(Shows(unturned, bench.Shoot()));
    EXPECT_EQ(D3DRender::cm_pTextureStack->GetTop()->_12, 0);
}

TEST(SkinPictures, AnEdgeFollowsItsAnimatedBoneWhateverIsAppended) {
    for (const SkinningWay& way : SkinningWays) {
        SCOPED_TRACE(way.name);
        ObjectBench bench(Side, Side, way.settings);
        bench.AddPlainMaterial(1, "red", 0xFFFF0000);
        bench.AddPlainMaterial(2, "green", 0xFF00FF00);
        kit::Model model = SkinnedQuadModel("skin1", 1);

        // Parts come and go before the bone, which has to keep its number all the same.
        model.nodes.insert(model.nodes.begin(),
                           {{.name = "hook"}, {.name = "partless", .content = kit::TriggerNode{}}});
        model.animations[0].tracks = {kit::PositionTrack("bone", {{0, {}}, {1, {1, 0, 0}}})};
        Gob* object = bench.Make(model);
        bench.LookDown();

        Picture expected(Side, Side);
        Fill(expected, -1, -1, 1, 1, Red);
        EXPECT_TRUE(Shows(expected, way.Shoot(bench, object)));

        ASSERT_TRUE(object->PlayAnimation("move", 1, 3, 0, -1, nullptr));
        // Half of the one-second track moves the bone by 0.5, which takes the right edge from 1 to
        // 1.5 while the left edge stays.
        bench.Step(0.5f);
        Fill(expected, 1, -1, 1.5f, 1, Red);
        EXPECT_TRUE(Shows(expected, way.Shoot(bench, object)));

        kit::Model patch = SkinnedQuadModel("patch", 2);
        // The patch would reach from -3.5 to -1.5, so the picture cuts it off at -2. It has to
        // stay 2 wide although the object's bone is off its place, and the red skin must keep its
        // stretched edge.
        patch.nodes[1].position = {0, -2.5f, 0};
        bench.Add(patch);
        ASSERT_TRUE(object->Append("patch", "hook"));
        Fill(expected, -1, -2, 1, -1.5f, Green);
        EXPECT_TRUE(Shows(expected, way.Shoot(bench, object)));
    }
}

TEST(SkinPictures, ARaisedBoneLiftsOneEdge) {
    ObjectBench bench(Side, Side);
    bench.AddPlainMaterial(1, "red", 0xFFFF0000, {.doubleSided = true});
    Gob* object = bench.Make(SkinnedQuadModel("skin1", 1));
    bench.LookDown();
    object->PlayAnimation("move", 1, 3, 0, -1, nullptr);
    bench.Step(0.5f);
    EXPECT_NEAR(object->PartNamed("bone")->m_position.z, 0.992f, 0.01f);

    // Halfway to the camera, the right edge reaches the side of the picture.
    const Picture picture = bench.Shoot();
    EXPECT_EQ(picture.At(Side - 2, Side / 2).r, 255);
    // The left edge is not moved by the bone, so it still begins in column 8.
    EXPECT_EQ(picture.At(Side / 4, Side / 2).r, 255);
    EXPECT_EQ(picture.At(Side / 4 - 1, Side / 2).r, 0);
}

// The skin is large enough to outgrow the shared buffer, and has bones in both blocks of registers.
TEST(SkinPictures, ManyTurningBonesShareTheirVertices) {
    constexpr int Bones = 40;
    kit::Model model{.name = "many"};
    kit::ModelMesh skin = kit::GridMesh({0, 0, 0}, {1, 0, 0}, {0, 0.5f, 0}, 100, 90, 1);
    // Each vertex hangs on one "a" bone with 0.75 and on the "b" bone of the same number with
    // 0.25.
    for (size_t i = 0; i < skin.positions.size(); i++)
        skin.weights.push_back(
            {{"a" + std::to_string(i % (Bones / 2)), 0.75f}, {"b" + std::to_string(i % (Bones / 2)), 0.25f}});
    for (int i = 0; i < Bones; i++)
        model.nodes.push_back(
            {.name = (i % 2 ? "a" : "b") + std::to_string(i / 2), .position = {0.5f, 0, 0}});
    model.nodes.push_back({.name = "skin", .content = skin, .position = {0.5f, 0, 0}});

    for (const SkinningWay& way : SkinningWays) {
        SCOPED_TRACE(way.name);
        ObjectBench bench(Side, Side, way.settings);
        bench.LookDown();
        bench.AddPlainMaterial(1, "red", 0xFFFF0000);
        Gob* object = bench.Make(model);
        // The quarter turn takes a grid point (x, y) to (-y, x), and the "b" bones, the even ones,
        // are shifted by -2 as well. Weighted, that is (-y - 0.25 * 2, x), so the grid of 1 by 0.5
        // ends up between -1 and -0.5 across and between 0 and 1 upwards.
        for (int i = 0; i < Bones; i++)
            object->SetPartLocalPosition(model.nodes[i].name.c_str(), {i % 2 ? 0.0f : -2.0f, 0, 0},
                                         QuarterTurnAboutZ);

        Picture expected(Side, Side);
        Fill(expected, -1, 0, -0.5f, 1, Red);
        EXPECT_TRUE(Shows(expected, way.Shoot(bench, object)));
    }
}

} // namespace
