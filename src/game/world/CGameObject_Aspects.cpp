// What a game object does through its aspects.

#include "core/base/CExoDebug.h"
#include "game/ai/CGameObject_AI.h"
#include "game/effects/CGameEffect.h"
#include "game/effects/CGameObject_Effects.h"
#include "game/effects/visual/CGameObject_VisualEffects.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/aspects/CGameObject_SoundSource.h"

namespace {

// Hands the aspect back unchanged, null included, so a caller can complain and test in one
// expression. __LINE__ and __FILE__ are this helper's own, so the complaint must name the calling
// method.
template <class Aspect>
Aspect* Require(Aspect* aspect, const char* complaint) {
    if (!aspect)
        CExoDebug::Assert(__LINE__, __FILE__, complaint);
    return aspect;
}

// Ids compare as plain numbers, so two invalid ones are equal. Without the IsValid test, an effect
// without a creator would pass as the follower's whenever the player's follower id is invalid too.
bool IsAidOfFollower(const CGameEffect& effect, const CPlayerCreature& player) {
    const bool isAid = effect.m_nType == EffectType::ModStatOverTime ||
                       effect.m_nType == EffectType::ModStyleTypeDamage ||
                       effect.m_nType == EffectType::ReleasePowerUp;
    return isAid && effect.m_oidCreator.IsValid() && effect.m_oidCreator == player.GetCurrentHenchmenObjectId();
}

// Equipped and innate effects stay on any object. The follower's aid stays just on the player,
// since `player` is null for other objects.
bool OutlastsClearing(const CGameEffect& effect, const CPlayerCreature* player) {
    return effect.GetDurationType() == CGameEffect::DURATION_TYPE_EQUIPPED ||
           effect.GetDurationType() == CGameEffect::DURATION_TYPE_INNATE ||
           (player && IsAidOfFollower(effect, *player));
}

} // namespace

// The getters are virtual, and during construction a virtual call reaches no further than the
// class whose constructor is running. Called from the base's constructor, this would find no
// aspects. A repeated call just stores the same pointers again.
void CGameObject::SetParents() {
    if (CGameObject_Inventory* inventory = GetCGameObject_Inventory())
        inventory->m_pOwner = this;
    if (CGameObject_AI* ai = GetCGameObject_AI())
        ai->m_pObject = this;
    if (CGameObject_Effects* effects = GetCGameObject_Effects())
        effects->m_pOwner = this;
    if (CGameObject_VisualEffects* visuals = GetCGameObject_VisualEffects())
        visuals->m_pObject = this;
    if (CGameObject_SoundSource* sound = GetCGameObject_SoundSource())
        sound->m_pOwner = this;
}

void CGameObject::SoundSource_PlaySoundSet(int entry) {
    if (auto* sound = Require(GetCGameObject_SoundSource(),
                              "CGameObject::SoundSource_PlaySoundSet() Object does not have soundobject data"))
        sound->PlaySoundSet(entry);
}

void CGameObject::SoundSource_PlayStyleSwitchSound(const CExoString& entry, int interrupt, int priority) {
    if (auto* sound =
            Require(GetCGameObject_SoundSource(),
                    "CGameObject::SoundSource_PlayStyleSwitchSound() Object does not have soundobject data"))
        sound->PlaySoundSet(entry, interrupt, priority);
}

void CGameObject::SoundSource_PlayOneShotCue(const CExoString& cue) {
    if (auto* sound = Require(GetCGameObject_SoundSource(),
                              "CGameObject::SoundSource_PlayOneShotCue() Object does not have soundobject data"))
        sound->PlayOneShotCue(cue);
}

void CGameObject::SoundSource_SetSoundSet(const CExoString& soundSet) {
    if (auto* sound = Require(GetCGameObject_SoundSource(),
                              "CGameObject::SoundSource_SetSoundSet() Object does not have soundobject data"))
        sound->SetSoundSet(soundSet);
}

int CGameObject::VisualEffect_Create(int effect) {
    auto* visuals = Require(GetCGameObject_VisualEffects(),
                            "CGameObject::VisualEffect_Create() Object does not have visual effect data");
    // The && gives 0 or 1, with 0 for a missing aspect. The cast keeps the low 16 bits, so 65537
    // would start effect 1.
    return visuals && visuals->Create(static_cast<uint16_t>(effect), CGameObject_VisualEffects::Instant,
                                      EffectLodability::Exempt);
}

int CGameObject::VisualEffect_CreateInArea(int effect, const Vector& position, int degrees) {
    auto* visuals = Require(GetCGameObject_VisualEffects(),
                            "CGameObject::VisualEffect_CreateInArea() Object does not have visual effect data");
    return visuals && visuals->CreateInArea(static_cast<uint16_t>(effect), CGameObject_VisualEffects::Instant,
                                            EffectLodability::Exempt, position, 0, degrees);
}

void CGameObject::VisualEffect_Destroy(int effect) {
    if (auto* visuals = Require(GetCGameObject_VisualEffects(),
                                "CGameObject::VisualEffect_Destroy() Object does not have visual effect data"))
        visuals->Destroy(static_cast<uint16_t>(effect));
}

void CGameObject::VisualEffect_DestroyAll() {
    if (auto* visuals = Require(GetCGameObject_VisualEffects(),
                                "CGameObject::VisualEffect_DestroyAll() Object does not have visual effect data"))
        visuals->KillAllVisualEffects();
}

void CGameObject::ClearAllEffects() {
    CGameObject_Effects* effects = GetCGameObject_Effects();
    if (!effects)
        return;
    // Keeps the earlier value, so that a clearing started within another one leaves the flag set
    // until the outer one ends.
    const bool wasClearing = std::exchange(m_bClearingEffects, true);
    // Set before the first removal, so that code which the removals run finds both statuses in
    // place.
    if (CCreature* creature = AsCCreature(); creature && creature->GetStatus(Status::Transformed)) {
        creature->SetStatus(Status::TransformedByStyle, true, 1);
        creature->SetStatus(Status::SubCombatEnding, true);
    }
    // A copy, since RemoveEffect may change the aspect's own list during the walk. It holds bare
    // pointers, so an effect must stay in memory until the loop has passed it, even if an earlier
    // removal took it off.
    const std::vector<CGameEffect*> applied = effects->GetEffects();
    for (auto effect = applied.rbegin(); effect != applied.rend(); ++effect)
        if (!(*effect)->m_bRemoving && !OutlastsClearing(**effect, AsCPlayerCreature()))
            effects->RemoveEffect(*effect);
    m_bClearingEffects = wasClearing;
}

// The first pass removes effects one by one, with the flag and a creature's statuses set. What
// OutlastsClearing spared is left to the aspect's Clean.
void CGameObject::NoSeriously_ClearALLEffects() {
    ClearAllEffects();
    if (CGameObject_Effects* effects = GetCGameObject_Effects())
        effects->Clean();
}
