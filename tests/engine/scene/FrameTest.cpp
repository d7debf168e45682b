/*
 * Checks what a whole frame draws and in which order. Stage renders a frame in stages and calls
 * the given function between them, so a test can look at the half-finished picture, move things or
 * run single passes by hand, and then check the final colours. Other tests skip the colours and
 * read the sorted buckets, the particle lists or the cloth after a frame. Many expected values
 * come from the camera looking down from a height of 8, and the global switches that a test turns
 * on affect the frames after it.
 */
#include "engine/animation/PartCloth.h"
#include "engine/backend/D3DRender.h"
#include "engine/objects/PartTrigger.h"
#include "engine/particles/PartEmitter.h"
#include "tests/engine/scene/Stage.h"

namespace {

// The names of the objects in a bucket, in the order of drawing.
std::string ObjectsIn(SortedBucket bucket) {
    std::string names;
    // The cast holds only for buckets of objects. The scene's own focus object can be among them
    // and is left out, as no test placed it.
    for (ISortedRenderable* element : g_sortedrenderbuckets[bucket])
        if (const Gob* object = static_cast<Gob*>(element); object != &object->m_scene->m_focusObject)
            names += std::string(names.empty() ? "" : " ") + object->GetName();
    return names;
}

} // namespace

TEST(FramePictures, DrawsRoomsBeforeTheUpdateAndObjectsAfterIt) {
    Stage stage;
    stage.Add(FloorRoom("west", RedPaint));
    stage.Add(FloorRoom("east", GreenPaint));
    stage.Add(FloorRoom("north", BluePaint));
    stage.AddResource("yard.lyt", "roomcount 3\nwest -4 -4 0\neast 4 -4 0\nnorth -4 4 0\n");
    stage.AddResource("yard.vis", "west 1\n  east\n");
    ASSERT_EQ(stage.scene->SpawnRooms("yard"), 3);
    // North is loaded by hand, so it must be the visibility list, where west sees only east, that
    // keeps it out of the picture.
    stage.scene->LoadRoom(stage.scene->FindRoom("north"));
    stage.scene->SetCurrentRoom(0);
    Gob* crate = stage.Place(BoxModel("crate", GreenPaint, 0.5f), {-6, -6, 0});
    stage.Place(QuadModel("pane", Glass), {-2, -6, 0.1f});
    stage.Place(QuadModel("stray", RedPaint), {-4, 4, 0.1f});

    stage.RenderFrame(0.1f, [&] {
        // At this point the rooms are drawn and the objects are not, so the floor shows where the
        // crate still stands.
        EXPECT_TRUE(IsAbout(Red, stage.ColorOver(-6, -6)));
        crate->SetPosition({-2, -2, 0});
        // The camera's move comes too late for this frame.
        stage.camera->SetPosition({3, 0, 8});
    });

    EXPECT_TRUE(IsAbout(Red, stage.ColorOver(-6, -6)));
    EXPECT_TRUE(IsAbout(Green, stage.ColorOver(-2, -2)));
    EXPECT_TRUE(IsAbout(Red, stage.ColorOver(-0.5f, -4)));
    EXPECT_TRUE(IsAbout(Green, stage.ColorOver(0.5f, -4)));
    EXPECT_TRUE(IsAbout(Color{127, 0, 128}, stage.ColorOver(-2, -6)));
    EXPECT_TRUE(IsAbout(Black, stage.ColorOver(-4, 4))) << "Neither the hidden room nor its object shows.";
    EXPECT_EQ(depthInMatrixStack, 0);
    EXPECT_EQ(currentscene, nullptr);
    EXPECT_EQ(CurrentCamera, nullptr);
}

TEST(FramePictures, OneCallDrawsWhatTheStagesDraw) {
    Stage stage;
    stage.PlaceRoom(FloorRoom("hall", RedPaint));
    stage.Place(BoxModel("crate", GreenPaint), {3, 3, 0});
    stage.Place(QuadModel("pane", Glass), {2, 2, 2});
    stage.RenderFrame();
    const Picture staged = stage.Read();
    // Without this check two equally empty pictures would pass.
    EXPECT_TRUE(IsAbout(Red, stage.ColorOver(-2, -2)));
    EXPECT_EQ(stage.Frame([&] { stage.camera->RenderScene(); }).pixels, staged.pixels);
}

