// Moving particles and turning them into vertices, beside a plain loop over an array.

#include "bench/Measure.h"
#include "engine/particles/PartEmitter.h"
#include "tests/engine/support/MotionBench.h"

#include <vector>

namespace {

constexpr int Emitters = 5;
constexpr int ParticlesInEmitter = 2000;
// At 1/60 s a frame, one round covers 1.67 s. The particles carry on from round to round, so from
// the second round on, lives of 2 s end within the measured time.
constexpr int Frames = 100;
constexpr float FrameTime = 1.0f / 60;
constexpr float Life = 2;
constexpr float Spin = 1;

// They fall, spin, grow, fade and change colour. Sorted by particle, they hand their vertices over instead of
// drawing them, which costs a copy.
kit::Model SparksModel() {
    const kit::Emitter sparks{.update = "Explosion",
                              .values = {{"birthrate", ParticlesInEmitter},
                                         {"lifeExp", Life},
                                         {"velocity", 3},
                                         {"spread", 1},
                                         {"mass", 1},
                                         {"particleRot", Spin},
                                         {"percentStart", 0},
                                         {"percentMid", 1},
                                         {"sizeStart", 1},
                                         {"sizeMid", 2},
                                         {"alphaStart", 1}},
                              .colorMid = {1, 0, 0},
                              .flags = kit::Emitter::SortedAsParticles,
                              .loop = true,
                              .initialRandomRotation = 360};
    kit::Model model{.name = "sparks"};
    for (int i = 0; i < Emitters; i++)
        model.nodes.push_back({.name = "emitter" + std::to_string(i), .content = sparks});
    return model;
}

struct PlainParticle {
    Vector position;
    Vector velocity;
    float rotation;
    float age;
};

// Does by hand what the model above asks for: falling, spinning, growing, fading and reddening. It
// writes four corners for each particle, so vertex must have room for 4 * particles.size() of
// them.
void PlainFrame(std::vector<PlainParticle>& particles, RenderVertexVTC* vertex, Vector right, Vector up) {
    for (PlainParticle& particle : particles) {
        // A particle at the end of its life begins again at age 0 but keeps its place and speed.
        // The number of particles, and so the work of a frame, stays the same.
        particle.age = particle.age + FrameTime < Life ? particle.age + FrameTime : 0;
        // Takes off a whole turn once the angle has passed it, in the same step that adds the
        // spin.
        particle.rotation += Spin * FrameTime - (particle.rotation > 2 * HalfTurn ? 2 * HalfTurn : 0);
        // Moves with the speed from before this frame's gravity, which the next line adds.
        particle.position += particle.velocity * FrameTime;
        particle.velocity.z -= ParticleGravity * FrameTime;

        const float life = particle.age / Life;
        // Alpha, green and blue fall together while red stays full, so white turns to red as it
        // fades. Halfway through life, 0.5 * 255 + 0.5 gives 128, and the colour is 0x80FF8080.
        const auto fading = static_cast<uint32_t>((1 - life) * 255 + 0.5f);
        const uint32_t color = fading << 24 | 0xFF0000 | fading << 8 | fading;
        // (1 + life) / 2 is half the edge of the square: the edge grows from 1 to 2, like
        // sizeStart and sizeMid. The two vectors below stand at right angles, and the corners are
        // their sums and differences.
        const float cosine = std::cos(particle.rotation) * (1 + life) / 2;
        const float sine = std::sin(particle.rotation) * (1 + life) / 2;
        const Vector across = right * cosine + up * sine;
        const Vector along = up * cosine - right * sine;
        *vertex++ = {particle.position - across - along, color, 0, 0};
        *vertex++ = {particle.position + across - along, color, 1, 0};
        *vertex++ = {particle.position + across + along, color, 1, 1};
        *vertex++ = {particle.position - across + along, color, 0, 1};
    }
}

} // namespace

MEASURE(Particles) {
    MotionBench bench;
    bench.Aim({3, -10, 2}, {});
    Gob* object = bench.Make(SparksModel());
    object->DoStringEvent("Detonate", nullptr);

    std::vector<PartEmitter*> emitters;
    std::vector<PlainParticle> plain;
    for (Part* part : object->m_root->m_children) {
        // One frame must pass before the copy, so that the emitters have particles in their lists.
        // The plain loop then starts with the same places, speeds and angles.
        emitters.emplace_back(part->AsPartEmitter())->AnimateParticles(FrameTime);
        for (const Particle* particle : emitters.back()->m_lstParticles)
            plain.push_back({particle->m_vPosition, particle->m_vVelocity, particle->m_fRotation, 0});
    }
    std::vector<RenderVertexVTC> vertices(4 * plain.size());
    const Quaternion view = bench.camera->GetOrientation();

    // Set for the emitters' RenderFunc. It goes back to null at the end, because the bench takes
    // its camera away with it.
    CurrentCamera = bench.camera.get();
    Compare({.what = "10,000 particles moved and turned into vertices, 100 frames",
             .against = "a plain loop over an array",
             .ours =
                 [&] {
                     for (int frame = 0; frame < Frames; frame++) {
                         for (PartEmitter* emitter : emitters) {
                             emitter->AnimateParticles(FrameTime);
                             emitter->RenderFunc();
                         }
                     }
                 },
             .theirs =
                 [&] {
                     // The camera's own right and up directions, so that the squares face it.
                     for (int frame = 0; frame < Frames; frame++)
                         PlainFrame(plain, vertices.data(), view * xaxis, view * yaxis);
                 },
             .aim = 0.33,
             .processorTime = true});
    CurrentCamera = nullptr;
}
