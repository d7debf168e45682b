#pragma once

// The setters for nodes of the interpolation manager. Each changes one setting and keeps those beside it.

#include "core/math/Vector.h"

class CZypCamera;
class CZypObject;
class CZypScene;

void FadeFogNear(float distance, CZypScene* scene);
void FadeFogFar(float distance, CZypScene* scene);
// A snapshot clears the screen to this colour, too.
void FadeFogColor(Vector color, CZypScene* scene);

// Bloom is the same for all scenes. The scene only tells whose change it is.
void FadePixelFlareColor(Vector color, CZypScene* scene);
void FadePixelFlareCutoff(float cutoff, CZypScene* scene);

void SetCZypCameraViewAngle(float degrees, CZypCamera* camera);
void FadeCZypObjectAlpha(float alpha, CZypObject* object);

// The threshold above which pixels bloom, and the cutoff, which is the most that they are scaled by.
struct PixelFlare {
    static PixelFlare Current();
    void Apply() const;

    Vector color;
    float cutoff;
};
