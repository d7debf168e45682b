#pragma once

// Tells a step of a frame whether it may go on after it has run objects, whose callbacks can delete the scene
// or the camera, or give the frame up.

#include "engine/scene/Camera.h"
#include "engine/scene/Scene.h"

class FrameWatch {
public:
    explicit FrameWatch(Scene* scene)
        : m_pScene(scene) {}

    bool GoesOn() const { return m_pScene && CurrentCamera == m_pCamera; }

private:
    SafePointer<Scene> m_pScene;
    const Camera* m_pCamera = CurrentCamera;
};

// Makes a scene `currentscene` until the end of the scope.
class CurrentSceneScope {
public:
    explicit CurrentSceneScope(Scene* scene) { currentscene = scene; }
    ~CurrentSceneScope() { currentscene = m_pOuterScene; }
    CurrentSceneScope(const CurrentSceneScope&) = delete;
    CurrentSceneScope& operator=(const CurrentSceneScope&) = delete;

private:
    SafePointer<Scene> m_pOuterScene = currentscene;
};