TEST(FramePictures, FogGrowsWithDistanceAndEndsWithTheFrame) {
    Stage stage;
    stage.PlaceRoom(FloorRoom("hall", RedPaint));
    stage.scene->SetFog(true);
    stage.scene->SetFogColor({0, 0, 1});
    // The floor is 8 away, so the fog there is (8 - 4) / (12 - 4) = 0.5, and half of the red gives
    // way to blue.
    stage.scene->SetFogRange(4, 12);
    stage.RenderFrame();
    EXPECT_TRUE(IsAbout(Color{127, 0, 127}, stage.ColorOver(0, 0), 40));
    EXPECT_FALSE(Dx9State::GetRenderState(D3DRS_FOGENABLE));
}

TEST(FramePictures, TheFogAlsoLiesOverWhatIsDrawnAfterTheFirstScreenEffects) {
    Stage stage;
    doframebuffer = 1;
    stage.scene->SetFog(true);
    stage.scene->SetFogColor({0, 0, 1});
    stage.scene->SetFogRange(1, 2);
    // An alpha below 0.7 puts the quad into the late bucket. At a distance of 8 it lies well past
    // the end of the fog at 2, so no red may be left.
    stage.Place(QuadModel("faint", RedPaint))->SetModAlpha(0.69f);
    stage.RenderFrame();
    EXPECT_EQ(stage.ColorOver(0, 0).r, 0) << stage.ColorOver(0, 0);
}

TEST(FramePictures, TheSpeedBlurBeginsAnewWithNewTextures) {
    Stage stage;
    doframebuffer = 1;
    stage.PlaceRoom(FloorRoom("hall", RedPaint));
    D3DRender::EnableSpeedBlur();
    stage.RenderFrame();
    // As for a menu or a movie.
    D3DRender::SetFrameBufferTexturesLoaded(false);
    D3DRender::SetFrameBufferTexturesLoaded(true);
    // The new textures do not hold the frame before, so a blur that still mixed it in would spoil
    // the plain red.
    stage.RenderFrame();
    EXPECT_TRUE(IsAbout(Red, stage.ColorOver(0, 0)));
}

TEST(FramePictures, TintsTheGroundInsideAHighlightedTrigger) {
    Stage stage;
    stage.PlaceRoom(FloorRoom("hall", RedPaint));
    Vector outline[] = {{0, 0, 0}, {3, 0, 0}, {3, 3, 0}, {0, 3, 0}};
    const float white[] = {1, 1, 1, 1};
    const std::unique_ptr<PartTrigger> trigger(
        ZypPartTriggerCreate(stage.scene.get(), outline, 4, true, white, nullptr));
    ZypPartTriggerSetHighlight(trigger.get(), true, 1, false);
    ZypPartTriggerSetHighlightParams(trigger.get(), {0, 1, 0}, 0.5f, false, 1, false);

    stage.RenderFrame(0, [&] {
        // The passes are called by hand here, so the test sets the current camera itself and
        // clears it again afterwards.
        CurrentCamera = stage.camera.get();
        stage.scene->DoHighlightTriggers(true);
        EXPECT_TRUE(IsAbout(Red, stage.ColorOver(1.5f, 1.5f)));
        stage.scene->DoHighlightTriggers(false);
        CurrentCamera = nullptr;
    });
    EXPECT_TRUE(IsAbout(Color{127, 127, 0}, stage.ColorOver(1.5f, 1.5f)));
    EXPECT_TRUE(IsAbout(Red, stage.ColorOver(3.2f, 1.5f)))
        << "The volume covers this pixel, but not its ground.";
    // The trigger was declared after the stage and is destroyed before it, so it is taken out
    // here, while both still exist.
    ZypPartTriggerDelete(stage.scene.get(), trigger.get());
}

