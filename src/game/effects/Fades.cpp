/*
 * Puts single settings of the scene, the camera, models and bloom into the form that interpolation
 * nodes call. Where the engine takes several values in one call, the current ones are read first
 * and the others are passed back unchanged.
 */
#include "game/effects/Fades.h"

#include "engine/backend/D3DRender.h"
#include "engine/objects/CZypObject.h"
#include "engine/scene/CZypCamera.h"
#include "engine/scene/CZypRenderOptions.h"
#include "engine/scene/CZypScene.h"

#include <algorithm>

// The range is read afresh at each call, so a node for the near distance and one for the far can
// run together without undoing each other's steps.
void FadeFogNear(float distance, CZypScene* scene) {
    float start = 0, end = 0;
    scene->GetFogRange(start, end);
    scene->SetFogRange(distance, end);
}

void FadeFogFar(float distance, CZypScene* scene) {
    float start = 0, end = 0;
    scene->GetFogRange(start, end);
    scene->SetFogRange(start, distance);
}

void FadeFogColor(Vector color, CZypScene* scene) {
    scene->SetFogColor(color);
    // Fills four floats, the last of them fixed at 1.
    std::ranges::copy(std::array{color.x, color.y, color.z, 1.0f}, D3DRender::cm_pfClearColor);
}

void FadePixelFlareColor(Vector color, CZypScene*) {
    PixelFlare{color, PixelFlare::Current().cutoff}.Apply();
}

void FadePixelFlareCutoff(float cutoff, CZypScene*) {
    PixelFlare{PixelFlare::Current().color, cutoff}.Apply();
}

void SetCZypCameraViewAngle(float degrees, CZypCamera* camera) {
    camera->SetViewAngle(degrees);
}

void FadeCZypObjectAlpha(float alpha, CZypObject* object) {
    object->SetModAlpha(alpha);
}

PixelFlare PixelFlare::Current() {
    PixelFlare flare{};
    CZypRenderOptions::GetPixelFlareThreshhold(&flare.color.x, &flare.color.y, &flare.color.z, &flare.cutoff);
    return flare;
}

void PixelFlare::Apply() const {
    CZypRenderOptions::SetPixelFlareThreshhold(color.x, color.y, color.z, cutoff);
}
