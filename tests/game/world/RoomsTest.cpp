/*
 * Builds small areas from layout, visibility and settings files and checks what the scene, the
 * camera and the ground make of them. Files are added to the bench before the RoomSet is loaded,
 * since loading looks them up there. The fixture is also the settings reader that EnterRoom is
 * given, so entering a room acts on the bench's own scene and camera, and the tests move the fades
 * on by hand with fades.Update.
 */
#include "TwoRooms.h"
#include "core/math/Near.h"
#include "engine/animation/WindManager.h"
#include "engine/backend/D3DRender.h"
#include "engine/scene/CZypRoom.h"
#include "engine/scene/grass/CZypGrassInfo.h"
#include "game/world/rooms/ArtSettings.h"

namespace {

using Rooms = TwoRooms;

TEST_F(Rooms, ALayoutThatIsMissingOrEmptyIsRefused) {
    bench.AddResource("empty.lyt", kit::WriteLayout({}));
    EXPECT_FALSE(RoomSet::Load("empty", *bench.scene));
    EXPECT_FALSE(RoomSet::Load("missing", *bench.scene));
}

// A model is added for lane_ alone, with the yard's level floor at z = 0. That room lies at x =
// 30, so the point (31, 2) is (1, 2) within it, and its height is 0 plus the room's own 2.
TEST_F(Rooms, AResidentRoomLendsItsWalkMeshToItsNamesake) {
    bench.AddResource("two.lyt", kit::WriteLayout({{{"lane", 0, 0, 0}, {"lane_", 30, 0, 2}}}));
    bench.AddResources(kit::ModelResources(OneNodeModel("lane_", Yard())));
    RoomSet& rooms = Load();
    EXPECT_EQ(rooms.GetRoomIndex({31, 2, 0}), 0);
    EXPECT_EQ(rooms.ComputeHeight({31, 2, 0}, 1, 0), 2);
    EXPECT_FALSE(rooms.HasArtSettings());
    EXPECT_FALSE(rooms.LoadModels());
    CZypRoom& lent = *rooms.FindRoom("lane_")->m_pZypRoom;
    bench.scene->UnloadRoom(&lent);
    EXPECT_NE(lent.m_loadState, RoomLoadState::Unloaded);
}

TEST_F(Rooms, ArtSettingsAreFoundByTheirWholeNames) {
    // The wrong sections have names that contain the right ones: cutscene holds scene, and
    // yard_two holds yard. If part of a name were enough, a grass count of 0 or a field of view of
    // 20 could be picked up.
    bench.AddResource("two.art",
                      "[cutscene]\ngrasscount=0\n"
                      "[scene]\ngrasscount=1\ngrasstexture=blades\n"
                      "[Grass00]\ngrassid=7\ngrasssize_rand=0.5\ngrasssize=2\ngrassfalloff=3 4\n"
                      "[yard_two]\nCamFOV=20\n"
                      "[Yard]\nCamHeightMax=9\nCamHeight = 5\nCamFOV=500\nCamDistance=far\n"
                      "CamTransitions=3 4\nCamStartPosition=0.5\nCamPointCount=3\n"
                      "CamPoint0=0 0 0 9 9 9 1 0 0\nCamPoint1=1 2 3\nCamPoint2=4 0 0 0 -1 0 9 9 9\n");
    const RecordedWarnings warnings;
    const RoomSet& rooms = Load();
    EXPECT_EQ(std::ranges::count(warnings.texts,
                                 ".art file for room YARD has badly formed CamPoint1 (need 9 floats)"),
              1);

    ASSERT_TRUE(ZypGrassMaterialInUse(7));
    EXPECT_EQ(g_GrassInfo[7].m_fSize, 2);
    // The second number of grassfalloff is kept squared: 4 * 4 = 16.
    EXPECT_EQ(g_GrassInfo[7].m_fFadeFarSquared, 16);

    EXPECT_FALSE(rooms.FindRoom("terrace")->m_pCameraParameters);
    const CCameraParameters& camera = *rooms.FindRoom("yard")->m_pCameraParameters;
    EXPECT_EQ(camera.m_fCamHeight, 5);
    // 500 is held to the limit of 160. The distance below was given as a word, so its 4 doesn't
    // come from the file.
    EXPECT_EQ(camera.m_fCamFOV, 160);
    EXPECT_EQ(camera.m_fCamDistance, 4);
    EXPECT_EQ(camera.m_anCamTransitions, (std::array{3, 4}));
    const CBezierTrack& track = *camera.m_pBezierTrack;
    // The malformed CamPoint1 is left out, and the two remaining points make one curve. A point is
    // a position, the offset of its handle toward the point before, and the offset toward the
    // next. So p1 is (0, 0, 0) + (1, 0, 0) and p2 is (4, 0, 0) + (0, -1, 0), while the nines
    // belong to handles outside the curve.
    EXPECT_EQ(track.m_nCurveCount, 1);
    EXPECT_EQ(track.m_aCurves[0].p1, xaxis);
    EXPECT_EQ(track.m_aCurves[0].p2, (Vector{4, -1, 0}));
    EXPECT_EQ(track.m_fCurvePosition, 0.5f);
}

TEST_F(Rooms, SettingsFadeFromRoomToRoom) {
    bench.AddResource("two.art",
                      "[yard]\nfogfar=100\ncamfov=40\ncamfarclip=400\namp=dark\noceanon=1\nwave2height=3\n"
                      "[terrace]\nfogfar=200\ncamfov=80\ncamtranstime=3\nwinddir=1 2 0\nwindupdate=5\n");
    bench.AddResource("dark.amp", kit::Bytes(768));
    RoomSet& rooms = Load();
    CRoom &yard = *rooms.FindRoom("yard"), &terrace = *rooms.FindRoom("terrace");
    const Scene& scene = *bench.scene;

    rooms.EnterRoom(yard, *this, true, false);
    rooms.EnterRoom(yard, *this, false, false);
    EXPECT_EQ(scene.m_pCurrentRoom, yard.m_pZypRoom);
    EXPECT_EQ(scene.m_fog.end, 100);
    EXPECT_EQ(bench.camera->m_fFarClip, 400);
    EXPECT_TRUE(scene.m_ocean.enabled && scene.m_ocean.waveHeights[2] == 3);
    EXPECT_EQ(D3DRender::cm_rgRedBrightenCurve[200], 0);

    rooms.EnterRoom(terrace, *this, true, true);
    fades.Update(0.75f);
    // The fog is already halfway from 100 to 200, but the view follows camtranstime: 0.75 of 3
    // seconds is a quarter, and 40 + 40 / 4 = 50.
    EXPECT_FLOAT_EQ(scene.m_fog.end, 150);
    EXPECT_FLOAT_EQ(bench.camera->GetViewAngle(), 50);
    // The terrace doesn't mention an ocean, and the yard's stays. The brightness curve doesn't
    // stay: without an amp, 200 is mapped to 200 again.
    EXPECT_TRUE(scene.m_ocean.enabled);
    EXPECT_EQ(D3DRender::cm_rgRedBrightenCurve[200], 200);
    ExpectNear(ZypGetGlobalWind(), {1, 2, 0});
    EXPECT_EQ(scene.m_pWindManager->m_fUpdateInterval, 5);

    rooms.EnterRoom(yard, *this, false, false);
    // Five seconds outlast the terrace's 3, so a fade that was still running would have arrived at
    // 200 and 80.
    fades.Update(5);
    EXPECT_EQ(scene.m_fog.end, 100) << "a change at once ends the fade";
    EXPECT_EQ(bench.camera->GetViewAngle(), 40);
}

TEST_F(Rooms, ACutSceneShowsAHiddenRoomForAWhile) {
    // The terrace sees the yard, but the yard doesn't see the terrace.
    bench.AddResource("two.vis", "yard 0\nterrace 1\n  yard\n");
    RoomSet& rooms = Load();
    const auto isTerraceDrawn = [&] {
        bench.RenderFrame();
        return rooms.FindRoom("terrace")->m_pZypRoom->m_bLocal;
    };
    // The second call is made because the first returns false. Before a room has been entered
    // there is nothing to save or to restore.
    EXPECT_FALSE(rooms.SaveVisibilityGraph() || rooms.RestoreVisibilityGraph());
    rooms.EnterRoom(*rooms.FindRoom("yard"), *this, false, false);
    EXPECT_FALSE(isTerraceDrawn());

    EXPECT_TRUE(rooms.SaveVisibilityGraph() && rooms.PreloadRoom("terrace"));
    // A second save is refused while the first is held, or it would replace the true graph with
    // the changed one.
    EXPECT_FALSE(rooms.SaveVisibilityGraph() || rooms.PreloadRoom("cellar"));
    EXPECT_TRUE(isTerraceDrawn());
    rooms.EnterRoom(*rooms.FindRoom("terrace"), *this, false, false);
    rooms.UnloadRoom("yard");
    EXPECT_TRUE(rooms.RestoreVisibilityGraph());
    bench.RenderFrame();
    EXPECT_TRUE(rooms.FindRoom("yard")->m_pZypRoom->m_bLocal) << "changed after the hero had gone on";
    rooms.EnterRoom(*rooms.FindRoom("yard"), *this, false, false);
    EXPECT_FALSE(isTerraceDrawn());
    EXPECT_NE(rooms.ComputeHeight({15, 5, 0}, 1, 0), NoHeight) << "the ground stays without its model";

    const RecordedWarnings warnings;
    rooms.PreloadRoom("terrace");
    rooms.UnloadRoom("terrace");
    EXPECT_EQ(warnings.texts.size(), 2);
    EXPECT_FALSE(isTerraceDrawn());
}

TEST_F(Rooms, PerformanceSettingsFallBackToTheirDefaults) {
    bench.AddFile("override/gg_performance.ini",
                  "[any]\nx=1\n[lod]\nshadowlodfar=10\nclothlodfar=-1\nuse2passocean=1\n");
    // A value unlike the default shows that the negative number in the file leads to the default,
    // not to what was set before.
    clothlodfar = 5;
    LoadGlobalPerformanceSettings();
    EXPECT_EQ(shadowlodfar, 10);
    EXPECT_EQ(clothlodfar, DefaultDetailDistance);
    EXPECT_TRUE(use2passocean);
}

} // namespace
