/*
 * Checks the camera through small pictures and direct calls. The picture tests build a Stage, set
 * the camera's viewport, render, and compare the 64 by 64 screen with a picture painted by hand.
 * Viewports count y from the bottom and picture rows from the top, so the expected rows are
 * flipped. Many numbers rest on the camera standing 8 units above the origin and seeing 45 degrees
 * to each side.
 */
#include "engine/backend/D3DRender.h"
#include "pictures/PictureBench.h"
#include "tests/engine/scene/Stage.h"

TEST(CameraPictures, DrawsIntoItsOwnViewportAndGivesTheOldOneBack) {
    Stage stage;
    stage.PlaceRoom(FloorRoom("hall", RedPaint, 50));
    stage.Place(QuadModel("mark", GreenPaint), {4, 4, 0.01f});
    stage.camera->SetViewPort(8, 4, 32, 16);
    stage.RenderFrame();

    Picture expected(64, 64);
    // The viewport starts 4 above the bottom and is 16 high, so its top row is 64 - 4 - 16 = 44.
    for (int y = 44; y < 60; ++y)
        std::fill_n(&expected.At(8, y), 32, Red);
    // Sixteen rows show 16 units of floor, so a unit is a pixel. The mark lies 4 right of and 4
    // above the middle (24, 52), around (28, 48).
    for (int y = 47; y < 49; ++y)
        std::fill_n(&expected.At(27, y), 2, Green);
    EXPECT_TRUE(SamePicture(expected, stage.Read(), 2, false));
    EXPECT_TRUE(IsAbout({28, 16, 0}, stage.camera->MapToScreen({4, 4, 0}, false)));

    const Camera::Viewport after = Camera::Viewport::OfDevice();
    EXPECT_EQ(std::tuple(after.x, after.y, after.width, after.height), std::tuple(0, 0, 64, 64));
}

TEST(CameraPictures, ANestedOrCutViewportKeepsShapesAndGivesTheOuterOneBack) {
    // The camera's viewport is placed relative to the outer one. Nested, it starts at 8 + 4 = 12,
    // its middle is 28, and the 8 pixel mark starts at 24. Cut at the right, columns 48 to 63
    // remain, their middle is 56, and the mark starts at 52, as wide as before.
    const struct {
        const char* name;
        Camera::Viewport outer, own;
        int markLeft, markTop;
    } cases[] = {{"nested", {8, 8, 48, 48}, {4, 4, 32, 32}, 24, 32},
                 {"cut at the right", {0, 0, 64, 64}, {48, 0, 32, 32}, 52, 44},
                 {"cut at the top", {0, 0, 64, 64}, {0, 48, 32, 32}, 12, 4},
                 {"cut at the left", {0, 0, 64, 64}, {-8, 0, 32, 32}, 4, 44}};
    Stage stage;
    stage.PlaceRoom(FloorRoom("mark", GreenPaint, 2));
    for (const auto& [name, outer, own, markLeft, markTop] : cases) {
        SCOPED_TRACE(name);
        stage.camera->SetViewPort(own.x, own.y, own.width, own.height);
        const Picture picture = stage.Frame([&] {
            D3DRender::SetViewPort(outer.x, outer.y, outer.width, outer.height);
            stage.camera->RenderScene();
            const Camera::Viewport after = Camera::Viewport::OfDevice();
            EXPECT_EQ(std::tuple(after.x, after.y, after.width, after.height),
                      std::tuple(outer.x, outer.y, outer.width, outer.height));
            D3DRender::SetViewPort(0, 0, 64, 64);
        });

        Picture expected(64, 64);
        for (int y = markTop; y < markTop + 8; ++y)
            std::fill_n(&expected.At(markLeft, y), 8, Green);
        EXPECT_TRUE(SamePicture(expected, picture, 2, false));
    }
}

TEST(CameraPictures, AnOrthographicViewBeginsAtTheCameraAndPicksStraightDown) {
    Stage stage;
    // The floor covers 0 to 0.32 on both axes. At 0.01 units a pixel that is 32 pixels from the
    // lower left corner, so column 33 and row 30 lie just outside.
    stage.PlaceRoom(FloorRoom("hall", RedPaint, 0.16f), {0.16f, 0.16f, 0});
    stage.camera->SetViewAngle(0);
    stage.RenderFrame();
    EXPECT_TRUE(IsAbout(Red, stage.Read().At(30, 33)));
    EXPECT_TRUE(IsAbout(Black, stage.Read().At(33, 33)));
    EXPECT_TRUE(IsAbout(Black, stage.Read().At(30, 30)));

    Vector point;
    ASSERT_EQ(stage.camera->HitCheck(10, 20, &point, nullptr), SceneHit_Static);
    EXPECT_TRUE(IsAbout({0.105f, 0.205f, 0}, point));
    EXPECT_EQ(stage.camera->HitCheck(-1, 20, &point, nullptr), SceneHit_Nothing);
}

