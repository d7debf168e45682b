// The life of an emitter and its update. Movement and drawing have files of their own.

#include "engine/particles/PartEmitter.h"

#include "engine/animation/Physics.h"
#include "engine/animation/Random.h"
#include "engine/objects/CHitInfo.h"
#include "engine/objects/PartKinds.h"
#include "engine/scene/Scene.h"
#include "platform/text/Ascii.h"

#include <cstdio>
#include <utility>

int totalemitters = 0;
int totalparticles = 0;
int totalanimatedparticles = 0;
int totalrenderedparticles = 0;
int totaldeferedparticles = 0;

CHitInfo g_EmitterHitInfo(/*staticOnly*/ true);

namespace {

constexpr float LongestStep = 0.1f;

// For emitters whose reach can't be worked out, and the margin on all others.
constexpr float UnknownRadius = 100;
constexpr float RadiusMargin = 1.25f;

// Names are matched whatever their case, and an unknown or empty one means additive.
EmitterBlend BlendNamed(std::string_view name) {
    if (EqualsIgnoringCase(name, "Normal"))
        return EmitterBlend::Normal;
    if (EqualsIgnoringCase(name, "PunchThrough") || EqualsIgnoringCase(name, "Punch-Through"))
        return EmitterBlend::PunchThrough;
    return EmitterBlend::Additive;
}

} // namespace

PartEmitter::PartEmitter(MdlNode* node, EmitterUpdate kind)
    : Part(node)
    , m_nUpdateType(kind) {
    totalemitters++;
    // Each emitter asks for the size, so the buffer is there again after the last of an earlier
    // set freed it.
    cm_pvParticlePoolBuffer.resize(cm_nPoolSize);
}

PartEmitter::~PartEmitter() {
    RemoveFromRenderBuckets(this);
    if (m_object) {
        // The callbacks carry this emitter as their user data and must not outlive it.
        m_object->DeregisterStringCallback(m_pDetonateCallback);
        m_object->DeregisterIDCallback(m_pTargetCallback);
    }
    for (Particle* particle : m_lstParticles)
        delete particle;
    m_Material.ClearTextures();
    // Assigning a new vector gives the memory back, which clear wouldn't do.
    if (--totalemitters == 0)
        cm_pvParticlePoolBuffer = std::vector<RenderVertexVTC>();
}

void PartEmitter::ResetDefaultValues() {
    m_Values = EmitterNode().m_values;
    Part::ResetDefaultValues();
}

void PartEmitter::printMemory() {
    Part::printMemory();
    const char* separator = " -> PartEmitter: ";
    for (const EmitterValueField& field : EmitterValueFields()) {
        // A field that points to neither a number nor a vector stands for detonate.
        const void* member = &m_Values.detonate;
        if (field.number)
            member = &(m_Values.*field.number);
        else if (field.vector)
            member = &(m_Values.*field.vector);
        PrintMemberPlaces(std::exchange(separator, ", "), {member}, "");
    }
    PrintMemberPlaces(", ",
                      {&m_fBirthTimer, &m_fRadius, &m_fLightningTimer, &m_fControlPointTimer, &m_nRenderType,
                       &m_nUpdateType, &m_nBlendType, &m_vWorldX, &m_vWorldY, &m_vWorldZ, &m_vSpawnRemainder,
                       &m_vLocalPosition, &m_vPrevLocalPosition},
                      "");
    PrintMemberPlaces(", ",
                      {&m_vWorldPosition, &m_vPrevWorldPosition, &m_qWorldOrientation,
                       &m_qPrevWorldOrientation, &m_lstParticles, &m_Material, &m_pTarget, &m_pHitInfo,
                       &m_pTargetCallback, &m_bInitialized, &m_lstRenderParticles, &m_pDetonateCallback});
}

void PartEmitter::OnGobCreated() {
    const int code = EmitterNode().nDetonateCode;
    // A negative code listens for the plain name; 0 gives Detonate0 and 3 gives Detonate3.
    const std::string event = code < 0 ? "Detonate" : "Detonate" + std::to_string(code);
    m_object->m_hasEffectParts = true;
    if (!m_pDetonateCallback)
        m_pDetonateCallback =
            m_object->RegisterStringCallBack(Detonate, event.c_str(), this, UsualCallbackNumber, true);
    Initialize();
}

