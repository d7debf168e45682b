#pragma once

// A scene for things that move, which makes its objects straight from the kit's descriptions.

#include "engine/animation/AnimRun.h"
#include "engine/objects/Part.h"
#include "kit/formats/Material.h"
#include "kit/formats/Texture.h"
#include "tests/engine/support/SceneBench.h"
#include "tests/engine/support/TestModels.h"

class MotionBench : public SceneBench {
public:
    // Without the bloom, pixels have exactly the colours that were drawn.
    MotionBench()
        : SceneBench(64, 64, "[Render]\nBloomLighting=0\n") {}

    // A texture of one colour, written as 0xAARRGGBB.
    void InstallTexture(const std::string& name, uint32_t color) {
        AddResource(name + ".txb", kit::WriteTexture({.pictures = {kit::PlainImage(2, 2, color)}}));
    }

    // The object is animated whether it is seen or not.
    Gob* Make(const kit::Model& model, const Vector& position = {}) {
        Add(model);
        Gob* object = AddObject(model.name.c_str(), position);
        object->SetForceAnimate(true);
        return object;
    }

    void Steps(int count, float seconds) {
        for (int i = 0; i < count; i++)
            Step(seconds);
    }

    Picture Shot(float seconds = 0) {
        RenderFrame(seconds);
        return Read();
    }
};

inline int Play(Gob* object, const char* name, int flags = AnimFlag::NoFadeIn, float speed = 1,
                float start = 0) {
    return object->PlayAnimation(name, speed, flags, start, DefaultTransition, nullptr);
}

// The pixels that are brightly red or white.
inline int CountLit(const Picture& picture) {
    return static_cast<int>(
        std::ranges::count_if(picture.pixels, [](const Color& color) { return color.r > 200; }));
}