TEST(Camera, OffTheScreenItOnlyCountsTheFrame) {
    Stage stage;
    stage.PlaceRoom(FloorRoom("hall", RedPaint));
    stage.camera->SetViewPort(64, 0, 10, 10);
    stage.Frame([&] { stage.camera->RenderScene(); });
    EXPECT_EQ(stage.scene->m_nFrameCounter, 1);
    stage.RenderFrame();
    EXPECT_FALSE(stage.scene->m_bRendered);
    EXPECT_FALSE(stage.camera->ViewVolumeSet());
    EXPECT_EQ(depthInMatrixStack, 0);
}

TEST(Camera, LooksAlongADirectionWithItsTopAsNearUpAsItCan) {
    // Neither vector needs unit length. In the last row, up without its part along (0.6, 0, -0.8)
    // points along (0.48, 0, 0.36), which normalises to the expected top.
    for (const auto& [direction, up, top] : {std::array<Vector, 3>{yaxis * 5, zaxis, zaxis},
                                             {-xaxis, zaxis, zaxis},
                                             {zaxis, xaxis, xaxis},
                                             {Vector{3, 0, -4}, zaxis * 2, Vector{0.8f, 0, 0.6f}}}) {
        const Quaternion orientation = CZypCamera::GetLookAtOrientation(direction, up);
        EXPECT_TRUE(IsAbout(normalize(direction), orientation * -zaxis));
        EXPECT_TRUE(IsAbout(top, orientation * yaxis));
    }
}

TEST(Camera, EasesItsViewAngleAndKeepsTheLastStep) {
    EngineBench bench;
    // After 1 of 3 seconds, linear easing has done a third of the 60 degrees. The others follow a
    // sine: (1 - cos 60°) / 2 = 0.25 gives 25, 1 - cos 30° = 0.134 gives 18.04, and sin 30° = 0.5
    // gives 40.
    for (const auto& [easing, atAThird] :
         {std::pair{Easing_Linear, 30.f}, {Easing_InAndOut, 25.f}, {Easing_In, 18.04f}, {Easing_Out, 40.f}}) {
        Camera camera("camera");
        camera.SetViewAngle(10);
        camera.BeginViewAngleAnimation(70, 3, easing);
        camera.Animate(1);
        EXPECT_NEAR(camera.GetViewAngle(), atAThird, 0.01f) << easing;
        // This step runs past the end, and the angle stays where the step before left it instead
        // of jumping to 70.
        camera.Animate(5);
        EXPECT_NEAR(camera.GetViewAngle(), atAThird, 0.01f) << easing;

        camera.BeginViewAngleAnimation(70, 3, easing);
        camera.BeginViewAngleAnimation(70, 0, easing);
        camera.Animate(0);
        EXPECT_EQ(camera.GetViewAngle(), Camera::DefaultViewAngle);
    }
}

TEST(Camera, FindsWhereALineOrABoundaryMeetsItsView) {
    Stage stage;
    stage.RenderFrame();
    Vector point{};
    int found = 0;
    // The line comes in through the left side at a depth of 4, and leaves through the right one at 12.
    EXPECT_NEAR(stage.camera->HitCheckViewVolumeNearest({0, 0, 2}, {2, 0, 1}, &point, &found), 4, 1e-3f);
    EXPECT_TRUE(found);
    EXPECT_TRUE(IsAbout({-4, 0, -4}, point));
    EXPECT_EQ(stage.camera->HitCheckViewVolumeNearest({0, 9, 2}, {1, 9.1f, 2}, &point, &found), 100);
    EXPECT_FALSE(found);

    // From a height of 8 the view reaches x = 8 on the floor, short of this boundary at 9. The
    // point returned below is a camera position, not a point on the boundary.
    EXPECT_FALSE(stage.camera->SceneBoundaryCheck({9, 0, 0}, {9, 1, 0}, {xaxis, -9}, &point));
    // From a height of 5 the view ends at the boundary.
    ASSERT_TRUE(stage.camera->SceneBoundaryCheck({5, 0, 0}, {5, 1, 0}, {xaxis, -5}, &point));
    EXPECT_TRUE(IsAbout({0, 0, 5}, point));
}
