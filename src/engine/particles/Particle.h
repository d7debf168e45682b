#pragma once

// One particle, in world space. It belongs to its emitter while it lives, and to a pool that all emitters
// share afterwards.

#include "core/base/SafePointer.h"
#include "core/math/Quaternion.h"

class ChunkyParticle;
class CZypObject;
class PartEmitter;

inline constexpr float ParticleGravity = 9.81f; // for a mass of 1
inline constexpr float SpawnSizeUnit = 0.01f;   // of the rectangle in which particles are born

class Particle {
public:
    Particle();
    Particle(const Particle&) = delete;
    Particle& operator=(const Particle&) = delete;
    virtual ~Particle();
    virtual ChunkyParticle* AsChunkyParticle() { return nullptr; }

    // Gives birth to it at the emitter. The scale enlarges the emitter's rectangle.
    virtual void initialize(PartEmitter* emitter, float dt, float scale);

    // Anywhere in a rectangle, given in hundredths of a unit, of the emitter's own plane.
    void SetRandomPosition(float width, float height);
    void SetRandomDirection();
    void inheritVelocity(float dt);

    PartEmitter* m_pEmitter = nullptr;
    Vector m_vPosition{};
    Vector m_vOldPosition{}; // the tail of a streak
    float m_fRotation = 0;
    float m_fInheritSpeed = 0; // times the direction, the velocity inherited from the emitter
    Vector m_vInheritDirection{};
    Quaternion m_qOrientation;
    Vector m_vDirection{};
    int32_t m_nFrame = 0;
    float m_fFrameChangeAge = 0;
    float m_fFrameClock = 0;
    Vector m_vVelocity{};
    bool m_bLanded = false;
    float m_fAge = 0;
};

// A particle that is a whole object, which draws itself in the scene.
class ChunkyParticle : public Particle {
public:
    explicit ChunkyParticle(const char* modelName);
    ~ChunkyParticle() override;

    ChunkyParticle* AsChunkyParticle() override { return this; }

    // The scale is that of the object.
    void initialize(PartEmitter* emitter, float dt, float scale) override;

    void TurnChunk();

    SafePointer<CZypObject> m_pChunk; // owned; null when its model is missing
};

// Turns the orientation until its y axis is within a right angle less the dead space of the view direction.
void RotateForDeadSpace(float deadSpace, Quaternion& orientation, const Vector& view);
