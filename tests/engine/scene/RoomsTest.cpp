/*
 * Follows rooms from their files into the scene and out again: when they are loaded and unloaded,
 * who keeps their resource images open, how a model is turned into world geometry, and how layout
 * and visibility texts are read. The loading tests walk along a row of linked rooms, and the set
 * of rooms that should be loaded follows from the current room and the two graphs. Load states are
 * compared as strings of digits, both across the rooms and over the time of one room.
 */
#include "engine/objects/PartLight.h"
#include "engine/objects/PartTriMesh.h"
#include "engine/resources/ZypResources.h"
#include "engine/scene/SceneManager.h"
#include "tests/engine/scene/Stage.h"

#include <thread>

namespace {

// Joins the names without a separator, which stays clear because the rooms compared have names of
// one letter.
std::string Names(const TightList<CZypRoom*>& rooms) {
    std::string names;
    for (const CZypRoom* room : rooms)
        names += room->m_name;
    return names;
}

// The load states that each room's callback has seen, as digits.
std::map<std::string, std::string> g_history;

// The rooms "r0" to "r7" in a row, each in a resource image. Each sees and leads to the two beside it.
class Corridor : public Stage {
public:
    static constexpr int Length = 8;

    Corridor() {
        g_history.clear();
        for (int i = 0; i < Length; ++i) {
            const std::string name = "r" + std::to_string(i);
            AddPaint(FirstFreePaint + i, 0xFFFF0000);
            AddRoomImage(FloorRoom(name, FirstFreePaint + i));
            CZypRoom* room = scene->SpawnRoom(name.c_str(), xaxis * (8.f * i), {});
            // Captures nothing, so it writes to the file's own map. It sees the state after the
            // change: a room that is loaded and later unloaded leaves "10".
            room->m_pLoadStateCallback = [](CZypRoom* changed) {
                g_history[changed->m_name] += std::to_string(static_cast<int>(changed->m_loadState));
            };
            // The first room has nothing before it, and GetRoom(-1) must give null for it. A link
            // goes one way only, so each graph gets it in both directions.
            if (CZypRoom* before = scene->GetRoom(i - 1))
                for (const auto link : {&Scene::SetVisibility, &Scene::SetWalkability}) {
                    (*scene.*link)(room, before, true);
                    (*scene.*link)(before, room, true);
                }
        }
    }

    void Enter(int room) {
        scene->SetCurrentRoom(room);
        // The middle of the picture is now over the entered room, so ColorOver(0, 0) reads that
        // room's floor and not the world's origin.
        Aim(Vector{8.f * room, 0, 8}, xaxis * (8.f * room), yaxis);
        RenderFrame();
    }

    // Long enough for two neighbours, one after the other.
    void Linger() {
        for (int frame = 0; frame < 15; ++frame) {
            // Waits until no image is being read, so the result doesn't depend on the speed of the
            // disk. SetupLocalNodes then takes the loading further without drawing.
            for (const CZypRoom* room : scene->m_rooms)
                while (ZypResourceImageFileState(room->ResourceImageName().c_str()) ==
                       CExoResMan::ImageLoading)
                    std::this_thread::yield();
            scene->m_pSceneManager->SetupLocalNodes(scene->m_pCurrentRoom);
        }
    }

    // Gives one digit per room: 0 is unloaded, 1 is loaded and 3 is still loading in the
    // background.
    std::string States() const {
        std::string states;
        for (const CZypRoom* room : scene->m_rooms)
            states += std::to_string(static_cast<int>(room->m_loadState));
        return states;
    }
};

} // namespace

