#pragma once

// A part that gives birth to particles, moves and ages them, and draws them as quads in world space.
//
// Its node holds the fixed settings, and the part the values that animations may change. The scene decides
// when it is updated and drawn. All emitters share the pool of dead particles, one vertex buffer and one hit
// record, on the main thread. The order of the random draws is fixed, so a seed gives the same particles.

#include "engine/animation/ZyphraEvent.h"
#include "engine/materials/Material.h"
#include "engine/models/MdlNodeEmitter.h"
#include "engine/objects/ISortedRenderable.h"
#include "engine/objects/Part.h"
#include "engine/particles/Particle.h"
#include "engine/particles/RenderParticle.h"

#include <vector>

class CHitInfo;
class LightningEmitter;

enum class EmitterUpdate : int32_t { Fountain = 0, Explosion = 1, Single = 2, Lightning = 3 };

enum class EmitterRender : int32_t {
    Normal = 0, // faces the camera
    BillboardToLocalZ = 1,
    BillboardToWorldZ = 2,
    Linked = 3, // one ribbon through all particles
    AlignedToWorldZ = 4,
    AlignedToParticleDir = 5,
    MotionBlur = 6, // streaks
    Unknown = 7,    // quads without an area
};

enum class EmitterBlend : int32_t { Normal = 0, PunchThrough = 1, Additive = 2 };

// How many exist, the pooled particles included.
extern int totalemitters;
extern int totalparticles;

// Particles that this frame has updated, drawn, and handed to the sorted buckets.
extern int totalanimatedparticles;
extern int totalrenderedparticles;
extern int totaldeferedparticles;

extern CHitInfo g_EmitterHitInfo;

class PartEmitter : public Part, public ISortedRenderable {
public:
    PartEmitter(MdlNode* node, EmitterUpdate kind);
    ~PartEmitter() override;

    void printMemory() override;
    void OnGobCreated() override;
    void OnStaticPartCreated() override { Initialize(); }
    PartEmitter* AsPartEmitter() override { return this; }
    bool IsRenderable() override { return true; }
    void ResetDefaultValues() override;
    ZyphraBoundsType GetBoundsThisPart(Vector& a, Vector& b, float& radius, ZyphraBoundsType wanted) override;

    virtual void Initialize();
    virtual void Update(float dt) = 0;
    virtual void CalculateRadius();
    virtual LightningEmitter* AsLightningEmitter() { return nullptr; }

    void ISRDoPreRendering(Scene* scene, float dt) override { DoPreRendering(scene, dt); }
    bool ISRShouldTestVisibility() override { return false; }
    void ISRGetBoundingBox(Vector& min, Vector& max) override;
    void ISRRender(Scene* scene) override;
    void ISRDoPostRendering() override {}
    bool ISRIsEffect() override;
    bool ISRIsTransparent() override { return true; }
    float ISRGetDistance() override;
    bool ISRIsGob() override { return false; }

    // The update of a frame: a step of at most 0.1 s, at the speed of the object or the scene.
    void DoPreRendering(Scene* scene, float dt);
    void DoPostRendering() {}
    void AnimateParticles(float step);
    void AgeParticles(float dt);
    void UpdateParticleOldPositions(float dt);

    // The caller appends the particle to the list.
    Particle* GetNewParticle(float dt, float unused = 0);
    void chkRandom(Particle* particle) const;

    static void AddDeadParticle(Particle* particle);
    static void ClearDeadPool();      // deletes the dead chunks, at the end of a frame
    static void CleanDeadParticles(); // empties both pools

    // Draws between the start and the stop of a layer. An emitter that is sorted by particle fills
    // m_lstRenderParticles instead.
    void RenderFunc();
    static void StartEmitterLayer();
    static void StopEmitterLayer();
    void SetupRenderProperties(bool* fogWasOn);
    void RestoreRenderProperties(bool fogWasOn);
    static EmitterRender GetRenderType(const char* name);

    const MdlNodeEmitter& EmitterNode() const { return *static_cast<const MdlNodeEmitter*>(m_node); }