void PartEmitter::Initialize() {
    const MdlNodeEmitter& node = EmitterNode();
    m_nRenderType = GetRenderType(node.render.c_str());
    // Makes the next AnimateParticles take the transform anew and call OnFirstUpdate.
    m_bInitialized = false;
    if (node.HasFlag(EmitterFlag::PointToPoint))
        ListenForTarget();
    m_nBlendType = BlendNamed(node.blend);
    m_Material.InitializeTextures(node.texture.c_str(), nullptr, nullptr, nullptr);

    // So far past that any ordinary delay has run out by the first update.
    m_fLightningTimer = m_fControlPointTimer = LongAgo;
    m_fBirthTimer = 0;
    m_vSpawnRemainder = {};
    CalculateRadius();
    m_vPrevWorldPosition = m_vWorldPosition;
    m_qPrevWorldOrientation = m_qWorldOrientation;
}

void PartEmitter::ListenForTarget() {
    if (m_object && !m_pTargetCallback)
        m_pTargetCallback = m_object->RegisterIDCallBack(SetEmitterTarget, ZyphraEvent::PartTreeProcessed,
                                                         this, UsualCallbackNumber, true);
}

// Takes the object of the first reference child as the target and works out the radius again,
// which depends on the distance. The callback then stays registered until the destructor removes
// it.
void SetEmitterTarget(CZypObject* object, ZyphraEvent, void* emitter, void*) {
    auto& self = *static_cast<PartEmitter*>(emitter);
    for (Part* child : self.m_children) {
        if (const PartReference* reference = child->AsPartReference()) {
            self.m_pTarget = reference->m_referenceObject;
            self.CalculateRadius();
            return;
        }
    }
    // No child to aim at, so it stops listening. The exchange clears the member, or the destructor
    // would deregister the same callback again.
    object->DeregisterIDCallback(std::exchange(self.m_pTargetCallback, nullptr));
}

void Detonate(CZypObject*, const char*, void* emitter, void*) {
    // Only leaves a mark for a later Update; until then CalculateRadius takes it, for an
    // explosion, as a sign of particles to come.
    static_cast<PartEmitter*>(emitter)->m_Values.detonate = true;
}

void PartEmitter::DoPreRendering(Scene* scene, float dt) {
    if (!enableemitters || !scene->IsAnimating())
        return;
    const float speed = m_object ? m_object->GetAnimationSpeed() * m_object->GetBaseAnimationSpeed()
                                 : scene->GetEnvironmentSpeed();
    // The cap applies before the speed, so at speed 2 a long frame still gives a step of 0.2.
    AnimateParticles(std::min(dt, LongestStep) * speed);
}

void PartEmitter::AnimateParticles(float step) {
    // On the first call, current places are taken here so that the lines below copy them as the
    // previous ones, and the emitter doesn't seem to have jumped to its place.
    if (!std::exchange(m_bInitialized, true)) {
        TakeWorldTransform();
        TakeFollowedPosition();
        OnFirstUpdate();
    }

    m_vPrevWorldPosition = m_vWorldPosition;
    // Counts the movement of the followed object as already made, which leaves the emitter's own.
    // If the object moves by 3 and the emitter by 5, the previous position goes up by 3 and a
    // difference of 2 remains.
    if (TakeFollowedPosition())
        m_vPrevWorldPosition += m_vLocalPosition - m_vPrevLocalPosition;
    m_qPrevWorldOrientation = m_qWorldOrientation;
    TakeWorldTransform();

    totalanimatedparticles += m_lstParticles.count;
    Update(step);
    CalculateRadius();
}

void PartEmitter::TakeWorldTransform() {
    GetWorld(m_vWorldPosition, m_qWorldOrientation);
    const Matrix axes = m_qWorldOrientation.getmatrix();
    m_vWorldX = axes * xaxis;
    m_vWorldY = axes * yaxis;
    m_vWorldZ = axes * zaxis;
}

bool PartEmitter::FollowsObject() const {
    return m_object && EmitterNode().HasFlag(EmitterFlag::InheritingLocal);
}

