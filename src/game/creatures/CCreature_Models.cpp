/*
 * Builds, swaps and takes down a creature's models together with what hangs on them. LoadAnimBase
 * starts by calling DeleteModels, so Transform and SpawnBodyBag both begin with a fresh, empty
 * animation base. Transform then builds the new body and head, puts them into the area, reads
 * hooks and head data, and registers callbacks before it starts an animation. Model pointers die
 * with the old base, so they have to be fetched again through GetBodyModel, GetHeadModel or
 * GetModels after a rebuild.
 */
#include "core/base/CExoDebug.h"
#include "engine/animation/AnimRun.h"
#include "engine/objects/CZypPart.h"
#include "engine/objects/Gob.h"
#include "game/animation/CAnimBaseHead.h"
#include "game/animation/CCreatureAppearance.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/triggers/CTriggerList.h"

#include <algorithm>

namespace {

constexpr int PlayOnceAtOnce = AnimFlag::PlayOnce | AnimFlag::NoFadeIn;

// Orders the parts "WeapHook1", "WeapHook2" and so on by their numbers.
bool CompZypPart(const CZypPart* a, const CZypPart* b) {
    // Comparing numbers puts "WeapHook10" after "WeapHook2", which comparing text would not. Names
    // must begin with the prefix, since it is skipped unchecked.
    constexpr size_t Prefix = std::string_view("WeapHook").size();
    return std::strtol(a->Name() + Prefix, nullptr, 10) < std::strtol(b->Name() + Prefix, nullptr, 10);
}

void SettleIntoPause(Gob& model) {
    constexpr float Moment = 0.001f;
    model.PlayAnimation("pause", 1, PlayOnceAtOnce, 0, DefaultTransition, nullptr);
    model.AnimateExternal(Moment);
    model.PlayAnimation(nullptr, 1, 0, 0, DefaultTransition, nullptr);
}

// Only loosens the weapons from the scene and from whatever they hang on. The style goes on owning
// them.
void TakeOff(std::span<const std::unique_ptr<CAnimBase>> weapons) {
    for (const std::unique_ptr<CAnimBase>& weapon : weapons) {
        weapon->AttachToScene(nullptr);
        if (CZypObject* model = weapon->GetModel())
            model->AttachToObject(nullptr, nullptr, AttachKind::Plain, AttachFlag::All);
    }
}

} // namespace

Gob* CCreature::GetBodyModel() const {
    return m_pAnimBase ? AsGob(m_pAnimBase->GetModel(ModelPart::Body)) : nullptr;
}

Gob* CCreature::GetHeadModel() const {
    return m_pAnimBase ? AsGob(m_pAnimBase->GetModel(ModelPart::Head)) : nullptr;
}

// Leaves out what is missing, so callers can loop without null checks; with no models the loop
// does nothing. The body comes before the head.
std::vector<Gob*> CCreature::GetModels() const {
    std::vector models{GetBodyModel(), GetHeadModel()};
    std::erase(models, nullptr);
    return models;
}

void CCreature::DeleteModels() {
    // A model that is being deleted reports its animations done.
    for (StringCallBack** handle :
         {&m_pCombatAnimationCallBack, &m_pCastCallBack, &m_pHitOnCallBack, &m_pHitOffCallBack,
          &m_pSlamCallBack, &m_pSlamVFXCallBack, &m_pEvasionCallBack, &m_pEyeGlowCallBack, &m_pDeathCallBack})
        if (StringCallBack* registered = std::exchange(*handle, nullptr); registered && GetBodyModel())
            GetBodyModel()->DeregisterStringCallback(registered);
    // Nor will anything tell now that an evasion is over, and until then the player couldn't move.
    if (m_pAnimBase && !IsInCombatMode())
        SetStatus(Status::Evading, false);
    // Users go before what they use: the fighter was given the body model and the appearance a
    // bare pointer to the base, which is therefore freed last.
    m_pCdFighter.reset();
    m_pAppearance.reset();
    m_pAnimBase.reset();

    // The hooks point at parts of the deleted body, and the saved colours belong to its meshes.
    // Kept, they would dangle or be written to the wrong model.
    m_lstWeaponHooks.clear();
    m_pBodyModelPartIllumination.clear();
    m_pHeadModelPartIllumination.clear();
    m_bCombatCallbacksRegistered = false;
}

