/*
 * Finds out whose blows land and sets off what follows. CollisionCheckAllInRange enters a move
 * against each possible target in one of two fixed queues, one for the player's attacks and one
 * for those of other creatures. SetArmed switches these entries on and off, and StopCollisionCheck
 * frees them. Update tests the armed ones by limb, and a touch leads to DoImpact for creatures or
 * HitPlaceable for placeables.
 */
#include "game/combat/hits/CCombatCD.h"

#include "core/base/CExoDebug.h"
#include "engine/objects/PartCollision.h"
#include "engine/scene/CZypCamera.h"
#include "game/Game.h"
#include "game/ai/CAIMaster.h"
#include "game/combat/CCdFighter.h"
#include "game/combat/Fighters.h"
#include "game/combat/hits/HitSounds.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/commands/CScriptEvent.h"
#include "game/effects/EffectType.h"
#include "game/effects/visual/CEffectLodManager.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/things/CArtPlaceable.h"

#include <algorithm>
#include <bit>

namespace {

// A move is registered against all who are this far beyond its range, since either may come nearer.
constexpr float RegistrationMargin = 2.4f;
// Takes the place of the move's range and margin together, and so equals a move with a range of 5.
constexpr float EvasionReach = 7.4f;

// By so much the attacker's limbs count as thicker than they are.
constexpr float PlayerAllowance = 0.3f;
constexpr float CutsceneAllowance = 1;

constexpr int DustPuffEffect = 8777;
// Impacts are shown a little before the limb, so that it doesn't hide them.
constexpr float ImpactTowardCamera = 0.1f;

// Without a camera the view is zero, and the point is the centre of the collider.
Vector ImpactPointOn(const CCdTree& tree, int collider) {
    const Vector view = MainCamera() ? MainCamera()->GetOrientation() * yaxis : Vector{};
    return tree.GetColliders()[collider]->GetCenter() - view * ImpactTowardCamera;
}

// The head goes before the shins, and those before the rest.
int ChooseCollider(unsigned touched) {
    for (const int limb : {Limb::Head, Limb::RightShin, Limb::LeftShin})
        if (touched & 1u << limb)
            return limb;
    // The highest bit set: 10100 in binary has a width of 5 and gives limb 4. At least one bit
    // must be set, or the result is -1.
    return std::bit_width(touched) - 1;
}

unsigned ColliderMaskOf(const CCombatCDElement& attack) {
    return static_cast<unsigned>(StyleAnimation(attack.m_nStyle, attack.m_nMove).m_nCollision);
}

} // namespace

// The queue is a view, so what callers change in it is changed in the member array.
CCombatCD::Queue CCombatCD::QueueOf(CObjectId attacker) {
    return attacker.GetType() == ObjectType::PlayerCreature ? Queue(m_aPlayerQueue) : Queue(m_aCreatureQueue);
}

// A move whose collision mask is empty can't touch anybody and takes up no slots.
void CCombatCD::CollisionCheckAllInRange(CObjectId attacker, int move, int moveAux, int style,
                                         uint8_t styleLevel) {
    const CCombatCDElement attack{attacker, {}, move, moveAux, style, styleLevel};
    const CCreature* creature = FindCreature(attacker);
    if (!creature || !ActiveArea() || ColliderMaskOf(attack) == 0)
        return;

    const Vector position = creature->GetPosition();
    // A move with a range of 3 is entered against everyone within 5.4.
    const float reach = creature->GetStatus(Status::Evading)
                            ? EvasionReach
                            : StyleAnimation(style, move).m_fMaxRange + RegistrationMargin;
    // The player comes first: in a crowd, the queue may fill up with bystanders.
    if (Player() && DistanceBetween(*creature, *Player()) < reach)
        AddPlayerCreatureToList(attack);
    for (const ObjectType type : {ObjectType::Creature, ObjectType::ArtPlaceable})
        AddTargetsToList(attack, ActiveArea()->GetAllInRange(position, type, reach));
}

