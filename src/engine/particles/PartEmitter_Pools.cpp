// The dead particles of all emitters. Plain ones wait to be used again, and chunks for the end of the frame.

#include "engine/particles/PartEmitter.h"

namespace {

constexpr int PooledForEachEmitter = 50;
constexpr int SmallestPool = 100;
constexpr int LargestPool = 1000;

// Storage of this size or more is given back once three quarters of it are empty.
constexpr int LargeStorage = 500;

// One at a time, because a chunk may have emitters of its own.
void DeleteBeyond(List<Particle*>& particles, int count) {
    while (particles.count > count)
        delete particles[--particles.count];
}

} // namespace

void PartEmitter::AddDeadParticle(Particle* particle) {
    if (!particle)
        return;
    (particle->AsChunkyParticle() ? cm_lstToBeDeletedParticles : cm_lstDeadParticles).Add(particle);

    List<Particle*>& pool = cm_lstDeadParticles;
    DeleteBeyond(pool, std::clamp(PooledForEachEmitter * totalemitters, SmallestPool, LargestPool));
    if (pool.capacity >= LargeStorage && pool.capacity >= 4 * pool.count)
        pool.allocate(2 * pool.count);
}

void PartEmitter::ClearDeadPool() {
    DeleteBeyond(cm_lstToBeDeletedParticles, 0);
}

void PartEmitter::CleanDeadParticles() {
    for (List<Particle*>* particles : {&cm_lstToBeDeletedParticles, &cm_lstDeadParticles}) {
        DeleteBeyond(*particles, 0);
        *particles = List<Particle*>();
    }
}