// Leaves the creature with a base and an appearance in any case. Without a valid model the base
// stays empty, for the caller to fill.
void CCreature::LoadAnimBase(const CResRef& model, ModelPart part) {
    DeleteModels();
    m_pAnimBase = std::make_unique<CAnimBaseHead>();
    m_pAnimBase->m_oidOwner = GetId();
    m_pAppearance = std::make_unique<CCreatureAppearance>(m_pAnimBase.get());
    if (model.IsValid()) {
        m_pAnimBase->LoadModel(model, part);
        SetPauseAnimation();
    }
}

void CCreature::BuildAppearance() {
    LoadAnimBase({}, ModelPart::Head);
    m_pAppearance->CreateBodyAppearance(GetAppearanceType());
    m_pAppearance->CreateHeadAppearance(GetHeadType(), false);
    // Tinting has to wait until both body and head are there to take the tint.
    TintModels();
    m_pAppearance->InitShadowSets(GetAppearanceType());
}

// The qualified call runs CAnimBase's own version even where a derived class replaces it; the
// second runs the version that belongs to the head's base. Both need m_pAnimBase to exist.
void CCreature::TintModels() {
    m_pAnimBase->CAnimBase::SetDecalTint(GetDecalTint());
    m_pAnimBase->SetDecalTint(GetDecalTint());
}

void CCreature::AttachToArea() {
    if (const CArea* area = GetArea())
        m_pAnimBase->AttachToScene(area->GetScene());
    else
        CExoDebug::Warning(__LINE__, __FILE__,
                           "CCreature::Transform(): No area to attach to! Crashy crashy!");
    // The fighter gets a pointer to the present body, so it has to be made again after each
    // rebuild.
    m_pCdFighter = std::make_unique<CCdFighter>(GetBodyModel(), m_pAppearance->m_nSkeletonType);
}

void CCreature::ReadWeaponHooks() {
    List<CZypPart*> hooks;
    if (Gob* body = GetBodyModel())
        body->EnumParts([](CZypPart* part) -> int { return EnumWeapHooks(part); }, &hooks);
    m_lstWeaponHooks.assign(hooks.begin(), hooks.end());
    // Hooks with equal numbers keep the order in which the body listed them.
    std::ranges::stable_sort(m_lstWeaponHooks, CompZypPart);

    m_bAlwaysPacking = GetAppearanceRow().Int("AlwaysPacking") != 0;
    if (m_bAlwaysPacking)
        EquipWeapons(false);
}

void CCreature::ReadHeadAndSpace() {
    const TableRow appearance = GetAppearanceRow();
    // A row without the HEADTRACK column gives arcs of zero and no part to turn. LookAt refuses
    // its targets when m_bHeadTrack is false.
    const bool hasTracking = appearance.Has("HEADTRACK");
    m_bHeadTrack = appearance.Int("HEADTRACK") != 0;
    m_fHeadArcH = hasTracking ? appearance.Float("HEAD_ARC_H") : 0;
    m_fHeadArcV = hasTracking ? appearance.Float("HEAD_ARC_V") : 0;
    m_sHeadTrackPart = hasTracking ? "hturn_g" : "";

    m_fPersonalSpace = appearance.Float("PERSPACE", UsualPersonalSpace);
    if (Gob* body = GetBodyModel())
        body->SetPersonalSpace(m_fPersonalSpace);
}

void CCreature::RegisterAnimationCallbacks() {
    Gob* body = GetBodyModel();
    // One handle stands for both callbacks, as they are registered and cleared together. If it is
    // set, registering again would make each event arrive twice.
    if (!body || m_pEvasionCallBack)
        return;
    m_pEvasionCallBack = body->RegisterStringCallBack(EvasionCallBack, "*", this, UsualCallbackNumber, true);
    m_pEyeGlowCallBack = body->RegisterStringCallBack(EyeGlowCallBack, "*", this, UsualCallbackNumber, true);
}

