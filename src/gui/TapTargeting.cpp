/*
 * Turns the last combat tap into a ray through the scene and stores the id of the best candidate
 * in g_newCombatTarget. The hooks supply the camera and the candidates, and each candidate is
 * measured by how far the ray misses it. Without a tap, a camera or a hit the globals keep their
 * values.
 */
#include "gui/TapTargeting.h"

#include "engine/scene/CZypCamera.h"
#include "gui/Hooks.h"
#include "input/touch/TouchControls.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float FarthestTarget = 50;
constexpr float WidestMiss = 1;
constexpr float PlaceableHeight = 1.8f;

struct Ray {
    Vector start;
    Vector direction;
};

Ray RayThroughPixel(CZypCamera& camera, int x, int y) {
    float clipNear = 0, clipFar = 0;
    camera.GetClipDist(&clipNear, &clipFar);
    const Vector direction = camera.MouseDir(x, y);
    return {camera.GetPosition() + direction * clipNear, normalize(direction * (clipFar - clipNear))};
}

// How far the ray passes from the candidate's middle. One that is behind or too far counts as missed.
float MissDistance(const Ray& ray, const TapCandidate& candidate) {
    const float height = candidate.isPlaceable ? PlaceableHeight : candidate.personalSpace;
    const Vector offset = candidate.position + zaxis * height - ray.start;
    const float along = dot(ray.direction, offset);
    if (along <= 0 || magnitude(offset) > FarthestTarget)
        return WidestMiss;
    // By Pythagoras: an offset of length 1 with 0.8 along the ray misses by 0.6. Rounding can push
    // the difference just below zero, whose root would be NaN.
    return std::sqrt(std::max(magnitudesqr(offset) - along * along, 0.0f));
}

} // namespace

void PickTappedTarget() {
    int x = 0, y = 0;
    CZypCamera* camera = GetLastCombatTouch(&x, &y) ? g_guiHooks.combatCamera() : nullptr;
    if (!camera)
        return;
    const Ray ray = RayThroughPixel(*camera, x, y);
    const std::vector<TapCandidate> candidates = g_guiHooks.tapCandidates();
    // Creatures go first and placeables overwrite them, so a placeable missed by 0.9 beats a
    // creature missed by 0.1.
    for (const bool placeables : {false, true}) {
        float least = WidestMiss;
        for (const TapCandidate& candidate : candidates) {
            const float miss = MissDistance(ray, candidate);
            if (candidate.isPlaceable != placeables || !(miss < least))
                continue;
            least = miss;
            g_newCombatTarget = candidate.id;
            g_newCombatTargetSet = true;
        }
    }
}
