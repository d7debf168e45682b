/*
 * Creates the kind of emitter a node names and decides at each step how many particles to spawn. A
 * fountain spawns steadily by time or by distance travelled, and carries a timer or a leftover of
 * path between steps. An explosion spawns its particles at once when its detonate flag is set, and
 * a single emitter refills a fixed set.
 */
#include "engine/particles/EmitterKinds.h"

#include "engine/animation/Random.h"
#include "engine/animation/WindManager.h"
#include "engine/particles/LightningEmitter.h"
#include "engine/scene/Scene.h"

#include <utility>

Part* MdlNodeEmitter::InternalCreateInstance() {
    PartEmitter* emitter = nullptr;
    if (update == "Fountain")
        emitter = new FountainEmitter(this);
    else if (update == "Explosion")
        emitter = new ExplosionEmitter(this);
    else if (update == "Single")
        emitter = new SingleEmitter(this);
    else
        emitter = new LightningEmitter(this);
    emitter->ResetDefaultValues();
    return emitter;
}

void FountainEmitter::Update(float dt) {
    float rate = m_Values.birthrate;
    AgeParticles(dt);
    // A scatter of 5 adds -5 to 4. A scatter of 0 would make the remainder divide by zero, hence
    // the test.
    if (const int64_t scatter = FloatToInt(std::round(m_Values.m_fRandomBirthRate)); scatter >= 1)
        rate += static_cast<float>(rand_wincompatible() % (2 * scatter) - scatter);
    if (!(rate >= 1))
        return;

    if (EmitterNode().spawntype == 0)
        SpawnByTime(rate, dt);
    else
        SpawnByDistance(rate, dt);
}

void FountainEmitter::SpawnByTime(float rate, float dt) {
    m_fBirthTimer += dt;
    if (m_fBirthTimer < 1 / rate)
        return;
    const int due = FloatToInt(rate * std::exchange(m_fBirthTimer, 0.0f));
    // The remainder keeps a long step from spawning more than the rate: 1.5 seconds at a rate of
    // 10 make 15 due, and 15 % 11 leaves 4.
    for (int left = RoomFor(due % (int64_t{FloatToInt(rate)} + 1)); left > 0; left--)
        Spawn(dt);
}

void FountainEmitter::SpawnByDistance(float rate, float dt) {
    const Vector start = m_vPrevWorldPosition - m_vSpawnRemainder;
    const Vector path = m_vWorldPosition - start;
    const float length = magnitude(path);
    const Vector spacing = path / length / rate;
    const int due = FloatToInt(rate * length);

    const int count = RoomFor(due);
    for (int i = 1; i <= count; i++) {
        Particle& particle = Spawn(dt);
        if (m_Values.xsize == 0 && m_Values.ysize == 0)
            particle.m_vPosition = start + spacing * static_cast<float>(i);
    }
    // A length of 1.3 at rate 4 gives 5 particles 0.25 apart and carries 0.05 over. It counts
    // `due`, so particles that found no room are not made up later.
    m_vSpawnRemainder = path - spacing * static_cast<float>(due);
}

void ExplosionEmitter::Update(float dt) {
    const MdlNodeEmitter& node = EmitterNode();
    const int count = FloatToInt(m_Values.birthrate);
    AgeParticles(dt);
    // Reading the flag clears it, even when the count is 0, so each detonation fires once.
    if (!std::exchange(m_Values.detonate, false) || count == 0)
        return;

    if (node.blastRadius != 0 && currentscene)
        currentscene->m_pWindManager->AddPointSourceWind(WorldPose().position, node.blastRadius,
                                                         node.blastLength, 1);
    for (int left = RoomFor(count); left > 0; left--)
        Spawn(dt);
}

void SingleEmitter::Update(float dt) {
    const List<Vector>& batch = EmitterNode().batchpositions;
    const int rate = FloatToInt(m_Values.birthrate);
    if (rate == 0) {
        RetireBeyond(0);
        return;
    }

    // Taken before spawning, so that particles put into an empty list don't age in their first
    // step.
    const bool wasEmpty = m_lstParticles.count == 0;
    if (batch.count > 0) {
        const int wanted = std::clamp(rate, 0, batch.count);
        RetireBeyond(wanted);
        // Entry i takes batch position i: with 2 particles left and 5 wanted, positions 2, 3 and 4
        // are filled.
        for (int i = m_lstParticles.count; i < wanted; i++)
            Spawn(dt).m_vPosition = m_vWorldPosition + m_qWorldOrientation * batch[i];
    } else if (wasEmpty) {
        Spawn(dt);
    }
    if (!wasEmpty)
        AgeParticles(dt);
}