TEST(Rooms, LoadAheadOfTheWalkerAndUnloadBehind) {
    Corridor corridor;
    corridor.Enter(0);
    // The entered room and its neighbour are ready in the first frame, while the room two away is
    // only under way.
    EXPECT_EQ(corridor.States(), "11300000");
    corridor.Linger();
    const auto before = TakeCensus();

    for (int i = 1; i < Corridor::Length; ++i) {
        corridor.Enter(i);
        corridor.Linger();
    }
    EXPECT_EQ(corridor.States(), "00000111");
    // As a neighbour of r0, r1 was loaded at once. r3 was first wanted from two rooms away, so it
    // passed through the background state before it was loaded and dropped.
    EXPECT_EQ(g_history["r1"], "10");
    EXPECT_EQ(g_history["r3"], "310");

    // Most of these changes come before the background reads are done.
    for (int change = 0; change < 200; ++change) {
        // The squares make jumps of different lengths: 0, 0, 1, 3, 5, 0, 4, 0, 5, 3 and so on. The
        // entered room has to show in its very first frame, even if its read is still going on.
        corridor.Enter(change * change / 3 % Corridor::Length);
        ASSERT_TRUE(IsAbout(Red, corridor.ColorOver(0, 0))) << change;
        if (change % 5 == 0)
            corridor.Linger();
    }
    corridor.Enter(0);
    corridor.Linger();
    EXPECT_EQ(corridor.States(), "11100000");
    // The same three rooms are loaded as when the first census was taken, so any difference would
    // be something left behind.
    EXPECT_EQ(TakeCensus(), before);
    for (int i = 0; i < Corridor::Length; ++i)
        EXPECT_EQ(corridor.IsImageOpen("r" + std::to_string(i)), i <= 2) << i;
}

TEST(Rooms, StayWhileLoadingIsOffOrTheyAreAlwaysLoaded) {
    Corridor corridor;
    // Rooms two away are no longer wanted. In room 4 that leaves 3 to 5, and r0 stays because it
    // is always loaded.
    corridor.scene->SetNeedRoomType(RoomAdjacency_VisibleFromWalkable, false);
    corridor.scene->GetRoom(0)->m_bAlwaysLoaded = true;
    corridor.Enter(0);
    corridor.Enter(4);
    EXPECT_EQ(corridor.States(), "10011100");

    corridor.scene->AllowRoomLoading(false);
    corridor.Enter(5);
    EXPECT_EQ(corridor.States(), "10011100");
    corridor.scene->AllowRoomLoading(true);
    // The current room is still 5, so no change of room prompts an update, and it has to be asked
    // for.
    ZypForceLoadedRoomsUpdate();
    corridor.RenderFrame();
    EXPECT_EQ(corridor.scene->GetRoom(6)->m_loadState, RoomLoadState::Loaded);

    corridor.scene->DisableVisibilityGraph();
    corridor.RenderFrame();
    EXPECT_EQ(corridor.States(), "11111111");

    // The end of the scene unloads even the room that is always loaded, and gives back its image.
    corridor.scene.reset();
    EXPECT_EQ(g_history["r0"], "10");
    EXPECT_FALSE(corridor.IsImageOpen("r0"));
}

TEST(Rooms, GiveTheirImageBackWhenTheModelIsMissingOrOutlivedThem) {
    Stage stage;
    // The image opens but holds no model, so the room can't be made, and the image has to be
    // closed again.
    stage.AddFile("Data/hollow-a.rim", kit::WriteResourceImage({{"notes.txi", "x"}}));
    EXPECT_EQ(stage.AddRoom("hollow"), nullptr);
    EXPECT_FALSE(stage.IsImageOpen("hollow"));

    stage.AddRoomImage(FloorRoom("hall", RedPaint));
    CZypRoom* hall = stage.AddRoom("hall");
    const Gob* borrower = stage.AddObject("hall");
    // The borrower still uses the model from the image, so unloading the room must leave the image
    // open. Once the borrower is gone, the next unload closes it.
    stage.scene->UnloadRoom(hall);
    EXPECT_TRUE(stage.IsImageOpen("hall"));
    stage.scene->LoadRoom(hall);
    delete borrower;
    stage.scene->UnloadRoom(hall);
    EXPECT_FALSE(stage.IsImageOpen("hall"));
}

