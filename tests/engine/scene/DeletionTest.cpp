// Everything that a frame points to is deleted at every moment at which the game gets to run. The sanitisers
// are the first judge here.

#include "engine/backend/D3DRender.h"
#include "engine/backend/RenderSystem.h"
#include "engine/objects/CHitInfo.h"
#include "engine/scene/grass/CZypGrassInfo.h"
#include "tests/engine/scene/Stage.h"

namespace {

constexpr int32_t LitPaint = FirstFreePaint;

// Something for every bucket, and for every list of the light manager.
kit::Model BusyModel(std::string name) {
    kit::ModelMesh body = kit::BoxMesh({-1, -1, 0}, {1, 1, 1}, LitPaint);
    body.shadow = kit::Shadow::Always;
    kit::Emitter debris = Fountain();
    debris.chunkModel = "chip";
    debris.values["birthrate"] = 2;
    const kit::ModelLight lamp{
        .affectType = 3, .rimColor = {1, 1, 1}, .flares = {{"paint2"}}, .flareRadius = 50};
    return {.name = std::move(name),
            .nodes = {{.name = "body", .content = body},
                      {.name = "lamp", .content = lamp, .position = {0, 1, 3}},
                      {.name = "glow", .content = kit::ModelLight{.ambientOnly = true}},
                      {.name = "sky", .content = kit::ModelLight{.sceneAmbientOnly = true}},
                      {.name = "smoke", .content = Fountain(kit::Emitter::Tinted)},
                      {.name = "mist", .content = Fountain(kit::Emitter::SortedAsObject)},
                      {.name = "sparks", .content = Fountain(kit::Emitter::SortedAsParticles)},
                      {.name = "debris", .content = debris},
                      {.name = "flag", .content = HangingCloth(2, LitPaint)},
                      {.name = "spot", .content = kit::Reference{.model = "chip"}}},
            .animations = {{.name = "wave", .events = {{0.25f, "beat"}}}}};
}

kit::Model BusyRoom(std::string name) {
    kit::Model room = BusyModel(name);
    kit::WalkMesh lawn = LevelGround(4);
    lawn.lightmap = "paint3";
    lawn.lightmapCoords.resize(lawn.positions.size());
    room.nodes.push_back({.name = "walk", .content = lawn});
    // These names differ from room to room, so Delete can pick the object of the room that is
    // loaded.
    room.nodes.push_back({.name = name + "a", .content = kit::QuadMesh(1, Glass)});
    room.nodes.push_back({.name = name + "b", .content = kit::QuadMesh(4, RedPaint)});
    return room;
}

// Each Moment is tried with every Victim in turn. Frame is not an object: striking it finishes the
// multistage render while that is still under way.
enum class Victim { Hero, OtherObject, RoomObject, Room, Camera, Scene, Frame };
enum class Moment {
    BetweenStages,
    AnimationEvent,
    CameraAnimates,
    EntersView,
    WhileDrawn,
    RoomLoads,
    RoomUnloads,
    RoomObjectDies
};

// GoogleTest builds the test names from this through PrintToStringParamName, so the names must
// stand in the order of the enum and be usable in an identifier.
void PrintTo(Moment moment, std::ostream* out) {
    constexpr const char* Names[] = {"BetweenStages", "AnimationEvent", "CameraAnimates", "EntersView",
                                     "WhileDrawn",    "RoomLoads",      "RoomUnloads",    "RoomObjectDies"};
    *out << Names[static_cast<int>(moment)];
}

// Deletes one part of a world of two rooms, two figures and a camera at a chosen moment. For each
// victim the order is BuildWorld, Arm, set pending, RunFrames, TearWorldDown. The safe pointers
// hero and other turn null when their object dies, while here and there are plain pointers, to be
// used only as long as the scene lives.
class Deletion : public testing::TestWithParam<Moment> {
protected:
    Deletion() {
        s_test = this;
        RenderSystem::r_settings.m_bFocusTrails = true;
        stage.AddPaint(LitPaint, 0xFFFFFFFF, {.renderPath = kit::RenderPath::FlatRimLight});
        // The debris emitter and the spot node refer to this model by name, so the stage must know
        // it before a figure or room is spawned.
        stage.Add(BoxModel("chip", GreenPaint, 0.1f));
        kit::Model figure = BusyModel("figure");
        figure.flags = kit::Model::Character;
        stage.Add(figure);
        stage.AddRoomImage(BusyRoom("here"));
        stage.AddRoomImage(BusyRoom("there"));

        CZypGrassInfo grass;
        grass.m_szTexture = "paint2";
        grass.m_fDensity = grass.m_fSize = 1;
        ZypGrassAddInfo(1, grass);
    }

    void BuildWorld() {
        stage.scene = std::make_unique<Scene>("scene");
        stage.camera = std::make_unique<Camera>("camera");
        stage.camera->AttachToScene(stage.scene.get(), AttachFlag::All);
        stage.Aim({0, -6, 6}, {});
        here = stage.scene->SpawnRoom("here", {}, {});
        there = stage.scene->SpawnRoom("there", {}, {});
        stage.scene->SetCurrentRoom(here);
        other = stage.AddObject("figure", {2, 2, 0});
        hero = stage.AddObject("figure", {-2, 0, 0});
        stage.RenderFrame(0.1f);
    }

    // Also works when the victim is already gone, because resetting an empty pointer and deleting
    // a null one do nothing.
    void TearWorldDown() {
        stage.scene.reset();
        stage.camera.reset();
        delete hero.Get();
        delete other.Get();
    }