TEST(FramePictures, DrawsBackgroundMeshesFirstAndTheDebugPassesOnRequest) {
    Stage stage;
    // Of two meshes at one depth the later one shows.
    kit::Model hall = FloorRoom("hall", RedPaint);
    kit::ModelMesh sky = kit::QuadMesh(4, BluePaint);
    sky.background = true;
    // The sky overlaps the floor from x = -4 to 0 at the same depth and comes later in the node
    // list. Red at -2 therefore shows that the background flag, not the list, decides the order,
    // and blue at -6 shows that the sky was drawn at all.
    hall.nodes.push_back({.name = "sky", .content = sky, .position = {-4, 0, 0}});
    stage.PlaceRoom(hall);
    Gob* blurred = stage.Place(QuadModel("blurred", RedPaint), {6, -6, 0});

    Vector outline[] = {{0, 0, 0.1f}, {3, 0, 0.1f}, {3, 3, 0.1f}, {0, 3, 0.1f}};
    const float halfGreen[] = {0, 1, 0, 0.5f};
    const std::unique_ptr<PartTrigger> trigger(
        ZypPartTriggerCreate(stage.scene.get(), outline, 4, true, halfGreen, nullptr));

    stage.RenderFrame(0, [&] {
        g_blurbucket.Add(blurred); // Its pass must leave the picture and the matrices alone.
        stage.scene->DoTriggerBucket();
        stage.camera->DrawSphere(1, {6, 6, 0}, {0, 1, 0}, false);
    });
    stage.scene->DoPostRendering();

    EXPECT_TRUE(IsAbout(Blue, stage.ColorOver(-6, 0)));
    EXPECT_TRUE(IsAbout(Red, stage.ColorOver(-2, 0)));
    EXPECT_TRUE(IsAbout(Color{127, 127, 0}, stage.ColorOver(1.5f, 1)));
    EXPECT_TRUE(IsAbout(Green, stage.ColorOver(6, 6)));
    EXPECT_TRUE(IsAbout(Red, stage.ColorOver(6, -6)));
    EXPECT_EQ(depthInMatrixStack, 0);
    ZypPartTriggerDelete(stage.scene.get(), trigger.get());
}

TEST(FramePictures, OnlyATwoPassOceanLiesUnderAndOverWhatIsDrawnLate) {
    Stage stage;
    stage.AddTexture("GG_OceanBump", 0xFF8080FF);
    stage.AddResource("GG_OceanEnv.txb",
                      kit::WriteTexture({.pictures = std::vector(6, kit::PlainImage(4, 4, 0xFF00FF00)),
                                         .layout = kit::Texture::Layout::Cube}));
    stage.scene->m_ocean.enabled = true;
    stage.Aim({0, -8, 4}, {});
    // The line of sight from (0, -8, 4) through the origin drops half a unit per unit, so it meets
    // z = -1 at y = 2, right at the wreck. The alpha of 0.69 makes the wreck a late object.
    stage.Place(QuadModel("wreck", RedPaint), {0, 2, -1})->SetModAlpha(0.69f);

    stage.RenderFrame(0, [&] { EXPECT_TRUE(IsAbout(Black, stage.ColorOver(0, 0))); });
    const Color onePass = stage.ColorOver(0, 0);
    // With one pass, no water is there between the stages, and its depth later hides the wreck.
    // With two, water already shows between the stages, and the wreck is drawn over it.
    use2passocean = 1;
    stage.RenderFrame(0, [&] { EXPECT_GT(stage.ColorOver(0, 0).g, 0); });
    use2passocean = 0;
    EXPECT_EQ(onePass.r, 0) << "The water's depth hides the wreck.";
    EXPECT_GT(stage.ColorOver(0, 0).r, 0);
}