TEST(Rooms, FlattenTheirModelIntoTheWorld) {
    Stage stage;
    stage.Add(BoxModel("barrel"));
    const kit::Quat quarter = kit::Turn({0, 0, 1}, 90);
    const kit::ModelMesh plank = kit::BoxMesh({0, 0, 0}, {2, 1, 1});
    stage.Add(
        {.name = "mill",
         .nodes = {{.name = "arm", .position = {1, 0, 0}, .orientation = quarter},
                   {.name = "plank", .content = plank, .parent = "arm", .position = {3, 0, 0}},
                   {.name = "lamp", .content = kit::ModelLight{}, .parent = "plank", .position = {0, 0, 5}},
                   {.name = "spot", .content = kit::Reference{.model = "barrel"}, .parent = "arm"},
                   {.name = "millb", .content = plank, .position = {0, 2, 0}},
                   {.name = "milla2", .content = plank, .position = {0, 4, 0}},
                   {.name = "millab"},
                   {.name = "millB1"},
                   {.name = "walk", .content = LevelGround(6)}},
         .animations = {
             {.name = "rise", .tracks = {kit::PositionTrack("millb", {{0, {}}, {1, {0, 0, 2}}})}}}});
    // The room is turned by a quarter and moved by y = 1, so (x, y) goes to (-y, x + 1). The arm
    // turns the plank's offset, which puts it at (1, 3, 0) in the model and at (-3, 2, 0) in the
    // world. Turned by 180 degrees in all, its box spans (-5, 1, 0) to (-3, 2, 1).
    CZypRoom* room =
        stage.scene->LoadRoom(stage.scene->SpawnRoom("mill", {0, 1, 0}, Quaternion(zaxis, HalfTurn / 2)));
    ASSERT_NE(room, nullptr);

    ASSERT_EQ(room->m_meshes.count, 1);
    EXPECT_TRUE(IsAbout({-5, 1, 0}, room->m_meshes[0]->m_boxMin));
    EXPECT_TRUE(IsAbout({-3, 2, 1}, room->m_meshes[0]->m_boxMax));
    EXPECT_TRUE(IsAbout({-3, 2, 5}, room->m_lights[0]->m_worldPosition));
    EXPECT_TRUE(IsAbout({0, 2, 0}, room->m_referenceObjects[0]->GetPosition()));
    // This comes from the walk mesh, which reaches 6 each way around (0, 1). The planks' tops at z
    // = 1 don't count.
    EXPECT_TRUE(IsAbout({6, 7, 0}, room->m_vMax));

    // The nodes millb and milla2 become objects of their own instead of joining the room's mesh,
    // and the two empty nodes get none. The unshadowed object comes first, though the model lists
    // it after the other.
    ASSERT_EQ(room->RoomGobCount(), 2);
    Gob *plain = AsGob(room->GetRoomGob(0)), *shadowed = AsGob(room->GetRoomGob(1));
    EXPECT_STREQ(plain->GetName(), "milla2");
    EXPECT_TRUE(plain->IsNonShadowedRoomGob() && shadowed->IsShadowedRoomGob());
    EXPECT_EQ(plain->GetSceneBucket(), ObjectList_Ordinary);
    EXPECT_EQ(shadowed->GetSceneBucket(), ObjectList_Shadowed);
    EXPECT_TRUE(IsAbout({-4, 1, 0}, plain->PartNamed("milla2")->WorldPose().position));

    EXPECT_TRUE(room->PlayAnimation("rise", 1, 0, 0, 0));
    stage.RenderFrame(0.5f);
    // Halfway through, the track adds 1 in z to the node's resting place at (-2, 1, 0).
    EXPECT_TRUE(IsAbout({-2, 1, 1}, shadowed->PartNamed("millb")->WorldPose().position, 0.02f));
}

