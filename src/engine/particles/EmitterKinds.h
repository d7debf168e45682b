#pragma once

// The simple kinds of emitter, which differ in when they give birth. LightningEmitter.h has the fourth.

#include "engine/particles/PartEmitter.h"

// Gives birth all the time: the birth rate counts for each second, or for each unit that it travels.
class FountainEmitter : public PartEmitter {
public:
    explicit FountainEmitter(MdlNode* node)
        : PartEmitter(node, EmitterUpdate::Fountain) {}

    void Update(float dt) override;

private:
    void SpawnByTime(float rate, float dt);
    void SpawnByDistance(float rate, float dt);
};

// Gives birth to a whole birth rate of particles in the update after it was detonated.
class ExplosionEmitter : public PartEmitter {
public:
    explicit ExplosionEmitter(MdlNode* node)
        : PartEmitter(node, EmitterUpdate::Explosion) {}

    void Update(float dt) override;
};

// Keeps one particle, or one at each batch position as far as the birth rate goes.
class SingleEmitter : public PartEmitter {
public:
    explicit SingleEmitter(MdlNode* node)
        : PartEmitter(node, EmitterUpdate::Single) {}

    void Update(float dt) override;
};