TEST(Frame, SortsObjectsIntoTheirBuckets) {
    Stage stage;
    const auto place = [&](const char* name, Paint paint, float height, uint16_t flags = 0,
                           int list = ObjectList_Ordinary) {
        kit::Model model = QuadModel(name, paint);
        model.flags = flags;
        return stage.Place(model, {0, 0, height}, list);
    };
    place("far", RedPaint, 0);
    place("near", RedPaint, 4);
    place("hero", RedPaint, 2, kit::Model::Character);
    place("nearglass", Glass, 5);
    place("farglass", Glass, 1);
    // An alpha of 0.7 still sorts as transparent, while the 0.69 of the next object makes it late.
    place("dim", RedPaint, 3)->SetModAlpha(0.7f);
    place("faint", RedPaint, 1)->SetModAlpha(0.69f);
    place("crusteffect7", Glass, 3);
    place("late", Glass, 5, kit::Model::LateTransparent);
    Gob* veil = place("veil", RedPaint, 1);
    veil->SetNearAlpha(0.9f, 1);
    // The oar is opaque itself, but it follows the veil that carries it into whichever bucket the
    // veil goes.
    stage.Place(BoxModel("oar", RedPaint, 0.5f))->AttachToObject(veil, "mesh", AttachKind::Plain, 0);
    place("rug", Glass, 5, 0, ObjectList_Shadowed);
    place("first", RedPaint, 0, kit::Model::Selector | kit::Model::FirstBucket);
    place("ring", RedPaint, 0, kit::Model::Selector, ObjectList_Shadowed);
    place("behind", RedPaint, 20);
    // This object and the one before it are above the camera and thus behind it. Only the forced
    // one is still drawn.
    place("forced", RedPaint, 30)->EnableAlwaysRender();

    // An object learns in its first frame whether its textures are transparent.
    stage.RenderFrame();
    stage.RenderFrame();
    EXPECT_EQ(ObjectsIn(Bucket_Shadowed), "first rug");
    EXPECT_EQ(ObjectsIn(Bucket_Selectors), "ring");
    // Opaque objects run from near to far, at distances of 4, 6, 8 and 22. The glass ones and dim
    // run from far to near, at 7, 5 and 3.
    EXPECT_EQ(ObjectsIn(Bucket_Opaque), "near hero far forced");
    EXPECT_EQ(ObjectsIn(Bucket_Transparent), "farglass dim nearglass veil oar");
    EXPECT_EQ(ObjectsIn(Bucket_Late), "faint crusteffect7 late");

    D3DRender::cm_bDepthOfFieldEnabled = true;
    stage.RenderFrame();
    // Depth of field moves the character, and the veil with its oar, to the late bucket.
    EXPECT_EQ(ObjectsIn(Bucket_Late), "hero faint crusteffect7 late veil oar");
    D3DRender::cm_bDepthOfFieldEnabled = false;
}

TEST(Frame, WarmsEmittersUpAndMovesOnlyThoseInViewOrAlwaysAnimating) {
    Stage stage;
    const CZypRoom* room =
        stage.PlaceRoom({.name = "spring",
                         .nodes = {{.name = "seen", .content = Fountain()},
                                   {.name = "unseen", .content = Fountain(), .position = {100, 0, 0}},
                                   {.name = "restless",
                                    .content = Fountain(kit::Emitter::AlwaysAnimates),
                                    .position = {100, 0, 0}}}});
    stage.RenderFrame(0.01f);
    EXPECT_FALSE(IsAbout(Black, stage.ColorOver(0, 0)));

    std::vector<float> ages;
    for (const PartEmitter* emitter : room->m_emitters) {
        // One frame of 0.01 seconds already yields about 20 particles, which shows the warm-up.
        // The bounds also keep index 10 inside the list.
        ASSERT_NEAR(emitter->m_lstParticles.count, 20, 4);
        ages.push_back(emitter->m_lstParticles[10]->m_fAge);
    }
    stage.RenderFrame(0.01f);
    const auto hasMoved = [&](int i) { return room->m_emitters[i]->m_lstParticles[10]->m_fAge != ages[i]; };
    EXPECT_TRUE(hasMoved(0));
    EXPECT_FALSE(hasMoved(1));
    EXPECT_TRUE(hasMoved(2));
}

TEST(Frame, ClothOutOfViewComesAlongWithoutBeingSimulated) {
    Stage stage;
    Gob* pole = stage.Place(OneNodeModel("pole", HangingCloth(2, RedPaint)));
    const PartCloth& cloth = *pole->m_clothParts[0];
    stage.Aim({100, 0, 8}, {100, 0, 0}, yaxis);
    stage.RenderFrame(0.03f);
    EXPECT_EQ(g_clothbucket.count, 0);

    pole->SetPosition({100, 0, 0});
    stage.RenderFrame(0.03f);
    EXPECT_EQ(g_clothbucket.count, 1);
    // The last vertex hangs at (1, 0, -1) from the pole. A cloth left behind at the origin would
    // still be about 100 units away.
    EXPECT_TRUE(IsAbout({101, 0, -1}, cloth.m_aPositions.back(), 0.1f));
}