TEST(RoomFiles, ALayoutSpawnsRoomsAndTracksWithTheirGraphs) {
    Stage stage;
    stage.Add(BoxModel("cart"));
    // Keywords may be in either case, and TRUE counts as one track. The door hook D makes no room.
    stage.AddResource("yard.lyt",
                      "beginlayout\r\n  ROOMCOUNT 3\r\n\tA 1 2 3\r\n B 0 0 0\r\n C 0 0 0\r\n"
                      "trackcount TRUE\r\n cart 4 5 6\r\ndoorhookcount 1\r\n D 0 0 0\r\ndonelayout");
    // Unknown names are dropped, and a duplicate counts once. The count after an unknown heading
    // skips nothing, or b would lose its entries. What follows [Adjacent] goes into the walkable
    // graph.
    stage.AddResource("yard.vis",
                      "a 3\n  c\n  nowhere\n  b\nnowhere 2\nb 2\n  a\n  a\n[Adjacent]\nc 1\n  a\n");
    Scene& scene = *stage.scene;
    ASSERT_EQ(scene.SpawnRooms("yard"), 3);
    EXPECT_EQ(scene.FindRoom("a")->m_vPosition, (Vector{1, 2, 3}));
    EXPECT_EQ(scene.GetObjectA("CART")->GetPosition(), (Vector{4, 5, 6}));
    EXPECT_EQ(Names(scene.GetRoom(2)->m_walkableRooms), "A");

    ASSERT_TRUE(scene.SaveVisibility(nullptr, "saved"));
    EXPECT_EQ(ReadWholeFile(stage.data / "saved.VIS"), "A 2\n  C\n  B\nB 1\n  A\nC 0\n");
    EXPECT_FALSE(scene.SaveVisibility("no/such/folder", "saved"));

    EXPECT_EQ(scene.SpawnRooms("missing"), 0);
    EXPECT_FALSE(scene.LoadVisibility("missing"));
    // After the failed loads the rooms are still there, but both graphs are empty.
    EXPECT_EQ(Names(scene.GetRoom(0)->m_visibleRooms) + Names(scene.GetRoom(2)->m_walkableRooms), "");
}

TEST(RoomFiles, BadEntriesAreSkipped) {
    const std::string longName(300, 'x'), twoRooms = "roomcount 2\nA 0 0 0\nB 0 0 0\n", aSeesB = "A 1\nB\n";
    struct Case {
        const char* name;
        std::string layout, visibility, rooms, visibleFromA;
    };
    Stage stage;
    int number = 0;
    // An entry that stops short of its numbers still makes a room, as "A" and "B 0" do, whereas
    // nan or an overflowing number drops it. A huge count ends with the text, and a negative one
    // reads nothing.
    for (const Case& c : std::initializer_list<Case>{
             {"a long room name", "roomcount 3\nA 0 0 0\n" + longName + " 0 0 0\nB 0 0 0\n", aSeesB, "AB",
              "B"},
             {"a long track name", twoRooms + "trackcount 1\n" + longName + " 0 0 0\n", aSeesB, "AB", "B"},
             {"a blank entry", "roomcount 2\nA\n\nB 0 0 0\n", aSeesB, "A", ""},
             {"no place", "roomcount 2\nA 0 0 0\nB nan 1e99 0\n", aSeesB, "A", ""},
             {"a huge count", "roomcount 2000000000\nA 0 0 0\nB 0", "A 99999999999999999999\nB", "AB", "B"},
             {"a negative count", twoRooms + "roomcount -1\nC 0 0 0\n", "A -1\nB\n", "AB", ""},
             {"long visible names", twoRooms, longName + " 1\nA 2\n" + longName + "\nB\n", "AB", "B"},
             {"an endless line", twoRooms + std::string(200000, 'x'), aSeesB + std::string(200000, 'x'), "AB",
              "B"}}) {
        SCOPED_TRACE(c.name);
        const std::string name = "case" + std::to_string(number++);
        stage.AddResource(name + ".lyt", c.layout);
        stage.AddResource(name + ".vis", c.visibility);
        Scene scene("bad");
        scene.SpawnRooms(name.c_str());
        std::string rooms;
        for (const CZypRoom* room : scene.m_rooms)
            rooms += room->m_name;
        // Asserted, because the next line needs a first room.
        ASSERT_EQ(rooms, c.rooms);
        EXPECT_EQ(Names(scene.GetRoom(0)->m_visibleRooms), c.visibleFromA);
    }
}
