#pragma once

// A scene with a camera over the engine bench, for pictures and for time that passes.
//
// The bench owns the objects that it adds. A test may delete them, the camera or the scene itself earlier.

#include "engine/FrameGlobals.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Scene.h"
#include "tests/engine/support/EngineBench.h"

#include <deque>
#include <functional>
#include <memory>

class SceneBench : public EngineBench {
public:
    using EngineBench::EngineBench;

    ~SceneBench() {
        for (SafePointer<CZypObject>& object : m_objects)
            delete static_cast<CZypObject*>(object);
    }

    // The camera stands at `eye`, and the scene's focus lies at `target`.
    void Aim(const Vector& eye, const Vector& target, const Vector& up = zaxis) {
        camera->SetPosition(eye);
        camera->SetOrientation(CZypCamera::GetLookAtOrientation(target - eye, up));
        scene->SetSceneFocus(target);
    }

    // Null when there is no such model.
    Gob* AddObject(const char* model, const Vector& position = {}, int list = ObjectList_Ordinary) {
        auto* object = static_cast<Gob*>(NewCZypObject(model, model, nullptr, nullptr, nullptr));
        if (object) {
            m_objects.emplace_back() = object;
            object->SetPosition(position);
            object->SetScene(scene.get(), list, AttachFlag::All);
        }
        return object;
    }

    // A loaded room, or null when there is no such model.
    CZypRoom* AddRoom(const char* model, const Vector& position = {}) {
        return scene->LoadRoom(scene->SpawnRoom(model, position, {}));
    }

    // Time passes without a picture. An object animates only once for each count of the scene's frames.
    void Step(float seconds) {
        DeltaT = seconds;
        scene->SetupFrameCounters();
        scene->Animate(seconds, true);
    }

    // One frame as the game runs it: the update, which may be empty, comes after the static geometry. The
    // picture can be read afterwards.
    void RenderFrame(float seconds = 0, const std::function<void()>& update = {}) {
        DeltaT = seconds;
        BeginFrame(background);
        RunStage(RenderStage_Counters);
        RunStage(RenderStage_Static);
        if (update)
            update();
        if (scene)
            scene->Animate(seconds, true);
        RunStage(RenderStage_Dynamic);
        EndFrame();
    }

    Color background;
    std::unique_ptr<Scene> scene = std::make_unique<Scene>("scene");
    std::unique_ptr<Camera> camera = NewCamera(*scene);

private:
    static std::unique_ptr<Camera> NewCamera(Scene& scene) {
        auto camera = std::make_unique<Camera>("camera");
        camera->AttachToScene(&scene, AttachFlag::All);
        return camera;
    }

    void RunStage(int stage) {
        if (camera)
            camera->RenderSceneStage(stage);
    }

    std::deque<SafePointer<CZypObject>> m_objects;
};
