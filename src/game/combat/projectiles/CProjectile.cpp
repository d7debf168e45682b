// The projectile as a game object, and its flight from frame to frame.

#include "game/combat/projectiles/CProjectile.h"

#include "core/base/CExoDebug.h"
#include "core/script/CVirtualMachine.h"
#include "engine/animation/AnimRun.h"
#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/ai/CAIMaster.h"
#include "game/ai/CGameObject_AI.h"
#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/hits/CCombatCD.h"
#include "game/combat/projectiles/CAnimBaseProjectile.h"
#include "game/combat/projectiles/CProjectileBehavior.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/commands/CScriptEvent.h"
#include "game/creatures/CCreature.h"
#include "game/effects/CGameEffect.h"
#include "game/effects/visual/CCrustEffect.h"
#include "game/effects/visual/CGameObject_VisualEffects.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "game/world/SavedFields.h"
#include "game/world/TableRow.h"
#include "game/world/aspects/CGameObject_Positional.h"
#include "game/world/aspects/CGameObject_SoundSource.h"
#include "sound/CSoundCue.h"

namespace {

constexpr const char* HitAnimation = "cessation";
constexpr const char* MissAnimation = "expire";
constexpr int ImpactCrustMilliseconds = 1000;

void ShowAt(const CProjectile& projectile, int visualEffect) {
    if (CArea* area = projectile.GetArea())
        area->GetCGameObject_VisualEffects()->CreateInArea(
            static_cast<uint16_t>(visualEffect), CGameObject_VisualEffects::Instant,
            EffectLodability::Lodable, projectile.GetPosition());
}

} // namespace

CProjectile::CProjectile()
    : m_pPositional(std::make_unique<CGameObject_Positional>())
    , m_pAI(std::make_unique<CGameObject_AI>())
    , m_pSoundSource(std::make_unique<CGameObject_SoundSource>())
    , m_SoundCue(std::make_unique<CSoundCue>()) {
    SetParents();
}

// It is defined here because the unique_ptr members need complete types to destroy, and the header
// only declares those types.
CProjectile::~CProjectile() = default;

void CProjectile::Clean() {
    CGameObject::Clean();
    ReleaseFlight();
}

int CProjectile::Activate() {
    const int result = CGameObject::Activate();
    // The sound source is moved to the projectile before the cue starts, so that it begins in the
    // right place.
    m_pSoundSource->UpdatePosition(GetPosition());
    if (!m_sSoundName.IsEmpty())
        m_pSoundSource->PlayCue(m_SoundCue.get(), m_sSoundName);
    // Until this is set, Update takes the flight for finished and deletes the projectile unless an
    // end animation is playing.
    m_bFlying = true;
    return result;
}

int CProjectile::Deactivate(int flag) {
    const int result = CGameObject::Deactivate(flag);
    ReleaseFlight();
    return result;
}

void CProjectile::ReleaseFlight() {
    m_bFlying = false;
    m_nEffectRow = m_nEffectValue = None;
    m_pPayloadEffect.reset();
    m_pBehavior.reset();
    m_pBeam.reset();
    m_pAnimBase.reset();
    ReleaseStyleImage();
}

void CProjectile::EndCurrentBehavior() {
    m_pBehavior.reset();
}

int CProjectile::Load(CResGFF* file, CResStruct* fields) {
    if (!CGameObject::Load(file, fields))
        return 0;
    const SavedFields saved(file, fields);
    // The id is stored unsigned: None, which is -1, is written as 4294967295, and the cast turns
    // it back into -1.
    m_nSpellId = static_cast<int32_t>(saved.Value<uint32_t>("SpellId"));
    int found;
    m_vDesiredPos = file->ReadFieldVector(fields, "DesiredPos", found, {});
    saved.Read("DesiredTarget", m_oidDesiredTarget, CObjectId());
    // The fields are read but the flight isn't resumed: the projectile is removed, while the load
    // still reports success.
    Objects().DeleteGameObject(GetId());
    return 1;
}