// Needs a body to begin with; a negative appearance or a creature without models is left
// unchanged. The steps below depend on their order, since BuildAppearance destroys the old models
// and the later steps work on the new ones.
void CCreature::Transform(int appearance, int headType) {
    if (appearance < 0 || !GetBodyModel())
        return;
    m_nAppearanceBeforeTransform = GetAppearanceType();
    // Read now, because the old models are gone after BuildAppearance. If there was no head, a new
    // one takes the body's speed.
    const float bodySpeed = GetBodyModel()->GetBaseAnimationSpeed();
    const float headSpeed = GetHeadModel() ? GetHeadModel()->GetBaseAnimationSpeed() : bodySpeed;
    m_nAppearance = appearance;
    m_nHeadType = headType;

    BuildAppearance();
    AttachToArea();
    ReadWeaponHooks();
    ReadHeadAndSpace();
    // The creature hasn't moved, but its new models have yet to be given its place and facing.
    SetPositionFar(GetPosition(), true);
    SetOrientationFar(GetOrientation());
    RegisterSoundCallbacks();
    RegisterAnimationCallbacks();
    // The callbacks went with the old body, so a creature that is fighting needs them on the new
    // one before its next animation.
    if (IsInCombatMode()) {
        RegisterCombatCallbacks();
        m_pCombatAnimation->PlayReadyAnimation(0);
    }

    for (Gob* model : GetModels())
        model->SetBaseAnimationSpeed(model == GetBodyModel() ? bodySpeed : headSpeed, true);
    LoadSharedCombatStuntmodel();
    AttachAreaStuntModel();
    EndBlockEffects(true);
    ClearChiStatuses();
    m_pAppearance->CreateSpawnCrust(appearance);
    for (Gob* model : GetModels())
        SettleIntoPause(*model);
    // A dead creature must go back to lying dead and not to the pause, so the rest is skipped.
    if (IsDeadOrDying())
        return m_pCombatAnimation->PlayDeadAnimation();
    // In a fight, the switch of styles that follows starts the next animation, but not while the fight ends.
    if (!IsInCombatMode() || (IsPlayer() && g_EndingCombat))
        SetAnimation(AnimationId::Pause, 1, AnimFlag::NoFadeIn);
}

void CCreature::SpawnBodyBag(const CResRef& model) {
    // The creature may have been raised, or taken away, while the event waited.
    if (!IsActive() || !GetDead())
        return;
    // The bag takes the body's place in a fresh base, so from here on GetBodyModel returns the bag
    // and there is no head.
    LoadAnimBase(model, ModelPart::Body);
    m_pAnimBase->SetPositionFar(GetPosition());
    m_pAnimBase->SetOrientationFar(GetOrientation());
    SetAnimation(AnimationId::BodyBag);
    m_pAnimBase->AttachToScene(GetArea()->GetScene());
    m_pTriggerList->RemoveFromCombatAreas(false);
}

void CCreature::UnEquipWeapons() {
    CStyleDescriptor* style = GetValidStyleDescriptor();
    if (!style)
        return;
    // The models are loosened while the style still holds them, before FreeWeapon. A creature that
    // is always packing stops after this step and keeps its weapons loaded.
    TakeOff(style->GetWeaponModels());
    TakeOff(style->GetSecWeaponModels());
    if (m_bAlwaysPacking)
        return;
    style->FreeWeapon();
    // The fighter is handed empty lists so that it doesn't hold on to weapons that were freed.
    if (m_pCdFighter)
        m_pCdFighter->AttachWeapons(nullptr, 0, nullptr, 0);
}

void CCreature::ToggleWeaponStreak(bool on) {
    const CStyleDescriptor* style = GetValidStyleDescriptor();
    if (!style || !GetBodyModel())
        return;
    for (const std::unique_ptr<CAnimBase>& weapon : style->GetWeaponModels()) {
        if (CZypObject* model = weapon->GetModel()) {
            // Only the first set of weapons has its own animation to open or close; for the second
            // set just the streak is switched.
            model->PlayAnimation(on ? "open" : "closed", 1, PlayOnceAtOnce, 0, DefaultTransition, nullptr);
            ZypSetWeaponStreakEnabled(model, on);
        }
    }
    for (const std::unique_ptr<CAnimBase>& weapon : style->GetSecWeaponModels()) {
        if (CZypObject* model = weapon->GetModel())
            ZypSetWeaponStreakEnabled(model, on);
    }
}
