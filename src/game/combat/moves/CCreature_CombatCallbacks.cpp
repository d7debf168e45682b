// What the events of a creature's animations bring about in a fight.

#include "engine/objects/Gob.h"
#include "engine/text/ConsoleText.h"
#include "game/Game.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/CCombat.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/hits/CCombatCD.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/creatures/AnimationEvents.h"
#include "game/creatures/CCreature.h"
#include "game/creatures/CreatureCrust.h"
#include "game/effects/CGameEffect.h"
#include "game/effects/EffectRow.h"
#include "game/world/CArea.h"

namespace {

constexpr float BindingValue = 10;
constexpr float SlamPauseSeconds = 0.25f;
constexpr float SafePointRange = 5;

// The creature itself is handed over as the callback's user data, which CallBack casts back from
// void*. A null body model isn't caught here, so callers check for one first.
StringCallBack* Bind(CCreature& creature, const char* event, StringEventFunction function) {
    return creature.GetBodyModel()->RegisterStringCallBack(function, event, &creature, BindingValue, true);
}

// The handle comes in by reference and ends up null in either case, even when the body model is
// already gone. A second call with the same handle therefore does nothing, which lets the
// deregistering methods run repeatedly.
void Unbind(CCreature& creature, StringCallBack*& handle) {
    if (Gob* body = creature.GetBodyModel(); body && handle)
        body->DeregisterStringCallback(handle);
    handle = nullptr;
}

// Makes a reaction that takes the creature and the event's name into a callback of the engine.
template <void (*reaction)(CCreature&, std::string_view)>
void CallBack(CZypObject*, const char* event, void* creature, void*) {
    if (creature)
        reaction(*static_cast<CCreature*>(creature), event);
}

const CAnimMoveStorage& PlayingRow(const CCreature& creature) {
    return StyleAnimation(creature.GetCurrentStyle(), creature.GetCurrentAnimation());
}

// Bound to "*", this sifts the events itself: "doneabc" is passed on to the combat animation,
// while "donedead1", "doneready" and "donepause" are dropped, as is a name without "done" in
// front. The null check matters, since registering asks only for a body model.
void CombatAnimationCallBack(CCreature& creature, std::string_view event) {
    if (creature.m_pCombatAnimation && event.starts_with("done") && !event.starts_with("donedead") &&
        !event.ends_with("ready") && !event.ends_with("pause"))
        creature.m_pCombatAnimation->NotifyAnimationDone(event);
}

void CombatSpellAnimationCallBack(CCreature& creature, std::string_view event) {
    if (event != "Cast")
        return;
    ZypPostString("Cast Event Fired", 6, 5, 1);
    // A row with 0 or less here casts nothing. The target is asked for when the event fires, not
    // when the animation began, so a change of target in between counts.
    if (const int spell = PlayingRow(creature).m_nSpell; spell > 0) {
        creature.CastSpell(spell, creature.m_TargetingSystem->GetMainCombatTarget(),
                           creature.GetCurrentStyle(), creature.GetCurrentAnimation(),
                           creature.GetCurrentStyleDescriptor()->m_fRangeMult);
    }
}

void CombatCollisionActivationCallBack(CCreature& creature, std::string_view) {
    // The status keeps hits from being armed but isn't asked for when disarming, so a creature
    // that gets it between HitOn and HitOff still has its collision switched off.
    if (!creature.GetStatus(Status::CombatCollisionOff))
        Combat().m_pCombatCD->SetArmed(creature.GetId(), true);
}

void CombatCollisionDeactivationCallBack(CCreature& creature, std::string_view) {
    Combat().m_pCombatCD->SetArmed(creature.GetId(), false);
    if (const int crust = PlayingRow(creature).m_nCrustEffect; crust > 0)
        CreatureCrust::Finish(crust, creature.GetId());
}

void SlamCallBack(CCreature& creature, std::string_view) {
    // The earlier slam visual goes first. The pause is an effect of a quarter of a second with the
    // creature as its own creator; its fields have to be set before the move gives it away.
    creature.RemoveSlamVisualEffect();
    if (auto effect = CCampaign::Create2DAEffect(EffectRow::SlamPause)) {
        effect->SetCreator(creature.GetId());
        effect->SetInteger(0, 1);
        effect->m_fDuration = SlamPauseSeconds;
        effect->m_bShowFloaties = false;
        effect->m_bScripted = true;
        creature.ApplyEffect(std::move(effect));
    }
}

void SlamVFXCallBack(CCreature& creature, std::string_view) {
    if (!creature.GetStatus(Status::CombatVFXOverride))
        CreatureCrust::Start(creature.IsLarge() ? CreatureCrust::LargeSlam : CreatureCrust::Slam,
                             creature.GetId());
}

// Whether the event tells that an animation is done, and has this text so many characters before its end.
bool IsDoneWith(std::string_view event, std::string_view text, size_t fromEnd) {
    // The size test has to come before the subtraction, which would otherwise wrap round for a
    // short name and make substr throw. With "donecddgb1" and 6, the rest starts at 10 - 6 = 4 and
    // is "cddgb1", which begins with "cddg".
    return event.starts_with("done") && event.size() >= fromEnd &&
           event.substr(event.size() - fromEnd).starts_with(text);
}

bool IsDoneWith(std::string_view event, std::string_view ending) {
    return IsDoneWith(event, ending, ending.size());
}

// An evasion outside a fight may have carried the player to where he can't stand.
void EndExplorationEvasion(CCreature& creature) {
    creature.SetStatus(Status::Evading, false);
    if (!creature.IsPlayer())
        return;
    creature.SetStatus(Status::EvadeInput, false);
    const CArea* area = ActiveArea();
    // The position changes only when a safe point was found; without an area, or when the search
    // fails, the player stays where the evasion left him.
    if (Vector safe; area && area->ComputeSafeLocation(creature.GetPosition(), SafePointRange,
                                                       &creature.GetPathInfo(), true, &safe))
        creature.SetPosition(safe);
}

void OnEvasionEvent(CCreature& creature, std::string_view event) {
    // The name of an evasion is "cddg" and two or three more characters.
    if (!creature.IsInCombatMode() && creature.GetStatus(Status::Evading) &&
        (IsDoneWith(event, "cddg", 6) || IsDoneWith(event, "cddg", 7)))
        EndExplorationEvasion(creature);
    if (event.starts_with("Evade")) {
        creature.SetStatus(Status::Evading, true, EvadingInFlight);
        if (creature.m_pCombatAnimation)
            creature.m_pCombatAnimation->RestoreCameraBehaviour();
    }
}

// The eyes of one character glow with whichever of two spirits speaks through her.
void OnEyeGlowEvent(CCreature& creature, std::string_view event) {
    struct Speaker {
        std::string_view on, off, talk, face;
        int crust;
    };
    constexpr Speaker Speakers[] = {
        {"Talk_VelkorON", "Talk_VelkorOFF", "E_Talk_Velkor", "faceslutty", CreatureCrust::FirstEyeGlow},
        {"Talk_TammirON", "Talk_TammirOFF", "E_Talk_Tammri", "faceangry", CreatureCrust::SecondEyeGlow},
    };
    if (std::string_view(creature.GetTag().CStr()).find("wbrisol") == std::string_view::npos)
        return;
    for (const Speaker& speaker : Speakers) {
        // Starting needs the crust not to be running already, so a repeated event doesn't stack a
        // second one. Each event is held against both speakers, and an event that switches one on
        // doesn't switch the other off.
        if (event.starts_with(speaker.on) && !CreatureCrust::IsRunning(speaker.crust, creature.GetId()))
            CreatureCrust::Start(speaker.crust, creature.GetId(), EffectLodability::Exempt);
        else if (event.starts_with(speaker.off) || IsDoneWith(event, speaker.talk) ||
                 IsDoneWith(event, speaker.face))
            CreatureCrust::Finish(speaker.crust, creature.GetId());
    }
}

} // namespace