int CProjectile::Save(CResGFF* file, CResStruct* fields) {
    if (!CGameObject::Save(file, fields))
        return 0;
    SavedFields saved(file, fields);
    saved.Write("SpellId", static_cast<uint32_t>(m_nSpellId));
    // A zero position is left out of the file, and the default in Load restores it.
    if (m_vDesiredPos != Vector{})
        file->WriteFieldVector(fields, m_vDesiredPos, "DesiredPos");
    saved.Write("DesiredTarget", m_oidDesiredTarget, CObjectId());
    return 1;
}

TableRow CProjectile::Row() const {
    return {RulesTable::Projectiles, m_nProjectileRow};
}

Gob* CProjectile::GetModel() const {
    return m_pAnimBase ? AsGob(m_pAnimBase->GetModel()) : nullptr;
}

void CProjectile::SetPositionFar(const Vector& position, int) {
    m_pPositional->SetPosition(position);
    if (m_pAnimBase)
        m_pAnimBase->SetPositionFar(position);
}

void CProjectile::SetOrientation(const Vector& orientation) {
    m_pPositional->SetOrientation(orientation);
    if (m_pAnimBase)
        m_pAnimBase->SetOrientation(m_pPositional->m_vOrientation);
}

bool CProjectile::IsPlaying(const char* animation) const {
    float time, length;
    return GetModel() && GetModel()->GetAnimation(animation, &time, &length);
}

void CProjectile::Update() {
    if (!m_bFlying) {
        // The model may finish its end animation before the projectile goes. Without a model
        // neither animation counts as playing, so the first Update after the flight deletes it.
        if (!IsPlaying(HitAnimation) && !IsPlaying(MissAnimation))
            Objects().DeleteGameObject(GetId());
        return;
    }

    DefaultUpdate();
    // With a room below 0 the flight ends before the behaviour can report a hit in this frame.
    if (m_nRoom < 0)
        EndFlight(true);
    else if (m_pBehavior)
        Fly();
}

void CProjectile::Fly() {
    const bool touches = m_pBehavior->Update(App().m_fFrameTime);
    if (!m_pBehavior->m_bDone)
        SetPositionFar(m_pBehavior->m_vCurrentPosition);

    CGameObject* touched = touches ? FindObject(m_pBehavior->GetImpactTarget()) : nullptr;
    // A creature that is ignored takes no harm, but the code goes on to the last check, where
    // touching it ends the flight unless the behaviour flies on.
    if (CCreature* creature = touched ? touched->AsCCreature() : nullptr;
        creature && !IgnoresHitOn(*creature)) {
        // EndFlight destroys the behaviour, so the impact point has to be used before it, and
        // m_pBehavior must not be touched afterwards.
        HitCreature(*creature, m_pBehavior->GetImpactPoint());
        return EndFlight(false);
    }
    // A placeable gets its event but doesn't count as a hit: if the flight ends on it, it ends as
    // expired.
    if (touched && touched->AsCArtPlaceable())
        SignalHit(touched->GetId());
    if (m_pBehavior->m_bDone || (touches && !m_pBehavior->FliesOn()))
        EndFlight(true);
}

// Bystanders are safe, except from the last shot of one who has been defeated and has left the fight.
bool CProjectile::IgnoresHitOn(CCreature& target) const {
    // The target is spared if the source exists, is outside the target's combat area and has
    // health above its minimum. With a minimum of 1, a source at health 50 spares it, but at
    // health 1 the shot counts, as it does when the source is gone.
    CCreature* source = FindCreature(m_oidSource);
    return source && !source->SameCombatArea(&target) &&
           FloatToInt(source->m_fHealth) > source->m_nMinimumHealth;
}