void CCombatCD::AddTargetsToList(const CCombatCDElement& attack, std::span<const CObjectId> targets) {
    const Queue queue = QueueOf(attack.m_oidAttacker);
    for (const CObjectId target : targets) {
        // The attacker is found within its own reach, so it has to be left out here. This also
        // covers the player, who is offered as a target even for the player's own moves.
        if (target == attack.m_oidAttacker || !CGameObject::SameCombatArea(attack.m_oidAttacker, target))
            continue;
        const auto slot = std::ranges::find_if(queue, &CCombatCDElement::IsFree);
        // When no slot is free, the remaining targets are dropped and this move can't hit them.
        // Only the player's queue gives a warning.
        if (slot == queue.end()) {
            if (queue.data() == m_aPlayerQueue.data())
                CExoDebug::Warning(__LINE__, __FILE__, "Player collision queue is full. Add more slots.");
            return;
        }
        *slot = attack;
        slot->m_oidTarget = target;
    }
}

void CCombatCD::AddPlayerCreatureToList(const CCombatCDElement& attack) {
    AddTargetsToList(attack, std::array{Player()->GetId()});
}

// Works on all the attacker's entries at once, including those disarmed by an earlier hit, so
// arming again lets one move strike the same creature once more.
void CCombatCD::SetArmed(CObjectId attacker, bool armed) {
    for (CCombatCDElement& element : QueueOf(attacker))
        if (element.m_oidAttacker == attacker)
            element.m_bArmed = element.m_bDealsDamage = armed;
}

void CCombatCD::StopCollisionCheck(CObjectId attacker) {
    for (CCombatCDElement& element : QueueOf(attacker))
        if (element.m_oidAttacker == attacker)
            element = {};
}

// The player's blows are settled first. A creature they leave helpless no longer gets its own blow
// in the same frame.
void CCombatCD::Update() {
    ResolvePendingPlayerCollisions();
    ResolvePendingCreatureCollisions();
}

void CCombatCD::ResolvePendingPlayerCollisions() {
    for (CCombatCDElement& element : m_aPlayerQueue) {
        if (!element.m_bArmed)
            continue;
        CCreature* player = Player();
        // These conditions concern the player and not the single entry, so they end the whole
        // pass.
        if (!player || element.m_oidAttacker != player->GetId() || IsHelpless(*player))
            return;
        Resolve(element, *player, PlayerAllowance, PlayerAllowance);
    }
}

void CCombatCD::ResolvePendingCreatureCollisions() {
    for (CCombatCDElement& element : m_aCreatureQueue) {
        if (element.IsFree())
            continue;
        CCreature* attacker = FindCreature(element.m_oidAttacker);
        // Entries of attackers that are gone or inactive are freed here, or they would go on
        // filling the queue. A helpless attacker keeps its entries, but they aren't tested.
        if (!attacker || !attacker->IsActive())
            element = {};
        else if (element.m_bArmed && !IsHelpless(*attacker))
            Resolve(element, *attacker,
                    attacker->m_nCutsceneMove != CCreature::NoCutsceneMove ? CutsceneAllowance : 0, 0);
    }
}

