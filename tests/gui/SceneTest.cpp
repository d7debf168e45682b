// Where the GUI meets 3D: scenes in panels, and taps on the fight.

#include "engine/scene/Scene.h"
#include "engine/scene/CZypCamera.h"
#include "engine/scene/CZypRoom.h"
#include "engine/support/TestModels.h"
#include "gui/PanelBench.h"
#include "gui/TapTargeting.h"
#include "gui/drawables/CGuiScene.h"
#include "input/touch/TouchTracker.h"
#include "kit/formats/Containers.h"

// The least that a game's room has to be.
class CRoom {
public:
    // The room that engineRoom hands back. deleteRoom frees the CRoom around it and leaves this
    // pointer alone.
    CZypRoom* shown;
};

namespace {

// Every test that opens a layout needs these hooks first. followTrack gives the same start
// whatever it is asked, position {0, -5, 2} and 30, so a test can read both back from the camera.
void InstallRooms() {
    g_guiHooks.loadRoom = [](CZypScene& scene, const CResRef& name, Vector position, CIniParser*) {
        CZypRoom* room = scene.SpawnRoom(CExoString(name.GetResRefStr()).CStr(), position, {});
        return new CRoom{static_cast<Scene&>(scene).LoadRoom(room)};
    };
    g_guiHooks.deleteRoom = [](CRoom* room) { delete room; };
    g_guiHooks.engineRoom = [](CRoom& room) { return room.shown; };
    g_guiHooks.followTrack = [](CRoom&, CZypCamera&, CZypObject&) {
        return std::optional(CameraTrackStart{{0, -5, 2}, 30});
    };
}

TEST(GuiScenes, ShareTheirLayoutsAndTakeTheViewOfTheirRoom) {
    PanelBench bench(64, 48);
    InstallRooms();
    std::vector<kit::Resource> files =
        kit::ModelResources({.name = "hall",
                             .nodes = {{.name = "halla", .content = kit::QuadMesh(1, -1)},
                                       {.name = "lookat", .parent = "halla"},
                                       {.name = "playerhook", .parent = "halla", .position = {1, 2, 0}}}});
    // The room stands at 10 0 0, away from the origin, so that an attachment point that ignored
    // the room's place would show.
    files.push_back({"stage", RESTYPE_LYT,
                     kit::ToBytes("beginlayout\nroomcount 1\nhall 10 0 0\ntrackcount 0\nobstaclecount 0\n"
                                  "artplaceablecount 0\ndonelayout\n")});
    bench.AddFile("Data/stage-a.rim", kit::WriteResourceImage(files));
    bench.AddFile("Data/aeg0-a.rim", kit::WriteResourceImage(kit::ModelResources(QuadModel("other"))));
    const auto isOpen = [&](const char* name) {
        return bench.resources.GetResourceImageFileState(name) != CExoResMan::NoImage;
    };

    auto first = std::make_unique<CGuiScene>(), second = std::make_unique<CGuiScene>();
    EXPECT_FALSE(first->LoadLayout("absent"));
    EXPECT_EQ(first->ActivateCameraParms(), nullptr);
    // The capitals are deliberate: both scenes have to end up sharing one layout, whatever the
    // case of its name.
    ASSERT_TRUE(first->LoadLayout("stage") && second->LoadLayout("STAGE"));
    CRoom* room = first->ActivateCameraParms();
    ASSERT_NE(room, nullptr);
    // The hook lies at {1, 2, 0} in the model and the room at {10, 0, 0}, which makes {11, 2, 0}.
    EXPECT_EQ(first->GetModelAttachPoint(room), (Vector{11, 2, 0}));
    EXPECT_EQ(first->m_pCamera->GetPosition(), (Vector{0, -5, 2}));
    EXPECT_EQ(first->m_pCamera->GetViewAngle(), 30);

    // The second scene still refers to the layout, so its image must outlast the first scene and
    // close with the last one.
    first.reset();
    EXPECT_TRUE(isOpen("HD0:\\Data\\stage-a"));
    second.reset();
    EXPECT_FALSE(isOpen("HD0:\\Data\\stage-a"));

    // A container that the front end has opened isn't the scene's to close.
    bench.resources.AddResourceImageFile("HD0:\\Data\\aeg0-a", false, false, 0);
    CGuiScene::ReferenceLayout("AEG0");
    CGuiScene::DereferenceLayout("AEG0");
    EXPECT_EQ(bench.resources.RemoveResourceImageFile("HD0:\\Data\\aeg0-a"), 0u);
}

TEST(TapTargeting, ChoosesWhatLiesNearestToTheTappedLine) {
    constexpr uint32_t Nothing = 0;
    PanelBench bench;
    // Static, so that the lambdas given to the hooks can use both without a capture.
    static CZypCamera* camera;
    static std::vector<TapCandidate> candidates;
    CGuiScene world;
    const Vector eye{0, 0, 1.8f};
    world.PointCameraAtPosition({0, 10, 0}, eye.z, &eye);
    camera = world.m_pCamera.get();
    g_guiHooks.combatCamera = [] { return camera; };
    g_guiHooks.tapCandidates = [] { return candidates; };

    const auto creature = [](uint32_t id, float x, float y) {
        return TapCandidate{id, {x, y, 0.8f}, false, 1};
    };
    // The eye looks along y from x = 0. 49 ahead and 0.8 aside is still chosen; 51 ahead, 1.1
    // aside and 5 behind are not. In the third case the offsets are 0.5, 0.2 and 0.6, so creature
    // 2 wins although it is the farthest away. In the last, a candidate with its flag set wins
    // from 0.9 aside over a creature straight ahead.
    const std::pair<std::vector<TapCandidate>, uint32_t> cases[] = {
        {{creature(1, 0.8f, 49)}, 1},
        {{creature(1, 0, 51), creature(2, 1.1f, 10), creature(3, 0, -5)}, Nothing},
        {{creature(1, 0.5f, 5), creature(2, 0.2f, 20), creature(3, 0.6f, 3)}, 2},
        {{{4, {0.9f, 9, 0}, true}, creature(1, 0, 5)}, 4},
    };
    for (const auto& [present, chosen] : cases) {
        candidates = present;
        // Cleared for each case, or the choice of the case before would pass for this one's.
        g_newCombatTargetSet = false;
        TouchTracker& tracker = TouchTracker::Instance();
        tracker.SetScheme(TouchScheme::Combat);
        // Down and up at one point make a tap, here in the middle of the screen.
        tracker.FingerDown(0, {0.5f, 0.5f});
        tracker.FingerUp(0, {0.5f, 0.5f});
        bench.Look();
        EXPECT_EQ(g_newCombatTargetSet ? g_newCombatTarget : Nothing, chosen);
    }
}

} // namespace