bool PartEmitter::TakeFollowedPosition() {
    if (!FollowsObject() && !(m_parent && EmitterNode().HasFlag(EmitterFlag::InheritingPart)))
        return false;
    m_vPrevLocalPosition = m_vLocalPosition;
    // With both flags set the object wins over the parent part.
    if (Quaternion unused; FollowsObject())
        m_vLocalPosition = m_object->GetPosition();
    else
        m_parent->GetWorld(m_vLocalPosition, unused);
    return true;
}

float PartEmitter::LargestParticleExtent() const {
    const EmitterValues& v = m_Values;
    if (EmitterNode().chunkName.empty())
        return std::max(v.sizeStart,
                        std::max({v.sizeMid, v.sizeEnd, v.sizeStart_y, v.sizeMid_y, v.sizeEnd_y}) / 2);
    const ChunkyParticle* first = m_lstParticles.count > 0 ? m_lstParticles[0]->AsChunkyParticle() : nullptr;
    return first && first->m_pChunk ? AsGob(first->m_pChunk)->m_boundingRadius : 0;
}

void PartEmitter::CalculateRadius() {
    const EmitterValues& v = m_Values;
    // Nothing alive and nothing due: an explosion waits for detonate, the other kinds for a birth
    // rate.
    if (m_lstParticles.count == 0 &&
        (m_nUpdateType == EmitterUpdate::Explosion ? !v.detonate : v.birthrate == 0)) {
        m_fRadius = 0;
        return;
    }

    float speed = v.velocity + v.randvel;
    if (currentscene)
        speed += magnitude(SteadyWindAt(*this, m_vWorldPosition));
    // Farthest spawn point, plus flight at full speed, plus fall under a steady pull, plus
    // particle size. With a life of 2, speed 3, pull 1 and the rest 0, that is 6 + 2 = 8, and a
    // radius of 10 with the margin.
    float reach = std::max(v.xsize, v.ysize) * SpawnSizeUnit + v.lifeExp * speed +
                  v.lifeExp * v.lifeExp * std::abs(ParticleGravity * v.mass) / 2 + LargestParticleExtent();
    if (m_pTarget)
        reach += 2 * magnitude(m_pTarget->GetPosition() - m_vWorldPosition);
    m_fRadius = v.lifeExp < 0 || reach < 0 ? UnknownRadius : RadiusMargin * reach;
}

Particle* PartEmitter::GetNewParticle(float dt, float) {
    const std::string& chunkName = EmitterNode().chunkName;
    Particle* particle = nullptr;
    if (!chunkName.empty())
        particle = new ChunkyParticle(chunkName.c_str());
    else if (cm_lstDeadParticles.count > 0)
        particle = cm_lstDeadParticles[--cm_lstDeadParticles.count];
    else
        particle = new Particle;
    particle->initialize(this, dt, chunkName.empty() ? 1 : m_Values.sizeStart);
    chkRandom(particle);
    return particle;
}

void PartEmitter::chkRandom(Particle* particle) const {
    if (!EmitterNode().HasFlag(EmitterFlag::RandomStart))
        return;
    // Both ends count: from 2 to 5 are 4 frames. The sum can be 0, when the end is one below the
    // start, and the test then skips a division by zero. 64 bits keep the added 1 from
    // overflowing.
    if (const int64_t frames = std::abs(int64_t{FloatToInt(m_Values.frameEnd - m_Values.frameStart)} + 1))
        particle->m_nFrame =
            FloatToInt(static_cast<float>(rand_wincompatible() % frames) + m_Values.frameStart);
}

Particle& PartEmitter::Spawn(float dt) {
    Particle* particle = GetNewParticle(dt);
    m_lstParticles.Add(particle);
    return *particle;
}

int PartEmitter::RoomFor(int64_t wanted) const {
    // With 19990 alive and 50 wanted, 10 fit, and a negative request gives 0. The inner max keeps
    // the upper bound from falling below 0, which clamp doesn't allow.
    return static_cast<int>(
        std::clamp<int64_t>(wanted, 0, std::max(MostParticles - m_lstParticles.count, 0)));
}

// Takes from the end of the list, so the rest keep their places; with few enough nothing happens.
void PartEmitter::RetireBeyond(int count) {
    while (m_lstParticles.count > count)
        AddDeadParticle(m_lstParticles[--m_lstParticles.count]);
}
