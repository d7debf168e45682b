/*
 * Builds a model around one emitter, puts it in a bench scene and steps that emitter by hand. Make
 * hands out the emitter and leaves its owner in object; Run supplies the current scene just for as
 * long as the emitter updates. A second Make overwrites object without deleting what it pointed
 * to.
 */
#pragma once

// Emitters in a scene, each on an object of its own.

#include "engine/particles/PartEmitter.h"
#include "platform/win32/runtime/Runtime.h"
#include "tests/engine/support/MotionBench.h"
#include "tests/engine/support/NearVectors.h"

class EmitterTest : public testing::Test {
protected:
    EmitterTest() {
        bench.InstallTexture("white", 0xFFFFFFFF);
        bench.Add(kit::Model{.name = "mark"});
    }
    ~EmitterTest() override { currentscene = nullptr; }

    // With a target, the emitter has a reference child at that offset.
    PartEmitter& Make(kit::Emitter emitter, const Vector& position = {},
                      std::optional<kit::Vec3> target = {}) {
        emitter.texture = emitter.texture.empty() ? "white" : emitter.texture;
        // The running number gives each call a model name of its own, so one test can build
        // several emitters.
        kit::Model model = OneNodeModel("model" + std::to_string(m_models++), emitter, "emitter");
        if (target)
            model.nodes.push_back({"target", kit::Reference{"mark"}, "emitter", *target});
        object = bench.Make(model, position);
        return *object->PartNamed("emitter")->AsPartEmitter();
    }

    // Updates the emitter alone.
    void Run(PartEmitter& emitter, int steps, float seconds) {
        currentscene = bench.scene.get();
        for (int i = 0; i < steps; i++)
            emitter.AnimateParticles(seconds);
        currentscene = nullptr;
    }

    static Vector PlaceOf(const PartEmitter& emitter, int particle) {
        return emitter.m_lstParticles[particle]->m_vPosition;
    }

    MotionBench bench;
    Gob* object = nullptr;

private:
    int m_models = 0;
};