    // The next frames will call Strike at the moment under test.
    void Arm() {
        // These lambdas capture nothing, so Strike has to find the fixture through s_test.
        const auto onEvent = [](CZypObject*, ZyphraEvent, void*, void*) { Strike(); };
        const auto onKey = [](CZypObject*, const char*, void*, void*) { Strike(); };
        const auto onLoadState = [](CZypRoom*) { Strike(); };
        switch (GetParam()) {
        case Moment::BetweenStages:
            // RunFrames itself strikes at this moment, so there is nothing to register.
            return;
        case Moment::CameraAnimates:
            stage.camera->AttachToObject(hero, "body", AttachKind::NoOrientation, 0);
            hero->SetPosition({0, -3, 3});
            [[fallthrough]];
        case Moment::AnimationEvent:
            // The event lies at 0.25, and RunFrames makes four steps of 0.1, which add up to 0.4
            // and so pass it.
            hero->PlayAnimation("wave", 1, 0, 0, 0, nullptr);
            hero->RegisterStringCallBack(onKey, "beat", nullptr, 0, false);
            return;
        case Moment::EntersView:
            hero->RegisterIDCallBack(onEvent, ZyphraEvent::EnteredView, nullptr, 0, false);
            return;
        case Moment::WhileDrawn:
            // This case counts on the trail changing the hero's alpha while it is drawn, which
            // raises the event in the middle of the drawing.
            hero->SetMotionTrail(true);
            hero->RegisterIDCallBack(onEvent, ZyphraEvent::ModAlphaChanged, nullptr, 0, false);
            return;
        case Moment::RoomLoads:
            there->m_pLoadStateCallback = onLoadState;
            break;
        case Moment::RoomUnloads:
            here->m_pLoadStateCallback = onLoadState;
            break;
        case Moment::RoomObjectDies:
            here->GetRoomGob(0)->RegisterIDCallBack(onEvent, ZyphraEvent::Destroyed, nullptr, 0, false);
            break;
        }
        // The room cases break out of the switch to get here. Changing the current room makes
        // there load and here unload, and the objects of here die with it. The callbacks must be
        // in place before that.
        stage.scene->SetCurrentRoom(there);
    }

    static void Strike() {
        // pending is emptied before the deletion begins. Deleting a room or an object can itself
        // call back into Strike, which then finds nothing to do, and later frames do not strike a
        // second time.
        if (const std::optional<Victim> victim = std::exchange(s_test->pending, std::nullopt))
            s_test->Delete(*victim);
    }

    void Delete(Victim victim) {
        switch (victim) {
        case Victim::Hero:
            return delete hero.Get();
        case Victim::OtherObject:
            return delete other.Get();
        case Victim::RoomObject:
            // Once here has been unloaded its model is null, and the object is taken from the
            // other room.
            return delete stage.scene->GetObjectA(here->m_pModel ? "hereb" : "thereb");
        case Victim::Room:
            stage.scene->UnloadRoom(here);
            return stage.scene->UnloadRoom(there);
        case Victim::Camera:
            return stage.camera.reset();
        case Victim::Scene:
            return stage.scene.reset();
        case Victim::Frame:
            return stage.camera->FinishMultistageRender();
        }
    }

    void RunFrames() {
        for (int frame = 0; frame < 4; ++frame) {
            stage.RenderFrame(0.1f, [&] {
                if (GetParam() == Moment::BetweenStages)
                    Strike();
                if (hero)
                    hero->SetPosition(hero->m_position + xaxis * 0.5f);
            });
            // The query looks at visible objects only, so it depends on what the frame has left
            // behind, even after something in it was deleted.
            CHitInfo query;
            query.m_visibleObjectsOnly = true;
            if (stage.scene)
                stage.scene->HitCheck({0, 0, 5}, {0, 0, -5}, nullptr, &query);
            // Even a frame that was cut short has to leave the matrix stack empty and no current
            // scene or camera.
            EXPECT_EQ(depthInMatrixStack, 0);
            EXPECT_FALSE(currentscene || CurrentCamera || Dx9State::GetRenderState(D3DRS_LIGHTING));
        }
    }

    static inline Deletion* s_test;
    Stage stage;
    CZypRoom *here = nullptr, *there = nullptr;
    SafePointer<Gob> hero, other;
    std::optional<Victim> pending;
};

} // namespace

TEST_P(Deletion, LeavesTheEngineAsItWas) {
    // The back end makes some shared pools at their first use.
    TearWorldDown();
    // One whole round without a victim comes first. The census after it is the level to which each
    // later round must return.
    BuildWorld();
    RunFrames();
    TearWorldDown();
    const auto before = TakeCensus();
    EXPECT_EQ(before.at("models") + before.at("objects") + before.at("parts"), 0u);

    for (const Victim victim : {Victim::Hero, Victim::OtherObject, Victim::RoomObject, Victim::Room,
                                Victim::Camera, Victim::Scene, Victim::Frame}) {
        SCOPED_TRACE(testing::Message() << "victim " << static_cast<int>(victim));
        BuildWorld();
        Arm();
        // Set only after Arm, so a callback that fires during arming strikes nothing and the
        // deletion falls within RunFrames.
        pending = victim;
        RunFrames();
        // Strike empties pending, so a value left here means that the callback was not called and
        // the case has proved nothing.
        ASSERT_FALSE(std::exchange(pending, std::nullopt)) << "The moment never came.";
        TearWorldDown();
        EXPECT_EQ(TakeCensus(), before);
        EXPECT_FALSE(stage.IsImageOpen("here") || stage.IsImageOpen("there"));
    }
}

INSTANTIATE_TEST_SUITE_P(, Deletion,
                         testing::Values(Moment::BetweenStages, Moment::AnimationEvent,
                                         Moment::CameraAnimates, Moment::EntersView, Moment::WhileDrawn,
                                         Moment::RoomLoads, Moment::RoomUnloads, Moment::RoomObjectDies),
                         testing::PrintToStringParamName());