    EmitterValues m_Values;
    float m_fBirthTimer = 0;
    float m_fRadius = 0; // around the world position
    float m_fLightningTimer = LongAgo;
    float m_fControlPointTimer = LongAgo;
    EmitterRender m_nRenderType = EmitterRender::Normal;
    EmitterUpdate m_nUpdateType;
    EmitterBlend m_nBlendType = EmitterBlend::Normal;
    Vector m_vWorldX = xaxis;
    Vector m_vWorldY = yaxis;
    Vector m_vWorldZ = zaxis;
    Vector m_vSpawnRemainder{};
    Vector m_vLocalPosition{}; // of the object or the parent part that the particles follow
    Vector m_vPrevLocalPosition{};
    Vector m_vWorldPosition{};
    Vector m_vPrevWorldPosition{};
    Quaternion m_qWorldOrientation;
    Quaternion m_qPrevWorldOrientation;
    List<Particle*> m_lstParticles; // owned
    CBaseMaterial m_Material;
    SafePointer<CZypObject> m_pTarget;
    CHitInfo* m_pHitInfo = &g_EmitterHitInfo;
    IDCallBack* m_pTargetCallback = nullptr;
    bool m_bInitialized = false;
    List<RenderParticle> m_lstRenderParticles;

    static inline List<Particle*> cm_lstDeadParticles;
    static inline List<Particle*> cm_lstToBeDeletedParticles;
    static inline std::vector<RenderVertexVTC> cm_pvParticlePoolBuffer;
    static inline int cm_nPoolSize = 1000;

protected:
    static constexpr float LongAgo = 10000;

    // Births stop here, whatever the values ask for. It is ten times what an emitter draws.
    static constexpr int MostParticles = 20000;

    // Runs once, when the emitter first knows its place in the world.
    virtual void OnFirstUpdate() {}

    void ListenForTarget();
    Particle& Spawn(float dt);
    int RoomFor(int64_t wanted) const; // how many of them may be spawned
    void RetireBeyond(int count);

private:
    friend void SetEmitterTarget(CZypObject*, ZyphraEvent, void*, void*);

    static constexpr int FrameBlendingPasses = 5;

    struct Movement;

    // What a particle looks like at its point of life.
    struct Looks {
        Vector color;
        float alpha;
        float sizeX;
        float sizeY;
    };

    bool FollowsObject() const;
    void TakeWorldTransform();
    bool TakeFollowedPosition();
    float LargestParticleExtent() const;

    Movement PrepareMovement(float dt);
    bool GrowOlder(Particle& particle, float dt) const;
    void Move(Particle& particle, Movement& movement, bool& kill) const;
    void Drift(Particle& particle, Movement& movement) const;
    void Attract(Particle& particle, Movement& movement, bool& kill) const;
    void FollowBezierPath(Particle& particle, Movement& movement) const;
    void FlyFreely(Particle& particle, Movement& movement) const;
    void moveParticleInherit(Particle* particle) const;
    void moveParticleInheritLocal(Particle* particle) const;
    void moveParticleInheritPart(Particle* particle) const { moveParticleInheritLocal(particle); }
    void moveParticleInheritNone(Particle*) const {}
    void moveParticleWind(Particle* particle, int& counter, Vector& wind, float dt) const;
    void moveParticleBounce(Particle* particle, const Vector& start, float dt, bool& kill) const;

    void PlaceChunks();
    void RenderStandard();
    void RenderLinked();
    void RenderMotionBlurred();
    template <class DrawPasses>
    void RenderQuads(int leastParticles, DrawPasses drawPasses);
    void WriteStandardQuads(int pass);
    void WriteRibbon();
    void WriteStreaks();
    void SubmitQuads();
    float FrameTime() const;
    void updateParticleFrame(float frameTime);
    Looks InterpolateRenderedVariables(const Particle& particle, int index, bool splat) const;
    float ObjectAlpha() const;
    void GetRenderTypeNormal(Vector& normal, Quaternion& q, Vector& up) const;

    StringCallBack* m_pDetonateCallback = nullptr;
    Matrix m_InheritedTurn; // since the last update
};

// The callbacks that an emitter registers on its object, with itself as the user data.
void Detonate(CZypObject* object, const char* name, void* emitter, void* data);
void SetEmitterTarget(CZypObject* object, ZyphraEvent event, void* emitter, void* data);