void CCreature::EvasionCallBack(CZypObject* model, const char* event, void* creature, void* data) {
    CallBack<OnEvasionEvent>(model, event, creature, data);
}

void CCreature::EyeGlowCallBack(CZypObject* model, const char* event, void* creature, void* data) {
    CallBack<OnEyeGlowEvent>(model, event, creature, data);
}

void CCreature::RegisterCombatCallbacks() {
    // Dropping the old handles first lets a second call start afresh: no event gets two callbacks
    // and no handle is overwritten while still registered. It also clears the flag, which
    // therefore stays false when there is no body model to bind to.
    DeregisterCombatCallbacks();
    if (!GetBodyModel())
        return;
    m_pCombatAnimationCallBack = Bind(*this, "*", CallBack<CombatAnimationCallBack>);
    m_pCastCallBack = Bind(*this, "Cast", CallBack<CombatSpellAnimationCallBack>);
    m_pHitOnCallBack = Bind(*this, "HitOn", CallBack<CombatCollisionActivationCallBack>);
    m_pHitOffCallBack = Bind(*this, "HitOff", CallBack<CombatCollisionDeactivationCallBack>);
    m_pSlamCallBack = Bind(*this, "slam", CallBack<SlamCallBack>);
    m_pSlamVFXCallBack = Bind(*this, "slamfx", CallBack<SlamVFXCallBack>);
    m_bCombatCallbacksRegistered = true;
}

// Takes off the "*" callback alone and clears the flag, although the others may still be bound;
// from then on CombatAnimationCallBack no longer passes on finished animations.
void CCreature::DeregisterAnimationCallback() {
    Unbind(*this, m_pCombatAnimationCallBack);
    m_bCombatCallbacksRegistered = false;
}

void CCreature::DeregisterCombatCallbacks() {
    DeregisterAnimationCallback();
    for (StringCallBack** handle :
         {&m_pCastCallBack, &m_pHitOnCallBack, &m_pHitOffCallBack, &m_pSlamCallBack, &m_pSlamVFXCallBack})
        Unbind(*this, *handle);
}

void CCreature::RegisterSoundCallbacks() {
    constexpr std::pair<const char*, StringEventFunction> Sounds[] = {
        {"Land", LandingEvent},
        {"snd_jump", JumpSoundEvent},
        {"Footstep", FootstepEvent},
        {"snd_attack", AttackSoundEvent},
        {"snd_swing", SwingSoundEvent},
        {"snd_soundset", SoundSetEvent},
        {"snd_wpn_gnd", WeaponHitGroundEvent},
        {"snd_ambient", AmbientSoundEvent},
        {"runtranl", SetFootstepL},
        {"runtranr", SetFootstepR},
    };
    if (!GetBodyModel())
        return;
    // The handles aren't kept, so DeregisterCombatCallbacks doesn't touch the sounds and they
    // outlast a fight.
    for (const auto& [event, function] : Sounds)
        Bind(*this, event, function);
}