void CProjectile::HitCreature(CCreature& target, const Vector& point) {
    // Both the move and its style are needed for a move's damage. If either is missing, the effect
    // is delivered instead.
    if (m_nMoveAnimation == None || m_nMoveStyle == None)
        return DeliverEffect(target);

    // From here on only the id is used, so nothing below depends on the state of the creature
    // after the damage.
    const CObjectId victim = target.GetId();
    CCombatCD::ApplyAllDamageEffectsWork({.attacker = m_oidSource,
                                          .target = victim,
                                          .move = m_nMoveAnimation,
                                          .style = m_nMoveStyle,
                                          .point = point,
                                          .ranged = true});
    ShowMoveImpact(victim);
}

void CProjectile::DeliverEffect(CCreature& target) {
    // The payload is handed over as the caller made it, and the pointer is empty afterwards. An
    // effect made from a row gets its creator and becomes unblockable before it is given away; if
    // none can be made, the hit has no effect.
    if (m_nEffectRow == None) {
        target.ApplyEffect(std::move(m_pPayloadEffect));
    } else if (auto effect = CCampaign::Create2DAEffect(m_nEffectRow, m_nEffectValue)) {
        effect->SetCreator(m_oidSource);
        effect->SetUnblockable();
        target.ApplyEffect(std::move(effect));
    }
}

void CProjectile::ShowMoveImpact(CObjectId target) {
    const CAnimMoveStorage& move = StyleAnimation(m_nMoveStyle, m_nMoveAnimation);
    // Here 0 is a usable row, whereas EndFlight takes a TargetEffect of 0 to mean none.
    if (move.m_nImpactVisualEffect >= 0)
        ShowAt(*this, move.m_nImpactVisualEffect);
    if (move.m_nImpactCrust >= 0)
        CCrustEffect::Create(move.m_nImpactCrust, target, EffectLodability::Lodable, ImpactCrustMilliseconds);
}

void CProjectile::SignalHit(CObjectId placeable) const {
    CScriptEvent damaged(ScriptEventType::Damaged);
    damaged.SetObjectID(0, placeable);
    AIMaster().SignalEvent(m_oidSource, placeable, std::move(damaged));
}

void CProjectile::EndFlight(bool expired) {
    // PlayEndAnimation reads this during the EventHandler call that follows, so it must be set
    // first.
    m_bExpired = expired;
    // The handler is called directly, so the end animation, the sound's stop and the impact script
    // are dealt with before the behaviour is dropped.
    EventHandler(EVENT_SIGNAL_EVENT, GetId(),
                 CAIVariantData(std::make_unique<CScriptEvent>(ScriptEventType::Died)));
    EndCurrentBehavior();
    if (const int visualEffect = Row().Int("TargetEffect"); expired && visualEffect > 0)
        ShowAt(*this, visualEffect);
    // The beam goes at once, while the model stays for its end animation.
    m_pBeam.reset();
}

void CProjectile::EventHandler(AIEventId event, CObjectId, CAIVariantData payload) {
    // m_bFlying is off once a Died event has been handled, so a later one doesn't run the impact
    // script again.
    if (!m_bFlying || event != EVENT_SIGNAL_EVENT)
        return;
    const std::unique_ptr<CScriptEvent> signal = payload.ReleaseAsCScriptEvent();
    if (!signal)
        return CExoDebug::Assert(__LINE__, __FILE__,
                                 "CProjectile::EventHandler is processing an event without a CScriptEvent.");
    if (signal->m_nType != ScriptEventType::Died)
        return;

    // The animation starts before m_bFlying is cleared, so that the next Update finds it playing
    // and keeps the projectile until it is over.
    PlayEndAnimation();
    m_SoundCue->Stop(true);
    if (CExoString script = TableRow(RulesTable::Spells, m_nSpellId).Text("ImpactScript"); !script.IsEmpty())
        Scripts().RunScript(&script, GetId(), true);
    m_bFlying = false;
}

void CProjectile::PlayEndAnimation() {
    const char* animation = m_bExpired && !IsPlaying(MissAnimation) ? MissAnimation : HitAnimation;
    if (GetModel() && !IsPlaying(animation))
        GetModel()->PlayAnimation(animation, 1, AnimFlag::PlayOnce, 0, DefaultTransition, nullptr);
}