// The two reaches widen the attacker's limbs, one against creatures and the other against
// placeables. The player gets 0.3 for both, other creatures get 1 against creatures during a
// cutscene move and otherwise 0.
void CCombatCD::Resolve(CCombatCDElement& element, CCreature& attacker, float creatureReach,
                        float placeableReach) {
    CGameObject* target = FindObject(element.m_oidTarget);
    if (!target || !attacker.m_pCdFighter)
        return;

    // What a hit brings about may free the element or fill it anew, so it is settled first.
    const CCombatCDElement attack = element;
    if (CCreature* creature = target->AsCCreature()) {
        // The entry stays armed in these cases, so a target whose CombatCollisionOff ends in time
        // can still be hit.
        if (!creature->m_pCdFighter || creature->GetDead() || creature->GetStatus(Status::CombatCollisionOff))
            return;
        if (const unsigned touched = attacker.m_pCdFighter->Attack(*creature->m_pCdFighter,
                                                                   ColliderMaskOf(attack), creatureReach)) {
            // Disarmed but not freed: one swing hits once instead of in every frame of contact,
            // and SetArmed can still revive the entry. The copy keeps the old m_bDealsDamage,
            // which the damage below depends on.
            element.m_bArmed = element.m_bDealsDamage = false;
            DoImpact(attack, attacker, *creature, ChooseCollider(touched));
        }
    } else if (CArtPlaceable* placeable = target->AsCArtPlaceable();
               placeable && placeable->GetCollisionTree()) {
        CCdTree& tree = *placeable->GetCollisionTree();
        if (const unsigned touched =
                attacker.m_pCdFighter->Attack(tree, ColliderMaskOf(attack), placeableReach)) {
            // A placeable's entry is freed outright, so arming the move again doesn't hit it a
            // second time.
            element = {};
            // The lowest bit set names the collider. Placeables have no head or shins to prefer.
            HitPlaceable(attack, attacker, *placeable, ImpactPointOn(tree, std::countr_zero(touched)));
        }
    }
}

void CCombatCD::DoImpact(const CCombatCDElement& element, CCreature& attacker, CCreature& target,
                         int collider) {
    // Set before the damage is applied, so that it is already known when the effects are worked
    // out.
    if (collider == Limb::Head)
        target.SetStatus(Status::HitOnHead, true);
    const Vector point = ImpactPointOn(*target.m_pCdFighter, collider);
    if (attacker.IsPlayer() || CEffectLodManager::AllowDustpuffs())
        ActiveArea()->VisualEffect_CreateInArea(DustPuffEffect, point);

    // The cosine of the angle between the target's facing and the direction to the attacker: 0
    // when the attacker stands square to the side, negative from behind.
    const float ahead =
        dot(normalize(attacker.GetPosition() - target.GetPosition()), target.GetOrientation());
    // Cleared before the damage effects, so that a confusion brought on by this very hit isn't
    // wiped out.
    if (target.GetStatus(Status::Confused))
        target.ClearEffect(EffectType::Confusion);
    ApplyAllDamageEffects(element, point, ahead > 0 && ahead < 1, collider);

    // Each hit uses an improvised weapon up a little.
    if (attacker.IsActive() && attacker.m_bTemporaryStyle && !attacker.GetStatus(Status::Evading))
        attacker.DecrementTemporaryStyleDuration();
}

// Whether damage is dealt comes from the entry as it was before the hit disarmed it, and the
// amount from the style's data for this move.
void CCombatCD::ApplyAllDamageEffects(const CCombatCDElement& element, const Vector& point, bool fromFront,
                                      int collider) {
    ApplyAllDamageEffectsWork({.attacker = element.m_oidAttacker,
                               .target = element.m_oidTarget,
                               .move = element.m_nMove,
                               .style = element.m_nStyle,
                               .point = point,
                               .dealsDamage = element.m_bDealsDamage,
                               .fromFront = fromFront,
                               .collider = collider,
                               .value = StyleAnimation(element.m_nStyle, element.m_nMove).m_nDamageValue});
}

void CCombatCD::HitPlaceable(const CCombatCDElement& element, CCreature& attacker, CArtPlaceable& placeable,
                             const Vector& point) {
    if (!attacker.IsPlayer() || CEffectLodManager::AllowDustpuffs())
        ActiveArea()->VisualEffect_CreateInArea(DustPuffEffect, point);
    PlayPlaceableHitSound(attacker, placeable, element.m_nMove, element.m_nStyle);
    if (attacker.IsPlayer() && placeable.m_nHitPoints < 1)
        return;

    // The blow reaches the placeable as an event, with the attacker as object 0, and nothing here
    // lowers its hit points directly.
    CScriptEvent damaged(ScriptEventType::Damaged);
    damaged.SetObjectID(0, attacker.GetId());
    AIMaster().SignalEvent(attacker.GetId(), placeable.GetId(), std::move(damaged));
}
