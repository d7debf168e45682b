/*
 * Relates world points to the view of the main camera: one function maps a point to GUI
 * coordinates, the other casts a line from the camera to see whether something static is in
 * between.
 */
#include "game/hud/ScreenPoints.h"

#include "engine/objects/CHitInfo.h"
#include "engine/scene/CZypCamera.h"
#include "engine/scene/CZypScene.h"
#include "game/Game.h"
#include "game/campaign/CCampaign.h"
#include "game/hud/CManagerVorlings.h"
#include "game/world/CGameObject.h"

std::optional<Vector> ProjectToGui(const Vector& point) {
    CZypCamera* camera = MainCamera();
    if (!camera || dot(camera->GetLookDir(), point - camera->GetPosition()) < 0)
        return std::nullopt;
    // A point beside the camera is mapped far beyond the screen.
    constexpr float Farthest = 4;
    // A mapped 0.5 becomes half the screen's width, while 10 is held at 4 widths.
    const Vector mapped = camera->MapToScreen(point, true);
    return Vector{std::clamp(mapped.x, -Farthest, Farthest) * CManagerVorlings::ScreenWidth,
                  std::clamp(mapped.y, -Farthest, Farthest) * CManagerVorlings::ScreenHeight, 0};
}

bool IsHiddenFromCamera(CGameObject& object, const Vector& point) {
    if (!object.GetAnimBase() || !MainCamera())
        return false;
    // The query is limited to static things, so creatures in between don't count.
    constexpr int StaticOnly = 1;
    CHitInfo query(StaticOnly);
    Vector hit;
    return Campaign()->GetScene()->HitCheck(MainCamera()->GetPosition(), point, &hit, &query) !=
           SceneHit_Nothing;
}
